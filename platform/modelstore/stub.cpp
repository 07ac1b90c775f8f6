#include "modelstore/stub.h"

#include <algorithm>

#include "modelstore/part_names.h"
#include "modelstore/part_storage.h"
#include "modelstore/update.h"
#include "modelstore/update_undone.h"

using namespace QDS;

static const OM::Class<PART_stub, PART_member> stub_class{"QDS::OM::Stub", "QDS::PART", 3,
                                                          OM::ordinary | OM::on_demand};

static auto& stubs_by_file = *new std::unordered_multimap<std::string, tag_t>;  // that once stood for it

static bool is_on_demand(const OM::Object& object) { return object.om_class().options & OM::on_demand; }

PART_stub* PART_stub::For(PART_part* holder, Object* target) {
    // Its part has to be saved with it, or nobody finds it again.
    if (auto* occurrence = dynamic_cast<PART_occurrence*>(target);
        occurrence && !PART_storage::is_known_elsewhere(occurrence))
        occurrence->GetPart()->on_modified();
    if (const auto found = holder->m_stubs.find(target->tag()); found != holder->m_stubs.end())
        if (auto* stub = TAG_ask<PART_stub>(found->second); stub && stub->m_target == target) return stub;

    const auto* member = dynamic_cast<PART_member*>(target);
    PART_stub* target_part = member ? For(holder, member->GetPart()) : nullptr;
    auto* stub = OM_create_object<PART_stub>();
    stub->SetPart(holder);
    stub->m_target_part = target_part;
    if (member)
        stub->m_target_identity = member->GetIdentity();
    else
        stub->SetFile(dynamic_cast<PART_part&>(*target).GetFile());
    stub->Point(target);
    stub->NotePartId();
    OM::made_on_demand(*stub);
    return stub;
}

std::vector<PART_stub*> PART_stub::Of(const PART_part* part) {
    std::vector<PART_stub*> stubs;
    if (!part) return stubs;
    for (const tag_t tag : part->m_known_by)
        if (auto* stub = TAG_ask<PART_stub>(tag); stub && stub->m_target == part) stubs.push_back(stub);
    return stubs;
}

std::string PART_stub::GetUserObjectName() const {
    return m_target ? OM_ask_user_name(m_target->tag()) : PART_name_for_display(PART_simple_name, GetFile());
}

const std::string& PART_stub::GetFile() const { return m_target_part ? m_target_part->m_file : m_file; }
bool PART_stub::IsBroken() const { return !m_target && m_target_part && m_target_part->m_target; }

void PART_stub::SetFile(const std::string& file) {
    m_file = file;
    const std::string key = PART_ask_file_key(file);
    stubs_by_file.emplace(key, tag());
    if (!m_target || PART_ask_file_key(static_cast<PART_part&>(*m_target).GetFile()) == key) return;
    m_target = nullptr;  // it waits for another part now
    for (PART_stub* of_member : OM_ask_referrers<PART_stub>(this, "target_part")) of_member->m_target = nullptr;
}

void PART_stub::NotePartId() {
    const auto* part = IsForPart() ? static_cast<PART_part*>(GetTarget()) : nullptr;
    if (part && part->GetId() != m_part_id) m_part_id = part->GetId();  // else each save would be news to the followers
}

// ---- Finding the target ----
void PART_stub::Point(Object* target) {
    if (m_target == target) return;
    m_target = target;
    if (!target) return;
    const bool is_new = std::exchange(GetPart()->m_stubs[target->tag()], tag()) != tag();
    if (is_new && IsForPart()) static_cast<PART_part*>(target)->m_known_by.push_back(tag());
}

PART_member* PART_stub::FindIn(const PART_part& part) const {
    PART_member* member = part.GetMember(m_target_identity->number);
    return member && member->GetIdentity() == m_target_identity.get() ? member : nullptr;
}

void PART_stub::Bind() {
    if (m_target) return;
    if (IsForPart()) {
        auto* part = TAG_ask<PART_part>(PART_ask_part_of_filename(m_file));
        if (part && PART_is_same_id(part->GetId(), m_part_id)) Point(part);
        return;
    }
    m_target_part->Bind();
    const auto* part = static_cast<PART_part*>(m_target_part->GetTarget());
    if (PART_member* member = part ? FindIn(*part) : nullptr) Point(member);
}

void PART_stub::BindAll(const PART_part* part) {
    for (auto [entry, end] = stubs_by_file.equal_range(PART_ask_file_key(part->GetFile())); entry != end; ++entry) {
        auto* stub = TAG_ask<PART_stub>(entry->second);
        if (!stub) continue;
        stub->Bind();
        for (PART_stub* of_member : OM_ask_referrers<PART_stub>(stub, "target_part")) of_member->Bind();
    }
}

void PART_stub::loaded() {
    if (m_target_part && !m_target_part->IsForPart()) OM::Archive::refuse("a link leads to no part");
    if (IsForPart()) SetFile(m_file);
    Bind();
}

bool PART_stub::outlives_undo() {
    if (!GetPart() || (IsForPart() && m_target_identity->number)) return false;
    Bind();
    return true;
}

// Occurrences go with what they show, but wait for a part that is only closed.
void PART_stub::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    if (attribute == m_target_part.id()) return OM_delete_object(this);
    if (attribute != m_target.id()) return PART_member::on_reference_deleted(holder, attribute, referenced, action);
    if (IsForPart() || static_cast<PART_member*>(referenced)->GetPart()->is_being_deleted()) return;
    for (PART_occurrence* occurrence : OM_ask_referrers<PART_occurrence>(this, "prototype"))
        OM_delete_object(occurrence);
}

// ---- Who refers to it ----
bool PART_has_left(const PART_occurrence* occurrence) {
    for (const PART_occurrence* parent; (parent = occurrence->GetParent()); occurrence = parent)
        if (parent->GetPrototype() && !occurrence->GetShown()) return true;
    return false;
}

// A pick makes one, too, which is saved only once something refers to it.
static bool is_saved(const PART_occurrence* occurrence) {
    return PART_storage::is_known_elsewhere(occurrence) ||
           std::ranges::any_of(occurrence->referrers(), [](const OM::Referrer& reference) {
               const auto* inner = dynamic_cast<const PART_occurrence*>(reference.object);
               return !inner || is_saved(inner);
           });
}

bool PART_stub::IsNeeded() const {
    return std::ranges::any_of(referrers(), [this](const OM::Referrer& reference) {
        const auto* of_member = dynamic_cast<const PART_stub*>(reference.object);
        if (of_member && of_member->GetTargetPart() == this) return of_member->IsNeeded();
        const auto* occurrence = dynamic_cast<const PART_occurrence*>(reference.object);
        return !occurrence || (!PART_has_left(occurrence) && is_saved(occurrence));
    });
}

// ---- Changes travel from a prototype through stubs and occurrences to their users ----
static void spread(const OM::Object& changed, bool is_known, int depth = 0) {
    constexpr int deepest = 1000;  // only hostile files make circles
    for (const OM::Link* link = changed.links(); link && depth < deepest; link = link->next()) {
        OM::Object& holder = link->holder->owner();
        if (!is_on_demand(holder) || holder.is_being_deleted()) continue;
        if (is_known)
            UPDATE_report_brought_back(holder.tag());
        else
            holder.report_change();
        spread(holder, is_known, depth + 1);
    }
}

static int spread_changes(const std::vector<tag_t>& changed) {
    if (stubs_by_file.empty()) return 0;
    for (const tag_t tag : changed)
        if (const auto* member = TAG_ask<PART_member>(tag); member && !dynamic_cast<const PART_occurrence*>(member))
            spread(*member, UPDATE_is_only_brought_back(tag));
    return 0;
}
[[maybe_unused]] static const bool registered = [] {
    UPDATE_register_evaluator(UPDATE_stubs, spread_changes);
    return true;
}();

// ---- Referring ----
OM::Object* PART_refer(PART_part* holder, OM::Object* object) {
    const tag_t part = PART_ask_part_of_object(OM_ask_object_tag(object));
    return !part || part == holder->tag() ? object : PART_stub::For(holder, object);
}

OM::Object* PART_resolve(OM::Object* reference) {
    const bool is_stub = reference && is_on_demand(*reference) && typeid(*reference) == typeid(PART_stub);
    return is_stub ? static_cast<PART_stub*>(reference)->GetTarget() : reference;
}

bool TAG_ask_tag_loaded(tag_t object) {
    const auto* occurrence = TAG_ask<PART_occurrence>(object);
    return occurrence ? occurrence->GetPrototype() : PART_resolve(TAG_ask_pointer_of_tag(object));
}
