// What a caller tells the coordinate-system constructor, and what it gets back.
#pragma once
#include <array>
#include <string>

#include "corebase/om.h"
#include "numerix/vec3.h"
#include "spacework/so_update_option.h"

struct QDUI_selection_s;
struct UI_DIRR_options_s;
struct UI_POINT_options_s;
struct UI_XFORM_frame_s;

enum UI_XFORM_base_method_t : int {
    UI_XFORM_METHOD_Dynamic,
    UI_XFORM_METHOD_Inferred,
    UI_XFORM_METHOD_OriginXY,
    UI_XFORM_METHOD_XY,
    UI_XFORM_METHOD_XYOrigin,
    UI_XFORM_METHOD_ZXOrigin,
    UI_XFORM_METHOD_ZYOrigin,
    UI_XFORM_METHOD_ZX,    // Z-axis, X-point
    UI_XFORM_METHOD_CSYS,  // of an object
    UI_XFORM_METHOD_PointCurve,
    UI_XFORM_METHOD_PlaneVector,
    UI_XFORM_METHOD_PlaneXPoint,
    UI_XFORM_METHOD_ThreePlanes,
    UI_XFORM_METHOD_AbsoluteCSYS,
    UI_XFORM_METHOD_CSYSView,
    UI_XFORM_METHOD_OffsetCSYS,
    UI_XFORM_METHOD_PlaneYaxisPoint,
    UI_XFORM_METHOD_PQR,
    UI_XFORM_METHOD_EulerTaitBryanAngles,
    UI_XFORM_METHOD_Fixed,  // these two only show in other dialogs, for what can't be entered there
    UI_XFORM_METHOD_Constructed,
    UI_XFORM_NUM_METHODS
};

enum UI_XFORM_csys_type_e { UI_XFORM_cartesian = 1, UI_XFORM_cylindrical = 2, UI_XFORM_spherical = 4 };
enum UI_XFORM_associativity_e { UI_XFORM_associative = 0, UI_XFORM_coordinates_only = 1 };
enum UI_XFORM_interpart_e {  // the last two put each pick to the interpart filter
    UI_XFORM_no_interpart = 0,
    UI_XFORM_interpart_unlinked = 1,
    UI_XFORM_interpart_as_toggled = 2,
    UI_XFORM_interpart_linked = 3
};

using UI_XFORM_filter_t = int (*)(tag_t* object, int type_and_subtype[2], void* data, QDUI_selection_s* selection);

// UI_XFORM_init_options also fills `part` and `datum_scale`.
struct UI_XFORM_options_s {
    QDS::Math::Point3 origin{};  // these three are written by OK, in the space of `part`
    QDS::Math::Vector3 x_axis{1, 0, 0}, y_axis{0, 1, 0};
    double scale = 1;                                      // for the dialog
    std::string cue = "Select CSYS option";                // stands before prompts
    tag_t part = NULL_TAG;                                 // objects are made in the part that owns this one
    SO_update_option_t update_option = SO_after_modeling;  // of all that is made
    UI_XFORM_frame_s* callback_frame = nullptr;            // the running one, while point_callback is called
    tag_t csys = NULL_TAG;                                 // to be edited

    // The formulas of Offset CSYS, and the scalars behind them.
    std::string delta_x = "0", delta_y = "0", delta_z = "0", angle_x = "0", angle_y = "0", angle_z = "0";
    std::array<tag_t, 3> delta_scalars{}, angle_scalars{};

    int num_menu_methods = 0;  // the caller's menu, in its order; none for the usual one
    const int* menu_methods = nullptr;
    UI_XFORM_base_method_t method = UI_XFORM_METHOD_Inferred;  // to start with; after OK, the one used
    int num_excluded_methods = 0;
    const int* excluded_methods = nullptr;

    int associativity = UI_XFORM_associative;
    int csys_types = UI_XFORM_cartesian;    // the kinds that are allowed, as bits
    UI_XFORM_filter_t filter_cb = nullptr;  // has the last word on each pick
    void* filter_data = nullptr;            // the frame, when there is none
    // With it the dialog has Apply. In simulation parts it is handed a point at each new coordinate system.
    void (*point_callback)(UI_XFORM_frame_s* frame, tag_t point) = nullptr;
    bool use_component_part = true;               // in context, an occurrence stands for its prototype
    UI_DIRR_options_s* vector_options = nullptr;  // the caller's own, for the constructors that are opened within
    UI_POINT_options_s* point_options = nullptr;
    bool no_drafting_selection = false;

    tag_t edit_reference_csys = NULL_TAG;  // what the edited one was placed from
    int offset_rotation_option = 0;        // an XFORM_rotation_option_e
    double datum_scale = 1;                // for the dialog
    int swap_extract_references = 0;       // before an edit, parents in the same part module give way to their outputs
    std::int64_t selection_scope = 0;      // other than 0: picks begin in the work part only
    tag_t last_csys = NULL_TAG;            // made last, or picked while the method had no use for it
    bool csys_selectable = false;          // CSYS of Object takes coordinate systems too
    int result = -1;                       // the dialog's to set; comes back whatever the response
    int interpart_selection = UI_XFORM_no_interpart;
    bool keep_smart_csys = false;  // the dialog's own object is returned, not a copy
    bool keep_selection_scope = false;
    bool keep_inferred = false;        // else the usual menu starts with Dynamic in its place
    bool intermediate_parent = false;  // an edit clears it where no go-between stands before the parents
    bool plane_only = false;           // starts with Plane, X-axis, Point; without Inferred, PQR and angles
};
