// Other curves take the place of a section's, and the points and directions on the old ones go over to their partners.
#include <set>

#include "application/command.h"
#include "application/console/object_names.h"
#include "corebase/raise_if.h"
#include "featurecore/delete_cm.h"
#include "featurecore/references.h"
#include "qdutilsint/mapping/ui_section_mapping.h"
#include "scriptrec/section.h"
#include "scriptrec/update.h"
#include "spacework/section.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_accelerator.h"
#include "widgetry/selection/sel_intent.h"
#include "widgetry/selection/sel_scope.h"
#include "widgetry/windows/frame.h"

using Curves = std::vector<tag_t>;

// Runs one selection dialog, limited to the work part. The text from ask_obstacle does two jobs:
// the label shows it, and OK stays off while it isn't empty. OK also needs at least one curve, so
// an empty answer means that the dialog ended in some other way.
static Curves ask_curves(const std::string& cue, const std::string& title,  // none when the user gives up
                         std::string (*ask_obstacle)(const Curves& picked)) {
    QDUI_selection_s selection{.mask = GIT_GCB_CLASS_LIKE_SELECTION, .scope = SEL_SCOPE_WORK_PART};
    SEL_enable_all_wires(&selection.filter, true);
    SEL_intent intent(&selection);
    intent.curves =
        SEL_offer_rules(SEL_edge_rules, INTENT_single_curve | INTENT_connected_curves | INTENT_tangent_curves);
    // Reads the list afresh on each call, so that the label, the OK button and the final answer go
    // by the same current picks.
    const auto ask_picked = [&] {
        Curves curves;
        std::ranges::transform(SEL_ask_tags_in_list(&selection.selected), back_inserter(curves),
                               SEL_adjust_for_context_scope);
        return curves;
    };
    // Serves as the selection callback and as the start callback, so OK is already off when the
    // dialog opens with nothing picked.
    const auto allow_ok = [&](DLG_cb_data_s* dialog, auto*) {
        const Curves picked = ask_picked();
        mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, !picked.empty() && ask_obstacle(picked).empty());
    };
    selection.callback = allow_ok;
    const int answer = mtDialogExtended(cue, title,
                                        {{MT_SELECTION, "", &selection},
                                         SEL_rule_menu(&intent.curves),
                                         {MT_LABEL, MT_text_of([&] { return ask_obstacle(ask_picked()); })},
                                         {MT_START_CB, allow_ok}});
    // The picks have to be read before SEL_free_list gives up the list that they come from.
    const Curves curves = answer == MT_OK ? ask_picked() : Curves();
    SEL_free_list(&selection.selected);
    return curves;
}

static tag_t create_section(const Curves& curves) {
    tag_t section = NULL_TAG;
    ERROR_raise_if(
        OrvaneOpen::SectionCollection.CreateSectionByRules.journalled(CONTEXT_ask_work_part(), {curves}, &section));
    return section;
}

namespace {
// Travels through UI_SC_section_mapping as its untyped pointer and comes back in note_pairs.
// Besides being what the user reads, lines tells replace whether anything has moved.
struct Replaced {
    std::map<tag_t, std::size_t> standing;  // on each old curve, before
    std::vector<std::string> lines;
};
}  // namespace

// The usual question speaks of features, which stay here.
static const char question[] =
    "Not all old and new curves end in the same places. Do you want to pair them yourself?\n"
    "The old ones have \"old\" before their names there.";

// A curve on which nothing has stood has no place to be taken.
static void note_pairs(int count, tag_t* new_curves, tag_t* old_curves, void* noted) {
    auto& [standing, lines] = *static_cast<Replaced*>(noted);
    // Fewer children than before mean that something went over to the partner: a curve that had 3
    // and now has 1 gets a line. One that had 0 can't fall below that, and a curve missing from
    // the map is entered with 0, so neither gets one.
    for (int i = 0; i < count; ++i)
        if (SO_ask_children(old_curves[i]).size() < standing[old_curves[i]])
            lines.push_back(OM_ask_user_name(new_curves[i]) + " takes the place of " + OM_ask_user_name(old_curves[i]) +
                            ".");
}

// Features are built on sketches or on single curves, and not on sections.
static std::vector<std::string> ask_staying(const Curves& old_curves) {
    std::set<tag_t> told;
    std::vector<std::string> lines;
    for (const tag_t curve : old_curves) {
        // Where a feature is found for the curve, that feature's children are named, otherwise the
        // features that depend on the curve itself.
        const FEATURE_RECORD* sketch = frec_by_eid(curve);
        const tag_t base = sketch ? sketch->tag() : curve;
        // Several curves of one sketch share a base, which is told of once however many of them
        // were picked.
        if (!told.insert(base).second) continue;
        std::vector<std::string> names;
        for (const FEATURE_RECORD* feature :
             sketch ? sketch->GetChildren() : CM_ask_dependent_frecs({TAG_ask<PART_member>(curve)}))
            names.push_back(feature->GetUserObjectName());
        if (!names.empty())
            lines.push_back(UI_list(names) + (names.size() > 1 ? " stay on " : " stays on ") + OM_ask_user_name(base) +
                            ".");
    }
    return lines;
}

// Answers NULL_TAG for any number of curves but one, and replace then makes a section of its own.
static tag_t ask_joined_section(const Curves& curves) {
    return curves.size() == 1 ? SC_ask_section_of_curve(curves.front()) : NULL_TAG;
}

// The user hears of it before he pairs curves for nothing.
static std::string ask_why_all_stays(const Curves& old_curves) {
    const auto carries_any = [](tag_t curve) { return !SO_ask_children(curve).empty(); };
    // An empty text means no objection. With nothing picked, ask_curves keeps OK off by itself; a
    // joined section needs no points on its curves, since the section itself gets the new ones.
    if (old_curves.empty() || ask_joined_section(old_curves) || std::ranges::any_of(old_curves, carries_any)) return "";
    std::string text = "No point or direction stands on what is picked, so nothing would be replaced.";
    for (const std::string& line : ask_staying(old_curves)) text += " " + line;
    return text;
}

// All the changes lie between the undo mark and keep(), which is reached only once the mapping has
// gone through and the update has raised no error. The early return for a cancelled or fruitless
// mapping leaves the change unkept.
static std::vector<std::string> replace(const Curves& old_curves, const Curves& new_curves) {  // answers what to tell
    UNDO_change change("Replace Section");
    const tag_t joined = ask_joined_section(old_curves);
    const tag_t section = joined ? joined : create_section(old_curves);
    Replaced replaced;
    // A section made just above is itself a child of its curves, so 1 comes off: a curve with two
    // points has three children by now, and 2 is noted. Otherwise the section's own move to the
    // new curves would pass for a replacement. A joined section is counted in full, so its leaving
    // does show.
    for (const std::vector<tag_t>& loop : SC_ask_loops(section))
        for (const tag_t curve : loop)
            replaced.standing[curve] = SO_ask_children(curve).size() - (joined ? 0 : 1);  // but for this section
    // This has to run while the section still holds the old curves, for the next statement gives
    // it the new ones.
    UI_SC_section_prepare_mapping_data(1, &section);
    ERROR_raise_if(OrvaneOpen::SmartObject.ReplaceParameters.journalled(section, create_section(new_curves)));

    const auto status = UI_SC_section_mapping(1, &section, question, note_pairs, &replaced, true, true);
    std::vector<std::string>& lines = replaced.lines;
    // For a section made here, no lines means that nothing moved. A joined one has new curves by
    // now even if no line was written, so there only a cancelled mapping counts as nothing.
    if (status == UI_SC_MAPPING_CANCELLED || (!joined && lines.empty())) {
        mtClearStatusArea();  // which may say that curves were mapped
        return {"Nothing was replaced."};
    }
    if (status == UI_SC_MAPPING_PARTIAL) lines.push_back("Some curves have no partner.");
    SO_delete_if_unused(section);
    ERROR_raise_if(OrvaneOpen::Update.DoUpdate.journalled(change.mark()));
    change.keep();
    // Asked after the update, so it names the features that still depend on the old curves.
    std::ranges::copy(ask_staying(old_curves), back_inserter(lines));
    return lines;
}

// Giving up either dialog returns before replace sets its undo mark. The try block spans the whole
// function, so an error code raised in any step reaches the user as a refusal with its decoded
// text.
static void replace_section() try {
    const Curves old_curves = ask_curves("Select the curves of the section, or the curve that joins them",
                                         "Current Section", ask_why_all_stays);
    if (old_curves.empty()) return;
    // New curves meet no objection, so a single pick is enough for OK.
    const Curves new_curves = ask_curves("Select the curves that it is to have", "Replacement Section",
                                         [](const Curves&) { return std::string(); });
    if (new_curves.empty()) return;
    for (const std::string& line : replace(old_curves, new_curves)) UI_print(line);
} catch (const QDS::Error::Exception& error) {
    throw UI_refused("Nothing was replaced: " + ERROR_decode(error.GetCode()));
}

static const Command command{
    {.name = "Replace Section",
     .menu = "Edit",
     .help = "Pairs old curves with new ones, which take over the points and directions on them. Features stay.",
     .obstacle = needs_work_part,
     .run = replace_section}};

static const UI_verb verb{{.name = "synchronize",
                           .help = "Presses the key that ties two views side by side together, or unties them.",
                           .run = [](const UI_dialogs&, const UI_words&) {
                               if (!MT_press_accelerator(MT_synchronize_key))
                                   throw UI_refused("No dialog shows two views side by side.");
                           }}};
