// Text files off the main thread. On disk the text is UTF-16, little-endian, without a byte-order mark.
#pragma once

#include "framework/Promise.h"

class FileUtility {
 public:
  static IPromise<> WriteTextAsync(std::string filePath, std::string text);  // appends
  static IPromise<std::string> ReadTextAsync(std::string filePath);          // fails with FileException
};
