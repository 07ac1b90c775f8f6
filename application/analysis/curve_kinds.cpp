// The dialogs of analyses that show lines: of curves, sections and intersections.
#include "application/analysis/plain_dialog.h"
#include "shapeaid/face_picks.h"
#include "shapeaid/named_planes.h"
#include "shapeops/ao_draw.h"

using namespace QDS;

// Defines four dialogs as constant tables: curve curvature, sections, intersections and curve
// continuity. In each, add_items ties the dialog's items to fields of one parms structure, and
// begin, where given, sets starting values that differ from the structure's own. The first three
// share add_combs, and two of them add_projection, which reach the fields through pointers. Many
// conditions and setters hold references or pointers into the parms, so the parms have to outlive
// the items.
static const SEL_filter_s bent_curves{{RM_solid, RM_any_subtype, SEL_any_edge}, {RM_arc}, {RM_conic}, {RM_spline}},
    curves = UI_filter_for_curves(), faces = UI_filter_for_faces(),
    curves_and_faces = UI_filter_for_curves({{RM_solid, RM_any_subtype, SEL_any_face}});

// ---- Combs, as all of these have them ----
namespace {
// Pointers to the comb fields of one analysis's parms, so that add_combs can serve structures with
// no common base. The callers fill it by position, so the order of the fields matters. Only
// scaling may be null, for a kind that has no such setting.
struct Combs {
    std::vector<AO_tracks_t> (*ask_lines)(const AO& analysis);
    bool *shown, *is_scale_automatic;
    double* scale;
    int *density, *measure, *label;
    bool *shows_least, *shows_greatest;
    const int* scaling = nullptr;
};
}  // namespace

// Asks for a scale that suits the lines as they are now, with the measure and density that the
// dialog holds at this moment.
static double suggest_scale(const AO& analysis, const Combs& combs) {
    // A null scaling is tested before it is read and counts as not logarithmic.
    AO_needles_s needles{.measure = static_cast<AO_measure_e>(*combs.measure),
                         .is_logarithmic = combs.scaling && *combs.scaling};
    // A density of zero or less leaves the default of AO_needles_s in place; 50 would replace it.
    if (*combs.density > 0) needles.density = *combs.density;
    return AO_suggest_scale(combs.ask_lines(analysis), needles);
}

static void add_combs(AnalysisItems& items, const Combs& combs) {
    // The callers pass a temporary Combs, so the lambdas copy it. A reference would dangle once
    // add_combs returns, while the copied pointers still lead to the parms.
    const auto has_combs = [=] { return *combs.shown; };
    items.toggle("Curvature Comb", combs.shown);
    items.toggle("Auto Scale Factor", combs.is_scale_automatic, has_combs);
    items.need_picks();
    // Copies ask_analysis as well, so as not to hold on to items. If it gives null, the scale
    // stays as it was; otherwise the scale is overwritten whether or not the automatic scale is
    // on.
    const auto take_suggested_scale = [=, ask = items.ask_analysis] {
        if (const AO* analysis = ask()) *combs.scale = suggest_scale(*analysis, combs);
    };
    items.also(take_suggested_scale);  // the user goes on from what he sees
    // The user's own scale counts only with the combs shown and the automatic scale off.
    items.real("Scale", combs.scale, [=] { return *combs.shown && !*combs.is_scale_automatic; });
    items.integer("Density", combs.density, 1, 1000, has_combs);
    // The stored number is cast to AO_measure_e in suggest_scale, so these labels have to keep the
    // order of that enum.
    items.menu("Needles Show", combs.measure, {"Curvature", "Radius"}, has_combs);
    items.also(take_suggested_scale);  // that of the other measure would be far off
    items.toggle("Least Curvature", combs.shows_least);
    items.toggle("Greatest Curvature", combs.shows_greatest);
    // Labels belong to the least and greatest points, not to the combs: they can be chosen with
    // the combs hidden, as long as one of the two is shown.
    items.menu("Labels Show", combs.label, {"Curvature", "Radius"},
               [=] { return *combs.shows_least || *combs.shows_greatest; });
}

// Both pointers are captured by value and lead into the parms. The direction has two sources: the
// view, or a plane that the user gives.
static void add_projection(AnalysisItems& items, int* projection, Math::Vector3* direction) {
    items.menu("Projection", projection, {"None", "Along Vector", "", "Along View"});
    items.also([=] {
        // The view is asked for only when the projection is along it. With another choice, or with
        // no view plane to be had, the direction stays as it was.
        const auto view =
            *projection == CAAO_PARM_s::project_along_view ? UI_ask_named_plane(UI_view_plane) : std::nullopt;
        // A copy of the view's normal at this moment: turning the view later does not change it by
        // itself.
        if (view) *direction = view->axes.z;
    });
    // Of the plane only the normal is kept; its origin is dropped, since a direction needs none.
    items.plane(
        "Projection Plane", [=] { return *direction; },
        [=](const Math::Transform& plane) { *direction = plane.axes.z; },
        [=] { return *projection == CAAO_PARM_s::project_along_vector; });
}

static const AnalysisDialog<CAAO_PARM_s> curvature{
    {.command = "QDS::ModlAOUI::CurveCurvatureAnalysis",
     .title = "Curve Curvature",
     .targets = {"Curves", bent_curves},
     .add_items =
         [](AnalysisItems& items, CAAO_PARM_s& parms) {
             // Leaves out scaling, which stays null, so the scale for curves is always suggested
             // for needles that are not logarithmic.
             add_combs(items,
                       {AO_ask_curves, &parms.shows_combs, &parms.is_scale_automatic, &parms.scale, &parms.density,
                        &parms.measure, &parms.label, &parms.shows_least, &parms.shows_greatest});
             items.toggle("Limit Length", &parms.is_length_limited, [&] { return parms.shows_combs; });
             // Needs both toggles: hiding the combs takes the limit away too, even while Limit
             // Length stays on.
             items.length("Longest Needle", &parms.longest_needle,
                          [&] { return parms.shows_combs && parms.is_length_limited; });
             items.menu("Reverse Needles", &parms.is_reversed, {"No", "Yes"}, [&] { return parms.shows_combs; });
             add_projection(items, &parms.projection, &parms.projection_direction);
             items.toggle("Peak Points", &parms.shows_peaks);
             items.toggle("Inflection Points", &parms.shows_inflections);
             items.percent("Start Percent", &parms.u_start);
             items.percent("End Percent", &parms.u_end);
         },
     .begin =
         [](CAAO_PARM_s& parms) {
             // A new analysis shows its combs at once, at a suggested scale.
             parms.shows_combs = parms.is_scale_automatic = true;
             // Gives the projection a usable direction before the user has chosen a plane: the z
             // axis of the work system.
             parms.projection_direction = UI_ask_work_system().axes.z;
         }}};

static const AnalysisDialog<CSAO_PARM_s> sections{
    {.command = "QDS::ModlAOUI::SectionAnalysisEx_Dialog",
     .title = "Section Analysis",
     .targets = {"Faces", faces},
     .guides = {"Curve", curves},
     .add_items = [](AnalysisItems& items, CSAO_PARM_s& parms) {
         // Holds for every placement but the single plane. Number, spacing, offset and alignment
         // have a meaning only then.
         const auto is_spread = [&] { return parms.placement != CSAO_PARM_s::one_plane; };
         // Makes the condition for one alignment. The inner lambda copies is_spread and alignment,
         // which are gone when the conditions run later, and refers only to parms.
         const auto is_aligned = [&, is_spread](int alignment) {
             return [&, is_spread, alignment] { return is_spread() && parms.alignment == alignment; };
         };
         // A single plane needs its position whatever the alignment says. Otherwise the test
         // relies on the enum's order: alignments up to parallel take a plane, those after it do
         // not.
         const auto has_planes = [&] {
             return parms.placement == CSAO_PARM_s::one_plane || parms.alignment <= CSAO_PARM_s::parallel;
         };
         items.menu("Placement", &parms.placement, {"Several Planes", "", "", "One Plane"});
         items.menu("Alignment", &parms.alignment,
                    {"XYZ Planes", "Parallel Planes", "Perpendicular To Curve", "Isoparametric", "Radial"}, is_spread);
         // No normal is stored. It is worked out from the two axes, which the setter must
         // therefore write together.
         items.plane(
             "Plane", [&] { return VEC3_cross(parms.anchor_x, parms.anchor_y); },
             [&](const Math::Transform& plane) {
                 parms.anchor = plane.origin;
                 parms.anchor_x = plane.axes.x;
                 parms.anchor_y = plane.axes.y;
             },
             has_planes);
         // The address of axes[i] is taken during the loop, so nothing refers to i afterwards.
         for (int i = 0; i < 3; ++i)
             items.toggle(std::array{"Across X", "Across Y", "Across Z"}[i], &parms.axes[i],
                          is_aligned(CSAO_PARM_s::along_axes));
         for (int i = 0; i < 2; ++i)
             items.toggle(std::array{"U Lines", "V Lines"}[i], &parms.uv[i], is_aligned(CSAO_PARM_s::isoparametric));
         items.plane(
             "Axis Across", [&] { return parms.rotation_vector; },
             [&](const Math::Transform& plane) {
                 // Both points get the plane's origin, so the axis and the start of the radial
                 // sections move together.
                 parms.rotation_point = parms.start = plane.origin;
                 parms.rotation_vector = plane.axes.z;
             },
             is_aligned(CSAO_PARM_s::radial));
         items.toggle("Specify Spacing", &parms.is_by_spacing, is_spread);
         items.integer("Number", &parms.number, 1, 200, is_spread);
         // The power of length in the value: 1 for the alignments before isoparametric, whose
         // spacing is a distance, and 0 for isoparametric and radial, where it is none. It is a
         // function because the alignment can change while the dialog is open.
         const auto power = [&] { return parms.alignment < CSAO_PARM_s::isoparametric ? 1 : 0; };
         items.measure("Spacing", power, &parms.spacing, [&, is_spread] { return is_spread() && parms.is_by_spacing; });
         items.measure("Offset", power, &parms.offset, is_spread);
         // Passes scaling too, so that the suggested scale suits logarithmic needles if the parms
         // ask for them.
         add_combs(items, {AO_ask_sections, &parms.shows_combs, &parms.is_scale_automatic, &parms.scale, &parms.density,
                           &parms.measure, &parms.label, &parms.shows_least, &parms.shows_greatest, &parms.scaling});
         items.menu("Needles Point", &parms.needle_direction, {"Away From Center", "Out Of Body"},
                    [&] { return parms.shows_combs; });
         items.toggle("Peak Points", &parms.shows_peaks);
         items.toggle("Inflection Points", &parms.shows_inflections);
         items.toggle("Section Length", &parms.shows_length);
     }}};

static const AnalysisDialog<SIAO_PARM_s> intersection{
    {.command = "QDS::ModlAOUI::SurfaceIntersection",
     .title = "Surface Intersection",
     .targets = {"First Faces", faces},
     .guides = {"Second Faces", faces},
     .add_items =
         [](AnalysisItems& items, SIAO_PARM_s& parms) {
             add_combs(items, {AO_ask_intersections, &parms.shows_combs, &parms.is_scale_automatic, &parms.scale,
                               &parms.density, &parms.measure, &parms.label, &parms.shows_least, &parms.shows_greatest,
                               &parms.scaling});
             items.menu("Needles Point", &parms.needle_direction, {"Away From Center", "Along Normal"},
                        [&] { return parms.shows_combs; });
             // Asks whose normal only when needle_direction is not zero, that is, when the needles
             // do not point away from the center.
             items.menu("Normal Of", &parms.normal_face, {"First Faces", "Second Faces"},
                        [&] { return parms.shows_combs && parms.needle_direction; });
             add_projection(items, &parms.projection, &parms.projection_direction);
         },
     .begin =
         [](SIAO_PARM_s& parms) {
             parms.shows_combs = parms.is_scale_automatic = true;
             // Being above zero, this is also the density that suggest_scale works with, in place
             // of its default.
             parms.density = 50;
             parms.projection_direction = UI_ask_work_system().axes.z;
         }}};

// ---- How curves meet ----
static const AnalysisDialog<CCAO_PARM_s> continuity{
    {.command = "QDS::ModlAOUI::CurveContinuity",
     .title = "Curve Continuity",
     .targets = {"Objects", curves_and_faces},
     .guides = {"Curve", curves},
     .add_items =
         [](AnalysisItems& items, CCAO_PARM_s& parms) {
             items.menu("Type", &parms.type, {"Curve With Object", "Several Curves"});
             // Entry i of orders stands for continuity Gi, so the labels must keep this order.
             for (int i = 0; i < 4; ++i)
                 items.toggle(std::array{"G0 (Position)", "G1 (Tangent)", "G2 (Curvature)", "G3 (Flow)"}[i],
                              &parms.orders[i]);
             items.toggle("Deviation", &parms.shows_deviation);
             // Minimum and Maximum give way to Deviation: they can be chosen only while it is off,
             // and so not when a new analysis begins.
             items.toggle("Minimum", &parms.shows_least, [&] { return !parms.shows_deviation; });
             items.toggle("Maximum", &parms.shows_greatest, [&] { return !parms.shows_deviation; });
             items.toggle("Needles", &parms.shows_needles);
             add_joint_limits(items, parms, &parms.shows_markup);
         },
     .begin =
         [](CCAO_PARM_s& parms) {
             parms.type = CCAO_PARM_s::among_curves;
             // Starts with G0, G1 and G2; orders[3], for G3, keeps the structure's own value.
             parms.orders[0] = parms.orders[1] = parms.orders[2] = parms.shows_deviation = true;
             parms.angular_threshold = 0;
         }}};
