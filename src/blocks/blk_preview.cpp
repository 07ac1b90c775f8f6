// How a command shows what it would make: while the user works, or on request.
#include "qdutilsint/blocks/buttons.h"
#include "src/blocks/blk_definition.h"

namespace {

struct Preview final : BLK_record<BLK_Preview> {
    bool dynamic_preview = true, show_result = true, alternate_solution = false;
    int preview_state = MT_ON, result_state = MT_OFF;
    BLK_text preview_label = "Preview", show_result_label = "Show Result", show_result_bitmap = "magnifying_glass";

    static BLK_properties<Preview> properties() {
        return {{Type::dynamic_preview, "Dynamic Preview", "General", &Preview::dynamic_preview},
                {Type::show_result, "Show Result", "General", &Preview::show_result},
                {Type::alternate_solution, &Preview::alternate_solution},
                {Type::preview_label, &Preview::preview_label},
                {Type::show_result_label, &Preview::show_result_label},
                {Type::show_result_bitmap, &Preview::show_result_bitmap}};
    }

    MT_items items() override {
        return {{MT_TOGGLE, preview_label.str(), &preview_state, pass_on(MT_CHANGED), BLK_shown(dynamic_preview),
                 BLK_in_row_of(Type::show_result_item)},
                {MT_TOGGLE, "Show Result", &result_state, pass_on(MT_CHANGED), BLK_shown(show_result),
                 BLK_bitmap(show_result_bitmap)},
                {MT_LABEL, show_result_label.str(), BLK_shown(show_result), BLK_in_row_of(Type::show_result_item)},
                {MT_BUTTON, "alternate_solution_tooltip", pass_on(MT_ACTIVATED), BLK_shown(alternate_solution),
                 BLK_bitmap("cycle_solutions")}};
    }
};
const BLK_definition<Preview> definition;

}  // namespace
