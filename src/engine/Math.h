// Points, colours and areas, and the few formulas that everything on the screen uses.
// Angles are in degrees everywhere; one unit is one brick.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

struct Vec2 {
  float x = 0, y = 0;

  constexpr Vec2() = default;
  constexpr Vec2(float x, float y) : x(x), y(y) {}

  constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
  constexpr Vec2 operator/(Vec2 o) const { return {x / o.x, y / o.y}; }
  constexpr Vec2 operator*(float k) const { return {x * k, y * k}; }
  constexpr Vec2 operator/(float k) const { return {x / k, y / k}; }
  constexpr Vec2 operator-() const { return {-x, -y}; }
  constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
  constexpr Vec2& operator*=(float k) { return *this = *this * k; }
  constexpr bool operator==(const Vec2&) const = default;

  float Length() const { return std::hypot(x, y); }
};

constexpr Vec2 operator*(float k, Vec2 v) { return v * k; }

struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  constexpr bool operator==(const Color&) const = default;
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }

  // 0xRRGGBB, opaque.
  static constexpr Color Hex(std::uint32_t rgb) {
    return {((rgb >> 16) & 255) / 255.0f, ((rgb >> 8) & 255) / 255.0f, (rgb & 255) / 255.0f, 1};
  }
};

// An upright rectangle; y grows upwards.
struct Area {
  Vec2 min, max;

  constexpr bool operator==(const Area&) const = default;
  constexpr Vec2 Size() const { return max - min; }
  constexpr Vec2 Center() const { return (min + max) * 0.5f; }
  constexpr bool Contains(Vec2 p) const {
    return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y;
  }
  constexpr bool Empty() const { return max.x <= min.x || max.y <= min.y; }
  constexpr Area Common(const Area& o) const {
    return {{std::max(min.x, o.min.x), std::max(min.y, o.min.y)},
            {std::min(max.x, o.max.x), std::min(max.y, o.max.y)}};
  }
};

// A plane map: scale, turn, shift (and the skew that uneven scales under a turn give).
struct Affine {
  float xx = 1, xy = 0, yx = 0, yy = 1;  // columns (xx, xy) and (yx, yy)
  Vec2 shift;

  constexpr Vec2 operator()(Vec2 p) const {
    return {xx * p.x + yx * p.y + shift.x, xy * p.x + yy * p.y + shift.y};
  }
  constexpr Affine operator*(const Affine& i) const {  // first i, then this
    return {xx * i.xx + yx * i.xy, xy * i.xx + yy * i.xy, xx * i.yx + yx * i.yy, xy * i.yx + yy * i.yy,
            (*this)(i.shift)};
  }
  constexpr bool Upright() const { return xy == 0 && yx == 0; }
  // Where nothing can be undone (a scale of 0) everything maps to the origin.
  constexpr Affine Inverse() const {
    float d = xx * yy - yx * xy;
    if (d == 0) return {0, 0, 0, 0, {}};
    Affine r{yy / d, -xy / d, -yx / d, xx / d, {}};
    r.shift = -r(shift);
    return r;
  }
  static Affine From(Vec2 shift, float degrees, Vec2 scale);
};

inline constexpr float DegreesToRadians = 3.14159265358979f / 180.0f;
inline float Sin(float degrees) { return std::sin(degrees * DegreesToRadians); }
inline float Cos(float degrees) { return std::cos(degrees * DegreesToRadians); }
// The direction of a vector, -180 to 180, 0 to the right, counter-clockwise.
inline float AngleOf(Vec2 v) { return std::atan2(v.y, v.x) / DegreesToRadians; }

inline Affine Affine::From(Vec2 shift, float degrees, Vec2 scale) {
  if (degrees == 0) return {scale.x, 0, 0, scale.y, shift};
  float s = Sin(degrees), c = Cos(degrees);
  return {c * scale.x, s * scale.x, -s * scale.y, c * scale.y, shift};
}

template <class T>
constexpr T Lerp(T a, T b, float t) {
  return a + (b - a) * t;
}
constexpr Color Lerp(Color a, Color b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}
constexpr float Clamp01(float v) { return std::clamp(v, 0.0f, 1.0f); }
// The smooth step: starts and ends at rest.
constexpr float Smooth(float t) {
  t = Clamp01(t);
  return t * t * (3 - 2 * t);
}
constexpr float Sign(float v) { return v < 0 ? -1.0f : 1.0f; }
