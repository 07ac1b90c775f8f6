// What the dialogs that choose features share: picks in the graphics window, and taking over what was picked before.
#pragma once
#include "featureops/browse.h"
#include "widgetry/selection/sel.h"

namespace QDS::Features {

// Both forms of the exported functions' candidate functions fit this one.
using AskCandidates = std::function<void(int mode, FEATURE_RECORD* feature, CM_LIST** list, int* flag)>;
enum { all_candidates = -1, to_select = 1, to_remove = 3 };
struct Answer {
    std::optional<CM_LIST> features;  // nothing: it refuses
    int flag = 0;
};
Answer ask(const AskCandidates& function, int mode, FEATURE_RECORD* feature = nullptr);

void highlight(const FEATURE_RECORD* feature, bool on);

// ---- Picks ----
// A selection for one feature at a time, picked by its name or by what it has made.
void await_features(QDUI_selection_s* selection, SEL_callback_t picked);
// Its last pick; null where no feature has made that.
FEATURE_RECORD* ask_picked(const QDUI_selection_s* selection);
// Takes the last pick back, and tells why in the status line: "%s is not valid for this operation".
void refuse_pick(QDUI_selection_s* selection, const char* named_text, const char* unnamed_text);
void tell_invalid(const FEATURE_RECORD* feature);
constexpr const char *not_valid = "%s is not valid for this operation",
                     *object_not_valid = "Object is not valid for this operation";

// ---- What was picked before the command ----
bool searches_hierarchy();  // an object stands for the feature that made it, by the user's preference
struct Preselection {
    int offered = 0, accepted = 0;
    bool rejected = false;
    CM_LIST features{};
};
struct PreselectionRules {
    AskCandidates related;
    std::function<bool(const FEATURE_RECORD*)> is_candidate, is_wanted;  // the picked one, and each that goes with it
};
bool is_anything_preselected();
Preselection collect_preselected(const PreselectionRules& rules);
void clear_preselection();
// "Selection" messages. The second asks, and answers whether the user agrees.
void tell_about_preselection(const char* text);
bool ask_about_preselection(const char* question);

// ---- For the caller ----
FEATURE_RECORD** hand_out(const CM_LIST& features);                // from SM_alloc
constexpr std::size_t filter_size = 400, filter_characters = 133;  // of the caller's buffer

}  // namespace QDS::Features
