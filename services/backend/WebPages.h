// Pages for the player's browser.
#pragma once
#include <span>
#include <string>
#include <string_view>

namespace tovrik::standin {

std::string Page(std::string_view title, const std::string& content);  // the content is HTML

// What a real deployment has a site for: its rules, and the ways to the game.
struct SitePage {
    const char *path, *title, *text;
};
std::span<const SitePage> SitePages();

}  // namespace tovrik::standin
