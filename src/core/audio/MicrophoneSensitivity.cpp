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

float MicrophoneSensitivity::Value() {
    if (value == Unread) value = std::clamp(Settings::GetFloat(SettingKey, Default), 0.0f, 1.0f);
    return value;
}

void MicrophoneSensitivity::SetValue(float next) {
    next = std::clamp(next, 0.0f, 1.0f);
    if (value != Unread && AreClose(value, next)) return;
    value = next;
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
    value = Unread;
    Changed.Raise();
}

void MicrophoneSensitivity::ResetState() {
    value = Unread;
    Changed.Clear();
}

}  // namespace tovrik
