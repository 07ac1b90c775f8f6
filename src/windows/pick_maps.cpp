/*
 * Prints the pick maps of views for diagnosis, in two ways. The dump functions send the fields of
 * one record to a print function given by the caller, and show addresses without following them to
 * further records. The statistics functions write to stdout how many bytes the maps use and how
 * much of that is overhead; the run over the views sums the figures of the maps it finds in one
 * totals record.
 */
#include "qdutilsint/windows/pick_maps.h"

#include "corebase/syss.h"
#include "viewkit/dss_view.h"

using QDS::System::SYSS_fprintf;

// ---- Records ----
namespace {
struct Dump {
    void* context;
    SEL_dump_fn_t print;

    // Names are padded to 32 characters so that the values line up; pointers go to this overload
    // and whole numbers to the next.
    void line(const char* name, const void* address) const { print(context, "%-32s &%p\n", name, address); }
    void line(const char* name, int value) const { print(context, "%-32s %d\n", name, value); }
};
}  // namespace

void SEL_dump_idmap(const SEL_idmap_s* map, void* context, SEL_dump_fn_t print) {
    // Without a print function nothing is read, but with one the map must not be null.
    if (!print) return;
    const Dump dump{context, print};
    dump.line("Pickmap", map);
    dump.line("bounds_in_viewspace", map->bounds_in_viewspace);
    dump.line("top_cell", map->top_cell);
    dump.line("dss_view_sequence", map->dss_view_sequence);
    dump.line("statistics", &map->statistics);
    dump.line("boundary_data", map->boundary_data);
}

void SEL_dump_idmap_cell(const SEL_idmap_cell_s* cell, void* context, SEL_dump_fn_t print) {
    if (!print) return;
    const Dump dump{context, print};
    dump.line("cell", cell);
    dump.line("view_bounds", cell->view_bounds);
    dump.line("children", cell->children);
    dump.line("tags", cell->tags);
    dump.line("num_tags", cell->num_tags);
    dump.line("listsize", cell->listsize);
    dump.line("status", cell->status);
    dump.line("num_children", cell->num_children);
}

void SEL_dump_idmap_statistics(const SEL_idmap_statistics_s* statistics, void* context, SEL_dump_fn_t print) {
    if (!print) return;
    const Dump dump{context, print};
    dump.line("statistics", statistics);
    dump.line("max_depth", statistics->max_depth);
    dump.line("num_cells", statistics->num_cells);
    dump.line("num_tags", statistics->num_tags);
    dump.line("memory_used", statistics->memory_used);
}

void SEL_dump_arb_bounds_data(const SEL_arb_bounds_data_s* data, void* context, SEL_dump_fn_t print) {
    if (!print) return;
    const Dump dump{context, print};
    dump.line("boundary_data", data);
    dump.line("box", data->box);
    dump.line("vertices", data->vertices);
    dump.line("num_vertices", data->num_vertices);
}

void SEL_dump_bounds(const double bounds[4], void* context, SEL_dump_fn_t print) {
    if (!print) return;
    Dump{context, print}.line("bounds", bounds);
    // Seventeen significant digits are enough to read the same double back, so 0.1 appears as
    // 0.10000000000000001.
    for (int i = 0; i < 4; ++i)
        print(context, "%-32s %-.17g\n", ("bounds[" + std::to_string(i) + "]").c_str(), bounds[i]);
}

// ---- Statistics ----
static double average(int sum, int count) { return count ? static_cast<float>(sum) / static_cast<float>(count) : 0; }

// With 10 tags in 2 cells and 300 bytes, overhead is 300 - 40 = 260, base overhead 2 * 64 + 72 =
// 200 and tag overhead the remaining 60. The averages are 5 tags per cell and 30 bytes per tag,
// and become 0 where the count is 0.
void SEL_print_idmap_statistics(const SEL_idmap_s* map, SEL_idmap_total_statistics_s* totals) {
    if (!map) return;
    constexpr int tag_bytes = 4, cell_bytes = 64, map_bytes = 72;
    // The names are bound by position, so they depend on the order of the members in the
    // statistics record.
    const auto [depth, cells, tags, bytes] = map->statistics;
    const int overhead = bytes - tag_bytes * tags, base = cell_bytes * cells + map_bytes;
    SYSS_fprintf(stdout, "Map has %d tags in %d cells and a maximimum depth of %d\n", tags, cells, depth);
    SYSS_fprintf(stdout,
                 "Map has %d total bytes used, %d total overhead of which %d is base overhead and %d tag overhead\n",
                 bytes, overhead, base, overhead - base);
    SYSS_fprintf(stdout, "Map has an average of %f tags per cell and %f bytes per tag stored\n\n", average(tags, cells),
                 average(bytes, tags));
    // The sums grow from map to map, while max_depth keeps the greatest depth seen.
    if (!totals) return;
    totals->bytes_used += bytes;
    totals->cells += cells;
    totals->tags += tags;
    totals->overhead += overhead;
    totals->base_overhead += base;
    totals->tag_overhead += overhead - base;
    totals->max_depth = std::max(totals->max_depth, depth);
}

void SEL_print_idmap(const SEL_idmap_s* map) { SEL_print_idmap_statistics(map, nullptr); }

void SEL_print_all_idmap_statistics() {
    SEL_idmap_total_statistics_s all{};
    for (const tag_t view : DSS_VIEW_ask_list_of_views()) {
        const int vseq = DSS_VIEW_ask_active_vseq_of_tag(view);
        // The Fortran view sequence counts from 1 and the map lookup from 0, so sequence 1 asks
        // for map 0.
        const SEL_idmap_s* map = SEL_ask_map_of_view(vseq - 1);
        if (!map) continue;
        SYSS_fprintf(stdout, "Map for Fortran view sequence %d\n\n", vseq);
        SEL_print_idmap_statistics(map, &all);
    }
    // If no map was found the counts are still 0, and average gives 0 instead of dividing.
    SYSS_fprintf(stdout, "Total - %d tags in %d cells with a maximimum map depth of %d\n", all.tags, all.cells,
                 all.max_depth);
    SYSS_fprintf(stdout, "Total - %d bytes used, %d overhead of which %d is base overhead and %d tag overhead\n",
                 all.bytes_used, all.overhead, all.base_overhead, all.tag_overhead);
    SYSS_fprintf(stdout, "Total - average of %f tags per cell and %f bytes per tag stored\n\n",
                 average(all.tags, all.cells), average(all.bytes_used, all.tags));
}
