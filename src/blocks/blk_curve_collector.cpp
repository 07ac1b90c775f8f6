// Edges.
#include "src/blocks/blk_step.h"

namespace {

// Collects edges through the selection step that it inherits. Texts, bitmap and cue are forwarded
// to the embedded list and toggle, while the three settings of selection intent are fields of this
// record. Those have no effect by themselves: apply_rules has to offer them to the step again
// after a change.
struct CurveCollector final : BLK_record<BLK_CurveCollector>, BLK_step {
    bool use_intent = true;
    BLK_bits intent_rules = INTENT_all_curve_rules;
    int default_rule = INTENT_single_curve;

    CurveCollector()
        : BLK_step({"Select Edge", "Select edge", "select_edge", "Edge"}, refresh_list(this, Type::list_item)) {
        SEL_enable_all_edges(&selection.filter);
        // Puts the default settings into effect, since property_set runs only once a property has
        // been set.
        apply_rules();
    }

    static BLK_properties<CurveCollector> properties() {
        return {
            {Type::label, "Label", "Presentation", {&CurveCollector::list, List::label}},
            {Type::bitmap, "Bitmap", "Presentation", {&CurveCollector::toggle, Toggle::bitmap}},
            {Type::tooltip, "Tooltip", "Presentation", {&CurveCollector::toggle, Toggle::tooltip}},
            {Type::cue, "Cue", "Selection", {&CurveCollector::toggle, Toggle::cue}},
            {Type::use_intent, "Use Selection Intent", "Selection", &CurveCollector::use_intent},
            {Type::intent_rules, "Selection Intent Rules", "Selection", &CurveCollector::intent_rules, SEL_edge_rules},
            {Type::default_rule, "Default Selection Intent Rule", "Selection", &CurveCollector::default_rule,
             SEL_edge_rules}};
    }

    void property_set(int id) override {
        // The three settings are offered together, so a change of one means a new offer of all
        // three. The other properties have already reached their embedded blocks.
        if (id == Type::use_intent.number || id == Type::intent_rules.number || id == Type::default_rule.number)
            apply_rules();
    }
    void apply_rules() { intent.curves = offer(use_intent, SEL_edge_rules, intent_rules, default_rule); }

    MT_items items() override { return collector_items(this); }
};
const BLK_definition<CurveCollector> definition;

}  // namespace
