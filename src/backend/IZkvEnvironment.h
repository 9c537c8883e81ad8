// Which backend the game talks to.
#pragma once

#include <string>

// LOCAL: a server on this machine, whose address the composition root hands in.
enum class ZkvEnvironmentType { None, PROD, PREPROD, LOCAL };

class IZkvEnvironment {
 public:
  virtual ~IZkvEnvironment() = default;
  virtual ZkvEnvironmentType CurrentEnvironmentType() = 0;
  virtual void SetCurrentEnvironmentType(ZkvEnvironmentType type) = 0;
  virtual std::string BaseUrl() = 0;  // paths that begin with "/" are appended
};
