/*
 * Creates the shared facts on first use and never destroys them.
 */
#include "modelaid/picking_facts.h"

PICKING_facts_s& PICKING_facts() {
    static auto& facts = *new PICKING_facts_s;
    return facts;
}
