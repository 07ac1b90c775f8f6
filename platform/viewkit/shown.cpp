#include "viewkit/shown.h"

#include <algorithm>
#include <map>
#include <set>

#include "featureops/type_rules.h"
#include "modelaid/looks.h"
#include "modelstore/figure.h"
#include "modelstore/layer_states.h"
#include "motionseq/mseq.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "spacework/so_values.h"
#include "viewkit/map.h"
#include "viewkit/view.h"
#include "zelt/bounds.h"

using namespace QDS;
using Math::Point3;

static tag_t below_root(tag_t component) { return OCC_ask_parent_of_part_occ(component) ? component : NULL_TAG; }
tag_t DSS_ask_component_above(tag_t component) { return below_root(OCC_ask_parent_of_part_occ(component)); }

DSS_spot_s DSS_locate(tag_t object) {
    if (OCC_is_part_occurrence(object)) return {below_root(object), NULL_TAG};
    if (OCC_is_occurrence(object))
        return {below_root(OCC_ask_part_occurrence(object)), OCC_ask_prototype_of_occ(object)};
    const bool in_work_part = PART_ask_part_of_object(object) == CONTEXT_ask_work_part();
    return {in_work_part ? CONTEXT_ask_work_occ() : NULL_TAG, object};
}
tag_t DSS_ask_object_at(const DSS_spot_s& spot) {
    if (!spot.component || !spot.object) return spot.component ? spot.component : spot.object;
    return OCC_find_occurrence(spot.component, spot.object);
}

// ---- The rules of a view ----
static auto& switched_off = *new std::set<std::pair<tag_t, DSS_spot_s>>;  // by view

static bool lists(const OM::LinkSet<OM::Object>& objects, const DSS_spot_s& spot) {
    return !objects.empty() && objects.has(TAG_ask_pointer_of_tag(DSS_ask_object_at(spot)));
}
static bool is_on_shown_layer(const VIEW_view& view, const DisplayableObject& object, tag_t component) {
    const int layer = LOOK_ask_layer_in_component(component, object);
    if (std::ranges::count(view.hidden_layers.get(), layer)) return false;
    return view.has_own_layers || PART_ask_layer_state(view.GetPart()->tag(), layer) >= LAYER_visible;
}
static bool passes(const VIEW_view& view, const DisplayableObject& object, tag_t component) {
    return object.IsListed() && LOOK_is_shown_in_component(component, object) &&
           is_on_shown_layer(view, object, component);
}
// All in it is shown that isn't erased.
static bool is_open(const VIEW_view& view, tag_t component) {
    if (view.shown.empty()) return true;
    return component && (lists(view.shown, {component}) || is_open(view, DSS_ask_component_above(component)));
}
// Paper has no place for what only helps to build: points, sketches and datums.
static bool belongs_on_paper(const DisplayableObject& whole) {
    const auto* entity = dynamic_cast<const RM_entity*>(&whole);
    if (!entity || entity->GetType() == RM_solid) return true;
    const auto* feature = dynamic_cast<const FEATURE_RECORD*>(entity->GetFeature());
    return RM_is_curve_type(entity->GetType()) && (!feature || MODL_ask_rules(feature).serves == MODL_no_use);
}
static bool hides(const VIEW_view& view, tag_t component) {  // those above it are not looked at
    const auto* displayable = PART_ask_shown<DisplayableObject>(component);
    return lists(view.erased, {component}) || !LOOK_is_component_shown(component) ||
           (displayable && !is_on_shown_layer(view, *displayable, OCC_ask_parent_of_part_occ(component)));
}
static bool shows(const VIEW_view& view, tag_t component, const DisplayableObject& whole) {
    const DSS_spot_s spot{component, whole.tag()};
    return !switched_off.contains({view.tag(), spot}) && passes(view, whole, component) && !lists(view.erased, spot) &&
           (lists(view.shown, spot) ||
            (is_open(view, component) && (!VIEW_is_member_type(view.type) || belongs_on_paper(whole))));
}

std::vector<DSS_shown_s> DSS_VIEW_ask_shown(tag_t tag) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    if (!view || view->type == VIEW_sheet) return {};
    std::vector<DSS_shown_s> shown;
    std::map<tag_t, std::vector<RM_entity*>> wholes;  // by part
    const auto add = [&](tag_t component, tag_t part) {
        const auto [objects, is_new] = wholes.try_emplace(part);
        if (is_new)
            std::ranges::remove_copy_if(RM_ask_entities_of_part(part), back_inserter(objects->second),
                                        &RM_entity::GetWhole);
        if (shown.empty()) shown.reserve(objects->second.size());
        const Math::Transform transform = MSEQ_ask_displacement(component)(OCC_ask_transform_of_occurrence(component));
        for (const RM_entity* object : objects->second)
            if (shows(*view, component, *object)) shown.push_back({object, component, transform});
    };
    const tag_t part = PART_ask_part_of_object(tag);
    add(NULL_TAG, part);
    OCC_apply_to_part_occ_tree(OCC_ask_root_of_occ_part(part), [&](tag_t component) {
        if (!below_root(component)) return true;
        if (hides(*view, component)) return false;
        add(component, OCC_ask_prototype_of_occ(component));
        return true;
    });
    return shown;
}

bool DSS_VIEW_shows(tag_t tag, tag_t object) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    const auto [component, prototype] = DSS_locate(object);
    const auto* displayable = TAG_ask<RM_entity>(prototype);
    if (!view || (!component && !displayable)) return true;
    if (OCC_is_part_occ_or_parent_suppressed(component)) return false;
    for (tag_t above = component; above; above = DSS_ask_component_above(above))
        if (hides(*view, above)) return false;
    if (!displayable) return prototype || is_open(*view, component);
    const DisplayableObject* whole = displayable->GetWhole() ? displayable->GetWhole() : displayable;
    return passes(*view, *displayable, component) && shows(*view, component, *whole);
}

bool DSS_IIF_set_visibility(tag_t view, tag_t object, bool on) {
    const DSS_spot_s spot = DSS_locate(object);
    const auto* entity = TAG_ask<RM_entity>(spot.object);
    if (!entity || entity->GetWhole() || VIEW_ask_type(view) == VIEW_sheet) return false;
    switched_off.erase({view, spot});
    if (!DSS_VIEW_shows(view, object)) return false;
    if (!on) switched_off.emplace(view, spot);
    return true;
}

bool DSS_is_on_selectable_layer(tag_t object) {
    const auto [component, prototype] = DSS_locate(object);
    const auto allows = [](const DisplayableObject* displayable, tag_t in) {
        return !displayable || PART_ask_layer_state(CONTEXT_ask_root_part(),
                                                    LOOK_ask_layer_in_component(in, *displayable)) >= LAYER_selectable;
    };
    return allows(PART_ask_shown<DisplayableObject>(component), OCC_ask_parent_of_part_occ(component)) &&
           allows(PART_ask_shown<DisplayableObject>(prototype), component);
}

// ---- Extents ----
void DSS_for_all_corners(const RM_entity& object, const std::function<void(const Point3&)>& visit) {
    const bool is_point = object.GetType() == RM_point;  // which has no size, though a loose box has
    if (!object.GetShape() || is_point || !DSS_ask_datum_symbol(object).empty())
        return DSS_for_all_points(object, visit);
    const auto box = Zelt::loose_box(object.GetShape());
    if (!box) return;
    for (const double x : {box->a.x, box->b.x})
        for (const double y : {box->a.y, box->b.y})
            for (const double z : {box->a.z, box->b.z}) visit({x, y, z});
}

static void widen(std::optional<DISP_OBJ_box_s>& box, const Point3& p) {
    if (!box) box = {p, p};
    box->low = {std::min(box->low.x, p.x), std::min(box->low.y, p.y), std::min(box->low.z, p.z)};
    box->high = {std::max(box->high.x, p.x), std::max(box->high.y, p.y), std::max(box->high.z, p.z)};
}

// Half the width of a plane: the usual one, unless that would hide a small part or be lost beside a large one.
static double choose_symbol_size(const PART_part& part) {
    constexpr double least = 0.05, most = 0.5;  // of the part's diagonal
    std::optional<DISP_OBJ_box_s> box;
    for (const RM_entity* entity : RM_ask_entities_of_part(part.tag()))
        if (!entity->GetWhole() && (entity->GetType() == RM_solid || RM_is_curve_type(entity->GetType())))
            DSS_for_all_corners(*entity, [&box](const Point3& corner) { widen(box, corner); });
    const double usual = part.GetUnits() == PART_english ? 0.5 : 12;
    const double diagonal = box ? VEC3_mag(box->high - box->low) : 0;
    return diagonal > 0 ? std::clamp(usual, least * diagonal, most * diagonal) : usual;
}
static double ask_symbol_size(const PART_part& part) {
    struct Kept {
        std::uint64_t revision = 0;
        double size = 0;
    };
    static auto& sizes = *new std::map<tag_t, Kept>;
    Kept& kept = sizes[part.tag()];
    if (kept.revision != part.GetRevision()) kept = {part.GetRevision(), choose_symbol_size(part)};
    return kept.size;
}

std::vector<Point3> DSS_ask_datum_symbol(const RM_entity& object) {
    constexpr int with_symbol[] = {RM_datum_axis, RM_datum_plane, RM_plane, RM_csys, RM_direction, RM_axis};
    const int type = object.GetType();
    if (!std::ranges::count(with_symbol, type)) return {};
    const double size = ask_symbol_size(*object.GetPart());
    const Zelt::Frame at = Zelt::form(object.GetShape())->at;
    const auto point = [&](double x, double y, double z) { return Math::to_point(at(size * Zelt::Vec3{x, y, z})); };
    if (type == RM_datum_axis) return {point(0, 0, -1), point(0, 0, 1)};
    if (type == RM_csys)  // three axes in one stroke; a corner between X and Y tells which is Z
        return {point(0, 0, 1),   point(0, 0, 0), point(1, 0, 0), point(0.3, 0, 0),
                point(0, 0.3, 0), point(0, 1, 0), point(0, 0, 0)};
    if (type == RM_direction || type == RM_axis)  // an arrow whose head is seen from all sides
        return {point(0, 0, 0), point(0, 0, 1),     point(0.1, 0, 0.7),  point(-0.1, 0, 0.7),
                point(0, 0, 1), point(0, 0.1, 0.7), point(0, -0.1, 0.7), point(0, 0, 1)};
    return {point(-1, -1, 0), point(1, -1, 0), point(1, 1, 0), point(-1, 1, 0), point(-1, -1, 0)};
}

void DSS_for_all_points(const RM_entity& object, const std::function<void(const Point3&)>& visit) {
    if (const std::vector<Point3> symbol = DSS_ask_datum_symbol(object); !symbol.empty()) {
        std::ranges::for_each(symbol, visit);
        return;
    }
    if (const RM_figure_s* figure = RM_ask_figure(object)) return figure->for_all_points(visit);
    if (object.GetType() == RM_point) {  // there may be very many, and none needs a mesh
        if (const auto point = Zelt::form(object.GetShape())) visit(Math::to_point(point->at.origin));
        return;
    }
    const auto visit_all = [&](const Zelt::Facets& facets) {
        for (const Zelt::Vec3& point : facets.points) visit(Math::to_point(point));
    };
    const auto mesh = Zelt::mesh((object.GetWhole() ? object.GetWhole() : &object)->GetShape());
    if (!mesh) return;
    if (object.GetWhole()) return visit_all((*mesh)->of(object.GetShape()));
    std::ranges::for_each((*mesh)->pieces, visit_all);
}

std::optional<DISP_OBJ_box_s> DSS_VIEW_ask_box_of_shown(tag_t view, bool exactly) {
    std::optional<DISP_OBJ_box_s> box;
    const Math::Transform to_view = MAP_ask_view_space(view).inverse();
    const auto add = [&box](const Point3& point) { widen(box, point); };
    if (VIEW_ask_type(view) == VIEW_sheet) {
        const auto [left, right, bottom, top] = TAG_ask<VIEW_view>(view)->clip.get();
        add(to_view(Point3{left, bottom, 0}));
        add(to_view(Point3{right, top, 0}));
    }
    for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(view)) {
        const Math::Transform transform = to_view(shown.transform);
        const auto add_point = [&](const Point3& point) { add(transform(point)); };
        exactly ? DSS_for_all_points(*shown.object, add_point) : DSS_for_all_corners(*shown.object, add_point);
    }
    return box;
}

std::array<double, 4> DSS_VIEW_ask_bounds(tag_t tag) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    if (!view || !VIEW_is_drafting_member(tag)) return view ? view->clip.get() : std::array<double, 4>();
    const DISP_OBJ_box_s box = DSS_VIEW_ask_box_of_shown(tag).value_or(DISP_OBJ_box_s());
    const double margin = (PART_ask_units(view->GetPart()->tag()) == PART_english ? 0.25 : 5) / view->GetSight().scale;
    return {box.low.x - margin, box.high.x + margin, box.low.y - margin, box.high.y + margin};
}
