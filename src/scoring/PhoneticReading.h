// What a phone recogniser hears in a sound: a unit vector of phone probabilities for each moment in which it hears any.
#pragma once
#include <memory>
#include <span>
#include <vector>

namespace tovrik {

class PhoneticReading;
using PhoneticReadingRef = std::shared_ptr<const PhoneticReading>;

class PhoneticReading {
public:
    std::vector<std::vector<float>> frames;
    float confidence = 0;  // mean probability of the moments in which a phone was the likeliest

    bool IsEmpty() const { return frames.empty(); }

    // `logProbs` holds `frames` rows of `vocab` natural logarithms. Tokens in `skip` are no phones. Moments whose
    // phones together are no likelier than `massFloor` are left out.
    static PhoneticReadingRef FromLogProbs(std::span<const float> logProbs, int frames, int vocab,
                                           std::span<const int> skip, double massFloor = 0.3f);
};

}  // namespace tovrik
