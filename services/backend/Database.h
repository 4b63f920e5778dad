// SQLite behind three calls. Statements are constants of the program and every value is bound, so nothing that a client
// sends can become part of a statement.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

// The stand-in's own types live in their own namespace: the tests link them beside the game, which has names like
// these.
namespace tovrik::standin {

class Sql {
public:
    consteval Sql(const char* constantText) : text(constantText) {}
    const char* const text;
};

using Value = std::variant<std::int64_t, std::string>;

class Row {
public:
    std::vector<Value> values;

    std::int64_t Long(std::size_t column) const;  // 0 for a text
    int Int(std::size_t column) const;            // bounded to 32 bits, as the clients read it
    bool Flag(std::size_t column) const { return Long(column) != 0; }
    std::string Text(std::size_t column) const;  // a number as its digits
};

class Database {
public:
    explicit Database(
        const std::string& file);  // ":memory:" for one that ends with the object; throws when it can't open
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    template <class... T> std::vector<Row> Read(Sql sql, const T&... values) {
        std::vector<Row> rows;
        Execute(sql, {Bindable(values)...}, &rows);
        return rows;
    }
    template <class... T> std::optional<Row> First(Sql sql, const T&... values) {
        std::vector<Row> rows = Read(sql, values...);
        if (rows.empty()) return std::nullopt;
        return std::move(rows.front());
    }
    // For statements that always find something, such as sums, or a player whose credential was checked; throws
    // otherwise.
    template <class... T> Row One(Sql sql, const T&... values) { return Read(sql, values...).at(0); }
    // How many rows it changed.
    template <class... T> int Write(Sql sql, const T&... values) {
        return Execute(sql, {Bindable(values)...}, nullptr);
    }
    void RunScript(Sql sql);  // several statements without values
    // Adds the tables, columns, indexes and triggers that it lacks and a new one, made by that script, has. Indexes and
    // triggers that are others there take the place of those of the same name.
    void Complete(Sql script);

private:
    friend class Transaction;
    void Undo() noexcept;
    template <class T> static Value Bindable(const T& value) {
        if constexpr (std::is_integral_v<T>) {
            return static_cast<std::int64_t>(value);
        } else {
            return std::string(std::string_view(value));
        }
    }
    int Execute(Sql sql, const std::vector<Value>& values, std::vector<Row>* rows);
    void Run(const char* sql);

    sqlite3* handle = nullptr;
    std::unordered_map<const char*, sqlite3_stmt*> statements;  // by their constant text: half of a call's time else
};

// All or nothing: undone unless committed.
class Transaction {
public:
    explicit Transaction(Database& database) : database(database) { database.Write("BEGIN IMMEDIATE"); }
    ~Transaction();
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    void Commit();

private:
    Database& database;
    bool isOpen = true;
};

}  // namespace tovrik::standin
