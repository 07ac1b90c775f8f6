// A reference to one expression of another part, or an override of it.
#include "corebase/error.h"
#include "corebase/localize.h"
#include "modelaid/prod_int.h"
#include "modelaid/prod_int_driven.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "occtree/occ.h"
#include "qdutilsint/expressions/exp_links.h"
#include "scriptrec/expression.h"
#include "src/expressions/exp_link_parts.h"
#include "src/expressions/exp_private.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"

using OrvaneOpen::ExpressionCollection;
using QDS::EXP_generic;
using QDS::UString;

constexpr char source_file[] = "exp_ui_int_utils";

constexpr QDS::System::L10N::Localizer localize{source_file, "Tools->Expressions"};

// ---- Choosing the expression ----
static bool may_override(tag_t other, const edit_exp_data_s* data) {
    // Three conditions must hold together: the work part has an occurrence tree, the other part
    // lies below it, and the record's original name does not already belong to an expression. An
    // override is thus offered for components of the work part and not while an existing
    // expression is being edited.
    const tag_t work = CONTEXT_ask_work_part();
    return OCC_ask_root_of_occ_part(work) && OCC_is_descendant(other, work) &&
           !EXP_generic_ask_exp_of_var_no_foreign(EXP__ask_record_part(data), data->orig_name);
}

// Filtering happens here, before the rows are built, because choose_expression uses the row number
// as an index into this list.
static std::vector<EXP_generic*> ask_candidates(tag_t part, EXP_sort_t order) {
    std::vector<EXP_generic*> candidates = EXP_ask_sorted_exps_w_gexp(part, EXP_generic_c, order);
    std::erase_if(candidates, [part](const EXP_generic* expression) {
        return EXP__is_foreign_name(EXP_GetLhsString(expression)) ||
               (PROD_INT_is_prod_int_enabled() && !PROD_INT_is_prod_int_selectable(part, expression->tag()));
    });
    return candidates;
}

static int choose_expression(const std::vector<EXP_generic*>& candidates, bool units_differ, bool override_allowed,
                             edit_exp_data_s* data, EXP_generic** chosen, bool* converts_units) {
    MT_rows rows;
    // One row per candidate in the same order, so row 2 is candidates[2]. Line breaks are trimmed
    // so that a formula of several lines fits in its row.
    for (const EXP_generic* expression : candidates) rows.push_back(EXP_trim_newlines(EXP_get_assignment(expression)));
    int row = EXP_no_index;
    // OK stays off until an expression is picked, since row starts without an index and there
    // would be nothing to link to.
    const auto start = [](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, false);
        mtChangeNavButtonSensitivity(dialog, MT_BACK_BUTTON, true);
    };
    // Runs on each change of the selection. Conversion is switched on only if the parts' units
    // differ and the choice is a number without a unit of its own. A length that carries its unit
    // needs no factor, while a bare 5 from an inch part would otherwise be read as 5 in a metric
    // one.
    const auto choose = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        *chosen = row >= 0 ? candidates[row] : nullptr;
        *converts_units = units_differ && *chosen && EXP__is_number_type(*chosen) && !(*chosen)->GetUnit().IsValid();
        // The toggle is looked up by the address of the variable it is bound to, so the same
        // pointer must be passed here and in the list of items below.
        const int toggle = MT_find_item(dialog, converts_units);
        mtSetItemValue(dialog, toggle, nullptr);
        mtChangeItemSensitivity(dialog, toggle, *converts_units);
        mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, *chosen);
    };
    return mtDialogExtended(nat110("Choose expression to reference to"), nat110("Create Single Interpart Expression"),
                            {{MT_LIST, "Expressions", &row, rows, MT_on(MT_CHANGED, choose)},
                             {MT_TOGGLE, "Convert Units", converts_units, MT_attribute(MT_SENSITIVE, units_differ)},
                             {MT_TOGGLE, "Override Expression in Component Part", &data->override_in_component,
                              MT_attribute(MT_SENSITIVE, override_allowed)},
                             {MT_START_CB, start}});
}

// ---- Making the reference ----
namespace {
// Travels by pointer through the steps that make the reference. Each step that renames the
// expression also updates the reference, so that make_link ends up with the final name.
struct Link {
    EXP_generic* source;
    tag_t interface = NULL_TAG;  // the entry of a product interface that stands for the source
    std::string reference{};     // what a formula says for it
    bool replaces = false;       // the one that was being edited, so that there is nothing to insert
};
}  // namespace

static Link find_source(EXP_generic* chosen) {
    EXP_generic* driven = PROD_INT_AskDrivenExpOfSourceExp(chosen);
    const tag_t output = PROD_INT_AskProductInterfaceOfDrivenExp(driven);
    // The driven expression takes the place of the chosen one only if there is one and its
    // interface entry is an output. Otherwise the chosen one stays the source, with its own entry
    // if it has any.
    if (driven && PROD_INT_IsOutputOfInterfaceUsageType(output)) return {driven, output};
    return {chosen, PROD_INT_AskProductInterfaceOfDrivenExp(chosen)};
}

static int rename(tag_t part, tag_t expression, const std::string& name, Link* link) {
    link->reference = name;
    return EXP__journal_collection_edit(part, expression, name);
}

// Creates the reference and, if the expression being edited is itself a reference, lets the new
// one take its place and name. Say p1 is edited and the new one is called p5: formulas that use p1
// are led to p5, p1 is deleted, and p5 is renamed to p1.
static int refer(tag_t part, const std::string& edited_name, Link* link) {
    if (const int error = ExpressionCollection.CreateInterpart.journalled(part, link->source->tag(), &link->reference))
        return error;
    const EXP_generic* old = EXP_generic_ask_exp_of_var(part, edited_name);
    const EXP_generic* made = EXP_generic_ask_exp_of_var(part, link->reference);
    // An edited expression that is not a reference is left alone, and the new name goes into its
    // formula instead.
    link->replaces = old && made && EXP_jq_is_rhs_interpart_exp(old);
    // If the old and the new are the same expression there is nothing to swap, and deleting the
    // old one would delete the reference itself.
    if (!link->replaces || made == old) return 0;
    if (const int error = ExpressionCollection.ReplaceReferences.journalled(part, edited_name, link->reference))
        return error;
    // Must come after the references have been moved, so that none is left pointing at the deleted
    // expression, and before the rename, which needs the name to be free.
    if (const int error = ExpressionCollection.Delete.journalled(part, old->tag())) return error;
    return rename(part, made->tag(), edited_name, link);
}

// An override is called after what it overrides, whatever the interface says.
static int take_name_of_interface(tag_t part, Link* link) {
    const EXP_generic* made = EXP_generic_ask_exp_of_var(part, link->reference);
    // Does nothing without an interface entry, without an expression of that name, or for an
    // override, which keeps the name it was given.
    if (!link->interface || !made || EXP_jq_is_lhs_interpart_exp(made)) return 0;
    const std::string name = PROD_INT_ask_tag_name(link->interface);
    // A name already taken in the part is not an error: the reference keeps the name it has. As
    // this runs after refer, a free interface name also replaces the name of the edited
    // expression.
    return EXP_generic_ask_exp_of_var(part, name) ? 0 : rename(part, made->tag(), name, link);
}

static bool make_expression(const edit_exp_data_s* data, Link* link) {  // false when the user has been told why not
    const tag_t part = CONTEXT_ask_work_part();
    const EXP_generic* source = link->source;
    const bool overrides = data->override_in_component;
    // Checked before anything is created, so a refusal leaves the part unchanged.
    if (overrides &&
        (EXP_jq_is_measure_exp(source) || EXP_jq_is_attribute_exp(source) || EXP_jq_is_rhs_interpart_exp(source))) {
        mtErrorDialog(
            nat110("Expressions"),
            {localize("InvalidIpeReferences",
                      "Cannot override interpart expression, measurement or attribute expression in component:"),
             EXP_GetLhsString(source)});
        return false;
    }
    int error = overrides ? ExpressionCollection.CreateOverride.journalled(part, source->tag(), &link->reference)
                          : refer(part, data->interpart_name, link);
    if (!error) error = take_name_of_interface(part, link);
    // The error is shown here, with the name of the source, so the caller only has to stop.
    if (error) EXP__show_error_lines(error, EXP_GetLhsString(source));
    return !error;
}

static std::string in_units_of_other_part(const std::string& reference, tag_t own_part) {
    // Presumes that the other part uses the other of the two units, so it may be called only when
    // the units differ. In a metric part p5 becomes inch(p5), because its bare number counts
    // inches.
    return UString::format(PART_ask_units(own_part) == PART_metric ? "inch(%U)" : "mm(%U)", reference).to_locale();
}

static bool make_link(EXP_generic* chosen, bool converts, edit_exp_data_s* data) {
    constexpr std::size_t longest_formula = 1024;
    // Stays unkept on each early return below, so that a reference made for a formula that is then
    // refused does not remain as a result of the action.
    UNDO_change change(localize("Expression_Interpart_Mark_Name", "Interpart Entrapment").c_str(), UNDO_hidden);
    Link link{chosen};
    // Either an expression is created in the work part to stand for the source, or the formula
    // names the source directly by part and expression, and nothing is created.
    if (EXP_interpart_options().as_expressions) {
        link = find_source(chosen);
        // Formula and units are recorded before make_expression runs, since the override may
        // change what the source reports. They are handed to the record only after it has
        // succeeded.
        EXP_overridden_s former{link.source->tag(), link.source->GetFormula(), link.source->GetPlainUnits()};
        if (!make_expression(data, &link)) return false;
        if (data->override_in_component) data->overridden = std::move(former);
    } else {
        const std::string part = QDS::ExpJq::AskNameOfPart(chosen->GetPart()->tag(), EXP__ask_record_part(data));
        link.reference = EXP_generate_foreign_name_with_quotes(part, EXP_GetLhsString(chosen));
    }
    if (data->override_in_component) {
        data->link_object = link.source;
    } else {
        // Conversion wraps the reference in a formula, so it does not apply to an override, which
        // has taken the other branch.
        if (converts) link.reference = in_units_of_other_part(link.reference, EXP__ask_record_part(data));
        if (UString(data->cur_formula + link.reference).size() > longest_formula) {
            EXP__report_string_too_long(data->cur_formula, link.reference);
            return false;
        }
    }
    // Reached only when the reference exists and the length has been accepted.
    change.keep();
    // A reference that took over the edited expression is already in place, so the list is rebuilt
    // and the formula in the record is left alone.
    if (link.replaces)
        EXP__RegenExpList(false);
    else
        data->cur_formula = link.reference;
    return true;
}

// A ratio is the same in all units, and so is what the dialog has without any.
static bool wants_unit(const edit_exp_data_s* data) {
    // Without a dialog there is no measure to look at, so a unit is assumed to matter.
    if (!data->dialog) return true;
    return data->value_type == EXP_generic::Number &&
           EXP__ask_dialog_measures().at(data->measure_index) != MEASURE_UNITLESS;
}

int EXP__create_single_interpart_expression(tag_t component_part, edit_exp_data_s* data) {
    const bool units_differ =
        wants_unit(data) && PART_ask_units(EXP__ask_record_part(data)) != PART_ask_units(component_part);
    const bool override_allowed = may_override(component_part, data);
    // Clears a choice left from an earlier part, because the insensitive toggle would not let the
    // user take it back.
    if (!override_allowed) data->override_in_component = 0;
    const std::vector<EXP_generic*> candidates = ask_candidates(component_part, data->sort_type);
    if (candidates.empty()) {
        mtMessage(nat110("Reference Interpart Expression"),
                  {nat110("The part you have chosen does not contain any expressions that can be used for Interpart "
                          "expressions.")});
        // Sends EXP__create_link back to the choice of a part, so the user can try another one.
        return MT_BACK;
    }
    EXP_generic* chosen = nullptr;
    // Only a starting value: the callback sets it again for each picked expression, and it counts
    // only where the units differ.
    bool converts_units = true;
    const int response = choose_expression(candidates, units_differ, override_allowed, data, &chosen, &converts_units);
    if (response != MT_OK || !chosen) return response;
    // A failed link has already been reported, so it too leads back to the choice of a part.
    return make_link(chosen, units_differ && converts_units, data) ? MT_OK : MT_BACK;
}

// Repeats until a link is made or the user gives up. Back and Cancel in the part chooser both end
// it, while Back from the expression list returns to the chooser. Responses other than Back and
// Cancel count as OK.
int EXP__create_link(edit_exp_data_s* data) {
    for (std::string file;;) {
        const MENU_return_code_t code =
            EXP__choose_part(nat110("Select component part to reference to or choose a part using the dialog"), &file);
        if (code == MENU_BACK || code == MENU_CANCEL) return MT_CANCEL;
        if (code != MENU_OK)
            ERROR_internal(source_file, __LINE__, "Unexpected response in cre_inter_part_reference_dialog");
        // OK without a file is not an error; the chooser simply comes up again.
        if (file.empty()) continue;
        const int response = EXP__create_single_interpart_expression(PART_ask_part_of_filename(file), data);
        if (response != MT_BACK) return response == MT_CANCEL ? MT_CANCEL : MT_OK;
    }
}
