// What delayed updates want to know of features.
#pragma once
#include "featurecore/frec.h"

// The data by which a feature is found out of date. One from an earlier version may lack it until it is built again;
// that holds for the session.
bool FREC_HasVersionCompatiblePmarks(const FEATURE_RECORD* feature);
void FREC_SetVersionCompatiblePmarks(const FEATURE_RECORD* feature, bool has_them);

// An edit has moved a feature to another body. Whoever edits says so; whoever tells the user takes it back.
bool CM_has_feature_changed_bodies_during_edit();
void CM_set_feature_changed_bodies_during_edit(bool changed);
