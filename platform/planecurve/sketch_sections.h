// What the sketcher keeps about the sections that its curves are in, and how it shows its constraints.
#pragma once
#include <map>
#include <memory>

#include "corebase/om_set.h"

namespace QDS::Sketch {

std::unique_ptr<std::map<tag_t, int>>& GetSectionErrorCodeMap();  // by section; null while there is none
OM::Set ScanUpdateList();                                         // the sections that the running update has seen

bool AskDisplayConstraintSymbols();
void SetDisplayConstraintSymbols(bool shown);

}  // namespace QDS::Sketch
