// One tab of the room browser: a region, and how many rooms were last seen there.
#pragma once
#include <functional>
#include <string>

#include "ui/flow/RoomBrowserLayout.h"

namespace tovrik {

class RegionTabUI final : public Component {
public:
    static constexpr int Unknown = -1;  // nobody has looked yet

    static RegionTabUI* AddTo(Parent regions);
    // An empty code stands for the automatic choice.
    void Bind(const std::string& regionCode, const std::string& name, std::function<void()> onSelected);
    void SetSelected(bool on);
    void SetCount(int value);
    void Relabel(const std::string& name);
    const std::string& Code() const { return code; }
    const RegionTabParts& Parts() const { return parts; }

private:
    void WriteLabel() const;
    RegionTabParts parts{};
    std::string code, displayName;
    int count = Unknown;
    bool isSelected = false;
};

}  // namespace tovrik
