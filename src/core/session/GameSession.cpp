#include "core/session/GameSession.h"

#include "core/lent/LentSounds.h"
#include "core/switches/HalloweenEvent.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/SeededRandom.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/device/AppPlatform.h"
#include "gameplay/TableSettings.h"
#include "gameplay/VersusRules.h"
#include "networking/MatchState.h"
#include "networking/NetworkService.h"
#include "themes/SoundTheme.h"
#include "themes/ThemeBanMemory.h"

namespace tovrik {

namespace {

constexpr int LocalIdLength = 12;

std::string RandomLocalId() {
    std::string id;
    for (int i = 0; i < LocalIdLength; ++i) id += "0123456789abcdef"[Chance::Range(0, 16)];
    return id;
}

}  // namespace

void GameSession::OnSingletonAwake() {
    node->name = "[GameSession]";
    LoadOrCreateLocalId();
    if (!theme) theme = FallbackTheme(Packs::All);
}

void GameSession::LoadOrCreateLocalId() {
    localId = Settings::GetText(PlayerIdKey);
    if (!LocalPlayerId().empty()) return;
    localId = RandomLocalId();
    Settings::SetText(PlayerIdKey, localId);
    Settings::Save();
}

std::string_view GameSession::DefaultNamePrefix() {
    if (!AppPlatform::IsMobile) return "Player";
    return AppPlatform::IsApple ? "PLAYER_I" : "PLAYER_A";
}

std::string GameSession::LocalPlayerName() const {
    std::string name = Settings::GetText(PlayerNameKey);
    if (!name.empty()) return name;
    name = Format("{0}{1}", DefaultNamePrefix(), Chance::Range(10'000, 100'000));
    Settings::SetText(PlayerNameKey, name);
    Settings::Save();
    return name;
}

void GameSession::SetLocalPlayerName(const std::string& name) {
    Settings::SetText(PlayerNameKey, name);
    Settings::Save();
}

std::string GameSession::PlatformPlayerName() const {
    return platformPlayerName.empty() ? LocalPlayerName() : platformPlayerName;
}

void GameSession::ApplyPlatformIdentity(const std::string& id, const std::string& displayName,
                                        const std::string& countryCode) {
    if (id.empty() || displayName.empty()) return;
    platformId = id;
    platformPlayerName = displayName;
    const std::string name = chosenName.empty() ? displayName : chosenName;
    SetLocalPlayerName(name);
    platformCountryCode = countryCode;
    if (const auto player = state.LocalPlayer(); player && player->id != platformId) {
        ReplaceLocalPlayer(platformId, name);
    }
    LocalIdentityChanged.Raise();
}

void GameSession::SetChosenName(const std::string& name) {
    if (IsBlank(name) || name == chosenName) return;
    chosenName = Trim(name);
    SetLocalPlayerName(chosenName);
    if (const auto player = state.LocalPlayer()) player->displayName = chosenName;
    LocalIdentityChanged.Raise();
}

void GameSession::ClearPlatformIdentity() {
    if (!HasPlatformIdentity()) return;
    const std::string previousId = LocalPlayerId();
    platformId.clear();
    chosenName.clear();
    platformPlayerName.clear();
    platformCountryCode.clear();
    if (localId.empty()) LoadOrCreateLocalId();  // a session that began with the platform's identity made none
    if (const auto player = state.LocalPlayer(); player && player->id == previousId) {
        ReplaceLocalPlayer(LocalPlayerId(), LocalPlayerName());
    }
    LocalIdentityChanged.Raise();
}

void GameSession::ReplaceLocalPlayer(const std::string& id, const std::string& name) {
    const TovrikPlayerRef previous = state.LocalPlayer();
    state.RemovePlayer(previous->id);
    state.AddPlayer(std::make_shared<TovrikPlayer>(id, name, true, previous->isHost));
}

void GameSession::StartMultiplayerGame(std::int32_t seed, bool isAuthority, const std::vector<TeamSide>& teams) {
    mode = GameMode::Multiplayer;
    LentSounds::Clear();
    const int rounds = teams.empty() ? TableSettings::EffectiveRoundCount() : VersusRules::MaxRounds;
    const std::set<std::string> excluded = isAuthority ? ThemeBanMemory::Snapshot() : std::set<std::string>();
    state.StartGame(theme, seed, rounds, &excluded, teams);
    LogContent();
    if (!MatchStateProvider::Current()) HalloweenEvent::Roll();
}

void GameSession::StartSoloGame(tovrik::SoloMode kind, std::int32_t seed) {
    mode = GameMode::Solo;
    soloMode = kind;
    state.Reset();
    state.AddPlayer(std::make_shared<TovrikPlayer>(LocalPlayerId(), LocalPlayerName(), true, true));
    const std::set<std::string> excluded = ThemeBanMemory::Snapshot();
    state.StartGame(theme, seed, TableSettings::EffectiveRoundCount(), &excluded);
    LogContent();
    HalloweenEvent::Roll();
}

void GameSession::EndGame() {
    state.SetPhase(RoundPhase::Idle);
    if (INetworkService* network = NetworkServices::Current()) network->LeaveMatch();
}

void GameSession::LogContent() const {
    if (!theme) {
        Log::Warning(Format("[Session] Aucun theme : la partie tournera sur des references synthetiques (seed {0}).",
                            state.Seed()));
        return;
    }
    std::vector<std::string> sounds;
    for (const SoundReferenceRef& sound : state.RoundSounds()) sounds.push_back(sound ? sound->Id() : "?");
    Log::Info(Format("[Session] Contenu : '{0}' ({1} sons", theme->FallbackDisplayName(), theme->Count()) +
              (theme->IsMix() ? ", melange" : ", pack unique") + Format("), seed {0}. ", state.Seed()) +
              "Manches : " + Join(sounds, ", "));
}

void GameSession::ResetState() {
    platformId.clear();
    platformPlayerName.clear();
    chosenName.clear();
    isPlaytest = false;
}

}  // namespace tovrik
