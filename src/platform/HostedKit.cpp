#include "platform/HostedKit.h"

#include "engine/Engine.h"

GameSparksSettings& GameSparksSettings::Get() { return Engine::Get().Part<GameSparksSettings>(); }
