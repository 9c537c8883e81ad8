// An HTTP client that the system brings along, in place of ours. Phones have one; a desktop has none, see
// ISystem. Its calls block, are made on any thread, several at once, and throw what goes wrong.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

class IHttpPluginResponse {
 public:
  virtual ~IHttpPluginResponse() = default;  // closes it
  virtual int GetStatusCode() = 0;
  virtual std::string ReadContentAsString() = 0;
  virtual std::vector<std::optional<std::string>> GetHeaderKeys() = 0;
  virtual std::vector<std::string> GetHeaderValues() = 0;
};

class IHttpPlugin {
 public:
  struct Settings {
    bool cachingDisabled = false;
    bool untrustedHosts = false;  // certificates are checked all the same
    bool followRedirects = true;
    std::optional<std::string> userAgent;
    int timeout = 0;  // milliseconds; 0: none
    std::optional<std::string> proxyHost;
    int proxyPort = 0;
    bool deflate = true, gzip = true;
    std::vector<std::string> headerNames, headerValues;
  };
  struct Request {
    std::string url, method;
    std::vector<std::string> headerNames, headerValues;  // a name for each value
    int timeout = 0;
    std::optional<std::string> mediaType, charset, body;
  };

  virtual ~IHttpPlugin() = default;
  virtual void Build(const Settings& settings) = 0;  // once, before the first request
  virtual std::unique_ptr<IHttpPluginResponse> GetResponse(const Request& request) = 0;
};
