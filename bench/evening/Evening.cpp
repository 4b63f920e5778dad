// A long evening: five players in five processes play one game after the other, each with another choice of packs, and
// talk meanwhile. Each process is the whole game, without a window. In the lobby after each game all note what their
// process takes and what is heard: the last game should be like the first.
//   evening [games] [how much faster than a real clock] [another way to spend it]
// Other ways, with as many notes: "versus" plays in two teams, "rooms" creates one after the other and leaves it,
// "solo" plays alone, "lobby" waits there, six minutes a note, and "sleep" has the guests' phones sleep there for ten.
// With "--window" the host sees the game, and notes what the graphics card holds. With "--programs A,B" the players
// take turns with this program in other builds of the game, the host beginning.
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <set>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "app/Launch.h"
#include "bench/Measure.h"
#include "bench/OneTable.h"
#include "bench/evening/Notes.h"
#include "bench/evening/Player.h"
#include "core/scenes/SceneNames.h"
#include "core/session/GameSession.h"
#include "engine/Frame.h"
#include "engine/base/DataFolder.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"
#include "engine/display/Display.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/AudioMixer.h"
#include "gameplay/TableSettings.h"
#include "networking/NetworkService.h"
#include "services/backend/BackendServer.h"
#include "themes/HttpWorkshopService.h"
#include "themes/LobbyThemeChoice.h"

namespace tovrik {
namespace {

using SteadyClock = std::chrono::steady_clock;
// What one frame advances the game by. The haste doesn't touch this step, only the real wait after
// it: at haste 4 a frame gets about 8.3 ms of real time instead of 33.3.
constexpr double FrameSeconds = 1.0 / 30;
constexpr const char* Own = "/proc/self/exe";
// Watch starts this many players, and the host waits until its room holds the same number, so both
// must ask here.
std::size_t PlayersOf(const std::string& way) { return way == "versus" ? 4 : 5; }

// One player's evening; number 0 is the host.
class Guest final : public Player {
public:
    Guest(int number, int times, std::string way, Path home, Notes& notes)
        : number(number), times(times), way(std::move(way)), home(std::move(home)), notes(notes) {}
    // Sleep sets this during a frame. The loop in Play takes it before the next one and puts it
    // back to 0, so each request is slept once.
    static inline double sleepSeconds = 0;  // of the phone, from the next frame on

private:
    void Created() override { Start(Spend()); }
    // A watchdog for a script that is stuck in one of its waits. Each note renews notedAt, so the
    // limit holds between two notes, not for the evening; a sleep of 600 seconds fits in. The exit
    // code 1 makes Watch print a line about it.
    void Frame() override {
        constexpr double Patience = 1800;
        if (world->realTime < notedAt + Patience) return;
        Log::Error("Nothing has come of this evening for half an hour");
        std::_Exit(1);
    }

    static INetworkService& Room() { return *NetworkServices::Current(); }
    static bool IsIn(const char* scene) { return Scenes::Active() == scene; }

    // The script of the whole evening. It writes times + 1 notes, as number 0 is the state before
    // the first game. "rooms" and "solo" begin and end each time in the main menu, so those
    // players share no room and needn't wait for each other.
    Routine<> Spend() {
        const bool isTogether = way != "rooms" && way != "solo";
        if (isTogether) {
            co_await EnterRoom();
            co_await Until([this] { return Room().Players().size() == PlayersOf(way); });
        }
        // The same rest as before the later notes, so that note 0 can be compared with them.
        co_await RealSeconds(10);
        Note(0, "");
        for (int time = 1; time <= times; ++time) {
            Log::Info(Format("{0:0.0} ---- {1} {2}", world->realTime, way, time));
            // Stays empty except after a game. Report compares these texts between the players, so
            // in the other ways they agree as soon as all the notes are there.
            std::string scores;
            if (way == "rooms") {
                co_await VisitRoom();
            } else if (way == "solo") {
                co_await PlayAlone();
            } else if (way == "lobby") {
                co_await RealSeconds(360);
            } else if (way == "sleep") {
                co_await Sleep();
            } else {
                co_await PlayGame(time);
                // Read while the results are still shown; the note itself is written only later,
                // back in the lobby.
                scores = Scores();
                co_await RealSeconds(4);
                co_await Press("Next/Again");
                co_await Until([] { return IsIn(SceneNames::Lobby); });  // once all have pressed it
            }
            co_await RealSeconds(10);
            Note(time, scores);
        }
        Application::Quit();
    }

    Routine<> EnterRoom() {
        // The host passes the room's code to the other processes through the file "room", and they
        // look for it once a second.
        if (number == 0) {
            co_await PressFor("Right/Create", [] { return Count("Modes/Classic") > 0; });
            co_await PressFor(way == "versus" ? "Modes/Versus" : "Modes/Classic",
                              [] { return !IsIn(SceneNames::MainMenu); });
            // The scene alone is not enough: the guests take the file's content as soon as it
            // exists, so the code must be there before it is written.
            co_await Until([] { return IsIn(SceneNames::Lobby) && !Room().RoomCode().empty(); });
            Files::Replace(home / "room", Room().RoomCode());
            co_return;
        }
        // Also used by a guest who comes back after sleeping: the file still names the host's
        // room, which the host doesn't leave in that way.
        std::optional<std::string> code;
        while (!(code = Files::ReadText(home / "room"))) co_await RealSeconds(1);
        // Typing needs a text field that listens, so the press counts as done only once there is
        // one.
        co_await PressFor("Others/Code", [] { return interface->TextInput() != nullptr; });
        co_await Type(*code);
        co_await Until([] { return IsIn(SceneNames::Lobby); });
    }

    static Routine<> VisitRoom() {
        co_await PressFor("Right/Create", [] { return Count("Modes/Classic") > 0; });
        co_await PressFor("Modes/Classic", [] { return !IsIn(SceneNames::MainMenu); });
        co_await Until([] { return IsIn(SceneNames::Lobby); });
        co_await RealSeconds(20);
        co_await PressFor("Lobby/Leave", [] { return IsIn(SceneNames::MainMenu); });
    }

    static Routine<> PlayAlone() {
        co_await PressFor("Others/Solo", [] { return IsIn(SceneNames::Solo); });
        co_await PressFor("Right/Daily", [] { return IsIn(SceneNames::Game); });
        co_await Until([] { return IsIn(SceneNames::Results); });
        co_await PressFor("Results/Leave", [] { return IsIn(SceneNames::MainMenu); });
    }

    // Whoever has slept for long finds themselves outside, and comes back.
    Routine<> Sleep() {
        // As long as the guests take: 600 seconds asleep, then 20 and 40 awake. So all write their
        // notes at about the same time.
        if (number == 0) co_return co_await RealSeconds(600 + 60);
        sleepSeconds = 600;
        // Gives control back to the loop in Play, which sleeps before it runs the next frame.
        // Without it the 20 seconds below would begin before the sleep.
        co_await NextFrame();  // in which it sleeps
        co_await RealSeconds(20);
        if (IsIn(SceneNames::MainMenu)) co_await EnterRoom();
        co_await RealSeconds(40);
    }

    Routine<> PlayGame(int game) {
        if (number == 0) {
            // After a game the others may come back to the lobby later than the host, so it waits
            // for the full table before it changes anything.
            co_await Until([this] { return Room().Players().size() == PlayersOf(way); });
            co_await RealSeconds(5);  // the others take their notes
            co_await ChooseRules(game);
            co_await ChoosePacks(game);
        }
        // The host's starts the game, once all have the packs; the others' fetches those.
        while (!IsIn(SceneNames::Game)) {
            // One press may come too early or only start the fetching, so the loop tries again
            // each second until the scene has changed. Notices are closed first in each round.
            co_await CloseNotices();
            if (CanPress("Next/Button")) co_await Press("Next/Button");
            co_await RealSeconds(1);
        }
        co_await Until([] { return IsIn(SceneNames::Results); });
    }

    Routine<> ChooseRules(int game) {
        while (way != "versus" && TableSettings::RoundCount() != 3) co_await Press("Rules/Rules/*", 0);
        // Entry 0 is the number of rounds, pressed above until it says 3, so the choice is among
        // entries 1 to 3: game 1 takes entry 2, game 2 entry 3, game 3 entry 1, then again.
        co_await Press("Rules/Rules/*", std::size_t(game % 3 + 1));
    }

    // Every other time with one that nobody has yet.
    Routine<> ChoosePacks(int game) {
        // Serves twice: being able to press it shows that the window is open, and at the end it
        // closes it. Static, so that the lambda can use it without a capture.
        static constexpr const char* close = "Themes/Canvas/Window/Close";
        co_await PressFor("Packs/Show", [] { return CanPress(close); });
        // Games 1, 3, 5 and so on fetch a pack first; of these, games 3, 7, 11 take it from the
        // other list.
        if (game % 2 == 1) {
            co_await PressFor("Tools/Browse", [] { return CanPress("Content/Recent"); });
            co_await RealSeconds(3);
            if (game % 4 == 3) co_await Press("Content/Voicy");
            co_await RealSeconds(3);
            co_await Press("Paper/Add");
            co_await RealSeconds(10);
            // Named from its root, as the window of the packs has a path that ends in
            // Canvas/Window/Close, too.
            co_await Press("[WorkshopBrowserPanel]/Canvas/Window/Close");
        }
        while (!GameSession::Instance()->SelectedThemeIds().empty()) co_await Press("Tray/Place/Cover");
        // Listed only after the browsing. The tray was emptied above, so nothing of the last
        // game's choice is left among the three packs picked below.
        const LobbyThemeChoice::Packs packs = world->Find<LobbyThemeChoice>()->List();
        // The covers of the built-in packs come first: with 6 of them they are 0 to 5, and 6 is
        // the first one behind them.
        co_await Press("Pack/Cover", packs.builtIn.size());  // the newest that was fetched
        // Two neighbours among the built-in packs, moving on by one each game. With 6 of them,
        // game 1 takes 1 and 2, and game 5 takes 5 and 0.
        for (const int more : {0, 1}) co_await Press("Pack/Cover", std::size_t(game + more) % packs.builtIn.size());
        co_await Press(close);
    }

    // The set sorts the entries, so processes that hold the players in different orders still give
    // the same text, which Report compares as a whole.
    static std::string Scores() {
        std::set<std::string> scores;
        for (const TovrikPlayerRef& player : GameSession::Instance()->State().Players())
            scores.insert(Format("{0}: {1}", player->id, player->score));
        return Join({scores.begin(), scores.end()}, ", ");
    }

    // Writes what Read takes apart: the scores in the first line, then a name, a tab and a value
    // in each line. The host's file is also the sign by which Watch knows that a game is over.
    void Note(int game, const std::string& scores) {
        notedAt = world->realTime;
        std::string text = scores;
        for (const auto& [name, value] : notes.Take()) text += "\n" + name + "\t" + Format("{0:0.###}", value);
        Files::Replace(home / ToText(number) / ("game " + ToText(game)), text);
    }

    const int number, times;
    const std::string way;
    const Path home;
    Notes& notes;
    double notedAt = 0;
};

// One player's process. Every player has a data folder of its own below home, and it is set before
// it is claimed and before the game starts. If the claim fails, the process ends with 3, which
// Watch prints.
int Play(int number, int times, double haste, const std::string& way, const Path& home) {
    const Path folder = home / ToText(number);
    Files::SetDataFolder(folder / "data");
    if (!ClaimDataFolder()) return 3;
    World theWorld;
    Interface theInterface;
    const auto microphone = std::make_shared<FakeMicrophone>(std::vector<std::string>{"Headset"});
    Talker talker(microphone, number);
    SetMicrophone(microphone);
    // Null without the argument, so each use below asks first.
    const auto display =
        Application::HasArgument("--window") ? Display::Create({.width = 320, .height = 180}) : nullptr;
    Launch::Run();
    PlayInOneRegion();
    // The same file to which Watch has directed this process's output.
    Notes notes(folder / "log");
    Node* const guest = world->scene->AddChild("Guest");
    // The script runs through many scenes; without this its node would go with the first one.
    guest->SurviveSceneChange();
    guest->Add<Guest>(number, times, way, home, notes);

    const auto start = SteadyClock::now();
    bool isOver = false;
    for (long frame = 0; !isOver; ++frame) {
        if (display) display->ReadInput();
        Player::PressKeys();
        // Taken and cleared in one step, so that the next frame doesn't sleep again.
        const double slept = std::exchange(Guest::sleepSeconds, 0);
        if (slept > 0) {
            Application::SetPaused(true);
            std::this_thread::sleep_for(std::chrono::duration<double>(slept / haste));
            // Moves the schedule on by what was slept: 600 seconds are 18,000 frames, at haste 4
            // both are 150 real seconds. Otherwise the next deadlines would lie in the past, and
            // the loop would run without a pause until it had caught up.
            frame += std::lround(slept / FrameSeconds);
            Application::SetPaused(false);
        }
        // Only RunFrame lies between the two readings; input, sleep and the talker are not
        // counted.
        const double begun = ThreadSeconds();
        RunFrame(FrameSeconds + slept, [&display] {
            if (display) display->Draw();
        });
        notes.Frame(ThreadSeconds() - begun, FrameSeconds);
        talker.Frame(FrameSeconds);
        isOver = Application::DecideQuit();
        // Counted from the start rather than from the last frame, so one slow frame is made up for
        // by shorter waits and errors don't add up.
        std::this_thread::sleep_until(start + std::chrono::duration<double>(double(frame) * FrameSeconds / haste));
    }
    SetMicrophone(nullptr);
    return 0;
}

// ---- The report ----

struct Page {  // one player's notes after one game
    std::string scores;
    Notes::Values values;
};
// Gives nothing if the file isn't there. A line without a tab holds the scores, one with a tab a
// name and its value; atof skips the tab it begins at.
std::optional<Page> Read(const Path& file) {
    const auto text = Files::ReadText(file);
    if (!text) return {};
    Page page;
    for (const std::string& line : Split(*text, '\n'))
        if (const auto tab = line.find('\t'); tab == line.npos)
            page.scores = line;
        else
            page.values.emplace_back(line.substr(0, tab), std::atof(line.c_str() + tab));
    return page;
}

// Each value of the host, and below it the mean of the others, from before the first game to the last one.
bool Report(const Path& home, int games, std::size_t players) {
    std::vector<std::vector<Page>> evening;  // by game
    bool isFine = true;
    // Up to and including games, as note 0 comes before the first.
    for (int game = 0; game <= games; ++game) {
        std::vector<Page> table;
        for (std::size_t player = 0; player < players; ++player)
            if (auto page = Read(home / ToText(player) / ("game " + ToText(game)))) table.push_back(*std::move(page));
        const bool agree = table.size() == players &&
                           std::ranges::all_of(table, [&](const Page& page) { return page.scores == table[0].scores; });
        if (!agree) {
            std::printf("TROUBLE after game %d: %zu players\n", game, table.size());
            for (const Page& page : table) std::printf("  %s\n", page.scores.c_str());
            isFine = false;
        }
        // A missing page moves the later players up in the table, so index 0 might no longer be
        // the host. Such a table is not kept, and the report ends with the games before it. Scores
        // that merely differ are reported, but their values still count.
        if (table.size() < players) break;
        evening.push_back(std::move(table));
    }
    // Rows are matched by their position in the first table, so each process has to note the same
    // values in the same order in every game. What only the host notes must come last, or the
    // others' rows would be compared with the wrong names.
    for (std::size_t row = 0; !evening.empty() && row < evening[0][0].values.size(); ++row) {
        std::printf("%-24s", evening[0][0].values[row].first.c_str());
        for (const auto& table : evening) std::printf(" %8.4g", table[0].values[row].second);
        std::printf("\n");
        if (row >= evening[0][1].values.size()) continue;  // only the host sees the game
        std::printf("%-24s", "    others");
        for (const auto& table : evening) {
            double sum = 0;
            for (std::size_t player = 1; player < players; ++player) sum += table[player].values[row].second;
            // The host is left out: a mean of four, or of three in "versus".
            std::printf(" %8.4g", sum / double(players - 1));
        }
        std::printf("\n");
    }
    return isFine;
}

// Newer versions of all packs in the folder.
void PublishAnew(BackendServer& backend, const Path& installed) {
    std::error_code none;
    // With the error code, a folder that doesn't exist yet gives an empty loop instead of an
    // exception. Entries whose names are no item ids are passed over.
    for (const auto& pack : std::filesystem::directory_iterator(installed, none))
        if (const std::string id = pack.path().filename(); HttpWorkshopService::IsItemId(id))
            backend.Steer(R"({"packs": [{"id": ")" + id + R"("}]})");
}

// The process that was started by hand. It runs the backend itself, starts the relay and then the
// players, follows the host's notes and prints the report. It returns 2 if the backend doesn't
// start, otherwise 0 or 1 by the report.
int Watch(int games, double haste, const std::string& way) {
    // With the process id in its name, so that two evenings at the same time don't read each
    // other's notes.
    const Path home = std::filesystem::temp_directory_path() / ("evening-" + std::to_string(getpid()));
    std::filesystem::create_directories(home);
    const std::size_t players = PlayersOf(way);
    BackendServer backend;
    if (!backend.Start()) return 2;
    const std::string named = Application::ArgumentAfter("--programs");
    const std::vector<std::string> programs = Split(named.empty() ? Own : named, ',');
    std::vector<pid_t> processes;
    // Starts a program with its output appended to a log. The child has its own copy of the
    // arguments, and the pointers in "given" point into it until execv replaces the process. execv
    // returns only if it fails; then the child must end at once, or it would go on as a second
    // Watch.
    const auto start = [&](const Path& log, const std::string& program, std::vector<std::string> arguments) {
        const pid_t process = fork();
        if (process == 0) {
            std::freopen(log.c_str(), "a", stdout);
            std::freopen(log.c_str(), "a", stderr);
            std::vector<char*> given;
            arguments.insert(arguments.begin(), "evening");
            for (std::string& argument : arguments) given.push_back(argument.data());
            given.push_back(nullptr);
            execv(program.c_str(), given.data());
            std::_Exit(1);
        }
        processes.push_back(process);
    };
    start(home / "relay", Own,
          {"--home", home, "--accounts", backend.Url() + "/API/TovrikRazov/API/DorivProfile.php?action=GetProfile"});
    // The port is among the players' arguments, so none of them can start before the relay has
    // written it down.
    std::optional<std::string> port;
    while (!(port = Files::ReadText(home / "port"))) std::this_thread::sleep_for(std::chrono::milliseconds(20));
    for (std::size_t player = 0; player < players; ++player) {
        // Must exist before the start, as the child opens its log in there.
        std::filesystem::create_directories(home / ToText(player));
        // With two programs, players 0, 2 and 4 run the first, 1 and 3 the second. The relay runs
        // this one in any case.
        start(home / ToText(player) / "log", programs[player % programs.size()],
              {"--player", ToText(player), "--home", home, "--games", ToText(games), "--haste", Format("{0}", haste),
               "--way", way, player == 0 && Application::HasArgument("--window") ? "--window" : "--unseen", "--relay",
               "127.0.0.1:" + *port, "--trust", home / "relay.pem", "--backend", backend.Url()});
    }
    std::printf("Logs are in %s\n", home.c_str());
    std::fflush(stdout);

    // The last note that was told; -1, so that the first one looked for is number 0.
    int told = -1;
    for (std::size_t left = players; left > 0;) {
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        int status = 0;
        // WNOHANG doesn't wait: it collects whatever has ended by now and gives 0 if the rest
        // still run, so the notes below are looked at twice a second.
        for (pid_t process; (process = waitpid(-1, &status, WNOHANG)) > 0; --left)
            if (!WIFEXITED(status) || WEXITSTATUS(status) != 0)
                std::printf("A process has ended with %d, signal %d\n", WEXITSTATUS(status),
                            WIFSIGNALED(status) ? WTERMSIG(status) : 0);
        // A loop, as more than one note may have come since the last look.
        while (Files::ReadText(home / "0" / ("game " + ToText(told + 1)))) {
            ++told;
            PublishAnew(backend, home / "0" / "data" / "ServerThemes");
            std::printf("%s %d\n", way.c_str(), told);
            std::fflush(stdout);
        }
    }
    // The relay was started first, so it is processes[0]. It is told to stop once the players are
    // done, and then collected.
    kill(processes[0], SIGTERM);
    waitpid(processes[0], nullptr, 0);
    return Report(home, games, players) ? 0 : 1;
}

}  // namespace
}  // namespace tovrik

int main(int count, char** arguments) {
    using namespace tovrik;
    // Comes first, because every look at an argument below, and in Play and Watch, reads what is
    // stored here.
    Application::SetCommandLine(std::vector<std::string>(arguments, arguments + count));
    // Writing to a connection that the other side has closed then gives an error instead of ending
    // the process.
    std::signal(SIGPIPE, SIG_IGN);
    const auto after = [](const char* name) { return Application::ArgumentAfter(name); };
    // One program in three roles: a player with "--player", the relay with "--accounts", and
    // otherwise the one that starts both.
    if (const std::string player = after("--player"); !player.empty())
        return Play(std::atoi(player.c_str()), std::atoi(after("--games").c_str()), std::atof(after("--haste").c_str()),
                    after("--way"), after("--home"));
    if (const std::string accounts = after("--accounts"); !accounts.empty())
        return ServeRooms(after("--home"), accounts);
    // These three go by position, so options such as "--window" must stand behind all of them: in
    // first place it would be read as 0 games. "games" is no special way; Spend plays whenever it
    // knows no other.
    return Watch(count > 1 ? std::atoi(arguments[1]) : 10, count > 2 ? std::atof(arguments[2]) : 4,
                 count > 3 ? arguments[3] : "games");
}
