#include "modelstore/exp_failure.h"

#include <map>
#include <set>

#include "modelstore/exp_editor.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/update.h"
#include "modelstore/update_outcome.h"
#include "modelstore/update_trial.h"

static EXP_show_failure_fn_t show_lost_value = nullptr, show_lost_source = nullptr;
static auto& suspects = *new std::set<tag_t>;

static void tell(EXP_show_failure_fn_t function, const QDS::EXP_generic* expression, const std::string& what,
                 const std::string& others = "") {
    const std::string where = PART_name_for_display(EXP_part_of(expression));
    const std::string assignment = EXP_trim_newlines(EXP_get_assignment(expression));
    if (function) function({expression->tag(), {where + ": " + assignment + others, "    " + what}}, true);
}

// One that has gone may have been used in all parts of a machine.
static void tell(EXP_show_failure_fn_t function, const std::vector<const QDS::EXP_generic*>& expressions,
                 const std::string& what) {
    constexpr std::size_t most = 5;  // that are told one by one
    if (expressions.size() <= most)
        for (const QDS::EXP_generic* expression : expressions) tell(function, expression, what);
    else
        tell(function, expressions.front(), what,
             QDS::UString::format(nat110(", and %d others"), expressions.size() - 1).to_locale());
}

static void* tell_of_failures(int, void*, void*) {
    const auto is_new = [](tag_t suspect) { return UPDATE_ask_entity_event(suspect) == UPDATE_created; };
    if (UPDATE_is_trial()) std::erase_if(suspects, is_new);  // who has made copies tells of theirs
    if (UPDATE_is_trial() || UPDATE_has_failed()) return nullptr;
    std::map<std::string, std::vector<const QDS::EXP_generic*>> lost_values;  // by the reason
    std::vector<const QDS::EXP_generic*> lost_sources;
    for (const tag_t tag : std::exchange(suspects, {})) {
        const auto* expression = TAG_ask<QDS::EXP_generic>(tag);
        if (!expression) continue;
        if (const auto* error = std::get_if<QDS::Formula::Error>(&expression->GetValue()))
            lost_values[error->text].push_back(expression);
        else if (EXP_has_broken_link(expression))
            lost_sources.push_back(expression);
    }
    for (const auto& [reason, expressions] : lost_values) tell(show_lost_value, expressions, reason);
    tell(show_lost_source, lost_sources, nat110("The other part has lost the expression. Its last value stands in."));
    return nullptr;
}

void EXP_editor::suspect(const EXP_generic* expression) {
    [[maybe_unused]] static const auto* const registered = UPDATE_add_end_cb(tell_of_failures, nullptr);
    if (show_lost_value || show_lost_source) suspects.insert(expression->tag());
}

static void tell_outcome(tag_t expression, EXP_show_failure_fn_t function, const std::string& what) {
    const auto tell_of_it = [=] {
        if (const auto* follower = TAG_ask<QDS::EXP_generic>(expression)) tell(function, follower, what);
    };
    UPDATE_tell_outcome(expression, tell_of_it, "successor");
}
void EXP_editor::note_successor(const EXP_generic* expression) {
    tell_outcome(expression->tag(), show_lost_source,
                 nat110("The other part has an expression of that name again. The formula follows that."));
}
void EXP_editor::note_namesake(const EXP_generic* expression) {
    tell_outcome(expression->tag(), show_lost_value,
                 nat110("The part has an expression of that name again. The formula follows that, and has another "
                        "value than before."));
}

// ---- Values that were lost with a name ----
namespace {
// Apart from its expression, since few have one.
struct LostValue final : PART_member, QDS::ExpJq::IExpInformationClient {
    using PART_member::SetPart;
    bool IsShownAsExpReference() const override { return false; }
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced,
                              int* action) override {
        if (attribute == subject.id()) return OM_delete_object(this);
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
    }
    QDS::OM::Ref<QDS::EXP_generic> subject{1, "subject"};
    QDS::OM::Value<QDS::Formula::Value> value{2, "value"};
};
const QDS::OM::Class<LostValue, PART_member> lost_class{"QDS::ExpJq::LostValue", "QDS::EXP", 7};
}  // namespace

void EXP_editor::keep_lost_value(EXP_generic* expression) {
    auto* lost = OM_create_object<LostValue>();
    lost->SetPart(expression->GetPart());
    lost->subject = expression;
    lost->value = expression->GetValue();
}
std::optional<QDS::Formula::Value> EXP_editor::forget_lost_value(const EXP_generic* expression) {
    std::optional<QDS::Formula::Value> value;
    for (LostValue* lost : OM_ask_referrers<LostValue>(expression, "subject")) {
        value = lost->value;
        OM_delete_object(lost);
    }
    return value;
}

void EXP_generic__declare_show_update_failure_fn(EXP_show_failure_fn_t function) { show_lost_value = function; }
void EXP_file_reference__declare_show_update_failure_fn(EXP_show_failure_fn_t function) { show_lost_source = function; }
