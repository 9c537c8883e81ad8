// Makes the transport: the engine's own web client, or the system's where it brings one.
//   std::shared_ptr<IHttpService> transport = EngineHttpServiceBuilderFactory::NewBuilder(system)->Build();
#pragma once

#include <functional>

#include "backend/IHttpService.h"

class IHttpPlugin;
class ISystem;

class HttpServiceBuilder {
 public:
  enum Decompression { GZip = 1, Deflate = 2 };
  struct Address {
    std::string Host;
    int Port = 0;
  };
  struct BuildConfiguration {
    bool CachingDisabled = false;
    bool UntrustedHosts = false;  // certificates are checked all the same
    bool FollowRedirects = true;
    std::optional<std::string> UserAgentValue;
    std::optional<int> TimeoutDuration;  // milliseconds
    std::optional<Address> Proxy;
    int DecompressionMethods = GZip | Deflate;
    std::vector<std::pair<std::string, std::string>> DefaultHeaders;
  };
  using Decorator = std::function<std::shared_ptr<IHttpService>(std::shared_ptr<IHttpService>)>;

  virtual ~HttpServiceBuilder() = default;
  // The highest order is outermost; of equal ones, the latest.
  void AddDecorator(Decorator decorator, int order) { _decorators.emplace(order, std::move(decorator)); }
  std::shared_ptr<IHttpService> Build() const;

  BuildConfiguration Configuration;

 private:
  virtual std::shared_ptr<IHttpService> BuildInternal() const = 0;

  std::multimap<int, Decorator> _decorators;
};

class NetHttpServiceBuilder final : public HttpServiceBuilder {
  std::shared_ptr<IHttpService> BuildInternal() const override;
};

// The plugin gave headers that don't add up.
struct HttpPluginException : Exception {
  using Exception::Exception;
};

class PluginHttpServiceBuilder final : public HttpServiceBuilder {
 public:
  explicit PluginHttpServiceBuilder(std::shared_ptr<IHttpPlugin> plugin) : plugin(std::move(plugin)) {}

 private:
  std::shared_ptr<IHttpService> BuildInternal() const override;

  std::shared_ptr<IHttpPlugin> plugin;
};

struct EngineHttpServiceBuilderFactory {
  static std::unique_ptr<HttpServiceBuilder> NewBuilder(ISystem& system);
};
