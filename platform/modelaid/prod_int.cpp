/*
 * Keeps for each part a set of offered objects with one rule, and judges by it whether an object
 * may be referred to. An entry is made in the part of the object that it offers and joins that
 * part's set, which is created when first needed. A check looks for an entry of the object, then
 * of what it belongs to, and falls back on the set's rule. The search for users runs the other
 * way, from an object along its referrers.
 */
#include "modelaid/prod_int.h"

#include <map>
#include <set>

#include "modelstore/exp.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "occtree/original.h"

using namespace QDS;
using ProdInt::InterfaceObject;

PROD_INT_session_s& PROD_INT_session() {
    static PROD_INT_session_s session;
    return session;
}

// An occurrence leads to its original, so entries and rules are those of the part that owns the
// object, not of the assembly showing it.
static PART_member* member_of(tag_t object) { return TAG_ask<PART_member>(OCC_ask_original(object)); }

// ---- A part's interface ----
static auto& sets_of_part = *new std::multimap<tag_t, tag_t>;  // those that undo has taken away too

namespace {
class InterfaceSet final : public PART_member {
public:
    using PART_member::SetPart;
    // The index is keyed by part, so SetPart has to come before this, as it does in establish_set.
    void loaded() override { sets_of_part.emplace(GetPart()->tag(), tag()); }
    OM::LinkSet<InterfaceObject> entries{1, "entries"};
    OM::Value<PROD_INT_response_t> rule{2, "rule"};
};
const OM::Class<InterfaceSet, PART_member> set_class{"QDS::ProdInt::InterfaceSet", "QDS::ProdInt", 1};
const OM::Class<InterfaceObject, PART_member> entry_class{"QDS::ProdInt::InterfaceObject", "QDS::ProdInt", 2};
}  // namespace

static InterfaceSet* set_of(tag_t part) {
    // Nothing is taken out of the index, so a part may have several tags here. The first that
    // still leads to a set counts.
    for (auto [entry, end] = sets_of_part.equal_range(part); entry != end; ++entry)
        if (auto* set = TAG_ask<InterfaceSet>(entry->second)) return set;
    return nullptr;
}

static InterfaceSet& establish_set(PART_part* part) {
    if (InterfaceSet* set = set_of(part->tag())) return *set;
    auto* set = OM_create_object<InterfaceSet>();
    set->SetPart(part);
    set->loaded();
    return *set;
}

tag_t PROD_INT_get_product_interface_set_of_part(tag_t part) { return OM_ask_object_tag(set_of(part)); }

void PROD_INT_set_rule(tag_t part, PROD_INT_response_t rule) {
    if (auto* owner = TAG_ask<PART_part>(part)) establish_set(owner).rule = rule;
}

// A part without a set allows everything.
PROD_INT_response_t PROD_INT_ask_rule(tag_t part) { return set_of(part) ? set_of(part)->rule.get() : PROD_INT_allowed; }

std::vector<tag_t> PROD_INT_ask_interface_orvane_tags_of_part(tag_t part) {
    std::vector<tag_t> objects;
    if (const InterfaceSet* set = set_of(part))
        for (const InterfaceObject* entry : set->entries.all()) objects.push_back(entry->GetObject());
    return objects;
}

// ---- Entries ----
InterfaceObject* InterfaceObject::Create(PART_member* object, const std::string& name) {
    auto* entry = OM_create_object<InterfaceObject>();
    entry->SetPart(object->GetPart());
    entry->m_object = object;
    entry->m_name = name;
    establish_set(object->GetPart()).entries.add(entry);
    // An expression also carries a flag of its own, which cascade_destroy takes back. The two must
    // stay in step.
    if (auto* expression = dynamic_cast<EXP_generic*>(object)) expression->SetInProductInterface(true);
    return entry;
}

std::string InterfaceObject::GetUserObjectName() const {
    return m_name->empty() ? OM_ask_user_name(GetObject()) : m_name.get();
}
bool InterfaceObject::IsGeometry() const { return !TAG_ask<EXP_generic>(GetObject()); }

void InterfaceObject::cascade_destroy() {
    // An expression that is itself being deleted is left alone; only one that outlives its entry
    // needs its flag cleared.
    if (auto* expression = TAG_ask<EXP_generic>(GetObject()); expression && !expression->is_being_deleted())
        expression->SetInProductInterface(false);
}
void InterfaceObject::on_reference_deleted(Object*, OM::AttributeId, Object*, int*) { OM_delete_object(this); }

bool PROD_INT_can_be_product_interface(tag_t object) {
    // Components are refused although they are RM_objects. A null member fails both casts and so
    // is refused too.
    const PART_member* member = member_of(object);
    return dynamic_cast<const EXP_generic*>(member) ||
           (dynamic_cast<const RM_object*>(member) && !dynamic_cast<const OCC_instance*>(member));
}

tag_t PROD_INT_add(tag_t object, const std::string& name) {
    if (!PROD_INT_can_be_product_interface(object)) return NULL_TAG;
    // Adding twice gives the first entry back and ignores the new name: after "A", a call with "B"
    // leaves it "A".
    const tag_t entry = PROD_INT_get_product_interface_of_tag(object);
    return entry ? entry : InterfaceObject::Create(member_of(object), name)->tag();
}

tag_t PROD_INT_get_product_interface_of_tag(tag_t object) {
    // Entries are found from the object's referrers, so no second index has to follow when one is
    // deleted.
    const auto entries = OM_ask_referrers<InterfaceObject>(member_of(object), "offered");
    return entries.empty() ? NULL_TAG : entries.front()->tag();
}

tag_t PROD_INT_ask_orvane_tag(tag_t entry) {
    const auto* found = TAG_ask<InterfaceObject>(entry);
    return found ? found->GetObject() : NULL_TAG;
}

// ---- Rules ----
static bool is_offered(const PART_member* object) {
    // The climb ends at null or at an object that is no RM_entity. A face without an entry is
    // offered if its body has one, or if its feature has.
    const auto* entity = dynamic_cast<const RM_entity*>(object);
    return object && (PROD_INT_get_product_interface_of_tag(object->tag()) ||
                      (entity && (is_offered(entity->GetWhole()) || is_offered(entity->GetFeature()))));
}

PROD_INT_response_t PROD_INT_check_tag_rule_violation(tag_t object) {
    // The last test also guards the code below, which uses the member without asking for null.
    if (!PROD_INT_is_prod_int_enabled() || PROD_INT_get_prod_int_rule_bypass_flag() ||
        !PROD_INT_can_be_product_interface(object))
        return PROD_INT_allowed;
    const InterfaceSet* set = set_of(OM_ask_object_tag(member_of(object)->GetPart()));
    // A set with no entries left still applies its rule, to all that the part has.
    return !set || is_offered(member_of(object)) ? PROD_INT_allowed : set->rule.get();
}

PROD_INT_response_t PROD_INT_check_for_geometry_rule_violation(int count, const tag_t* objects) {
    // std::max finds the worst only while the enumerators rise with severity. No objects at all
    // give allowed.
    PROD_INT_response_t worst = PROD_INT_allowed;
    for (int i = 0; i < count; ++i) worst = std::max(worst, PROD_INT_check_tag_rule_violation(objects[i]));
    return worst;
}

bool PROD_INT_is_prod_int_selectable(tag_t part, tag_t object) {
    // The rule binds only objects of the given part; those of others stay selectable. So does one
    // whose response is anything short of not allowed.
    return PART_ask_part_of_object(OM_ask_object_tag(member_of(object))) != part ||
           PROD_INT_check_tag_rule_violation(object) != PROD_INT_not_allowed;
}

// ---- Who uses it ----
std::vector<tag_t> PROD_INT_ask_users(tag_t object) {
    // The caller may pass an entry or the offered object itself.
    const tag_t offered = PROD_INT_ask_orvane_tag(object);
    std::set<tag_t> users;
    for (std::vector<const OM::Object*> waiting{member_of(offered ? offered : object)}; !waiting.empty();) {
        const OM::Object* next = waiting.back();
        waiting.pop_back();
        if (!next) continue;
        // Only what is reached through an on-demand object counts as a user. Say on-demand B
        // refers to A, and feature C to B: asking for A puts B on the waiting list and then finds
        // C. A feature that refers to A directly is passed over.
        const bool stands_in = next->om_class().options & OM::on_demand;
        for (const auto& [user, attribute] : next->referrers()) {
            if (user->om_class().options & OM::on_demand)
                waiting.push_back(user);
            else if (stands_in && dynamic_cast<PART_member*>(user))
                users.insert(user->tag());
        }
    }
    // The set lists a user reached along two paths once, and puts them in order of tag.
    return {users.begin(), users.end()};
}

bool PROD_INT_IsProdIntReferencedInGivenPart(tag_t entry, tag_t part) {
    // Each user is projected to its part before the comparison; one match is enough for true.
    return std::ranges::count(PROD_INT_ask_users(entry), part, PART_ask_part_of_object);
}
