#include "events/dash/screens/DashEventAvatars.h"

static const RegisterData<DashEventAvatars> type;

void DashEventAvatars::Bind(Fields& f) { f("playerAvatar", playerAvatar)("npcAvatars", npcAvatars); }

const CharacterAvatarData& DashEventAvatars::GetNPCAvatars(int index) const {
  return npcAvatars.empty() ? playerAvatar : npcAvatars[std::size_t(index) % npcAvatars.size()];
}
