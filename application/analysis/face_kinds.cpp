// The dialogs of analyses that colour faces or measure them.
#include <algorithm>

#include "application/analysis/plain_dialog.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/analysis/edge_pairing.h"
#include "shapeaid/face_picks.h"
#include "shapeaid/named_planes.h"
#include "shapeops/deviation.h"

using namespace QDS;

// Defines the dialogs for draft, face curvature, highlight lines, local radius, surface continuity
// and deviation, and builds four more from one function. Each is a table of functions over one
// parms structure: add_items ties items to its fields, and begin sets the first values. Some kinds
// add further steps, such as fit, which adapts the parms to the picked objects, or arrange, which
// regroups the picks. The items keep references into the parms, which must outlive them.
static const SEL_filter_s faces = UI_filter_for_faces(),
                          edges_and_faces = UI_filter_for_faces({{RM_solid, RM_any_subtype, SEL_any_edge}}),
                          curves_and_faces = UI_filter_for_curves(UI_filter_for_faces()),
                          anything = UI_filter_for_curves(UI_filter_for_faces({{RM_point}, {RM_datum_plane}})),
                          face_or_curve = UI_filter_for_curves({{RM_solid, RM_any_subtype, SEL_any_face}});

static const MT_rows resolutions{"Standard", "Fine", "Extra Fine"};

// Copies the view's normal once, so the direction does not follow the view when it is turned
// later. Without a view plane the old direction stays.
static void look_from_here(Math::Vector3* to_eye) {
    if (const auto view = UI_ask_named_plane(UI_view_plane)) *to_eye = view->axes.z;
}

// ---- Draft ----
static const AnalysisDialog<DRAO_PARM_s> draft{
    {.command = "QDS::ModlAOUI::DraftAnalysis",
     .title = "Draft Analysis",
     .targets = {"Faces", faces},
     .add_items =
         [](AnalysisItems& items, DRAO_PARM_s& parms) {
             // Shows only the normal but stores the origin and all three axes, since the parms
             // hold a full orientation.
             items.plane(
                 "Parting Plane", [&] { return parms.orientation.z; },
                 [&](const Math::Transform& plane) {
                     parms.origin = plane.origin;
                     parms.orientation = plane.axes;
                 });
             const auto is_uncoupled = [&] { return !parms.are_limits_coupled; };
             items.toggle("Same Limit On Both Sides", &parms.are_limits_coupled);
             // Copies the limit without asking which way the toggle went. When the limits are
             // uncoupled, the negative one therefore starts from the positive one and not from an
             // older value.
             items.also([&] { parms.negative_limit = parms.positive_limit; });
             items.real("Limit Angle", &parms.positive_limit);
             items.real("Negative Limit Angle", &parms.negative_limit, is_uncoupled);
             items.toggle("Parting Line", &parms.shows_parting_line);
             items.toggle("Isocline", &parms.shows_positive_isocline);
             items.toggle("Negative Isocline", &parms.shows_negative_isocline);
             // The table lives only while the items are added, but its pointers lead into the
             // parms, so the addresses handed on from it stay good.
             const struct {
                 const char *color, *translucency;
                 DRAO_PARM_s::Region* region;
             } regions[] = {{"Positive Color", "Positive Translucency", &parms.positive_outside},
                            {"Positive Inside Color", "Positive Inside Translucency", &parms.positive_inside},
                            {"Negative Inside Color", "Negative Inside Translucency", &parms.negative_inside},
                            {"Negative Color", "Negative Translucency", &parms.negative_outside}};
             // Two items for each region. A new region needs only a row in the table above.
             for (const auto& [color, translucency, region] : regions) {
                 items.color(color, &region->color);
                 items.integer(translucency, &region->translucency, 0, 100);
             }
             items.menu("Resolution", &parms.resolution, resolutions);
         },
     .begin =
         [](DRAO_PARM_s& parms) {
             // The parting plane begins as the xy plane of the work system, with its normal along
             // z.
             const Math::Transform system = UI_ask_work_system();
             parms.origin = system.origin;
             parms.orientation = system.axes;
             constexpr double usual = 3;
             // Both limits are set to the same value, to agree with the coupling switched on
             // below.
             parms.positive_limit = parms.negative_limit = usual;
             parms.are_limits_coupled = true;
             // The four regions get different colors, so that they can be told apart from the
             // start.
             parms.positive_outside.color = 25;
             parms.positive_inside.color = 211;
             parms.negative_inside.color = 199;
             parms.negative_outside.color = 181;
         }}};

// ---- Curvature ----
static const AnalysisDialog<FCAO_PARM_s> curvature{
    {.command = "QDS::ModlAOUI::FaceCurvatureAnalysis",
     .title = "Face Curvature",
     .targets = {"Faces", faces},
     .add_items =
         [](AnalysisItems& items, FCAO_PARM_s& parms) {
             items.menu("Curvature", &parms.curvature,
                        {"Gaussian", "Mean", "Greatest", "Least", "Along U", "Along V", "In Sections"});
             // The plane matters only for curvature in sections; the other kinds do not offer it.
             items.plane(
                 "Section Plane", [&] { return parms.section_orientation.z; },
                 [&](const Math::Transform& plane) {
                     parms.section_origin = plane.origin;
                     parms.section_orientation = plane.axes;
                 },
                 [&] { return parms.curvature == FCAO_PARM_s::in_sections; });
             items.menu("Colors", &parms.display, {"Smooth", "Bands", "None"});
             // Gaussian curvature is a product of two curvatures and goes with length to the power
             // -2, the others with -1. On a sphere of radius 10 that is 0.01 against 0.1 in size.
             // It is asked anew each time because the menu above can change the kind.
             const auto power = [&] { return parms.curvature == FCAO_PARM_s::gaussian ? -2 : -1; };
             items.measure("Range", power, &parms.range);
             // A center has a meaning only with a range around it, so a range of zero takes this
             // item away.
             items.measure("Center", power, &parms.centre, [&] { return parms.range > 0; });
             // One number serves both the contour lines and the color bands, so either of them is
             // enough to offer it.
             items.integer("Number Of Contours", &parms.contours, 1, 200,
                           [&] { return parms.shows_contours || parms.display == FCAO_PARM_s::bands; });
             items.toggle("Contours", &parms.shows_contours);
             items.real("Contour Shift", &parms.contour_shift, [&] { return parms.shows_contours; });
             items.toggle("Zero Contour", &parms.shows_zero_contour);
             items.menu("Resolution", &parms.resolution, resolutions);
         },
     .begin =
         [](FCAO_PARM_s& parms) {
             // Sets a number within the 1 to 200 that the item allows.
             parms.contours = 10;
             const Math::Transform system = UI_ask_work_system();
             parms.section_origin = system.origin;
             parms.section_orientation = system.axes;
         }}};

// ---- Face analysis: one kind with four commands ----
static AnalysisDialog<FAAO_PARM_s> make_face_dialog(const char* command, const char* title,
                                                    FAAO_PARM_s::Measure measure) {
    // The lambdas copy measure, since they are called long after this function has returned. The
    // dialog is returned as a fresh value, so it is built directly in the array below and never
    // copied or moved.
    return AnalysisDialog<FAAO_PARM_s>{
        {.command = command,
         .title = title,
         .targets = {"Faces", faces},
         .add_items =
             [=](AnalysisItems& items, FAAO_PARM_s& parms) {
                 const bool is_reflection = measure == FAAO_PARM_s::reflection;
                 // A radius needs no reference, so it asks which radius to show; the other three
                 // measure against a plane.
                 if (measure == FAAO_PARM_s::radius)
                     items.menu("Radius", &parms.radius_type, {"Least", "Greatest", "Mean"});
                 else
                     items.plane(
                         "Reference Plane", [&] { return parms.direction; },
                         [&](const Math::Transform& plane) {
                             parms.origin = plane.origin;
                             // Only the normal and the origin are kept. How the plane is turned
                             // about its normal makes no difference here.
                             parms.direction = plane.axes.z;
                         });
                 if (is_reflection) {
                     items.button("Look From Here", [&] { look_from_here(&parms.view_direction); });
                     items.integer("Number Of Stripes", &parms.stripes, 1, 100);
                     // Reflection shows stripes, so it ends here, without bands or limits.
                     return;
                 }
                 items.integer("Number Of Bands", &parms.bands, 0, 200);
                 // Slope limits are entered as plain numbers, while those of distance and radius
                 // are lengths. The helper is used only within this call, so it may refer to
                 // locals.
                 const auto add = [&](const char* label, double* value) {
                     measure == FAAO_PARM_s::slope ? items.real(label, value) : items.length(label, value);
                 };
                 add("Lowest", &parms.low);
                 add("Highest", &parms.high);
             },
         .begin =
             [=](FAAO_PARM_s& parms) {
                 const Math::Transform system = UI_ask_work_system();
                 // Set for all four kinds alike, also for radius, which has no item for the plane.
                 parms.origin = system.origin;
                 parms.direction = system.axes.z;
                 look_from_here(&parms.view_direction);
             },
         .open = [=](FAAO_PARM_s& parms) { parms.measure = measure; },
         .edits = [=](const FAAO_PARM_s& parms) { return parms.measure == measure; }}};
}
// All four share one parms structure and differ in measure. Opening a dialog writes its measure,
// and its edits test accepts only that measure, so an analysis of one kind is not claimed by the
// command of another.
static const AnalysisDialog<FAAO_PARM_s> face_analyses[] = {
    make_face_dialog("QDS::ModlAOUI::DistanceAnalysis", "Distance Analysis", FAAO_PARM_s::distance),
    make_face_dialog("QDS::ModlAOUI::RadiusAnalysis", "Radius Analysis", FAAO_PARM_s::radius),
    make_face_dialog("QDS::ModlAOUI::ReflectionAnalysis", "Reflection Analysis", FAAO_PARM_s::reflection),
    make_face_dialog("QDS::ModlAOUI::SlopeAnalysis", "Slope Analysis", FAAO_PARM_s::slope)};

// ---- Highlight lines ----
static void spread_lights(HPAO_PARM_s& parms) {  // evenly, about the plane's origin
    // Clamped first, because the counts size the lists below and one of them goes into a divisor.
    // A count of 0 becomes 1, one of 500 becomes 200.
    parms.lights = std::clamp(parms.lights, 1, 200);
    parms.iso_angle_count = std::clamp(parms.iso_angle_count, 1, 200);
    // The positions are derived from the count and the spacing, so this has to run again whenever
    // either changes. With 11 lights spaced 10 apart they go from -50 to 50.
    parms.light_positions = AO_spread(parms.lights, 0, parms.light_spacing);
    // Dividing by one more than the count keeps the angles off both ends. For 11 the step is 180 /
    // 12 = 15, which gives 15, 30 and so on to 165, with 90 in the middle.
    parms.iso_angles = AO_spread(parms.iso_angle_count, 90, 180. / (parms.iso_angle_count + 1));
}
static const AnalysisDialog<HPAO_PARM_s> highlights{
    {.command = "QDS::ModlAOUI::HighlightLinesAnalysis",
     .title = "Highlight Lines",
     .targets = {"Faces", faces},
     .add_items =
         [](AnalysisItems& items, HPAO_PARM_s& parms) {
             const auto is_by_angle = [&] { return parms.reflection_type == HPAO_PARM_s::by_angle; };
             // Copies is_by_angle, which itself refers only to parms, so nothing here depends on a
             // local that is gone later.
             const auto has_lights = [=] { return !is_by_angle(); };
             const auto has_stripes = [&] { return parms.light_type == HPAO_PARM_s::stripes; };
             items.menu("Type", &parms.reflection_type, {"Along Normal", "Reflected To View", "By Angle"});
             // The eye's direction counts only for light reflected to the view, so the button is
             // there for that type alone.
             items.button(
                 "Look From Here", [&] { look_from_here(&parms.view_direction); },
                 [&] { return parms.reflection_type == HPAO_PARM_s::from_view; });
             // The plane is stored as a point and two axes; its normal is their cross product.
             items.plane(
                 "Light Plane", [&] { return VEC3_cross(parms.light_plane.x, parms.light_plane.y); },
                 [&](const Math::Transform& plane) {
                     parms.light_plane = {plane.origin, plane.axes.x, plane.axes.y};
                 });
             items.menu("Lights", &parms.light_type, {"Lines", "Stripes"});
             items.menu("Lights Along", &parms.light_orientation, {"X", "Y"}, has_lights);
             // Passed on after each item that feeds the derived lists, since the items themselves
             // write only the counts and the spacing.
             const auto spread = [&] { spread_lights(parms); };
             items.integer("Number Of Lights", &parms.lights, 1, 200, has_lights);
             items.also(spread);
             items.length("Light Spacing", &parms.light_spacing, has_lights);
             items.need_picks();
             items.also(spread);
             items.integer("Number Of Angles", &parms.iso_angle_count, 1, 200, is_by_angle);
             items.also(spread);
             items.angle("Start Angle", &parms.start_angle, is_by_angle);
             items.also(spread);
             items.angle("End Angle", &parms.end_angle, is_by_angle);
             items.also(spread);
             // The width is a plain number when the lines go by angle, and a length otherwise.
             // Only stripes have a width.
             items.measure(
                 "Light Width", [=] { return is_by_angle() ? 0 : 1; }, &parms.light_width, has_stripes);
             items.real("Diffuseness", &parms.light_diffuseness, has_stripes);
             items.menu("Resolution", &parms.resolution, resolutions);
         },
     .begin =
         [](HPAO_PARM_s& parms) {
             const Math::Transform system = UI_ask_work_system();
             parms.light_plane = {system.origin, system.axes.x, system.axes.y};
             // An odd number puts one light at the plane's origin and one angle at 90.
             parms.lights = parms.iso_angle_count = 11;
             look_from_here(&parms.view_direction);
         },
     .fit =
         [](HPAO_PARM_s& parms, const std::vector<tag_t>& targets) {
             // This may change the parms that it is given, so the lights are spread only
             // afterwards, from the values that it leaves.
             AO_put_lights_above(targets, &parms);
             spread_lights(parms);
         }}};

// ---- The radii at one place ----
static const AnalysisDialog<LRAO_PARM_s> radius{
    {.command = "QDS::ModlAOUI::LocalRadiusAnalysis",
     .title = "Local Radius",
     .targets = {"Face or Curve", face_or_curve},
     .add_items =
         [](AnalysisItems& items, LRAO_PARM_s& parms) {
             // Places are percentages of the parameter range, the same form that take_pick writes
             // below.
             items.percent("U Percent", &parms.place[0]);
             items.percent("V Percent", &parms.place[1]);
             // Pairs each label with its flag; the pointers lead into the parms and outlive the
             // table.
             const struct {
                 const char* label;
                 bool* shown;
             } toggles[] = {{"Minimum Radius", &parms.shows_least},
                            {"Maximum Radius", &parms.shows_greatest},
                            {"U Radius", &parms.shows_u},
                            {"V Radius", &parms.shows_v},
                            {"Minimum Radius Tangent", &parms.shows_least_tangent},
                            {"Maximum Radius Tangent", &parms.shows_greatest_tangent},
                            {"U Tangent", &parms.shows_u_tangent},
                            {"V Tangent", &parms.shows_v_tangent},
                            {"UV Parameters", &parms.shows_uv},
                            {"Coordinates", &parms.shows_coordinates}};
             for (const auto& [label, shown] : toggles) items.toggle(label, shown);
         },
     .begin = [](LRAO_PARM_s& parms) { parms.shows_least = parms.shows_greatest = true; },
     .take_pick =
         [](LRAO_PARM_s& parms, const AnalysisPick& pick) {
             // Turns the picked point into a place on the face or curve: the point is projected
             // onto the shape, and its parameters are expressed as percentages of the shape's own
             // bounds.
             const auto form = Zelt::form(pick.target.GetShape());
             const auto spot = Zelt::project(pick.target.GetShape(), Math::to_zelt(pick.at));
             // If the shape gives no bounds or the point no projection, the former place stays.
             if (!form || !spot) return;
             // A parameter of 2.5 between 0 and 10 gives 25. A range without extent gives 0, which
             // avoids dividing by zero.
             const auto percent = [](double at, double low, double high) {
                 return high > low ? 100 * (at - low) / (high - low) : 0;
             };
             parms.place[0] = percent(spot->u, form->u0, form->u1);
             parms.place[1] = percent(spot->v, form->v0, form->v1);
         }}};

// ---- How faces meet ----
// Of several faces, the edges of the first with those that they meet on the others.
static AnalysisObjects pair_edges(const AnalysisObjects& picked) {
    // Picks that cannot be paired are handed back unchanged, so the caller always gets objects to
    // work with.
    const auto is_face = [](tag_t object) { return RM_ask_entity_subtype(object) == RM_face; };
    // Needs at least two targets, all of them faces. Edges picked by hand, or a mix of edges and
    // faces, are left as the user chose them.
    if (picked.targets.size() < 2 || !std::ranges::all_of(picked.targets, is_face)) return picked;
    constexpr int most = 4;
    int count = 0;
    // Filled side by side: the edge at an index belongs with the partner at the same index.
    tag_t edges[most] = {}, partners[most] = {};
    // Only points at the picked targets, which stay alive for the length of the call.
    const SCAO__data_t data{static_cast<int>(picked.targets.size()), picked.targets.data()};
    // An error code and an empty result are treated alike: the picks go back as they came.
    if (SCAO_get_preselected_animate_face_edges(&data, false, &count, edges, partners) != 0 || !count) return picked;
    // Edges of the first face become the targets and their partners the guides. Two pairs give two
    // of each; guides that were picked before are not carried over.
    return {{edges, edges + count}, {partners, partners + count}};
}

static const AnalysisDialog<SCAO_PARM_s> continuity{
    {.command = "QDS::ModlAOUI::SurfaceContinuityAnalysis",
     .title = "Surface Continuity",
     .targets = {"Faces or Edges", edges_and_faces},
     .guides = {"Reference", edges_and_faces},
     .add_items =
         [](AnalysisItems& items, SCAO_PARM_s& parms) {
             items.menu("Type", &parms.deviation_type, {"Edge To Edge", "Edge To Face", "Several Faces"});
             for (int i = 0; i < 4; ++i) {
                 items.toggle(std::array{"G0 (Position)", "G1 (Tangent)", "G2 (Curvature)", "G3 (Flow)"}[i],
                              &parms.orders[i]);
                 // The lambda copies i, since the loop variable is gone by the time the condition
                 // is asked. A comb is offered only while its own order is switched on.
                 items.toggle(std::array{"G0 Comb", "G1 Comb", "G2 Comb", "G3 Comb"}[i], &parms.combs[i],
                              [&, i] { return parms.orders[i]; });
             }
             // Which curvature to compare matters only from G2 upwards, so either of the two
             // higher orders is enough.
             items.menu("Curvature", &parms.curvature, {"Across Edge", "Gaussian", "Mean"},
                        [&] { return parms.orders[2] || parms.orders[3]; });
             items.menu("Maximum", &parms.report_per, {"Of Each Edge", "Of All"});
             add_joint_limits(items, parms, &parms.marks_tolerance);
         },
     .begin =
         [](SCAO_PARM_s& parms) {
             // Begins with several faces, the one type for which takes_guides says no, so a new
             // analysis asks for no reference.
             parms.deviation_type = SCAO_PARM_s::many_faces;
             // Position and tangency are checked, with a comb for tangency only.
             parms.orders[0] = parms.orders[1] = parms.combs[1] = true;
         },
     .arrange =
         [](const SCAO_PARM_s& parms, const AnalysisObjects& picked) {
             // Pairs edges only for the type Edge To Edge. The other types get the picks as they
             // are, and the parms are not changed.
             return parms.deviation_type == SCAO_PARM_s::between_edges ? pair_edges(picked) : picked;
         },
     .takes_guides = [](const SCAO_PARM_s& parms) { return parms.deviation_type != SCAO_PARM_s::many_faces; }}};

// ---- How far objects are from others ----
static const AnalysisDialog<DDAO_PARM_s> deviation{
    {.command = "QDS::ModlAOUI::DeviationGauge",
     .title = "Deviation Gauge",
     .targets = {"Objects", curves_and_faces},
     .guides = {"Reference", anything},
     .add_items =
         [](AnalysisItems& items, DDAO_PARM_s& parms) {
             items.integer("Number Of Samples", &parms.samples, 2, 10'000);
             // The flags share one array, indexed by constants of the structure; the conditions
             // further down read the same entries.
             items.toggle("Needles", &parms.display_options[DDAO_PARM_s::needles]);
             items.toggle("Markers", &parms.display_options[DDAO_PARM_s::markers]);
             items.toggle("Caps", &parms.display_options[DDAO_PARM_s::caps]);
             items.toggle("Color By Tolerance", &parms.display_options[DDAO_PARM_s::colors]);
             // The four tolerance limits serve only the coloring, so they go away with it.
             const auto has_colors = [&] { return parms.display_options[DDAO_PARM_s::colors]; };
             items.length("Inner Low", &parms.inner_tolerances[0], has_colors);
             items.length("Inner High", &parms.inner_tolerances[1], has_colors);
             items.length("Outer Low", &parms.outer_tolerances[0], has_colors);
             items.length("Outer High", &parms.outer_tolerances[1], has_colors);
             // Scale and starting side concern the needles alone and depend on their toggle.
             items.real("Scale", &parms.scale, [&] { return parms.display_options[DDAO_PARM_s::needles]; });
             items.menu("Needles From", &parms.reversed_needles, {"Reference", "Objects"},
                        [&] { return parms.display_options[DDAO_PARM_s::needles]; });
             items.menu("Labels", &parms.extreme_options, {"Both", "Maximum", "Minimum", "None"});
             items.menu("Measure", &parms.measurement_options, {"In Space", "", "In Plane"});
             // Only the normal is taken from the plane, and only measuring in a plane uses it.
             items.plane(
                 "Projection Plane", [&] { return parms.projection_vector; },
                 [&](const Math::Transform& plane) { parms.projection_vector = plane.axes.z; },
                 [&] { return parms.measurement_options == DDAO_PARM_s::in_plane; });
             items.length("Maximum Checking Distance", &parms.farthest);
             items.real("Maximum Checking Angle", &parms.widest_angle);
         },
     .begin =
         [](DDAO_PARM_s& parms) {
             // Only the markers are switched off here; the other display options keep the
             // structure's own values.
             parms.display_options[DDAO_PARM_s::markers] = false;
             // Gives measuring in a plane a direction before the user picks one. This is the x
             // axis, where the draft and curvature dialogs start from z.
             parms.projection_vector = UI_ask_work_system().axes.x;
         },
     .fit =
         [](DDAO_PARM_s& parms, const std::vector<tag_t>& targets) {
             // The first target decides for all of them, so the list must not be empty.
             const auto* target = PART_ask_shown<RM_entity>(targets[0]);
             // Edges have the type of solids and differ only in subtype, so the type alone would
             // not do. An edge or a spline counts as a curve, a face of a solid does not.
             parms.is_for_curves = target->GetType() != RM_solid || target->GetSubtype() == RM_edge;
         }}};
