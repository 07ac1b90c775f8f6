#include "spacework/geom_functions.h"

#include <map>

namespace QDS::Geometry {

static std::map<std::pair<int, int>, IEdgeHandler*> edge_handlers;

void GeomFunctionsFactory::RegisterEdgeHandler(int type, int subtype, IEdgeHandler* handler) {
    edge_handlers[{type, subtype}] = handler;
}
IEdgeHandler* GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(int type, int subtype) {
    const auto found = edge_handlers.find({type, subtype});
    return found == edge_handlers.end() ? nullptr : found->second;
}

}  // namespace QDS::Geometry
