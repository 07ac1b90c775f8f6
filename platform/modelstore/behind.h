// What the user is told of an object that doesn't show the present state of the model.
#pragma once
#include "corebase/om.h"

// The worst first. An object is in a state by itself, or hangs on something that is: through formulas, features, links,
// measures and components. A part is so by any of its shapes. Whoever knows these ways gives the answer
// (featurecore/update_marks.h).
enum DUC_state {
    DUC_current,
    DUC_out_of_date,
    DUC_last_known,  // by a formula or a link into a part that isn't fully loaded
    DUC_incomplete,  // by a sum that lacks something: it was measured together with the rest, and is gone
};
constexpr DUC_state DUC_worst_first[] = {DUC_out_of_date, DUC_last_known, DUC_incomplete};
bool DUC_is_in_state(tag_t object, DUC_state state);
DUC_state DUC_ask_state(tag_t object);
std::string DUC_name_state(DUC_state state);   // as "Out of Date"; empty for the first
std::string DUC_describe_state(tag_t object);  // in small letters, for use in a sentence
void DUC_set_answer(bool (*is_in_state)(tag_t object, DUC_state state));
inline bool DUC_is_behind(tag_t object) { return DUC_is_in_state(object, DUC_out_of_date); }

std::vector<tag_t> DUC_ask_objects_out_of_date();  // by themselves: a change of another part waits (modelstore/duc.h)
