/*
 * Turns the curves of a part into a net whose nodes are the places where curve ends meet, and
 * finds the shortest way between two points by Dijkstra's method. The net is filled first,
 * beginning with the two points. Then distances spread from the start, and the arrivals noted on
 * the way are followed back from the end. The path and its length are written only on success.
 */
#include "gaugework/path.h"

#include <algorithm>
#include <cmath>
#include <queue>

#include "gaugework/inputs.h"
#include "modelaid/px.h"
#include "numerix/to_zelt.h"

using namespace QDS;
using Zelt::Vec3;

namespace {
struct Curve {
    tag_t tag;
    double length;
    int ends[2];  // numbers of places
};

// Curves, and the places where their ends meet.
struct Net {
    std::vector<Vec3> places;
    std::vector<Curve> curves;

    // Ends less than 1e-6 apart share a number. Places are only added, so numbers already given
    // stay valid.
    int find_place(Vec3 point) {
        const auto is_here = [&](Vec3 place) { return length(place - point) < 1e-6; };
        const auto number = std::ranges::find_if(places, is_here) - places.begin();
        if (number == std::ssize(places)) places.push_back(point);
        return static_cast<int>(number);
    }
    void add(const RM_entity* entity) {
        const Zelt::Shape shape = PX_ask_seen_shape(entity->tag());
        const auto form = Zelt::form(shape);
        const auto size = Zelt::mass(shape, Zelt::its_edges);
        if (!form || !size) return;
        const auto start = Zelt::evaluate(shape, form->u0), end = Zelt::evaluate(shape, form->u1);
        if (start && end)
            curves.push_back({entity->tag(), size->amount, {find_place(start->point), find_place(end->point)}});
    }
};
}  // namespace

int MEASURE_find_path(tag_t from, tag_t to, std::vector<tag_t>* path, double* length) {
    const auto start_point = Zelt::form(PX_ask_seen_shape(from)), end_point = Zelt::form(PX_ask_seen_shape(to));
    if (!start_point || !end_point) return Zelt::unsuitable;
    Net net;
    const int start = net.find_place(start_point->at.origin), end = net.find_place(end_point->at.origin);
    for (const RM_entity* entity : RM_ask_entities_of_part(PART_ask_part_of_object(from)))
        if (RM_is_curve_type(entity->GetType())) net.add(entity);

    std::vector<double> distances(net.places.size(), HUGE_VAL);
    // These point into the curves of the net, which must be complete by now.
    std::vector<const Curve*> arrivals(net.places.size());
    using Stop = std::pair<double, int>;  // how far from the start, and which place
    std::priority_queue<Stop, std::vector<Stop>, std::greater<>> stops;
    distances[start] = 0;
    stops.emplace(0, start);
    while (!stops.empty()) {
        const auto [distance, place] = stops.top();
        stops.pop();
        // A place reached at 10 and later at 9 stands in the queue twice; the entry of 10 is
        // outdated when its turn comes.
        if (distance > distances[place]) continue;
        for (const Curve& curve : net.curves)
            for (const int end_here : {0, 1}) {
                const int next = curve.ends[1 - end_here];
                if (curve.ends[end_here] != place || distance + curve.length >= distances[next]) continue;
                distances[next] = distance + curve.length;
                arrivals[next] = &curve;
                stops.emplace(distances[next], next);
            }
    }
    if (distances[end] == HUGE_VAL) return MEASURE_no_path;

    path->clear();
    for (int place = end; place != start;) {
        const Curve& curve = *arrivals[place];
        path->push_back(curve.tag);
        // The comparison is the index of the other end: with ends {3, 7} and place 7 it is 0,
        // which gives 3.
        place = curve.ends[curve.ends[0] == place];
    }
    std::ranges::reverse(*path);
    *length = distances[end];
    return 0;
}
