// The class tree of "Library Class Selection".
#pragma once
#include "corebase/l10n.h"
#include "qdutilsint/part_library/class_selection.h"
#include "widgetry/trees/qdtl.h"
#include "widgetry/trees/qdtl_macro.h"

namespace QDS {

class UI_LIB_macro_handler : public QDTL_macro_handler {};
struct UI_LIB_macro_handlerFactory {
    // InitCreate completes the handler after its creation, so handlers should come from here and
    // not from OM_create_object alone.
    static UI_LIB_macro_handler* Create() {
        auto* handler = OM_create_object<UI_LIB_macro_handler>();
        handler->InitCreate();
        return handler;
    }
};

// One row of the tree, standing for one class. It refers to the dialog and the record that its
// siblings use as well, and deletes neither.
class UI_LIB_item : public QDTL_node {
public:
    // Has to run before the item is inserted, because insertion shows m_name and asks for the
    // subclasses of m_class.
    void init_create(DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record, const char* of, const std::string& label) {
        m_name = label;
        SetDialogData(dialog);
        SetClassSelData(record);
        SetInputClass(of);
    }
    // Tells from the count alone whether the row can be opened; the child items aren't made until
    // OnExpand.
    bool ItemHasChildren(TL_tree_list*, TL_item_s*) override { return m_record->dbc->AskSubclassCount(m_class); }
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* row) override { tree->SetCellText(row, 0, m_name); }
    // The item deletes itself when its row goes, so nobody else may delete it or use its pointer
    // after that.
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnExpand(TL_tree_list* tree, TL_item_s* row) override;
    void OnSelected(TL_tree_list*, TL_cell_t, bool) override;
    void OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) override;
    virtual void SetClassSelData(ui_lib_class_sel_data_s* record) { m_record = record; }
    virtual ui_lib_class_sel_data_s* AskClassSelData() { return m_record; }
    virtual void SetInputClass(const char* of) { m_class = of; }
    virtual void SetDialogData(DLG_cb_data_s* dialog) { m_dialog = dialog; }

private:
    OM::String m_name{1, "name"};
    OM::Value<ui_lib_class_sel_data_s*> m_record{2, "class_sel_data"};
    // Passed on and compared as a pointer, so it must stay the one that the library gave.
    OM::Value<const char*> m_class{3, "input_class"};
    OM::Value<DLG_cb_data_s*> m_dialog{4, "dialog_data"};
};
struct UI_LIB_itemFactory {
    static UI_LIB_item* create(DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record, const char* of,
                               const std::string& label) {
        auto* item = OM_create_object<UI_LIB_item>();
        item->init_create(dialog, record, of, label);
        return item;
    }
};

// Belongs to one tree, whose owner it becomes in init_create; the items reach count_text through
// that owner.
class UI_LIB_app : public QDTL_tree_list_application {
public:
    // With a null tree it prints a message and leaves the object without columns, rows or handler;
    // the factory returns the object all the same.
    void init_create(TL_tree_list* tree, DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record, const char* top_class,
                     const std::string& top_label);
    std::string ShortName() override { return "Qdlt"; }
    std::string LongName() override { return nat110("Library Tree"); }
    std::string Identifier() override { return "QDLT"; }
    // Withdraws the name under which init_create recorded the tree, then deletes the handler. The
    // order matters, as the handler itself is needed to withdraw it. Identifier must give the same
    // text both times.
    virtual void DeleteMacroHandler(UI_LIB_macro_handler* handler) {
        handler->RecordNameTreeMapping(Identifier().c_str(), nullptr);
        OM_delete_object(handler);
    }
    std::string count_text;  // beside the button that counts the selected class's records
};
struct UI_LIB_appFactory {
    static UI_LIB_app* create(TL_tree_list* tree, DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record,
                              const char* top_class, const std::string& top_label) {
        auto* app = OM_create_object<UI_LIB_app>();
        app->init_create(tree, dialog, record, top_class, top_label);
        return app;
    }
};

}  // namespace QDS
