/*
 * Tells the user why a family member could not be established: a name already in use gets an
 * information box with messages about where the part is referenced, other errors a warning with
 * their decoded text. An error of zero shows nothing.
 */
#include "qdutilsint/menus/family_report.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/text.h"
#include "groupaid/part_references.h"
#include "groupwork/family.h"
#include "modelstore/part_names.h"
#include "widgetry/dialogs/question.h"

void UI_PART_fam_report_establish_error(int error, tag_t family, int member) {
    if (!error) return;
    std::string name;
    // If the name can't be found either, the report still appears, with an empty name.
    if (FAM_ask_name_of_member(family, member, &name)) name.clear();  // the report matters more
    if (error != FAM_name_in_use) {
        const auto what =
            QDS::UString::format(nat110("The following error happened whilst establishing family member %s:"), name);
        mtWarningDialog(nat110("Problem establishing family member"), {what.to_locale(), "", ERROR_decode(error)},
                        {{"OK"}});
        return;
    }
    std::vector<std::string> lines{nat110("This family member could not be found by following load options, and it"),
                                   nat110("could not be reconstructed because its part name is already in use:"), ""};
    // The messages are looked up by part name, so the member's name first gets its suffix.
    std::ranges::copy(ASSY_part_referenced_messages(PART_add_suffix(name)), back_inserter(lines));
    mtMessageDialog(nat110("Information"), lines, QDUI_information_box, {{"OK"}});
}
