// Which backend the game talks to.
#pragma once

#include <string>

class IZkvEnvironment {
 public:
  virtual ~IZkvEnvironment() = default;
  virtual std::string BaseUrl() = 0;  // paths that begin with "/" are appended
};
