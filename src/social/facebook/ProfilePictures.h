// The faces of the player and the friends: on the profile, else in memory, else in the folder
// "FacebookPictures", else downloaded, one at a time. One that can't be had is not asked for again in this
// run.
#pragma once

#include "engine/Sprite.h"
#include "framework/Cacher.h"
#include "framework/Downloader.h"

class Image;
struct UserProfile;

class ProfilePictures final : public Tracked {
 public:
  void Show(const std::shared_ptr<UserProfile>& profile, Ref<Image> icon);
  void Forget() { _cacher.Clear(); }  // those in memory

 private:
  static constexpr int DaysBeforeRefreshingPictures = 14;
  struct Waiting {
    std::shared_ptr<UserProfile> profile;
    Ref<Image> icon;
  };

  void Load(const std::shared_ptr<UserProfile>& profile);
  void Deliver(const std::shared_ptr<UserProfile>& profile, Picture picture);

  Cacher<SpriteRef> _cacher;                        // by user id
  std::unique_ptr<FileDownloader> _fileDownloader;  // from the first picture on
  std::vector<Waiting> waiting;
};
