/*
 * The functions below the template log their own name through pending and hand back a fixed
 * answer. Inputs are ignored, and an operation passed in is not run. Output sets and the preview
 * vectors are emptied, gt311s and gt310s write 0, and other output arguments stay as the caller
 * left them.
 */
#include "pending.h"

#include <source_location>

#include "corebase/error.h"
#include "help.h"
#include "widgetry/mt.h"

// Logs the function that calls this, and gives back its answer: "cancelled", "none" or an error, never a success.
template <class Answer = int>
static Answer pending(Answer answer = {}, std::source_location place = std::source_location::current()) {
    // The default argument is evaluated at the call site, so the name logged is that of the
    // caller, not of pending.
    ERROR_lprintf("Not available yet: %s\n", place.function_name());
    return answer;
}

void HELP_display_current_context() { pending(); }

namespace QDS::UI::Comp {
tag_t GetInterpartParentOfLinkedEntity(UICOMP*, tag_t) { return pending(NULL_TAG); }
bool IsOutputOfPlexaOnFlyLCC(UICOMP*, tag_t) { return pending(false); }
tag_t GetInterpartParentFromLccOutput(UICOMP*, tag_t) { return pending(NULL_TAG); }
tag_t GetInterpartParentFromLinkFaceOutput(UICOMP*, tag_t) { return pending(NULL_TAG); }
tag_t GetInterpartParentFromLinkBodyOutput(UICOMP*, tag_t) { return pending(NULL_TAG); }
// The assignment replaces the set, so entries from before the call are dropped.
void GetLinkFaceOutputsFromParent(UICOMP*, tag_t, std::set<tag_t>& outputs) { outputs = pending<std::set<tag_t>>(); }
void GetLinkBodyOutputsFromParent(UICOMP*, tag_t, std::set<tag_t>& outputs) { outputs = pending<std::set<tag_t>>(); }
void GetLCCOutputsFromParent(UICOMP*, tag_t, std::set<tag_t>& outputs) { outputs = pending<std::set<tag_t>>(); }
}  // namespace QDS::UI::Comp

namespace QDS::GatewayUI::Autocomplete {
// The vector isn't cleared, so the caller sees whatever it held before.
void KQTATSearchDictionary(const UString&, const char*, std::vector<UString>&) { pending(); }
void KQTATSearchUserDictionary(const UString&, const char*, const UString&, std::vector<UString>&) { pending(); }
void KQTATSearchWXDictionary(const UString&, const char*, const UString&) { pending(); }
}  // namespace QDS::GatewayUI::Autocomplete

void gt311s(int* value) { *value = pending(0); }
void gt310s(int* value) { *value = pending(0); }
bool AUTOMTIV_init_ui(AUTOMTIV_product_t) { return pending(false); }
void MOM_TCL_add_ui_funcs_to_tcl(MOM_TCL*) { pending(); }
// The explicit int makes the template return int whatever the type of MT_CANCEL; layers isn't
// written.
int bui_Layer_ClassSelection(const char*, const char*, bool, bool*) { return pending<int>(MT_CANCEL); }
void UI_PREV_create_hires_model_view_previews(tag_t, int, int, std::vector<tag_t>& views,
                                              std::vector<QDS::UString>& names, std::vector<QDS::UString>& images) {
    views = pending<std::vector<tag_t>>();
    // With views emptied above, all three vectors end with the same size, 0.
    names.clear(), images.clear();
}

// MGW_ask_top_zorder returns this, so test for it before using the result as a window number.
constexpr int no_window = -1;
void MGW_process_focus_change(int, bool) { pending(); }
int MGW_ask_top_zorder() { return pending(no_window); }
bool MGW_set_work_to_top_zorder(bool) { return pending(false); }
void MGW_close(int, int, bool) { pending(); }
void MGW_close_via_macro(int, int) { pending(); }
void MGW_activate_window(int) { pending(); }
bool LAYUI_ask_float(int) { return pending(false); }
void MGW_undisplay_all_layouts_for_part(tag_t) { pending(); }
// Returns -1 without running operation, so whatever data points to is left untouched.
int MGW_do_operation_in_window(int, int (*)(int, void*), void*) { return pending(-1); }

void DLOG_activate_feedback() { pending(); }
void DLOG_disable_feedback() { pending(); }
int DLOG__get_qualifier(tag_t, bool, const QDS::Math::Point3&, bool) { return pending(0); }
int EXP__set_dialog_vis_if_up() { return pending(0); }
void EXP__clear_dialog_vis() { pending(); }
void DLOG__create_requirement_check(DLOG__measurement_data_s*) { pending(); }
void DLOG__update_measure_label_on_ok(DLOG__measurement_data_s*) { pending(); }
