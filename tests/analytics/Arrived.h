// The event stream as the server has it.
#pragma once

#include <gtest/gtest.h>

#include "analytics/stream/GameStream.h"
#include "engine/Files.h"
#include "eventstream/StreamTwins.h"
#include "framework/ServiceLocator.h"
#include "play/OnlineGame.h"

// The files of the batches that wait in a game's data folder.
inline std::vector<std::string> StoredBatches(const std::string& dataFolder) {
  const std::string folder = dataFolder + "/EventStream/";
  std::vector<std::string> files;
  for (auto& user : Files::List(folder))
    for (auto& name : Files::List(folder + user)) files.push_back(folder + user + "/" + name);
  return files;
}

// What the server took after the batch with the key `last`, which moves on.
inline std::vector<JsonValue> TakenSince(TestServer& backend, std::int64_t& last) {
  std::vector<JsonValue> events;
  backend->Do([&](server::Call& c) {
    for (auto& [key, text] : c.db.All<std::int64_t, std::string>(
             "select upTo, batch from events where upTo > ? order by upTo", last)) {
      const JsonValue batch = JsonValue::Parse(text);
      events.insert(events.end(), batch.Items().begin(), batch.Items().end());
      last = key;
    }
  });
  return events;
}

// All that the server has once the stream has nothing left to send.
inline std::vector<JsonValue> Arrived(OnlineGame& game) {
  game.play.Frames();
  EXPECT_TRUE(ServiceLocator::Resolve<GameStream>()->FlushWithin(std::chrono::seconds(60)));
  EXPECT_TRUE(Eventually([&] {
    ServiceLocator::Resolve<eventstream::IZkvEventStream>()->SendStoredEvents();
    game.play.Frames();
    return StoredBatches(Files::DataFolder()).empty();
  }));
  std::int64_t start = 0;
  return TakenSince(game.backend, start);
}
