// Reports about links between parts, in the listing window.
#pragma once
#include "corebase/archive.h"
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void UI_PLEXA_show_link_info_header();
// The object, what it was linked from and all that was linked from it. True when one of them is broken or inactive.
QDUTILSINT_EXPORT bool UI_PLEXA_show_link_info(tag_t object);
QDUTILSINT_EXPORT void UI_PLEXA_show_link_info_footer();     // what the codes of such links mean
QDUTILSINT_EXPORT void UI_PLEXA_show_delayed_info_footer();  // what the codes of delayed links mean

// For all loaded parts: what depends on what, and the first circle among that.
QDUTILSINT_EXPORT void UI_PLEXA_debug_graph_relations(bool findLoops, bool listReferences);
