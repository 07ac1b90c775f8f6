#include "layerdesk/move_facts.h"

#include <map>

#include "corebase/facts.h"

static QDS::Facts<LAYER_facts_s> facts;
LAYER_facts_s& LAYER_facts(tag_t object) { return facts[object]; }
const LAYER_facts_s& LAYER_ask_facts(tag_t object) { return facts.ask(object); }

namespace QDS::Display::LayerManager {

static auto& rules = *new std::map<const OM::ClassInfo*, MoveRule>;

void SetMoveRule(const OM::ClassInfo& of_class, MoveRule can_move) { rules[&of_class] = can_move; }

bool CanMoveLayer(tag_t tag, int layer) {
    const OM::Object* object = TAG_ask_pointer_of_tag(tag);
    const OM::ClassInfo* nearest = nullptr;
    for (const auto& [ruled, rule] : rules)
        if (object && IsSubClass(object->om_class(), *ruled) && (!nearest || IsSubClass(*ruled, *nearest)))
            nearest = ruled;
    return !nearest || rules[nearest](tag, layer);
}

}  // namespace QDS::Display::LayerManager
