#include "engine/net/VoiceReceiver.h"

#include <algorithm>

#include "engine/net/VoiceStretch.h"

namespace tovrik {

namespace {
constexpr double MemorySeconds = 10;
constexpr std::size_t MostArrivals = 400, ArrivalsThatTell = 50;
constexpr double InTimeShare = 0.99;
constexpr double MostSpread = 0.2;            // seconds: beyond it, gaps are better than waiting
constexpr double SecondsToBelieveSlower = 1;  // of frames that all come too late
constexpr std::size_t MostWaiting = 64;
constexpr int MostConcealed = 5;  // frames in a row
constexpr double LossNoticed = 0.01;
constexpr double SecondsToFallSilent = 0.1;
constexpr double TooFarBehind = 0.1;    // seconds: caught up with at once
constexpr double TooMuchSlack = 0.015;  // more than one change takes away
constexpr int FramesToWatch = 25;
constexpr float ClearPeriod = 0.8f;
constexpr double BeatSeconds = 0.006;  // Play comes no more often
constexpr double ShortestLead = 0.012, LongestLead = 0.1;
}  // namespace

double VoiceReceiver::Lead() const { return std::clamp(pull + BeatSeconds, ShortestLead, LongestLead); }

void VoiceReceiver::Arrived(const VoiceFrame& frame, double now) {
    Learn(now, now - double(frame.number) * VoiceFrameSeconds);
    if (isPlaying ? frame.number < next : Due(frame.number) < now - VoiceFrameSeconds) {
        if (!frame.sound.empty()) ++counts.late;
        return;
    }
    if (!frame.sound.empty()) heardUntil = now + SecondsToFallSilent;
    waiting.try_emplace(frame.number, frame.sound.begin(), frame.sound.end());
    if (waiting.size() > MostWaiting) waiting.erase(waiting.begin());
}

void VoiceReceiver::Learn(double now, double lag) {
    while (!arrivals.empty() && (arrivals.front().when < now - MemorySeconds || arrivals.size() >= MostArrivals))
        arrivals.pop_front();
    std::vector<double> lags;
    lags.reserve(arrivals.size() + 1);
    for (const Arrival& arrival : arrivals) lags.push_back(arrival.lag);
    if (!lags.empty() && lag > std::ranges::min(lags) + MostSpread + TooFarBehind) {  // no waiting would help it
        if (uselessSince < 0) uselessSince = now;
        if (now < uselessSince + SecondsToBelieveSlower) return;
        arrivals.clear();
        lags.clear();
    }
    uselessSince = -1;
    arrivals.push_back({now, lag});
    lags.push_back(lag);

    const double quickest = std::ranges::min(lags);
    if (lags.size() >= ArrivalsThatTell) {
        const auto last = lags.begin() + std::ptrdiff_t(double(lags.size() - 1) * InTimeShare);
        std::ranges::nth_element(lags, last);
        spread = *last - quickest;
        if (lossShare > LossNoticed) spread += VoiceFrameSeconds;  // a lost frame is taken from the one after it
    }
    wantedLag = quickest + std::min(spread, MostSpread) + BeatSeconds;
}

void VoiceReceiver::MeasurePull() {
    constexpr double Forget = 0.999;  // each time
    pull = std::max(pull * Forget, lastHeld - ear->SecondsWaiting());
}

void VoiceReceiver::Play(double now) {
    MeasurePull();
    if (isPlaying) {
        const double lag = now + ear->SecondsWaiting() - Lead() - double(next) * VoiceFrameSeconds;
        if (lag - wantedLag > TooFarBehind) End();
    }
    while (ear->SecondsWaiting() < Lead() && (isPlaying || Begin(now))) PlayNext(now);
    lastHeld = ear->SecondsWaiting();
}

bool VoiceReceiver::Begin(double now) {
    while (!waiting.empty() &&
           (waiting.begin()->second.empty() || Due(waiting.begin()->first) < now - VoiceFrameSeconds))
        waiting.erase(waiting.begin());
    if (waiting.empty() || now < Due(waiting.begin()->first)) return false;
    isPlaying = true;
    next = waiting.begin()->first;
    missing = 0;
    framesWatched = 0;
    // The device may take its next piece at once or only after that piece's time: half of it, on average.
    const double silence = Lead() + pull / 2 - ear->SecondsWaiting();
    ear->Write(std::vector<float>(std::size_t(std::max(0.0, silence) * VoiceRate)));
    return true;
}

void VoiceReceiver::PlayNext(double now) {
    const double slack = now - Due(next);
    const auto packet = waiting.find(next), after = waiting.find(next + 1);
    if (packet != waiting.end() && packet->second.empty()) return End();
    VoiceDecoder::Sound sound;
    const bool isHere = packet != waiting.end();
    lossShare += (double(!isHere) - lossShare) * 0.01;
    if (isHere) {
        decoder.Decode(packet->second, sound);
        ++counts.played;
        missing = 0;
    } else if (after != waiting.end() && !after->second.empty()) {
        decoder.Recover(after->second, sound);
        ++counts.recovered;
        missing = 0;
    } else {
        if (++missing > MostConcealed) return End();
        decoder.Conceal(sound);
        ++counts.concealed;
    }
    waiting.erase(waiting.begin(), waiting.upper_bound(next));
    ++next;
    Hand({sound.begin(), sound.end()}, slack);
}

void VoiceReceiver::Hand(std::vector<float> sound, double slack) {
    leastSlack = framesWatched++ == 0 ? slack : std::min(leastSlack, slack);
    const bool isShort = slack < 0, isLong = framesWatched >= FramesToWatch && leastSlack > TooMuchSlack;
    if (isShort || isLong) {
        const auto change = isShort ? VoiceStretch::Change::Longer : VoiceStretch::Change::Shorter;
        if (VoiceStretch::Apply(sound, change, ClearPeriod) != 0) {
            framesWatched = 0;
            ++counts.stretched;
        }
    } else if (framesWatched >= FramesToWatch) {
        framesWatched = 0;
    }
    ear->Write(sound);
}

void VoiceReceiver::End() {
    isPlaying = false;
    VoiceDecoder::Sound sound;
    decoder.Conceal(sound);
    for (std::size_t i = 0; i < sound.size(); ++i) sound[i] *= 1 - float(i + 1) / float(sound.size());
    ear->Write(sound);
}

}  // namespace tovrik
