// Combining solids, and whether the kernel does it as it is told.
#pragma once
#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <memory>

#include "zelt/geometry.h"

namespace QDS::Zelt {

// Null where it fails. Now and then it leaves a tool or a face out, or takes a tool off with the air in it, and finds
// nothing wrong with that. So lines are laid through the tools, the new faces and where round walls meet: along each,
// what the result fills has to follow from what the others fill. Free-form faces bar the lines that come near them.
std::shared_ptr<BRepAlgoAPI_BooleanOperation> combine_as_told(Operation operation, const TopTools_ListOfShape& bodies,
                                                              const TopTools_ListOfShape& tools, double tolerance);

}  // namespace QDS::Zelt
