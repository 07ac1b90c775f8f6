#include "modelstore/part_copy.h"

#include "corebase/error_texts.h"
#include "modelstore/part_container.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_storage.h"
#include "undoledger/undo.h"

static const ERROR_texts texts{{PART_is_elsewhere, "The part was not found, and another file is used in its place."},
                               {PART_is_unused, "The same part is taken from another folder."},
                               {PART_is_older, "The file is older than the one that was used here last."}};

// Copies refer to each other, also to those that are still to be made: the identities of these, by their files' keys.
static auto& promised_ids = *new std::map<std::string, std::uint64_t>;

static std::uint64_t ask_id_of_copy(const std::string& file) {
    if (PART_file_exists_already(file)) return PART_read_id(file);
    return promised_ids.emplace(PART_ask_file_key(file), PART_draw_id()).first->second;
}

int PART_copy_file(const std::string& from, const std::string& to,
                   const std::function<std::string(const std::string& file)>& lead,
                   const std::function<int(tag_t copy)>& finish) {
    int error = 0;
    const int failure = PART_try(from, [&] {
        ZIP_reader container = PART_open_container_for_copy(from);
        const PART_bytes_s bytes{container.read(PART_objects_entry).bytes, container.read(PART_shapes_entry).bytes};
        ZIP_entries_t folders;
        for (const auto& [name, stats] : container.list())
            if (name.starts_with(PART_folder_prefix)) folders[name] = container.read(name);

        const UNDO_change meanwhile("Copy", UNDO_hidden);  // the part is open until this is undone
        PART_part* part =
            PART_create_quietly(PART_name_for_display(PART_simple_name, to).c_str(), to.c_str(), PART_metric);
        if (const auto promised = promised_ids.extract(PART_ask_file_key(to))) part->SetId(promised.mapped());
        PART_storage::read(part, bytes, [&](const PART_reference_s& other, const std::string& saved_as) {
            const PART_reference_s found = PART_find_reference(other, saved_as, from);
            const std::string led = lead(found.file);
            return PART_reference_s{led, led == found.file ? found.id : ask_id_of_copy(led)};
        });
        QDS::OM::forget_changes_since(part->tag());
        PART_file_state(part->tag()).folders = std::move(folders);
        PART_facts(part->tag()).preview = PART_preview_kept;
        if (finish) error = finish(part->tag());
        if (!error) error = PART_save(part->tag());
    });
    return failure ? failure : error;
}
