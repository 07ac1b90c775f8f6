// The developer's dialog: one or two manipulators that move the ends of a line.
#include <algorithm>
#include <utility>

#include "corebase/error.h"
#include "modelstore/color.h"
#include "modelstore/context.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "spacework/so.h"
#include "src/manipulator/manip_private.h"
#include "tracer/em.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_temp.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Vector3;
using Options = MANIP_options_s;

namespace {

constexpr const char* source = "transform_line";
constexpr const char* first_prompt = "Select a line to transform";
constexpr double least_angle = 90, most_angle = 180, most_height = 100;

// ---- The line ----
// Its changes stand under one mark, which is set with the first of them.
class Line {
public:
    // The line the user picked. It stays the same when the changes go to a new line, which m_moved
    // then names.
    tag_t picked() const { return m_picked; }
    bool is(tag_t object) const { return object && (object == m_picked || object == m_moved); }
    // With no line chosen this gives two default points, so callers get a valid pair but not a
    // real line.
    std::array<Point3, 2> ask_ends() const { return m_moved ? em20(m_moved) : std::array<Point3, 2>(); }

    // Pending changes are finished while the old tags are still known, then both highlights are
    // removed. NULL_TAG lets go of the line without choosing another.
    void choose(tag_t line) {
        finish();
        DSS_HILT_unhighlight_object(m_picked);
        DSS_HILT_unhighlight_object(m_moved);
        m_picked = m_moved = line;
    }
    void set_ends(const std::array<Point3, 2>& ends) {
        // The ends come in coordinates of the displayed space, while the shape is stored in those
        // of the work space.
        const QDS::Math::Transform own = CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space);
        const auto shape = QDS::Zelt::line(to_zelt(own(ends[0])), to_zelt(own(ends[1])));
        // Checked before the mark is set, so that a refused shape leaves no empty step in the undo
        // list.
        if (!shape || !m_moved) return;
        // A drag calls this many times, but the mark is set once, so that one undo takes the whole
        // change back. If the mark has gone in the meantime, a new one is set.
        if (!UNDO_QD_ask_mark_exist(m_mark)) m_mark = UNDO_QD_set_mark(UNDO_visible, "Transform Line");
        auto* line = PART_ask_shown<QDS::RM_entity>(m_moved);
        // A sketch would put its line back, and a component's is not ours to change.
        if (!line || line->GetFeature() || PART_ask_part_of_object(line->tag()) != CONTEXT_ask_work_part()) {
            // The new line takes over as m_moved, so the next call finds a plain line in the work
            // part and changes it in place.
            line = RM_create_entity(CONTEXT_ask_work_part(), *shape);
            m_moved = line->tag();
        }
        // The parameters are removed before the explicit shape is set.
        if (SO_is_so(line->tag())) SO_delete_parms(line->tag());
        line->SetShape(*shape);
        DSS_HILT_highlight_object(m_moved);
    }
    void finish() {  // what hangs on it follows, and the next change gets a mark of its own
        // The field is cleared before the update runs, so a failure below can't leave a used mark
        // behind. Without a mark there is nothing to update, and a repeated call returns at once.
        const int mark = std::exchange(m_mark, UNDO_no_mark);
        if (!UNDO_QD_ask_mark_exist(mark)) return;
        if (const int error = UPDATE_do_update(mark)) {
            UNDO_QD_undo_to_mark(mark);
            UNDO_QD_delete_mark(mark);
            // A line created under the mark disappears with the undo, so the tag goes back to the
            // line that was picked.
            m_moved = m_picked;
            mtErrorDialog("Transform Line", {ERROR_decode(error)});
        }
    }

private:
    tag_t m_picked = NULL_TAG, m_moved = NULL_TAG;
    int m_mark = UNDO_no_mark;
};

// ---- The dialog ----
class TestDialog {
public:
    TestDialog() { running = this; }
    // Items and filters capture this object's address, and running points to it, so a copy would
    // be served by the wrong object.
    TestDialog(const TestDialog&) = delete;
    ~TestDialog();
    void run();

private:
    // Codes with which the dialog ends itself. run() acts on them and then opens the dialog again.
    enum Response { vector_response = 1, restart_response };
    static inline TestDialog* running = nullptr;  // the manipulator's callbacks have no data

    MT_items make_items();
    void init_tools();
    void destroy_objects(bool free_data);
    void on_start(DLG_cb_data_s* dialog);
    void on_focus(int reason);
    void apply();
    void show_test_field();
    void create_marker();
    void set_all(bool visible);
    void cycle();
    void give_selection_back();

    static int on_gesture(DLG_cb_data_s*, Options*, QDUI_DIALOG_PICK_CB_s* event);
    void on_deselect(const SEL_list_s& objects);
    void on_select(QDUI_selection_s* selection);
    void on_marker(const SEL_gesture_s& gesture);
    void on_activated(int reason, Options* tool);
    void on_move(int reason, Options* tool);
    bool limit(Options* tool);
    // The limits apply to rotation about Z; the other rotation handles turn freely.
    bool limits_angle(const Options* tool) const {
        return m_limit_angle && tool->current_handle_type == MANIP_HANDLE_ROTATE_Z;
    }
    void move_line(const std::array<Point3, 2>& ends);
    void drop_marker();

    Options m_first, m_second;
    QDUI_selection_s m_selection;
    DLG_cb_data_s *m_dialog = nullptr, *m_test_field = nullptr;
    Line m_line;
    bool m_has_line = false;  // what the items go by: they stay when the line is deselected
    // Measured from the origin of the WCS and along its axes. on_move() turns these and not the
    // ends of the previous step.
    Vector3 m_work_ends[2];   // at Apply
    Matrix3 m_saved_matrix;   // the last within the limits
    tag_t m_marker = NULL_TAG;
    // The marker holds a pointer to this field, so moving it means changing the field and then
    // updating the marker's geometry.
    Point3 m_marker_place;
    int m_cycled = MANIP_HANDLE_NONE;

    int m_two_tools = 0;
    bool m_no_selection = false, m_client_button = false, m_client_drag = false;
    bool m_limit_angle = false, m_limit_origin = false;
    MANIP__facet_review_s m_review;
};

// Outlives the dialog, so the increment chosen in one run is offered again in the next.
double remembered_increment = Options().angle_snap_increment;

TestDialog::~TestDialog() {
    destroy_objects(true);
    DSS_TEMP_delete_unlabelled();  // the facets
    if (m_test_field) MT_gwif_delete(m_test_field);
    if (m_first.selection) SEL_free_list(&m_first.selection->selected);
    if (m_first.selection) GIT_init_context(m_first.selection, nullptr);
    // Letting go of the line runs its pending update, which may fail, and no exception may leave a
    // destructor.
    ERROR_contain([this] { m_line.choose(NULL_TAG); });
    // Cleared last, because callbacks that run during the steps above still go through this
    // pointer.
    running = nullptr;
}

void TestDialog::run() {
    // Needed before make_items(), which takes the selection from the first tool.
    init_tools();
    for (int response = 0; response != MT_OK && response != MT_CANCEL;) {
        response = mtDialogExtended(first_prompt, "Manipulator Tool and Facet Data Review", make_items());
        // The dialog has closed, so no tool may keep its address; on_start() sets the new one.
        m_dialog = m_first.dialog_data = m_second.dialog_data = nullptr;
        SEL_free_list(&m_first.selection->selected);
        // Saved before init_tools() can reset the options.
        remembered_increment = m_first.angle_snap_increment;
        // The vector dialog is shown between two runs of this one. After it, or after a restart,
        // the loop builds the items anew, until OK or Cancel.
        if (response == vector_response) MANIP_show_vector_dialog(&m_first);
        if (response == restart_response) init_tools();
    }
}

// The items point straight at fields of this object and of the first tool, so a toggle changes
// them without further code. The second tool has no toggles: apply() copies the visibility to it.
MT_items TestDialog::make_items() {
    const auto on = [](int reason, auto action) { return MT_on(reason, [=](auto*, auto*) { action(); }); };
    // The limits start from 90, and incremental angles are off while they hold.
    const auto limit_angle = [this] {
        m_first.incremental_angle = !m_limit_angle;
        m_first.rotate_angle = least_angle;
    };
    // The kind of selection is decided in init_tools(), so run() has to be left with a code that
    // calls it again.
    const auto restart = [this] {
        if (m_no_selection) mtEndEventLoop(m_dialog, restart_response);
    };
    const MT_enabled_if with_line([this] { return m_has_line; });
    const MT_enabled_if without_line([this] { return !m_has_line; });
    MT_items items{{MT_TOGGLE, "Origin Visibility", &m_first.handle_visible[MANIP_HANDLE_ORIGIN]}};
    for (const auto& [label, first] : {std::pair{"Axis Visibility", MANIP_HANDLE_AXIS_X},
                                       {"Axis Handle Visibility", MANIP_HANDLE_TRANSLATE_X},
                                       {"Rotation Handle Visibility", MANIP_HANDLE_ROTATE_X}}) {
        items.emplace_back(MT_LABEL, label);
        // Relies on X, Y and Z handles of a kind being numbered in sequence: with axis 1,
        // MANIP_HANDLE_ROTATE_X + 1 gets the label Y.
        for (int axis = 0; axis < 3; ++axis)
            items.emplace_back(MT_TOGGLE, std::string(1, "XYZ"[axis]), &m_first.handle_visible[first + axis]);
    }
    items.insert(
        items.end(),
        {{MT_SEPARATOR},
         {MT_RADIO_BOX, "Tools", &m_two_tools, MT_rows{"Display One Tool", "Display Two Tools"}},
         {MT_SEPARATOR},
         {MT_TOGGLE, "No Selection Context", &m_no_selection, without_line, on(MT_CHANGED, restart)},
         {MT_TOGGLE, "Client Vector Button", &m_client_button, without_line},
         {MT_TOGGLE, "Client Drag for Origin", &m_client_drag,
          on(MT_CHANGED, [this] { m_first.origin_fixed = m_client_drag; })},
         {MT_TOGGLE, "Limit Rotation Angle", &m_limit_angle, on(MT_CHANGED, limit_angle)},
         {MT_TOGGLE, "Limit Origin Translation", &m_limit_origin},
         {MT_SEPARATOR},
         {MT_LABEL, "Facets data review:\n Display the facet vertices/normal/UVs \n information in graphic window"},
         {MT_RADIO_BOX, "Display", &m_review.shaded, MT_rows{"Wireframe", "Facet"}},
         {MT_TOGGLE, "Show facets Normal data", &m_review.normals},
         {MT_TOGGLE, "Show facets UV data", &m_review.uv},
         {MT_BUTTON, "Show facets data", on(MT_ACTIVATED, [this] { MANIP__review_facets(m_review); })},
         {MT_SEPARATOR},
         {MT_BUTTON, "Unset All", on(MT_ACTIVATED, [this] { set_all(false); })},
         {MT_BUTTON, "Set All", on(MT_ACTIVATED, [this] { set_all(true); })},
         {MT_BUTTON, "Destroy Objects", on(MT_ACTIVATED, [this] { give_selection_back(); })},
         {MT_BUTTON, "Cycle Activated Handle", with_line, on(MT_ACTIVATED, [this] { cycle(); })},
         {MT_SELECTION, "", m_first.selection},
         {MT_APPLY_CB, [this](auto*, auto*) { apply(); }},
         {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { on_start(dialog); }},
         {MT_FOCUS_CB, [this](auto*, QDUI_value_cb_s* event) { on_focus(event->reason); }}});
    return items;
}

// ---- The tools ----
void TestDialog::init_tools() {
    // The old tools are taken down before MANIP_init_options() overwrites the fields through which
    // they are reached.
    destroy_objects(true);
    m_line.choose(NULL_TAG);
    for (Options* tool : {&m_first, &m_second}) {
        MANIP_init_options(tool);
        tool->dialog_data = m_dialog;
        tool->extended_object_selection = true;
        tool->origin_coordinates_type = Options::WorkCoordinates;  // X, Y and Z are names of toggles here
        tool->client_gesture_cb = on_gesture;
        tool->moved_cb = tool->begin_drag_cb = tool->drag_cb =
            tool->end_drag_cb = [](int reason, Options* moved) { running->on_move(reason, moved); };
        // Accepts lines and the marker, and anything at all while a translation handle is current,
        // so that its direction can be taken from other objects.
        tool->filter_cb = [this](SEL_selected_object_s* object, auto*) {
            return object->type == RM_line || object->tag == m_marker ||
                   MANIP_is_translation(MANIP__ask_active(&m_first)->current_handle_type);
        };
        // The line being moved is left out, or its end would snap to the line itself.
        tool->snap_filter_cb = [](tag_t object, Options*) { return !running->m_line.is(object); };
    }
    // Comes after the loop, where MANIP_init_options() has reset the options.
    m_first.angle_snap_increment = remembered_increment;
    m_first.rotate_angle = least_angle;
    m_first.incremental_angle = !m_limit_angle;
    m_first.handle_activated_cb = [](int reason, Options* tool) { running->on_activated(reason, tool); };
    m_first.angle_limit_cb = [](double* angle, Options* tool) {
        // With the limit on and the Z handle current, 200 becomes 180 and 30 becomes 90, while 120
        // stays.
        if (running->limits_angle(tool)) *angle = std::clamp(*angle, least_angle, most_angle);
    };
    m_first.drag_filter_cb = [](SEL_selected_object_s* object, QDUI_selection_s*, void*, GIT_presel_csr_hint_t*) {
        // The null check matters: without a marker m_marker is NULL_TAG, and an object without a
        // tag would match it.
        return object->tag && object->tag == running->m_marker;
    };
    std::ranges::copy(std::array{"First", "Second", "Third"}, m_second.axis_labels);

    m_first.selection_mode = m_no_selection ? MANIP_OWN_SELECTION : MANIP_CLIENTS_SELECTION;
    // Null makes MANIP_init_selection() supply its own selection. For this reason the second tool
    // copies the pointer after that call and not before.
    m_first.selection = m_no_selection ? nullptr : &m_selection;
    m_first.extended_object_selection = !m_no_selection;
    // The link lets a gesture on either tool find the one with the current handle.
    m_first.next = &m_second;
    m_second.prev = &m_first;
    MANIP_init_selection(&m_first);
    m_second.selection_mode = MANIP_LINKED_SELECTION;
    m_second.selection = m_first.selection;
    if (!m_no_selection) {
        SEL_enable_all_wires(&m_selection.filter);
        GIT_add_gesture_bits(&m_selection, GIT_GCB_CLASS_LIKE_SELECTION);
        // Set after MANIP_init_selection(), which leaves the client's mask at zero, and after the
        // bit above has been added to it.
        MANIP_set_client_gesture_mask(&m_first, m_selection.mask);
    }
    // Turns the start matrix by the same 90 that rotate_angle holds, so the two agree, and this
    // becomes the first matrix within the limits.
    TRIAD_turn(&m_first.matrix, MANIP_ask_axis(MANIP_HANDLE_ROTATE_Z), m_first.rotate_angle);
    m_saved_matrix = m_first.matrix;
}

void TestDialog::destroy_objects(bool free_data) {
    // Has to come before the deletion, since it finds the marker in the selection by its tag.
    drop_marker();
    DISP_OBJ_delete_objects(1, &m_marker);
    m_marker = NULL_TAG;
    for (Options* tool : {&m_first, &m_second}) MANIP_destroy_anim_object(tool, free_data);
    // The field is hidden and kept, to be shown again by show_test_field().
    if (m_test_field) MT_gwif_manage(m_test_field, false);
}

void TestDialog::apply() {
    destroy_objects(false);
    // The update may fail and fall back to the picked line, so the ends are read after it.
    m_line.finish();
    const std::array<Point3, 2> ends = m_line.ask_ends();
    m_first.origin = ends[0];
    // The second end serves the second tool or the marker, whichever is shown.
    m_second.origin = m_marker_place = ends[1];
    // With the WCS at (10, 0, 0) and an end at (13, 0, 0), the vector (3, 0, 0) is mapped to the
    // axes of the WCS.
    for (const int end : {0, 1}) m_work_ends[end] = mapvaw(ends[end] - wcs.origin);
    m_first.origin_fixed = m_client_drag;
    MANIP_create_anim_object(&m_first);
    std::ranges::copy(m_first.handle_visible, m_second.handle_visible);
    if (m_two_tools) MANIP_create_anim_object(&m_second);
    if (m_client_button) show_test_field();
    // With one tool, the far end gets a cube that can be dragged in place of a second manipulator.
    if (!m_two_tools) create_marker();
    DISP_OBJ_make_display_current();
}

void TestDialog::show_test_field() {
    constexpr int test_field_id = 114010, vector_item = 1;
    // The vector dialog can't be opened from here: this ends the main dialog, and run() shows the
    // other one.
    const auto ask_vector = [this](auto*, auto*) {
        if (m_dialog) mtEndEventLoop(m_dialog, vector_response);
    };
    // Created at first use and reused from then on.
    if (!m_test_field) {
        m_test_field = MT_gwif_create({{MT_BUTTON, "TEST"},
                                       {MT_BUTTON, "Vector Constructor", MT_attribute(MT_BITMAP, "tovectordialog.bmp"),
                                        MT_on(MT_ACTIVATED, ask_vector)}},
                                      {test_field_id}, {}, false);
        MT_gwif_set_title(m_test_field, "Manipulator Test");
    }
    MT_gwif_manage(m_test_field, true);
    m_first.gwif_dialog_data = m_test_field;
    // Index within the field's items, counted from zero: TEST is 0 and Vector Constructor is 1.
    // Change it with their order.
    m_first.dirr_button_index = vector_item;
    m_first.show_vector_button = false;
    MANIP_set_vector_button_sensitivity(&m_first);
}

void TestDialog::create_marker() {
    m_marker = DISP_OBJ_create_object(MANIP_owner, CONTEXT_ask_root_part(),
                                      {.colour = COLOR_system,
                                       .type = DISP_OBJ_HANDLE_TYPE,
                                       .subtype = DISP_OBJ_cube,
                                       .type_name = "End of the line",
                                       .location = &m_marker_place,
                                       .show_through = true});
    // Objects of the first manipulator pass this filter for double clicks; the marker does not.
    m_selection.double_click_filter = [this](SEL_selected_object_s* object, auto*) {
        return m_first.IsManipAnimationObject(object->tag);
    };
}

// Takes the marker out of the selection, its highlight and the double click, but leaves it on the
// screen. It is also used when a handle becomes current.
void TestDialog::drop_marker() {
    m_selection.selected.remove(m_marker);
    DSS_HILT_unhighlight_object(m_marker);
    if (m_selection.double_click_candidate == m_marker) m_selection.double_click_candidate = NULL_TAG;
}

// ---- Items ----
void TestDialog::on_start(DLG_cb_data_s* dialog) {
    m_dialog = m_first.dialog_data = m_second.dialog_data = dialog;
    // No line is picked in this mode, so there is no apply() to create the tools and they are
    // created at the start.
    if (m_no_selection && !MANIP__is_created(&m_first))
        for (Options* tool : {&m_first, &m_second}) MANIP_create_anim_object(tool);
    m_has_line = m_line.picked();
    mtChangeNavButtonSensitivity(dialog, MT_APPLY_BUTTON, m_has_line);
    if (!m_has_line) return;
    // run() empties the selected list each time the dialog closes, so the line is entered again.
    SEL_add_tag_to_list(&m_selection.selected, m_line.picked());
    DSS_HILT_highlight_object(m_line.picked());
}

void TestDialog::on_focus(int reason) {
    // The point dialog takes the focus itself, and the manipulator has to stay visible while it is
    // open.
    if (m_first.in_point_dialog || m_second.in_point_dialog) return;
    MANIP_blank_anim_object(&m_first, reason == MT_FOCUS_LOST);
}

void TestDialog::set_all(bool visible) {
    std::ranges::fill(m_first.handle_visible, visible);
    if (m_two_tools) std::ranges::fill(m_second.handle_visible, visible);
    // Depends on make_items() placing the visibility toggles before the first separator; the
    // toggles after it are left alone.
    for (int item = 0; m_dialog->item(item).kind != MT_SEPARATOR; ++item)
        if (m_dialog->item(item).kind == MT_TOGGLE) mtSetItemValue(m_dialog, item, nullptr);
}

void TestDialog::cycle() {
    MANIP_deactivate_current_handle(&m_first);
    // After the last handle a press leaves none current, and the next one goes on from there.
    if (++m_cycled == MANIP_handle_count) m_cycled = MANIP_HANDLE_NONE;
    if (m_cycled != MANIP_HANDLE_NONE) MANIP_activate_handle(&m_first, static_cast<MANIP_handle_type_t>(m_cycled));
}

void TestDialog::give_selection_back() {
    // Comes first, because it replaces the gesture mask; the rectangle bit added below would
    // otherwise be lost. The callback stays, so a new line can still be picked.
    MANIP_deactivate_selection(&m_first, on_gesture);
    destroy_objects(false);
    SEL_free_list(&m_first.selection->selected);
    SEL_enable_all_wires(&m_first.selection->filter);
    GIT_add_gesture_bits(m_first.selection, GIT_GCB_RECTANGLE_SELECTION);
    m_line.choose(NULL_TAG);
}

// ---- Gestures that the manipulator passes on ----
int TestDialog::on_gesture(DLG_cb_data_s*, Options*, QDUI_DIALOG_PICK_CB_s* event) {
    QDUI_selection_s* selection = event->selection;
    const SEL_gesture_s& gesture = selection->gesture;
    // Selection and deselection are sorted out first, so on_marker() gets what remains, such as
    // drags and double clicks on the marker.
    if (SEL_is_deselect_gesture(gesture.code))
        running->on_deselect(selection->deselected);
    else if (SEL_is_select_gesture(gesture.code))
        running->on_select(selection);
    else if (running->m_marker && gesture.object.tag == running->m_marker)
        running->on_marker(gesture);
    return 0;
}

void TestDialog::on_deselect(const SEL_list_s& objects) {
    // Deselecting the marker alone leaves the line and the tools as they are.
    if (objects.find(m_marker)) drop_marker();
    if (!objects.find(m_line.picked())) return;
    // Rebuilds the tools and lets go of the line. m_has_line is not touched here.
    init_tools();
    set_all(true);
    mtPromptArea(first_prompt);
    mtChangeNavButtonSensitivity(m_dialog, MT_APPLY_BUTTON, false);
}

void TestDialog::on_select(QDUI_selection_s* selection) {
    tag_t line = m_line.picked();
    // Goes over a copy, because the loop removes entries from the list itself.
    for (const SEL_selected_object_s& object : SEL_list_s(selection->selected)) {
        if (object.tag == m_marker) {
            selection->double_click_candidate = m_marker;
        } else if (object.tag != m_line.picked() && MANIP__ask_type(object.tag) == MANIP_HANDLE_NONE) {
            // The last new line wins. With A picked and A, B, C in the list, B pushes out A and
            // then C pushes out B, so C remains. An object that is not a line is dropped itself.
            const tag_t dropped = object.type == RM_line ? std::exchange(line, object.tag) : object.tag;
            selection->selected.remove(dropped);
            DSS_HILT_unhighlight_object(dropped);
        }
    }
    // Picking a handle or the marker ends here, so the tools are not rebuilt for it.
    if (line == m_line.picked()) return;
    m_line.choose(line);
    // Places the tools at the ends of the line just chosen, so it must follow choose().
    apply();
    on_start(m_dialog);
    mtPromptArea("Set options, then Apply to modify Dynamic Manipulator");
}

void TestDialog::on_marker(const SEL_gesture_s& gesture) {
    if (gesture.code == SEL_DRAG_BEGIN) ERROR_lprintf("  selection_cb QDUI_BEGIN_DRAG\n");
    if (gesture.code == SEL_DRAG_END) ERROR_lprintf("  selection_cb QDUI_END_DRAG\n");
    if (gesture.code == SEL_DOUBLE_CLICK) ERROR_lprintf("  selection_cb QDUI_DBCLICK\n");
    if (gesture.code != SEL_DRAG_MOVE) return;
    ERROR_lprintf("  selection_cb QDUI_DRAG_POSITION\n");
    // The first end stays where it is, and the second goes to the cursor's place in the plane of
    // the WCS.
    move_line({m_line.ask_ends()[0], UIPOS_in_wcs_plane(gesture.position, gesture.vseq)});
    DISP_OBJ_make_display_current();
}

// ---- What the manipulators report ----
void TestDialog::on_activated(int reason, Options* tool) {
    constexpr double trial_angle = 33;
    drop_marker();
    // on_move() also calls this when a drag begins; then the marker is dropped but the angle is
    // left alone.
    if (reason == MANIP_HANDLE_ACTIVATED && tool->current_handle_type == MANIP_HANDLE_ROTATE_X)
        MANIP_set_initial_rotate_angle(tool, trial_angle);
}

// Sets the line, both origins and the marker together, so that they agree on the ends. The
// manipulators are not redrawn here; on_move() does that.
void TestDialog::move_line(const std::array<Point3, 2>& ends) {
    m_line.set_ends(ends);
    m_first.origin = ends[0];
    m_second.origin = m_marker_place = ends[1];
    DISP_OBJ_update_object_geometry(m_marker);
}

// True: the tool has gone too far, and is put back.
bool TestDialog::limit(Options* tool) {
    // Depends on the order of the handle types: those below MANIP_HANDLE_ROTATE_X are taken as
    // moving the origin. A z of 120 is set to 100 when the limit is on.
    if (tool->current_handle_type < MANIP_HANDLE_ROTATE_X) {
        if (!m_limit_origin || tool->origin.z <= most_height) return false;
        tool->origin.z = most_height;
        return true;
    }
    const double allowed = std::clamp(tool->rotate_angle, least_angle, most_angle);
    // At 200 the allowed angle is 180, so the two differ and the last accepted matrix is put back.
    // At 120 they are equal and the move stands.
    if (!limits_angle(tool) || allowed == tool->rotate_angle) return false;
    tool->matrix = m_saved_matrix;
    tool->rotate_angle = allowed;
    return true;
}

void TestDialog::on_move(int reason, Options* tool) {
    // In this mode no line has been picked, so there is nothing to move.
    if (m_no_selection) return;
    if (reason == MANIP_DRAG_BEGUN) return on_activated(reason, tool);
    if (reason == MANIP_DRAG_ENDED) return ERROR_lprintf("\nDRAG_END\n");
    if (reason == MANIP_DRAGGED) ERROR_lprintf("DRAG_MOVE\n");
    if (reason == MANIP_SNAP_DRAGGED) ERROR_lprintf("SNAP_DRAG_MOVE\n");
    if (tool != &m_first && tool != &m_second) ERROR_internal(source, __LINE__, "Invalid data in move_cb");

    const bool limited = limit(tool);
    if (!limited) {
        // The first tool holds end 0 and the second end 1; the check above guarantees that it is
        // one of the two.
        const int own = tool == &m_second, other = !own;
        std::array<Point3, 2> ends = m_line.ask_ends();
        if (tool->current_handle_type < MANIP_HANDLE_ROTATE_X) {
            // A translation moves the tool's own end, and the other keeps its place.
            ends[own] = tool->origin;
        } else {
            m_saved_matrix = tool->matrix;
            // Worked out anew from the end stored at Apply, so the steps of a drag do not build on
            // each other's result.
            ends[other] = map12(Point3() + m_work_ends[other] * tool->matrix);
        }
        move_line(ends);
    }
    // Both are updated when two tools are shown or the origin is fixed. A limited tool is updated
    // in any case, since limit() has changed its fields.
    for (Options* one : {&m_first, &m_second})
        if (m_two_tools || m_first.origin_fixed || (limited && one == tool)) MANIP_update_anim_object(one);
}

}  // namespace

// The dialog object is destroyed before the handler runs, so its clean-up is done by the time the
// error is passed on.
void MANIP_test(int) try { TestDialog().run(); } catch (const QDS::Error::Exception&) {
    ERROR_rethrow_severe(source);
}
