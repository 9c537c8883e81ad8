#include "social/facebook/ProfilePictures.h"

#include "data/UserProfile.h"
#include "engine/Graphic.h"
#include "framework/GeneralFunctions.h"
#include "framework/HybridDebug.h"
#include "framework/ServiceLocator.h"

namespace {

// As a file time: steps of 100 ns since 1601.
std::int64_t ExpirationDate(int days) {
  constexpr std::int64_t SecondsUntil1970 = 11'644'473'600, TicksASecond = 10'000'000;
  return (SecondsUntil1970 + TimeUtility::EpochTime() + days * 86400) * TicksASecond;
}

}  // namespace

void ProfilePictures::Show(const std::shared_ptr<UserProfile>& profile, Ref<Image> icon) {
  std::erase_if(waiting, [&](auto& other) { return !other.icon || other.icon == icon; });
  if (!profile || !icon) return;
  SpriteRef sprite = profile->userSpr;
  if (!sprite && (profile->userID.empty() || profile->imageURL.empty())) return;
  if (sprite || _cacher.TryGet(profile->userID, sprite)) {
    icon->sprite = sprite;
    return;
  }
  waiting.push_back({profile, icon});
  if (!profile->loadingImage) Load(profile);
}

void ProfilePictures::Load(const std::shared_ptr<UserProfile>& profile) {
  if (!_fileDownloader) {
    _fileDownloader = std::make_unique<FileDownloader>(ServiceLocator::Resolve<ICoroutineExecutor>(),
                                                       std::make_shared<FileCacher>("FacebookPictures"));
    _fileDownloader->Start();
  }
  const std::string url = profile->imageURL;
  auto job = std::make_shared<ImageDownloader>(url, ExpirationDate(DaysBeforeRefreshingPictures), 0);
  profile->loadingImage = true;
  job->OutCame()
      ->Then(*this,
             [this, profile, url, job = job.get()] {
               HybridDebug::Log(DebugLogType::Log, "&& image loaded " + url);
               profile->loadingImage = false;
               // The player's profile may be that of another account by now.
               if (profile->imageURL == url) Deliver(profile, job->DownloadedTexture());
             })
      ->Catch(*this, [url] { HybridDebug::Log(DebugLogType::Warning, "Error loading from " + url); });
  _fileDownloader->AddElement(job);
}

void ProfilePictures::Deliver(const std::shared_ptr<UserProfile>& profile, Picture picture) {
  constexpr float PixelsPerUnit = 10;
  picture.CutRound();
  profile->userSpr = Sprite::From(picture, {}, PixelsPerUnit);
  _cacher.Add(profile->userID, profile->userSpr);
  for (auto& [whose, icon] : waiting)
    if (whose == profile && icon) icon->sprite = profile->userSpr;
  std::erase_if(waiting, [&](auto& other) { return other.profile == profile; });
}
