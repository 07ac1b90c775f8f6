// "Hole": a command that is made of blocks and nothing else.
#include "scriptrec/hole.h"

#include <cmath>
#include <map>
#include <numbers>
#include <optional>
#include <set>

#include "application/blocks/constructed_centre.h"
#include "application/command.h"
#include "application/features/place_axes.h"
#include "application/links/unfollowed.h"
#include "application/units/typed_lengths.h"
#include "corebase/error.h"
#include "dimplacer/rpo.h"
#include "featureops/modl.h"
#include "featureops/placement.h"
#include "featureops/type_rules.h"
#include "modelaid/px.h"
#include "modelstore/behind.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/blocks/enumeration.h"
#include "qdutilsint/blocks/selections.h"
#include "qdutilsint/blocks/specify.h"
#include "scriptrec/expression.h"
#include "scriptrec/rpo_builder.h"
#include "spacework/so.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "viewkit/dss_temp.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/windows/uipos.h"

using namespace QDS;

namespace {

using Method = BLK_SpecifyPoint::Method;

// What the hole is centred on. The hole may cut it away, and then only its body knows it.
class Rim {
public:
    explicit Rim(RM_entity* rim)
        : m_owner(RPO_ask_owner(rim->tag())),
          m_rim(rim),
          m_body(rim->GetWhole()),
          m_id(rim->GetId()),
          m_subtype(static_cast<RM_solid_subtype_e>(rim->GetSubtype())) {}
    const FEATURE_RECORD* owner() const { return m_owner; }
    RM_entity* find() const { return m_body ? RM_establish_piece(m_body, m_id, m_subtype) : m_rim; }

private:
    const FEATURE_RECORD* m_owner;
    RM_entity *m_rim, *m_body;
    std::string m_id;
    RM_solid_subtype_e m_subtype;
};

class HoleDialog {
public:
    HoleDialog();
    ~HoleDialog() { DSS_TEMP_delete_by_label(m_drawn); }
    void run();

private:
    enum Limit { to_depth, through_body };

    void take_face(const SEL_gesture_s& gesture);
    void take_centre(DLG_cb_data_s* dialog, const SEL_gesture_s& gesture);
    void take_constructed_centre(DLG_cb_data_s* dialog);
    Math::Point3 on_face(const Math::Point3& place) const;
    void refresh(DLG_cb_data_s* dialog);
    void draw_rim() const;
    bool goes_along() const;
    std::string remark_on_rim() const;  // where the hole won't go along with it
    std::string make() const;
    void keep_formulas(const MODL_feature& hole) const;
    static void follow(const MODL_feature& hole, const Rim& rim, const RM_entity* face);

    BLK_block<BLK_FaceCollector> m_face_block;
    BLK_block<BLK_SpecifyPoint> m_centre_block;
    BLK_block<BLK_LinearDim> m_diameter, m_depth;
    BLK_block<BLK_Enumeration> m_limit_block;
    BLK_block<BLK_Preview> m_preview;

    tag_t m_face = NULL_TAG;
    std::optional<Math::Point3> m_centre;  // in the displayed part
    tag_t m_rim = NULL_TAG;                // whose centre that is
    TypedPlace m_typed;                    // by formulas that the hole is to keep
    Limit m_limit = to_depth;
    const int m_drawn = DSS_TEMP_new_label();
    const PlaceAxes m_axes;
};

// ---- The blocks ----
// A new pick takes the place of the former one, before the block counts them.
void on_gesture(QDUI_selection_s& selection, std::function<void(DLG_cb_data_s*, const SEL_gesture_s&)> take) {
    selection.callback = [&selection, take, former = selection.callback](DLG_cb_data_s* dialog, auto* pick) {
        SEL_keep_latest(&selection);
        former(dialog, pick);
        take(dialog, selection.gesture);
    };
}

HoleDialog::HoleDialog() {
    m_face_block.set(BLK_FaceCollector::cue, "Select a flat face of the work part");
    QDUI_selection_s& face = BLK_ask_selection(m_face_block);
    SEL_clear_filter(&face.filter);
    SEL_enable_named_filter(&face.filter, "ORVANE_FE_PLANAR_FACE");
    face.filter_procedure = SEL_filter_work_part;
    on_gesture(face, [this](DLG_cb_data_s* dialog, const SEL_gesture_s& gesture) {
        take_face(gesture);
        refresh(dialog);
    });

    m_centre_block.set(BLK_SpecifyPoint::cue, "Click the centre, unless it is where you picked the face");
    QDUI_selection_s& centre = BLK_ask_selection(m_centre_block);
    centre.mask = GIT_GCB_SINGLE_POSITION | GIT_GCB_SNAP;
    centre.snap_client.filter = [](auto*, auto*) { return 1; };  // who picks an edge means a point of it
    on_gesture(centre, [this](DLG_cb_data_s* dialog, const SEL_gesture_s& gesture) {
        take_centre(dialog, gesture);
        refresh(dialog);
    });

    m_diameter.set(BLK_LinearDim::label, label_of_length("Diameter"));
    m_diameter.set(BLK_LinearDim::value, propose_length(5, 0.25));
    m_limit_block.set(BLK_Enumeration::label, "Limit");
    m_limit_block.set(BLK_Enumeration::option_labels, {"Depth", "Through Body"});
    m_depth.set(BLK_LinearDim::label, label_of_length("Depth"));
    m_depth.set(BLK_LinearDim::value, propose_length(10, 0.5));
    m_preview.set(BLK_Preview::show_result, false);
}

void HoleDialog::run() {
    const MT_on changed(MT_ANY_REASON, [this](DLG_cb_data_s* dialog, auto*) { refresh(dialog); });
    const MT_on constructed(MT_ACTIVATED, [this](DLG_cb_data_s* dialog, auto*) { take_constructed_centre(dialog); });
    const MT_shown_if to_depth_only([this] { return m_limit == to_depth; });
    const auto start = [this](DLG_cb_data_s* dialog, auto*) {
        BLK_activate_selection(m_face_block);
        SEL_pick_preselected(dialog, &BLK_ask_selection(m_face_block));
    };
    const auto finish = [this](auto*, auto*) {
        const std::string refusal = make();
        if (!refusal.empty()) mtErrorDialog("Hole", {refusal});
        if (!m_face) BLK_activate_selection(m_face_block);  // the method may have been chosen first
        return refusal.empty();
    };
    UNDO_change change("Hole");  // with what is measured for the dimensions meanwhile
    const MT_items items{m_face_block.item(),
                         m_centre_block.item(constructed),
                         m_diameter.item(changed),
                         m_limit_block.item(changed),
                         m_depth.item(changed, to_depth_only),
                         m_preview.item(changed),
                         {MT_START_CB, start},
                         {MT_OK_CB, finish}};
    if (mtDialogExtended("", "Hole", items) == MT_OK) change.keep();
}

// ---- What the user does ----
void HoleDialog::take_face(const SEL_gesture_s& gesture) {
    m_face = SEL_is_select_gesture(gesture.code) ? gesture.object.tag : NULL_TAG;
    if (!m_face) return;
    m_centre = std::nullopt;
    if (!gesture.object.from_list) m_centre = gesture.object.point;
    m_rim = NULL_TAG;
    m_typed = {};
    m_axes.show(m_face, "Hole");
    BLK_activate_selection(m_centre_block);
}

// The snaps of which a method needs one; none where any click will do.
int ask_snaps_of(Method method) {
    static const std::map<Method, int> snaps{{Method::end_point, INFER_PT_end_points},
                                             {Method::control_point, INFER_PT_control_points},
                                             {Method::centre, INFER_PT_centres},
                                             {Method::intersection, INFER_PT_crossings},
                                             {Method::existing_point, INFER_PT_existing_points},
                                             {Method::on_curve, INFER_PT_points_on_curves},
                                             {Method::on_surface, INFER_PT_points_on_faces},
                                             {Method::quadrant, INFER_PT_quadrants}};
    return snaps.contains(method) ? snaps.at(method) : 0;
}

// No feature follows a constructed point.
std::string remark_on_point(tag_t point) {
    if (!SO_is_so(point)) return "";
    if (SO_IsSoInternal(point)) {  // only what the user made it from has a name
        const std::vector<std::string> names = ask_constructed_from(point);
        return names.empty() ? "" : " It stays there when " + UI_list(names, " or ") + " changes.";
    }
    const std::string state = DUC_describe_state(OCC_ask_original(point));
    return " It stays there when " + OM_ask_user_name(point) + (state.empty() ? "" : " (" + state + ")") + " moves.";
}

// Of a bore, whose own centre nothing can follow. A ball's centre isn't that of its edges.
tag_t ask_rim_of(tag_t bore) {
    const auto* wall = PART_ask_shown<RM_entity>(bore);
    const Zelt::Result<Zelt::Form> form = wall ? Zelt::form(wall->GetShape()) : Zelt::Result<Zelt::Form>();
    if (!form || (form->kind != Zelt::a_cylinder && form->kind != Zelt::a_cone)) return NULL_TAG;
    for (const tag_t edge : ES_ask_edges_of_face(wall->tag()))
        if (const tag_t rim = OCC_ask_as_shown(OCC_ask_part_occurrence(bore), edge);
            INFER_PT_snap(INFER_PT_centre, rim))
            return rim;
    return NULL_TAG;
}

// A snapped place, or one that is typed, may lie above or below it.
Math::Point3 HoleDialog::on_face(const Math::Point3& place) const {
    const auto on = m_face ? MODL_ask_face_frame(PX_ask_seen_shape(m_face)) : Zelt::Result<Zelt::Frame>();
    const Zelt::Vec3 point = Math::to_zelt(place);
    return on ? Math::to_point(point - dot(point - on->origin, on->z) * on->z) : place;
}

void HoleDialog::take_centre(DLG_cb_data_s* dialog, const SEL_gesture_s& gesture) {
    Method method{};
    mtAskItemValue(dialog, MT_find_item(dialog, m_centre_block.component()), &method);
    INFER_PT_data_s snap = gesture.snap;
    if (method == Method::centre)  // a plain pick on an open arc means a point of the arc
        snap = INFER_PT_snap(INFER_PT_centre, snap.objects[0]).value_or(snap);
    const int needed = ask_snaps_of(method), given = snap.type ? INFER_PT_ask_methods(snap.type) : 0;
    if (needed && !(needed & given))
        return mtStatusAreaImmediate("That is no point of the chosen method; the centre stays.");
    const bool is_snapped = given && method != Method::cursor_location;
    m_centre = on_face(is_snapped ? snap.point : UIPOS_in_view(gesture.position, gesture.vseq));
    m_rim = is_snapped && snap.type == INFER_PT_centre ? snap.objects[0] : NULL_TAG;
    if (!snap.type && method != Method::cursor_location) m_rim = ask_rim_of(snap.objects[0]);
    m_typed = {};
    const bool is_on_point = is_snapped && snap.type == INFER_PT_existing;
    const std::string on_point = is_on_point ? remark_on_point(snap.objects[0]) : "";
    mtStatusAreaImmediate("The centre is at " + UI_write_point(*m_centre) + "." + remark_on_rim() + on_point);
}

// In another component of the same part the rim stands elsewhere.
bool HoleDialog::goes_along() const {
    const auto *rim = PART_ask_shown<RM_entity>(m_rim), *face = PART_ask_shown<RM_entity>(m_face);
    return rim && face && rim->GetPart() == face->GetPart() &&
           PX_ask_seen_transform(m_rim) == PX_ask_seen_transform(m_face);
}

std::string HoleDialog::remark_on_rim() const {
    const auto* rim = PART_ask_shown<RM_entity>(m_rim);
    if (!rim || !m_face || goes_along()) return "";  // the face, once picked, asks for the centre anew
    return " " + describe_unfollowed("It", {m_rim}, "centred on");
}

// A rim counts as if it had been clicked, and the hole takes formulas over. Of anything else only the place counts.
void HoleDialog::take_constructed_centre(DLG_cb_data_s* dialog) {
    QDUI_selection_s& centre = BLK_ask_selection(m_centre_block);
    if (centre.selected.empty()) return;
    const tag_t point = centre.selected.front().tag;
    m_centre = on_face(PX_ask_point_on(point));
    m_rim = ask_constructed_rim(point);
    m_typed = ask_typed_place(point);
    const std::string remark = m_rim || m_typed != TypedPlace() ? remark_on_rim() : remark_on_point(point);
    mtStatusAreaImmediate("The centre is at " + UI_write_point(*m_centre) + "." + remark);
    SEL_free_list(&centre.selected);
    SO_discard(point);
    refresh(dialog);
}

void HoleDialog::refresh(DLG_cb_data_s* dialog) {
    mtAskItemValue(dialog, MT_find_item(dialog, m_limit_block.component()), &m_limit);
    bool previews = false;
    mtAskItemValue(dialog, MT_find_item(dialog, m_preview.component()), &previews);
    DSS_TEMP_delete_by_label(m_drawn);
    if (previews && m_face && m_centre) draw_rim();
}

void HoleDialog::draw_rim() const {
    const std::optional<double> diameter = ask_typed_length(m_diameter.ask(BLK_LinearDim::value).str());
    const Zelt::Result<Zelt::Frame> on = MODL_ask_face_frame(PX_ask_seen_shape(m_face));
    if (!diameter || *diameter <= 0 || !on) return;

    constexpr int pieces = 16;
    const double radius = PX_ask_seen_transform(m_face).scale * *diameter / 2;
    const Zelt::Vec3 centre = Math::to_zelt(*m_centre);
    std::vector<Math::Point3> rim;
    for (int i = 0; i <= pieces; ++i) {
        const double angle = 2 * std::numbers::pi * i / pieces;
        rim.push_back(Math::to_point(centre + radius * (std::cos(angle) * on->x + std::sin(angle) * on->y)));
    }
    const DSS_TEMP_label label(m_drawn);
    DSS_TEMP_display_polyline(rim);
}

// The whole hole or nothing. Answers why it is nothing.
std::string HoleDialog::make() const {
    const auto* face = PART_ask_shown<RM_entity>(m_face);
    if (!face) return "Pick the face that the hole begins in.";
    if (!m_centre) return "Click where on the face the hole's centre is to be.";
    const std::string diameter = m_diameter.ask(BLK_LinearDim::value).str(),
                      depth = m_depth.ask(BLK_LinearDim::value).str();
    const std::optional<Rim> rim = goes_along() ? std::optional(Rim(PART_ask_shown<RM_entity>(m_rim))) : std::nullopt;
    tag_t made = NULL_TAG;
    std::string reason;
    const int error = OrvaneOpen::Hole.Create.journalled(
        face->tag(), PX_ask_seen_transform(m_face).inverse()(*m_centre), diameter.c_str(),
        m_limit == to_depth ? depth.c_str() : nullptr, &made, &reason);
    if (error) return reason.empty() ? ERROR_decode(error) : reason;
    const auto& hole = *TAG_ask<MODL_feature>(made);
    if (rim) follow(hole, *rim, face);
    if (m_typed != TypedPlace()) keep_formulas(hole);
    return "";
}

// Only the hole that has been made shows that it can't follow.
void tell_left(const MODL_feature& hole, const std::set<std::string>& behind) {
    UI_print(OM_ask_user_name(hole.tag()) + " doesn't follow " + UI_list({behind.begin(), behind.end()}, " or ") + ".");
}

bool is_true_for(const EXP_generic* number, const std::string& formula) {
    constexpr double noise = 1e-6;
    const Formula::Value value = EXP_ask_value_if_edited(number, formula, number->GetUnit());
    const auto* there = std::get_if<Formula::Number>(&value);
    const auto* here = std::get_if<Formula::Number>(&number->GetValue());
    return there && here && std::abs(there->value - here->value) < noise;
}

// They are true for the hole's own numbers where these count along the same axes, from the same corner.
void HoleDialog::keep_formulas(const MODL_feature& hole) const {
    constexpr double noise = 1e-9;
    std::set<std::string> left;
    for (const auto& [role, axis] : {std::pair("x", hole.GetStart().axes.x), {"y", hole.GetStart().axes.y}}) {
        const EXP_generic* number = hole.GetExpression(role);
        const std::array shares{axis.x, axis.y, axis.z};
        for (int i = 0; i < std::ssize(shares); ++i) {
            if (m_typed[i].empty() || std::abs(shares[i]) < noise) continue;
            const std::string formula = shares[i] > 0 ? m_typed[i] : "-(" + m_typed[i] + ")";
            if (std::abs(shares[i]) > 1 - noise && is_true_for(number, formula))
                JAM_log_failure(OrvaneOpen::Expression.EditFormula.journalled(number->tag(), formula));
            else
                left.insert(m_typed[i]);
        }
    }
    JAM_log_failure(UPDATE_do_update_no_message());
    if (!left.empty()) tell_left(hole, left);
}

// Who centres a hole on a rim or a circle wants it there also when that moves. What it stands on takes it along, but a
// linked body, whose bores move by themselves.
void HoleDialog::follow(const MODL_feature& hole, const Rim& rim, const RM_entity* face) {
    const FEATURE_RECORD* owner = rim.owner();
    if (!owner || (owner == face->GetFeature() && !MODL_ask_rules(owner).is_linked)) return;
    const std::vector<tag_t> own_rims = RPO_ask_avail_topology_for_rpo(&hole).tool_edges;
    if (own_rims.empty()) {  // the other bore goes on in it; in a third one it goes along with that
        const MODL_feature* carrying = MODL_placement::ask_carrying_feature(&hole);
        if (!carrying || MODL_ask_rules(carrying).stands_on != MODL_on_face)
            tell_left(hole, {OM_ask_user_name(owner->tag())});
        return;
    }
    constexpr int centre = JA_RPO_ask_arc_code(RPO_centre);
    tag_t dimension = NULL_TAG;
    JAM_log_failure(OrvaneOpen::RPOBuilder.Create.journalled(hole.tag(), RPO_point_onto_point, own_rims.front(), centre,
                                                             {}, rim.find()->tag(), centre, {}, &dimension));
}

const Command command{{.name = "Hole",
                       .menu = "Insert",
                       .help =
                           "Drills a hole into a flat face. Its X and Y count from the corner of the plate or block "
                           "it stands on, or from the centre of a cylinder, boss or bore.",
                       .obstacle = needs_work_part,
                       .run = [] { HoleDialog().run(); }}};

}  // namespace
