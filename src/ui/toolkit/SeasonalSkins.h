// Seasonal looks of the interface. A skin is a file "SeasonalSkins/NAME.json" with what changes for each key; images,
// plates and labels with a SeasonalSkinTarget of that key follow it, and return to exactly their own look.
#pragma once
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/ColourField.h"
#include "core/switches/SeasonalSkinChoice.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"

namespace tovrik {

struct SeasonalSkinEntry {
    enum ImageType : std::uint8_t { Simple, Sliced, Tiled, Filled };

    std::string key;     // without one, the entry is ignored
    std::string sprite;  // a picture's path among the resources; empty: stays
    // Each of the following counts only while its switch is on.
    bool overrideImageType = false;
    int imageType = Simple;
    bool overridePixelsPerUnit = false;
    float pixelsPerUnitMultiplier = 1;  // the higher, the thinner are a sliced picture's borders
    bool overrideFillCenter = false, fillCenter = true;
    bool overrideImageColor = false;
    Colour imageColor{};
    bool overrideSelectedColor = false;
    Colour selectedColor{};
    std::string font;  // see LabelSettings; empty: stays
    bool overrideTextColor = false;
    Colour textColor{};
    bool hideGraphic = false;  // the image; where there is none, the text

    template <class F> void Fields(F& f) {
        f("key", key);
        f("sprite", sprite);
        f("overrideImageType", overrideImageType);
        f("imageType", imageType);
        f("overridePixelsPerUnit", overridePixelsPerUnit);
        f("pixelsPerUnitMultiplier", pixelsPerUnitMultiplier);
        f("overrideFillCenter", overrideFillCenter);
        f("fillCenter", fillCenter);
        f("overrideImageColor", overrideImageColor);
        f("imageColor", imageColor);
        f("overrideSelectedColor", overrideSelectedColor);
        f("selectedColor", selectedColor);
        f("font", font);
        f("overrideTextColor", overrideTextColor);
        f("textColor", textColor);
        f("hideGraphic", hideGraphic);
    }
};

class SeasonalSkin {
public:
    const SeasonalSkinEntry* Find(const std::string& key) const;  // of two with the same key, the later
    void SetEntries(std::vector<SeasonalSkinEntry> next);         // while the game runs: all targets follow

    template <class F> void Fields(F& f) { f("entries", entries); }

private:
    std::vector<SeasonalSkinEntry> entries;
    mutable std::unordered_map<std::string, std::size_t> byKey;  // places in `entries`
};

class SeasonalSkins {
public:
    static const std::string& ActiveId() { return SeasonalSkinChoice::Active(); }  // empty: everything's own look
    static inline Event<>& Changed = SeasonalSkinChoice::Changed;
    static SeasonalSkin* Current();  // none without a skin, or without its file
    static const SeasonalSkinEntry* Find(const std::string& key);
    static void NotifyEdited(const SeasonalSkin* skin);
    static void ResetState() { loaded.clear(); }

private:
    static inline std::unordered_map<std::string, std::shared_ptr<SeasonalSkin>> loaded;
};

class Plate;

class SeasonalSkinTarget final : public Component {
public:
    explicit SeasonalSkinTarget(std::string key = "") : key(std::move(key)) {}
    const std::string& Key() const { return key; }
    void SetKey(std::string value) { key = std::move(value); }  // from the next change on
    bool ImageColorByCode = false;  // the skin leaves the image's colour alone: see TryStateColor

    // For code that colours a control by its state: what the skin wants, if it wants anything.
    bool TryStateColor(bool selected, Colour& colour) const;

private:
    // A setting that the skin may take over; it comes back as it was.
    template <class V> struct Overridden {
        std::optional<V> own;
        void Apply(V& current, bool isWanted, const V& wanted) {
            if (!isWanted && !own) return;
            if (!own) own = current;
            current = isWanted ? wanted : *own;
            if (!isWanted) own.reset();
        }
    };
    void Created() override;
    void Enabled() override { Apply(); }
    void Apply();
    void ApplyToImage(const SeasonalSkinEntry* entry);
    void ApplyToPlate(const SeasonalSkinEntry* entry);
    void ApplyToText(const SeasonalSkinEntry* entry);
    static void Hide(Part* part, bool on, bool& isHidden);

    std::string key;
    Ref<Image> image;
    Ref<Plate> plate;
    Ref<Label> text;
    Overridden<Picture> picture;
    Overridden<float> tileScale, borderScale;
    Overridden<bool> drawsCentre;
    Overridden<Colour> imageColour, textColour;
    Overridden<std::string> font;
    bool imageHidden = false, textHidden = false;
};

// Shows some nodes only while one skin is worn, whether or not that has a file.
class SeasonalDecor final : public Component {
public:
    explicit SeasonalDecor(std::string skinId = "halloween", std::vector<Ref<Node>> targets = {})
        : skinId(std::move(skinId)), targets(std::move(targets)) {}

private:
    void Created() override;
    void Enabled() override { Apply(); }
    void Apply();
    const std::string skinId;
    const std::vector<Ref<Node>> targets;  // none: the children
};

}  // namespace tovrik
