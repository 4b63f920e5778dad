#include "core/choices/SkinCatalog.h"

#include <algorithm>

#include "backend/DiscordReward.h"
#include "backend/PlayerProgress.h"
#include "backend/ReferralReward.h"
#include "backend/RokiBucks.h"
#include "core/choices/LoadCatalog.h"
#include "engine/base/Numbers.h"

namespace tovrik {

const SkinCatalog* SkinCatalog::Instance() {
    if (!instance) instance = LoadCatalog<SkinCatalog>(ResourcePath);
    return instance.get();
}

int SkinCatalog::Wrap(int index) const {
    if (!IsExclusiveIndex(index)) return WrapIndex(index, Count());
    return exclusives.empty() ? 0 : ExclusiveIndexBase + WrapIndex(index - ExclusiveIndexBase, ExclusiveCount());
}

const SkinEntry* SkinCatalog::EntryAt(int index) const {
    const int wrapped = Wrap(index);
    if (IsExclusiveIndex(wrapped)) return &exclusives[static_cast<std::size_t>(wrapped - ExclusiveIndexBase)];
    return skins.empty() ? nullptr : &skins[static_cast<std::size_t>(wrapped)];
}

int SkinCatalog::IndexOf(std::string_view id) const {
    if (id.empty()) return -1;
    if (const auto found = std::ranges::find(skins, id, &SkinEntry::Id); found != skins.end())
        return static_cast<int>(found - skins.begin());
    const auto found = std::ranges::find(exclusives, id, &SkinEntry::Id);
    return found == exclusives.end() ? -1 : ExclusiveIndexBase + static_cast<int>(found - exclusives.begin());
}

int SkinCatalog::PositionOf(int index) const {
    const int wrapped = Wrap(index);
    return IsExclusiveIndex(wrapped) ? Count() + wrapped - ExclusiveIndexBase : wrapped;
}

int SkinCatalog::AtPosition(int position) const {
    const int wrapped = WrapIndex(position, Total());
    return wrapped < Count() || exclusives.empty() ? wrapped : ExclusiveIndexBase + wrapped - Count();
}

int SkinCatalog::Step(int index, int direction) const {
    return AtPosition(PositionOf(index) + (direction < 0 ? -1 : 1));
}

bool SkinCatalog::OwnedAt(int index) const {
    const SkinEntry* entry = EntryAt(index);
    return entry && RokiBucks::Owns(InventoryItemType, entry->Id());
}

bool SkinCatalog::RequiresInventoryAt(int index) const {
    return IsExclusiveIndex(Wrap(index)) || (EntryAt(index) && EntryAt(index)->requiresInventory);
}

int SkinCatalog::UnlockLevelAt(int index) const {
    const SkinEntry* entry = EntryAt(index);
    return !entry || IsExclusiveIndex(Wrap(index)) ? 0 : std::max(0, entry->unlockLevel);
}

bool SkinCatalog::IsUnlocked(int index) const {
    if (Total() == 0 || OwnedAt(index)) return true;
    if (RequiresInventoryAt(index)) return false;
    if (RequiresReferralAt(index)) return ReferralReward::Unlocked();
    if (RequiresDiscordAt(index)) return DiscordReward::Unlocked();
    return PlayerProgress::Level() >= UnlockLevelAt(index);
}

int SkinCatalog::FirstUnlocked() const {
    for (int position = 0; position < Total(); ++position) {
        if (IsUnlocked(AtPosition(position))) return AtPosition(position);
    }
    return 0;
}

int SkinCatalog::NextUnlocked(int from, int direction) const {
    if (Total() == 0) return 0;
    int index = from;
    for (int tries = 0; tries < Total(); ++tries) {
        index = Step(index, direction);
        if (IsUnlocked(index)) return index;
    }
    return from;
}

std::vector<int> SkinCatalog::UnlockedBetween(int before, int after) const {
    std::vector<int> opened;
    for (int i = 0; i < Count(); ++i) {
        const int level = UnlockLevelAt(i);
        const bool hasOtherKey = RequiresDiscordAt(i) || RequiresReferralAt(i) || RequiresInventoryAt(i);
        if (!hasOtherKey && before < level && level <= after) opened.push_back(i);
    }
    return opened;
}

std::vector<std::string> SkinCatalog::UnlockedIds() const {
    std::vector<std::string> ids;
    for (int position = 0; position < Total(); ++position) {
        const int index = AtPosition(position);
        if (std::string id = IdAt(index); !id.empty() && IsUnlocked(index)) ids.push_back(std::move(id));
    }
    return ids;
}

}  // namespace tovrik
