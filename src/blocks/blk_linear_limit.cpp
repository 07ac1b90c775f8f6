// Where an extrusion ends: at a distance, or at a face.
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/blocks/modelling.h"
#include "qdutilsint/blocks/selections.h"
#include "src/blocks/blk_choice.h"

namespace {

// One table supplies both the menu's texts and the choices of the Initial Option property, so the
// two agree. The empty entry ends it.
const MT_property_option_s limits[] = {{"Value", BLK_LinearLimit::by_value},
                                       {"Symmetric Value", BLK_LinearLimit::symmetric_value},
                                       {"Until Next", BLK_LinearLimit::until_next},
                                       {"Until Selected", BLK_LinearLimit::until_selected},
                                       {"Until Extended", BLK_LinearLimit::until_extended},
                                       {"Through All", BLK_LinearLimit::through_all},
                                       {}};

struct LinearLimit final : BLK_choice_record<BLK_LinearLimit> {
    BLK_block<BLK_LinearDim> distance;
    BLK_block<BLK_FaceCollector> faces;

    LinearLimit() : BLK_choice_record("Limit Option", BLK_names_of(limits)) {
        distance.set(BLK_LinearDim::label, "Distance");
    }

    static BLK_properties<LinearLimit> properties() {
        return {{Type::label, "Label", "Presentation", {&LinearLimit::menu, BLK_Enumeration::label}},
                {Type::initial_option, "Initial Option", "General", &LinearLimit::option, limits},
                {Type::initial_value, "Initial Value", "General", {&LinearLimit::distance, BLK_LinearDim::value}}};
    }
    // The id is ignored: the visible items are worked out again whichever property was set.
    void property_set(int) override { show_option(); }

    MT_items items() override {
        // Both items hang below item 0, the menu, and span the full width. They can share that
        // place because they are never visible together.
        const MT_attribute below_menu = BLK_attach_to(MT_TOP_SIDE, 0), wide = BLK_attach(MT_LEFT_SIDE, MT_RIGHT_SIDE);
        // The two conditions name the same pair of options, once to exclude and once to admit. By
        // Value shows the distance, Until Selected the faces. An option added to one condition
        // must be added to the other, or both items would overlap or neither would show.
        return menu_and({{distance.item(below_menu, wide), BLK_unless(Type::until_selected, Type::until_extended)},
                         {faces.item(below_menu, wide), BLK_only(Type::until_selected, Type::until_extended)}});
    }
};
const BLK_definition<LinearLimit> definition;

}  // namespace
