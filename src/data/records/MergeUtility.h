// How the fields of two copies of a record become one: the device's copy and the server's. Nothing is lost
// where both could be kept.
#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace MergeUtility {

// Everything that either side has, once.
template <class T>
std::vector<T> Merge(const std::vector<T>& local, const std::vector<T>& server) {
  std::vector<T> all;
  for (auto* side : {&local, &server})
    for (auto& item : *side)
      if (std::find(all.begin(), all.end(), item) == all.end()) all.push_back(item);
  return all;
}

// Every key of either side; `merger(local, server)` where both have one.
template <class T, class F>
std::map<std::string, T> Merge(const std::map<std::string, T>& local, std::map<std::string, T> server,
                               F merger) {
  for (auto& [key, item] : local) {
    auto [place, added] = server.try_emplace(key, item);
    if (!added) place->second = merger(item, place->second);
  }
  return server;
}

// Position by position, as long as the longer one.
template <class T, class F>
std::vector<T> MergeFixedOrdered(const std::vector<T>& local, const std::vector<T>& server, F merger) {
  std::vector<T> all = local.size() > server.size() ? local : server;
  for (std::size_t i = 0; i < std::min(local.size(), server.size()); i++)
    all[i] = merger(local[i], server[i]);
  return all;
}

template <class T, class F>
std::optional<T> MergeNullable(const std::optional<T>& client, const std::optional<T>& server, F merger) {
  if (client && server) return merger(*client, *server);
  return client ? client : server;
}
inline std::optional<int> MergeNullableInt(std::optional<int> client, std::optional<int> server) {
  return MergeNullable(client, server, [](int a, int b) { return std::max(a, b); });
}
inline std::optional<bool> MergeNullableBool(std::optional<bool> client, std::optional<bool> server) {
  return MergeNullable(client, server, [](bool a, bool b) { return a || b; });
}
// The device's text, also an empty one.
inline std::optional<std::string> MergeNullableString(const std::optional<std::string>& client,
                                                      const std::optional<std::string>& server) {
  return client ? client : server;
}

}  // namespace MergeUtility
