// Which objects a positioning dimension may join.
#include <algorithm>
#include <array>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "corebase/tags_of.h"
#include "dimplacer/rpo.h"
#include "featureops/type_rules.h"
#include "modelstore/update.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "qdutilsint/positioning/positioning.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;

// Judges in two stages whether an object can carry one end of a positioning dimension. While the
// user picks, register_rpo_dim_filter stores in picks_tool which end is wanted and installs the
// filter, which answers for one object at a time. Once a dimension exists, check_rpo_dim_entity
// runs EntityCheck over both its objects. There find_fault must come first, since it finds out
// which object is the tool and fetches the lists that the availability tests and explain read.
// Both stages measure against the global feature record.
static FEATURE_RECORD* positioned() { return FREC_ask_global_feature_record(); }
static bool is_sketch(const FEATURE_RECORD* feature) { return feature && MODL_ask_rules(feature).is_sketch(); }
static bool is_datum(int type) { return type == RM_datum_axis || type == RM_datum_plane; }

int cm_ftn_global_feature_is_sketch() { return is_sketch(positioned()); }
bool this_tag_is_from_this_feature(tag_t object, FEATURE_RECORD* feature) {
    // An object without an owner yields null, so without the first test it would count as
    // belonging to a missing feature.
    return feature && RPO_ask_owner(object) == feature;
}

// ---- While the user picks ----
static bool picks_tool = false;

// Nonzero admits the object. SEL_refuse is reached only when the test before it fails, so no
// reason is noted for an admitted object.
static int admit(const RM_entity& entity) {
    FEATURE_RECORD* feature = positioned();
    if (!feature) return 0;
    if (entity.GetPart() != feature->GetPart()) return SEL_refuse("it is in another part than the feature");
    const bool is_own = RPO_ask_owner(entity.tag()) == feature;
    if (picks_tool)
        return (is_own && !is_datum(entity.GetType())) || SEL_refuse("it is no edge, face or curve of the feature");
    if (is_own) return SEL_refuse("it is the feature's own");
    const bool is_piece = entity.GetWhole() != nullptr;
    // What has no whole passes here, and a sketch may take pieces of other bodies. The feature is
    // asked for its body only when neither holds.
    return !is_piece || is_sketch(feature) || entity.GetWhole() == static_cast<MODL_feature*>(feature)->GetBody() ||
           SEL_refuse("it is on another body than the feature");
}
int filter_rpo_dim_entity(SEL_selected_object_s* object, QDUI_selection_s*) {
    static const RDEBUG_token traces{"rpo", "Positioning"};
    const auto* entity = PART_ask_shown<RM_entity>(object->tag);
    if (traces.is_on())
        ERROR_lprintf("filter_rpo_dim_entity, from %s: eid %d, types[0] %d, types[1] %d: ",
                      picks_tool ? "tool" : "target", static_cast<int>(object->tag), object->type, object->subtype);
    const int answer = entity ? admit(*entity) : 0;
    if (traces.is_on()) ERROR_lprintf("return( %d )\n", answer);
    return answer;
}
void register_rpo_dim_filter(const int* mode) {
    // The mode is copied and holds until the next registration, also when another filter is
    // registered over this one and calls it, as admit_lines does.
    picks_tool = *mode != 0;
    gt1052x_register_filter(filter_rpo_dim_entity);
}

// ---- Once both are picked ----
namespace {

struct Misfit {
    int edge, face, curve;  // what is wrong with one that isn't straight or flat
};

class EntityCheck {
public:
    EntityCheck(RPO_parms_e parms, const RPO_dimension& dimension)
        : m_parms(parms), m_objects{dimension.GetTarget(), dimension.GetTool()} {}

    // Returns 0 or the first fault found. The order counts: check_object fills m_owners and proves
    // that both shapes have a form, the owners then tell which object is the tool, and only after
    // that do tool() and target() give the right objects to the checks below.
    int find_fault(bool creating) {
        for (int i = 0; i < 2; ++i)
            if (const int error = check_object(i)) return error;
        const bool sketch = is_sketch(positioned());
        // Two objects without an owner would be equal too, hence the test for null.
        if (m_owners[0] && m_owners[0] == m_owners[1]) return sketch ? RPO_same_sketch : RPO_same_feature;
        const auto tool = std::ranges::find(m_owners, positioned());
        // With no feature positioned, the search looks for null and could hit an ownerless object,
        // so positioned() is tested as well.
        if (!positioned() || tool == m_owners.end()) return sketch ? RPO_not_on_sketch : RPO_not_on_feature;
        // Either order is accepted: if the feature owns object 0, m_tool becomes 0 and target()
        // reads object 1 - 0 = 1.
        m_tool = static_cast<int>(tool - m_owners.begin());
        if (const int error = check_groove()) return error;
        const RM_entity* whole = target()->GetWhole();
        if (!sketch && whole && whole != static_cast<MODL_feature*>(positioned())->GetBody()) return RPO_not_on_target;
        // m_available stays empty for a new dimension of a feature that is no sketch, and both
        // availability tests then answer true.
        if (creating && !sketch) return 0;
        m_available = RPO_ask_avail_topology_for_rpo(positioned());
        return 0;
    }
    bool is_tool(int i) const { return i == m_tool; }
    bool is_tool_available() const {
        return !m_available || !tool()->GetWhole() ||
               lists({&m_available->tool_edges, &m_available->tool_faces}, tool());
    }
    bool is_target_available() const {
        if (!m_available) return true;
        if (target()->GetWhole()) return lists({&m_available->target_edges, &m_available->target_faces}, target());
        return !is_target_later();
    }
    void explain() const;

private:
    const RM_entity* tool() const { return m_objects[m_tool]; }
    const RM_entity* target() const { return m_objects[1 - m_tool]; }
    bool is_target_later() const {
        const FEATURE_RECORD* owner = m_owners[1 - m_tool];
        // Not earlier means later here, because find_fault has already turned away a target with
        // the same owner.
        return owner && !FREC_earlier()(owner, positioned());
    }
    static bool lists(std::initializer_list<const std::vector<tag_t>*> lists, const RM_entity* object) {
        return std::ranges::any_of(lists, [&](auto* list) { return std::ranges::count(*list, object->tag()) > 0; });
    }

    int check_object(int i) {
        const RM_entity& entity = *m_objects[i];
        m_owners[i] = RPO_ask_owner(entity.tag());
        const Zelt::Result<Zelt::Form> form = Zelt::form(entity.GetShape());
        // What belongs to no feature might follow the very one that is positioned.
        const bool is_loose = !m_owners[i] && !entity.GetWhole() && !is_datum(entity.GetType());
        if (!form || is_loose) return RPO_not_on_target;
        const bool is_face = entity.GetSubtype() == RM_face && entity.GetWhole(),
                   is_edge = entity.GetWhole() && !is_face;
        const bool joins_lines = m_parms == PARA_EDGE_PARMS || m_parms == ANGL_EDGE_PARMS;
        if (joins_lines) {
            constexpr Misfit at_distance{RPO_edge_not_straight, RPO_face_not_flat, RPO_curve_not_straight},
                at_angle{RPO_angle_to_bent_edge, RPO_angle_to_bent_face, RPO_angle_to_bent_curve};
            const Misfit& misfit = m_parms == PARA_EDGE_PARMS ? at_distance : at_angle;
            if (is_face && form->kind != Zelt::a_plane) return misfit.face;
            if (is_edge && form->kind != Zelt::a_line) return misfit.edge;
            if (!is_face && !is_edge && !is_datum(entity.GetType()) && form->kind != Zelt::a_line) return misfit.curve;
        }
        // With PERP_DIST_PARMS only object 0, stored as the target, has to give a direction; where
        // lines are joined, both do.
        const bool needs_direction = joins_lines || (m_parms == PERP_DIST_PARMS && i == 0);
        if (!needs_direction) return 0;
        if (is_edge && form->kind != Zelt::a_line) return RPO_first_edge_not_straight;
        return lies_along_normal(entity.GetShape()) ? RPO_parallel_to_normal : 0;
    }
    // Both forms are dereferenced without a test, which holds because check_object has already
    // returned a fault for an object without one.
    int check_groove() const {
        if (MODL_ask_rules(positioned()).positioned != MODL_by_rims) return 0;
        if (tool()->GetWhole() && tool()->GetSubtype() == RM_face) return RPO_groove_by_face;
        const Zelt::Form rim = *Zelt::form(tool()->GetShape()), from = *Zelt::form(target()->GetShape());
        constexpr double parallel = 1e-10;
        // The cross product of two directions shrinks to zero as they become parallel or opposite.
        // With unit directions, a tilt of 0.001 radian gives about 0.001, far above the limit.
        const bool runs_around = from.kind == Zelt::a_cylinder && rim.kind == Zelt::a_circle &&
                                 length(cross(rim.at.z, from.at.z)) < parallel;
        return runs_around ? RPO_groove_along_axis : 0;
    }
    // So that it has no direction in the plane.
    static bool lies_along_normal(const Zelt::Shape& shape) {
        if (!positioned()) return false;
        const Zelt::Result<Zelt::Frame> plane = RPO_ask_plane(static_cast<MODL_feature*>(positioned()));
        if (!plane) return false;
        try {
            // A line along z, flattened into the plane z = 0, leaves a direction of length 0. A
            // shape that makes RPO_flatten fail is treated in the same way.
            return length(RPO_flatten(shape, RPO_whole, false, *plane).along) == 0;
        } catch (const Zelt::Failure&) { return true; }
    }

    const RPO_parms_e m_parms;
    const std::array<const RM_entity*, 2> m_objects;
    std::array<FEATURE_RECORD*, 2> m_owners{};
    int m_tool = 1;
    std::optional<RPO_topology_s> m_available;
};

std::vector<tag_t> keep_cylinders(std::vector<tag_t> faces) {
    std::erase_if(
        faces, [](tag_t face) { return Zelt::form(TAG_ask<RM_entity>(face)->GetShape())->kind != Zelt::a_cylinder; });
    return faces;
}

// Shows what can be picked, until the user has seen enough.
void EntityCheck::explain() const {
    const bool sketch = is_sketch(positioned());
    const char* title = "Invalid target object selected";
    if (!is_tool_available()) {
        title = "Invalid tool object selected";
    } else if (is_target_later()) {
        mtErrorDialog(nat110("Positioning Dimension"), {nat110("Cannot position to an object from a later feature.")});
        title = "Invalid target object from a later feature";
    }
    const std::vector<tag_t> own_curves = OM_tags_of(RM_ask_entities_of_feature(positioned()->tag()));
    // m_available is filled whenever explain runs, since the availability tests can't fail without
    // it.
    const auto with_datums = [this](std::vector<tag_t> objects) {
        objects.insert(objects.end(), m_available->datums.begin(), m_available->datums.end());
        return objects;
    };
    // The groups follow the menu entries, with an empty one for the dashes: entry 4 is groups[3],
    // the sketch curves or tool edges.
    const std::vector<tag_t> groups[] = {with_datums(m_available->target_edges),
                                         with_datums(m_available->target_faces),
                                         {},
                                         sketch ? own_curves : m_available->tool_edges,
                                         keep_cylinders(m_available->tool_faces)};
    const C_MSG_PTR cue = C_MSG_make(title);
    const C_MSG_PTR menu = C_MSG_make_menu(std::string("Show Target Edges*Show Target Faces*-----*") +
                                           (sketch ? "Show Sketch Curves*" : "Show Tool Edges*Show Tool Faces*"));
    constexpr int separator = RESPONSE_GIVEN + 2;
    // Entries count from 1. The menu starts at 4, the first one of the tool, when the tool is at
    // fault, else at the target edges.
    int response = RESPONSE_GIVEN, chosen = is_tool_available() ? 1 : 4;
    while (true) {
        gt101(cue, menu, chosen, 0, &response);
        gt310s(groups[chosen - 1]);
        if (response < RESPONSE_GIVEN || response == separator) return;
        chosen = response - RESPONSE_GIVEN + 1;
        gt311s(groups[chosen - 1]);
    }
}

}  // namespace

// After RPO_no_dimensions, objects and tool_flags are untouched. A code from find_fault leaves the
// dimension in place, while -1 tells that an object isn't available and the dimension is already
// logged for deletion.
void check_rpo_dim_entity(int creating, int parameter_class, tag_t tag, tag_t objects[2], bool tool_flags[2],
                          bool interactive, int* error) {
    const auto* dimension = TAG_ask<RPO_dimension>(tag);
    *error = RPO_no_dimensions;
    if (!dimension) return;
    EntityCheck check(static_cast<RPO_parms_e>(parameter_class), *dimension);
    *error = check.find_fault(creating != 0);
    objects[0] = dimension->GetTarget()->tag();
    objects[1] = dimension->GetTool()->tag();
    for (int i = 0; i < 2; ++i) tool_flags[i] = check.is_tool(i);
    if (*error || (check.is_tool_available() && check.is_target_available())) return;
    gt311(tag);
    if (interactive) check.explain();
    gt310(tag);
    UPDATE_log_entity_to_delete(tag);
    *error = -1;
}
