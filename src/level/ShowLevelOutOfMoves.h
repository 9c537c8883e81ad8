// Opens the panel that offers more moves when the last one is gone.
#pragma once

#include "framework/MessageHub.h"

class ShowLevelOutOfMoves final : public MessageBase {
 public:
  ShowLevelOutOfMoves(Ref<Tracked> sender, bool shouldShow, bool isContinue, bool isFromStore, bool isUndo,
                      bool isWildBrick, bool shouldBypassPreAnim)
      : MessageBase(sender),
        ShouldShow(shouldShow),
        IsContinue(isContinue),
        IsFromStore(isFromStore),
        IsUndo(isUndo),
        IsWildBrick(isWildBrick),
        ShouldBypassPreAnim(shouldBypassPreAnim) {}
  const bool ShouldShow, IsContinue, IsFromStore, IsUndo, IsWildBrick, ShouldBypassPreAnim;
};
