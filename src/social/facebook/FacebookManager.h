// Runs the social account's start, login and logout behind the curtain, and brings what the network knows
// into the data manager's friends document: the player, the friends, their scores, and their requests for
// lives.
#pragma once

#include "framework/ServiceLocator.h"
#include "platform/SocialKit.h"
#include "social/IFacebookManager.h"
#include "social/facebook/ProfilePictures.h"

class IFacebookService;
class IMessageHub;
class IQueueManager;
struct FUserData;

class FacebookManager final : public IFacebookManager, public Tracked {
 public:
  void Init() override;
  void LogInWithReadPermissions() override;
  void Logout() override;
  void LoadFacebookUserImage(std::shared_ptr<UserProfile> profile, Ref<Image> icon) override {
    pictures.Show(profile, icon);
  }
  void LoadFacebookNotifications() override;
  std::string TomorrowInSeconds() const override;

 private:
  void Activate();
  void LogInOrOut();
  void TakeStoredFriends();
  Routine LogInWithReadPermissionsCR();
  void LogInFacebookCallback();
  void OnLoggedInFacebook();
  void FacebookLoggedOut();

  void LoadFacebookUserAndFriends();
  void LoadFacebookUserAndFriendsCallback(const SocialResult& result);
  static void StorePlayer(const FUserData& player);
  static void MergeFriends(const std::vector<FUserData>& friends);
  void LoadFriendsScores();
  void LoadFacebookNotificationsCallback(const SocialResult& result);

  LazySLV<ISocialKit> _kit;
  LazySLV<ICoroutineExecutor> _coroutineExecutor;
  LazySLV<IFacebookService> _facebookService;
  LazySLV<IQueueManager> _queueManager;
  LazySLV<IMessageHub> _hub{"Game"};
  ProfilePictures pictures;
  bool friendsAreFresh = false;  // until they are, each look for requests asks for them too
};
