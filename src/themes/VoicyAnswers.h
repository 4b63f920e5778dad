// What the backend answers about packs of the outside sound service.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "themes/VoicyLibrary.h"

namespace tovrik {

struct VoicyLibrary::BrowsePack {
    std::string id, name, preview;
    std::int64_t views = 0;
    std::int32_t soundCount = 0;
    template <class F> void Fields(F& f) {
        f("id", id);
        f("name", name);
        f("preview", preview);
        f("views", views);
        f("soundCount", soundCount);
    }
};

struct VoicyLibrary::BrowsePayload {
    bool success = false, available = false;
    std::string message;
    std::int32_t total = 0;  // over all pages
    std::vector<BrowsePack> packs;
    template <class F> void Fields(F& f) {
        f("success", success);
        f("available", available);
        f("message", message);
        f("total", total);
        f("packs", packs);
    }
};

struct VoicyLibrary::PackClip {
    std::string id, name, url;
    template <class F> void Fields(F& f) {
        f("id", id);
        f("name", name);
        f("url", url);
    }
};

struct VoicyLibrary::PackSnapshot {
    std::string id, name, image;
    std::vector<PackClip> clips;
    template <class F> void Fields(F& f) {
        f("id", id);
        f("name", name);
        f("image", image);
        f("clips", clips);
    }
};

struct VoicyLibrary::PackPayload {
    bool success = false;
    std::string message;
    std::optional<PackSnapshot> pack;
    template <class F> void Fields(F& f) {
        f("success", success);
        f("message", message);
        f("pack", pack);
    }
};

}  // namespace tovrik
