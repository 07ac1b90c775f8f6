#include "shapeops/linked_part.h"

#include <set>

#include "corebase/error.h"
#include "corebase/om_cast.h"
#include "featurecore/update_marks.h"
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

static std::vector<tag_t> ask_own_members(tag_t part, const std::string& reference_set) {
    std::vector<tag_t> members;
    std::set<tag_t> seen;
    for (const RM_entity* entity : RM_ask_entities_of_part(part)) {
        const bool belongs = reference_set == entire_part || (reference_set == model && entity->GetType() == RM_solid);
        if (!belongs || entity->GetWhole()) continue;
        const tag_t whole = whole_of(*entity);
        if (EXTRACT_ask_kind_for(whole) && seen.insert(whole).second) members.push_back(whole);
    }
    return members;
}

static void for_all_components(tag_t assembly, const std::function<void(tag_t)>& visit) {
    const tag_t root = OCC_ask_root_of_occ_part(assembly);
    OCC_apply_to_part_occ_tree(root, [&](tag_t component) {
        if (component == root) return true;
        if (OCC_is_part_occ_or_parent_suppressed(component)) return false;
        visit(component);
        return true;
    });
}

// With those of its components, as they lie in the assembly.
static std::vector<tag_t> ask_members(tag_t part, const std::string& reference_set) {
    std::vector<tag_t> members = ask_own_members(part, reference_set);
    for_all_components(part, [&](tag_t component) {
        for (const tag_t member : ask_own_members(OCC_ask_prototype_of_occ(component), reference_set))
            members.push_back(OCC_find_occurrence(component, member));
    });
    return members;
}

bool IP_are_components_loaded(tag_t assembly) {
    bool loaded = true;
    for_all_components(assembly, [&](tag_t component) { loaded &= OCC_is_part_of_part_occ_loaded(component); });
    return loaded;
}

bool IP_has_anything_to_link(tag_t source_part, const std::string& reference_set) {
    return reference_set == empty || !ask_members(source_part, reference_set).empty();
}

// Its entry in IP_linked_origin::linked.
static std::vector<int> ask_way(tag_t member) {
    std::vector<int> way;
    const auto add = [&](tag_t object) {
        const PART_identity& identity = TAG_ask<PART_member>(object)->GetIdentity();
        way.insert(way.end(), {identity.number, identity.stamp});
    };
    add(OCC_ask_original(member));
    tag_t component = OCC_ask_part_occurrence(member);
    for (; const tag_t instance = OCC_ask_instance_of_part_occ(component);
         component = OCC_ask_parent_of_part_occ(component))
        add(instance);
    return way;
}

static int link_member(const EXTRACT_request_s& request) {
    const tag_t member = request.sources.front();
    EXTRACT_link* link = nullptr;
    if (const int error = EXTRACT_create(request, &link)) return error;
    EXTRACT_apply_user_name_if_present(member, link);
    EXTRACT_set_color_and_layer(*link, member);
    EXTRACT_copy_face_colors(*link);
    return 0;
}

static void note_linked(IP_linked_origin& origin, const std::vector<tag_t>& members) {
    std::set<std::vector<int>> linked = origin.linked;
    for (const tag_t member : members) linked.insert(ask_way(member));
    origin.linked = std::move(linked);
}

tag_t IP_create_new_link_part(tag_t source_part, const std::string& name, const std::string& reference_set,
                              const IP_mirror_s& mirror) {
    const auto check = [](int error) {
        if (error) ERROR_raise(error, "linked_part", __LINE__);
    };
    UNDO_change change("Linked Part", UNDO_hidden);
    const tag_t part = PART_create_part(name, PART_ask_units(source_part) == PART_english);
    const IP_origin kind = mirror.plane || mirror.fixed ? IP_origin::mirrored : IP_origin::linked;
    const std::vector<tag_t> members = ask_members(source_part, reference_set);
    for (const tag_t member : members)
        check(link_member({.part = part,
                           .sources = {member},
                           .position_independent = true,
                           .xform = IP_create_xform_at_assembly(part, member),
                           .mirror_plane = mirror.plane,
                           .fixed_mirror = mirror.fixed}));
    note_linked(*IP_linked_origin::Create(part, kind, reference_set), members);
    check(UPDATE_do_update());
    change.keep();
    return part;
}

// ---- What the source gets later ----
static const EXTRACT_link* ask_sound_link(const IP_linked_origin& origin) {
    const std::set<std::vector<int>>& linked = origin.linked;
    for (const EXTRACT_link* link : IP_ask_links_of_part(origin.GetPart()->tag())) {
        if (link->GetTrouble() != EXTRACT_trouble::none) continue;
        const PART_identity source = TAG_ask<PART_member>(link->GetSources().front())->GetIdentity();
        const std::vector<int> start{source.number, source.stamp};
        const auto way = linked.lower_bound(start);
        if (way != linked.end() && std::equal(start.begin(), start.end(), way->begin())) return link;
    }
    return nullptr;
}

static void link_new_members(IP_linked_origin& origin) {
    const EXTRACT_link* example = ask_sound_link(origin);
    if (!example) return;
    const tag_t part = origin.GetPart()->tag(), assembly = example->GetXform()->GetContextAssembly();
    const EXTRACT_request_s known = example->GetRequest();
    std::vector<tag_t> members = ask_members(assembly ? assembly : example->GetSourcePart(), origin.reference_set);
    std::erase_if(members, [&](tag_t member) {
        return origin.linked->contains(ask_way(member)) || EXTRACT_would_close_circle(part, member);
    });
    const bool waits = !members.empty() && DUC_hold_back(origin.tag());
    if (waits != origin.waits) origin.waits = waits;
    if (waits) return;
    std::vector<tag_t> linked;
    for (const tag_t member : members) {
        const int error = link_member({.part = part,
                                       .sources = {member},
                                       .position_independent = true,
                                       .xform = IP_create_xform_at_assembly(part, member),
                                       .mirror_plane = known.mirror_plane,
                                       .fixed_mirror = known.fixed_mirror,
                                       .mirror_xform = known.mirror_xform});
        if (error)
            UPDATE_warn(origin.tag(), ERROR_decode(error));
        else
            linked.push_back(member);
    }
    if (!linked.empty()) note_linked(origin, linked);
}

// Only what comes or wakes up makes anybody look through a source.
static int follow_sources(const std::vector<tag_t>& changed) {
    std::set<tag_t> behind;  // linked parts
    const auto add = [&](const PART_stub* stub) { behind.insert(stub->GetPart()->tag()); };
    for (const tag_t tag : changed) {
        if (const auto* origin = OM_cast_tag<IP_linked_origin>(tag))
            behind.insert(origin->GetPart()->tag());  // it waited
        const auto* stub = OM_cast_tag<PART_stub>(tag);
        if (stub && stub->GetTarget()) add(stub);  // the source was opened
        const auto* object = OM_cast_tag<DisplayableObject>(tag);
        const bool comes = UPDATE_ask_entity_event(tag) == UPDATE_created ||
                           UPDATE_ask_changed_flags(tag).ToInt() & UPDATE_suppression_change;
        if (object && comes && !object->GetWhole()) std::ranges::for_each(PART_stub::Of(object->GetPart()), add);
    }
    for (const tag_t part : behind)
        if (IP_linked_origin* origin = IP_linked_origin::Of(part)) link_new_members(*origin);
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
