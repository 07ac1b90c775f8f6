// Whether the kernel has combined solids as it was told.
#pragma once
#include <TopTools_ListOfShape.hxx>

#include "zelt/geometry.h"

namespace QDS::Zelt {

// Now and then it leaves a tool out, or takes it off with the air in it, and finds nothing wrong with that. So lines
// are laid through the tools and the new faces: along each, what the result fills has to follow from what the others
// fill. Free-form faces bar the lines that come near them.
bool is_as_told(Operation operation, const TopTools_ListOfShape& bodies, const TopTools_ListOfShape& tools,
                const TopoDS_Shape& result);

}  // namespace QDS::Zelt
