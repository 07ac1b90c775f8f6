// The direction in which curves are projected.
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/modelling.h"
#include "qdutilsint/blocks/specify.h"
#include "src/blocks/blk_choice.h"

namespace {

struct ProjectionDirection final : BLK_choice_record<BLK_ProjectionDirection> {
    BLK_block<BLK_SpecifyVector> vector;
    BLK_block<BLK_FlipDirection> flip;

    ProjectionDirection()
        : BLK_choice_record("Projection Direction", {"Normal to Face", "Normal to Curve Plane", "Along Vector"},
                            {"normal_to_target_face", "die_section_plane_normal", "vector"}) {}

    static BLK_properties<ProjectionDirection> properties() {
        return {{Type::label, "Label", "Presentation", {&ProjectionDirection::menu, BLK_Enumeration::label}}};
    }

    MT_items items() override {
        return menu_and(
            {{vector.item(), BLK_only(Type::along_vector)}, {flip.item(), BLK_unless(Type::normal_to_face)}});
    }
};
const BLK_definition<ProjectionDirection> definition;

}  // namespace
