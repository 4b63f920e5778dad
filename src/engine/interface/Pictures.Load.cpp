#include "engine/interface/Pictures.h"

#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"

namespace tovrik {

Picture Pictures::Load(const std::string& path, const Margins& border) {
    static std::unordered_map<std::string, Picture> loaded;
    auto known = loaded.find(path);
    if (known == loaded.end()) {
        Picture picture;
        if (auto file = Resources::Bytes(path, {".png", ".jpg"})) {  // says itself what is missing
            if (auto pixels = PictureCodec::Decode(*file))
                picture = Keep(*pixels);
            else
                Log::Warning("Picture '" + path + "' can't be read: a plain rectangle is shown");
        }
        known = loaded.emplace(path, picture).first;
    }
    return known->second.With(border);
}

static std::unordered_map<std::string, Picture>& Sprites() {
    static std::unordered_map<std::string, Picture> sprites;
    return sprites;
}

void Pictures::SetSprite(const std::string& name, const Picture& picture) { Sprites()[name] = picture; }

Picture Pictures::Sprite(const std::string& name) {
    auto known = Sprites().find(name);
    return known == Sprites().end() ? Load("Sprites/" + name) : known->second;
}

}  // namespace tovrik
