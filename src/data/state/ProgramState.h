// The state of the program itself: its scene, its clock, what it knows of this run. The main manager keeps
// it. Main thread only.
#pragma once

#include <cstdint>
#include <string>

namespace SceneName {
inline constexpr const char* Home = "Home";
inline constexpr const char* Map = "Map";
inline constexpr const char* Game = "Game";
}  // namespace SceneName

struct ProgramState {
  bool pausedApp = false;               // also while the player is on an outside page
  std::string version;                  // "1_4_2"
  std::string scene = SceneName::Home;  // set before the scene loads
  bool watchesFilm = false;             // for a reward, which is due to the player who began it
  bool firstSession = false;
  std::string userAdvertisingId;
  std::int64_t tmspInSeconds = 0;          // the game clock: now, in steps of about a second
  std::int64_t utcInSeconds = 0;           // the same moment since 1970, which no journey changes
  float clockCounter = 1;                  // until the next step
  std::int64_t tmspInSecondsFirebase = 0;  // of the last saved level result
  bool m_unloadRequired = false;
  float m_nextUnload = 0;
  int m_unloadCount = 0;
};

extern ProgramState programState;
