// The browser itself, and how it follows the model.
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/om_log.h"
#include "dbw_details_appl.h"
#include "dbw_rules.h"
#include "dbw_startup.h"
#include "dbw_trees.h"
#include "modelstore/update.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "undoledger/undo.h"
#include "widgetry/selection/pscm.h"

namespace QDS {

constexpr const char* source = "dbw_dbw_definitions";
constexpr int first_menu_command = 12001;

static const OM::Class<DBW_dbw, QDTL_tree_list_application> dbw_class{"QDS::DBW_dbw", "QDS::DBW", 1,
                                                                      OM::ordinary | OM::window | OM::follower};

DBW_dbw* DBW_dbwFactory::Create() {
    auto* dbw = OM_create_object<DBW_dbw>();
    dbw->InitCreate();
    return dbw;
}

void DBW_dbw::InitCreate() {
    DBW__ask_module_root().SetCurrentDbw(this);
    DBW__register_selection_client();
    DBW_rulesFactory::Create(nullptr, this);
    details_application = DBW_details_applFactory::Create();
    DBW__register_callbacks();
}

void DBW_dbw::destroy() { ERROR_internal(source, __LINE__, "DBW_dbw__destroy NYI\n"); }
void DBW_dbw::unload() { ERROR_internal(source, __LINE__, "DBW_dbw__unload NYI\n"); }

std::string DBW_dbw::ShortName() { return nat110("DBW"); }
std::string DBW_dbw::LongName() { return nat110("Dependency Browser Window"); }

TL_menu_entry_s* DBW_dbw::GetContextMenu(TL_tree_list*, TL_cell_t, TL_point_s) {
    return DBW__make_export_menu(first_menu_command);
}
void DBW_dbw::FreeMenu(TL_menu_entry_s* menu) { QDTL_free_menu(menu); }
void DBW_dbw::OnMenuCommand(TL_tree_list* tree, TL_cell_t, int command, void*) {
    if (!DBW__run_export_command(tree, command, first_menu_command, "Dependencies"))
        ERROR_internal(source, __LINE__, "DBW background popup given unrecognised command %d\n", command);
}

void DBW_dbw::AddNodeToDBW(NAV_shared_node* node) { set_membership(node, this); }
void DBW_dbw::RemoveNodeFromDBW(NAV_shared_node* node) { set_membership(node, nullptr); }
std::vector<NAV_shared_node*> DBW_dbw::GetAllNodes() const { return ask_members(this); }
NAV_rules* DBW_dbw::AskRules() { return display_rules; }
void DBW_dbw::SetRules(DBW_rules* rules) { display_rules = rules; }

// ---- Changes of the model ----
template <auto react> static void* call(int, void*, void* dbw) {
    (static_cast<DBW_dbw*>(dbw)->*react)();
    return nullptr;
}
template <auto react> static void* call_with_tag(int, void* tag, void* dbw) {
    (static_cast<DBW_dbw*>(dbw)->*react)(*static_cast<tag_t*>(tag));
    return nullptr;
}
template <auto react> static int call_for_undo(int, void* dbw) {
    (static_cast<DBW_dbw*>(dbw)->*react)();
    return 0;
}

void DBW_dbw::DBW__register_selection_client() {
    const PSCM_registration_s registration{.notify = [](int reason, const SEL_selected_object_s* object) {
        if (DBW_dbw* dbw = DBW_get_current_dbw()) dbw->DBW__on_selection_event(reason, object ? object->tag : NULL_TAG);
    }};
    selection_client = PSCM_client_register(&registration);
}

void DBW_dbw::DBW__register_callbacks() {
    constexpr int listener_level = 5;
    Part::Context::AddContextEventListener(this, listener_level);
    UPDATE_add_start_cb(call<&DBW_dbw::DBW__on_update_start>, this);
    UPDATE_add_end_cb(call<&DBW_dbw::DBW__on_update_end>, this);
    PART_add_delete_part_cb(call_with_tag<&DBW_dbw::DBW__on_part_deleted>, this);
    // Undo could bring back the rows of the details, but not what their client keeps for them.
    UNDO_QD_register_misc_cb(UNDO_before_undo, UNDO_any_mark, UNDO_any_visibility,
                             call_for_undo<&DBW_dbw::DBW__clear_details>, this, nullptr);
    UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, call_for_undo<&DBW_dbw::DBW__on_undo>,
                             this, nullptr);
}

void DBW_dbw::DBW__on_update_start() {
    if (UPDATE_is_list_empty() && UPDATE_is_delete_list_empty()) return;
    if (!GetPersistentMode()) ClearHistory();
}

// The rows of the dependency trees are their clients' to keep up to date.
void DBW_dbw::DBW__on_update_end() {
    if (const tag_t shown = OM_ask_object_tag(details_root_entity)) {
        DBW__clear_details();
        DBW__fill_details(shown);
    }
    if (GetPersistentMode()) Repair();
}

void DBW_dbw::DBW__on_part_deleted(tag_t part) {
    if (GetPersistentMode()) OnPartClose(part);
}

// The store has restored rows, root and history, but neither the buttons nor the selection.
void DBW_dbw::DBW__on_undo() {
    Repair();
    show_display_mode();
    RefreshDBWAndDetails();
}

// What was made since the mark is gone, while the rows are still there.
void DBW_dbw::on_outlived_undo() { root_entity = nullptr; }

void DBW_dbw::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    QDTL_tree_list_application::on_reference_deleted(holder, attribute, referenced, action);
    constexpr int dealt_with = 1;
    if (attribute == root_entities.id() && referenced) {
        OnDirectObjectDelete(referenced->tag());
        if (GetPersistentMode()) *action = dealt_with;
    }
    if (attribute == details_root_entity.id()) DBW__clear_details();
    if (attribute != root_entity.id()) return;
    DBW__clear_trees();
    if (!GetPersistentMode()) ClearHistory();
}

void DBW_dbw::OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) {
    if (!event->IsPreNotificationEvent()) return;
    if (event->IsRootPartChangeEvent()) OnPreChangeActiveRootPart();
    if (event->IsWorkPartChangeEvent()) OnPreChangeActiveWorkPart();
}

}  // namespace QDS
