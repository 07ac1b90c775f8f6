// Every way to make a point, a direction or a frame from others. Most have no command of their own: so the session
// stored_classes has its smart.prt from here.
#include <filesystem>

#include "featurecore/references.h"
#include "featureops/history.h"
#include "featureops/hole.h"
#include "modelstore/collector.h"
#include "modelstore/part_file.h"
#include "modelstore/udobj.h"
#include "modelstore/unit.h"
#include "occtree/reference_set.h"
#include "sheetwork/sx.h"
#include "spacework/csystem.h"
#include "spacework/dirr.h"
#include "spacework/offset_methods.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "spacework/section.h"
#include "spacework/xform_methods.h"
#include "tests/support/model.h"
#include "undoledger/undo.h"

using namespace QDS;
using Math::Point3;

namespace {

class BoredPlate : public Model {
protected:
    BoredPlate() {
        const Part::Unit::TypeRef mm = Part::Unit::GetBaseType(part, MEASURE_LENGTH);
        for (const auto& [role, formula] : {std::pair("width", "80"), {"depth", "40"}, {"height", "12"}})
            EXPECT_EQ(MODL_add_parameter(plate, "", role, formula, mm), "");
        EXPECT_EQ(UPDATE_do_update(), 0);
        hole = *MODL_create_hole({find("Plate top"), {60, 20, 12}, "10", {}});
        EXPECT_TRUE(EXP_edit(hole->GetExpression("x"), "width - 20"));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    tag_t ask(const char* name) const { return find(name)->tag(); }

    MODL_feature *plate = MODL_create_feature(part, "Block", "Plate"), *hole = nullptr;
};

class SmartObjects : public BoredPlate {
protected:
    template <class Value> tag_t fix(const Value& value) const {
        tag_t object = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, value, &object), 0);
        return object;
    }
    tag_t n(double value) const { return fix(value); }
    template <class Method> tag_t make(const Method& method) const {
        tag_t object = NULL_TAG;
        EXPECT_EQ(SO_create(part, method, SO_after_modeling, &object), 0) << typeid(Method).name();
        return object;
    }
    tag_t express(const char* name, const char* formula, EXP_generic::Type type) const {
        return EXP_create(part, name, formula, type)->tag();
    }

    // ---- Each shows in a point of that name ----
    template <class Method> tag_t show(const char* name, const Method& method) const {
        const tag_t object = make(method);
        SO_set_internal(object, false);
        TAG_ask<RM_entity>(object)->SetName(name);
        return object;
    }
    template <class Method> tag_t go(const char* name, const Method& method) const {
        const tag_t direction = make(method);
        show(name, POINT_offset_parms{make(OFFSET_dir_dist_parms{direction, n(10)}), corner});
        return direction;
    }
    template <class Method> tag_t stand(const char* name, const Method& method) const {
        const tag_t frame = make(method);
        show(name, POINT_csys_3_scalars_parms{{n(1), n(2), n(3)}, make(CSYSTEM_xform_parms{frame})});
        return frame;
    }
    std::map<std::string, Point3> ask_places() const {
        std::map<std::string, Point3> places;
        for (const auto& [name, object] : tags()) {
            const auto* entity = TAG_ask<RM_entity>(object);
            if (entity->GetType() == RM_point && !entity->IsInternal())
                places[name] = ES_ask_coordinates_of_point(object);
        }
        return places;
    }
    void widen(const char* formula) const {
        EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "width"), formula));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }

    void make_points() const;
    void make_directions() const;
    void make_frames() const;
    void make_what_add_ons_keep() const;

    const tag_t top = ask("Plate top"), front = ask("Plate side 1"), right = ask("Plate side 2"),
                edge = ask("Plate side 1 / top"), beside = ask("Plate side 2 / top"), wall = ask("Hole(2) wall"),
                rim = ask("Plate top / Hole(2) wall");
    const tag_t width = make(SCALAR_exp_parms{plate->GetExpression("width")->tag()}),
                half = make(SCALAR_extract_parms{width, n(0.5)}),
                corner = show("corner", POINT_three_scalars_parms{{width, n(0), n(12)}}),
                middle = show("three numbers", POINT_three_scalars_parms{{half, n(5), n(0)}}),
                aside = show("aside", POINT_three_scalars_parms{{half, n(40), n(6)}});
    const tag_t ball = make(OFFSET_spherical_parms{half, n(1), n(0.5)});
    const tag_t x = go("along two points", DIRR_two_points_parms{middle, corner}),
                z = go("along the axis of a rim", DIRR_axis_of_conic_parms(rim, false));
    const tag_t turned = stand("in three points", XFORM_three_points_parms{middle, corner, aside});
};

void SmartObjects::make_points() const {
    show("by an expression", PointExpPointParms{express("place", "Point(width, 1, 2)", EXP_generic::Point)});
    show("between two points", POINT_between_points_parms{middle, corner, n(0.25)});
    show("from a port", POINT_route_port_parms{edge, n(7)});
    show("on a curve", POINT_on_curve_parms(edge, n(0.25)));
    show("along a curve", POINT_along_curve_parms(beside, corner, n(10), false, false));
    show("on a face", POINT_on_surface_parms(top, n(0.25), n(0.5)));
    show("centre of a rim", POINT_center_of_conic_parms{rim});
    show("at an angle on a rim", POINT_on_arc_at_angle_parms(rim, n(1), NULL_TAG));
    show("quadrant of a rim", POINT_quadrant_point_parms(rim, 1));
    const tag_t spline = fix(*Zelt::spline({{0, 0, 20}, {10, 10, 20}, {20, 0, 20}, {30, 10, 20}}));
    show("pole of a spline", SplinePoleParms{spline, 1});
    show("defining point of a spline", SplineDefiningPointParms{spline, 2});
    show("where two curves meet", POINT_two_curves_parms(edge, beside, NULL_TAG, NULL_TAG));
    show("where a curve meets a face", POINT_surface_curve_parms(right, edge, NULL_TAG, NULL_TAG));
    const tag_t section = make(SC_section_parms{{{edge, beside}}, 0.01});
    show("half along a section",
         POINT_on_curve_parms(make(CURVE_composite_parms{section, 0.01}), n(50), POINT_by_percent_of_length));
    show("on a placed copy", POINT_on_curve_parms(make(XFORM_placed_copy_parms{edge, turned}), n(0.25)));
    show("extracted", POINT_extract_parms{corner, turned});

    show("rectangular offset", POINT_offset_parms{make(OFFSET_three_scalars_parms{{half, n(2), n(3)}}), corner});
    show("cylindrical offset", POINT_offset_parms{make(OFFSET_cylindrical_parms{half, n(1), n(3)}), corner});
    show("spherical offset", POINT_offset_parms{ball, corner});
    show("extracted offset", POINT_offset_parms{make(OFFSET_extract_parms{ball, turned}), corner});
}

void SmartObjects::make_directions() const {
    go("along two places", DIRR_two_loc_parms{middle, corner, true});
    go("along a line", DIRR_line_parms{edge, false});
    go("along a curve's tangent", DIRR_on_curve_parms{rim, n(0.2), DIRR_tangent, false});
    go("along a curve's normal", DIRR_on_curve_at_point_parms(rim, corner, DIRR_normal, false));
    go("along a plane's normal", DIRR_plane_parms{front, false});
    go("along a bore's axis", DIRR_axis_of_surface_parms(wall, true));
    go("along a bore's normal", DIRR_on_surf_parms(wall, n(0.3), n(0.5), false));
    go("along a face's normal at a point", DIRR_nor_to_surf_pt_parms{wall, corner, false});
    go("along the nearest face's normal",
       DirrNorToSurfCollectorPtParms{SC_create_collector(part, {front, wall}), middle, false});
    go("along a port", DIRR_one_dir_parms{beside, 0, false});
    go("along an expression", DirrExpVectorParms{express("way", "Vector(width, 40, 0)", EXP_generic::Vector), false});
    go("along an extracted direction", DIRR_extract_parms{x, turned});
}

void SmartObjects::make_frames() const {
    stand("in three ordered points", XformPQRParms{middle, corner, aside, 3});
    const tag_t other_axis = make(AXIS_extract_parms{make(AXIS_point_dirr_parms{middle, z}), turned});
    stand("in two directions", XFORM_two_dirs_parms{make(AXIS_point_dirr_parms{middle, x}), other_axis});
    stand("in X and Y", XFORM_point_xy_dirs_parms{middle, x, z});
    stand("in Z and X", XFORM_point_zx_dirs_parms{middle, x, z});
    stand("in Z and Y", XFORM_point_zy_dirs_parms{middle, x, z});
    stand("in Z and a point", XFORM_zaxis_xpoint_parms{x, aside});
    stand("in a plane and an axis", XFORM_plane_axis_parms{right, x});
    stand("in a plane, an axis and a point", XformPlaneAxisPointParms{top, x, aside});
    stand("in three planes", XFORM_three_planes_parms{make(PLANE_coincident_parms{top}), front, right});
    stand("across a curve", XFORM_across_curve(aside, NULL_TAG, edge));
    stand("in a rim", XFORM_at_object(rim));
    stand("in a face", XFORM_at_object(top));
    stand("in the part", XFORM_from_absolute_parms{});
    const tag_t frame = show("frame", CSYSTEM_xform_parms{turned});
    stand("in a moved frame", XFORM_dynamic_offset_parms{frame, {{1, 2, 3}}});
    stand("in a turned frame", XFORM_offset_xform_parms{frame, NULL_TAG, ball, {n(30), n(0), n(10)}});
    stand("in a frame by three angles", XformEulerTaitBryanAnglesParms{frame, middle, 7, {n(30), n(20), n(10)}});
    stand("in the assembly", XFORM_assy_ctxt_parms{});
    stand("in an extracted frame", XFORM_extract_parms{turned, turned});
    stand("in another application's frame", XFORM_generic_parms{7, {edge}, {1}, {{5, 6, 7}}});
}

void SmartObjects::make_what_add_ons_keep() const {
    UDOBJ::Create(part, 7)->AddLink(find("Plate top"));
    FREF_reference::Create(plate, top);
    EREF_reference::Create(plate, hole, rim);
    SX_breakline::Create(find("Plate side 1 / top"), NULL_TAG);
    FREC_create(part, "Note", "Note(3)");
    ASSY_create_reference_set(part, "Top", {ask("Plate body")});
}

MATCHER(AreTheSame, "") {
    const auto& [one, other] = arg;
    return one.first == other.first && VEC3_mag(one.second - other.second) < 1e-6;
}

}  // namespace

TEST_F(SmartObjects, GoWithALongerPlateAndBackAlsoWhenOpenedAgain) {
    make_points();
    make_directions();
    make_frames();
    make_what_add_ons_keep();
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto before = ask_places();
    widen("100");
    const auto after = ask_places();
    widen("80");
    EXPECT_THAT(ask_places(), testing::Pointwise(AreTheSame(), before));

    const std::string file = std::filesystem::absolute("smart.prt");  // which stays in the build's folder
    std::filesystem::remove(file);
    ASSERT_EQ(PART_save_as(part, file), 0);
    PART_close(part);
    ASSERT_EQ(PART_load(file, &part, nullptr), 0);
    EXPECT_THAT(ask_places(), testing::Pointwise(AreTheSame(), before));
    {
        const UNDO_change change("Widen");  // undone at its end
        widen("100");
        EXPECT_THAT(ask_places(), testing::Pointwise(AreTheSame(), after));
    }
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(ask_places(), testing::Pointwise(AreTheSame(), before));
}
