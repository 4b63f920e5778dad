// The relay to the outside sound service: a small library of its own stands in for the service.
#include <algorithm>

#include "services/backend/Operations.h"
#include "services/backend/Texts.h"

namespace tovrik::standin {

namespace {

constexpr std::size_t PacksPerPage = 50;  // the game counts them so

std::string Media(Call& call, const std::string& file) { return call.store.mediaUrl + "/media/" + file; }

Record Card(Call& call, const Record& pack) {
    const auto id = pack.at("id").get<std::string>();
    const auto seen = call.Data().First("SELECT amount FROM voicy_views WHERE pack = ?", id);
    return {{"id", id},
            {"name", pack.at("name")},
            {"preview", Media(call, id + ".png")},
            {"views", pack.at("views").get<int>() + (seen ? seen->Int(0) : 0)},
            {"soundCount", pack.at("sounds").size()}};
}

const Record* FindPack(Call& call, std::string_view id) {
    for (const Record& pack : call.store.content.voicy)
        if (pack.at("id") == id) return &pack;
    return nullptr;
}

}  // namespace

Answer BrowseVoicy(Call& call) {
    const std::string wanted = NameKey(call.Text("search"));
    std::vector<Record> found;  // newest first, as the file lists them
    for (const Record& pack : call.store.content.voicy)
        if (NameKey(pack.at("name").get<std::string>()).find(wanted) != std::string::npos)
            found.push_back(Card(call, pack));
    if (call.Text("sort") == "popular")
        std::ranges::sort(found, {}, [](const Record& card) {
            return std::pair(-card.at("views").get<int>(), card.at("id").get<std::string>());
        });

    const std::size_t first = static_cast<std::size_t>(std::max(1, call.Number("page")) - 1) * PacksPerPage;
    Record page = Record::array();
    for (std::size_t i = first; i < std::min(first + PacksPerPage, found.size()); ++i) page.push_back(found[i]);
    return Record{{"success", true}, {"available", true}, {"message", ""}, {"total", found.size()}, {"packs", page}};
}

Answer VoicyCards(Call& call) {
    Record cards = Record::array();
    for (const std::string& id : Split(call.Text("ids", 2000), ','))
        if (const Record* pack = FindPack(call, id)) cards.push_back(Card(call, *pack));
    return Record{{"success", true}, {"available", true}, {"total", cards.size()}, {"packs", cards}};
}

Answer VoicyPack(Call& call) {
    const Record* pack = FindPack(call, call.Text("id"));
    if (!pack) return Record{{"success", false}, {"message", "Unknown pack"}};
    Record clips = Record::array();
    for (const Record& sound : pack->at("sounds")) {
        const auto id = sound.get<std::string>();
        const char* ending = clips.size() % 2 == 0 ? ".mp3" : ".ogg";
        clips.push_back(
            {{"id", id}, {"name", call.store.content.sounds.at(id).at("name")}, {"url", Media(call, id + ending)}});
    }
    return Record{{"success", true},
                  {"message", ""},
                  {"pack",
                   {{"id", pack->at("id")},
                    {"name", pack->at("name")},
                    {"image", Media(call, pack->at("id").get<std::string>() + ".png")},
                    {"clips", clips}}}};
}

Answer NoteVoicyView(Call& call) {
    const Record* pack = FindPack(call, call.Text("id"));
    if (!pack) return Record{{"success", false}, {"message", "Unknown pack"}};
    call.Data().Write(
        "INSERT INTO voicy_views (pack, amount) VALUES (?, 1) ON CONFLICT (pack) DO UPDATE SET amount = amount + 1",
        pack->at("id").get<std::string>());
    return Record{{"success", true}};
}

}  // namespace tovrik::standin
