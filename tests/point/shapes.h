// Curves, faces and points to take points from, and a frame to do it with.
#pragma once
#include <gmock/gmock.h>

#include <numbers>

#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/point/creators.h"
#include "spacework/so_method.h"
#include "tests/support/model.h"
#include "tests/support/point_at.h"

// Builds a part with named curves, a datum plane, points, a ball and a block, and a point
// constructor's frame set up for them. The constructor adds the shapes, updates the model and
// calls start; tests then look shapes up by name with own, work on the frame and read the point it
// holds with result. The overload here lets a place be compared as one value.
inline auto IsAt(const QDS::Math::Point3& place) { return IsAt(place.x, place.y, place.z); }

class PointShapes : public Model {
public:
    using Point3 = QDS::Math::Point3;
    static constexpr double pi = std::numbers::pi;

    explicit PointShapes(PART_units_t units = PART_metric) {
        using namespace QDS::Zelt;
        // Has to come first: add puts its entities into this part.
        part = PART_create("shapes", "", units);
        add("line", line({0, 0, 0}, {8, 0, 0}));
        add("upright", line({8, 0, 0}, {8, 6, 0}));
        add("short", line({3, 1, 0}, {3, 2, 0}));    // would meet the line
        add("above", line({5, -1, 2}, {5, 1, 2}));   // seems to
        add("beside", line({0, 3, 0}, {8, 3, 0}));   // parallel to it
        // Passes the plane at (1, 1, 4) and the ball, of radius 3 about the origin, at z = 2.65
        // and -2.65.
        add("needle", line({1, 1, -9}, {1, 1, 9}));  // through the plane and the ball
        add("circle", arc({{4, 0, 0}}, 2));
        add("arc", arc({{0, 0, 7}}, 4, 0, pi / 2));
        add("ellipse", ellipse({{0, 0, -7}}, 4, 3));
        add("spline", spline({{0, 0, 20}, {2, 3, 20}, {5, 1, 20}, {9, 4, 20}}));
        add("plane", datum_plane({0, 0, 4}, {0, 0, 1}));
        add("A", point({1, 2, 3}));
        add("B", point({5, 2, 11}));
        make("Sphere", {}, {{"diameter", 6}}, "Ball");
        make("Block", {}, {{"depth", 2}, {"height", 1}, {"width", 4}});
        // EXPECT, because ASSERT returns from the function and can't be used in a constructor.
        EXPECT_EQ(UPDATE_do_update(), 0);
        CONTEXT_set_root_part(part);
        start();
    }

    void start() {  // as in the constructor's dialog
        // Clears the whole frame, so whatever a derived fixture puts into it must be set after
        // this has run.
        frame = {};
        UI_POINT_init_options(&frame);
        frame.in_dialog = frame.cursor_smart_point = true;
        frame.types_allowed = UI_POINT_ASSOCIATIVE_ONLY;
    }
    tag_t own(const std::string& name) const { return tags().at(name); }
    Point3 result() const { return ES_ask_coordinates_of_point(frame.pt_tag); }
    // A failing ASSERT leaves only this function; the calling test goes on.
    void reshape(const std::string& name, const QDS::Zelt::Result<QDS::Zelt::Shape>& shape) {
        ASSERT_TRUE(find(name)->SetShape(*shape));
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
    // Goes by what refers to the part, so tests can compare the count before and after a step to
    // see whether it left anything behind.
    std::size_t count_members() const {  // but for those that asking makes
        return std::ranges::count_if(OM_ask_referrers<PART_member>(TAG_ask<PART_part>(frame.part), "part"),
                                     [](auto* it) {
                                         return dynamic_cast<QDS::RM_entity*>(it) || dynamic_cast<SO_parms*>(it) ||
                                                dynamic_cast<QDS::EXP_generic*>(it);
                                     });
    }

    UI_POINT_frame_s frame;
    int status = 0;

private:
    void add(const char* name, const QDS::Zelt::Result<QDS::Zelt::Shape>& shape) {
        RM_create_entity(part, *shape)->SetName(name);
    }
};
