// Picking one reference: what may be picked follows from the kinds that are asked for, and what a pick means from where
// it lies.
#include <algorithm>
#include <span>

#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "corebase/l10n.h"
#include "featurecore/delete_cm.h"
#include "featureops/directions.h"
#include "modelaid/neighbours.h"
#include "modelaid/px.h"
#include "occtree/as_shown.h"
#include "qdutilsint/legacy/references.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "shapeops/extract_utils.h"
#include "tracer/em.h"
#include "viewkit/map.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;
using Math::Point3;

namespace {

// ---- What may be picked ----
struct Wanted {
    // Each flag is raised by enable and steers how Pick reads an edge or a curve. read_edge
    // unpacks the members by position, so their order here must match its list of names.
    bool mid_point = false, end_point = false, edge = false;
    bool sketch_curve = false, plain_curve = false, line_end = false;
};
// One row ties a kind to the entity types or pieces it opens for selection, and to the flag Pick
// needs later.
struct Scope {
    int kind;
    std::vector<int> types;  // of entities
    int pieces;              // of solids, or 0
    // Null where the type of the picked object alone settles the result, as for points, datums and
    // faces.
    bool Wanted::*mark;
};

// Opens the selection for all the kinds together and returns the flags. Several kinds share the
// same curve types, so asking for MODL_ref_line alone also lets an arc be picked, and the result
// is then MODL_ref_arc.
Wanted enable(std::span<const int> kinds) {
    // Both tables are built on the first call and never destroyed, so no destructor runs for them
    // at exit.
    static const auto& curves = *new std::vector<int>{RM_line, RM_arc, RM_conic, RM_spline};
    static const auto& scopes =
        *new std::vector<Scope>{{MODL_ref_mid_point, {}, SEL_edges, &Wanted::mid_point},
                                {MODL_ref_end_point, {}, SEL_edges, &Wanted::end_point},
                                {MODL_ref_datum_axis, {RM_datum_axis}, 0, nullptr},
                                {MODL_ref_datum_plane, {RM_datum_plane}, 0, nullptr},
                                {MODL_ref_sketch_line, curves, 0, &Wanted::sketch_curve},
                                {MODL_ref_sketch_arc, curves, 0, &Wanted::sketch_curve},
                                {MODL_ref_sketch_conic, curves, 0, &Wanted::sketch_curve},
                                {MODL_ref_sketch_spline, curves, 0, &Wanted::sketch_curve},
                                {MODL_ref_point, {RM_point}, 0, nullptr},
                                {MODL_ref_line, curves, 0, &Wanted::plain_curve},
                                {MODL_ref_arc, curves, 0, &Wanted::plain_curve},
                                {MODL_ref_conic, curves, 0, &Wanted::plain_curve},
                                {MODL_ref_spline, curves, 0, &Wanted::plain_curve},
                                {MODL_ref_any_curve, curves, 0, &Wanted::plain_curve},
                                {MODL_ref_edge, {}, SEL_edges, &Wanted::edge},
                                {MODL_ref_face, {}, SEL_faces, nullptr},
                                {MODL_ref_line_end, {RM_line}, 0, &Wanted::line_end},
                                {MODL_ref_any_line_end, {RM_line}, 0, &Wanted::line_end},
                                {MODL_ref_section_edge, {RM_section_edge}, 0, &Wanted::plain_curve}};

    Wanted wanted;
    b120();
    for (const int kind : kinds) {
        // A kind without a row is skipped silently. A repeated kind only opens the same things
        // again.
        const auto scope = std::ranges::find(scopes, kind, &Scope::kind);
        if (scope == scopes.end()) continue;
        std::ranges::for_each(scope->types, b123);
        if (scope->pieces) b1271(scope->pieces);
        // The arrow binds tighter than the member access, so this writes the flag that the row
        // points to.
        if (scope->mark) wanted.*scope->mark = true;
    }
    return wanted;
}

// ---- What a pick means ----
using Refusal = const char*;  // null: it is taken

// A zero result together with a zero error means that the reading is not finished yet; read_object
// relies on this.
struct Answer {
    int result = 0;
    tag_t edge = NULL_TAG, body = NULL_TAG;
    FEATURE_RECORD* feature = nullptr;
    int error = 0;
};

// Reads one picked object, once: the answer builds up in m_answer over the steps, so a further
// pick needs a new object.
class Pick {
public:
    Pick(const Wanted& wanted, tag_t object, const Point3& at, bool by_name)
        : m_wanted(wanted), m_object(object), m_at(at), m_by_name(by_name) {}

    // The answer is copied even on a refusal, when it may be half filled; the caller uses it only
    // when null comes back.
    Refusal read(tag_t* target_body, Answer* answer) {
        const Refusal refusal = read_object(target_body);
        *answer = m_answer;
        return refusal;
    }

private:
    // A point is taken at once, before any body is compared. Everything else first finds the body
    // it belongs to, is then checked against the target, and only then gets its result.
    Refusal read_object(tag_t* target_body) {
        const int type = RM_ask_entity_type(m_object);
        if (type == RM_point) return take(MODL_ref_point);
        if (type == RM_solid) {
            m_answer.body = es7009(m_object);
        } else if (type == RM_datum_plane || type == RM_datum_axis) {
            // Has to run before the test for another module, which reads the feature and the body
            // stored here.
            find_target(ask_maker(), target_body);
            if (type == RM_datum_plane && is_of_other_module()) m_answer.body = NULL_TAG;
        } else {
            // A refusal, a result or an error settles the curve. With none of them it belongs to a
            // sketch that has a feature, and it still has to pass the check against the target
            // body.
            const Refusal refusal = read_curve(target_body);
            if (refusal || m_answer.result || m_answer.error) return refusal;
        }
        // Without a target any body will do. find_target may have cleared the target just before,
        // which also switches this check off.
        if (*target_body && !OCC_is_same_object(m_answer.body, *target_body)) return "Must select from target solid";
        if (type == RM_datum_plane) return take(MODL_ref_datum_plane);
        if (type == RM_datum_axis) return take(MODL_ref_datum_axis);
        // The only curves that get this far are those of a sketch feature, hence the feature
        // offsets.
        return type == RM_solid ? read_piece() : take_curve(MODL_ref_of_feature, MODL_ref_line_end_of_feature);
    }
    // Returns null, the sign of acceptance, so that callers can store a result and leave in one
    // statement.
    Refusal take(int result) {
        m_answer.result = result;
        return nullptr;
    }

    // ---- Datums ----
    FEATURE_RECORD* ask_maker() const { return frec_by_eid(OM_ask_object_tag(PART_ask_shown<RM_entity>(m_object))); }
    // What stands on no body goes with any.
    void find_target(FEATURE_RECORD* feature, tag_t* target_body) {
        m_answer.feature = feature;
        const tag_t body = DATUM_ask_top_target_of_frec(feature);
        m_answer.body = body ? PX_ask_beside(m_object, body) : NULL_TAG;
        // Writes to the caller's variable, so the target is gone for the caller too and not just
        // for the check in read_object.
        if (!m_answer.body) *target_body = NULL_TAG;
    }
    // Compares the modules of the datum's feature and of the feature that owns the body. The
    // answer is no when the interface or the shown body cannot be had.
    bool is_of_other_module() const {
        using ModlFeature::IPartModuleUtils;
        auto* modules = System::GetInterface<IPartModuleUtils>(IPartModuleUtils::library);
        const auto* body = PART_ask_shown<RM_entity>(m_answer.body);
        return modules && body &&
               modules->AskRepresentative(OM_ask_object_tag(m_answer.feature)) !=
                   modules->AskRepresentative(OM_ask_object_tag(body->GetFeature()));
    }

    // ---- Curves ----
    Refusal read_curve(tag_t* target_body) {
        // Comes before the search for a sketch, so a thread curve is refused whatever was asked
        // for.
        if (EXTRACT_is_thread_curve(m_object)) return "Symbolic Thread curve not allowed";
        const tag_t sketch = ES_find_sketch_of_member_no_adj(m_object);
        if (!sketch) {
            // Refuses only if sketch curves are wanted and plain ones are not. With both wanted,
            // or only line ends, a curve outside a sketch goes on.
            if (m_wanted.sketch_curve && !m_wanted.plain_curve) return "Must select sketch objects";
            // The difference moves a sketch kind to the plain one: MODL_ref_sketch_line plus this
            // offset is MODL_ref_line.
            return take_curve(MODL_ref_line - MODL_ref_sketch_line, MODL_ref_line_end_of_line);
        }
        // An error is no refusal: null goes back, so the selection ends with this code instead of
        // asking again.
        if (IP_ask_facts(PART_ask_part_of_object(sketch)).only_visualized) {
            m_answer.error = MODL_part_without_features;
            return nullptr;
        }
        auto* feature = TAG_ask<FEATURE_RECORD>(sketch);
        // The tag is first tried as that of a feature record, then as that of an object which a
        // record made. If both fail, the curve counts as one of a bare sketch and gets its result
        // without a body.
        if (!feature) feature = frec_by_eid(sketch);
        if (!feature) return take_curve(MODL_ref_of_sketch, MODL_ref_line_end_of_sketch);
        find_target(feature, target_body);
        return nullptr;
    }
    // Works out the kind as for a sketch curve and shifts it by the given offset. Wanted line ends
    // go first: a line then yields the end that em21 finds for the pick, with MODL_ref_far_end
    // added unless that is the start.
    Refusal take_curve(int from_sketch_kind, int line_end) {
        const int type = RM_ask_entity_type(m_object);
        if (type == RM_line && m_wanted.line_end)
            return take(line_end + (em21(m_object, m_at) == EM_start ? 0 : MODL_ref_far_end));
        const int kind = type == RM_line    ? MODL_ref_sketch_line
                         : type == RM_arc   ? MODL_ref_sketch_arc
                         : type == RM_conic ? MODL_ref_sketch_conic
                                            : MODL_ref_sketch_spline;
        // The plain kinds have no gap before the splines.
        const bool is_plain = from_sketch_kind == MODL_ref_line - MODL_ref_sketch_line;
        // The shift works for lines, arcs and conics, but for a plain spline it would miss, so
        // that kind is named outright.
        return take(is_plain && kind == MODL_ref_sketch_spline ? MODL_ref_spline : kind + from_sketch_kind);
    }

    // ---- Faces and edges ----
    Refusal read_piece() {
        // The edge is stored before it is read, so the caller receives it for a mid point or an
        // end as well.
        const int subtype = RM_ask_entity_subtype(m_object);
        if (subtype == RM_face) return take(MODL_ref_face);
        if (subtype != RM_edge) return "No object selected";
        m_answer.edge = m_object;
        // A pick by name has no usable position. The edge's own point from em0220 stands in, the
        // one shown for a mid point, and it must be set before read_edge measures.
        if (m_by_name) m_at = em0220(m_object);
        const Refusal refusal = read_edge();
        if (!refusal) show_point();
        return refusal;
    }

    // Turns the place of the pick into a middle, an end or the edge itself. A wanted edge is the
    // fallback between the zones; without it the pick goes to a point or is refused.
    Refusal read_edge() {
        const auto [mid_point, end_point, edge, sketch_curve, plain_curve, line_end] = m_wanted;
        const bool open = em05(m_object) == EM_open;
        const bool has_middle = open && EM_ask_curve_type(m_object) == Zelt::a_line;
        // A closed edge gets 0 as a placeholder; the tests below check for an open edge before
        // they use it.
        const double at = open ? ask_share() : 0;
        const auto between = [at](double low, double high) { return low <= at && at <= high; };
        if (edge) {
            const double near = mid_point ? 0.2 : 0.1;  // how far beyond an end still counts as that
            // With all three wanted, 0.4 to 0.6 is the middle, -0.2 to 0.2 the first end, 0.8 to
            // 1.2 the second, and 0.3 the edge. Without ends the middle widens to 0.35 to 0.65;
            // without the middle the ends reach only 0.1 outwards.
            const double half = end_point ? 0.1 : 0.15;
            if (mid_point && has_middle && between(0.5 - half, 0.5 + half)) return take(MODL_ref_mid_point);
            if (end_point && open && between(-near, 0.2)) return take(MODL_ref_end_point);
            if (end_point && open && between(0.8, 1 + near)) return take(MODL_ref_second_end);
            return take(MODL_ref_edge);
        }
        // With only the middle wanted, the place of the pick does not matter.
        if (mid_point && !end_point)
            return has_middle ? take(MODL_ref_mid_point) : "Must pick mid point from an open straight edge";
        if (!end_point) return "No object selected";
        if (!open) return "Edge has no vertex";
        // No edge to fall back on, so the zones leave no gap: 0.3 gives the first end and 0.7 the
        // second. A curved edge has no middle, and exactly 0.5 goes to the first end.
        if (mid_point && has_middle && between(0.35, 0.65)) return take(MODL_ref_mid_point);
        return at > 0.5 ? take(MODL_ref_second_end) : take(MODL_ref_end_point);
    }

    // How far along from the first end to the second one the pick lies, as the view shows them.
    double ask_share() const {
        // Depth is dropped, so distances are those seen on the screen.
        const auto seen = [](const Point3& point) {
            const Point3 at = MAP_model_to_view(DSS_VIEW_ask_work_view(), point);
            return Point3{at.x, at.y};
        };
        const auto [start, end] = em20(m_object);
        const Math::Vector3 along = seen(end) - seen(start), picked = seen(m_at) - seen(start);
        const double length = VEC3_mag(along);
        // Projects the pick onto the line between the ends. With ends seen at (0, 0) and (10, 0),
        // a pick at (3, 4) gives 30 / 100 = 0.3; beyond the ends it falls below 0 or above 1. An
        // edge seen end-on has no length to divide by, so the plain distance from the start is
        // returned.
        return length > VEC3_length_tolerance ? VEC3_dot(picked, along) / (length * length) : VEC3_mag(picked);
    }

    // Marks the point that was really taken, which may lie away from the pick. A result of
    // MODL_ref_edge matches no case and shows nothing.
    void show_point() const {
        const auto ends = em20(m_object);
        if (m_answer.result == MODL_ref_mid_point) gt502_adjust(em0220(m_object));
        if (m_answer.result == MODL_ref_end_point) gt502_adjust(ends[0]);
        if (m_answer.result == MODL_ref_second_end) gt502_adjust(ends[1]);
    }

    const Wanted m_wanted;
    const tag_t m_object;
    Point3 m_at;
    const bool m_by_name;
    Answer m_answer;
};

}  // namespace

// Asks until a pick is accepted or the user leaves. It returns 0 in both cases, so callers must
// look at the response first: result, body, feature and kernel_tag are written only after an
// accepted pick or an error.
int UI_MODL_ref_sel(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* options, tag_t* target_body, int* response,
                    int* by_name, FEATURE_RECORD** feature, int* kernel_tag, tag_t* body, const int* count,
                    const int* kinds, int* result, int* edge, tag_t picked[2], double point[3]) {
    std::fill_n(point, 3, 0);
    *by_name = *edge = 0;
    // Must stand before enable, which changes what may be picked, and lives through all rounds of
    // the loop.
    const SEL_saved_mask saved;
    // The count must not be negative, since the cast would turn it into a huge length.
    const Wanted wanted = enable({kinds, static_cast<std::size_t>(*count)});
    for (;;) {
        int mode = 0, is_named = 0;
        // This call takes the menu before the cue, the reverse of the order in the parameters
        // above.
        sel_ftn_select_with_menu_x(menu, cue, options, &mode, &is_named, response, point, &picked[0]);
        picked[1] = NULL_TAG;
        if (*response != RESPONSE_GIVEN) return 0;
        *by_name = is_named && RM_ask_entity_type(picked[0]) == RM_solid;

        // Fresh for each round, so nothing of a refused pick is left in the next answer.
        Answer answer;
        Pick pick(wanted, picked[0], {point[0], point[1], point[2]}, is_named);
        if (const Refusal refusal = pick.read(target_body, &answer)) {
            // Undoes the refused pick on the screen before the message appears, then asks again.
            gt310(picked[0]);
            mtMessage("Message", {nat110(refusal)});
            continue;
        }
        *result = answer.result;
        *body = answer.body;
        *feature = answer.feature;
        *edge = static_cast<int>(answer.edge);
        *kernel_tag = answer.edge || answer.result == MODL_ref_face ? static_cast<int>(picked[0]) : 0;
        return answer.error;
    }
}
