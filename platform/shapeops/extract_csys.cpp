// The coordinate system of a link: a smart object on the point and the axes that the link has copied.
#include "numerix/to_zelt.h"
#include "shapeops/extract.h"
#include "spacework/csystem.h"

using namespace QDS;

namespace {

struct EXTRACT_csys_parms {
    tag_t origin, x_axis, y_axis;
    int subtype;
    CSYSTEM_value_s compute() const {
        const Zelt::Vec3 x = SO_checked(Zelt::form(SO_ask_shape(x_axis))).at.z;
        const Zelt::Vec3 y = SO_checked(Zelt::form(SO_ask_shape(y_axis))).at.z;
        return {ES_ask_coordinates_of_point(origin), Math::to_matrix({{}, x, y, cross(x, y)}), subtype};
    }
    void fields(auto& archive) { archive(origin, x_axis, y_axis, subtype); }
};
const SO_method<EXTRACT_csys_parms> method{"EXTRACT_csys_parms"};

}  // namespace

int EXTRACT_link::create_csys(tag_t source) {
    std::map<std::string, tag_t> made;
    for (const RM_entity* entity : RM_ask_entities_of_feature(tag())) made[entity->GetId()] = entity->tag();
    const auto copy_of = [&](const char* key) { return made[m_ids->at(key)]; };
    const EXTRACT_csys_parms parms{copy_of("origin"), copy_of("x axis"), copy_of("y axis"),
                                   RM_ask_entity_subtype(source)};
    tag_t csys = NULL_TAG;
    if (const int error = SO_create(GetPart()->tag(), parms, SO_within_modeling, &csys)) return error;
    SO_set_internal(csys, false);
    m_csys = TAG_ask<RM_entity>(csys);
    return 0;
}
