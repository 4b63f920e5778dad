// Which cosmetics of one kind the player has already seen in their picker: what they have unlocked since wears a badge.
// `Seen` derives from this and names its Key.
#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/scene/Event.h"

namespace tovrik {

template <class Seen, class Catalog> class SeenMarks {
public:
    using Ids = std::vector<std::string>;
    static constexpr char Separator = '|';
    static inline Event<> Changed;

    static Ids Load() {  // each once, in the order they were seen
        Ids ids;
        for (const std::string& piece : Split(Settings::GetText(Seen::Key), Separator)) {
            std::string id(Trim(piece));
            if (!id.empty() && !Has(ids, id)) ids.push_back(std::move(id));
        }
        return ids;
    }

    static int UnseenCount() {
        const Catalog* catalog = Catalog::Instance();
        return catalog ? CountUnseen(*catalog, catalog->DefaultId()) : 0;
    }

    static void MarkAllSeen() {
        const Catalog* catalog = Catalog::Instance();
        Ids seen = Load();
        if (!catalog || !Absorb(*catalog, seen)) return;
        Save(seen);
        Changed.Raise();
    }

    static void Forget() {
        if (!Settings::Has(Seen::Key)) return;
        Settings::Delete(Seen::Key);
        Settings::Save();
        Changed.Raise();
    }

protected:
    static bool Has(const Ids& ids, const std::string& id) { return std::ranges::find(ids, id) != ids.end(); }

    static int CountUnseen(const Catalog& catalog, const std::string& except) {
        const Ids seen = Load();
        return static_cast<int>(std::ranges::count_if(
            catalog.UnlockedIds(), [&](const std::string& id) { return id != except && !Has(seen, id); }));
    }
    static bool Absorb(const Catalog& catalog, Ids& seen) {  // adds what is unlocked; false: nothing was missing
        const std::size_t before = seen.size();
        for (const std::string& id : catalog.UnlockedIds()) {
            if (!Has(seen, id)) seen.push_back(id);
        }
        return seen.size() > before;
    }
    static void Save(const Ids& seen) {
        Settings::SetText(Seen::Key, Join(seen, std::string(1, Separator)));
        Settings::Save();
    }

private:
    friend Seen;
    SeenMarks() = default;
};

}  // namespace tovrik
