// The popup menu of a template in the reuse library, and the update of part families.
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/localize.h"
#include "modelstore/context.h"
#include "modelstore/part_sil.h"
#include "modelstore/update.h"
#include "qdutilsint/nav/nav_menu.h"
#include "qdutilsint/templates/assembly_commands.h"
#include "qdutilsint/templates/placement.h"
#include "qdutilsint/templates/reuse.h"
#include "reusekit/clone.h"

constexpr QDS::System::L10N::Localizer localize{"khc_consumer_reuse_util", "reuse"};

TL_menu_entry_s* KHC_TE_ask_popup_menu(QDS::OM::Object*, void*) {
    // Kept in variables because the entries hold just pointers into these strings, which must live
    // until the menu has been created.
    const std::string open = localize("KHC_TE_COMP_OPEN", "Open"),
                      new_design = localize("KHC_TE_COMP_TRANSFORM", "Copy Template as New Design"),
                      add = localize("KHC_TE_COMP_INSERT", "Add Copy to Assembly");
    const auto entry = [](int command, const char* label, const char* bitmap) {
        return TL_menu_entry_s{.kind = TL_menu_command,
                               .flags = command == KHC_TE_add_command ? TL_menu_default : 0,
                               .command = command,
                               .label = label,
                               .bitmap = bitmap};
    };
    // The empty entry at the end closes the list, as the menu is handed over without a count. New
    // entries go before it.
    std::vector<TL_menu_entry_s> menu{entry(KHC_TE_open_command, open.c_str(), "comp_open"),
                                      entry(KHC_TE_new_design_command, new_design.c_str(), "comp_transform"),
                                      entry(KHC_TE_add_command, add.c_str(), "comp_insert"),
                                      entry(KHC_TE_place_command, "Place Part", "comp_insert"),
                                      entry(KHC_TE_part_information_command, "Display Part Information", "information"),
                                      entry(KHC_TE_information_command, "Information", "prod_def_info"),
                                      entry(KHC_TE_auxiliary_file_command, "Auxiliary file", ""),
                                      entry(KHC_TE_save_search_command, "Add to Saved Search", "favorites"),
                                      entry(KHC_TE_delete_command, "Delete", "delete"),
                                      {}};
    // Adding a copy needs a work part to add to, so the entry is dropped without one.
    if (!CONTEXT_ask_work_part())
        std::erase_if(menu, [](const TL_menu_entry_s& item) { return item.command == KHC_TE_add_command; });
    return NAV_create_translated_menu(menu.data());
}

// Drops the file at the origin of the work part, without a csys and with the explorer deferred. If
// there is no work part, the null target makes KHC_TE__drop_template open the template instead.
static void add_to_work_part(const char* file, bool routing) {
    KRUNAV_drag_data_s record;
    record.file = file;
    constexpr double origin[3] = {};
    KHC_TE__drop_template(&record, NULL_TAG, origin, CONTEXT_ask_work_part(), true, !routing, !routing);
}

// Carries out the four commands that open, copy, add or place a template. The other commands of
// the menu pass through without effect here.
void KHC_TE_popup_menu_cmd(int command, QDS::OM::Object*, const char* file) {
    // The two commands differ in one flag: a new design is opened as a copy, so
    // KHC_TE__open_template may use a file that is already open, which it refuses for a plain
    // open.
    if (command == KHC_TE_open_command || command == KHC_TE_new_design_command)
        KHC_TE__open_template(file, command == KHC_TE_new_design_command);
    if (command == KHC_TE_add_command || command == KHC_TE_place_command)
        add_to_work_part(file, command == KHC_TE_place_command);
}

int KHC_TE_invoke_family_update() {
    // The result is an error code: 0 also when there is no assembly interface and so nothing to
    // update, KRU_cancelled when access is refused, which KHC_TE__report_error passes over in
    // silence.
    return ERROR_catch("khc_te", [] {
        if (!PART_SIL_ui_allowed_access_check(NULL_TAG, "UI_ASSY__family_update",
                                              "Assemblies -> Components -> Part Family Update",
                                              "QD_IP_menu_assemblies_comp_part"))
            return KRU_cancelled;
        auto* commands = QDS::System::GetInterface<QDS::KHC::IAssemblyCommands>();
        if (!commands) return 0;
        // Changes still pending are brought up to date before the families are, and a failure
        // there keeps the family update from starting.
        const int error = UPDATE_do_update();
        return error ? error : commands->UpdatePartFamily();
    });
}
