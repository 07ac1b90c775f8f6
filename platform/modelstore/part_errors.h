// What can go wrong with a part's file. The file system's own codes (corebase/cfi.h) come through as they are.
#pragma once

enum PART_error_e {
    PART_already_open = 641014,
    PART_not_found = 641016,
    PART_read_only = 641051,
    PART_changed_since = 641058,
    PART_out_of_step = 641059,
    PART_bad_managed_name = 641079,
    PART_family_member_regenerated = 641125,
    PART_open_cancelled = 641173,
    PART_subordinate_override = 641225,
    PART_unmanaged_type = 641269,
    PART_no_cloud_access = 641298,
    PART_damaged = 641400,  // or no part file at all
    PART_too_new,
    PART_no_translator,
    PART_has_no_file,
    PART_file_exists,
    PART_foreign_reference,
    PART_cannot_store,
    PART_unmanaged,
    PART_too_large,
    PART_is_another,  // than the one that is referred to
    PART_held_back,
    PART_unknown_kind,
    PART_in_other_hands,  // in the vault
    PART_too_old,         // its format
};

bool PART_error_acknowledgeable(int code);  // nothing is wrong with the session: the user need only be told
