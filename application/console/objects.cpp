// What the work part holds, by name.
#include <algorithm>

#include "application/assembly/components.h"
#include "application/console/object_names.h"
#include "application/console/shapes.h"
#include "application/console/values.h"
#include "corebase/om_referrers.h"
#include "featurecore/frec.h"
#include "featurecore/update_marks.h"
#include "groupwork/group.h"
#include "modelstore/behind.h"
#include "modelstore/exp.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "modelstore/solid.h"
#include "navpanel/show_hide.h"
#include "shapeops/ao_draw.h"
#include "toolshelf/object_state.h"
#include "widgetry/selection/pscm.h"

using QDS::EXP_generic;
using QDS::RM_entity;

// In the order of lists, and in one walk, since a part may have very many.
static void name_members(UI_names<tag_t>& names) {
    std::vector<const FEATURE_RECORD*> features;
    std::vector<const EXP_generic*> expressions;  // in any order: all have different names
    std::vector<const RM_entity*> entities;
    const auto note = [&](const PART_member* member) {
        if (const auto* entity = OM_cast<RM_entity>(member)) {
            if (entity->IsListed()) entities.push_back(entity);
        } else if (const auto* feature = OM_cast<FEATURE_RECORD>(member)) {
            features.push_back(feature);
        } else if (const auto* expression = OM_cast<EXP_generic>(member)) {
            expressions.push_back(expression);
        }
    };
    OM_for_each_referrer<PART_member>(TAG_ask_pointer_of_tag(CONTEXT_ask_work_part()), "part", note);
    std::ranges::sort(features, FREC_earlier());
    std::ranges::sort(entities, {}, &RM_entity::tag);
    const auto add = [&](const auto& objects, int rank = 0) {
        for (const PART_member* object : objects) names.add(object->GetUserObjectName(), object->tag(), rank);
    };
    add(features);
    add(expressions);
    add(entities, 1);  // a datum is named as its feature, which is meant
}
static const ObjectNames members{name_members};

static void print_object(const PART_member* object, const std::string& text) {
    UI_print("  " + text + (PSCM_is_on_list(object->tag()) ? " *" : ""));
}

// "broken: source deleted", in the parentheses of the line.
static std::string remark_on_state(const PART_member* object) {
    std::string remark = UI_fold(INFO_describe_state(object));
    if (const std::size_t reason = remark.find(" ("); reason != remark.npos) {
        remark.replace(reason, 2, ": ");
        remark.pop_back();
    }
    return remark;
}

static std::string describe(const FEATURE_RECORD* feature) {
    std::string remark = remark_on_state(feature);
    if (remark.empty() && PN_is_hidden(*feature)) remark = "blanked";
    return feature->GetUserObjectName() + (remark.empty() ? "" : "  (" + remark + ")");
}
static std::string describe(const RM_entity* entity, const std::string& shape = "") {
    std::vector<std::string> remarks;
    if (!shape.empty()) remarks.push_back(shape);
    if (!entity->GetFeature() && !entity->GetName().empty()) remarks.push_back(entity->GetKindName());
    if (entity->GetLayer() != 1) remarks.push_back("layer " + std::to_string(entity->GetLayer()));
    if (!entity->GetFeature())  // else that says it
        if (const std::string state = remark_on_state(entity); !state.empty()) remarks.push_back(state);
    if (entity->IsBlanked()) remarks.push_back("blanked");
    const auto* analysis = dynamic_cast<const QDS::AO*>(entity);
    if (analysis && !AO_can_draw(analysis->GetKind())) remarks.push_back("nothing is drawn");
    std::string text;
    for (const std::string& remark : remarks) text += (text.empty() ? "  (" : ", ") + remark;
    return entity->GetUserObjectName() + text + (text.empty() ? "" : ")");
}

static void print_expression(const EXP_generic* expression) {
    const std::string plain_units = EXP_describe_plain_units(expression);
    const std::string state = EXP_has_broken_link(expression) ? "broken" : DUC_describe_state(expression->tag());
    print_object(expression, expression->GetVarName() + " = " + EXP_trim_newlines(expression->GetFormula()) + "  (" +
                                 write_value(*expression) + (plain_units.empty() ? "" : ", " + plain_units) +
                                 (state.empty() ? "" : ", " + state) + ")");
}

// Features, what stands by itself and expressions; or what can be seen of the given features and bodies.
static void list_objects(const UI_dialogs&, const UI_words& words) {
    const tag_t part = CONTEXT_ask_work_part();
    if (words.empty()) {
        UI_print(PART_name_for_display(CONTEXT_ask_root_part()));
        print_components();
        if (CONTEXT_ask_in_context()) UI_print(PART_name_for_display(part) + "  (work part)");
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part)) print_object(feature, describe(feature));
        for (const RM_entity* entity : RM_ask_entities_of_part(part))
            if (!entity->GetFeature()) print_object(entity, describe(entity));
        for (const tag_t group : GROUP_ask_groups_of_part(part)) {
            const std::size_t members = GROUP_ask_members(group).size();
            UI_print("  Group " + OM_ask_user_name(group) + "  (" + std::to_string(members) +
                     (members == 1 ? " object)" : " objects)"));
        }
        std::ranges::for_each(EXP_ask_sorted_exps(part), print_expression);
    }
    std::vector<tag_t> with_sizes;  // none of which says itself whether it is up to date
    for (const tag_t owner : find_objects(words)) {
        if (print_occurrences(owner)) {
            with_sizes.push_back(owner);
            continue;
        }
        if (const auto* expression = TAG_ask<EXP_generic>(owner)) {
            print_expression(expression);
            continue;
        }
        auto entities = RM_is_entity(owner) ? RM_ask_entities_of_body(owner) : RM_ask_entities_of_feature(owner);
        if (RM_is_entity(owner) && entities.empty()) entities = {TAG_ask<RM_entity>(owner)};
        if (const auto* feature = TAG_ask<FEATURE_RECORD>(owner); feature && entities.empty())
            print_object(feature, describe(feature) + ": no geometry of its own");
        std::ranges::sort(entities, QDS::UStringAlphanumericCollation(), &RM_entity::GetUserObjectName);
        std::ranges::stable_sort(entities, {}, &RM_entity::GetSubtype);
        for (const RM_entity* entity : entities) print_object(entity, describe(entity, describe_shape(entity->tag())));
        if (!entities.empty() && entities.front()->GetFeature()) with_sizes.push_back(entities.front()->tag());
    }
    if (const std::string doubt = FREC_ask_doubt(with_sizes); !doubt.empty()) UI_print(doubt);
}

static const UI_verb verb{
    {.name = "objects",
     .usage = "[FEATURE... | COMPONENT...]",
     .help = "Lists components, features and expressions; or what a feature or a component shows.",
     .more = "A * marks what is picked. A bore is a hollow cylinder.",
     .run = list_objects,
     .offers = offer_objects}};
