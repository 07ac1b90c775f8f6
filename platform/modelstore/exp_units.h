// The units of an expression that goes to another part, by a file or as a copy, or gets a former formula back.
#pragma once
#include <optional>
#include <utility>

#include "modelstore/exp.h"

// While it lives, all formulas count as written in these units, as they were in another part or at another time.
class EXP_written_in {
public:
    explicit EXP_written_in(std::optional<QDS::Formula::PlainUnits> units) : m_former(std::exchange(s_units, units)) {}
    // For a text that began as the formula of a stored expression: if it is that still, it counts as there.
    EXP_written_in(const QDS::EXP_generic* stored, const std::string& formula)
        : EXP_written_in(stored && stored->GetFormula() == formula ? std::optional(stored->GetPlainUnits()) : s_units) {
    }
    EXP_written_in(const EXP_written_in&) = delete;
    ~EXP_written_in() { s_units = m_former; }
    static const std::optional<QDS::Formula::PlainUnits>& ask() { return s_units; }

private:
    static inline std::optional<QDS::Formula::PlainUnits> s_units;
    const std::optional<QDS::Formula::PlainUnits> m_former;
};

// A copy in another part, which has its units already. The formula is the original's, with the names that what it uses
// has there, and plain numbers go on counting in what they did. Null, with the reason, when there can be no such one.
// The copy of one that has failed may fail, too, and so may one that uses what has failed there.
QDS::EXP_generic* EXP_create_copy(tag_t part, const std::string& name, const std::string& formula,
                                  const QDS::EXP_generic* original, std::string* reason = nullptr);

// The coordinates of a point are in the unit of its part, so it takes that along. There it has one of its own only
// where that differs.
QDS::Part::Unit::TypeRef EXP_ask_unit_to_take_along(const QDS::EXP_generic* expression);
QDS::Part::Unit::TypeRef EXP_ask_unit_on_arrival(tag_t part, QDS::EXP_generic::Type type,
                                                 QDS::Part::Unit::TypeRef unit);

// Of a length, an area or a volume. Plain lengths in a formula with such a unit go by it, others by the part.
bool EXP_is_unit_of_size(QDS::Part::Unit::TypeRef unit);
// Whether its formula can give something else if its plain numbers are in these units. It may do so only once others
// have changed: "if (has_lip) 5 else 0".
bool EXP_may_differ_in(const QDS::EXP_generic* expression, const QDS::Formula::PlainUnits& units);
