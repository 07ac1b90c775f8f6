// The point that the dialog "Point" is making. Each thing that the user gives runs the library's step for it, so the
// frame always holds a point that is up to date with the dialog, or none.
#pragma once
#include <map>
#include <memory>
#include <string>

#include "modelstore/entry_unit.h"
#include "qdutilsint/point/steps.h"
#include "qdutilsint/vector/ui_dirr.h"

class PointDefinition {
public:
    PointDefinition(UI_POINT_frame_s& frame, int scope);
    ~PointDefinition();
    PointDefinition(const PointDefinition&) = delete;

    QDUI_selection_s& selection() { return m_selection; }
    std::function<void()> on_change;  // after each gesture

    UI_POINT_base_method_t method() const { return m_method; }
    bool awaits_guide() const { return m_awaits == Awaits::guide; }
    std::vector<tag_t> parents() const;  // what the point so far was taken from
    std::vector<tag_t> guides() const;   // the vector or the curve of its offset
    bool can_follow() const;             // else the point so far will stay where it is
    void draw();                         // its marker, and the cone head of that offset

    void leave_deleted_point();  // before anything else: somebody may have deleted the edited one

    // What the user does. Texts are in the frame's fields by then. These throw what is wrong with them.
    void start(DLG_cb_data_s* dialog);
    void choose_method(UI_POINT_base_method_t method);
    void take_coordinates();
    void take_reference();  // the coordinates are shown anew, and an offset turns with it at its length
    void take_parameters();
    void take_parm_mode();  // the place on the curve stays, and is shown anew
    void take_expression(const std::string& name);
    void take_offset_method();
    void take_offset();
    void take_curve_length();
    void take_curve_offset_kind();
    void ask_for_guide();
    void construct_guide();  // in the dialog "Vector"
    void take_associative(bool associative);
    void finish();  // refuses while something is missing

private:
    enum class Awaits { first, second, guide };  // which of the method's objects, or that of the offset

    bool wants_links() const;  // to what is picked in other parts
    bool is_elsewhere(tag_t object);
    void wait();
    void wait_for_end();
    void wait_for_vector();
    UI_DIRR_options_s ask_vector_options() const;
    void take_gesture(QDUI_DIALOG_PICK_CB_s* pick);
    void take_pick(QDUI_DIALOG_PICK_CB_s* pick);
    void keep_expressions(const std::array<tag_t, 3>& own);
    void take_pick_or_stay(QDUI_DIALOG_PICK_CB_s* pick);
    void take_end(tag_t point);
    void take_vector(tag_t vector);
    void take_guide(tag_t guide);
    void take_curve(QDUI_DIALOG_PICK_CB_s* pick);
    void put_offset();
    void convert_offset();  // after another reference, which may have another unit
    void drop_offset();     // the point so far is its base again
    void make_base(const std::function<void()>& steps);
    void run_parameter_step();
    void keep_place_on_face();
    void remake_by_parameters();
    void remember_place();
    void complete();
    void hand_over();
    void keep_edited();
    void delete_point();
    void forget_point();  // and the picks that have led to it
    void show_base();
    tag_t base() const { return m_frame.offset_base ? m_frame.offset_base : m_frame.pt_tag; }

    UI_POINT_frame_s& m_frame;
    tag_t m_part_of_offset = UI_POINT__ask_reference_part(&m_frame);  // in whose unit its three numbers are typed
    const QDS::Part::Unit::EntryUnit m_length_unit, m_angle_unit;
    UI_POINT_base_method_t m_method = m_frame.method;  // the steps change the frame's as they like
    QDUI_selection_s m_selection;
    Awaits m_awaits = Awaits::first;
    bool m_changed = false;
    bool m_parameters_refused = false;
    struct {
        UI_POINT_parm_mode_t mode;
        std::string text;
    } m_place;  // on a curve, as the user gave it: it comes back with its terms

    struct Share {  // U or V of an edited point on a face
        tag_t expression = NULL_TAG;
        std::string formula{}, shown{};  // another number is shown where the face has been cut since
        bool is_left(tag_t now, const std::string& text) const {
            return expression && now == expression && text == shown;
        }
    } m_own_u, m_own_v;

    UI_POINT_offset_method_t m_offset_method = m_frame.offset_method;  // as it was chosen last
    std::map<UI_POINT_offset_method_t, tag_t> m_guides;
    bool m_typed = false;                   // the base was given by coordinates alone
    bool m_length_typed = m_frame.editing;  // of an offset along a curve; else that takes the whole of it
    bool m_offset_given = false;            // by the user, in this dialog
    bool m_end_lacks_link = false;          // it was picked in another part for a fixed point
    const int m_last_member;                // of the part, before anything was tried
    const int m_drawn;                      // the label of temporary graphics
    // Finds the two points between which the point lies.
    std::unique_ptr<UI_POINT_frame_s, void (*)(UI_POINT_frame_s*)> m_ends{nullptr, UI_POINT_free};
    // Finds the vector of the offset.
    std::unique_ptr<UI_DIRR_frame_s, void (*)(UI_DIRR_frame_s*)> m_vectors{nullptr, UI_DIRR_free};
};
