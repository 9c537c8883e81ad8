// Plays named clips on its object and those below it. Activated, it starts in its entry clip, applied before
// the next drawing. A trigger names a clip to go to; on an inactive object it is lost.
//
//   <Animator>
//     <clip name="Entry" loop="true"><move to="0 -12"/></clip>
//     <clip name="Show" time="0.4" then="Rest">
//       <move from="0 -12" to="0 0" time="0.2" ease="OUT_BACK"/>
//       <scale of="Star1" from="0" to="1" at="0.1" time="0.1"/>
//       <cue at="0.2" call="OnShown"/>
//     </clip>
//   </Animator>
#pragma once

#include "engine/Component.h"
#include "engine/Sprite.h"
#include "engine/Tween.h"

// One motion inside a clip. `from` left out: from where it is when the motion begins.
struct ClipMotion {
  std::string of;  // path of the object moved; empty: the animator's own
  float at = 0, time = 0;
  Ease ease = Ease::IN_OUT_SINE;
  void BindMotion(Fields& f);
};
struct ClipMove : ClipMotion {
  std::optional<Vec2> from;
  Vec2 to;
  void Bind(Fields& f);
};
struct ClipScale : ClipMotion {
  std::optional<Vec2> from;
  Vec2 to{1, 1};
  void Bind(Fields& f);
};
struct ClipTurn : ClipMotion {
  std::optional<float> from;
  float to = 0;
  void Bind(Fields& f);
};
struct ClipFade : ClipMotion {  // of a canvas group, else of the graphic's own alpha
  std::optional<float> from;
  float to = 1;
  void Bind(Fields& f);
};
struct ClipFrames : ClipMotion {  // sprite by sprite over `time`
  std::vector<SpriteRef> sprites;
  void Bind(Fields& f);
};
struct ClipCue {
  float at = 0;
  std::string call;  // "Method arguments", found at or above the animator
  void Bind(Fields& f);
};
struct ClipSwitch {  // switches an object on or off
  std::string of;
  float at = 0;
  bool active = true;
  void Bind(Fields& f);
};

struct AnimatorClip {
  std::string name;
  float time = 0;  // 0: until the last motion ends
  bool loop = false;
  std::string then;  // the clip that follows
  std::vector<ClipMove> move;
  std::vector<ClipScale> scale;
  std::vector<ClipTurn> turn;
  std::vector<ClipFade> fade;
  std::vector<ClipFrames> frames;
  std::vector<ClipCue> cue;
  std::vector<ClipSwitch> set;
  std::string_view Fault() const { return time < 0 ? "a clip lasts longer than 0 s" : ""; }
  void Bind(Fields& f);
};

class Animator final : public Component {
 public:
  std::vector<AnimatorClip> clip;  // the first is the entry clip
  float speed = 1;
  bool realTime = false;  // goes on while the time scale is 0
  bool idle = false;      // moves only to be alive, in the common steps of Time::IdleDelta

  void SetTrigger(std::string_view name);  // no clip of that name: logged once
  void ResetTrigger(std::string_view name);
  std::string_view State() const;
  float NormalizedTime() const;  // 0 … below 1 in a loop; 1 where a clip has run out and nothing follows
  float Length(std::string_view clip) const;  // seconds; 0 for an unknown one

  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  friend class AnimatorPlayer;
  // One motion of the clip that plays, with what it moves.
  struct Part {
    enum Kind : std::uint8_t { MOVE, SCALE, TURN, FADE, FRAMES, SET } kind;
    bool instant;        // sets a value once, even in a loop
    bool begun = false;  // `from` has been read
    bool done = false;   // at its end: whoever moves the object now is not disturbed
    const void* motion;
    Ref<SceneObject> object;
    Vec2 from;
  };
  void Go(int number);
  void Apply();
  void Advance(float seconds);
  void RunCues(float after, float until);

  int playing = -1;
  bool entered = false;  // the cues at the very start have been called
  int triggered = -1;
  float at = 0, length = 0;
  std::vector<Part> parts;
};
