// The backend that "Config/ZkvEnvironment" names, read once, and its address. The composition root makes it:
//   ZkvEnvironment named(ZkvEnvironmentConfiguration::Load());      // what the build says
//   ZkvEnvironment local("http://127.0.0.1:4711");                  // the embedded server, or --server
#pragma once

#include "backend/IZkvEnvironment.h"

class Fields;

struct ZkvEnvironmentConfiguration {
  std::string _productionPath = "https://backend.plok.example";
  std::string _preproductionPath = "https://preprod.backend.plok.example";

  static ZkvEnvironmentConfiguration Load();  // throws when its file is missing or unreadable
  void Bind(Fields& f);
};

struct ZkvEnvironmentPersistence {
  static ZkvEnvironmentType Load();  // None for an unknown name, PREPROD when the file is missing
};

class ZkvEnvironment final : public IZkvEnvironment {
 public:
  explicit ZkvEnvironment(ZkvEnvironmentConfiguration configuration)
      : _configuration(std::move(configuration)) {}
  explicit ZkvEnvironment(std::string localAddress);

  ZkvEnvironmentType CurrentEnvironmentType() override;
  void SetCurrentEnvironmentType(ZkvEnvironmentType type) override { _current = type; }
  std::string BaseUrl() override;

 private:
  ZkvEnvironmentConfiguration _configuration;
  std::string _localAddress;
  ZkvEnvironmentType _current = ZkvEnvironmentType::None;
};
