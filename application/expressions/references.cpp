// The dialogs that find something for a formula to refer to: an attribute, and a value that is to become a text.
#include "application/expressions/references.h"

#include "application/expressions/changes.h"
#include "application/start.h"
#include "modelaid/reference_commands.h"
#include "modelstore/displayable.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_queries.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "scriptrec/expression.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel.h"

using QDS::EXP_generic;
using QDS::Gateway::AttributePropertiesDialogData;
using QDS::ModlUtilsJA::RelationshipsData;

// ---- Attributes ----
static tag_t pick_owner() {
    QDUI_selection_s selection;
    SEL_enable_all_std_types(&selection.filter);
    SEL_enable_all_faces(&selection.filter);
    SEL_enable_all_edges(&selection.filter);
    selection.scope = SEL_SCOPE_WORK_PART;
    // The first pick ends the dialog as OK would, so no second click is needed.
    selection.callback = [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, MT_OK); };
    const MT_item_s only_cancel{MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 1)};  // the pick is the OK
    const int response =
        mtDialogExtended("Pick the object", "Attribute", {{MT_SELECTION, "", &selection}, only_cancel});
    // The tag is copied before the list is freed below. Anything but a pick gives NULL_TAG, which
    // choose_attribute takes as a cancel.
    const tag_t owner = response == MT_OK && !selection.selected.empty() ? selection.selected.back().tag : NULL_TAG;
    SEL_free_list(&selection.selected);
    return owner;
}

static int choose_attribute(const UIFW_start_s& start) {
    // These are references into the caller's data, so assigning to owner and title is how the
    // answer gets back.
    auto& [owner, title] = *static_cast<AttributePropertiesDialogData*>(start.object);
    // The pick is asked for only when the caller has not named an object already.
    if (!owner) owner = pick_owner();
    if (!owner) return MT_CANCEL;
    // Those of a component are its instance's, which the expression then follows.
    if (const auto* shown = PART_ask_shown<QDS::RM_object>(owner)) owner = shown->tag();
    MT_rows titles;
    // An object that cannot carry attributes gives null here and ends with the same message as one
    // that has none.
    if (const auto* attributed = RM_ask_attributed(owner))
        for (const auto& attribute : attributed->GetUserAttributes()) titles.push_back(attribute.title);
    if (titles.empty()) {
        mtErrorDialog("Attribute", {OM_ask_user_name(owner) + " has no attributes."});
        return MT_CANCEL;
    }
    // The first title is preselected. The list is not empty at this point, so row 0 exists.
    int row = 0;
    const int response = mtDialogExtended("", "Attribute", {{MT_LIST, "Attribute", &row, titles}});
    // On cancel the caller's title stays as it was.
    if (response == MT_OK) title = titles.at(row);
    return response;
}

// ---- Formatted values ----
static int choose_formatted(const UIFW_start_s& start) {
    constexpr const char* title = "Formatted Expression";
    auto* data = static_cast<RelationshipsData*>(start.object);
    // Row is an index into this vector, so the order must stay the same until create has read it.
    const std::vector<EXP_generic*> listed = EXP_ask_sorted_exps_w_gexp(data->part, EXP_expression_c, EXP_by_name);
    int row = -1;
    std::string format = "%.2f";
    const auto create = [&](auto*, auto*) {
        // OK without a chosen row is accepted, but makes nothing and leaves data->expression
        // untouched.
        if (row < 0) return true;
        // If the next name is p7, the format %.2f and the chosen expression width, this gives
        // p7=format(..., width), with the format written in between as to_formula puts it.
        const std::string assignment = EXP_ask_next_ustring_name_of_exp(data->part) + "=format(" +
                                       QDS::Formula::to_formula(format) + ", " + listed[row]->GetVarName() + ")";
        const int error =
            OrvaneOpen::ExpressionCollection.Create.journalled(data->part, assignment, "String", &data->expression);
        // After an error the answer is false, so the OK is refused and the user can correct the
        // format.
        if (error) EXP_UI_show_error_box(title, error);
        return !error;
    };
    return mtDialogExtended(
        "Choose the value to write out", title,
        {{MT_LIST, "Expressions", &row, rows_of(listed)}, {MT_TEXT, "Format", &format}, {MT_OK_CB, create}});
}

void register_reference_commands() {
    // Each command is registered under the constant of its data type, and its handler casts
    // start.object to that same type. The two must be changed together.
    UIFW_register_command(AttributePropertiesDialogData::command, choose_attribute);
    UIFW_register_command(RelationshipsData::command, choose_formatted);
    register_interpart_command();
}

static const SessionStep step{{.name = "references of formulas", .start = register_reference_commands}};
