#include "featureops/feature_types.h"

using namespace QDS::Zelt;

struct Builder {
    tag_t feature;
    MODL_step& step;

    double length(const char* role) const {
        const auto found = step.source.lengths.find(role);
        if (found == step.source.lengths.end()) throw Failure{unsuitable, "Its " + std::string(role) + " is missing."};
        return found->second;
    }
    double size(const char* role) const {
        if (length(role) > 0) return length(role);
        throw Failure{unsuitable, "Its " + std::string(role) + " has to be above 0."};
    }
    void show(int type, const std::string& role, const Shape& shape) const {
        step.entities.push_back({type, 0, feature, std::to_string(feature) + ":" + role, shape});
    }
};

static void sketch(const Builder& is) {
    const Frame& at = is.step.place;
    const double width = is.size("width"), depth = is.size("depth");
    const Vec3 corners[] = {at({}), at({width}), at({width, depth}), at({0, depth})};
    for (int i = 0; i < 4; ++i) {
        const std::string name = "side " + std::to_string(i + 1);
        is.step.profile.push_back({name, MODL_need(line(corners[i], corners[(i + 1) % 4]))});
        is.show(RM_line, name, is.step.profile.back().shape);
    }
}

static void extrude(const Builder& is) {
    const Vec3 path = is.size("height") * is.step.place.z;
    if (is.step.source.parents.empty()) throw Failure{unsuitable, "It has no sketch."};
    is.step.tool = MODL_need(extrude(is.feature, is.step.source.parents[0]->profile, path));
    is.step.place.origin = is.step.place.origin + path;
}

static void hole(const Builder& is) {
    Frame& at = is.step.place;
    at.origin = at({is.length("x"), is.length("y")});
    const double depth = is.size("depth");
    const Frame floor{at({0, 0, -depth}), at.x, at.y, at.z};
    is.step.tool = MODL_need(cylinder(is.feature, floor, is.size("diameter") / 2, depth, "wall"));
    is.step.operation = cut;
}

static void edge_blend(const Builder& is) {
    is.step.change = [feature = is.feature, edges = is.step.source.edges,
                      radius = is.size("radius")](const Body& body) { return blend(feature, body, edges, radius); };
}

static void datum_plane(const Builder& is) {
    is.show(RM_datum_plane, "plane", MODL_need(datum_plane(is.step.place.origin, is.step.place.z)));
}
static void datum_axis(const Builder& is) {
    is.show(RM_datum_axis, "axis", MODL_need(datum_axis(is.step.place.origin, is.step.place.z)));
}
static void point(const Builder& is) { is.show(RM_point, "point", MODL_need(point(is.step.place.origin))); }

std::shared_ptr<const MODL_step> MODL_build_step(tag_t feature, const std::string& type, MODL_step::Source source) {
    static const std::map<std::string, void (*)(const Builder&)> types{
        {"Datum Axis", datum_axis},
        {"Datum Plane", datum_plane},
        {"Edge Blend", edge_blend},
        {"Extrude", extrude},
        {"Hole", hole},
        {"Point", point},
        {"Sketch", sketch},
    };
    auto step = std::make_shared<MODL_step>();
    step->source = std::move(source);
    if (!step->source.parents.empty()) step->place = step->source.parents[0]->place;
    types.at(type)({feature, *step});
    return step;
}
