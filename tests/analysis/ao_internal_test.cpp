// Analyses are shown as the user wants them, whichever part is displayed.
#include "qdutilsint/analysis/ao_internal.h"

#include <gmock/gmock.h>

#include "modelstore/part.h"
#include "prefstore/pman.h"
#include "shapeaid/show_through.h"
#include "shapeops/ao.h"
#include "shapeops/obj_mod.h"
#include "viewkit/dss_attr.h"
#include "widgetry/menus/mb.h"

// Makes two parts, gives the second its own analysis display data, and changes the displayed part
// from the first to the second, to none and back. After each change it checks whose data is in
// force; show-through and its menu toggle are checked on the second part. AO_init_internal runs
// before a part is displayed.
TEST(AnalysisDisplay, FollowsTheDisplayedPart) {
    AO_init_internal();
    EXPECT_FALSE(PMAN_is_visible("QD_Model_Section_Analysis_Show_Base_Curve"));
    const tag_t first = PART_create("first", "", PART_metric), second = PART_create("second", "", PART_metric);
    OBJ_PREFS_ao_data_s own = OBJ_PREFS_get_ao_data();
    // Copied before own is altered, so the two differ in the entry for OBJ_caao and the
    // comparisons below can tell whose data is in force.
    const OBJ_PREFS_ao_data_s usual = own;
    own[OBJ_caao] = 7;
    OBJ_PREFS_ao_data_of_parts()[second] = own;

    CONTEXT_set_root_part(first);
    AO_set_show_through_state(true);
    DSS_ATTR_set_show_through_by_entity_type(RM_analysis, AO_grid, false);  // as a dialog may leave it
    EXPECT_TRUE(DSS_ATTR_shows_through(RM_analysis, AO_section));
    EXPECT_FALSE(DSS_ATTR_shows_through(RM_analysis, AO_grid));
    CONTEXT_set_root_part(second);
    // The grid alone was switched off above, so true here shows that the change of part applied
    // the overall state to the single types again.
    EXPECT_TRUE(DSS_ATTR_shows_through(RM_analysis, AO_grid));
    EXPECT_EQ(OBJ_PREFS_get_ao_data(), own);
    bool on = false;
    MB_main_ask_toggle_state(AO_show_through_button, &on);
    EXPECT_TRUE(on);
    EXPECT_FALSE(PART_set_transient_mod(second)) << "it isn't left marked";
    PART_clear_transient_mod(second);

    CONTEXT_set_root_part(NULL_TAG);
    EXPECT_EQ(OBJ_PREFS_get_ao_data(), own) << "without a part nothing happens";
    CONTEXT_set_root_part(first);
    EXPECT_EQ(OBJ_PREFS_get_ao_data(), usual);
}
