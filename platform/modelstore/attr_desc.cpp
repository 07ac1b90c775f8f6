#include "modelstore/attr_desc.h"

#include <map>

#include "modelstore/displayable.h"
#include "modelstore/entity_types.h"

namespace QDS::Attr {

namespace {
struct Templates {
    std::map<UString, Desc> by_title;  // in lower case
    std::map<TemplateScope, std::vector<const Desc*>> by_scope;
};
}  // namespace
static Templates& templates() {
    static auto& templates = *new Templates;
    return templates;
}

void AddTemplate(const Desc& desc, TemplateScope scope) {
    const auto [place, is_new] = templates().by_title.try_emplace(desc.title.to_lower(), desc);
    if (is_new) templates().by_scope[scope].push_back(&place->second);
}
void ClearTemplates() { templates() = {}; }

static TemplateScope scope_of(tag_t object) {
    if (TAG_ask<PART_part>(object)) return ForParts;
    const auto* occurrence = TAG_ask<PART_occurrence>(object);
    if (occurrence) return dynamic_cast<PART_member*>(occurrence->GetPrototype()) ? ForObjects : ForComponents;
    const auto* displayable = TAG_ask<DisplayableObject>(object);
    return displayable && displayable->GetType() == RM_component ? ForInstances : ForObjects;
}

static Desc describe(const Attribute& attribute) {
    constexpr Type types[] = {StringType, IntegerType, RealType, BooleanType};  // in the order of Value
    const auto found = templates().by_title.find(UString(attribute.title).to_lower());
    return found == templates().by_title.end() ? Desc{attribute.title, types[attribute.value.index()]} : found->second;
}

bool DescIterator::GetNext(tag_t object, Desc* desc) {
    const std::vector<const Desc*>& all = templates().by_scope[scope_of(object)];
    if (m_next >= all.size()) return false;
    *desc = *all[m_next++];
    return true;
}

static const Owner* ask_part_of_component(tag_t object) {
    const auto* occurrence = TAG_ask<PART_occurrence>(object);
    return occurrence && occurrence->GetParent() ? dynamic_cast<PART_part*>(occurrence->GetPrototype()) : nullptr;
}

bool Iterator::GetNext(tag_t object, Desc* desc, Attribute* attribute) {
    const Owner* owner = RM_ask_attributed(object);
    if (!owner) return false;
    const auto deliver = [&](const Attribute& next) {
        *desc = describe(next);
        if (attribute) *attribute = next;
        return true;
    };
    if (m_next < owner->GetUserAttributes().size()) return deliver(owner->GetUserAttributes()[m_next++]);
    const Owner* part = ask_part_of_component(object);
    while (part && m_next_of_part < part->GetUserAttributes().size()) {
        const Attribute& next = part->GetUserAttributes()[m_next_of_part++];
        if (!owner->GetUserAttribute(next.title)) return deliver(next);
    }
    while (m_option == AlsoUnset && m_templates.GetNext(object, desc))
        if (!owner->GetUserAttribute(desc->title) && !(part && part->GetUserAttribute(desc->title))) return true;
    return false;
}

int ADD_USER_ATTRIBUTE_REASON() { return CALLBACK_add_reason("ADD_USER_ATTRIBUTE_REASON"); }

void TellAttributeSet(OM::Object* object, const Attribute& attribute, bool added) {
    const tag_t tag = OM_ask_object_tag(object);
    AddedRecord record{object, scope_of(tag) == ForObjects ? NULL_TAG : tag, describe(attribute), added};
    CALLBACK_call_list(ADD_USER_ATTRIBUTE_REASON(), &record);
}

}  // namespace QDS::Attr
