// Faces, with a direction that may be reversed.
#include "src/blocks/blk_step.h"

namespace {

// Joins a selection step, which supplies the toggle, the list and the filter, with a button for
// the direction. The intent settings are kept here as plain properties and turned into rules for
// the step by apply_rules.
struct FaceCollector final : BLK_record<BLK_FaceCollector>, BLK_step {
    bool show_reverse_direction = false, use_intent = true;
    BLK_bits intent_rules = INTENT_all_face_rules;
    int default_rule = INTENT_single_face;
    BLK_block<BLK_FlipDirection> flip;

    // The base is given a refresh of the list item, made for this block.
    FaceCollector()
        : BLK_step({"Select Face", "Select face", "select_face", "Face"}, refresh_list(this, Type::list_item)) {
        SEL_enable_all_faces(&selection.filter);
        // The defaults above are not set through properties, so property_set never sees them;
        // without this call a new block would have no rules from them.
        apply_rules();
    }

    static BLK_properties<FaceCollector> properties() {
        return {
            {Type::label, "Label", "Presentation", {&FaceCollector::list, List::label}},
            {Type::bitmap, "Bitmap", "Presentation", {&FaceCollector::toggle, Toggle::bitmap}},
            {Type::tooltip, "Tooltip", "Presentation", {&FaceCollector::toggle, Toggle::tooltip}},
            {Type::cue, "Cue", "Selection", {&FaceCollector::toggle, Toggle::cue}},
            {Type::show_reverse_direction, "Display Reverse Direction", "Selection",
             &FaceCollector::show_reverse_direction},
            {Type::use_intent, "Use Selection Intent", "Selection", &FaceCollector::use_intent},
            {Type::intent_rules, "Selection Intent Rules", "Selection", &FaceCollector::intent_rules, SEL_face_rules},
            {Type::default_rule, "Default Selection Intent Rule", "Selection", &FaceCollector::default_rule,
             SEL_face_rules}};
    }

    // The three intent properties depend on each other, so a change to one works out the rules
    // again from all of them.
    void property_set(int id) override {
        if (id == Type::use_intent.number || id == Type::intent_rules.number || id == Type::default_rule.number)
            apply_rules();
    }
    void apply_rules() { intent.faces = offer(use_intent, SEL_face_rules, intent_rules, default_rule); }

    MT_items items() override {
        MT_items items = collector_items(this);
        // The button is always added and merely hidden when not wanted, so the number of items
        // does not depend on the property.
        items.push_back(below_row(flip.item(BLK_shown(show_reverse_direction))));
        return items;
    }
};
const BLK_definition<FaceCollector> definition;

}  // namespace
