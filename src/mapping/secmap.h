// One run of the Replacement Assistant: its curves, how they are shown, and the dialog.
#pragma once
#include <list>

#include "corebase/rdebug.h"
#include "qdutilsint/mapping/ModlUtilsUI_LayoutManager.h"
#include "qdutilsint/mapping/ui_section_mapping.h"
#include "viewkit/disp_obj.h"

inline const RDEBUG_token secmap_traces{"UI_SC_section_mapping", "Section Mapping", 1};
inline bool secmap_is_traced() { return secmap_traces.is_on(); }
inline bool secmap_synchronize_views = true;  // the user's choice, for the session

// ---- The arrows that tell which way each loop runs (loop_markers.cpp) ----
class LoopMarkers {
public:
    LoopMarkers() = default;
    LoopMarkers(const LoopMarkers&) = delete;
    ~LoopMarkers();

    // Their display objects are appended to what the view shows.
    void add_old_loops(tag_t section, tag_t view, std::vector<tag_t>& shown);
    void add_new_loops(tag_t section, tag_t view, std::vector<tag_t>& shown);
    bool is_new_arrow(tag_t object) const;
    bool reverse(tag_t arrow);  // false: it is none of a new loop
    void apply_reversals() const;

private:
    struct Marker {
        DISP_OBJ_offset_point_s place;  // of the bar's end and the arrow
        tag_t section;
        int loop;
        bool is_new, reversed = false;
        tag_t root = NULL_TAG, bar = NULL_TAG, arrow = NULL_TAG;
    };
    void add(Marker marker, tag_t view, std::vector<tag_t>& shown);

    std::list<Marker> m_markers;  // the display objects point into them
};

// ---- The curves of a run ----
struct secmap_context {
    std::vector<tag_t> sections{};  // none where curves are mapped by themselves
    QDS::OM::Set unmapped_old{};    // of sections, the copies
    QDS::OM::Set unmapped_new{}, unchanged{};
    SC_curve_map initial_pairs{};
    SC_curve_map copies{};  // of the old curves
    LoopMarkers markers{};
    QDS::ModlUtilsUI::LayoutManager* layout = nullptr;  // while there are two views
};

// ---- The display (section_mapping_display.cpp) ----
enum secmap_colour_e { secmap_paired = 244, secmap_waiting = 260, secmap_unchanged = 328 };
void secmap_paint(tag_t curve, secmap_colour_e colour);

// What it changes is taken back by restore(), which raises what fails, or else when it goes.
class MappingDisplay {
public:
    explicit MappingDisplay(secmap_context& context) : m_context(context) {}
    MappingDisplay(const MappingDisplay&) = delete;
    ~MappingDisplay();

    void prepare_sections();
    void prepare_curves();
    void restore(bool keep_orientation);  // the user's own view then looks at the part as the left one did

private:
    struct Look {
        int colour;
        tag_t view;  // that it depends on
    };
    void lend(tag_t curve, secmap_colour_e colour);
    void lend_waiting_curves();
    void split_screen(std::vector<tag_t> left, std::vector<tag_t> right);

    secmap_context& m_context;
    std::map<tag_t, Look> m_looks;  // as they were
};

// ---- The dialog (replacement_assistant.cpp) ----
UI_SC_section_mapping_status_t secmap_replacement_assistant_dialog(secmap_context& context, SC_curve_map& result);
