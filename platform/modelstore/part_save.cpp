#include <algorithm>
#include <chrono>
#include <list>
#include <map>
#include <set>
#include <sstream>

#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/text.h"
#include "modelstore/duc.h"
#include "modelstore/part_close.h"
#include "modelstore/part_container.h"
#include "modelstore/part_events.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_source.h"
#include "modelstore/part_storage.h"
#include "modelstore/part_turns.h"
#include "modelstore/stub.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"
#include "vaultservice/vault.h"

using namespace QDS;

// ---- Events ----
static int saved_reason() { return CALLBACK_add_reason("PART_save_part_reason"); }
static int saved_as_reason() { return CALLBACK_add_reason("PART_save_as_part_reason"); }
int PART_start_save_reason() { return CALLBACK_add_reason("PART_start_save_reason"); }
int PART_start_save_as_reason() { return CALLBACK_add_reason("PART_start_save_as_reason"); }
int PART_pre_save_as_reason() { return CALLBACK_add_reason("PART_pre_save_as_reason"); }
int PART_post_save_as_reason() { return CALLBACK_add_reason("PART_post_save_as_reason"); }

CALLBACK_registered_fn_s* PART_add_save_part_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(saved_reason(), function, client);
}
CALLBACK_registered_fn_s* PART_add_save_as_part_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(saved_as_reason(), function, client);
}

static void tell(int reason, tag_t part) {
    ERROR_contain([&] { CALLBACK_call_list(reason, &part); });  // no listener may keep the user's work from the disk
}

// ---- Writing ----
// An update that fails half-way leaves nothing behind that the file would get.
static int update_or_take_back() {
    UNDO_change change("", UNDO_hidden);
    const int error = UPDATE_do_update();
    if (!error) change.keep();
    return error;
}

// Parts that were changed apart may follow each other for ever. That keeps nobody's work from the disk: as when they
// are opened, their links wait.
static int bring_up_to_date() {
    if (UPDATE_is_list_empty() && UPDATE_is_delete_list_empty()) return 0;
    if (const int error = update_or_take_back(); error != UPDATE_in_circles) return error;
    const DUC_hold hold;
    return update_or_take_back();
}

std::vector<std::string> PART_ask_files_in_use(tag_t part) {
    std::vector<std::string> files;
    for (const PART_stub* stub : OM_ask_referrers<PART_stub>(TAG_ask_pointer_of_tag(part), "part"))
        if (stub->IsForPart() && stub->IsNeeded()) files.push_back(stub->GetFile());
    return files;
}

static VAULT_description_s describe(const PART_part* part, const std::string& name) {
    VAULT_description_s description{name, PART_ask_files_in_use(part->tag())};
    std::erase_if(description.uses, std::not_fn(VAULT_is_managed_name));
    return description;
}

static std::string write_id(std::uint64_t id) {
    return UString::format("%016llx", static_cast<unsigned long long>(id)).to_locale();
}

// What another session has saved since the checks is not replaced either.
static void check_again(const PART_part* part, bool has_new_file) {
    if (has_new_file && PART_file_exists_already(part->GetFile())) throw Error::Exception(PART_file_exists, "exists");
    if (!has_new_file && PART_is_file_changed(part->tag())) throw Error::Exception(PART_out_of_step, "changed");
}

// Later than the last save, though a clock may have been ahead then.
static std::int64_t ask_time_of_save(tag_t part) {
    using namespace std::chrono;
    const std::int64_t now = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    return std::max(now, PART_file_state(part).saved_at + 1);
}

// As part_container.h has them, a line for each.
static std::string write_ages(const PART_part* part, std::int64_t now) {
    PART_file_state_s& state = PART_file_state(part->tag());
    std::ostringstream text;
    text << now;
    for (const PART_stub* stub : OM_ask_referrers<PART_stub>(part, "part"))
        if (stub->IsForPart() && stub->IsNeeded()) {
            std::int64_t& known = state.used_saved_at[stub->GetNumber()];
            if (const tag_t used = OM_ask_object_tag(stub->GetTarget())) known = PART_file_state(used).saved_at;
            text << '\n' << stub->GetNumber() << ' ' << known;
        }
    return text.str();
}

static ZIP_entries_t make_entries(PART_part* part, std::int64_t now) {
    auto [objects, shapes] = PART_storage::write(part, PART_tidy_path(part->GetFile()));
    const PART_file_state_s& state = PART_file_state(part->tag());
    ZIP_entries_t entries = state.folders;
    entries[PART_objects_entry].bytes = std::move(objects);
    entries[PART_shapes_entry].bytes = std::move(shapes);
    entries[PART_ages_entry].bytes = write_ages(part, now);
    if (!state.source.empty()) entries[PART_source_entry].bytes = state.source;
    return entries;
}

static int write(PART_part* part, int start_reason, const std::string& name, bool has_new_file) {
    const std::string file = part->GetFile();
    if (VAULT_service().active && VAULT_service().native_mode && !VAULT_is_managed_name(file)) return PART_unmanaged;
    tell(start_reason, part->tag());
    PART_file_state_s& state = PART_file_state(part->tag());
    const std::int64_t now = ask_time_of_save(part->tag());
    std::uint64_t id = 0;
    const int error = PART_try(file, [&] {
        ZIP_entries_t entries = make_entries(part, now);
        const VAULT_description_s description = describe(part, name);
        std::optional<CFI_turn> turn;
        if (!VAULT_is_managed_name(file)) turn.emplace(file);
        const bool is_copy = has_new_file && !PART_is_new(part->tag());
        id = is_copy ? PART_draw_id() : part->GetId();
        if (turn) check_again(part, has_new_file);  // the vault sees to that itself
        entries[PART_id_entry].bytes = write_id(id);
        state.version = PART_write_container(file, entries, &description);
    });
    if (error) return error;
    part->SetId(id);
    state.saved_at = now;
    state.is_new = state.may_come_back = false;
    state.last_number = part->GetLastNumber();
    state.lacking.clear();
    part->SetSaved(true);
    return 0;
}

int PART_write_aside(tag_t tag, const std::string& file) {
    auto* part = TAG_ask<PART_part>(tag);
    return PART_try(file, [&] {
        ZIP_entries_t entries = make_entries(part, ask_time_of_save(tag));
        entries[PART_id_entry].bytes = write_id(part->GetId());
        PART_write_container(file, entries);
    });
}

// A new item of the vault is called like its part, or by its number when that part was another item's.
static std::string ask_item_name(const PART_part& part) {
    const std::string& file = part.GetFile();
    return VAULT_is_managed_name(file) ? PART_get_stripped_leaf(file) : part.GetUserObjectName();
}

static int write_and_tell(tag_t tag) {
    auto* part = TAG_ask<PART_part>(tag);
    const int error = write(part, PART_start_save_reason(), ask_item_name(*part), PART_is_new(tag));
    if (!error) tell(saved_reason(), tag);
    return error;
}

// 0, or why the part can't be saved now.
static int check(tag_t tag) {
    const auto* part = TAG_ask<PART_part>(tag);
    if (!part || part->GetFile().empty()) return PART_has_no_file;
    if (PART_is_new(tag) && PART_file_exists_already(part->GetFile())) return PART_file_exists;
    if (VAULT_is_managed_name(part->GetFile()) && VAULT_is_locked_by_another(part->GetFile()))
        return PART_in_other_hands;
    if (PART_ask_read_only(tag)) return PART_read_only;
    const bool is_missed = PART_is_file_gone(tag) && !PART_file_state(tag).may_come_back;
    return is_missed || PART_is_file_changed(tag) ? PART_out_of_step : 0;
}

int PART_save(tag_t part) {
    if (const int error = bring_up_to_date()) return error;
    const int error = check(part);
    return error ? error : write_and_tell(part);
}

// ---- Several parts ----
// Each before those that refer to it: what was saved when the session is killed must fit together.
static std::vector<tag_t> sort_by_reference(const std::vector<tag_t>& parts) {
    const std::set<tag_t> wanted(parts.begin(), parts.end());
    std::set<tag_t> seen, done;
    std::vector<tag_t> sorted, waiting = parts;  // sorted from the users down; the last one waiting comes first
    while (!waiting.empty()) {
        const tag_t part = waiting.back();
        if (seen.insert(part).second) {
            for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(part)))
                if (const tag_t user = OM_ask_object_tag(stub->GetPart()); !seen.contains(user))
                    waiting.push_back(user);
            continue;
        }
        waiting.pop_back();
        if (done.insert(part).second && wanted.contains(part)) sorted.push_back(part);
    }
    return {sorted.rbegin(), sorted.rend()};
}

// In the order of their names, or two sessions could wait for each other. Each keeps a file open; beyond so many parts
// another session may come between the check of them all and the writing of one, which then fails alone.
std::list<CFI_turn> PART_take_turns(const std::vector<tag_t>& parts) {
    constexpr std::size_t most = 400;
    std::set<std::string> files;
    for (const tag_t part : parts)
        if (const std::string file = PART_ask_filename_of_part(part); !file.empty() && !VAULT_is_managed_name(file))
            files.insert(PART_ask_file_key(file));
    std::list<CFI_turn> turns;
    for (const std::string& file : files)
        if (turns.size() < most) turns.emplace_back(file);
    return turns;
}

void PART_note_lacking(tag_t part, tag_t object, bool is_lacking) {
    std::set<tag_t>& lacking = PART_file_state(part).lacking;
    if (is_lacking)
        lacking.insert(object);
    else
        lacking.erase(object);
}
bool PART_is_lacking(tag_t part, tag_t object) { return PART_file_state(part).lacking.contains(object); }

static bool holds_work(tag_t part) { return PART_ask_modified(part) || PART_is_new(part); }
bool PART_needs_saving(tag_t part) { return holds_work(part) || PART_is_lacking(part, part); }

static bool was_only_looked_at(tag_t part) {
    const PART_file_state_s& state = PART_file_state(part);
    return state.is_new && !PART_ask_modified(part) &&
           (part != CONTEXT_ask_root_part() || !state.translated_from.empty());
}

std::vector<tag_t> PART_ask_parts_to_save() {
    std::vector<tag_t> parts = PART_ask_parts(), wanted = parts;
    std::erase_if(wanted, was_only_looked_at);
    std::set<tag_t> known(wanted.begin(), wanted.end());
    for (std::size_t i = 0; i < wanted.size(); ++i)  // and what they need
        for (const tag_t used : PART_ask_used_parts(wanted[i]))
            if (known.insert(used).second) wanted.push_back(used);
    std::erase_if(parts, [&](tag_t part) { return !known.contains(part); });
    return parts;
}

// The parts that refer to something that this one's file doesn't have yet.
static std::vector<tag_t> ask_waiting_users(tag_t part) {
    const auto is_new = [&](const PART_stub* stub) {
        const auto* member = dynamic_cast<const PART_member*>(stub->GetTarget());
        return member && member->GetNumber() > PART_file_state(part).last_number && stub->IsNeeded();
    };
    std::vector<tag_t> users;
    for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(part)))
        if ((PART_is_new(part) && stub->IsNeeded()) ||
            std::ranges::any_of(OM_ask_referrers<PART_stub>(stub, "target_part"), is_new))
            users.push_back(OM_ask_object_tag(stub->GetPart()));
    return users;
}

// What other users of the vault would miss. Programs may write such files, for translators say.
static bool is_outside_vault(tag_t part) {
    return VAULT_service().active && !VAULT_is_managed_name(PART_ask_filename_of_part(part));
}

static const ERROR_texts texts{{PART_not_to_be_replaced, "You did not want the macro to replace its file."}};

using MayReplace = std::function<bool(const std::string& file)>;
static MayReplace& may_replace() {
    static auto& may_replace = *new MayReplace([](auto&) { return true; });
    return may_replace;
}
void PART_ask_before_replacing(MayReplace asked) { may_replace() = std::move(asked); }

static std::set<tag_t> ask_which_to_keep(const std::vector<tag_t>& wanted) {
    std::set<tag_t> kept;
    for (const tag_t part : wanted)
        if (!PART_is_new(part) && !may_replace()(PART_ask_filename_of_part(part))) kept.insert(part);
    return kept;
}

// All are checked before the first is written.
Part::SaveFailure PART_save_modified(const std::vector<tag_t>& parts, const std::optional<std::set<tag_t>>& left_out) {
    const int update_error = bring_up_to_date();  // which may modify more of them
    std::vector<tag_t> wanted = sort_by_reference(parts);
    std::erase_if(wanted, std::not_fn(PART_needs_saving));
    const std::set<tag_t> kept = ask_which_to_keep(wanted);
    const std::list<CFI_turn> turns = PART_take_turns(wanted);

    const auto ask_error = [&](tag_t part) -> int {
        if (update_error) return update_error;
        if (is_outside_vault(part)) return PART_unmanaged;
        return kept.contains(part) ? PART_not_to_be_replaced : check(part);
    };
    std::erase_if(wanted, [&](tag_t part) { return !holds_work(part) && ask_error(part); });  // the next opening has it
    std::map<tag_t, int> errors;
    Part::SaveFailure outcome;
    for (const tag_t part : wanted)
        if (const int error = ask_error(part)) {
            errors[part] = error;
            outcome.failed.emplace_back(part, error);
        }
    const auto is_known = [&](const auto& failure) { return left_out->contains(failure.first); };
    if (left_out && !std::ranges::all_of(outcome.failed, is_known)) return outcome;

    outcome.failed.clear();
    for (const tag_t part : wanted) {
        if (!errors.contains(part)) errors[part] = write_and_tell(part);
        if (!errors[part]) {
            outcome.saved.push_back(part);
            continue;
        }
        outcome.failed.emplace_back(part, errors[part]);
        if (left_out)
            for (const tag_t user : ask_waiting_users(part)) errors.emplace(user, PART_held_back);
    }
    return outcome;
}

// ---- Under another name ----
static int write_foreign(tag_t part, const std::string& file) {
    const PART_translator_s& translator = PART_ask_translator(file);
    const int error = translator.write ? PART_try(file, [&] { translator.write(part, file); }) : PART_no_translator;
    if (!error) PART_catch_up_with_source(part, file);
    PART_file_state_s& state = PART_file_state(part);
    if (!error && state.translated_from == PART_ask_file_key(file)) {
        state.translated_stamp = CFI_ask_stamp(file);
        // It was the only copy, and may now lack what is hidden, or what undo brings back.
        if (state.is_new) TAG_ask<PART_part>(part)->SetSaved(false);
    }
    return error;
}

// Closed parts too, which undo may bring back.
static void tell_referrers(const PART_part* part) {
    for (const OM::Link* link = part->links(); link; link = link->next())
        if (auto* stub = dynamic_cast<PART_stub*>(&link->holder->owner()); stub && stub->GetTarget() == part) {
            stub->SetFile(part->GetFile());
            stub->NotePartId();
            if (stub->GetPart() && stub->links()) stub->GetPart()->SetSaved(false);
        }
    PART_stub::BindAll(part);
}

std::function<void()> PART_remember_files() {
    struct Former {
        tag_t part;
        std::string name, file, translated_from;
        std::uint64_t saved_revision, id;
        PART_file_version_s version;
        bool is_new, read_only;
        int last_number;
        std::int64_t saved_at;
    };
    std::vector<Former> parts;
    for (const tag_t tag : PART_ask_parts()) {
        const auto* part = TAG_ask<PART_part>(tag);
        const PART_file_state_s& state = PART_file_state(tag);
        parts.push_back({tag, part->GetUserObjectName(), part->GetFile(), state.translated_from,
                         part->GetSavedRevision(), part->GetId(), state.version, state.is_new,
                         PART_ask_facts(tag).read_only, state.last_number, state.saved_at});
    }
    return [parts] {
        for (const Former& former : parts)
            if (auto* part = TAG_ask<PART_part>(former.part); part && part->GetFile() != former.file) {
                part->SetFile(former.name, former.file);
                part->SetId(former.id);
                part->SetSaved(false);
                tell_referrers(part);
                PART_file_state_s& state = PART_file_state(former.part);
                state.translated_from = former.translated_from;
                state.version = former.version;
                state.is_new = former.is_new;
                state.last_number = former.last_number;
                state.saved_at = former.saved_at;
                PART_facts(former.part).read_only = former.read_only;
            }
        for (const Former& former : parts)
            if (PART_ask_modified(former.part))
                TAG_ask<PART_part>(former.part)->SetSavedRevision(former.saved_revision);
    };
}

int PART_save_as(tag_t tag, const std::string& name) {
    std::string file;
    if (const int error = PART_create_full_filename(name, &file)) return error;
    if (const int error = bring_up_to_date()) return error;
    auto* part = TAG_ask<PART_part>(tag);
    if (!part) return PART_has_no_file;
    if (PART_is_foreign_file_type(file)) return write_foreign(tag, file);
    if (const tag_t other = PART_ask_part_of_filename(file); PART_file_exists_already(file) || (other && other != tag))
        return PART_file_exists;

    const std::string old_name = part->GetUserObjectName(), old_file = part->GetFile();
    const bool was_item = VAULT_is_managed_name(old_file) && PART_file_exists_already(old_file);
    const std::string item_name = was_item ? PART_get_stripped_leaf(file) : ask_item_name(*part);
    part->SetFile(PART_name_for_display(PART_simple_name, file), file);
    if (const int error = write(part, PART_start_save_as_reason(), item_name, true)) {
        part->SetFile(old_name, old_file);
        return error;
    }
    PART_facts(tag).read_only = false;
    PART_file_state(tag).translated_from.clear();
    tell_referrers(part);
    PART_renamed_s names{old_file, file};
    ERROR_contain([&] { CALLBACK_call_list(PART_post_rename_part_reason(), &names); });
    bring_up_to_date();  // formulas with the new name; else it would wait for a change that has nothing to do with it
    tell(saved_as_reason(), tag);
    return 0;
}
