// What the reuse library asks about templates: the menu of its entries, what each is for, and which parts may be edited
// as one.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"
#include "widgetry/trees/qdtl.h"

enum KHC_TE_command_e {  // in that menu; the others are the library's own to carry out
    KHC_TE_open_command = 1,
    KHC_TE_add_command = 2,         // a copy in the work part
    KHC_TE_new_design_command = 3,  // a copy by itself
    KHC_TE_place_command = 56436,
    KHC_TE_part_information_command = 56403,
    KHC_TE_information_command = 56384,
    KHC_TE_auxiliary_file_command = 56445,
    KHC_TE_save_search_command = 56424,
    KHC_TE_delete_command = 56425
};
QDUTILSINT_EXPORT TL_menu_entry_s* KHC_TE_ask_popup_menu(QDS::OM::Object* entry, void* client_data);  // SM_free
QDUTILSINT_EXPORT void KHC_TE_popup_menu_cmd(int command, QDS::OM::Object* entry, const char* file);

QDUTILSINT_EXPORT int KHC_TE_invoke_family_update();  // an error code, or 0, also where nobody can do it

// The title and the comment of a class of the work part.
QDUTILSINT_EXPORT std::string KHC_TE_read_comments(const std::string& class_name);

// ---- Of a part or a component ----
QDUTILSINT_EXPORT bool KHC_TE_is_template_part(tag_t object);
QDUTILSINT_EXPORT bool KHC_TE_is_editable_template_part(tag_t object);  // together with the displayed part
QDUTILSINT_EXPORT bool KHC_TE_is_template_file(const char* file);
QDUTILSINT_EXPORT bool KHC_TE_is_template_file_native(const char* file);  // on disk
// The work component stands in a subset of a collaborative design.
QDUTILSINT_EXPORT bool KHC_TE_is_parent_part_subset();
