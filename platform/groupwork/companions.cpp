#include "groupwork/companions.h"

#include <algorithm>
#include <cmath>

#include "corebase/raise_if.h"
#include "corebase/tags_of.h"
#include "featureops/history.h"
#include "modelstore/behind.h"
#include "modelstore/collector.h"
#include "modelstore/exp_attribute.h"
#include "modelstore/exp_foreign.h"
#include "modelstore/exp_group.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_table.h"
#include "modelstore/unit_table.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "shapeops/ao_copy.h"
#include "shapeops/extract.h"
#include "spacework/point_methods.h"

using namespace QDS;

Listeners<std::function<void(const std::vector<std::string>&)>>& ASSY_when_fixed() {
    static auto& listeners = *new Listeners<std::function<void(const std::vector<std::string>&)>>;
    return listeners;
}
Listeners<std::function<void(const std::vector<std::string>&)>>& ASSY_when_left_behind() {
    static auto& listeners = *new Listeners<std::function<void(const std::vector<std::string>&)>>;
    return listeners;
}
Listeners<std::function<void(const ASSY_copied_s&)>>& ASSY_when_copied() {
    static auto& listeners = *new Listeners<std::function<void(const ASSY_copied_s&)>>;
    return listeners;
}

// ---- What comes along ----
void ASSY_companions::note(tag_t original, tag_t copy) {
    if (copy_of(original)) return;
    m_copies[original] = copy;
    m_in_order.emplace_back(original, copy);
    const tag_t source = PART_ask_part_of_object(original);
    if (!OCC_is_occurrence(original) && m_sources.insert(source).second) m_copies.emplace(source, m_copier.target);
}

void ASSY_companions::use(tag_t original, tag_t present) {
    m_copies[original] = present;
    m_used.insert(original);
}

tag_t ASSY_companions::new_copy_of(tag_t original) const {
    return m_used.contains(original) ? NULL_TAG : copy_of(original);
}
tag_t ASSY_companions::copy_of(tag_t original) const {
    const auto found = m_copies.find(original);
    return found != m_copies.end() && TAG_ask_pointer_of_tag(found->second) ? found->second : NULL_TAG;
}

// What lies below a copied component, at the same place below the copy.
tag_t ASSY_companions::find_component(tag_t occurrence) const {
    tag_t top = OCC_ask_part_occurrence(occurrence);
    while (OCC_ask_parent_of_part_occ(OCC_ask_parent_of_part_occ(top))) top = OCC_ask_parent_of_part_occ(top);
    const tag_t instance = copy_of(OCC_ask_instance_of_part_occ(top));
    if (!instance) return NULL_TAG;
    const tag_t copy = OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(m_copier.target), instance);
    return occurrence == top ? copy : OCC_remap_occurrence(top, copy, occurrence);
}

static bool shows_one_of(const std::set<tag_t>& parts, tag_t object) {
    return OCC_is_occurrence(object) && parts.contains(PART_ask_part_of_object(OCC_ask_prototype_of_occ(object)));
}

// The whole part isn't copied, but what is in it: a copied measure counts that.
std::vector<tag_t> ASSY_companions::open_parts(const std::vector<tag_t>& measured) const {
    std::vector<tag_t> objects;
    for (const tag_t object : measured) {
        const tag_t part = PART_ask_part_of_object(object);
        if (part == m_copier.target || !OCC_is_part_occurrence(object) || OCC_ask_parent_of_part_occ(object)) {
            objects.push_back(object);
            continue;
        }
        std::ranges::copy(OCC_ask_children_of_part_occ(object, OCC_with_suppressed), back_inserter(objects));
        for (const RM_entity* entity : RM_ask_entities_of_part(part))
            if (!entity->GetWhole() && ES_solid_is_a_solid_body(entity->tag())) objects.push_back(entity->tag());
    }
    return objects;
}

bool ASSY_companions::comes_along(tag_t object) const {
    if (!object || copy_of(object)) return true;
    if (!TAG_ask_pointer_of_tag(object)) return false;
    // What belongs to other parts, or to none, can be referred to from everywhere.
    if (!m_sources.contains(PART_ask_part_of_object(object))) return !shows_one_of(m_sources, object);
    if (TAG_ask<EXP_generic>(object)) return !m_copier.left_behind.contains(object);
    if (PART_ask_part_of_object(object) == m_copier.target) return true;  // copied beside its original
    if (OCC_is_occurrence(object)) return find_component(object);
    const auto all_come = [this](const std::vector<tag_t>& objects) {
        return std::ranges::all_of(objects, [this](tag_t one) { return comes_along(one); });
    };
    if (TAG_ask<SC_collector>(object)) return all_come(open_parts(SC_ask_members(object)));
    return SO_IsSoInternal(object) && all_come(SO_ask_parents(object));
}

tag_t ASSY_companions::in_place_of(tag_t original) {
    if (const tag_t copy = copy_of(original)) return copy;
    if (!original || !m_sources.contains(PART_ask_part_of_object(original))) return original;
    if (const auto* expression = TAG_ask<EXP_generic>(original)) return m_copier.copy_expression(expression)->tag();
    if (OCC_is_occurrence(original)) {
        const tag_t component = find_component(original);
        return component ? component : original;
    }
    if (TAG_ask<SC_collector>(original)) {
        std::vector<tag_t> members = open_parts(SC_ask_members(original));
        for (tag_t& member : members) member = in_place_of(member);
        note(original, SC_create_collector(m_copier.target, members));
    } else if (const auto* entity = TAG_ask<RM_entity>(original); entity && entity->IsInternal()) {
        RM_entity* copy = m_copier.copy_as_it_is(entity);
        copy->SetInternal(true);
        note(original, copy->tag());
        follow(*entity, copy);
    } else {
        return original;
    }
    return copy_of(original);
}

// ---- Smart objects ----
static bool is_near(double a, double b) {
    constexpr double noise = 1e-6;  // of what is found by approximation
    return std::abs(a - b) <= noise * (1 + std::abs(a));
}
static bool is_near(Zelt::Vec3 a, Zelt::Vec3 b) { return is_near(a.x, b.x) && is_near(a.y, b.y) && is_near(a.z, b.z); }
static bool are_same(const Zelt::Shape& a, const Zelt::Shape& b) {
    const auto one = Zelt::form(a), other = Zelt::form(b);
    return one && other && one->kind == other->kind && is_near(one->at.origin, other->at.origin) &&
           is_near(one->at.x, other->at.x) && is_near(one->at.z, other->at.z) && is_near(one->radius, other->radius) &&
           is_near(one->u0, other->u0) && is_near(one->u1, other->u1);
}

// It may count from the axes of its part, which have not moved along.
bool ASSY_companions::keeps_its_place(SO_parms* method, RM_entity* copy, const RM_entity& original) {
    RM_entity* there = m_copier.copy_as_it_is(&original);
    method->Attach(copy);
    method->Evaluate();
    const bool keeps =
        method->GetError() ? SO_is_out_of_date(original.tag()) : are_same(copy->GetShape(), there->GetShape());
    if (!keeps) copy->TakeValueOf(*there);
    OM_delete_object(there);
    return keeps;
}

// False when it is fixed from now on.
bool ASSY_companions::follow(const RM_entity& original, RM_entity* copy) {
    const SO_parms* method = SO_parms::Of(original.tag());
    if (!method || SO_parms::Of(copy->tag())) return true;
    const std::vector<tag_t> parents = SO_ask_parents(original.tag());
    if (!std::ranges::all_of(parents, [this](tag_t parent) { return comes_along(parent); })) return false;
    SO_parms* own = method->CopyWith(copy->GetPart(), [this](tag_t parent) { return in_place_of(parent); });
    if (copy->IsInternal()) {
        own->Attach(copy);
        own->Evaluate();
        return true;
    }
    if (keeps_its_place(own, copy, original)) return true;
    if (original.GetType() == RM_point) {
        own = count_from_there(own, original);
        if (keeps_its_place(own, copy, original)) return true;
    }
    copy->SetInternal(true);  // or its expressions would go, too, which others may use
    OM_delete_object(own);
    copy->SetInternal(false);
    return false;
}

// Coordinates count from the axes of the original's part, and so do the copy's from where these have come to lie.
SO_parms* ASSY_companions::count_from_there(SO_parms* method, const RM_entity& original) {
    RM_entity* point = m_copier.copy_as_it_is(&original);
    point->SetInternal(true);
    method->Attach(point);
    method->Evaluate();
    Math::Transform place = m_copier.place_of(original.GetPart()->tag());
    place.scale = 1;  // which the method counts with already
    RM_entity* xform = SO_make(point->GetPart(), place);
    xform->SetInternal(true);
    return SO_parms_of<POINT_extract_parms>::Create(point->GetPart(), {point->tag(), xform->tag()},
                                                    method->GetUpdateOption());
}

// ---- Measures ----
FEATURE_RECORD* ASSY_companions::copy_feature(const FEATURE_RECORD& original) {
    auto* copy = static_cast<FEATURE_RECORD*>(OM_create_object(original.om_class()));
    copy->InitCreate(m_copier.target, original.GetType().c_str(), m_copier.next_name(original.GetType()).c_str());
    copy->SetName(original.GetOwnName().c_str());
    for (const FEATURE_RECORD* parent : original.GetParents())
        if (auto* own = TAG_ask<FEATURE_RECORD>(copy_of(parent->tag()))) copy->AddParent(own);
    Attr::CopyUserAttributes(original.tag(), copy->tag());
    note(original.tag(), copy->tag());
    return copy;
}

bool ASSY_companions::copy_measure(const SCALAR_so* original) {
    if (!original) return false;
    const auto [known, is_new] = m_measures.try_emplace(original, true);
    if (!is_new) return known->second;
    SCALAR_definition_s definition = original->GetDefinition();
    std::erase_if(definition.rules, [](const auto& rule) { return !TAG_ask_pointer_of_tag(rule.pick.picked); });
    for (SCALAR_rule_s& rule : definition.rules) {
        for (std::vector<tag_t>* exceptions : {&rule.taken_off, &rule.pick.border})
            std::erase_if(*exceptions, [this](tag_t one) { return !comes_along(one); });
        std::erase_if(rule.members, [this](tag_t one) { return RM_ask_sleep_state(one) && !comes_along(one); });
    }
    if (!std::ranges::all_of(definition.spots, [this](const auto& spot) { return comes_along(spot.on); }))
        definition.spots.clear();  // they are found again
    for (std::vector<tag_t>* measured : {&definition.objects, &definition.objects2}) *measured = open_parts(*measured);
    SO_tag_visitor{[&](tag_t& used) { known->second &= comes_along(used); }}(definition);
    if (!known->second) return false;

    SO_tag_visitor{[&](tag_t& used) { used = in_place_of(used); }}(definition);
    const Math::Transform place = m_copier.place_of(original->GetPart()->tag());
    for (Math::Point3& point : definition.input_points) point = place(point);
    std::vector<EXP_generic*> results = original->GetExpressions();
    for (EXP_generic*& result : results) result = result ? m_copier.copy_expression(result) : nullptr;
    SCALAR_so* copy = SCALAR_create(m_copier.target, std::move(definition));
    copy->SetExpressions(results);
    if (!original->GetFeature()) return true;
    FEATURE_RECORD* feature = copy_feature(*original->GetFeature());
    copy->SetFeature(feature);
    for (EXP_generic* result : results)
        if (result) feature->AddExpression(result);
    return true;
}

// ---- Expressions ----
void ASSY_companions::copy_expression_link(const EXP_generic& original, EXP_generic* copy) {
    const EXP_generic::Origin origin = original.GetOrigin();
    const bool is_measured = origin == EXP_generic::by_measure;
    if (!is_measured && origin != EXP_generic::by_attribute) return;
    const tag_t owner = EXP_ask_attribute_owner(&original);
    if (is_measured ? copy_measure(SCALAR_ask_of_expression(&original))
                    : owner && copy_of(owner) && EXP_follow_attribute_of(copy, &original, copy_of(owner))) {
        copy->SetOrigin(origin);
        copy->SetLock(original.GetLock());
        return;
    }
    copy->SetDescription("");  // which says what it was
    m_fixed.push_back(original.tag());
}

void ASSY_companions::copy_tables(tag_t part, const std::set<std::string>& lost_parts) {
    const auto translate = [&](const std::string& formula) { return m_copier.translate(part, formula); };
    for (const Expression::ExpressionParameterTable* table : Expression::ExpressionParameterTable::Of(part)) {
        const auto copy_of_row = [this](const EXP_generic* row) {
            return TAG_ask<EXP_generic>(new_copy_of(row->tag()));
        };
        const auto rows = table->GetRows();
        if (!std::ranges::all_of(rows, [&](const auto& row) { return copy_of_row(row.expression); })) continue;
        for (const auto& row : rows)
            for (const Part::Unit::TypeRef unit : Part::Unit::GetCustomTypesIn(part, row.formula))
                ERROR_raise_if(AdoptType(m_copier.target, GetMeasure(unit), GetDefinition(part, unit)));
        if (!table->CopyTo(copy_of_row, translate, lost_parts)) m_fixed.push_back(table->tag());
    }
}

// By their names: what the target has grouped so already, the copies join.
void ASSY_companions::copy_groups(tag_t part) const {
    using ExpJq::ExpGroup;
    ExpJq::ExpGroupCollection groups(m_copier.target);
    const std::function<ExpGroup*(const ExpGroup*)> group_like = [&](const ExpGroup* original) -> ExpGroup* {
        if (ExpGroup* present = groups.Find(original->GetExpGroupName())) return present;
        ExpGroup* made = nullptr;
        ERROR_raise_if(groups.Create(original->GetExpGroupName(), &made));
        if (const ExpGroup* above = original->GetParent()) ERROR_raise_if(made->MoveInto(group_like(above)));
        return made;
    };
    for (const ExpGroup* group : OM_ask_referrers<ExpGroup>(TAG_ask<PART_part>(part), "part"))
        if (!group->IsDefault())
            for (const EXP_generic* expression : group->GetExpressions())
                if (auto* copy = TAG_ask<EXP_generic>(new_copy_of(expression->tag())))
                    group_like(group)->AddExpression(copy);
}

void ASSY_companions::copy_analyses(tag_t part) {
    for (const AO* analysis : AO_ask_analyses_of_part(part)) {
        std::vector<tag_t> targets, guides;
        for (const RM_entity* target : analysis->GetTargets()) targets.push_back(new_copy_of(target->tag()));
        for (const RM_entity* guide : analysis->GetGuides()) guides.push_back(copy_of(guide->tag()));
        if (std::ranges::count(targets, NULL_TAG) || std::ranges::count(guides, NULL_TAG)) continue;
        const tag_t ground = copy_of(OM_ask_object_tag(analysis->GetGround()));
        const AO* copy = AO_copy(*analysis, targets, guides, ground, m_copier.place_of(part));
        if (!copy) continue;
        m_copier.dress(analysis->tag(), copy->tag());
        if (ground || !analysis->GetGround()) continue;
        note(analysis->tag(), copy->tag());
        note_fixed(analysis->tag());
    }
}

// What they are about has to have a copy, and not only to be there.
bool ASSY_companions::copy_user_defined(const UDOBJ& original) {
    const std::vector<OM::Object*> links = original.GetLinks();
    if (!std::ranges::all_of(links, [this](const OM::Object* one) { return copy_of(one->tag()); })) return false;
    UDOBJ* copy = UDOBJ::Create(m_copier.target, original.GetClassId());
    copy->SetName(original.GetOwnName());
    Attr::CopyUserAttributes(original.tag(), copy->tag());
    for (const OM::Object* one : links) copy->AddLink(TAG_ask_pointer_of_tag(copy_of(one->tag())));
    note(original.tag(), copy->tag());
    return true;
}

// What others may have kept something about. A body without its features has lost these and all that they made.
std::vector<tag_t> ASSY_companions::ask_subjects() const {
    std::vector<tag_t> subjects(m_copier.left_behind.begin(), m_copier.left_behind.end());
    for (const auto& [original, copy] : m_in_order) {
        subjects.push_back(OCC_ask_original_entity(original));
        const auto* entity = TAG_ask<RM_entity>(subjects.back());
        if (!entity || entity->GetWhole() || !entity->GetFeature() || copy_of(entity->GetFeature()->tag())) continue;
        for (const MODL_feature* feature : MODL_ask_features_of_body(entity)) {
            subjects.push_back(feature->tag());
            std::ranges::copy(OM_tags_of(feature->GetExpressions()), back_inserter(subjects));
            std::ranges::copy(OM_tags_of(OM_ask_referrers<RM_entity>(feature, "feature")), back_inserter(subjects));
        }
    }
    return subjects;
}

void ASSY_companions::copy_user_defined() {
    std::set<tag_t> staying;
    std::vector<tag_t> subjects = ask_subjects();
    for (std::size_t i = 0; i < subjects.size(); ++i)  // which grows: they may be about each other
        for (const UDOBJ* about : UDOBJ::AskReferencing(TAG_ask_pointer_of_tag(subjects[i]))) {
            if (copy_of(about->tag())) continue;
            const bool is_new = staying.insert(about->tag()).second, comes = copy_user_defined(*about);
            if (comes) staying.erase(about->tag());
            if (comes || is_new) subjects.push_back(about->tag());
        }
    for (const tag_t source : m_sources)  // what links to nothing is about the whole part, which has no copy
        if (source != m_copier.target)
            for (const UDOBJ* own : OM_ask_referrers<UDOBJ>(TAG_ask_pointer_of_tag(source), "part"))
                if (own->GetLinks().empty()) staying.insert(own->tag());
    std::ranges::copy(staying, back_inserter(m_fixed));
}

// A copy follows another part altogether or not at all: half of it would be of another size.
std::set<std::string> ASSY_companions::let_go_of_lost_parts() {
    std::set<std::string> lost;
    for (const auto& [original, copy] : m_in_order) {
        const auto* link = TAG_ask<EXTRACT_link>(original);
        const auto* own = TAG_ask<EXTRACT_link>(copy);
        if (!link || !own || !link->IsAssociative() || own->IsAssociative()) continue;
        lost.insert(ExpJq::AskInternalNameOfPart(link->GetSourcePart()));
        m_fixed.push_back(original);
    }
    for (const auto& [original, copy] : m_in_order) {
        auto* expression = TAG_ask<EXP_generic>(copy);
        if (!expression) continue;
        for (const EXP_foreign_source_s& source : EXP_ask_foreign_sources(expression)) {
            if (!lost.contains(source.part) || EXP_remove_references_to_part(expression, source.part)) continue;
            m_fixed.push_back(original);
            break;
        }
    }
    return lost;
}

// ---- All of it ----
void ASSY_companions::take_along(const std::vector<const FEATURE_RECORD*>& measures) {
    for (const FEATURE_RECORD* measure : measures) {
        const SCALAR_so* scalar = SCALAR_ask(measure->tag());
        if (copy_of(measure->tag()) || copy_measure(scalar) || scalar->GetResult().error) continue;
        m_fixed.push_back(measure->tag());
    }
    for (std::size_t i = 0; i < m_in_order.size(); ++i) {  // which may grow
        const auto [original, copy] = m_in_order[i];
        if (!TAG_ask_pointer_of_tag(copy)) continue;  // a part of what has been given up
        auto* entity = TAG_ask<RM_entity>(copy);
        const auto* own = TAG_ask<RM_entity>(original);
        const bool follows = own && entity ? follow(*own, entity) : !SO_is_so(original);
        if (!follows && !SO_IsSoInternal(copy)) m_fixed.push_back(original);
        if (auto* expression = TAG_ask<EXP_generic>(copy))
            copy_expression_link(*TAG_ask<EXP_generic>(original), expression);
    }
    if (!m_copier.returning) copy_user_defined();
    const std::set<std::string> lost_parts = let_go_of_lost_parts();
    for (const tag_t source : m_sources) {
        if (!m_copier.returning) copy_tables(source, lost_parts);
        copy_groups(source);
        copy_analyses(source);
        ASSY_when_copied().tell(
            ASSY_copied_s{source, m_copier.place_of(source), [this](tag_t original) { return new_copy_of(original); }});
    }
    if (!m_fixed.empty()) tell();
}

// By the names that the user sees: those of a clipboard's copies nobody ever does.
void ASSY_companions::tell() const {
    std::vector<std::string> fixed, left;
    for (const tag_t original : m_fixed) {
        const bool is_seen = m_copier.target == CONTEXT_ask_work_part() && copy_of(original);
        const std::string state = DUC_describe_state(OCC_ask_original(original));
        const bool has_copy = copy_of(original) || TAG_ask<Expression::ExpressionParameterTable>(original);
        (has_copy ? fixed : left)
            .push_back(OM_ask_user_name(is_seen ? copy_of(original) : original) +
                       (state.empty() ? "" : " (" + state + ")"));
    }
    if (!fixed.empty()) ASSY_when_fixed().tell(fixed);
    if (!left.empty()) ASSY_when_left_behind().tell(left);
}
