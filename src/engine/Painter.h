// Collects the quads of a frame and hands them to the renderer in as few calls as possible. A graphic says
// what it is going to cover, then draws; it joins an earlier call with the same texture when nothing drawn
// since lies under it.
#pragma once

#include <SDL_render.h>

#include <memory>
#include <span>
#include <vector>

#include "engine/Math.h"

class Texture;

class Painter {
 public:
  // ---- What a graphic finds when it is asked to draw.
  Affine plane;                 // from its pivot's plane to pixels
  Affine world;                 // from the world to pixels
  Area area;                    // its rectangle in that plane
  float alpha = 1;              // of the canvas groups above it
  Color shade;                  // multiplied into every colour
  float PixelsPerUnit() const;  // along its own upright axis
  float restScale = 1;          // pixels a unit of what is not scaled
  bool still = false;           // a single picture, nothing is in motion

  // Colours are premultiplied; one without alpha adds its light.
  using Ink = SDL_Color;
  Ink Mix(Color color, bool additive = false) const;

  bool Visible(const Area& part) const;
  // Before any quad: the texture (none: a plain area) and the part of the plane that will be covered.
  // False: nothing of it can be seen.
  bool Use(const std::shared_ptr<const Texture>& texture, const Area& covered);
  void Quad(const Area& place, const Area& uv, Ink ink) { Quad(plane, place, uv, ink, ink); }
  void Quad(const Affine& plane, const Area& place, const Area& uv, Ink top, Ink bottom);
  // A convex piece of the picture that would fill `place`; points from 0 0, its lower left, to 1 1.
  void Piece(std::span<const Vec2> points, const Area& place, const Area& uv, Ink ink);

  // ---- A frame.
  void Begin(Vec2 pixels);
  void Flush(const std::shared_ptr<SDL_Renderer>& renderer);
  Area clip;  // in pixels; nothing is drawn outside

  int Calls() const { return used; }

 private:
  struct Batch {
    std::shared_ptr<const Texture> texture;
    std::vector<Area> covered;
    std::vector<SDL_Vertex> corners;
    std::size_t count = 0;
    SDL_Vertex* Room();  // for one more quad
  };
  Batch& Choose(const std::shared_ptr<const Texture>& texture, const Area& covered);
  void Cut(const SDL_Vertex* polygon, int corners);

  std::vector<std::unique_ptr<Batch>> batches;  // kept for the next frame
  int used = 0;
  Batch* batch = nullptr;
  bool plain = false;  // the texture's white place is drawn
  bool cut = false;    // what is drawn may cross the clip's edge
  std::vector<int> indices;
};
