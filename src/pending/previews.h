/*
 * Declares the preview call, which replaces the contents of three vectors owned by the caller.
 */
#pragma once
#include "qdutilsint/services/library_interfaces.h"

void UI_PREV_create_hires_model_view_previews(tag_t part, int width, int height, std::vector<tag_t>& views,
                                              std::vector<QDS::UString>& names, std::vector<QDS::UString>& images);
