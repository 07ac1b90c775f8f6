// Pictures of what the user sees.
#pragma once
#include "pixelio/image.h"

int paint_active_window(QDS::Pixelio::Image* image);  // 0, or an error code
