/*
 * Empties names and images and takes views from pending, whatever the part, width and height.
 */
#include "src/pending/previews.h"

#include "src/pending/pending.h"

void UI_PREV_create_hires_model_view_previews(tag_t, int, int, std::vector<tag_t>& views,
                                              std::vector<QDS::UString>& names, std::vector<QDS::UString>& images) {
    views = pending<std::vector<tag_t>>();
    names.clear(), images.clear();
}
