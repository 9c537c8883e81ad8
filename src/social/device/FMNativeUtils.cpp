#include "social/device/FMNativeUtils.h"

#include "engine/Files.h"
#include "framework/Base64.h"
#include "framework/ServiceLocator.h"
#include "platform/ShareSheet.h"

void FMNativeUtils::OpenShareDialog(const std::string& body, const std::string& subject,
                                    const Picture& texture) {
  LazySLV<IShareSheet>()->ShareMedia(body, subject, SaveTexture2DToLocalStorage(texture));
}

void FMNativeUtils::SendEmail(const std::string& subject, const std::string& body,
                              const std::string& recipient, const Picture& texture) {
  LazySLV<IShareSheet>()->SendEmail(recipient, subject, body, SaveTexture2DToLocalStorage(texture));
}

std::string FMNativeUtils::SaveTexture2DToLocalStorage(const Picture& texture) {
  constexpr int Quality = 75;
  const std::string file = Files::DataFolder() + "/screenshot.png";  // a JPEG for all that
  return !texture.Empty() && Files::Write(file, texture.EncodeJpeg(Quality)) ? file : "";
}

std::string FMNativeUtils::ConvertTextureToString(const Picture& texture) {
  return texture.Empty() ? "" : Base64::Encode(texture.EncodePng());
}

std::string FMNativeUtils::ConvertTextureAtPathToString(const std::string& imagePath) {
  return ConvertTextureToString(Picture::Decode(Files::Read(imagePath).value_or("")));
}
