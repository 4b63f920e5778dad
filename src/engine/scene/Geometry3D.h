// Points, turns and frames in space. Left-handed, Y up, +Z forward, +X right; angles in degrees. A positive turn about
// Y goes from +Z towards +X.
#pragma once
#include <algorithm>
#include <cmath>
#include <numbers>

namespace tovrik {

constexpr float DegreesToRadians = std::numbers::pi_v<float> / 180;

struct Vec3 {
    float x = 0, y = 0, z = 0;
    friend constexpr Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vec3 operator*(Vec3 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    friend constexpr Vec3 operator*(Vec3 a, float k) { return {a.x * k, a.y * k, a.z * k}; }
    constexpr Vec3 operator-() const { return {-x, -y, -z}; }
    constexpr Vec3& operator+=(Vec3 b) { return *this = *this + b; }
    constexpr bool operator==(const Vec3&) const = default;

    constexpr float LengthSquared() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(LengthSquared()); }
    Vec3 Normalised() const {  // zero when it has no direction
        float length = Length();
        return length > 1e-6f ? *this * (1 / length) : Vec3{};
    }

    static const Vec3 Zero, One, Right, Up, Forward;
};
inline constexpr Vec3 Vec3::Zero{}, Vec3::One{1, 1, 1}, Vec3::Right{1, 0, 0}, Vec3::Up{0, 1, 0}, Vec3::Forward{0, 0, 1};

constexpr float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vec3 Cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
constexpr Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }

// A turn. a * b turns by b first, then by a.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;
    constexpr bool operator==(const Quaternion&) const = default;

    static Quaternion About(Vec3 axis, float degrees);
    static Quaternion Euler(Vec3 degrees);                        // about Z, then X, then Y, all of them axes that stay
    static Quaternion Looking(Vec3 forward, Vec3 up = Vec3::Up);  // +Z goes to `forward`; none for zero
    Vec3 ToEuler() const;                                         // each from 0 to below 360, X from -90 to 90

    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalised() const;

    friend constexpr Quaternion operator*(Quaternion a, Quaternion b) {
        return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    }
    friend constexpr Vec3 operator*(Quaternion q, Vec3 v) {
        Vec3 axis{q.x, q.y, q.z};
        Vec3 twice = Cross(axis, v) * 2;
        return v + twice * q.w + Cross(axis, twice);
    }
};
float AngleBetween(Quaternion a, Quaternion b);                        // degrees, 0 to 180
Quaternion Slerp(Quaternion a, Quaternion b, float t);                 // the short way
Quaternion RotateTowards(Quaternion from, Quaternion to, float most);  // at most so many degrees, never past it

// The axes and origin of one place, seen from another.
struct Frame3D {
    Vec3 x = Vec3::Right, y = Vec3::Up, z = Vec3::Forward, origin;
    static Frame3D Of(Vec3 position, Quaternion rotation, Vec3 scale);
    constexpr bool operator==(const Frame3D&) const = default;
    constexpr Vec3 OutDirection(Vec3 d) const { return x * d.x + y * d.y + z * d.z; }
    constexpr Vec3 Out(Vec3 p) const { return OutDirection(p) + origin; }
    constexpr Frame3D Nest(const Frame3D& inner) const {
        return {OutDirection(inner.x), OutDirection(inner.y), OutDirection(inner.z), Out(inner.origin)};
    }
    Vec3 In(Vec3 p) const;    // zero where an axis has no length
    Frame3D Inverse() const;  // likewise
};

}  // namespace tovrik
