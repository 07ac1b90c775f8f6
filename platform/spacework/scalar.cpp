#include "spacework/scalar.h"

#include <algorithm>
#include <unordered_set>

#include "corebase/om_referrers.h"
#include "modelaid/neighbours.h"
#include "modelstore/collector.h"
#include "spacework/so.h"

static const QDS::OM::Class<SCALAR_so, PART_member> scalar_class{"QDS::SCALAR_so", "QDS::SCALAR", 1};

std::vector<tag_t> SCALAR_definition_s::all_inputs() const {
    std::vector<tag_t> all(std::begin(inputs), std::end(inputs));
    all.insert(all.end(), std::begin(collectors), std::end(collectors));
    all.insert(all.end(), objects.begin(), objects.end());
    all.insert(all.end(), objects2.begin(), objects2.end());
    std::erase(all, NULL_TAG);
    return all;
}

std::string SCALAR_so::GetUserObjectName() const {
    if (m_feature) return m_feature->GetUserObjectName();
    return m_expressions.size() ? m_expressions[0]->GetVarName() : PART_member::GetUserObjectName();
}

static bool replace(QDS::OM::LinkSet<QDS::OM::Object>& links, const std::vector<tag_t>& tags) {
    std::vector<QDS::OM::Object*> objects;
    std::unordered_set<QDS::OM::Object*> seen{nullptr};
    for (const tag_t tag : tags)
        if (QDS::OM::Object* object = TAG_ask_pointer_of_tag(tag); seen.insert(object).second)
            objects.push_back(object);
    if (links.all() == objects) return false;
    links.clear();
    for (QDS::OM::Object* object : objects) links.add(object);
    return true;
}

bool SCALAR_so::SetDefinition(SCALAR_definition_s definition) {
    std::vector<tag_t> uses, chooses_in;
    for (const tag_t input : definition.all_inputs()) {
        uses.push_back(input);
        std::ranges::copy(QDS::SC_ask_members(input), back_inserter(uses));
        if (!SO_IsSoInternal(input)) continue;
        for (const tag_t parent : SO_ask_parents(input))
            if (!SO_IsSoInternal(parent)) uses.push_back(parent);
    }
    for (const SCALAR_rule_s& rule : definition.rules) {
        const tag_t body = es7009(rule.pick.picked);
        chooses_in.insert(chooses_in.end(), {rule.pick.picked, body});
        if (!body) std::ranges::copy(rule.members, back_inserter(chooses_in));  // a chain of loose curves
        std::ranges::copy(rule.taken_off, back_inserter(chooses_in));  // which keeps them known while they are away
    }
    std::vector<tag_t> found_on;
    for (const SCALAR_spot_s& spot : definition.spots) found_on.push_back(spot.on);
    replace(m_found_on, found_on);
    const bool uses_others = replace(m_uses, uses), chooses_elsewhere = replace(m_chooses_in, chooses_in);
    if (definition == m_definition.get() && !uses_others && !chooses_elsewhere) return false;
    m_definition = std::move(definition);
    return true;
}

// Nobody sees smart points and collectors, so nobody else would delete them.
static void delete_unused_helpers(const std::vector<tag_t>& inputs) {
    for (const tag_t input : inputs) {
        SO_delete_if_unused(input);
        if (TAG_ask<QDS::SC_collector>(input) && SCALAR_ask_affected(input).empty())
            OM_delete_object(TAG_ask_pointer_of_tag(input));
    }
}

// It goes with its feature or, where it has none, with its expression.
void SCALAR_so::on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced, int* action) {
    PART_member::on_reference_deleted(holder, attribute, referenced, action);
    if (attribute != m_feature.id() && (attribute != m_expressions.id() || m_feature)) return;
    const std::vector<tag_t> inputs = m_definition->all_inputs();
    OM_delete_object(this);
    delete_unused_helpers(inputs);
}

SCALAR_so* SCALAR_create(tag_t part, SCALAR_definition_s definition) {
    auto* scalar = OM_create_object<SCALAR_so>();
    scalar->SetPart(TAG_ask<PART_part>(part));
    scalar->SetDefinition(std::move(definition));
    return scalar;
}

static SCALAR_so* find_oldest(const QDS::OM::Object* object, std::string_view attribute) {
    SCALAR_so* oldest = nullptr;
    OM_for_each_referrer<SCALAR_so>(object, attribute, [&](SCALAR_so* scalar) {
        if (!oldest || scalar->tag() < oldest->tag()) oldest = scalar;
    });
    return oldest;
}

SCALAR_so* SCALAR_ask(tag_t measure) {
    QDS::OM::Object* object = TAG_ask_pointer_of_tag(measure);
    auto* scalar = dynamic_cast<SCALAR_so*>(object);
    return scalar ? scalar : find_oldest(object, "feature");
}
SCALAR_so* SCALAR_ask_of_expression(const QDS::EXP_generic* expression) {
    return find_oldest(expression, "expressions");
}

// Every update asks for each of its objects, and casts would cost more than all the rest.
static SCALAR_so* as_scalar(QDS::OM::Object& object) {
    static const QDS::OM::ClassInfo& info = QDS::OM::class_of(typeid(SCALAR_so));
    return &object.om_class() == &info ? static_cast<SCALAR_so*>(&object) : nullptr;
}
template <class IsUse> static std::vector<SCALAR_so*> find_users(const QDS::OM::Object* object, IsUse is_use) {
    std::vector<SCALAR_so*> users;
    for (const QDS::OM::Link* link = object ? object->links() : nullptr; link; link = link->next())
        if (SCALAR_so* user = as_scalar(link->holder->owner());
            user && is_use(*user, link->holder) && !user->is_being_deleted())
            users.push_back(user);
    return users;
}
std::vector<SCALAR_so*> SCALAR_ask_affected(tag_t changed) {
    QDS::OM::Object* object = TAG_ask_pointer_of_tag(changed);
    if (SCALAR_so* scalar = object ? as_scalar(*object) : nullptr) return {scalar};
    return find_users(object, [](const SCALAR_so& user, const auto* link) { return link == &user.m_uses; });
}
std::vector<SCALAR_so*> SCALAR_ask_choosing(tag_t changed) {
    return find_users(TAG_ask_pointer_of_tag(changed),
                      [](const SCALAR_so& user, const auto* link) { return link == &user.m_chooses_in; });
}
