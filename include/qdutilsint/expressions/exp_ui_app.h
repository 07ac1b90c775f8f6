// The application that owns a tree of expressions: its columns, their orders, and the menu of its background.
#pragma once
#include "corebase/om_set.h"
#include "qdutilsint/export.h"
#include "qdutilsint/expressions/edit_exp_data.h"
#include "widgetry/trees/qdtl_macro.h"

enum EXP_column_t {
    EXP_column_name,
    EXP_column_formula,
    EXP_column_value,
    EXP_column_units,
    EXP_column_type,
    EXP_column_up_to_date,
    EXP_column_comment,
    EXP_column_checks,
    EXP_column_timestamp,  // never shown; it gives the order of creation
    EXP_column_group,
    EXP_column_count
};
enum {  // bits of the tree's style
    EXP_tree_always = 0x3,
    EXP_tree_folders = 0x8,  // groups are rows
    EXP_tree_flag = 0x10     // the dialog's own
};

// The texts are localised, and last for the session.
struct EXP_column_labels_s : std::array<const char*, EXP_column_count> {};
struct EXP_filter_labels_s : std::array<const char*, EXP_list_kind_count> {};
struct EXP_column_widths_s : std::array<int, EXP_column_count> {};  // in pixels
QDUTILSINT_EXPORT EXP_column_labels_s EXP_get_column_labels();
QDUTILSINT_EXPORT EXP_filter_labels_s EXP_get_filter_labels();
QDUTILSINT_EXPORT EXP_column_widths_s EXP_get_column_widths();  // as the user left them

// While it is off, all rows are equal by name, value, timestamp and group. Answers what it was.
QDUTILSINT_EXPORT bool EXP_set_group_sorting(bool on);
QDUTILSINT_EXPORT bool EXP_ask_group_sorting();

namespace QDS {

// Knows the applications and the nodes of all expression trees.
class QDUTILSINT_EXPORT EXP_UI_module_root : public OM::TaggedObject {
public:
    virtual OM::Set* GetObjectSet() { return &object_set; }

private:
    OM::Set object_set;
};

class QDUTILSINT_EXPORT EXP_UI_macro : public QDTL_macro_handler {};

struct EXP_UI_rows_s {                // what is known of a tree's rows
    int next_index = 0;               // of the nodes of a grouped tree; groups and expressions share it
    tag_t default_group = NULL_TAG;   // that group's node
    tag_t last_folder = NULL_TAG;     // into which an expression was dropped
    std::optional<int> of_gesture{};  // how many a gesture has selected; set while it tells of them
};

// It deletes itself when its tree goes.
class QDUTILSINT_EXPORT EXP_UI_app : public QDTL_tree_list_application {
public:
    void cascade_destroy() override;  // the next one of the session sorts as this one did
    bool OnNotify(int event, void* data) override;
    TL_menu_entry_s* GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s point) override;
    void OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void* data) override;
    std::string ShortName() override { return "EXP"; }
    std::string LongName() override { return "Expressions"; }
    std::string Identifier() override { return "EXP"; }

    virtual void DeleteMacroHandler(EXP_UI_macro* macro);
    virtual TL_tree_list* AskTree() { return tree_list; }
    virtual void* AskDialogData() { return dialog_data; }
    virtual edit_exp_data_s* AskExpData() { return exp_data; }
    virtual void ClearTree();
    virtual void DeselectAllInTree();
    // The first row that shows it, with its node index; else null and EXP_no_index.
    virtual TL_item_s* FindExpInTree(void* exp, int* index);
    virtual TL_item_s* FindGroupInTree(void* group, int* index, bool* expanded_once);
    virtual void RebuildTree();     // deselects, and opens the folders that were open, or else the first row
    virtual void UpdateRegistry();  // stores the widths of the columns

    EXP_UI_rows_s rows;

private:
    friend class EXP_UI_appFactory;
    void InitCreate(TL_tree_list* tree, void* dialog, void* data, bool flag);
    void NoteExpansion(TL_item_s* item);

    OM::Value<TL_tree_list*> tree_list{0, "tree_list", nullptr, OM::not_undoable};
    OM::Value<void*> dialog_data{1, "dialog_data", nullptr, OM::not_undoable};
    OM::Value<edit_exp_data_s*> exp_data{2, "exp_data", nullptr, OM::not_undoable};
};

class QDUTILSINT_EXPORT EXP_UI_appFactory {
public:  // The module root must exist; EXP__create_tree_app sees to that.
    static EXP_UI_app* Create(TL_tree_list* tree, void* dialog_data, void* exp_data, bool flag);
};
class QDUTILSINT_EXPORT EXP_UI_module_rootFactory {
public:
    static EXP_UI_module_root* Create();
};
class QDUTILSINT_EXPORT EXP_UI_macroFactory {
public:
    static EXP_UI_macro* Create();
};

}  // namespace QDS

// The one that is made for EXP__ask_dialog_data() becomes the expressions dialog's.
QDUTILSINT_EXPORT void EXP__create_tree_app(QDS::TL_tree_list* tree, void* dialog_data, edit_exp_data_s* data,
                                            bool flag, QDS::EXP_UI_app** app);
QDUTILSINT_EXPORT QDS::EXP_UI_module_root* EXP__ask_module_root();  // null before the first application
QDUTILSINT_EXPORT QDS::EXP_UI_app* EXP__ask_dialog_app();           // null while that dialog is closed
QDUTILSINT_EXPORT QDS::EXP_UI_app* EXP__ask_current_app();          // the drafting dialog's while that is up

// What the tree knows of the dialog in which drafting commands let the user choose an expression.
struct EXP_drafting_s {
    bool running = false;
    DLG_cb_data_s* dialog = nullptr;
    tag_t app = NULL_TAG;   // of its tree
    tag_t part = NULL_TAG;  // whose expressions it lists
    EXP_sort_t sort_type = EXP_by_name;
    std::string filter{};  // by names that match this, with "*" and "?"
    bool linked = false;   // the reference is to point into
    tag_t linked_part = NULL_TAG;
    std::optional<std::string> chosen{};  // the reference to the selected expression
};
QDUTILSINT_EXPORT EXP_drafting_s& EXP__ask_drafting();
QDUTILSINT_EXPORT bool EXP_in_drafting_dialog();
