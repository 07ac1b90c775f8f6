/*
 * Ties analyses to the geometry they are of and draws them when somebody asks. Create, SetTargets
 * and SetGuides check the entities before they store them, and a setter that changes something
 * logs the analysis for an update. GetFigure gathers shapes, settings, angles and looks, and calls
 * the drawing registered for the kind only where these differ from those of the last figure.
 * Places in the settings follow the ground as they are read; the stored record stays as it was.
 */
#include "shapeops/ao.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "corebase/om_cast.h"
#include "corebase/tags_of.h"
#include "featurecore/delete_cm.h"
#include "featurecore/frec.h"
#include "modelstore/context.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_text.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/unit.h"
#include "modelstore/update.h"
#include "numerix/rotation.h"
#include "shapeops/ao_draw.h"

using namespace QDS;

static const OM::Class<AO, RM_drawn> analysis_class{"QDS::AO", "QDS::ModlAO", 1};

// ---- Kinds ----
namespace {
constexpr struct {
    AO_kind_e kind;
    const char* name;
} kinds[] = {{AO_deviation_gauge, "Deviation Gauge"},
             {AO_old_section, "Old Section Analysis"},
             {AO_grid, "Grid Analysis"},
             {AO_highlight_lines, "Highlight Lines Analysis"},
             {AO_surface_continuity, "Surface Continuity Analysis"},
             {AO_gap_and_flush, "Gap and Flush Analysis"},
             {AO_curve_continuity, "Curve Continuity Analysis"},
             {AO_section, "Section Analysis"},
             {AO_curve_curvature, "Curve Curvature Analysis"},
             {AO_surface_intersection, "Surface Intersection Analysis"},
             {AO_draft, "Draft Analysis"},
             {AO_local_radius, "Local Radius Analysis"},
             {AO_flow, "Flow Analysis"},
             {AO_face_curvature, "Face Curvature Analysis"},
             {AO_face, "Face Analysis"},
             {AO_wall_thickness, "Wall Thickness Analysis"}};
}  // namespace

// A subtype that the table lacks gets the plain word, so the result is never null.
const char* AO_ask_kind_name(int subtype) {
    for (const auto& [kind, name] : kinds)
        if (kind == subtype) return name;
    return "Analysis";
}

using Drawings = std::map<int, RM_figure_s (*)(const AO&)>;
// Made at the first call, so that an AO_drawing built during static initialisation finds it
// whatever the order of the files, and never destroyed.
static Drawings& drawings() {
    static auto& by_kind = *new Drawings;
    return by_kind;
}
AO_drawing::AO_drawing(AO_kind_e kind, RM_figure_s (*draw)(const AO&)) { drawings()[kind] = draw; }
bool AO_can_draw(AO_kind_e kind) { return drawings().contains(kind); }

// ---- Making and changing ----
// Each once, by their prototypes; none unless all can be had and are of one part.
static std::vector<RM_entity*> ask_entities(const std::vector<tag_t>& tags) {
    // One tag that fails empties the whole list, and callers look at the tags they gave to tell
    // that from having given none. The order of the picks stays: a, b, a gives a, b.
    std::vector<RM_entity*> entities;
    for (const tag_t tag : tags) {
        auto* entity = PART_ask_shown<RM_entity>(tag);
        if (!entity || entity->GetType() == RM_analysis) return {};
        if (!entities.empty() && entity->GetPart() != entities[0]->GetPart()) return {};
        if (!std::ranges::count(entities, entity)) entities.push_back(entity);
    }
    return entities;
}

AO* AO::Create(const std::vector<tag_t>& targets, AO_kind_e kind, AO_values_t settings) {
    const std::vector<RM_entity*> entities = ask_entities(targets);
    if (entities.empty()) return nullptr;
    auto* analysis = OM_create_object<AO>();
    analysis->InitDisplayable(entities[0]->GetPart());
    analysis->m_targets = entities;
    analysis->m_settings = std::move(settings);
    analysis->put({RM_analysis, kind}, nullptr);
    return analysis;
}

static std::vector<RM_entity*> without_null(std::vector<RM_entity*> entities) {
    std::erase(entities, nullptr);  // which has been deleted
    return entities;
}
// Nothing for a null entity or a shape that isn't flat; SetSettings and ask_way_of_ground then go
// on with the plane recorded last.
static std::optional<PLANE_value_s> ask_plane(const RM_entity* planar) {
    if (!planar) return {};
    const auto form = Zelt::form(planar->GetShape());
    if (!form || form->kind != Zelt::a_plane) return {};
    return DatumGetPlanarObjectData(planar->tag());
}

std::vector<RM_entity*> AO::GetTargets() const { return without_null(m_targets.get()); }
std::vector<RM_entity*> AO::GetGuides() const { return without_null(m_guides.get()); }

bool AO::SetTargets(const std::vector<tag_t>& targets) {
    const std::vector<RM_entity*> entities = ask_entities(targets);
    // An empty list passes only where none was asked for; tags that ask_entities refused, or
    // entities of another part, leave the targets as they were.
    if (entities.empty() ? !targets.empty() : entities[0]->GetPart() != GetPart()) return false;
    if (entities == GetTargets()) return true;
    m_targets = entities;
    UPDATE_log_entity_to_update(tag());
    return true;
}
bool AO::SetGuides(const std::vector<tag_t>& guides) {
    const std::vector<RM_entity*> entities = ask_entities(guides);
    if (entities.empty() ? !guides.empty() : entities[0]->GetPart() != GetPart()) return false;
    if (entities == GetGuides()) return true;
    m_guides = entities;
    UPDATE_log_entity_to_update(tag());
    return true;
}
void AO::SetSettings(AO_values_t settings) {
    // The new settings are meant for where the ground is now, so its plane is recorded along with
    // them. With the old plane, ask_way_of_ground would move them again by a way that they already
    // include.
    const PLANE_value_s ground = ask_plane(m_ground).value_or(m_ground_plane);
    if (settings == GetSettings() && ground == m_ground_plane.get()) return;
    m_settings = std::move(settings);
    m_ground_plane = ground;
    UPDATE_log_entity_to_update(tag());
}

// ---- The ground ----
void AO::stand_on(tag_t planar) {
    // SetParms has dropped the former ground and stored the settings before this, so a ground
    // refused here leaves the plane standing by itself.
    auto* ground = PART_ask_shown<RM_entity>(planar);
    const auto plane = ask_plane(ground);
    if (!plane || ground->GetPart() != GetPart()) return;
    m_ground = ground;
    m_ground_plane = *plane;
}

// As the plane has turned and gone along its normal. What it does within itself moves nothing.
std::optional<Math::Transform> AO::ask_way_of_ground() const {
    const PLANE_value_s& from = m_ground_plane;
    const PLANE_value_s to = ask_plane(m_ground).value_or(from);
    if (to == from) return {};
    Math::Transform way;
    // For unit normals the cross product gives the axis of the turn, its length the sine of the
    // angle, and the dot product the cosine. From a normal of Z to one of X that is Y with 1 and
    // 0, a quarter turn.
    Math::Vector3 axis = VEC3_cross(from.normal, to.normal);
    const double sine = VEC3_mag(axis), cosine = VEC3_dot(from.normal, to.normal);
    // Parallel normals give no axis, so one within the plane is taken: the angle is then about 0,
    // or half a turn where the normal has flipped.
    if (sine <= VEC3_length_tolerance) axis = PLANE_ask_matrix(from.normal).x;
    VEC3_unitize(axis);
    way.axes = MTX3_rot_about_axis(axis, -std::atan2(sine, cosine));
    // The old origin has to land on itself plus the distance along the normal. From (0, 0, 0) to
    // (5, 0, 3) with the normal still Z, that is a shift of (0, 0, 3); the 5 within the plane is
    // dropped.
    const Math::Vector3 along = VEC3_dot(to.origin - from.origin, to.normal) * to.normal;
    way.origin = from.origin + along - way(from.origin - Math::Point3());
    return way;
}

bool AO::IsAsleep() const { return shows_nothing() && !IsIncomplete(); }
bool AO::shows_nothing() const {
    if (m_ground && m_ground->IsAsleep()) return true;
    for (std::size_t i = 0; i < m_targets.size(); ++i)
        if (m_targets[i] && !m_targets[i]->IsAsleep()) return false;
    return true;
}

// Sleep alone isn't enough: one maker that is suppressed for another reason than a failure means
// that the entity can come back. A sleeping entity without such a maker is gone.
bool QDS::AO_is_gone(const RM_entity* entity) {
    const auto is_left_out = [](const PART_member* maker) {
        const auto* feature = OM_cast<FEATURE_RECORD>(maker);
        return feature && feature->IsSuppressed() && !feature->IsSuppressed(SUP_by_failure);
    };
    return entity && entity->IsAsleep() && std::ranges::none_of(RM_ask_makers(entity), is_left_out);
}
std::ptrdiff_t AO::CountGone() const {
    return AO_is_gone(m_ground) + std::ranges::count_if(m_targets.get(), AO_is_gone) +
           std::ranges::count_if(m_guides.get(), AO_is_gone);
}

void AO::ForgetGone() {
    const auto ask_rest = [](std::vector<RM_entity*> entities) {
        std::erase_if(entities, AO_is_gone);
        return OM_tags_of(entities);
    };
    // Where all targets are gone they stay, which keeps CountGone above zero; the guides may go
    // down to none.
    if (const std::vector<tag_t> rest = ask_rest(GetTargets()); !rest.empty()) SetTargets(rest);
    SetGuides(ask_rest(GetGuides()));
}

void AO::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    RM_drawn::on_reference_deleted(holder, attribute, referenced, action);
    if (attribute == m_ground.id()) OM_delete_object(this);
    if (attribute != m_targets.id()) return;
    // The referenced object may still be in the list, and others may be going in the same delete,
    // so neither counts as a target that is left.
    const auto stays = [=](const RM_entity* target) { return target != referenced && !target->is_being_deleted(); };
    if (std::ranges::none_of(GetTargets(), stays)) OM_delete_object(this);
}

void AO::loaded() {
    RM_drawn::loaded();
    if (GetType() != RM_analysis) OM::Archive::refuse("an analysis is of another type");
    // What comes from an archive hasn't gone through ask_entities, so the rule against analyses of
    // analyses is checked here too.
    const auto is_analysis = [](const RM_entity* entity) { return entity && entity->GetType() == RM_analysis; };
    if (is_analysis(m_ground) || std::ranges::any_of(m_targets.get(), is_analysis))
        OM::Archive::refuse("an analysis is of another one");
    // GetParms reads both ends as soon as the array isn't empty.
    if (m_iso_angles.size() != 0 && m_iso_angles.size() != 2) OM::Archive::refuse("an analysis lacks an angle");
}

// ---- Angles that are expressions ----
bool QDS::AO_is_angle(const std::string& formula) {
    const tag_t part = CONTEXT_ask_work_part();
    const auto unit = Part::Unit::GetBaseType(part, MEASURE_ANGLE);
    const Formula::Value value = EXP_ask_value_of_exp_str(part, formula, EXP_generic::Number, unit);
    return std::holds_alternative<Formula::Number>(value);
}
static std::optional<double> ask_value(const EXP_generic* angle) {
    const auto* number = angle ? std::get_if<Formula::Number>(&angle->GetValue()) : nullptr;
    return number ? std::optional(number->value) : std::nullopt;
}
// Expressions that the system didn't make stay, and so do those that still have users. The caller
// therefore has to drop its own reference before it calls this.
static void let_go(EXP_generic* angle) {
    const bool is_own = angle && !angle->is_being_deleted() && angle->GetOrigin() == EXP_generic::by_system;
    if (is_own && angle->GetUsers().empty()) OM_delete_object(angle);
}
void AO::cascade_destroy() {
    RM_drawn::cascade_destroy();
    const std::vector<EXP_generic*> angles = m_iso_angles.get();
    if (angles.empty()) return;
    m_iso_angles = {};
    std::ranges::for_each(angles, let_go);
}

// The stored angles supply their count, and stand in for an end whose expression gives no number.
// The formulas are read from the expressions, which may have been edited since the settings were
// stored.
template <> HPAO_PARM_s AO::GetParms() const {
    auto parms = ask_moved<HPAO_PARM_s>();
    if (!m_iso_angles.size()) return parms;
    const EXP_generic *first = m_iso_angles[0], *last = m_iso_angles[1];
    if (first) parms.start_angle = EXP_GetRhsString(first);
    if (last) parms.end_angle = EXP_GetRhsString(last);
    std::vector<double>& angles = parms.iso_angles;
    const auto typed_from = ask_value(first), typed_to = ask_value(last);
    if (angles.empty() || (!typed_from && !typed_to)) return parms;
    const double from = typed_from.value_or(angles.front()), to = typed_to.value_or(angles.back());
    const std::size_t count = angles.size();
    // Five angles from 0 to 40 become 0, 10, 20, 30 and 40; a single one takes the middle, 20, as
    // there is no interval to divide by.
    for (std::size_t i = 0; i < count; ++i) angles[i] = std::lerp(from, to, count > 1 ? i / (count - 1.) : 0.5);
    return parms;
}

template <> void AO::SetParms(const HPAO_PARM_s& parms) {
    keep(parms);
    std::vector<EXP_generic*> angles = m_iso_angles.get();
    angles.resize(2);
    const Part::Unit::TypeRef unit = Part::Unit::GetBaseType(GetPart()->tag(), MEASURE_ANGLE);
    bool is_changed = false;
    for (const int i : {0, 1}) {
        const std::string& formula = i ? parms.end_angle : parms.start_angle;
        EXP_generic*& angle = angles[i];
        if (angle ? EXP_GetRhsString(angle) == formula : formula.empty()) continue;
        is_changed = true;
        // An expression is edited in place where that works, so that whatever else uses it
        // follows. An end without one, a failed edit or an emptied formula goes on below.
        if (angle && !formula.empty() && !EXP_generic_edit_exp_with_units(angle, unit, formula)) continue;
        EXP_generic* former = std::exchange(angle, nullptr);
        if (!formula.empty() && EXP_create_sys_exp_with_units(GetPart()->tag(), formula, unit, &angle)) angle = nullptr;
        // Stored within the loop, so that the former expression has lost this user before let_go
        // looks at it.
        m_iso_angles = angles;
        let_go(former);
    }
    if (!is_changed) return;
    m_iso_angles = angles;
    UPDATE_log_entity_to_update(tag());
}

// ---- Drawing ----
struct AO::Drawn {
    std::vector<Zelt::Shape> shapes;  // they never change, so those that are the same have the same figure
    AO_values_t settings;
    PLANE_value_s ground_plane;
    std::vector<std::optional<double>> angles;
    OBJ_PREFS_ao_data_s looks;
    RM_figure_s figure;
};

// The reference holds until a later call draws anew, since that replaces m_drawn.
const RM_figure_s& AO::GetFigure() const {
    std::vector<Zelt::Shape> shapes;
    for (const std::vector<RM_entity*>& entities : {GetTargets(), GetGuides()})
        for (const RM_entity* entity : entities) {
            shapes.push_back(entity->GetShape());
            if (entity->GetWhole()) shapes.push_back(entity->GetWhole()->GetShape());  // its mesh
        }
    if (m_ground) shapes.push_back(m_ground->GetShape());
    std::vector<std::optional<double>> angles;
    std::ranges::transform(m_iso_angles.get(), std::back_inserter(angles), ask_value);
    const OBJ_PREFS_ao_data_s looks = OBJ_MOD_ask_ao_data_of(tag());
    if (m_drawn && m_drawn->shapes == shapes && m_drawn->settings == GetSettings() &&
        m_drawn->ground_plane == m_ground_plane.get() && m_drawn->angles == angles && m_drawn->looks == looks)
        return m_drawn->figure;
    // A kind without a drawing, like an analysis with nothing to show, gets an empty figure, which
    // is kept like another.
    const auto draw = shows_nothing() ? drawings().end() : drawings().find(GetSubtype());
    // The drawing runs before m_drawn is set, so one that asked the same analysis for its figure
    // would call itself without end.
    m_drawn =
        std::make_shared<const Drawn>(Drawn{std::move(shapes), GetSettings(), m_ground_plane, std::move(angles), looks,
                                            draw == drawings().end() ? RM_figure_s() : draw->second(*this)});
    return m_drawn->figure;
}

// ---- Asking ----
std::vector<AO*> AO_ask_analyses_of_part(tag_t part) {
    auto analyses = OM_ask_referrers<AO>(TAG_ask_pointer_of_tag(part), "part");
    std::erase_if(analyses, [](const AO* analysis) { return analysis->IsAsleep(); });
    return analyses;
}
std::vector<tag_t> ModlAO::GetParentsToShowHide(tag_t object) {
    std::vector<tag_t> parents;
    const auto* analysis = PART_ask_shown<AO>(object);
    if (!analysis) return parents;
    for (const std::vector<RM_entity*>& entities : {analysis->GetTargets(), analysis->GetGuides()})
        for (const RM_entity* entity : entities) {
            // A face or an edge stands for its whole, so three faces of one body give that body
            // once.
            const tag_t whole = entity->GetWhole() ? entity->GetWhole()->tag() : entity->tag();
            if (!std::ranges::count(parents, whole)) parents.push_back(whole);
        }
    return parents;
}
std::vector<tag_t> ModlAO::AskChildrenAOsOfObject(tag_t object) {
    std::vector<tag_t> tags;
    // The text has to match the name given to m_targets. Analyses that have the object only as a
    // guide aren't found, and sleeping ones aren't filtered out here.
    for (const AO* analysis : OM_ask_referrers<AO>(PART_ask_shown<RM_entity>(object), "targets"))
        tags.push_back(analysis->tag());
    return tags;
}

// ---- What a delete has to know: an analysis outlives what it is of, and what places it, as long as some is left ----
[[maybe_unused]] static const bool registered = [] {
    // The second function casts without a check, relying on the first to have picked the object. A
    // new kind of reference in AO has to be added to its list for a delete to know of it.
    DELETE_CM_register_users({[](const PART_member* object) { return dynamic_cast<const AO*>(object) != nullptr; },
                              [](const PART_member* object) {
                                  const auto* analysis = static_cast<const AO*>(object);
                                  std::vector<tag_t> used = OM_tags_of(analysis->GetTargets());
                                  std::ranges::copy(OM_tags_of(analysis->GetGuides()), back_inserter(used));
                                  if (analysis->GetGround()) used.push_back(analysis->GetGround()->tag());
                                  return used;
                              }});
    return true;
}();
