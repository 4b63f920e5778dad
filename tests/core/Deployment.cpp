#include "core/Deployment.h"

#include <filesystem>
#include <link.h>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct DeploymentTest : CleanProcess {
    LogCapture log;
    DeploymentTest() { Resources::SetFolders({folder}); }
    ~DeploymentTest() override {
        Resources::SetFolders({});
        Deployment::ResetState();
    }
    const Deployment& Read(std::string_view file) {
        Files::Replace(folder / "Deployment.json", file);
        Deployment::ResetState();
        log.Clear();
        return Deployment::Current();
    }
};

TEST_F(DeploymentTest, AWronglyTypedFieldIsSaidAndTheOthersCount) {
    const Deployment& read = Read(R"({"backendBaseUrl": "https://one.example/", "termsUrl": 7, "privacyUrl": null})");
    EXPECT_EQ(read.backendBaseUrl, "https://one.example");
    EXPECT_EQ(read.termsUrl, "");
    EXPECT_EQ(log.Count("[Config] Deployment.json : 'termsUrl' n'a pas le type attendu."), 1);
    EXPECT_EQ(log.Entries().size(), 1u);
    for (const char* broken : {"{", "[]"}) {
        EXPECT_EQ(Read(broken).backendBaseUrl, "");
        EXPECT_TRUE(log.Has(LogLevel::Error, "[Config] Deployment.json illisible : ")) << broken;
    }
}

TEST_F(DeploymentTest, TheCommandLineComesFirst) {
    Application::SetCommandLine({"tovrik", "--backend", "http://127.0.0.1:1/", "--pages", "http://127.0.0.1:1"});
    const Deployment& read =
        Read(R"({"backendBaseUrl": "https://one.example", "discordInviteUrl": "https://d.example"})");
    EXPECT_EQ(read.backendBaseUrl, "http://127.0.0.1:1");
    EXPECT_EQ(read.discordInviteUrl, "http://127.0.0.1:1/discord/join");
    EXPECT_EQ(read.termsUrl, "http://127.0.0.1:1/terms");
}

TEST(Release, FindsItsLibrariesWhereverItLies) {
    const std::string build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    const char* texts = nullptr;
    for (const ElfW(Dyn)* entry = _DYNAMIC; entry->d_tag != DT_NULL; ++entry)
        if (entry->d_tag == DT_STRTAB) texts = reinterpret_cast<const char*>(entry->d_un.d_ptr);
    for (const ElfW(Dyn)* entry = _DYNAMIC; entry->d_tag != DT_NULL; ++entry)
        if (entry->d_tag == DT_RUNPATH)
            for (const std::string& folder : Split(texts + entry->d_un.d_val, ':'))
                EXPECT_FALSE(folder.starts_with(build)) << folder;
}

}  // namespace
}  // namespace tovrik
