// Hands texts and pictures to the system's share sheet and mail composer. Those take a picture as a file; an
// empty picture is none.
#pragma once

#include "engine/Sprite.h"

namespace FMNativeUtils {

void OpenShareDialog(const std::string& body, const std::string& subject, const Picture& texture = {});
void SendEmail(const std::string& subject, const std::string& body, const std::string& recipient,
               const Picture& texture = {});

// Each gives an empty text where there is no picture.
std::string SaveTexture2DToLocalStorage(const Picture& texture);         // its path; always the same file
std::string ConvertTextureToString(const Picture& texture);              // a PNG in Base64
std::string ConvertTextureAtPathToString(const std::string& imagePath);  // not in use

}  // namespace FMNativeUtils
