// What went wrong, as an object. Promises choose their handlers by its type and pass the same object on.
//   throw InvalidOperationException("…");     promise->Fail(TimeoutException("…"));
//   catch (const Exception& e) { promise->Fail(e); }          // the very object, whatever its type
//   catch (...) { promise->Fail(ExceptionPtr::Current()); }   // any other library's exception too
#pragma once

#include <concepts>
#include <exception>
#include <memory>
#include <string>
#include <typeindex>
#include <typeinfo>

class Exception;

// A shared, unchanging exception. None until something is put in.
class ExceptionPtr {
 public:
  ExceptionPtr() = default;
  ExceptionPtr(std::nullptr_t) {}
  template <std::derived_from<Exception> E>
  ExceptionPtr(const E& exception);

  // What the surrounding catch block caught.
  static ExceptionPtr Current();

  explicit operator bool() const { return bool(held); }
  const Exception& operator*() const;
  const Exception* operator->() const { return &**this; }
  operator const Exception&() const { return **this; }
  template <class E>
  const E* As() const;
  // With its own type.
  [[noreturn]] void Throw() const;
  bool operator==(const ExceptionPtr&) const = default;  // the same object

 private:
  friend class Exception;
  struct Held {
    virtual ~Held() = default;
    virtual const Exception& Get() const = 0;
    [[noreturn]] virtual void Throw() const = 0;
  };
  template <class E>
  struct HeldCopy;
  struct HeldCaught;
  explicit ExceptionPtr(std::shared_ptr<const Held> held) : held(std::move(held)) {}
  static std::shared_ptr<const Held> Caught(const Exception& exception);

  std::shared_ptr<const Held> held;
};

class Exception : public std::exception {
 public:
  explicit Exception(std::string message = {}, ExceptionPtr inner = {})
      : message(std::move(message)), inner(std::move(inner)) {}

  const char* what() const noexcept override { return message.c_str(); }
  const std::string& Message() const { return message; }
  const ExceptionPtr& Inner() const { return inner; }
  virtual std::string TypeName() const;
  std::string ToString() const;  // "TimeoutException: no answer", then what caused it

 private:
  friend class ExceptionPtr;

  // Who holds this exception. One throw can be caught by several threads, so all of it is under a lock.
  class Holder {
   public:
    using Held = std::shared_ptr<const ExceptionPtr::Held>;
    Holder() = default;
    Holder(const Holder& other) : held(other.Get()) {}
    Holder& operator=(const Holder& other);
    Held Get() const;
    Held Claim(Held candidate) const;  // the one who was first

   private:
    mutable std::weak_ptr<const ExceptionPtr::Held> held;
  };

  std::string message;
  ExceptionPtr inner;
  Holder self;  // also of copies: they stand for the same object
};

// The name of a type, or of an object's own type, without namespaces: "TimeoutException".
std::string TypeNameOf(std::type_index type);
template <class T>
requires(!std::same_as<T, std::type_info> && !std::same_as<T, std::type_index>) std::string
    TypeNameOf(const T& object) {
  return TypeNameOf(std::type_index(typeid(object)));
}

struct InvalidOperationException : Exception {
  using Exception::Exception;
};
struct NullReferenceException : Exception {
  using Exception::Exception;
};
struct NotImplementedException : Exception {
  using Exception::Exception;
};
struct TimeoutException : Exception {
  using Exception::Exception;
};
struct FileException : Exception {
  using Exception::Exception;
};
struct ArgumentException : Exception {
  explicit ArgumentException(std::string parameter, std::string message = "is not valid")
      : Exception(parameter + " " + message), parameter(std::move(parameter)) {}
  std::string parameter;
};
struct ArgumentNullException : ArgumentException {
  explicit ArgumentNullException(std::string parameter)
      : ArgumentException(std::move(parameter), "is missing") {}
};
struct ArgumentOutOfRangeException : ArgumentException {
  explicit ArgumentOutOfRangeException(std::string parameter, std::string message = "is out of range")
      : ArgumentException(std::move(parameter), std::move(message)) {}
};

// An exception of another library (std::runtime_error …). Throw() throws the original.
struct ForeignException final : Exception {
  ForeignException(std::string type, std::string message)
      : Exception(std::move(message)), type(std::move(type)) {}
  std::string TypeName() const override { return type; }
  std::string type;
};

// ----

template <class E>
struct ExceptionPtr::HeldCopy final : Held {
  explicit HeldCopy(const E& e) : exception(e) {}
  const Exception& Get() const override { return exception; }
  void Throw() const override { throw exception; }
  E exception;
};

template <std::derived_from<Exception> E>
ExceptionPtr::ExceptionPtr(const E& exception) : held(static_cast<const Exception&>(exception).self.Get()) {
  if (held) return;
  if (typeid(exception) != typeid(E)) {  // caught by its base: a copy would lose its type
    held = Caught(exception);
    return;
  }
  auto copy = std::make_shared<HeldCopy<E>>(exception);
  held = static_cast<const Exception&>(copy->exception).self.Claim(copy);
}

template <class E>
const E* ExceptionPtr::As() const {
  return held ? dynamic_cast<const E*>(&held->Get()) : nullptr;
}
