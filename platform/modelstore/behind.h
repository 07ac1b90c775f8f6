// What the user is told of an object that doesn't show the present state of the model.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"

// It is out of date, or hangs on something that is: through formulas, features, links, measures and components. A part
// is so by any of its shapes. Whoever knows these ways gives the answer (featurecore/update_marks.h).
bool DUC_is_behind(tag_t object);
// It hangs, by the same ways, on a formula that uses a part which isn't fully loaded: this is the last value known.
bool DUC_is_last_known(tag_t expression);
void DUC_set_answers(bool (*is_behind)(tag_t object), bool (*is_last_known)(tag_t expression));

// Hears which objects were copied, or written to a file of another format, as they were last: nobody sees that there.
QDS::Listeners<std::function<void(const std::vector<tag_t>& objects)>>& DUC_when_taken_behind();

std::vector<tag_t> DUC_ask_objects_out_of_date();  // by themselves: a change of another part waits (modelstore/duc.h)
