// A tree list without nodes of the caller's: its rows are texts, and go by the numbers that the caller gives them.
#pragma once
#include <unordered_map>

#include "widgetry/qdtl.h"

enum EASYTL_reason_e { EASYTL_selected = 0, EASYTL_double_click = 4 };

struct EASYTL_options_s {
    int column_width = 100;  // pixels
    std::string name{};      // in recorded macros
    std::function<void(EASYTL_reason_e reason, int id)> callback{};
    std::function<std::string(int id)> tooltip{};
};

namespace QDS {

class EASYTL_app : public QDTL_tree_list_application {
public:
    static constexpr int top = 0;  // as a parent

    void AddColumn(const std::string& title, int width = 0);   // 0: as the options say
    void AddRow(int parent, int id, const std::string& text);  // the last below its parent
    void DeleteRow(int id);                                    // of several with that id, a selected one
    void DeleteAllRows();
    void SetCell(int id, int column, const std::string& text);
    void SelectRow(int id);  // in place of the others, and brings it into sight
    std::vector<int> AskSelectedRows() const;
    const EASYTL_options_s& AskOptions() const { return m_options; }

    bool OnNotify(int event, void* data) override;
    std::string Identifier() override { return m_options.name; }

private:
    friend struct EASYTL_appFactory;
    TL_item_s* find_row(int id) const;

    TL_tree_list* m_tree = nullptr;
    EASYTL_options_s m_options;
    std::unordered_multimap<int, tag_t> m_rows;  // deleted ones too, since undo may bring them back
};

struct EASYTL_appFactory {
    // It becomes the owner of the tree, and goes with it.
    static EASYTL_app* Create(TL_tree_list* tree, const std::string& first_title, const EASYTL_options_s& options = {});
};

}  // namespace QDS
