#include "featureops/feature_types.h"

using namespace QDS;
using Zelt::Body, Zelt::Failure, Zelt::Frame, Zelt::Vec3;

namespace {
struct Builder {
    const tag_t feature;
    const MODL_step::Source& source;
    MODL_step& step;
    Frame& place;  // at first where its first parent left off

    // ---- The types ----
    void sketch() const {  // a rectangle
        const double width = size("width"), depth = size("depth");
        const Vec3 corners[] = {place({}), place({width}), place({width, depth}), place({0, depth})};
        for (int i = 0; i < 4; ++i) {
            const std::string name = "side " + std::to_string(i + 1);
            step.profile.push_back({name, MODL_need(Zelt::line(corners[i], corners[(i + 1) % 4]))});
            show(RM_line, name, step.profile.back().shape);
        }
    }
    void extrude() const {
        if (source.parents.empty()) throw Failure{Zelt::unsuitable, "It has no sketch."};
        const Vec3 path = size("height") * place.z;
        step.tool = MODL_need(Zelt::extrude(feature, source.parents[0]->profile, path));
        place.origin = place.origin + path;
    }
    void hole() const {
        place.origin = place({length("x"), length("y")});
        const double depth = size("depth");
        const Frame floor{place({0, 0, -depth}), place.x, place.y, place.z};
        step.tool = MODL_need(Zelt::cylinder(feature, floor, size("diameter") / 2, depth, "wall"));
        step.operation = Zelt::cut;
    }
    void edge_blend() const {
        step.change = [feature = feature, edges = source.edges, radius = size("radius")](const Body& body) {
            return Zelt::blend(feature, body, edges, radius);
        };
    }
    void datum_plane() const { show(RM_datum_plane, "plane", MODL_need(Zelt::datum_plane(place.origin, place.z))); }
    void datum_axis() const { show(RM_datum_axis, "axis", MODL_need(Zelt::datum_axis(place.origin, place.z))); }
    void point() const { show(RM_point, "point", MODL_need(Zelt::point(place.origin))); }

    // ---- What they share ----
    double length(const char* role) const {
        const auto found = source.lengths.find(role);
        if (found != source.lengths.end()) return found->second;
        throw Failure{Zelt::unsuitable, "Its " + std::string(role) + " is missing."};
    }
    double size(const char* role) const {
        if (length(role) > 0) return length(role);
        throw Failure{Zelt::unsuitable, "Its " + std::string(role) + " has to be above 0."};
    }
    void show(int type, const std::string& role, const Zelt::Shape& shape) const {
        step.entities.push_back({type, 0, feature, std::to_string(feature) + ":" + role, shape});
    }
};
}  // namespace

std::shared_ptr<const MODL_step> MODL_build_step(tag_t feature, const std::string& type, MODL_step::Source source) {
    static const std::map<std::string, void (Builder::*)() const> types{
        {"Datum Axis", &Builder::datum_axis},
        {"Datum Plane", &Builder::datum_plane},
        {"Edge Blend", &Builder::edge_blend},
        {"Extrude", &Builder::extrude},
        {"Hole", &Builder::hole},
        {"Point", &Builder::point},
        {"Sketch", &Builder::sketch},
    };
    auto step = std::make_shared<MODL_step>();
    step->source = std::move(source);
    if (!step->source.parents.empty()) step->place = step->source.parents[0]->place;
    const Builder builder{feature, step->source, *step, step->place};
    (builder.*types.at(type))();
    return step;
}
