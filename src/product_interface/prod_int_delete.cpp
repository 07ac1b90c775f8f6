// The question before a delete takes something out of the work part's product interface.
#include <optional>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "featurecore/delete_cm.h"
#include "featurecore/fset.h"
#include "featureops/modl.h"
#include "groupwork/group.h"
#include "modelaid/delete_approval.h"
#include "modelaid/prod_int.h"
#include "modelstore/exp_order.h"
#include "modelstore/update_lock.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/special_modes.h"
#include "widgetry/windows/frame.h"

using QDS::EXP_generic, QDS::OM::Set;

namespace {

// All that goes with the objects of a delete, as far as it may be in an interface.
class Candidates {
public:
    explicit Candidates(const Set& all) : m_all(all) {}
    bool contains(tag_t object) const { return m_found.contains(object); }

    void add(tag_t object) {
        const tag_t part = PART_ask_part_of_object(object);
        // A part without a product interface can't contribute a hit, so its objects are dropped
        // before the costlier expansion. An object that belongs to no part is still examined.
        if (part && !PROD_INT_get_product_interface_set_of_part(part)) return;
        if (const auto* feature = TAG_ask<FEATURE_RECORD>(object))
            add_feature(*feature);
        else if (TAG_ask<EXP_generic>(object) || TAG_ask<QDS::RM_object>(object))
            add_with_groups(object);
    }

private:
    void add_with_groups(tag_t object) {
        m_found.insert(object);
        // Groups are looked up just for an object that is its own body. A face or an edge adds
        // itself alone.
        if (ES_solid_ask_body(object) == object) m_found.add(GROUP_ask_all_owning_groups(object));
    }

    // Collects what the feature would take along: itself, its components, its outputs and, under
    // the conditions below, its body, its groups and its expressions.
    void add_feature(const FEATURE_RECORD& feature) {
        m_found.insert(feature.tag());
        m_found.add(FREC_facts(&feature).components);
        const std::vector<QDS::RM_entity*> outputs = RM_ask_entities_of_feature(feature.tag());
        for (const QDS::RM_entity* output : outputs) add_with_groups(output->tag());

        const auto is_curve = [](const QDS::RM_entity* output) { return RM_is_curve_type(output->GetType()); };
        // One curve output or one component is enough to skip this step. A feature with no outputs
        // and no components does get here, because none_of holds for an empty list.
        if (std::ranges::none_of(outputs, is_curve) && FREC_facts(&feature).components.empty()) {
            auto* modelled = TAG_ask<MODL_feature>(feature.tag());
            if (const QDS::RM_entity* body = modelled ? modelled->GetBody() : nullptr) add_with_groups(body->tag());
            add_feature_groups(feature);
        }
        for (const PART_member* own : feature.GetExpressions())
            if (const auto* expression = dynamic_cast<const EXP_generic*>(own);
                expression && PROD_INT_get_product_interface_of_tag(own->tag()) &&
                own->GetPart() == feature.GetPart() && loses_all_users(*expression))
                m_found.insert(own->tag());
    }

    void add_feature_groups(const FEATURE_RECORD& member) {
        // Climbs from group to enclosing group. A group already found isn't followed again, which
        // ends the recursion even if groups are shared or form a circle.
        for (const FEATURE_RECORD* group : FSET_frec_ask_groups_of_member(&member))
            if (m_found.insert(group->tag()).second) add_feature_groups(*group);
    }

    // Each feature and each expression that uses it, however indirectly, goes or is used by nothing that stays.
    bool loses_all_users(const EXP_generic& first) const {
        // Judged against the whole delete and not just the chosen objects, since features removed
        // as a consequence no longer need the expression.
        const auto goes = [&](const FEATURE_RECORD* feature) { return m_all.contains(feature->tag()); };
        // One obstacle keeps the expression out: a user in another part, a user that is
        // referenced, or a feature that stays. If p1 is used by p2 and p2 drives a feature outside
        // m_all, p1 isn't a candidate.
        return std::ranges::all_of(
            EXP_follow(std::vector{&first}, &EXP_generic::GetUsers), [&](const EXP_generic* expression) {
                return expression->GetPart() == first.GetPart() && !PROD_INT_is_referenced(expression->tag()) &&
                       std::ranges::all_of(EXP_ask_features_of_exp(expression), goes);
            });
    }

    // Held by reference, so the set must outlive this object.
    const Set& m_all;
    Set m_found;
};

Set find_hit_interfaces(const Set& all, const Set& chosen) {
    const std::vector<tag_t> offered = PROD_INT_ask_interface_orvane_tags_of_part(CONTEXT_ask_work_part());
    // With nothing offered there can be no hit, and the expansion of the deleted objects is saved.
    if (offered.empty()) return {};
    Candidates candidates(all);
    // The chosen objects are added separately because they need not be in the full set. Those in
    // both are expanded once.
    for (const tag_t object : chosen) candidates.add(object);
    for (const tag_t object : all)
        if (!chosen.contains(object)) candidates.add(object);
    Set hit;
    for (const tag_t object : offered)
        if (candidates.contains(object)) hit.insert(PROD_INT_get_product_interface_of_tag(object));
    return hit;
}

// The three guards last until the command returns. The handler covers their construction too, and
// they are already destroyed when it runs.
void show_where_referenced(Set* interfaces) try {
    const QDS::Meanwhile condensed(PROD_INT_session().condensed, true);
    const QDUI_extra_special extra_special;
    const UPDATE_locked locked;
    UIFW_edit_command("QDS::ProdInt::UIWhereReferenced", interfaces, nullptr);
} catch (...) { ERROR_rethrow_severe("prod_int_utils"); }

}  // namespace

// True means that the delete may go on. That is also the answer without a question when product
// interfaces are disabled or nothing is hit; a null set counts as empty.
bool PROD_INT_confirm_delete_dialog(Set* all, Set* chosen) {
    if (!PROD_INT_is_prod_int_enabled()) return true;
    // The button's handler refers to this set, so it must stay alive until the dialog has closed.
    Set hit = find_hit_interfaces(all ? *all : Set(), chosen ? *chosen : Set());
    if (hit.empty()) return true;
    const MT_items items{{MT_LABEL, nat110("Some objects being deleted are in the Product Interface.")},
                         {MT_LABEL, nat110("Are you sure you want to proceed?")},
                         {MT_BUTTON, nat110("Where Referenced"),
                          MT_on(MT_ANY_REASON, [&](auto*, auto*) { show_where_referenced(&hit); })},
                         {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 0, 1)}};
    if (mtDialogExtended(nat110("Select OK to continue delete"), nat110("Objects in Product Interface"), items) !=
        MT_OK)
        return false;
    // Approval is recorded after an explicit OK, not on the returns above where no question was
    // put.
    if (auto* links = QDS::Assy::Plexa::UpdateUtils::Instance()) links->SetUserApprovedDelete();
    return true;
}

bool PROD_INT_confirm_delete_of_object(tag_t object, bool enter_special) {
    if (PROD_INT_is_referenced(object)) return true;
    if (QDUI_is_extra_special()) return false;
    // Declared outside the branches so that whichever mode is entered lasts until the dialog has
    // returned. At most one is set: the extra one if a special mode is already on, otherwise the
    // ordinary one if the caller asks for it.
    std::optional<QDUI_extra_special> extra_special;
    std::optional<QDUI_special> special;
    if (qdUIisInSpecial())
        extra_special.emplace();
    else if (enter_special)
        special.emplace();
    Set all{object}, chosen{object};
    return PROD_INT_confirm_delete_dialog(&all, &chosen);
}
