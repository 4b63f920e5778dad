#include "ui/social/NamePanel.h"

#include <algorithm>

#include "backend/AccountErrors.h"
#include "backend/TovrikLink.h"
#include "core/session/GameSession.h"
#include "engine/base/Log.h"
#include "engine/base/NumberLetters.h"
#include "engine/base/Text.h"
#include "engine/device/AppPlatform.h"
#include "localization/LocalizedLabel.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

static std::string CurrentName() { return GameSession::Instance()->LocalPlayerName(); }

std::string NamePanel::Clean(std::string_view typed) {
    std::string name;
    for (std::string_view rest = Trim(typed); !rest.empty();) {
        const char32_t letter = NextLetter(rest);
        if (!IsWhiteSpace(letter))
            AppendUtf8(name, letter);
        else if (!name.ends_with(' '))
            name += ' ';
    }
    return Compose(name);  // some keyboards send a letter and its accent apart
}

bool NamePanel::Allowed(std::string_view name) {
    const std::size_t length = Utf16Length(name);
    return length >= MinLength && length <= MaxLength && std::ranges::all_of(ToLetters(name), [](char32_t letter) {
               return IsLetter(letter) || IsNumber(letter) || letter == ' ' || letter == '_';
           });
}

void NamePanel::Build() {
    AddBackdrop();
    Rect* window = Kit::AddPanel(canvas, "Panel", {.guest = "Tilda"}, {.sizeDelta = {760, 540}});
    auto* column = Add<Column>(window, "Column", {.padding = {56, 56, 36, 36}, .spacing = 16, .expand = Axes::Width},
                               {.at = Fill()});
    Kit::Localise(Kit::AddPanelTitle(column, "Edit", Look::Sky, "name.title"));

    field = Kit::AddField(column, "Field", "", {.minimum = {.height = 76}});
    field->Edit()->limit = MaxLength;
    field->label->Edit()->size = 36;
    CreatorUi::StyleInput(field);
    const auto text = [&](const char* name, Colour colour, float height) {
        return Add<Label>(column, name, {.size = 24, .colour = colour, .align = Align::Centre, .balanced = true},
                          {.minimum = {.height = height}});
    };
    text("Hint", Look::Panel::Muted, 36)->node->Add<LocalizedLabel>([] {
        return Localized::Format("name.hint", MinLength, MaxLength);
    });
    status = text("Status", Look::Panel::Text, 56);
    AddRect(column, "Room", {.flexible = {.height = 1}});
    const auto button = [&](const char* name, const char* key, Colour back) {
        return Kit::Localise(Kit::AddPanelButton(column, {.text = key, .name = name, .back = back, .letters = 26},
                                                 {.minimum = {.height = 62}}));
    };
    saveButton = button("Save", "name.save", Look::Panel::Accent);
    Button* close = button("Close", "common.close", Look::Panel::Neutral);

    saveButton->SetClick([this] { Save(); });
    close->SetClick([this] { Close(); });
    OnUntilDestroyed(field->Submitted, [this] { Save(); });
    OnUntilDestroyed(field->Changed, [this] {
        if (!sending) Tell("");  // it was about the name before
    });
}

void NamePanel::Opened() {
    SetSending(false);
    Tell("");
    field->SetText(CurrentName());
    field->Focus();
    field->SelectAll();  // who comes here wants another name: the first letter replaces the old one
}

void NamePanel::SetSending(bool isSending) {
    sending = isSending;
    Kit::SetUsable(saveButton, !sending);
}

void NamePanel::Tell(const std::string& key) {
    status->node->SetActive(!key.empty());
    if (!key.empty()) status->SetText(Localized::Get(key));
}

void NamePanel::Save() {
    if (sending) return;
    const std::string name = Clean(field->Text());
    if (name == CurrentName() || field->Text() == CutUtf16(CurrentName(), MaxLength)) return Close();  // as it was
    if (!Allowed(name)) return Refuse(std::string(AccountErrors::HandleInvalid));
    SetSending(true);
    Tell("name.saving");
    TovrikLink::Instance()->SetName(name, WhileOpen([this](const std::string& given, const std::string& reason) {
                                        SetSending(false);
                                        if (!given.empty()) return Close();
                                        Refuse(reason);
                                    }));
}

void NamePanel::Refuse(const std::string& reason) {
    const bool isAboutTheName = AccountErrors::IsAboutTheName(reason);
    if (!isAboutTheName) Log::Warning("[Pseudo] Renommage refuse : " + reason + ".");
    Tell(AccountErrors::KeyFor(isAboutTheName ? std::string_view(reason) : AccountErrors::ServerError));
    if (isAboutTheName && !AppPlatform::IsMobile) field->Focus();  // a phone's keyboard would cover the reason
}

}  // namespace tovrik
