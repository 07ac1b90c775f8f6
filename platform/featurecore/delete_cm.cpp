/*
 * Works out what deleting a set of objects takes along, leaves changed or breaks in other parts.
 * DELETE_CM_ask_objects_to_be_deleted completes the set; the questions after it take the set as
 * final, so whatever they find outside it counts as staying. They draw on the parent relations of
 * features, on session facts and on one table of user kinds, which tells how objects use others
 * beside those relations. The last functions answer for a single feature or user: what it made,
 * what it uses and who made an entity.
 */
#include "featurecore/delete_cm.h"

#include "corebase/tags_of.h"
#include "featurecore/references.h"
#include "modelstore/condemned.h"
#include "modelstore/exp_attribute.h"
#include "modelstore/exp_order.h"
#include "modelstore/exp_table.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/udobj.h"
#include "occtree/occ.h"

using QDS::EXP_generic, QDS::RM_entity, QDS::OM::Set;

// Asking for a new part enters the defaults. Map nodes don't move, so a reference stays valid when
// other parts are added.
CM_part_s& PART_ask_cm_part(tag_t part) {
    static auto& parts = *new std::map<tag_t, CM_part_s>;
    return parts[part];
}
DELETE_CM_options_s& DELETE_CM_options() {
    static DELETE_CM_options_s options;
    return options;
}

// An expression uses the object whose attribute it follows.
static bool follows_attribute(const PART_member* object) {
    const auto* expression = dynamic_cast<const EXP_generic*>(object);
    return expression && EXP_ask_attribute_owner(expression);
}
// The cast is untested here and in the two functions like it, so they may be called only for
// objects that their kind's is_one has accepted.
static std::vector<tag_t> ask_attribute_owner(const PART_member* follower) {
    return {EXP_ask_attribute_owner(static_cast<const EXP_generic*>(follower))};
}

// A parameter table loses the formulas that it keeps for an expression.
using ParameterTable = QDS::Expression::ExpressionParameterTable;
static bool is_table(const PART_member* object) { return dynamic_cast<const ParameterTable*>(object); }
static std::vector<tag_t> ask_tabled(const PART_member* table) {
    std::vector<tag_t> expressions;
    for (const ParameterTable::Row& row : static_cast<const ParameterTable*>(table)->GetRows())
        expressions.push_back(row.expression->tag());
    return expressions;
}

// Another application's object loses its link.
static bool is_user_defined(const PART_member* object) { return dynamic_cast<const QDS::UDOBJ*>(object); }
static std::vector<tag_t> ask_linked(const PART_member* user) {
    return OM_tags_of(static_cast<const QDS::UDOBJ*>(user)->GetLinks());
}

static std::vector<DELETE_CM_users_s>& kinds_of_users() {
    static auto& kinds = *new std::vector<DELETE_CM_users_s>{
        {follows_attribute, ask_attribute_owner}, {is_table, ask_tabled}, {is_user_defined, ask_linked}};
    return kinds;
}
// A kind needs both is_one and ask_used, which are called without a test; the other three may stay
// null.
void DELETE_CM_register_users(DELETE_CM_users_s users) { kinds_of_users().push_back(users); }

bool DELETE_CM_outlives_parents(const FEATURE_RECORD* feature) {
    return std::ranges::any_of(kinds_of_users(), [&](const auto& kind) { return kind.is_one(feature); });
}

// Without those that go as well.
static Set ask_users(tag_t object, const Set& deleted, bool in_its_part) {
    Set users;
    const auto* used = TAG_ask<PART_member>(object);
    // A sleeping object whose maker stays is no loss to a user for which sees_former holds. Once
    // the maker is among the deleted, it is a loss to that user too.
    const bool is_only_asleep = RM_ask_sleep_state(object) && !deleted.contains(OM_ask_object_tag(frec_by_eid(object)));
    const auto loses_it = [&](const DELETE_CM_users_s& kind, const PART_member* user) {
        return kind.is_one(user) && !(is_only_asleep && kind.sees_former && kind.sees_former(user));
    };
    for (PART_member* user : CM_ask_users(used, !in_its_part)) {
        if ((user->GetPart() == used->GetPart()) != in_its_part || deleted.contains(user->tag())) continue;
        // What ask_known names in the user's place isn't compared with the deleted here; both
        // callers drop such objects at their end.
        for (const DELETE_CM_users_s& kind : kinds_of_users())
            if (loses_it(kind, user))
                for (const PART_member* known : kind.ask_known ? kind.ask_known(user) : std::vector{user})
                    users.insert(known->tag());
    }
    return users;
}
static Set ask_used(tag_t object) {  // internal objects are looked through
    Set used, seen;
    // A condemned object isn't reported but asked in turn for what it uses: a feature that uses a
    // condemned point on an edge reports the edge. Since seen queues each one once, objects that
    // use each other don't keep the loop going.
    for (std::vector waiting{object}; !waiting.empty();) {
        const auto* user = TAG_ask<PART_member>(waiting.back());
        waiting.pop_back();
        for (const DELETE_CM_users_s& kind : kinds_of_users())
            for (const tag_t next : user&& kind.is_one(user) ? kind.ask_used(user) : std::vector<tag_t>())
                if (!RM_ask_condemned_state(next))
                    used.insert(next);
                else if (seen.insert(next).second)
                    waiting.push_back(next);
    }
    return used;
}

// ---- What goes ----
// The occurrences of a component in its own part's assembly, with all that was made below them.
static void add_occurrences(Set* deleted) {
    std::vector<const QDS::OM::Object*> waiting;
    for (const QDS::OCC_instance* instance : deleted->all<QDS::OCC_instance>()) waiting.push_back(instance);
    // Each newly entered occurrence is asked in its turn, so the whole branch below is reached.
    // One that is already in the set isn't queued again, which ends the loop.
    while (!waiting.empty()) {
        const QDS::OM::Object* next = waiting.back();
        waiting.pop_back();
        for (const char* way : {"prototype", "parent"})
            for (const PART_occurrence* occurrence : OM_ask_referrers<PART_occurrence>(next, way))
                if (occurrence->GetPart() == static_cast<const PART_member*>(next)->GetPart() &&
                    deleted->insert(occurrence->tag()).second)
                    waiting.push_back(occurrence);
    }
}

void DELETE_CM_ask_objects_to_be_deleted(const std::vector<FEATURE_RECORD*>& features, Set* deleted) {
    add_occurrences(deleted);
    // Features that the caller has already put into the set are queued here, because add queues
    // only what is new to it and would pass over their children.
    std::vector<FEATURE_RECORD*> waiting = deleted->all<FEATURE_RECORD>();
    const auto add = [&](FEATURE_RECORD* feature) {
        if (deleted->insert(feature->tag()).second) waiting.push_back(feature);
    };
    std::ranges::for_each(features, add);
    while (!waiting.empty()) {
        const FEATURE_RECORD* parent = waiting.back();
        waiting.pop_back();
        // Where B is built on A and C on B, A alone brings both: add queues B, and B then brings
        // C. A child that outlives this parent may still come in through another.
        for (FEATURE_RECORD* child : parent->GetChildren())
            if (!DELETE_CM_outlives_parents(child) && !child->Outlives(parent)) add(child);
    }
}

// The test of the walk above, asked from the child's side: one deleted parent that it doesn't
// outlive is enough, however many others stay.
bool FREC_goes_with(const FEATURE_RECORD* feature, const Set& deleted) {
    const auto goes = [&](const FEATURE_RECORD* parent) {
        return deleted.contains(parent->tag()) && !feature->Outlives(parent);
    };
    return !DELETE_CM_outlives_parents(feature) && std::ranges::any_of(feature->GetParents(), goes);
}

// No feature here can stand without its parents.
std::string DELETE_CM_ask_obstacle(const Set& objects) {
    if (DELETE_CM_options().delete_child_features) return "";
    for (const FEATURE_RECORD* feature : objects.all<FEATURE_RECORD>())
        for (const FEATURE_RECORD* child : feature->GetChildren())
            if (!objects.contains(child->tag()) && FREC_goes_with(child, objects))
                return child->GetUserObjectName() + " can't stay without " + feature->GetUserObjectName() + ".";
    return "";
}

// ---- What changes ----
static Set with_their_users(const std::vector<EXP_generic*>& expressions) {
    Set reached;
    for (const EXP_generic* expression : EXP_follow(expressions, &EXP_generic::GetUsers))
        reached.insert(expression->tag());
    return reached;
}

Set DELETE_CM_ask_affected_frecs(const Set& deleted) {
    Set affected;
    const auto goes = [&](tag_t object) { return deleted.contains(object); };
    for (const tag_t object : deleted) {
        affected.merge(ask_users(object, deleted, true));
        for (const EXP_generic* follower : EXP_ask_attribute_exps(object)) affected.insert(follower->tag());
    }
    for (const FEATURE_RECORD* feature : deleted.all<FEATURE_RECORD>())
        for (const FEATURE_RECORD* child : feature->GetChildren()) affected.insert(child->tag());
    for (const EXP_generic* expression : with_their_users(deleted.all<EXP_generic>()).all<EXP_generic>()) {
        // The features that own an expression stand for it, and it is entered itself only when it
        // has none. If p1 goes and p2 uses it, the owner of p2 is affected, or p2 where nobody
        // owns it.
        const std::vector<FEATURE_RECORD*> owners = EXP_ask_features_of_exp(expression);
        for (const FEATURE_RECORD* owner : owners) affected.insert(owner->tag());
        if (owners.empty()) affected.insert(expression->tag());
    }
    for (const auto& [feature, facts] : FREC_ask_all_facts())
        if (std::ranges::any_of(facts.members, goes) ||
            std::ranges::any_of(facts.references, goes, &CMCP_parent_select_c::parent))
            affected.insert(feature);
    // The steps above also enter objects that are going themselves, so these are taken out here. A
    // tag from the session's facts may have outlived its feature, and then gives no pointer.
    std::erase_if(affected, [&](tag_t feature) { return goes(feature) || !TAG_ask_pointer_of_tag(feature); });
    return affected;
}

// ---- What breaks ----
std::vector<DELETE_CM_broken_link_s> DELETE_CM_ask_broken_links(const Set& deleted) {
    std::map<tag_t, Set> lost;  // by who loses them
    for (const tag_t object : deleted)
        for (const tag_t user : ask_users(object, deleted, false)) lost[user].insert(object);
    // The built-in kinds don't cover an expression that uses another directly, so such links
    // across parts are looked for here.
    for (const EXP_generic* expression : deleted.all<EXP_generic>())
        for (const PART_member* user : CM_ask_users(expression))
            if (dynamic_cast<const EXP_generic*>(user) && user->GetPart() != expression->GetPart())
                lost[user->tag()].insert(expression->tag());
    for (const auto& [feature, facts] : FREC_ask_all_facts())
        for (const tag_t parent : facts.linked_parents)
            if (deleted.contains(parent)) lost[feature].insert(parent);

    std::vector<DELETE_CM_broken_link_s> links;
    // Users that go as well, and tags that no longer have an object, leave no link.
    for (auto& [tag, parents] : lost)
        if (auto* user = TAG_ask<PART_member>(tag); user && !deleted.contains(tag))
            links.push_back({user, std::move(parents)});
    return links;
}

// ---- Of one feature ----
std::vector<tag_t> FREC_ask_rm_children(const FEATURE_RECORD* feature) {
    std::vector<tag_t> children;
    for (const RM_entity* entity : RM_ask_referred_of_feature(OM_ask_object_tag(feature)))
        children.push_back(entity->tag());
    if (!feature->IsSuppressed())  // what later features have taken away may still be followed
        for (const RM_entity* entity : OM_ask_referrers<RM_entity>(feature, "feature"))
            if (entity->IsAsleep() && entity->GetWhole()) children.push_back(entity->tag());
    for (const PART_member* expression : feature->GetExpressions()) children.push_back(expression->tag());
    for (const DELETE_CM_users_s& kind : kinds_of_users())
        if (const PART_member* own = kind.ask_own && kind.is_one(feature) ? kind.ask_own(feature) : nullptr)
            children.push_back(own->tag());
    return children;
}

std::vector<tag_t> BREF_ask_top_eids_of_frec(const FEATURE_RECORD* feature) {
    std::vector<tag_t> bodies = FREC_ask_rm_children(feature);
    std::erase_if(bodies, [](tag_t child) { return ES_solid_ask_body(child) != child; });
    return bodies;
}

// Expressions and features are told by their class before entity types are asked. Of the solids,
// whatever is neither face nor edge is a bref; entities of the remaining types are a gref.
static const char* ask_reason(tag_t used) {
    if (TAG_ask<EXP_generic>(used)) return "Expression";
    if (TAG_ask<FEATURE_RECORD>(used)) return "frec";
    if (RM_ask_entity_type(used) == RM_component) return "Component";
    if (RM_ask_entity_type(used) != RM_solid) return "gref";
    const int subtype = RM_ask_entity_subtype(used);
    return subtype == RM_face ? "fref" : subtype == RM_edge ? "eref" : "bref";
}

// Repeats aren't taken out, so an object used in two ways is listed twice. A feature without
// references that has one parent and an expression named p3, which uses p2, gives the parent as
// "frec", p3 as "Expression p3" and p2 as "Expression".
std::vector<CMCP_parent_select_c> FREC_ask_parent_selections(const PART_member* user) {
    std::vector<CMCP_parent_select_c> entries;
    const auto* feature = dynamic_cast<const FEATURE_RECORD*>(user);
    if (feature) entries = FREC_facts(feature).references;
    if (feature)
        for (const FEATURE_RECORD* parent : feature->GetParents()) entries.push_back({parent->tag(), "frec"});
    for (const tag_t used : ask_used(user->tag())) entries.push_back({used, ask_reason(used)});
    if (const auto* expression = dynamic_cast<const EXP_generic*>(user))
        for (const EXP_generic* used : expression->GetUsed()) entries.push_back({used->tag(), "Expression"});
    for (const PART_member* own : feature ? feature->GetExpressions() : std::vector<PART_member*>())
        if (const auto* expression = dynamic_cast<const EXP_generic*>(own)) {
            entries.push_back({own->tag(), "Expression " + OM_ask_user_name(own->tag())});
            for (const EXP_generic* used : expression->GetUsed()) entries.push_back({used->tag(), "Expression"});
        }
    return entries;
}

FEATURE_RECORD* frec_by_eid(tag_t object) {
    if (const auto* entity = TAG_ask<RM_entity>(object)) return dynamic_cast<FEATURE_RECORD*>(entity->GetFeature());
    // Several features may own an expression; the first one found is given.
    const std::vector<FEATURE_RECORD*> owners = EXP_ask_features_of_exp(TAG_ask<EXP_generic>(object));
    return owners.empty() ? nullptr : owners.front();
}

tag_t FREC_ask_cm_reference_of_eid(const FEATURE_RECORD* feature, tag_t body) {
    // This comes before the references, so a body that the feature made gives the feature itself
    // even if a reference names that body too.
    if (frec_by_eid(body) == feature) return feature->tag();
    const auto& references = FREC_facts(feature).references;
    const auto found = std::ranges::find(references, body, &CMCP_parent_select_c::parent);
    return found == references.end() ? NULL_TAG : found->reference;
}
