/*
 * Downloads queued jobs one at a time and puts the results into the file cache. AddElement settles
 * a job that is already cached without queueing it; otherwise CheckState starts the next job
 * whenever the queue is started and nothing is under way. A job repeats its attempts by itself and
 * settles its outcome once, which frees the place for the next one. Jobs that failed for good are
 * collected in _failedElements.
 */
#include "framework/Downloader.h"

#include "engine/Files.h"
#include "framework/HybridDebug.h"

// ---- A job

BaseDownloadable::BaseDownloadable(std::string url, std::int64_t expirationTime, int priority)
    : _metafileInfo(url, expirationTime, priority), _fileName(CacheNameOf(url)), _url(std::move(url)) {}

bool BaseDownloadable::ExistInFolder(const std::string& folder) const {
  if (_fileName.empty() || !Files::Exists(GetFilePath(folder))) return false;
  if (!_metafileInfo.ExistInFolder(folder)) return true;
  try {
    // Different addresses can share a file name: one/icon.png and two/icon.png are both kept as
    // icon.png. The address in the metafile tells whose file it is; a metafile that can't be read
    // counts as a miss.
    MetafileInfo stored(_metafileInfo.GetFilePath(folder));
    return stored.Url().empty() || stored.Url() == _url;
  } catch (const FileException&) {
    return false;
  }
}

void BaseDownloadable::Download(ICoroutineExecutor& executor) {
  // Kept for the retries, which start long after this call has returned, so the executor must live
  // until the job is settled.
  _executor = &executor;
  Attempt();
}

void BaseDownloadable::Attempt() {
  // Each attempt needs its own promise, since a settled one can't be settled again. _outCame hears
  // only of a success or of the last failure: counted from 0, a _retry of 2 allows three attempts.
  auto attempt = NewPromise<>();
  attempt->Then(*this, [this] { _outCame->Resolve(Ref<IDownloadable>(*this)); });
  attempt->Catch(*this, [this](const ExceptionPtr& exception) {
    if (_currentRetry >= _retry) return _outCame->Fail(exception);
    _currentRetry++;
    Attempt();
  });
  _executor->Run(Download(attempt));
}

// ---- A picture

Routine ImageDownloader::Download(IPromise<> downloadOutput) {
  HybridDebug::Log(DebugLogType::Log, " download image from " + URL());
  auto request = WebRequest::GetTexture(_metafileInfo.Url());
  co_await request->Done();
  std::string error = request->error;
  // An answer that arrives but holds no picture is a failure too, so it is retried like a broken
  // connection.
  if (!request->Failed() && request->picture.Empty()) error = "the answer is no picture";
  if (request->Failed() || request->picture.Empty()) {
    HybridDebug::Log(DebugLogType::Log, " image error " + error + " from " + URL());
    downloadOutput->Fail(Exception(error));
    co_return;
  }
  _downloadedTexture = std::move(request->picture);
  HybridDebug::Log(DebugLogType::Log, " image downloaded from " + URL());
  downloadOutput->Resolve();
}

void ImageDownloader::Serialize(const std::string& folder) {
  std::string file = GetFilePath(folder);
  if (FileName().empty()) throw FileException("no file name can be made of the address " + URL());
  // The picture is written before its metafile, so no metafile is made for a picture that could
  // not be written.
  if (!Files::Write(file, _downloadedTexture.EncodePng())) throw FileException("can't write " + file);
  _metafileInfo.SetLinkedFilePath(file);
  _metafileInfo.Serialize(folder);
}

bool ImageDownloader::Deserialize(const std::string& folder) {
  std::string file = GetFilePath(folder);
  _downloadedTexture = Picture::Decode(Files::Read(file).value_or(""));
  if (!_downloadedTexture.Empty()) return true;
  HybridDebug::Log(DebugLogType::Warning, "removed " + file + ", which is no picture");
  // With the file gone, ExistInFolder misses the next time and the picture is downloaded again.
  Files::Remove(file);
  return false;
}

// ---- The queue

void FileDownloader::AddElement(Job el) {
  auto file = dynamic_cast<ISerializableFile*>(el.get());
  if (file && _cacher->IsInCache(*file)) {
    _cacher->Deserialize(*file);
    return el->OutCame()->Resolve(Ref<IDownloadable>(*el));
  }
  _elementsInQueue.push_back(std::move(el));
  CheckState();
}

void FileDownloader::Start() {
  _started = true;
  CheckState();
}

void FileDownloader::CheckState() {
  if (_started && !_elementsInQueue.empty() && !_elementInDownload) ProcessNext();
}

void FileDownloader::ProcessNext() {
  // The smallest number goes first, and among equals the one that was queued first: of 5, 1, 1 the
  // second is taken.
  auto first = std::min_element(_elementsInQueue.begin(), _elementsInQueue.end(),
                                [](auto& a, auto& b) { return a->Priority() < b->Priority(); });
  _elementInDownload = std::move(*first);
  _elementsInQueue.erase(first);
  auto outcome = _elementInDownload->OutCame();
  _elementInDownload->Download(*_executor);
  outcome->WhenSettled(*this, [this] {
    // The place is emptied first, because CheckState starts nothing while it is taken.
    Job job = std::exchange(_elementInDownload, nullptr);
    if (job->DownloadState() == PromiseState::Resolved) return OnCompletion(job);
    _failedElements.push_back(std::move(job));
    CheckState();
  });
}

void FileDownloader::OnCompletion(const Job& el) {
  if (auto file = dynamic_cast<ISerializableFile*>(el.get())) {
    try {
      _cacher->Serialize(*file);
    } catch (const std::exception& e) {
      // The job has its result all the same; only the copy in the cache is missing.
      HybridDebug::LogError("a download was not kept", e);
    }
  }
  CheckState();
}
