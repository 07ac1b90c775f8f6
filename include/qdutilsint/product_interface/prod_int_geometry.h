// Holds picks, links and deletes against the product interfaces of their parts, and tells the user. An occurrence goes
// by its prototype.
#pragma once
#include "corebase/om_set.h"
#include "qdutilsint/export.h"

struct QDUI_selection_s;

// ---- Whether objects may be used. Where the part only warns, the user decides. ----
QDUTILSINT_EXPORT bool PROD_INT_check_geometry_selection(tag_t object);
QDUTILSINT_EXPORT bool PROD_INT_check_geometry_selections(int count, const tag_t* objects);
// For a link into that part, whose own objects always may.
QDUTILSINT_EXPORT bool PROD_INT_check_product_interface_rules_for_PLK(int count, const tag_t* objects, tag_t part,
                                                                      bool snap_points);
// What a point that was taken from another part stands for; any other object itself.
QDUTILSINT_EXPORT tag_t PROD_INT_get_source_tag_during_snap_point(tag_t object, tag_t part);

// ---- Whether they may be picked. With a selection, the user hears why a pick is discarded. ----
QDUTILSINT_EXPORT bool PROD_INT_is_geom_selectable_for_PLK_snapping(tag_t object, tag_t part);
QDUTILSINT_EXPORT bool PROD_INT_is_geom_selectable_for_PLK_snapping_with_option(tag_t object, tag_t part,
                                                                                QDUI_selection_s* selection);
QDUTILSINT_EXPORT bool PROD_INT_is_prod_int_selectable_with_option(tag_t part, tag_t object,
                                                                   QDUI_selection_s* selection);

// ---- Highlighting what an entry of an interface offers, in its own part or in a component ----
QDUTILSINT_EXPORT void PROD_INT_highlight_management(tag_t interface_object, bool on);
QDUTILSINT_EXPORT void PROD_INT_occurrence_highlight_management(tag_t interface_object, tag_t component, bool on);

// ---- Whether a delete may go on; the user is asked when it takes something out of the work part's interface ----
QDUTILSINT_EXPORT bool PROD_INT_confirm_delete_of_object(tag_t object, bool enter_special);
QDUTILSINT_EXPORT bool PROD_INT_confirm_delete_dialog(QDS::OM::Set* all, QDS::OM::Set* chosen);
