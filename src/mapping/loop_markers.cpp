/*
 * Draws a bar and an arrow for the loops of a section to show their direction, old loops as fixed
 * signs and new ones as arrows that can be turned round. Turning changes only the marker and its
 * display; the section itself is reversed when apply_reversals is called. The markers stay until
 * the LoopMarkers object is destroyed.
 */
#include "scriptrec/section.h"
#include "secmap.h"
#include "spacework/section.h"
#include "views.h"

constexpr double marker_length = 0.75;  // inches on the screen
constexpr double least_direction = 1e-10;

// One owner is created at the first call and shared by all markers from then on.
static int ask_owner() {
    static const int owner = DISP_OBJ_create_owner();
    return owner;
}

void LoopMarkers::add(Marker given, tag_t view, std::vector<tag_t>& shown) {
    // A direction this short points nowhere, so the loop gets no marker.
    if (VEC3_mag(given.place.offset_vector) <= least_direction) return;
    Marker& marker = m_markers.emplace_back(given);
    // The stored marker's place is used, not that of the parameter, because its address goes to
    // the display objects below and reverse() edits this same place later.
    DISP_OBJ_offset_point_s& place = marker.place;
    CONTEXT_adjust_point(CONTEXT_work_space, place.origin, CONTEXT_displayed_space, place.origin);
    CONTEXT_adjust_direction(CONTEXT_work_space, place.offset_vector, CONTEXT_displayed_space, place.offset_vector);

    marker.root = DISP_OBJ_create_object(ask_owner(), CONTEXT_ask_root_part(),
                                         {.views{DISP_OBJ_views_of_interest_s::one_view, view}});
    const auto add_child = [&](int type, int subtype) {
        return shown.emplace_back(DISP_OBJ_create_object(ask_owner(), marker.root,
                                                         {.colour = DISPLAY_ask_handle_color(),
                                                          .size = DISP_OBJ_large,
                                                          .selectable = marker.is_new,
                                                          .type = type,
                                                          .subtype = subtype,
                                                          .type_name = "Loop direction",
                                                          .place = &place,
                                                          .show_through = true}));
    };
    marker.bar = add_child(DISP_OBJ_BAR_TYPE, DISP_OBJ_plain_bar);
    marker.arrow = add_child(DISP_OBJ_HANDLE_TYPE, DISP_OBJ_arrow);
    DISP_OBJ_make_display_current();
}

void LoopMarkers::add_old_loops(tag_t section, tag_t view, std::vector<tag_t>& shown) {
    for (const auto& [point, direction, loop] : QDS::SI::AskOldLoops(section))
        add({{point, direction, marker_length}, section, loop, false}, view, shown);
}

void LoopMarkers::add_new_loops(tag_t section, tag_t view, std::vector<tag_t>& shown) {
    const int count = static_cast<int>(SC_ask_loops(section).size());
    for (int loop = 0; loop < count; ++loop) {
        DISP_OBJ_offset_point_s place{.offset_distance = marker_length};
        // Zero means success, so a loop whose direction cannot be had is skipped and the others
        // are still shown.
        if (!OrvaneOpen::Section.GetLoopDirection(section, loop, &place.origin, &place.offset_vector))
            add({place, section, loop, true}, view, shown);
    }
}

bool LoopMarkers::is_new_arrow(tag_t object) const {
    return std::ranges::any_of(m_markers,
                               [=](const Marker& marker) { return marker.is_new && marker.arrow == object; });
}

bool LoopMarkers::reverse(tag_t arrow) {
    // Turns away handles of old loops and unknown tags, and so also ensures that the search below
    // finds its marker.
    if (!is_new_arrow(arrow)) return false;
    Marker& marker = *std::ranges::find(m_markers, arrow, &Marker::arrow);
    marker.reversed = !marker.reversed;
    marker.place.offset_vector = -1.0 * marker.place.offset_vector;
    DISP_OBJ_update_object_geometry(marker.root);
    DISP_OBJ_make_display_current();
    return true;
}

// The marks record whether a loop ends up turned: two turns cancel out, three count as one. They
// are not cleared here, so a second call would turn the same loops back.
void LoopMarkers::apply_reversals() const {
    for (const Marker& marker : m_markers)
        if (marker.reversed) ERROR_raise_if(OrvaneOpen::Section.ReverseLoop.journalled(marker.section, marker.loop));
}

LoopMarkers::~LoopMarkers() {
    for (const Marker& marker : m_markers) {
        if (secmap_is_traced()) {
            ERROR_lprintf("\n The root handle is %u", marker.root);
            for (const tag_t child : {marker.bar, marker.arrow})
                ERROR_lprintf("\n The tag of child handle is %u\n", child);
        }
        DISP_OBJ_delete_objects(1, &marker.root);
    }
    DISP_OBJ_make_display_current();
}
