#include "src/links/new_part_name.h"

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "modelstore/part_creation.h"
#include "modelstore/part_names.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "scriptrec/file_new.h"
#include "toolshelf/replace.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_response.h"

static const char source[] = "ui_plexa";

NewPartName::~NewPartName() {
    SM_free(m_leaf);
    SM_free(m_directory);
}

static std::string label_of_number(const char* number) {
    const std::string shown =
        number ? PART_name_for_display_quiet(PART_simple_name, std::string(number)) : nat110("Not specified");
    return QDS::UString::format("%s: %s", nat110("Part Number"), shown).to_locale();
}

MT_items NewPartName::items() {
    if (RTENV_ask_qdmanager_active())
        return {{MT_LABEL, MT_text_of([this] { return label_of_number(m_leaf); })},
                MT_make_response_button(nat110("Specify Part Number"), specify),
                {MT_SEPARATOR}};
    m_text = !m_leaf ? "" : m_directory ? PART_add_leaf(m_directory, m_leaf) : m_leaf;
    return {{MT_TEXT, nat110("Part Name"), &m_text,
             MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { changed(dialog); })},
            MT_make_response_button(nat110("Specify Part Name"), specify),
            {MT_SEPARATOR}};
}

static int validate(const std::string& name) {
    constexpr int grave[] = {920001, 940021};  // the file system or the data management itself has failed
    const int status = ERROR_catch(source, [&] { return PART_validate_part_for_creation(name); });
    if (std::ranges::count(grave, status)) ERROR_raise(status, source, __LINE__);
    return status;
}

// A plain name goes beside the part that was named last. The field then says so.
void NewPartName::changed(DLG_cb_data_s* dialog) {
    if (m_text.empty()) return;
    if (m_directory && CFI_split_filespec(m_text).directory.empty()) {
        m_text = PART_add_leaf(m_directory, m_text);
        mtSetItemValue(dialog, MT_find_item(dialog, &m_text), nullptr);
    }
    if (const int status = validate(m_text)) {
        mtErrorDialog(nat110("Create Part"),
                      {m_text, nat110(status == PART_name_taken
                                          ? "A part file with the given name already exists in the directory."
                                      : status == CFI_not_found ? "The directory does not exist."
                                                                : "The part file name is not valid.")});
        return;
    }
    ui_plexa_store_part_name(m_text.c_str(), &m_leaf, &m_directory);
    if (m_directory)
        bui_Util_SetDFRFilterPath(BUI_choose_component_box, m_directory);
    else
        ERROR_lprintf("default directory is %s\n", bui_Util_GetDFRFilterPath(BUI_choose_component_box).c_str());
}

void NewPartName::ask(const char* title, const std::function<bool()>& is_welcome) {
    std::string name;
    if (RTENV_ask_qdmanager_active()) {
        int units = JA_millimetres;
        if (REPLACE_create_comp_dialog(nat110(title), "", &name, &units) != REPLACE_done) return;
        if (is_welcome && !is_welcome()) return;
    } else if (BUI_create_filebox(BUI_choose_component_box, nat110(title), nat110("Select Part Name"), &name) !=
               MT_OK) {
        return;
    }
    ui_plexa_store_part_name(name.c_str(), &m_leaf, &m_directory);
}

std::optional<std::string> NewPartName::check_part_name() {
    if (RTENV_ask_qdmanager_active()) m_text = m_leaf ? m_leaf : "";
    const std::unique_ptr<char, decltype(&SM_free)> full(
        ui_plexa_check_new_part_name(m_text.data(), &m_leaf, &m_directory), SM_free);
    return full ? std::optional<std::string>(full.get()) : std::nullopt;
}

void NewPartName::clear(DLG_cb_data_s* dialog) {
    SM_free(std::exchange(m_leaf, nullptr));
    m_text.clear();
    if (!RTENV_ask_qdmanager_active()) mtSetItemValue(dialog, MT_find_item(dialog, &m_text), nullptr);
}
