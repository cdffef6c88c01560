// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

namespace halcyne::paint
{

// Plain value types and small scalar helpers for pictures that are computed point by point. The
// vector operators work component by component, so a product of two vectors scales each axis; dot
// gives the scalar product, and length and normalised build on it for either vector type. Nothing
// here keeps state.
inline constexpr float pi = std::numbers::pi_v<float>;
inline constexpr float twoPi = 2.0f * pi;

struct Vec2
{
    float x = 0.0f, y = 0.0f;

    constexpr Vec2 operator+ (Vec2 v) const { return { x + v.x, y + v.y }; }
    constexpr Vec2 operator- (Vec2 v) const { return { x - v.x, y - v.y }; }
    constexpr Vec2 operator-() const { return { -x, -y }; }
    constexpr Vec2 operator* (Vec2 v) const { return { x * v.x, y * v.y }; }
    constexpr Vec2 operator* (float s) const { return { x * s, y * s }; }
    constexpr Vec2 operator/ (float s) const { return *this * (1.0f / s); }
    constexpr Vec2& operator+= (Vec2 v) { return *this = *this + v; }
};

/** A point in space, or a colour of linear light. */
struct Vec3
{
    float x = 0.0f, y = 0.0f, z = 0.0f;

    constexpr Vec3 operator+ (Vec3 v) const { return { x + v.x, y + v.y, z + v.z }; }
    constexpr Vec3 operator- (Vec3 v) const { return { x - v.x, y - v.y, z - v.z }; }
    constexpr Vec3 operator-() const { return { -x, -y, -z }; }
    constexpr Vec3 operator* (Vec3 v) const { return { x * v.x, y * v.y, z * v.z }; }
    constexpr Vec3 operator* (float s) const { return { x * s, y * s, z * s }; }
    constexpr Vec3 operator/ (float s) const { return *this * (1.0f / s); }
    constexpr Vec3& operator+= (Vec3 v) { return *this = *this + v; }
    constexpr Vec3& operator*= (float s) { return *this = *this * s; }
};

constexpr float dot (Vec2 a, Vec2 b)
{
    return a.x * b.x + a.y * b.y;
}
constexpr float dot (Vec3 a, Vec3 b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

constexpr Vec3 cross (Vec3 a, Vec3 b)
{
    return { a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x };
}

template <typename Vec>
float length (Vec v)
{
    return std::sqrt (dot (v, v));
}

template <typename Vec>
Vec normalised (Vec v)
{
    // The lower bound keeps a zero vector at zero instead of dividing by zero, so the result isn't
    // always of length 1.
    return v / std::max (length (v), 1.0e-12f);
}

constexpr float clamp01 (float v)
{
    return v < 0.0f   ? 0.0f
           : v > 1.0f ? 1.0f
                      : v;
}

template <typename Value>
constexpr Value mix (Value a, Value b, float amount)
{
    // The amount isn't clamped: 1.5 between 2 and 4 gives 5.
    return a + (b - a) * amount;
}

/** 0 below the first edge, 1 above the second, eased between them. The edges may stand in either order. */
constexpr float smoothstep (float edge0, float edge1, float v)
{
    // With falling edges both differences change sign: edges 1.0 and 0.7 at 0.85 give -0.15 / -0.3
    // = 0.5. The edges must differ.
    const float t = clamp01 ((v - edge0) / (edge1 - edge0));
    return t * t * (3.0f - 2.0f * t);
}

/** A bell around 0 that is 1 there and about 0.37 at the width. */
inline float bell (float v, float width)
{
    const float t = v / width;
    return std::exp (-t * t);
}

inline Vec2 rotated (Vec2 v, float angle)
{
    const float c = std::cos (angle), s = std::sin (angle);
    return { c * v.x - s * v.y, s * v.x + c * v.y };
}

inline int floorToInt (float v)
{
    // The cast cuts towards zero, so negative fractions need one less: -1.25 becomes -1, then -2,
    // while -2.0 stays. The value must fit an int.
    const int i = (int) v;
    return v < (float) i ? i - 1 : i;
}

inline float fraction (float v)
{
    // Negative values wrap upwards, -0.25 to 0.75. A tiny negative value can round to exactly 1.
    return v - (float) floorToInt (v);
}

} // namespace halcyne::paint
