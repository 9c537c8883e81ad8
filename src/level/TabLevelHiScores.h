// A strip with the friends' results of the current level, below the windows before and after it. A player who
// is not connected, and has no result of his own to see, is invited to connect.
#pragma once

#include "engine/Scene.h"
#include "framework/ServiceLocator.h"

class DragContainer;
class FxMoveInOutTab;
class IFacebookManager;
class IFacebookService;
class TabLevelHiScoresFacebookThumbnail;
struct Level;

class TabLevelHiScores final : public Component {
 public:
  static inline Once<TabLevelHiScores> Instance;

  void Open(float delay);  // after a level only for a connected player
  void Close();
  void ConnectToFacebook();

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

 private:
  bool LoggedIn();
  void ShowScores();
  void ShowUpdatedScores();
  void Place(int count, int own);

  Ref<FxMoveInOutTab> moveInOut;
  Ref<SceneObject> betterWithFriendsOb, nobodyOb, loading;
  Ref<DragContainer> table;
  Ref<SceneObject> containerRt;  // spans the table; its own width is the room to scroll
  Ref<SceneObject> thumbnailPrefab;
  std::vector<Ref<TabLevelHiScoresFacebookThumbnail>> thumbnails;  // made as they are needed
  std::shared_ptr<Level> level;                                    // none while it is closed
  LazySLV<IFacebookService> _facebookService;
  LazySLV<IFacebookManager> _facebookManager;
};
