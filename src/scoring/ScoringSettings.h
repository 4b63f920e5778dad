// Every tunable of the imitation scorer. The values below are the defaults; the shipped file may name others.
#pragma once
#include <memory>
#include <string>

namespace tovrik {

struct ScoringSettings;
using ScoringSettingsRef = std::shared_ptr<const ScoringSettings>;

struct ScoringSettings {
    static ScoringSettingsRef Default();  // used wherever none are given; from any thread
    // The resource "ScoringSettings", which the rounds are scored with; Default when there is none. Main thread only.
    static ScoringSettingsRef Current();
    static void ResetState();  // the next Current reads the resource again

    std::string name = "ScoringSettings";

    // How far apart two moments of sound are.
    float envelopeWeight = 0.3f, envelopeTolerance = 0.45f;
    float pitchWeight = 0.5f, pitchToleranceOctaves = 0.5f;
    float voicingWeight = 0.4f;  // when only one of them has a pitch

    // Attacks: bursts of loudness, relative to the loudest moment.
    float attackPenaltyWeight = 0.25f, attackTolerance = 0;
    float attackThreshold = 0.35f, attackRelease = 0.2f, minAttackGapSeconds = 0.08f;

    float dtwBandRatio = 0.25f;  // how far the take may run ahead or behind, as a share of the longer sound
    float durationTolerance = 0.4f, durationPenaltyWeight = 0.2f;

    // From the cost of the alignment to the score.
    float perfectCost = 0.17f, worstCost = 0.32f, curveExponent = 0.85f;
    float longSoundFreeSeconds = 2.5f, longSoundCostBonus = 0.02f;

    float silenceRms = 0.008f;
    // A sound's ends count as quiet below this share of its own loudest moment, too: else talk behind a player is taken
    // for a part of the take. 0: only what is quiet for everybody.
    float quietShare = 0;
    // What has a pitch in a take, but is below this share of its loudest moment, may be such talk: in the pauses of the
    // imitated sound it costs no more than a noise would. 0: nothing is taken for talk.
    float talkShare = 0;
    float voicingThreshold = 0.55f, minPitchHz = 70, maxPitchHz = 1400;
    float registerTolerance = 1, registerPenaltyWeight = 0.5f;  // octaves

    // Whether the take says what the reference says.
    bool contentCheck = true;
    float contentConfidenceLow = 0.4f, contentConfidenceHigh = 0.55f;
    float contentSimilarityFloor = 0.2f, contentSimilarityFull = 0.42f;
    float contentDtwBand = 0.4f;
    bool contentSoftensAttacks = true;

    template <class F> void Fields(F& f) {
        f("envelopeWeight", envelopeWeight);
        f("envelopeTolerance", envelopeTolerance);
        f("pitchWeight", pitchWeight);
        f("pitchToleranceOctaves", pitchToleranceOctaves);
        f("voicingWeight", voicingWeight);
        f("attackPenaltyWeight", attackPenaltyWeight);
        f("attackTolerance", attackTolerance);
        f("attackThreshold", attackThreshold);
        f("attackRelease", attackRelease);
        f("minAttackGapSeconds", minAttackGapSeconds);
        f("dtwBandRatio", dtwBandRatio);
        f("durationTolerance", durationTolerance);
        f("durationPenaltyWeight", durationPenaltyWeight);
        f("perfectCost", perfectCost);
        f("worstCost", worstCost);
        f("curveExponent", curveExponent);
        f("longSoundFreeSeconds", longSoundFreeSeconds);
        f("longSoundCostBonus", longSoundCostBonus);
        f("silenceRms", silenceRms);
        f("quietShare", quietShare);
        f("talkShare", talkShare);
        f("voicingThreshold", voicingThreshold);
        f("minPitchHz", minPitchHz);
        f("maxPitchHz", maxPitchHz);
        f("registerTolerance", registerTolerance);
        f("registerPenaltyWeight", registerPenaltyWeight);
        f("contentCheck", contentCheck);
        f("contentConfidenceLow", contentConfidenceLow);
        f("contentConfidenceHigh", contentConfidenceHigh);
        f("contentSimilarityFloor", contentSimilarityFloor);
        f("contentSimilarityFull", contentSimilarityFull);
        f("contentDtwBand", contentDtwBand);
        f("contentSoftensAttacks", contentSoftensAttacks);
    }
};

}  // namespace tovrik
