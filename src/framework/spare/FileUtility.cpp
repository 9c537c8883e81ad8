#include "framework/spare/FileUtility.h"

#include "engine/Files.h"
#include "framework/StringExtensions.h"
#include "framework/TaskPool.h"

IPromise<> FileUtility::WriteTextAsync(std::string filePath, std::string text) {
  return TaskPool::Run([filePath, text] {
    static std::mutex oneWriter;
    std::lock_guard guard(oneWriter);
    if (!Files::Append(filePath, StringExtensions::ToUtf16Bytes(text)))
      throw FileException("can't write " + filePath);
  });
}

IPromise<std::string> FileUtility::ReadTextAsync(std::string filePath) {
  return TaskPool::Run([filePath] {
    auto bytes = Files::Read(filePath);
    if (!bytes) throw FileException("can't read " + filePath);
    return StringExtensions::FromUtf16Bytes(*bytes);
  });
}
