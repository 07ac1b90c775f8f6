/*
 * Creates an empty part and its first instance in a parent as one hidden undo step, and keeps a
 * switch for how components are shown.
 */
#include "groupwork/new_component.h"

#include "corebase/error.h"
#include "modelstore/part_creation.h"
#include "modelstore/part_facts.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

static const char source[] = "new_component";

tag_t ASSY_create_component_part(tag_t parent, const std::string& part_name, bool inches) {
    if (PART_ask_facts(parent).piece_part)
        ERROR_raise(ASSY_takes_no_components, source, __LINE__, "This part may have no components.");
    // Begun before the part is made: an error leaves without keep(), and the new part goes with
    // the change.
    UNDO_change change("New Component", UNDO_hidden);
    tag_t instance = NULL_TAG;
    if (const int error = OCC_add_instance(parent, PART_create_part(part_name, inches), {}, "", &instance))
        ERROR_raise(error, source, __LINE__);
    change.keep();
    return instance;
}

static bool visualizes = false;
bool ASSY_ask_visualize_geometry() { return visualizes; }
void ASSY_set_visualize_geometry(bool on) { visualizes = on; }
