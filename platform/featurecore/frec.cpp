/*
 * Keeps features with their relations, order and suppression. Two parent relations are told apart:
 * suppression and deletion run down to the features that have one in their parents, while outlived
 * parents count for the order and for what GetParents and GetChildren answer. Suppression is a set
 * of causes held side by side; set_cause changes one of them, and SetSuppressed carries the effect
 * on to dependants. The current feature isn't stored: it follows from which features have
 * SUP_by_insert_mode.
 */
#include "featurecore/frec.h"

#include <unordered_set>

#include "corebase/error_texts.h"
#include "corebase/om_referrers.h"
#include "corebase/text.h"
#include "featurecore/delete_cm.h"
#include "featurecore/frec_order.h"
#include "featurecore/suppression.h"
#include "modelstore/update.h"

static const QDS::OM::Class<FEATURE_RECORD, QDS::RM_object> frec_class{"FEATURE_RECORD", "QDS::FREC", 1};

constexpr int passed_on = SUP_by_user | SUP_by_failure | SUP_by_dependency;  // to what can't stand without it

void FEATURE_RECORD::InitCreate(tag_t part, const char* type, const char* name) {
    SetPart(TAG_ask<PART_part>(part));
    m_type = type;
    m_name = name;
    m_timestamp = GetNumber();
}
FEATURE_RECORD* FREC_create(tag_t part, const char* type, const char* name) {
    auto* feature = OM_create_object<FEATURE_RECORD>();
    feature->InitCreate(part, type, name);
    return feature;
}

void FEATURE_RECORD::SetName(const char* name) {
    // The name given at creation isn't kept a second time, so setting it again takes back an own
    // name.
    m_own_name = QDS::UString(name).equal_i(m_name.get()) ? "" : name;
    UPDATE_log_entity_to_update(tag(), UPDATE_name_change);
}

// ---- Relations ----
void FEATURE_RECORD::AddParent(FEATURE_RECORD* parent) {
    if (!m_parents.add(parent)) return;
    m_outlived_parents.remove(parent);
    // SUP_by_insert_mode isn't in passed_on, so it is set on this feature alone. The causes in
    // passed_on go through SetSuppressed and reach this feature's dependants as well.
    if (parent->IsSuppressed(SUP_by_insert_mode)) set_cause(SUP_by_insert_mode, true);
    if (parent->IsSuppressed(passed_on)) SetSuppressed(true, SUP_by_dependency);
}
void FEATURE_RECORD::RemoveParents() {
    m_parents.clear();
    SetSuppressed(false, SUP_by_dependency);
}
void FEATURE_RECORD::SetOutlivedParents(const std::vector<FEATURE_RECORD*>& parents) {
    for (FEATURE_RECORD* former : m_outlived_parents.all())
        if (!std::ranges::count(parents, former)) m_outlived_parents.remove(former);
    // A real parent isn't entered here, and AddParent takes a new one out of this list, so no
    // feature is in both.
    for (FEATURE_RECORD* parent : parents)
        if (!m_parents.has(parent)) m_outlived_parents.add(parent);
}

std::vector<FEATURE_RECORD*> FEATURE_RECORD::GetParents() const {
    std::vector<FEATURE_RECORD*> parents = m_parents.all();
    std::ranges::copy(m_outlived_parents.all(), back_inserter(parents));
    return parents;
}
std::vector<FEATURE_RECORD*> FEATURE_RECORD::dependants() const {
    return OM_ask_referrers<FEATURE_RECORD>(this, "parents");
}
std::vector<FEATURE_RECORD*> FEATURE_RECORD::GetChildren() const {
    std::vector<FEATURE_RECORD*> children = dependants();
    std::ranges::copy(OM_ask_referrers<FEATURE_RECORD>(this, "outlived_parents"), back_inserter(children));
    return children;
}
std::vector<FEATURE_RECORD*> EXP_ask_features_of_exp(const PART_member* expression) {
    return OM_ask_referrers<FEATURE_RECORD>(expression, "expressions");
}

static tag_t global_feature_record = NULL_TAG;
FEATURE_RECORD* FREC_ask_global_feature_record() { return TAG_ask<FEATURE_RECORD>(global_feature_record); }
void FREC_set_global_feature_record(const FEATURE_RECORD* feature) {
    global_feature_record = OM_ask_object_tag(feature);
}

// ---- Order ----
static const ERROR_texts texts{{FREC_out_of_order, "A feature has to come after those that it is built on."}};

int FREC_sort_frecs(const FEATURE_RECORD* a, const FEATURE_RECORD* b) {
    // Negative when a comes first: the first call then gives 0 and the second 1, which makes -1.
    // It is 0 when neither is earlier.
    return FREC_earlier()(b, a) - FREC_earlier()(a, b);
}
std::vector<FEATURE_RECORD*> FREC_ask_features_of_part(tag_t part) {
    std::vector<FEATURE_RECORD*> features;
    OM_for_each_referrer<FEATURE_RECORD>(TAG_ask_pointer_of_tag(part), "part",
                                         [&](FEATURE_RECORD* feature) { features.push_back(feature); });
    std::ranges::reverse(features);  // mostly in order now, as they were made
    if (!std::ranges::is_sorted(features, FREC_earlier())) std::ranges::sort(features, FREC_earlier());
    return features;
}

const FEATURE_RECORD* FREC_ask_obstacle(const FEATURE_RECORD* feature, const FEATURE_RECORD* reference, bool after) {
    const auto comes_later = [&](const FEATURE_RECORD* other) {  // than the new place
        return other == reference ? !after : FREC_earlier()(reference, other);
    };
    const std::vector<FEATURE_RECORD*> parents = feature->GetParents(), children = feature->GetChildren();
    // No parent may lie behind the new place and no child before it. In the order A, B, C with C
    // built on B, moving C to before B finds B: it is the reference and after is false, so it
    // counts as later.
    if (const auto parent = std::ranges::find_if(parents, comes_later); parent != parents.end()) return *parent;
    const auto child = std::ranges::find_if_not(children, comes_later);
    return child == children.end() ? nullptr : *child;
}

// The features trade their time stamps, so a new one is still the last.
int FREC_reorder(FEATURE_RECORD* feature, FEATURE_RECORD* reference, bool after) {
    if (feature == reference) return 0;
    if (feature->GetPart() != reference->GetPart() || FREC_ask_obstacle(feature, reference, after))
        return FREC_out_of_order;

    auto features = FREC_ask_features_of_part(OM_ask_object_tag(feature->GetPart()));
    std::vector<int> stamps;
    for (const FEATURE_RECORD* one : features) stamps.push_back(one->m_timestamp);
    std::erase(features, feature);
    // The feature has to be out of the list before the reference is looked up; after then adds 0
    // or 1. With stamps 1, 2, 3 for A, B, C, moving C before A gives the order C, A, B, which
    // takes the stamps 1, 2, 3. Features outside the moved stretch keep theirs and aren't logged.
    features.insert(std::ranges::find(features, reference) + after, feature);
    for (std::size_t i = 0; i < features.size(); ++i) {
        if (features[i]->m_timestamp == stamps[i]) continue;
        features[i]->m_timestamp = stamps[i];
        UPDATE_log_entity_to_update(features[i]->tag(), UPDATE_order_change);
    }
    return 0;
}

// ---- Suppressing ----
QDS::Listeners<std::function<void(const FEATURE_RECORD*)>>& FREC_when_suppression_changes() {
    static auto& listeners = *new QDS::Listeners<std::function<void(const FEATURE_RECORD*)>>;
    return listeners;
}

// Answers whether the feature has thereby come or gone.
bool FEATURE_RECORD::set_cause(SUP_cause_e cause, bool holds) {
    if (IsSuppressed(cause) == holds) return false;
    const bool before = IsSuppressed();
    // Listeners are told first, while the old state can still be read. The exclusive or flips the
    // cause, which sets it rightly only because the function has returned already if the cause was
    // as wanted.
    FREC_when_suppression_changes().tell(this);
    m_suppression = m_suppression ^ cause;
    UPDATE_log_entity_to_update(tag(), UPDATE_suppression_change);
    return IsSuppressed() != before;
}

void FEATURE_RECORD::SetSuppressed(bool suppressed, SUP_cause_e cause) {
    if (!set_cause(cause, suppressed)) return;
    for (std::vector turned{this}; !turned.empty();) {
        const std::vector<FEATURE_RECORD*> children = turned.back()->dependants();
        turned.pop_back();
        for (FEATURE_RECORD* child : children) {
            const auto is_missing = [](const FEATURE_RECORD* parent) { return parent->IsSuppressed(passed_on); };
            // A child freed from one parent stays suppressed while another is missing: with A and
            // B both suppressed, freeing A changes nothing for it, set_cause answers false and the
            // walk ends there.
            const bool depends = suppressed || std::ranges::any_of(child->m_parents.all(), is_missing);
            if (child->set_cause(SUP_by_dependency, depends)) turned.push_back(child);
        }
    }
}

// ---- The current feature ----
FEATURE_RECORD* CM_part_get_current_feature(tag_t part) {
    const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(part);
    const auto is_active = [](const FEATURE_RECORD* feature) { return !feature->IsSuppressed(SUP_by_insert_mode); };
    const auto last = std::find_if(features.rbegin(), features.rend(), is_active);
    return last == features.rend() ? nullptr : *last;
}
void CM_part_set_current_feature(const FEATURE_RECORD* current) {
    // Each feature gets this cause by its place in the order and not through its parents, so
    // set_cause is called without the walk to dependants.
    for (FEATURE_RECORD* feature : FREC_ask_features_of_part(OM_ask_object_tag(current->GetPart())))
        feature->set_cause(SUP_by_insert_mode, FREC_earlier()(current, feature));
}

// ---- Deleting ----
int CM_ask_cb_id_delete_frec() {
    static const int reason = CALLBACK_add_reason("QDII: Delete Feature Record");
    return reason;
}

void FEATURE_RECORD::cascade_destroy() {
    tag_t deleted = tag();
    // The callbacks run before the expressions go, so that they still find the feature with them.
    CALLBACK_call_list(CM_ask_cb_id_delete_frec(), &deleted);
    for (PART_member* expression : GetExpressions()) OM_delete_object(expression);
}

// Each after all that is built on it, so that no deletion sets off another: chains are longer than the stack is deep.
void FEATURE_RECORD::delete_with_dependants() {
    std::unordered_set<const FEATURE_RECORD*> opened;
    for (std::vector stack{this}; !stack.empty();) {
        FEATURE_RECORD* feature = stack.back();
        if (opened.insert(feature).second && !feature->is_being_deleted()) {
            for (FEATURE_RECORD* child : feature->dependants())
                if (!opened.contains(child) && !DELETE_CM_outlives_parents(child)) stack.push_back(child);
        } else {
            stack.pop_back();
            OM_delete_object(feature);
        }
    }
}

// A feature can't stand without what it is built on.
void FEATURE_RECORD::on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced,
                                          int* action) {
    RM_object::on_reference_deleted(holder, attribute, referenced, action);
    // Only the loss of a real parent takes the feature along; it stays when an outlived parent
    // goes.
    if (attribute == m_parents.id()) delete_with_dependants();
}
