#include "framework/spare/FileUtility.h"

#include "engine/Files.h"
#include "framework/TaskPool.h"
#include "framework/Unicode.h"

IPromise<> FileUtility::WriteTextAsync(std::string filePath, std::string text) {
  return TaskPool::Run([filePath, text] {
    std::string bytes;
    for (char16_t unit : ToUtf16(text)) {
      bytes += char(unit & 255);
      bytes += char(unit >> 8);
    }
    static std::mutex oneWriter;
    std::lock_guard guard(oneWriter);
    if (!Files::Append(filePath, bytes)) throw FileException("can't write " + filePath);
  });
}

IPromise<std::string> FileUtility::ReadTextAsync(std::string filePath) {
  return TaskPool::Run([filePath] {
    auto bytes = Files::Read(filePath);
    if (!bytes) throw FileException("can't read " + filePath);
    std::u16string units;
    for (std::size_t i = 0; i + 1 < bytes->size(); i += 2)
      units += char16_t(std::uint8_t((*bytes)[i]) | std::uint8_t((*bytes)[i + 1]) << 8);
    return ToUtf8(units);
  });
}
