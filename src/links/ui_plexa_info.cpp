#include "qdutilsint/links/ui_plexa_info.h"

#include <set>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/parent_frec.h"
#include "modelstore/behind.h"
#include "modelstore/part_names.h"
#include "shapeops/ip.h"
#include "toolshelf/listwin.h"
#include "toolshelf/rtenv.h"

using namespace QDS;

static const char source[] = "ui_plexa_info";
static bool incomplete_delay_info = false;  // an object had no tree since the last footer

// ---- The tree ----
// What stands for an object in the report: for a body and its pieces the feature that began it.
static tag_t link_object(tag_t object) {
    if (const auto* body = TAG_ask<RM_entity>(ES_solid_ask_body(object))) return OM_ask_object_tag(body->GetFeature());
    if (PART_ask_part_of_object(object)) return object;
    if (TAG_ask_tag_loaded(object) && ERROR_ask_checking_level() > 0) {
        OM_error_print_object(TAG_ask_pointer_of_tag(object));
        ERROR_internal(source, __LINE__, "Given object that is not in any part: %u", object);
    }
    return NULL_TAG;
}

static std::set<tag_t> children_of(tag_t object) {
    std::set<tag_t> children;
    std::vector<tag_t> holders = {object};
    if (const auto* feature = TAG_ask<FEATURE_RECORD>(object))
        std::ranges::copy(BREF_ask_top_eids_of_frec(feature), back_inserter(holders));
    for (const tag_t holder : holders)
        for (const tag_t child : IP_ask_interpart_children(holder)) children.insert(child);
    return children;
}

static tag_t first_parent_of(tag_t object) {
    for (const tag_t parent : IP_ask_interpart_parents(object))
        if (const tag_t found = link_object(parent)) return found;
    return NULL_TAG;
}

namespace {
struct Node {
    tag_t object;
    int depth;
};
}  // namespace

// Depth first, from the topmost source. What comes a second time is not opened again.
static std::vector<Node> build_tree(tag_t root) try {
    std::set<tag_t> visited;
    std::vector<Node> below;
    for (std::vector<Node> waiting{{root, 0}}; !waiting.empty();) {
        const Node node = below.emplace_back(waiting.back());
        waiting.pop_back();
        if (!visited.insert(node.object).second) continue;
        const std::set<tag_t> children = children_of(node.object);
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            if (const tag_t found = link_object(*child)) waiting.push_back({found, node.depth + 1});
    }
    std::vector<tag_t> above;
    for (tag_t parent = first_parent_of(root); parent && visited.insert(parent).second;
         parent = first_parent_of(parent))
        above.push_back(parent);

    std::vector<Node> tree;
    for (int depth = 0; depth < std::ssize(above); ++depth) tree.push_back({above.rbegin()[depth], depth});
    for (const auto& [object, depth] : below) tree.push_back({object, depth + static_cast<int>(above.size())});
    return tree;
} catch (...) { ERROR_rethrow_severe(source); }

// ---- Comments ----
static std::string inactive_text(int reasons) {
    if (reasons & IP_source_asleep)
        return nat110(reasons & IP_component_suppressed ? "Inactive (rsc ria)" : "Inactive (ria)");
    return reasons & IP_component_suppressed ? nat110("Inactive (rsc)") : "";
}

static std::string broken_text(IP_status_e status, int reasons) {
    constexpr std::pair<int, const char*> codes[] = {
        {IP_body_missing, "dbm "},      {IP_assembly_changed, "asc "},
        {IP_mirror_missing, "mpm "},    {IP_mirror_assembly_changed, "mas "},
        {IP_seed_face_missing, "sfm "}, {IP_parent_missing, "pgm "}};
    std::string text = nat110(status == IP_newly_broken ? "Newly broken" : "Broken") + std::string(" ( ");
    for (const auto& [bit, code] : codes)
        if (reasons & bit) text += nat110(code);
    return text + ")";
}

static std::string status_text(tag_t object, bool* needs_footer) {
    const IP_status_e status = IP_ask_status_of_tag(object);
    if (status == IP_in_order) return IP_ask_source_component_name(object);
    if (status == IP_not_loaded) return "";
    if (status == IP_position_independent) return nat110("Position Independent Link");
    *needs_footer = true;
    return status == IP_inactive ? inactive_text(IP_ask_reason_for_inactive_status(object))
                                 : broken_text(status, IP_ask_reason_for_broken_status(object));
}

static std::string delay_code(tag_t object) {
    constexpr int frozen = DUC_frozen_for_session | DUC_frozen_persistently;
    if (DUC_is_object_delayed(object))
        return DUC_ask_part_status(PART_ask_part_of_object(object)) & frozen ? "FP" : "UD";
    return DUC_is_object_deferred(object) ? "SD" : "";
}

static std::string comments_on(tag_t object, bool* needs_footer) {
    const std::string status = status_text(object, needs_footer), delay = delay_code(object);
    return delay + (delay.empty() || status.empty() ? "" : ", ") + status;
}

// ---- Rows ----
namespace {
struct Row {
    std::string name = nat110("Unknown"), owning_part{};
    bool needs_update = false;
    int layer = 0;
    std::string modified_by = nat110("Unknown"), modified_time = " ", comments = nat110("Not loaded");
};
}  // namespace

static int layer_of(tag_t object) {
    auto* modelled = TAG_ask<MODL_feature>(object);
    if (TAG_ask<FEATURE_RECORD>(object)) return modelled && modelled->GetBody() ? modelled->GetBody()->GetLayer() : 0;
    if (RM_is_valid_displayable_entity(object)) return ES_ask_entity_layer(object);
    ERROR_lprintf("Not getting layer for %u because it's not displayable\n", object);
    return 0;
}

static Row row_of(tag_t object, bool* needs_footer) {
    Row row{.layer = layer_of(object)};
    if (const auto* stub = TAG_ask<PART_stub>(object)) {
        row.owning_part = RTENV_ask_qdmanager_active() ? PART_name_for_display_quiet(PART_simple_name, stub->GetFile())
                                                       : PART_strip_suffix(PART_get_leaf(stub->GetFile()));
        if (stub->IsBroken()) row.comments = nat110("Deleted");
        return row;
    }
    row.name = DUC_ask_out_of_date_name(object);
    row.owning_part = PART_name_for_display(PART_simple_name, PART_ask_part_of_object(object));
    row.needs_update = DUC_is_behind(object);
    row.comments = comments_on(object, needs_footer);
    if (const auto* maker = dynamic_cast<MODL_feature*>(MODL_ask_parent_frec(object));
        maker && !maker->GetLastChange().time.empty()) {
        row.modified_by = maker->GetLastChange().user;
        row.modified_time = maker->GetLastChange().time;
    }
    return row;
}

bool UI_PLEXA_show_link_info(tag_t object) {
    constexpr int indent = 2;
    const tag_t root = link_object(object);
    if (!root) incomplete_delay_info = true;
    bool needs_footer = false;
    for (const Node& node : root ? build_tree(root) : std::vector{Node{object, 0}}) {
        const Row row = row_of(node.object, &needs_footer);
        listUIprintf("%s %-29.29s %-30.30s %-7.7s %3d   %-10.10s %-19.19s %-31.31s",
                     root && node.object == root ? "*" : " ", std::string(indent * node.depth, ' ') + row.name,
                     row.owning_part, nat110(row.needs_update ? "Yes" : "##208No"), row.layer, row.modified_by,
                     row.modified_time, row.comments);
    }
    return needs_footer;
}

// ---- Around the rows ----
static void write_rule(int length) { base_ListWin_AddLine(std::string(length, '-')); }

static void write_gap() {
    base_ListWin_OutputSep(LISTWIN_empty_line);
    base_ListWin_OutputSep(LISTWIN_empty_line);
}

static void write_heading(const char* title, int rule) {
    write_gap();
    base_ListWin_AddLine(nat110(title));
    write_rule(rule);
}

void UI_PLEXA_show_link_info_header() {
    constexpr int width = 126;
    listUIprintf("  %-29.29s %-30.30s %-7.7s %-7.6s %-30.30s %-31.31s", nat110("Name"), nat110("Owning Part"),
                 nat110("Needs"), nat110("Layer"), nat110("Last Modified By"), nat110("Comments"));
    listUIprintf("  %-29.29s %-30.30s %-7.7s", " ", " ", nat110("Update"));
    write_rule(width);
}

void UI_PLEXA_show_link_info_footer() {
    constexpr int width = 24;
    write_heading("Broken Link Descriptions", width);
    for (const char* line : {"dbm: The defining body is missing.",
                             "asc: The assembly structure to the parent geometry appears to have changed.",
                             "mpm: The mirror plane is missing.",
                             "mas: The assembly structure to the mirror plane appears to have changed.",
                             "sfm: The seed face is missing.", "pgm: Some parent geometry is missing."})
        base_ListWin_AddLine(nat110(line));
    write_heading("Inactive Link Descriptions", width);
    base_ListWin_AddLine(nat110("rsc: Link references a suppressed component."));
}

void UI_PLEXA_show_delayed_info_footer() {
    constexpr int width = 27;
    write_heading("Delayed Object Descriptions", width);
    listUIprintf(
        "SD: %s",
        nat110(std::exchange(incomplete_delay_info, false)
                   ? "System Delayed (Orvane system has delayed the object's update as the data required is not "
                     "loaded. Actual Orvane system delayed objects may be different as enough information is not "
                     "yet available at this time.)"
                   : "System Delayed (Orvane system has delayed the object's update as the data required is not "
                     "loaded.)"));
    listUIprintf("UD: %s",
                 nat110("User Delayed (User has delayed the session's update and hence object will not update.)"));
    listUIprintf("FP: %s", nat110("Frozen Part (User has frozen owning part and hence object will not update.)"));
    write_rule(width);
    write_gap();
}
