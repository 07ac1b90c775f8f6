#include "qdutilsint/expressions/exp_used_by.h"

#include <algorithm>

#include "corebase/localize.h"
#include "corebase/rdebug.h"
#include "featurecore/frec.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "notework/pmtext.h"
#include "qdutilsint/expressions/exp_checks.h"
#include "spacework/scalar.h"
#include "spacework/so.h"
#include "spacework/so_method.h"
#include "toolshelf/info_exp.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/message.h"

using QDS::EXP_generic;
using Client = QDS::ExpJq::IExpInformationClient;
using References = std::vector<QDS::OM::MethodicObject*>;

constexpr QDS::System::L10N::Localizer localize{"exp_ui_int_utils"};

static void write_heading(std::string_view text) {
    constexpr char rule[] = "===========================================";
    for (const std::string_view line : {std::string_view(rule), text, std::string_view(rule)}) listUIaddLine(line);
}

static const RDEBUG_token shows_all_references{"EXP_dialog", "Expressions"};
static bool EXP__is_reference_shown(QDS::OM::Object* reference) {
    return shows_all_references.is_on() || EXP_is_use(reference);
}

// An override refers to what it sets, but it is used by that.
template <class User> static void turn_overrides(const EXP_generic* expression, std::vector<User*>& users) {
    std::erase(users, EXP_jq_ask_lhs_interpart_exp(expression));
    if (!EXP_jq_is_lhs_interpart_exp(expression)) return;
    for (EXP_generic* user : EXP_ask_direct_users(expression))
        if (!std::ranges::count(users, user)) users.push_back(user);
}

// A smart object refers through its method, of which the user knows nothing.
static References ask_references(const EXP_generic* expression) {
    References references = EXP_ask_referencing_objects(expression);
    turn_overrides(expression, references);
    for (QDS::OM::MethodicObject*& reference : references)
        if (const auto* method = dynamic_cast<const SO_parms*>(reference); method && method->GetObject())
            reference = method->GetObject();
    return references;
}

// ---- The sections. Each answers how much it has reported. ----
static int EXP__report_control_by(const EXP_generic* expression, const FEATURE_RECORD* feature) {
    listUIprintf(nat110("Control-by report for expression %s"), EXP_get_assignment(expression));
    write_heading(feature->GetUserObjectName());
    return 1;
}

static int EXP__report_referencing_expressions(const EXP_generic* expression, tag_t part) {
    std::vector<EXP_generic*> users = EXP_ask_vars_usedby_exps(part, EXP_GetLhsString(expression));
    turn_overrides(expression, users);
    if (users.empty()) return 0;
    write_heading(nat110("Referenced by expressions"));
    const PART_part* previous = expression->GetPart();
    for (const EXP_generic* user : users) {
        if (EXP_is_a_cached_exp(user)) continue;
        if (user->GetPart() != expression->GetPart() && user->GetPart() != previous) {
            listUIaddLine("");
            listUIaddLine("-----------------------------------");
            listUIprintf(localize("ExpressionReferences", "References in part: %s", "Tools->Expressions"),
                         QDS::ExpJq::AskDisplayNameOfPart(user->GetPart()->tag()));
        }
        previous = user->GetPart();
        listUIaddLine(EXP_GetLhsStringWithDescription(user) + "=" + EXP_GetRhsString(user));
    }
    return static_cast<int>(users.size());
}

static bool is_in_parametric_text(QDS::OM::Object* reference) {
    const tag_t tag = reference->tag();
    return SO_is_so(tag) && (PMTEXT_ask_facts(tag).is_text_value || EXP__count_referencing_pm_texts(reference));
}

static int EXP__report_annotation_use(const EXP_generic* expression, const References& references) {
    const int annotations = EXP_ask_facts(expression).annotations, dimensions = EXP_ask_facts(expression).dimensions;
    const int texts =
        annotations || dimensions ? 0 : static_cast<int>(std::ranges::count_if(references, is_in_parametric_text));
    const std::pair<const char*, int> counts[] = {{"Number of annotation objects using this expression: ", annotations},
                                                  {"Number of dimension objects using this expression: ", dimensions},
                                                  {"Number of parametric text objects using this expression: ", texts}};
    for (const auto& [label, count] : counts)
        if (count) listUIprintf("%s%d\n\n", nat110(label), count);
    return annotations + dimensions + texts;
}

static int EXP__report_attribute_use(const EXP_generic* expression) {
    int count = 0;
    for (const auto& [title, owner] : EXP_ask_facts(expression).attributes) {
        if (!TAG_ask_pointer_of_tag(owner)) continue;
        listUIprintf(nat110("Attribute reference %s from %s"), title, OM_ask_user_name(owner));
        listUIaddLine("");
        ++count;
    }
    return count;
}

static int EXP__report_expression_referencers(const References& references) {
    int count = 0;
    for (const QDS::OM::Object* reference : references) {
        const auto* referencer = dynamic_cast<const QDS::Part::IExpressionReferencer*>(reference);
        if (!referencer) continue;
        const std::string description = referencer->GetReferencerDescription();
        listUIprintf(nat110("Used-by report for expression: \n %s"),
                     referencer->GetReferencerName() + (description.empty() ? "" : " - " + description));
        ++count;
    }
    return count;
}

static int EXP__report_view_use(const EXP_generic* expression) {
    using Scene = EXP_facts_s::Scene;
    const auto text = [](const char* key, const char* english) {
        return localize(key, english, "Information->Expressions");
    };
    const std::vector<Scene>& scenes = EXP_ask_facts(expression).scenes;
    for (const Scene& scene : scenes) {
        const auto document = QDS::Gateway::InfoWindow::GetDocument();
        const QDS::Gateway::InfoSection section(document, "InfoObjectExpression" + std::to_string(expression->tag()),
                                                "");
        document->AddRow({text("StudioExpressionHeaderPart", "Expression"), text("StudioValueHeaderPart", "Value")})
            .key = "expColumn0";
        document->AddRow({EXP_get_assignment(expression), QDS::Formula::to_text(expression->GetValue())});
        document->AddRow(
            {text("StudioRefByLabel", "Referenced by"), text("StudioVisualizationScene", "Visualization Scene")});
        document->AddRow({text("StudioTypeLabel", "Type"),
                          scene.role == Scene::stage_offset ? text("StudioVisualizationSceneOffset", "Offset")
                          : scene.role == Scene::stage_size ? text("StudioVisualizationSceneSize", "Size")
                                                            : ""});
    }
    if (!scenes.empty()) QDS::Gateway::InfoWindow::Flush(0);
    return static_cast<int>(scenes.size());
}

// ---- The report ----
static void report_other_references(const EXP_generic* expression, const References& references) {
    write_heading(nat110("Non-expression references"));
    const auto clients = [&](Client::Kind kind) { return INFO_EXP_report_clients(kind, references); };
    const int counts[] = {INFO_EXP_report_features(references),
                          clients(Client::suppression_or_instance),
                          clients(Client::rule_link),
                          clients(Client::family_attribute),
                          EXP__report_annotation_use(expression, references),
                          clients(Client::instance_value),
                          EXP__report_attribute_use(expression),
                          clients(Client::scalar),
                          EXP__report_expression_referencers(references),
                          EXP__report_view_use(expression),
                          clients(Client::parameter_table)};
    if (std::ranges::any_of(counts, std::identity())) return;
    listUIprintf("Expression [%s]", expression->GetUserObjectName());
    for (const QDS::OM::MethodicObject* reference : references)
        listUIprintf("     referenced by [%s]", reference->GetUserObjectName());
}

static bool EXP__work_part_has_spreadsheet() {
    return std::ranges::any_of(
        RM_ask_displayable_objects(CONTEXT_ask_work_part()), [](const QDS::DisplayableObject* object) {
            return RM_ask_entity_type(object->tag()) == RM_spreadsheet && object->GetName() != "DEFAULT_SHEET";
        });
}

static void tell_unused() {
    mtMessage(nat110("Expression Used by"),
              {nat110(EXP__work_part_has_spreadsheet()
                          ? "Unless referenced by the spreadsheet, this expression is not used by any loaded parts in "
                            "this session."
                          : "This expression is not used by any loaded parts in this session.")});
}

int EXP__used_by_callback(EXP_generic* exp, tag_t part) {
    if (!exp) return 1;
    // A measure writes its expression: that is no use of it.
    const SCALAR_so* measure = SCALAR_ask_of_expression(exp);
    const FEATURE_RECORD* controller = measure ? measure->GetFeature() : nullptr;
    References shown = ask_references(exp);
    std::erase_if(shown, [&](QDS::OM::Object* reference) {
        return reference == controller || reference == measure || !EXP__is_reference_shown(reference);
    });
    const bool has_known_uses = EXP_ask_facts(exp).are_uses(), is_used = !shown.empty() || has_known_uses;
    if (!is_used && !controller) {
        tell_unused();
        return 1;
    }

    const BASE_LISTWIN_device device;
    if (controller) EXP__report_control_by(exp, controller);
    if (!is_used) return 1;
    listUIprintf(nat110("Used-by report for expression %s"), EXP_get_assignment(exp));
    if (EXP__report_referencing_expressions(exp, part) < std::ssize(shown) || has_known_uses)
        report_other_references(exp, shown);
    return 1;
}
