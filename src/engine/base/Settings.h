// The player's settings: integers, floats and texts by key. Changes stay in memory until Save, after which the file is
// replaced in one step; what is unsaved is written at an orderly end. For the main thread.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

class Settings {
public:
    // A value stored as another type, or not stored, reads as the fallback.
    static int GetInt(std::string_view key, int fallback = 0);
    static float GetFloat(std::string_view key, float fallback = 0);
    static std::string GetText(std::string_view key, std::string_view fallback = "");
    static bool GetBool(std::string_view key, bool fallback = false) { return GetInt(key, fallback ? 1 : 0) != 0; }

    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);
    static void SetBool(std::string_view key, bool value) { SetInt(key, value ? 1 : 0); }

    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void DeleteAll();
    // Returns at once: a worker writes. A failure is logged, and the next Save tries again.
    static void Save();
    // Saves and waits, before the program may end or be stopped. False when it couldn't be written.
    static bool Flush();

    static void Reload();  // forgets what isn't saved and reads the data folder again
};

// Secrets of the account: the keystore on phones, an owner-only file elsewhere. Erased apart from the settings.
class ProtectedStore {
public:
    static std::string Get(std::string_view key);                   // empty when there is none
    static bool Set(std::string_view key, std::string_view value);  // written at once
    static void Delete(std::string_view key);
};

}  // namespace tovrik
