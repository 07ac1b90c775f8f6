#include "application/palettes/insert_feature.h"

#include <optional>

#include "corebase/tags_of.h"
#include "featureops/hole.h"
#include "featureops/type_rules.h"
#include "groupwork/copy.h"
#include "groupwork/transfer.h"
#include "modelstore/context.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

using namespace QDS;
using Math::Transform;

// ---- Where it goes ----
// The plane of the target, in the work part, with the point as its origin.
static Transform find_place(const FeatureSpot& spot) {
    const Transform to_work = CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space),
                    to_displayed = OCC_ask_transform_of_occurrence(spot.target);
    Transform place{.origin = to_work(spot.point)};
    const auto* entity = PART_ask_shown<RM_entity>(spot.target);
    const auto plane = entity ? MODL_ask_face_frame(entity->GetShape()) : Zelt::Result<Zelt::Frame>{};
    if (!entity || !plane) return place;
    place.axes = Math::to_matrix(*plane);
    if (PART_ask_part_of_object(entity->tag()) != CONTEXT_ask_work_part())
        place.axes = to_work(to_displayed(place.axes));
    else if (entity->tag() != spot.target)  // the work part, perhaps in another place than it is edited in
        place.origin = to_displayed.inverse()(spot.point);
    return place;
}

static RM_entity* find_ground(tag_t target) {  // null: no body can be changed there
    auto* face = PART_ask_shown<RM_entity>(target);
    const bool is_ours = face && face->GetSubtype() == RM_face && dynamic_cast<MODL_feature*>(face->GetFeature()) &&
                         PART_ask_part_of_object(face->tag()) == CONTEXT_ask_work_part();
    return is_ours && MODL_ask_face_frame(face->GetShape()) ? face : nullptr;
}

// ---- What it does to its own body ----
namespace {
struct Work {
    std::vector<tag_t> features;
    const RM_entity* face;  // of the body that they change
    Transform place;        // on it
};
}  // namespace

static const RM_entity* ask_only_body(tag_t part) {
    const RM_entity* body = nullptr;
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (!entity->IsAsleep() && RM_is_solid(entity, RM_body))
            if (std::exchange(body, entity)) return nullptr;
    return body;
}

// Of the first feature that stands on a face of the base.
static std::optional<Work> find_by_face(const MODL_features& features, const MODL_feature* base) {
    for (const MODL_feature* feature : features) {
        if (MODL_ask_rules(feature).stands_on != MODL_on_face) continue;
        for (const MODL_reference_s& reference : feature->GetReferences()) {
            const auto* face = dynamic_cast<const RM_entity*>(reference.object);
            const bool is_of_base = face && face->GetSubtype() == RM_face && face->GetFeature() == base;
            const auto plane = is_of_base ? MODL_ask_face_frame(face->GetShape()) : Zelt::Result<Zelt::Frame>{};
            if (!is_of_base || !plane) continue;
            return Work{{}, face, {feature->GetStart().origin, Math::to_matrix(*MODL_ask_plane_on(face))}};
        }
    }
    return {};
}

// Of bodies that it has lost or gained: on the face that their middle is nearest to, or beyond.
static std::optional<Work> find_by_tools(const MODL_features& features, const MODL_feature* base) {
    std::vector<Zelt::Shape> shapes;
    for (const MODL_feature* feature : features)
        for (const RM_entity* entity : RM_ask_entities_of_feature(feature->tag()))
            if (entity->GetSubtype() == RM_face && !entity->IsAsleep()) shapes.push_back(entity->GetShape());
    const auto box = shapes.empty() ? Zelt::Result<Zelt::Ruler>{} : Zelt::box(*Zelt::group(shapes));
    if (shapes.empty() || !box) return {};
    const Zelt::Vec3 middle = 0.5 * (box->a + box->b);
    std::optional<Work> found;
    double highest = 0;
    for (const RM_entity* face : RM_ask_entities_of_feature(base->tag())) {
        if (face->GetSubtype() != RM_face || face->IsAsleep()) continue;
        const auto plane = MODL_ask_plane_on(face);
        const double height = plane ? dot(middle - plane->origin, plane->z) : 0;
        if (!plane || (found && height <= highest)) continue;
        highest = height;
        found = {{}, face, {Math::to_point(middle - height * plane->z), Math::to_matrix(*plane)}};
    }
    return found;
}

static std::optional<Work> find_work(tag_t part) {
    const RM_entity* body = ask_only_body(part);
    auto* base = body ? dynamic_cast<MODL_feature*>(body->GetFeature()) : nullptr;
    if (!base) return {};
    MODL_features features = MODL_ask_features_of_body(body), foundation{base};
    MODL_add_ancestors(features);
    MODL_add_ancestors(foundation);
    std::erase_if(features, [&](MODL_feature* feature) { return foundation.contains(feature); });
    if (features.empty()) return {};
    std::optional<Work> work = find_by_face(features, base);
    if (!work) work = find_by_tools(features, base);
    if (work) work->features = OM_tags_of(features);
    return work;
}

// ---- Inserting ----
static int do_work(const Work& work, Transform place, RM_entity* ground) {
    if (const auto plane = MODL_ask_plane_on(ground))
        place.axes = Math::to_matrix(*plane);  // also on a body that leans
    Transform there = work.place;
    const tag_t part = CONTEXT_ask_work_part();
    there.origin = Transform{.scale = PART_ask_scale(PART_ask_part_of_object(work.face->tag()), part)}(there.origin);
    const std::size_t before = FREC_ask_features_of_part(part).size();
    const int error =
        ASSY_copy_objects(work.features, part, {.place = place(there.inverse()), .ground = {work.face, ground}});
    if (error) return error;
    const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(part);
    std::vector<MODL_feature*> copies;
    for (std::size_t i = before; i < features.size(); ++i)
        if (auto* copy = dynamic_cast<MODL_feature*>(features[i])) copies.push_back(copy);
    MODL_write_places(copies);
    return 0;
}

static int copy(tag_t source, const FeatureSpot& spot) {
    const Transform place = find_place(spot);
    RM_entity* ground = find_ground(spot.target);
    if (const std::optional<Work> work = ground ? find_work(source) : std::nullopt)
        if (const int error = do_work(*work, place, ground); error != ASSY_cannot_copy) return error;
    return ASSY_copy_objects(ASSY_ask_contents_of_part(source), CONTEXT_ask_work_part(), {.place = place});
}

static int drop_feature(const std::string& part_file, const FeatureSpot& spot, const char* step) {
    UNDO_change change(step);
    if (!CONTEXT_ask_work_part()) return ASSY_cannot_copy;
    const tag_t was_open = PART_ask_part_of_filename(PART_resolve_file_spec(part_file));
    tag_t source = NULL_TAG;
    if (const int error = ASSY_load_source(part_file, &source)) return error;
    if (const int error = copy(source, spot)) return error;
    if (source != was_open) PART_close_with_components(source);
    const int error = UPDATE_do_update();
    if (!error) change.keep();
    return error;
}

int insert_feature(const std::string& part_file, const FeatureSpot& spot, const char* step) {
    return spot.target ? drop_feature(part_file, spot, step) : base_import_part(part_file, step);
}
