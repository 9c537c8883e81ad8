#include "map/lands/MapFriend.h"

#include "engine/Graphic.h"
#include "framework/ServiceLocator.h"
#include "map/MapLevel.h"
#include "social/IFacebookManager.h"

static const Register<MapFriend> type;

void MapFriend::Bind(Fields& f) { f("faceIm", faceIm); }

void MapFriend::Init(const std::shared_ptr<UserProfile>& profile, MapLevel& node) {
  // On the right of the road the row runs to the left, or it would leave the screen.
  const Vec2 place = node.Owner()->position;
  const float side = place.x > 1.5f ? -1 : 1;
  Owner()->position = place + Vec2(float(++node.friends) * 0.6f * side, 0.1f);
  Init(profile);
}

void MapFriend::Init(const std::shared_ptr<UserProfile>& profile) {
  LazySLV<IFacebookManager>()->LoadFacebookUserImage(profile, faceIm);
}
