// Base of every window: popups, which PopupManager.h opens by name, and the panels whose names begin with
// Tab, which stand in their scene and are opened through their `Instance`. `Enter` and `Leave` do all that
// comes with a window: dimmer, panel, the stack for the back key, the map's buttons and the popup queue. Its
// file says which of them it has:
//
//   <TabNotes dimmer="#Fade" panel="#Panel" queued="true"/>
#pragma once

#include "engine/Scene.h"
#include "fx/Entrance.h"

class FxFade;

// What a leaving window gives back. One that makes way for another, or for a level, may keep either.
struct Leaving {
  bool mapButtons = true;
  bool queue = true;
  float mapButtonsDelay = 0;
};

class StackableWindow : public Component {
 public:
  void Enter(float delay = 0);
  // False, and nothing happens, when it wasn't open: `if (!Leave()) return;` makes a second tap harmless.
  // The map's buttons come back, and the queue goes on, with the last window that holds them.
  bool Leave(Leaving leaving = {});
  bool IsOpen() const { return entered; }
  bool IsOnTop() const;  // and no other window covers it

  virtual void CloseX();                       // the red cross: leaves with its click
  virtual void RequestClosing() { CloseX(); }  // the back key asks the top window

  void StackWindow();  // on top, unless it is in the stack already
  void UnstackWindow();
  static bool AnyHoldsTheQueue();
  // Ends when no window is open, no spinner turns and no curtain falls, and has been so for `rest` seconds; at
  // once when there is none.
  static Routine UntilAllHaveGone(float rest);

  static void ClickSound();
  static void ClickCloseSound();

  void Bind(Fields& f) override;  // a window's own Bind calls it first

 protected:
  Ref<FxFade> dimmer;           // optional
  Ref<Entrance> panel;          // optional
  bool hidesMapButtons = true;  // while it is open
  bool queued = false;          // the popup queue may open it, and hears when it has gone
  bool stacks = true;           // false: the back key passes it by

 private:
  static bool AnyOpen(bool StackableWindow::*with);
  static bool PlayerIsBusy();

  bool entered = false;
};
