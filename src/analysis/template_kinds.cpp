#include "src/analysis/template_kinds.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "modelstore/context.h"
#include "qdutilsint/analysis/section_dialog.h"
#include "shapeops/ao_draw.h"
#include "shapeops/ao_lengths.h"
#include "shapeops/deviation.h"
#include "src/analysis/launch.h"
#include "src/analysis/template_file.h"
#include "viewkit/dss_view.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using Find = AO_row_reader::Find;
using Set = AO_row_writer::Set;
using Targets = std::vector<tag_t>;

// ---- Targets ----
constexpr int surface_curve = 72;  // a type that none of our objects has, but others' filters

static bool is_type(tag_t object, std::initializer_list<int> types) {
    return std::ranges::count(types, RM_ask_entity_type(object)) != 0;
}
static bool is_solid(tag_t object, std::initializer_list<int> subtypes) {
    return RM_ask_entity_type(object) == RM_solid && std::ranges::count(subtypes, RM_ask_entity_subtype(object)) != 0;
}
static bool is_face(tag_t object) { return is_solid(object, {RM_face}); }
static bool is_face_or_facets(tag_t object) {
    return is_face(object) || (is_type(object, {RM_facet_body}) && RM_ask_entity_subtype(object) == 0);
}
bool AO_TMPLT_is_curve(tag_t object) {
    return RM_is_curve_type(RM_ask_entity_type(object)) || is_type(object, {surface_curve});
}

static Targets only(Targets targets, bool (*accepts)(tag_t)) {
    std::erase_if(targets, [=](tag_t target) { return !accepts(target); });
    return targets;
}
static Targets first(const Targets& targets, bool (*accepts)(tag_t)) {
    return targets.empty() || !accepts(targets[0]) ? Targets() : Targets{targets[0]};
}

bool AO_TMPLT_is_in_work_part(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    return entity && entity->GetPart()->tag() == CONTEXT_ask_work_part();
}

// ---- The unit of lengths ----
// Without one, numbers count as they stand, whatever the part's unit is.
constexpr char unit_key[] = "LengthUnit";
constexpr const char* unit_names[] = {"Millimeters", "Inches"};  // by PART_units_t

template <class Parms> static void read_unit(Parms* parms, const Find& find) {
    const std::string name = find(unit_key).value_or("");
    for (const PART_units_t unit : {PART_metric, PART_english})
        if (name == unit_names[unit]) AO_take_to_work_part(parms, unit);
}

// ---- The plane that lay on a face ----
constexpr char ground_key[] = "PlaneOnFace";
bool AO_TMPLT_lacks_ground(const Find& find) { return find(ground_key).has_value(); }

// ---- What most kinds do ----
template <class Parms> static Parms read(const Find& find) {
    Parms parms;
    AO_read(parms, find);
    read_unit(&parms, find);
    return parms;
}
static void write(const AO& analysis, const auto& parms, const Set& set) {
    AO_write(parms, set);
    set(unit_key, unit_names[analysis.GetPart()->GetUnits()]);
    if (analysis.GetGround()) set(ground_key, "1");
}
template <class Parms> static void write(const AO& analysis, const Set& set) {
    write(analysis, analysis.GetParms<Parms>(), set);
}

template <class Parms> static AO* make_of_faces(const Targets& targets, const Find& find) {
    return AO::Create(only(targets, is_face), read<Parms>(find));
}

// ---- Curves ----
static void project_along_view(auto* parms) {
    if (parms->projection != CAAO_PARM_s::project_along_view || !DSS_VIEW_ask_work_view()) return;
    CONTEXT_adjust_direction(CONTEXT_displayed_space, DSS_VIEW_ask_3x3(DSS_VIEW_ask_work_view()).z, CONTEXT_work_space,
                             parms->projection_direction);
}

// A curve has one such analysis, which the template changes; the others get one together.
static AO* make_curvature(const Targets& targets, const Find& find) {
    auto parms = read<CAAO_PARM_s>(find);
    project_along_view(&parms);
    Targets curves;
    for (const tag_t target : targets) {
        if (!AO_TMPLT_is_in_work_part(target) || !IsInputValidForCAAO(target)) continue;
        if (auto* analysis = TAG_ask<AO>(IsCurveHasOldCaao(target, false)))
            analysis->SetParms(parms);
        else
            curves.push_back(target);
    }
    return AO::Create(curves, parms);
}

static AO* make_curve_continuity(const Targets& targets, const Find& find) {
    const auto parms = read<CCAO_PARM_s>(find);
    const auto is_several = [](tag_t target) { return is_type(target, {RM_line, RM_arc, RM_spline}); };
    const auto is_object = [](tag_t target) {
        return is_type(target, {RM_line, RM_arc, RM_spline, RM_surface, surface_curve, RM_datum_plane}) ||
               is_solid(target, {RM_face, RM_edge});
    };
    if (parms.type == 0) return AO::Create(first(targets, is_object), parms);
    return AO::Create(first(targets, is_several).empty() ? Targets() : targets, parms);
}

static AO* make_intersection(const Targets& targets, const Find& find) {
    auto parms = read<SIAO_PARM_s>(find);
    project_along_view(&parms);
    return AO::Create(first(targets, is_face), parms);
}

// ---- Sections ----
// A template has its axes with six decimals.
static void make_square(Math::Vector3* x, Math::Vector3* y) {
    Math::Matrix3 axes;
    MTX3_init(axes, *x, *y);
    *x = axes.x;
    *y = axes.y;
}
static void read_axes(CSAO_PARM_s* parms) { make_square(&parms->anchor_x, &parms->anchor_y); }
static void read_axes(MSAO_PARM_s* parms) { make_square(&parms->plane.x, &parms->plane.y); }

static void move_to(const Math::Point3& middle, CSAO_PARM_s* parms) {
    parms->start = parms->start + (middle - parms->rotation_point);
    parms->rotation_point = middle;
    const double offset = parms->alignment == CSAO_PARM_s::parallel ? parms->offset : 0;
    parms->anchor = middle - offset * VEC3_cross(parms->anchor_x, parms->anchor_y);
}
static void move_to(const Math::Point3& middle, MSAO_PARM_s* parms) {
    parms->plane.origin = middle - parms->anchor.u * parms->plane.x - parms->anchor.v * parms->plane.y;
}

static bool lacks_curve(const CSAO_PARM_s& parms) {
    return parms.placement != CSAO_PARM_s::one_plane && parms.alignment == CSAO_PARM_s::along_curve;
}
static bool lacks_curve(const MSAO_PARM_s& parms) { return parms.ask_method() == MSAO_PARM_s::across_curve; }

// Planes stand where they did in the part of the template, unless there is nothing to cut here.
template <class Parms> static AO* move_where_it_cuts(AO* analysis, const Targets& targets) {
    auto parms = analysis->GetParms<Parms>();
    if (lacks_curve(parms) || !AO_ask_sections(*analysis).empty()) return analysis;
    MSAO_PARM_s::Plane through_middle;
    MSAO_calc_plane_n_size(true, targets, &through_middle);
    move_to(through_middle.origin, &parms);
    analysis->SetParms(parms);
    return analysis;
}

static AO* make_grid(const Targets& targets, const Find& find) {
    const Targets faces = only(targets, is_face_or_facets);
    auto parms = read<MSAO_PARM_s>(find);
    read_axes(&parms);
    AO* grid = MSAOFactory::from_struct(faces, parms);
    if (!grid) return nullptr;
    AO* sections = ModlAO::CreateSectionAOFromMSAO(grid);
    if (!sections) return move_where_it_cuts<MSAO_PARM_s>(grid, faces);
    OM_delete_object(grid);
    return move_where_it_cuts<CSAO_PARM_s>(sections, faces);
}

static AO* make_sections(const Targets& targets, const Find& find) {
    if (!find("Placement")) return make_grid(targets, find);
    const Targets faces = only(targets, is_face_or_facets);
    auto parms = read<CSAO_PARM_s>(find);
    read_axes(&parms);
    if (parms.placement == CSAO_PARM_s::one_plane) {  // which no template describes
        MSAO_PARM_s::Plane plane;
        MSAO_calc_plane_n_size(false, faces, &plane);
        std::tie(parms.anchor, parms.anchor_x, parms.anchor_y) = std::tie(plane.origin, plane.x, plane.y);
    }
    AO* sections = AO::Create(faces, parms);
    return sections ? move_where_it_cuts<CSAO_PARM_s>(sections, faces) : nullptr;
}

// ---- Faces ----
static void write_gauge(const AO& analysis, const Set& set) {
    auto parms = analysis.GetParms<DDAO_PARM_s>();
    parms.threshold = 0;
    parms.show_deviation = 0;
    parms.version = 3;
    parms.option_2d = parms.measurement_options == 1 ? 0 : parms.measurement_options;
    parms.display_options[5] = parms.across_curves;
    parms.extreme_reporting_options = parms.extreme_options;
    write(analysis, parms, [&](const std::string& key, const std::string& text) {
        if (key == "MaxCheckingDist") set("NumTargets", std::to_string(analysis.GetTargets().size()));
        set(key.c_str(), text);
    });
}
static AO* make_gauge(const Targets& targets, const Find& find) {
    auto parms = read<DDAO_PARM_s>(find);
    parms.is_for_curves = targets.empty() || !is_face(targets[0]);
    return AO::Create(only(targets, parms.is_for_curves ? AO_TMPLT_is_curve : is_face), parms);
}

static AO* make_draft(const Targets& targets, const Find& find) {
    return AO::Create(only(targets, is_face_or_facets), read<DRAO_PARM_s>(find));
}

// Values that a list lacks are 0. A file may claim any count.
static void match(int* count, std::vector<double>* values) {
    constexpr int most = 1000;
    if (*count < 0 || *count > most) *count = static_cast<int>(values->size());
    values->resize(*count);
}
static bool shows_lights(AO* analysis, HPAO_PARM_s parms) {
    parms.light_type = HPAO_PARM_s::lines;  // stripes colour a face without light, too
    analysis->SetParms(parms);
    return !analysis->GetFigure().is_empty();
}
// Lights stand where they did in the part of the template, unless these faces show them only from above.
static void light_up(AO* analysis, const Targets& faces) {
    const auto given = analysis->GetParms<HPAO_PARM_s>();
    auto above = given;
    AO_put_lights_above(faces, &above);
    const bool moves = !shows_lights(analysis, given) && shows_lights(analysis, above);
    analysis->SetParms(moves ? above : given);
}
static AO* make_highlight_lines(const Targets& targets, const Find& find) {
    auto parms = read<HPAO_PARM_s>(find);
    match(&parms.iso_angle_count, &parms.iso_angles);
    match(&parms.lights, &parms.light_positions);
    const bool is_by_angle = parms.reflection_type == HPAO_PARM_s::by_angle;
    if (is_by_angle && parms.lights != parms.iso_angle_count) {
        parms.lights = parms.iso_angle_count;
        parms.light_positions = AO_spread(parms.lights, 0, parms.light_spacing);
    }
    for (std::string* formula : {&parms.start_angle, &parms.end_angle})
        if (!AO_is_angle(*formula)) formula->clear();  // it may use what this part lacks
    const Targets faces = only(targets, is_face);
    AO* analysis = AO::Create(faces, parms);
    if (analysis && !is_by_angle) light_up(analysis, faces);
    return analysis;
}

static AO* make_local_radius(const Targets& targets, const Find& find) {
    const auto has_radius = [](tag_t target) {
        return is_type(target, {RM_surface, surface_curve, RM_arc, RM_spline}) || is_solid(target, {RM_face, RM_edge});
    };
    return AO::Create(first(targets, has_radius), read<LRAO_PARM_s>(find));
}

// Between edges, a face by itself stands for its first one.
static AO* make_surface_continuity(const Targets& targets, const Find& find) {
    return AO::Create(only(targets, [](tag_t target) { return is_type(target, {RM_solid}); }), read<SCAO_PARM_s>(find));
}

// ---- The dialogs of those that aren't complete yet ----
using Dialog = void (*)();
template <Dialog dialog> static Dialog always(const Find&) { return dialog; }
static Dialog never(const Find&) { return nullptr; }

static std::optional<int> ask_number(const Find& find, const char* key) {
    const std::string value = find(key).value_or("");
    std::string_view text = value;
    int number = 0;
    return AO_parse(text, &number) ? std::optional(number) : std::nullopt;
}
static Dialog ask_grid_dialog(const Find& find) {
    constexpr int across_curve = 40;
    return ask_number(find, "SectionGridMode") == across_curve ? msao_ui_main_dialog_orvane6 : nullptr;
}
static Dialog ask_section_dialog(const Find& find) {
    const auto placement = ask_number(find, "Placement");
    if (!placement) return ask_grid_dialog(find);
    const bool lacks_curve = placement == 0 && ask_number(find, "Alignment") == CSAO_PARM_s::along_curve;
    return lacks_curve || (placement >= 1 && placement <= 3) ? msao_ui_main_dialog_orvane6 : nullptr;
}

// ---- All kinds ----
const std::vector<AO_TMPLT_kind_s>& AO_TMPLT_ask_kinds() {
    using namespace ModlAOUI;
    static const std::vector<AO_TMPLT_kind_s> kinds{
        {AO_deviation_gauge, write_gauge, make_gauge, always<DDAO_ui_main_dialog_Orvane6>},
        {AO_grid, write<MSAO_PARM_s>, make_grid, ask_grid_dialog},
        {AO_section, write<CSAO_PARM_s>, make_sections, ask_section_dialog},
        {AO_highlight_lines, write<HPAO_PARM_s>, make_highlight_lines, never},
        {AO_surface_continuity, write<SCAO_PARM_s>, make_surface_continuity, always<SCAO_ui_main_dialog>},
        {AO_curve_continuity, write<CCAO_PARM_s>, make_curve_continuity, always<CCAO_ui_main_dialog>},
        {AO_curve_curvature, write<CAAO_PARM_s>, make_curvature, never},
        {AO_surface_intersection, write<SIAO_PARM_s>, make_intersection, always<SIAO_ui_main_dialog>},
        {AO_draft, write<DRAO_PARM_s>, make_draft, never},
        {AO_local_radius, write<LRAO_PARM_s>, make_local_radius, always<LRAO_ui_main_dialog>},
        {AO_face_curvature, write<FCAO_PARM_s>, make_of_faces<FCAO_PARM_s>, never},
        {AO_face, write<FAAO_PARM_s>, make_of_faces<FAAO_PARM_s>, never}};
    return kinds;
}
const AO_TMPLT_kind_s* AO_TMPLT_find_kind(int subtype) {
    const auto found = std::ranges::find(AO_TMPLT_ask_kinds(), subtype, &AO_TMPLT_kind_s::kind);
    return found == AO_TMPLT_ask_kinds().end() ? nullptr : &*found;
}
const AO_TMPLT_kind_s* AO_TMPLT_find_kind(const XERCES_DOM_node* entry) {
    const std::string name = AO_XML_ask_attribute(entry, "AnalysisType").value_or("");
    for (const AO_TMPLT_kind_s& kind : AO_TMPLT_ask_kinds())
        if (name == AO_ask_kind_name(kind.kind)) return &kind;
    return nullptr;
}
