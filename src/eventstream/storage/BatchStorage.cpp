/*
 * Keeps each batch in a file of its own, in a folder per user, under a name that holds the time,
 * the request id and the priority. The order of sending and of deletion comes from the names;
 * content is read only to hand a batch out. Remove works the name out again from the batch, so
 * PathOf, OlderPathOf, the parser and the check in Read must change together. Exceptions from work
 * run through Try are logged and become false or an empty batch.
 */
#include "eventstream/storage/BatchStorage.h"

#include <algorithm>
#include <charconv>

#include "backend/IDtoFormatter.h"
#include "engine/Files.h"

namespace eventstream {

namespace {

constexpr const char* EventsFilePattern = "events_*";
constexpr std::size_t TimeDigits = 17;  // yyyyMMddHHmmssfff

// The keys in Bind are the format on the disk, and files written earlier are read with them too.
struct EventDto {
  std::string Name;
  JsonValue Fields;
  void Bind(auto& f) { f("Name", Name)("Fields", Fields); }
};

struct EventsBatchDto {
  EventPriority Priority = EventPriority::Normal;
  std::string UserId, RequestId, DateTime;
  std::vector<EventDto> Events;
  void Bind(auto& f) {
    f("Priority", Priority)("UserId", UserId)("RequestId", RequestId)("DateTime", DateTime)("Events", Events);
  }
};

// What a file's name tells.
struct NamedFile {
  std::string path;
  std::int64_t time = 0;  // its digits as a number
  // Stays at the minimum for a name without a priority, which puts such a file behind those that
  // have a higher one.
  int priority = std::numeric_limits<int>::min();
  std::int64_t size = 0;
  std::size_t listed = 0;  // its place in the listing
};

// from_chars stops at the first character that doesn't fit, so the end is checked too: "12a" would
// otherwise pass as 12.
bool ReadWhole(std::string_view text, auto& number) {
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size();
}

// Splits a name at its underscores. events_20240131120000123_abc_1 gives the time
// 20240131120000123 and the priority 1; without the last part it is an older name and has no
// priority. Anything else throws.
NamedFile ExtractBatchDataFromFullFilename(const std::string& path) {
  std::string_view rest = std::string_view(path).substr(path.rfind('/') + 1);
  rest = rest.substr(0, rest.rfind('.'));
  std::array<std::string_view, 4> parts;
  std::size_t count = 0;
  // At the last part find returns npos, and npos + 1 wraps to 0: nothing is removed, and the
  // condition ends the loop.
  for (std::size_t end = 0; end != rest.npos && count < parts.size(); rest.remove_prefix(end + 1)) {
    end = rest.find('_');
    parts[count++] = rest.substr(0, end);
  }
  NamedFile file{path};
  // Seventeen digits fit into 64 bits, and with a fixed length the order of the numbers is the
  // order of the times.
  const bool timed = parts[1].size() == TimeDigits && ReadWhole(parts[1], file.time);
  if (!timed || (count == 4 && !ReadWhole(parts[3], file.priority)))
    throw FileException(path + " is no batch's name");
  return file;
}

}  // namespace

BatchStorage::BatchStorage(std::string baseDir, std::int64_t storageSizeLimitInBytes,
                           std::shared_ptr<IDtoFormatter> dtoFormatter,
                           std::shared_ptr<IFileSystemFacade> fileSystem, LogAction logAction)
    : _baseDir(std::move(baseDir)),
      _storageSizeLimitInBytes(storageSizeLimitInBytes),
      _dtoFormatter(std::move(dtoFormatter)),
      _fileSystem(std::move(fileSystem)),
      _logAction(std::move(logAction)) {
  _fileSystem->DeleteUnfinished(_baseDir);
  _logAction("BatchStorage created storage with base dir at {}", _baseDir);
}

bool BatchStorage::Save(const Batch& batch) {
  // The result is ignored, so a failed clean-up doesn't keep the batch from being saved. The new
  // file isn't counted yet; the next Save will count it.
  Try("TruncateStorage Cant truncate storage.", [&] { TruncateStorage(); });
  return Try("Save Cant save batch with id = " + batch->RequestId + ".", [&] {
    // The user id becomes a folder's name, so one that isn't a plain name is refused before it
    // gets into a path.
    if (!Files::PlainName(batch->UserId)) throw ArgumentException("UserId", "is no name for a folder");
    _fileSystem->CreateDirectory(_baseDir + "/" + batch->UserId);
    EventsBatchDto record{batch->Priority, batch->UserId, batch->RequestId, IsoText(batch->DateTime)};
    for (auto& event : batch->Events) record.Events.push_back({event.Name, event.Fields});
    _fileSystem->WriteAllText(PathOf(*batch), Formatter().Serialize(record));
    _logAction("Save Saved batch with id = {}", batch->RequestId);
  });
}

// Deletes the oldest files of all users, whatever their priority, until the rest fits. With a
// limit of 100 and sizes 60, 50 and 40 from the oldest on, the total of 150 drops to 90 after one
// deletion, and the other two stay.
void BatchStorage::TruncateStorage() {
  std::vector<NamedFile> files;
  std::int64_t total = 0;
  for (auto& path : _fileSystem->EnumerateFiles(_baseDir, EventsFilePattern, true)) {
    files.push_back(ExtractBatchDataFromFullFilename(path));
    total += files.back().size = _fileSystem->FileSize(path);
  }
  if (total <= _storageSizeLimitInBytes) return;
  std::ranges::sort(files, {}, &NamedFile::time);
  for (auto oldest = files.begin(); oldest != files.end() && total > _storageSizeLimitInBytes; ++oldest) {
    _fileSystem->Delete(oldest->path);
    _logAction("TruncateStorage Deleted file {}", oldest->path);
    total -= oldest->size;
  }
}

// Offers the anonymous batches and those of the given user together: the highest priority first,
// then the oldest. Null means that there is none that can be read.
Batch BatchStorage::GetNextBatch(const std::string& userId) {
  constexpr const char* complaint = "GetNextBatch Cant get oldest batch.";
  std::vector<NamedFile> files;
  for (const std::string& user : {std::string(NullUserId), userId}) {
    const std::string folder = _baseDir + "/" + user;
    // One Try for each folder and another for each file, so that a bad folder or name costs only
    // itself and the rest still take part.
    Try(complaint, [&] {
      if (!Files::PlainName(user) || !_fileSystem->DirectoryExists(folder)) return;
      for (auto& path : _fileSystem->EnumerateFiles(folder, EventsFilePattern, false))
        Try(complaint, [&] {
          files.push_back(ExtractBatchDataFromFullFilename(path));
          // Anonymous files are listed first and so get the lower numbers. The sort isn't stable,
          // so the tie needs this key.
          files.back().listed = files.size();
        });
    });
  }
  // Of equals, the anonymous one.
  std::ranges::sort(files, {},
                    [](auto& f) { return std::tuple(-std::int64_t(f.priority), f.time, f.listed); });
  Batch next;
  // A file that can't be read is logged and passed over, and stays on the disk; the next in order
  // gets its turn.
  for (auto& file : files)
    if (Try(complaint, [&] { next = Read(file.path); })) break;
  return next;
}

// Throws on content that can't be sent: no record, no valid time or no events. The final check
// compares paths as text, so EnumerateFiles must return them in the form in which PathOf builds
// them.
Batch BatchStorage::Read(const std::string& path) const {
  auto record = Formatter().Deserialize<EventsBatchDto>(_fileSystem->ReadAllText(path));
  const auto moment = record ? FromIsoText(record->DateTime) : std::nullopt;
  if (!moment || record->Events.empty()) throw FileException(path + " holds no batch");
  EventsBatch batch{record->Priority, record->UserId, record->RequestId, *moment};
  for (auto& event : record->Events) batch.Events.push_back({std::move(event.Name), std::move(event.Fields)});
  // Its removal would find no file, and it would be posted for ever.
  if (path != PathOf(batch) && path != OlderPathOf(batch)) throw FileException(path + " holds another batch");
  return std::make_shared<const EventsBatch>(std::move(batch));
}

// False means that the batch may still be stored, or that its file wasn't found; the sender then
// ends its pass. The current name is tried before the older one.
bool BatchStorage::Remove(const Batch& batch) {
  if (!Files::PlainName(batch->UserId)) return false;
  std::string path = PathOf(*batch);
  if (!_fileSystem->FileExists(path)) path = OlderPathOf(*batch);
  if (!_fileSystem->FileExists(path)) return false;
  return Try("Remove Cant remove batch.", [&] {
    _fileSystem->Delete(path);
    _logAction("Remove Removed batch with id = {}", batch->RequestId);
  });
}

// The name without a priority. Only the digits of the time are kept, down to milliseconds:
// 2024-01-31T12:00:00.1234567 becomes 20240131120000123.
std::string BatchStorage::OlderPathOf(const EventsBatch& batch) const {
  std::string time = IsoText(batch.DateTime);
  std::erase_if(time, [](char c) { return c < '0' || c > '9'; });
  return fmt::format("{}/{}/events_{}_{}", _baseDir, batch.UserId, time.substr(0, TimeDigits),
                     batch.RequestId);
}

// The older name with the priority's number at the end, so the two forms differ only in that part.
std::string BatchStorage::PathOf(const EventsBatch& batch) const {
  return fmt::format("{}_{}", OlderPathOf(batch), int(batch.Priority));
}

// Checked at use and not in the constructor: without a formatter, saving and reading fail inside
// Try and are logged.
const IDtoFormatter& BatchStorage::Formatter() const {
  if (!_dtoFormatter) throw ArgumentNullException("dtoFormatter");
  return *_dtoFormatter;
}

// Catches what derives from std::exception and logs it after the complaint. What the work did
// before it threw is not undone.
bool BatchStorage::Try(std::string_view complaint, const std::function<void()>& work) const {
  try {
    work();
    return true;
  } catch (const std::exception& error) {
    _logAction("{} {}", complaint, error.what());
    return false;
  }
}

}  // namespace eventstream
