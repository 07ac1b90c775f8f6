#include "modelstore/layer_states.h"

#include <unordered_map>

#include "modelstore/part.h"
#include "modelstore/update.h"

using namespace QDS;

namespace {

constexpr LAYER_states_t first_states = [] {
    LAYER_states_t states{};
    states.fill(LAYER_selectable);
    states[0] = LAYER_work;
    return states;
}();

bool are_sound(const LAYER_states_t& states) {
    const auto is_state = [](int state) { return state >= LAYER_invisible && state <= LAYER_work; };
    return std::ranges::all_of(states, is_state) && std::ranges::count(states, LAYER_work) == 1;
}

auto& records = *new std::unordered_map<tag_t, tag_t>;  // by part; one that was undone is found no more

// An object of its own: a change of the part itself would be told to all that belongs to it.
class LayerRecord final : public PART_member {
public:
    static LayerRecord* create(PART_part* part) {
        auto* record = OM_create_object<LayerRecord>();
        record->SetPart(part);
        records[part->tag()] = record->tag();
        return record;
    }
    void loaded() override {
        if (!are_sound(m_states)) OM::Archive::refuse("the layers are unsound");
        records[GetPart()->tag()] = tag();
    }
    OM::Value<LAYER_states_t> m_states{1, "states", first_states};
};
const OM::Class<LayerRecord, PART_member> record_class{"QDS::LayerRecord", "QDS::RM", 4};

LayerRecord* find_record(tag_t part) {
    const auto found = records.find(part);
    return found == records.end() ? nullptr : TAG_ask<LayerRecord>(found->second);
}

}  // namespace

const LAYER_states_t& PART_ask_layer_states(tag_t part) {
    const LayerRecord* record = find_record(part);
    return record ? record->m_states.get() : first_states;
}
int PART_ask_layer_state(tag_t part, int layer) {
    return layer < 1 || layer > LAYER_count ? LAYER_invisible : PART_ask_layer_states(part)[layer - 1];
}
int PART_ask_work_layer(tag_t part) {
    const LAYER_states_t& states = PART_ask_layer_states(part);
    return static_cast<int>(std::ranges::find(states, LAYER_work) - states.begin()) + 1;
}

bool PART_set_layer_states(tag_t part, const LAYER_states_t& states) {
    auto* owner = TAG_ask<PART_part>(part);
    if (!owner || !are_sound(states)) return false;
    if (states == PART_ask_layer_states(part)) return true;
    LayerRecord* record = find_record(part);
    if (!record) record = LayerRecord::create(owner);
    record->m_states = states;
    UPDATE_log_entity_to_update(record->tag(), UPDATE_display_change);
    return true;
}

bool PART_set_layer_state(tag_t part, int layer, LAYER_state_e state) {
    if (layer < 1 || layer > LAYER_count) return false;
    LAYER_states_t states = PART_ask_layer_states(part);
    if (state == LAYER_work) std::ranges::replace(states, LAYER_work, LAYER_selectable);
    states[layer - 1] = state;
    return PART_set_layer_states(part, states);
}
