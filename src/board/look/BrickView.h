// What one brick looks like: its images, made from its fields and taken off piece by piece. Lives on the
// brick's object and goes with it; pieces that fly on by themselves are handed over to the effects. Made and
// told by BoardView.
#pragma once

#include "engine/Graphic.h"
#include "engine/Scene.h"

class ColourChangingParticle;
class GameBrickControl;
class PlokBricksConfigurator;

class BrickView final : public Component {
 public:
  static Ref<BrickView> Of(const GameBrickControl& brick);

  void Build(const GameBrickControl& brick, const PlokBricksConfigurator& sprites);
  void ShowIce(const GameBrickControl& brick);  // as thick as it is now
  void IceGone();                               // the body gets its full size back
  void ShowCounter(int number);                 // of a bubble machine; 0 takes it away
  void RemoveSimon(int color);
  Vec2 SimonOffset(int color) const;
  void ShowBlaster(const GameBrickControl& brick);
  void ShowNextLayer(int layersLeft);

  // The object under which the front's overlays hang, for bricks that leave.
  Ref<SceneObject> Front() const { return body ? body : bigBody ? bigBody : Owner(); }
  void SetSprite(const Ref<SceneObject>& piece, SpriteRef sprite) const;

  Ref<SceneObject> body, bigBody, shadow, wood, ice, chain, ring, shield, bubble, balloon, jar, counter;
  std::vector<Ref<SceneObject>> layers;  // behind the body, front-most first
  std::vector<Ref<SceneObject>> inside;  // bricks of a bubble or a jar, the last digit first
  Ref<ColourChangingParticle> particles;

 private:
  Ref<SceneObject> Piece(Ref<SceneObject> parent, SpriteRef sprite, Vec2 position = {}, Vec2 size = {}) const;
  Ref<SceneObject> Layer(SpriteRef sprite, float scale = 1);
  void BuildBody(const GameBrickControl& brick);
  void BuildBig(const GameBrickControl& brick);
  void BuildJar(const GameBrickControl& brick);
  void BuildBubble(const GameBrickControl& brick);
  void BuildOverlays(const GameBrickControl& brick);

  const PlokBricksConfigurator* sprites = nullptr;
  int offsetY = 0;  // layers placed so far: each stands a little lower than the one behind it
};
