// What the files of the Units Manager share.
#pragma once
#include "corebase/localize.h"
#include "src/units/units_shared.h"

inline constexpr int UNITS_build_again = 1;  // the dialog's response after which it comes up anew

enum UNITS_state_e { UNITS_user_defined = 1, UNITS_new = 2, UNITS_edited = 4, UNITS_built_in = 8 };

struct units_manager_data_s {
    tag_t part = CONTEXT_ask_work_part();
    int data_entry_menu_index = 0, info_menu_index = 0, measure_index = 0;
    QDS::Part::Unit::MeasureRef measure;   // whose units are edited
    QDS::Part::Unit::TypeRefVector units;  // of the measure
    MT_rows unit_entries;                  // a row of the list for each

    // What the editor shows.
    QDS::Part::Unit::TypeRef loaded;  // whatever name is typed since
    QDS::Part::Unit::Definition unit;
    std::string localized_symbol;
    bool data_entry_override = false, info_override = false;
    int state = UNITS_user_defined;  // bits of UNITS_state_e
};

inline constexpr QDS::System::L10N::Localizer UNITS__text{"units_db_manager", "Units Manager"};

// ---- units_editor.cpp ----
void units_manager_load_unit(units_manager_data_s* data, QDS::Part::Unit::TypeRef unit);
QDS::Part::Unit::TypeRef units_manager_find_unit(const units_manager_data_s* data);  // empty for a new name
std::string units_manager_write_equation(const units_manager_data_s* data);
void units_manager_name_changed(DLG_cb_data_s* dialog, units_manager_data_s* data);
void units_manager_field_changed(DLG_cb_data_s* dialog, units_manager_data_s* data);
void units_manager_override_changed(DLG_cb_data_s* dialog, units_manager_data_s* data);

// ---- units_tooltips.cpp ----
void units_manager_add_tips(MT_item_s* item, std::string_view label_key);  // if there are any

// ---- units_definition.cpp ----
// 0, or the code of what the user was told. The unit is empty for a new one.
int units_manager_check_unit(QDS::Part::Unit::TypeRef unit, const QDS::Part::Unit::Definition& typed);
void units_manager_new_unit(DLG_cb_data_s* dialog, units_manager_data_s* data);
void units_manager_add_unit(DLG_cb_data_s* dialog, units_manager_data_s* data);
bool units_manager_has_new_unit(const units_manager_data_s* data);             // named as none of the measure is
bool units_manager_finish(DLG_cb_data_s* dialog, units_manager_data_s* data);  // stores it; false when that is refused
void units_manager_update_unit(DLG_cb_data_s* dialog, units_manager_data_s* data);
void units_manager_leave_unit(DLG_cb_data_s* dialog, units_manager_data_s* data);  // stores what was changed of it
void units_manager_delete_unit(DLG_cb_data_s* dialog, units_manager_data_s* data);
void units_manager_remove_entry_overrides(DLG_cb_data_s* dialog, units_manager_data_s* data);
void units_manager_remove_info_overrides(DLG_cb_data_s* dialog, units_manager_data_s* data);

// ---- units_listing.cpp ----
void units_list_type_overrides(DLG_cb_data_s* dialog, units_manager_data_s* data);
void units_manager_export_part(DLG_cb_data_s* dialog, units_manager_data_s* data);
void units_manager_export_system(DLG_cb_data_s* dialog, units_manager_data_s* data);
