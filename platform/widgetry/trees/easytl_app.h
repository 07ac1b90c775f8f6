// A tree list without nodes of the caller's: its rows are texts, and go by the numbers that the caller gives them.
#pragma once
#include <unordered_map>

#include "widgetry/trees/qdtl.h"

enum EASYTL_event { EASYTL_selected = 0, EASYTL_deselected = 1, EASYTL_double_click = 4 };

struct EASYTL_options_s {
    int column_width = 100;  // pixels
    bool sortable = false;
    TL_compare_t compare = nullptr;  // for the first column; else by its texts
    std::string layout_name{};
    bool multiple = true;  // else selecting a row deselects the one before

    std::function<void(int id, EASYTL_event event)> on_row{};  // each by itself, also in a gesture that takes many
    std::function<void()> on_selection{};                      // after a gesture of the user, however many rows it took
    std::function<void(int id)> on_activation{};
    std::function<bool(int id)> has_more{};  // the row gets what is below it when it is expanded, by
    std::function<void(int id)> fill{};
    std::function<std::vector<TL_menu_entry_s>()> menu{};  // without its end; the texts are not copied
    std::function<void(int command)> on_command{};
    std::function<std::string(int id)> tooltip{};
    std::vector<std::string> kinds{};  // names of the marks that rows may bear, from the first kind on
};

namespace QDS {

class EASYTL_app : public QDTL_tree_list_application {
public:
    static constexpr int top = 0;  // as a parent

    std::vector<int> AskRows() const;  // from the top
    void AddFirstRow(int id);          // above all others, without a text
    void SetRow(int id, const std::string& text, const std::string& icon);
    void SetCell(int id, int column, const std::string& text);
    void SetIcon(int id, const std::string& icon);
    void SetKind(int id, int kind);  // from 1

    void AddColumn(const std::string& title, int width = 0, TL_compare_t compare = nullptr);  // 0: as the options say
    TL_item_s* AddRow(int parent, int id, const std::string& text);  // the last below its parent
    void DeleteRow(int id);                                          // of several with that id, a selected one
    void DeleteAllRows();
    TL_tree_list* GetTree() const { return m_tree; }
    static int AskIdOfItem(TL_tree_list* tree, TL_item_s* row);

    std::vector<int> AskSelectedRows() const;      // in the order in which they were selected
    void SelectRows(const std::vector<int>& ids);  // as far as they are there, and no others; silently
    void Activate(int id) const;
    void Select(TL_item_s* row, int id, bool selected);  // by the user
    char* AskTooltip(int id) const;                      // the caller frees it
    bool HasMore(int id) const { return m_options.has_more && m_options.has_more(id); }
    void Fill(int id) const { m_options.fill(id); }

    bool OnNotify(int event, void* data) override;
    TL_menu_entry_s* GetContextMenu(TL_tree_list*, TL_cell_t, TL_point_s) override;
    void OnMenuCommand(TL_tree_list*, TL_cell_t, int command, void*) override { m_options.on_command(command); }
    std::string Identifier() override { return m_options.layout_name; }

private:
    friend struct EASYTL_appFactory;
    TL_item_s* find_row(int id) const;

    TL_tree_list* m_tree = nullptr;
    EASYTL_options_s m_options;
    std::vector<TL_menu_entry_s> m_menu;         // the last one that was opened
    std::unordered_multimap<int, tag_t> m_rows;  // deleted ones too, since undo may bring them back
};

struct EASYTL_appFactory {
    // It becomes the owner of the tree, and goes with it.
    static EASYTL_app* Create(TL_tree_list* tree, const std::string& first_title, const EASYTL_options_s& options = {});
};

}  // namespace QDS
