// What became of a batch of files that the player brought into the pack creator, as they read it afterwards.
#pragma once
#include <string>

namespace tovrik {

struct ImportReport {
    int sounds = 0, pictures = 0;  // that came in
    int known = 0;                 // sounds that the pack had already
    int refused = 0;
    std::string reason;  // of the first refusal that has one
    std::string notice;  // a sentence on what did come in

    void Refuse(const std::string& why = "");
    bool HasAnyNew() const { return sounds + pictures > 0; }
    std::string Text() const;
};

}  // namespace tovrik
