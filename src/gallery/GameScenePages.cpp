// The screen of a round in three of its moments: listening, imitating, and hearing what became of it.
#include <cmath>

#include "audio/WaveformTexture.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Effects.h"
#include "engine/interface/RectTweens.h"
#include "engine/interface/Shapes.h"
#include "engine/scene/Transform.h"
#include "gallery/LookPages.h"
#include "localization/RtlTextHook.h"
#include "stage/ShowStage.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace {

struct Player {
    const char *name, *character;
    Colour colour;
    int score;
};
constexpr Player Players[] = {{"Zoé", "Ziggy", Look::Candy, 164},
                              {"foxtrot", "Fenna", Look::Lime, 201},
                              {"Captain Moo", "Bruno", Look::Sun, 187},
                              {"Tilly", "Tilda", Look::Sky, 142},
                              {"Hop", "Momo", Look::Cherry, 96}};

// Over a character: its player's name, and an arrow for one's own.
void AddName(Node* scene, Vec3 at, const Player& player, bool isLocal) {
    Canvas* canvas = AddCanvas(scene, "Name", {.metresPerPixel = 0.0042f, .facesCamera = true});
    canvas->rect->SetSize({320, 110});
    canvas->node->Transform().SetPosition(at);
    Kit::AddTitle(canvas, player.name, 40, At(Align::Bottom, {320, 56}), isLocal ? Look::Flash : Look::Paper);
    if (isLocal)
        Add<Image>(canvas, "Arrow", {.picture = Kit::Icon("Play"), .tint = Look::Flash},
                   {.at = {.anchorMin = Align::Top,
                           .anchorMax = Align::Top,
                           .position = {0, -24},
                           .sizeDelta = {44, 44},
                           .rotation = -90}})
            ->Also<Outline>({.colour = Look::Ink, .width = 5});
}

// The cards of all players, as one holds them in the hand.
void AddHand(Canvas* canvas, int speaking) {
    Rect* hand = AddRect(canvas, "Cards", {.at = At(Align::Bottom, {600, 140}, {0, 58})});
    for (int i = 0; i < 5; ++i) {
        const float side = float(i) - 2;
        const Player& player = Players[i];
        Rect* card = AddRect(hand, player.name,
                             {.at = {.position = {side * 110, -12 * side * side + (i == speaking ? 22.0f : 0.0f)},
                                     .sizeDelta = {102, 138},
                                     .rotation = -side * 4}});
        card->Also<Plate>({.colour = i == speaking ? Look::Flash : Look::Paper, .radius = 22, .shines = false});
        Kit::AddPortrait(card, player.character, player.colour, {.at = At(Align::Top, {84, 82}, {0, -9})});
        Add<Label>(card, "Score",
                   {.text = std::to_string(player.score),
                    .size = 36,
                    .colour = Look::Ink,
                    .bold = true,
                    .align = Align::Centre,
                    .wrap = false},
                   {.at = At(Align::Bottom, {100, 46}, {0, 2})});
    }
}

float Syllables(float t) {  // how loud a made-up voice is
    if (t <= 0 || t >= 1) return 0;
    auto bump = [t](float middle, float width) { return std::exp(-std::pow((t - middle) / width, 2.0f)); };
    return std::min(
        (0.9f + 0.1f * std::sin(90 * t)) * (bump(0.18f, 0.1f) + 0.85f * bump(0.5f, 0.07f) + 0.55f * bump(0.78f, 0.05f)),
        1.0f);
}

// The sound to imitate, the player's own voice upon it as far as `heard`, and the microphone beside it.
void AddWave(Canvas* canvas, float heard, float level, bool hasMicrophone) {
    constexpr int width = 1024, height = 128, start = 233, end = 791;
    const Colour referenceBands[] = {Rgb(0xFFFFFF), Rgb(0x8FE6FF), Rgb(0x4C8BFF), Rgb(0x2B3FB8)},
                 liveBands[] = {Rgb(0xFFFFFF), Rgb(0xFFA8E8), Rgb(0xE03FA8), Rgb(0x8E146B)};
    WaveformTexture reference(width, height, Rgb(0x242033)), live(width, height, Rgb(0xFFFFFF, 0));
    reference.FillColumns(start, end, Rgb(0x07060D));
    reference.DrawCenterLine(Rgb(0x9AD8FF, 1.0f / 3));
    for (int x = start; x < end; ++x) {
        const float t = float(x - start) / (end - start);
        reference.DrawColumn(x, Syllables(t), referenceBands);
        if (hasMicrophone && float(x) / width < heard)
            live.DrawColumn(x, Syllables(t * 0.96f + 0.02f) * 0.7f, liveBands);
    }
    reference.Apply();
    live.Apply();

    Rect* bar = AddRect(canvas, "Wave", {.at = At(Align::Top, {836, 140}, {50, -44})});
    bar->Also<Plate>({.colour = Look::Paper, .radius = 34, .lip = 8, .shines = false});
    Rect* window = AddRect(bar, "Window", {.at = Fill({10, 10, 10, 18}), .clips = true, .clipRadius = 24});
    Add<Image>(window, "Reference", {.picture = reference.Texture()}, {.at = Fill()});
    Add<Image>(window, "Live", {.picture = live.Texture()}, {.at = Fill()});
    Rect* playhead =
        AddRect(window, "Playhead", {.at = {.anchorMin = {heard, 0}, .anchorMax = {heard, 1}, .sizeDelta = {8, 0}}});
    playhead->Also<Image>({.picture = Shapes::RoundedBox(4), .tint = Look::Flash});
    if (!hasMicrophone) return;

    // The ring round the microphone fills with its level.
    Rect* microphone = AddRect(
        bar, "Microphone",
        {.at = {.anchorMin = Align::Left, .anchorMax = Align::Left, .position = {-64, 0}, .sizeDelta = {152, 152}}});
    microphone->Also<Plate>({.colour = Look::Groove, .radius = 76, .shines = false});
    Add<Image>(
        microphone, "Level",
        {.picture = Shapes::RoundedBox(76), .tint = Rgb(0xFF7AC8), .fill = level, .from = FillFrom::TopClockwise},
        {.at = Fill()});
    Rect* middle = AddRect(microphone, "Middle", {.at = Fill(20)});
    middle->Also<Plate>({.colour = Look::Candy, .radius = 56, .shadow = 0});
    Add<Image>(middle, "Icon", {.picture = Kit::Icon("Microphone")}, {.at = {.sizeDelta = {72, 72}}})
        ->Also<Outline>({.colour = Look::Ink, .width = 4});
}

Canvas* AddRoundScreen(Node* scene) {
    RtlTextHook::Install();
    Canvas* canvas = AddCanvas(scene, "Round", {.order = 1});
    Kit::AddChip(
        canvas, "Counter", {.text = "Round 3 / 8", .size = 40},
        {.at = {
             .anchorMin = Align::TopLeft, .anchorMax = Align::TopLeft, .pivot = Align::Left, .position = {40, -90}}});
    Kit::AddButton(canvas, "Leave", {.colour = Look::Cherry, .icon = "Cross"},
                   At(Align::TopRight, {96, 96}, {-40, -40}));
    return canvas;
}

std::vector<CastMember> Line(std::initializer_list<Mood> moods, const char* clip, int who) {
    std::vector<CastMember> cast;
    for (int i = 0; Mood mood : moods) {
        const float side = float(i) - 2;
        cast.push_back(
            {Players[i].character, {side * 1.28f, 0, std::abs(side) * 0.3f - 0.3f}, mood, i == who ? clip : nullptr});
        ++i;
    }
    return cast;
}

void AddNames(Node* scene, const std::vector<CastMember>& cast, int local) {
    constexpr float heights[] = {1.92f, 1.72f, 1.62f, 1.62f, 2.0f};
    for (int i = 0; i < 5; ++i)
        AddName(scene, cast[std::size_t(i)].place + Vec3{0, heights[i], 0}, Players[i], i == local);
}

}  // namespace

void BuildListenPage(Node* scene) {
    BuildShow(scene,
              {.near = Look::Daylight.near,
               .far = Look::Daylight.far,
               .loudness = 1,
               .eye = {0, 1.75f, -9.6f},
               .eyeTo = {0, 1.15f, 0},
               .cast = Line({Mood::Neutral, Mood::Happy, Mood::Shocked, Mood::Happy, Mood::Neutral}, nullptr, -1)});
    Canvas* canvas = AddRoundScreen(scene);
    AddWave(canvas, 0.52f, 0, false);
    Rect* card = AddRect(canvas, "Subject",
                         {.at = {.anchorMin = Align::Top,
                                 .anchorMax = Align::Top,
                                 .position = {-400, -178},
                                 .sizeDelta = {300, 316},
                                 .rotation = 5}});
    card->Also<Plate>({.radius = 40, .outline = 6, .shadow = 14, .shines = false});
    Rect* window = AddRect(card, "Window", {.at = Fill(16), .clips = true, .clipRadius = 26});
    Add<Image>(window, "Picture", {.picture = Pictures::Load("UI/SampleSound"), .aspect = Aspect::Cover},
               {.at = Fill()});
    Kit::AddTitle(canvas, "Angry kettle", 84,
                  {.anchorMin = Align::Top, .anchorMax = Align::Top, .position = {66, -250}, .sizeDelta = {600, 110}});
    Kit::AddBubble(canvas, "Listen!", 52,
                   {.anchorMin = Align::Top,
                    .anchorMax = Align::Top,
                    .position = {560, -264},
                    .sizeDelta = {280, 108},
                    .rotation = -3},
                   0.7f);
    Kit::Appear(card);
    AddHand(canvas, -1);
}

static Canvas* BuildTake(Node* scene, Mood own, float heard, float level) {
    const auto cast = Line({Mood::Happy, Mood::VeryHappy, own, Mood::Proud, Mood::Neutral},
                           own == Mood::Singing ? "Yell" : nullptr, 2);
    BuildShow(scene, {.near = Look::Daylight.near,
                      .far = Look::Daylight.far,
                      .loudness = level,
                      .eye = {0, 1.75f, -9.6f},
                      .eyeTo = {0, 1.15f, 0},
                      .cast = cast});
    AddNames(scene, cast, 2);
    Canvas* canvas = AddRoundScreen(scene);
    AddWave(canvas, heard, level, true);
    AddHand(canvas, -1);
    return canvas;
}

void BuildCountdownPage(Node* scene) {
    Canvas* canvas = BuildTake(scene, Mood::Happy, 0.004f, 0.1f);
    Kit::AddBubble(canvas, "Your turn!", 52, {.position = {326, 216}, .sizeDelta = {360, 108}, .rotation = 2}, 0.16f);
    Kit::Appear(
        Kit::AddTitle(canvas, "2", Look::Shout, {.position = {0, 246}, .sizeDelta = {400, 330}}, Look::Flash)->rect);
}

void BuildTakePage(Node* scene) {
    Canvas* canvas = BuildTake(scene, Mood::Singing, 0.56f, 0.72f);
    Kit::Appear(
        Kit::AddTitle(canvas, "Go!", 150, {.position = {0, 250}, .sizeDelta = {400, 200}, .rotation = 5}, Look::Flash)
            ->rect);
}

void BuildPlaybackPage(Node* scene) {
    const auto cast = Line({Mood::VeryHappy, Mood::Shocked, Mood::Singing, Mood::VeryHappy, Mood::Scared}, "Yell", 2);
    BuildShow(scene, {.near = Look::Night.near,
                      .far = Look::Night.far,
                      .loudness = 1,
                      .light = 0.1f,
                      .spotlit = cast[2].place,
                      .eye = {0, 1.75f, -9.4f},
                      .eyeTo = {0, 1.12f, 0},
                      .notesFrom = Vec3{0.55f, 0.95f, -0.8f},
                      .cast = cast});
    Canvas* canvas = AddRoundScreen(scene);
    Rect* name = AddRect(canvas, "Performer", {.at = At(Align::Top, {520, 100}, {0, -44})});
    name->Also<Plate>({.colour = Look::Sun, .radius = 40, .lip = 8});
    Kit::AddTitle(name, "Captain Moo", 54, Fill({30, 30, 4, 10}));
    Rect* stamp = AddRect(canvas, "Stamp", {.at = {.position = {-500, 250}, .sizeDelta = {500, 118}, .rotation = 7}});
    stamp->Also<Plate>({.colour = Look::Cherry, .radius = 30, .outline = 6});
    Add<Image>(stamp, "Icon", {.picture = Kit::Icon("Bolt"), .tint = Look::Flash},
               {.at = At(Align::Left, {84, 84}, {26, 0})})
        ->Also<Outline>({.colour = Look::Ink, .width = 5});
    Kit::AddTitle(stamp, "Sabotaged!", 66, Fill({110, 24, 4, 4}));
    Kit::Appear(stamp);
    Kit::AddTitle(canvas, "87<size=50%> / 100</size>", 170,
                  {.position = {520, 262}, .sizeDelta = {560, 200}, .rotation = -4}, Rgb(0x82BE35));
    Kit::AddChip(canvas, "Bonus", {.text = "+6 bonus", .picture = Kit::Icon("Star"), .colour = Look::Grape, .size = 40},
                 {.at = {.position = {520, 142}, .rotation = -4}});
    AddHand(canvas, 2);
}

}  // namespace tovrik
