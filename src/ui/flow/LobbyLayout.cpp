#include "ui/flow/LobbyLayout.h"

#include "engine/interface/Effects.h"
#include "localization/Localized.h"
#include "localization/LocalizedLabel.h"
#include "ui/flow/SearchTeamToggle.h"
#include "ui/flow/Seats.h"
#include "ui/toolkit/CoinText.h"
#include "ui/toolkit/Kit.h"
#include "ui/toolkit/Press.h"
#include "ui/toolkit/SideMargin.h"

namespace tovrik {

static InputField* AddDescription(Rect* card, const std::string& text, const Place& at) {
    auto* field = Add<InputField>(card, "Description", {.limit = 40, .margins = {20, 20, 6, 6}}, {.at = at});
    field->Also<Plate>({.colour = Look::Groove, .radius = 22, .outline = 4, .shadow = 0, .shines = false});
    for (Label* label : {field->label, field->placeholder}) {
        auto edit = label->Edit();
        edit->size = 30;
        edit->bold = true;
        edit->align = Align::Left;
        edit->markup = false;
    }
    field->label->SetColour(Rgb(0xFFD86B));
    field->placeholder->SetColour(Rgb(0xFFFFFF, 0.6f));
    field->placeholder->Edit()->smallest = 20;
    field->placeholder->SetText("lobby.descriptionPlaceholder");
    Kit::Localise(field->placeholder);
    field->SetTextQuietly(text);
    return field;
}

static void SetIcon(Button* button, const std::string& icon) {
    button->node->FindNode("Icon")->Find<Image>()->Edit()->picture = Kit::Icon(icon);
}

void RoomTicket::ShowCode(const std::string& text, bool isClear) const {
    code->SetText(text);
    SetIcon(reveal, isClear ? "EyeClosed" : "Eye");  // what a press does
}

void RoomTicket::ShowPrize(int amount) const {
    prize->SetText("+" + AmountText(amount));
    prizeCorner->node->SetActive(amount > 0);
}

RoomTicket AddRoomTicket(Parent canvas, const RoomTicketLook& look, const Place& at) {
    RoomTicket ticket{.card = Kit::AddCard(canvas, "Room", at)};
    Rect* card = ticket.card;
    auto* first = Add<Row>(card, "First", {.spacing = 24, .align = Align::Left},
                           {.at = At(Align::TopLeft, {460, 40}, {30, -16})});
    ticket.room = Kit::AddText(first, look.room, 30, {}, {.colour = Look::Grape});
    ticket.copied = Kit::AddText(first, "", 30, {}, {.colour = Rgb(0x3C9E1C)});
    ticket.code = Kit::AddText(
        card, look.code, look.isHost ? 76 : 104,
        look.isHost ? At(Align::TopLeft, {390, 84}, {30, -50}) : At(Align::BottomLeft, {480, 120}, {28, 50}),
        {.isFromOutside = true});
    ticket.code->Edit()->letterSpacing = 0.08f;
    ticket.copy =
        Kit::AddButton(card, "Copy", {.colour = Look::Sky, .icon = "Copy"}, At(Align::TopRight, {92, 92}, {-28, -30}));
    ticket.reveal = Kit::AddButton(card, "Reveal", {.colour = Look::Grape, .icon = "Eye"},
                                   At(Align::TopRight, {92, 92}, {-140, -30}));
    ticket.prizeCorner =
        AddRect(canvas, "Prize", {.at = At(Align::TopRight, {0, 0}, {-SideMargin() - Look::MainWidth, -88})});
    ticket.prize = Kit::AddChip(ticket.prizeCorner, "Amount", {.picture = Pictures::Load("UI/Coin"), .size = 38},
                                {.at = {.pivot = Align::Left}});
    ticket.ShowPrize(look.prize);
    constexpr Vec2 toggle{178, 76};
    ticket.visibility = VisibilityToggle::Create(
        card, look.isHost ? At(Align::BottomLeft, toggle, {26, 28}) : At(Align::BottomRight, toggle, {-28, 28}), 30);
    ticket.visibility->SetWithoutNotify(look.isPublic);
    ticket.visibility->SetInteractable(look.isHost);
    if (!look.isHost) return ticket;

    ticket.description = AddDescription(card, look.description, At(Align::BottomLeft, {374, 68}, {220, 32}));
    ticket.confirm = Kit::AddButton(card, "Confirm", {.colour = Rgb(0x3CC86E), .icon = "Check", .isUsable = false},
                                    At(Align::BottomRight, {76, 76}, {-28, 28}));
    return ticket;
}

constexpr float WidestValue = 140;

static void FitValue(Label* value) {
    value->rect->Edit()->minimum = {.width = std::min(value->PreferredSize().x, WidestValue)};
}

static Colour ValueColour(bool isOff) { return isOff ? Rgb(0x8B6F86) : Look::Grape; }

void RulesCard::ShowValue(std::size_t rule, const std::string& value, bool isOff) const {
    values[rule]->SetText(value);
    values[rule]->SetColour(ValueColour(isOff));
    FitValue(values[rule]);
}

// A key of paper: all of it is pressed.
static Label* AddRule(Parent column, const RuleLook& look) {
    constexpr float height = 82;
    const float lip = look.change ? 7 : 0;
    Rect* rect = AddRect(column, look.title, {.minimum = {.height = height}});
    rect->Also<Plate>({.colour = look.change ? Rgb(0xFFE3BF) : Rgb(0xFBEAD3),
                       .radius = 24,
                       .lip = lip,
                       .outline = 0,
                       .shadow = 0,
                       .shines = false});
    auto* face = Add<Row>(rect, "Face", {.spacing = 8, .align = Align::Left}, {.at = Fill({20, 20, 0, lip})});
    Label* title = Kit::AddText(face, look.title, 32, {});
    title->rect->Edit()->minimum = {.width = std::min(title->PreferredSize().x, 300.0f)};
    AddRect(face, "Room", {.flexible = {.width = 1}});
    Label* value = Kit::AddText(face, look.value, 34, {},
                                {.colour = ValueColour(look.isOff), .align = Align::Right, .wraps = true});
    FitValue(value);
    if (const Locale* locale = Localized::Current(); locale && locale->isRightToLeft) {  // one reads the title first
        value->node->SetIndex(0);
        title->node->SetIndex(2);
    }
    if (!look.change) return value;
    rect->Also<Button>({.pressed = {}, .disabled = {}})->SetClick(look.change);
    rect->Also<Press>({.hoverScale = 1.02f, .punch = 0.04f})->content = face->rect;
    return value;
}

static Rect* AddTitledCard(Parent canvas, const std::string& name, const std::string& title, const Place& at) {
    Rect* card = Kit::AddCard(canvas, name, at);
    Kit::AddText(card, title, 34,
                 {.anchorMin = {0, 1}, .anchorMax = {1, 1}, .position = {0, -36}, .sizeDelta = {-60, 44}},
                 {.colour = Look::Grape});
    return card;
}

RulesCard AddRules(Parent canvas, const std::string& title, const std::vector<RuleLook>& rules, Place at) {
    at.sizeDelta.y = 81 + 89 * float(rules.size());
    RulesCard made{.card = AddTitledCard(canvas, "Rules", title, at), .values = {}};
    auto* column =
        Add<Column>(made.card, "Rules", {.spacing = 7, .expand = Axes::Width}, {.at = Fill({18, 18, 64, 24})});
    for (const RuleLook& rule : rules) made.values.push_back(AddRule(column, rule));
    return made;
}

// The covers lie on each other like cards.
Rect* AddPacks(Parent canvas, const PacksLook& look, const Place& at) {
    Rect* card = AddTitledCard(canvas, "Packs", look.title, at);
    constexpr float side = 146;
    const float room = at.sizeDelta.x - (look.show ? 180.0f : 64.0f),
                step = std::min(side + 12, (room - side) / std::max(float(look.covers.size()) - 1, 1.0f));
    for (std::size_t i = 0; i < look.covers.size(); ++i) {
        Rect* cover = AddRect(card, "Cover", {.at = At(Align::BottomLeft, {side, side}, {float(i) * step + 32, 36})});
        cover->Edit()->at.rotation = i % 2 ? -3.0f : 2.0f;
        cover->Also<Plate>({.colour = look.covers[i].colour, .radius = 34, .outline = 4, .shadow = 0, .shines = false});
        Rect* window = AddRect(cover, "Window", {.at = Fill(), .clips = true, .clipRadius = 34});
        Add<Image>(window, "Picture",
                   {.picture = look.covers[i].picture, .aspect = Aspect::Cover, .catchesPointer = false},
                   {.at = Fill()});
    }
    if (!look.show) return card;
    Kit::AddButton(card, "Show", {.colour = Look::Grape, .icon = look.isHost ? "Edit" : "Eye", .clicked = look.show},
                   At(Align::BottomRight, {100, 100}, {-26, 58}));
    return card;
}

void NextStep::Show(const std::string& text, bool isReady) const {
    hint->SetText(text);
    if (!button) return;
    Kit::SetUsable(button, isReady);
    SetIcon(button, isReady ? icon : "Lock");
}

void NextStep::ShowRunning(const std::string& text, const std::string& progress) const {
    hint->SetText(text);
    Kit::SetCaption(button, progress);
    Kit::SetUsable(button, false);
}

NextStep AddNextStep(Parent canvas, const NextStepLook& look) {
    NextStep step{.icon = look.icon};
    const bool waits = look.caption.empty();
    Rect* corner = step.corner =
        AddRect(canvas, "Next", {.at = At(Align::BottomRight, {Look::MainWidth, 330}, {-SideMargin(), 44})});
    if (waits) {
        Add<Image>(corner, "Face", {.picture = Pictures::Load("Portraits/" + look.waiting), .aspect = Aspect::Keep},
                   {.at = At(Align::Bottom, {330, 330}, {0, -108})});
    } else {
        step.button = Kit::AddButton(corner, "Button",
                                     {.text = look.caption, .colour = Look::Lime, .icon = look.icon, .letters = 76},
                                     At(Align::Bottom, {Look::MainWidth, 176}));
        Kit::Localise(step.button);
    }
    step.hint = Kit::AddBubble(corner, look.hint, 34, At(Align::Top, {Look::MainWidth, 100}), 0.5f);
    step.Show(look.hint, look.isReady);
    return step;
}

Lobby AddLobby(Parent canvas, const LobbyLook& look) {
    Lobby lobby{};
    lobby.roster = AddRoster(canvas);
    lobby.room = AddRoomTicket(canvas, look.room, At(Align::TopLeft, {726, 256}, {SideMargin(), -Look::ScreenMargin}));
    lobby.leave = Kit::AddButton(canvas, "Leave", {.colour = Look::Cherry, .icon = "Cross"},
                                 At(Align::TopRight, {96, 96}, {-SideMargin(), -Look::ScreenMargin}));
    lobby.search = Kit::AddButton(canvas, "SearchTeam", {.colour = Look::Paper, .icon = "Target"},
                                  At(Align::TopRight, {96, 96}, {-SideMargin() - 122, -Look::ScreenMargin}));
    lobby.search->node->Add<SearchTeamToggle>(lobby.search->node->FindNode("Icon")->Find<Image>());
    lobby.packs =
        AddPacks(canvas, look.packs, At(Align::TopLeft, {568, 256}, {SideMargin() + 752, -Look::ScreenMargin}));
    lobby.rules =
        AddRules(canvas, look.rulesTitle, look.rules, At(Align::TopRight, {Look::MainWidth, 0}, {-SideMargin(), -162}));
    lobby.next = AddNextStep(canvas, look.next);
    return lobby;
}

}  // namespace tovrik
