#include "services/backend/WebPages.h"

namespace tovrik::standin {

std::string Page(std::string_view title, const std::string& content) {
    return "<!doctype html><html lang=\"en\"><meta charset=\"utf-8\"><meta name=\"viewport\" "
           "content=\"width=device-width\">"
           "<title>" +
           std::string(title) +
           "</title><style>body{font:18px system-ui;max-width:26em;margin:15vh auto;"
           "padding:0 1em;text-align:center;background:#23252b;color:#eee}button{font:inherit;padding:.6em "
           "1.4em;margin:.4em;"
           "border:0;border-radius:.5em;background:#5b6ee1;color:#fff}button.no{background:#555}code{font-size:1.3em}</"
           "style>"
           "<h1>" +
           std::string(title) + "</h1>" + content + "</html>";
}

std::span<const SitePage> SitePages() {
    static constexpr SitePage pages[] = {
        {"/terms", "Terms of use", "Be kind to each other. This page stands in for the game's terms of use."},
        {"/privacy", "Privacy",
         "What you play here stays on this machine. This page stands in for the privacy policy."},
        {"/download", "Get the game", "This page stands in for the one that leads to the game for every device."},
        {"/store", "The game's store page", "This page stands in for the stores, where the game is updated and rated."},
    };
    return pages;
}

}  // namespace tovrik::standin
