#include "scoring/PhoneModel.h"

#include <stdexcept>

#ifdef TOVRIK_ONNXRUNTIME
#include <array>
#include <cstdlib>
#include <onnxruntime_cxx_api.h>
#include <string>
#endif

namespace tovrik {

#ifdef TOVRIK_ONNXRUNTIME

namespace {

// Some releases of the library report to their maker unless this is set before its first use. Set before main, because
// other threads may be reading the environment later.
[[maybe_unused]] const int telemetryOff = setenv("ORT_DISABLE_TELEMETRY", "1", 1);

Ort::SessionOptions Options() {
    Ort::SessionOptions options;
    options.SetIntraOpNumThreads(2);
    options.SetInterOpNumThreads(1);
    options.SetGraphOptimizationLevel(ORT_ENABLE_ALL);
    return options;
}

class OnnxPhoneModel final : public PhoneModel {
public:
    explicit OnnxPhoneModel(std::span<const std::uint8_t> bytes)
        : session(environment, bytes.data(), bytes.size(), Options()) {
        for (std::size_t i = 0; i < session.GetOutputCount(); ++i)
            outputNames.emplace_back(session.GetOutputNameAllocated(i, Ort::AllocatorWithDefaultOptions()).get());
    }

    std::optional<PhoneLogProbs> Run(std::vector<float> features, int frames, int bins) const override {
        Ort::MemoryInfo memory = Ort::MemoryInfo::CreateCpu(OrtArenaAllocator, OrtMemTypeDefault);
        std::int64_t length = frames;
        const std::array<std::int64_t, 3> shape = {1, frames, bins};
        const std::array<std::int64_t, 1> lengthShape = {1};
        const std::array<const char*, 2> inputNames = {"x", "x_lens"};
        const std::array inputs = {
            Ort::Value::CreateTensor<float>(memory, features.data(), features.size(), shape.data(), shape.size()),
            Ort::Value::CreateTensor<std::int64_t>(memory, &length, 1, lengthShape.data(), lengthShape.size())};
        std::vector<const char*> names;
        names.reserve(outputNames.size());
        for (const std::string& name : outputNames) names.push_back(name.c_str());
        std::vector<Ort::Value> outputs = session.Run(Ort::RunOptions(nullptr), inputNames.data(), inputs.data(),
                                                      inputs.size(), names.data(), names.size());

        std::optional<PhoneLogProbs> result;
        std::int64_t validFrames = -1;
        for (std::size_t i = 0; i < outputs.size(); ++i) {
            if (outputNames[i] == "log_probs") result = ReadLogProbs(outputs[i]);
            if (outputNames[i] == "log_probs_len") validFrames = ReadLength(outputs[i]);
        }
        if (result && validFrames >= 0 && validFrames < result->frames) {
            result->frames = static_cast<int>(validFrames);
            result->values.resize(static_cast<std::size_t>(result->frames) * static_cast<std::size_t>(result->vocab));
        }
        return result;
    }

private:
    static PhoneLogProbs ReadLogProbs(const Ort::Value& output) {
        Ort::TensorTypeAndShapeInfo info = output.GetTensorTypeAndShapeInfo();
        std::vector<std::int64_t> shape = info.GetShape();
        if (shape.size() < 3 || shape[0] < 1 || info.GetElementType() != ONNX_TENSOR_ELEMENT_DATA_TYPE_FLOAT)
            throw std::runtime_error("log_probs must be a float tensor of three dimensions");
        const auto* values = output.GetTensorData<float>();
        return {.values = {values, values + shape[1] * shape[2]},
                .frames = static_cast<int>(shape[1]),
                .vocab = static_cast<int>(shape[2])};
    }

    static std::int64_t ReadLength(const Ort::Value& output) {
        Ort::TensorTypeAndShapeInfo info = output.GetTensorTypeAndShapeInfo();
        bool isThere = info.GetElementCount() > 0 && info.GetElementType() == ONNX_TENSOR_ELEMENT_DATA_TYPE_INT64;
        return isThere ? *output.GetTensorData<std::int64_t>() : -1;
    }

    Ort::Env environment{ORT_LOGGING_LEVEL_WARNING, "tovrik"};  // shared by all that live
    mutable Ort::Session session;                               // running it changes nothing that a caller could see
    std::vector<std::string> outputNames;
};

}  // namespace

bool PhoneModel::IsSupported() { return true; }

std::shared_ptr<const PhoneModel> PhoneModel::Load(std::span<const std::uint8_t> bytes) {
    return std::make_shared<const OnnxPhoneModel>(bytes);
}

#else

bool PhoneModel::IsSupported() { return false; }

std::shared_ptr<const PhoneModel> PhoneModel::Load(std::span<const std::uint8_t>) {
    throw std::runtime_error("this build has no ONNX Runtime");
}

#endif

}  // namespace tovrik
