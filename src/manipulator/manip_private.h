// What the files of the manipulator share.
#pragma once
#include "qdutilsint/manipulator/manip_data.h"
#include "src/handles/triad.h"

inline constexpr const char* MANIP__source = "manip";

inline bool MANIP__is_created(const MANIP_options_s* options) {
    return options->manip_data && options->manip_data->anim_obj.root;
}
inline bool MANIP__has_direction(int type) { return MANIP_is_translation(type) || MANIP_is_axis(type); }

// ---- manip.cpp ----
// False: the client has destroyed the manipulator, and whoever told it stops there.
bool MANIP__tell(MANIP_options_s* options, MANIP_reason_e reason);
void MANIP__set_origin(MANIP_options_s* options, const QDS::Math::Point3& origin);  // nothing is drawn yet
QDS::Math::Point3 MANIP__into_plane(const MANIP_options_s* options, const QDS::Math::Point3& point);
bool MANIP__is_blanked(const MANIP_options_s* options);
int MANIP__ask_type(tag_t object);  // MANIP_HANDLE_NONE for what is no handle of a manipulator
const char* MANIP__ask_status(const MANIP_options_s* options, int type);

// ---- manip_selection.cpp ----
MANIP_options_s* MANIP__ask_active(MANIP_options_s* options);
MANIP_options_s* MANIP__ask_owner(MANIP_options_s* options, tag_t handle);
void MANIP__set_up_selection(MANIP_options_s* options);  // for the current handle, or for none
void MANIP__begin_snapping(MANIP_options_s* options);
void MANIP__end_snapping(MANIP_options_s* options);
void MANIP__init_vector_frame(MANIP_options_s* options);
void MANIP__begin_vector_selection(MANIP_options_s* options);
void MANIP__end_vector_selection(MANIP_options_s* options);

// ---- manip_handles.cpp ----
void MANIP__show_prompt(int type);
void MANIP__show_texts(const MANIP_options_s* options, int type);
void MANIP__make_current(MANIP_options_s* owner, tag_t handle, bool show_vector);
bool MANIP__select_last(QDUI_selection_s* selection, MANIP_options_s* options);  // true: it was a handle
void MANIP__release_handle(MANIP_options_s* options);                            // all but its fields
bool MANIP__flip(MANIP_options_s* options);
void MANIP__align(MANIP_options_s* options, const QDS::Math::Vector3& in_work_part);

// ---- manip_gwifs.cpp ----
void MANIP__create_gwifs(MANIP_options_s* options);
void MANIP__delete_gwifs(MANIP_options_s* options);
void MANIP__hide_value_gwifs(MANIP_data_s* data);
void MANIP__place_gwif(MANIP_options_s* options);    // that of the current handle
void MANIP__refresh_gwif(MANIP_options_s* options);  // its value
void MANIP__compute_origin_values(MANIP_data_s* data);

// ---- manip_facets.cpp ----
struct MANIP__facet_review_s {
    int shaded = 0;  // else as a wireframe
    bool normals = false, uv = false;
};
void MANIP__review_facets(const MANIP__facet_review_s& review);  // of the work part's bodies, as temporary graphics

// ---- manip_constructors.cpp ----
void MANIP__on_point_button(MANIP_options_s* options);
void MANIP__on_vector_button(MANIP_options_s* options);
