// Temporary graphics of shapes that stand for no object of a part.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "zelt/geometry.h"

void DSS_TEMP_display_zelt(const QDS::Zelt::Shape& curve_or_point);

// The views in which the simulation's layout shows the model, if it has any say: then only they show such graphics.
std::optional<std::vector<tag_t>>& SFEM_LYT_simmodel_views();
