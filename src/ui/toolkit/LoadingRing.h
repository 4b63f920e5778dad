// LoadingRing: a small ring that turns just after the text of a label: "Searching ...".
//     LoadingRing::AttachTo(status)->Show(true);
#pragma once
#include <string>

#include "engine/interface/Label.h"

namespace tovrik {

class LoadingRing final : public Component {
public:
    static constexpr const char* ObjectName = "LoadingRing";
    static constexpr float DefaultSize = 24, Gap = 10;

    static LoadingRing* AttachTo(Label* label);  // the one it has, else a new, hidden one; none for no label
    void Show(bool on) const { node->SetActive(on); }

private:
    void Enabled() override;
    void LateFrame() override;
    void Place();
    Ref<Label> label;
    std::string measured;
    Vec2 measuredSize, measuredAlign;
};

}  // namespace tovrik
