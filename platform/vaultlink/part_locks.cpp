// A part of the vault is locked from the user's first change until it has none any more: saved, undone or closed. Where
// another session has it, the command is refused.
#include "vaultlink/part_locks.h"

#include <map>
#include <set>

#include "corebase/error.h"
#include "modelstore/members.h"
#include "modelstore/part_file.h"
#include "modelstore/part_follow.h"
#include "modelstore/update.h"
#include "vaultservice/vault.h"

static auto& locked = *new std::map<tag_t, std::string>;  // the files by their parts
static auto& newly_modified = *new std::set<tag_t>;
// Unlocked parts, with those of their revisions that need no lock: they only followed, or the user knows.
static auto& overlooked = *new std::map<tag_t, std::set<std::uint64_t>>;
static auto& complaint = *new std::string;

static void release(tag_t part) {
    newly_modified.erase(part);
    if (const auto lock = locked.extract(part)) ERROR_contain([&] { VAULT_lock(lock.mapped(), false); });
}

// What only follows in an update, or what undo brings back, is no change of the user's.
static bool is_following = false;
static void note_change(tag_t part) {
    if (VAULT_service().active && !is_following && !QDS::OM::is_undoing() && newly_modified.insert(part).second)
        UPDATE_log_entity_to_update(part);  // a deletion alone leaves the update nothing to evaluate
}
static void* follow_part(int, void* data, void*) {
    const auto& [part, modified] = *static_cast<PART_modified_s*>(data);
    if (modified)
        note_change(part);
    else
        release(part);
    return nullptr;
}
static bool is_stored(const PART_member* member) { return !(member->om_class().options & QDS::OM::on_demand); }
// Where the part has only followed so far, it is modified already.
static void note_deletion(const PART_member* member) {
    const PART_part* part = member->GetPart();
    if (part && part->IsModified() && !locked.contains(part->tag()) && is_stored(member)) note_change(part->tag());
}
static void* leave_part(int, void* part, void*) {
    release(*static_cast<tag_t*>(part));
    overlooked.erase(*static_cast<tag_t*>(part));
    return nullptr;
}

static void overlook(tag_t part) { overlooked[part].insert(TAG_ask<PART_part>(part)->GetRevision()); }

// Undo alone leads to an earlier revision than the one that was saved.
static bool is_changed_by_user(const PART_part* part, std::uint64_t revision) {
    const auto found = overlooked.find(part->tag());
    return revision > part->GetSavedRevision() && (found == overlooked.end() || !found->second.contains(revision));
}
static bool is_changed_by_user(tag_t tag) {
    const auto* part = TAG_ask<PART_part>(tag);
    return part && is_changed_by_user(part, part->GetRevision());
}
static void* note_followed(int, void* data, void*) {
    const auto& [part, former_revision] = *static_cast<PART_followed_s*>(data);
    if (VAULT_service().active && !is_changed_by_user(TAG_ask<PART_part>(part), former_revision)) overlook(part);
    return nullptr;
}

// Empty, or why the part can't be changed now. A vault that can't be asked keeps nobody from working: saving asks
// again. After a refusal, the part is changed all the same where it was before, as by undo.
static std::string lock(tag_t part, bool stays_changed) {
    const std::string file = PART_ask_filename_of_part(part), name = PART_get_leaf(file);
    if (locked.contains(part) || !is_changed_by_user(part) || PART_is_new(part) || !VAULT_is_managed_name(file))
        return "";
    std::string obstacle;
    ERROR_contain([&] {
        if (VAULT_lock(file, true)) {
            locked[part] = file;
            if (!VAULT_is_newer(file)) return;
            release(part);
            obstacle =
                "Another session has saved " + name + " since you opened it. " +
                (stays_changed ? "Close it without saving, and open it again." : "\"menu Open\" reads it again.");
        } else if (const std::string other = VAULT_ask_locker(file); !other.empty()) {
            obstacle = name + " is being changed by " + other + ".";
        }
    });
    return obstacle;
}

std::vector<std::string> QDMGR_lock_parts_changed_without_update() {
    for (const auto& [part, revisions] : overlooked)  // where it has followed, it was modified before the change
        if (is_changed_by_user(part)) newly_modified.insert(part);
    std::vector<std::string> obstacles;
    for (const tag_t part : std::exchange(newly_modified, {})) {
        const std::string obstacle = lock(part, true);
        if (obstacle.empty()) continue;
        overlook(part);
        obstacles.push_back(obstacle +
                            (PART_ask_read_only(part) ? " What you have changed in it can't be saved meanwhile." : ""));
    }
    return obstacles;
}

static std::set<tag_t> ask_parts_of(const std::vector<tag_t>& objects) {
    std::set<tag_t> parts;
    for (const tag_t object : objects)
        if (const auto* member = TAG_ask<PART_member>(object); member && member->GetPart() && is_stored(member))
            parts.insert(member->GetPart()->tag());
    return parts;
}

static int lock_changed_parts(const std::vector<tag_t>& changed) {
    if (!VAULT_service().active || std::exchange(is_following, true)) return 0;
    const std::set<tag_t> first_changed = std::exchange(newly_modified, {});
    std::set<tag_t> parts = first_changed;  // after a deletion, the list has nothing else of its part
    parts.merge(ask_parts_of(changed));
    for (const tag_t part : parts) {
        complaint = lock(part, !first_changed.contains(part));
        if (complaint.empty()) continue;
        is_following = false;
        return QDMGR_part_is_locked;
    }
    return 0;
}
static void* end_update(int, void*, void*) {
    if (!std::exchange(is_following, false)) return nullptr;
    for (const tag_t part : ask_parts_of(UPDATE_ask_logged_objects()))
        if (!locked.contains(part)) overlook(part);  // undo and redo bring that back
    return nullptr;
}

static const char* decode(int, const ERROR_text_s*) { return complaint.c_str(); }

[[maybe_unused]] static const bool registered = [] {
    UPDATE_register_evaluator(UPDATE_locks, lock_changed_parts);
    UPDATE_add_end_cb(end_update, nullptr);
    PART_add_part_modified_cb(follow_part, nullptr);
    PART_add_part_followed_cb(note_followed, nullptr);
    PART_add_delete_part_cb(leave_part, nullptr);
    PART_when_member_goes().add(note_deletion);
    ERROR_register_decoder_fn(QDMGR_part_is_locked, 1, decode, nullptr);
    return true;
}();
