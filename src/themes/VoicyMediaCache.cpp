#include "themes/VoicyMediaCache.h"

#include "core/Deployment.h"
#include "engine/base/Hash.h"
#include "engine/base/Text.h"
#include "engine/web/Http.h"
#include "engine/web/WebAddress.h"

namespace tovrik {

namespace {

constexpr double ReuseSeconds = 35;          // a download that began earlier holds nobody back
constexpr std::size_t LongestExtension = 5;  // its dot included

}  // namespace

// Stands while an address is downloaded, however that ends.
struct VoicyMediaCache::Mark {
    explicit Mark(const std::string& address) : address(address) { inFlight[address] = Moment::Now(); }
    Mark(const Mark&) = delete;
    Mark& operator=(const Mark&) = delete;
    ~Mark() { inFlight.erase(address); }
    const std::string address;
};

Path VoicyMediaCache::Root() { return Files::DataFolder() / "VoicyCache"; }

bool VoicyMediaCache::IsVoicyUrl(std::string_view address) {
    const std::string domain = ToLower(Deployment::Current().voicyMediaDomain), host = UrlHost(address);
    return !domain.empty() && (host == domain || host.ends_with("." + domain));
}

Path VoicyMediaCache::PathFor(const std::string& address, const std::string& fallbackExtension) {
    const std::string own = UrlExtension(address);
    const bool isUsable = !own.empty() && Utf16Length(own) <= LongestExtension;
    return Root() / (Sha1Hex(address) + (isUsable ? own : fallbackExtension));
}

bool VoicyMediaCache::TryGet(const std::string& address, const std::string& fallbackExtension, Path& file) {
    file = PathFor(address, fallbackExtension);
    std::error_code missing;
    const std::uintmax_t size = std::filesystem::file_size(file, missing);
    return !missing && size > 0;
}

Routine<VoicyMediaCache::Fetched> VoicyMediaCache::Fetch(std::string address, std::string fallbackExtension) {
    if (address.empty()) co_return Fetched{.error = "adresse vide"};
    Path file;
    if (TryGet(address, fallbackExtension, file)) co_return Fetched{.file = file};
    const auto isOnItsWay = [&] {
        const auto other = inFlight.find(address);
        return other != inFlight.end() && other->second.IsWithin(ReuseSeconds);
    };
    while (isOnItsWay()) co_await NextFrame();
    if (TryGet(address, fallbackExtension, file)) co_return Fetched{.file = file};

    const Mark mark(address);
    std::error_code failure;
    std::filesystem::create_directories(Root(), failure);
    if (failure) co_return Fetched{.error = failure.message()};
    // The client writes beside the file and moves it there once it is whole.
    const AbortWhenAbandoned sent{
        Http::Send({.url = address, .timeoutSeconds = TimeoutSeconds, .download = file, .maxDownloadBytes = MaxBytes})};
    const HttpOutcome outcome = co_await sent.exchange.Outcome();
    if (!outcome.IsSuccess())
        co_return Fetched{.error = outcome.error, .isCutOff = outcome.kind != HttpOutcome::Kind::HttpError};
    if (!TryGet(address, fallbackExtension, file)) {
        Discard(file);
        co_return Fetched{.error = "fichier vide"};
    }
    co_return Fetched{.file = file};
}

void VoicyMediaCache::Discard(const Path& file) { Files::Delete(file); }

void VoicyMediaCache::Forget(const std::string& address, const std::string& fallbackExtension) {
    Discard(PathFor(address, fallbackExtension));
}

void VoicyMediaCache::Forget(const std::string& address) {
    if (address.empty()) return;
    // Most addresses have an extension: then there is no need to look through the whole folder.
    if (const Path file = PathFor(address, ""); file.has_extension()) return Discard(file);
    const std::string digest = Sha1Hex(address);
    for (const Path& file : Files::List(Root()))
        if (file.filename().native().starts_with(digest)) Discard(file);
}

}  // namespace tovrik
