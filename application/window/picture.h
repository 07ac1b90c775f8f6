// Pictures of what the user sees.
#pragma once
#include "viewkit/cgp.h"

int paint_active_window(QDS::Pixelio::Image* image, const CGP_raster_attributes_s& attributes = {});  // 0, or an error
