// "Datum Axis": an axis along a curve or a datum, through a bore, or from a curve onto another object.
#include "featureops/datum_axis.h"
#include "application/command.h"
#include "application/links/unfollowed.h"
#include "corebase/raise_if.h"
#include "modelaid/px.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/information/datum_constraints.h"
#include "qdutilsint/information/datum_directions.h"
#include "tracer/datum_vectors.h"
#include "tracer/evc.h"
#include "undoledger/undo.h"
#include "viewkit/shown.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/gestures/gt.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/session/answer.h"
#include "zelt/face_facts.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;

namespace {

// Makes a datum axis from one or two picks: the base it runs along and, for a curve, optionally a
// target it leads to. Every change of the picks runs take_picks, which computes the start point
// and the possible directions and displays them; show_next moves m_index on to another direction.
// On OK, finish takes the direction from ask_direction and creates either an axis that follows the
// picked objects or a fixed one. Point and vectors are held in displayed coordinates until finish
// transforms them.
class DatumAxis {
public:
    DatumAxis();
    ~DatumAxis();
    void run();

private:
    // Asked in two places: admits uses it for a first pick, and take_picks for an object that
    // became the first because the one before it was unpicked.
    static bool can_be_base(tag_t object) {
        return is_datum(object) || EVC_ask_curve_type(object) || ask_place_on_axis(object);
    }
    bool admits(const SEL_selected_object_s& object) const;
    void take_picks();
    void show_next();
    bool finish() const;

    tag_t base() const { return m_picks.selected.empty() ? NULL_TAG : m_picks.selected.front().tag; }
    // The last of several picks. Since admits refuses a third, that is the second one.
    tag_t target() const { return m_picks.selected.size() > 1 ? m_picks.selected.back().tag : NULL_TAG; }
    static bool is_datum(tag_t object) {
        const int type = RM_ask_entity_type(object);
        return type == RM_datum_axis || type == RM_datum_plane;
    }
    // Empty for a face whose form is not recognized, and for a form that has no axis.
    static std::optional<Zelt::Frame> ask_place_on_axis(tag_t face) {
        const auto form = Zelt::form(PX_ask_seen_shape(face));
        return form ? Zelt::place_on_axis(*form) : std::nullopt;
    }
    static const RM_entity* ask_own(tag_t object) {  // of the work part, or null
        const auto* entity = PART_ask_shown<RM_entity>(object);
        return OM_ask_object_tag(entity ? entity->GetPart() : nullptr) == CONTEXT_ask_work_part() ? entity : nullptr;
    }
    std::optional<Vector3> ask_direction() const;

    QDUI_selection_s m_picks;
    Point3 m_point;
    Vector3 m_vectors[DATUM_vector_count];  // of a datum or a bore only the first two
    // Index into m_vectors of the direction that OK will use, as long as there is no target.
    int m_index = 0;
};

DatumAxis::DatumAxis() {
    // The filter is coarse and lets every edge and face through; admits then decides by geometry
    // and by what is already picked.
    m_picks.filter = {{RM_solid, RM_any_subtype, SEL_any_edge},
                      {RM_solid, RM_any_subtype, SEL_any_face},
                      {RM_line},
                      {RM_arc},
                      {RM_conic},
                      {RM_spline},
                      {RM_datum_axis},
                      {RM_datum_plane}};
    m_picks.filter_procedure = [this](SEL_selected_object_s* object, auto*) { return admits(*object); };
    m_picks.callback = [this](auto*, auto*) { take_picks(); };
}
DatumAxis::~DatumAxis() {
    b609();
    SEL_free_list(&m_picks.selected);
}

// Only an axis that begins on a curve can lead to something else.
bool DatumAxis::admits(const SEL_selected_object_s& object) const {
    // What is already picked must stay admissible, or it could not be unpicked.
    if (m_picks.selected.find(object.tag)) return true;
    if (!base()) return can_be_base(object.tag) || SEL_refuse("it has no axis");
    // A second pick needs a base with a curve type, so after a datum or a bore nothing more can be
    // added.
    return !target() && EVC_ask_curve_type(base());
}

void DatumAxis::take_picks() {
    // The vectors are about to be replaced, so an index reached with "Next Direction" for the
    // former pick no longer applies.
    m_index = 0;
    if (base() && !can_be_base(base())) SEL_free_list(&m_picks.selected);  // a face, whose curve was unpicked
    if (!base()) return b609();
    if (is_datum(base())) return DATUM_display_datum_direction(base(), &m_point, m_vectors);
    if (const auto place = ask_place_on_axis(base())) {
        m_point = Math::to_point(place->origin);
        // A bore offers its axis in both senses. Starting at index 1 lets show_next come round to
        // 0, the z direction, so the first display takes the same path as the button.
        m_vectors[0] = Math::to_vector(place->z);
        m_vectors[1] = -m_vectors[0];
        m_index = 1;
        return show_next();  // the first
    }
    const SEL_selected_object_s& pick = m_picks.selected.front();
    const bool halfway = pick.from_list;
    // A pick from a list has no point on the curve, so the middle stands in for it: parameter 0.5.
    // Otherwise the parameter comes from where the user clicked.
    const double parameter = halfway ? 0.5 : *em17a(base(), pick.point);
    // With a target the index is passed by value and stays as it is; without one it is passed by
    // address, and the call may choose another direction.
    if (target())
        DATUM_erase_disp_proj_vectors(base(), target(), halfway, nullptr, parameter, &m_point, m_vectors, m_index);
    else
        DATUM_calc_and_display_vectors(base(), halfway, parameter, &m_point, m_vectors, &m_index);
}

void DatumAxis::show_next() {
    // A copy that the call may change; only m_index counts afterwards.
    int follower = m_index;
    // Datums and bores have no curve type and cycle through the two vectors they filled; curves
    // cycle through their Frenet vectors.
    if (!EVC_ask_curve_type(base()))
        DATUM_cycle_datum_direction(&m_point, m_vectors, &m_index, &follower);
    else
        DATUM_cycle_frenet_vectors(nullptr, base(), &m_point, m_vectors, &m_index);
}

std::optional<Vector3> DatumAxis::ask_direction() const {
    // With a target the stored vectors are not used: the direction is worked out again from the
    // start point, and is empty if none leads to the target.
    if (target()) return DATUM_ask_proj_from_point(m_point, target());
    return base() ? std::optional(m_vectors[m_index]) : std::nullopt;
}

bool DatumAxis::finish() const {
    const auto direction = ask_direction();
    // Empty for two reasons that the message tells apart: a target that cannot be reached from the
    // base, or no base at all.
    if (!direction) {
        mtErrorDialog("Datum Axis",
                      {base() ? "No direction leads there." : "Select an edge, a curve, a bore or a datum."});
        return false;
    }
    // From here on base() is set, since without it there would have been no direction.
    const auto *from = ask_own(base()), *to = ask_own(target());
    // The part may stand in several places. What it is to follow was picked in one of them, and both ends in the same.
    const bool follows = from && (!target() || (to && DSS_locate(base()).component == DSS_locate(target()).component));
    // An axis that follows is defined in its part's own coordinates, so the placement in which the
    // base is seen is undone. With a component shown 100 further along X, a point seen at X 130
    // becomes 30. A fixed axis goes from displayed to work space instead.
    const Math::Transform to_part = follows ? PX_ask_seen_transform(base()).inverse()
                                            : CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space);
    const Point3 point = to_part(m_point);
    const Vector3 along = to_part(*direction);
    // Opened only after the picks have been checked. Each way out before keep, whether the return
    // below or a raised error, takes back what was made.
    UNDO_change change("Datum Axis");
    std::string reason;
    if (!follows) {
        RM_create_entity(CONTEXT_ask_work_part(), *Zelt::datum_axis(to_zelt(point), to_zelt(along)));
    } else if (!DATUM_following_axis::Create(from, to_zelt(point), to_zelt(along), to, &reason)) {
        mtErrorDialog("Datum Axis", {reason});
        return false;
    }
    // The update comes before keep, so an axis that fails to update does not stay.
    ERROR_raise_if(UPDATE_do_update());
    change.keep();
    if (follows) return true;
    // A fixed axis was made although objects were picked, so the user is told that it will not
    // follow them.
    std::vector<tag_t> picked{base()};
    if (target()) picked.push_back(target());
    UI_print(describe_unfollowed("The axis", picked, "along"));
    return true;
}

void DatumAxis::run() {
    mtDialogExtended("Select an edge, a curve, a bore or a datum; then, if you like, what the axis leads to",
                     "Datum Axis",
                     {{MT_SELECTION, "", &m_picks},
                      {MT_BUTTON, "Next Direction", MT_on(MT_ACTIVATED, [this](auto*, auto*) { show_next(); }),
                       MT_enabled_if([this] { return base() && !target(); })},
                      {MT_BUTTON, "List Constraints", MT_on(MT_ACTIVATED, [](auto*, auto*) { datum_info_lister(1); })},
                      SEL_start_with_preselected(&m_picks),
                      {MT_OK_CB, [this](auto*, auto*) { return finish(); }}});
}

const Command command{
    {.name = "Datum Axis",
     .menu = "Insert",
     .help = "Makes an axis along an edge, a curve or a datum, or through a bore. Within the work part it follows.",
     .obstacle = needs_work_part,
     .run = [] { DatumAxis().run(); }}};

}  // namespace
