// A tree list without nodes of the caller's: its rows are texts, and go by the numbers that the caller gives them.
#pragma once
#include <unordered_map>

#include "widgetry/qdtl.h"

struct EASYTL_options_s {
    int column_width = 100;                                    // pixels
    std::function<void(int id, bool selected)> on_selected{};  // by the user
};

namespace QDS {

class EASYTL_app : public QDTL_tree_list_application {
public:
    static constexpr int top = 0;  // as a parent

    void AddColumn(const std::string& title);
    void AddRow(int parent, int id, const std::string& text);  // the last below its parent
    void DeleteRow(int id);                                    // of several with that id, a selected one
    void AddFirstRow(int id);                                  // above all others, without a text
    void SetRow(int id, const std::string& text, const std::string& icon);
    void SelectRow(int id, bool selected);  // the others stay as they are
    std::vector<int> AskRows() const;       // from the top
    std::vector<int> AskSelectedRows() const;
    void TellSelected(int id, bool selected) const;  // for its rows

    bool OnNotify(int event, void* data) override;

private:
    friend struct EASYTL_appFactory;
    TL_item_s* find_row(int id) const;
    TL_item_s* insert_row(int id, TL_item_s* parent, TL_item_s* after);
    std::vector<int> ask_ids(const std::vector<TL_item_s*>& rows) const;

    TL_tree_list* m_tree = nullptr;
    EASYTL_options_s m_options;
    std::unordered_multimap<int, tag_t> m_rows;  // deleted ones too, since undo may bring them back
};

struct EASYTL_appFactory {
    // It becomes the owner of the tree, and goes with it.
    static EASYTL_app* Create(TL_tree_list* tree, const std::string& first_title, const EASYTL_options_s& options = {});
};

}  // namespace QDS
