// Opens the offer of more moves when the last one is gone, or closes it again.
#pragma once

#include "framework/MessageHub.h"

struct ShowLevelOutOfMoves final : MessageBase {
  ShowLevelOutOfMoves(Ref<Tracked> sender, bool shouldShow, bool isContinue = false, bool isFromStore = false,
                      bool isUndo = false, bool isWildBrick = false, bool shouldBypassPreAnim = false)
      : MessageBase(sender),
        ShouldShow(shouldShow),
        IsContinue(isContinue),
        IsFromStore(isFromStore),
        IsUndo(isUndo),
        IsWildBrick(isWildBrick),
        ShouldBypassPreAnim(shouldBypassPreAnim) {}
  const bool ShouldShow, IsContinue, IsFromStore, IsUndo, IsWildBrick, ShouldBypassPreAnim;
};
