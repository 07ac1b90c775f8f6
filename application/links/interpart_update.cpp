// Holding links back: single ones, those of whole parts, or all.
#include <set>

#include "application/command.h"
#include "corebase/raise_if.h"
#include "featurecore/frec.h"
#include "occtree/original.h"
#include "shapeops/extract.h"
#include "shapeops/link_info.h"
#include "undoledger/undo.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/session/answer.h"

// The part of a component, or the link that has made the object; none for anything else.
static tag_t freezable(tag_t picked) {
    const tag_t prototype = OCC_ask_original(picked);
    if (TAG_ask<PART_part>(prototype)) return prototype;
    const auto* link = TAG_ask<EXTRACT_link>(FEATUTILS_PLEXA_get_feature_from_object(prototype, false));
    return link && link->IsAssociative() ? link->tag() : NULL_TAG;
}

static bool is_frozen(tag_t object) {
    const auto* link = TAG_ask<EXTRACT_link>(object);
    return link ? link->IsFrozen() : DUC_ask_part_status(object) != DUC_not_frozen;
}
static void set_frozen(tag_t object, bool frozen) {
    if (auto* link = TAG_ask<EXTRACT_link>(object)) return link->SetFrozen(frozen);
    frozen ? DUC_freeze_part(object) : DUC_unfreeze_part(object);
}

// Of a frozen part, each link waits, whatever holds for itself.
static bool waits_with_its_part(tag_t object) {
    return !TAG_ask<PART_part>(object) && DUC_ask_part_status(PART_ask_part_of_object(object)) != DUC_not_frozen;
}

// Links that were frozen by themselves stay so when their part is unfrozen.
static std::vector<std::string> ask_frozen_links(tag_t part) {
    std::vector<std::string> names;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (TAG_ask<EXTRACT_link>(feature->tag()) && is_frozen(feature->tag()))
            names.push_back(OM_ask_user_name(feature->tag()));
    return names;
}

static void tell(const char* done, const std::vector<std::string>& names) {
    if (!names.empty()) UI_print(done + UI_list(names) + ".");
}

// None where the user cancels.
static std::vector<tag_t> choose(const char* title) {
    QDUI_selection_s selection;
    selection.mask |= GIT_GCB_CLASS_LIKE_SELECTION;
    selection.scope = SEL_SCOPE_ANY_PART;
    selection.filter_procedure = [](SEL_selected_object_s* object, auto*) {
        return freezable(object->tag) || SEL_refuse("it is neither linked nor a loaded component");
    };
    const auto start = [&selection](DLG_cb_data_s* dialog, auto*) {
        SEL_pick_preselected(dialog, &selection);
        SEL_tell_left_out(&selection);  // or OK would take the whole part for it
    };
    const int response = mtDialogExtended("Select linked geometry or components, or none for the work part", title,
                                          {{MT_SELECTION, "", &selection}, {MT_START_CB, start}});
    const std::vector<tag_t> picked = SEL_ask_tags_in_list(&selection.selected);
    SEL_free_list(&selection.selected);
    if (response != MT_OK) return {};
    return picked.empty() ? std::vector{CONTEXT_ask_work_part()} : picked;
}

static void freeze() {
    const std::vector<tag_t> picked = choose("Freeze Links");
    if (picked.empty()) return;
    UNDO_change change("Freeze Links");
    std::vector<std::string> names;
    for (const tag_t object : picked) {
        set_frozen(freezable(object), true);
        names.push_back(OM_ask_user_name(object));
    }
    ERROR_raise_if(UPDATE_do_update());
    change.keep();
    tell("Frozen: ", names);
}

static void unfreeze() {
    const std::vector<tag_t> picked = choose("Unfreeze Links");
    if (picked.empty()) return;
    UNDO_change change("Unfreeze Links");
    std::set<tag_t> were_frozen, parts;  // of which several components may be picked
    for (const tag_t object : picked)
        if (is_frozen(freezable(object))) were_frozen.insert(object);
    for (const tag_t object : picked) set_frozen(freezable(object), false);
    std::vector<std::string> names, waiting, others, links;
    for (const tag_t object : picked) {
        const bool is_waiting = waits_with_its_part(freezable(object));
        auto& its_like = is_waiting ? waiting : were_frozen.contains(object) ? names : others;
        its_like.push_back(OM_ask_user_name(object));
        if (parts.insert(freezable(object)).second)
            std::ranges::copy(ask_frozen_links(freezable(object)), back_inserter(links));
    }
    ERROR_raise_if(UPDATE_do_update());  // what was held back catches up
    change.keep();
    tell("No longer frozen: ", names);
    tell("Still frozen with the whole part: ", waiting);
    tell("Not frozen before: ", others);
    tell(links.size() > 1 ? "Still frozen by themselves: " : "Still frozen by itself: ", links);
}

static void delay_update() {
    constexpr char title[] = "Interpart Update";
    const bool before = DUC_is_interpart_update_delayed();
    bool delayed = before;
    const int response = mtDialogExtended("Choose whether parts follow each other at once", title,
                                          {{MT_TOGGLE, "Delay Updates", &delayed}});
    if (response != MT_OK || delayed == before) return;
    if (delayed) return DUC_set_interpart_delay(true);
    UNDO_change change(title);
    // What undo makes out of date again has to wait again.
    QDS::OM::add_step({[delayed = true]() mutable {
        const bool present = DUC_is_interpart_update_delayed();
        DUC_set_interpart_delay(std::exchange(delayed, present));
    }});
    DUC_set_interpart_delay(false);
    ERROR_raise_if(UPDATE_do_update());
    change.keep();
}

static const Command commands[] = {Command{{.name = "Freeze Links",
                                            .menu = "Assemblies",
                                            .help = "Keeps links, or all links of parts, from following their sources.",
                                            .obstacle = needs_work_part,
                                            .run = freeze}},
                                   Command{{.name = "Unfreeze Links",
                                            .menu = "Assemblies",
                                            .help = "Lets frozen links or parts catch up, and follow again.",
                                            .obstacle = needs_work_part,
                                            .run = unfreeze}},
                                   Command{{.name = "Interpart Update",
                                            .menu = "Assemblies",
                                            .help = "Delays all updates between parts, or lets them catch up.",
                                            .run = delay_update}}};
