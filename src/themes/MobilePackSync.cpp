#include "themes/MobilePackSync.h"

#include "backend/Api.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace tovrik {

namespace {

struct WantedPayload {
    bool success = false, wanted = false;
    template <class F> void Fields(F& f) {
        f("success", success);
        f("wanted", wanted);
    }
};

}  // namespace

void MobilePackSync::OfferPublishedPack(const std::string& workshopId, const Path& folder) {
    std::error_code unreadable;
    if (workshopId.empty() || !std::filesystem::is_directory(folder, unreadable) || !HasPlayerIdentity()) return;
    Start(Offer(workshopId, folder));
}

Routine<> MobilePackSync::Offer(std::string workshopId, Path folder) {
    const ApiAnswer answer = co_await CallApi({.operation = WantedOperation,
                                               .sender = ApiSender::LocalPlayer,
                                               .form = FormFields{{"workshopId", workshopId}},
                                               .timeoutSeconds = AskTimeoutSeconds});
    if (!answer.IsSuccess()) {
        Log::Info("[Themes] Serveur injoignable, pack " + workshopId + " non propose : " + answer.error);
        co_return;
    }
    std::string unreadable;
    const auto payload = answer.Read<WantedPayload>(&unreadable);
    if (!unreadable.empty()) Log::Info("[Themes] Reponse illisible : " + unreadable);
    if (!payload || !payload->success || !payload->wanted) co_return;

    const std::string fileName = workshopId + ".zip";
    const Path archive = Files::TemporaryFolder() / Files::SafeName(fileName);
    Files::Delete(archive);
    if (!Zip::Pack(folder, archive)) {
        Log::Warning("[Themes] Archive du pack " + workshopId + " impossible : ecriture impossible");
        co_return;
    }
    auto bytes = Files::Read(archive);
    if (!bytes) {
        Log::Warning("[Themes] Archive illisible : lecture impossible");
        co_return;
    }
    Log::Info("[Themes] Envoi de la version a jour du pack " + workshopId + " " +
              Format("({0} Ko) au serveur mobile.", bytes->size() / 1024));
    const ApiAnswer verdict = co_await CallApi(
        {.operation = UploadOperation,
         .sender = ApiSender::LocalPlayer,
         .form = FormFields{{"workshopId", workshopId}},
         .file =
             HttpFile{
                 .field = "pack", .fileName = fileName, .mediaType = "application/zip", .bytes = *std::move(bytes)},
         .timeoutSeconds = UploadTimeoutSeconds});
    if (verdict.IsSuccess()) {
        Log::Info("[Themes] Reponse du serveur : " + verdict.body);
    } else {
        Log::Warning("[Themes] Envoi refuse : " + verdict.error);
    }
    if (!Files::Delete(archive)) Log::Info("[Themes] Archive temporaire non effacee : " + archive.string());
}

}  // namespace tovrik
