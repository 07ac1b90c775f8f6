// A part: picked, chosen from those that are loaded or were, or opened.
#include "modelstore/part.h"
#include "modelstore/part_names.h"
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/lists.h"
#include "qdutilsint/blocks/selections.h"
#include "qdutilsint/blocks/specify.h"
#include "src/blocks/blk_definition.h"
#include "src/menus/part_list.h"

namespace {

BLK_texts list_loaded_parts() {
    MENU_part_list_s loaded;
    for (tag_t part = NULL_TAG; (part = PART_cycle_parts_in_world(part));) {
        loaded.names.push_back(PART_name_for_display(PART_simple_name, part));
        loaded.tags.push_back(part);
    }
    return loaded.tags.empty() ? BLK_texts{"<No Loaded Parts>"} : MENU__label_entries(loaded);
}

struct SelectPart final : BLK_record<BLK_SelectPart> {
    using Object = BLK_SelectObject;
    using List = BLK_ListBox;
    bool show_select_part = true, show_recent_parts = true, show_open_part = true;
    BLK_block<Object> selection;
    BLK_block<List> loaded, recent;
    BLK_block<BLK_ActionButton> open;

    SelectPart() {
        selection.set(Object::label, "Select Part");
        selection.set(Object::cue, "Select part");
        selection.set(Object::bitmap, "piecepart");
        selection.set(Object::tooltip, "Part");
        for (const auto option : {Object::use_snap_point, Object::spare_flag, Object::use_curve_intent,
                                  Object::use_face_intent, Object::use_class_selection})
            selection.set(option, false);

        constexpr int rows = 5, most_recent_rows = 10;
        loaded.set(List::label, "Loaded Parts");
        recent.set(List::label, "Recent Parts");
        for (BLK_block<List>* list : {&loaded, &recent}) {
            list->set(List::selection, List::multiple);
            list->set(List::height, rows);
        }
        recent.set(List::maximum_height, most_recent_rows);
        open.set(BLK_ActionButton::label, "Open...");
    }

    static BLK_properties<SelectPart> properties() {
        return {{Type::loaded_parts_label, "Loaded Parts Label", "Presentation", {&SelectPart::loaded, List::label}},
                {Type::recent_parts_label, "Recent Parts Label", "Presentation", {&SelectPart::recent, List::label}},
                {Type::show_select_part, "Show Select Part", "Presentation", &SelectPart::show_select_part},
                {Type::show_recent_parts, "Show Recent Parts", "Presentation", &SelectPart::show_recent_parts},
                {Type::show_open_part, "Show Open Part", "Presentation", &SelectPart::show_open_part}};
    }

    MT_items items() override {
        loaded.set(List::list_items, list_loaded_parts());
        recent.set(List::list_items, show_recent_parts ? BLK_texts{"<No Recently Opened Parts>"} : BLK_texts());
        return {selection.item(BLK_shown(show_select_part)), loaded.item(), recent.item(BLK_shown(show_recent_parts)),
                open.item(BLK_attach(MT_RIGHT_SIDE), BLK_shown(show_open_part))};
    }
};
const BLK_definition<SelectPart> definition;

}  // namespace
