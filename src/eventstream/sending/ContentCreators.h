// The body of a post: a JSON array with the fields of each event, as a form or compressed.
#pragma once

#include <functional>
#include <memory>
#include <span>

#include "eventstream/Event.h"

class IDtoFormatter;

namespace eventstream {

struct HttpContentDto {
  // May hold zero bytes when compressed, so its length is size() and not that of a C string.
  std::string Content;  // bytes
  std::string ContentType;
  // When not empty, HttpEventSender sends it as the Content-Encoding header.
  std::string ContentEncoding;  // empty: none
};

class IEventStreamHttpContentCreator {
 public:
  virtual ~IEventStreamHttpContentCreator() = default;
  virtual HttpContentDto CreateContent(std::span<const Event> events) const = 0;  // of at least one
};

// "records=…"
class EventStreamHttpContentCreator final : public IEventStreamHttpContentCreator {
 public:
  explicit EventStreamHttpContentCreator(std::shared_ptr<IDtoFormatter> dtoFormatter)
      : _dtoFormatter(std::move(dtoFormatter)) {}
  HttpContentDto CreateContent(std::span<const Event> events) const override;

 private:
  std::shared_ptr<IDtoFormatter> _dtoFormatter;
};

// Compresses the JSON itself, with no form around it. The encoding's name and the function must
// match, since the receiver unpacks the body by that name.
class EventStreamCompressedHttpContentCreator final : public IEventStreamHttpContentCreator {
 public:
  using Compress = std::function<std::string(const std::string& text)>;

  // Pairs the name "gzip" with the function that makes that format, so that callers needn't match
  // them.
  static std::shared_ptr<IEventStreamHttpContentCreator> WithGzip(
      std::shared_ptr<IDtoFormatter> dtoFormatter);
  EventStreamCompressedHttpContentCreator(std::shared_ptr<IDtoFormatter> dtoFormatter,
                                          std::string contentEncoding, Compress compressStringFunc)
      : _dtoFormatter(std::move(dtoFormatter)),
        _contentEncoding(std::move(contentEncoding)),
        _compressStringFunc(std::move(compressStringFunc)) {}
  HttpContentDto CreateContent(std::span<const Event> events) const override;

 private:
  std::shared_ptr<IDtoFormatter> _dtoFormatter;
  std::string _contentEncoding;
  // Called without a lock; a creator shared between threads needs a function that allows it.
  Compress _compressStringFunc;
};

}  // namespace eventstream
