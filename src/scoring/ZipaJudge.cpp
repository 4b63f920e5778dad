#include "scoring/ZipaJudge.h"

#include <array>
#include <chrono>
#include <exception>

#include "audio/AudioSampleUtils.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/base/Workers.h"
#include "engine/device/Application.h"
#include "engine/web/Http.h"
#include "scoring/ZipaFbank.h"

namespace tovrik {

namespace {

constexpr std::array NoPhones = {0, 1, 2, 3};  // tokens that stand for silence and the like
constexpr int RecogniserRate = 16000;
constexpr std::size_t MaxModelBytes = std::size_t(512) << 20;

}  // namespace

void ZipaJudge::Install() {
    if (ContentJudges::Current()) return;
    auto judge = std::make_shared<ZipaJudge>();
    ContentJudges::SetCurrent(judge);
    judge->BeginLoad((Resources::Folder() / ModelFile).string());
    static Subscription quitting;
    quitting = Application::Quitting.On([weak = std::weak_ptr(judge)] {
        if (std::shared_ptr<ZipaJudge> installed = weak.lock()) installed->Dispose();
    });
}

void ZipaJudge::BeginLoad(const std::string& path) {
    std::shared_ptr<ZipaJudge> self = shared_from_this();
    if (path.find("://") == std::string::npos && !path.starts_with("jar:")) {
        Workers::Post([self, path] { self->LoadNow(path); });
        return;
    }
    Http::Send({.url = path, .maxBytes = MaxModelBytes}, [self](const HttpOutcome& outcome) {
        if (outcome.IsSuccess())
            Workers::Post(
                [self, bytes = ByteList(outcome.body.begin(), outcome.body.end())] { self->CreateSession(bytes); });
        else
            Log::Warning("[Contenu] Modele introuvable (" + outcome.error +
                         ") : la note se fait sans juge de contenu.");
    });
}

void ZipaJudge::LoadNow(const std::string& path) {
    if (std::optional<ByteList> bytes = Files::Read(path, MaxModelBytes))
        CreateSession(*bytes);
    else
        Log::Warning("[Contenu] Modele absent (" + path + ") : la note se fait sans juge de contenu.");
}

void ZipaJudge::CreateSession(std::span<const std::uint8_t> bytes) {
    try {
        auto begin = std::chrono::steady_clock::now();
        std::shared_ptr<const PhoneModel> loaded = PhoneModel::Load(bytes);
        std::chrono::duration<double, std::milli> elapsed = std::chrono::steady_clock::now() - begin;
        {
            std::lock_guard lock(guard);
            if (isDisposed) return;
            model = std::move(loaded);
        }
        Log::Info(Format("[Contenu] Juge de contenu pret (ZIPA-small, {0:0} Mo, {1:0} ms).",
                         static_cast<double>(bytes.size()) / (1 << 20), elapsed.count()));
    } catch (const std::exception& failure) {
        Log::Warning(std::string("[Contenu] Chargement du modele impossible : ") + failure.what() +
                     ". La note se fait sans juge de contenu.");
    }
}

PhoneticReadingRef ZipaJudge::Read(const AudioSamplesRef& samples) {
    std::shared_ptr<const PhoneModel> network = Model();  // held until the reading is done
    if (!network || !samples || samples->IsEmpty()) return nullptr;
    try {
        std::vector<float> features = ZipaFbank::Compute(AudioSampleUtils::Resample(samples, RecogniserRate)->Data());
        if (features.empty()) return nullptr;
        int frames = static_cast<int>(features.size()) / ZipaFbank::Bins;
        std::optional<PhoneLogProbs> heard = network->Run(std::move(features), frames, ZipaFbank::Bins);
        return heard ? PhoneticReading::FromLogProbs(heard->values, heard->frames, heard->vocab, NoPhones) : nullptr;
    } catch (const std::exception& failure) {
        Log::Warning(std::string("[Contenu] Lecture impossible : ") + failure.what());
        return nullptr;
    }
}

void ZipaJudge::Dispose() {
    std::lock_guard lock(guard);
    isDisposed = true;
    model.reset();
}

std::shared_ptr<const PhoneModel> ZipaJudge::Model() const {
    std::lock_guard lock(guard);
    return model;
}

}  // namespace tovrik
