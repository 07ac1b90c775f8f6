#include "modelstore/attr.h"

#include <cctype>

#include "modelstore/attr_desc.h"
#include "modelstore/displayable.h"
#include "modelstore/update.h"

namespace QDS::Attr {

static auto titled(std::string_view title) {
    return [title](const Attribute& attribute) {
        const auto folded = [](unsigned char letter) { return std::tolower(letter); };
        return std::ranges::equal(attribute.title, title, {}, folded, folded);
    };
}

std::vector<Attribute>& Owner::edit() {
    UPDATE_log_entity_to_update(m_user_attributes.owner().tag(), UPDATE_attribute_change);
    return m_user_attributes.edit();
}

std::optional<Value> Owner::GetUserAttribute(std::string_view title) const {
    const auto found = std::ranges::find_if(GetUserAttributes(), titled(title));
    return found == GetUserAttributes().end() ? std::nullopt : std::optional(found->value);
}

void Owner::SetUserAttribute(const std::string& title, Value value) {
    const Owner* shown = RM_ask_attributed(m_user_attributes.owner().tag());
    if ((shown ? shown : this)->GetUserAttribute(title) == value) return;
    std::vector<Attribute>& all = edit();
    if (shown && all.empty()) all = shown->GetUserAttributes();
    const auto found = std::ranges::find_if(all, titled(title));
    const bool added = found == all.end();
    Attribute& attribute = added ? all.emplace_back(Attribute{title, {}}) : *found;
    attribute.value = std::move(value);
    TellAttributeSet(&m_user_attributes.owner(), attribute, added);
}

std::optional<Value> GetUserAttribute(tag_t object, std::string_view title) {
    const Owner* owner = RM_ask_attributed(object);
    return owner ? owner->GetUserAttribute(title) : std::nullopt;
}

void CopyUserAttributes(tag_t from, tag_t to) {
    const Owner* source = RM_ask_attributed(from);
    auto* target = PART_ask_shown<Owner>(to);
    if (!source || !target) return;
    for (const auto& [title, value] : source->GetUserAttributes()) target->SetUserAttribute(title, value);
}

}  // namespace QDS::Attr
