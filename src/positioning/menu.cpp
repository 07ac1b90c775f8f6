// The Positioning dialog: adds dimensions to a feature one by one, until its place is fixed.
#include <array>
#include <utility>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "dimplacer/rpo.h"
#include "featurecore/iset.h"
#include "featureops/type_rules.h"
#include "modelstore/context.h"
#include "numerix/arrays.h"
#include "numerix/wcs.h"
#include "qdutilsint/legacy/references.h"
#include "qdutilsint/positioning/positioning.h"
#include "undoledger/undo.h"
#include "viewkit/dss_temp.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/status.h"
#include "widgetry/gestures/gt.h"

using namespace QDS;

// Runs the dialog that fixes the place of the global feature, one dimension after another.
// create_rpo_dim_menu prepares the matrix and hands over to PositioningMenu::run, which in each
// round shows the status, gets a response from the user or from the state of the feature, and acts
// on it. A new dimension goes through add_dimension, which sets an undo mark before make_dimension
// picks, checks and asks for the value; taking back returns to these marks. The matrix belongs to
// the caller and changes in place when the user tells the horizontal direction.
bool show_rpo_position_status(FEATURE_RECORD* feature) {
    if (!RPO_can_be_positioned(feature)) return false;
    const bool is_sketch = MODL_ask_rules(feature).is_sketch();
    const char* text = is_sketch ? "Sketch position is fully specified" : "Feature position is fully specified";
    const int status = rpo_ask_constrained(feature);
    if (status == RPO_overspecified)
        text = is_sketch ? "Sketch position is overspecified" : "Feature position is overspecified";
    if (status == RPO_underspecified)
        text = is_sketch ? "Sketch position is underspecified" : "Feature position is underspecified";
    MT_show_state(nat110(text));
    return true;
}

namespace {

// Several methods share a kind, four of them RPO_kind_perpendicular. They differ by mode while
// picking and by method in the checks and the value.
struct Method {
    const char *label, *icon;
    int kind;
    RPO_method_e method;
    RPO_create_option_t mode;
};
constexpr std::array<Method, 9> methods{{
    {"Horizontal", "rpodim_horizontal", RPO_kind_horizontal, RPO_horizontal, RPO_create_distance},
    {"##14Vertical", "rpodim_vertical", RPO_kind_vertical, RPO_vertical, RPO_create_distance},
    {"##03Parallel", "parallel_dim", RPO_kind_parallel, RPO_parallel, RPO_create_distance},
    {"Perpendicular", "perpendicular_dim", RPO_kind_perpendicular, RPO_perpendicular, RPO_create_distance},
    {"Parallel at a Distance", "par_at_distance_dim", RPO_kind_perpendicular, RPO_parallel_at_distance,
     RPO_create_parallel_at_distance},
    {"##11Angular", "angular_dim", RPO_kind_angular, RPO_angular, RPO_create_distance},
    {"Point onto Point", "point_onto_point", RPO_kind_parallel, RPO_point_onto_point, RPO_create_point_onto_point},
    {"Point onto Line", "point_onto_line", RPO_kind_perpendicular, RPO_point_onto_line, RPO_create_point_onto_line},
    {"Line onto Line", "line_onto_line", RPO_kind_perpendicular, RPO_line_onto_line, RPO_create_line_onto_line},
}};
// A button's response is this plus its index in methods: Angular, at index 5, answers
// RESPONSE_GIVEN + 5, and run subtracts it again.
constexpr int first_method = RESPONSE_GIVEN;

// Which way is horizontal, while the objects of a dimension are picked.
class HorizontalMark {
public:
    HorizontalMark() = default;
    ~HorizontalMark() {
        b609();
        DSS_TEMP_delete_by_label(m_label);
    }
    // A copy would delete the same label a second time.
    HorizontalMark(const HorizontalMark&) = delete;
    int label() const { return m_label; }  // for what the pick of the reference draws
    static void show(const Math::Point3& at, const Math::Vector3& direction) {
        Math::Point3 seen_at;
        Math::Vector3 seen;
        CONTEXT_adjust_point(CONTEXT_work_space, at, CONTEXT_displayed_space, seen_at);
        CONTEXT_adjust_direction(CONTEXT_work_space, direction, CONTEXT_displayed_space, seen);
        b601(seen_at, seen);
    }

private:
    const int m_label = DSS_TEMP_new_label();
};

// While the user is asked, the work coordinate system lies in the feature's plane. No part is changed by that, and no
// update sees it: some measures look to the system.
class WcsInPlane {
public:
    WcsInPlane(const Math::Point3& origin, const double* matrix) {
        const Math::Matrix3 axes{Math::read_vector(matrix), Math::read_vector(matrix + 3),
                                 Math::read_vector(matrix + 6)};
        CONTEXT_adjust_point(CONTEXT_work_space, origin, CONTEXT_displayed_space, wcs.origin);
        CONTEXT_adjust_matrix(CONTEXT_work_space, axes, CONTEXT_displayed_space, wcs.axes);
        wcs.csys = NULL_TAG;
    }
    ~WcsInPlane() { wcs = m_before; }
    WcsInPlane(const WcsInPlane&) = delete;

private:
    // Initialised before the constructor's body overwrites the global wcs, so it holds the former
    // one. Nested objects of this class must end in reverse order, as they do in scopes.
    const WCS_s m_before = wcs;
};

class PositioningMenu {
public:
    PositioningMenu(MODL_feature* feature, bool creating, double* matrix, const double* origin)
        : m_feature(feature), m_creating(creating), m_matrix(matrix), m_origin(Math::read_point(origin)) {
        if (creating) blank_rpo_dim(RPO_show, feature);
    }
    ~PositioningMenu() {
        // Only drops the marks. Undoing is the work of take_last_back, so the dimensions still on
        // the list stay.
        for (const int mark : m_marks) UNDO_QD_delete_mark(mark);
        if (m_creating) blank_rpo_dim(RPO_hide, m_feature);
        FREC_set_global_feature_record(m_feature);
    }
    PositioningMenu(const PositioningMenu&) = delete;

    int run(int* error) {
        while (true) {
            show_rpo_position_status(m_feature);
            tell_place();
            bool automatic = false;
            const int response = ask_response(&automatic);
            if (response == RESPONSE_OK) {
                // A feature that isn't being created is not moved here. For a new one, a failed
                // move keeps the loop going unless it has set error.
                if (!m_creating || move(automatic, error)) return response;
            } else if (response == RESPONSE_BACK) {
                // Back takes away one dimension per round and leaves the menu once none of this
                // call is left.
                if (m_marks.empty()) return response;
                take_last_back();
            } else if (response == RESPONSE_CANCEL) {
                const bool feature_stays = !m_creating || m_positioned == MODL_by_curves;  // else it is given up, too
                if (feature_stays && !m_marks.empty())
                    mtStatusAreaImmediate(nat110("The new positioning dimensions were taken back"));
                while (!m_marks.empty()) take_last_back();
                return response;
            } else if (response >= first_method) {
                // Back and refusals from a pick are only remembered in m_last, and the next round
                // decides what follows; Cancel or an error ends the menu.
                const int outcome = m_last = add_dimension(methods[response - first_method], error);
                if (*error || outcome == RESPONSE_CANCEL) return outcome;
            }
        }
    }

private:
    // It goes there only in the end.
    void tell_place() {
        const std::string place = RPO_describe_place(m_feature);
        // The exchange stores the new text and gives the old one, so an unchanged place isn't told
        // again in the next round.
        if (std::exchange(m_told_place, place) != place && !place.empty())
            MT_create_nonmodal_message(m_feature->GetUserObjectName(), {place});
    }

    // For a new feature placed by its rims, the first round gives first_method without a dialog.
    // Once a mark exists the answer is RESPONSE_OK, and Back from the pick becomes Back from the
    // menu. automatic is set when a new feature is no longer underspecified, and move needs to
    // know that.
    int ask_response(bool* automatic) const {
        if (!m_creating || rpo_ask_constrained(m_feature) == RPO_underspecified) {
            if (m_positioned != MODL_by_rims) return ask_method();  // those have only one way to go
            if (!m_marks.empty()) return RESPONSE_OK;
            return m_last == RESPONSE_BACK ? m_last : first_method;  // what was refused is asked for again
        }
        *automatic = true;
        if (m_positioned == MODL_by_curves) return m_marks.empty() ? RESPONSE_CANCEL : RESPONSE_OK;
        mtStatusAreaImmediate("");
        return RESPONSE_OK;
    }

    int ask_method() const {
        std::vector<int> offered;
        // An offered method keeps its index in methods when others are left out, since the
        // callback sends back i and not the position in the list.
        for (int i = 0; i < static_cast<int>(methods.size()); ++i)
            if (m_positioned == MODL_by_curves || !RPO_joins_lines(methods[i].method)) offered.push_back(i);
        MT_items items;
        for (const int i : offered)
            items.push_back(
                {MT_BUTTON, nat110(methods[i].label), MT_attribute(MT_BITMAP, methods[i].icon),
                 MT_on(MT_ACTIVATED, [i](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, first_method + i); })});
        items.push_back({MT_BUTTON, nat110("Reverse Normal"), MT_attribute(MT_SENSITIVE, false)});  // of features from
                                                                                                    // a library, only
        items.push_back({MT_BACK_CB, [](auto*, auto*) {}});
        const WcsInPlane in_plane(m_origin, m_matrix);
        const int answer = mtDialogExtended(nat110("Choose Positioning method"), nat110("Positioning"), items);
        mtStatusAreaImmediate("");
        constexpr int to_response = 5;
        // Negative answers are shifted to response codes, so -3 becomes 2; the answer of a button
        // is one already.
        return answer < 0 ? answer + to_response : answer;
    }

    // A position that can't be had is told, and the user goes on; what has ended the menu by itself is taken back.
    // Where there is nothing to take back, the error ends the menu.
    bool move(bool automatic, int* error) {
        const int failure = move_rpo_feature(m_feature);
        // Picks and checks ask for the global feature record, so it is set again before the menu
        // goes on.
        FREC_set_global_feature_record(m_feature);
        if (failure && automatic && m_marks.empty()) *error = failure;
        if (!failure || *error) return true;
        mtErrorDialog(nat110("Positioning"), {ERROR_decode(failure)});
        // Without this the feature would still not be underspecified, and the next round would end
        // by itself with the same failure.
        if (automatic) take_last_back();
        return false;
    }

    // Needs at least one mark. The undo comes first, while the mark still exists.
    void take_last_back() {
        UNDO_QD_undo_to_mark(m_marks.back());
        UNDO_QD_delete_mark(m_marks.back());
        m_marks.pop_back();
    }

    // RESPONSE_OK when there is one more.
    int add_dimension(const Method& method, int* error) {
        // Set before anything is made, so that a half-made dimension can be undone as well.
        m_marks.push_back(UNDO_QD_set_mark(UNDO_hidden, "Positioning Dimension"));
        const int response = make_dimension(method, error);
        if (response != RESPONSE_OK) take_last_back();
        return response;
    }

    // The rows of the matrix are x, y and the tool's direction. RESPONSE_GIVEN once x is known.
    int ask_horizontal(int* error) {
        // In the caller's array x starts at element 0, y at 3 and z at 6, so the menu below writes
        // the direction straight into it.
        double *const x = m_matrix, *const y = x + 3, *const z = y + 3;
        int response = RESPONSE_CANCEL;
        const WcsInPlane in_plane(m_origin, m_matrix);
        const tag_t reference = UI_MODL_dref_sel_menu(MODL_dref_of_feature, z, x, &response, error);
        if (*error || response != RESPONSE_GIVEN) return response;
        // Keeps the axes right-handed: z = (0, 0, 1) and x = (0, 1, 0) give y = (-1, 0, 0).
        Math::write(VEC3_cross(Math::read_vector(z), Math::read_vector(x)), y);
        m_horizontal = Math::read_vector(x);
        m_reference = reference;
        return response;
    }

    int make_dimension(const Method& method, int* error) {
        // m_horizontal is kept for the later dimensions, so a Horizontal followed by a Vertical
        // asks for the direction only once.
        const bool needs_horizontal =
            method.kind <= RPO_kind_vertical && m_positioned == MODL_by_centre && !RPO_ask_horizontal(m_feature);
        tag_t dimension = NULL_TAG;
        int response = RESPONSE_BACK;
        {
            const HorizontalMark mark;
            if (needs_horizontal && !m_horizontal) {
                // What the menu for the reference draws goes under the mark's label and vanishes
                // with the mark at the end of the block.
                const DSS_TEMP_label drawing(mark.label());
                if (const int answer = ask_horizontal(error); *error || answer != RESPONSE_GIVEN) return answer;
            }
            if (needs_horizontal) mark.show(m_origin, *m_horizontal);
            // Ends with the block, so the former coordinate system is back before the dimension is
            // checked and driven.
            const WcsInPlane in_plane(m_origin, m_matrix);
            response = pick(method, &dimension);
        }
        // RESPONSE_OK without a dimension keeps its mark in add_dimension, and by that mark
        // ask_response knows that a groove is finished.
        if (response != RESPONSE_OK || !dimension) return response;  // a groove may stay where it is

        if (needs_horizontal)
            TAG_ask<RPO_dimension>(dimension)->SetHorizontal(*m_horizontal, PART_ask_shown<RM_entity>(m_reference));
        tag_t objects[2];
        bool tool_flags[2];
        int fault = 0;
        check_rpo_dim_entity(m_creating, RPO_ask_parms(method.method), dimension, objects, tool_flags, true, &fault);
        // After -1 check_rpo_dim_entity has explained the case itself, so only positive codes get
        // a dialog. Either way add_dimension undoes the dimension.
        if (fault > 0) {
            gt311(dimension);
            mtErrorDialog(nat110("Positioning"), {ERROR_decode(fault)});
            gt310(dimension);
        }
        if (fault) return refused;
        EXP_generic* expression = nullptr;
        ask_rpo_dim_value(m_feature, RPO_create_value, RPO_is_onto(method.method), dimension, tool_flags[0],
                          &expression, &response, error);
        if (*error || response != RESPONSE_GIVEN) return response;
        TAG_ask<RPO_dimension>(dimension)->Drive(expression);
        // RESPONSE_GIVEN becomes RESPONSE_OK, because add_dimension takes back after any other
        // response.
        return RESPONSE_OK;
    }

    int pick(const Method& method, tag_t* dimension) const {
        // A rim of the feature serves as the tool without a pick only for a new feature that is
        // placed by its centre and is no instance.
        const bool auto_tool = m_creating && m_positioned == MODL_by_centre && !ISET_is_an_instance_frec(m_feature);
        int response = RESPONSE_BACK;
        try {
            create_rpo_dim_of_kind(m_positioned == MODL_by_rims ? RPO_create_groove : method.mode, method.kind,
                                   auto_tool, NULL_TAG, nullptr, dimension, &response);
        } catch (const Error::Exception& exception) {
            // The exception ends here as Back, so add_dimension undoes the attempt.
            mtErrorDialog(nat110("Positioning"), {exception.what()});
            return RESPONSE_BACK;
        }
        return response;
    }

    static constexpr int refused = RESPONSE_MENU;  // unlike Back, this leads to the same pick again

    MODL_feature* const m_feature;
    // Read through m_feature, which is declared above and therefore initialised earlier.
    const MODL_positioning_e m_positioned = MODL_ask_rules(m_feature).positioned;
    const bool m_creating;
    double* const m_matrix;
    const Math::Point3 m_origin;
    std::optional<Math::Vector3> m_horizontal{};  // as the user has told it
    tag_t m_reference = NULL_TAG;                 // that turns it
    int m_last = RESPONSE_OK;
    std::string m_told_place;
    std::vector<int> m_marks;  // before each dimension of this call
};

}  // namespace

// Reads only the first two rows. If MTX3_init refuses them, the matrix stays as the caller gave
// it.
static void normalize(double* matrix) {
    Math::Matrix3 axes;
    if (MTX3_init(axes, Math::read_vector(matrix), Math::read_vector(matrix + 3))) Math::write(axes, matrix);
}

void create_rpo_dim_menu(const int* creating, double* matrix, double* origin, int* response, int* error) {
    *error = 0;
    *response = RESPONSE_CANCEL;
    auto* feature = dynamic_cast<MODL_feature*>(FREC_ask_global_feature_record());
    if (!feature)
        ERROR_internal("cre_rpo_dim_menu", __LINE__, "global feature record should not be null during rpo creation");
    if (!RPO_can_be_positioned(feature)) {
        *error = RPO_no_feature;
        return;
    }
    // Must come before the menu, which works on this very array.
    normalize(matrix);
    *response = PositioningMenu(feature, *creating != 0, matrix, origin).run(error);
}
