/*
 * Loads parts one after another, gathers what went wrong in one status, and words that status as a
 * message for the user.
 */
#include "toolshelf/load_status.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/update.h"
#include "widgetry/dialogs/message.h"

// The two lists run in parallel: files[i] is opened when parts[i] is null, and also names the
// entry when the update fails.
void PART_ensure_parts_fully_loaded(const std::vector<tag_t>& parts, const std::vector<std::string>& files,
                                    KQ_PART_load_status_s* status) {
    for (std::size_t i = 0; i < parts.size(); ++i) {
        KQ_PART_load_status_s own;
        if (parts[i])
            PART_ensure_parts_fully_loaded({parts[i]});
        else if (PART_load(files[i], nullptr, &own))
            status->failed = true;
        // Appended, so entries that the caller already had in the status stay.
        status->entries.insert(status->entries.end(), own.entries.begin(), own.entries.end());
        // Runs within the loop, so each part's changes are worked in before the next part is
        // loaded.
        if (const int error = UPDATE_is_list_empty() ? 0 : UPDATE_do_update())
            status->entries.push_back({files[i], error});
    }
}

void PART_process_load_status(const KQ_PART_load_status_s& status) {
    std::vector<std::string> lines;
    for (const auto& [file, code, other] : status.entries)
        lines.push_back(PART_get_leaf(file) + ": " + ERROR_decode(code) +
                        (code == PART_too_new ? " (" + other + ")" : ""));
    mtErrorDialog(nat110("Load Status"), lines);
}
