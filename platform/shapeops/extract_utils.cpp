#include "shapeops/extract_utils.h"

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "featurecore/frec_names.h"
#include "featurecore/parent_frec.h"
#include "modelaid/looks.h"
#include "modelaid/prod_int.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "planecurve/sket.h"
#include "shapeops/extract_source.h"
#include "spacework/point_methods.h"
#include "spacework/so_method.h"
#include "spacework/so_values.h"

using namespace QDS;

static const ERROR_texts texts{
    {EXTRACT_interface_asleep, "What the product interface offers is not in the model now."},
    {EXTRACT_interface_without_geometry, "The product interface offers no geometry."},
    {EXTRACT_reflected_csys, "A coordinate system of a reflected component cannot be copied."}};

// ---- Objects that are linked together ----
static tag_t feature_of_curve(tag_t object) {
    const auto* curve = TAG_ask<RM_entity>(OCC_ask_original(object));
    return curve && RM_is_curve_type(curve->GetType()) ? OM_ask_object_tag(curve->GetFeature()) : NULL_TAG;
}

static std::vector<tag_t> made_by(tag_t feature, bool (*is_wanted)(const RM_entity&)) {
    std::vector<tag_t> found;
    for (const RM_entity* entity : RM_ask_entities_of_feature(OCC_ask_original(feature)))
        if (is_wanted(*entity)) found.push_back(entity->tag());
    return found;
}

bool EXTRACT_is_sketch(tag_t object) { return EXTRACT_ask_kind_for(object) == EXTRACT_kind::sketch; }

tag_t ES_find_sketch_of_member_no_adj(tag_t curve) {
    const tag_t feature = feature_of_curve(curve);
    return EXTRACT_is_sketch(feature) ? feature : SKET_ask_sketch_of_member(OCC_ask_original(curve));
}

std::vector<tag_t> SC_CURVE_ask_feature_curves(tag_t feature) {
    return made_by(feature, [](const RM_entity& entity) { return RM_is_curve_type(entity.GetType()); });
}

bool EXTRACT_string_is_linkable_string(tag_t object) {
    const tag_t feature = feature_of_curve(object);
    return feature && !EXTRACT_is_sketch(feature);
}

std::vector<tag_t> EXTRACT_ask_bodies_of_feature(tag_t feature) {
    return made_by(feature, [](const RM_entity& entity) { return entity.GetType() == RM_solid && !entity.GetWhole(); });
}

bool EXTRACT_UTILS_IsGivenOccPartOccurrenceReflected(tag_t component) {
    bool reflected = false;
    for (; component; component = OCC_ask_parent_of_part_occ(component))
        reflected ^= IP_ask_facts(OCC_ask_instance_of_part_occ(component)).reflected;
    return reflected;
}

// ---- Duplicates ----
std::vector<EXTRACT_link*> EXTRACT_ask_links_of_sources(const std::vector<tag_t>& sources, const IP_xform& xform) {
    if (sources.empty()) return {};
    std::vector<EXTRACT_link*> links = EXTRACT_ask_links_of_source(sources.front(), xform);
    std::erase_if(links, [&](const EXTRACT_link* link) {
        return link->IsMirrored() ||
               !std::ranges::is_permutation(link->GetSources(), sources, {}, OCC_ask_original, OCC_ask_original);
    });
    return links;
}

bool IP_distinct_extracts::Contains(const std::vector<tag_t>& sources, const IP_xform& xform) const {
    return std::ranges::any_of(EXTRACT_ask_links_of_sources(sources, xform),
                               [this](const EXTRACT_link* link) { return link->GetNumber() <= m_last_number; });
}

// ---- Product interfaces ----
bool EXTRACT_UTILS_IsValidProdIntObject(tag_t entry, int* code) {
    const tag_t offered = PROD_INT_ask_orvane_tag(entry);
    *code = 0;
    if (!offered) return false;
    if (!TAG_ask<RM_entity>(offered) && !TAG_ask<FEATURE_RECORD>(offered))
        *code = EXTRACT_interface_without_geometry;
    else if (EXTRACT_is_asleep(offered))
        *code = EXTRACT_interface_asleep;
    return !*code;
}

tag_t EXTRACT_UTILS_InferPIForGivenEntBackupMethod(tag_t object) {
    if (EXTRACT_ask_kind_for(object) != EXTRACT_kind::body) return NULL_TAG;
    for (const MODL_feature* maker : EXTRACT_ask_makers(OCC_ask_original(object)))
        if (const tag_t entry = PROD_INT_get_product_interface_of_tag(maker->tag())) return entry;
    return NULL_TAG;
}

// ---- A new link takes after its source ----
void EXTRACT_apply_user_name_if_present(tag_t source, EXTRACT_link* link) {
    std::string name;
    if (const auto* entity = PART_ask_shown<RM_entity>(source)) name = FREC_ask_given_name(*entity);
    if (const auto* feature = PART_ask_shown<FEATURE_RECORD>(source)) name = FREC_ask_given_name(*feature);
    if (!name.empty()) link->SetName(name.c_str());
}

void EXTRACT_set_color_and_layer(const EXTRACT_link& link, tag_t source) {
    std::map<tag_t, tag_t> originals;
    for (const auto& [original, output] : link.GetPairs()) originals[output] = original;
    const tag_t component = OCC_ask_part_occurrence(source);
    for (const tag_t output : link.GetOutputs()) {
        const tag_t original = originals.contains(output) ? originals[output] : source;
        const auto* shown = PART_ask_shown<DisplayableObject>(original);
        if (!shown) continue;
        ES_write_color(output, LOOK_ask_color_in_component(component, shown->tag()));
        ES_layer_move_entity(output, LOOK_ask_layer_in_component(component, *shown));
    }
}

void EXTRACT_copy_face_colors(const EXTRACT_link& link, tag_t source) {
    const tag_t component = OCC_ask_part_occurrence(source);
    for (const auto& [original, output] : link.GetPairs()) {
        const auto* piece = TAG_ask<RM_entity>(original);
        if (!piece || !piece->GetWhole()) continue;
        const int color = LOOK_ask_color_in_component(component, original);
        if (color != LOOK_ask_color_in_component(component, piece->GetWhole()->tag())) ES_write_color(output, color);
    }
}

// ---- Routing ----
void ROUTE_create_segment_on_follow(tag_t curve) {
    const tag_t part = PART_ask_part_of_object(curve);
    std::vector<tag_t> ends;
    for (const double parameter : {0.0, 1.0}) {
        tag_t scalar = NULL_TAG, point = NULL_TAG;
        int error = SO_create_fixed(part, parameter, &scalar);
        if (!error) error = SO_create(part, POINT_on_curve_parms{curve, scalar}, SO_after_modeling, &point);
        if (error) ERROR_raise(error, "extract_utils", __LINE__);
        SO_set_internal(point, false);
        ends.push_back(point);
    }
    IP_facts(curve).segment_curve = curve;
    IP_facts(curve).segment_ends = ends;
}
