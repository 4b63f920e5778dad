// What tests share: a program that has just started, with nothing stored and nobody's clock or luck.
#pragma once
#include <gtest/gtest.h>
#include <string>
#include <unistd.h>

#include "app/Launch.h"
#include "engine/Reset.h"
#include "engine/base/DateTime.h"
#include "engine/base/Files.h"
#include "engine/base/SeededRandom.h"
#include "engine/base/Settings.h"
#include "engine/base/Workers.h"

namespace tovrik {

// The data folder is a fresh temporary one, removed afterwards. Clock and Chance run as usual until the test sets them.
class CleanProcess : public testing::Test {
protected:
    CleanProcess() : folder(std::filesystem::temp_directory_path() / ("tovrik-test-" + std::to_string(getpid()))) {
        Files::DeleteFolder(folder);
        Files::SetDataFolder(folder);
        Settings::Reload();
        Clock::UseMachine();
        Chance::Seed(1);
        ResetEngine();
        Launch::ResetHolders();
    }
    ~CleanProcess() override {
        Workers::JoinAll();
        ResetEngine();
        Launch::ResetHolders();
        Files::DeleteFolder(folder);
        Files::SetDataFolder({});
        Settings::Reload();
        Clock::UseMachine();
    }

    // As if the program had ended without saving and been started again.
    static void Restart() {
        Workers::JoinAll();
        Settings::Reload();
    }

    const Path folder;
};

}  // namespace tovrik
