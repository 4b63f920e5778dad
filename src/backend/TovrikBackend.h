// The client of the backend for everything that is not accounts, profile, season or economy: server switches,
// moderation, the packs' community data, rooms, invitations and notices.
//
// Every operation returns at once. One with a callback calls it exactly once, on the main thread, unless the program
// ends first: within the call itself when it is refused here, for instance without a player identity. Nothing is thrown
// and nothing but the connection notice is retried.
#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/Api.h"
#include "backend/CommunityAnswers.h"
#include "core/Moment.h"
#include "engine/scene/PersistentSingleton.h"

namespace tovrik {

struct ThemeCategory;

class TovrikBackend : public PersistentSingleton<TovrikBackend> {
public:
    using Verdict = Callback<void(bool isAccepted)>;
    template <class T> using Answer = Callback<void(std::optional<T>)>;  // none on any failure

    static constexpr double MinRefreshSeconds = 60;
    static constexpr int MaxConnectionAttempts = 3, MaxRoomCodesPerRequest = 100;

    static void ResetConnectionState();  // first phase of the launch
    static void Install();               // once the first scene has loaded

    // What the loading screen waits for: answered well or not.
    static bool GeneralAnswered() { return generalAnswered; }
    static bool ConnectionAnswered() { return connectionAnswered; }

    // Tells the backend once a launch that the player is here, as soon as it is known who that is.
    void AnnounceConnectionWhenIdentified();

    // ---- General settings: the server's switches, handed to their holders ----

    // Also tells which announcement the main menu shows; empty: none.
    void FetchGeneralSettings(const Callback<void(const std::string& popupType)>& onPopupType = {});
    void RefreshGeneralSettings();  // nothing within MinRefreshSeconds of the last read

    // ---- Moderation ----

    // Level 0 on any failure; the reason is for the log, in French.
    void FetchAdminStatus(const Callback<void(int level, const std::string& reason)>& onAnswer);
    // Whatever fails, a ban is only believed when the backend says so: players may play, and nobody is thrown out.
    void RefreshBanStatus(const Callback<void()>& onAnswered = {});  // of the local player, into PlayerBan
    void CheckBanFor(const std::string& steamId, const Callback<void(bool isBanned)>& onAnswer);
    void ReportPlayer(const std::string& targetSteamId, const std::string& targetName, const std::string& category,
                      const std::string& message, const Verdict& onAnswer = {});
    void BanPlayer(const std::string& targetSteamId, const std::string& targetName, int minutes,
                   const std::string& reason, const Verdict& onAnswer = {});

    // ---- Community data of packs ----

    void PinTheme(const std::string& workshopItemId, bool pinned, const Verdict& onAnswer = {});
    void HideTheme(const std::string& workshopItemId, bool hidden, bool hiddenMobile, const Verdict& onAnswer = {});
    void PinThemeInCategory(int categoryId, const std::string& workshopItemId, bool pinned,
                            const Verdict& onAnswer = {});
    void RateTheme(const std::string& workshopItemId, const std::string& themeId, const std::string& themeName,
                   const std::string& themeAuthor, bool liked);  // false: reported
    void FetchThemeStats(const Answer<std::vector<ThemeStatRow>>& onAnswer);
    void FetchVerifiedCreators(const Answer<std::vector<std::string>>& onAnswer);
    void FetchDailyThemes(const Answer<DailyThemePick>& onAnswer);
    void FetchThemeCategories(const Answer<std::vector<ThemeCategory>>& onAnswer);

    // ---- Rooms and invitations ----

    // `kept` is the description as the backend keeps it, with Saved only.
    void PublishRoomInfo(const std::string& sessionName, bool isPublic, const std::string& description,
                         const Callback<void(RoomInfoAnswer answer, const std::string& kept)>& onAnswer = {});
    void FetchRoomInfos(const std::vector<std::string>& codes, const Answer<std::vector<RoomInfoEntry>>& onAnswer);
    void FetchInviteCode(const Callback<void(const InviteCodeState&)>& onDone);
    void ShareInviteCode(const Callback<void(const std::string& code)>& onDone);  // empty on any failure
    void RedeemInviteCode(const std::string& code, const Callback<void(RedeemResult)>& onDone);
    void InviteFriend(const std::string& friendSteamId, const Callback<void(InviteResult)>& onAnswer = {});
    void CancelInvite(const Callback<void(bool isCancelled)>& onAnswer = {});

    // ---- Notices to the game's Discord community ----

    void NotifyRoomCreated(const std::string& roomCode, bool isPublic);
    void NotifyWinner(int position, int playerCount);  // position from 1
    void NotifyThemePublished(const std::string& themeName, const std::string& workshopItemId);
    Routine<> SendLookingForMates(bool on, double timeoutSeconds, std::string roomCode);  // ends with the exchange
    void NotifyLookingForMates(bool on);
    void NotifyLookingForMatesRoom(const std::string& roomCode);
    void CheckDiscordMember(const std::string& discordUserId, const Callback<void(bool isMember)>& onAnswer);
    void LinkDiscordAccount(const std::string& discordUserId);

    // ---- For every client of the backend ----

    // A notice: its outcome is only logged, "[Backend] " + label + " transmis."
    Routine<> Post(ApiRequest notice, std::string label, bool logResponse = false);

    // One top-level value of a JSON body as it stands there, quotes included, without reading the rest. The first key
    // that is found counts, whatever its case.
    static std::string ReadRawField(std::string_view body, std::initializer_list<std::string_view> keys);
    static std::string Truncate(std::string_view text, std::size_t max);  // for a log line

    static std::string CurrentRoomCode();     // empty outside a room
    static std::string RoomCodeForReports();  // tells one game of a room from the next

private:
    void OnSingletonAwake() override;
    void AnnounceConnection();
    void AnnounceOnceIdentified();
    static void ReadConnectionAnswer(const ApiAnswer& answer);
    static void ApplyBan(const ApiAnswer& answer);
    void Ask(ApiRequest request, std::function<void(const ApiAnswer&)> done);
    static void Refuse(const Verdict& onAnswer, const std::string& why);  // within the call; nothing is asked
    // `what` is for the log. With `onLost`, that finds the verdict when the answer was lost.
    void AskVerdict(ApiRequest request, std::string what, Verdict onAnswer, std::function<void()> onLost = {});
    void AskInviteCode(const std::string& action, FormFields form, const Answer<struct InviteCodeAnswer>& onAnswer);

    static inline bool connectedAnnounced = false, generalAnswered = false, connectionAnswered = false;
    static inline int connectionAttempts = 0;
    Subscription identityChange;
    Moment lastGeneralRead;
};

}  // namespace tovrik
