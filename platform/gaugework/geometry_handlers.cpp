/*
 * Asks the handlers in the order of registration, and the first that accepts the three tags wins.
 * Only pointers are kept, so handlers must outlive their use here.
 */
#include "gaugework/geometry_handlers.h"

#include <vector>

namespace QDS::UI::Geometry {

static std::vector<IMeasureHandler*> handlers;

void GeomUIFunctionsFactory::Register(IMeasureHandler* handler) { handlers.push_back(handler); }

IMeasureHandler* GeomUIFunctionsFactory::GetHandlerForISPTags(const tag_t objects[3]) {
    for (IMeasureHandler* handler : handlers)
        if (handler->Handles(objects)) return handler;
    return nullptr;
}

}  // namespace QDS::UI::Geometry
