#include "shapeops/linked_part.h"

#include <set>

#include "corebase/error.h"
#include "modelstore/part_creation.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "shapeops/extract_utils.h"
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

tag_t IP_create_new_link_part(tag_t source_part, const std::string& name, const std::string& reference_set,
                              const IP_mirror_s& mirror) {
    const auto check = [](int error) {
        if (error) ERROR_raise(error, "linked_part", __LINE__);
    };
    UNDO_change change("Linked Part", UNDO_hidden);
    const tag_t part = PART_create_part(name, PART_ask_units(source_part) == PART_english);
    IP_set_origin_of_part(part, mirror.plane || mirror.fixed ? IP_origin::mirrored : IP_origin::linked);
    for (const tag_t member : ask_members(source_part, reference_set)) {
        EXTRACT_link* link = nullptr;
        check(EXTRACT_create({.part = part,
                              .sources = {member},
                              .position_independent = true,
                              .xform = IP_create_xform_at_assembly(part, member),
                              .mirror_plane = mirror.plane,
                              .fixed_mirror = mirror.fixed},
                             &link));
        EXTRACT_apply_user_name_if_present(member, link);
        EXTRACT_set_color_and_layer(*link, member);
        EXTRACT_copy_face_colors(*link);
    }
    check(UPDATE_do_update());
    change.keep();
    return part;
}
