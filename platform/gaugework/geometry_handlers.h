// Other libraries' own kinds of geometry: who has them measures them.
#pragma once
#include "spacework/ja_data.h"

namespace QDS::UI::Geometry {

class IMeasureHandler {
public:
    virtual ~IMeasureHandler() = default;
    virtual bool Handles(const tag_t objects[3]) const = 0;
    // 0, or an error code. The size is that of a round object.
    virtual int ComputeRuler(const DLOG__ja_data_t& data, Math::Point3 ruler[3], Math::Vector3* direction,
                             double* size) = 0;
    virtual double GetSize(double size, tag_t base_unit, tag_t info_unit) const = 0;
    virtual double GetRulerLength(const Math::Point3 ruler[3], tag_t base_unit, tag_t info_unit) const = 0;
};

class GeomUIFunctionsFactory {
public:
    static void Register(IMeasureHandler* handler);
    static IMeasureHandler* GetHandlerForISPTags(const tag_t objects[3]);  // null for the part's own geometry
};

}  // namespace QDS::UI::Geometry
