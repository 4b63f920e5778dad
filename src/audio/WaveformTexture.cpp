/*
 * Draws bars, fills and lines into a pixel buffer in memory and copies only the touched columns to
 * the texture. The drawing methods clip to the picture, write through Put and report their columns
 * to NoteChange, which keeps one span from changedFrom up to changedTo. Apply sends that span and
 * empties it, so several drawings can share one upload. A changedTo of 0 means that nothing is
 * pending.
 */
#include "audio/WaveformTexture.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "audio/AudioSampleUtils.h"
#include "engine/base/Numbers.h"
#include "engine/interface/Textures.h"

namespace tovrik {

WaveformTexture::WaveformTexture(int width, int height, Colour background)
    : pixels(std::max(width, 1), std::max(height, 1)), background(background.Packed()) {
    Clear();
    texture = Pictures::From(pixels);
    // Clear has marked the full width as changed, but the texture was just made from those pixels,
    // so the first Apply need not send them again.
    changedTo = 0;
    Textures::SetSharp(texture.texture);
}

// Checks no bounds: callers must clip x and y first.
void WaveformTexture::Put(int x, int y, std::uint32_t colour) { std::memcpy(pixels.At(x, y), &colour, sizeof colour); }

// Widens the pending span to cover both ranges, along with what lies between: columns 2 to 3 and
// then 90 to 91 give 2 to 91. A changedFrom left from before the last Apply is ignored, as
// changedTo is 0 then. Callers pass clipped, non-empty ranges, so xEnd is above 0.
void WaveformTexture::NoteChange(int xStart, int xEnd) {
    changedFrom = changedTo > 0 ? std::min(changedFrom, xStart) : xStart;
    changedTo = std::max(changedTo, xEnd);
}

void WaveformTexture::Fill(int xStart, int xEnd, std::uint32_t colour) {
    const int start = std::clamp(xStart, 0, Width()), end = std::clamp(xEnd, 0, Width());
    if (start >= end) return;
    for (int y = 0; y < Height(); ++y)
        for (int x = start; x < end; ++x) Put(x, y, colour);
    NoteChange(start, end);
}

void WaveformTexture::Clear() { Fill(0, Width(), background); }
void WaveformTexture::FillColumns(int xStart, int xEnd, Colour colour) { Fill(xStart, xEnd, colour.Packed()); }

void WaveformTexture::DrawCenterLine(Colour colour, int xStart, int xEnd) {
    const int start = std::clamp(xStart, 0, Width()), end = xEnd < 0 ? Width() : std::min(xEnd, Width());
    if (start >= end) return;
    for (int x = start; x < end; ++x) Put(x, Height() / 2, colour.Packed());
    NoteChange(start, end);
}

void WaveformTexture::DrawColumn(int x, float level, Colour colour) { DrawColumn(x, level, std::span(&colour, 1)); }

void WaveformTexture::DrawColumn(int x, float level, std::span<const Colour> bands) {
    if (x < 0 || x >= Width() || bands.empty()) return;
    // At height 64 and level 0.5 this is 16, so the bar covers rows 16 to 48 around row 32.
    const int half = std::max(1, RoundToInt(std::clamp(level, 0.0f, 1.0f) * float(Height()) * 0.5f));
    const int middle = Height() / 2, count = int(bands.size());
    int packedBand = -1;
    std::uint32_t colour = 0;
    for (int y = std::max(0, middle - half); y <= std::min(Height() - 1, middle + half); ++y) {
        const float fromCentre = float(std::abs(y - middle)) / float(half);
        // The tip has fromCentre 1, which would give an index one past the last band. With three
        // bands and half 16, distance 5 falls in band 0, distance 6 in band 1 and distance 16 is
        // held at band 2.
        const int band = std::min(int(fromCentre * float(count)), count - 1);
        if (std::exchange(packedBand, band) != band) colour = bands[std::size_t(band)].Packed();
        Put(x, y, colour);
    }
    NoteChange(x, x + 1);
}

void WaveformTexture::DrawEnvelope(const AudioSamplesRef& samples, int xStart, int xEnd, Colour colour, float gain) {
    DrawEnvelope(samples, xStart, xEnd, std::span(&colour, 1), gain);
}

void WaveformTexture::DrawEnvelope(const AudioSamplesRef& samples, int xStart, int xEnd, std::span<const Colour> bands,
                                   float gain) {
    if (!samples || samples->IsEmpty() || xStart >= xEnd) return;
    const std::span<const float> data = samples->Data();
    const auto length = std::int64_t(data.size());
    // With fewer samples than columns the slice is still 1, and the columns past the last sample
    // get an empty range.
    const std::int64_t slice = std::max<std::int64_t>(1, length / (std::int64_t(xEnd) - xStart));
    for (int x = std::max(xStart, 0); x < std::min(xEnd, Width()); ++x) {
        // Slices count from the unclipped xStart, so a range that begins left of the picture keeps
        // its scale: with xStart at -10, column 0 shows slice 10.
        const std::int64_t from = std::min((std::int64_t(x) - xStart) * slice, length);
        const std::int64_t to = std::min(from + slice, length);
        const float peak = AudioSampleUtils::Peak(data.subspan(std::size_t(from), std::size_t(to - from)));
        DrawColumn(x, AudioSampleUtils::ToMeterLevel(peak * gain), bands);
    }
}

void WaveformTexture::Apply() {
    if (changedTo == 0) return;
    // Pixels of just the changed columns, four bytes each, packed row by row; Write puts them back
    // at changedFrom.
    Pixels columns(changedTo - changedFrom, Height());
    for (int y = 0; y < Height(); ++y) std::copy_n(pixels.At(changedFrom, y), columns.width * 4, columns.At(0, y));
    Pictures::Write(texture, columns, changedFrom);
    changedTo = 0;
}

void WaveformTexture::Destroy() { texture = {}; }

}  // namespace tovrik
