// Leaves features out of the part, and brings them back: a whole list at once.
#include "application/features/suppress_features.h"

#include <algorithm>

#include "application/command.h"
#include "application/console/done.h"
#include "corebase/raise_if.h"
#include "corebase/sm.h"
#include "featurecore/update_marks.h"
#include "qdutilsint/features/feature_selection.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"

using QDS::CM_LIST;

// Works on its own copy of the list and keeps the order of what stays. To suppress, whatever is
// already out is dropped, for whatever reason it is out. To bring back, only what carries the
// user's own mark stays.
CM_LIST keep_suppressible(CM_LIST features, bool suppress) {
    std::erase_if(features, [&](const FEATURE_RECORD* feature) {
        return suppress ? feature->IsSuppressed() : !feature->IsSuppressed(SUP_by_users_choice);
    });
    return features;
}
static CM_LIST ask_candidates(bool suppress) {
    return keep_suppressible(MODL_ask_browse_features(CONTEXT_ask_work_part()), suppress);
}

// With a feature goes what can't stand without it, and back comes what it can't stand without.
template <bool suppress> static void offer(int mode, void* feature, CM_LIST** list, int*) {
    // Settled at compile time, so each instance of offer follows one direction: children when
    // suppressing, parents when bringing back. A negative mode asks for all candidates and leaves
    // the feature pointer unread; any other mode casts that pointer, so it has to be a
    // FEATURE_RECORD. The new list is handed over through the parameter and isn't deleted here.
    constexpr auto relatives = suppress ? MODL_children : MODL_parents;
    *list = new CM_LIST(
        mode < 0
            ? ask_candidates(suppress)
            : keep_suppressible(MODL_ask_with_relatives(relatives, static_cast<FEATURE_RECORD*>(feature)), suppress));
}

static QDS::OM::Set ask_tags(const CM_LIST& features) {
    QDS::OM::Set tags;
    for (const FEATURE_RECORD* feature : features) tags.insert(feature->tag());
    return tags;
}

// What depends on another one of them goes and comes with that.
static bool depends_on_any(const FEATURE_RECORD* feature, const QDS::OM::Set& features) {
    // Being a parent in the set isn't enough: a feature that outlives that parent doesn't go with
    // it, and needs a mark of its own.
    return std::ranges::any_of(feature->GetParents(), [&](const FEATURE_RECORD* parent) {
        return features.contains(parent->tag()) && !feature->Outlives(parent);
    });
}

void set_suppressed(const CM_LIST& features, bool suppress) {
    // Collected from the whole list before anything changes, so the test in the loop doesn't
    // depend on the order of the features.
    const QDS::OM::Set all = ask_tags(features);
    UNDO_change change(suppress ? "Suppress Features" : "Unsuppress Features");
    // Suppressing marks only the tops of the chosen branches. With a block and a hole that depends
    // on it, only the block gets SetSuppressed(true), and the hole goes along with it. Marking
    // both would leave the hole out by the user's choice even after the block is back. Bringing
    // back has no such filter: every feature of the list is handled.
    for (FEATURE_RECORD* feature : features)
        if (!suppress)
            FREC_bring_back(feature);
        else if (!depends_on_any(feature, all))
            feature->SetSuppressed(true);
    // One update serves the whole list, after all marks are set. An error raised here leaves the
    // function before keep(), so only a change that was updated without error is kept.
    ERROR_raise_if(OrvaneOpen::Update.DoUpdate.journalled(change.mark()));
    change.keep();
}

template <bool suppress> static void choose() {
    char filter[400] = "*", cue[] = "Select features", title[] = "Suppress Features",
         other_title[] = "Unsuppress Features";
    char with_children[] = "Select Dependents", with_parents[] = "Select Parents";
    int response = UI_MODL_apply;
    // Apply brings the dialog up again, any other response ends the loop, and so does running out
    // of candidates. The response is looked at only here, so what was chosen with the last
    // response is still carried out below.
    for (bool again = false; response == UI_MODL_apply && !ask_candidates(suppress).empty(); again = true) {
        FEATURE_RECORD** features = nullptr;
        int count = 0;
        UI_MODL_frec_selection(cue, suppress ? title : other_title, suppress ? with_children : with_parents,
                               offer<suppress>, nullptr, nullptr, again, filter, &features, &count, &response);
        // The selection hands over an array that is freed on the next line, so the pointers are
        // copied first. The features themselves aren't freed.
        const CM_LIST chosen(features, features + count);
        SM_free(features);
        if (!chosen.empty()) set_suppressed(chosen, suppress);
        tell_what_is_done();
    }
}

template <bool suppress> static std::string find_obstacle() {
    // This comes first because the candidates are read from the work part.
    if (!needs_work_part().empty()) return needs_work_part();
    if (!ask_candidates(suppress).empty()) return "";
    return suppress ? "There is no feature to suppress." : "No feature was suppressed.";
}

static const Command suppress_command{{.name = "Suppress Features",
                                       .menu = "Edit > Feature",
                                       .help = "Leaves features out of the part, with all that is built on them.",
                                       .obstacle = find_obstacle<true>,
                                       .run = choose<true>}};
static const Command unsuppress_command{{.name = "Unsuppress Features",
                                         .menu = "Edit > Feature",
                                         .help = "Brings back features that were suppressed.",
                                         .obstacle = find_obstacle<false>,
                                         .run = choose<false>}};
