// Any bytes as each kind of message that players send each other. What is understood must come back the same from what
// is written of it, and hold no more than a room can.
#include "engine/base/Binary.h"
#include "networking/online/LobbyMessages.h"
#include "networking/online/RoundMessages.h"
#include "tests/fuzz/Fuzz.h"

namespace tovrik {

namespace {

template <class Message, class Write, class Read>
void ExpectSame(const std::optional<Message>& message, Write write, Read read) {
    if (!message) return;
    const ByteList once = write(*message);
    const auto again = read(once);
    Demand(again && write(*again) == once, "what was understood comes back the same");
}

constexpr auto WriteAny = [](const auto& message) {
    return std::visit(
        [](const auto& form) {
            using Form = std::decay_t<decltype(form)>;
            if constexpr (std::is_same_v<Form, LobbyMessages::Unusable>)
                return ByteList{0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff};
            else if constexpr (requires { LobbyMessages::WriteReadiness(form); })
                return LobbyMessages::WriteReadiness(form);
            else if constexpr (requires { LobbyMessages::WriteWheel(form); })
                return LobbyMessages::WriteWheel(form);
            else
                return LobbyMessages::WriteReplay(form);
        },
        message);
};

}  // namespace

void Try(std::span<const std::uint8_t> input) {
    if (input.empty()) return;
    const auto body = input.subspan(1);
    switch (input.front() % 9) {
        case 0:
            ExpectSame(LobbyMessages::TryReadThemes(body), LobbyMessages::WriteThemes, LobbyMessages::TryReadThemes);
            break;
        case 1:
            ExpectSame(LobbyMessages::TryReadRules(body), LobbyMessages::WriteRules, LobbyMessages::TryReadRules);
            break;
        case 2:
            ExpectSame(LobbyMessages::TryReadTeams(body), LobbyMessages::WriteTeams, LobbyMessages::TryReadTeams);
            break;
        case 3: ExpectSame(LobbyMessages::TryReadReadiness(body), WriteAny, LobbyMessages::TryReadReadiness); break;
        case 4: ExpectSame(LobbyMessages::TryReadWheel(body), WriteAny, LobbyMessages::TryReadWheel); break;
        case 5: ExpectSame(LobbyMessages::TryReadReplay(body), WriteAny, LobbyMessages::TryReadReplay); break;
        case 6:
            ExpectSame(RoundMessages::TryReadScore(body), RoundMessages::WriteScore, RoundMessages::TryReadScore);
            break;
        case 7: {
            std::string problem;
            const auto read = [&](std::span<const std::uint8_t> bytes) {
                return RoundMessages::TryReadRoundSounds(bytes, problem);
            };
            ExpectSame(read(body), RoundMessages::WriteRoundSounds, read);
            break;
        }
        case 8: {
            const auto take = RoundMessages::TryReadTake(body);
            if (!take) return;
            Demand(take->token >= 0 && take->round >= 0, "a take belongs to somebody");
            RoundMessages::Unpack(take->audio);
            break;
        }
    }
}

}  // namespace tovrik
