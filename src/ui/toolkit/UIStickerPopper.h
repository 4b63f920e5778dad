// UIStickerPopper: stickers pop in at free spots of its rect, and float. Give it a canvas of its own.
#pragma once
#include <vector>

#include "engine/interface/Image.h"

namespace tovrik {

struct StickerSettings {
    std::vector<Picture> sprites{};  // dealt at random: none again before all were seen
    std::vector<Image*> targets{};   // images to use where they stand, instead of stickers of its own
    int count = 6;
    Vec2 appearWindow{0, 5};  // seconds after the start
    Vec2 sizeRange{150, 230};
    float maxTilt = 14;  // degrees, either way
    double popSeconds = 0.45;
    float floatAmplitude = 14;
    Vec2 floatPeriodRange{2.2f, 3.6f};
    float swayDegrees = 4;
    float minSpacing = 0.18f;                        // between centres, in heights of the area
    float edgeMargin = 0.08f;                        // in parts of the area
    std::vector<Box> keepOut{{{0, 0}, {1, 0.26f}}};  // in parts of the area: no sticker's centre
};

class UIStickerPopper final : public Component {
public:
    explicit UIStickerPopper(StickerSettings s) : settings(std::move(s)) {}
    void Restart();  // deals anew; each enabling does, too

private:
    struct Sticker {
        Ref<Image> image;
        Vec2 spot{};            // in parts of the area
        bool isPlaced = false;  // one of `targets`
        Vec2 home{}, box{};     // of a placed one
        double appearAt = 0;
        float tilt = 0, period = 1, phase = 0;
        bool isShown = false, hasPicture = false;
    };
    void Enabled() override { Restart(); }
    void Frame() override;
    void MakeStickers();
    Vec2 ChooseSpot(const std::vector<Vec2>& used) const;
    const StickerSettings settings;
    std::vector<Sticker> stickers;
    double startedAt = 0;
};

}  // namespace tovrik
