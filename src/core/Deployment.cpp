#include "core/Deployment.h"

#include <optional>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/device/Application.h"

namespace tovrik {

namespace {

std::optional<Deployment> current;

Deployment Read() {
    Deployment deployment;
    if (const auto text = Resources::Text("Deployment")) {
        std::string error;
        if (auto read = FromJsonText<Deployment>(*text, &error))
            deployment = *std::move(read);
        else
            Log::Error("[Config] Deployment.json illisible : " + error);
    }
    if (const std::string backend = Application::ArgumentAfter("--backend"); !backend.empty()) {
        deployment.backendBaseUrl = backend;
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
