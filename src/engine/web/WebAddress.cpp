#include "engine/web/WebAddress.h"

#include <arpa/inet.h>
#include <curl/curl.h>
#include <memory>
#include <optional>
#include <tuple>

#include "engine/base/Text.h"
#include "engine/web/Http.h"

namespace tovrik {

namespace {

struct Address {
    std::string scheme, host, port, path;
    bool hasUser = false;
};

std::optional<Address> Parse(std::string_view url) {
    std::unique_ptr<CURLU, void (*)(CURLU*)> parsed(curl_url(), curl_url_cleanup);
    std::string text(url);
    if (text.size() != std::string_view(text.c_str()).size()) return std::nullopt;  // a zero byte hides the rest
    if (curl_url_set(parsed.get(), CURLUPART_URL, text.c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK)
        return std::nullopt;
    auto part = [&](CURLUPart which, unsigned flags = 0) {
        char* found = nullptr;
        if (curl_url_get(parsed.get(), which, &found, flags) != CURLUE_OK) return std::string();
        std::string copy = found;
        curl_free(found);
        return copy;
    };
    Address address{part(CURLUPART_SCHEME), part(CURLUPART_HOST), part(CURLUPART_PORT, CURLU_DEFAULT_PORT),
                    part(CURLUPART_PATH)};
    address.hasUser = !part(CURLUPART_USER).empty() || !part(CURLUPART_PASSWORD).empty();
    for (char& c : address.host)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    return address;
}

bool IsLoopback(const Address& address) {
    if (address.host == "localhost" || address.host == "[::1]") return true;
    in_addr number{};
    return inet_pton(AF_INET, address.host.c_str(), &number) == 1 && ntohl(number.s_addr) >> 24 == 127;
}

std::string Escape(std::string_view text, bool isForm) {
    constexpr const char* digits = "0123456789ABCDEF";
    std::string escaped;
    for (char c : text) {
        auto byte = static_cast<unsigned char>(c);
        bool isPlain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '-' ||
                       c == '.' || c == '_' || (c == '~' && !isForm) || (c == '*' && isForm);
        if (isPlain)
            escaped += c;
        else if (c == ' ' && isForm)
            escaped += '+';
        else
            (escaped += '%').append({digits[byte >> 4], digits[byte & 15]});
    }
    return escaped;
}

}  // namespace

bool IsWebAddress(std::string_view url) {
    auto address = Parse(url);
    return address && (address->scheme == "https" || address->scheme == "http") && !address->hasUser;
}

bool IsLoopbackAddress(std::string_view url) {
    auto address = Parse(url);
    return address && IsLoopback(*address);
}

bool IsSecureAddress(std::string_view url) {
    auto address = Parse(url);
    if (!address || address->hasUser) return false;
    return address->scheme == "https" || (address->scheme == "http" && IsLoopback(*address));
}

bool HaveSameOrigin(std::string_view a, std::string_view b) {
    auto first = Parse(a), second = Parse(b);
    const auto origin = [](const Address& address) {
        return std::tie(address.scheme, address.host, address.port, address.hasUser);
    };
    return first && second && origin(*first) == origin(*second);
}

std::string UrlHost(std::string_view url) {
    const auto address = Parse(url);
    return address ? address->host : std::string();
}

std::string UrlExtension(std::string_view url) {
    const auto address = Parse(url);
    if (!address) return {};
    const std::string name = address->path.substr(address->path.rfind('/') + 1);
    const std::size_t dot = name.rfind('.');
    return dot == std::string::npos || dot + 1 == name.size() ? std::string() : ToLower(name.substr(dot));
}

std::string EscapeForm(std::string_view text) { return Escape(text, true); }
std::string EscapeUri(std::string_view text) { return Escape(text, false); }

}  // namespace tovrik
