// An assembly of the sample parts.
#include "application/command.h"
#include "application/sample_part.h"
#include "corebase/raise_if.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

static tag_t add(tag_t parent, tag_t child, const QDS::Math::Transform& place) {
    tag_t instance = NULL_TAG;
    ERROR_raise_if(OCC_add_instance(parent, child, place, "", &instance));
    return instance;
}

static tag_t create_stack() {
    const tag_t spacer = find_sample("spacer", create_inch_part), stack = create_empty_sample("stack", PART_english);
    add(stack, spacer, {});
    add(stack, spacer, {{0, 0, 0.5}});
    return stack;
}

tag_t create_sample_assembly() {
    constexpr double plate = 12, stack_height = 25.4;
    constexpr QDS::Math::Matrix3 quarter_turn{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    const tag_t bracket = find_sample("bracket", create_sample_part), stack = find_sample("stack", create_stack);
    const tag_t shapes = find_sample("shapes", create_shapes_part), spacer = find_sample("spacer", create_inch_part);
    const tag_t stand = create_empty_sample("stand", PART_metric);
    add(stand, bracket, {});
    add(stand, stack, {{20, 20, plate}});
    add(stand, stack, {{40, 20, plate}});
    add(stand, bracket, {{0, 0, plate + stack_height}});
    add(stand, shapes, {{180, 0, 0}, quarter_turn});
    OCC_suppress_component(add(stand, spacer, {{60, 20, plate}}));
    ERROR_raise_if(UPDATE_do_update());
    return stand;
}

static void open_sample_assembly() {
    UNDO_change change("Sample Assembly");
    CONTEXT_set_root_part(find_sample("stand", create_sample_assembly));
    change.keep();
    UI_print("The stand is displayed.");
}

static const Command command{{.name = "Sample Assembly",
                              .menu = "File",
                              .help = "Displays an assembly of the sample parts.",
                              .run = open_sample_assembly}};
