#include "engine/space/Material.h"

#include <map>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"

namespace tovrik {

void MaterialValues::Set(std::string_view name, MaterialValue value) {
    for (auto& [known, held] : values)
        if (known == name) {
            held = std::move(value);
            return;
        }
    values.emplace_back(name, std::move(value));
}

const MaterialValue* MaterialValues::Find(std::string_view name) const {
    for (const auto& [known, value] : values)
        if (known == name) return &value;
    return nullptr;
}

bool Material::HasPass(std::string_view pass) const {
    return pass == "Main" || (pass == "Outline" && kind == MaterialKind::Toon);
}

bool Material::IsPassEnabled(std::string_view pass) const {
    return HasPass(pass) && (pass == "Main" ? isMainEnabled : isOutlineEnabled);
}

void Material::SetPassEnabled(std::string_view pass, bool isOn) {
    if (HasPass(pass)) (pass == "Main" ? isMainEnabled : isOutlineEnabled) = isOn;
}

std::shared_ptr<const Pixels> LoadPixels(const std::string& path) {
    static std::map<std::string, std::shared_ptr<const Pixels>> known;
    const auto [entry, isNew] = known.try_emplace(path);
    if (!isNew) return entry->second;
    for (const Path& file : Resources::FindAll(path, {".png", ".jpg"})) {
        if (auto pixels = PictureCodec::Decode(Files::Read(file).value_or(ByteList())))
            return entry->second = std::make_shared<Pixels>(std::move(*pixels));
        Log::Error("[Material] Not a picture: " + path);
    }
    return nullptr;
}

Colour PictureCell(int number, int columns, int rows) {
    const int row = number / columns, column = number % columns;
    return {float(column) / float(columns), -float(row) / float(rows), 0, 0};
}

}  // namespace tovrik
