/*
 * Lowers a score when the attempt's sounds differ from the reference's. Evaluate has the current
 * judge read both, aligns the two readings in Similarity, and turns the result into a multiplier
 * through Ramp. Readings of references are cached, so Prewarm can do that work early; attempts are
 * read anew each time. Two switches, the server's and this device's, are asked through Available
 * before any reading. Whatever can't be judged gives a skipped verdict, whose multiplier of 1
 * leaves the score alone.
 */
#include "scoring/ContentCheck.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <exception>
#include <limits>
#include <map>
#include <mutex>
#include <string>

#include "audio/AudioSampleUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace {

// Either one being true makes Available answer no. The second is a copy of the stored setting, so
// that asking needs no access to Settings.
std::atomic<bool> remoteDisabled = false, localOff = false;

// Readings by the identity of their sound, which they neither keep alive nor outlive for long.
class ReadingCache {
public:
    PhoneticReadingRef Find(const AudioSamplesRef& sound) {
        std::lock_guard lock(guard);
        auto found = readings.find(sound);
        return found == readings.end() ? nullptr : found->second;
    }
    void Store(const AudioSamplesRef& sound, PhoneticReadingRef reading) {
        std::lock_guard lock(guard);
        // Readings of dead sounds are swept only here, so one may stay until the next store.
        std::erase_if(readings, [](const auto& entry) { return entry.first.expired(); });
        readings.insert_or_assign(sound, std::move(reading));
    }

private:
    std::mutex guard;
    // Ordered by owner: a new sound at the address of a dead one is another key.
    std::map<std::weak_ptr<const AudioSamples>, PhoneticReadingRef, std::owner_less<>> readings;
};
ReadingCache references;

// The end of the best path to a cell: the cheaper one, then the shorter one.
struct Alignment {
    // Infinite means that no path reaches the cell.
    double cost = std::numeric_limits<double>::infinity();
    int length = 0;
};

const Alignment& Better(const Alignment& chosen, const Alignment& other) {
    // On a full tie the first argument stays, so the order of the arguments counts.
    bool isBetter = other.cost < chosen.cost || (other.cost == chosen.cost && other.length < chosen.length);
    return isBetter ? other : chosen;
}

double Dot(const std::vector<float>& a, const std::vector<float>& b) {
    double sum = 0;
    for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i) sum += static_cast<double>(a[i]) * b[i];
    return sum;
}

}  // namespace

void ContentCheck::ResetState() {
    remoteDisabled = false;
    localOff = LocalOff();
    if (localOff) Log::Warning("[Contenu] Juge de contenu COUPE sur ce poste (TOVRIK/Tools/Juge de contenu).");
}

void ContentCheck::ApplyRemote(std::string_view raw) {
    if (IsBlank(raw)) return;
    // The value may come in quotes: "False" with its quotes still reads as false and turns the
    // check off.
    std::string value = ToLower(Trim(Trim(raw), "\""));
    bool isOff = value == "0" || value == "false";
    // The exchange gives the old value in the same step, so only a real change is logged.
    if (remoteDisabled.exchange(isOff) == isOff) return;
    Log::Info(isOff ? "[Contenu] Juge de contenu COUPE par le serveur."
                    : "[Contenu] Juge de contenu rendu par le serveur.");
}

bool ContentCheck::RemoteDisabled() { return remoteDisabled; }

bool ContentCheck::LocalOff() { return Settings::GetInt(LocalOffKey) == 1; }

void ContentCheck::SetLocalOff(bool isOff) {
    Settings::SetBool(LocalOffKey, isOff);
    Settings::Save();
    localOff = isOff;
}

bool ContentCheck::Available(const ScoringSettingsRef& settings) {
    if (!settings || !settings->contentCheck || remoteDisabled || localOff) return false;
    std::shared_ptr<IContentJudge> judge = ContentJudges::Current();
    return judge && judge->Ready();
}

void ContentCheck::Prewarm(const AudioSamplesRef& reference, const ScoringSettingsRef& settings) {
    if (reference && !reference->IsEmpty() && Available(settings)) ReadReference(reference);
}

ContentVerdict ContentCheck::Evaluate(const AudioSamplesRef& reference, const AudioSamplesRef& attempt,
                                      const ScoringSettingsRef& settings) {
    if (!reference || reference->IsEmpty() || !attempt || attempt->IsEmpty() || !Available(settings))
        return ContentVerdict::Skipped();
    try {
        PhoneticReadingRef wanted = ReadReference(reference);
        if (!wanted) return ContentVerdict::Skipped();
        // This verdict stands when the reference weighs nothing: checked, multiplier still 1, and
        // -1 to tell that the attempt was not read.
        ContentVerdict verdict{.checked = true, .referenceConfidence = wanted->confidence, .similarity = -1};
        float weight = Ramp(wanted->confidence, settings->contentConfidenceLow, settings->contentConfidenceHigh);
        if (!(weight > 0)) return verdict;

        // Asked for again, since the judge may have been replaced or removed since Available. The
        // shared pointer keeps it alive through the reading.
        std::shared_ptr<IContentJudge> judge = ContentJudges::Current();
        PhoneticReadingRef said = judge ? judge->Read(Prepare(attempt)) : nullptr;
        if (!said) return ContentVerdict::Skipped();
        verdict.weight = weight;
        verdict.similarity = Similarity(*wanted, *said, settings->contentDtwBand);
        float right = Ramp(verdict.similarity, settings->contentSimilarityFloor, settings->contentSimilarityFull);
        // Weight sets how much of the score is at stake. With weight 0.5 and right 0.2 the
        // multiplier is 1 - 0.5 * 0.8 = 0.6; with right 1 it is 1 whatever the weight.
        verdict.multiplier = 1 - weight * (1 - right);
        return verdict;
    } catch (const std::exception& failure) {
        Log::Warning(std::string("[Contenu] Analyse impossible, note sans juge de contenu : ") + failure.what());
        return ContentVerdict::Skipped();
    }
}

PhoneticReadingRef ContentCheck::ReadReference(const AudioSamplesRef& reference) {
    // The cache isn't locked while the judge reads, so two threads may both read a new reference;
    // the later store replaces the earlier. A failed reading isn't stored, and the next call tries
    // again.
    if (PhoneticReadingRef known = references.Find(reference)) return known;
    std::shared_ptr<IContentJudge> judge = ContentJudges::Current();
    PhoneticReadingRef reading = judge ? judge->Read(Prepare(reference)) : nullptr;
    if (reading) references.Store(reference, reading);
    return reading;
}

AudioSamplesRef ContentCheck::Prepare(const AudioSamplesRef& source) {
    constexpr int judgeRate = 16000;
    std::vector<float> samples = AudioSampleUtils::Resample(source, judgeRate)->Data();
    // Brings the peak to 0.9 whatever the recording level: a peak of 0.3 gets a gain of 3. The
    // lower bound avoids dividing by zero on silence.
    float gain = 0.9f / std::max(AudioSampleUtils::Peak(samples), 0.000001f);
    for (float& sample : samples) sample *= gain;
    return AudioSamples::Make(std::move(samples), judgeRate);
}

float ContentCheck::Similarity(const PhoneticReading& a, const PhoneticReading& b, float band) {
    int n = static_cast<int>(a.frames.size()), m = static_cast<int>(b.frames.size());
    if (n == 0 || m == 0) return 0;
    // The band must be wider than the difference in length, or the path could be cut off. With n =
    // 1, m = 10 and band 0.1, a reach of 1 would fill only columns 9 and 10, which nothing leads
    // to; 10 opens them all.
    int reach = std::max(ToInt32(static_cast<float>(std::max(n, m)) * band), std::abs(n - m) + 1);
    std::vector<Alignment> before(b.frames.size() + 1), now(before.size());
    // The only free start: every path begins before the first frame of both readings.
    before[0].cost = 0;
    for (int i = 1; i <= n; ++i) {
        // After the swap this row holds old results. Cells outside the band must be infinite, or
        // the next row would build on them.
        std::ranges::fill(now, Alignment());
        int centre = static_cast<int>(static_cast<double>(m) * i / n);
        int last = std::min(m, centre + reach);
        for (int j = std::max(1, centre - reach); j <= last; ++j) {
            auto at = static_cast<std::size_t>(j);
            const Alignment& best = Better(Better(before[at - 1], before[at]), now[at - 1]);
            double difference = 1 - Dot(a.frames[static_cast<std::size_t>(i - 1)], b.frames[at - 1]);
            now[at] = {best.cost + difference, best.length + 1};
        }
        std::swap(before, now);
    }
    const Alignment& whole = before.back();
    // One minus the mean cost of a step: a cost of 2 over 10 steps gives 0.8. Dividing by the
    // path's own length keeps long readings from scoring lower for their length alone.
    return std::isinf(whole.cost) ? 0 : static_cast<float>(std::max(0.0, 1 - whole.cost / whole.length));
}

float ContentCheck::Ramp(float value, float low, float high) {
    // Bounds that meet or cross make a plain step at high, which also avoids dividing by zero.
    // Otherwise 0.5 between 0.4 and 0.8 gives 0.25.
    if (low >= high) return value >= high ? 1 : 0;
    return std::clamp((value - low) / (high - low), 0.0f, 1.0f);
}

}  // namespace tovrik
