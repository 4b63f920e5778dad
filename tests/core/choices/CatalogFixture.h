// Catalogues that a test writes itself, and a player who owns nothing yet.
#pragma once
#include <string>

#include "backend/RokiBucks.h"
#include "core/choices/AuraCatalog.h"
#include "core/choices/RevealAnimationCatalog.h"
#include "core/choices/SkinCatalog.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "tests/Fixtures.h"

namespace tovrik {

struct CatalogFixture : CleanProcess {
    LogCapture log;

    CatalogFixture() {
        Resources::SetFolders({folder / "resources"});
        ForgetCatalogues();
    }
    ~CatalogFixture() override {
        Resources::SetFolders({});
        ForgetCatalogues();
    }

    void Ship(const std::string& name, std::string_view json) {
        Files::Replace(folder / "resources" / (name + ".json"), json);
        ForgetCatalogues();
    }
    static void Own(std::vector<OwnedItem> items) {
        RokiBucks::Apply({.available = true, .inventory = std::move(items)});
    }

private:
    static void ForgetCatalogues() {
        AuraCatalog::ForgetCache();
        RevealAnimationCatalog::ForgetCache();
        SkinCatalog::ForgetCache();
    }
};

}  // namespace tovrik
