// Temporary graphics, in all views of the model until they are erased or another part is displayed. With a view, only
// in that one; a sheet has no others.
#pragma once
#include "viewkit/dss_prim.h"

void DSS_TEMP_display_cone_head(const QDS::Math::Point3& at, const QDS::Math::Vector3& direction,
                                const DSS_style_s& style, tag_t view = NULL_TAG);
void DSS_TEMP_display_objects(int count, const tag_t* objects, const DSS_style_s& style = {});  // curves
void DSS_TEMP_display_text(const std::string& text, const QDS::Math::Point3& at, const DSS_style_s& style = {},
                           double inches = 0,  // the height of its letters; 0: the usual one
                           tag_t view = NULL_TAG);
void DSS_TEMP_display_markers(const std::vector<QDS::Math::Point3>& points, int shape, const DSS_style_s& style = {},
                              tag_t view = NULL_TAG);
void DSS_TEMP_display_polyline(const std::vector<QDS::Math::Point3>& points, const DSS_style_s& style = {});
void DSS_TEMP_erase();
void DSS_REFRSH_refresh_display();  // erases all that isn't protected

// ---- Labels: what is drawn under one can be erased by itself. Numbers below 1000 are their users' own. ----
int DSS_TEMP_new_label();
void DSS_TEMP_delete_by_label(int label);
void DSS_TEMP_delete_unlabelled();  // nobody else erases that: it stays until the user's next command
enum DSS_TEMP_protection_e { DSS_TEMP_unprotected, DSS_TEMP_protected };
class DSS_TEMP_label {  // holds for what is drawn during its life
public:
    explicit DSS_TEMP_label(int label, DSS_TEMP_protection_e protection = DSS_TEMP_unprotected);
    ~DSS_TEMP_label();
    DSS_TEMP_label(const DSS_TEMP_label&) = delete;

private:
    const int m_before;
    const bool m_was_protected;
};
