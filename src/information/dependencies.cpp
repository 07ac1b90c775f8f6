/*
 * Answers what depends on an object and what it depends on, in a plain and a detailed version. The
 * four entry points differ in the column of the queries table they name; answer finds the row that
 * fits the object and runs the function in that column. These functions put what they find into a
 * Found, which drops duplicates and keeps the order. At the end the features of datums and
 * sketches are replaced by the objects the user knows, and the result goes into an array for the
 * caller.
 */
#include "qdutilsint/information/dependencies.h"

#include <unordered_set>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "featurecore/datum_csys.h"
#include "featurecore/delete_cm.h"
#include "featureops/modl.h"
#include "groupwork/group.h"
#include "modelstore/exp_queries.h"
#include "modelstore/solid_kinds.h"
#include "navpanel/foreign_relations.h"
#include "navpanel/partnav_relations.h"
#include "shapeops/ao.h"
#include "spacework/so.h"
#include "src/information/feature_outputs.h"

using namespace QDS;

namespace {

class Found {  // each once, in the order of finding
public:
    void add(tag_t tag) {
        // A tag without an object behind it is dropped here, so the query functions can pass on
        // what they get without checking tags themselves.
        OM::Object* object = TAG_ask_pointer_of_tag(tag);
        if (object && m_seen.insert(tag).second) m_objects.push_back(object);
    }
    // Goes by the tag, so an object found once as a pointer and once as a tag still counts once.
    void add(const OM::Object* object) { add(OM_ask_object_tag(object)); }
    // The constraint keeps plain pointers out. Without it, a pointer to a derived class such as
    // FEATURE_RECORD would match this template better than the overload for OM::Object, which
    // needs a conversion. Elements may be tags or pointers, as each one goes through the overloads
    // again.
    template <class Range>
    requires requires(const Range& range) { range.begin(); }
    void add(const Range& objects) {
        for (const auto& object : objects) add(object);
    }
    std::vector<OM::Object*>& objects() { return m_objects; }

private:
    std::vector<OM::Object*> m_objects;
    std::unordered_set<tag_t> m_seen;
};

const PN_relations_s& relations_of(const OM::Object* object) { return PN_ask_relations(OM_ask_object_tag(object)); }
int type_of(const OM::Object* object) { return RM_ask_entity_type(OM_ask_object_tag(object)); }

// ---- Expressions ----
void add_users(OM::Object* object, Found& found) {
    // The cast is unchecked, so these functions must only get expressions; the table and the entry
    // point see to that by kind. Users are looked up by variable name within the part of the
    // expression, and an expression that turns up among its own users is left out.
    const auto* expression = static_cast<EXP_generic*>(object);
    for (const EXP_generic* user :
         EXP_ask_vars_usedby_exps(PART_ask_part_of_object(object->tag()), expression->GetVarName()))
        if (user != expression) found.add(user);
}
void add_users_or_features(OM::Object* object, Found& found) {  // the user doesn't know a feature's own expressions
    // The users are gathered separately, because system expressions have to be exchanged for their
    // features before anything reaches the answer. If two system expressions of one feature use
    // the object, the feature appears once.
    Found users;
    add_users(object, users);
    for (const OM::Object* user : users.objects()) {
        const auto* expression = static_cast<const EXP_generic*>(user);
        if (EXP_is_a_system_exp(expression))
            found.add(EXP_ask_features_of_exp(expression));
        else
            found.add(expression);
    }
}
void add_used(OM::Object* object, Found& found) {
    for (const EXP_generic* used : static_cast<EXP_generic*>(object)->GetUsed())
        if (used != object) found.add(used);
}

// ---- Images and analyses ----
void add_image_users(OM::Object* image, Found& found) {  // other images, and the materials that show it now
    for (const OM::Referrer& referrer : image->referrers()) {
        const PN_relations_s& user = relations_of(referrer.object);
        // With rendering engine 0 only materials of texture type 3 pass, and with any other engine
        // only those of other types. Both sides are compared as truth values, which covers the two
        // cases in one test.
        if (user.material && (SH_rendering_engine() == 0) == (user.texture_type == 3)) found.add(user.material);
        // Not an alternative to the line above: one referrer can bring in its material and also
        // itself.
        if (user.is == PN_class::display_image && referrer.object != image) found.add(referrer.object);
    }
}
void add_host_and_shown(OM::Object* image, Found& found) {
    found.add(relations_of(image).host);
    found.add(relations_of(image).shown);
}
void add_analyses(OM::Object* object, Found& found) { found.add(ModlAO::AskChildrenAOsOfObject(object->tag())); }

// ---- Datums ----
void add_attached(tag_t datum, Found& found) {
    // Other types add nothing, so callers may pass the body of any feature without looking at its
    // type first.
    if (RM_ask_entity_type(datum) != RM_datum_plane) return;
    found.add(PN_ask_relations(datum).grid);
    found.add(PN_ask_relations(datum).images);
}
// The check for planes is inside add_attached, so a datum axis still gets its analyses here.
void add_attached_and_analyses(tag_t datum, Found& found) {
    add_attached(datum, found);
    found.add(ModlAO::AskChildrenAOsOfObject(datum));
}
tag_t plane_of_grid(const OM::Object* grid) { return relations_of(grid).host; }
void add_plane_of_grid(OM::Object* grid, Found& found) { found.add(plane_of_grid(grid)); }

template <class Add> void for_each_component(const FEATURE_RECORD* csys, Add add) {  // planes and axes, after itself
    const std::vector<tag_t>& components = FREC_facts(csys).components;
    // Starts at 1, since the first component is the coordinate system itself. A list with one
    // entry or none leads to no calls.
    for (std::size_t i = 1; i < components.size(); ++i) add(components[i]);
}

// ---- Features ----
bool is_csys(const FEATURE_RECORD* feature) { return DATUM_CSYS_is_csys_frec(OM_ask_object_tag(feature)); }
// Goes by the type of the body that the feature made. A sketch is not a datum here, so
// add_details_of_feature lists its outputs.
bool is_datum(const FEATURE_RECORD* feature) {
    const int type = RM_ask_entity_type(FREC_ask_body_eid(feature));
    return type == RM_datum_plane || type == RM_datum_axis;
}

void add_child_features(OM::Object* object, Found& found) {
    found.add(PARTNAV_ask_children_features_of_general_object(object->tag()));
}
void add_outputs(FEATURE_RECORD* feature, Found& found) {
    int count = 0;
    OM::Object** outputs = nullptr;
    ODB__collect_related_outputs(feature, &count, &outputs);
    // Found only keeps tags and object pointers, so the array can be freed right after this. The
    // vector gives the bare array the begin that the range overload asks for.
    found.add(std::vector(outputs, outputs + count));
    SM_free(outputs);
}

void add_children_of_feature(OM::Object* object, Found& found) {
    const auto* feature = static_cast<FEATURE_RECORD*>(object);
    found.add(PARTNAV_askFeatureDependency(feature, PARTNAV_children));
    add_attached(FREC_ask_body_eid(feature), found);
    // A coordinate system's own body is no datum plane, so what is attached to its planes has to
    // be collected component by component.
    if (is_csys(feature)) for_each_component(feature, [&](tag_t datum) { add_attached(datum, found); });
}
void add_details_of_feature(OM::Object* object, Found& found) {
    auto* feature = static_cast<FEATURE_RECORD*>(object);
    // Datums leave early: their detailed answer is the dependent features with whatever is
    // attached to the datum and its analyses, and outputs are not collected. Other features list
    // their outputs, and a coordinate system adds attachments and analyses for each component.
    if (is_datum(feature)) {
        found.add(PARTNAV_askFeatureDependency(feature, PARTNAV_children));
        return add_attached_and_analyses(FREC_ask_body_eid(feature), found);
    }
    add_outputs(feature, found);
    if (is_csys(feature)) for_each_component(feature, [&](tag_t datum) { add_attached_and_analyses(datum, found); });
}
// Parents are passed through FREC_FindHiddenFeatureOwner, so several that share an owner shrink to
// a single entry.
void add_parents_of_feature(OM::Object* object, Found& found) {
    for (const FEATURE_RECORD* parent :
         PARTNAV_askFeatureDependency(static_cast<FEATURE_RECORD*>(object), PARTNAV_parents))
        found.add(FREC_FindHiddenFeatureOwner(parent));
}
void add_sources_of_feature(OM::Object* object, Found& found) {
    found.add(PARTNAV_ask_parent_objects_of_feature(static_cast<FEATURE_RECORD*>(object)));
}

// ---- What belongs to a feature ----
FEATURE_RECORD* maker_of(const OM::Object* object) { return frec_by_eid(OM_ask_object_tag(object)); }
void add_maker(OM::Object* object, Found& found) { found.add(FREC_FindHiddenFeatureOwner(maker_of(object))); }

// A datum made by a feature of its own has that feature's children. One that belongs to a
// coordinate system is asked for its own child features instead, because the feature's children
// would include those of the other components. Without a feature, only an object of subtype 0 is
// asked.
void add_children_of_datum(OM::Object* object, Found& found) {
    const FEATURE_RECORD* feature = maker_of(object);
    if (feature && !is_csys(feature))
        found.add(PARTNAV_askFeatureDependency(feature, PARTNAV_children));
    else if (feature || !RM_ask_entity_subtype(object->tag()))
        add_child_features(object, found);
    // Belongs to no branch above: grids and images on a plane are children whoever made it.
    add_attached(object->tag(), found);
}
// The branches run from the special to the general. A sketch that is the body of its feature gives
// the feature's outputs, and must be tested before the last branch, which would take it as well
// and give the dependent features. A component of a coordinate system passes through all three and
// only gets what the last line adds.
void add_details_of_datum(OM::Object* object, Found& found) {
    FEATURE_RECORD* feature = maker_of(object);
    if (!feature && !RM_ask_entity_subtype(object->tag()))
        add_child_features(object, found);
    else if (feature && type_of(object) == RM_sketch && FREC_ask_body_eid(feature) == object->tag())
        add_outputs(feature, found);
    else if (feature && !is_csys(feature))
        found.add(PARTNAV_askFeatureDependency(feature, PARTNAV_children));
    // Attachments and analyses are left out for sketches here, although RM_sketch shares this
    // function with the datums.
    if (type_of(object) != RM_sketch) add_attached_and_analyses(object->tag(), found);
}
void add_parents_of_datum(OM::Object* object, Found& found) {
    FEATURE_RECORD* feature = maker_of(object);
    // For a component of a coordinate system the parent is the system itself. This has to be
    // tested first, since the next branch would accept the feature too and skip one level, giving
    // the parents of the system.
    if (is_csys(feature))
        found.add(FREC_FindHiddenFeatureOwner(feature));
    else if (feature)
        add_parents_of_feature(feature, found);
}
void add_sources_of_datum(OM::Object* object, Found& found) {
    FEATURE_RECORD* feature = maker_of(object);
    if (feature && !is_csys(feature)) add_sources_of_feature(feature, found);
}

// ---- Solids ----
void add_child_bodies(OM::Object* body, Found& found) {
    found.add(PARTNAV_ask_dependent_bodies_of_body(PARTNAV_children, body->tag()));
}
void add_parent_bodies(OM::Object* body, Found& found) {
    found.add(PARTNAV_ask_dependent_bodies_of_body(PARTNAV_parents, body->tag()));
}
// Several features can lead to the same owner, which then appears once, at the place of the first.
void add_features_of_body(OM::Object* body, Found& found) {
    for (const FEATURE_RECORD* feature : PARTNAV_ask_browseable_features_of_body(body->tag()))
        found.add(FREC_FindHiddenFeatureOwner(feature));
}
// The owner is looked up first and then tested, so a face made by a hidden feature still leads to
// an owner that can be browsed. If the owner can't be browsed, the answer stays empty.
void add_feature_of_face(OM::Object* face, Found& found) {
    const FEATURE_RECORD* feature = FREC_FindHiddenFeatureOwner(maker_of(face));
    if (feature && FREC_is_browseable(feature)) found.add(feature);
}
void add_faces(OM::Object* edge, Found& found) {
    // The cast relies on the table, which offers this function for edges alone.
    for (const CM_reference* face : EREF_ask_frefs_of_eref(static_cast<CM_reference*>(edge)))
        found.add(MOD_UI_disp_entity_of_ref(face));
}

// ---- Groups, and images as entities ----
void add_members_and_users(OM::Object* group, Found& found) {
    found.add(GROUP_ask_members(group->tag()));
    found.add(PARTNAV_ask_children_features_of_general_object(group->tag()));
}
void add_owning_groups(OM::Object* object, Found& found) { found.add(GROUP_ask_all_owning_groups(object->tag())); }
void add_sketch_of_group(OM::Object* group, Found& found) {
    const tag_t sketch = relations_of(group).scope;
    // The scope is looked up as a sketch only if its type says so; a group with any other scope
    // has no parent here.
    if (FEATURE_RECORD* feature = RM_ask_entity_type(sketch) == RM_sketch ? frec_by_eid(sketch) : nullptr)
        found.add(FREC_FindHiddenFeatureOwner(feature));
}
// Looks for the feature behind the object that carries the image. A face gives its feature if that
// can be browsed, and any other host with a maker gives the maker. A plane without one is followed
// through its SO parents.
void add_feature_of_image(OM::Object* image, Found& found) {
    OM::Object* host = TAG_ask_pointer_of_tag(relations_of(image).host);
    if (type_of(host) == RM_solid && RM_ask_entity_subtype(host->tag()) == RM_face) {
        add_feature_of_face(host, found);
    } else if (maker_of(host)) {
        add_maker(host, found);
    } else if (host && type_of(host) == RM_plane && SO_is_so(host->tag())) {
        for (const tag_t parent : SO_ask_parents(host->tag())) {
            OM::Object* next = TAG_ask_pointer_of_tag(parent);
            // The first face among the parents ends the search. Makers found before it stay in the
            // answer, and parents after it are not looked at.
            if (RM_is_solid(parent, RM_face)) return add_feature_of_face(next, found);
            add_maker(next, found);
        }
    }
}
void add_parents_of_image(OM::Object* image, Found& found) {
    add_feature_of_image(image, found);
    found.add(relations_of(image).shown);
}
// The grid has no maker of its own to ask for, so the way leads over its plane: first the host,
// then the feature that made it.
void add_feature_of_grid(OM::Object* grid, Found& found) {
    add_maker(TAG_ask_pointer_of_tag(plane_of_grid(grid)), found);
}

void add_own_children(OM::Object* object, Found& found) { found.add(relations_of(object).children); }
void add_own_parents(OM::Object* object, Found& found) { found.add(relations_of(object).parents); }

// ---- What there is for each kind of object ----
enum class Kind { expression, display_image, measure, navigator_row, entity };
// Expressions are told by their class, before the relations are asked. Of the rest, whatever isn't
// marked as something special is an entity and is then distinguished by type and subtype.
Kind kind_of(const OM::Object* object) {
    if (dynamic_cast<const EXP_generic*>(object)) return Kind::expression;
    switch (relations_of(object).is) {
        case PN_class::display_image:
            return Kind::display_image;
        case PN_class::point_measure:
            return Kind::measure;
        case PN_class::navigator_row:
            return Kind::navigator_row;
        case PN_class::ordinary:
            break;
    }
    return Kind::entity;
}

using Query = void (*)(OM::Object*, Found&);
// One row for each sort of object. Type and subtype are compared for entities only, and a null
// query means that there is nothing to find.
struct Queries {
    Kind kind;
    int type, subtype;
    Query children, detailed_children, parents, detailed_parents;
};
constexpr Query nothing = nullptr;
// A wildcard in the subtype column alone. In the type column it merely fills the place in rows of
// other kinds; an entity row with it there would not match every type.
constexpr int any = RM_any_subtype;
// The first row that fits is used, so a row for one subtype has to stand before a row of the same
// type with any. An object without a row gets an empty answer and no error.
constexpr Queries queries[] = {
    {Kind::expression, any, any, add_users_or_features, add_users, add_used, add_used},
    {Kind::display_image, any, any, add_image_users, add_image_users, nothing, nothing},
    {Kind::measure, any, any, add_own_children, add_own_children, add_own_parents, add_own_parents},
    {Kind::navigator_row, any, any, nothing, nothing, nothing, add_own_parents},
    {Kind::entity, RM_point, any, add_child_features, add_analyses, add_maker, add_owning_groups},
    {Kind::entity, RM_line, any, add_child_features, add_analyses, add_maker, add_owning_groups},
    {Kind::entity, RM_arc, any, add_child_features, add_analyses, add_maker, add_owning_groups},
    {Kind::entity, RM_conic, any, add_child_features, add_analyses, add_maker, add_owning_groups},
    {Kind::entity, RM_spline, any, add_child_features, add_analyses, add_maker, add_owning_groups},
    {Kind::entity, RM_csys, any, add_child_features, add_analyses, add_maker, add_owning_groups},
    {Kind::entity, RM_plane, any, add_child_features, add_analyses, nothing, add_owning_groups},
    {Kind::entity, RM_direction, any, add_child_features, add_analyses, nothing, nothing},
    {Kind::entity, RM_image, 0, nothing, nothing, add_parents_of_image, add_host_and_shown},
    {Kind::entity, RM_group, any, nothing, add_members_and_users, add_sketch_of_group, add_owning_groups},
    {Kind::entity, RM_grid, 9, nothing, nothing, add_feature_of_grid, add_plane_of_grid},
    {Kind::entity, RM_solid, RM_body, add_child_bodies, nothing, add_parent_bodies, add_features_of_body},
    {Kind::entity, RM_solid, RM_face, add_child_features, add_analyses, add_feature_of_face, nothing},
    {Kind::entity, RM_solid, RM_edge, add_child_features, add_analyses, add_faces, add_faces},
    {Kind::entity, RM_sketch, any, add_children_of_datum, add_details_of_datum, add_parents_of_datum,
     add_sources_of_datum},
    {Kind::entity, RM_datum_axis, any, add_children_of_datum, add_details_of_datum, add_parents_of_datum,
     add_sources_of_datum},
    {Kind::entity, RM_datum_plane, any, add_children_of_datum, add_details_of_datum, add_parents_of_datum,
     add_sources_of_datum},
    {Kind::entity, RM_facet_body, 0, nothing, add_analyses, nothing, nothing},
    {Kind::entity, RM_facet_body, 3, nothing, add_analyses, nothing, nothing},
    {Kind::entity, RM_feature, any, add_children_of_feature, add_details_of_feature, add_parents_of_feature,
     add_sources_of_feature},
};

// ---- Answers ----
// The user knows datums and sketches, not the features behind them. A link is a feature in its own right.
OM::Object* replace_datum_feature(OM::Object* object) {
    // Keeps an object that isn't a feature, and a feature for which GetGiven returns something.
    // Each object is exchanged for exactly one other or stays, so the count that was taken before
    // remains right.
    const auto* feature = dynamic_cast<MODL_feature*>(object);
    if (!feature || feature->GetGiven()) return object;
    const tag_t body = FREC_ask_body_eid(feature);
    const int type = RM_ask_entity_type(body);
    return type == RM_datum_plane || type == RM_datum_axis || type == RM_sketch ? TAG_ask_pointer_of_tag(body) : object;
}

// The wanted column comes as a pointer to member, so the search for the row is written once for
// the four questions. A null objects means that only the count is asked for. Otherwise the caller
// receives an array from SM_alloc_array, or null when nothing was found.
void answer(OM::Object* object, Query Queries::*wanted, int* count, OM::Object*** objects) {
    // An occurrence is exchanged for its prototype before anything else, so kind, type and
    // relations are those of the prototype.
    if (const auto* occurrence = dynamic_cast<PART_occurrence*>(object)) object = occurrence->GetPrototype();
    const Kind kind = kind_of(object);
    int type = RM_no_type, subtype = 0;
    RM_ask_entity_type_and_subtype(OM_ask_object_tag(object), &type, &subtype);
    const auto fits = [&](const Queries& row) {
        return row.kind == kind &&
               (kind != Kind::entity || (row.type == type && (row.subtype == any || row.subtype == subtype)));
    };
    Found found;
    const auto* row = std::ranges::find_if(queries, fits);
    if (row != std::end(queries) && row->*wanted) (row->*wanted)(object, found);
    *count = static_cast<int>(found.objects().size());
    // The count is already written at this point, and nothing is allocated that a caller who
    // passed no place for it would have to free.
    if (!objects) return;
    *objects = *count ? SM_alloc_array<OM::Object*>(found.objects().size()) : nullptr;
    std::ranges::transform(found.objects(), *objects, replace_datum_feature);
}

}  // namespace

void ODB_ask_dbw_children_with_details_off(OM::Object* object, int* num_children, OM::Object*** children) {
    if (!ERROR_check(num_children, "odb", "num_children != NULL")) return;
    // Setting the kind to entity when a list is wanted merely leads past the shortcut below;
    // answer works out the real kind itself.
    const Kind kind = children ? Kind::entity : kind_of(object);
    if (kind != Kind::expression && kind != Kind::display_image)
        return answer(object, &Queries::children, num_children, children);
    // Without a list, expressions and display images get a yes or no in place of a number: an
    // expression with three users reports 1. A display image isn't searched and reports 0. The
    // count from such a call therefore can't serve as the length of the list.
    Found users;  // only whether there are any
    if (kind == Kind::expression) add_users(object, users);
    *num_children = !users.objects().empty();
}
void ODB_ask_dbw_children_with_details_on(OM::Object* object, int* num_children, OM::Object*** children) {
    answer(object, &Queries::detailed_children, num_children, children);
}
void ODB_ask_dbw_parents_with_details_off(OM::Object* object, int* num_parents, OM::Object*** parents) {
    answer(object, &Queries::parents, num_parents, parents);
}
void ODB_ask_dbw_parents_with_details_on(OM::Object* object, int* num_parents, OM::Object*** parents) {
    answer(object, &Queries::detailed_parents, num_parents, parents);
}
