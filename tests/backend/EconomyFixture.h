// A player with an account, progression and shop open, nothing known of wallet, shop and season yet.
#pragma once
#include "backend/PrizeAccess.h"
#include "backend/RokiBucks.h"
#include "backend/RoomPrizes.h"
#include "backend/SeasonPass.h"
#include "backend/ShopCatalog.h"
#include "backend/TovrikSeason.h"
#include "backend/TovrikTransac.h"
#include "core/switches/AdminAccess.h"
#include "core/switches/MetaFeatures.h"
#include "tests/backend/BackendFixture.h"

namespace tovrik {

struct EconomyFixture : BackendFixture {
    EconomyFixture() {
        Reset();
        MetaFeatures::Apply(true);
    }
    ~EconomyFixture() override { Reset(); }

    static TovrikTransac& Transac() { return *TovrikTransac::Instance(); }
    static TovrikSeason& Season() { return *TovrikSeason::Instance(); }

    // The answer to the next request of this kind.
    void Answer(const std::string& operation, const std::string& body) {
        server.ClearFaults();
        server.Inject({.operation = operation, .times = 1, .body = body});
    }

private:
    static void Reset() {
        AdminAccess::ResetState();
        MetaFeatures::ResetState();
        PrizeAccess::ResetState();
        RokiBucks::ResetState();
        RoomPrizes::ResetState();
        SeasonPass::ResetState();
        ShopCatalog::ResetState();
    }
};

}  // namespace tovrik
