// The cells of the pickers: a picture to press, with a check while its item is worn and a padlock while it is locked.
#pragma once
#include <functional>
#include <string>

#include "engine/interface/Widgets.h"

namespace tovrik {

class Plate;

class CosmeticCellUI : public Component {
public:
    static constexpr Colour IdleTint{0.10196f, 0.10196f, 0.12941f, 1}, ChosenTint{0.17255f, 0.11765f, 0.29020f, 1};

    void Bind(const Picture& shown, const std::string& words, std::function<void()> pressed) const;
    void SetState(bool isChosen, bool isUnlocked) const;
    void SetOffered(bool isOffered);  // framed while the panel says what can be done about it

protected:
    void Created() override;
    virtual void AddParts() = 0;  // picture and text

    Image* picture = nullptr;
    Label* text = nullptr;
    bool dimsText = false;  // while it is locked

private:
    Button* button = nullptr;
    Plate* background = nullptr;
    Image *check = nullptr, *padlock = nullptr;
    Image* frame = nullptr;  // added when it is first needed
};

// A portrait and its number.
class SkinCellUI final : public CosmeticCellUI {
public:
    static constexpr Vec2 Size{144, 144};

private:
    void AddParts() override;
};

// An icon above its name.
class AuraCellUI final : public CosmeticCellUI {
public:
    static constexpr Vec2 Size{292, 200};

private:
    void AddParts() override;
};
using RevealAnimationCellUI = AuraCellUI;

}  // namespace tovrik
