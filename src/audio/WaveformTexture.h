// A picture drawn by the processor for waveforms and level strips. Drawing changes only the buffer; Apply shows it.
// What lies outside the picture is ignored.
#pragma once
#include <span>

#include "audio/AudioSamples.h"
#include "engine/interface/Pictures.h"

namespace tovrik {

class WaveformTexture {
public:
    WaveformTexture(int width, int height, Colour background);  // at least 1 by 1

    int Width() const { return pixels.width; }
    int Height() const { return pixels.height; }
    const Picture& Texture() const { return texture; }
    const Pixels& Buffer() const { return pixels; }  // rows from the bottom up

    void Clear();
    void FillColumns(int xStart, int xEnd, Colour colour);              // up to, not including, xEnd
    void DrawCenterLine(Colour colour, int xStart = 0, int xEnd = -1);  // a negative end is the width

    // A bar around the middle row for a level from 0 to 1, three pixels high at least. Bands colour it from the centre
    // to the tips.
    void DrawColumn(int x, float level, Colour colour);
    void DrawColumn(int x, float level, std::span<const Colour> bands);

    // The peaks of a sound, one bar a column.
    void DrawEnvelope(const AudioSamplesRef& samples, int xStart, int xEnd, Colour colour, float gain = 1);
    void DrawEnvelope(const AudioSamplesRef& samples, int xStart, int xEnd, std::span<const Colour> bands,
                      float gain = 1);

    void Apply();    // costs no more than the columns that have changed
    void Destroy();  // the texture; other copies of its picture keep it

private:
    void Put(int x, int y, std::uint32_t colour);
    void Fill(int xStart, int xEnd, std::uint32_t colour);
    void NoteChange(int xStart, int xEnd);
    Pixels pixels;
    int changedFrom = 0, changedTo = 0;  // columns, since Apply; up to, not including, changedTo
    std::uint32_t background;
    Picture texture;
};

}  // namespace tovrik
