/*
 * Lets the user drag an arrow to set the height of an extrusion, while the dialog's field, the
 * small field beside the arrow and the body keep in step. The field's text is the master: a drag
 * or a typed value is first entered there, and the arrow is then placed from it or beside it.
 * Placing the arrow also previews the body, by editing the expression and updating the part.
 * Lengths inside the handle are in the displayed part, and are divided by the length of a unit
 * whenever a formula is written. The destructor puts the former formula back if the preview is
 * still in the expression.
 */
#include "application/handles/height_handle.h"

#include <cmath>

#include "defaultset/format.h"
#include "featureops/modl.h"
#include "featureops/type_rules.h"
#include "gaugework/self_measure.h"
#include "modelaid/px.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_units.h"
#include "modelstore/update.h"
#include "tracer/em.h"
#include "undoledger/undo.h"
#include "widgetry/windows/gwif.h"

using namespace QDS::Part::Unit;
using QDS::Math::Point3, QDS::Math::Vector3;

// ---- Where it stands ----
std::unique_ptr<HeightHandle> HeightHandle::offer(const FEATURE_RECORD& feature, DLG_cb_data_s* dialog,
                                                  const DLOG_data_t* field) {
    const auto* extrusion = dynamic_cast<const MODL_feature*>(&feature);
    if (!extrusion || MODL_ask_rules(extrusion).stands_on != MODL_on_sketch) return nullptr;
    // Compares the expressions themselves, not their values: another field that happens to hold
    // the same number gets no handle.
    if (extrusion->GetExpression("height") != field->expression) return nullptr;
    if (EXP_is_rhs_locked(field->expression)) return nullptr;
    if (feature.GetPart()->tag() != CONTEXT_ask_work_part() || feature.GetParents().empty()) return nullptr;

    // The middle of the sketch, and the side from which its curves run counterclockwise.
    const std::vector<QDS::RM_entity*> curves = RM_ask_entities_of_feature(feature.GetParents().front()->tag());
    Vector3 sum, normal;
    for (const QDS::RM_entity* curve : curves) {
        if (curve->GetType() != RM_line || curve->IsAsleep()) return nullptr;
        const auto [start, end] = em20(curve->tag());
        // Only the start of each line is added, so in a closed outline every corner counts once. A
        // square with corners at 0 and 1 gives 0.5, 0.5 as its middle.
        sum = sum + (start - Point3());
        // The cross products add up to twice the enclosed area, along the normal. For the square
        // (0,0), (1,0), (1,1), (0,1) they are 0, 1, 1 and 0, so the sum is 2 along +z; run the
        // other way round, it is 2 along -z. This needs lines that follow one another head to
        // tail.
        normal = normal + VEC3_cross(start - Point3(), end - Point3());
    }
    // Products that cancel out give no direction, and so no handle. The test has to stay ahead of
    // the next line, which divides by the number of curves and takes the first of them.
    if (!VEC3_unitize(normal)) return nullptr;
    return std::make_unique<HeightHandle>(dialog, field, Point3() + 1.0 / curves.size() * sum, normal,
                                          PX_ask_seen_transform(curves.front()->tag()).scale);
}

// ---- Life ----
HeightHandle::HeightHandle(DLG_cb_data_s* dialog, const DLOG_data_t* field, const Point3& base,
                           const Vector3& direction, double unit_length)
    : m_dialog(dialog),
      m_field(field),
      m_unit_length(unit_length),
      m_geometry{.oriented{base, direction}, .base = base},
      m_selection(SEL_push_current_selection(dialog)) {
    const DMT_callback_list_s callbacks{.gesture_cb = on_gesture, .value_changed_cb = on_change};
    m_manager = DMT_init_manager(m_selection, this, &callbacks, m_owner);
    m_selection->objects = SEL_SELECT_DISPLAY_OBJECTS_ONLY;
    const auto name_distance = [this] { return NameWithUnit("Distance", ask_field_unit()); };
    const int gwif_id = m_owner;  // nobody else has that number
    const auto take = [this](auto*, auto*) { take_typed(); };
    // Both Enter and leaving the field call take_typed. The second call finds the text equal to
    // the dialog's field and does nothing.
    m_gwif = MT_gwif_create(
        {{MT_TEXT, MT_text_of(name_distance), &m_typed, MT_on(MT_ACTIVATED, take), MT_on(MT_LEFT, take)}}, {gwif_id},
        {}, false);
    // Fills in the base, the tip and the shaft before the display objects are made from them. It
    // edits nothing, because preview() finds the body already at this height.
    place(ask_built_height());  // where the formula has no value
    // The shaft and the arrow are given addresses of members, so this object must stay where it is
    // until its display objects are freed.
    DISP_OBJ_create_object(m_owner, DMT_ask_display_root_obj(m_manager),
                           {.data = &m_shaft, .colour = DISPLAY_ask_handle_color(), .type = DISP_OBJ_LINE_TYPE});
    const tag_t arrow = DISP_OBJ_create_object(m_owner, DMT_ask_display_root_obj(m_manager),
                                               {.size = DISP_OBJ_large,
                                                .type = DISP_OBJ_HANDLE_TYPE,
                                                .subtype = DISP_OBJ_arrow,
                                                .type_name = "Height",
                                                .location = &m_geometry.oriented.location,
                                                .direction = &m_geometry.oriented.direction});
    const DMT_input_item_s height{.handle = arrow,
                                  .handle_type = DMT_oriented_linear,
                                  .handle_data = &m_geometry,
                                  .handle_name = "Height",
                                  .gwif_id = gwif_id,
                                  .fields{{.gwif_item = 0, .item_value = &m_height, .value_type = MT_LABEL}},
                                  .link{.managed = false}};
    // The item has to be in the manager before follow_field(), which enables or disables the
    // manager's first item.
    DMT_update_input_items(m_manager, &height, 1);
    follow_field();
    DMT_manage(m_manager, true);
}

HeightHandle::~HeightHandle() {
    // Comes first, while the expression can still be compared with the last preview; the rest only
    // takes down what the constructor set up.
    take_preview_back();
    SEL_pop_current_selection(m_selection);
    MT_gwif_delete(m_gwif);
    DMT_delete_manager(m_manager);
    DISP_OBJ_free_owner(m_owner);
    DISP_OBJ_make_display_current();
}

// ---- From the field to the arrow, and back ----
TypeRef HeightHandle::ask_field_unit() const {
    // The field's own unit wins; without one, the expression's unit applies. Texts of the field
    // are read and written in this unit, while preview() writes in the expression's.
    return m_field->unit_type ? m_field->unit_type->GetRef() : m_field->expression->GetUnit();
}
double HeightHandle::ask_length_of(TypeRef unit) const {
    // Converts one of the unit to the part's base length, then scales that to the displayed part.
    // In a millimetre part shown at scale 1, an inch gives 25.4, so a field value of 2 inches
    // stands for 50.8.
    return m_unit_length * Convert(unit, GetBaseType(CONTEXT_ask_work_part(), MeasureRef(MEASURE_LENGTH)), 1);
}
double HeightHandle::ask_built_height() const {
    // A value that isn't a number counts as height 0.
    const auto* value = std::get_if<QDS::Formula::Number>(&m_field->expression->GetValue());
    return value ? value->value * ask_length_of(m_field->expression->GetUnit()) : 0;
}

// One that depends on the height itself would change with each preview.
bool HeightHandle::is_formula_refused() const {
    // Looked up by its tag each time, so an expression that is gone shows up as null. Then, or
    // during an update, nothing is tried and the formula counts as not refused.
    auto* expression = TAG_ask<QDS::EXP_generic>(m_expression);
    if (!expression || UPDATE_is_update_in_progress()) return false;
    // Only a trial edit: keep() is never called on it. It must live until the result is worked
    // out, since the test for self-measurement looks at the expression with the new formula in it.
    const UNDO_change trial("", UNDO_hidden);
    return !EXP_edit_with_units(expression, ask_field_unit(), *m_field->text) || MEASURE_measures_itself(expression);
}

bool HeightHandle::may_change() const {
    const auto state = DLOG_comp_ask_display_state(m_dialog, MT_find_item(m_dialog, m_field));
    return state == USER_STRING_DISPLAY || state == UNLOCKED_FORMULA_DISPLAY;
}

void HeightHandle::follow_field() {
    // The text and the right to edit are brought up to date even when the formula turns out to be
    // refused or without a number; only the arrow's place depends on those.
    show_formula();
    mtChangeItemEditability(m_gwif, MT_find_item(m_gwif, &m_typed), may_change());
    m_manager->items.front().enabled = may_change();
    if (is_formula_refused()) return;
    const auto value = EXP_ask_value_if_edited(m_field->expression, *m_field->text, ask_field_unit());
    const auto* number = std::get_if<QDS::Formula::Number>(&value);
    if (!number) return;
    place(number->value * ask_length_of(ask_field_unit()));
    // place() changes only this object's geometry and the body; the manager has to be told
    // separately.
    DMT_set_input_items(m_manager, m_manager->items.data(), 1);
}

void HeightHandle::place(double height) {
    m_height = height;
    // Measured from the base each time, not from the last tip, so repeated drags add up no error.
    m_geometry.oriented.location = m_geometry.base + m_height * m_geometry.oriented.direction;
    m_shaft = {m_geometry.base, m_geometry.oriented.location};
    preview();
}
void HeightHandle::show_formula() {
    const std::string formula = *m_field->text;
    mtSetItemValue(m_gwif, MT_find_item(m_gwif, &m_typed), &formula);
}
void HeightHandle::enter(const std::string& formula) {
    DLOG_comp_set_formula(m_dialog, MT_find_item(m_dialog, m_field), formula.c_str());
}

// A height that can't be built leaves the body as it is.
void HeightHandle::preview() {
    auto* expression = TAG_ask<QDS::EXP_generic>(m_expression);
    if (!expression || UPDATE_is_update_in_progress()) return;
    // Saves an update when the body already has this height, which also covers the first placing
    // in the constructor.
    if (std::abs(ask_built_height() - m_height) <= VEC3_length_tolerance) return;

    UNDO_change change("", UNDO_hidden);
    // The expression's unit may differ from the field's: 50.8 is written as 2 for an expression in
    // inches.
    const double height = m_height / ask_length_of(expression->GetUnit());
    const std::string formula = QDS::Formula::to_text(QDS::Formula::Number{height});
    // If either the edit or the update fails, the function returns before keep(), and m_previewed
    // goes on naming the last preview that was built.
    if (!EXP_edit(expression, formula) || UPDATE_do_update_no_message()) return;
    m_previewed = formula;
    change.keep();
}
// The next update builds the body; whoever changes the part has one.
void HeightHandle::take_preview_back() {
    auto* expression = TAG_ask<QDS::EXP_generic>(m_expression);
    // The former formula returns only if the expression still has the text of the last preview. A
    // formula that something else has written since then stays.
    if (!expression || m_previewed.empty() || expression->GetFormula() != m_previewed) return;
    // In force during the edit, so the plain numbers of the former formula are read in the units
    // they were written with.
    const EXP_written_in former_units(m_former_units);
    EXP_edit(expression, m_former_formula);
}

void HeightHandle::on_change(DMT_manager_data_s*, DMT_input_item_s* item, int, void* handle) {
    if (!item) return;  // it came from the field
    auto& self = *static_cast<HeightHandle*>(handle);
    // The signed distance along the unit direction: a tip 7 above the base gives 7, one 3 below it
    // gives -3.
    const double height =
        VEC3_dot(self.m_geometry.oriented.location - self.m_geometry.base, self.m_geometry.oriented.direction);
    if (std::abs(height - self.m_height) <= VEC3_length_tolerance) return;  // the formula stays
    // The field gets the text first, because show_formula() copies it from there to the entry
    // beside the arrow. The number is in the field's unit: 50.8 becomes 2 for inches.
    self.enter(FORMAT_real_for_gwif_text(height / self.ask_length_of(self.ask_field_unit())));
    self.show_formula();
    self.place(height);
}

void HeightHandle::take_typed() {
    if (m_typed == *m_field->text) return;
    const auto value = EXP_ask_value_of_exp_str(CONTEXT_ask_work_part(), m_typed, ask_field_unit());
    // A text that can't be evaluated never reaches the dialog's field; the entry returns to the
    // formula that is there.
    if (const auto* error = std::get_if<QDS::Formula::Error>(&value)) {
        mtErrorDialog("Distance", {error->text});
        return show_formula();
    }
    // Has to come before follow_field(), which reads the formula from the dialog's field.
    enter(m_typed);
    follow_field();
}

// The field beside the arrow comes with the first drag.
void HeightHandle::on_gesture(QDUI_selection_s* selection, DMT_manager_data_s* manager, void*) {
    if (selection->gesture.code != SEL_DRAG_BEGIN) return;
    DMT_manage_input_item(manager->items.data(), true);
    DMT_update_input_items(manager, manager->items.data(), 1);
}
