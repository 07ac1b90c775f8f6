// "Simplify Body": a feature that keeps a region of its body's faces, and closes the body over all others. Imprints
// split faces first, where the region is to end.
//
// The region spreads from the retained faces up to the boundary edges. Edges of boundary faces are such edges, and so
// are the rims of holes that are narrower than the given diameter.
#pragma once
#include "corebase/om_set.h"
#include "featureops/modl.h"
#include "zelt/imprint.h"
#include "zelt/simplify.h"

enum SIMPL_error_e {  // ERROR_decode() knows them
    SIMPL_no_partition = 671146,
    SIMPL_open_wounds = 671147,
    SIMPL_in_pieces = 671148,
    SIMPL_nothing_removed = 671152,
    SIMPL_no_imprint = 671222,
    SIMPL_same_faces = 671431  // all retained faces are boundary faces
};

struct SIMPL_definition_s {  // as picked: all on one body
    std::vector<tag_t> retained{}, boundary_faces{}, boundary_edges{}, to_verify{};
    QDS::OM::Set hole_edges{};                  // rims that were proposed; one that is no boundary edge counts no more
    QDS::OM::Set imprints{};                    // features, whose edges are used like the rims
    QDS::EXP_generic* hole_diameter = nullptr;  // belongs to the feature from then on; at 0, holes are left alone
};
struct SIMPL_outcome_s {
    std::vector<tag_t> failing_edges{};  // around wounds that stay open
    int removed = 0, remaining = 0;      // faces
    MODL_feature* feature = nullptr;
};
// These build the feature. 0, or an error code: then the caller undoes to its mark.
[[nodiscard]] int SIMPL_create_simplify_feature(const SIMPL_definition_s& definition, SIMPL_outcome_s* outcome);
[[nodiscard]] int SIMPL_edit_simplify_feature(MODL_feature* feature, const SIMPL_definition_s& definition,
                                              SIMPL_outcome_s* outcome);

// What it was made from, as far as that is still there: to be asked while the feature before it is the current one.
SIMPL_definition_s SIMPL_ask_definition(MODL_feature* feature);

// ---- Before it is there ----
struct SIMPL_preview_s {
    std::vector<tag_t> retained{}, removed{};
    std::vector<std::vector<tag_t>> leaks{};  // faces by which the region reaches one that it must not
};
SIMPL_preview_s SIMPL_determine_preview_data(const SIMPL_definition_s& definition);
// The rims of holes below this radius, in the part's own unit.
QDS::OM::Set SIMPL_det_cand_bound_edges(tag_t body, double radius);

// ---- Imprints ----
// Features that split faces of a body where a datum plane crosses them: all along the loop that runs over a face, or
// the given faces alone. They follow the plane. 0 and the feature, or an error code: then the caller undoes to its
// mark.
[[nodiscard]] int SIMPL_create_imprint_loop_feat(tag_t face, tag_t plane, MODL_feature** feature);
[[nodiscard]] int SIMPL_create_imprint_faces_feat(const std::vector<tag_t>& faces, tag_t plane, MODL_feature** feature);
std::vector<MODL_feature*> SIMPL_ask_imprints(const QDS::RM_entity* body);  // in their order
std::vector<tag_t> SIMPL_ask_imprint_loop(MODL_feature* imprint);  // its edges, and those that lay in the plane before

// ---- For the update ----
QDS::Zelt::Result<QDS::Zelt::Body> SIMPL_imprint(int feature, const QDS::Zelt::Body& body,
                                                 const SIMPL_del_faces_parms::Ids& faces, const QDS::Zelt::Frame& plane,
                                                 QDS::Zelt::ImprintReach reach);
QDS::Zelt::Result<QDS::Zelt::Body> SIMPL_build(int feature, const QDS::Zelt::Body& body,
                                               const SIMPL_del_faces_parms& parms, double hole_diameter);
