#include "modelstore/exp_attribute.h"

#include "corebase/quote.h"
#include "corebase/text.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/update.h"

using namespace QDS;

namespace {

struct AttributeLink final : PART_member, ExpJq::IExpInformationClient {
    using PART_member::SetPart;
    bool IsShownAsExpReference() const override { return false; }
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override {
        if (attribute == owner.id() && expression) expression->SetOrigin(EXP_generic::by_user);
        if (attribute == owner.id() || attribute == expression.id()) return OM_delete_object(this);
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
    }

    OM::Ref<EXP_generic> expression{1, "attribute_expression"};
    OM::Ref<Object> owner{2, "attribute_owner"};
    OM::String title{3, "title"};
};
const OM::Class<AttributeLink, PART_member> link_class{"QDS::ExpJq::AttributeLink", "QDS::EXP", 5};

struct Constant {
    EXP_generic::Type type;
    std::string formula;
};
Constant write(const Attr::Value& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return {EXP_generic::String, Formula::to_formula(*text)};
    if (const auto* truth = std::get_if<bool>(&value)) return {EXP_generic::Boolean, Formula::to_formula(*truth)};
    if (const auto* whole = std::get_if<int>(&value)) return {EXP_generic::Integer, std::to_string(*whole)};
    return {EXP_generic::Number, Formula::to_formula(Formula::Number{std::get<double>(value)})};
}

std::vector<AttributeLink*> links_to(tag_t owner) {
    if (!TAG_ask<Attr::Owner>(owner)) return {};
    return OM_ask_referrers<AttributeLink>(TAG_ask_pointer_of_tag(owner), "attribute_owner");
}

void link(EXP_generic* expression, tag_t owner, const std::string& title) {
    auto* link = OM_create_object<AttributeLink>();
    link->SetPart(expression->GetPart());
    link->expression = expression;
    link->owner = TAG_ask_pointer_of_tag(owner);
    link->title = title;
}

int follow(EXP_generic* expression, const std::string& title, const Attr::Value& value) {
    const std::string comment = ExpJq::ExtractComment(expression);
    if (EXP_edit(expression, EXP_with_comment(write(value).formula, comment))) return 0;
    return EXP_refuse(EXP_bad_formula, expression->GetPart()->tag(),
                      STR_quote(expression->GetVarName()) + " follows " + STR_quote(title) +
                          ", and can't take a value of that type.");
}
bool has_new_attributes(tag_t object) {
    return UPDATE_ask_changed_flags(object).HasAnyOfTheseFlags(OM::ChangedFlags(UPDATE_attribute_change));
}
int follow_attributes(const std::vector<tag_t>& changed) {
    for (const tag_t owner : changed) {
        if (!has_new_attributes(owner)) continue;
        for (const AttributeLink* link : links_to(owner))
            if (const auto value = Attr::GetUserAttribute(owner, link->title.get()); value && link->expression)
                if (const int error = follow(link->expression, link->title.get(), *value)) return error;
    }
    return 0;
}
[[maybe_unused]] const bool registered = (UPDATE_register_evaluator(UPDATE_attributes, follow_attributes), true);

}  // namespace

int EXP_create_attribute_exp(tag_t owner, const std::string& title, EXP_generic** made) {
    *made = nullptr;
    const tag_t part = PART_ask_part_of_object(owner);
    const std::optional<Attr::Value> value = Attr::GetUserAttribute(owner, title);
    if (!part || !value) return EXP_refuse(EXP_not_found, part, "There is no attribute \"" + title + "\".");
    for (const AttributeLink* link : links_to(owner))
        if (STR_compare_i(link->title.get(), title) == 0) *made = link->expression;
    if (*made) return 0;

    const auto [type, formula] = write(*value);
    *made = EXP_create(part, EXP_ask_next_ustring_name_of_exp(part), formula, type);
    if (!*made) return EXP_ask_error_data().code;
    (*made)->SetOrigin(EXP_generic::by_attribute);
    (*made)->SetDescription(OM_ask_user_name(owner) + " " + title);
    link(*made, owner, title);
    return 0;
}

bool EXP_follow_attribute_of(EXP_generic* copy, const EXP_generic* original, tag_t owner) {
    const std::vector<AttributeLink*> links = OM_ask_referrers<AttributeLink>(original, "attribute_expression");
    auto* attributes = TAG_ask<Attr::Owner>(owner);
    if (links.empty() || !attributes) return false;
    const std::string title = links.front()->title;
    const auto value = Attr::GetUserAttribute(OM_ask_object_tag(links.front()->owner), title);
    if (!value || Attr::GetUserAttribute(owner, title).value_or(*value) != *value) return false;
    attributes->SetUserAttribute(title, *value);
    link(copy, owner, title);
    copy->SetDescription(OM_ask_user_name(owner) + " " + title);
    return true;
}

std::vector<EXP_generic*> EXP_ask_attribute_exps(tag_t owner) {
    std::vector<EXP_generic*> expressions;
    for (const AttributeLink* link : links_to(owner))
        if (link->expression) expressions.push_back(link->expression);
    return expressions;
}

tag_t EXP_ask_attribute_owner(const EXP_generic* expression) {
    if (!EXP_jq_is_attribute_exp(expression)) return NULL_TAG;
    for (const AttributeLink* link : OM_ask_referrers<AttributeLink>(expression, "attribute_expression"))
        return OM_ask_object_tag(link->owner);
    return NULL_TAG;
}

bool EXP_jq_is_part_attribute_exp(const EXP_generic* expression) {
    return EXP_ask_attribute_owner(expression) == expression->GetPart()->tag();
}
