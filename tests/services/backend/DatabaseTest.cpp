// What a statement leaves behind: each is prepared once and used again by later calls.
#include <gtest/gtest.h>
#include <stdexcept>

#include "services/backend/Database.h"
#include "tests/Fixtures.h"

namespace tovrik::standin {
namespace {

using DatabaseTest = CleanProcess;

TEST_F(DatabaseTest, AStatementStartsAfreshWhateverHappenedToItBefore) {
    const std::string file = (folder / "data.db").string();
    Database data(file);
    data.RunScript("CREATE TABLE things (name TEXT PRIMARY KEY, amount INTEGER)");
    const auto add = [&](std::string_view name, int amount) {
        return data.Write("INSERT INTO things (name, amount) VALUES (?, ?)", name, amount);
    };
    const auto all = [&] { return data.Read("SELECT * FROM things ORDER BY name"); };
    add("apple", 1);
    EXPECT_THROW(add("apple", 2), std::runtime_error);
    EXPECT_EQ(add("pear", 3), 1);
    ASSERT_EQ(all().size(), 2U);

    Database other(file);  // neither is kept from writing by what the other has read
    other.RunScript("ALTER TABLE things ADD COLUMN colour TEXT DEFAULT 'red'");
    EXPECT_EQ(add("plum", 4), 1);
    EXPECT_EQ(other.Write("DELETE FROM things WHERE name = 'apple'"), 1);
    ASSERT_EQ(all().size(), 2U);
    EXPECT_EQ(all().back().Text(2), "red");
}

}  // namespace
}  // namespace tovrik::standin
