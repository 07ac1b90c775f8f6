// The selection service's pick maps, for developers: their records, and what they cost.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/selection/sel_views.h"

// One record, a line for each field, through a function that is called like printf. Nothing when that is null.
using SEL_dump_fn_t = void (*)(void* context, const char* format, ...);
QDUTILSINT_EXPORT void SEL_dump_idmap(const SEL_idmap_s* map, void* context, SEL_dump_fn_t print);
QDUTILSINT_EXPORT void SEL_dump_idmap_cell(const SEL_idmap_cell_s* cell, void* context, SEL_dump_fn_t print);
QDUTILSINT_EXPORT void SEL_dump_idmap_statistics(const SEL_idmap_statistics_s* statistics, void* context,
                                                 SEL_dump_fn_t print);
QDUTILSINT_EXPORT void SEL_dump_arb_bounds_data(const SEL_arb_bounds_data_s* data, void* context, SEL_dump_fn_t print);
QDUTILSINT_EXPORT void SEL_dump_bounds(const double bounds[4], void* context, SEL_dump_fn_t print);

struct SEL_idmap_total_statistics_s {  // of several maps
    int bytes_used, cells, tags;
    int overhead, base_overhead, tag_overhead;  // bytes that hold no tag: all, those of the records, and the rest
    int max_depth;
};
// To standard output. The map and the totals may be null.
QDUTILSINT_EXPORT void SEL_print_idmap_statistics(const SEL_idmap_s* map, SEL_idmap_total_statistics_s* totals);
QDUTILSINT_EXPORT void SEL_print_idmap(const SEL_idmap_s* map);
QDUTILSINT_EXPORT void SEL_print_all_idmap_statistics();  // of every view that has a map
