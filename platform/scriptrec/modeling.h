// The automation class for the session's modelling preferences.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

struct Switch {
    JAM_operation<int(bool*)> Get;
    JAM_operation<int(bool)> Set;
    bool IsOn() const;  // one that can't be read counts as on, so that the user is asked rather than not
};

extern const struct SessionModelingClass {
    Switch NotifyOnDelete, AskAboutChildFeatures;
    Switch InterruptUpdateOnError, InterruptUpdateOnWarning;
    Switch AbandonOnError;  // of an operation that can be abandoned
    Switch BriefFailureDialog;
    Switch CutFeaturesAsBodies;               // those that allow it
    Switch TrimmedAnimation, TriangularMesh;  // how a preview of a face is drawn
} SessionModeling;

}  // namespace OrvaneOpen
