// Batches on disk and in memory: their names, the choice of the next, the cap, and what can't be read.
#include <gtest/gtest.h>

#include "backend/IDtoFormatter.h"
#include "engine/Files.h"
#include "eventstream/StreamTwins.h"
#include "eventstream/storage/BatchStorage.h"
#include "eventstream/storage/CompositeBatchStorage.h"
#include "eventstream/storage/InMemoryBatchStorage.h"

namespace eventstream {
namespace {

using enum EventPriority;

// Checks which batch a storage hands out next, on disk, in memory and with both combined. At makes
// a batch whose second is both its time and the number of its event, and Drain takes batches out
// until none is left, so an expected order reads as a list of seconds. Batches without a user are
// offered to whoever asks, which is why they turn up between those of a named user.
Batch At(int second, std::string user = NullUserId, EventPriority priority = Normal, std::size_t bytes = 0) {
  Event event = Numbered(second);
  event.Fields.Set("filling", std::string(bytes, 'x'));
  return std::make_shared<EventsBatch>(
      EventsBatch{priority, std::move(user), NewGuid(), Moment(std::chrono::seconds(second)), {event}});
}

// Their seconds, as a sender would take them out.
std::vector<int> Drain(IBatchStorage& storage, const std::string& user) {
  std::vector<int> order;
  while (Batch next = storage.GetNextBatch(user)) {
    order.push_back(next->Events.at(0).Fields["n"].Int());
    // GetNextBatch leaves the batch in place, so without a removal the loop would get it for ever.
    // A failed one ends the loop and adds -1, which no expected list contains.
    if (!storage.Remove(next)) return order.push_back(-1), order;
  }
  return order;
}

struct StreamStorage : testing::Test {
  std::string base = Files::DataFolder() + "/EventStream";
  // Each call makes a new storage over the same folder, so whatever a second one finds has come
  // from the files. The default cap is 1 MiB.
  std::shared_ptr<BatchStorage> OnDisk(std::int64_t cap = 1 << 20) {
    return std::make_shared<BatchStorage>(base, cap, std::make_shared<JsonDtoFormatter>(),
                                          std::make_shared<FileSystemFacade>());
  }
};

TEST_F(StreamStorage, ABatchComesBackFromItsFileExactly) {
  const auto batch = std::make_shared<EventsBatch>(EventsBatch{
      Normal,
      "12345",
      "0f8fad5b-d9cb-469f-a165-70867728950e",
      *FromIsoText("2024-01-31T23:59:59.1239999Z"),
      {{"won", JsonValue::Parse(R"({"z":12.34,"a":9007199254740993,"t":"7","o":{"list":[true,null]}})")}}});
  ASSERT_TRUE(OnDisk()->Save(batch));
  // The name cuts the time to milliseconds, .1239999 to 123 without rounding, while the content
  // keeps all seven digits. The number after "a" is 2^53 + 1, which a double can't hold, so it
  // shows that integers aren't read as doubles.
  EXPECT_EQ(Files::Read(base + "/12345/events_20240131235959123_0f8fad5b-d9cb-469f-a165-70867728950e_0"),
            R"({"Priority":0,"UserId":"12345","RequestId":"0f8fad5b-d9cb-469f-a165-70867728950e",)"
            R"("DateTime":"2024-01-31T23:59:59.1239999Z","Events":[{"Name":"won","Fields":)"
            R"({"z":12.34,"a":9007199254740993,"t":"7","o":{"list":[true,null]}}}]})");
  const Batch read = OnDisk()->GetNextBatch("12345");
  ASSERT_TRUE(read);
  EXPECT_TRUE(*read == *batch);
  EXPECT_TRUE(OnDisk()->Remove(read));
  // The file is gone, and a second removal says so.
  EXPECT_FALSE(OnDisk()->Remove(read));
}

TEST_F(StreamStorage, TheDiskOffersItsOldestAndMemoryItsNewest) {
  const auto disk = OnDisk();
  const auto memory = std::make_shared<InMemoryBatchStorage>(5);
  for (const Batch& batch : {At(9, "anna"), At(2, "anna"), At(1), At(5, "ben"), At(4, "anna", High), At(3)}) {
    disk->Save(batch);
    memory->Save(batch);
  }
  // High priority beats age, so 4 leads; then come the oldest first, with 1 and 3 belonging to
  // nobody. Ben's 5 is left alone.
  EXPECT_EQ(Drain(*disk, "anna"), (std::vector{4, 1, 2, 3, 9}));
  EXPECT_EQ(Drain(*memory, ""), (std::vector{3, 1}));
  EXPECT_EQ(Drain(*memory, "anna"), (std::vector{4, 2})) << "the sixth save dropped the first";

  disk->Save(At(6, "ben", High));
  memory->Save(At(7));
  // The urgent 6 from the disk goes first, then 7 from memory. The batch of second 5 was saved to
  // both, and removing one copy leaves the other, so it comes twice.
  EXPECT_EQ(Drain(*std::make_shared<CompositeBatchStorage>(
                      std::vector<std::shared_ptr<IBatchStorage>>{disk, memory}),
                  "ben"),
            (std::vector{6, 7, 5, 5}));
}

TEST_F(StreamStorage, WhatCannotBeReadBlocksNobodyAndOlderNamesGoLast) {
  const std::string folder = base + "/_NULL/";
  OnDisk()->Save(At(8));
  const std::string whole = *Files::Read(folder + Files::List(folder).at(0));
  const std::string halfWritten = folder + Files::List(folder).at(0) + ".999999999-0.tmp";
  Files::Append(halfWritten, whole);
  // By its name this is the oldest and has high priority, so it is a likely first choice; being
  // torn, it must not keep 8 from its turn.
  Files::Write(folder + "events_19700101000001000_torn_1", whole.substr(0, 40));
  // Its content is a readable copy of 8, but the id in the name doesn't match. If it were
  // accepted, 8 would come out twice.
  Files::Write(folder + "events_19700101000002000_misnamed_0", whole);
  Files::Write(folder + "events_x", "");
  // An older name without a priority at its end. It goes after 8 in spite of its earlier time.
  Files::Write(folder + "events_19700101000003000_old",
               R"({"UserId":"_NULL","RequestId":"old","DateTime":"1970-01-01T00:00:03Z",)"
               R"("Events":[{"Name":"test","Fields":{"n":3}}]})");
  EXPECT_EQ(Drain(*OnDisk(), "anna"), (std::vector{8, 3}));
  EXPECT_FALSE(Files::Exists(halfWritten));
  EXPECT_EQ(Files::List(folder).size(), 3u) << "nothing unreadable is thrown away";
}

TEST_F(StreamStorage, OneCapForAllUsersTakesTheOldest) {
  const auto disk = OnDisk(32'000);
  // Before 4 is saved the files hold a little over 35,000 bytes, more than the cap of 32,000, so
  // the oldest goes: 1, although it is urgent and belongs to another user than 4. The rest fits.
  for (const Batch& batch :
       {At(1, "ben", High, 20'000), At(2, "anna", Normal, 10'000), At(3, "ben", Normal, 5'000), At(4)})
    disk->Save(batch);
  EXPECT_EQ(Drain(*disk, "ben"), (std::vector{3, 4}));
  EXPECT_EQ(Drain(*disk, "anna"), (std::vector{2}));
}

TEST_F(StreamStorage, AUserIdIsNoPath) {
  CompositeBatchStorage both({OnDisk(), std::make_shared<InMemoryBatchStorage>(10)});
  // Taken as paths from the base folder, the first two would lead to its neighbour "out" and to
  // its parent, the data folder, where the listing below would show a stray file.
  for (std::string user : {"../out", "..", "a/b"}) {
    EXPECT_TRUE(both.Save(At(1, user)));
    EXPECT_EQ(Drain(both, user), std::vector{1}) << user;
  }
  EXPECT_TRUE(Files::List(Files::DataFolder()).empty());
}

}  // namespace
}  // namespace eventstream
