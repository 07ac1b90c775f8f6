/*
 * Offers the template and the family's members in one list and writes the choice back to the
 * intent.
 */
#include "toolshelf/family_dialog.h"

#include "modelstore/part_names.h"
#include "widgetry/dialogs/mt.h"

int UI_FAM_select_member(const std::string& template_file, KQ_FAM_intent_data_s* intent, bool* template_chosen) {
    MT_rows rows{PART_name_for_display(PART_simple_name, template_file)};
    for (const FAM_member_s& member : FAM_members(intent->family)) rows.push_back(member.name);
    // Row 0 is the template, so members are shifted by one: index -1 selects row 0, index 2 row 3.
    int row = intent->member_index + 1;
    const int response = mtDialogExtended(
        "Choose the template or one of its members", "Select Family Member",
        {{MT_LIST, "Member", &row, rows}, {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 1, 1)}});
    *template_chosen = response == MT_OK && row == 0;
    // Any other response leaves the earlier choice in the intent.
    if (response == MT_OK) intent->member_index = row - 1;
    return response;
}
