// Which way references point, and which of them give a feature its horizontal direction. All is in the references'
// part.
#pragma once
#include "featurecore/references.h"
#include "featureops/modl.h"
#include "numerix/vec3.h"

// ---- References ----
struct MODL_ref_data_s {
    QDS::Zelt::Kind kind = QDS::Zelt::no_kind;
    QDS::Math::Vector3 direction{};  // of length 1
};
// Of a face its axis, or without one its normal in the middle; of a datum plane its normal. 0, or an error code.
[[nodiscard]] int get_face_ref_data(const QDS::CM_reference* face, MODL_ref_data_s* data);
// Of an edge or a datum axis, from start to end. A spline that is straight counts as a line.
[[nodiscard]] int get_edge_ref_data(const QDS::CM_reference* edge, MODL_ref_data_s* data);
constexpr bool MODL_has_axis(QDS::Zelt::Kind kind) {
    return kind == QDS::Zelt::a_cylinder || kind == QDS::Zelt::a_cone || kind == QDS::Zelt::a_torus;
}

// Whether the axis of a linked face runs against the one that features go by: another source may have it the other way.
bool MODL_is_axis_turned(const QDS::RM_entity* face);

// A feature can only refer to what is there before it.
constexpr int MODL_reference_is_later = 671261;
bool MODL_check_ref_time_stamp(const FEATURE_RECORD* feature, const QDS::CM_reference* reference);

// ---- The body that the present command works on ----
tag_t BREF_ask_current_target();
void BREF_set_current_target(tag_t body);
tag_t DATUM_ask_top_target_of_frec(const FEATURE_RECORD* feature);  // that a datum or a sketch stands on, or none

// ---- What is horizontal ----
struct CM_horz_vert_refs_s {  // as they were picked last: one of them, or none
    QDS::CM_reference *horizontal, *vertical;
};
CM_horz_vert_refs_s CM_ask_horz_vert_refs();
void CM_set_horz_vert_ref(const QDS::CM_reference* reference,
                          bool is_vertical);  // in place of both; undone with the rest
void null_horz_vert_refs();

// Whether anything could serve: a straight edge or a face of the body, or a datum of its part.
bool ask_any_horizontal_axis(tag_t body, const QDS::Math::Vector3& tool_direction);
bool datum_as_horz_ref(tag_t part, const QDS::Math::Vector3& tool_direction);
// At right angles to the tool, and as near to the part's own x as that lets it.
QDS::Math::Vector3 MODL_ask_usual_horz_dir(const QDS::Math::Vector3& tool_direction);
