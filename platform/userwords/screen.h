// Dialogs as the user sees them: as text; whole, or what has changed in them.
#pragma once
#include "userwords/user.h"

struct UI_line {
    std::string text;       // of a tree: its cells, parted by tabs
    std::string subject{};  // the item or row that it shows; empty: a remark, which nobody misses when it goes
    std::size_t depth = 0;  // it belongs to the nearest line above that has less
    QDS::TL_tree_list* tree = nullptr;
};
std::vector<UI_line> UI_describe(DLG_cb_data_s& dialog);

inline constexpr std::size_t UI_widest_column = 70;       // a longer cell sticks out, or it would push all others aside
std::string UI_write(const std::vector<UI_line>& lines);  // columns line up, also with what was written before
std::string UI_write_plain(const std::vector<UI_line>& lines);

// Remembers what the user has seen.
class UI_screen {
public:
    // Since the last call: new dialogs whole, the changed lines of the others, and which were closed.
    std::string take_changes();

private:
    struct Seen {
        std::weak_ptr<DLG_cb_data_s> dialog;
        std::string title;
        bool in_graphics;
        std::vector<UI_line> lines;
    };
    std::string forget_closed(const UI_dialogs& dialogs);
    std::string take_changes(const std::shared_ptr<DLG_cb_data_s>& dialog);

    std::vector<Seen> m_seen;
    std::weak_ptr<DLG_cb_data_s> m_latest;  // whose title stands nearest above
};
