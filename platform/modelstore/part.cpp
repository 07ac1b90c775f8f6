#include "modelstore/part.h"

#include <algorithm>
#include <random>
#include <set>

#include "corebase/cfi.h"
#include "corebase/om_cast.h"
#include "modelstore/members.h"
#include "modelstore/part_container.h"
#include "modelstore/part_follow.h"
#include "modelstore/part_names.h"
#include "modelstore/part_table.h"
#include "modelstore/part_unit.h"
#include "modelstore/undisplay.h"
#include "vaultservice/vault.h"

using namespace QDS;

static const OM::Class<PART_part, OM::TaggedObject> part_class{"QDS::PART_part", "QDS::PART", 1};
static const OM::Class<PART_member, OM::TaggedObject> member_class{"QDS::PART_member", "QDS::PART", 2,
                                                                   OM::abstract_class};
static const OM::Class<PART_occurrence, PART_member> occurrence_class{"QDS::PART_occurrence", "QDS::PART", 4,
                                                                      OM::abstract_class};

// With the closed ones that undo can bring back.
static auto& parts = *new std::vector<tag_t>;
static auto& parts_by_file = *new std::unordered_multimap<std::string, tag_t>;

// ---- Callbacks ----
static const char create_reason[] = "PART_create_part_reason", delete_reason[] = "PART_delete_part_reason",
                  start_delete_reason[] = "PART_start_delete_part_reason", modified_reason[] = "PART_modified_reason",
                  followed_reason[] = "PART_followed_reason";

CALLBACK_registered_fn_s* PART_add_create_part_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(CALLBACK_add_reason(create_reason), function, client);
}
CALLBACK_registered_fn_s* PART_add_start_delete_part_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(CALLBACK_add_reason(start_delete_reason), function, client);
}
CALLBACK_registered_fn_s* PART_add_delete_part_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(CALLBACK_add_reason(delete_reason), function, client);
}
CALLBACK_registered_fn_s* PART_add_part_modified_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(CALLBACK_add_reason(modified_reason), function, client);
}
CALLBACK_registered_fn_s* PART_add_part_followed_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(CALLBACK_add_reason(followed_reason), function, client);
}

std::uint64_t PART_draw_id() {
    static std::random_device chance;
    return std::uniform_int_distribution<std::uint64_t>(1)(chance);
}

// ---- Coming and going ----
PART_part* PART_create_quietly(const char* name, const char* file, PART_units_t units) {
    static std::random_device chance;
    PART_follow_context();
    auto* part = OM_create_object<PART_part>();
    part->m_last.stamp = std::uniform_int_distribution<int>()(chance);
    part->m_units = units;
    part->m_id = PART_draw_id();
    part->SetFile(name, file);
    parts.push_back(part->tag());
    return part;
}

tag_t PART_create(const char* name, const char* file, PART_units_t units) {
    tag_t part = PART_create_quietly(name, file, units)->tag();
    CALLBACK_call_list(CALLBACK_add_reason(create_reason), &part);
    return part;
}

static std::vector<PART_forgetful*>& forgetful() {
    static auto& tables = *new std::vector<PART_forgetful*>;
    return tables;
}
PART_forgetful::PART_forgetful() { forgetful().push_back(this); }

static std::set<std::string> ask_paths(const std::string& file) {
    return {PART_tidy_path(file), PART_ask_file_key(file)};
}

// No undo can bring it back now.
PART_part::~PART_part() {
    std::erase(parts, tag());
    for (const std::string& path : ask_paths(m_file)) {
        auto [entry, end] = parts_by_file.equal_range(path);
        while (entry != end) entry = entry->second == tag() ? parts_by_file.erase(entry) : std::next(entry);
    }
    for (PART_forgetful* table : forgetful()) table->forget(tag());
}

static bool is_only_open_part(tag_t part) {
    static std::size_t first = 0;  // where an open one was found last: closing many doesn't pass all each time
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const std::size_t at = (first + i) % parts.size();
        if (parts[at] == part || !TAG_ask_pointer_of_tag(parts[at])) continue;
        first = at;
        return false;
    }
    return true;
}

void PART_close(tag_t part) {
    if (!TAG_ask<PART_part>(part)) return;
    if (is_only_open_part(part)) CALLBACK_call_list(CALLBACK_add_reason("PART_pre_part_close_all_reason"), nullptr);
    CALLBACK_call_list(CALLBACK_add_reason("PART_start_close_part_reason"), &part);
    CALLBACK_call_list(CALLBACK_add_reason(start_delete_reason), &part);
    CALLBACK_call_list(CALLBACK_add_reason(delete_reason), &part);
    CONTEXT_leave(part);
    QDS::Part::Context::TellOfUndisplay({part, false});
    OM::add_step({PART_compare_when_back(part, false)});
    OM_delete_object(TAG_ask_pointer_of_tag(part));
    CONTEXT_restore(CONTEXT_ask_user_root_part_context());  // the work component may have lain below it
    QDS::Part::Context::TellOfUndisplay({part, true});
}

std::vector<tag_t> PART_ask_parts() {
    std::vector<tag_t> open;
    std::ranges::copy_if(parts, back_inserter(open), TAG_ask_pointer_of_tag);
    return open;
}
int PART_ask_num_parts() { return static_cast<int>(std::ranges::count_if(parts, TAG_ask_pointer_of_tag)); }
tag_t PART_cycle_parts_in_world(tag_t previous) {
    const auto next = std::find_if(std::ranges::upper_bound(parts, previous), parts.end(), TAG_ask_pointer_of_tag);
    return next == parts.end() ? NULL_TAG : *next;
}

// ---- Names and units ----
std::string PART_tidy_path(const std::string& file) {
    const std::filesystem::path path = file.empty() ? "" : CFI_ask_path(file);
    return path.empty() ? file : path.lexically_normal().string();
}

std::string PART_ask_file_key(const std::string& file) {
    const std::filesystem::path path = PART_tidy_path(file);
    std::error_code error;
    const std::filesystem::path real = path.is_absolute() ? weakly_canonical(path, error) : path;
    return error ? path.string() : real.string();
}

void PART_part::SetFile(const std::string& name, const std::string& file) {
    if (!m_file.empty()) std::erase_if(parts_by_file, [&](const auto& entry) { return entry.second == tag(); });
    m_name = VAULT_is_managed_name(file) ? PART_get_leaf(file) : name;  // with its revision
    m_file = file;
    if (!file.empty())
        for (const std::string& path : ask_paths(file)) parts_by_file.emplace(path, tag());
}

static tag_t find_part(const std::string& path) {
    for (auto [entry, end] = parts_by_file.equal_range(path); entry != end; ++entry)
        if (const auto* part = TAG_ask_pointer_of_tag(entry->second); part && !part->is_being_deleted())
            return part->tag();
    return NULL_TAG;
}
tag_t PART_ask_part_of_filename(const std::string& file) {
    const tag_t part = find_part(PART_tidy_path(file));  // which asks no disk
    return part ? part : find_part(PART_ask_file_key(file));
}

std::string PART_ask_filename_of_part(tag_t part) {
    const auto* found = TAG_ask<PART_part>(part);
    return found ? found->GetFile() : "";
}
std::string PART_name_for_display(tag_t part) { return OM_ask_user_name(part); }

int PART_ask_units(tag_t part) {
    const auto* found = TAG_ask<PART_part>(part);
    return found ? found->GetUnits() : PART_metric;
}
double PART_ask_millimetres(tag_t part) { return PART_ask_units(part) == PART_english ? PART_inch : 1; }
double PART_ask_scale(tag_t from, tag_t to) { return PART_ask_millimetres(from) / PART_ask_millimetres(to); }

// ---- Revisions ----
static void tell_modified(const PART_part& part) {
    PART_modified_s data{part.tag(), part.IsModified()};
    CALLBACK_call_list(CALLBACK_add_reason(modified_reason), &data);
}

void PART_part::SetRevision(std::uint64_t revision) {
    const bool was_modified = IsModified();
    m_revision = revision;
    if (IsModified() != was_modified) tell_modified(*this);
}

void PART_part::SetSavedRevision(std::uint64_t revision) {
    const bool was_modified = IsModified();
    m_saved_revision = revision;
    if (IsModified() != was_modified) tell_modified(*this);
}

// As an attribute, the revision would put the part on the update list, and every update would walk all its members.
void PART_part::on_modified() {
    static std::uint64_t last_revision = 1;
    if (m_transient || is_being_deleted() || OM::is_undoing()) return;
    if (m_revision_logged < OM::current_mark)
        OM::add_follower([tag = tag(), revision = m_revision,
                          logged = std::exchange(m_revision_logged, OM::current_mark)]() mutable {
            auto* part = static_cast<PART_part*>(TAG_ask_pointer_of_tag(tag));
            if (!part) return;
            std::swap(part->m_revision_logged, logged);
            part->SetRevision(std::exchange(revision, part->m_revision));
        });
    SetRevision(++last_revision);
}

void PART_follow(tag_t tag, const std::function<void()>& follow) {
    const auto* part = TAG_ask<PART_part>(tag);
    PART_followed_s data{tag, part->GetRevision()};
    follow();
    if (part->GetRevision() != data.former_revision) CALLBACK_call_list(CALLBACK_add_reason(followed_reason), &data);
}

bool PART_ask_modified(tag_t part) {
    const auto* found = TAG_ask<PART_part>(part);
    return found && found->IsModified();
}
bool PART_set_transient_mod(tag_t part) {
    auto* found = TAG_ask<PART_part>(part);
    return found && found->SetTransient(true);
}
void PART_clear_transient_mod(tag_t part) {
    if (auto* found = TAG_ask<PART_part>(part)) found->SetTransient(false);
}

// ---- Members ----
void PART_member::SetPart(PART_part* part) {
    if (!part) return;
    ++part->m_last.number;
    Join(part, part->m_last);
    on_modified();
    PART_when_member_made().tell(this);
}
PART_member_listeners& PART_when_member_made() {
    static auto& listeners = *new PART_member_listeners;
    return listeners;
}
PART_member_listeners& PART_when_member_goes() {
    static auto& listeners = *new PART_member_listeners;
    return listeners;
}

void PART_member::Join(PART_part* part, PART_identity identity) {
    m_part = part;
    m_identity = identity;
    part->m_members[identity.number] = tag();
}

// No undo can bring it back now.
PART_member::~PART_member() {
    if (!m_part) return;
    const auto entry = m_part->m_members.find(GetNumber());
    if (entry != m_part->m_members.end() && entry->second == tag()) m_part->m_members.erase(entry);
}

void PART_member::on_modified() {
    if (is_being_deleted()) PART_when_member_goes().tell(this);
    if (m_part && !(om_class().options & OM::on_demand)) m_part->on_modified();
}

void PART_member::on_reference_deleted(Object*, OM::AttributeId attribute, Object*, int*) {
    if (attribute == m_part.id()) OM_delete_object(this);
}

PART_member* PART_part::GetMember(int number) const {
    const auto found = m_members.find(number);
    return found == m_members.end() ? nullptr : static_cast<PART_member*>(TAG_ask_pointer_of_tag(found->second));
}
tag_t PART_ask_member(tag_t part, int number) {
    const auto* found = TAG_ask<PART_part>(part);
    return found ? OM_ask_object_tag(found->GetMember(number)) : NULL_TAG;
}

tag_t PART_ask_part_of_object(tag_t object) {
    if (OM_cast_tag<PART_part>(object)) return object;
    const auto* member = OM_cast_tag<PART_member>(object);
    return member ? OM_ask_object_tag(member->GetPart()) : NULL_TAG;
}
