// A moment of this run, on the clock of real seconds: whether an answer is still fresh, or it is time to ask again.
#pragma once
#include <limits>

#include "engine/scene/World.h"

namespace tovrik {

class Moment {
public:
    Moment() = default;  // one that never was
    static Moment Now() { return Moment(Clock()); }

    bool HasBeen() const { return at > Never; }
    double SecondsAgo() const { return Clock() - at; }  // infinite if it never was
    bool IsWithin(double seconds) const { return SecondsAgo() < seconds; }

private:
    static constexpr double Never = -std::numeric_limits<double>::infinity();
    explicit Moment(double seconds) : at(seconds) {}
    static double Clock() { return world ? world->realTime : 0; }
    double at = Never;
};

}  // namespace tovrik
