/*
 * Builds containers from registrations and creates their objects on demand. Build works out once
 * which registration answers each service; the root and its scopes share that table and one lock.
 * Resolve finds the registration, Keeper chooses the container that keeps the object, ObjectOf
 * finds or makes it there, and decorators are wrapped around the result. Objects go in the reverse
 * of the order in which they were finished, so one can still use what it was made from.
 */
#include "framework/ServiceContainer.h"

#include <algorithm>

#include "engine/Log.h"

using services::Any;
using services::Registration;

struct Container::Shared {
  struct Answer {
    std::shared_ptr<Registration> registration;
    // Null when the registration answers as its own type and needs no cast.
    Any (*cast)(const Any&);
  };
  std::map<std::type_index, Answer> answers;
  std::map<std::type_index, std::vector<ContainerBuilder::Wrap>> decorators;
  std::vector<std::string> rivals;
  // Recursive, because making an object usually resolves others on the same thread while Resolve
  // holds it.
  std::recursive_mutex lock;
};

// ---- Building

std::shared_ptr<Registration> ContainerBuilder::Add(std::type_index type, Make make) {
  registrations.push_back(
      std::make_shared<Registration>(Registration{type, std::move(make), {}, {}, {}, {}, {}, {}}));
  return registrations.back();
}

void ContainerBuilder::Decorate(std::type_index service, Wrap wrap) {
  decorators[service].push_back(std::move(wrap));
}

std::vector<std::string> ContainerBuilder::Rivals() const {
  std::vector<std::string> rivals;
  std::map<std::type_index, std::type_index> makers;
  for (auto& registration : registrations) {
    if (registration->rank != services::Rank::REAL) continue;
    auto claim = [&](std::type_index service) {
      // The first maker stays in the map, so A, B and C for one service give two lines: A and B, A
      // and C.
      if (auto [maker, first] = makers.emplace(service, registration->type); !first)
        rivals.push_back(fmt::format("{} is answered by both {} and {}", TypeNameOf(service),
                                     TypeNameOf(maker->second), TypeNameOf(registration->type)));
    };
    for (auto& service : registration->services) claim(service.type);
    // Without named services a registration answers as its own type, just as in Build.
    if (registration->services.empty()) claim(registration->type);
  }
  return rivals;
}

std::unique_ptr<Container> ContainerBuilder::Build() const {
  auto shared = std::make_shared<Container::Shared>();
  shared->decorators = decorators;
  shared->rivals = Rivals();
  for (auto& rivalry : shared->rivals) Log(Severity::WARNING, rivalry);
  std::vector<std::shared_ptr<Registration>> early;
  for (auto& registration : registrations) {
    auto own = std::make_shared<Registration>(*registration);  // a second build starts afresh
    auto answer = [&](std::type_index type, Any (*cast)(const Any&)) {
      auto known = shared->answers.find(type);
      // A lower rank never replaces a higher one; among equal ranks the later registration wins.
      if (known != shared->answers.end() && known->second.registration->rank > own->rank) return;
      shared->answers.insert_or_assign(type, Container::Shared::Answer{own, cast});
    };
    for (auto& service : own->services) answer(service.type, service.cast);
    if (own->services.empty()) answer(own->type, nullptr);
    if (own->autoActivate) early.push_back(own);
  }
  std::unique_ptr<Container> container(new Container(shared, nullptr, {}));
  // Only now, with the table complete, can these objects find what they need, whatever the order
  // of registration.
  for (auto& registration : early) {
    const bool answers = std::any_of(shared->answers.begin(), shared->answers.end(), [&](auto& answer) {
      return answer.second.registration == registration;
    });
    if (answers || registration->rank != services::Rank::STAND_IN) container->ObjectOf(*registration);
  }
  return container;
}

// ---- Resolving

Container::Container(std::shared_ptr<Shared> shared, Container* parent, std::string tag)
    : shared(std::move(shared)), parent(parent), tag(std::move(tag)) {}

Container::~Container() {
  // Drops only second references: inOrder still holds each object, and emptying it from the back
  // releases the newest first.
  objects.clear();
  decorated.clear();
  while (!inOrder.empty()) inOrder.pop_back();
}

std::unique_ptr<Container> Container::BeginScope(std::string scopeTag) {
  // The scope refers to its parent without owning it, so it must end first.
  return std::unique_ptr<Container>(new Container(shared, this, std::move(scopeTag)));
}

// Read without the lock: the table doesn't change after Build.
bool Container::Has(std::type_index service) const { return shared->answers.count(service) > 0; }

std::vector<std::type_index> Container::Services() const {
  std::vector<std::type_index> all;
  for (auto& [type, answer] : shared->answers) all.push_back(type);
  return all;
}

const std::vector<std::string>& Container::Rivals() const { return shared->rivals; }

Container* Container::Keeper(const Registration& registration) {
  Container* keeper = this;
  // A single object belongs to the root, even when a scope asks for it first.
  if (registration.single) {
    while (keeper->parent) keeper = keeper->parent;
    return keeper;
  }
  // Null means that nobody keeps the object, so each request makes a new one. Otherwise the
  // nearest scope with the tag keeps it, beginning with this one.
  if (registration.scope.empty()) return nullptr;
  while (keeper && keeper->tag != registration.scope) keeper = keeper->parent;
  if (!keeper)
    throw ResolutionException(TypeNameOf(registration.type) + " lives in scopes tagged \"" +
                              registration.scope + "\", and none is open");
  return keeper;
}

Any Container::ObjectOf(Registration& registration) {
  Container* keeper = Keeper(registration);
  if (keeper)
    if (auto found = keeper->objects.find(&registration); found != keeper->objects.end())
      return found->second;

  // Reached again while its own make is running, which would never end. Other threads don't set
  // this off, as Resolve holds the lock.
  if (registration.underWay)
    throw ResolutionException(TypeNameOf(registration.type) + " needs itself to be created");
  registration.underWay = true;
  // Resets the mark when make throws too, so that a later request can try again.
  struct Ended {
    Registration& r;
    ~Ended() { r.underWay = false; }
  } ended{registration};

  // Made from its keeper, so a single object gets its parts from the root and not from a scope
  // that ends earlier.
  Any object = registration.make(keeper ? *keeper : *this);
  if (!object) throw ResolutionException("nothing was made for " + TypeNameOf(registration.type));
  if (keeper) {
    // Kept before the hooks run, so a hook that asks for the same object finds it instead of
    // meeting the underWay check. What make resolved is already in inOrder and is therefore
    // released later.
    keeper->objects[&registration] = object;
    keeper->inOrder.push_back(object);
  }
  for (auto& hook : registration.hooks) hook(object);
  return object;
}

Any Container::Resolve(std::type_index service) {
  std::lock_guard guard(shared->lock);
  auto found = shared->answers.find(service);
  if (found == shared->answers.end())
    throw ResolutionException("nothing is registered as " + TypeNameOf(service));
  auto& [registration, cast] = found->second;

  auto wraps = shared->decorators.find(service);
  if (wraps == shared->decorators.end()) {
    Any object = ObjectOf(*registration);
    return cast ? cast(object) : object;
  }
  Container* keeper = Keeper(*registration);
  // The service is part of the key, because one object can answer several services, each with its
  // own decorators.
  std::pair<const Registration*, std::type_index> key(registration.get(), service);
  if (keeper)
    if (auto known = keeper->decorated.find(key); known != keeper->decorated.end()) return known->second;
  Any object = ObjectOf(*registration);
  if (cast) object = cast(object);
  // The last decorator added ends up outermost: of first and second, second wraps what first
  // returned.
  for (auto& wrap : wraps->second) object = wrap(keeper ? *keeper : *this, object);
  if (keeper) {
    // Wrapped once per keeper; without one, each request wraps its new object again.
    keeper->decorated[key] = object;
    keeper->inOrder.push_back(object);
  }
  return object;
}
