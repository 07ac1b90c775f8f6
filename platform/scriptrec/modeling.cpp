/*
 * Keeps the session's modelling switches in static variables and gives each a Get and a Set
 * operation of its own. IsOn is the short way for callers that want a plain answer and no error
 * code.
 */
#include "scriptrec/modeling.h"

namespace OrvaneOpen {

bool Switch::IsOn() const {
    // This value is what remains if Get fails without writing one.
    bool on = true;
    JAM_log_failure(Get(&on));
    return on;
}

static bool notify_on_delete = true, ask_about_children = false, brief_failure_dialog = false;
static bool interrupt_on_error = true, interrupt_on_warning = false, abandon_on_error = false;
static bool cut_features_as_bodies = false, trimmed_animation = false, triangular_mesh = false;

// The variable is a template argument, so the lambdas need no capture and each switch reaches its
// own static.
template <bool& value> static Switch make_switch(const std::string& name) {
    const std::string prefix = "OrvaneOpen.Preferences.SessionModeling.";
    const auto get = [](bool* on) {
        *on = value;
        return 0;
    };
    const auto set = [](bool on) {
        value = on;
        return 0;
    };
    return {{(prefix + "Get" + name).c_str(), get}, {(prefix + "Set" + name).c_str(), set}};
}

// The order is that of the members in the header; as all are of type Switch, two swapped lines
// would still compile.
const SessionModelingClass SessionModeling{
    make_switch<notify_on_delete>("NotifyOnDelete"),
    make_switch<ask_about_children>("AskAboutChildFeatures"),
    make_switch<interrupt_on_error>("InterruptUpdateOnError"),
    make_switch<interrupt_on_warning>("InterruptUpdateOnWarning"),
    make_switch<abandon_on_error>("AbandonOnError"),
    make_switch<brief_failure_dialog>("BriefFailureDialog"),
    make_switch<cut_features_as_bodies>("CutFeaturesAsBodies"),
    make_switch<trimmed_animation>("TrimmedAnimation"),
    make_switch<triangular_mesh>("TriangularMesh"),
};

}  // namespace OrvaneOpen
