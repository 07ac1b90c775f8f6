// What features, formulas and copies have to say of a step: they don't stand, count or follow as one may think.
#include "application/console/warnings.h"

#include <map>
#include <set>

#include "application/console/object_names.h"
#include "application/start.h"
#include "corebase/error.h"
#include "featureops/missed.h"
#include "featureops/position.h"
#include "groupwork/copied.h"
#include "modelstore/duc.h"
#include "modelstore/exp.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/solid.h"
#include "proofline/check.h"
#include "spacework/so.h"

namespace {
// A message that waits until it is told, with all that has been noted for it by then.
template <class Noted> struct Waiting {
    void (*say)(const Noted& noted);
    Noted noted{};

    void tell() {
        if (const Noted all = std::exchange(noted, {}); !all.empty()) say(all);
    }
};
using Names = std::vector<std::string>;
struct LeftPlace {
    tag_t feature;
    std::string formula;  // "boss6_y = wide / 2"; none where others counted on it
};
}  // namespace

// ---- Features ----
static void warn_of_miss(tag_t feature) {
    const bool has_faces = !RM_ask_entities_of_feature(feature).empty();
    UI_print(name_with_part(feature) +
             (has_faces ? " stands beside its body, and isn't joined to it."
                        : " changes nothing: it misses the body, or lies within what others have made."));
}
static void warn_of_hollow(tag_t bore) {
    UI_print(name_with_part(bore) + " is closed all round, and leaves a hollow in its body.");
}
static void warn_of_pieces(tag_t feature) { UI_print(name_with_part(feature) + " cuts its body apart."); }
static void warn_of_target(tag_t feature) {
    UI_print(name_with_part(feature) + " stays where it was: what it was measured from isn't there.");
}

// ---- Copies ----
static auto& staying =
    *new Waiting<Names>{[](const Names& measures) { UI_print(UI_list(measures) + " didn't come along."); }};
static auto& fixed = *new Waiting<Names>{[](const Names& copies) {
    UI_print("What defines " + UI_list(copies) +
             " didn't come along: " + (copies.size() > 1 ? "they stay as they are." : "it stays as it is."));
}};

// Else one may change width, and expect the copy to follow, which has width_1.
static auto& renamed = *new Waiting<std::map<tag_t, std::string>>{[](const std::map<tag_t, std::string>& former) {
    for (const auto& [copy, name] : former)
        if (const auto* expression = TAG_ask<QDS::EXP_generic>(copy)) {
            UI_print("Copied expressions have new names where theirs were taken, such as " + expression->GetVarName() +
                     " for " + name + ".");
            return;
        }
}};
static void note_renamed(const ASSY_copied_s& copied) {
    for (const QDS::EXP_generic* original : EXP_ask_sorted_exps(copied.source)) {
        const auto* copy = TAG_ask<QDS::EXP_generic>(copied.copy_of(original->tag()));
        if (copy && EXP_is_user_defined(original) && copy->GetVarName() != original->GetVarName())
            renamed.noted.emplace(copy->tag(), original->GetVarName());
    }
}

static auto& let_go = *new Waiting<std::vector<tag_t>>{[](const std::vector<tag_t>& copies) {
    Names names;
    for (const tag_t copy : copies)
        if (TAG_ask_pointer_of_tag(copy)) names.push_back(name_with_part(copy));
    if (names.empty()) return;
    UI_print(UI_list(names) + (names.size() > 1 ? " aren't frozen as their originals were, and have other values."
                                                : " isn't frozen as its original was, and has another value."));
}};
// A copied link can be frozen by itself, an expression only with its part.
static void note_let_go(const ASSY_copied_s& copied) {
    if (!DUC_ask_part_status(copied.source)) return;
    for (const QDS::EXP_generic* expression : EXP_ask_sorted_exps(copied.source)) {
        const tag_t original = expression->tag();
        const auto* copy = TAG_ask<QDS::EXP_generic>(copied.copy_of(original));
        const bool follows = copy && EXP_jq_has_ipe_parents(copy);  // else it has its original's value
        if (follows && DUC_is_object_out_of_date(original) && !DUC_is_object_out_of_date(copy->tag()))
            let_go.noted.push_back(copy->tag());
    }
}

// ---- Formulas ----
// Expressions, with the features that stood by them. The dialog may have changed the formulas that use them, too.
using LeftPlaces = std::map<tag_t, LeftPlace>;
static auto& left_places = *new Waiting<LeftPlaces>{[](const LeftPlaces& places) {
    for (const auto& [place, left] : places) {
        const auto& [feature, formula] = left;
        if (!TAG_ask_pointer_of_tag(feature)) continue;
        const auto* expression = TAG_ask<QDS::EXP_generic>(place);  // a feature's own goes when nothing counts on it
        Names users;
        if (expression) {
            if (!EXP_ask_features_of_exp(expression).empty()) continue;
            for (const auto* user : EXP_ask_direct_users(expression)) users.push_back(name_with_part(user->tag()));
            for (const auto* check : OM_ask_referrers<QDS::VALIDATION>(expression, "checked"))
                users.push_back("the requirement " + name_with_part(check->tag()));
        }
        if (!users.empty())
            UI_print(UI_list(users) + (users.size() > 1 ? " count on " : " counts on ") + name_with_part(place) +
                     ", which no longer says where " + name_with_part(feature) + " stands.");
        else if (!formula.empty())
            UI_print(formula + " no longer says where " + name_with_part(feature) + " stands.");
    }
}};

void tell_warnings() {
    staying.tell();
    fixed.tell();
    renamed.tell();
    let_go.tell();
    left_places.tell();
}

static void append(Names& all, const Names& names) { all.insert(all.end(), names.begin(), names.end()); }

static const SessionStep step{
    {.name = "warnings", .phase = Phase::panels, .start = [] {
         MODL_when_missed().add(warn_of_miss);
         MODL_when_cut_apart().add(warn_of_pieces);
         MODL_when_closed().add(warn_of_hollow);
         MODL_when_target_lost().add(warn_of_target);
         ASSY_when_left_behind().add([](const Names& names) { append(staying.noted, names); });
         ASSY_when_fixed().add([](const Names& names) { append(fixed.noted, names); });
         ASSY_when_copied().add(note_renamed);
         ASSY_when_copied().add(note_let_go);
         RPO_when_place_is_left().add([](const FEATURE_RECORD* feature, const QDS::EXP_generic* place) {
             const std::string formula = place->GetVarName() + " = " + EXP_GetRhsString(place);
             left_places.noted[place->tag()] = {feature->tag(), place->GetUsers().empty() ? formula : ""};
         });
     }}};
