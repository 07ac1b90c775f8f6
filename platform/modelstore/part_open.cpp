#include <algorithm>
#include <deque>
#include <iomanip>
#include <set>
#include <sstream>

#include "corebase/abort.h"
#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/om_referrers.h"
#include "modelstore/duc.h"
#include "modelstore/part_confinement.h"
#include "modelstore/part_container.h"
#include "modelstore/part_copy.h"
#include "modelstore/part_creation.h"
#include "modelstore/part_enter.h"
#include "modelstore/part_events.h"
#include "modelstore/part_source.h"
#include "modelstore/part_storage.h"
#include "modelstore/part_turns.h"
#include "modelstore/stub.h"
#include "modelstore/update.h"
#include "modelstore/update_trial.h"
#include "undoledger/undo.h"
#include "vaultservice/vault.h"

using namespace QDS;
namespace fs = std::filesystem;

static int open_reason() { return CALLBACK_add_reason("PART_open_part_reason"); }
int PART_open_complete_reason() { return CALLBACK_add_reason("PART_open_complete_reason"); }
CALLBACK_registered_fn_s* PART_add_open_part_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(open_reason(), function, client);
}

// ---- Where the components are ----
PART_load_options_s& ASSY_ask_load_options() {
    static auto& options = *new PART_load_options_s;
    return options;
}

std::string PART_write_search() {
    const PART_load_options_s& options = ASSY_ask_load_options();
    std::ostringstream text;
    text << options.search << ' ' << std::quoted(options.library);
    for (const std::string& directory : options.directories) text << ' ' << std::quoted(directory);
    return text.str();
}
void PART_read_search(const std::string& text) {
    PART_load_options_s& options = ASSY_ask_load_options();
    std::istringstream stream(text);
    int search = options.search;
    stream >> search >> std::quoted(options.library);
    options.search = static_cast<PART_search_e>(search);
    if (!options.library.empty()) PART_confine_folder(options.library);
    for (std::string directory; stream >> std::quoted(directory);) options.directories.push_back(directory);
}

std::vector<std::string> PART_ask_places_to_search(const std::string& other) {
    const PART_load_options_s& options = ASSY_ask_load_options();
    std::vector<std::string> folders, places;
    if (VAULT_is_managed_name(other)) return places;
    if (options.search == PART_from_search_directories) folders = options.directories;
    if (!options.library.empty()) folders.push_back(options.library);
    for (const std::string& folder : folders) places.push_back(PART_add_leaf(folder, PART_get_leaf(other)));
    return places;
}

// The likeliest first. A component in a folder of its own, as of a library, stays when the assembly moves. One that
// lay with the assembly is not taken from the old place: a copy of a project must not change the original.
static std::vector<std::string> places_to_look(const std::string& other, const std::string& saved_as,
                                               const std::string& file) {
    const PART_load_options_s& options = ASSY_ask_load_options();
    if (VAULT_is_managed_name(other)) return {other};
    const fs::path was = PART_tidy_path(other), folder = fs::path(PART_tidy_path(file)).parent_path();
    if (options.search == PART_as_saved || VAULT_is_managed_name(file))
        return {other, was};  // its path may lead through a folder that has gone
    const fs::path relative = was.lexically_relative(fs::path(saved_as).parent_path());
    if (!relative.empty() && *relative.begin() != "..") return {folder / relative, folder / was.filename()};
    std::vector<std::string> places{other, was, folder / was.filename()};
    if (!relative.empty()) places.insert(places.begin(), (folder / relative).lexically_normal());
    return places;
}

static bool exists(const std::string& place) {
    return PART_ask_part_of_filename(place) || PART_file_exists_already(place);
}

// What can't be read may be the one: opening it tells the user more.
bool PART_may_hold(const std::string& place, std::uint64_t id) {
    if (const auto* open = TAG_ask<PART_part>(PART_ask_part_of_filename(place)))
        return PART_is_same_id(open->GetId(), id);
    return !id || VAULT_is_managed_name(place) || PART_is_same_id(PART_read_id(place), id);
}

// What lies beside an assembly that has moved may have come along, or be an old copy: only the user knows.
static bool may_be_meant(const std::string& copy, std::uint64_t id, const std::string& saved_as,
                         const std::string& file) {
    const auto ask_folder = [](const std::string& one) { return PART_ask_file_key(fs::path(one).parent_path()); };
    return id && ask_folder(saved_as) != ask_folder(PART_tidy_path(file)) && PART_read_id(copy) == id;
}

PART_reference_s PART_find_reference(const PART_reference_s& other, const std::string& saved_as,
                                     const std::string& file) {
    const PART_load_options_s& options = ASSY_ask_load_options();
    const bool is_only_searched = options.search == PART_from_search_directories && !options.directories.empty() &&
                                  !VAULT_is_managed_name(other.file);
    const std::vector<std::string> own = places_to_look(other.file, saved_as, file),
                                   searched = PART_ask_places_to_search(other.file);
    std::vector<std::string> places = is_only_searched ? searched : own, found;
    if (!is_only_searched) std::ranges::copy(searched, back_inserter(places));
    std::erase_if(places, [&](const std::string& place) { return !PART_may_refer(file, place); });
    if (places.empty()) return {PART_add_leaf(PART_ask_confining_folder(file), PART_get_leaf(other.file)), other.id};
    for (const std::string& place : places)
        if (exists(place) && !std::ranges::count(found, PART_ask_file_key(place), PART_ask_file_key))
            found.push_back(place);
    // Without a choice the likeliest isn't looked into: should it hold another part, the component waits there.
    if (!is_only_searched && found == std::vector{places.front()}) return {places.front(), other.id};

    const std::string beside = is_only_searched ? "" : own.back();
    std::string kept = std::ranges::count(own, other.file) ? other.file : own.front();
    if (!PART_may_refer(file, kept)) kept = places.front();
    for (const std::string& place : found) {
        if (!PART_may_hold(place, other.id)) continue;
        PART_reference_s used{place, other.id};
        used.searched = place != kept && std::ranges::count(searched, place);
        if (place == beside && place != places.front() && place != PART_tidy_path(other.file))
            used.missing = other.file;
        if (place != beside && std::ranges::count(found, beside) && may_be_meant(beside, other.id, saved_as, file))
            used.unused = beside;
        return used;
    }
    return {.file = kept,
            .id = other.id,
            .mistaken = found.empty() ? "" : found.front(),
            .sought = std::ranges::count(places, kept) ? "" : places.front()};
}

// ---- Following other parts ----
// They may have changed while this one was closed.
static void follow_others(tag_t part) {
    for (const auto& [member, attribute] : TAG_ask_pointer_of_tag(part)->referrers())
        if (dynamic_cast<PART_stub*>(member) || dynamic_cast<PART_occurrence*>(member)) member->report_change();
}

PART_load_state_e PART_ask_load_status(tag_t part) {
    if (!TAG_ask<PART_part>(part)) return PART_not_loaded;
    return PART_file_state(part).partly_loaded ? PART_partly_loaded : PART_fully_loaded;
}
PART_load_state_e PART_ask_load_status(const std::string& file) {
    return PART_ask_load_status(PART_ask_part_of_filename(PART_resolve_file_spec(file)));
}

tag_t PART_ask_part_opened_from(const std::string& name) {
    const std::string file = PART_resolve_file_spec(name);
    const tag_t own = PART_ask_part_of_filename(file);
    if (own || !PART_is_foreign_file_type(file)) return own;
    const std::vector<tag_t> parts = PART_ask_parts();
    const auto made = std::ranges::find_if(parts, [key = PART_ask_file_key(file), &file](tag_t part) {
        const PART_file_state_s& state = PART_file_state(part);
        return state.translated_from == key && state.translated_stamp == CFI_ask_stamp(file);
    });
    return made == parts.end() ? NULL_TAG : *made;
}

void PART_ensure_parts_fully_loaded(const std::vector<tag_t>& parts) {
    for (const tag_t part : parts)
        if (PART_is_partially_loaded(part)) {
            PART_file_state(part).partly_loaded = false;
            OM::add_follower([part, former = true]() mutable {  // undo brings its former values back
                if (TAG_ask<PART_part>(part)) std::swap(PART_file_state(part).partly_loaded, former);
            });
            follow_others(part);
        }
}

// Undo brings the former revision back, which is then the saved one again.
static void take_as_saved(PART_part* part) {
    OM::add_follower([tag = part->tag(), former = part->GetSavedRevision(), now = part->GetRevision()]() mutable {
        auto* undone = TAG_ask<PART_part>(tag);
        if (undone && undone->GetSavedRevision() == now) undone->SetSavedRevision(former);
        std::swap(former, now);
    });
    part->SetSaved(true);
}

void PART_give_up_changes(tag_t part) { take_as_saved(TAG_ask<PART_part>(part)); }

// What refers to one of them would not find it in the next session, which makes others in their place.
static bool has_unsaved_members(const PART_part& part) {
    for (int number = PART_file_state(part.tag()).last_number + 1; number <= part.GetLastNumber(); ++number)
        if (const auto* member = part.GetMember(number); member && !(member->om_class().options & OM::on_demand))
            return true;
    return false;
}

// Parts that were changed apart may not go together, or follow each other for ever. Then each stays as it was saved,
// and its links wait.
static int follow_or_wait() {
    int error = 0;
    {
        UNDO_change change("", UNDO_hidden);
        error = UPDATE_do_update();
        if (!error) change.keep();
    }
    if (!error) return 0;
    const DUC_hold hold;
    const int other_error = UPDATE_do_update();
    return other_error ? other_error : error;
}

// Else it is only marked as out of date.
static bool has_all_it_uses(const PART_part* part) {
    return std::ranges::all_of(OM_ask_referrers<PART_stub>(part, "part"), [](const PART_stub* stub) {
        return !stub->IsForPart() || stub->GetTarget() || !stub->IsNeeded();
    });
}

// What only follows other parts is no change of the user's: it would follow them again.
static int update_as_saved(const std::vector<tag_t>& unmodified) {
    const int error = UPDATE_is_list_empty() ? 0 : follow_or_wait();
    for (const tag_t tag : unmodified)
        if (auto* part = TAG_ask<PART_part>(tag); part && part->IsModified() && !has_unsaved_members(*part)) {
            take_as_saved(part);
            PART_note_lacking(tag, tag, true);
            PART_file_state(tag).has_followed = has_all_it_uses(part);
        }
    return error;
}
static std::vector<tag_t> ask_unmodified_parts() {
    std::vector<tag_t> parts = PART_ask_parts();
    std::erase_if(parts, PART_ask_modified);
    return parts;
}

void PART_enter(tag_t part, const std::function<void()>& enter) {
    const bool is_behind = PART_is_partially_loaded(part);
    const std::vector<tag_t> unmodified = is_behind ? ask_unmodified_parts() : std::vector<tag_t>();
    enter();
    if (const int error = is_behind ? update_as_saved(unmodified) : 0)
        ERROR_lprintf("%s has not caught up: %s\n", PART_name_for_display(part).c_str(), ERROR_decode(error).c_str());
}

void PART_let_close(const std::function<void()>& close) {
    const std::vector<tag_t> unmodified = ask_unmodified_parts();
    close();
    if (UPDATE_is_list_empty() || UPDATE_ask_waiting_changes().empty()) return;  // nothing but what has gone
    if (const int error = update_as_saved(unmodified))
        ERROR_lprintf("What is left open has not caught up: %s\n", ERROR_decode(error).c_str());
}

static bool is_in_sight(tag_t part) { return part == CONTEXT_ask_root_part() || part == CONTEXT_ask_work_part(); }

// A file that another session is overwriting looks damaged meanwhile.
static int try_to_read(const std::string& file, const std::function<void()>& read, std::string* unknown = nullptr) {
    const int error = PART_try(file, read, unknown);
    if (error != PART_damaged || VAULT_is_managed_name(file)) return error;
    const CFI_turn turn(file);
    return PART_try(file, read, unknown);
}

// ---- Which files are needed ----
// In one pass: hundreds may be missing, as where a whole library is out of reach.
static std::set<std::string> ask_needed_files() {
    std::set<std::string> files;
    for (const tag_t part : PART_ask_parts())
        OM_for_each_referrer<PART_stub>(TAG_ask<PART_part>(part), "part", [&files](const PART_stub* stub) {
            if (stub->IsForPart() && stub->IsNeeded()) files.insert(stub->GetFile());
        });
    return files;
}

namespace {

// One open, of a part and all that it needs. Components wait in a queue, so that no file decides how deep we recurse.
class Opening {
public:
    int open(const std::string& file, KQ_PART_load_status_s& status, std::string& unknown) {
        const int error = try_to_read(
            file, [&] { PART_is_foreign_file_type(file) ? translate(file) : read(file); }, &unknown);
        if (error) return error;
        m_part = m_opened.front();
        return ASSY_ask_load_options().components ? read_components(status) : 0;
    }

    // Of a part that is open and like its file, what others have saved of its components. One that the user has closed
    // is opened, though an assembly has kept it.
    int catch_up(tag_t open, KQ_PART_load_status_s& status) {
        m_part = open;
        want_used_parts(open);
        if (const int error = ASSY_ask_load_options().components ? read_components(status) : 0) return error;
        return m_opened.empty() && m_to_complete.empty() && !PART_was_left(open) ? PART_already_open : 0;
    }

    tag_t ask_part() const { return m_part; }
    bool has_opened() const { return !m_opened.empty(); }

    void tell_of_sources(KQ_PART_load_status_s& status) const {
        for (const tag_t part : m_opened)
            if (const std::string source = PART_take_changed_source(part); !source.empty())
                status.entries.push_back({PART_ask_filename_of_part(part), PART_source_changed, source});
    }

    // Who saves the part that uses one agrees to it.
    void tell_of_older_files(KQ_PART_load_status_s& status) const {
        std::set<std::string> files;
        for (const tag_t part : m_opened)
            for (const PART_stub* stub : OM_ask_referrers<PART_stub>(TAG_ask<PART_part>(part), "part")) {
                const tag_t used = stub->IsForPart() ? OM_ask_object_tag(stub->GetTarget()) : NULL_TAG;
                if (!used || PART_file_state(used).saved_at >= PART_file_state(part).used_saved_at[stub->GetNumber()])
                    continue;
                PART_note_lacking(part, stub->tag(), true);
                files.insert(stub->GetFile());
            }
        for (const std::string& file : files) status.entries.push_back({file, PART_is_older});
    }

    tag_t finish() {
        PART_ensure_parts_fully_loaded(m_to_complete);
        if (!m_to_complete.empty()) OM::add_step({[] {}});  // asked for, so it stays also where nothing had to follow
        for (tag_t part : m_opened) {
            follow_others(part);  // what is partly loaded waits, but has to know it
            CALLBACK_call_list(open_reason(), &part);
        }
        return m_part;
    }

private:
    static PART_part* create(const std::string& file) {
        const std::string name = PART_name_for_display(PART_simple_name, file);
        return PART_create_quietly(name.c_str(), file.c_str(), PART_metric);
    }

    void read(std::string file, std::uint64_t wanted_id = 0) {
        CALLBACK_call_list(PART_load_any_part_reason(), &file);
        if (!PART_lies_in_its_folder(file)) throw Error::Exception(PART_not_found, "a link that leaves its folder");
        const std::string stamp = CFI_ask_stamp(file);
        ZIP_reader container = PART_open_container(file);
        const PART_file_version_s version = PART_note_version(file, container.checksums());
        const std::uint64_t id = PART_read_id(container);
        if (!PART_is_same_id(id, wanted_id)) throw Error::Exception(PART_is_another, "another part");
        const PART_bytes_s bytes{container.read(PART_objects_entry).bytes, container.read(PART_shapes_entry).bytes};
        const auto read_if_there = [&](const char* entry) -> std::string {
            return container.list().contains(entry) ? container.read(entry).bytes : "";
        };
        const std::string source = read_if_there(PART_source_entry), ages = read_if_there(PART_ages_entry);
        ZIP_entries_t folders;
        for (const auto& [name, stats] : container.list())
            if (name.starts_with(PART_folder_prefix)) folders[name] = container.read(name);

        UNDO_change change("Open", UNDO_hidden);
        PART_close(PART_ask_part_of_filename(file));  // what the session has of it is behind
        PART_part* part = create(file);
        OM::add_follower(PART_compare_when_back(part->tag(), true));
        part->SetId(id);
        std::vector<PART_reference_s> others =
            PART_storage::read(part, bytes, [&](const PART_reference_s& other, const std::string& was) {
                return PART_find_reference(other, was, file);
            });
        for (PART_reference_s& other : others)  // the copy may be another component's
            if (!other.unused.empty() && std::ranges::count(others, other.unused, &PART_reference_s::file))
                other.unused.clear();
        std::ranges::copy(others, back_inserter(m_wanted));
        OM::forget_changes_since(part->tag());
        PART_stub::BindAll(part);
        part->SetSaved(true);
        PART_file_state(part->tag()) = {.folders = std::move(folders),
                                        .is_new = false,
                                        .partly_loaded = !m_opened.empty() && ASSY_ask_load_options().partially,
                                        .only_to_copy = m_opened.empty() && ASSY_ask_load_options().only_to_copy,
                                        .version = version,
                                        .stamp = stamp,
                                        .source = source,
                                        .last_number = part->GetLastNumber()};
        note_ages(part->tag(), ages);
        note_stand_ins(part, others);
        for (const PART_reference_s& other : others) note_search(part->tag(), other);
        m_opened.push_back(part->tag());
        change.keep();
    }

    static void note_ages(tag_t part, const std::string& text) {
        PART_file_state_s& state = PART_file_state(part);
        std::istringstream lines(text);
        lines >> state.saved_at;
        int stub = 0;
        for (std::int64_t saved_at = 0; lines >> stub >> saved_at;) state.used_saved_at[stub] = saved_at;
    }

    // Who saves this very part agrees to them, and isn't told again.
    static void note_stand_ins(PART_part* part, const std::vector<PART_reference_s>& others) {
        std::set<std::string> files;
        for (const PART_reference_s& other : others)
            if (!other.missing.empty() || !other.unused.empty()) files.insert(other.file);
        if (files.empty()) return;
        for (const PART_stub* stub : OM_ask_referrers<PART_stub>(part, "part"))
            if (stub->IsForPart() && files.contains(stub->GetFile())) PART_note_lacking(part->tag(), stub->tag(), true);
    }

    // The next session may search elsewhere, so saving keeps what was found.
    static void note_search(tag_t part, const PART_reference_s& found) {
        if (found.searched) PART_note_lacking(part, part, true);
    }

    // Named like the foreign file, or with a number where another part of that name is open. Where nobody may write
    // beside that file, as on a supplier's disc, it gets its place in the default folder.
    static std::string name_part_of(const std::string& file) {
        if (const tag_t part = PART_ask_part_opened_from(file))
            throw Error::Exception(PART_already_open, PART_ask_filename_of_part(part) + " is open");
        const bool is_beside = !VAULT_service().active && !CFI_is_protected(CFI_split_filespec(file).directory);
        const std::string name = PART_strip_suffix(is_beside ? file : PART_get_leaf(file));
        const auto place = [&](const std::string& addition) {
            std::string place;
            if (const int error = PART_place_new(name + addition + "." + CFI_ask_full_extension(CFI_part), &place))
                throw Error::Exception(error, "no part can have that name");
            return place;
        };
        std::string own_file = place("");
        const bool is_taken = PART_ask_part_of_filename(own_file);
        for (int number = 2; is_taken && (PART_ask_part_of_filename(own_file) || PART_file_exists_already(own_file));
             ++number)
            own_file = place("_" + std::to_string(number));
        return own_file;
    }

    void translate(const std::string& file) {
        const PART_translator_s& translator = PART_ask_translator(file);
        if (!PART_file_exists_already(file)) throw Error::Exception(PART_not_found, "not found");
        if (!translator.read) throw Error::Exception(PART_no_translator, "no translator");
        UNDO_change change("Open", UNDO_hidden);
        const tag_t part = create(name_part_of(file))->tag();
        PART_file_state(part).translated_from = PART_ask_file_key(file);
        PART_file_state(part).translated_stamp = CFI_ask_stamp(file);
        PART_file_state(part).source = PART_describe_source(file);
        translator.read(part, file);
        TAG_ask<PART_part>(part)->SetSaved(true);  // the file has it all
        m_opened.push_back(part);
        change.keep();
    }

    // What isn't loaded is looked for again: the user may have named other folders since.
    void want_used_parts(tag_t user) {
        const std::string file = PART_ask_filename_of_part(user);
        for (PART_stub* stub : OM_ask_referrers<PART_stub>(TAG_ask<PART_part>(user), "part")) {
            if (!stub->IsForPart() || !stub->links()) continue;
            PART_reference_s used{stub->GetFile(), stub->GetPartId()};
            if (!stub->GetTarget()) {
                used = PART_find_reference(used, file, file);
                if (used.file != stub->GetFile()) {
                    stub->SetFile(used.file);
                    if (const auto* open = TAG_ask<PART_part>(PART_ask_part_of_filename(used.file)))
                        PART_stub::BindAll(open);
                }
                note_search(user, used);
            }
            m_wanted.push_back(used);
        }
    }

    // Of what is open already, that is read again which is behind its file, unless the user is looking at it.
    void refresh(tag_t open) {
        want_used_parts(open);
        if (PART_is_partially_loaded(open) && !ASSY_ask_load_options().partially) m_to_complete.push_back(open);
        if (std::ranges::count(m_opened, open) || is_in_sight(open) || !PART_is_behind_file(open)) return;
        const std::string file = PART_ask_filename_of_part(open);
        (void)try_to_read(file, [&] { read(file, TAG_ask<PART_part>(open)->GetId()); });  // or the open one serves
    }

    // The error of a file that is open already, or can be. `other` is as in the load status.
    int read_component(const PART_reference_s& wanted, std::string& other) {
        if (const tag_t open = PART_ask_part_of_filename(wanted.file)) {
            if (PART_is_same_id(TAG_ask<PART_part>(open)->GetId(), wanted.id)) {
                refresh(open);
                return 0;
            }
            if (PART_is_new(open)) other = PART_file_state(open).translated_from;
            return PART_is_another;
        }
        const auto read_it = [&] { read(wanted.file, wanted.id); };
        const int error = wanted.sought.empty() ? try_to_read(wanted.file, read_it, &other) : PART_not_found;
        const bool is_mistaken = error == PART_not_found && !wanted.mistaken.empty();
        if (error != PART_is_another && !is_mistaken) return error;
        other = wanted.mistaken;
        return PART_is_another;
    }

    int read_components(KQ_PART_load_status_s& status) {
        std::set<std::string> told;
        std::vector<std::pair<std::string, KQ_PART_load_status_s::Entry>> failed;  // by where the parts have them
        for (std::set<std::pair<std::string, std::uint64_t>> tried; !m_wanted.empty(); m_wanted.pop_front()) {
            if (ABORT_ask_flag_status()) return PART_open_cancelled;
            const PART_reference_s wanted = m_wanted.front();
            if (!wanted.missing.empty() && told.insert(wanted.missing).second)
                status.entries.push_back({wanted.missing, PART_is_elsewhere, wanted.file});
            if (!wanted.unused.empty() && told.insert(wanted.unused).second)
                status.entries.push_back({wanted.unused, PART_is_unused, wanted.file});
            if (!tried.emplace(wanted.file, wanted.id).second) continue;
            std::string other;
            if (const int error = read_component(wanted, other))
                failed.push_back({wanted.file, {wanted.sought.empty() ? wanted.file : wanted.sought, error, other}});
        }
        if (failed.empty()) return 0;
        const std::set<std::string> needed = ask_needed_files();
        for (const auto& [file, entry] : failed)
            if (needed.contains(file)) status.entries.push_back(entry);
        return 0;
    }

    std::deque<PART_reference_s> m_wanted;
    std::vector<tag_t> m_opened, m_to_complete;  // these were open, and partly loaded
    tag_t m_part = NULL_TAG;                     // for which all this is
};

}  // namespace

// ---- Opening ----
static int (*check_opened)(tag_t part) = nullptr;
void PART_check_opened_by(int (*check)(tag_t part)) { check_opened = check; }

int BASE_open_part_quietly(const std::string& name, tag_t* opened, KQ_PART_load_status_s* wanted_status) {
    KQ_PART_load_status_s own_status, &status = wanted_status ? *wanted_status : own_status;
    status = {};
    if (opened) *opened = NULL_TAG;
    std::string file = name, unknown;
    Opening opening;
    int error = PART_create_full_filename(name, &file);
    if (!error) {
        CFI_wait_for_promised(file);
        UNDO_change change("Open", UNDO_hidden);
        const tag_t open = PART_ask_part_opened_from(file);
        CALLBACK_call_list(PART_start_open_reason(), &file);
        error =
            open && !PART_is_behind_file(open) ? opening.catch_up(open, status) : opening.open(file, status, unknown);
        if (!error && check_opened) error = check_opened(opening.ask_part());
        if (!error || !opening.has_opened()) change.keep();  // else only a piece would stay open
        if (error) CALLBACK_call_list(PART_open_failed_reason(), &file);
    }
    if (const std::string other = PART_find_other_kind(file); error == PART_not_found && !other.empty()) {
        file = other;
        error = PART_unknown_kind;
    }
    if (error) {
        status = {true, {{file, error, unknown}}};
        return error;
    }
    tag_t part = opening.finish();
    const std::vector<tag_t> unmodified = ask_unmodified_parts();
    if (opened) *opened = part;
    opening.tell_of_sources(status);
    opening.tell_of_older_files(status);
    if (const int warning = PART_file_state(part).translation_warning) status.entries.push_back({file, warning});
    // What cannot follow its components' changes is no reason to keep the user from the part.
    if (const int failure = update_as_saved(unmodified)) status.entries.push_back({file, failure});
    CALLBACK_call_list(PART_open_complete_reason(), &part);
    return 0;
}

int PART_load(const std::string& file, tag_t* part, KQ_PART_load_status_s* status) {
    const tag_t open = PART_ask_part_of_filename(PART_resolve_file_spec(file));
    if (!open) return BASE_open_part_quietly(file, part, status);
    PART_ensure_parts_fully_loaded({open});
    if (part) *part = open;
    if (status) *status = {};
    return 0;
}

int BASE_open_part(const std::string& file, tag_t* opened, KQ_PART_load_status_s* status) {
    tag_t part = NULL_TAG;
    const int error = BASE_open_part_quietly(file, &part, status);
    if (opened) *opened = part;
    if (error) return error;
    CONTEXT_set_root_part(part);
    return 0;
}
