// Curves and edges that other libraries have, such as those of an analysis. The part's own need no handler.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/mtx3.h"

namespace QDS::Geometry {

class IEdgeHandler {
public:
    enum Kind { line = 1, circle = 2, other = 3 };
    virtual ~IEdgeHandler() = default;
    virtual Kind GetKind(tag_t edge) const = 0;
    virtual Math::Point3 GetMiddle(tag_t edge) const = 0;
    // Seen along the view's third axis. Nothing: as for the part's own edges.
    virtual std::optional<bool> IsNearerToStart(tag_t /*edge*/, const Math::Point3& /*pick*/,
                                                const Math::Matrix3& /*view*/) const {
        return std::nullopt;
    }
};

class GeomFunctionsFactory {
public:
    static void RegisterEdgeHandler(int type, int subtype, IEdgeHandler* handler);
    static IEdgeHandler* GetEdgeHandlerForTypeAndSubtype(int type, int subtype);  // or null
};

}  // namespace QDS::Geometry
