// A place that holds sound packs. A source reports its own problems in the log and answers what it could read.
#pragma once
#include <string>
#include <vector>

#include "themes/SoundTheme.h"

namespace tovrik {

class IThemeSource {
public:
    virtual ~IThemeSource() = default;
    virtual std::string Name() const = 0;  // for diagnostics
    virtual std::vector<SoundThemeRef> Load() = 0;
};

// The packs that ship with the game: pack folders in a folder of its resources.
class BuiltInThemeSource final : public IThemeSource {
public:
    explicit BuiltInThemeSource(std::string resourcesFolder) : resourcesFolder(std::move(resourcesFolder)) {}
    std::string Name() const override { return "Resources/" + resourcesFolder; }
    std::vector<SoundThemeRef> Load() override;

private:
    std::string resourcesFolder;
};

// The installed folders of the current workshop service.
class WorkshopThemeSource final : public IThemeSource {
public:
    std::string Name() const override { return "Workshop"; }
    std::vector<SoundThemeRef> Load() override;
};

}  // namespace tovrik
