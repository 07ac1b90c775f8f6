// What a feature has put into the model, and others use: its faces and edges, its curves, its bodies.
#pragma once
#include "corebase/om_set.h"
#include "featurecore/references.h"

void ODB__collect_feature_outputs(FEATURE_RECORD* feature, QDS::OM::Set* outputs);
// Of those features too whose outputs count as its own. The caller frees the array with SM_free.
void ODB__collect_related_outputs(FEATURE_RECORD* feature, int* count, QDS::OM::Object*** objects);

// ---- One kind each ----
// Those that others use, also if they are gone by now. Those of a small feature count also when they are only analysed.
void ODB__collect_referenced_edges(const FEATURE_RECORD* feature, bool small, QDS::OM::Set* edges);
void ODB__collect_referenced_faces(const FEATURE_RECORD* feature, bool small, QDS::OM::Set* faces);
void ODB__collect_curve_outputs(FEATURE_RECORD* feature, QDS::OM::Set* curves);
// Adds the bodies that features use, and answers all that it has a hand in.
std::vector<QDS::CM_reference*> ODB__ask_feature_bodies(FEATURE_RECORD* feature, QDS::OM::Set* used);
