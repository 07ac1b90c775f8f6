// What no test may leave open.
#include "modelstore/local_update.h"
#include "modelstore/update_lock.h"
#include "qdutilsint/help/help.h"
#include "scriptrec/jam.h"
#include "tests/support/checks.h"
#include "undoledger/undo.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/session/special_modes.h"
#include "widgetry/windows/frame.h"

static const MustBeClosed brackets[] = {
    {"a hidden undo mark", [] { return UNDO_QD_ask_latest_mark(UNDO_hidden) != UNDO_no_mark; }},
    {"a help context", [] { return HELP_kq_ask_current_context() != nullptr; }},
    {"a special function", qdUIisInSpecial},
    {"an extra-special function", QDUI_is_extra_special},
    {"a lock of the update", UPDATE_is_locked},
    {"a local update", UPDATE_is_local},
    {"the exception mode", [] { return MT_dialog_area().exception_level != 0; }},
    {"a lock of the undo button", is_undo_button_locked},
    {"the working indicator", MT_is_working_indicator_on},
    {"a pause of the journal", JAM_is_recording_paused},
    {"a command's own selection", PSCM_is_transient_selection_active},
    {"a scope of selection", [] { return SEL_ask_default_scope() != SEL_SCOPE_ANY_PART; }},
    {"a pushed selection", SEL_is_any_pushed},
    {"a context of the event loop", [] { return EVT_loop_ask_current_context() != EVT_usual_context; }},
};
