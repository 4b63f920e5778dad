#include "engine/scene/Geometry3D.h"

namespace tovrik {

Quaternion Quaternion::About(Vec3 axis, float degrees) {
    float half = degrees * DegreesToRadians / 2;
    Vec3 v = axis.Normalised() * std::sin(half);
    return {v.x, v.y, v.z, std::cos(half)};
}

Quaternion Quaternion::Euler(Vec3 degrees) {
    return About(Vec3::Up, degrees.y) * About(Vec3::Right, degrees.x) * About(Vec3::Forward, degrees.z);
}

Quaternion Quaternion::Looking(Vec3 forward, Vec3 up) {
    Vec3 z = forward.Normalised();
    if (z == Vec3::Zero) return {};
    Vec3 x = Cross(up, z).Normalised();
    if (x == Vec3::Zero) x = Cross(std::abs(z.y) > 0.5f ? Vec3::Forward : Vec3::Up, z).Normalised();
    Vec3 y = Cross(z, x);

    // The largest component first, so that nothing is divided by almost zero.
    float trace = x.x + y.y + z.z;
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    }
    if (x.x > y.y && x.x > z.z) {
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        return {s / 4, (x.y + y.x) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    }
    if (y.y > z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        return {(x.y + y.x) / s, s / 4, (y.z + z.y) / s, (z.x - x.z) / s};
    }
    float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
    return {(z.x + x.z) / s, (y.z + z.y) / s, s / 4, (x.y - y.x) / s};
}

Vec3 Quaternion::ToEuler() const {
    Vec3 forward = *this * Vec3::Forward;
    float pitch = std::asin(std::clamp(-forward.y, -1.0f, 1.0f));
    float yaw = 0, roll = 0;
    if (std::abs(forward.y) < 0.99999f) {
        Vec3 right = *this * Vec3::Right, up = *this * Vec3::Up;
        yaw = std::atan2(forward.x, forward.z);
        roll = std::atan2(right.y, up.y);
    } else {  // straight up or down: yaw and roll are one turn
        Vec3 right = *this * Vec3::Right;
        yaw = std::atan2(-right.z, right.x);
    }
    auto positive = [](float radians) {
        float degrees = radians / DegreesToRadians;
        return degrees < 0 ? degrees + 360 : degrees;
    };
    return {pitch / DegreesToRadians, positive(yaw), positive(roll)};
}

Quaternion Quaternion::Normalised() const {
    float length = std::sqrt(x * x + y * y + z * z + w * w);
    if (length < 1e-6f) return {};
    return {x / length, y / length, z / length, w / length};
}

float AngleBetween(Quaternion a, Quaternion b) {
    Quaternion d = (a.Inverse() * b).Normalised();
    return 2 * std::atan2(Vec3{d.x, d.y, d.z}.Length(), std::abs(d.w)) / DegreesToRadians;
}

Quaternion Slerp(Quaternion a, Quaternion b, float t) {
    float cosine = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    if (cosine < 0) {
        b = {-b.x, -b.y, -b.z, -b.w};
        cosine = -cosine;
    }
    float fromA = 1 - t, fromB = t;
    if (cosine < 0.9995f) {
        float angle = std::acos(cosine), sine = std::sin(angle);
        fromA = std::sin((1 - t) * angle) / sine;
        fromB = std::sin(t * angle) / sine;
    }
    return Quaternion{a.x * fromA + b.x * fromB, a.y * fromA + b.y * fromB, a.z * fromA + b.z * fromB,
                      a.w * fromA + b.w * fromB}
        .Normalised();
}

Quaternion RotateTowards(Quaternion from, Quaternion to, float most) {
    float angle = AngleBetween(from, to);
    return angle <= most ? to : Slerp(from, to, most / angle);
}

Frame3D Frame3D::Of(Vec3 position, Quaternion q, Vec3 scale) {
    const float x = q.x * 2, y = q.y * 2, z = q.z * 2;
    const float xx = q.x * x, yy = q.y * y, zz = q.z * z, xy = q.x * y, xz = q.x * z, yz = q.y * z, wx = q.w * x,
                wy = q.w * y, wz = q.w * z;
    return {Vec3{1 - yy - zz, xy + wz, xz - wy} * scale.x, Vec3{xy - wz, 1 - xx - zz, yz + wx} * scale.y,
            Vec3{xz + wy, yz - wx, 1 - xx - yy} * scale.z, position};
}

Frame3D Frame3D::Inverse() const {
    Vec3 yz = Cross(y, z), zx = Cross(z, x), xy = Cross(x, y);
    float volume = Dot(x, yz);
    if (volume == 0) return {{}, {}, {}, {}};
    float k = 1 / volume;
    Frame3D back{Vec3{yz.x, zx.x, xy.x} * k, Vec3{yz.y, zx.y, xy.y} * k, Vec3{yz.z, zx.z, xy.z} * k, {}};
    back.origin = -back.OutDirection(origin);
    return back;
}

Vec3 Frame3D::In(Vec3 p) const { return Inverse().Out(p); }

}  // namespace tovrik
