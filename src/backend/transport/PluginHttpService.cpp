// The transport over the system's own HTTP client. Its calls block and can't be interrupted, so they run on
// the pool; its errors pass as they are, and so are not repeated.
#include "backend/transport/HttpService.h"
#include "backend/transport/HttpServiceBuilder.h"
#include "framework/Async.h"
#include "framework/TaskPool.h"
#include "platform/HttpPlugin.h"

namespace {

using Native = std::shared_ptr<IHttpPluginResponse>;

template <class T>
IPromise<T> BackOnMainThread(IPromise<T> task) {
  co_await When([task] { return task->State() != PromiseState::Pending; });
  co_return co_await std::move(task);
}

class PluginContentResponse final : public HttpContentResponse {
 public:
  PluginContentResponse(Native response, HttpRequest request) : _response(std::move(response)) {
    Request = std::move(request);
    StatusCode = _response->GetStatusCode();
    const auto keys = _response->GetHeaderKeys();
    const auto values = _response->GetHeaderValues();
    if (keys.size() != values.size())
      throw HttpPluginException(
          "Inconsistent headers returned from Android plugin. GetHeaderKeys().Length != "
          "GetHeaderValues().Length");
    for (std::size_t i = 0; i < keys.size(); i++) {
      if (!keys[i]) throw HttpPluginException("Header key is null.");
      Headers[*keys[i]].push_back(values[i]);
    }
  }
  bool HasContent() const override { return true; }

 private:
  IPromise<std::string> ReadContentAsStringInternalAsync() override {
    return BackOnMainThread(
        TaskPool::Run([response = _response] { return response->ReadContentAsString(); }));
  }
  void Release() override { _response.reset(); }

  Native _response;
};

IHttpPlugin::Request Flattened(const HttpRequest& request) {
  IHttpPlugin::Request flat{
      .url = request.Url, .method = NameOnTheWire(request.Method), .timeout = request.Timeout};
  for (auto& [name, values] : request.Headers)
    for (auto& value : values) {
      flat.headerNames.push_back(name);
      flat.headerValues.push_back(value);
    }
  if (auto& content = request.Content) {
    flat.mediaType = content->MediaType;
    if (!content->Charset.empty()) flat.charset = content->Charset;
    flat.body = content->Content;
  }
  return flat;
}

class PluginHttpService final : public HttpService {
 public:
  explicit PluginHttpService(std::shared_ptr<IHttpPlugin> plugin) : _nativeInstance(std::move(plugin)) {}

 private:
  IPromise<std::shared_ptr<HttpContentResponse>> SendRequestInternalAsync(HttpRequest request,
                                                                          CancellationToken token) override {
    const Native response =
        co_await BackOnMainThread(TaskPool::Run([plugin = _nativeInstance, flat = Flattened(request), token] {
          token.ThrowIfCancellationRequested();
          return Native(plugin->GetResponse(flat));
        }));
    token.ThrowIfCancellationRequested();
    co_return std::make_shared<PluginContentResponse>(response, std::move(request));
  }

  std::shared_ptr<IHttpPlugin> _nativeInstance;
};

}  // namespace

std::shared_ptr<IHttpService> PluginHttpServiceBuilder::BuildInternal() const {
  const BuildConfiguration& c = Configuration;
  IHttpPlugin::Settings settings{.cachingDisabled = c.CachingDisabled,
                                 .untrustedHosts = c.UntrustedHosts,
                                 .followRedirects = c.FollowRedirects,
                                 .userAgent = c.UserAgentValue,
                                 .timeout = c.TimeoutDuration.value_or(0),
                                 .deflate = (c.DecompressionMethods & Deflate) != 0,
                                 .gzip = (c.DecompressionMethods & GZip) != 0};
  if (c.Proxy) {
    settings.proxyHost = c.Proxy->Host;
    settings.proxyPort = c.Proxy->Port;
  }
  for (auto& [name, value] : c.DefaultHeaders) {
    settings.headerNames.push_back(name);
    settings.headerValues.push_back(value);
  }
  plugin->Build(settings);
  return std::make_shared<PluginHttpService>(plugin);
}
