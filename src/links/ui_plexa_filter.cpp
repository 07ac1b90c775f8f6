// What may be picked as the source of a link.
#include <optional>

#include "featurecore/parent_frec.h"
#include "featurecore/references.h"
#include "groupwork/group.h"
#include "modelstore/solid_kinds.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "shapeops/extract.h"
#include "shapeops/link_facts.h"
#include "spacework/ip_context.h"
#include "src/links/prototype.h"
#include "widgetry/selection/sel.h"

namespace {

constexpr int other_curve_type = 7, loose_string_subtype = 0;

std::optional<UI_PLEXA_TYPES> kind_of(tag_t prototype) {
    const int type = RM_ask_entity_type(prototype), subtype = RM_ask_entity_subtype(prototype);
    if (type == RM_datum_axis || type == RM_datum_plane || type == RM_csys) return UI_PLEXA_DATUM;
    if (type == RM_solid && (subtype == RM_body || subtype == RM_face)) return UI_PLEXA_FACE;
    if ((type == RM_solid && subtype == RM_edge) || RM_is_curve_type(type) || type == other_curve_type)
        return UI_PLEXA_CURVE;
    if (type == RM_sketch) return UI_PLEXA_SKETCH;
    if (type == RM_point) return UI_PLEXA_POINT;
    if (type == RM_routing_port) return UI_PLEXA_ROUTING_OBJECT;
    return {};
}

tag_t defining_entity(tag_t smart_object) {
    const std::vector<tag_t> parents = SO_ask_parents(smart_object);
    return parents.empty() ? NULL_TAG : parents.front();
}

bool holds_a_body(tag_t group) {
    QDS::OM::Set seen;
    for (std::vector waiting{group}; !waiting.empty();) {
        const std::vector<tag_t> members = GROUP_ask_members(waiting.back());
        waiting.pop_back();
        for (const tag_t member : members) {
            if (RM_is_solid(member, RM_body)) return true;
            if (seen.insert(member).second) waiting.push_back(member);
        }
    }
    return false;
}

struct Candidate {
    tag_t object;
    QDS::SC_section* section;
    QDUI_selection_s *selection, *other_selection;
    const tag_t prototype = OCC_ask_original(object);
    const int type = RM_ask_entity_type(prototype);
    const bool is_outside = IP_is_object_not_in_work_context(object);
    tag_t judged = prototype;  // by the product interface

    bool fits(UI_PLEXA_TYPES kind) {
        switch (kind) {
            case UI_PLEXA_CURVE:
                return !section || fits_section();
            case UI_PLEXA_POINT:
                return object ? type != RM_point || is_outside : fits_any_kind();
            case UI_PLEXA_SNAP_POINT:
                return object ? type != RM_point || is_outside || follows_another_part() : fits_any_kind();
            case UI_PLEXA_SKETCH:
                return is_outside && !(type == RM_sketch && RM_ask_entity_subtype(prototype) == loose_string_subtype);
            case UI_PLEXA_DATUM:
            case UI_PLEXA_FACE:
            case UI_PLEXA_FACE_OF_COMPONENT:
            case UI_PLEXA_BODY:
            case UI_PLEXA_MIRROR_BODY:
                return !object || is_outside;
            case UI_PLEXA_SEED_FACE:
                return selection ? is_new() && shares_body_with(selection) : fits_any_kind();
            case UI_PLEXA_BOUNDARY_FACE:
                if (!selection) return fits_any_kind();
                return is_new() && (selection->selected.size() != 1 || shares_body_with(selection)) &&
                       shares_body_with(other_selection);
            case UI_PLEXA_ROUTING_OBJECT:
                return is_outside && (type != RM_routing_port || is_free_port());
            case UI_PLEXA_MIRROR_PLANE:
                return object;
            default:
                return fits_any_kind();
        }
    }

    bool fits_any_kind() const { return is_outside || (type == RM_point && SO_is_an_ip_so(object)); }

    bool fits_section() const {  // whose curves all come from one other part
        const tag_t part = PART_ask_part_of_object(prototype);
        if (part == CONTEXT_ask_work_part()) return false;
        const auto parms = SO_ask_parms<SC_section_parms>(section->tag());
        if (IP_ask_facts(section->tag()).spans_parts || !parms || parms->members().empty()) return true;
        const tag_t first = parms->members().front();
        const auto* edge = TAG_ask<EREF_reference>(first);
        return part_of_prototype(edge ? edge->GetEntity() : first) == part;
    }

    bool follows_another_part() {
        const bool is_own = PART_ask_part_of_object(prototype) == CONTEXT_ask_work_part();
        if (!SO_is_an_ip_so(object) || (is_own && MODL_ask_parent_frec(prototype))) return false;
        if (const tag_t between = defining_entity(prototype); SO_IsSoInternal(between) && defining_entity(between))
            judged = OCC_ask_original(defining_entity(between));
        return true;
    }

    bool is_new() const { return is_outside && !selection->selected.find(object); }
    bool shares_body_with(const QDUI_selection_s* faces) const {
        return !faces || faces->selected.empty() ||
               ES_solid_ask_body(OCC_ask_original(faces->selected.front().tag)) == ES_solid_ask_body(prototype);
    }
    bool is_free_port() const {
        const IP_facts_s& port = IP_ask_facts(prototype);
        return port.stock_port ? port.fabrication_port : !port.terminal_port;
    }

    bool is_offered(UI_PLEXA_TYPES link_type) const {
        const tag_t part = PART_ask_part_of_object(judged);
        if (!part) return true;
        if (link_type == UI_PLEXA_POINT)
            return PROD_INT_is_geom_selectable_for_PLK_snapping_with_option(judged, CONTEXT_ask_work_part(), selection);
        const bool is_region = link_type == UI_PLEXA_SEED_FACE || link_type == UI_PLEXA_BOUNDARY_FACE;
        return PROD_INT_is_prod_int_selectable_with_option(part, judged, is_region ? other_selection : selection);
    }

    tag_t component() const {  // a feature is in that of what the user points at
        if (type != RM_feature) return OCC_ask_part_occurrence(object);
        return selection ? OCC_ask_part_occurrence(selection->gesture.object.tag) : NULL_TAG;
    }
};

}  // namespace

void UI_PLEXA_implement_filter(UI_PLEXA_TYPES linkType, QDS::SC_section* section, QDUI_selection_s* selection,
                               QDUI_selection_s* otherSelection, tag_t component, tag_t object, bool skipProductCheck,
                               bool* accept) {
    if (!*accept) return;
    Candidate candidate{object, section, selection, otherSelection};
    UI_PLEXA_TYPES kind = linkType;
    if (linkType == UI_PLEXA_INFERRED && !TAG_ask<QDS::RM_object>(candidate.prototype)) return;
    if (linkType == UI_PLEXA_ANY || linkType == UI_PLEXA_INFERRED)
        kind = kind_of(candidate.prototype).value_or(linkType);

    const bool is_group = candidate.type == RM_group;
    const bool checks_interface = linkType != UI_PLEXA_INFERRED || !skipProductCheck;
    *accept =
        (kind != UI_PLEXA_INFERRED || is_group) && candidate.fits(kind) &&
        (!checks_interface || candidate.is_offered(linkType)) &&
        (kind != UI_PLEXA_FACE_OF_COMPONENT || !component || candidate.component() == component) &&
        ((kind != UI_PLEXA_BODY && kind != UI_PLEXA_MIRROR_BODY) || !is_group || holds_a_body(candidate.prototype)) &&
        !EXTRACT_would_close_circle(CONTEXT_ask_work_part(), object);
}

bool ui_plexa_pmi_link_filter(tag_t* object) {
    const IP_facts_s& facts = IP_ask_facts(*object);
    return !facts.pmi || facts.pmi_linked;
}
