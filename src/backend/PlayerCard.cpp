#include "backend/PlayerCard.h"

#include "backend/TovrikSeason.h"
#include "engine/base/Log.h"

namespace tovrik {

namespace {

struct Payload : PlayerCard::Data {
    bool success = false;
    std::string message;
    template <class F> void Fields(F& f) {
        Data::Fields(f);
        f("success", success);
        f("message", message);
    }
};

}  // namespace

const PlayerCard::Data* PlayerCard::Known(const std::string& playerId) {
    const auto found = cards.find(playerId);
    return found == cards.end() ? nullptr : &found->second;
}

void PlayerCard::Fetch(const std::string& playerId, Callback<void(const Data*)> onAnswer) {
    const auto season = TovrikSeason::Instance();
    if (!season || playerId.empty()) return onAnswer(nullptr);
    if (const Data* card = Known(playerId); card && card->receivedAt.IsWithin(FreshSeconds)) {
        const Data copy = *card;  // the callback may reset or replace what is kept
        return onAnswer(&copy);
    }
    season->Start(CallApi({.operation = "DorivSeason.php?action=GetCard", .form = FormFields{{"id", playerId}}},
                          [playerId, onAnswer = std::move(onAnswer)](const ApiAnswer& answer) {
                              Receive(playerId, answer);
                              const Data* card = Known(playerId);
                              const Data copy = card ? *card : Data{};
                              onAnswer(card ? &copy : nullptr);
                          }));
}

void PlayerCard::Receive(const std::string& playerId, const ApiAnswer& answer) {
    std::string unreadable;
    if (!answer.IsSuccess()) {
        Log::Info("[Carte] Non lue : " + answer.error);
    } else if (const auto payload = answer.Read<Payload>(&unreadable); !unreadable.empty()) {
        Log::Info("[Carte] Reponse illisible : " + unreadable);
    } else if (!payload || !payload->success) {
        Log::Info("[Carte] Refusee par le serveur : " + (payload ? payload->message : ""));
    } else {
        Data& card = cards[playerId] = *payload;
        card.receivedAt = Moment::Now();
    }
}

void PlayerCard::Share(ByteList png, Callback<void(bool, const std::string&)> onDone) {
    const auto season = TovrikSeason::Instance();
    if (png.empty() || !season || !HasPlayerIdentity()) return onDone(false, "No identity");
    season->Start(CallApi(
        {.operation = "DorivSeason.php?action=ShareCard",
         .sender = ApiSender::LocalPlayer,
         .file =
             HttpFile{
                 .field = "image", .fileName = "player-card.png", .mediaType = "image/png", .bytes = std::move(png)},
         .timeoutSeconds = ShareTimeoutSeconds},
        [onDone = std::move(onDone)](const ApiAnswer& answer) {
            const auto payload =
                answer.ReadOrLog<Payload>("[Carte] Partage non envoye : ", "[Carte] Reponse de partage illisible : ");
            if (!answer.IsSuccess()) return onDone(false, answer.error);
            const bool isShared = payload && payload->success;
            const std::string message = payload ? payload->message : "";
            Log::Info(isShared ? "[Carte] Carte partagee sur Discord." : "[Carte] Partage refuse : " + message);
            onDone(isShared, message);
        }));
}

PlayerCard::SeenText PlayerCard::SeenKey(int seconds) {
    constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
    if (seconds < 0) return {"seen.unknown"};
    if (seconds < 2 * minute) return {"seen.now"};
    if (seconds < hour) return {"seen.minutes", seconds / minute};
    if (seconds < 6 * hour) return {"seen.hours", seconds / hour};
    if (seconds < day) return {"seen.today"};
    if (seconds < 2 * day) return {"seen.yesterday"};
    if (seconds < 7 * day) return {"seen.thisWeek"};
    if (seconds < 14 * day) return {"seen.lastWeek"};
    if (seconds < 30 * day) return {"seen.thisMonth"};
    return {"seen.longAgo"};
}

void PlayerCard::ResetState() { cards.clear(); }

}  // namespace tovrik
