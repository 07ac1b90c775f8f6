/*
 * Runs the life of smart objects, which a stored method computes from their parents. Evaluate
 * checks the parents, computes the object, and keeps a failure as an error code on the method
 * instead of passing it on. Deleting a method sweeps up the internal parents that nothing else
 * uses, through one queue that nested deletions share. Where a method is exchanged, the new one is
 * therefore attached before the former is deleted, or the sweep could take parents that both have.
 */
#include "spacework/so.h"

#include <algorithm>
#include <deque>
#include <set>
#include <tuple>
#include <unordered_set>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/om_cast.h"
#include "corebase/scope.h"
#include "featurecore/update_marks.h"
#include "modelstore/condemned.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_queries.h"
#include "modelstore/object_facts.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "spacework/scalar_methods.h"
#include "spacework/so_method.h"
#include "spacework/so_update.h"

using namespace QDS;

static const OM::Class<SO_parms, PART_member> parms_class{"QDS::SO_parms", "QDS::SO", 1, OM::abstract_class};

// ---- Errors ----
static const ERROR_texts texts{{SO_wrong_parent, "The object is not of a kind that this method can use."},
                               {SO_circular, "The object would depend on itself."},
                               {SO_parent_missing, "A parent object is missing or suppressed."},
                               {SO_parent_out_of_date, "A parent object is out of date."},
                               {SO_degenerate, "The given objects define no result."},
                               {SO_off_the_geometry, "The location does not lie on the geometry."},
                               {SO_no_intersection, "The objects do not intersect."}};

bool SO_is_an_so_error(int code) {
    constexpr int family_size = 10000, last_object_error = 641079;
    // Integer division drops the last four digits, so 641079 is of family 64. The families of
    // SO_degenerate and SO_parent_missing count as a whole; other object errors count only from
    // SO_wrong_parent up to the last one.
    const int family = code / family_size;
    return family == SO_degenerate / family_size || family == SO_parent_missing / family_size ||
           (code >= SO_wrong_parent && code <= last_object_error) || code == Zelt::nothing_there ||
           code == Zelt::kernel_failed;
}
// Never returns. Callers rely on this and use a pointer right after the check that ends here.
void SO_fail(int code) { throw Error::Exception(code, ERROR_decode(code)); }

// Turns only Error::Exception into a code; exceptions of other types pass through to the caller.
int SO_try(const std::function<void()>& action) try {
    action();
    return 0;
} catch (const Error::Exception& error) { return error.GetCode(); }

// ---- Parents ----
void SO_check_parent(tag_t parent) {
    // No parent is no error here. Where one is needed, the caller has to test for null itself, as
    // Evaluate does.
    if (!parent) return;
    // Whether the parent is loaded is asked first, so the later questions are put only to an
    // object that is there.
    if (!TAG_ask_tag_loaded(parent) || RM_ask_sleep_state(parent) ||
        OCC_is_part_occ_or_parent_suppressed(OCC_ask_part_occurrence(parent)))
        SO_fail(SO_parent_missing);
    if (SO_is_out_of_date(parent)) SO_fail(SO_parent_out_of_date);
}

OM::Object* SO_refer(PART_part* part, tag_t& parent) {
    // The part may store another object for the parent, and the caller's tag is changed to that
    // one. SO_resolve leads back from the stored object to the parent.
    OM::Object* stored = PART_refer(part, TAG_ask_pointer_of_tag(parent));
    parent = stored->tag();
    return stored;
}
void SO_resolve(tag_t& parent) { parent = OM_ask_object_tag(PART_resolve(TAG_ask_pointer_of_tag(parent))); }

// ---- Internal objects ----
static auto& held_objects = *new std::unordered_set<tag_t>;

static bool is_used(const RM_entity& object) {
    for (const OM::Link* link = object.links(); link; link = link->next()) {
        const auto* user = dynamic_cast<const PART_member*>(&link->holder->owner());
        // An object's own method refers to it but doesn't count as a user, nor does one that is
        // being deleted. Without the second rule, a dying method would keep its own parents alive.
        if (user && user != object.GetParms() && !user->is_being_deleted()) return true;
    }
    return false;
}

// Deleting one may leave its own parents unused: they queue up, since a chain may be longer than the stack is deep.
// Answers the expressions of the scalars that have gone, the newest first.
static auto delete_if_unused(const std::vector<OM::Object*>& objects) {
    std::set<tag_t, std::greater<>> expressions;
    static std::vector<tag_t> waiting;
    static bool running = false;
    for (const OM::Object* object : objects) waiting.push_back(OM_ask_object_tag(object));
    // Deleting an object below can destroy its method, which calls this function again. The inner
    // call only adds to the queue and answers an empty set, and the outermost one does the work
    // and gets all the expressions.
    if (running) return expressions;
    const Meanwhile once(running, true);
    while (!waiting.empty()) {
        // Looked up by tag at the last moment, as an object may be queued twice or be gone by now.
        auto* object = TAG_ask<RM_entity>(waiting.back());
        waiting.pop_back();
        if (!object || !object->IsInternal() || held_objects.contains(object->tag()) || is_used(*object)) continue;
        // Must be asked before the deletion, since the expression is known only through the
        // scalar's method.
        if (const tag_t expression = SCALAR_ask_exp(object->tag())) expressions.insert(expression);
        OM_delete_object(object);
    }
    return expressions;
}

bool SO_IsSoInternal(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    return entity && entity->IsInternal();
}
void SO_set_internal(tag_t object, bool internal) {
    if (auto* entity = TAG_ask<RM_entity>(object)) entity->SetInternal(internal);
}
bool SO_set_hold_state(tag_t object, bool held) {
    // Both ways answer whether the object was held before: insert reports false for one that is
    // already there, and erase gives the number removed.
    return held ? !held_objects.insert(object).second : held_objects.erase(object);
}
// The set runs from the highest tag down, so a newer expression goes before older ones that it may
// use. Only system expressions are deleted; those of the user stay.
static void delete_made(const auto& expressions) {
    for (const tag_t tag : expressions)
        if (auto* expression = TAG_ask<EXP_generic>(tag); expression && EXP_is_a_system_exp(expression))
            std::ignore = EXP_delete_exp(expression);  // refused while something else uses it
}
void SO_delete_if_unused(tag_t object) { delete_if_unused({TAG_ask_pointer_of_tag(object)}); }
// Unlike SO_delete_if_unused, this also removes the system expressions behind the scalars that
// have gone.
void SO_discard(tag_t object) { delete_made(delete_if_unused({TAG_ask_pointer_of_tag(object)})); }

// ---- The stored method ----
SO_parms* SO_parms::Of(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    return entity ? dynamic_cast<SO_parms*>(entity->GetParms()) : nullptr;
}

void SO_parms::Init(PART_part* part, SO_update_option_t option, const std::vector<Object*>& parents) {
    // Parents a, b, a are stored as a, b, so their number doesn't tell how many inputs the method
    // has.
    std::vector<Object*> each_once;
    for (Object* parent : parents)
        if (!std::ranges::count(each_once, parent)) each_once.push_back(parent);
    SetPart(part);
    m_update_option = option;
    m_parents = each_once;
}

void SO_parms::Attach(RM_entity* object) {
    // Releases the object that had this method, so that two never share one. The method that the
    // new object had before is not deleted here: the caller must fetch it first and delete it
    // afterwards.
    if (m_object) m_object->SetParms(nullptr);
    m_object = object;
    object->SetParms(this);
}

// What was deleted while the object's part was closed, be it a component, is missing and won't come.
static bool waits_for_its_part(OM::Object* parent) {
    if (!parent || TAG_ask_tag_loaded(parent->tag())) return false;
    if (const auto* step = dynamic_cast<const PART_occurrence*>(parent)) {
        while (step->GetParent() && !step->GetParent()->GetPrototype()) step = step->GetParent();
        // The climb has ended at the highest occurrence that is out of reach, just below one whose
        // prototype is there. If that one is no longer shown, the component was deleted and
        // waiting would be in vain.
        return step->GetShown();
    }
    const auto* stub = dynamic_cast<const PART_stub*>(parent);
    // A broken stub is missing for good, while other parents that aren't loaded may still come.
    return !stub || !stub->IsBroken();
}

// Exists for the effect of its initialiser, which registers smart methods with the update at
// start-up. The cast in ask_state is valid because the first function picks out SO_parms only.
[[maybe_unused]] static const bool registered = FREC_register_keepers(
    {.are = [](const PART_member& member) { return OM_cast<SO_parms>(&member) != nullptr; },
     .ask_state =
         [](const PART_member& method) {
             return static_cast<const SO_parms&>(method).GetError() ? DUC_out_of_date : DUC_current;
         },
     .sight = FREC_sees_ends});

void SO_parms::Evaluate() {
    const std::vector<Object*> parents = GetParents();
    // Leaves both the object and its error as they were, so an object doesn't fail merely because
    // the part of a parent is closed.
    if (std::ranges::any_of(parents, waits_for_its_part)) return;  // closing a part changes no other
    const int error = SO_try([&] {
        for (Object* stored : parents) {
            const Object* parent = PART_resolve(stored);
            // Tested here because SO_check_parent lets a null pass.
            if (!parent) SO_fail(SO_parent_missing);
            SO_check_parent(parent->tag());
        }
        compute_into(*m_object);
        Follow();
    });
    // Only a change of the error is logged here. Going from 0 to SO_parent_missing logs the object
    // once, failing again in the same way does not, and recovering logs it once more.
    if (error == m_error) return;
    m_error = error;
    UPDATE_log_entity_to_update(m_object->tag());
}

void SO_parms::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    PART_member::on_reference_deleted(holder, attribute, referenced, action);
    // The method goes with its object. The loss of a parent doesn't delete it here; Evaluate then
    // reports the parent as missing.
    if (attribute == m_object.id()) OM_delete_object(this);
}
void SO_parms::cascade_destroy() {
    // When the whole part goes, there is no need to sweep up single parents.
    if (GetPart()->is_being_deleted()) return;
    const auto expressions = delete_if_unused(GetParents());
    // A preview's expressions are those of its dialog's fields.
    if (m_object && !m_object->IsInternal()) delete_made(expressions);
}
void SO_parms::loaded() {
    // The link must hold in both directions: the method names an object, and that object names
    // this very method.
    if (!m_object || m_object->GetParms() != this) OM::Archive::refuse("a method has no object");
}

// ---- Asking. Objects of other applications are smart by their facts. ----
bool SO_is_so(tag_t object) { return SO_parms::Of(object) || RM_ask_facts(object).smart; }

bool SO_is_an_ip_so(tag_t object) {
    const SO_parms* parms = SO_parms::Of(object);
    if (!parms) return RM_ask_facts(object).smart && RM_ask_facts(object).interpart;
    // A parent that is stored as a stub or an occurrence lies in another part.
    return std::ranges::any_of(parms->GetParents(), [](OM::Object* parent) {
        return dynamic_cast<PART_stub*>(parent) || dynamic_cast<PART_occurrence*>(parent);
    });
}

std::vector<tag_t> SO_ask_parents(tag_t object) {
    const SO_parms* parms = SO_parms::Of(object);
    if (!parms) return RM_ask_facts(object).parents;
    std::vector<tag_t> parents;
    // A parent that can't be resolved gives a null in the list instead of being left out, and
    // carry_over depends on seeing it.
    for (OM::Object* parent : parms->GetParents()) parents.push_back(OM_ask_object_tag(PART_resolve(parent)));
    return parents;
}

std::vector<tag_t> SO_ask_children(tag_t object) {
    std::vector<tag_t> children;
    // Finds children through their stored methods only. Objects that are smart by their facts are
    // not among them, though SO_ask_parents does answer for those.
    for (const SO_parms* parms : OM_ask_referrers<SO_parms>(TAG_ask_pointer_of_tag(object), "smart_parents"))
        children.push_back(parms->GetObject()->tag());
    return children;
}

static std::vector<tag_t> look_through_internal(std::vector<tag_t> (*ask)(tag_t), tag_t object) {
    std::vector<tag_t> known;
    // Starting with the null in the set leaves out missing parents, and taking each object once
    // ends the search even if the links form a circle.
    std::unordered_set<tag_t> seen{NULL_TAG};
    for (std::deque waiting{object}; !waiting.empty(); waiting.pop_front())
        for (const tag_t next : ask(waiting.front())) {
            if (!seen.insert(next).second) continue;
            // Internal objects are passed through and not reported: for a line on an internal
            // point on a curve, the known parent is the curve.
            if (SO_IsSoInternal(next))
                waiting.push_back(next);
            else
                known.push_back(next);
        }
    return known;
}
std::vector<tag_t> SO_ask_known_parents(tag_t object) { return look_through_internal(SO_ask_parents, object); }
std::vector<tag_t> SO_ask_known_children(tag_t object) { return look_through_internal(SO_ask_children, object); }

int SO_ask_error(tag_t object) {
    const SO_parms* parms = SO_parms::Of(object);
    return parms ? parms->GetError() : 0;
}

SO_update_option_t SO_ask_update_option(tag_t object) {
    const SO_parms* parms = SO_parms::Of(object);
    return parms ? parms->GetUpdateOption() : static_cast<SO_update_option_t>(RM_ask_facts(object).update_option);
}
void SO_reset_update_after_modeling_option(tag_t object, SO_update_option_t option) {
    if (SO_parms* parms = SO_parms::Of(object))
        parms->SetUpdateOption(option);
    else
        RM_facts(object).update_option = option;
}
int SO_check_update_option(SO_update_option_t option, tag_t parent) {
    // Here 0 means refused, not success: an object updated within modeling can't stand on a parent
    // that is updated only after it.
    return option != SO_within_modeling || SO_ask_update_option(parent) != SO_after_modeling;
}

// ---- Changing ----
void SO_delete_parms(tag_t object) {
    if (const auto* entity = TAG_ask<RM_entity>(object)) OM_delete_object(entity->GetParms());
}

void SO_restore(tag_t part, const SO_parms::Replacement& successor_of) {
    for (SO_parms* former : OM_ask_referrers<SO_parms>(TAG_ask<PART_part>(part), "part")) {
        // Only methods that have lost a parent, which is stored as null, are restored.
        if (!std::ranges::count(former->GetParents(), nullptr)) continue;
        SO_parms* method = former->Restore(successor_of);
        // Without a replacement the former method stays in place, incomplete as it is.
        if (!method) continue;
        method->Attach(former->GetObject());
        OM_delete_object(former);
    }
}

int SO_redefine(tag_t object, tag_t definition) {
    auto* kept = TAG_ask<RM_entity>(object);
    auto* given = TAG_ask<RM_entity>(definition);
    if (!kept || !given) return SO_parent_missing;
    // Going on would delete the object itself as its own definition.
    if (kept == given) return 0;
    // The class alone doesn't settle it, so points are also told from other objects by their type.
    if (kept->GetFeature() || given->GetFeature() || kept->GetPart() != given->GetPart() ||
        typeid(*kept) != typeid(*given) || (kept->GetType() == RM_point) != (given->GetType() == RM_point))
        return SO_wrong_parent;
    SO_parms* method = SO_parms::Of(definition);
    // The last check before anything changes, so an error leaves both objects as they were.
    if (method && SO_hangs_on(*method, *kept)) return SO_circular;

    // Fetched now, because Attach overwrites the object's link to it. It is deleted only after the
    // new method is in place.
    PART_member* former = kept->GetParms();
    kept->TakeValueOf(*given);
    // This also releases the method from the definition, which can then be deleted without taking
    // it along. A definition without a method leaves the object fixed.
    if (method) method->Attach(kept);
    OM_delete_object(former);
    OM_delete_object(given);
    return 0;
}
