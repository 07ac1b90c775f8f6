// The display objects and the settings of hints. Their glyphs are in hint_glyphs.cpp.
#include "qdutilsint/handles/DisplayUI_HandleHintUtililty.h"

#include <algorithm>

#include "corebase/env.h"
#include "corebase/error.h"
#include "modelstore/color.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "undoledger/undo.h"

namespace QDS::DisplayUI {

static constexpr const char* source = "DisplayUI_HandleHintUtililty";
// The starting value is the default of the settings struct, so ResetHintSettings, which passes an
// empty struct, asks for this same scale again.
static double scale = HandleHintUtililty::HandleHintSettings_s().scale;

// ---- Objects ----
static bool is_hint(tag_t hint) {
    return ERROR_check(DISP_OBJ_ask_owner(hint) == HandleHintUtililty::owner, source,
                       "DISP_OBJ_ask_owner( hintDispObjTag ) == 60");
}

// Without an object, or when it has no part, the root part of the context stands in; with no root
// part either, the result is NULL_TAG. The new object stays hidden until ShowHint, and its type is
// allocated for it alone.
tag_t HandleHintUtililty::CreateHintDisplayObject(const OM::Object* object, tag_t parent, void* appl_data) {
    tag_t part = object ? PART_ask_part_of_object(OM_ask_object_tag(object)) : NULL_TAG;
    if (!part) part = CONTEXT_ask_root_part();
    if (!part) return NULL_TAG;
    return DISP_OBJ_create_object(owner, parent ? parent : part,
                                  {.appl_data = appl_data,
                                   .hidden = true,
                                   .selectable = false,
                                   .type = DISP_OBJ_allocate_type(),
                                   .on_top = true,
                                   .show_through = true,
                                   .exempt_from_sectioning = true});
}

void HandleHintUtililty::DestroyHintDisplayObject(tag_t hint) {
    if (!DISP_OBJ_is_display_object(hint) || !is_hint(hint)) return;
    // The type has to be read while the object still exists, and is freed only after the object
    // that uses it is gone.
    const int type = DISP_OBJ_ask_type(hint);
    DISP_OBJ_delete_objects(1, &hint);
    DISP_OBJ_free_type(type);
}

void HandleHintUtililty::ShowHint(int colour, tag_t hint, const DISP_OBJ_views_of_interest_s& views) {
    constexpr int last_colour = 216;
    if (!hint || !ERROR_check(IsHandleHintEnabled(), source, "IsHandleHintEnabled()") || !is_hint(hint)) return;
    // Colours 0 to 216 are taken as given; others, such as -1 or 217, give way to the hint colour.
    DSS_OCL_set_override_color(hint, colour < 0 || colour > last_colour ? GetHintColor() : colour);
    DISP_OBJ_set_object_attr(hint, DISP_OBJ_hidden_attr | DISP_OBJ_views_attr, {.views = views, .hidden = false});
    DISP_OBJ_update_object_geometry(hint);
}

void HandleHintUtililty::ShowHint(int colour, tag_t hint, tag_t view) {
    using Views = DISP_OBJ_views_of_interest_s;
    ShowHint(colour, hint, Views{view ? Views::one_view : Views::all_views, view});
}

// ---- Settings ----
int HandleHintUtililty::GetHintColor() {
    constexpr double white = 0.3;  // its share
    double rgb[3];
    COLOR_ask_color_value(DISPLAY_handle_settings().preselection_colour, rgb);
    // Each component moves 30% of the way to white: 0 becomes 0.3, 0.5 becomes 0.65 and 1 stays 1.
    // The cap catches rounding above 1.
    for (double& part : rgb) part = std::min(1.0, (1 - white) * part + white);
    return UICO_ask_closest_color(0, rgb, 0);
}

bool HandleHintUtililty::IsHandleHintEnabled() { return DISPLAY_handle_settings().hints; }

void HandleHintUtililty::GetHintSettings(HandleHintSettings_s& settings) { settings.scale = scale; }

void HandleHintUtililty::SetHintSettings(const HandleHintSettings_s& settings) {
    constexpr double least = 0.25, most = 2;
    // Read once, on the first call, so a later change to the variable has no effect in the same
    // session.
    static const bool may_write = System::EnvironmentVariable("QDII_DISPLAY_DEBUG").IsEnabled();
    if (!may_write)
        ERROR_raise(no_write_privilege, source, __LINE__, "Handle hint settings can only be set in debug mode");
    // The old bytes must be saved before the assignment, or undo would bring back the new scale.
    UNDO_save_bytes(&scale, sizeof scale);
    // A scale of 0.1 becomes 0.25 and 3 becomes 2. A NaN fails the comparison and so ends up as 2.
    scale = settings.scale < most ? std::max(settings.scale, least) : most;
}

void HandleHintUtililty::ResetHintSettings() { SetHintSettings({}); }

}  // namespace QDS::DisplayUI
