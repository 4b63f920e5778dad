// Every operation the clients call, by topic. What each reads and answers stands beside its source.
#pragma once
#include "services/backend/Operation.h"

namespace tovrik::standin {

Answer Acknowledge(Call& call);  // for notices that only the real backend passes on

// General.cpp: switches, moderation
Answer GetGeneral(Call& call);
Answer VerifyAdminStatus(Call& call);
Answer CheckBan(Call& call);
Answer ReportPlayer(Call& call);
Answer BanPlayer(Call& call);

// Accounts.cpp: accounts, names, profiles
Answer CheckHandle(Call& call);
Answer SetHandle(Call& call);
Answer SetName(Call& call);
Answer ClaimAccount(Call& call);
Answer LoginDiscord(Call& call);
Answer BindDevice(Call& call);
Answer DeleteAccount(Call& call);
Answer GetProfile(Call& call);
Answer SetProfile(Call& call);

// Links.cpp: several devices of one player
Answer CreateLinkCode(Call& call);
Answer RequestLink(Call& call);
Answer PollLink(Call& call);
Answer AnswerLink(Call& call);
Answer GetDevices(Call& call);

// Discord.cpp
Answer StartDiscord(Call& call);
Answer DiscordStatus(Call& call);
Answer IsDiscordMember(Call& call);
Answer DiscordLinkSteam(Call& call);

// People.cpp: the notice of arrival, rooms, invitations, companions
Answer PlayerConnected(Call& call);
Answer GetRoomInfos(Call& call);
Answer SetRoomInfo(Call& call);
Answer GetRecentPlayers(Call& call);
Answer InviteFriend(Call& call);
Answer CancelInvite(Call& call);
Answer GetInviteCode(Call& call);
Answer ShareInviteCode(Call& call);
Answer RedeemInviteCode(Call& call);

// Season.cpp
Answer GetSeason(Call& call);
Answer ReportMatch(Call& call);
Answer ClaimReward(Call& call);
Answer ClaimAll(Call& call);

// Standings.cpp: leaderboard, cards, wins
Answer GetLeaderboard(Call& call);
Answer GetCard(Call& call);
Answer ShareCard(Call& call);
Answer GetWins(Call& call);

// Shop.cpp
Answer GetWallet(Call& call);
Answer GetShop(Call& call);
Answer SpendRokiBucks(Call& call);

// Prizes.cpp
Answer StakePrize(Call& call);
Answer LaunchPrize(Call& call);
Answer ReleasePrize(Call& call);
Answer AwardPrize(Call& call);
Answer GetPrizeWins(Call& call);
Answer GetRoomPrizes(Call& call);
Answer ClaimSpotlightReward(Call& call);

// Themes.cpp
Answer PinTheme(Call& call);
Answer HideTheme(Call& call);
Answer PinThemeCategory(Call& call);
Answer RateTheme(Call& call);
Answer GetThemeStats(Call& call);
Answer GetVerifiedCreators(Call& call);
Answer GetDailyThemes(Call& call);
Answer GetThemeCategories(Call& call);
Answer ThemePublished(Call& call);
Answer GetThemeCatalog(Call& call);
Answer IsPackWanted(Call& call);
Answer UploadPack(Call& call);

// Voicy.cpp
Answer BrowseVoicy(Call& call);
Answer VoicyCards(Call& call);
Answer VoicyPack(Call& call);
Answer NoteVoicyView(Call& call);

}  // namespace tovrik::standin
