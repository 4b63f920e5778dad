// A phone-recognition network, run through ONNX Runtime. No other file knows that library. A build without it refuses
// every model.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace tovrik {

struct PhoneLogProbs {
    std::vector<float> values;  // `frames` rows of `vocab` natural logarithms
    int frames = 0, vocab = 0;
};

class PhoneModel {
public:
    static bool IsSupported();  // by this build

    // Throws when the bytes are no model that can be run.
    static std::shared_ptr<const PhoneModel> Load(std::span<const std::uint8_t> bytes);
    virtual ~PhoneModel() = default;

    // None when the network gives no probabilities; throws when it fails. Several threads may run it at once.
    virtual std::optional<PhoneLogProbs> Run(std::vector<float> features, int frames, int bins) const = 0;
};

}  // namespace tovrik
