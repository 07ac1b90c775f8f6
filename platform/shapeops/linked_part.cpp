#include "shapeops/linked_part.h"

#include <ranges>
#include <set>

#include "corebase/error.h"
#include "corebase/om_cast.h"
#include "featurecore/update_marks.h"
#include "featureops/exchange.h"
#include "featureops/history.h"
#include "modelaid/looks.h"
#include "modelstore/layer_states.h"
#include "modelstore/part_creation.h"
#include "modelstore/stub.h"
#include "modelstore/update.h"
#include "modelstore/update_failure.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "shapeops/extract_utils.h"
#include "shapeops/ip.h"
#include "shapeops/linked_part_origin.h"
#include "undoledger/undo.h"

using namespace QDS;

constexpr const char *empty = "Empty", *entire_part = "Entire Part", *model = "Model";

std::vector<std::string> Assy::GetSortedRefsetNamesInParts(const std::vector<tag_t>& parts) {
    if (parts.empty()) return {};
    return {model, entire_part, empty};
}

// The pieces of a linked coordinate system come with it, and the curves of a sketch with that.
static tag_t whole_of(const RM_entity& entity) {
    const EXTRACT_link* link = EXTRACT_ask_link(entity.tag());
    if (link && link->GetCoordinateSystem()) return link->GetCoordinateSystem()->tag();
    const tag_t sketch = ES_find_sketch_of_member_no_adj(entity.tag());
    return sketch ? sketch : entity.tag();
}

// What the reference set takes for an entity; none where that doesn't belong.
static tag_t ask_member(const RM_entity& entity, const std::string& reference_set) {
    const bool belongs = reference_set == entire_part || (reference_set == model && entity.GetType() == RM_solid);
    if (!belongs || entity.GetWhole() || !entity.IsListed()) return NULL_TAG;
    const tag_t whole = whole_of(entity);
    return EXTRACT_ask_kind_for(whole) ? whole : NULL_TAG;
}

static std::vector<tag_t> ask_own_members(tag_t part, const std::string& reference_set) {
    std::vector<tag_t> members;
    std::set<tag_t> seen;
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (const tag_t member = ask_member(*entity, reference_set); member && seen.insert(member).second)
            members.push_back(member);
    return members;
}

// The first one and those below it, but not the assembly itself.
static void for_all_components(tag_t first, const std::function<void(tag_t)>& visit) {
    OCC_apply_to_part_occ_tree(first, [&](tag_t component) {
        if (!OCC_ask_parent_of_part_occ(component)) return true;
        if (OCC_is_part_occ_or_parent_suppressed(component)) return false;
        visit(component);
        return true;
    });
}

static void add_members_in(tag_t component, const std::string& reference_set, std::vector<tag_t>& members) {
    for_all_components(component, [&](tag_t below) {
        for (const tag_t member : ask_own_members(OCC_ask_prototype_of_occ(below), reference_set))
            members.push_back(OCC_find_occurrence(below, member));
    });
}

// With those of its components, as they lie in the assembly.
static std::vector<tag_t> ask_members(tag_t part, const std::string& reference_set) {
    std::vector<tag_t> members = ask_own_members(part, reference_set);
    add_members_in(OCC_ask_root_of_occ_part(part), reference_set, members);
    return members;
}

// Only those that these entities and components bring with them.
static std::vector<tag_t> ask_members_among(const std::vector<tag_t>& objects, tag_t part,
                                            const std::string& reference_set) {
    std::vector<tag_t> members;
    for (const tag_t object : objects) {
        for (const tag_t component : OCC_ask_part_occs_of_instance_in_part(object, part))
            add_members_in(component, reference_set, members);
        const auto* entity = TAG_ask<RM_entity>(object);
        const tag_t member = entity ? ask_member(*entity, reference_set) : NULL_TAG;
        if (!member) continue;
        if (entity->GetPart()->tag() == part) members.push_back(member);
        for (const tag_t occurrence : OCC_ask_occs_of_entity_in_part(member, part))
            if (!OCC_is_part_occ_or_parent_suppressed(OCC_ask_part_occurrence(occurrence)))
                members.push_back(occurrence);
    }
    return members;
}

bool IP_are_components_loaded(tag_t assembly) {
    bool loaded = true;
    for_all_components(OCC_ask_root_of_occ_part(assembly),
                       [&](tag_t component) { loaded &= OCC_is_part_of_part_occ_loaded(component); });
    return loaded;
}

bool IP_has_anything_to_link(tag_t source_part, const std::string& reference_set) {
    return reference_set == empty || !ask_members(source_part, reference_set).empty();
}

static void add_step(std::vector<int>& way, const OM::Object* reference) {
    const auto* stub = dynamic_cast<const PART_stub*>(reference);
    const PART_identity identity =
        stub ? stub->GetTargetIdentity() : dynamic_cast<const PART_member&>(*reference).GetIdentity();
    way.insert(way.end(), {identity.number, identity.stamp});
}

// Its entry in IP_linked_origin::linked.
static std::vector<int> ask_way(tag_t member) {
    std::vector<int> way;
    add_step(way, TAG_ask_pointer_of_tag(OCC_ask_original(member)));
    tag_t component = OCC_ask_part_occurrence(member);
    for (; const tag_t instance = OCC_ask_instance_of_part_occ(component);
         component = OCC_ask_parent_of_part_occ(component))
        add_step(way, TAG_ask_pointer_of_tag(instance));
    return way;
}

// Else whoever exports the linked part hands on what the source's own file leaves out. The layer of a component counts,
// since there is none here. Bodies come on theirs, which may have been hidden in the source alone since this part was
// made. A body comes before its faces, which go with it.
static void hide_what_source_hides(const EXTRACT_link& link, tag_t source) {
    const tag_t component = OCC_ask_part_occurrence(source), from = PART_ask_part_of_object(source);
    const bool is_component_hidden = MODL_hides_component(from, component);
    const auto is_layer_shown = [](tag_t part, tag_t object) {
        return PART_ask_layer_state(part, ES_ask_entity_layer(object)) >= LAYER_visible;
    };
    for (const auto& [original, output] : link.GetPairs()) {
        const auto* object = TAG_ask<DisplayableObject>(original);
        const bool is_hidden = is_component_hidden || (object && !LOOK_is_shown_in_component(component, *object)) ||
                               (!is_layer_shown(from, output) && is_layer_shown(link.GetPart()->tag(), output));
        if (is_hidden != ES_is_blanked(output)) LOOK_set_blanked(output, is_hidden);
    }
}

static void dress(EXTRACT_link* link, tag_t source) {
    EXTRACT_apply_user_name_if_present(source, link);
    EXTRACT_set_color_and_layer(*link, source);
    EXTRACT_copy_face_colors(*link, source);
    hide_what_source_hides(*link, source);
}

// Mirrored as the request says. There may be a link already: one that the paste of a cut body has given back its
// source.
static int link_member(IP_linked_origin& origin, tag_t member, const EXTRACT_request_s& mirrored,
                       MODL_feature_names& names, EXTRACT_link** made = nullptr) {
    const tag_t part = origin.GetPart()->tag();
    IP_xform* xform = IP_create_xform_at_assembly(part, member);
    const std::vector<EXTRACT_link*> known = EXTRACT_ask_links_of_source(member, *xform);
    EXTRACT_link* link = known.empty() ? nullptr : known.front();
    if (link) {
        OM_delete_object(xform);
    } else {
        const int error = EXTRACT_create({.part = part,
                                          .sources = {member},
                                          .position_independent = true,
                                          .xform = xform,
                                          .mirror_plane = mirrored.mirror_plane,
                                          .fixed_mirror = mirrored.fixed_mirror,
                                          .mirror_xform = mirrored.mirror_xform,
                                          .names = &names},
                                         &link);
        if (error) return error;
        dress(link, member);
        if (made) *made = link;
    }
    origin.linked.edit()[ask_way(member)] = link->GetNumber();
    return 0;
}

tag_t IP_create_new_link_part(tag_t source_part, const std::string& name, const std::string& reference_set,
                              const IP_mirror_s& mirror) {
    const auto check = [](int error) {
        if (error) ERROR_raise(error, "linked_part", __LINE__);
    };
    UNDO_change change("Linked Part", UNDO_hidden);
    const tag_t part = PART_create_part(name, PART_ask_units(source_part) == PART_english);
    PART_set_layer_states(part, PART_ask_layer_states(source_part));  // links come on their sources' layers
    const IP_origin kind = mirror.plane || mirror.fixed ? IP_origin::mirrored : IP_origin::linked;
    IP_linked_origin* origin = IP_linked_origin::Create(part, kind, reference_set);
    MODL_feature_names names(part);
    for (const tag_t member : ask_members(source_part, reference_set))
        check(link_member(*origin, member, {.mirror_plane = mirror.plane, .fixed_mirror = mirror.fixed}, names));
    check(UPDATE_do_update());
    change.keep();
    return part;
}

// ---- What the source gets later ----
// Where the link leads now, maybe through an assembly above the source; none where the user has led it elsewhere. Only
// what has been linked once tells: a part's id doesn't, since copied files share it.
static tag_t find_source_of(const EXTRACT_link& link, const IP_linked_origin& origin) {
    const std::vector<tag_t> followed = link.GetSources();
    if (followed.empty()) return NULL_TAG;  // it was the linked part's own, and is gone
    std::vector<int> way;
    add_step(way, TAG_ask_pointer_of_tag(followed.front()));
    tag_t part = link.GetSourcePart();
    for (OM::Object* instance : std::views::reverse(link.GetXform()->GetWayToSource())) {
        if (!instance || origin.linked->contains(way)) break;
        add_step(way, instance);
        part = PART_ask_part_of_object(OM_ask_object_tag(PART_resolve(instance)));
    }
    return origin.linked->contains(way) ? part : NULL_TAG;
}

// The source, and a link that leads there and tells how it is mirrored. Its own object may be gone, but it doesn't
// count once the user has given it another one, or has broken it.
static std::pair<const EXTRACT_link*, tag_t> find_source(const IP_linked_origin& origin) {
    for (const int number : std::views::values(origin.linked.get())) {
        const auto* link = dynamic_cast<const EXTRACT_link*>(origin.GetPart()->GetMember(number));
        if (!link || link->GetTrouble() > EXTRACT_trouble::source_deleted) continue;
        if (const tag_t source = find_source_of(*link, origin)) return {link, source};
    }
    return {};
}

// Whoever copies or reads a body gives it name, colours and layer once it has a shape, as he does to components once
// they are there. Linked parts have taken the body by then, so under the same mark these links go on looking like it.
namespace {
struct Latest {
    tag_t link, member;
    OM::mark_t mark;
};
}  // namespace
static auto& latest = *new std::vector<Latest>;

static bool lies_in(const std::set<tag_t>& instances, tag_t component) {
    for (; component; component = OCC_ask_parent_of_part_occ(component))
        if (instances.contains(OCC_ask_instance_of_part_occ(component))) return true;
    return false;
}

static void dress_latest(const std::vector<tag_t>& changed) {
    std::erase_if(latest, [](const Latest& made) { return made.mark != OM::current_mark; });
    if (latest.empty()) return;
    std::set<tag_t> dressed, instances;
    for (const tag_t tag : changed)
        if (const auto* entity = OM_cast_tag<RM_entity>(tag))
            dressed.insert(entity->GetWhole() ? entity->GetWhole()->tag() : whole_of(*entity));
        else if (OM_cast_tag<OCC_instance>(tag))
            instances.insert(tag);
    for (const auto& [tag, member, mark] : latest) {
        auto* link = TAG_ask<EXTRACT_link>(tag);
        if (!link || !link->IsAssociative()) continue;
        if (!dressed.contains(link->GetSources().front()) && !lies_in(instances, OCC_ask_part_occurrence(member)))
            continue;
        dress(link, member);
        const std::vector<tag_t> outputs = link->GetOutputs();
        dressed.insert(outputs.begin(), outputs.end());  // for parts that are linked to this one
    }
}

// A linked part may be a component of its own source, as one half of it beside the other.
static bool is_in(tag_t part, tag_t member) { return PART_ask_part_of_object(OCC_ask_original(member)) == part; }

// So may a second one of that source, which copies the first, too. The first leaves out the images there, or some would
// lie in it twice.
static bool is_image_beside(tag_t part, tag_t source, tag_t member) {
    const EXTRACT_link* image = EXTRACT_ask_link(OCC_ask_original(member));
    const IP_linked_origin* second = image ? IP_linked_origin::Of(image->GetPart()->tag()) : nullptr;
    return second && find_source(*second).second == source &&
           std::ranges::count(std::views::values(second->linked.get()), image->GetNumber()) &&
           std::ranges::count(IP_ask_links_of_part(image->GetPart()->tag()), part, &EXTRACT_link::GetSourcePart);
}

// Among these objects, or wherever they are. What is made here joins them, for parts that are linked to this one. False
// when there was nothing to link.
static bool link_new_members(IP_linked_origin& origin, bool looks_everywhere, std::vector<tag_t>& come) {
    const auto [example, source] = find_source(origin);
    if (!example) return false;
    const tag_t part = origin.GetPart()->tag();
    std::vector<tag_t> members = looks_everywhere ? ask_members(source, origin.reference_set)
                                                  : ask_members_among(come, source, origin.reference_set);
    std::erase_if(members, [&](tag_t member) {
        return origin.linked->contains(ask_way(member)) || is_in(part, member) ||
               is_image_beside(part, source, member) || EXTRACT_would_close_circle(part, member);
    });
    const bool waits = !members.empty() && DUC_hold_back(origin.tag());
    if (waits != origin.waits) origin.waits = waits;
    if (members.empty() || waits) return false;
    const EXTRACT_request_s mirrored = example->GetRequest();
    MODL_feature_names names(part);
    for (const tag_t member : members) {
        EXTRACT_link* link = nullptr;
        if (const int error = link_member(origin, member, mirrored, names, &link))
            UPDATE_warn(origin.tag(), ERROR_decode(error));
        if (!link) continue;
        latest.push_back({link->tag(), member, OM::current_mark});
        std::ranges::copy(link->GetOutputs(), back_inserter(come));
    }
    return true;
}

// The parts that refer to this one, or to an assembly that has it.
static std::set<tag_t> ask_followers(tag_t source) {
    std::set<tag_t> followers;
    std::vector<tag_t> parts = OCC_ask_assemblies_above(source);
    parts.push_back(source);
    for (const tag_t part : parts)
        for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(part))) followers.insert(stub->GetPart()->tag());
    return followers;
}

// Its own part or its target's: else it only changes with that.
static bool was_opened(const PART_stub& stub) {
    return stub.GetTarget() && UPDATE_ask_entity_event(stub.GetTarget()->tag()) == UPDATE_no_event;
}

// Only where a linked part has waited, or its source is opened, does anybody look through that.
static int follow_sources(const std::vector<tag_t>& changed) {
    dress_latest(changed);
    std::set<tag_t> behind, opened, grown;  // linked parts, those with a part that was opened, and sources
    std::vector<tag_t> come;
    for (const tag_t tag : changed) {
        if (const auto* origin = OM_cast_tag<IP_linked_origin>(tag)) behind.insert(origin->GetPart()->tag());
        if (const auto* stub = OM_cast_tag<PART_stub>(tag); stub && was_opened(*stub))
            opened.insert(stub->GetPart()->tag());
        const auto* object = OM_cast_tag<DisplayableObject>(tag);
        const bool comes = UPDATE_ask_entity_event(tag) == UPDATE_created ||
                           UPDATE_ask_changed_flags(tag).ToInt() & UPDATE_suppression_change;
        if (!object || !comes || object->GetWhole()) continue;
        come.push_back(tag);
        grown.insert(object->GetPart()->tag());
    }
    behind.insert(opened.begin(), opened.end());
    for (const tag_t source : grown) behind.merge(ask_followers(source));
    while (!behind.empty()) {
        const tag_t part = behind.extract(behind.begin()).value();
        IP_linked_origin* origin = IP_linked_origin::Of(part);
        if (!origin) continue;
        if (link_new_members(*origin, opened.contains(part) || origin->waits, come)) behind.merge(ask_followers(part));
    }
    return 0;
}

[[maybe_unused]] static const bool registered = [] {
    UPDATE_register_evaluator(UPDATE_links, follow_sources);
    return FREC_register_keepers(
        {.are = [](const PART_member& member) { return typeid(member) == typeid(IP_linked_origin); },
         .ask_state = [](const PART_member&) { return DUC_current; },
         .ask_results = [](const PART_member& origin) {  // the part as a whole lacks something
             const std::vector<EXTRACT_link*> links = IP_ask_links_of_part(origin.GetPart()->tag());
             return std::vector<PART_member*>(links.begin(), links.end());
         }});
}();
