#include "ui/toolkit/SeasonalSkins.h"

#include "core/choices/LoadCatalog.h"
#include "engine/base/Text.h"
#include "ui/toolkit/Plate.h"

namespace tovrik {

const SeasonalSkinEntry* SeasonalSkin::Find(const std::string& key) const {
    if (byKey.empty())
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (!entries[i].key.empty()) byKey[entries[i].key] = i;
    const auto found = byKey.find(key);
    return found == byKey.end() ? nullptr : &entries[found->second];
}

void SeasonalSkin::SetEntries(std::vector<SeasonalSkinEntry> next) {
    byKey.clear();
    entries = std::move(next);
    SeasonalSkins::NotifyEdited(this);
}

SeasonalSkin* SeasonalSkins::Current() {
    const std::string id = ActiveId();
    if (id.empty()) return nullptr;
    const auto known = loaded.find(id);
    if (known != loaded.end()) return known->second.get();
    const std::string path = "SeasonalSkins/" + id;
    std::shared_ptr<SeasonalSkin> skin;
    if (std::ranges::count(Resources::All("SeasonalSkins", {".json"}), path) > 0)
        if (const auto read = LoadCatalog<SeasonalSkin>(path)) skin = std::make_shared<SeasonalSkin>(*read);
    if (!skin) {
        Log::Warning("[Skin] Aucun asset Resources/SeasonalSkins/" + id +
                     " : l'interface garde sa baseline (decors de l'evenement compris).");
    }
    return loaded.emplace(id, skin).first->second.get();
}

const SeasonalSkinEntry* SeasonalSkins::Find(const std::string& key) {
    const SeasonalSkin* skin = Current();
    return skin ? skin->Find(key) : nullptr;
}

void SeasonalSkins::NotifyEdited(const SeasonalSkin* skin) {
    if (skin && skin == Current()) SeasonalSkinChoice::NotifyEdited();
}

// ---- Targets ----
void SeasonalSkinTarget::Created() {
    image = node->Find<Image>(In::Self, WithInactive);
    plate = node->Find<Plate>(In::Self, WithInactive);
    text = node->Find<Label>(In::Self, WithInactive);
    OnUntilDestroyed(SeasonalSkins::Changed, [this] { Apply(); });
}

void SeasonalSkinTarget::Apply() {
    const SeasonalSkinEntry* entry = SeasonalSkins::Find(key);
    if (image) ApplyToImage(entry);
    if (plate) ApplyToPlate(entry);
    if (text) ApplyToText(entry);
}

void SeasonalSkinTarget::ApplyToImage(const SeasonalSkinEntry* entry) {
    const SeasonalSkinEntry wanted = entry ? *entry : SeasonalSkinEntry{};
    {
        auto edit = image->Edit();
        // How an image is drawn follows from its picture's border and its tiles.
        Picture shown = wanted.sprite.empty() ? picture.own.value_or(edit->picture) : Pictures::Load(wanted.sprite);
        const bool isSliced = wanted.imageType == SeasonalSkinEntry::Sliced;
        if (wanted.overrideImageType) shown.border = isSliced ? Margins(std::min(shown.size.x, shown.size.y) / 3) : 0;
        picture.Apply(edit->picture, wanted.overrideImageType || !wanted.sprite.empty(), shown);
        tileScale.Apply(edit->tileScale, wanted.overrideImageType,
                        wanted.imageType == SeasonalSkinEntry::Tiled ? 1.0f : 0.0f);
        borderScale.Apply(edit->borderScale, wanted.overridePixelsPerUnit,
                          1 / std::max(wanted.pixelsPerUnitMultiplier, 0.01f));
        drawsCentre.Apply(edit->drawsCentre, wanted.overrideFillCenter, wanted.fillCenter);
        if (!ImageColorByCode) imageColour.Apply(edit->tint, wanted.overrideImageColor, wanted.imageColor);
    }
    Hide(image, wanted.hideGraphic, imageHidden);
}

void SeasonalSkinTarget::ApplyToPlate(const SeasonalSkinEntry* entry) {
    if (!image && !ImageColorByCode)
        imageColour.Apply(plate->Edit()->colour, entry && entry->overrideImageColor,
                          entry ? entry->imageColor : Colour{});
}

void SeasonalSkinTarget::ApplyToText(const SeasonalSkinEntry* entry) {
    const SeasonalSkinEntry wanted = entry ? *entry : SeasonalSkinEntry{};
    {
        auto edit = text->Edit();
        font.Apply(edit->font, !wanted.font.empty(), wanted.font);
        textColour.Apply(edit->colour, wanted.overrideTextColor, wanted.textColor);
    }
    Hide(text, wanted.hideGraphic && !image, textHidden);
}

void SeasonalSkinTarget::Hide(Part* part, bool on, bool& isHidden) {
    if (std::exchange(isHidden, on) != on) part->SetEnabled(!on);
}

bool SeasonalSkinTarget::TryStateColor(bool selected, Colour& colour) const {
    const SeasonalSkinEntry* entry = SeasonalSkins::Find(key);
    const bool isWanted = entry && (selected ? entry->overrideSelectedColor : entry->overrideImageColor);
    colour = isWanted ? (selected ? entry->selectedColor : entry->imageColor) : Colour{0, 0, 0, 0};
    return isWanted;
}

// ---- Decoration ----
void SeasonalDecor::Created() {
    OnUntilDestroyed(SeasonalSkins::Changed, [this] { Apply(); });
}

void SeasonalDecor::Apply() {
    const std::string wanted = ToLower(Trim(skinId));
    const bool isWorn = !wanted.empty() && SeasonalSkins::ActiveId() == wanted;
    if (targets.empty())
        for (Node* child : node->Children()) child->SetActive(isWorn);
    for (const Ref<Node>& target : targets)
        if (target && target != node) target->SetActive(isWorn);
}

}  // namespace tovrik
