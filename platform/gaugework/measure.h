// Measures kept in a part: features whose expressions hold what was measured, or single expressions in the formulas of
// others. The update cycle brings them up to date with the model.
#pragma once
#include "corebase/listeners.h"
#include "gaugework/kinds.h"

bool MEASURE_is_measure_frec(const FEATURE_RECORD* feature);
FEATURE_RECORD* MEASURE_ask_frec(tag_t measure);  // by its own tag or that of its scalar
// Of a measure, its feature or one of its expressions: it can't be taken now, and holds what was measured last.
bool MEASURE_is_out_of_date(tag_t object);
bool MEASURE_is_lost(tag_t object);               // likewise: not only because a part isn't loaded
std::ptrdiff_t MEASURE_count_gone(tag_t object);  // of what it measured together with the rest
inline bool MEASURE_is_incomplete(tag_t object) { return MEASURE_count_gone(object) != 0; }
bool MEASURE_lacks_only_deleted(tag_t object);  // so is incomplete for good: nothing is only suppressed or not loaded

// An update has found a body without a density in something weighed whose bodies all had one before.
QDS::Listeners<std::function<void(tag_t measure)>>& MEASURE_when_density_lost();
// An update has found more bodies twice in something weighed than there were before.
QDS::Listeners<std::function<void(tag_t measure)>>& MEASURE_when_doubled();
// An update has found that its rules take other objects than these, which they took before.
QDS::Listeners<std::function<void(tag_t measure, const std::vector<tag_t>& before)>>& MEASURE_when_chosen_again();

SCALAR_so* MEASURE_ask_of_variable(tag_t part, const std::string& name);  // null when it isn't measured
tag_t MEASURE_get_so_of_name(tag_t part, const std::string& name);        // the same for those without a feature
bool MEASURE_ask_so_in_formula(tag_t part, const std::string& formula);   // the formula uses a measure

// Measures in the scalar's own part, whichever is displayed, and keeps nothing. 0, or an error code.
int MEASURE_take(const SCALAR_so* scalar, SCALAR_definition_s definition, SCALAR_result_s* results);

// They measure, and keep the scalar; a feature or expression is made only once. 0, or why nothing was made.
int MEASURE_create_feature(SCALAR_so* scalar);
int MEASURE_create_expression(SCALAR_so* scalar, int result_kind);
int MEASURE_redefine(SCALAR_so* scalar, SCALAR_definition_s definition);
// Where the two objects of a distance were picked, in the displayed part. That chooses between equal distances.
void MEASURE_set_picks(tag_t measure, const QDS::Math::Point3 picks[2]);

inline double MEASURE_cleanup_noise(double value) { return value > -1e-10 && value < 1e-10 ? 0 : value; }
