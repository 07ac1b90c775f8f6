// Edit Object Display, and the dialog behind its Inherit button.
#include "application/command.h"
#include "modelstore/displayable.h"
#include "qdutilsint/object_display/bui_object_modify.h"
#include "widgetry/menus/uifw.h"

// Writes the chosen tag through start.chosen only on MT_OK. The response is returned in each case,
// so the caller can tell a choice from a cancelled dialog.
static int choose_object_to_inherit_from(const UIFW_start_s& start) {
    QDUI_selection_s selection{.mask = GIT_GCB_SINGLE_SELECTION, .scope = SEL_SCOPE_ANY_PART};
    SEL_enable_all_std_types(&selection.filter);
    SEL_enable_all_faces(&selection.filter);
    selection.filter_procedure = [](SEL_selected_object_s* object, auto*) {
        return RM_is_valid_displayable_entity(object->tag);
    };
    // The pick itself ends the dialog with MT_OK, so choosing takes a single click.
    selection.callback = [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, MT_OK); };
    const int response = mtDialogExtended(
        "Select the object to inherit from", "Inherit",
        {{MT_SELECTION, "Object", &selection}, {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 1)}});
    // The tag is copied out before the list of selected objects is freed below.
    if (response == MT_OK) *start.chosen = selection.selected.back().tag;
    SEL_free_list(&selection.selected);
    return response;
}
// The comma expression registers the function while static objects are initialized and then yields
// true; the variable is there only to make that happen.
static const bool registered = (UIFW_register_command("QDS::GatewayUI::Inherit", choose_object_to_inherit_from), true);

static const Command command{{.name = "Edit Object Display",
                              .menu = "Edit",
                              .help = "Changes the color, layer, lines and translucency of objects.",
                              .obstacle = needs_work_part,
                              .run = [] { BUI_modify_object(true); }}};
