/*
 * Keeps two preferences in static variables, so they last for the session and start again at 5 and
 * 0 in the next.
 */
#include "scriptrec/measure_requirements.h"

namespace OrvaneOpen {

static int frame_frequency = 5, violation_option = 0;

template <int& preference> static int get(int* value) {
    *value = preference;
    return 0;
}
// The variable is a template argument, giving each preference its own function. The violation
// option arrives as a bool and is kept as 0 or 1.
template <int& preference, class T> static int set(T value) {
    preference = value;
    return 0;
}

const SessionMeasureRequirementsClass SessionMeasureRequirements{
    {"OrvaneOpen.Preferences.SessionMeasureRequirements.GetFrameFrequency", get<frame_frequency>},
    {"OrvaneOpen.Preferences.SessionMeasureRequirements.SetFrameFrequency", set<frame_frequency, int>},
    {"OrvaneOpen.Preferences.SessionMeasureRequirements.GetViolationOption", get<violation_option>},
    {"OrvaneOpen.Preferences.SessionMeasureRequirements.SetViolationOption", set<violation_option, bool>}};

}  // namespace OrvaneOpen
