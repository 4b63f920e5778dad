// Any text as the files of the settings and of the protected store.
#include "engine/base/Settings.h"

#include <unistd.h>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "tests/fuzz/Fuzz.h"

namespace tovrik {

void Try(std::span<const std::uint8_t> input) {
    const Path folder = std::filesystem::temp_directory_path() / ("tovrik-fuzz-settings-" + std::to_string(getpid()));
    Files::SetDataFolder(folder);
    Files::Replace(folder / "settings.json", input);
    Files::Replace(folder / "account.json", input);
    Settings::Reload();
    const std::optional<Json> json = Json::Parse(AsText(input));
    const auto values = [&] {
        std::string all;
        for (const auto& [key, value] : json->fields)
            all += std::to_string(Settings::GetInt(key)) + " " + std::to_string(Settings::GetFloat(key)) + " " +
                   Settings::GetText(key) + " " + ProtectedStore::Get(key) + "\n";
        return all;
    };
    const std::string first = json ? values() : "";
    Settings::SetInt("another", 1);
    ProtectedStore::Set("another", "1");
    Demand(Settings::Flush(), "settings can be written");
    Settings::Reload();
    Demand(Settings::GetInt("another") == 1, "a broken file doesn't stop new settings");
    Demand(ProtectedStore::Get("another") == "1", "a broken file doesn't stop new secrets");
    if (json && !json->Find("another")) Demand(values() == first, "settings come back the same");
    Files::DeleteFolder(folder);
}

}  // namespace tovrik
