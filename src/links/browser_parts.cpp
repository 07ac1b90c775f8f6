// The link browser loads parts, displays them, and moves its focus.
#include <algorithm>
#include <filesystem>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "modelstore/part_enter.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/cset.h"
#include "occtree/occ.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "src/links/browser.h"
#include "viewkit/dss_update.h"

using namespace QDS;

// ---- Loading ----
// Where it was; else beside the part that follows it, or where the load options lead. Other parts of that name don't
// count; should there be only such, `mistaken` names the likeliest.
static std::string ui_plexa_resolve_part_file_name(const std::string& name, const std::string& follower,
                                                   std::string* mistaken) {
    const std::string leaf = PART_get_leaf(name);
    // In order of preference, with the recorded place first; the first acceptable one wins.
    std::vector<std::string> places{name};
    if (!follower.empty()) places.push_back(PART_add_leaf(std::filesystem::path(follower).parent_path(), leaf));
    if (ASSY_ask_load_options().search == PART_from_load_directory) places.push_back(PART_resolve_file_spec(leaf));
    std::ranges::copy(PART_ask_places_to_search(name), back_inserter(places));
    // Keeps a place if a part of that name is open in the session, even without a file, or if the
    // file exists.
    std::erase_if(places, [](const std::string& place) {
        return !PART_ask_part_of_filename(place) && !PART_file_exists_already(place);
    });
    const auto found =
        std::ranges::find_if(places, [&](const std::string& place) { return IP_may_be_missing_part(name, place); });
    if (found != places.end()) return *found;
    // Reached only if there are parts of that name but none is acceptable. If nothing was found at
    // all, it stays empty, and the unchanged name goes on to the load, which reports the failure.
    if (!places.empty()) *mistaken = places.front();
    return name;
}

static void show_open_errors(const std::string& file, KQ_PART_load_status_s& status) {
    constexpr int unknown_to_data_management = 940525, failed_to_find_file = 641020;
    // Gives the user the message for a file that was not found in place of the one from data
    // management.
    for (KQ_PART_load_status_s::Entry& entry : status.entries)
        if (entry.code == unknown_to_data_management) entry.code = failed_to_find_file;
    if (!status.entries.empty()) bui_Part_OpenError(file.c_str(), 0, &status);
}

// False when it is not loaded; of a failure the user has been told.
static bool ui_plexa_load_part_entry(InfoPart& entry, const std::string& follower = "") try {
    if (!IP_ask_broken_cached_part_spec_valid_for_runtime_mode(entry.spec)) return false;
    std::string mistaken;
    // A part that is already open, if only partially, is loaded further from its own file; the
    // search is for those without a tag.
    const std::string file = entry.tag ? entry.spec : ui_plexa_resolve_part_file_name(entry.spec, follower, &mistaken);
    KQ_PART_load_status_s status;
    if (!mistaken.empty()) {
        status = {true, {{file, PART_is_another, mistaken == file ? "" : mistaken}}};
        show_open_errors(file, status);
        return false;
    }
    tag_t part = NULL_TAG;
    // The lambda limits the changed load options to this one load, which brings in the part alone,
    // without its components, and partially.
    const int error = [&] {
        const Meanwhile options(ASSY_ask_load_options());
        ASSY_ask_load_options().components = false;
        ASSY_ask_load_options().partially = true;
        return PART_load(file, &part, &status);
    }();
    if (!error) {
        // Needs the old name, so it must come before the entry is overwritten below.
        if (file != entry.spec) IP_follow_moved_part(entry.spec, part);
        // A failed update is shown to the user, but the part is loaded and the result is still
        // true.
        if (const int failure = UPDATE_do_update()) status.entries.push_back({file, failure});
        entry = InfoPart::Of(part);
    }
    show_open_errors(file, status);
    return !error;
} catch (...) { ERROR_rethrow_severe("ui_plexa"); }

// A part can occur several times below the displayed one; each occurrence is added, except
// shadows.
static void add_to_current_components(tag_t part) {
    for (const tag_t component : OCC_ask_occs_of_part_in_assy(part, CONTEXT_ask_root_part()))
        if (!TAG_ask<OCC_part_occurrence>(component)->facts.shadow) OCC_add_to_current_cset(component);
}

static bool load_part_of_node(LinkBrowser* state) {
    const std::vector<LovGraphNode*> nodes = state->selected_nodes();
    if (nodes.empty()) return false;
    const LovGraphNode& node = *nodes.front();
    // A copy, which the load rewrites with the loaded part; the node keeps its own until the view
    // is rebuilt.
    InfoPart part = node.info().part;
    if (!node.is_fully_loaded() && IP_ask_broken_cached_part_spec_valid_for_runtime_mode(part.spec)) {
        // Noted before the load, which sets the tag. Only a part that was not open at all calls
        // for a new display.
        const bool was_open = part.tag;
        // The file of the parent node names the folder to search next when the part is not where
        // it was.
        if (!ui_plexa_load_part_entry(part, node.parent ? node.parent->info().part.spec : "")) return false;
        add_to_current_components(part.tag);
        if (!was_open) DSS_regenerate_display(DSS_regenerate_for_update);
    }
    state->focus.relation.reset();
    ui_plexa_build_object_view(state, false);
    return true;
}

// Whoever displays a part loads it first, in the same step.
bool ui_plexa_load_selected_parts(LinkBrowser* state) {
    state->change_marks.push_back(UNDO_QD_set_mark(UNDO_hidden, nat110("Open")));
    // New parts may bring links that the last query did not cover, so the next fetch asks again.
    state->requery = true;
    if (state->shows(LinkDialog::objects_view)) return load_part_of_node(state);
    const std::vector<int> rows = state->part_list->AskSelectedRows();
    bool any = false;
    for (const int row : rows) {
        InfoPart& entry = state->parts[row - 1];
        // Compared before the load, since a part found elsewhere gets another file name and would
        // no longer match.
        const bool is_focus = entry.spec == state->focus.part.spec;
        // Skips parts that need no loading and those that fail, and goes on with the other rows.
        if ((entry.tag && !PART_is_partially_loaded(entry.tag)) || !ui_plexa_load_part_entry(entry)) continue;
        if (is_focus) state->focus.part = entry;
        any = true;
    }
    if (state->shows(LinkDialog::parts_view)) {
        // Rebuilt even if nothing was loaded, because ui_plexa_activate_part_row only sets the
        // focus and leaves showing it to this call.
        if (!rows.empty()) ui_plexa_build_part_view(state);
    } else if (any) {
        ui_plexa_refill_features_view(state);
        if (rows.size() == 1) state->focus.part = {};
    }
    return any;
}

// ---- Displaying ----
static void display(LinkBrowser* state, tag_t part) {
    // A part that is displayed while another is the work part still goes through.
    if (!part || (part == CONTEXT_ask_root_part() && part == CONTEXT_ask_work_part())) return;
    ui_plexa_unhighlight_all(state);
    PART_enter(part, [&] { CONTEXT_set_root_part(part); });
}

// The row of a part after loading: by its file, or else by its name, since the file may have been found elsewhere.
template <class Rows, class PartOf> static auto find_again(const Rows& rows, const InfoPart& wanted, PartOf part_of) {
    const auto same_file =
        std::ranges::find_if(rows, [&](const auto& row) { return part_of(row).spec == wanted.spec; });
    if (same_file != rows.end()) return same_file;
    const std::string name = wanted.GetNameToDisplay();
    // Gives the end when neither search succeeds, which callers must check.
    return std::ranges::find_if(rows, [&](const auto& row) { return part_of(row).GetNameToDisplay() == name; });
}

static void display_part_of_node(LinkBrowser* state) {
    const std::vector<LovGraphNode*> nodes = state->selected_nodes();
    if (nodes.size() != 1) return;
    // Copied before the load, which rebuilds the nodes.
    const InfoPart wanted = nodes[0]->info().part;
    ui_plexa_load_selected_parts(state);
    const auto found = find_again(state->nodes, wanted, [](const LovGraphNode* node) { return node->info().part; });
    state->link_list->SelectRows({found == state->nodes.end() ? EASYTL_app::top : (*found)->row});
    // Uses the node found after the load, since an unloaded part had no tag before.
    if (found != state->nodes.end()) display(state, (*found)->info().part.tag);
    ui_plexa_selection_changed(state);
}

void ui_plexa_make_displayed_part(LinkBrowser* state) {
    if (state->shows(LinkDialog::objects_view)) return display_part_of_node(state);
    const std::vector<InfoPart> parts = state->selected_parts();
    if (parts.size() != 1) return;
    ui_plexa_load_selected_parts(state);
    const auto found = find_again(state->parts, parts[0], std::identity());
    // If the part is gone, this has no tag, and display does nothing.
    const InfoPart part = found == state->parts.end() ? InfoPart() : *found;
    display(state, part.tag);
    if (state->shows(LinkDialog::parts_view))
        return ui_plexa_select_parts(state, [&](const InfoPart& other) { return other.spec == part.spec; });
    if (!part.tag) return;
    // Another displayed part means other candidates, so the rows are collected anew before the
    // focus is set on the part.
    ui_plexa_collect_candidate_parts(state);
    state->focus = {.part = part};
    ui_plexa_focus_features_view(state, NULL_TAG);
}

// ---- The focus ----
void ui_plexa_show_links_of_row(LinkBrowser* state) {
    const std::vector<LovGraphNode*> nodes = state->selected_nodes();
    if (nodes.empty()) return;
    // The load rebuilds the view around the focus, so the new one has to be set first and taken
    // back on failure.
    const LinkBrowserFocus before = state->focus;
    state->focus.object = nodes[0]->feature() ? nodes[0]->feature() : nodes[0]->object;
    state->focus.relation = nodes[0]->relation;
    if (!ui_plexa_load_selected_parts(state)) state->focus = before;  // the rows are still those of that
}

void ui_plexa_show_parts_of_row(LinkBrowser* state) {
    const std::vector<int> rows = state->part_list->AskSelectedRows();
    if (rows.size() != 1 || rows[0] == state->focus_row) return;
    // Copies the part out of the list, which the rebuild empties before it reads the focus.
    state->focus = {.part = state->parts[rows[0] - 1]};
    ui_plexa_build_part_view(state);
}

// A source that is no link is found again, after loading, through the link in the row below it.
void ui_plexa_activate_object_row(LinkBrowser* state, int row) {
    state->link_list->SelectRows({row});
    ui_plexa_selection_changed(state);
    const bool by_next_row = !state->nodes[row - 1]->feature();
    // A source in row 4 is followed through the link in row 5. If that link is in row 7 after the
    // load, row 6 is selected.
    const int holder = row + by_next_row;
    // A source in the last row has no link below it; the part is still loaded, but nothing is
    // selected afterwards.
    const tag_t feature = holder <= std::ssize(state->nodes) ? state->nodes[holder - 1]->feature() : NULL_TAG;
    const bool loaded = ui_plexa_load_selected_parts(state);
    // Row numbers change with the rebuild, so the tag of the feature identifies the link.
    const auto found = std::ranges::find(state->nodes, feature, &LovGraphNode::feature);
    if (!feature || found == state->nodes.end()) return;
    const InfoRelation& link = *(*found)->relation;
    // For a broken link the selection stays on the link itself.
    const bool steps_back = by_next_row && !link.IsBroken() && !link.IsNewlyBroken();
    state->link_list->SelectRows({(*found)->row - steps_back});
    ui_plexa_selection_changed(state);
    if (loaded) ui_plexa_show_links_of_row(state);
}

void ui_plexa_activate_part_row(LinkBrowser* state, int row) {
    state->part_list->SelectRows({row});
    ui_plexa_refresh_links(state);
    // Set before the load, which recognizes the focus by its file and updates it with the loaded
    // part. Activating the focus row itself only loads it.
    if (state->shows(LinkDialog::parts_view) && row != state->focus_row) state->focus = {.part = state->parts[row - 1]};
    ui_plexa_load_selected_parts(state);
}
