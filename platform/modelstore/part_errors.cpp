#include "modelstore/part_errors.h"

#include "corebase/error.h"

static const ERROR_text_s texts[] = {
    {PART_already_open, "The part is already open."},
    {PART_not_found, "The part file was not found."},
    {PART_read_only, "The part is read-only. Save As writes it elsewhere."},
    {PART_changed_since, "The part has changed since the assembly was saved."},
    {PART_out_of_step, "The open part is out of step with its file."},
    {PART_bad_managed_name, "The name is that of no part in the database."},
    {PART_family_member_regenerated, "The member of a part family was regenerated."},
    {PART_open_cancelled, "Opening was cancelled."},
    {PART_subordinate_override, "The part can only be saved with the component that it overrides."},
    {PART_no_cloud_access, "You may not write to this cloud folder."},
    {PART_unmanaged_type, "Only part files can be opened from outside the database."},
    {PART_damaged, "The file is damaged, or is no part file."},
    {PART_too_new, "The file holds data that this version does not know."},
    {PART_no_translator, "This part file format is not supported in the current installation."},
    {PART_has_no_file, "The part has no file yet. Use Save As."},
    {PART_file_exists, "Another part has a file of that name already. Use Save As with a different name."},
    {PART_foreign_reference, "The part refers to something that is in no part file."},
    {PART_cannot_store, "The part holds something that cannot be stored."},
    {PART_unmanaged, "Unmanaged parts cannot be saved."},
    {PART_too_large, "The part is larger than a part file may be: 1 GB, or 10 million objects."},
    {PART_is_another, "Another part has the name of the one that was used here."},
    {PART_held_back, "It refers to something new in a part that was not saved."},
    {PART_unknown_kind, "Files of this kind can't be read."},
    {PART_in_other_hands, "Somebody else is changing the part."},
    {PART_too_old, "It was saved before the first release, in a format that is not read any more."},
    {}};

[[maybe_unused]] static const bool registered = [] {
    for (const ERROR_text_s* entry = texts; entry->text; ++entry)
        ERROR_register_decoder_fn(entry->code, 1, ERROR_decode_in_table, texts);
    return true;
}();

bool PART_error_acknowledgeable(int code) { return ERROR_decode_in_table(code, texts); }
