#include "data/GameState.h"
#include "shell/MainManager.h"
#include "social/GameSparksManager.h"

void MainManager::CheckEnableGameSparks() {
  if (!m_gameSparks || m_gameSparks->ActiveSelf()) return;
  auto backend = m_gameSparks->Get<GameSparksManager>();
  if (!backend || state.worldLevelId < backend->MinLevelForGameSparks()) return;
  backend->OnPlayerDataLoaded = [self = Ref<MainManager>(*this)] {
    if (self) self->OnPlayerDataLoaded();
  };
  m_gameSparks->SetActive(true);
}

// The backend learns of a level reached while it was not there. What could not be posted is tried again with
// the next data.
void MainManager::OnPlayerDataLoaded() {
  Ref<GameSparksManager> backend = GameSparksManager::m_instance;
  if (!backend) return;
  auto done = [backend](bool succeeded) {
    if (succeeded && backend) backend->OnPlayerDataLoaded = nullptr;
  };
  if (backend->m_score < state.worldLevelId)
    PostCurrentScoreToServer(done);
  else
    done(true);
}

void MainManager::PostCurrentScoreToServer(std::function<void(bool)> callback) {
  if (auto& backend = GameSparksManager::m_instance)
    backend->PostToGlobalLeaderboard(state.worldLevelId, state.cups, state.stars, std::move(callback));
}

void MainManager::SaveGameToServer() {
  if (auto& backend = GameSparksManager::m_instance) backend->SaveGame({}, coins(), state.lives, {});
}

void MainManager::WorldLevelChanged() {
  if (auto& backend = GameSparksManager::m_instance)
    backend->SetPlayerLevel(state.worldLevelId);
  else if (Instance && Instance->m_gameSparks)
    if (auto waiting = Instance->m_gameSparks->Get<GameSparksManager>())
      waiting->SetPlayerLevel(state.worldLevelId);
}
