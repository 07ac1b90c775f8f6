// What the parts of the sandbox share. The state holds what its dialog shows, and outlives it; a Sandbox is one
// opening.
#pragma once
#include <array>

#include "widgetry/gestures/git_box.h"
#include "widgetry/selection/sel_helper.h"
#include "widgetry/selection/sel_manager.h"

namespace QDS::git_sam {

inline constexpr const char* source = "git_sam";

// ---- Switches (git_sam_ui.cpp) ----
enum SelectionOption {  // the rows of "Sel Options"
    existing_mask,
    override_view_area,
    override_view_global,
    only_in_work_view,
    arcs_at_centre,
    interparts,
    components_stay,
    work_objects_stay,
    inactive_parts,
    option_count
};
inline constexpr int gesture_count = 27;

struct State {
    std::array<bool, gesture_count> gestures{};
    std::array<bool, option_count> options{};
    bool filters_double_clicks = false, tests_containers = false, inherits_any_type = false, rejects_lines = false;
    int objects = 0, popup_mode = 0;  // rows of their menus, like the next two
    int on_object = 0, on_handle = 0;
    int creation_kind = 0;  // of the last two, what was changed last; see CreationKind
    bool draws_box = false, takes_crossing = false;
    bool never_exclusive = false, exclusive_for_snap = false, exclusive_for_drag = false;
    bool screen_parallel = false, as_test_vtag = false;
    bool tests_objects = false, preserves_filter_choice = false;
    int operation = 0, view = 0;
    std::string search{};
    int bit_type = -1, bit_subtype = -1, bit_form = -1;  // -1: none
    int triple_type = -1, triple_subtype = -1, triple_form = -1;
};
State& state();

// ---- One opening ----
struct TestHandle {
    tag_t object = NULL_TAG, part = NULL_TAG;
    std::shared_ptr<Math::Point3> position{};  // in its part, as it is displayed
    bool accepted_in_selection = true, accepted_for_double_click = true;
};

// The objects that the gestures have selected, and a box around them all.
class PickedObjects {
public:
    PickedObjects() = default;
    PickedObjects(const PickedObjects&) = delete;
    ~PickedObjects() { erase(); }
    void add(const SEL_selected_object_s& object);
    void remove(tag_t object);
    void clear();  // the box stays until others are picked
    void show_box();
    const std::optional<DISP_OBJ_box_s>& box() const { return m_box; }  // none while it isn't drawn

private:
    void erase() const;

    SEL_list_s m_objects;
    std::vector<tag_t> m_unmeasured;  // that the box doesn't hold yet
    std::optional<DISP_OBJ_box_s> m_box;
    int m_label = 0;
};

struct SelHelper final : SEL::ISelectionHelper {
    bool IsExclusiveForSnap() const override { return state().exclusive_for_snap; }
    bool IsExclusiveForDrag() const override { return state().exclusive_for_drag; }
};

struct Sandbox {
    Sandbox();
    Sandbox(const Sandbox&) = delete;
    ~Sandbox();

    const int owner;                   // of the test handles
    QDUI_selection_s* const previous;  // who had the gestures before; null for none
    SEL::FilterManager tested{};       // that the filter group works on
    SelHelper helper{};
    QDUI_selection_s selection{};
    std::vector<TestHandle> handles{};
    PickedObjects picked{};
    std::vector<int> containers{};
    bool selects_by_box = false;  // at present
};

// ---- Its selection (git_sam_selection.cpp) ----
void GIT_SAM__create_selection(Sandbox& sandbox);  // sets it up after the state
void GIT_SAM__register_containers(Sandbox& sandbox);
void GIT_SAM__unregister_containers(Sandbox& sandbox);
void set_option(QDUI_selection_s& selection, SelectionOption option, bool on);
void set_object_selection(QDUI_selection_s& selection);
void select_visible_objects();
void report_types(const QDUI_selection_s& selection);    // what each type lets through
void report_filters(const QDUI_selection_s& selection);  // what each ready-made filter lets through
void populate_session_selection(const QDUI_selection_s& selection);

// ---- Gestures (git_sam_gestures.cpp) ----
int GIT_SAM__gesture_cb(Sandbox& sandbox, QDUI_selection_s& selection);
bool GIT_SAM__filter_proc(const Sandbox& sandbox, const SEL_selected_object_s& object);
bool GIT_SAM__dbclick_filter_cb(const Sandbox& sandbox, tag_t object);
bool GIT_SAM__drag_filter_cb(const Sandbox& sandbox, tag_t object);
void GIT_SAM__do_box_selection(Sandbox& sandbox);

// ---- Test handles (git_sam_handles.cpp) ----
tag_t GIT_SAM__create_handle(int owner, const TestHandle& handle, bool selectable);
TestHandle* GIT_SAM__find_handle(Sandbox& sandbox, tag_t object);  // null for what is none
const TestHandle* GIT_SAM__find_handle(const Sandbox& sandbox, tag_t object);
void GIT_SAM__delete_handle(Sandbox& sandbox, tag_t object);
void GIT_SAM__delete_all_handles(Sandbox& sandbox);
void set_handle_size(tag_t object, DISP_OBJ_size_e size);
DYN_POP_manager_list_s* GIT_SAM__popup_cb(Sandbox& sandbox, tag_t object);

// ---- What is made on picked objects (git_sam_bitmap.cpp) ----
enum CreationKind {
    create_nothing = 0,
    create_bitmap_point = 1,
    create_bitmap_handle = 2,
    create_bitmap_overlay = 3,
    create_first_flat_handle = 10,  // six of them
    create_linear_pipe = 16,
    create_angular_pipe = 17
};
void make_on_object(const SEL_selected_object_s& object);
void GIT_SAM__delete_all_bitmaps();

// ---- Filters (git_sam_filters.cpp) ----
void add_filter_items(Sandbox& sandbox, MT_items& items);

}  // namespace QDS::git_sam
