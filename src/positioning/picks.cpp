// Picks the two objects of a positioning dimension, and makes it.
#include <map>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "dimplacer/rpo.h"
#include "modelaid/px.h"
#include "numerix/arrays.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "qdutilsint/positioning/positioning.h"
#include "scriptrec/rpo_builder.h"
#include "shapeops/extract_utils.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;

namespace {

// Lets the user pick two objects and makes a positioning dimension of them, or hands them to
// another library. Picking::run chooses one of three sequences by the kind; each fills first and
// second and can step back on RESPONSE_BACK. A single pick sets the mask and the filter anew
// before it asks, then turns the object into that of the work part. With auto_tool, a rim of the
// global feature from RPO_auto_entity can take the place of one pick. A dimension is made only
// after RESPONSE_GIVEN, which tells that both objects are there.
FEATURE_RECORD* positioned() { return FREC_ask_global_feature_record(); }

struct Pick {
    tag_t object = NULL_TAG, view = NULL_TAG;  // of the work part
    Math::Point3 point{};                      // in the work part
    RPO_spot_e spot = RPO_whole;

    const RM_entity* entity() const { return TAG_ask<RM_entity>(object); }
    // An empty pick answers no_kind, so it can be asked before an object is taken.
    Zelt::Kind kind() const { return entity() ? Zelt::form(entity()->GetShape())->kind : Zelt::no_kind; }
    bool is_face() const { return entity() && entity()->GetWhole() && entity()->GetSubtype() == RM_face; }
};

// ---- What the user is told ----
struct Words {
    const char *title, *feature_tool, *sketch_tool;
};
// The mode is looked up before the kind, so Point onto Line, which the menu asks for with the
// perpendicular kind, gets its own title. What is in neither table is titled Angular.
Words ask_words(int mode, int kind) {
    constexpr const char *edge = "Select tool edge", *curve = "Select Sketch curve", *line = "Select Sketch line";
    static const std::map<int, Words> of_modes{{RPO_create_groove, {"Position Groove", edge, curve}},
                                               {RPO_create_parallel_at_distance, {"Parallel at Distance", edge, line}},
                                               {RPO_create_point_onto_point, {"Point onto Point", edge, curve}},
                                               {RPO_create_point_onto_line, {"Point onto Line", edge, curve}},
                                               {RPO_create_line_onto_line, {"Line onto Line", edge, line}}};
    static const std::map<int, Words> of_kinds{{RPO_kind_horizontal, {"Horizontal", edge, curve}},
                                               {RPO_kind_vertical, {"Vertical", edge, curve}},
                                               {RPO_kind_parallel, {"Parallel", edge, curve}},
                                               {RPO_kind_cylindrical, {"Cylindrical", edge, curve}},
                                               {RPO_kind_perpendicular, {"Perpendicular", edge, curve}}};
    if (const auto words = of_modes.find(mode); words != of_modes.end()) return words->second;
    const auto words = of_kinds.find(kind);
    return words == of_kinds.end() ? Words{"Angular", edge, line} : words->second;
}

class Picking {
public:
    // With the feature that the dimension will position. Without one, the ends of the pieces themselves are meant.
    Picking(int mode, int kind, bool auto_tool, MODL_feature* feature = nullptr)
        : m_mode(mode), m_kind(kind), m_auto_tool(auto_tool), m_feature(feature), m_words(ask_words(mode, kind)) {}
    // Runs when the caller's Picking ends, so the marker of an automatic rim goes on each way out,
    // also after an exception.
    ~Picking() {
        if (m_marker) DSS_TEMP_delete_by_label(m_marker);
        for (const Pick& pick : {first, second}) gt310(pick.object);
    }
    Picking(const Picking&) = delete;

    int run() {
        // A kind outside this range gives 0 at once and leaves both picks empty. RPO_kind_angular
        // + 1 is picked like an angle.
        if (m_kind < RPO_kind_horizontal || m_kind > RPO_kind_angular + 1) return 0;
        if (m_kind >= RPO_kind_angular) return pick_lines();
        return m_kind == RPO_kind_perpendicular ? pick_from_line() : pick_two();
    }

    Pick first, second;

private:
    enum class Scope { points, lines, both };

    // ---- The ways to pick ----
    // Horizontal, vertical and parallel distances.
    int pick_two() {
        while (true) {
            int response = m_auto_tool ? take_rim(&first) : pick(&first, Scope::points, false, cue(ask_target_cue()));
            if (response != RESPONSE_GIVEN) return response;
            do {
                if (!m_auto_tool) response = ask_spot(&first, RPO_centre);
                if (response != RESPONSE_GIVEN) break;
                response = take_tool(Scope::points, RPO_centre);
            } while (response == RESPONSE_BACK && !m_auto_tool && has_spots(first));
            if (response != RESPONSE_BACK || m_auto_tool) return response;
        }
    }

    // Distances across a line.
    int pick_from_line() {
        // The rim goes into second here, because first is the line across which the distance runs.
        if (m_auto_tool && take_rim(&second) != RESPONSE_GIVEN) return RESPONSE_BACK;
        while (true) {
            int response = pick(&first, Scope::lines, false, cue("Select target edge/datum"));
            if (response != RESPONSE_GIVEN || m_auto_tool) return response;
            // RPO_whole keeps a straight tool as a whole line. With RPO_centre it counts by its
            // end instead, as choose_spot decides.
            response = take_tool(Scope::both, m_mode == RPO_create_line_onto_line ? RPO_whole : RPO_centre);
            if (response != RESPONSE_BACK) return response;
        }
    }

    int pick_lines() {  // for an angle
        while (true) {
            int response = pick(&first, Scope::lines, false, cue("Select target edge/datum"));
            if (response != RESPONSE_GIVEN) return response;
            const bool is_sketch = cm_ftn_global_feature_is_sketch();
            // Neither object of an angle is asked for a spot, so both stay RPO_whole.
            response = pick(&second, Scope::lines, true, cue(is_sketch ? m_words.sketch_tool : m_words.feature_tool));
            if (response != RESPONSE_BACK) return response;
        }
    }

    // Back from its arc position leads to another pick of it, and only then to the target.
    int take_tool(Scope scope, RPO_spot_e otherwise) {
        while (true) {
            int response = pick_tool(&second, scope);
            if (response != RESPONSE_GIVEN) return response;
            response = ask_spot(&second, otherwise);
            if (response != RESPONSE_BACK) return response;
        }
    }

    // ---- One pick ----
    std::string cue(const std::string& text) const { return std::string(m_words.title) + "*" + text; }

    const char* ask_target_cue() const {
        return m_mode == RPO_create_groove ? "Select target edge or OK to accept initial position"
                                           : "Select target object";
    }

    int pick_tool(Pick* pick_, Scope scope) {
        const bool is_sketch = cm_ftn_global_feature_is_sketch();
        if (m_auto_tool) return pick(pick_, scope, false, cue(ask_target_cue()));  // the other one is the tool
        return pick(pick_, scope, true, cue(is_sketch ? m_words.sketch_tool : m_words.feature_tool));
    }

    // Of the curves, the mask lets only lines through already.
    static int admit_lines(SEL_selected_object_s* object, QDUI_selection_s* selection) {
        const auto* entity = PART_ask_shown<RM_entity>(object->tag);
        const bool is_bent = entity && entity->GetWhole() && entity->GetSubtype() == RM_edge &&
                             Zelt::form(entity->GetShape())->kind != Zelt::a_line;
        return is_bent ? SEL_refuse("it is not straight") : filter_rpo_dim_entity(object, selection);
    }

    int pick(Pick* taken, Scope scope, bool of_tool, const std::string& text) {
        while (true) {
            // Clears what an earlier round left, its spot included, so a newly picked arc starts
            // without a chosen position.
            release(taken);
            // Mask and filter are set in each round, since identify_face replaces both before it
            // answers RESPONSE_EXTRA.
            set_mask(scope);
            const int tool_mode = of_tool;
            register_rpo_dim_filter(&tool_mode);
            // Takes the place of the filter just registered, but that registration is still
            // needed: it has set the mode which admit_lines relies on.
            if (scope == Scope::lines) gt1052x_register_filter(admit_lines);
            const bool can_identify = scope != Scope::lines;
            const C_MSG_PTR message = C_MSG_make(can_identify ? text + "*Identify Solid Face" : text);
            const bool may_stay = m_mode == RPO_create_groove && !of_tool;  // where it is
            // OK on the target of a groove comes back as RESPONSE_OK with nothing taken. It passes
            // through run unchanged, no dimension is made, and the menu accepts the groove as
            // placed.
            const int options = (can_identify ? GT_offer_extra : 0) | (may_stay ? GT_offer_ok : 0);
            int response = 0;
            double point[3];
            tag_t object = NULL_TAG;
            sel_ftn_select_no_menu_x(&message, &options, &response, point, &object);
            if (response == RESPONSE_EXTRA) response = identify_face(&object, point, tool_mode);
            if (response == RESPONSE_EXTRA) continue;
            if (response != RESPONSE_GIVEN) return response;
            *taken = take(object, {point[0], point[1], point[2]});
            // A thread curve is dropped again and counts as Back, so the sequence that asked
            // decides what comes next.
            if (!EXTRACT_is_thread_curve(taken->object)) return response;
            mtMessage(nat110(m_words.title), {nat110("Symbolic Thread curve not allowed")});
            release(taken);
            return RESPONSE_BACK;
        }
    }

    // Faces are in the mask only for Scope::lines. In the other scopes the extra entry Identify
    // Solid Face is the way to one.
    static void set_mask(Scope scope) {
        b120();
        if (scope != Scope::lines)
            for (const int type : {RM_point, RM_arc, RM_conic, RM_spline}) b123(type);
        if (scope != Scope::points)
            for (const int type : {RM_datum_axis, RM_datum_plane}) b123(type);
        b123(RM_line);
        b1271(SEL_edges);
        if (scope == Scope::lines) b1271(SEL_faces);
    }

    // A round face stands for its axis. RESPONSE_EXTRA asks again.
    static int identify_face(tag_t* object, double point[3], int tool_mode) {
        register_rpo_dim_filter(&tool_mode);
        b120();
        b1271(SEL_faces);
        const C_MSG_PTR message = C_MSG_make("Identify Solid Face*Select cylindrical or conical face");
        const int options = 0;
        int response = 0;
        sel_ftn_select_no_menu_x(&message, &options, &response, point, object);
        // Cancel is passed on, while Back and the like become RESPONSE_EXTRA, with which pick
        // starts its round again.
        if (response != RESPONSE_GIVEN) return response == RESPONSE_CANCEL ? response : int(RESPONSE_EXTRA);
        const Zelt::Kind kind = Zelt::form(PART_ask_shown<RM_entity>(*object)->GetShape())->kind;
        if (kind == Zelt::a_cylinder || kind == Zelt::a_cone) return response;
        gt310(*object);
        mtStatusAreaImmediate(nat110("Face selected was not cylindrical or conical"));
        return RESPONSE_EXTRA;
    }

    static Pick take(tag_t object, const Math::Point3& seen) {
        Pick pick{.object = PART_ask_shown<RM_entity>(object)->tag(), .view = DSS_VIEW_ask_work_view()};
        // With the part shown 10 further along x, a point seen at (12, 5, 0) becomes (2, 5, 0) in
        // the work part.
        pick.point = PX_ask_seen_transform(object).inverse()(seen);  // the part may stand in several places
        gt310(object);
        gt311(pick.object);
        return pick;
    }
    static void release(Pick* pick) {
        gt310(pick->object);
        *pick = {};
    }

    // Only a circle that is no face leaves a choice of point, and a groove takes its centre
    // without a question.
    bool has_spots(const Pick& pick) const {
        return pick.kind() == Zelt::a_circle && !pick.is_face() && m_mode != RPO_create_groove;
    }

    // RESPONSE_GIVEN once it is clear which point of an arc is meant.
    int ask_spot(Pick* pick, RPO_spot_e otherwise) const {
        const int response = choose_spot(pick, otherwise);
        const bool needs_end = response == RESPONSE_GIVEN && pick->spot == RPO_end;
        // Without a feature there is nothing to compare with, so the end is accepted. Otherwise
        // Back leads to a new pick of the object.
        if (!needs_end || !m_feature || !RPO_loses_ends(m_feature, pick->entity())) return response;
        mtStatusAreaImmediate(nat110("Here the whole rim counts, not where it is cut"));
        return RESPONSE_BACK;
    }
    int choose_spot(Pick* pick, RPO_spot_e otherwise) const {
        const Zelt::Kind kind = pick->kind();
        if (pick->is_face() || kind == Zelt::a_line || kind == Zelt::a_point ||
            pick->entity()->GetType() == RM_datum_axis || pick->entity()->GetType() == RM_datum_plane) {
            // A line counts by its end unless the caller wants it whole; a face or a point is
            // taken whole.
            pick->spot = kind == Zelt::a_line && otherwise != RPO_whole ? RPO_end : RPO_whole;
            return RESPONSE_GIVEN;
        }
        if (kind != Zelt::a_circle) {
            // Other curves, such as splines, offer no choice here and count by an end.
            pick->spot = RPO_end;
            return RESPONSE_GIVEN;
        }
        if (!has_spots(*pick)) {
            pick->spot = RPO_centre;
            return RESPONSE_GIVEN;
        }
        // A position chosen before is preselected when the user steps back to this menu. It lasts
        // only until the object is picked again, because pick clears it.
        const RPO_spot_e usual = pick->spot ? pick->spot : otherwise;
        int response = 0;
        gt101(C_MSG_make("Set Arc Position*Choose arc point"), C_MSG_make_menu("End Point*Arc Center*Tangent Point*"),
              usual, 0, &response);
        // OK takes the preselected entry. It is turned into the response that a click on that
        // entry gives, so the conversion below serves both.
        if (response == RESPONSE_OK && usual) response = RESPONSE_GIVEN + int{usual} - RPO_end;
        if (response < RESPONSE_GIVEN) return response == RESPONSE_CANCEL ? response : int(RESPONSE_BACK);
        // The second entry, Arc Center, answers RESPONSE_GIVEN + 1 and becomes RPO_end + 1, so the
        // entries must keep the order of RPO_spot_e.
        pick->spot = static_cast<RPO_spot_e>(RPO_end + response - RESPONSE_GIVEN);
        return RESPONSE_GIVEN;
    }

    int take_rim(Pick* pick) {
        double point[3];
        RPO_auto_entity(&pick->object, point);
        pick->point = {point[0], point[1], point[2]};
        pick->spot = RPO_centre;
        gt311(pick->object);
        if (!m_marker) m_marker = DSS_TEMP_new_label();
        const DSS_TEMP_label label(m_marker);
        Math::Point3 seen;
        // Only the marker needs the displayed space; pick->point stays in the work space.
        CONTEXT_adjust_point(CONTEXT_work_space, pick->point, CONTEXT_displayed_space, seen);
        constexpr int cross = 3;
        DSS_TEMP_display_markers({seen}, cross);
        return RESPONSE_GIVEN;
    }

    const int m_mode, m_kind;
    const bool m_auto_tool;
    MODL_feature* const m_feature;
    const Words m_words;
    int m_marker = 0;
};

// The mode decides before the kind. A kind without a case of its own, such as
// RPO_kind_cylindrical, gives RPO_parallel.
RPO_method_e ask_method(int mode, int kind) {
    switch (mode) {
        case RPO_create_parallel_at_distance:
            return RPO_parallel_at_distance;
        case RPO_create_point_onto_point:
            return RPO_point_onto_point;
        case RPO_create_point_onto_line:
            return RPO_point_onto_line;
        case RPO_create_line_onto_line:
            return RPO_line_onto_line;
        default:
            break;
    }
    switch (kind) {
        case RPO_kind_horizontal:
            return RPO_horizontal;
        case RPO_kind_vertical:
            return RPO_vertical;
        case RPO_kind_perpendicular:
            return RPO_perpendicular;
        case RPO_kind_angular:
            return RPO_angular;
        default:
            return RPO_parallel;
    }
}

RPO_reference_s refer(const Pick& pick, MODL_feature* feature = nullptr) {
    return RPO_refer(feature, TAG_ask<RM_entity>(pick.object), pick.spot, pick.point);
}

// Of a given object, the point tells which end is meant.
int run(Picking& picking, bool auto_tool, tag_t given_object, const double* given_point) {
    // A given object counts only together with auto_tool; otherwise the user picks both. It
    // becomes first and the rim second, with no question about the arc position: a circle counts
    // by its centre, anything else by an end.
    if (!given_object || !auto_tool) return picking.run();
    const auto* entity = PART_ask_shown<RM_entity>(given_object);
    if (!entity) return RESPONSE_BACK;
    picking.first = {.object = entity->tag()};
    if (given_point) picking.first.point = {given_point[0], given_point[1], given_point[2]};
    picking.first.spot = picking.first.kind() == Zelt::a_circle ? RPO_centre : RPO_end;
    double point[3];
    RPO_auto_entity(&picking.second.object, point);
    picking.second.spot = RPO_centre;
    return RESPONSE_GIVEN;
}

}  // namespace

void create_rpo_dim_of_kind(int mode, int kind, int auto_tool, tag_t given_object, double* given_point,
                            tag_t* dimension, int* response) {
    *dimension = NULL_TAG;
    auto* feature = dynamic_cast<MODL_feature*>(positioned());
    Picking picking(mode, kind, auto_tool != 0, feature);
    *response = run(picking, auto_tool != 0, given_object, given_point);
    // Leaves the dimension at NULL_TAG, also for the RESPONSE_OK of a groove that stays in place.
    if (*response != RESPONSE_GIVEN) return;
    // The owner settles the roles, whichever was picked first. If the feature doesn't own first,
    // second is taken as the tool.
    const bool first_is_tool = this_tag_is_from_this_feature(picking.first.object, positioned());
    const Pick &tool = first_is_tool ? picking.first : picking.second,
               &target = first_is_tool ? picking.second : picking.first;
    *dimension = OM_ask_object_tag(
        RPO_dimension::Create(feature, ask_method(mode, kind), refer(target, feature), refer(tool, feature)));
    *response = *dimension ? RESPONSE_OK : RESPONSE_BACK;
}

// ---- For other libraries ----
static Math::Point3 find_tangent_point(const Pick& arc, const Pick& other) {  // the one that is nearer to the other
    const Zelt::Shape shape = arc.entity()->GetShape();
    // For a circle of radius 5 around (0, 0) and a line at x = 20, the centre projects to (20, 0),
    // and that point back onto the circle at (5, 0). If either projection fails, the picked point
    // is used.
    const auto beside = Zelt::project(other.entity()->GetShape(), Zelt::form(shape)->at.origin);
    const auto spot = beside ? Zelt::project(shape, beside->point) : beside;
    return spot ? Math::to_point(spot->point) : arc.point;
}

static ANN_ASSOC_object_s associate(const Pick& pick, const Pick& other) {
    // The spot is the index into types, so its entries must keep the order of RPO_spot_e.
    constexpr int types[] = {5, 5, 8, 10}, near_end = 0, far_end = 100, no_end = -101;
    const Math::Point3 point = pick.spot == RPO_tangent ? find_tangent_point(pick, other) : pick.point;
    const bool is_end = pick.spot == RPO_end || pick.spot == RPO_whole;
    // Centre and tangent point get no_end. The far end is looked up only for RPO_end, and a whole
    // object gets near_end.
    const int end = !is_end ? no_end : pick.spot == RPO_end && refer(pick).at_far_end ? far_end : near_end;
    return {pick.object, NULL_TAG, types[pick.spot], end, {point.x, point.y, point.z}};
}
int RPO_select_objects(RPO_create_option_t mode, int kind, int auto_tool, ANN_ASSOC_object_s* target,
                       ANN_ASSOC_object_s* tool) {
    // Given no feature, so ask_spot accepts the end of any arc.
    Picking picking(mode, kind, auto_tool != 0);
    const int response = picking.run();
    const bool ended = response == RESPONSE_BACK || response == RESPONSE_CANCEL;
    if (ended) return response;
    // An OK for a groove or the 0 for an unknown kind arrives here without objects and becomes
    // Back, with target and tool left as they were.
    if (!picking.first.object || !picking.second.object) return RESPONSE_BACK;
    *target = associate(picking.first, picking.second);
    *tool = associate(picking.second, picking.first);
    return response;
}

void RPO_create_dim_for_hole(tag_t feature, RPO_create_option_t mode, int method, int auto_tool, tag_t given_object,
                             double* given_point, tag_t* dimension, int* response) {
    // Indexed by method: 5 gives RPO_kind_angular and 7 RPO_kind_perpendicular. Methods that share
    // a kind are told apart by the mode while picking and by the method in the builder.
    constexpr int kinds[] = {RPO_kind_horizontal,    RPO_kind_vertical,      RPO_kind_parallel,
                             RPO_kind_perpendicular, RPO_kind_perpendicular, RPO_kind_angular,
                             RPO_kind_parallel,      RPO_kind_perpendicular, RPO_kind_perpendicular};
    *dimension = NULL_TAG;
    if (method < 0 || method >= static_cast<int>(std::size(kinds))) return;
    Picking picking(mode, kinds[method], auto_tool != 0, TAG_ask<MODL_feature>(feature));
    *response = run(picking, auto_tool != 0, given_object, given_point);
    if (*response != RESPONSE_GIVEN) return;
    const Pick &first = picking.first, &second = picking.second;
    // The error code itself isn't passed on; the caller only sees RESPONSE_BACK.
    const int error = OrvaneOpen::RPOBuilder.Create.journalled(
        feature, method, first.object, JA_RPO_ask_arc_code(first.spot), first.point, second.object,
        JA_RPO_ask_arc_code(second.spot), second.point, dimension);
    *response = error ? RESPONSE_BACK : RESPONSE_OK;
}

void RPO_auto_entity(tag_t* object, double* point) {
    constexpr int no_link_face = 1080010;
    const RPO_topology_s topology = RPO_ask_avail_topology_for_rpo(positioned());
    // The front edge taken below needs a list that isn't empty, so a feature without tool edges
    // raises the error first.
    if (topology.tool_edges.empty())
        ERROR_raise(no_link_face, "rpo_create_dim", __LINE__, "Copy&Paste suppressed feature can't do RPO.");
    *object = topology.tool_edges.front();
    // The origin of a circle's form is its centre, which is why the callers set the spot of this
    // edge to RPO_centre.
    write(Math::to_point(Zelt::form(TAG_ask<RM_entity>(*object)->GetShape())->at.origin), point);
}
