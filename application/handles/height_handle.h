// The arrow on top of an extrusion, for a dialog that has its height in an expression field. The body follows it; the
// expression gets its former formula back with the handle's end.
#pragma once
#include <memory>

#include "featurecore/frec.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/handles/dmt_manager.h"

class HeightHandle {
public:
    // Null unless the field is the height of an extrusion in the work part, and may be changed.
    static std::unique_ptr<HeightHandle> offer(const FEATURE_RECORD& feature, DLG_cb_data_s* dialog,
                                               const DLOG_data_t* field);
    // The base and the direction are in the displayed part, where a unit of the field's part has that length.
    HeightHandle(DLG_cb_data_s* dialog, const DLOG_data_t* field, const QDS::Math::Point3& base,
                 const QDS::Math::Vector3& direction, double unit_length);
    HeightHandle(const HeightHandle&) = delete;
    ~HeightHandle();

    void follow_field();  // a formula without a value leaves the handle where it is

private:
    static void on_gesture(QDUI_selection_s* selection, DMT_manager_data_s* manager, void* handle);
    static void on_change(DMT_manager_data_s* manager, DMT_input_item_s* item, int field, void* handle);
    void take_typed();
    bool may_change() const;  // as the dialog's own field, which shows a formula's value until it is made constant
    bool is_formula_refused() const;
    void place(double height);
    void preview();
    void take_preview_back();
    void show_formula();
    void enter(const std::string& formula);
    QDS::Part::Unit::TypeRef ask_field_unit() const;
    double ask_length_of(QDS::Part::Unit::TypeRef unit) const;  // in the displayed part, as all that follows
    double ask_built_height() const;

    DLG_cb_data_s* const m_dialog;
    const DLOG_data_t* const m_field;  // with its formula in a `text`
    const double m_unit_length;

    double m_height = 0;
    const tag_t m_expression = m_field->expression->tag();
    const std::string m_former_formula = m_field->expression->GetFormula();
    const QDS::Formula::PlainUnits m_former_units = m_field->expression->GetPlainUnits();
    std::string m_previewed;  // what the expression has instead; empty: nothing
    std::string m_typed;      // in the field beside the arrow: what the dialog's own field holds
    DMT_linear_handle_data_s m_geometry;
    DISP_OBJ_line_s m_shaft;
    const int m_owner = DISP_OBJ_create_owner();
    QDUI_selection_s* const m_selection;
    DMT_manager_data_s* m_manager;
    DLG_cb_data_s* m_gwif;
};
