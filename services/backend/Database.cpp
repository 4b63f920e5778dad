#include "services/backend/Database.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <sqlite3.h>
#include <stdexcept>

namespace tovrik::standin {

std::int64_t Row::Long(std::size_t column) const {
    const auto* number = std::get_if<std::int64_t>(&values.at(column));
    return number ? *number : 0;
}

int Row::Int(std::size_t column) const {
    return static_cast<int>(std::clamp<std::int64_t>(Long(column), std::numeric_limits<std::int32_t>::min(),
                                                     std::numeric_limits<std::int32_t>::max()));
}

std::string Row::Text(std::size_t column) const {
    const Value& value = values.at(column);
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    return std::to_string(std::get<std::int64_t>(value));
}

namespace {
void PutBack(sqlite3_stmt* statement) {
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
}
}  // namespace

Database::Database(const std::string& file) {
    const int opened = sqlite3_open_v2(file.c_str(), &handle, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
    if (opened != SQLITE_OK) {
        const std::string reason = handle ? sqlite3_errmsg(handle) : "out of memory";
        sqlite3_close(handle);
        throw std::runtime_error("Cannot open the database: " + reason);
    }
    sqlite3_busy_timeout(handle, 2000);
}

Database::~Database() {
    for (const auto& [text, statement] : statements) sqlite3_finalize(statement);
    sqlite3_close(handle);
}

int Database::Execute(Sql sql, const std::vector<Value>& values, std::vector<Row>* rows) {
    const auto fail = [this] { throw std::runtime_error(std::string("Database: ") + sqlite3_errmsg(handle)); };
    sqlite3_stmt*& prepared = statements[sql.text];
    if (!prepared &&
        sqlite3_prepare_v3(handle, sql.text, -1, SQLITE_PREPARE_PERSISTENT, &prepared, nullptr) != SQLITE_OK)
        fail();
    const std::unique_ptr<sqlite3_stmt, decltype(&PutBack)> use(prepared, &PutBack);

    for (std::size_t i = 0; i < values.size(); ++i) {
        const int place = static_cast<int>(i) + 1;
        const auto* text = std::get_if<std::string>(&values[i]);
        const int bound =
            text ? sqlite3_bind_text64(prepared, place, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8)
                 : sqlite3_bind_int64(prepared, place, std::get<std::int64_t>(values[i]));
        if (bound != SQLITE_OK) fail();
    }

    int step = sqlite3_step(prepared);
    for (; step == SQLITE_ROW; step = sqlite3_step(prepared)) {
        if (!rows) continue;
        Row row;
        for (int column = 0; column < sqlite3_column_count(prepared); ++column) {
            if (sqlite3_column_type(prepared, column) == SQLITE_INTEGER) {
                row.values.emplace_back(sqlite3_column_int64(prepared, column));
            } else {
                const auto* bytes = static_cast<const char*>(sqlite3_column_blob(prepared, column));
                const auto size = static_cast<std::size_t>(sqlite3_column_bytes(prepared, column));
                row.values.emplace_back(bytes ? std::string(bytes, size) : std::string());
            }
        }
        rows->push_back(std::move(row));
    }
    if (step != SQLITE_DONE) fail();
    return sqlite3_changes(handle);
}

void Database::RunScript(Sql sql) { Run(sql.text); }

void Database::Run(const char* sql) {
    if (sqlite3_exec(handle, sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw std::runtime_error(std::string("Database: ") + sqlite3_errmsg(handle));
}

void Database::Complete(Sql script) {
    Database newest(":memory:");
    newest.RunScript(script);
    for (const Row& part :
         newest.Read("SELECT name, sql, type FROM sqlite_master WHERE sql <> '' ORDER BY type <> 'table'")) {
        const std::string name = part.Text(0), type = part.Text(2);
        auto known = First("SELECT sql FROM sqlite_master WHERE name = ?", name);
        if (known && type != "table" && known->Text(0) != part.Text(1)) {
            Run(("DROP " + type + " " + name).c_str());
            known.reset();
        }
        if (!known) {
            Run(part.Text(1).c_str());
            continue;
        }
        for (const Row& column :
             newest.Read("SELECT name, 'ALTER TABLE ' || ?1 || ' ADD COLUMN ' || name || ' ' || type || "
                         "iif(\"notnull\", ' NOT NULL', '') || coalesce(' DEFAULT ' || dflt_value, '') FROM "
                         "pragma_table_info(?1)",
                         name))
            if (!First("SELECT 1 FROM pragma_table_info(?) WHERE name = ?", name, column.Text(0)))
                Run(column.Text(1).c_str());
    }
}

// After some failures SQLite has undone everything itself and finds nothing left to undo: that is no error here.
void Database::Undo() noexcept { sqlite3_exec(handle, "ROLLBACK", nullptr, nullptr, nullptr); }

Transaction::~Transaction() {
    if (isOpen) database.Undo();
}

void Transaction::Commit() {
    database.Write("COMMIT");
    isOpen = false;
}

}  // namespace tovrik::standin
