/*
 * Measures between two sides by placing their objects where assembly motion shows them and asking
 * for one distance between the two groups. A Side breaks components and sets into solids and holds
 * a placed shape for each object; the ends of the ruler are then traced back to the object that
 * lies nearest to them. The axis line of a moved face is handled apart, by creating a line entity
 * at the new place.
 */
#include "gaugework/displaced.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "gaugework/asmo.h"
#include "gaugework/inputs.h"
#include "modelaid/px.h"
#include "modelstore/object_facts.h"
#include "numerix/to_zelt.h"

using namespace QDS;

namespace {
// The two lists run in parallel: shapes[i] is objects[i] after its motion, so object_at can use an
// index into one for the other.
struct Side {
    std::vector<tag_t> objects;
    std::vector<Zelt::Shape> shapes{};

    Side(tag_t whole, tag_t opposite) {
        for (const tag_t counted : MEASURE_leave_out_copies({whole}, {opposite}))
            std::ranges::copy(MEASURE_is_component_or_set(counted) ? MEASURE__find_solids_in_component(counted)
                                                                   : std::vector{counted},
                              std::back_inserter(objects));
        for (const tag_t object : objects) {
            double motion[16];
            // An object without a motion of its own takes that of the whole. The second call sets
            // the matrix to the identity again before it asks, so its answer needs no check.
            if (!MEASURE_ask_asmo_transform(object, motion)) MEASURE_ask_asmo_transform(whole, motion);
            shapes.push_back(PX_ask_seen_shape(object, motion));
        }
    }
    Zelt::Shape all() const { return shapes.size() == 1 ? shapes[0] : *Zelt::group(shapes); }
    tag_t object_at(Zelt::Vec3 place) const {
        std::vector<double> distances;
        for (const Zelt::Shape& shape : shapes) {
            const auto ruler = Zelt::distance(shape, *Zelt::point(place));
            // A failed distance still adds an entry, to keep the indices in step, but as
            // infinitely far; of equal distances the first object wins.
            distances.push_back(ruler ? length(ruler->b - ruler->a) : HUGE_VAL);
        }
        return objects[std::ranges::min_element(distances) - distances.begin()];
    }
};
}  // namespace

int MEASURE_distance_between_components(tag_t a, tag_t b, Math::Point3 closest[2], tag_t closest_objects[2]) {
    const Side first(a, b), second(b, a);
    // Has to come before object_at, which would index an empty list.
    if (first.objects.empty() || second.objects.empty()) return MEASURE_no_bodies;
    const auto ruler = Zelt::distance(first.all(), second.all());
    if (!ruler) return ruler.error.code;
    closest[0] = Math::to_point(ruler->a);
    closest[1] = Math::to_point(ruler->b);
    closest_objects[0] = first.object_at(ruler->a);
    closest_objects[1] = second.object_at(ruler->b);
    return 0;
}

tag_t MEASURE_check_centerline(tag_t object) {
    double motion[16];
    // The motion is asked of the face axis behind the line, but applied to the shape of the line
    // itself.
    if (!LINE_is_axis_line(object) || !MEASURE_ask_asmo_transform(LINE_ask_face_axis(object), motion)) return object;
    return OM_ask_object_tag(RM_create_entity(CONTEXT_ask_root_part(), PX_ask_seen_shape(object, motion)));
}
