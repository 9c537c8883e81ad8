/*
 * Turns events into the body of a post. Both creators get the same JSON array from Records; one
 * encodes it as a form field, the other runs it through its compress function and names the
 * encoding. Bad input and failed compression throw, so a body is whole or there is none.
 */
#include "eventstream/sending/ContentCreators.h"

#define ZLIB_CONST
#include <zlib.h>

#include "backend/IDtoFormatter.h"
#include "backend/UriQueryBuilder.h"

namespace eventstream {

namespace {

std::string Records(std::span<const Event> events, const IDtoFormatter* formatter) {
  if (events.empty()) throw ArgumentException("events", "Value cannot be an empty collection.");
  if (!formatter) throw ArgumentNullException("dtoFormatter");
  // Only the fields are sent: an event's Name is not added here, so it reaches the backend only if
  // the fields hold it.
  JsonValue records;
  for (auto& event : events) records.Add(event.Fields);
  return formatter->Serialize(records);
}

std::string Gzip(const std::string& text) {
  constexpr int WithGzipHeader = 16, UsualMemory = 8;
  // The members not named here become zero, and zlib takes null allocators as a request for its
  // own.
  z_stream stream{.next_in = reinterpret_cast<const Bytef*>(text.data()), .avail_in = uInt(text.size())};
  // MAX_WBITS is 15, and 15 + 16 = 31 asks zlib for a gzip header and trailer instead of its own
  // format.
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + WithGzipHeader, UsualMemory,
                   Z_DEFAULT_STRATEGY) != Z_OK)
    throw InvalidOperationException("there is no memory to compress with");
  // The bound is the worst case for this stream, so a single deflate with Z_FINISH has room to
  // finish. The text is then cut to total_out, the bytes really written.
  std::string bytes(deflateBound(&stream, text.size()), '\0');
  stream.next_out = reinterpret_cast<Bytef*>(bytes.data());
  stream.avail_out = uInt(bytes.size());
  const int result = deflate(&stream, Z_FINISH);
  bytes.resize(stream.total_out);
  // Before the check, so that the stream's memory is freed when the next line throws too.
  deflateEnd(&stream);
  if (result != Z_STREAM_END) throw InvalidOperationException("the events can't be compressed");
  return bytes;
}

}  // namespace

HttpContentDto EventStreamHttpContentCreator::CreateContent(std::span<const Event> events) const {
  // Encoded, because a bare & or + in the JSON would be read as form syntax.
  return {"records=" + UriUtil::Encode(Records(events, _dtoFormatter.get()), true),
          "application/x-www-form-urlencoded"};
}

std::shared_ptr<IEventStreamHttpContentCreator> EventStreamCompressedHttpContentCreator::WithGzip(
    std::shared_ptr<IDtoFormatter> dtoFormatter) {
  return std::make_shared<EventStreamCompressedHttpContentCreator>(std::move(dtoFormatter), "gzip", Gzip);
}

HttpContentDto EventStreamCompressedHttpContentCreator::CreateContent(std::span<const Event> events) const {
  return {_compressStringFunc(Records(events, _dtoFormatter.get())), "application/json", _contentEncoding};
}

}  // namespace eventstream
