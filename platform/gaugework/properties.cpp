/*
 * Measures the area and rim of faces, and the volume, surface, mass, centre and moments of solids.
 * For faces, the chosen objects are resolved into those present, and each counts once. Solids are
 * gathered in a set, weighed with their densities and given in the base units of the root part, so
 * the results depend on which part that is. Bodies that fill the same space are looked for
 * separately; weighing doesn't leave them out.
 */
#include "gaugework/properties.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "corebase/om_cast.h"
#include "modelaid/density.h"
#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/unit.h"
#include "numerix/rounded_place.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "occtree/as_shown.h"
#include "occtree/original.h"
#include "shapeops/extract.h"
#include "zelt/bounds.h"

using namespace QDS;
using namespace QDS::Part::Unit;

// Their edges keep their neighbours, so that those between two pieces are no part of the rim.
static Zelt::Shape ask_whole(const std::vector<tag_t>& pieces) {
    if (pieces.size() == 1) return PX_ask_seen_shape(pieces.front());
    std::vector<Zelt::Shape> shapes;
    // The shapes go in without their places, and the group is moved once, to that of the first
    // piece. So all pieces must share one placement.
    for (const tag_t piece : pieces) shapes.push_back(PX_ask_placed(piece).front().shape);
    return *Zelt::moved(*Zelt::group(shapes), PX_ask_placed(pieces.front()).front().at);
}

int JAUTL_MEASURE_FACES_calculate_properties(const DLOG__ja_data_t* data, double* area, double* perimeter,
                                             double* accuracy) {
    const std::vector<tag_t> objects = JAUTL_ask_objects(data), faces = MEASURE_ask_present(objects);
    if (faces.empty()) return MEASURE_input_lost;
    double areas = 0, rims = 0;
    for (const tag_t face : faces) {
        const auto surface = Zelt::mass(PX_ask_seen_shape(face), Zelt::its_faces);
        if (!surface) return surface.error.code;
        areas += surface->amount;
    }
    std::set<tag_t> rest(faces.begin(), faces.end());
    for (const tag_t object : objects) {
        std::vector<tag_t> pieces = MEASURE_ask_present({object});
        // A face belongs to the first object that brings it: after {1, 2}, an object with {2, 3}
        // adds only the rim of 3.
        std::erase_if(pieces, [&](tag_t piece) { return !rest.erase(piece); });
        if (pieces.empty()) continue;
        const auto rim = Zelt::mass(ask_whole(pieces), Zelt::its_edges);
        if (!rim && rim.error.code != Zelt::unsuitable) return rim.error.code;  // a sphere has none
        rims += rim->amount;
    }
    *area = areas;
    *perimeter = rims;
    const bool exact = std::ranges::none_of(faces, JAUTL_SINGLE_MEASURE_IsApproximateObject);
    if (accuracy) *accuracy = exact ? 1 : data->display_factors[0];
    return 0;
}

int JAUTL_MEASURE_FACES_ask_bbox(const DLOG__ja_data_t* data, Math::Point3* low, Math::Point3* high) {
    const auto box = Zelt::loose_box(*JAUTL_ask_shape(JAUTL_ask_objects(data)));
    if (!box) return box.error.code;
    *low = Math::to_point(box->a);
    *high = Math::to_point(box->b);
    return 0;
}

void JAUTL_MEASURE_BODIES_fill_in_units(DLOG__ja_data_t* data) {
    const auto* wanted = TAG_ask<Type>(data->unit_type);
    const auto unit = [wanted](MeasureRef measure) {
        // The wanted unit serves one measure only: if it is a unit of mass, the other four come
        // from the work part.
        const bool suits = wanted && GetMeasure(wanted->GetRef()) == measure;
        return OM_ask_object_tag(suits ? wanted : AskObject(GetInfoType(CONTEXT_ask_work_part(), measure)));
    };
    data->area_unit = unit(MEASURE_AREA);
    data->volume_unit = unit(MEASURE_VOLUME);
    data->mass_unit = unit(MEASURE_MASS);
    data->length_unit = unit(MEASURE_LENGTH);
    data->weight_unit = unit(MEASURE_FORCE);
}

static TypeRef stored_in(MeasureRef measure) { return GetBaseType(CONTEXT_ask_root_part(), measure); }

// In the base unit of the root part, like the lengths it is weighed with. MEASURE_steel stands in
// for a density that the body doesn't have.
double MEASURE_ask_density(tag_t body) {
    return Convert(GetBaseType(Metric, MEASURE_MASS_DENSITY), stored_in(MEASURE_MASS_DENSITY),
                   MEASURE_ask_own_density(body).value_or(MEASURE_steel));
}

// Counts objects, not bodies: one with three bodies that lack a density adds 1, and one without
// solids adds nothing.
int MEASURE_count_as_steel(const std::vector<tag_t>& objects) {
    const auto is_steel = [](tag_t body) { return !MEASURE_ask_own_density(body); };
    return std::ranges::count_if(
        objects, [&](tag_t object) { return std::ranges::any_of(MEASURE_ask_solid_bodies(object), is_steel); });
}

namespace {
// What a solid fills. Two crossed braces have one volume and one centre, but not the same moment about an odd axis.
struct Space {
    static constexpr Zelt::Vec3 odd{0.5237, 0.4719, 0.7093};
    static constexpr double rounding = 1e-5;  // among solids that were built in different ways

    Zelt::Vec3 centre;
    double volume, moment = 0;

    explicit Space(const Zelt::Mass& mass) : centre(mass.axes.origin), volume(mass.amount) {
        const auto& [x, y, z] = mass.moments;
        // The moment about a slanted axis is the sum of those about the main axes, each times the
        // squared cosine between the two. Thanks to the squares it doesn't matter which way an
        // axis points.
        for (const auto& [axis, about] : {std::pair(mass.axes.x, x), {mass.axes.y, y}, {mass.axes.z, z}})
            moment += about * std::pow(dot(axis, odd), 2);
    }
    // Grows with the solid: a volume of 1000 has the cube root 10, so centres may lie 0.0001
    // apart.
    double ask_tolerance() const { return rounding * std::cbrt(volume); }
    bool is_same(const Space& other) const {
        return length(other.centre - centre) < ask_tolerance() && std::abs(other.volume - volume) < rounding * volume &&
               std::abs(other.moment - moment) < rounding * moment;
    }
};
class Spaces {
public:
    bool add(const Space& space) {  // unless it is there
        // The odd axis is about 1 long, so centres within the tolerance are about as close along
        // it too. This band finds them without a look at every solid.
        const double place = dot(space.centre, Space::odd), near = space.ask_tolerance();
        const auto first = m_by_place.lower_bound(place - near), last = m_by_place.upper_bound(place + near);
        if (std::any_of(first, last, [&](const auto& entry) { return space.is_same(entry.second); })) return false;
        m_by_place.emplace(place, space);
        return true;
    }

private:
    std::multimap<double, Space> m_by_place;  // along the odd axis, where few share one
};
}  // namespace

using SeenOriginal = std::pair<tag_t, Math::RoundedPlace>;

// Linked copies lie on these, also when they have been cut since.
static std::set<SeenOriginal> ask_sources(const std::vector<tag_t>& bodies) {
    std::set<SeenOriginal> sources;
    for (const tag_t body : bodies) {
        const tag_t original = OCC_ask_original(body);
        const auto* link = OM_cast<EXTRACT_link>(TAG_ask<RM_entity>(original)->GetFeature());
        const IP_xform* way = link && !link->IsMirrored() ? link->GetXform() : nullptr;
        // The link places the source in the space of its own part, and the body's transform takes
        // that to where this copy is seen. A mirrored copy doesn't lie on its source and names
        // none.
        if (const auto place = way ? way->GetTransform(link->GetSourcePart()) : std::nullopt)
            sources.emplace(link->GetSource(original), Math::round_place(PX_ask_seen_transform(body)(*place)));
    }
    return sources;
}

std::vector<tag_t> MEASURE_find_doubled(const std::vector<tag_t>& bodies) {
    const std::set<SeenOriginal> sources = ask_sources(bodies);
    Spaces filled;
    const auto is_doubled = [&](tag_t body) {
        // The source is reported, not its copy. It isn't added to the filled spaces, or an uncut
        // copy would meet it there and be reported too.
        if (sources.contains({OCC_ask_original(body), Math::round_place(PX_ask_seen_transform(body))})) return true;
        const auto mass = Zelt::weigh(PX_ask_placed(body));
        return mass && !filled.add(Space(*mass));
    };
    // A body that has come before, perhaps as another occurrence, is passed over before the test,
    // or it would match its own space. Of three separate bodies alike, without links, the first is
    // kept and two are doubled.
    OM::Set known, doubled;
    for (const tag_t body : bodies)
        if (known.insert(OCC_ask_own_of_work_part(body)).second && is_doubled(body)) doubled.insert(body);
    return {doubled.begin(), doubled.end()};
}

Zelt::Result<MEASURE_weight_s> MEASURE_weigh(const OM::Set& bodies) {
    std::vector<Zelt::Placed> placed, matter;
    for (const tag_t body : bodies)
        for (Zelt::Placed& one : PX_ask_placed(body)) {
            // Copied before the body's density is set and the shape moved away, so volume and
            // surface are weighed without that density.
            placed.push_back(one);
            one.density = MEASURE_ask_density(body);
            matter.push_back(std::move(one));
        }
    const auto volume = Zelt::weigh(placed), surface = Zelt::weigh(placed, Zelt::its_faces), mass = Zelt::weigh(matter);
    for (const auto* result : {&volume, &surface, &mass})
        if (!*result) return {{}, result->error};
    return {{*volume, *surface, *mass}};
}

int JAUTL_MEASURE_BODIES_calculate_properties(const DLOG__ja_data_t* data, double results[5], Math::Point3* centroid,
                                              Math::Point3* label_point, Math::Vector3* moments, Math::Matrix3* axes) {
    constexpr double gravity = 9.80665;  // m/s^2
    const std::vector<tag_t> objects = JAUTL_ask_objects(data);
    if (objects.empty()) return MEASURE_input_lost;
    OM::Set bodies;
    for (const tag_t object : objects) {
        const auto its = MEASURE_is_component_or_set(object) ? MEASURE_ask_solid_bodies(object) : std::vector{object};
        if (its.empty()) return MEASURE_no_bodies;  // the others would pass for all
        bodies.add(its);
    }
    std::erase_if(bodies, ES_solid_is_a_sheet_body);
    if (bodies.empty()) return MEASURE_no_bodies;
    const auto weight = MEASURE_weigh(bodies);
    if (!weight) return weight.error.code;
    const auto& [volume, surface, matter] = *weight;

    // Gravity is metric, so the mass is converted for the product and the force is converted back
    // below.
    const double force = gravity * Convert(stored_in(MEASURE_MASS), GetBaseType(Metric, MEASURE_MASS), matter.amount);
    const auto [about_x, about_y, about_z] = matter.moments;
    // Volume, area, mass, radius of gyration and weight, in this order. The three moments add up
    // to twice the sum of mass times squared distance from the centre, hence the 2: a cube of side
    // 2 and mass 8 has moments of 16/3 each, and the root of 16 / 16 gives 1.
    const double values[] = {volume.amount, surface.amount, matter.amount,
                             std::sqrt((about_x + about_y + about_z) / (2 * matter.amount)),
                             Convert(GetBaseType(Metric, MEASURE_FORCE), stored_in(MEASURE_FORCE), force)};
    std::ranges::copy(values, results);
    *centroid = Math::to_point(matter.axes.origin);
    *label_point = map13(*centroid);
    *moments = Math::to_vector(matter.moments);
    *axes = Math::to_matrix(matter.axes);
    return 0;
}
