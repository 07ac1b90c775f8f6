// Expressions across parts. A formula may use "wheel"::diameter, and follows it; while that part is closed, or has lost
// the expression, the last value stands in, and says so (modelstore/behind.h). An assembly may also have an expression
// of that name, an override: its value then becomes the formula of the component's expression. Both wait while updates
// between parts are delayed, or their part is frozen (duc.h).
//
// Functions that answer a number answer 0, or with nothing changed a code of exp_errors.h.
#pragma once
#include <map>

#include "modelstore/exp.h"
#include "modelstore/exp_errors.h"

class PART_stub;

// ---- Names ----
bool EXP__is_foreign_name(const std::string& name);
std::string EXP_generate_foreign_name_with_quotes(const std::string& part, const std::string& name);
std::string EXP_generate_foreign_name(const std::string& part, const std::string& name);  // quotes only where needed
std::pair<std::string, std::string> EXP_split_foreign_name(const std::string& name);  // the part, without quotes, first
// An open one, by its name or its file. Of several with that name it is the one that the asking part refers to already,
// or that is in its folder; none where that leaves a choice.
tag_t EXP_ask_part_of_name(const std::string& name, tag_t asking_part = NULL_TAG);
std::string EXP_explain_missing_part(const std::string& name);  // why there is none
// Null while its part is not open.
QDS::EXP_generic* EXP_ask_exp_of_foreign_name(const std::string& name, tag_t asking_part = NULL_TAG);
// For a copy in another part, which means what the original does. None where that part is closed, and the name would
// lead to another.
std::optional<std::string> EXP_ask_formula_of_copy(tag_t part, std::string formula, const QDS::EXP_generic* original);

namespace QDS::ExpJq {
// As the reader's formulas write it: its file, where the name alone would lead elsewhere, or nowhere.
std::string AskNameOfPart(tag_t part, tag_t reader = NULL_TAG);
inline std::string AskDisplayNameOfPart(tag_t part) { return PART_name_for_display(part); }
std::string AskInternalNameOfPart(tag_t part);  // its file, where it has one
// Two parts, or occurrences of them, that are both loaded and not the same.
bool ArePartsValidForInterPartExpression(tag_t context, tag_t other);
}  // namespace QDS::ExpJq

// ---- Asking ----
bool EXP_jq_is_rhs_interpart_exp(const QDS::EXP_generic* expression);  // its formula is just a name of another part
bool EXP_jq_is_lhs_interpart_exp(const QDS::EXP_generic* expression);  // it is an override
inline bool EXP_jq_is_interpart_exp(const QDS::EXP_generic* expression) {
    return EXP_jq_is_rhs_interpart_exp(expression) || EXP_jq_is_lhs_interpart_exp(expression);
}
QDS::EXP_generic* EXP_jq_ask_lhs_interpart_exp(const QDS::EXP_generic* expression);  // the override that sets it
// Of two that set an expression the older one holds. Called with the tag of that before the other one has its turn.
CALLBACK_registered_fn_s* EXP_add_next_override_cb(CALLBACK_fn_t function, void* client);
bool EXP_jq_has_ipe_parents(const QDS::EXP_generic* expression);  // its formula uses another part, or is overridden
bool EXP_has_broken_link(const QDS::EXP_generic* expression);     // to an expression that its open part has lost

// In all open parts: those that its value comes from, and those that take theirs from it, with none in between.
// EXP_follow (exp_order.h) goes on from there.
std::vector<QDS::EXP_generic*> EXP_ask_directly_used(const QDS::EXP_generic* expression);
std::vector<QDS::EXP_generic*> EXP_ask_direct_users(const QDS::EXP_generic* expression);

struct EXP_referenced_part_s {
    std::string name;          // its file, where it has one; the functions below take this
    std::string display_name;  // as formulas write it, with its folder where two share it
    tag_t part;                // none while it is closed
};
std::vector<EXP_referenced_part_s> EXP_ask_referenced_parts(tag_t part);  // used or overridden, by display name
// Those that are not fully loaded, and whose expressions were changed meanwhile or have another part to catch up with.
std::vector<tag_t> EXP__ask_logged_parts();
inline int EXP_ask_num_logged_parts() { return static_cast<int>(EXP__ask_logged_parts().size()); }

// ---- Changing ----
// One whose locked formula is just the source. A part that has such an expression already gets no second one.
[[nodiscard]] int EXP_create_interpart_exp(tag_t part, QDS::EXP_generic* source, QDS::EXP_generic** made);
// It begins with the value that the target has. A part that overrides the target already gets no second one.
[[nodiscard]] int EXP_create_override(tag_t part, QDS::EXP_generic* target, QDS::EXP_generic** made);
// Another part has lost an expression, and this one has come for it: formulas and overrides go on by it.
void EXP_go_on_by(const PART_stub* lost, QDS::EXP_generic* successor);
// What is cut may be pasted back. While it may, its followers wait for that, and not for the next one of its name.
using EXP_may_return_fn_t = bool (*)(const PART_stub* lost);
void EXP_declare_may_return_fn(EXP_may_return_fn_t function);
// Their last values take the place of the other part's names, and its overrides go.
[[nodiscard]] int EXP_remove_references_to_part(tag_t part, const std::string& other);
[[nodiscard]] int EXP_remove_references_to_part(QDS::EXP_generic* expression, const std::string& other);  // of one
// The new part must be open, and have expressions of all the names.
[[nodiscard]] int EXP_redirect_references(tag_t part, const std::string& old_part, const std::string& new_part);

// ---- How the site has it; for the session ----
struct EXP_interpart_options_s {
    bool allowed = true;          // editors offer references to other parts
    bool as_expressions = true;   // they make an expression for each, rather than write the foreign name into a formula
    bool in_occurrences = false;  // the user chooses a component rather than a part
    bool any_no_update = false;   // the update of any expression may be locked, not only of those that follow a part
};
EXP_interpart_options_s& EXP_interpart_options();
inline int EXP_ask_ipe_status() { return EXP_interpart_options().allowed; }
inline bool EXP_supportIpesInOccurrences() { return EXP_interpart_options().in_occurrences; }
inline bool EXP_jq_is_no_update_unrestricted() { return EXP_interpart_options().any_no_update; }
