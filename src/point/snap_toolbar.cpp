// The snap toolbar: which switches it has for a frame, and what its button does.
#include <algorithm>
#include <span>

#include "src/point/common.h"
#include "src/point/methods.h"
#include "widgetry/gestures/git.h"
#include "widgetry/session/interlocks.h"

// ---- The frames that drive a toolbar, the oldest first ----
static auto& ring = *new std::vector<UI_POINT_frame_s*>;

// Searches by selection, not by frame, and gives ring.end() when the selection has none. Since
// enter_ring never adds a second entry for a selection, the first match is the only one.
static auto find_frame(const QDUI_selection_s* selection) {
    return std::ranges::find(ring, selection, [](const UI_POINT_frame_s* frame) { return frame->selection; });
}

// A selection that is already in the ring keeps its slot, and so its age, and only the frame
// pointer is exchanged. Only a new selection is appended.
static void enter_ring(UI_POINT_frame_s* frame) {
    constexpr std::size_t most_frames = 10;
    if (const auto former = find_frame(frame->selection); former != ring.end()) {
        *former = frame;
        return;
    }
    // The ring holds at most ten frames. The eleventh selection pushes out the first entry, and a
    // button press for that one then ends in the "Point frame not found" message.
    if (ring.size() == most_frames) ring.erase(ring.begin());
    ring.push_back(frame);
}

// Takes only the pointer out of the ring. This has to happen before the frame's memory goes,
// because find_frame reads the selection of every entry.
void UI_POINT__free_toolbar_frame(UI_POINT_frame_s* frame) { std::erase(ring, frame); }

// ---- Its controls ----
static void press_constructor_button(QDUI_selection_s* selection) {
    const auto found = find_frame(selection);
    if (found == ring.end()) return ERROR_lprintf("Point frame not found for sel %p\n", static_cast<void*>(selection));
    UI_POINT_frame_s* frame = *found;
    if (frame->data_input_cb) frame->data_input_cb(frame);
    if (frame->allow_nested_constructor)
        UI_POINT__construct_nested(frame);
    else if (frame->dialog_data)
        mtEndEventLoop(frame->dialog_data, UI_POINT_OPEN_CONSTRUCTOR);
}

// A negative mask is handed back untouched and nothing is recorded. Otherwise the bit is set or
// cleared: mask 5 with bit 2 on becomes 7, and 7 with bit 4 off becomes 3.
static int note_switch(UI_POINT_frame_s* frame, int bit, bool on) {
    const int before = frame->snap_toggles_mask;
    if (before < 0) return before;
    frame->snap_toggles_mask = on ? before | bit : before & ~bit;
    return on ? frame->snap_toggles_mask : before;
}

// The grid needs a second call: showing its switch does not by itself add the grid snap type to
// the selection.
static void offer(QDUI_selection_s* selection, int switches) {
    GIT_set_snap_tb_vis_mask(selection, switches);
    if (switches & INFER_PT_grid_points) GIT_add_snap_types(selection, INFER_PT_grid);
}

void UI_POINT__set_snap_toolbar_methods(UI_POINT_frame_s* frame) {
    constexpr int usual =
        INFER_PT_cursor_locations | INFER_PT_all_methods | INFER_PT_constructor_button | INFER_PT_grid_points;
    // In a block, snap_mask alone decides and the methods are not looked at. The constructor
    // button is taken out even if the mask has it.
    if (frame->in_point_block) return offer(frame->selection, frame->snap_mask & ~INFER_PT_constructor_button);
    if (!frame->methods || frame->num_methods <= 0) return offer(frame->selection, usual);

    const std::span methods(frame->methods, frame->num_methods);
    // The switches are the union of what each method asks for, so a switch appears once even if
    // several methods need it.
    int switches = 0;
    for (const UI_POINT_base_method_t method : methods) switches |= UI_POINT__describe_method(method).switches;
    if (!std::ranges::count(methods, UI_POINT_INFERRED_PT))
        offer(frame->selection, switches);
    else if (!(switches & INFER_PT_constructor_button))  // inferring takes all the snaps there are
        GIT_hide_snap_tb_methods(frame->selection, INFER_PT_constructor_button);
}

void UI_POINT__bypass_global_filter(UI_POINT_frame_s* frame) {
    constexpr int block_filters_alone = 224;
    if (frame->in_point_block && smUI_is_in(block_filters_alone)) frame->selection->bypass_global_filter = true;
}

void UI_POINT__setup_snap_toolbar(UI_POINT_frame_s* frame) {
    QDUI_selection_s* selection = frame->selection;
    // The frame goes into the ring before the button is connected, because
    // press_constructor_button gets only the selection and finds its frame there.
    enter_ring(frame);
    frame->toolbar_active = true;
    UI_POINT__set_snap_toolbar_methods(frame);
    GIT_set_snap_toolbar(selection, true);
    selection->snap_client.button = press_constructor_button;
    // The lambda keeps the bare frame pointer, so the frame must live as long as the selection can
    // still call it.
    selection->snap_client.toggled = [frame](int bit, bool on) { return note_switch(frame, bit, on); };
    UI_POINT__filter_snaps(frame);
    UI_POINT__bypass_global_filter(frame);
}
