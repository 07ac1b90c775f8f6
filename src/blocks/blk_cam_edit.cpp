// The parent of an operation: its geometry, method, program or tool.
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/manufacturing.h"
#include "src/blocks/blk_choice.h"

namespace {

// Builds four blocks, for geometry, method, program and tool, from one template: a menu of parents
// with a create button and an edit button beside it. Each constant of this type holds the words
// and bitmaps of one block and is passed as a template argument. The definitions at the end enter
// the four instantiations under the names of their declared types.
struct Parent {
    const char *label, *first, *new_bitmap, *new_tooltip, *edit_tooltip;
};
constexpr Parent geometry{"Geometry", "GEOMETRY_1", "cam_new_geometry", "Create a new geometry parent",
                          "Edit the current parent geometry"};
constexpr Parent method{"Method", "METHOD_1", "cam_new_method", "Create a new method parent",
                        "Edit the current parent method"};
constexpr Parent program{"Program", "PROGRAM_1", "cam_new_program", "Create a new program parent",
                         "Edit the current parent program"};
constexpr Parent tool{"Tool", "TOOL_1", "cam_new_tool", "Create a new tool parent", "Edit the current parent tool"};

struct Button : BLK_block<BLK_ActionButton> {
    Button(const char* bitmap, const char* tooltip) {
        set(BLK_ActionButton::label, "");
        set(BLK_ActionButton::bitmap, bitmap);
        set(BLK_ActionButton::tooltip, tooltip);
    }
};

template <class Declared, const Parent& parent> struct CamEdit final : BLK_choice_record<Declared> {
    Button create{parent.new_bitmap, parent.new_tooltip}, edit{"edit", parent.edit_tooltip};

    // The menu starts on option 0; its last row is the parent's own first entry, GEOMETRY_1 in the
    // case of geometry.
    CamEdit() : BLK_choice_record<Declared>(parent.label, {"NONE", "Unused Items", parent.first}) {
        this->menu.set(BLK_Enumeration::form, BLK_Enumeration::option_menu);
    }
    int main_item() override { return Declared::parent_item; }
    // The order of these items must agree with Declared::edit_item and Declared::new_item, because
    // the attachments refer to items by number: edit sits at the right, create ends where edit
    // begins, and the menu takes what is left.
    MT_items items() override {
        return {
            edit.item(BLK_attach(MT_TOP_SIDE, MT_RIGHT_SIDE)),
            create.item(BLK_attach(MT_TOP_SIDE), BLK_attach_to(MT_RIGHT_SIDE, Declared::edit_item)),
            this->menu.item(BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE), BLK_attach_to(MT_RIGHT_SIDE, Declared::new_item))};
    }
};
const BLK_definition<CamEdit<BLK_CamEditGeometry, geometry>> edit_geometry;
const BLK_definition<CamEdit<BLK_CamEditMethod, method>> edit_method;
const BLK_definition<CamEdit<BLK_CamEditProgram, program>> edit_program;
const BLK_definition<CamEdit<BLK_CamEditTool, tool>> edit_tool;

}  // namespace
