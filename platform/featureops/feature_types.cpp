#include "featureops/feature_types.h"

#include <cmath>

#include "featureops/simplify.h"
#include "numerix/to_zelt.h"
#include "zelt/copies.h"
#include "zelt/drill.h"

using namespace QDS;
using Zelt::Body, Zelt::Failure, Zelt::Frame, Zelt::Vec3;

namespace {

template <class T> T need(Zelt::Result<T> answer) {
    if (!answer) throw answer.error;
    return *std::move(answer);
}

struct Builder {
    const MODL_rules_s& rules;
    const MODL_source& source;
    MODL_step& step;
    const int feature = source.feature;
    Frame& place = step.place;  // at first where its first parent left off

    // ---- What shows something ----
    void sketch() const {  // a rectangle
        const double width = size("width"), depth = size("depth");
        const Vec3 corners[] = {place({}), place({width}), place({width, depth}), place({0, depth})};
        for (int i = 0; i < 4; ++i) show("side " + std::to_string(i + 1), Zelt::line(corners[i], corners[(i + 1) % 4]));
    }
    void datum_plane() const {
        if (has("distance")) place.origin = place({0, 0, length("distance")});
        show("plane", Zelt::datum_plane(place.origin, place.z));
    }
    void datum_axis() const { show("axis", Zelt::datum_axis(place.origin, place.z)); }
    void point() const { show("point", Zelt::point(place.origin)); }
    void given_curves() const {
        step.shown = given().as_curves();
        step.start = place = given().place;
    }

    // ---- What begins a body ----
    void extrude() const {
        if (!source.base) throw Failure{Zelt::unsuitable, "It has no sketch."};
        raise(Zelt::extrude(feature, source.base->shown, place, size("height")));
    }
    void block() const { raise(Zelt::block(feature, place, {size("width"), size("depth"), size("height")})); }
    void cylinder() const { raise(Zelt::cylinder(feature, place, size("diameter") / 2, size("height"))); }
    void cone() const {
        if (length("top_diameter") < 0) throw Failure{Zelt::unsuitable, "Its top_diameter can't be below 0."};
        raise(Zelt::cone(feature, place, size("diameter") / 2, length("top_diameter") / 2, size("height")));
    }
    void sphere() const { step.body = need(Zelt::sphere(feature, place.origin, size("diameter") / 2)); }
    void body() const { step.body = need(Zelt::adopt(feature, source.shape)); }
    void given_body() const {
        step.body = need(Zelt::adopt(feature, given().body, given().as_curves())).body;
        if (given().start) step.start = MODL_placed(step.start, to_zelt(given().begin()));
    }

    // ---- What changes one ----
    void hole() const {
        const bool goes_through = in_face() && !has("depth");
        const double radius = size("diameter") / 2, depth = goes_through ? source.reach : size("depth");
        if (goes_through) step.reach = source.reach;
        step.start = place = {place({length("x"), length("y")}), place.x, place.y, place.z};
        step.body = need(Zelt::drill(feature, place, radius, depth));
    }
    void boss() const {
        if (!in_face()) throw Failure{Zelt::unsuitable, "It has no face."};
        const double radius = size("diameter") / 2, height = size("height");
        step.start = place = {place({length("x"), length("y")}), place.x, place.y, place.z};
        step.body = need(Zelt::cylinder(feature, place, radius, height));
        step.operation = Zelt::unite;
        place.origin = place({0, 0, height});
    }
    void groove() const {
        if (!in_face()) throw Failure{Zelt::unsuitable, "It has no face."};
        const Zelt::Form form = *Zelt::form(source.ground);
        const Zelt::Spot spot = need(Zelt::evaluate(source.ground, form.u0, form.v0));
        const double width = size("width"), depth = size("depth");
        const Vec3 opposite = need(Zelt::evaluate(source.ground, form.u0, form.v1)).point;
        step.start = place = {place({length("x")}), place.x, place.y, place.z};
        const auto [low, high] =
            std::minmax({dot(spot.point - place.origin, place.x), dot(opposite - place.origin, place.x)});
        // Or it would cut into what the cylinder stands on, once that has grown past it.
        constexpr double touching = 1e-6;
        if (low > width - touching || high < touching) throw Failure{Zelt::unsuitable, "It lies beside its cylinder."};
        const Frame ring{place.origin, place.y, place.z, place.x};
        constexpr double clearance = 1.001;  // so that no skin stays
        const bool in_hole = dot(spot.normal, spot.point - place.origin) < 0;
        if (in_hole) {  // where something may stand
            const Body inside = need(Zelt::cylinder(feature, ring, form.radius / clearance, width));
            step.body = need(Zelt::combine(
                Zelt::cut, need(Zelt::cylinder(feature, ring, form.radius + depth, width, "wall")), {inside}));
            return;
        }
        if (depth >= form.radius) throw Failure{Zelt::unsuitable, "It is as deep as the cylinder."};
        const Body core = need(Zelt::cylinder(feature, ring, form.radius - depth, width, "wall"));
        step.body =
            need(Zelt::combine(Zelt::cut, need(Zelt::cylinder(feature, ring, clearance * form.radius, width)), {core}));
    }
    void edge_blend() const {
        step.change = [feature = feature, edges = source.edges, radius = size("radius")](const Body& body) {
            return Zelt::blend(feature, body, edges, radius);
        };
    }
    void simplify() const {
        if (!source.kept) throw Failure{Zelt::unsuitable, "It keeps nothing."};
        step.change = [feature = feature, kept = *source.kept, diameter = length("hole_diameter")](const Body& body) {
            return SIMPL_build(feature, body, kept, diameter);
        };
    }
    void imprint() const {
        if (!source.ground) throw Failure{Zelt::nothing_there, "It has no plane."};
        step.change = [feature = feature, faces = source.edges, plane = Zelt::form(source.ground)->at,
                       reach = *rules.imprints](const Body& body) {
            return SIMPL_imprint(feature, body, faces, plane, reach);
        };
    }
    template <Zelt::Operation operation> void boolean() const { step.operation = operation; }

    // ---- What they share ----
    const MODL_given_s& given() const {
        if (source.given) return *source.given;
        throw Failure{Zelt::unsuitable, "It has no geometry."};
    }
    double length(const char* role) const {
        const auto found = source.lengths.find(role);
        if (found != source.lengths.end()) return found->second;
        throw Failure{Zelt::unsuitable, "Its " + std::string(role) + " is missing."};
    }
    double size(const char* role) const {
        if (length(role) > 0) return length(role);
        throw Failure{Zelt::unsuitable, "Its " + std::string(role) + " has to be above 0."};
    }
    bool has(const char* role) const { return source.lengths.contains(role); }
    bool in_face() const { return source.face.has_value(); }
    void move() const {
        const auto offset = [&](const char* role) { return has(role) ? length(role) : 0; };
        place.origin = place({offset("x"), offset("y"), offset("z")});
        const double turn = offset("angle"), cosine = std::cos(turn), sine = std::sin(turn);
        const Vec3 x = cosine * place.x + sine * place.y, y = cosine * place.y - sine * place.x;
        place.x = x;
        place.y = y;
    }
    void show(const std::string& role, Zelt::Result<Zelt::Shape> shape) const {
        step.shown.push_back({role, need(std::move(shape))});
    }
    void raise(Zelt::Result<Body> made) const {  // what follows stands on top
        step.body = need(std::move(made));
        place.origin = place({0, 0, size("height")});
    }
};

struct Type {
    std::string_view name;
    MODL_role_e role;
    void (Builder::*build)() const;
    MODL_rules_s rules{};
};
constexpr Type types[] = {
    {"Sketch", MODL_shows, &Builder::sketch, {.positioned = MODL_by_curves, .serves = MODL_as_sketch}},
    {"Datum Plane",
     MODL_shows,
     &Builder::datum_plane,
     {.stands_on = MODL_on_first_reference, .serves = MODL_as_datum_plane}},
    {"Datum Axis",
     MODL_shows,
     &Builder::datum_axis,
     {.stands_on = MODL_on_first_reference, .serves = MODL_as_datum_axis}},
    {"Point", MODL_shows, &Builder::point, {.lists_only_used = true}},
    {"Linked Point", MODL_shows, &Builder::given_curves, {.is_linked = true}},
    {"Linked Composite Curve", MODL_shows, &Builder::given_curves, {.is_linked = true}},
    {"Linked Sketch", MODL_shows, &Builder::given_curves, {.serves = MODL_as_sketch, .is_linked = true}},
    {"Linked Datum Axis", MODL_shows, &Builder::given_curves, {.serves = MODL_as_datum_axis, .is_linked = true}},
    {"Linked Datum Plane", MODL_shows, &Builder::given_curves, {.serves = MODL_as_datum_plane, .is_linked = true}},
    {"Linked Datum CSYS", MODL_shows, &Builder::given_curves, {.serves = MODL_as_csys, .is_linked = true}},
    {"Linked Routing Object", MODL_shows, &Builder::given_curves, {.is_linked = true}},
    {"Extrude", MODL_begins_body, &Builder::extrude, {.stands_on = MODL_on_sketch, .begins_at_corner = true}},
    {"Block", MODL_begins_body, &Builder::block, {.begins_at_corner = true}},
    {"Cylinder", MODL_begins_body, &Builder::cylinder},
    {"Cone", MODL_begins_body, &Builder::cone},
    {"Sphere", MODL_begins_body, &Builder::sphere},
    {"Body", MODL_begins_body, &Builder::body, {.has_history = false}},
    {"Linked Face", MODL_begins_body, &Builder::given_body, {.is_linked = true}},
    {"Linked Body", MODL_begins_body, &Builder::given_body, {.is_linked = true}},
    {"Hole",
     MODL_changes_body,
     &Builder::hole,
     {.stands_on = MODL_on_face, .positioned = MODL_by_centre, .cuts = true}},
    {"Boss", MODL_changes_body, &Builder::boss, {.stands_on = MODL_on_face, .positioned = MODL_by_centre}},
    {"Groove",
     MODL_changes_body,
     &Builder::groove,
     {.stands_on = MODL_on_face, .positioned = MODL_by_rims, .cuts = true}},
    {"Edge Blend", MODL_changes_body, &Builder::edge_blend, {.pieces = RM_edge}},
    {"Simplify Body", MODL_changes_body, &Builder::simplify},
    {"Imprint Loop", MODL_changes_body, &Builder::imprint, {.imprints = Zelt::around_the_body}},
    {"Imprint Faces", MODL_changes_body, &Builder::imprint, {.imprints = Zelt::on_faces_alone}},
    {"Unite", MODL_joins_bodies, &Builder::boolean<Zelt::unite>},
    {"Subtract", MODL_joins_bodies, &Builder::boolean<Zelt::cut>},
    {"Intersect", MODL_joins_bodies, &Builder::boolean<Zelt::common>},
};

const Type* find_type(std::string_view name) {
    const auto* found = std::ranges::find(types, name, &Type::name);
    return found == std::end(types) ? nullptr : found;
}

}  // namespace

Math::Transform MODL_to_transform(const Frame& at) { return {Math::to_point(at.origin), Math::to_matrix(at)}; }
Math::Transform MODL_given_s::begin() const {
    if (!start) return {};
    const Math::Transform at = MODL_to_transform(*start);
    return first_start ? at(MODL_to_transform(*first_start).inverse()) : at;
}

bool MODL_runs_back(Vec3 axis) {
    constexpr double noise = 1e-6;
    return (std::abs(axis.z) > noise ? axis.z : std::abs(axis.y) > noise ? axis.y : axis.x) < 0;
}
// At right angles to z, where that meets the origin. What is round may count in a mirrored one.
static Frame ask_flat_frame(Vec3 point, Vec3 z, bool is_round) {
    constexpr double steep = 0.9;  // the first x is nearly the normal, so y serves
    const Vec3 along = std::abs(z.x) < steep ? Vec3{1, 0, 0} : Vec3{0, 1, 0};
    const Vec3 flat = along - dot(along, z) * z, x = 1 / Zelt::length(flat) * flat, y = cross(z, x);
    return {dot(point, z) * z, x, is_round && MODL_runs_back(y) ? -1 * y : y, z};
}
// As the kernel chooses x for a datum plane. That compares the parts of z, where noise mustn't decide.
static Zelt::Result<Frame> ask_datum_frame(Vec3 point, Vec3 z) {
    constexpr double fine = 1e9;
    const auto tidied = [](double number) { return std::round(number * fine) / fine; };
    const Zelt::Result<Zelt::Shape> plane = Zelt::datum_plane(point, {tidied(z.x), tidied(z.y), tidied(z.z)});
    if (!plane) return {{}, plane.error};
    const Vec3 along = Zelt::form(*plane)->at.x, flat = along - dot(along, z) * z, x = 1 / Zelt::length(flat) * flat;
    return {{point, x, cross(z, x), z}};
}
static Frame ask_round_frame(const Frame& at) {
    const Vec3 axis = MODL_runs_back(at.z) ? -1 * at.z : at.z;  // which way it was built mustn't matter
    return {at.origin - dot(at.origin, axis) * axis, axis, at.x, cross(axis, at.x)};
}

Zelt::Result<Frame> MODL_ask_frame_on(const std::string& type, const Zelt::Shape& face,
                                      const Math::Transform& carried) {
    const Zelt::Form form = *Zelt::form(face);
    const Frame there = to_zelt(carried), back = to_zelt(carried.inverse()), turned_back{{}, back.x, back.y, back.z};
    if (MODL_ask_rules(type).positioned == MODL_by_rims) {
        if (form.kind != Zelt::a_cylinder) return {{}, {Zelt::unsuitable, "Its face is no cylinder."}};
        return {MODL_placed(ask_round_frame(MODL_placed(form.at, back)), there)};
    }
    if (form.kind != Zelt::a_plane) return {{}, {Zelt::unsuitable, "Its face is not flat."}};
    if (form.endless) {
        const Zelt::Result<Frame> before = ask_datum_frame(back(form.at.origin), turned_back(form.at.z));
        return before ? Zelt::Result<Frame>{MODL_placed(*before, there)} : before;
    }
    const Zelt::Result<Zelt::Spot> spot = Zelt::evaluate(face, form.u0, form.v0);
    if (!spot) return {{}, spot.error};
    const bool is_round = MODL_ask_rules(type).positioned == MODL_by_centre;
    return {MODL_placed(ask_flat_frame(back(spot->point), turned_back(spot->normal), is_round), there)};
}
Zelt::Result<Frame> MODL_ask_face_frame(const Zelt::Shape& face) { return MODL_ask_frame_on("", face); }

MODL_role_e MODL_ask_role(const std::string& name) {
    const Type* type = find_type(name);
    return type ? type->role : MODL_unknown;
}
const MODL_rules_s& MODL_ask_rules(const std::string& name) {
    static constexpr MODL_rules_s unknown;
    const Type* type = find_type(name);
    return type ? type->rules : unknown;
}

Frame MODL_ask_start(const MODL_source& source) {
    if (source.face) return *source.face;
    return source.base ? source.base->place : source.origin;
}

MODL_step MODL_build_step(const std::string& name, const MODL_source& source) {
    const Type* type = find_type(name);
    if (!type) throw Failure{Zelt::unsuitable, "Its type is unknown."};
    MODL_step step;
    step.place = MODL_ask_start(source);
    const Builder builder{type->rules, source, step};
    if (type->role == MODL_shows || type->role == MODL_begins_body) builder.move();
    step.start = step.place;
    (builder.*type->build)();
    return step;
}
