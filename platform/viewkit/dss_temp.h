// Temporary graphics, in all views until they are erased.
#pragma once
#include "viewkit/dss_prim.h"

void DSS_TEMP_display_cone_head(const QDS::Math::Point3& at, const QDS::Math::Vector3& direction,
                                const DSS_style_s& style);
void DSS_TEMP_display_objects(int count, const tag_t* objects, const DSS_style_s& style = {});  // curves
void DSS_TEMP_display_text(const std::string& text, const QDS::Math::Point3& at, const DSS_style_s& style = {});
void DSS_TEMP_erase();
