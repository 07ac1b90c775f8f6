// What the files of Edit Object Display share.
#pragma once
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "qdutilsint/display/DisplayUI_LineFontUI.h"
#include "qdutilsint/display/DisplayUI_LineWidthUI.h"
#include "qdutilsint/object_display/bui_object_modify.h"

namespace QDS::ObjectModify {

using Data = bui_object_modify_data_t;
using Values = bui_object_modify_type_t;

inline constexpr char source[] = "bui_object_modify", title[] = "Edit Object Display";

struct Reach {  // as last applied
    bool apply_to_all_faces = true, apply_to_owning_parts = false;
};
inline Reach session;

inline const RDEBUG_token traces{"BUI_object_modify", "Object Display", 1};
inline void trace(const char* format, auto... values) {
    if (traces.is_on()) ERROR_lprintf("%s\n", UString::format(format, values...).to_locale().c_str());
}
class Trace {  // of a function's beginning and end
public:
    explicit Trace(const char* function) : m_function(function) { trace("%s: entry", m_function); }
    ~Trace() { trace("%s: default exit", m_function); }
    Trace(const Trace&) = delete;

private:
    const char* const m_function;
};

// ---- bui_object_modify.cpp ----
void GetApplyToAllFaces();  // these two read the preference, the first time
void GetApplyToOwningParts();
// What the dialog and the ribbon both refuse. The dialog also replaces pieces of datums, and asks the assembly.
bool ObjectDisplayFilter(SEL_selected_object_s* object, QDUI_selection_s* selection);
int object_display_filter_proc(SEL_selected_object_s* object, QDUI_selection_s* selection);
bool is_in_locked_view(tag_t object);
DisplayUI::ILineFontUI* get_line_font_ui(bool refresh);
const DisplayUI::ILineWidthUI& get_line_width_ui();
int marker_to_point_symbol_option(int marker);
int point_symbol_option_to_marker(int option);

// ---- object_defaults.cpp ----
void init_ao_data_once();
// Merges the object's looks into one of the record's two sets; the first object's are taken over.
void bui_Object_LoadModifyDefaults(Data* data, Values* values, tag_t object);
void set_pole_knot_display_defaults(Data* data);

// ---- object_update.cpp ----
struct SplitObjects {
    std::vector<tag_t> ordinary, analysis;
};
SplitObjects break_out_ao_objects_to_modify(const SEL_list_s* list);  // without views and their own curves
void discard_unapplied_changes(Data* data);

// ---- object_dialog.cpp ----
enum Response { to_inherit, to_select_new };
int run_attributes_dialog(Data* data, const MT_attributes_s& attributes);
// Tells the user of a wrong layer or wrong grid counts, and resets them.
bool validate_layer_and_grid(Data* data);
bool confirm_color(Data* data);  // asks what a new colour calls for; false: it is not to be applied

}  // namespace QDS::ObjectModify
