// The working record of one run of the coordinate-system constructor.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "numerix/mtx3.h"
#include "qdutilsint/csys/options.h"
#include "qdutilsint/point/options.h"
#include "qdutilsint/vector/ui_dirr.h"

enum class UI_XFORM_constraint_t {  // what a picked object counts as
    none = 0,
    point = 1,
    line = 2,
    plane = 3,
    vector = 4,
    offset_point = 5,  // a point that goes with a reference coordinate system
    planar_face = 6,
    csys_object = 9,  // whose own coordinate system is taken
    curve = 10,
    absolute = 11,
    view = 12,
    reference_csys = 14,  // to offset or to turn from
    dynamic_csys = 15     // where Dynamic starts
};
constexpr int UI_XFORM_NUM_SLOTS = 3;

enum class UI_XFORM_csys_cond_t {  // how far the constraints have come
    created = 1,                   // there is a transform of them
    complete = 2,
    loaded = 3,  // they are those of the edited coordinate system
    incomplete = 4
};

enum UI_XFORM_reference_t : int { UI_XFORM_FROM_WCS, UI_XFORM_FROM_ABSOLUTE, UI_XFORM_FROM_SELECTED };

// An offset or an angle in the dialog.
class UI_XFORM_field {
public:
    virtual ~UI_XFORM_field() = default;
    virtual std::string AskText() const = 0;
    virtual double AskValue() const = 0;  // in the part's unit, or in degrees
    virtual void SetText(const std::string& formula) = 0;
};

// The handles by which the dialog lets the user drag the coordinate system.
class UI_XFORM_positioning {
public:
    virtual ~UI_XFORM_positioning() = default;
    virtual void UpdateHandles() = 0;
};

struct UI_XFORM_frame_s {
    template <class T> using Three = std::array<T, 3>;

    UI_XFORM_options_s options{};
    bool initialised = false;
    bool block_mode = false;  // it belongs to the constructor's own dialog
    bool editing = false;
    bool edits_in_place = false;  // the dialog puts the transform into the edited object, and OK makes no other
    bool associative = true;      // as the dialog offers it; an edit clears it for what has no parents
    int load_error = 0;           // at which the loading for an edit stopped
    int memory_area = 0;

    // ---- The menu ----
    std::vector<UI_XFORM_base_method_t> menu_methods{};
    std::vector<std::string> menu_names{}, menu_bitmaps{};
    int menu_option = 0;  // the row of the present method
    UI_XFORM_base_method_t start_method = UI_XFORM_METHOD_Dynamic;
    bool withhold_dynamic = false;  // outside the constructor's own dialog

    // ---- Texts ----
    std::string prompt{};
    bool show_prompts = true;
    std::string point_prompt{}, vector_prompt{};  // for the dialog's next point and vector
    std::string creation_text{};                  // how the transform came about
    int temp_group_label = 0;                     // of the present method's temporary graphics

    // ---- Constraints ----
    int num_constraints = 0;  // slots that are filled; there may be gaps
    Three<UI_XFORM_constraint_t> constraint_types{};
    Three<tag_t> constraint_objects{};
    Three<bool> constraint_senses{};  // a line was picked nearer to its start
    UI_XFORM_csys_cond_t creation_state = UI_XFORM_csys_cond_t::incomplete;
    QDS::Math::Point3 pick_position{};  // of the last pick of a curve, in the displayed part

    // ---- What it is placed from ----
    tag_t reference_csys = NULL_TAG;
    tag_t second_reference = NULL_TAG;   // the point or the offset that leads away from it
    QDS::Math::Point3 dynamic_origin{};  // of the reference
    tag_t hidden_csys = NULL_TAG;        // shows a reference that the user can't see
    UI_XFORM_reference_t default_reference = UI_XFORM_FROM_SELECTED;
    UI_XFORM_reference_t offset_reference = UI_XFORM_FROM_ABSOLUTE, euler_reference = UI_XFORM_FROM_WCS,
                         dynamic_reference = UI_XFORM_FROM_ABSOLUTE;

    // ---- The dialog's choices ----
    int csys_type = UI_XFORM_cartesian;
    bool offset_by_point = false;
    int pqr_q_axis = 0;                                  // X, Y or Z;
    Three<int> pqr_r_axis{};                             // for each of these, which of the other two R is towards
    int euler_sequence = 0;                              // an XFORM_euler_sequence_e
    bool reverse_normal = false, plane_flipped = false;  // each turns over the Z of a plane with an axis
    double dynamic_scale = 1;
    QDS::Math::Point3 placement_origin{};  // of Dynamic, in the displayed part
    QDS::Math::Matrix3 placement_matrix{};

    // ---- The dialog's own. It keeps the expressions in step with the fields. ----
    DLG_cb_data_s* dialog = nullptr;
    std::function<void()> reset_dialog{};
    Three<UI_XFORM_field*> delta_fields{}, angle_fields{};
    Three<tag_t> delta_expressions{}, angle_expressions{};
    QDUI_selection_s* link_selection = nullptr;  // whose scope and toggle decide on picks in other parts
    std::unique_ptr<UI_XFORM_positioning> positioning{};
    UI_POINT_options_s point_options{};  // unless the caller brings its own
    UI_DIRR_options_s vector_options{};

    // ---- The result ----
    tag_t xform = NULL_TAG;
    tag_t edited_xform = NULL_TAG;  // is replaced, but never deleted
    tag_t csys = NULL_TAG;
    std::function<void(UI_XFORM_frame_s*, tag_t csys)> csys_callback{};  // after each creation
    std::vector<tag_t> held{};  // internal objects that were given or made; those that nothing uses go with the frame
};
