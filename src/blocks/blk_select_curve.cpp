// Edges that stand for curves.
#include "src/blocks/blk_step.h"

namespace {

constexpr MT_property_option_s rules[] = {
    {"Single Curve", BLK_single_curve},     {"Connected Curves", BLK_connected_curves},
    {"Tangent Curves", BLK_tangent_curves}, {"Face Edges", BLK_face_edges},
    {"Body Edges", BLK_body_edges},         {"Feature Edges", BLK_feature_edges},
    {"Any Edges", BLK_any_edges},           {}};
constexpr MT_property_option_s options[] = {{"Stop at Intersection", BLK_SelectCurve::stop_at_intersection},
                                            {"Follow Fillet", BLK_SelectCurve::follow_fillet},
                                            {"Chain Between", BLK_SelectCurve::chain_between},
                                            {}};

struct SelectCurve final : BLK_record<BLK_SelectCurve>, BLK_step {
    bool use_intent = true;
    BLK_bits intent_rules = BLK_all_curve_rules;
    BLK_bits intent_options = Type::stop_at_intersection | Type::follow_fillet | Type::chain_between;
    int default_rule = BLK_single_curve;

    SelectCurve()
        : BLK_step({"Select Curve", "Select curve", "select_curve", "Curve"}, refresh_list(this, Type::list_item)) {
        SEL_enable_all_edges(&selection.filter);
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

    MT_items items() override { return {toggle_item(), list_item()}; }
};
const BLK_definition<SelectCurve> definition;

}  // namespace
