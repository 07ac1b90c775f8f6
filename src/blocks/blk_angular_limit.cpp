// Where a revolution ends: at an angle, or at a face.
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/blocks/modelling.h"
#include "qdutilsint/blocks/selections.h"
#include "src/blocks/blk_choice.h"

namespace {

// Ties the names of the options to their numbers and ends with an empty entry. The menu takes its
// names from the same table, so the two cannot drift apart.
const MT_property_option_s limits[] = {
    {"Value", BLK_AngularLimit::by_value}, {"Until Selected", BLK_AngularLimit::until_selected}, {}};

struct AngularLimit final : BLK_choice_record<BLK_AngularLimit> {
    BLK_block<BLK_FaceCollector> faces;
    BLK_block<BLK_AngularDim> angle;

    AngularLimit() : BLK_choice_record("Limit Option", BLK_names_of(limits)) {
        // Set before the block is used; neither this setting nor the angle's label is offered
        // among the properties.
        faces.set(BLK_FaceCollector::use_intent, false);
        angle.set(BLK_AngularDim::label, "Angle");
    }

    static BLK_properties<AngularLimit> properties() {
        return {{Type::label, "Label", "Presentation", {&AngularLimit::menu, BLK_Enumeration::label}},
                {Type::initial_option, "Initial Option", "General", &AngularLimit::option, limits},
                {Type::initial_value, "Initial Value", "General", {&AngularLimit::angle, BLK_AngularDim::value}}};
    }
    // Runs after any property without looking at which, since the option may be the one that
    // changed and the items must follow it.
    void property_set(int) override { show_option(); }

    MT_items items() override {
        // Each input belongs to one option: the angle to by_value, the faces to until_selected. A
        // new option needs its own entry here and in the table above.
        return menu_and({{angle.item(), BLK_only(Type::by_value)}, {faces.item(), BLK_only(Type::until_selected)}});
    }
};
const BLK_definition<AngularLimit> definition;

}  // namespace
