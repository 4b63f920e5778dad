// What full administrators do with published packs: they pin them, to the popular ones or in a category, and hide them.
// It shows at once; the backend checks the right to it, and what it refuses is undone.
#pragma once
#include <string>

namespace tovrik {

// Packs go by their workshop id.
struct ThemeCuration {
    static void TogglePin(const std::string& itemId);  // among the popular ones
    static void ToggleCategoryPin(int categoryId, const std::string& itemId);
    static void ToggleHidden(const std::string& itemId);  // visible, hidden on phones, hidden everywhere, and again

    static const char* HideCaption(const std::string& itemId);  // key of what ToggleHidden does next
};

}  // namespace tovrik
