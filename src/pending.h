// Functions that are called already and not built yet. Whoever builds one declares it in its own header and takes it
// out here and in pending.cpp.
#pragma once
#include "numerix/vec3.h"
#include "services/library_interfaces.h"

struct DLOG__measurement_data_s;

namespace QDS::UI::Comp {
tag_t GetInterpartParentOfLinkedEntity(UICOMP* block, tag_t target);
bool IsOutputOfPlexaOnFlyLCC(UICOMP* block, tag_t target);
tag_t GetInterpartParentFromLccOutput(UICOMP* block, tag_t output);
tag_t GetInterpartParentFromLinkFaceOutput(UICOMP* block, tag_t output);
tag_t GetInterpartParentFromLinkBodyOutput(UICOMP* block, tag_t output);
void GetLinkFaceOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
void GetLinkBodyOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
void GetLCCOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
}  // namespace QDS::UI::Comp

namespace QDS::GatewayUI::Autocomplete {
void KQTATSearchDictionary(const UString& text, const char* folder, std::vector<UString>& dictionaries);
void KQTATSearchUserDictionary(const UString& text, const char* folder, const UString& dictionary,
                               std::vector<UString>& words);
void KQTATSearchWXDictionary(const UString& text, const char* folder, const UString& object_type);
}  // namespace QDS::GatewayUI::Autocomplete

void gt311s(int* value);
void gt310s(int* value);
bool AUTOMTIV_init_ui(AUTOMTIV_product_t product);
void MOM_TCL_add_ui_funcs_to_tcl(MOM_TCL* scripting);
int bui_Layer_ClassSelection(const char* title, const char* cue, bool by_category, bool* layers);
void UI_PREV_create_hires_model_view_previews(tag_t part, int width, int height, std::vector<tag_t>& views,
                                              std::vector<QDS::UString>& names, std::vector<QDS::UString>& images);

void MGW_process_focus_change(int window, bool gained);
int MGW_ask_top_zorder();
bool MGW_set_work_to_top_zorder(bool on);
void MGW_close(int window, int mode, bool flag);
void MGW_close_via_macro(int window, int mode);
void MGW_activate_window(int window);
bool LAYUI_ask_float(int window);
void MGW_undisplay_all_layouts_for_part(tag_t part);
int MGW_do_operation_in_window(int window, int (*operation)(int window, void* data), void* data);

// Labels of measurements, and the qualifier that tells where an angle's object was picked.
void DLOG_activate_feedback();
void DLOG_disable_feedback();
int DLOG__get_qualifier(tag_t object, bool exact, const QDS::Math::Point3& point, bool reverse);
// The legacy expressions dialog steps aside for a measurement.
int EXP__set_dialog_vis_if_up();
void EXP__clear_dialog_vis();
void DLOG__create_requirement_check(DLOG__measurement_data_s* record);
void DLOG__update_measure_label_on_ok(DLOG__measurement_data_s* record);
