#include <ctime>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "modelstore/part_file.h"
#include "modelstore/vistel.h"
#include "occtree/occ.h"
#include "prefstore/pman.h"
#include "qdutilsint/autocomplete/attribute_dictionaries.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"

namespace QDS::GatewayUI::Autocomplete {

// ---- Titles, aliases and types ----
template <class Value> static bool look_up(const std::map<UString, Value>& table, const UString& name, Value& value) {
    const auto found = table.find(name.to_lower());
    if (found != table.end()) value = found->second;
    return found != table.end();
}

bool AttributeDictionary::GetAttributeDataType(const UString& title, Attr::Type& type) {
    return look_up(m_types, title, type);
}
bool AttributeDictionary::GetAttributeTitle(const UString& alias, UString& title) {
    return look_up(m_titles, alias, title);
}
bool AttributeDictionary::GetAttributeAlias(const UString& title, UString& alias) {
    return look_up(m_aliases, title, alias);
}
bool AttributeDictionary::GetAttributeAliasWithSuffix(const UString& title, UString& alias) {
    return look_up(m_numbered_aliases, title, alias);
}
void AttributeDictionary::SetAttributeDataType(const UString& title, Attr::Type type) {
    m_types.try_emplace(title.to_lower(), type);
}

// Answers the alias as it is listed: with a number where other attributes have it already.
UString AttributeDictionary::AddAlias(const Attr::Desc& desc) {
    const UString& title = desc.GetTitle();
    const bool with_category = desc.IsPdmBased() && !desc.GetCategory().empty();
    const UString alias =
        with_category ? UString::format("%U (%U)", desc.GetAlias(), desc.GetCategory()) : desc.GetAlias();
    UString listed = alias, holder;
    for (int number = 1; look_up(m_titles, listed, holder) && !holder.equal_i(title); ++number)
        listed = UString::format("%U (%d)", alias, number);
    m_titles.try_emplace(listed.to_lower(), title);
    m_aliases.try_emplace(title.to_lower(), alias);
    if (listed != alias) m_numbered_aliases.try_emplace(title.to_lower(), listed);
    return listed;
}

void AttributeDictionary::AddEntryFromAttrDesc(const Attr::Desc& desc) {
    static const bool show_alias = PMAN_ask_logical("QD_autocompleteShowAlias");
    const UString alias = desc.GetAlias().empty() ? UString() : AddAlias(desc);
    AddString(show_alias && !alias.empty() ? alias : desc.GetTitle());
    SetAttributeDataType(desc.GetTitle(), desc.GetType());
}

void AttributeDictionary::AddAttributesOf(tag_t object, Attr::IncludeUnsetOption unset) {
    Attr::Iterator attributes;
    attributes.SetIncludeAlsoUnset(unset);
    for (Attr::Desc desc; attributes.GetNext(object, &desc);) AddEntryFromAttrDesc(desc);
}

void AttributeDictionary::ClearWordsAndTables() {
    ClearDictionary();
    m_types.clear();
    for (auto* table : {&m_titles, &m_aliases, &m_numbered_aliases}) table->clear();
}

static const RDEBUG_token timing{"TYPING_COMPLETION_PERFORMANCE", "Typing Completion", 1};
static void log_time(const char* dictionary, int count, const char* visited, std::clock_t start) {
    if (!timing.is_on()) return;
    ERROR_lprintf("####### AUTO-COMPLETE: Load %s attribute dictionary for %d %s costs %f seconds\n", dictionary, count,
                  visited, static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
}

// ---- The assembly ----
static tag_t root_component(tag_t part) { return OCC_ask_root_of_occ_part(PART_ask_occ_part_of_part(part)); }

template <DictionaryID id> static void* add_to_shared_dictionary(int, void* data, void*) {
    const auto& record = *static_cast<Attr::AddedRecord*>(data);
    if (!Part::Context::GetActiveRootPartTag() || !record.assembly_member || !record.added || record.excluded)
        return nullptr;
    Dictionary* shared = DictionaryManager::GetInstance()->GetDictionary(id, false);
    if (auto* dictionary = dynamic_cast<PartAttributeDictionary*>(shared))
        dictionary->AddEntryFromAttrDesc(record.desc);
    return nullptr;
}
static void* invalidate(int, void*, void* dictionary) {
    static_cast<PartAttributeDictionary*>(dictionary)->SetInvalid(true);
    return nullptr;
}
static void* add_opened_part(int, void* part, void* client) {
    auto* dictionary = static_cast<PartAttributeDictionary*>(client);
    int count = 0;
    if (!dictionary->IsInvalid()) dictionary->AddAttributes(*static_cast<tag_t*>(part), count);
    return nullptr;
}

PartAttributeDictionary::PartAttributeDictionary() : PartAttributeDictionary(PART_ATTRIBUTE) { AddCallBacks(); }

void PartAttributeDictionary::RegisterCallBacks() {
    m_on_attribute.reset(
        CALLBACK_add_function(Attr::ADD_USER_ATTRIBUTE_REASON(), add_to_shared_dictionary<PART_ATTRIBUTE>, nullptr));
    m_on_close_all.reset(
        CALLBACK_add_function(CALLBACK_add_reason("PART_pre_part_close_all_reason"), invalidate, this));
    m_on_open.reset(CALLBACK_add_function(PART_open_complete_reason(), add_opened_part, this));
}
void PartAttributeDictionary::UnregisterCallBacks() {
    for (auto* registration : {&m_on_attribute, &m_on_close_all, &m_on_open}) registration->reset();
}

void PartAttributeDictionary::AddAttributes(tag_t part, int& count) {
    if (const tag_t root = root_component(part))
        AddAttributeForComponent(root, count);
    else
        AddAttributesOf(part);
}

void PartAttributeDictionary::AddAttributeForComponent(tag_t component, int& count) {
    if (!component) return;
    ++count;
    AddAttributesOf(component);
    for (const tag_t child : OCC_ask_children_of_part_occ(component)) AddAttributeForComponent(child, count);
}

// Templates go by the kind of object, so one object of each kind has them all.
void PartAttributeDictionary::AddAttributeFromAttributeTemplate() {
    const auto add_templates = [this](tag_t object) {
        Attr::DescIterator templates;
        for (Attr::Desc desc; templates.GetNext(object, &desc);) AddEntryFromAttrDesc(desc);
    };
    const tag_t part = CONTEXT_ask_root_part();
    if (!part) return;
    add_templates(part);
    const tag_t root = root_component(part);
    if (!root) return;
    add_templates(root);
    if (const tag_t first = OCC_cycle_children_of_part_occ(root, NULL_TAG))
        add_templates(OCC_ask_instance_of_part_occ(first));
}

static bool user_wants_to_wait() {
    const char* question = nat110(
        "It might take a long time to build attribute dictionary for the entire assembly. Do you want to continue?");
    // The identifier stands so in users' settings.
    return MT_user_controlled_question("Autocomplete_load_assembly_attribute_dictioanry", VISTEL_ask_title(),
                                       {question}) == MT_OK;
}

void PartAttributeDictionary::ForceLoadDictionary(bool ask_user) {
    if (!IsInvalid()) return;
    ClearWordsAndTables();
    if (ask_user && !user_wants_to_wait()) return;
    const std::clock_t start = std::clock();
    AddAttributeFromAttributeTemplate();
    int count = 0;
    AddAttributes(CONTEXT_ask_root_part(), count);
    log_time("assembly", count, "components", start);
    SetInvalid(false);
}

// ---- The work part ----
WorkPartAttributeDictionary::WorkPartAttributeDictionary()
    : PartAttributeDictionary(WORK_PART_ATTRIBUTE),
      m_on_attribute(CALLBACK_add_function(Attr::ADD_USER_ATTRIBUTE_REASON(),
                                           add_to_shared_dictionary<WORK_PART_ATTRIBUTE>, nullptr)) {}

void WorkPartAttributeDictionary::LoadDictionary() {
    if (!IsInvalid()) return;
    ClearWordsAndTables();
    AddAttributeFromAttributeTemplate();
    AddAttributesOf(CONTEXT_ask_work_part());
    SetInvalid(false);
}

// ---- Objects ----
ObjectAttributeDictionary::ObjectAttributeDictionary() : AttributeDictionary(OBJECT_ATTRIBUTE) { AddCallBacks(); }

void ObjectAttributeDictionary::RegisterCallBacks() {
    const CALLBACK_fn_t add = [](int, void* data, void* client) -> void* {
        auto* self = static_cast<ObjectAttributeDictionary*>(client);
        const auto& record = *static_cast<Attr::AddedRecord*>(data);
        if (Part::Context::GetActiveWorkPartTag() && record.added && self->IsValidObject(record.object) &&
            !record.excluded && !self->IsInvalid())
            self->AddEntryFromAttrDesc(record.desc);
        return nullptr;
    };
    m_on_attribute.reset(CALLBACK_add_function(Attr::ADD_USER_ATTRIBUTE_REASON(), add, this));
}

void ObjectAttributeDictionary::LoadDictionary() {
    if (!IsInvalid()) return;
    ClearWordsAndTables();
    const std::clock_t start = std::clock();
    int count = 0;
    AddAttributes(CONTEXT_ask_work_part(), count);
    log_time("object", count, "objects", start);
    SetInvalid(false);
}

void ObjectAttributeDictionary::AddAttributes(tag_t part, int& count) {
    if (!part) {
        count = 0;
        return;
    }
    std::unordered_set<tag_t> objects;
    GetCandidateEntities(objects);
    for (const tag_t object : objects) {
        AddAttributesOf(object, Attr::AlsoUnset);
        ++count;
    }
}

void ObjectAttributeDictionary::GetCandidateEntities(std::unordered_set<tag_t>& objects) {
    VISTEL_ask_candidates(objects);
}

bool ObjectAttributeDictionary::IsValidObject(OM::Object* object) {
    const tag_t tag = OM_ask_object_tag(object);
    return tag && !OCC_is_entity_occurrence(tag) && VISTEL_is_valid_entity(tag);
}

static const DictionaryRegistrant registrants[] = {
    {PART_ATTRIBUTE, []() -> Dictionary* { return new PartAttributeDictionary; }},
    {WORK_PART_ATTRIBUTE, []() -> Dictionary* { return new WorkPartAttributeDictionary; }},
    {OBJECT_ATTRIBUTE, []() -> Dictionary* { return new ObjectAttributeDictionary; }},
};

// ---- Filtering ----
bool AttributeDataTypeFilter::FilterNode(const UString& word) {
    if (m_type == Attr::AnyType) return true;
    if (!m_dictionary) return false;
    UString title = word;
    m_dictionary->GetAttributeTitle(word, title);
    Attr::Type type{};
    return m_dictionary->GetAttributeDataType(title, type) && type == m_type;
}

}  // namespace QDS::GatewayUI::Autocomplete
