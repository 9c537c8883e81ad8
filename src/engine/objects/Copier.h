// Copies a tree of objects: names, rectangles, components with the fields that `Bind` names. References
// inside the tree point into the copy; those that lead out of it stay. How each type is copied is worked out
// once.
#pragma once

#include <memory>
#include <vector>

#include "engine/Component.h"

class Copier {
 public:
  std::unique_ptr<SceneObject> Copy(const SceneObject& original);

 private:
  // The copy of a thing: its address in relation to the original, and its life.
  struct Twin {
    LifeRef original, copy;
    std::ptrdiff_t shift;
  };
  struct Pair {
    const Component* from;
    Component* to;
  };

  std::unique_ptr<SceneObject> CopyObject(const SceneObject& from);
  void Remember(const Tracked& from, const Tracked& to);
  void Put(const Twin& twin);
  const Twin* Find(LifeRef original) const;
  void Redirect(const ValueType& type, void* value);

  std::vector<Pair> pairs;
  std::vector<Twin> twins;  // an open hash table; kept for the next copy
  std::size_t used = 0;
};

// How the fields of a component are copied.
struct CopyPlan {
  explicit CopyPlan(const Layout& layout);
  struct Run {
    std::uint32_t offset, size;
  };
  std::vector<Run> bytes;         // fields side by side that are no more than their bytes
  std::vector<Field> assigned;    // the others
  std::vector<Field> references;  // what may refer into the tree
};
