#include "backend/LinkFailure.h"

#include "localization/Localized.h"

namespace tovrik {

namespace {

struct Failure {
    std::string_view reason, code, key;
};

const Failure& Find(std::string_view reason) {
    static constexpr Failure Known[] = {
        {"bad_code", "", "link.badCode"},
        {"no_request", "", "link.badCode"},
        {"two_pc", "", "link.twoPc"},
        {"banned", "", "link.banned"},
        {"same_account", "", "link.sameAccount"},
        {"too_many", "", "link.tooMany"},
        {"already_linked", "", "link.alreadyLinked"},
        {"relink_too_soon", "", "link.relinkTooSoon"},
        {"collision", "LNK-05", "link.badCode"},
        {"database", "LNK-10", "link.badCode"},
        {"ticket", "LNK-20", "link.badCode"},
        {"ticket_required", "LNK-21", "link.badCode"},
        {"account_token", "LNK-30", "link.badCode"},
        {"not_mobile", "LNK-31", "link.badCode"},
        {"bad_account", "LNK-32", "link.badCode"},
        {"network", "LNK-90", "link.badCode"},
        {"unreadable", "LNK-91", "link.badCode"},
    };
    static constexpr Failure Unknown{"", "LNK-99", "link.badCode"};
    for (const Failure& failure : Known)
        if (failure.reason == reason) return failure;
    return Unknown;
}

}  // namespace

std::string LinkFailure::Code(std::string_view reason) { return std::string(Find(reason).code); }
std::string LinkFailure::Sentence(std::string_view reason) { return Localized::Get(Find(reason).key); }

}  // namespace tovrik
