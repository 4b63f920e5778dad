#include "scoring/PhoneticReading.h"

#include <algorithm>
#include <cmath>

namespace tovrik {

PhoneticReadingRef PhoneticReading::FromLogProbs(std::span<const float> logProbs, int frames, int vocab,
                                                 std::span<const int> skip, double massFloor) {
    std::vector<char> isPhone(static_cast<std::size_t>(vocab), 1);
    for (int token : skip)
        if (token >= 0 && token < vocab) isPhone[static_cast<std::size_t>(token)] = 0;

    auto reading = std::make_shared<PhoneticReading>();
    double confidence = 0;
    int confident = 0;
    std::vector<double> phones;
    for (int frame = 0; frame < frames; ++frame) {
        auto row = logProbs.subspan(static_cast<std::size_t>(frame) * isPhone.size(), isPhone.size());
        phones.clear();
        double likeliest = 0, mass = 0, squares = 0;
        bool isPhoneLikeliest = false;
        for (std::size_t token = 0; token < row.size(); ++token) {
            double probability = std::exp(static_cast<double>(row[token]));
            if (probability > likeliest) {
                likeliest = probability;
                isPhoneLikeliest = isPhone[token];
            }
            if (!isPhone[token]) continue;
            phones.push_back(probability);
            mass += probability;
            squares += probability * probability;
        }
        if (isPhoneLikeliest) {
            confidence += likeliest;
            ++confident;
        }
        if (!(mass > massFloor)) continue;
        std::vector<float>& unit = reading->frames.emplace_back(phones.size());
        double length = std::sqrt(std::max(squares, 1e-20));
        std::ranges::transform(phones, unit.begin(), [length](double p) { return static_cast<float>(p / length); });
    }
    if (confident > 0) reading->confidence = static_cast<float>(confidence / confident);
    return reading;
}

}  // namespace tovrik
