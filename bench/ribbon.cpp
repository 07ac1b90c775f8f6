// One more pick while the ribbon listens: unfolded it costs by the size of the selection, folded it doesn't, and it
// builds no geometry.
#include "widgetry/menus/ribbon_tools.h"

#include <benchmark/benchmark.h>

#include "modelstore/context.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "qdutilsint/object_display/object_display_ui.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

static void one_more_pick(benchmark::State& state, bool unfolded) {
    DISPLAY_UI_register_object_display_ui();
    QDS::UITools::RibbonUI::SetUnfolded(unfolded);
    const tag_t part = PART_create("bench", "", PART_metric);
    CONTEXT_set_root_part(part);
    const QDS::Zelt::Shape shape = *QDS::Zelt::point({});
    for (long i = 0; i < state.range(); ++i) PSCM_tag_selected(RM_create_entity(part, shape)->tag());
    const QDS::RM_entity* last = RM_create_entity(part, shape);
    const SEL_gesture_s pick{.code = SEL_SELECTED, .object = SEL_make_selected_object(last->tag())};
    EVT_finish_event();
    for (auto _ : state) {
        if (!SEL_deliver(pick).empty()) state.SkipWithError("The pick was refused.");
        EVT_finish_event();
        PSCM_tag_deselected(last->tag());  // the ribbon hears of it together with the next pick
    }
    if (unfolded && MT_dialogs_in_reach().empty()) state.SkipWithError("The ribbon shows nothing.");
    if (last->GetShape() != shape) state.SkipWithError("Geometry was built again.");
    state.SetComplexityN(state.range());
    PSCM_remove_all_objects(-1);
    PART_close(part);
    EVT_finish_event();
    OM_sweep();
}
BENCHMARK_CAPTURE(one_more_pick, unfolded, true)->RangeMultiplier(10)->Range(100, 100'000)->Complexity();
BENCHMARK_CAPTURE(one_more_pick, folded, false)->RangeMultiplier(10)->Range(100, 100'000)->Complexity();
