// The commands that list links between parts.
#include <ranges>

#include "application/command.h"
#include "application/measure/left_out.h"
#include "application/part_files/overtaken.h"
#include "modelstore/exp_foreign.h"
#include "modelstore/exp_queries.h"
#include "occtree/occ.h"
#include "qdutilsint/links/ui_plexa_info.h"
#include "shapeops/ip.h"
#include "shapeops/link_info.h"
#include "toolshelf/listwin.h"
#include "userwords/user.h"
#include "widgetry/selection/sel_command.h"

// The links of a part, and those of other parts to it.
static std::vector<tag_t> ask_linked_objects(tag_t part) {
    using namespace QDS::Assy::Plexa;
    // Three sources are appended in turn: the part's own links, then the links and smart objects
    // that point to it, then whatever follows its expressions. The order here is the order of the
    // report.
    std::vector<tag_t> objects;
    for (const InfoRelation& link : QueryRelations::GetLinks(InfoPart::Of(part)) | std::views::reverse)
        objects.push_back(link.object);
    for (const EXTRACT_link* link : IP_ask_links_to_part(part)) objects.push_back(link->tag());
    std::ranges::copy(IP_ask_smart_objects_to_part(part), back_inserter(objects));
    // One object can follow several expressions of the part, so a set gathers the followers and
    // keeps each of them once.
    std::set<tag_t> followers;
    for (const QDS::EXP_generic* expression : EXP_ask_sorted_exps(part, EXP_oldest_first))
        for (const QDS::EXP_generic* follower : EXP_ask_foreign_followers(expression))
            followers.insert(follower->tag());
    std::ranges::copy(followers, back_inserter(objects));
    return objects;
}

static void report(const std::vector<tag_t>& objects) {
    // It is made before the header and lives until the function returns, so the header, the
    // objects and both footers all fall within its lifetime.
    const BASE_LISTWIN_device device;
    UI_PLEXA_show_link_info_header();
    bool has_codes = false;
    // The |= matters: it calls the function for each object, whereas has_codes || ... would stop
    // listing at the first one that returns true.
    for (const tag_t object : objects) has_codes |= UI_PLEXA_show_link_info(object);
    if (has_codes) UI_PLEXA_show_link_info_footer();
    UI_PLEXA_show_delayed_info_footer();
}

static void link_report() {
    QDUI_selection_s selection;
    selection.mask |= GIT_GCB_CLASS_LIKE_SELECTION;
    selection.scope = SEL_SCOPE_ANY_PART;
    // The response is looked at only after the picks are read and their list is freed, so that
    // cancelling frees the list as well.
    const int response =
        mtDialogExtended("Select objects, or none for all links from and to the work part", "Link Report",
                         {{MT_SELECTION, "", &selection}, SEL_start_with_preselected(&selection)});
    std::vector<tag_t> objects;
    for (const SEL_selected_object_s& picked : selection.selected) {
        const auto* occurrence = TAG_ask<PART_occurrence>(picked.tag);
        // A picked component stands for its prototype. Where that gives no tag, the entry is
        // dropped further down, before the test for an empty list.
        const tag_t object = occurrence ? OM_ask_object_tag(occurrence->GetPrototype()) : picked.tag;
        // A picked part is replaced by all its links, and another object is reported itself: a
        // part with three links and one face make four entries.
        std::ranges::copy(TAG_ask<PART_part>(object) ? ask_linked_objects(object) : std::vector{object},
                          back_inserter(objects));
    }
    // This asks whether anything was picked, not whether anything was found: a picked part without
    // links must not bring up the links of the work part.
    if (selection.selected.empty()) objects = ask_linked_objects(CONTEXT_ask_work_part());
    SEL_free_list(&selection.selected);
    if (response != MT_OK) return;
    std::erase(objects, NULL_TAG);  // components that are not loaded
    const tag_t assembly = OCC_ask_root_of_occ_part(CONTEXT_ask_root_part());
    const std::vector<std::string> unknown = assembly ? describe_not_loaded({assembly}) : std::vector<std::string>();
    if (objects.empty()) {
        std::vector<std::string> lines{"There are no links to report."};
        std::ranges::copy(unknown, back_inserter(lines));
        mtMessage("Link Report", lines);
        return;
    }
    report(objects);
    std::ranges::for_each(unknown, UI_print);
    tell_of_overtaken_parts();
}

static void link_references() {
    bool references = true, loops = true;
    if (mtDialogExtended("Choose what to list", "Link References",
                         {{MT_TOGGLE, "List References", &references}, {MT_TOGGLE, "Find Loops", &loops}}) != MT_OK)
        return;
    const BASE_LISTWIN_device device;
    // The loops come first here, though the dialog shows them second. Both are bool, so the
    // compiler wouldn't notice a swap.
    UI_PLEXA_debug_graph_relations(loops, references);
}

// Only the first command needs a work part, since it falls back on that when nothing is picked.
static const Command commands[] = {
    Command{{.name = "Link Report",
             .menu = "Assemblies",
             .help = "Lists what objects were linked from, what was linked from them, and how those links stand.",
             .obstacle = needs_work_part,
             .run = link_report}},
    Command{{.name = "Link References",
             .menu = "Assemblies",
             .help = "Lists the links between all open parts, and looks for a loop among them.",
             .run = link_references}}};
