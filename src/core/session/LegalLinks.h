// The web pages behind the links of the settings screen.
#pragma once
#include <string>
#include <string_view>

#include "core/Deployment.h"

namespace tovrik {

struct LegalLinks {
    static constexpr std::string_view TermsId = "terms", PrivacyId = "privacy";

    static std::string UrlFor(std::string_view id) {  // empty for an unknown id
        if (id == TermsId) return Deployment::Current().termsUrl;
        if (id == PrivacyId) return Deployment::Current().privacyUrl;
        return {};
    }
};

}  // namespace tovrik
