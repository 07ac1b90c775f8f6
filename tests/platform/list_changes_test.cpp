/*
 * Joins two sets of changes to one list: those made here, from before to after, and those that
 * others made, from before to present. The lists are written as text, read into items, joined by
 * name with their sizes as values, and written out again for comparison. A value changed by both
 * ends as it is here, and an item that is still in the list here comes back even if others took it
 * away.
 */
#include "corebase/list_changes.h"

namespace {

struct Item {
    std::string name;
    int size = 0;
};

// Items are written "a1", with their sizes.
std::vector<Item> read(const std::string& text) {
    std::vector<Item> items;
    std::istringstream words(text);
    // The first letter is the name and the rest the size, so "a12" is a with 12; std::stoi throws
    // if no number follows.
    for (std::string word; words >> word;) items.push_back({word.substr(0, 1), std::stoi(word.substr(1))});
    return items;
}
std::string write(const std::vector<Item>& items) {
    std::string text;
    for (const auto& [name, size] : items) text += (text.empty() ? "" : " ") + name + std::to_string(size);
    return text;
}

TEST(ListChanges, JoinWhatOthersHaveDone) {
    const struct {
        const char *before, *after, *present, *expected, *what;
    } cases[] = {{"a1 b1 c1", "a1 b1 c1", "c2 a1 d1", "c2 a1 b1 d1", "nothing changed here"},
                 {"a1 b1 c1", "a3 b1 c1", "a2 b2 c1", "a3 b2 c1", "one value by both, one by another"},
                 {"a1 b1 c1", "a1 c1", "c1 b2 a1 d1", "c1 a1 d1", "one taken away here"},
                 {"a1 b1", "a1 x1 b1", "a1 d1 b1", "a1 x1 d1 b1", "one added by each"},
                 {"a1 b1", "x1 a1 b1", "b1 a1", "x1 b1 a1", "one added in front, reordered by another"},
                 {"a1 b1 c1", "c1 a1 b1", "a2 d1 b1 c1", "c1 a2 d1 b1", "reordered here"},
                 {"", "a1 b1", "b2", "a1 b1", "added by both"},
                 {"a1", "a1", "", "a1", "nothing stored yet"}};
    for (const auto& [before, after, present, expected, what] : cases)
        EXPECT_EQ(write(QDS::carry_list_changes(read(before), read(after), read(present), &Item::name, &Item::size)),
                  expected)
            << what;
}

}  // namespace
