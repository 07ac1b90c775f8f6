// Formulas in the dialog "Point": the field that edits a text of the frame, its value, and what goes wrong with it.
#pragma once
#include <functional>
#include <string>

#include "modelstore/context.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"

class FormulaField {
public:
    // Its numbers are typed in the unit for the space of `ask_part`, which may change with other fields.
    FormulaField(std::string& text, KQ_UNIT_MEASURE_TYPE_e measure,
                 std::function<tag_t()> ask_part = CONTEXT_ask_work_part);
    FormulaField(const FormulaField&) = delete;
    // `changed` runs when the user has given the text another formula.
    MT_item_s item(const std::string& label, std::function<void()> changed);
    void show(DLG_cb_data_s* dialog);         // the text, which others may have changed
    void check(DLG_cb_data_s* dialog) const;  // refuses a text that gives no number, where the user sees it

private:
    QDS::Part::Unit::Type* ask_unit() const;

    std::string& m_text;
    const KQ_UNIT_MEASURE_TYPE_e m_measure;
    const std::function<tag_t()> m_ask_part;
    std::string m_formula;
    DLOG_data_t m_data;
};

// Values are in the unit that `part_of_unit` stores. So are texts, unless the work part prefers another than its own.
std::string write_formula(double value, KQ_UNIT_MEASURE_TYPE_e measure, tag_t part_of_unit);  // as short as it can be
// A formula of the work part. Refuses one that gives no such number. Where `stored`, an expression, has the same one,
// its plain numbers count as they do there.
double evaluate(const std::string& formula, KQ_UNIT_MEASURE_TYPE_e measure, tag_t part_of_unit,
                tag_t stored = NULL_TAG);

[[noreturn]] void refuse(const std::string& reason);
std::string describe_failure(const std::function<void()>& action);                 // what it throws, or nothing
bool tell_failure(const std::string& title, const std::function<void()>& action);  // false: the user was told that
