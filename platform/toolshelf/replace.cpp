/*
 * Asks for a part by number and revision when the part manager is active, and turns the answer
 * into a file name. The public dialogs differ in whether the revision must exist or be new, and in
 * the items they add. All go through ask_for_revision, whose REPLACE_go_on means that no name was
 * chosen here and the caller should carry on with files.
 */
#include "toolshelf/replace.h"

#include "corebase/trim.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/mt_response.h"

namespace {
enum class Wanted { existing, new_one };
}

static REPLACE_return_code_t ask_for_revision(const std::string& title, const std::string& cue, Wanted wanted,
                                              std::string* name, const MT_items& more = {}) {
    // Without the manager no dialog appears and the name stays as it was.
    if (!RTENV_ask_qdmanager_active()) return REPLACE_go_on;
    const bool is_new = wanted == Wanted::new_one;
    // The fields start from the name passed in. If it can't be decoded, the number is empty and
    // the revision is "A" for a new part, or blank for an existing one.
    QDMGR_part_id_s id = QDMGR_decode_part_filename(*name).value_or(QDMGR_part_id_s{"", is_new ? "A" : ""});
    // Works from what the fields hold at the moment of the call. A blank revision is replaced by
    // the newest only when an existing part is wanted, and the field itself stays blank.
    const auto ask_id = [&]() -> QDMGR_part_id_s {
        const bool is_newest = !is_new && STR_trim(id.revision).empty();
        return {id.number, is_newest ? QDMGR_ask_newest_revision(id.number) : id.revision};
    };
    const auto ask_file = [&] {
        const auto [number, revision] = ask_id();
        return VAULT_tidy_name(QDMGR_encode_part_filename(number, revision));
    };
    // The form of the id is tested before existence counts. Then existence must be the opposite of
    // is_new: an existing revision passes for opening and is refused for saving as new.
    const auto check = [&](auto*, auto*) {
        const bool exists = QDMGR_check_file_existence(ask_file()) == QDMGR_exists;
        const char* complaint = !QDMGR_is_valid_id(ask_id()) ? "Enter a number and a revision, without \";\" or \"/\"."
                                : exists != is_new           ? nullptr
                                : exists                     ? "That revision exists already."
                                                             : "There is no such revision.";
        if (complaint) mtErrorDialog(title, {complaint});
        return !complaint;
    };
    constexpr int browse = 1;
    MT_item_s browse_button = MT_make_response_button("Browse Files...", browse);
    // Browsing makes sense only for a part that is there already, and is offered in native mode
    // alone.
    browse_button.visible = !is_new && QDMGR_get_native_mode();
    // The items point at the fields of id, which therefore has to outlive the dialog.
    MT_items items{{MT_TEXT, "Number", &id.number},
                   {MT_TEXT, "Revision", &id.revision},
                   {MT_LABEL, "Without a revision, the newest is taken.", MT_shown_if([=] { return !is_new; })},
                   browse_button,
                   {MT_OK_CB, check}};
    items.insert(items.end(), more.begin(), more.end());
    const int response = mtDialogExtended(cue, title, items);
    // Browsing ends like an inactive manager, with the name untouched, so callers need only one
    // path to the file dialog.
    if (response == browse) return REPLACE_go_on;
    if (response != MT_OK) return REPLACE_cancelled;
    *name = ask_file();
    return REPLACE_done;
}

REPLACE_return_code_t REPLACE_select_part_file_dialog(const std::string& title, const std::string& label,
                                                      std::string* name, std::vector<std::string>* names) {
    // With a list to fill, the answer goes into this empty text and is appended when done. The
    // fields then start blank, and name is neither read nor written, so it may be null.
    std::string one;
    const REPLACE_return_code_t answer = ask_for_revision(title, label, Wanted::existing, names ? &one : name);
    if (answer == REPLACE_done && names) names->push_back(one);
    return answer;
}
REPLACE_return_code_t REPLACE_open_as_dialog(const std::string& title, const std::string& label, std::string* name) {
    return ask_for_revision(title, label, Wanted::existing, name);
}
REPLACE_return_code_t REPLACE_open_part_file_dialog(const std::string& title, std::string* name, bool* structure_only,
                                                    const MT_items& more) {
    // The toggle writes through the caller's pointer, and comes before the caller's own items.
    MT_items items{{MT_TOGGLE, "Load Structure Only", structure_only}};
    items.insert(items.end(), more.begin(), more.end());
    return ask_for_revision(title, "", Wanted::existing, name, items);
}
REPLACE_return_code_t REPLACE_import_part_file_dialog(const std::string& title, std::string* name) {
    return ask_for_revision(title, "", Wanted::existing, name);
}
REPLACE_return_code_t REPLACE_import_udf_file_dialog(const std::string& title, std::string* name) {
    return ask_for_revision(title, "", Wanted::existing, name);
}
REPLACE_return_code_t REPLACE_saveas_part_file_dialog(const std::string& title, std::string* name) {
    return ask_for_revision(title, "", Wanted::new_one, name);
}
REPLACE_return_code_t REPLACE_create_comp_dialog(const std::string& title, const std::string& label, std::string* name,
                                                 int* units) {
    // Units are 1 for millimeters and 2 for inches, menu rows 0 and 1. So 2 preselects row 1, and
    // 1 is added on the way back. A cancelled dialog leaves the caller's units alone.
    int row = *units == 2;
    const REPLACE_return_code_t answer = ask_for_revision(
        title, label, Wanted::new_one, name, {{MT_OPTION_MENU, "Units", &row, MT_rows{"Millimeters", "Inches"}}});
    if (answer == REPLACE_done) *units = row + 1;
    return answer;
}
