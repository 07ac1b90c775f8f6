#include "widgetry/dialogs/replace_file.h"

#include "corebase/cfi_directory.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "modelstore/part_file.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"

static std::string fill(const char* text, const std::string& name) {
    return QDS::UString::format(nat110(text), name).to_locale();
}

bool MT_refuse_open_part(const std::string& title, const std::string& file) {
    const tag_t part = PART_ask_part_of_filename(CFI_make_full(file));
    if (part)
        mtErrorDialog(title, {fill("A part named %s is already open.", PART_name_for_display(part)),
                              nat110("Enter a different name.")});
    return part != NULL_TAG;
}

static const std::string* asked_file = nullptr;
bool MT_is_asking_to_replace() { return asked_file; }
std::string MT_ask_file_to_replace() { return asked_file ? CFI_make_full(*asked_file) : ""; }

bool MT_confirm_replacing(const std::string& title, const std::vector<std::string>& lines, const std::string& file) {
    const QDS::Meanwhile asking(asked_file, &file);
    return mtWarningDialog(title, lines, MT_yes_or_no()) == MT_OK;
}

bool MT_may_write_file(const std::string& title, const std::string& file) {
    if (MT_refuse_open_part(title, file)) return false;
    return !PART_file_exists_already(file) ||
           MT_confirm_replacing(title, {fill("%s already exists.", file), nat110("Do you want to replace it?")}, file);
}
