// An offset or an angle of the Coordinate System dialog, with the expression that keeps its formula in the part.
#pragma once
#include "qdutilsint/csys/frame.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"

class CsysFormula final : public UI_XFORM_field {
public:
    CsysFormula(const char* label, KQ_UNIT_MEASURE_TYPE_e measure, tag_t part, const std::string& formula);
    CsysFormula(const CsysFormula&) = delete;

    MT_item_s item(std::function<void()> changed);
    void show_in(DLG_cb_data_s* dialog) { m_dialog = dialog; }

    std::string AskText() const override { return m_formula; }
    double AskValue() const override;                   // throws for a formula that has none
    void SetText(const std::string& formula) override;  // a bare number is one of the part's own unit

    void keep_value();             // in place of a formula
    void adopt(tag_t expression);  // an edited coordinate system's: the field takes its formula and unit
    tag_t store();                 // the expression, with the formula. Throws.
    void drop_if_unused();

private:
    void show(const std::string& formula);
    QDS::Part::Unit::TypeRef ask_unit() const { return m_data.unit_type->GetRef(); }  // of the text
    QDS::Part::Unit::TypeRef ask_base_unit() const { return GetBaseType(m_part, m_data.dimensionality); }  // of values

    const char* const m_label;
    const tag_t m_part;
    std::string m_formula;
    std::string m_known;  // to the dialog
    DLOG_data_t m_data;
    tag_t m_expression = NULL_TAG;
    DLG_cb_data_s* m_dialog = nullptr;
};
