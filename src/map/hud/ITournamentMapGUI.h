// Keeps the map's button of one kind of tournament up to date. The map's interface owns it.
#pragma once

class ITournamentMapGUI {
 public:
  virtual ~ITournamentMapGUI() = default;
  virtual void Update() = 0;  // once a second while the interface is open
  virtual void Init() {}      // when the scene starts
};
