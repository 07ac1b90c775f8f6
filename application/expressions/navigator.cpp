// The "Expression Navigator": a panel that lists all expressions of the work part, and stays open beside other
// commands.
#include "application/command.h"
#include "application/expressions/expressions_dialog.h"
#include "application/start.h"
#include "modelstore/context.h"
#include "modelstore/exp_queries.h"
#include "modelstore/update.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/expressions/exp_tree.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_navigators.h"
#include "widgetry/session/evt.h"
#include "widgetry/trees/uifw_navigator.h"

using namespace QDS;

// A tag rather than a pointer: once the panel is deleted, looking it up finds nothing, so nobody
// has to reset it.
static tag_t window_owner = NULL_TAG;  // the panel goes with it

namespace {

// A tree of expressions that runs on the same kind of record as the dialog. Updates, undo and
// edits of cells only set m_stale; an event that comes when no modal dialog is up then calls
// refill(), which clears it.
class ExpressionNavigator final : public UICOMP {
public:
    void InitCreate(QDTL_tree_list_manager* window);
    void SaveDialogMemory() override { m_app->UpdateRegistry(); }

private:
    void cascade_destroy() override;
    void allow_cell_edits();
    void follow_model();
    void refill();

    QDTL_tree_list_manager* m_window = nullptr;
    EXP_UI_app* m_app = nullptr;  // lives as long as its tree
    edit_exp_data_s m_data{};
    // The callbacks hold the address of this flag, so they must be unregistered before the object
    // goes.
    bool m_stale = false;
    CALLBACK_registration m_on_update;
    int m_on_undo = 0, m_on_event = 0;
};

const OM::Class<ExpressionNavigator, UICOMP> navigator_class{EXP_MGR_navigator_command, "QDS::DlogUI", 1, OM::window};

}  // namespace

void ExpressionNavigator::InitCreate(QDTL_tree_list_manager* window) {
    m_window = window;
    m_data.show_locked = true;
    TL_tree_list* tree = window->CreateTreeList();
    window_owner = tree->GetTreeOwner()->tag();
    // The tree's app is given the address of the record, so the record has to live as long as the
    // tree. The calls below that use m_app depend on this one.
    EXP__create_tree_app(tree, nullptr, &m_data, true, &m_app);
    tree->SetColumnData(EXP_column_group, {.mask = TL_column_shown, .shown = true});  // it has no folders
    window->SetCurrentTreeList(tree);
    allow_cell_edits();
    follow_model();
    refill();
}

void ExpressionNavigator::cascade_destroy() {
    // The callbacks go first, because they point into this object. Releasing the tree ends m_app
    // as well, so nothing may use it afterwards, and the base class comes last.
    m_on_update.reset();
    UNDO_QD_unregister_misc_cb(m_on_undo);
    EVT_remove_event_cb(m_on_event);
    m_window->ReleaseTreeList(m_app->AskTree());
    UICOMP::cascade_destroy();
}

void ExpressionNavigator::allow_cell_edits() {
    m_data.may_edit_cell = [this](const EXP_generic* expression, long column) {
        // No cell can be edited while a modal dialog is up, whatever may_edit_cell() would say.
        return !EVT_loop_ask_modal_level() && may_edit_cell(&m_data, expression, column);
    };
    m_data.edit_cell = [this](EXP_generic* expression, long column, const std::string& text) {
        m_data.undo_mark_set = false;  // each is a step of undo
        // Set whether or not the edit is accepted, so that after a refusal too the rows are made
        // from the model again.
        m_stale = true;
        return edit_cell(&m_data, expression, column, text);
    };
}

// The rows are made anew once a command is over, however many changes it has made.
void ExpressionNavigator::follow_model() {
    // These lambdas capture nothing, since they are passed as plain function pointers; the flag
    // reaches them as an untyped pointer. They leave the tree alone, as an update or an undo may
    // still be under way.
    const CALLBACK_fn_t updated = [](int, void*, void* stale) -> void* {
        *static_cast<bool*>(stale) = true;
        return nullptr;
    };
    const UNDO_misc_cb_t undone = [](int, void* stale) {
        *static_cast<bool*>(stale) = true;
        return 0;
    };
    m_on_update.reset(UPDATE_add_end_cb(updated, &m_stale));
    UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, undone, &m_stale, &m_on_undo);
    m_on_event = EVT_add_event_cb([this] {
        m_stale |= EXP_MGR_is_dialog_up() || m_data.part != CONTEXT_ask_work_part();  // its groups need no update
        // While a modal dialog is up the flag stays set, and the first event after it fills the
        // panel.
        if (m_stale && !EVT_loop_ask_modal_level()) refill();
    });
}

void ExpressionNavigator::refill() {
    m_stale = false;
    m_data.part = CONTEXT_ask_work_part();
    // The old rows go before the part is checked, so without a work part the panel is empty
    // instead of showing the last one.
    m_app->ClearTree();
    if (!m_data.part) return;
    int index = 0;
    for (EXP_generic* expression : EXP_ask_sorted_exps_w_gexp(m_data.part, EXP_generic_c, EXP_by_name))
        EXP__add_node(m_app, index++, false, expression, nullptr, nullptr);
}

// ---- The command ----
static void register_navigator() {
    UIFW_ask_uifw()->RegisterNavigator(EXP_MGR_navigator_command, [](unsigned, QDTL_tree_list_manager* window, auto*) {
        auto* navigator = OM_create_object<ExpressionNavigator>();
        navigator->InitCreate(window);
        return navigator;
    });
    EXP_MGR_register_navigator();
}

static const MT_navigator_s& offered() {
    // The result is used without a check, so this may be called only when is_available() has found
    // the navigator. The command's obstacle sees to that.
    return *std::ranges::find(MT_ask_navigators(), EXP_MGR_navigator_command, &MT_navigator_s::identifier);
}

static bool is_available() {
    return std::ranges::any_of(MT_ask_navigators(), [](const MT_navigator_s& navigator) {
        return navigator.identifier == EXP_MGR_navigator_command && navigator.is_available();
    });
}

static bool is_open() { return TAG_ask_pointer_of_tag(window_owner); }
static void close_navigator() { OM_delete_object(TAG_ask_pointer_of_tag(window_owner)); }

static std::string find_obstacle() {
    // An open panel comes first, because it can be closed even when a new one could not be opened.
    if (is_open() || is_available()) return "";
    return EXP_MGR_is_dialog_up() ? "Close the Expressions dialog first." : needs_work_part();
}

// Registered when the session starts; a panel that is still open is closed when it stops.
static const SessionStep step{{.name = "expression navigator", .start = register_navigator, .stop = close_navigator}};

static const Command command{{.name = "Expression Navigator",
                              .menu = "View",
                              .help = "Opens or closes the panel of the work part's expressions.",
                              .obstacle = find_obstacle,
                              .run = [] { is_open() ? close_navigator() : offered().create(); }}};
