#include "backend/AccountErrors.h"

#include "engine/base/Log.h"

namespace tovrik {

std::string AccountErrors::KeyFor(std::string_view slug) {
    static constexpr struct {
        std::string_view slug, key;
    } Known[] = {
        {HandleTaken, "account.error.handleTaken"},
        {HandleInvalid, "account.error.handleInvalid"},
        {HandleReserved, "account.error.handleReserved"},
        {DiscordFailed, "account.error.discord"},
        {NotFound, "account.error.notFound"},
        {RateLimited, "account.error.rateLimited"},
        {ServerError, "account.error.server"},
        {NoRoom, "account.error.noRoom"},
    };
    for (const auto& error : Known)
        if (error.slug == slug) return std::string(error.key);
    if (!slug.empty()) Log::Warning("[Compte] Slug d'erreur inconnu de ce build : " + std::string(slug) + ".");
    return "account.error.server";
}

}  // namespace tovrik
