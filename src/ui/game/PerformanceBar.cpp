#include "ui/game/PerformanceBar.h"

#include <cmath>
#include <numbers>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/scene/World.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

PerformanceBar::PerformanceBar(PerformanceBarSettings s)
    : settings(s),
      referenceTexture(s.textureWidth, s.textureHeight, s.marginColor),
      liveTexture(s.textureWidth, s.textureHeight, Rgb(0xFFFFFF, 0)) {}

void PerformanceBar::Created() {
    settings.referenceLayer->Edit()->picture = referenceTexture.Texture();
    settings.liveLayer->Edit()->picture = liveTexture.Texture();
    SetPlayhead(0);
    SetVisible(false);
}

void PerformanceBar::SetVisible(bool visible) {
    {
        auto edit = node->rect->Edit();
        edit->alpha = visible ? 1 : 0;
        edit->blocksPointers = visible;
    }
    if (!visible) HideCountdown();
}

void PerformanceBar::ShowReference(const AudioSamplesRef& reference, float leadInSeconds, float tailSeconds) {
    const float duration = reference ? reference->Duration() : 1, total = duration + leadInSeconds + tailSeconds;
    ApplyWidth(total);
    const auto width = static_cast<float>(settings.textureWidth);
    targetStartColumn = RoundToInt(leadInSeconds / total * width);
    targetEndColumn = RoundToInt((duration + leadInSeconds) / total * width);

    referenceTexture.Clear();
    referenceTexture.FillColumns(targetStartColumn, targetEndColumn, settings.targetBackground);
    referenceTexture.DrawCenterLine(settings.centerLineColor);
    referenceTexture.DrawEnvelope(reference, targetStartColumn, targetEndColumn, settings.referenceBands);
    referenceTexture.Apply();
    ClearLive();
    SetPlayhead(0);
}

void PerformanceBar::ApplyWidth(float totalSeconds) {
    if (!settings.widthFollowsClip) return;
    const Place& at = node->rect->Get().at;
    if (!AreClose(at.anchorMin.x, at.anchorMax.x))
        return Log::Warning(
            "[Bar] La barre est etiree en largeur : sa taille vient de son parent, pas d'ici. Decocher 'width follows "
            "clip', ou lui donner des ancres ponctuelles en largeur.");
    node->rect->SetSize({std::clamp(settings.pixelsPerSecond * totalSeconds, settings.minWidth, settings.maxWidth),
                         node->rect->Size().y});
}

void PerformanceBar::SetPlayhead(float progress) {
    if (!settings.playhead) return;
    const float part = std::clamp(progress, 0.0f, 1.0f);
    auto edit = settings.playhead->Edit();
    edit->at.anchorMin.x = edit->at.anchorMax.x = part;
    edit->at.position.x = 0;
}

void PerformanceBar::PushLevel(float progress, float level) {
    const int last = settings.textureWidth - 1;
    const int column = std::clamp(RoundToInt(static_cast<float>(last) * progress), 0, last);
    if (lastLiveColumn == -1) lastLiveColumn = column;
    for (int x = std::max(lastLiveColumn, targetStartColumn); x <= std::min(column, targetEndColumn); ++x)
        liveTexture.DrawColumn(x, level, settings.liveBands);
    lastLiveColumn = column;
    liveTexture.Apply();
    SetPlayhead(progress);
}

void PerformanceBar::ClearLive() {
    liveTexture.Clear();
    liveTexture.Apply();
    lastLiveColumn = -1;
}

void PerformanceBar::ShowCountdown(int value) {
    settings.countdownLabel->SetText(ToText(value));
    Kit::Appear(settings.countdownLabel->rect);
}

void PerformanceBar::HideCountdown() { settings.countdownLabel->node->SetActive(false); }

// ---- A take for a look at the bar ----

void PerformanceBar::PlayFakeTake() {
    Stop(tryRoutine);
    SetVisible(true);
    tryRoutine = Start(FakeTake());
}

Routine<> PerformanceBar::FakeTake() {
    const float clip = std::max(settings.tryClipSeconds, 0.2f), margin = std::max(settings.tryMarginSeconds, 0.2f);
    const float total = clip + 2 * margin;
    ShowReference(FakeVoice(clip, 0), margin, margin);
    ShowCountdown(1);
    for (float elapsed = 0; elapsed < total;) {
        elapsed += static_cast<float>(world->delta);
        if (elapsed >= margin) HideCountdown();
        const float heard = (elapsed - margin) / clip;
        PushLevel(std::clamp(elapsed / total, 0.0f, 1.0f), heard >= 0 && heard <= 1 ? FakeLevel(heard) : 0);
        co_await NextFrame();
    }
    SetPlayhead(1);
    HideCountdown();
}

AudioSamplesRef PerformanceBar::FakeVoice(float seconds, float shift) {
    constexpr int rate = 16000;
    constexpr float pitch = 2 * std::numbers::pi_v<float> * 220;
    const int length = std::max(RoundToInt(seconds * static_cast<float>(rate)), 1);
    std::vector<float> samples(static_cast<std::size_t>(length));
    for (int i = 0; i < length; ++i)
        samples[static_cast<std::size_t>(i)] = std::sin(pitch * static_cast<float>(i) / rate) *
                                               FakeLevel(static_cast<float>(i) / static_cast<float>(length) + shift);
    return AudioSamples::Make(std::move(samples), rate);
}

// Three syllables, the last ones softer, in a slightly trembling voice.
float PerformanceBar::FakeLevel(float t) {
    if (t <= 0 || t >= 1) return 0;
    const auto syllable = [t](float middle, float width) {
        const float away = (t - middle) / width;
        return std::exp(-away * away);
    };
    const float voice = syllable(0.18f, 0.1f) + 0.85f * syllable(0.5f, 0.07f) + 0.55f * syllable(0.78f, 0.05f);
    return std::clamp((0.9f + 0.1f * std::sin(90 * t)) * voice, 0.0f, 1.0f);
}

}  // namespace tovrik
