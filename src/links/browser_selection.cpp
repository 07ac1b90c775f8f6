// What is selected in the link browser: by the user in a list or in the graphics window, or by the browser itself.
#include <algorithm>

#include "modelaid/neighbours.h"
#include "modelstore/solid_kinds.h"
#include "shapeops/extract.h"
#include "shapeops/link_facts.h"
#include "spacework/so.h"
#include "src/links/browser.h"
#include "src/links/prototype.h"
#include "viewkit/dss_hilt.h"

using namespace QDS;

// ---- What the selected rows stand for ----
std::vector<InfoPart> LinkBrowser::selected_parts() const {
    std::vector<InfoPart> selected;
    // Without a part list nothing counts as selected. List rows count from 1 and the vector from
    // 0, so row 3 stands for parts[2]; at() throws if list and vector have come apart.
    if (part_list)
        for (const int row : part_list->AskSelectedRows()) selected.push_back(parts.at(row - 1));
    return selected;
}

std::vector<LovGraphNode*> LinkBrowser::selected_nodes() const {
    std::vector<LovGraphNode*> selected;
    // Only in the objects view are the rows of link_list positions among the nodes, counted from
    // 1. Elsewhere the result is empty, so callers can loop over it without asking which view is
    // up.
    if (shows(LinkDialog::objects_view))
        for (const int row : link_list->AskSelectedRows()) selected.push_back(nodes.at(row - 1));
    return selected;
}

std::vector<InfoRelation> LinkBrowser::selected_links() const {
    std::vector<InfoRelation> selected;
    for (const LovGraphNode* node : selected_nodes())
        if (node->relation) selected.push_back(*node->relation);
    // In the features view the row number is itself the key of the link, a feature tag as
    // ui_plexa_select_links passes it, so nothing is subtracted here.
    if (shows(LinkDialog::features_view))
        for (const int row : link_list->AskSelectedRows()) selected.push_back(links.at(row));
    return selected;
}

// ---- Highlights ----
static void highlight(LinkBrowser* state, tag_t shown) {
    // What is lit already is neither highlighted again nor recorded, so ui_plexa_unhighlight_all
    // takes back just what was lit here. An object reached through two selected rows is recorded
    // once.
    if (DSS_HILT_is_highlighted(shown)) return;
    DSS_HILT_highlight_object(shown);
    state->highlighted.push_back(shown);
}

// Turns an object into what the displayed part can show of it: a link into its outputs, by
// recursion, a part into its occurrences, an entity into itself or, if it belongs to another part,
// into its occurrences. Generic features light up nothing.
void ui_plexa_highlight_object(LinkBrowser* state, tag_t object) {
    const tag_t displayed = CONTEXT_ask_root_part();
    if (Assy::Plexa::Facts().generic_features.contains(object)) return;
    if (const auto* link = TAG_ask<EXTRACT_link>(object)) {
        for (const tag_t output : link->GetOutputs()) ui_plexa_highlight_object(state, output);
    } else if (TAG_ask<PART_part>(object)) {
        // An occurrence without a parent is the top of an assembly; passing it over keeps a
        // selected root part from lighting up everything.
        for (const tag_t component : OCC_ask_occs_of_part_in_assy(object, displayed))
            if (OCC_ask_parent_of_part_occ(component)) highlight(state, component);
    } else if (RM_is_valid_displayable_entity(object)) {
        if (PART_ask_part_of_object(object) == displayed) return highlight(state, object);
        for (const tag_t occurrence : OCC_ask_occs_of_entity_in_part(object, displayed)) highlight(state, occurrence);
    }
}

void ui_plexa_unhighlight_all(LinkBrowser* state) {
    for (; !state->highlighted.empty(); state->highlighted.pop_back())
        DSS_HILT_unhighlight_object(state->highlighted.back());
}

void ui_plexa_selection_changed(LinkBrowser* state) {
    ui_plexa_unhighlight_all(state);
    for (const InfoPart& part : state->selected_parts()) ui_plexa_highlight_object(state, part.tag);
    for (const InfoRelation& link : state->selected_links()) ui_plexa_highlight_object(state, link.object);
    // A node whose relation is a link was shown through its link object in the loop before; the
    // others add their own object here.
    for (const LovGraphNode* node : state->selected_nodes())
        if (!node->relation || !node->relation->IsLink()) ui_plexa_highlight_object(state, node->object);
    // Rises on every call, even if the same rows are selected again.
    ++state->selection_changes;
}

// ---- Selecting rows ----
void ui_plexa_refresh_links(LinkBrowser* state) {
    if (state->shows(LinkDialog::features_view)) ui_plexa_fetch_bulk_part_data(state);
    ui_plexa_selection_changed(state);
}

void ui_plexa_select_parts(LinkBrowser* state, const std::function<bool(const InfoPart&)>& wanted) {
    std::vector<int> rows;
    for (int row = 1; row <= std::ssize(state->parts); ++row)
        if (wanted(state->parts[row - 1])) rows.push_back(row);
    state->part_list->SelectRows(rows);
    ui_plexa_refresh_links(state);
}

void ui_plexa_select_links(LinkBrowser* state, const std::vector<tag_t>& features) {
    // In the features view these tags serve as row numbers as they stand. The objects view numbers
    // its rows itself, so there each tag is replaced in place by the row of the first node with
    // that feature.
    std::vector<int> rows(features.begin(), features.end());
    if (state->shows(LinkDialog::objects_view))
        for (int& row : rows) {
            const auto node = std::ranges::find(state->nodes, static_cast<tag_t>(row), &LovGraphNode::feature);
            row = node == state->nodes.end() ? EASYTL_app::top : (*node)->row;
        }
    state->link_list->SelectRows(rows);
    ui_plexa_selection_changed(state);
}

void ui_plexa_refill_features_view(LinkBrowser* state) {
    // Both selections are read before the candidates are collected anew. Parts are remembered by
    // spec, as their rows may differ afterwards; links by row number, which here is the feature
    // tag.
    std::set<std::string> parts;
    for (const InfoPart& part : state->selected_parts()) parts.insert(part.spec);
    const std::vector<int> links = state->link_list->AskSelectedRows();
    ui_plexa_collect_candidate_parts(state);
    ui_plexa_select_parts(state, [&](const InfoPart& part) { return parts.contains(part.spec); });
    ui_plexa_select_links(state, {links.begin(), links.end()});
}

void ui_plexa_focus_features_view(LinkBrowser* state, tag_t object) {
    const InfoPart& focus = state->focus.part;
    // The tags count only if the focus has one; otherwise every part without a tag would match
    // through NULL_TAG. The spec finds a focus that is known by its file alone.
    ui_plexa_select_parts(
        state, [&](const InfoPart& part) { return (focus.tag && part.tag == focus.tag) || part.spec == focus.spec; });
    ui_plexa_select_links(state, {FEATUTILS_PLEXA_get_feature_from_object(object, false)});
}

// ---- Picks ----
static InfoPart part_of_pick(tag_t picked) {
    // If the prototype leads to no part, the pick is still known by file: the instance gives the
    // child file and the tag stays null. Without an instance the spec is empty too.
    if (const tag_t part = part_of_prototype(picked)) return InfoPart::Of(part);
    const auto* instance = PART_ask_shown<OCC_instance>(OCC_ask_part_occurrence(picked));
    return {NULL_TAG, instance ? instance->GetChildFile() : ""};
}

void ui_plexa_focus_on_pick(LinkBrowser* state) {
    const int gesture = state->geometry.gesture.code;
    if ((gesture != SEL_SELECTED && gesture != SEL_SELECTED_ELSEWHERE) || state->geometry.selected.empty()) return;
    // The tag is copied out before the list is freed. Of several selected objects the last one
    // counts.
    const tag_t picked = state->geometry.selected.back().tag;
    SEL_free_list(&state->geometry.selected);

    const bool only_its_part = gesture == SEL_SELECTED_ELSEWHERE && !state->shows(LinkDialog::objects_view);
    // The focus object is the original in its own part, while part_of_pick gets the pick as it
    // came, because its fallback asks for the occurrence.
    state->focus = {.object = only_its_part ? NULL_TAG : OCC_ask_original(picked), .part = part_of_pick(picked)};
    if (state->shows(LinkDialog::objects_view)) return ui_plexa_build_object_view(state, true);
    if (state->shows(LinkDialog::parts_view)) return ui_plexa_build_part_view(state);
    ui_plexa_focus_features_view(state, state->focus.object);
}

// The linked sheet that a face belongs to. A link of several faces has them one by one.
static tag_t linked_sheet_of(tag_t face) {
    if (!RM_is_solid(face, RM_face)) return NULL_TAG;
    const tag_t body = ES_solid_ask_body(face);
    const SEL_filter_s sheets{{RM_solid, RM_body, SEL_sheet_body}};
    if (!EXTRACT_ask_link(body) || !sheets.admits(SEL_make_selected_object(body))) return NULL_TAG;
    // A face whose own link has, say, three source faces stands for itself, so the result is null.
    // With one source, or without a link of its own, the body is given.
    const EXTRACT_link* own = EXTRACT_ask_link(face);
    return own && own->GetKind() == EXTRACT_kind::faces && own->GetSources().size() > 1 ? NULL_TAG : body;
}

int ui_plexa_object_selection_filter(SEL_selected_object_s* object, LinkBrowserState* state,
                                     QDUI_selection_s* selection) {
    if (!ui_plexa_base_selection_filter(object, state, selection)) return 0;
    const tag_t prototype = OCC_ask_original(object->tag);
    if (!prototype || IP_ask_facts(prototype).thread_curve) return 0;
    // The filter may change what gets selected: the entry is rewritten in place before it is
    // admitted. For a sheet the type and subtype change along with the tag, or the entry would
    // still describe a face.
    if (SO_is_so(prototype)) {
        object->tag = prototype;
    } else if (const tag_t sheet = linked_sheet_of(prototype)) {
        object->tag = PX_ask_beside(object->tag, sheet);
        object->type = RM_solid;
        object->subtype = RM_body;
    }
    return 1;
}
