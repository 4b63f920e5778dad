#include "localization/StringTables.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/base/Text.h"
#include "engine/base/Workers.h"
#include "engine/scene/PersistentSingleton.h"
#include "localization/ArabicText.h"
#include "localization/Locales.h"

namespace tovrik {

namespace {

struct TableFile {
    StringTableRef table;
    std::string failure;  // of a file that is there
};

TableFile Read(const std::string& code) {
    const std::optional<std::string> text = Resources::Text(StringTables::PathOf(code));
    if (!text) return {};
    TableFile file;
    const std::optional<Json> json = Json::Parse(*text, &file.failure);
    if (json) file.table = std::make_shared<StringTable>(*json);
    return file;
}

struct Reading {
    std::string code;
    WorkerTask<TableFile> task;
    Callback<void(StringTableRef)> done;
};

struct State {
    std::map<std::string, StringTableRef> tables;
    std::map<std::string, std::string> reported;  // failures: every lookup tries again, one warning is enough
    std::vector<Reading> readings;
    bool isFetchingAll = false;
};

State& Current() {
    static State state;
    return state;
}

StringTableRef Keep(const std::string& code, const TableFile& file) {
    if (std::exchange(Current().reported[code], file.failure) != file.failure && !file.failure.empty())
        Log::Warning("[Localisation] Table TovrikStrings illisible pour '" + code + "' : " + file.failure);
    if (file.table) Current().tables[code] = file.table;
    return file.table;
}

void Start(const std::string& code, Callback<void(StringTableRef)> done) {
    Current().readings.push_back({code, WorkerTask<TableFile>::Run([code] { return Read(code); }), std::move(done)});
}

void FetchAll() {
    if (std::exchange(Current().isFetchingAll, true)) return;
    for (const Locale& locale : Locales::Available())
        if (!Current().tables.contains(locale.code)) Start(locale.code, [](const StringTableRef&) {});
}

// Hands over, once a frame, what workers have read.
class TableDelivery final : public PersistentSingleton<TableDelivery> {
    void Frame() override {
        std::vector<Reading> waiting;
        for (Reading& reading : std::exchange(Current().readings, {})) {
            if (!reading.task.IsDone()) {
                waiting.push_back(std::move(reading));
                continue;
            }
            const StringTableRef table =
                Keep(reading.code, reading.task.HasFailed() ? TableFile{} : reading.task.Take());
            reading.done(table);
            if (table) FetchAll();
        }
        std::ranges::move(waiting, std::back_inserter(Current().readings));
    }
};

}  // namespace

StringTable::StringTable(const Json& json) {
    texts.reserve(json.fields.size());
    for (const auto& [key, value] : json.fields)
        if (value.kind == Json::Kind::Text) texts.emplace(key, value.text);
}

std::string StringTable::Letters() const {
    std::map<char32_t, int> uses;
    for (char32_t letter = U'!'; letter <= U'~'; ++letter) uses[letter] = 0;  // of names and numbers
    for (const auto& [key, text] : texts) {
        bool isRightToLeft = false;
        const std::string drawn = ArabicText::Process(text, true, isRightToLeft);
        for (std::string_view rest = drawn; !rest.empty();) ++uses[NextLetter(rest)];
    }
    std::vector<std::pair<int, char32_t>> order;
    order.reserve(uses.size());
    for (const auto& [letter, count] : uses) order.emplace_back(-count, letter);
    std::ranges::sort(order);
    std::string letters;
    for (const auto& [count, letter] : order) AppendUtf8(letters, letter);
    return letters;
}

void StringTables::Load(const std::string& code, Callback<void(StringTableRef)> done) {
    if (const auto kept = Current().tables.find(code); kept != Current().tables.end()) return done(kept->second);
    if (!world || world->quitting) return done(Keep(code, Read(code)));
    TableDelivery::Instance();
    Start(code, std::move(done));
}

bool StringTables::LoadNow(const std::string& code) {
    const StringTableRef table = Keep(code, Read(code));
    if (!table) return false;
    for (Reading& reading : std::exchange(Current().readings, {}))  // whoever waits for it has it now
        if (reading.code == code)
            reading.done(table);
        else
            Current().readings.push_back(std::move(reading));
    return true;
}

void StringTables::ResetState() { Current() = {}; }

}  // namespace tovrik
