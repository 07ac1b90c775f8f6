// Which of the link browser's buttons and menu commands can be used.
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
    if (link.IsBroken() || link.IsNewlyBroken()) return true;
    return std::ranges::all_of(QueryRelations::GetOriginators(link), [](const InfoRelationSet& source) {
        return Facts().augmented_parts.contains(source.part.tag) || can_be_reached(source.part);
    });
}

bool ui_plexa_is_editable(tag_t feature) {
    const InfoRelation link = InfoUtils::AllocateRelation(feature);
    if (!link.IsPlexaLink() || Facts().generic_features.contains(feature)) return false;
    const tag_t part = link.part.tag, displayed = CONTEXT_ask_root_part();
    const bool is_in_view =
        part == displayed || part == CONTEXT_ask_work_part() || !OCC_ask_occs_of_part_in_assy(part, displayed).empty();
    return is_in_view && has_reachable_sources(link);
}

static bool is_breakable(const InfoRelation& link) {
    return link.IsPMI() || (link.IsPlexaLink() && !link.IsBroken() && !link.IsNewlyBroken());
}

static std::vector<InfoRelation> changeable_links(const LinkBrowser* state, bool to_break) {
    std::vector<InfoRelation> links = state->selected_links();
    std::erase_if(links, [&](const InfoRelation& link) {
        const bool lacks_data = state->shows(LinkDialog::features_view) && !PART_is_part_fully_loaded(link.part.tag);
        return lacks_data || link.IsExpression() || FEATUTILS_PLEXA_is_a_cullable_link(link, true, to_break);
    });
    return links;
}

static bool can_accept(const LinkBrowser* state) {
    return any_of(changeable_links(state, false), &InfoRelation::IsNewlyBroken);
}

// ---- Parts ----
static bool can_load(const std::vector<InfoPart>& parts) {
    if (parts.size() != 1) return !parts.empty();
    return parts[0].tag ? PART_is_partially_loaded(parts[0].tag) : can_be_reached(parts[0]);
}

static bool can_display(const std::vector<InfoPart>& parts) {
    return parts.size() == 1 && parts[0].tag != CONTEXT_ask_root_part() && can_be_reached(parts[0]);
}

// ---- The views ----
static bool ui_plexa_object_item_sensitive(const LinkBrowser* state, int item) {
    using namespace ObjectsItem;
    if (item == tree) return !state->nodes.empty();
    if (item == break_link) return any_of(changeable_links(state, true), is_breakable);
    if (item == accept) return can_accept(state);
    if (item == edit) return any_of(changeable_links(state, false), ui_plexa_is_editable, &InfoRelation::object);

    const std::vector<LovGraphNode*> nodes = state->selected_nodes();
    if (nodes.size() != 1) return item == load && !nodes.empty();
    const LovGraphNode& node = *nodes[0];
    if (item == show_links) return node.parent;
    if (item == load || !node.is_fully_loaded()) return !node.is_fully_loaded();
    const tag_t part = node.info().part.tag;
    return part != CONTEXT_ask_root_part() && !Facts().augmented_parts.contains(part);
}

static bool is_in_mirror_part(const InfoRelation& link) {
    return IP_ask_origin_of_part(link.part.tag) == IP_origin::mirrored;
}

static bool can_break_features(const LinkBrowser* state) {
    const std::vector<InfoRelation> links = changeable_links(state, true);
    const auto is_mirror_link = [](const InfoRelation& link) {
        return link.IsPMI() && PMI::Ask(link.object)->mirror_link;
    };
    return !any_of(links, is_mirror_link) &&
           any_of(links, [](const InfoRelation& link) { return !is_in_mirror_part(link) && is_breakable(link); });
}

static bool can_edit_feature(const LinkBrowser* state) {
    if (state->link_list->AskSelectedRows().size() != 1) return false;
    return any_of(changeable_links(state, false), [](const InfoRelation& link) {
        return ui_plexa_is_editable(link.object) &&
               (!is_in_mirror_part(link) || link.IsBroken() || link.IsNewlyBroken());
    });
}

static bool ui_plexa_feature_item_sensitive(const LinkBrowser* state, int item) {
    using namespace FeaturesItem;
    if (item == context || item == only_with_links) return true;
    if (item == only_loaded) return ui_plexa_browser_settings().context == LinkBrowserSettings::displayed_part;
    if (item == parts || item == select_all_parts) return !state->parts.empty();
    if (item == load) return can_load(state->selected_parts());
    if (item == display) return can_display(state->selected_parts());
    if (item == select_all_links) return !state->link_rows.empty();
    if (item == break_link) return can_break_features(state);
    if (item == edit) return can_edit_feature(state);
    if (item == accept) return can_accept(state);
    return !state->links.empty();  // the list and its filters
}

static bool ui_plexa_part_item_sensitive(const LinkBrowser* state, int item) {
    using namespace PartsItem;
    if (item == parts) return !state->parts.empty();
    if (item == load) return can_load(state->selected_parts());
    if (item == display) return can_display(state->selected_parts());
    const std::vector<int> rows = state->part_list->AskSelectedRows();
    return rows.size() == 1 && rows[0] != state->focus_row;
}

bool ui_plexa_item_sensitive(const LinkBrowser* state, int item) {
    if (state->shows(LinkDialog::objects_view)) return ui_plexa_object_item_sensitive(state, item);
    if (state->shows(LinkDialog::parts_view)) return ui_plexa_part_item_sensitive(state, item);
    return ui_plexa_feature_item_sensitive(state, item);
}

void ui_plexa_update_sensitivity(const LinkBrowser* state) {
    const auto update = [&](int first, int last) {
        for (int item = first; item <= last; ++item)
            mtChangeItemSensitivity(state->dialog, item, ui_plexa_item_sensitive(state, item));
    };
    if (state->shows(LinkDialog::objects_view)) return update(ObjectsItem::tree, ObjectsItem::show_links);
    if (state->shows(LinkDialog::parts_view)) return update(PartsItem::parts, PartsItem::show_parts);
    using namespace FeaturesItem;
    update(context, only_with_links);
    update(parts, load);
    update(first_status, last_status);
    update(set_all, clear_all);
    update(first_type, last_type);
    update(links, select_all_links);
}
