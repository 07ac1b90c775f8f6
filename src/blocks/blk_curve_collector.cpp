// Edges.
#include "src/blocks/blk_step.h"

namespace {

constexpr MT_property_option_s rules[] = {{"Single Curve", BLK_single_curve},
                                          {"Connected Curves", BLK_connected_curves},
                                          {"Tangent Curves", BLK_tangent_curves},
                                          {"Face Edges", BLK_face_edges},
                                          {"Body Edges", BLK_body_edges},
                                          {"Vertex Edges", BLK_vertex_edges},
                                          {"Vertex Tangent Edges", BLK_vertex_tangent_edges},
                                          {}};

struct CurveCollector final : BLK_record<BLK_CurveCollector>, BLK_step {
    bool use_intent = true;
    BLK_bits intent_rules = BLK_all_curve_rules;
    int default_rule = BLK_single_curve;

    CurveCollector()
        : BLK_step({"Select Edge", "Select edge", "select_edge", "Edge"}, refresh_list(this, Type::list_item)) {
        SEL_enable_all_edges(&selection.filter);
    }

    static BLK_properties<CurveCollector> properties() {
        return {
            {Type::label, "Label", "Presentation", {&CurveCollector::list, List::label}},
            {Type::bitmap, "Bitmap", "Presentation", {&CurveCollector::toggle, Toggle::bitmap}},
            {Type::tooltip, "Tooltip", "Presentation", {&CurveCollector::toggle, Toggle::tooltip}},
            {Type::cue, "Cue", "Selection", {&CurveCollector::toggle, Toggle::cue}},
            {Type::use_intent, "Use Selection Intent", "Selection", &CurveCollector::use_intent},
            {Type::intent_rules, "Selection Intent Rules", "Selection", &CurveCollector::intent_rules, rules},
            {Type::default_rule, "Default Selection Intent Rule", "Selection", &CurveCollector::default_rule, rules}};
    }

    MT_items items() override { return collector_items(this); }
};
const BLK_definition<CurveCollector> definition;

}  // namespace
