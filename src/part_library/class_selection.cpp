#include "qdutilsint/part_library/class_selection.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "defaultset/library_limit.h"
#include "src/part_library/internal.h"
#include "widgetry/mt_approve.h"
#include "widgetry/qdtl.h"
#include "widgetry/qdtl_macro.h"

using namespace QDS;
using part_library::is_searchable;

enum { tree_item = 1, count_button = 4, count_label = 5, application_event = 2 };

// ---- The tree ----
namespace QDS {

class UI_LIB_macro_handler : public QDTL_macro_handler {};
struct UI_LIB_macro_handlerFactory {
    static UI_LIB_macro_handler* Create() {
        auto* handler = OM_create_object<UI_LIB_macro_handler>();
        handler->InitCreate();
        return handler;
    }
};

class UI_LIB_item : public QDTL_node {
public:
    void init_create(DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record, const char* of, const std::string& label) {
        m_name = label;
        SetDialogData(dialog);
        SetClassSelData(record);
        SetInputClass(of);
    }
    bool ItemHasChildren(TL_tree_list*, TL_item_s*) override { return m_record->dbc->AskSubclassCount(m_class); }
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* row) override { tree->SetCellText(row, 0, m_name); }
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnExpand(TL_tree_list* tree, TL_item_s* row) override;
    void OnSelected(TL_tree_list*, TL_cell_t, bool) override;
    void OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) override {  // a double-click begins with a click
        if (!tree->GetItemState(cell.item, TL_selected)) tree->UserSelects({cell.item}, true, false);
        if (is_searchable(*m_record->dbc, m_class)) mtEndEventLoop(m_dialog, MT_OK);
    }
    virtual void SetClassSelData(ui_lib_class_sel_data_s* record) { m_record = record; }
    virtual ui_lib_class_sel_data_s* AskClassSelData() { return m_record; }
    virtual void SetInputClass(const char* of) { m_class = of; }
    virtual void SetDialogData(DLG_cb_data_s* dialog) { m_dialog = dialog; }

private:
    OM::String m_name{1, "name"};
    OM::Value<ui_lib_class_sel_data_s*> m_record{2, "class_sel_data"};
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

class UI_LIB_app : public QDTL_tree_list_application {
public:
    void init_create(TL_tree_list* tree, DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record, const char* top_class,
                     const std::string& top_label);
    std::string ShortName() override { return "Qdlt"; }
    std::string LongName() override { return nat110("Library Tree"); }
    std::string Identifier() override { return "QDLT"; }
    virtual void DeleteMacroHandler(UI_LIB_macro_handler* handler) {
        handler->RecordNameTreeMapping(Identifier().c_str(), nullptr);
        OM_delete_object(handler);
    }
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

static const OM::Class<UI_LIB_app, QDTL_tree_list_application> app_class{"QDS::UI_LIB_app", "QDS::UI_LIB", 1,
                                                                         OM::window};
static const OM::Class<UI_LIB_item, QDTL_node> item_class{"QDS::UI_LIB_item", "QDS::UI_LIB", 2};
static const OM::Class<UI_LIB_macro_handler, QDTL_macro_handler> handler_class{"QDS::UI_LIB_macro_handler",
                                                                               "QDS::UI_LIB", 3};

static void offer_actions(DLG_cb_data_s* dialog, const ui_lib_class_sel_data_s* record, bool searchable) {
    if (record->mode == 1)
        for (const int item : {count_button, count_label}) mtChangeItemSensitivity(dialog, item, searchable);
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, searchable);
}

void UI_LIB_item::OnExpand(TL_tree_list* tree, TL_item_s* row) {
    for (const char* subclass : m_record->dbc->AskSubclasses(m_class)) {
        auto* item =
            UI_LIB_itemFactory::create(m_dialog, m_record, subclass, nat110(m_record->dbc->AskClassLabel(subclass)));
        TL_item_s* inserted = tree->InsertItem(item, row);
        if (subclass == m_record->selected_class) tree->SelectItem(inserted, true);
    }
}

void UI_LIB_item::OnSelected(TL_tree_list*, TL_cell_t, bool) {
    if (m_record->mode == 1) mtChangeItemLabel(m_dialog, count_label, nat110("Count Matches(n)"));
    offer_actions(m_dialog, m_record, is_searchable(*m_record->dbc, m_class));
    m_record->selected_class = m_class;
    if (!m_class) return;
    if (!std::erase(m_record->picked_classes, m_class)) m_record->picked_classes.push_back(m_class);
}

// The positions of the classes that lead to one, from the top down.
static bool find_path(const DBC& library, const char* from, const char* wanted, std::vector<int>& path) {
    path.push_back(0);
    for (const char* subclass : library.AskSubclasses(from)) {
        if (subclass == wanted || find_path(library, subclass, wanted, path)) return true;
        ++path.back();
    }
    path.pop_back();
    return false;
}

void UI_LIB_app::init_create(TL_tree_list* tree, DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record,
                             const char* top_class, const std::string& top_label) {
    if (!tree) {
        std::printf("Tree is null\n");
        return;
    }
    auto* handler = UI_LIB_macro_handlerFactory::Create();
    tree->SetMacroHandler(handler);
    tree->InsertColumn({.title = ""});
    TL_item_s* row = tree->InsertItem(UI_LIB_itemFactory::create(dialog, record, top_class, top_label));
    tree->ExpandItem(row, TL_expand);
    if (!record->selected_class || record->selected_class == top_class) {
        tree->SelectItem(row, true);
        record->selected_class = top_class;  // which OK finds the records of
    } else if (std::vector<int> path; find_path(*record->dbc, top_class, record->selected_class, path)) {
        path.pop_back();
        for (const int position : path) {
            row = tree->GetFirstChildItem(row);
            for (int i = 0; i < position; ++i) row = tree->GetNextSiblingItem(row);
            tree->ExpandItem(row, TL_expand);
        }
        offer_actions(dialog, record, is_searchable(*record->dbc, record->selected_class));
    }
    tree->SetTreeOwner(this);
    handler->RecordNameTreeMapping(Identifier().c_str(), tree);
}

// ---- The dialog ----
namespace {

class ClassSelection {
public:
    ClassSelection(ui_lib_class_sel_data_s* record, RSET** result) : m_record(record), m_result(result) {}
    int run();

private:
    MT_items make_items();
    void start(DLG_cb_data_s* dialog);
    void count(DLG_cb_data_s* dialog);
    bool find_records();

    ui_lib_class_sel_data_s* const m_record;
    RSET** const m_result;
    UI_LIB_app* m_tree = nullptr;
};

}  // namespace

int ClassSelection::run() {
    if (m_result) *m_result = nullptr;
    int response = 0;
    while (response != MT_OK && response != MT_CANCEL && response != MT_BACK) {
        response = mtDialogExtended(m_record->cue ? nat110(m_record->cue) : nat110("Select a class"),
                                    nat110("Library Class Selection"), make_items());
        OM_delete_object(std::exchange(m_tree, nullptr));
    }
    return response;
}

MT_items ClassSelection::make_items() {
    MT_items items{{MT_GROUP, nat110("Class to Search")}, {MT_TREE}, {MT_GROUP_END}};
    if (m_record->mode == 1) {
        const auto count_matches = [this](DLG_cb_data_s* dialog, auto*) { count(dialog); };
        items.insert(items.end(),
                     {{MT_GROUP, nat110("Actions")},
                      {MT_BUTTON, "", MT_attribute(MT_BITMAP, "questionmark"), MT_on(MT_ACTIVATED, count_matches)},
                      {MT_LABEL, nat110("Count Matches"), MT_attribute(MT_IN_ROW_OF, count_button)},
                      {MT_GROUP_END},
                      {MT_OK_CB, [this](auto*, auto*) { return find_records(); }}});
    }
    items.push_back({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }});
    items.push_back({MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 1, 1)});
    if (m_record->appl_cb)
        items.push_back(
            {MT_APPROVE_CB, [this](DLG_cb_data_s* dialog, auto*) { return m_record->appl_cb(dialog, m_record) == 1; }});
    if (m_record->appl_event_cb)
        items.push_back({MT_PANIC_CB, [this](DLG_cb_data_s* dialog, QDUI_value_cb_s* event) {
                             if (event->item == application_event) m_record->appl_event_cb(dialog, m_record, event);
                         }});
    return items;
}

void ClassSelection::start(DLG_cb_data_s* dialog) {
    const DBC& library = *m_record->dbc;
    const auto& subclasses = library.AskSubclasses(m_record->root_class);
    const char* top = subclasses.size() == 1 ? subclasses.front() : nullptr;
    offer_actions(dialog, m_record, is_searchable(library, top));
    m_tree = UI_LIB_appFactory::create(MT_ask_tree_control(dialog, tree_item), dialog, m_record, top,
                                       top ? nat110(library.AskClassLabel(top)) : "ROOT");
}

void ClassSelection::count(DLG_cb_data_s* dialog) {
    const std::unique_ptr<QRY_trans, void (*)(OM::Object*)> query(QRY_transFactory::transient_query(),
                                                                  OM_delete_object);
    part_library::try_to(nat110("Count Matches"), [&] {
        const int matches = query->Count(m_record->dbc, m_record->selected_class);
        mtChangeItemLabel(dialog, count_label, UString::format(nat110("Count Matches (%d)"), matches).to_locale());
    });
}

bool ClassSelection::find_records() {
    const std::unique_ptr<QRY_trans, void (*)(OM::Object*)> query(QRY_transFactory::transient_query(),
                                                                  OM_delete_object);
    part_library::try_to(nat110("Count Matches"), [&] {
        *m_result =
            part_library::execute(
                *query, *m_record->dbc, m_record->selected_class,
                {nat110("Executing database query"),
                 nat110("Count Matches"),
                 {UString::format(nat110("The number of matches is greater than %d."), CCD_ask_library_object_limit())
                      .to_locale(),
                  nat110("Do you want to continue?")}})
                .release();
    });
    return *m_result;
}

int UI_LIB_class_sel_dialog(ui_lib_class_sel_data_s* record, RSET** result) {
    return ClassSelection(record, result).run();
}
