#include "qdutilsint/nav/Nav_NavigatorCommand.h"

#include "qdutilsint/nav/Nav_Navigator.h"
#include "qdutilsint/nav/Nav_NavigatorColumn.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "src/nav/Nav_Internal.h"
#include "undoledger/undo.h"
#include "widgetry/session/qdui.h"

namespace QDS::Nav {

static const char source[] = "Nav_NavigatorCommand";
static const OM::Class<NavigatorCommand, OM::MethodicObject> command_class{"QDS::Nav::NavigatorCommand", schema, 0x4a,
                                                                           OM::window};
static const OM::Class<FreezeColumns, NavigatorCommand> freeze_class{"QDS::Nav::FreezeColumns",
                                                                     "QDS::Nav::NavigatorCommands", 0};
static const OM::Class<UnFreezeColumns, NavigatorCommand> unfreeze_class{"QDS::Nav::UnFreezeColumns",
                                                                         "QDS::Nav::NavigatorCommands", 1};

// ---- Any command ----
void NavigatorCommand::InitCreate(NavigatorView* view, int commandId, const UString& name) {
    m_view = view;
    m_nCommandID = commandId;
    SetCommandName(name);
    SetIsUndoable(true);
    SetUndoName(name);
}

void NavigatorCommand::cascade_destroy() {
    m_view = nullptr;
    MethodicObject::cascade_destroy();
}

NavigatorView* NavigatorCommand::GetView() const { return m_view; }

bool NavigatorCommand::IsChecked(NavigatorView*, NavigatorColumn*) { return false; }
bool NavigatorCommand::IsAvailable(NavigatorView* view, NavigatorColumn*) { return !m_view || m_view == view; }
bool NavigatorCommand::CanExecute(NavigatorView* view, NavigatorColumn* column) {
    return IsAvailable(view, column) && (!m_view || m_view == view) && !QDUI_is_da2_open();
}

bool NavigatorCommand::Execute(NavigatorView* view, NavigatorColumn* column, INavigatorItem* item) {
    ERROR_check(!m_strUndoName->empty(), source, "!this->GetUndoName().empty()");
    if (!m_bCanUndo) return ExecuteAndReport(view, column, item);
    UNDO_change change(m_strUndoName->c_str());
    if (!ExecuteAndReport(view, column, item)) return false;
    change.keep();
    return true;
}

bool NavigatorCommand::ExecuteAndReport(NavigatorView* view, NavigatorColumn* column, INavigatorItem* item) try {
    m_targetItem = item;
    try {
        return DoExecute(view, column);
    } catch (...) { ERROR_rethrow_severe(source); }
} catch (const Error::Severe& error) {
    mtErrorDialog(m_strCommandName, {*error.what() ? error.what() : ERROR_decode(error.GetCode())});
    return false;
}

bool NavigatorCommand::DoExecute(NavigatorView*, NavigatorColumn*) {
    raise_abstract(this, "NavigatorCommand::DoExecute");
}

// ---- Freezing columns ----
static int count_up_to(NavigatorColumn* column) { return column->ask_tl_column() + 1; }
static bool is_last_frozen(const NavigatorView* view, NavigatorColumn* column) {
    return view->GetFrozenColumns() == count_up_to(column);
}

static void freeze(NavigatorView* view, int count) {
    view->SetFrozenColumns(count);
    if (Navigator* navigator = view->GetNavigator()) navigator->SynchronizeFrozenColumns(view);
}

bool FreezeColumns::IsAvailable(NavigatorView* view, NavigatorColumn* column) {
    return column && (view->GetFrozenColumns() == 0 || !is_last_frozen(view, column));
}
bool FreezeColumns::CanExecute(NavigatorView* view, NavigatorColumn* column) {
    return column && !is_last_frozen(view, column);
}
bool FreezeColumns::DoExecute(NavigatorView* view, NavigatorColumn* column) {
    if (column) freeze(view, count_up_to(column));
    return column;
}

bool UnFreezeColumns::IsAvailable(NavigatorView* view, NavigatorColumn* column) {
    return column && view->GetFrozenColumns() != 0 && is_last_frozen(view, column);
}
bool UnFreezeColumns::CanExecute(NavigatorView* view, NavigatorColumn* column) {
    return column && is_last_frozen(view, column);
}
bool UnFreezeColumns::DoExecute(NavigatorView* view, NavigatorColumn* column) {
    if (column) freeze(view, 0);
    return column;
}

FreezeColumns* FreezeColumnsFactory::Create(NavigatorView* view, UI_CAMM_button_id_t commandId, const UString& name) {
    auto* command = OM_create_object<FreezeColumns>();
    command->InitCreate(view, commandId, name);
    return command;
}

UnFreezeColumns* UnFreezeColumnsFactory::Create(NavigatorView* view, UI_CAMM_button_id_t commandId,
                                                const UString& name) {
    auto* command = OM_create_object<UnFreezeColumns>();
    command->InitCreate(view, commandId, name);
    return command;
}

}  // namespace QDS::Nav
