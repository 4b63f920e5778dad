#include "core/audio/MicrophoneSensitivity.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Numbers.h"
#include "engine/base/Settings.h"

namespace tovrik {

namespace {
constexpr const char* SettingKey = "tovrik.micSensitivity";
constexpr float Default = 0.5f;
}  // namespace

float MicrophoneSensitivity::Value() { return std::clamp(Settings::GetFloat(SettingKey, Default), 0.0f, 1.0f); }

void MicrophoneSensitivity::SetValue(float value) {
    value = std::clamp(value, 0.0f, 1.0f);
    if (AreClose(Value(), value)) return;
    Settings::SetFloat(SettingKey, value);
    Settings::Save();
    Changed.Raise();
}

float MicrophoneSensitivity::TakeSilenceRms() { return 0.02f * std::pow(0.1f, Value()); }
float MicrophoneSensitivity::VoiceDetectionThreshold() { return 0.032f * std::pow(0.1f, Value()); }
float MicrophoneSensitivity::Gain() { return std::exp2(4 * Value() - 2); }

void MicrophoneSensitivity::ApplyGain(std::span<float> samples) {
    const float gain = Gain();
    if (AreClose(gain, 1)) return;
    for (float& sample : samples) sample = std::clamp(sample * gain, -1.0f, 1.0f);
}

void MicrophoneSensitivity::Forget() {
    Settings::Delete(SettingKey);
    Settings::Save();
    Changed.Raise();
}

}  // namespace tovrik
