#include "engine/base/Settings.h"

#include <sys/stat.h>

#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "tests/Fixtures.h"

namespace tovrik {

using SettingsStore = CleanProcess;

TEST_F(SettingsStore, KeepsValuesOfEachTypeOverARestart) {
    const std::string odd = "clé \"x\"\n😀" + std::string(1, '\0');
    Settings::SetInt("Sensitivity", -5);
    Settings::SetFloat("Volume", 1);  // whole, and still a float afterwards
    Settings::SetText(odd, odd);
    Settings::SetBool("Muted", true);
    EXPECT_TRUE(Settings::Flush());
    Restart();
    EXPECT_EQ(Settings::GetInt("Sensitivity"), -5);
    EXPECT_EQ(Settings::GetFloat("Volume"), 1);
    EXPECT_EQ(Settings::GetText(odd), odd);
    EXPECT_TRUE(Settings::GetBool("Muted"));
    EXPECT_EQ(Settings::GetInt("Volume", 9), 9);
    EXPECT_EQ(Settings::GetText("Sensitivity", "none"), "none");
    EXPECT_FALSE(Settings::Has("sensitivity"));
}

TEST_F(SettingsStore, ChangesStayInMemoryUntilSaved) {
    Settings::SetInt("A", 1);
    Settings::Save();
    Settings::SetInt("A", 2);
    Settings::Delete("B");
    Restart();
    EXPECT_EQ(Settings::GetInt("A"), 1);
    Settings::DeleteAll();
    EXPECT_FALSE(Settings::Has("A"));
    Settings::Save();
    Restart();
    EXPECT_FALSE(Settings::Has("A"));
}

TEST_F(SettingsStore, ASpoiltFileGivesTheSecondCopyThenTheDefaults) {
    Settings::SetText("Name", "Zoé");
    Settings::Save();
    Restart();
    const Path file = folder / "settings.json", copy = folder / "settings.copy.json";
    const std::string whole = Files::ReadText(file).value_or("");
    for (const std::string& spoilt :
         {std::string(), whole.substr(0, whole.size() / 2), std::string(64, '\0'), std::string("[]")}) {
        Files::Replace(file, spoilt);
        LogCapture log;
        Restart();
        EXPECT_EQ(Settings::GetText("Name"), "Zoé");
        EXPECT_TRUE(log.Has(LogLevel::Warning, "settings.json is broken"));
        EXPECT_TRUE(Settings::Flush());
        EXPECT_EQ(Files::ReadText(file), whole) << "written anew";
    }
    Files::Replace(file, "{");
    Files::Replace(copy, "{");
    LogCapture log;
    Restart();
    EXPECT_EQ(Settings::GetText("Name", "nobody"), "nobody");
    EXPECT_TRUE(log.Has("settings.copy.json is broken"));
    Settings::SetInt("A", 1);
    EXPECT_TRUE(Settings::Flush());
    Restart();
    EXPECT_EQ(Settings::GetInt("A"), 1);
}

TEST_F(SettingsStore, NumbersThatNoSettingHoldsGiveTheDefaults) {
    Files::Replace(folder / "settings.json", R"({"Volume": 1e300, "Count": 3000000000, "Muted": 1})");
    Restart();
    EXPECT_EQ(Settings::GetFloat("Volume", 0.5f), 0.5f);
    EXPECT_EQ(Settings::GetInt("Count", 7), 7);
    EXPECT_TRUE(Settings::GetBool("Muted"));
}

TEST_F(SettingsStore, AFailedSaveSaysSoAndCanBeRepeated) {
    Settings::SetInt("A", 1);
    Files::SetDataFolder("/proc/nowhere");
    LogCapture log;
    EXPECT_FALSE(Settings::Flush());
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Settings] Could not be written"));
    Files::SetDataFolder(folder);
    EXPECT_TRUE(Settings::Flush());
    Restart();
    EXPECT_EQ(Settings::GetInt("A"), 1);
}

TEST_F(SettingsStore, AreWrittenWhenTheProgramIsPaused) {
    Settings::SetInt("A", 1);
    Application::SetPaused(true);
    EXPECT_TRUE(std::filesystem::exists(folder / "settings.json"));
    Application::Reset();
}

TEST_F(SettingsStore, ArePersistedThoughAllWorkersAreBusy) {
    std::atomic<bool> isReleased = false;
    for (int i = 0; i < 10; ++i) Workers::Post([&] { isReleased.wait(false); });
    Settings::SetInt("A", 1);
    EXPECT_TRUE(Settings::Flush());
    EXPECT_TRUE(std::filesystem::exists(folder / "settings.json"));
    isReleased = true;
    isReleased.notify_all();
    Restart();
    EXPECT_EQ(Settings::GetInt("A"), 1);
}

using AccountStore = CleanProcess;

TEST_F(AccountStore, IsForItsOwnerOnlyAndApartFromTheSettings) {
    EXPECT_EQ(ProtectedStore::Get("token"), "");
    EXPECT_TRUE(ProtectedStore::Set("token", "s3cret\n"));
    EXPECT_TRUE(ProtectedStore::Set("other", "x"));
    Settings::DeleteAll();
    Settings::Save();
    EXPECT_EQ(ProtectedStore::Get("token"), "s3cret\n");
    struct stat facts{};
    ASSERT_EQ(stat((folder / "account.json").c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, 0600u);
    ProtectedStore::Delete("token");
    EXPECT_EQ(ProtectedStore::Get("token"), "");
    EXPECT_EQ(ProtectedStore::Get("other"), "x");
    ProtectedStore::Delete("other");
    EXPECT_FALSE(std::filesystem::exists(folder / "account.json"));
}

}  // namespace tovrik
