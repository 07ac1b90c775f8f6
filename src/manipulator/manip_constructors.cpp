// A new origin from the point constructor, and a new direction from the vector constructor.
#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "numerix/wcs.h"
#include "qdutilsint/point/ui_point.h"
#include "spacework/dirr.h"
#include "src/manipulator/manip_private.h"
#include "undoledger/undo.h"

using QDS::Math::Point3, QDS::Math::Vector3;
using Options = MANIP_options_s;

namespace {
// Only the numbers are wanted: the part keeps nothing of what a constructor makes. Nor would it keep what the client
// makes of a value typed meanwhile, so the fields are away.
class Constructing {
public:
    // Raises the flag for as long as the object lives. The flag is a reference into the options,
    // so the options must outlive it.
    Constructing(Options* options, bool& flag) : m_options(options), m_flag(flag) {
        m_flag = true;
        if (MANIP__is_created(options)) MANIP__hide_value_gwifs(options->manip_data);
    }
    // The manipulator may have been destroyed or blanked while the constructor was open, so both
    // are asked again; a blanked one gets its fields back when it is shown.
    ~Constructing() {
        m_flag = false;
        if (MANIP__is_created(m_options) && !MANIP__is_blanked(m_options)) MANIP__manage_gwifs(m_options, false, true);
    }

private:
    Options* const m_options;
    bool& m_flag;
    // Lasts until the function that holds this object returns, so results must be read out as
    // plain numbers before then, as both callers do in their return statements.
    const UNDO_change m_trial{"Manipulator", UNDO_hidden};
};

class PressedButton {
public:
    explicit PressedButton(int field) : m_field(field) { enable(false); }
    PressedButton(const PressedButton&) = delete;
    ~PressedButton() { enable(true); }

private:
    void enable(bool on) const {
        // The dialog data is looked up on each call instead of being kept, because the field may
        // have gone by the time the button is enabled again. A field of 0 means there is no
        // button.
        if (DLG_cb_data_s* field = m_field ? MT_gwif_ask_dialog_data(m_field) : nullptr)
            mtChangeItemSensitivity(field, 0, on);
    }
    const int m_field;
};
}  // namespace

// ---- Points ----
static std::optional<Point3> ask_origin(Options* options, bool from_block) {
    // Shared by all manipulators, and changed only after an OK, so cancelling keeps the former
    // choice.
    static UI_POINT_reference_t last_reference = UI_POINT_IN_WORK_PART;
    UI_POINT_options_s points;
    UI_POINT_init_options(&points);
    points.prompt = nat110("Indicate new origin");
    points.coord_reference = last_reference;
    points.creator_flag_a = points.cursor_smart_point = true;
    // The constructor works in work space while the manipulator's origin is in displayed space, so
    // the point is converted here and back again in the return statement.
    CONTEXT_adjust_point(CONTEXT_displayed_space, options->origin, CONTEXT_work_space, points.point);
    points.facet_selection = points.replace_lightweight = options->enable_facet_selection;
    points.filter_cb = options->point_filter_cb;
    points.filter_data = options->point_filter_data;
    points.point_type = UI_POINT_NON_ASSOCIATIVE;
    points.extra_infer_options = options->point_option;
    points.dialog_flag = from_block ? options : nullptr;

    const Constructing constructing(options, options->in_point_dialog);
    bool reset = true;
    int response = MT_CANCEL;
    UI_POINT_construct(&reset, &points, &response);
    if (response != MT_OK) return {};
    last_reference = points.coord_reference;
    return CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)(points.point);
}

static void show_point_dialog(Options* options, bool from_block) {
    const std::optional<Point3> origin = ask_origin(options, from_block);
    // The data is tested after the dialog, during which it may have been freed.
    if (!origin || !options->manip_data) return;
    options->origin = *origin;
    MANIP_update_anim_object(options);
    MANIP__tell(options, MANIP_MOVED);
}

void MANIP_show_point_dialog(Options* options) { show_point_dialog(options, false); }
void MANIP_showPointDialogFromBlock(Options* options) { show_point_dialog(options, true); }

// Opens the constructor here if the client wishes; otherwise it ends the event loop of the
// client's dialog with a response that tells it to act. Without a dialog nothing happens.
void MANIP__on_point_button(Options* any) {
    Options* options = MANIP__ask_active(any);
    if (options->launch_point_dialog) return MANIP_show_point_dialog(options);
    if (options->dialog_data) mtEndEventLoop(options->dialog_data, MANIP_point_response);
}

void MANIP__point_dialog_cb(QDUI_selection_s* selection) {
    MANIP__on_point_button(static_cast<Options*>(selection->application_data));
}

// ---- Vectors ----
static std::optional<Vector3> ask_direction(Options* options) {
    const MANIP_data_s* data = options->manip_data;
    const int type = data->current_handle_type;
    UI_DIRR_options_s vectors;
    UI_DIRR_init_options(&vectors);
    vectors.prompt = nat110("Define new direction vector");
    vectors.facet_selection = vectors.replace_lightweight = options->enable_facet_selection;
    vectors.associativity = UI_DIRR_NON_ASSOCIATIVE;
    const Vector3 present =
        MANIP__has_direction(type) ? mapvaw(TRIAD_axis(data->anim_obj.matrix, MANIP_ask_axis(type))) : vectors.values;

    // Declared before the next guard and so destroyed after it: the fields are managed again
    // first, and only then is the button enabled.
    const PressedButton button(data->vector_gwif);
    const Constructing constructing(options, options->in_vector_dialog);
    // An OK that yields no direction asks again, starting from the present direction; any other
    // response leaves the loop with an empty result.
    for (int response = MT_OK; response == MT_OK;) {
        vectors.values = present;
        const tag_t direction = UI_DIRR_construct(&vectors, &response);
        if (direction && response == MT_OK) return DIRR_ask_direction(direction);
    }
    return {};
}

void MANIP_show_vector_dialog(Options* options) {
    // The active manipulator is asked for only after the dialog has closed, so it is the one
    // active at that moment that is aligned.
    if (const std::optional<Vector3> direction = ask_direction(options))
        MANIP__align(MANIP__ask_active(options), *direction);
}

void MANIP__on_vector_button(Options* any) {
    Options* options = MANIP__ask_active(any);
    if (options->launch_vector_dialog) return MANIP_show_vector_dialog(options);
    if (options->dialog_data) mtEndEventLoop(options->dialog_data, MANIP_vector_response);
}
