// CurvedText: bends every line of the label on the same node into an arch.
#pragma once
#include "engine/interface/Label.h"

namespace tovrik {

struct ArchSettings {
    float arcHeight = 10;  // how far a line's middle is raised
    bool tiltGlyphs = true;
    float maxTilt = 30;  // degrees
    bool operator==(const ArchSettings&) const = default;
};

class CurvedText final : public PartWith<ArchSettings> {
public:
    using PartWith::PartWith;

private:
    void Enabled() override;
    void Disabled() override;
    void Refresh() override;
    void Apply();
    Ref<Label> text;
};

}  // namespace tovrik
