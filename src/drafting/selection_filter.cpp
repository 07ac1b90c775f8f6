// What may be picked on a drawing, and what a picked curve stands for.
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "modelstore/object_facts.h"
#include "occtree/occ.h"
#include "qdutilsint/drafting/ui_drafting.h"
#include "sheetwork/drafting_facts.h"
#include "viewkit/view.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_global.h"

namespace {

// Types and subtypes that only drawings have.
constexpr int old_sketch_member = 41, view_dependent = 165, always_pickable_1 = 218, always_pickable_2 = 250;
constexpr int crosshatch = 6, member_view = 1, section_line_of_sketch = 6;
constexpr int view_with_fixed_boundary = 6;  // a type of view

SEL_triple_s ask_kind(tag_t object) {
    SEL_triple_s kind{};
    SEL_ask_entity_type_and_subtype(object, &kind.type, &kind.subtype);
    return kind;
}
bool is_in_sketch(tag_t object) { return !SKET_ask_sketch_of_anything(object).empty(); }

const RDEBUG_token picks_break_data{"DMV break data", "Drafting"};

// Decides on one object under the cursor and may put another in its place. The constructor offers
// the object itself, then accept runs the refusals, and only an object that passes them is
// replaced by a solid, component, view or callout. m_candidate refers to the caller's output, so
// it can have changed even when the answer is no.
class Pick {
public:
    Pick(tag_t object, const int kind[2], const QDUI_selection_s& selection, tag_t* candidate)
        : m_object(object), m_type(kind[0]), m_subtype(kind[1]), m_selection(selection), m_candidate(*candidate) {
        offer(object, "at entry");
    }

    bool accept() {
        // The order counts, because accept_broken_view may already replace the candidate. It runs
        // only if neither a drag nor a closed view has refused the object.
        if (hinders_drag() || is_in_closed_view() || !accept_broken_view() || is_outside_work_views()) return false;
        // Relies on the curve types lying together between RM_line and RM_spline. A curve in no
        // view skips accept_curve and is accepted as it is.
        const bool is_curve = m_type >= RM_line && m_type <= RM_spline;
        if (is_curve && m_view) return accept_curve();
        if (m_type == RM_drafting_symbol && m_subtype == crosshatch)
            return !wants(m_type, m_subtype) || !(m_facts.weld_seam_hatch || m_facts.lightweight_section_hatch);
        if (m_type == RM_drafting_symbol || m_type == RM_dimension) offer_callout();
        return true;
    }

private:
    bool wants(int type, int subtype = 0) const { return b2361(m_selection, type, subtype); }
    bool wants_kind_of(tag_t object) const { return wants(ask_kind(object).type, ask_kind(object).subtype); }

    // The candidate is set before the check, which only reports and never takes it back. The
    // report is made only while a checking level is set.
    void offer(tag_t candidate, const char* from) {
        m_candidate = candidate;
        // Features, groups, views and sheets are picked too, though they are no entities.
        const int type = RM_ask_entity_type(candidate);
        const bool is_entity = TAG_ask<QDS::RM_object>(candidate) && type != RM_feature && type != RM_group &&
                               type != RM_view && type != RM_drawing;
        if (!ERROR_ask_checking_level() || !is_entity || RM_is_valid_displayable_entity(candidate)) return;
        ERROR_lprintf("UI_DRAFT_global_selection_filter: candidate from %s\n", from);
        ERROR_internal("ui_drafting_qdutilsint", __LINE__, "candidate %u is not a valid displayable entity\n",
                       candidate);
    }

    // ---- Refusals ----
    bool hinders_drag() const {
        // Without a drag there is nothing to hinder, and this refusal is skipped.
        const tag_t dragged = GIT_ask_drag_object(&m_selection);
        if (!dragged) return false;
        if (!SKET_uses_new_interface) return m_type == old_sketch_member;
        // Dragging something of a sketch refuses every target unless the dragged object is a
        // dimension. Targets in a sketch are refused as well, again except for dimensions.
        return (is_in_sketch(dragged) && ask_kind(dragged).type != RM_dimension) ||
               (is_in_sketch(m_object) && m_type != RM_dimension);
    }
    bool is_in_closed_view() const {
        const DWG_facts_s& view = DWG_ask_facts(m_view);
        // An associative detail view is closed to the persistent selection only, a locked view to
        // its view-dependent objects in every selection.
        return (m_persistent && view.associative_detail) || (ask_kind(m_object).type == view_dependent && view.locked);
    }
    bool accept_broken_view() {
        // With this debug token on, the broken view's own data are picked and the master does not
        // take their place.
        if (picks_break_data.is_on()) return true;
        const bool master_is_whole = m_facts.decoration && m_facts.master && !DWG_ask_facts(m_facts.master).broken;
        // The persistent selection may not pick a slave view, nor a decoration view whose master
        // is not broken.
        if (m_type == RM_view && m_persistent && (m_facts.slave || master_is_whole)) return false;
        // What is picked on a decoration or slave stands for the master, which is set directly and
        // without the check in offer.
        if (m_facts.decoration || m_facts.slave) m_candidate = m_facts.master;
        return true;
    }
    bool is_always_pickable() const {
        // Asks for the kind anew and does not use the one handed in by the caller.
        const SEL_triple_s kind = ask_kind(m_object);
        if (RM_is_curve_type(kind.type)) return m_facts.drafting_edge;
        if (kind.type == view_dependent) return kind.subtype != 0;
        return kind.type == RM_group || kind.type == RM_view || kind.type == RM_component ||
               kind.type == always_pickable_1 || kind.type == always_pickable_2;
    }
    bool is_outside_work_views() const {
        // The rule holds only for the persistent selection on a drawing with no view expanded.
        // There an object must lie in the work view or in an unexpanded member view.
        if (!m_persistent || !DSS_LYT_is_drawing() || DMV_is_view_expanded() || is_always_pickable()) return false;
        return !m_view || (m_view != DSS_VIEW_ask_work_view() && !DSS_VIEW_is_unexpanded_member_view(m_view));
    }

    // ---- Replacements ----
    bool accept_curve() {
        // A curve of a kind the selection does not want, or one in a snapshot view, is accepted
        // without any replacement.
        if (!wants(m_type, m_subtype) || DWG_ask_facts(m_view).snapshot) return true;
        if (m_persistent && VIEW_ask_type(m_view) == view_with_fixed_boundary && m_facts.bounded_view) return false;
        if (const tag_t line = m_facts.abstract_line) return wants_section_line(line) || accept_drafting_edge();
        if (m_facts.silhouette) return accept_silhouette();
        if (m_facts.drafting_section_edge) return b236(m_selection, m_object) || accept_drafting_edge();
        if (m_facts.section_edge) return wants(RM_section_edge) || accept_drafting_edge();
        if (const tag_t group = m_facts.simplified_group)
            return wants_kind_of(group) || wants(RM_section_edge) || accept_drafting_edge();
        if (wants(RM_view, member_view) && m_facts.bounded_view) offer(m_facts.bounded_view, "from view_eid");
        return true;
    }
    // A section line made from a sketch is matched by its own subtype only. The others may be
    // wanted as a whole line or as a segment.
    bool wants_section_line(tag_t line) const {
        if (ask_kind(line).subtype == section_line_of_sketch) return wants(RM_section_line, section_line_of_sketch);
        return wants(RM_section_line) || wants(RM_section_segment);
    }
    bool accept_silhouette() {
        // If the group is wanted, the curve is accepted and remains the candidate.
        if (m_facts.group && wants_kind_of(m_facts.group)) return true;
        const bool wants_face = wants(RM_solid, RM_face);
        if (!wants_face && !wants(RM_solid, RM_body)) return accept_drafting_edge();
        // The face goes before the body when both are wanted.
        const tag_t solid = wants_face ? m_facts.face : m_facts.body;
        // A silhouette without a solid can be picked only in a view that drops its edges.
        if (!solid) return DWG_ask_facts(m_view).drops_edges;
        offer(solid, "from SL_ask_face/body");
        // An occurrence whose prototype cannot be found is refused, though it has already been
        // offered.
        return !OCC_is_occurrence(solid) || OCC_ask_prototype_of_occ(solid);
    }
    // Puts the component in place of an edge. This needs a selection that wants components and a
    // body whose occurrence has a prototype; without a component the edge is refused and the
    // candidate stays as it was.
    bool accept_drafting_edge() {
        if (!wants(RM_component) || !m_facts.drafting_edge || !OCC_ask_prototype_of_occ(m_facts.body)) return false;
        const tag_t component = OCC_ask_part_occurrence(m_facts.body);
        if (component) m_candidate = component;
        return component != NULL_TAG;
    }
    void offer_callout() {
        const tag_t callout = DWG_ask_facts(m_candidate).callout;
        // The callout replaces only its own main annotation. The test uses m_candidate, which may
        // by now be the master of what was picked.
        if (callout && wants(RM_annotation) && DWG_ask_facts(callout).annotation == m_candidate)
            offer(callout, "from OM_ask_object_tag(callout)");
    }

    const tag_t m_object;
    const int m_type, m_subtype;
    const QDUI_selection_s& m_selection;
    tag_t& m_candidate;
    // m_view below is read from these facts, and members are initialised in the order of their
    // declaration, so this one must stay before it.
    const DWG_facts_s& m_facts = DWG_ask_facts(m_object);
    const tag_t m_view = ask_kind(m_object).type ? m_facts.view : NULL_TAG;
    // Told by address, so m_selection has to remain a reference; a copy would never be the
    // persistent context.
    const bool m_persistent = &m_selection == SEL_ask_persistent_context();
};

}  // namespace

int UI_DRAFT_global_selection_filter(tag_t object, int* type_and_subtype, void*, QDUI_selection_s* selection,
                                     tag_t* candidate) {
    return Pick(object, type_and_subtype, *selection, candidate).accept();
}
