// Small services of the commands that link parts.
#pragma once
#include "corebase/om_set.h"
#include "qdutilsint/export.h"
#include "spacework/section.h"

class FEATURE_RECORD;
struct INFER_PT_data_s;
struct QDUI_selection_s;
namespace QDS {
class UICOMP;
}

// ---- What may become the source of a link ----
enum UI_PLEXA_TYPES {
    UI_PLEXA_ANY = 0,  // the kind follows from the object
    UI_PLEXA_CURVE = 1,
    UI_PLEXA_OTHER = 2,
    UI_PLEXA_POINT = 3,
    UI_PLEXA_SNAP_POINT = 4,  // also one of the work part that follows another part
    UI_PLEXA_DATUM = 5,
    UI_PLEXA_MIRROR_PLANE = 6,  // of any part
    UI_PLEXA_SKETCH = 7,
    UI_PLEXA_FACE = 8,
    UI_PLEXA_FACE_OF_COMPONENT = 9,
    UI_PLEXA_SEED_FACE = 10,
    UI_PLEXA_BOUNDARY_FACE = 11,
    UI_PLEXA_BODY = 12,
    UI_PLEXA_MIRROR_BODY = 13,
    UI_PLEXA_ROUTING_OBJECT = 14,
    UI_PLEXA_INFERRED = 15  // as ANY, but entities of no kind are refused
};
// Clears `accept` for an object that must not be picked, and never sets it. The section is the one that a curve is to
// join, the other selection holds the seed of a region; these and the selection may be null. Only UI_PLEXA_INFERRED
// skips the product interface.
QDUTILSINT_EXPORT void UI_PLEXA_implement_filter(UI_PLEXA_TYPES linkType, QDS::SC_section* section,
                                                 QDUI_selection_s* selection, QDUI_selection_s* otherSelection,
                                                 tag_t component, tag_t object, bool skipProductCheck, bool* accept);
QDUTILSINT_EXPORT bool ui_plexa_pmi_link_filter(
    tag_t* object);  // false for manufacturing information that is not linked

// ---- Parts ----
QDUTILSINT_EXPORT bool UI_PLEXA_ensure_part_loaded(tag_t part);  // fully; false, and the user is told, when it can't be
// For lists of parts: false for the displayed part, the work part and the definitions of features.
QDUTILSINT_EXPORT bool UI_PLEXA__exclude_work_part(bool, tag_t part, void*);
QDUTILSINT_EXPORT void UI_PLEXA_set_uicomp_invisible_if_edit_in_cpd_parts(tag_t object, QDS::UICOMP* component);

// ---- The name of a new part. Each slot holds null or a text for SM_free, which is freed when it is replaced. ----
// Splits a name into the two; one without a directory, and any in managed mode, leaves that as it is.
QDUTILSINT_EXPORT void ui_plexa_store_part_name(const char* name, char** leaf_name, char** default_dir);
// Does that, and answers the full name, for SM_free; or null, when the user has been told what is wrong with it.
QDUTILSINT_EXPORT char* ui_plexa_check_new_part_name(char* textData, char** leaf_name, char** default_dir);

// ---- Links ----
QDUTILSINT_EXPORT FEATURE_RECORD* ui_plexa_ask_parent_feature(tag_t object);  // null too when its part can't be loaded
// How many there are, where any is in another part: the features of a link's sources, else these themselves or their
// stubs. The array, for SM_free, need not be asked for.
QDUTILSINT_EXPORT int ui_plexa_ask_interpart_sources(FEATURE_RECORD* feature, tag_t** sources);
QDUTILSINT_EXPORT int ui_plexa_ask_object_interpart_sources(tag_t object, tag_t** sources);
// Adds the part's links that lead to another part or are broken.
QDUTILSINT_EXPORT void UI_PLEXA__collect_extractions(tag_t part, QDS::OM::Set* features);

// An internal point of the work part that follows the snapped geometry; none for a snap that gives none. Its
// coordinates are those of the geometry's own part, for a link to place.
QDUTILSINT_EXPORT tag_t ui_plexa_create_point_from_snap(INFER_PT_data_s* snap);
