// The pitch of a short window, by normalised autocorrelation: the shortest period that is nearly as strong as the best,
// so that its multiples never win. Keeps its buffers from window to window: one detector a thread.
#pragma once
#include <span>
#include <vector>

namespace tovrik {

class PitchDetector {
public:
    // Lags in samples. Windows whose best correlation is below the threshold have no pitch.
    PitchDetector(int minLag, int maxLag, float threshold);

    int PeriodOf(std::span<const float> window);  // in samples; 0 when there is no pitch
    float RefinedPeriod(int period) const;        // of the last window, between samples by a parabola

private:
    void Correlate(std::span<const float> window);

    int minLag, maxLag;
    float threshold;
    std::vector<double> samples;      // the window, then as many zeros as a lag can reach beyond it
    std::vector<double> head, tail;   // head[n]: energy of the first n samples; tail[n]: of all from n on
    std::vector<float> correlations;  // by lag
};

}  // namespace tovrik
