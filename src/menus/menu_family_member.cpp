/*
 * Lets the user pick a member when the chosen part is a family template, and turns the choice into
 * a file name. The template is loaded fully and the intent prepared before the dialog opens;
 * afterwards the member is established unless the template itself was chosen. Failures before the
 * dialog are raised as errors, later ones become return codes.
 */
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "modelstore/part_facts.h"
#include "qdutilsint/menus/family_report.h"
#include "qdutilsint/menus/menu_part_file.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "scriptrec/family.h"
#include "scriptrec/part.h"
#include "src/menus/part_file.h"
#include "toolshelf/family_dialog.h"
#include "widgetry/dialogs/mt.h"

static constexpr const char* source = "menu_select_part";

static void load_fully(tag_t part, const char* file) {
    if (PART_is_part_fully_loaded(part)) return;
    KQ_PART_load_status_s status;
    const int error = OrvaneOpen::BasePart.LoadFully.journalled(part, &status);
    // The call can succeed while the status still reports a failure, so both are tested.
    if (!error && !status.failed) return;
    bui_Part_OpenError(file, error, &status);
    ERROR_raise(status.entries.empty() ? error : status.entries[0].code, source, __LINE__, "Loading component failed");
}

static void prepare_intent(tag_t part, KQ_FAM_intent_data_s** intent) {
    std::vector<tag_t> families;
    if (const int error = PART_ask_families(part, &families))
        ERROR_raise(error, source, __LINE__, "Failed to find family");
    // An intent from the caller is kept if it is for the same family or no family is found, so its
    // earlier choice survives. Otherwise it is set up anew in the same memory.
    if (*intent && (families.empty() || (*intent)->family == families[0])) return;
    if (families.empty()) ERROR_internal(source, __LINE__, "Do not have a template part");
    // Persistent memory, because the intent is handed to the caller and outlives this call.
    if (!*intent) *intent = static_cast<KQ_FAM_intent_data_s*>(SM_alloc_persistent(sizeof **intent));
    FAM_init_intent_data(*intent);
    (*intent)->family = families[0];
}

static MENU_return_code_t establish_member(const KQ_FAM_intent_data_s& intent, char** file_name) {
    std::string name, file;
    if (const int error = FAM_ask_name_of_member(intent.family, intent.member_index, &name)) {
        const QDS::UString title = QDS::System::L10N::Localize(source, "errorMessageTitle", "Part Families",
                                                               "Assemblies->AddComponent->SelectFamilyMember");
        if (const std::string text = ERROR_decode(error); !text.empty()) mtErrorDialog(title.to_locale(), {text});
        return MENU_CANCEL;
    }
    const int error = OrvaneOpen::PartFamily::TemplateManager.EstablishMember.journalled(intent.family, name, &file);
    MENU__set_file_name(file_name, file);
    if (error) UI_PART_fam_report_establish_error(error, intent.family, intent.member_index);
    // Back lets the user choose another member after a failure, whereas a member without a name
    // ends in Cancel above.
    return error ? MENU_BACK : MENU_OK;
}

MENU_return_code_t MENU_select_family_member(char** file_name, KQ_FAM_intent_data_s** intent) {
    const tag_t part = PART_ask_part_of_filename(*file_name);
    if (!PART_is_family_template(part)) {
        // An intent left from an earlier template is of no use for an ordinary part. The file name
        // stays as it is.
        SM_free(std::exchange(*intent, nullptr));
        return MENU_OK;
    }
    // Must be noted before prepare_intent, which fills the pointer.
    const bool owns_intent = !*intent;
    load_fully(part, *file_name);
    prepare_intent(part, intent);

    bool template_chosen = false;
    const int response = UI_FAM_select_member(*file_name, *intent, &template_chosen);
    MENU_return_code_t code = response == MT_CANCEL ? MENU_CANCEL : MENU_BACK;
    if (response == MT_OK) code = template_chosen ? MENU_OK : establish_member(**intent, file_name);
    // An intent made here is kept only on OK, while one from the caller survives Back and Cancel.
    // Choosing the template itself frees either, as no member is wanted. The exchange leaves the
    // caller with null and not a dangling pointer.
    if ((owns_intent && code != MENU_OK) || template_chosen) SM_free(std::exchange(*intent, nullptr));
    return code;
}
