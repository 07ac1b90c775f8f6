/*
 * Moves objects between the session and part files. Export copies the chosen objects into a new or
 * loaded part, saves that and lets undo take the session back. Import opens a source, copies its
 * contents into the work part, closes the source if it wasn't open before, and updates. Where the
 * open part is older than its file, the source is a copy of the file loaded under a unique name.
 */
#include "groupwork/transfer.h"

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/scope.h"
#include "featurecore/frec_names.h"
#include "groupwork/copy.h"
#include "modelaid/looks.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "modelstore/part_turns.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"
#include "vaultservice/vault.h"

static int copy_file(const std::string& file, const std::string& copy) {
    if (!VAULT_is_managed_name(file)) return CFI_copy_file(file, copy);
    // Reading from the vault may raise an error, which becomes a code here like those of an
    // ordinary copy.
    return ERROR_catch("transfer", [&] {
        const auto bytes = VAULT_read_for_copy(file);
        return bytes ? CFI_replace_file(copy, *bytes) : PART_not_found;
    });
}

int ASSY_load_copy(const std::string& file, tag_t* part) {
    const std::string name = CFI_create_unique_filename();
    // Beside the part where it can be, so that it finds the same components.
    std::vector<std::string> directories{CFI_ask_temporary_directory()};
    // A managed name has no directory to put the copy in, so only the temporary one is tried.
    if (!VAULT_is_managed_name(file)) directories.insert(directories.begin(), CFI_split_filespec(file).directory);
    int error = 0;
    for (const std::string& directory : directories) {
        const std::string copy = CFI_merge_filespec(directory, name, CFI_part);
        error = copy_file(file, copy);
        const bool is_copied = !error;
        if (is_copied) error = PART_load(copy, part, nullptr);
        CFI_delete_file(copy);  // also what a full disk has left of it
        // Only a failed copy leads to the next directory. A file that was copied but didn't load
        // would fail there too.
        if (is_copied) break;
    }
    // A fresh id, so that the copy isn't taken for the part that its file came from.
    if (!error) TAG_ask<PART_part>(*part)->SetId(PART_draw_id());
    return error;
}

int ASSY_load_source(const std::string& file, tag_t* part) {
    // Holds until this function returns, whichever way the part is loaded.
    const QDS::Meanwhile to_copy(ASSY_ask_load_options().only_to_copy, true);
    const std::string full = PART_resolve_file_spec(file);
    const tag_t open = PART_ask_part_of_filename(full);
    // An open part with unsaved changes is used as it is, even if its file is newer.
    const bool is_overtaken = open && !PART_ask_modified(open) && PART_has_newer_file(open);
    return is_overtaken ? ASSY_load_copy(full, part) : PART_load(file, part, nullptr);
}

// Who gets the file knows neither the features nor the components by which the user tells them apart.
static void name_copy(tag_t original, tag_t copy) {
    const auto* from = PART_ask_shown<QDS::RM_entity>(original);
    auto* to = TAG_ask<QDS::RM_entity>(copy);
    // A piece of a larger whole gets no name of its own, and a name that came along with the copy
    // stays.
    if (!from || !to || to->GetWhole() || !to->GetName().empty()) return;
    const std::string name = FREC_ask_given_name(*from);
    // An object without a given name that is shown through a component goes by the name of the
    // part it lies in.
    const bool is_in_component = name.empty() && OCC_is_entity_occurrence(original);
    to->SetName(is_in_component ? PART_name_for_display(OM_ask_object_tag(from->GetPart())) : name);
}

int PART_export_part(const std::string& file, const std::vector<tag_t>& objects, bool new_part) {
    std::vector<tag_t> going = objects;
    // The number removed is kept as a yes or no, and decides the answer at the end.
    const bool some_stay = std::erase_if(going, [](tag_t object) { return !ASSY_is_transferable(object); });
    if (going.empty()) return ASSY_cannot_copy;

    // Never kept, so the part and the copies in it are undone on every way out, success included.
    const UNDO_change change("Export Objects", UNDO_hidden);  // only the file stays
    const auto units = static_cast<PART_units_t>(PART_ask_units(CONTEXT_ask_work_part()));
    tag_t part = NULL_TAG;
    if (new_part)
        part = PART_create_quietly(PART_get_stripped_leaf(file).c_str(), PART_resolve_file_spec(file).c_str(), units)
                   ->tag();
    else if (const int error = PART_load(file, &part, nullptr))
        return error;
    std::vector<tag_t> copies;
    std::map<tag_t, tag_t> pairs;
    const ASSY_copy_options_s options{.original_layers = true, .pairs = &pairs, .only_shapes = true};
    if (const int error = ASSY_copy_objects(going, part, options, &copies)) return error;
    if (copies.size() > 1)  // one alone goes by the name of the file
        for (const auto& [original, copy] : pairs) name_copy(original, copy);
    for (const tag_t copy : copies) LOOK_set_blanked(copy, false);  // chosen, so wanted: an assembly may show it alone
    // Must happen before the change ends, which takes the copies away.
    if (const int error = PART_save(part)) return error;
    return some_stay ? PART_some_not_exported : 0;
}

int base_import_part(const std::string& file, const char* step) {
    UNDO_change change(step);
    const tag_t target = CONTEXT_ask_work_part();
    if (!target) return ASSY_cannot_copy;
    // Asked before loading, after which the source itself could be found under this name.
    const tag_t was_open = PART_ask_part_of_filename(PART_resolve_file_spec(file));
    tag_t source = NULL_TAG;
    if (const int error = ASSY_load_source(file, &source)) return error;
    int error = ASSY_copy_objects(ASSY_ask_contents_of_part(source), target);
    // Also after a failed copy. A source loaded from a copied file has another tag than the open
    // part, so it is closed and the open one stays.
    if (source != was_open) PART_close_with_components(source);
    if (!error) error = UPDATE_do_update();
    // Any error before this leaves the change unkept, and the work part as it was.
    if (!error) change.keep();
    return error;
}
