#include "engine/interface/Canvas.h"
#include "engine/interface/Effects.h"
#include "engine/interface/Shapes.h"
#include "gallery/MenuScenePage.h"
#include "gallery/Pages.h"
#include "localization/RtlTextHook.h"
#include "stage/ShowStage.h"
#include "ui/toolkit/Kit.h"
#include "ui/toolkit/Press.h"

namespace tovrik {

namespace {

Label* Write(Parent parent, const std::string& text, float size, Colour colour, const Place& at,
             Vec2 align = Align::Left) {
    return Add<Label>(parent, "Text",
                      {.text = text, .size = size, .colour = colour, .bold = true, .align = align, .wrap = false},
                      {.at = at});
}

constexpr Place From(float left, float top, Vec2 size) {
    return {.anchorMin = Align::TopLeft,
            .anchorMax = Align::TopLeft,
            .pivot = Align::TopLeft,
            .position = {left, -top},
            .sizeDelta = size};
}

void Section(Parent parent, const char* name, float left, float top) {
    Write(parent, name, 30, Rgb(0x8A5CD1), From(left, top, {500, 40}));
}

void Press(Button* button) { button->node->Find<tovrik::Press>()->Handle({PointerKind::Down, {}, {}}); }

void AddColours(Rect* board) {
    Section(board, "Toys", 0, 0);
    const std::pair<const char*, Colour> toys[] = {
        {"Cherry", Look::Cherry}, {"Sun", Look::Sun},     {"Lime", Look::Lime}, {"Sky", Look::Sky},
        {"Candy", Look::Candy},   {"Grape", Look::Grape}, {"Ink", Look::Ink},   {"Paper", Look::Paper}};
    for (int i = 0; const auto& [name, colour] : toys) {
        const float x = float(i % 4) * 138, y = i < 4 ? 52 : 180;
        Rect* toy = AddRect(board, name, {.at = From(x + 6, y, {118, 84})});
        toy->Also<Plate>({.colour = colour, .radius = 26, .lip = 9});
        Write(board, name, 22, Look::Ink, From(x, y + 90, {130, 30}), Align::Centre);
        ++i;
    }
    Section(board, "Walls", 0, 320);
    const std::pair<const char*, Look::Wall> walls[] = {{"Sunset", Look::Sunset},
                                                        {"Lagoon", Look::Lagoon},
                                                        {"Daylight", Look::Daylight},
                                                        {"Night", Look::Night},
                                                        {"Party", Look::Party}};
    for (int i = 0; const auto& [name, wall] : walls) {
        const float x = float(i++) * 110;
        Rect* frame = AddRect(board, name, {.at = From(x + 5, 372, {98, 98})});
        frame->Also<Plate>({.colour = wall.far, .radius = 26, .shines = false});
        Rect* window = AddRect(frame, "Window", {.at = Fill(), .clips = true, .clipRadius = 26});
        Add<Image>(window, "Wall",
                   {.tint = wall.near,
                    .shader = "Shaders/StageWall",
                    .values = {{"Middle", {0.5f, 0.3f, 0, 0}},
                               {"Far", {wall.far.r, wall.far.g, wall.far.b, 1}},
                               {"Loud", {0.3f, 0, 0, 0}}}},
                   {.at = Fill()});
        Write(board, name, 20, Look::Ink, From(x, 476, {108, 28}), Align::Centre);
    }
}

void AddLetters(Rect* board) {
    Section(board, "Letters", 0, 524);
    const struct {
        const char* text;
        float size;
        bool isTitle;
    } lines[] = {{"87 points!", Look::Score, true},
                 {"Your turn", Look::Title, true},
                 {"Angry kettle", Look::Heading, true},
                 {"Create a room", Look::Caption, true},
                 {"Everyone is recording…", Look::Text, false},
                 {"Lvl.12 · last seen today", Look::Small, false}};
    float top = 560;
    for (const auto& line : lines) {
        const float height = line.size * 1.14f;
        if (line.isTitle)
            Kit::AddTitle(board, line.text, line.size, From(0, top, {620, height}))->Edit()->align = Align::Left;
        else
            Write(board, line.text, line.size, Look::Ink, From(0, top, {620, height}));
        Write(board, std::to_string(int(line.size)), 20, Rgb(0x8A5CD1), From(-62, top, {44, height}), Align::Right);
        top += height;
    }
}

void AddButtons(Rect* board) {
    Section(board, "Buttons", 0, 0);
    Kit::AddButton(board, "Play", {.text = "Play", .colour = Look::Lime, .icon = "Play", .letters = 84},
                   From(0, 56, {400, 158}));
    Kit::AddButton(board, "Create", {.text = "Create a room", .colour = Look::Candy, .icon = "Plus"},
                   From(0, 240, {400, 108}));
    Kit::AddButton(board, "Rest", {.text = "At rest", .colour = Look::Sky, .letters = 34}, From(430, 56, {230, 88}));
    Press(Kit::AddButton(board, "Pressed", {.text = "Pressed", .colour = Look::Sky, .letters = 34},
                         From(430, 164, {230, 88})));
    Kit::AddButton(board, "Not now", {.text = "Not now", .colour = Look::Sky, .letters = 34, .isUsable = false},
                   From(430, 272, {230, 88}));
    const std::pair<const char*, Colour> icons[] = {{"Settings", Look::Grape},
                                                    {"People", Look::Sky},
                                                    {"Target", Look::Cherry},
                                                    {"Star", Look::Sun},
                                                    {"Microphone", Look::Candy}};
    for (int i = 0; const auto& [icon, colour] : icons) {
        Button* round = Kit::AddButton(board, icon, {.colour = colour, .icon = icon, .below = i > 2 ? icon : ""},
                                       From(float(i) * 136, 392, {108, 108}));
        if (i == 1) Kit::AddBadge(round, 3);
        if (i == 2) Kit::AddBadge(round, 128);
        ++i;
    }
}

void AddTellers(Rect* board) {
    Section(board, "What tells", 0, 540);
    auto chip = [&](float left, float top, const Kit::ChipLook& look) {
        Kit::AddChip(board, look.text, look, {.at = From(left, top, {100, 60})});
    };
    chip(6, 596, {.text = "12,480", .picture = Pictures::Load("UI/Coin"), .size = 36});
    chip(234, 596, {.text = "Round 3 / 8", .size = 36});
    chip(506, 596, {.text = "+6", .picture = Kit::Icon("Star"), .colour = Look::Grape, .size = 36});
    Kit::AddBubble(board, "Listen!", 48, From(6, 690, {250, 104}));
    Rect* toast = AddRect(board, "Toast", {.at = From(286, 694, {380, 96})});
    toast->Also<Plate>({.colour = Look::Lime, .radius = 34});
    Add<Image>(toast, "Icon", {.picture = Kit::Icon("Check")}, {.at = At(Align::Left, {56, 56}, {24, 0})})
        ->Also<Outline>({.colour = Look::Ink, .width = 4});
    Kit::AddTitle(toast, "Pack saved!", 38, Fill({84, 20, 4, 4}));
    Section(board, "What is set", 0, 848);
    Kit::AddSwitch(board, "On", true, {.at = From(6, 904, {112, 60})});
    Kit::AddSwitch(board, "Off", false, {.at = From(142, 904, {112, 60})});
    Kit::AddSlider(board, "Volume", 0.6f, Look::Candy, {.at = From(290, 904, {370, 60})});
}

// Everything that lies on the bright stage.
void BuildStylePage(Node* scene) {
    RtlTextHook::Install();
    Canvas* canvas = AddCanvas(scene, "Canvas");
    Add<Image>(canvas, "Back", {.tint = Rgb(0xFFEBCB)}, {.at = Fill()});
    Rect* board = AddRect(canvas, "Board", {.at = {.sizeDelta = {1840, 1000}}});
    Rect* left = AddRect(board, "Left", {.at = From(20, 0, {560, 1000})});
    AddColours(left);
    AddLetters(left);
    Rect* middle = AddRect(board, "Middle", {.at = From(670, 0, {660, 1000})});
    AddButtons(middle);
    AddTellers(middle);
    Rect* right = AddRect(board, "Right", {.at = From(1400, 0, {420, 1000})});
    Section(right, "Players", 0, 0);
    const struct {
        const char *character, *name;
        Colour colour;
        float part;
    } players[] = {{"Stella", "Zoé", Look::Candy, 0.9f},      {"Rexi", "dino_dan", Look::Lime, 0.7f},
                   {"Merlo", "Señor Mago", Look::Sky, 0.55f}, {"Volto", "R2-Tuba", Look::Cherry, 0.4f},
                   {"Pingo", "ペンギン", Look::Grape, 0.3f},  {"Gourdon", "محمد", Look::Sun, 0.12f}};
    for (int i = 0; const auto& player : players) {
        const float top = 60 + float(i++) * 156;
        Rect* card = Kit::AddCard(right, player.name, From(0, top, {420, 132}));
        Kit::AddPortrait(card, player.character, player.colour, {.at = At(Align::Left, {104, 104}, {14, 4})});
        Write(card, player.name, 36, Look::Ink, From(138, 16, {260, 50}));
        Kit::AddProgress(card, player.colour, player.part, {.at = From(142, 74, {250, 26})});
    }
}

// What opens above the stage: a panel with a list, and a dialog.
void BuildPanelsPage(Node* scene) {
    RtlTextHook::Install();
    BuildMenuScenePage(scene);
    Canvas* canvas = AddCanvas(scene, "Panels", {.order = 10});
    Add<Image>(canvas, "Shade", {.tint = Look::Panel::Shade}, {.at = Fill()});

    constexpr float zoom = 1.15f;
    Rect* panel =
        Kit::AddPanel(canvas, "Friends", {}, {.position = {-466, 0}, .sizeDelta = {760, 830}, .scale = {zoom, zoom}});
    auto* column = Add<Column>(panel, "Column", {.padding = {28, 28, 24, 24}, .spacing = 14, .expand = Axes::Width},
                               {.at = Fill()});
    Kit::AddPanelTitle(column, "People", Look::Sky, "Friends");
    Kit::AddTabs(column, {"Online", "All", "Requests"}, 0, {}, {.minimum = {.height = 56}});
    Kit::AddField(column, "Search", "Search", {.minimum = {.height = 56}});
    const Kit::PersonLook people[] = {{"Zoé", "Playing · round 3 of 8", "Stella", "fr", Look::Candy},
                                      {"dino_dan", "In the menu", "Rexi", "br", Look::Lime},
                                      {"ペンギン", "In a lobby · 4 players", "Pingo", "jp", Look::Grape},
                                      {"محمد", "In the menu", "Gourdon", "eg", Look::Sun},
                                      {"Señor Mago", "Last seen: yesterday", "Merlo", "es", Look::Sky}};
    for (int i = 0; const auto& person : people) {
        Row* row = Kit::AddPerson(column, person);
        if (i == 0 || i == 2)
            Kit::AddPanelButton(row, {.text = "Join", .back = Look::Panel::Good, .fore = Look::Panel::Card},
                                {.minimum = {120, 50}});
        if (i == 1 || i == 3)
            Kit::AddPanelButton(row, {.text = "Invite", .back = Look::Panel::Accent}, {.minimum = {120, 50}});
        ++i;
    }
    AddRect(column, "Room", {.flexible = {.height = 1}});
    auto* foot = Add<Row>(column, "Foot", {.spacing = 12, .align = Align::Right});
    AddRect(foot, "Room", {.flexible = {.width = 1}});
    Kit::AddPanelButton(foot, {.text = "Invite a friend", .back = Look::Panel::Amber, .fore = Look::Panel::Card},
                        {.minimum = {220, 54}});
    Kit::AddPanelButton(foot, {.text = "Close"}, {.minimum = {160, 54}});

    Rect* dialog = Kit::AddPanel(canvas, "Dialog", {.colour = Rgb(0x1C1C21), .guest = "Momo"},
                                 {.position = {468, -40}, .sizeDelta = {760, 340}, .scale = {zoom, zoom}});
    auto* inside = Add<Column>(dialog, "Inside", {.padding = {48, 48, 40, 40}, .spacing = 20, .expand = Axes::Width},
                               {.at = Fill()});
    Add<Label>(
        inside, "Title",
        {.text = "Leave the game?", .size = 40, .colour = Look::Panel::Text, .bold = true, .align = Align::Centre},
        {.minimum = {.height = 56}});
    Add<Label>(inside, "Message",
               {.text = "Your friends will have to go on without you.",
                .size = 24,
                .colour = Rgb(0xB8B8C7),
                .align = Align::Centre},
               {.minimum = {.height = 100}});
    auto* buttons = Add<Row>(inside, "Buttons", {.spacing = 20, .expand = Axes::Both}, {.minimum = {.height = 64}});
    Kit::AddPanelButton(buttons, {.text = "Cancel", .letters = 26}, {.minimum = {.height = 64}});
    Kit::AddPanelButton(buttons, {.text = "Leave", .back = Rgb(0xD9453D), .letters = 26}, {.minimum = {.height = 64}});
    Kit::Appear(dialog);
}

}  // namespace

std::vector<GalleryPage> StylePages() {
    return {
        {"Style", BuildStylePage, 1},
        {"StylePanels", BuildPanelsPage, 1.2},
        {"MenuScene", BuildMenuScenePage, 1.2},
    };
}

}  // namespace tovrik
