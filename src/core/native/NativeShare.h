// The phone's share sheet.
#pragma once
#include <string>

namespace tovrik {

struct NativeShare {
    // False when the sheet can't be opened: then the text is on the clipboard instead.
    static bool ShareText(const std::string& text, const std::string& chooserTitle = "");
};

}  // namespace tovrik
