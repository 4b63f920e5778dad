// What players see of one another: name, country, skin, wins, rank. A card is kept for a minute, and longer when no
// newer one is to be had.
#pragma once
#include <map>
#include <string>

#include "core/Moment.h"
#include "engine/base/Files.h"
#include "engine/scene/Callback.h"

namespace tovrik {

struct ApiAnswer;

class PlayerCard {
public:
    static constexpr double FreshSeconds = 60, ShareTimeoutSeconds = 30;

    struct Data {
        std::string id, name, country, skin;
        int wins = 0;
        int rank = 0;          // in the world; 0: none
        int seenSeconds = -1;  // since the last visit; below 0: unknown
        bool discordLinked = false;
        Moment receivedAt;
        template <class F> void Fields(F& f) {
            f("id", id);
            f("name", name);
            f("country", country);
            f("skin", skin);
            f("wins", wins);
            f("rank", rank);
            f("seenSeconds", seenSeconds);
            f("discordLinked", discordLinked);
        }
    };

    // Calls back once, maybe within the call. None when there is no card at all; valid during the callback.
    static void Fetch(const std::string& playerId, Callback<void(const Data*)> onAnswer);

    // Shows a picture of the local player's card in the game's Discord community. The message tells why it failed; the
    // backend's "Too soon" is meant for the player.
    static void Share(ByteList png, Callback<void(bool isShared, const std::string& message)> onDone);

    struct SeenText {
        const char* key;  // of the text
        int amount = 0;   // for its hole
    };
    static SeenText SeenKey(int seconds);

    static void ResetState();  // first phase of the launch

private:
    static void Receive(const std::string& playerId, const ApiAnswer& answer);
    static const Data* Known(const std::string& playerId);
    static inline std::map<std::string, Data> cards;  // by the id that was asked for
};

}  // namespace tovrik
