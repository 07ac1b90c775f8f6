// The curves, the edges or the face that a section is made of.
#include "corebase/error.h"
#include "src/blocks/blk_step.h"

namespace {

constexpr MT_property_option_s type_options[] = {{"Select Curves", BLK_SectionBuilder::curves},
                                                 {"Select Edges", BLK_SectionBuilder::edges},
                                                 {"Select Curves + Edges", BLK_SectionBuilder::curves_and_edges},
                                                 {"Select Single Face", BLK_SectionBuilder::single_face},
                                                 {}};

struct SectionBuilder final : BLK_record<BLK_SectionBuilder>, BLK_step {
    int selection_types = Type::curves_and_edges;
    bool use_intent = true;

    SectionBuilder()
        : BLK_step({"Select Section", "Select curve", "sectionbuilder", "Section"},
                   refresh_list(this, Type::list_item)) {
        apply_types();
    }

    static BLK_properties<SectionBuilder> properties() {
        return {{Type::label, "Label", "General", {&SectionBuilder::list, List::label}},
                {Type::tooltip, "Tooltip", "General", {&SectionBuilder::toggle, Toggle::tooltip}},
                {Type::bitmap, "Bitmap", "General", {&SectionBuilder::toggle, Toggle::bitmap}},
                {Type::cue, "Cue", "General", {&SectionBuilder::toggle, Toggle::cue}},
                {Type::selection_types, "Selection Types", "General", &SectionBuilder::selection_types, type_options},
                {Type::use_intent, "Use Selection Intent", "General", &SectionBuilder::use_intent}};
    }

    void property_set(int id) override {
        if (id == Type::selection_types.number || id == Type::use_intent.number) apply_types();
    }
    void apply_types() {
        constexpr std::array enablers{SEL_enable_all_wires, SEL_enable_all_edges, SEL_enable_all_wires_and_edges,
                                      SEL_enable_all_faces};
        if (!ERROR_check(selection_types >= 0 && selection_types < std::ssize(enablers), "blk_section_builder",
                         "false"))
            selection_types = Type::curves_and_edges;
        enablers[selection_types](&selection.filter, true);
        intent.curves = offer(use_intent && selection_types != Type::single_face, SEL_edge_rules);
    }

    MT_items items() override { return collector_items(this); }
};
const BLK_definition<SectionBuilder> definition;

}  // namespace
