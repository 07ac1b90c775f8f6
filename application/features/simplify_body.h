#pragma once
#include "featurecore/frec.h"

constexpr char simplify_body_type[] = "Simplify Body";
// With the faces back that it has removed, and without the features after it.
void edit_simplify_body(FEATURE_RECORD* feature);
