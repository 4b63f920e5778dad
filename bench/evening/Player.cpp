/*
 * Plays the game through its interface. A path is matched against the button tree, Look tests what
 * lies at the button's centre, and Press repeats that until the finger can get through, then
 * touches the spot. Closing what is in the way may need Escape, which Press can only request:
 * PressKeys turns the request into a key at the start of a frame. Apart from that, Talker fills a
 * fake microphone with speech or imitation, following the events of the current round.
 */
#include "bench/evening/Player.h"

#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Keys.h"
#include "engine/interface/Widgets.h"
#include "engine/net/VoiceCodec.h"
#include "tests/engine/net/MakeSpeech.h"
#include "themes/SoundReference.h"

namespace tovrik {

// ---- The finger ----

static bool IsAt(const Node* node, std::string_view path) {
    const std::vector<std::string> names = Split(path, '/');
    // Compares from the last name upwards, so a path fixes only the lower end: "Next/Button" fits
    // any Button directly under a Next, however deep. A path longer than the branch runs out of
    // nodes and fails.
    for (auto name = names.rbegin(); name != names.rend(); ++name, node = node->Parent())
        if (!node || (*name != "*" && *name != node->name)) return false;
    return true;
}

static std::vector<Button*> Buttons(std::string_view path) {
    std::vector<Button*> found;
    for (const Canvas* canvas : interface->Canvases())
        for (Button* button : canvas->FindAll<Button>(In::Children))
            if (IsAt(button->node, path)) found.push_back(button);
    return found;
}

// Covered is kept for a button with something else on top. One that is missing, hit by nothing or
// not usable gives No, which Press waits out without closing anything.
Player::Reach Player::Look(std::string_view path, std::size_t number, Vec2& at) {
    const std::vector<Button*> buttons = Buttons(path);
    if (number >= buttons.size()) return Reach::No;
    const Rect* rect = buttons[number]->rect;
    at = rect->OnScreen().Out(rect->Bounds().At(Align::Centre));
    const std::vector<Rect*> hits = interface->HitsAt(at);
    if (hits.empty()) return Reach::No;
    std::string above;
    // Climbs from the topmost hit. Meeting the button on the way means that the hit was the button
    // or a part of it, such as its label; otherwise the names gathered tell what covers it.
    for (const Node* node = hits.front()->node; node; node = node->Parent()) {
        if (node == rect->node) return rect->IsInteractable() ? Reach::Yes : Reach::No;
        above = node->name + "/" + above;
    }
    cover = above;
    return Reach::Covered;
}

bool Player::CanPress(std::string_view path, std::size_t number) {
    Vec2 at;
    return Look(path, number, at) == Reach::Yes;
}

std::size_t Player::Count(std::string_view path) { return Buttons(path).size(); }

Routine<> Player::Press(std::string path, std::size_t number) {
    constexpr double Patience = 4, Pause = 0.7, Glance = 0.2;
    constexpr int Finger = 1;  // a window's mouse is 0
    Vec2 at;
    double coveredSince = world->realTime;
    for (Reach reach; (reach = Look(path, number, at)) != Reach::Yes; co_await RealSeconds(Glance)) {
        // The patience counts unbroken cover only: any other answer starts the 4 seconds anew, and
        // so does each attempt to clear the way.
        if (reach != Reach::Covered) coveredSince = world->realTime;
        if (world->realTime < coveredSince + Patience) continue;
        Log::Info(Format("{0:0.0} ---- Escape from {1}", world->realTime, cover));
        // Notices come first because Escape doesn't close them; it is asked for only when none
        // could be pressed.
        if (!co_await CloseNotices()) wantsEscape = true;
        coveredSince = world->realTime;
    }
    Log::Info(Format("{0:0.0} ---- {1} {2}", world->realTime, path, number));
    interface->Point(at, Finger);
    interface->Press(Finger);
    co_await RealSeconds(0.1);
    interface->Release(Finger);
    interface->Leave(Finger);
    co_await RealSeconds(Pause);
}

Routine<bool> Player::CloseNotices() {
    for (const char* button : {"[PlaytestPopup]/Canvas/Panel/Ok", "[LevelUpPopup]/Canvas/Card/Close"}) {
        // Press would wait without end for a notice that isn't open, so this asks first. One
        // notice at most is closed a call.
        if (!CanPress(button)) continue;
        co_await Press(button);
        co_return true;
    }
    co_return false;
}

Routine<> Player::Type(std::string text) {
    co_await Until([] { return interface->TextInput() != nullptr; });
    interface->TextInput()->Type(text);
    co_await RealSeconds(0.5);
    // Asked for again, since the field may have lost the keyboard during the half second.
    if (ITextInput* field = interface->TextInput()) field->Press(EditKey::Enter, false);
}

void Player::PressKeys() {
    Keyboard::BeginFrame();
    // Lets go of the Escape of the frame before, so that one request is a press of one frame.
    Keyboard::ReleaseAll();
    if (std::exchange(wantsEscape, false)) Keyboard::Press(Key::Escape);
}

// ---- The voice ----

static constexpr double SpeechSeconds = 7;

Talker::Talker(std::shared_ptr<FakeMicrophone> m, int n)
    : microphone(std::move(m)),
      number(n),
      own(MakeSpeech(SpeechSeconds, unsigned(n))),
      company(MakeSpeech(SpeechSeconds, unsigned(n) + 10)) {
    // Frame makes its samples at this rate.
    for (FakeMicrophone::Device& device : microphone->devices) device.rates = {VoiceRate, VoiceRate};
}

void Talker::Follow(RoundController& events) {
    round = &events;
    heard.clear();
    heard.push_back(events.CountdownTick.On([this](int count) {
        // A count of 0 starts the imitation at the beginning of the clip; any other count ends one
        // that is still going.
        const SoundReferenceRef sound = count == 0 && round ? round->CurrentSound() : nullptr;
        imitated = sound ? sound->ReferenceClip() : nullptr;
        imitatedAt = 0;
    }));
    heard.push_back(events.RecordTurnFinished.On([this] { imitated = nullptr; }));
}

float Talker::Imitation() {
    const auto frame = std::size_t(imitatedAt);
    // Past its end the clip yields silence but stays set until the turn is finished, so the player
    // doesn't start chatting meanwhile.
    if (frame >= imitated->Frames()) return 0;
    // Two per cent fast, and so slightly too high: a clip at twice VoiceRate moves on 2.04 frames
    // a sample.
    imitatedAt += 1.02 * imitated->rate / VoiceRate;
    return 0.4f * imitated->samples[frame * std::size_t(imitated->channels)];
}

void Talker::Frame(double seconds) {
    constexpr double Turn = 3, Pause = 30;  // five players leave some silence
    constexpr double Apart = 4;
    if (auto* events = world->Find<RoundController>(); events && events != round.Get()) Follow(*events);
    std::vector<float> sound(std::size_t(std::lround(seconds * VoiceRate)));
    // The offset of 4 s exceeds a turn of 3 s, so on equal clocks neighbouring numbers don't talk
    // over each other. Company comes and goes by the minute.
    const double now = world->realTime + Apart * number;
    const bool talks = std::fmod(now, Pause) < Turn, hasCompany = std::fmod(now, 4 * Pause) < 2 * Pause;
    for (float& sample : sound) {
        if (imitated)
            sample = Imitation();
        else if (talks && !RoundController::IsRecording())
            sample = own[at % own.size()];
        if (hasCompany) sample += 0.05f * company[at % company.size()];
        // Moves on in silence too, so both speeches run on behind it.
        ++at;
    }
    microphone->Hear(sound);
}

}  // namespace tovrik
