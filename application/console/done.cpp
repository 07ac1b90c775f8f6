// Says what a step has made or written, once that is there to stay.
#include "application/console/done.h"

#include <set>

#include "application/console/object_names.h"
#include "application/start.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "featurecore/created.h"
#include "featurecore/frec.h"
#include "featureops/exchange.h"
#include "featureops/missed.h"
#include "modelstore/context.h"
#include "modelstore/part_file.h"
#include "modelstore/part_names.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "spacework/left_behind.h"
#include "spacework/so.h"
#include "widgetry/session/evt.h"

static std::vector<tag_t> made;
static std::vector<std::pair<tag_t, std::string>> written;  // parts, with their files
static std::set<tag_t> new_parts;                           // a sample's or an import's features are no news one by one
static std::vector<tag_t> made_parts;                       // of these, those that weren't opened
static tag_t displayed_part = NULL_TAG;                     // at the last step's end

void tell_made(tag_t object) { made.push_back(object); }

static void* note_part(int, void* part, void*) {
    new_parts.insert(*static_cast<tag_t*>(part));
    return nullptr;
}
static void* note_made_part(int reason, void* part, void* client) {
    made_parts.push_back(*static_cast<tag_t*>(part));
    return note_part(reason, part, client);
}
static void* note_file(int, void* part, void*) {
    const tag_t tag = *static_cast<tag_t*>(part);
    written.emplace_back(tag, PART_ask_filename_of_part(tag));
    return nullptr;
}

static void tell_of(const char* done, const std::vector<std::string>& names, const char* kind) {
    constexpr std::size_t most = 5;
    if (names.empty()) return;
    UI_print(std::string(done) + " " +
             (names.size() > most ? std::to_string(names.size()) + " " + kind : UI_list(names)) + ".");
}

static void tell_what_is_made() {
    const std::set<tag_t> parts = std::exchange(new_parts, {});
    std::vector<std::string> names;
    bool are_features = true;
    for (const tag_t tag : std::exchange(made, {})) {
        if (!TAG_ask_pointer_of_tag(tag) || parts.contains(PART_ask_part_of_object(tag))) continue;
        names.push_back(OM_ask_user_name(tag));
        are_features &= TAG_ask<FEATURE_RECORD>(tag) != nullptr;
    }
    tell_of("Made", names, are_features ? "features" : "objects");
}

// Those that a command displays, or brings along with one that it displays, need no word.
static void tell_what_parts_are_made() {
    const tag_t displayed = CONTEXT_ask_root_part();
    const std::vector<tag_t> parts = std::exchange(made_parts, {});
    if (displayed != std::exchange(displayed_part, displayed)) return;
    std::vector<std::string> names;
    for (const tag_t part : parts) {
        if (!TAG_ask_pointer_of_tag(part)) continue;
        const std::vector<tag_t> components = OCC_ask_occs_of_part_in_assy(part, displayed);
        names.push_back(OM_ask_user_name(components.empty() ? part : components.front()));
    }
    tell_of("Made", names, "parts");
}

// As seen from the folder in which the user works.
static std::string name_file(const std::string& file) {
    const std::string folder = CFI_append_delimiter(CFI_get_default_directory());
    if (file.starts_with(folder)) return file.substr(folder.size());
    return CFI_ask_path(file).is_absolute() ? file : PART_get_leaf(file);
}

static void tell_what_is_written() {
    std::vector<std::string> files;
    for (const auto& [part, file] : std::exchange(written, {}))
        if (TAG_ask_pointer_of_tag(part) ||
            !file.starts_with(CFI_ask_temporary_directory()))  // else it was for us only
            files.push_back(name_file(file));
    tell_of("Wrote", files, "files");
}

static void tell() {
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take back what it has made
    tell_what_parts_are_made();
    tell_what_is_made();
    tell_what_is_written();
}

static void warn(tag_t feature) {
    const tag_t part = PART_ask_part_of_object(feature);
    const std::string place = part == CONTEXT_ask_root_part() ? "" : " of " + PART_name_for_display(part);
    const bool has_faces = !RM_ask_entities_of_feature(feature).empty();
    UI_print(OM_ask_user_name(feature) + place +
             (has_faces ? " stands beside its body, and isn't joined to it."
                        : " changes nothing: it misses the body, or others have cut there already."));
}

static void warn_of_place(tag_t object) {
    for (const tag_t known : SO_IsSoInternal(object) ? SO_ask_known_children(object) : std::vector{object})
        UI_print(OM_ask_user_name(known) + " stays as it was. " + ERROR_decode(SO_off_the_geometry));
}

static const SessionStep step{{.name = "what was done", .phase = Phase::panels, .start = [] {
                                   FREC_when_created().add(tell_made);
                                   PART_add_create_part_cb(note_made_part, nullptr);
                                   PART_add_open_part_cb(note_part, nullptr);
                                   PART_add_save_part_cb(note_file, nullptr);
                                   PART_add_save_as_part_cb(note_file, nullptr);
                                   MODL_when_exported().add(
                                       [](tag_t part, const std::string& file) { written.emplace_back(part, file); });
                                   MODL_when_missed().add(warn);
                                   SO_when_left_behind().add(warn_of_place);
                                   EVT_add_event_cb(tell);
                               }}};
