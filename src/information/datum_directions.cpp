/*
 * Lets the user step through the directions that a curve, an edge or a datum offers, drawing the
 * current one and naming it in the status area. The state belongs to the caller: a point, an array
 * of vectors and an index. DATUM_calc_and_display_vectors or DATUM_display_datum_direction fills
 * the point and the vectors first, and the matching cycle function then moves the index and shows
 * the next entry without computing anything anew.
 */
#include "qdutilsint/information/datum_directions.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/datum_csys.h"
#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "tracer/datum_vectors.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/gestures/gt.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;

static void show(const Point3& point, const Vector3& vector, const char* status) {
    b601(point, vector);
    mtStatusAreaImmediate(nat110(status));
}

// ---- Along a curve ----
static void show_frenet(const Point3& point, const Vector3 vectors[], int index) {
    // The texts stand in the order in which DATUM_calc_and_display_vectors fills the array, the
    // three directions and then their opposites. One index serves both, so they have to change
    // together, and it must lie between 0 and 5.
    static constexpr const char* texts[] = {"Tangent vector selected",         "Normal vector selected",
                                            "Binormal vector selected",        "Opposite tangent vector selected",
                                            "Opposite normal vector selected", "Opposite binormal vector selected"};
    show(point, vectors[index], texts[index]);
}

static DATUM_frenet_s ask_frenet(tag_t object, bool is_share, double parameter) {
    if (RM_ask_entity_type(object) == RM_datum_plane) {
        // A datum plane has no curve to ask, so the x, y and z axes of its frame serve as the
        // three directions. The parameter and is_share play no part then.
        const Zelt::Frame at = Zelt::form(PX_ask_seen_shape(object))->at;
        return {Math::to_point(at.origin), Math::to_vector(at.x), Math::to_vector(at.y), Math::to_vector(at.z)};
    }
    const auto frenet = DATUM_ask_frenet_of_curve(object, parameter, is_share);
    if (!frenet) ERROR_internal("datum_ui_util", __LINE__, "Unable to create temporary curve!");
    return *frenet;
}

// The array needs room for six vectors. The index is read and not set, so the caller has to choose
// the vector to start with.
void DATUM_calc_and_display_vectors(tag_t object, bool is_share, double parameter, Point3* point, Vector3 vectors[],
                                    int* index) {
    const DATUM_frenet_s frenet = ask_frenet(object, is_share, parameter);
    *point = frenet.point;
    const Vector3 axes[] = {frenet.tangent, frenet.normal, frenet.binormal};
    // Each opposite lies DATUM_opposite_tangent places behind its vector, which is what lets the
    // cycling tell the two halves apart by a comparison.
    for (int i = 0; i < 3; ++i) vectors[i] = axes[i], vectors[i + DATUM_opposite_tangent] = -axes[i];
    show_frenet(*point, vectors, *index);
}

static bool is_straight(tag_t object) {
    const int type = RM_ask_entity_type(object);
    if (type != RM_solid) return type == RM_line;
    return RM_ask_entity_subtype(object) == RM_edge && Zelt::form(PX_ask_seen_shape(object))->kind == Zelt::a_line;
}

void DATUM_cycle_frenet_vectors(const FEATURE_RECORD* feature, tag_t object, const Point3* point,
                                const Vector3 vectors[], int* index) {
    // Without a feature, or with one that only turns round, a straight object offers just its
    // tangent and the opposite. An index of 1, a normal, then goes to the opposite tangent, and
    // from there back to the tangent. Otherwise the steps go through the whole array and start
    // over after its end.
    const bool only_turns_round = !feature || DATUM_ask_facts(feature->tag()).only_turns_round;
    const int shown = *index % DATUM_vector_count;
    if (only_turns_round && is_straight(object))
        *index = shown < DATUM_opposite_tangent ? DATUM_opposite_tangent : DATUM_tangent;
    else
        *index = (shown + 1) % DATUM_vector_count;
    show_frenet(*point, vectors, *index);
}

// The point is set even if no direction is found. A reference takes precedence over the target,
// which counts only when the reference is null.
void DATUM_erase_disp_proj_vectors(tag_t object, tag_t target, bool is_share, const CM_reference* reference,
                                   double parameter, Point3* point, const Vector3[], int) {
    b609();
    *point = ask_frenet(object, is_share, parameter).point;
    const auto way = DATUM_ask_proj_from_point(*point, reference ? MOD_UI_disp_entity_of_ref(reference) : target);
    if (way)
        show(*point, *way, "Perpendicular projection vector selected");
    else
        mtStatusAreaImmediate(nat110("No direction leads from this point to the target"));
}

// ---- Along a datum ----
static void show_datum_direction(const Point3& point, const Vector3 vectors[], int index) {
    show(point, vectors[index], index ? "Opposite datum direction selected" : "Datum regular direction selected");
}

void DATUM_display_datum_direction(tag_t datum, Point3* point, Vector3 vectors[]) {
    // Cleared before the type is checked, so an object that is neither a datum plane nor a datum
    // axis leaves two zero vectors, an unchanged point and nothing drawn.
    vectors[0] = vectors[1] = {};
    const int type = RM_ask_entity_type(datum);
    if (type != RM_datum_plane && type != RM_datum_axis) return;
    const Zelt::Frame at = Zelt::form(PX_ask_seen_shape(datum))->at;
    *point = Math::to_point(at.origin);
    vectors[0] = Math::to_vector(at.z);
    vectors[1] = -vectors[0];
    show_datum_direction(*point, vectors, 0);
}

// Both numbers flip between 0 and 1, so a follower that equals the index keeps equal, and one that
// differs keeps differing. Only the index decides what is shown.
void DATUM_cycle_datum_direction(const Point3* point, const Vector3 vectors[], int* index, int* follower) {
    *index = (*index + 1) % 2;
    *follower = (*follower + 1) % 2;
    show_datum_direction(*point, vectors, *index);
}
