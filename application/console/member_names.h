// The names of the work part's members: features, expressions, and what has a shape.
#pragma once
#include "corebase/om.h"
#include "userwords/names.h"

void name_members(UI_names<tag_t>& names);
// The same for whoever only looks some names up. A part has far more than anybody says, so each is added when it is
// asked for. The names must stay where they are.
void name_members_on_demand(UI_names<tag_t>& names);
