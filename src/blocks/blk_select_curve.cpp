// Edges that stand for curves.
#include "src/blocks/blk_step.h"

namespace {

constexpr MT_property_option_s rules[] = {
    {"Single Curve", INTENT_single_curve},     {"Connected Curves", INTENT_connected_curves},
    {"Tangent Curves", INTENT_tangent_curves}, {"Face Edges", INTENT_face_edges},
    {"Body Edges", INTENT_body_edges},         {"Feature Edges", INTENT_feature_edges},
    {"Any Edges", INTENT_any_edges},           {}};
constexpr MT_property_option_s options[] = {{"Stop at Intersection", BLK_SelectCurve::stop_at_intersection},
                                            {"Follow Fillet", BLK_SelectCurve::follow_fillet},
                                            {"Chain Between", BLK_SelectCurve::chain_between},
                                            {}};

struct SelectCurve final : BLK_record<BLK_SelectCurve>, BLK_step {
    bool use_intent = true;
    BLK_bits intent_rules = INTENT_all_curve_rules;
    BLK_bits intent_options = Type::stop_at_intersection | Type::follow_fillet | Type::chain_between;
    int default_rule = INTENT_single_curve;

    SelectCurve()
        : BLK_step({"Select Curve", "Select curve", "select_curve", "Curve"}, refresh_list(this, Type::list_item)) {
        SEL_enable_all_edges(&selection.filter);
        apply_rules();
    }

    static BLK_properties<SelectCurve> properties() {
        return {{Type::label, "Label", "Presentation", {&SelectCurve::list, List::label}},
                {Type::tooltip, "Tooltip", "Presentation", {&SelectCurve::toggle, Toggle::tooltip}},
                {Type::bitmap, "Bitmap", "Presentation", {&SelectCurve::toggle, Toggle::bitmap}},
                {Type::cue, "Cue", "Selection", {&SelectCurve::toggle, Toggle::cue}},
                {Type::use_intent, "Use Selection Intent", "Selection", &SelectCurve::use_intent},
                {Type::intent_rules, "Selection Intent Rules", "Selection", &SelectCurve::intent_rules, rules},
                {Type::intent_options, "Selection Intent Options", "Selection", &SelectCurve::intent_options, options},
                {Type::default_rule, "Default Selection Intent Rule", "Selection", &SelectCurve::default_rule, rules}};
    }

    void property_set(int id) override {
        if (id == Type::use_intent.number || id == Type::intent_rules.number || id == Type::default_rule.number)
            apply_rules();
    }
    void apply_rules() { intent.curves = offer(use_intent, rules, intent_rules, default_rule); }

    MT_items items() override { return {toggle_item(), list_item()}; }
};
const BLK_definition<SelectCurve> definition;

}  // namespace
