/*
 * Lets exceptions be kept and passed on after their catch block has ended. Current wraps the one
 * being handled, and an Exception remembers its wrapper weakly, so that later calls for the same
 * object share it. Foreign exceptions get an adapter that offers their type's name and text in the
 * same form.
 */
#include "framework/Exception.h"

#include <cxxabi.h>

#include <cstdlib>
#include <mutex>

namespace {
std::mutex holdersLock;
}  // namespace

Exception::Holder& Exception::Holder::operator=(const Holder& other) {
  std::lock_guard guard(holdersLock);
  if (this != &other) held = other.held;
  return *this;
}

Exception::Holder::Held Exception::Holder::Get() const {
  std::lock_guard guard(holdersLock);
  return held.lock();
}

Exception::Holder::Held Exception::Holder::Claim(Held candidate) const {
  std::lock_guard guard(holdersLock);
  // The first wrapper still alive wins and the candidate is dropped. Looking and storing happen
  // under one lock, so two threads can't both be first.
  if (Held first = held.lock()) return first;
  held = candidate;
  return candidate;
}

// The exception object of a throw, kept alive as long as somebody holds it.
struct ExceptionPtr::HeldCaught final : Held {
  const Exception& Get() const override { return *exception; }
  void Throw() const override { std::rethrow_exception(original); }
  // Owns the thrown object; the bare pointer below may point into it.
  std::exception_ptr original;
  std::unique_ptr<ForeignException> adapter;
  const Exception* exception = nullptr;
};

ExceptionPtr ExceptionPtr::Current() {
  auto held = std::make_shared<HeldCaught>();
  held->original = std::current_exception();
  if (!held->original) return {};
  try {
    // Thrown again only to learn its type. The address taken below stays good after the catch
    // block, because original holds the object.
    throw;
  } catch (const Exception& e) {
    held->exception = &e;
  } catch (const std::exception& e) {
    held->adapter = std::make_unique<ForeignException>(TypeNameOf(e), e.what());
  } catch (...) {
    held->adapter = std::make_unique<ForeignException>("unknown", "an unknown exception");
  }
  if (held->adapter) held->exception = held->adapter.get();
  // An adapter is new on each call, so foreign exceptions get a new wrapper each time.
  return ExceptionPtr(held->exception->self.Claim(held));
}

std::shared_ptr<const ExceptionPtr::Held> ExceptionPtr::Caught(const Exception& exception) {
  ExceptionPtr current = std::current_exception() ? Current() : ExceptionPtr();
  // Compares addresses, not contents: the exception being handled may be another one.
  if (current && &*current == &exception) return current.held;
  // Neither held nor being handled: its text and type's name remain.
  return ExceptionPtr(ForeignException(exception.TypeName(), exception.Message())).held;
}

const Exception& ExceptionPtr::operator*() const {
  if (!held) throw NullReferenceException("there is no exception");
  return held->Get();
}

void ExceptionPtr::Throw() const {
  if (!held) throw NullReferenceException("there is no exception");
  held->Throw();
}

std::string Exception::TypeName() const { return TypeNameOf(*this); }

std::string Exception::ToString() const {
  std::string text = TypeName();
  if (!message.empty()) text += ": " + message;
  if (inner) text += " (caused by " + inner->ToString() + ")";
  return text;
}

std::string TypeNameOf(std::type_index type) {
  int status = 0;
  char* name = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
  // A name that can't be demangled is used as it is.
  std::string text = status == 0 ? name : type.name();
  std::free(name);
  // The search starts at the first '<', so "game::Box<app::Item>" gives "Box<app::Item>" and not
  // "Item>". Without '<' the whole text is searched.
  auto colon = text.rfind("::", text.find('<'));
  return colon == text.npos ? text : text.substr(colon + 2);
}
