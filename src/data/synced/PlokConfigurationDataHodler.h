// Holds the 16 records of settings; its constructor names their keys and files. The game reads them through
// data/PlokConfigurations.h.
#pragma once

#include "data/synced/ClientServerPassiveDataHolder.h"

class PlokConfigurationDataHodler final : public ClientServerPassiveDataHolder,
                                          public IConfigurationDataHolder {
 public:
  PlokConfigurationDataHodler();
  void LoadImmediatelyDefaultConfiguration(std::string_view key) override;
  std::vector<std::int64_t> SegmentIds() const override;

 protected:
  std::string GettingDataUrlPath() const override { return "/vrel-config-service/auth/config?keyNames="; }

 private:
  template <class T>
  void AddSettings(const char* key, const char* file, std::int64_t format = 0);
};
