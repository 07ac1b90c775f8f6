// Features.
#include "src/blocks/blk_step.h"

namespace {

constexpr MT_property_option_s kind_options[] = {{"Curve feature", BLK_SelectFeature::curve_feature},
                                                 {"Sketch", BLK_SelectFeature::sketch},
                                                 {"Feature", BLK_SelectFeature::feature},
                                                 {"Datum", BLK_SelectFeature::datum},
                                                 {}};

struct SelectFeature final : BLK_record<BLK_SelectFeature>, BLK_step {
    bool show_add_dependents = false, show_add_all_in_body = false, show_feature_list = false;
    BLK_bits kinds = ~BLK_bits();
    int add_dependents = MT_OFF, add_all_in_body = MT_OFF;

    SelectFeature()
        : BLK_step({"Select Feature", "Select feature", "select_feature_3", "Feature"},
                   refresh_list(this, Type::list_item)) {
        SEL_enable_all_solid_curve_features(&selection.filter);
        SEL_enable_all_dual_features(&selection.filter);
    }

    static BLK_properties<SelectFeature> properties() {
        return {{Type::label, "Label", "General", {&SelectFeature::list, List::label}},
                {Type::bitmap, "Bitmap", "General", {&SelectFeature::toggle, Toggle::bitmap}},
                {Type::tooltip, "Tooltip", "General", {&SelectFeature::toggle, Toggle::tooltip}},
                {Type::cue, "Cue", "General", {&SelectFeature::toggle, Toggle::cue}},
                {Type::show_add_dependents, "Show Add Dependents", "General", &SelectFeature::show_add_dependents},
                {Type::show_add_all_in_body, "Show Add All In Body", "General", &SelectFeature::show_add_all_in_body},
                {Type::show_feature_list, "Show Feature List", "General", &SelectFeature::show_feature_list},
                {Type::kinds, "Selection Filter Types", "General", &SelectFeature::kinds, kind_options}};
    }

    MT_items items() override {
        constexpr int rows = 5;
        return {toggle_item(),
                list_item(),
                {MT_TOGGLE, "Add Dependent Features", &add_dependents, BLK_shown(show_add_dependents)},
                {MT_TOGGLE, "Add All Features in Body", &add_all_in_body, BLK_shown(show_add_all_in_body)},
                {MT_LABEL, "Features in Part", BLK_shown(show_feature_list)},
                {MT_MULTIPLE_LIST, "", MT_attribute(MT_ROWS_OR_COLUMNS, rows), BLK_shown(show_feature_list)}};
    }
};
const BLK_definition<SelectFeature> definition;

}  // namespace
