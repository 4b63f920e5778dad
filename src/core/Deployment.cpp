#include "core/Deployment.h"

#include <optional>
#include <string>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Resources.h"
#include "engine/device/Application.h"

namespace tovrik {

namespace {

std::optional<Deployment> current;

struct TellingReader {
    const Json& from;
    template <class T> void operator()(const char* name, T& field) const {
        const Json* found = from.Find(name);
        if (found && found->kind != Json::Kind::Null && !ReadJson(*found, field))
            Log::Error(std::string("[Config] Deployment.json : '") + name + "' n'a pas le type attendu.");
    }
};

Deployment Read() {
    Deployment deployment;
    if (const auto text = Resources::Text("Deployment")) {
        std::string error = "not a record";
        if (const auto json = Json::Parse(*text, &error); json && json->kind == Json::Kind::Object) {
            TellingReader reader{*json};
            deployment.Fields(reader);
        } else {
            Log::Error("[Config] Deployment.json illisible : " + error);
        }
    }
    if (const std::string backend = Application::ArgumentAfter("--backend"); !backend.empty()) {
        deployment.backendBaseUrl = backend;
    }
    if (const std::string relay = Application::ArgumentAfter("--relay"); !relay.empty()) {
        const std::size_t colon = relay.rfind(':');
        const auto port = colon == relay.npos ? std::nullopt : ParseInt32(relay.substr(colon + 1));
        if (!port) Log::Error("[Config] --relay attend HOTE:PORT, pas '" + relay + "'.");
        deployment.relays = {{.host = relay.substr(0, colon), .port = port.value_or(0)}};
        deployment.relayAuthorities.clear();
    }
    if (const std::string file = Application::ArgumentAfter("--trust"); !file.empty()) {
        const auto text = Files::ReadText(file);
        if (!text) Log::Error("[Config] Certificats illisibles : " + file);
        deployment.relayAuthorities = text.value_or("");
    }
    if (const std::string site = Application::ArgumentAfter("--pages"); !site.empty()) {
        deployment.termsUrl = site + "/terms";
        deployment.privacyUrl = site + "/privacy";
        deployment.discordInviteUrl = site + "/discord/join";
        deployment.mobileLinksUrl = site + "/download";
        deployment.androidStorePageUrl = deployment.appleStorePageUrl = deployment.desktopStorePageUrl =
            site + "/store";
    }
    while (deployment.backendBaseUrl.ends_with('/')) deployment.backendBaseUrl.pop_back();
    return deployment;
}

}  // namespace

const Deployment& Deployment::Current() {
    if (!current) current = Read();
    return *current;
}

void Deployment::SetForTests(Deployment deployment) { current = std::move(deployment); }
void Deployment::ResetState() { current.reset(); }

}  // namespace tovrik
