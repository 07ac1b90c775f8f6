// What can be done with what is selected in the link browser.
#include <algorithm>

#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "shapeops/linked_part_origin.h"
#include "shapeops/pmi_link.h"
#include "src/links/browser.h"

using namespace QDS;
using Assy::Plexa::Facts;
using std::ranges::any_of;

// ---- Links ----
static bool can_be_reached(const InfoPart& part) {
    return IP_ask_broken_cached_part_spec_valid_for_runtime_mode(part.spec);
}

static bool has_reachable_sources(const InfoRelation& link) {
    // A broken link passes without a look at its sources. For the others every source must be in
    // an augmented part or have a spec that can be reached; a link without originators passes too.
    if (link.IsBroken() || link.IsNewlyBroken()) return true;
    return std::ranges::all_of(QueryRelations::GetOriginators(link), [](const InfoRelationSet& source) {
        return Facts().augmented_parts.contains(source.part.tag) || can_be_reached(source.part);
    });
}

bool ui_plexa_is_editable(tag_t feature) {
    const InfoRelation link = InfoUtils::AllocateRelation(feature);
    if (!link.IsPlexaLink() || Facts().generic_features.contains(feature)) return false;
    const tag_t part = link.part.tag, displayed = CONTEXT_ask_root_part();
    // The part that holds the link has to be the displayed part, the work part, or one that occurs
    // somewhere in the displayed assembly.
    const bool is_in_view =
        part == displayed || part == CONTEXT_ask_work_part() || !OCC_ask_occs_of_part_in_assy(part, displayed).empty();
    return is_in_view && has_reachable_sources(link);
}

static bool is_breakable(const InfoRelation& link) {
    // A PMI link qualifies whatever its state; other links must be Plexa links that are not broken
    // yet.
    return link.IsPMI() || (link.IsPlexaLink() && !link.IsBroken() && !link.IsNewlyBroken());
}

// Narrows the selection to links that a command may act on. The direction matters, as to_break is
// handed on to the cullable test: breaking asks with true, accepting and editing with false.
static std::vector<InfoRelation> changeable_links(const LinkBrowser* state, bool to_break) {
    std::vector<InfoRelation> links = state->selected_links();
    std::erase_if(links, [&](const InfoRelation& link) {
        // Only the features view asks for fully loaded parts here; in the objects view a link
        // stays in the list without that.
        const bool lacks_data = state->shows(LinkDialog::features_view) && !PART_is_part_fully_loaded(link.part.tag);
        return lacks_data || link.IsExpression() || FEATUTILS_PLEXA_is_a_cullable_link(link, true, to_break);
    });
    return links;
}

bool ui_plexa_can_accept(const LinkBrowser* state) {
    return any_of(changeable_links(state, false), &InfoRelation::IsNewlyBroken);
}

static bool is_in_mirror_part(const InfoRelation& link) {
    return IP_ask_origin_of_part(link.part.tag) == IP_origin::mirrored;
}

bool ui_plexa_can_break(const LinkBrowser* state) {
    const std::vector<InfoRelation> links = changeable_links(state, true);
    if (state->shows(LinkDialog::objects_view)) return any_of(links, is_breakable);
    const auto is_mirror_link = [](const InfoRelation& link) {
        return link.IsPMI() && PMI::Ask(link.object)->mirror_link;
    };
    // Outside the objects view a single mirror link bars the whole selection: two breakable links
    // and one mirror link give false. Without one, it is enough that one link is breakable and
    // lies outside a mirror part.
    return !any_of(links, is_mirror_link) &&
           any_of(links, [](const InfoRelation& link) { return !is_in_mirror_part(link) && is_breakable(link); });
}

bool ui_plexa_can_edit(const LinkBrowser* state) {
    if (state->shows(LinkDialog::objects_view))
        return any_of(changeable_links(state, false), ui_plexa_is_editable, &InfoRelation::object);
    // Counts the selected rows, not the links left after filtering, so two rows are refused even
    // if only one of them could be changed.
    if (state->link_list->AskSelectedRows().size() != 1) return false;
    // A link in a mirror part can be edited only once it is broken or newly broken.
    return any_of(changeable_links(state, false), [](const InfoRelation& link) {
        return ui_plexa_is_editable(link.object) &&
               (!is_in_mirror_part(link) || link.IsBroken() || link.IsNewlyBroken());
    });
}

bool ui_plexa_can_show_links(const LinkBrowser* state) {
    const std::vector<LovGraphNode*> nodes = state->selected_nodes();
    return nodes.size() == 1 && nodes[0]->parent;
}

// ---- Parts ----
bool ui_plexa_can_load(const LinkBrowser* state) {
    if (state->shows(LinkDialog::objects_view)) {
        const std::vector<LovGraphNode*> nodes = state->selected_nodes();
        // Several nodes are accepted without a look at their load state; a single one must still
        // have something to load, and none gives false.
        return nodes.size() == 1 ? !nodes[0]->is_fully_loaded() : !nodes.empty();
    }
    const std::vector<InfoPart> parts = state->selected_parts();
    if (parts.size() != 1) return !parts.empty();
    // A part with a tag is in the session and must be only partially loaded; one without a tag is
    // judged by whether its file can be reached.
    return parts[0].tag ? PART_is_partially_loaded(parts[0].tag) : can_be_reached(parts[0]);
}

bool ui_plexa_can_display(const LinkBrowser* state) {
    if (state->shows(LinkDialog::objects_view)) {
        const std::vector<LovGraphNode*> nodes = state->selected_nodes();
        if (nodes.size() != 1) return false;
        const tag_t part = nodes[0]->info().part.tag;
        // A node that is not fully loaded passes at once. A fully loaded one must belong neither
        // to the displayed part nor to an augmented part.
        return !nodes[0]->is_fully_loaded() ||
               (part != CONTEXT_ask_root_part() && !Facts().augmented_parts.contains(part));
    }
    const std::vector<InfoPart> parts = state->selected_parts();
    return parts.size() == 1 && parts[0].tag != CONTEXT_ask_root_part() && can_be_reached(parts[0]);
}

bool ui_plexa_can_show_parts(const LinkBrowser* state) {
    const std::vector<int> rows = state->part_list->AskSelectedRows();
    // The row in focus is excluded, since its part is the one the view is built around.
    return rows.size() == 1 && rows[0] != state->focus_row;
}
