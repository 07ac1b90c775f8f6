#include "modelstore/duc.h"

#include <map>
#include <set>

#include "corebase/text.h"
#include "modelstore/behind.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/part_file.h"
#include "modelstore/part_mark.h"

using namespace QDS;

// Undo brings back what was let go, so nothing is taken out of this: whoever looks something up checks it.
static auto& held_in_part = *new std::map<tag_t, std::set<tag_t>>;

static void wake(const std::set<tag_t>& held) {
    for (const tag_t object : held)
        if (DUC_is_object_out_of_date(object)) TAG_ask_pointer_of_tag(object)->report_change();
}

// ---- The session ----
static bool delayed = false;
static int disabled = 0, held = 0;

void DUC_set_interpart_delay(bool delay) {
    delayed = delay;
    if (!delay)
        for (const auto& [part, held] : held_in_part) wake(held);
}
bool DUC_is_interpart_update_delayed() { return held || (delayed && !disabled); }
DUC_hold::DUC_hold() { ++held; }
DUC_hold::~DUC_hold() { --held; }
void DUC_disable_delay() { ++disabled; }
void DUC_enable_delay() { disabled = std::max(disabled - 1, 0); }

// ---- Models ----
namespace {
class ModelDelay final : public PART_mark<ModelDelay> {
public:
    OM::Array<tag_t> waiting{1, "waiting"};  // sorted

    void loaded() override {
        PART_mark::loaded();
        std::ranges::sort(waiting.edit());
    }
};
const OM::Class<ModelDelay, PART_member> model_delay_class{"QDS::DUC_model_delay", "QDS::DUC", 2};
}  // namespace

bool DUC_is_model_delayed(tag_t part) { return ModelDelay::is_set(part); }
void DUC_delay_model(tag_t part, bool delay) {
    const std::vector<tag_t> waiting = DUC_ask_waiting(part);
    ModelDelay::set(part, delay);
    if (delay) return;
    for (const tag_t feature : waiting) TAG_ask_pointer_of_tag(feature)->report_change();
}
std::vector<tag_t> DUC_ask_waiting(tag_t part) {
    const ModelDelay* delay = ModelDelay::find(part);
    std::vector<tag_t> waiting = delay ? delay->waiting.get() : std::vector<tag_t>();
    std::erase_if(waiting, [](tag_t feature) { return !TAG_ask_pointer_of_tag(feature); });
    return waiting;
}
std::vector<tag_t> DUC_ask_waiting_parts() {
    std::vector<tag_t> parts = ModelDelay::ask_parts();
    std::erase_if(parts, [](tag_t part) { return DUC_ask_waiting(part).empty(); });
    return parts;
}
void DUC_set_waiting(tag_t part, const std::set<tag_t>& features) {
    ModelDelay* delay = ModelDelay::find(part);
    if (delay && !std::ranges::equal(delay->waiting.get(), features))
        delay->waiting = std::vector(features.begin(), features.end());
}
bool DUC_are_model_updates_delayed(bool in_any_part) {
    return in_any_part ? std::ranges::any_of(PART_ask_parts(), DUC_is_model_delayed)
                       : DUC_is_model_delayed(CONTEXT_ask_work_part());
}

// ---- Parts ----
namespace {
class Freeze final : public PART_mark<Freeze> {};
const OM::Class<Freeze, PART_member> freeze_class{"QDS::DUC_freeze", "QDS::DUC", 1};
}  // namespace

int DUC_ask_part_status(tag_t part) { return Freeze::is_set(part) ? DUC_frozen_persistently : DUC_not_frozen; }
void DUC_freeze_part(tag_t part) { Freeze::set(part, true); }
void DUC_unfreeze_part(tag_t part) {
    Freeze::set(part, false);
    wake(held_in_part[part]);
}
bool DUC_is_part_out_of_date(tag_t part) { return std::ranges::any_of(held_in_part[part], DUC_is_object_out_of_date); }

// ---- Objects ----
// Of all expressions, only the few that follow another part can be held back.
static const EXP_generic* as_following_expression(tag_t object) {
    const auto* expression = TAG_ask<EXP_generic>(object);
    return expression && EXP_jq_has_ipe_parents(expression) ? expression : nullptr;
}

static bool is_frozen(tag_t object) {
    if (as_following_expression(object)) return Freeze::is_set(PART_ask_part_of_object(object));
    const auto* delayable = TAG_ask<DUC_delayable>(object);
    return delayable && (delayable->IsFrozen() || Freeze::is_set(PART_ask_part_of_object(object)));
}

void DUC_note_waiting(tag_t object) { held_in_part[PART_ask_part_of_object(object)].insert(object); }
bool DUC_hold_back(tag_t object) {
    const bool waits = is_frozen(object) || DUC_is_interpart_update_delayed() || DUC_is_object_deferred(object);
    if (waits) DUC_note_waiting(object);
    return waits;
}

bool DUC_is_object_out_of_date(tag_t object) {
    if (const EXP_generic* expression = as_following_expression(object))
        return !expression->IsNoUpdate() && !expression->IsUpToDate();
    const auto* delayable = TAG_ask<DUC_delayable>(object);
    return delayable && delayable->IsOutOfDate();
}
std::vector<tag_t> DUC_ask_objects_out_of_date() {
    std::vector<tag_t> objects;
    for (const auto& [part, held] : held_in_part)
        std::ranges::copy_if(held, back_inserter(objects), DUC_is_object_out_of_date);
    return objects;
}
bool DUC_is_object_delayed(tag_t object) { return is_frozen(object) || (delayed && DUC_is_object_out_of_date(object)); }
bool DUC_is_object_deferred(tag_t object) {
    const auto* delayable = TAG_ask<DUC_delayable>(object);
    return delayable && (delayable->LacksData() || PART_is_partially_loaded(PART_ask_part_of_object(object)));
}

static bool (*answer)(tag_t object, DUC_state state) = [](tag_t object, DUC_state state) {
    return state == DUC_out_of_date && DUC_is_object_out_of_date(object);
};
void DUC_set_answer(bool (*is_in_state)(tag_t object, DUC_state state)) { answer = is_in_state; }
bool DUC_is_in_state(tag_t object, DUC_state state) { return answer(object, state); }
DUC_state DUC_ask_state(tag_t object) {
    for (const DUC_state state : DUC_worst_first)
        if (DUC_is_in_state(object, state)) return state;
    return DUC_current;
}
std::string DUC_name_state(DUC_state state) {
    static constexpr const char* names[] = {"", "Out of Date", "Last Known", "Incomplete"};
    return names[state];
}
std::string DUC_describe_state(tag_t object) {
    return UString(DUC_name_state(DUC_ask_state(object))).to_lower().to_locale();
}
