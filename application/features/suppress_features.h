#pragma once
#include "featureops/browse.h"

// Those of the features that can be suppressed, or brought back: not what is out only along with what it stands on.
QDS::CM_LIST keep_suppressible(QDS::CM_LIST features, bool suppress);

// Leaves features out of the part with all that is built on them, or brings them back: one step for undo.
void set_suppressed(const QDS::CM_LIST& features, bool suppress);
