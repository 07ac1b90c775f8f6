// The steps in which the designer picks, and what a pick brings along.
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "featureops/type_rules.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "modelstore/solid_pieces.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "src/simplify/record.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/session/simplify_body.h"

using namespace QDS;

// In an assembly the designer picks occurrences, and features refer to what these show.
static tag_t own(tag_t piece) { return OM_ask_object_tag(PART_ask_shown<RM_entity>(piece)); }
// The way back from own. The pick lists hold pieces as they are seen from the work occurrence, so
// edges that come from the model must pass through here before they are listed or looked up.
tag_t UI_SIMPL__seen(tag_t piece) { return OCC_ask_as_shown(CONTEXT_ask_work_occ(), piece); }
static bool is_datum(tag_t object) { return RM_ask_entity_type(own(object)) == RM_datum_plane; }

// ---- Lists ----
const char* UI_SIMPL_data_s::cue() const {
    // Indexed by step, so the order must follow that of Step.
    static constexpr const char* cues[] = {"Select retained faces", "Select boundary faces",
                                           "Select boundary edges (optional)",
                                           "Select faces to be verified as removed by the feature"};
    return cues[step];
}
// Only the list of the current step is ever lit by this, so it must be called with false before
// step changes and with true after.
void UI_SIMPL_data_s::highlight(bool on) { (on ? SEL_highlight_list : SEL_unhighlight_list)(&picks[step].selected); }

void UI_SIMPL_data_s::list(tag_t object, Step in_step) {
    // An object that goes into the list of another step isn't highlighted now; change_step does
    // that when its step is entered.
    if (SEL_add_tag_to_list(&picks[in_step].selected, object) && in_step == step) DSS_HILT_highlight_object(object);
}
void UI_SIMPL_data_s::unlist(tag_t object, Step in_step) {
    if (picks[in_step].selected.remove(object) && in_step == step) DSS_HILT_unhighlight_object(object);
}

void UI_SIMPL_data_s::refresh() {
    // A piece that is asleep still has its tag but is no longer part of the body, so it counts as
    // gone.
    const auto is_gone = [](tag_t object) {
        const auto* piece = PART_ask_shown<RM_entity>(object);
        return !piece || piece->IsAsleep();
    };
    for (QDUI_selection_s& its : picks)
        for (const tag_t object : SEL_ask_tags_in_list(&its.selected))
            if (is_gone(object)) its.selected.remove(object);
    std::erase_if(hole_edges, is_gone);
    // Comes last, since the removals above may have emptied the lists.
    forget_body_without_picks();
}

// Turns the lists from what is seen into what the model owns. All hole edges found go along beside
// the boundary edges, so that a later edit can tell which of them the designer took back.
SIMPL_definition_s UI_SIMPL_data_s::definition() const {
    const auto ask = [this](Step its_step) {
        std::vector<tag_t> pieces = SEL_ask_tags_in_list(&picks[its_step].selected);
        std::ranges::transform(pieces, pieces.begin(), own);
        return pieces;
    };
    OM::Set rims;
    for (const tag_t edge : hole_edges) rims.insert(own(edge));
    return {ask(retained_faces),
            ask(boundary_faces),
            ask(boundary_edges),
            ask(faces_to_verify),
            rims,
            imprints,
            TAG_ask<EXP_generic>(hole_diameter)};
}

// ---- Imprints ----
void UI_SIMPL_data_s::use_imprint(MODL_feature* imprint) {
    imprints.insert(imprint->tag());
    // The loop is asked of the imprint itself, so its edges are translated before they join the
    // boundary.
    for (const tag_t edge : SIMPL_ask_imprint_loop(imprint)) list(UI_SIMPL__seen(edge), boundary_edges);
}
void UI_SIMPL_data_s::drop_imprint(MODL_feature* imprint) {
    imprints.erase(imprint->tag());
    for (const tag_t edge : SIMPL_ask_imprint_loop(imprint)) unlist(UI_SIMPL__seen(edge), boundary_edges);
}

// ---- What may be picked ----
bool UI_SIMPL_data_s::is_earlier(tag_t piece) const {
    const auto was_there = [this](const PART_member* maker) {
        const auto* record = dynamic_cast<const FEATURE_RECORD*>(maker);
        return record && FREC_earlier()(record, feature);
    };
    // While a feature is being created, everything counts as earlier. In an edit each maker of the
    // piece must be a feature before the edited one; a single later maker rules the piece out, and
    // a piece without makers passes.
    return !feature || std::ranges::all_of(RM_ask_makers(TAG_ask<RM_entity>(own(piece))), was_there);
}

bool UI_SIMPL_data_s::accepts(tag_t object) const {
    if (is_datum(object)) {
        const auto* plane = PART_ask_shown<RM_entity>(object);
        const auto* maker = dynamic_cast<const FEATURE_RECORD*>(plane->GetFeature());
        // A plane passes only if a feature made it and that feature does not serve as a coordinate
        // system.
        return maker && MODL_ask_rules(maker).serves != MODL_as_csys;
    }
    const auto* piece = PART_ask_shown<RM_entity>(object);
    // Before a body is settled any face or edge may be picked, and the first one then settles it
    // in take.
    if (!body || !piece || !piece->GetWhole()) return true;
    const auto is_in = [&](Step other) { return picks[other].selected.find(object); };
    if (ES_solid_ask_body(piece->tag()) != body || !is_earlier(object)) return false;
    // A face can't be both kept and verified as removed, so these lists shut each other out.
    // Retained and boundary faces may overlap; take even lists each boundary face as retained.
    if (step == retained_faces || step == boundary_faces) return !is_in(faces_to_verify);
    return step != faces_to_verify || (!is_in(retained_faces) && !is_in(boundary_faces));
}

// ---- A pick ----
int UI_SIMPL_data_s::on_pick(DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s* pick) {
    const SEL_gesture_s& gesture = pick->selection->gesture;
    if (gesture.code != SEL_SELECTED && gesture.code != SEL_DESELECTED) return 1;
    // Makes the next OK lead onward instead of accepting, so that the designer goes through the
    // steps again after a change.
    m_changed_in_step = true;
    if (gesture.code == SEL_SELECTED)
        take(dialog, gesture.object.tag);
    else
        drop(gesture.object.tag);
    set_buttons(dialog);
    mtStatusAreaImmediate("");
    return 1;
}

void UI_SIMPL_data_s::take(DLG_cb_data_s* dialog, tag_t object) {
    if (!body) {
        body = ES_solid_ask_body(own(object));
        // The search for hole edges needs a body, so it has to wait for this first pick.
        update_holes(dialog);
    }
    if (step != boundary_faces) return;
    // A boundary face brings its edges along as boundary edges. In an edit, those made by later
    // features are left out, because the feature can't refer to them.
    for (const tag_t edge : ES_ask_edges_of_face(own(object)))
        if (is_earlier(edge)) list(UI_SIMPL__seen(edge), boundary_edges);
    list(object, retained_faces);
}

void UI_SIMPL_data_s::drop(tag_t object) {
    if (step == boundary_faces) {
        // An edge stays as long as the face on its other side is still a boundary face. If A and B
        // share an edge and A is dropped, that edge stays for B while the other edges of A may go.
        for (const tag_t edge : ES_ask_edges_of_face(own(object))) {
            const std::vector<tag_t> faces = ES_ask_faces_of_edge(edge);
            const auto other = std::ranges::find_if(faces, [&](tag_t face) { return face != own(object); });
            // An edge with no second face has nothing to hold it and goes as well.
            if (other == faces.end() || !picks[boundary_faces].selected.find(UI_SIMPL__seen(*other)))
                unlist(UI_SIMPL__seen(edge), boundary_edges);
        }
        unlist(object, retained_faces);
    }
    forget_body_without_picks();
}
void UI_SIMPL_data_s::forget_body_without_picks() {
    // In creation, a body without picks is let go, so that the next pick may be on another one.
    if (feature) return;  // it has a body of its own
    if (std::ranges::all_of(picks, [](const QDUI_selection_s& its) { return its.selected.empty(); })) body = NULL_TAG;
}

// ---- Steps ----
void UI_SIMPL_data_s::change_step(DLG_cb_data_s* dialog, int to) {
    highlight(false);
    // Going to verification or coming back from it neither counts as a visit nor clears the change
    // mark. Choosing the present step again keeps the mark too.
    if (!is_verifying() && step != faces_to_verify && to != faces_to_verify) {
        if (to != step) m_changed_in_step = false;
        m_visited[to] = true;
    }
    // The item is looked up by the list it is bound to, so this must run while step still names
    // the old one.
    mtChangeItemSelection(dialog, MT_find_item(dialog, &picks[step]), &picks[to]);
    step = to;
    dialog->cue = nat110(cue());
    highlight(true);
}

// It leads through the steps, and accepts only when all have been seen and the present one is as it was entered.
int UI_SIMPL_data_s::on_ok(DLG_cb_data_s* dialog) {
    // OK may be pressed while the field holds a text not yet applied; the hole edges must fit it
    // before anything is accepted.
    if (removes_holes) take_diameter(dialog);
    // An edited feature may be accepted without a boundary. A new one needs at least one boundary
    // face or edge besides its retained faces.
    const bool is_complete = !picks[retained_faces].selected.empty() && (feature || has_region());
    const auto has_seen_all = [this] { return m_visited == std::array{true, true, true}; };
    if (is_complete && has_seen_all() && !m_changed_in_step) return 1;
    // Goes round the three picking steps and skips verification: from boundary edges, (2 + 1) % 3
    // = 0 leads back to retained faces.
    m_steps_value = (step + 1) % faces_to_verify;
    change_step(dialog, m_steps_value);
    m_changed_in_step = false;
    mtSetItemValue(dialog, MT_find_item(dialog, &m_steps_value), nullptr);
    // As long as a step is still unseen, the way through the steps says enough; only after that is
    // the missing pick named.
    if (!is_complete && has_seen_all())
        mtStatusAreaImmediate(
            nat110(picks[retained_faces].selected.empty()
                       ? "Pick at least one face to keep."
                       : "A boundary is missing: in one of the next steps, pick where what is kept ends."));
    return 0;
}

void UI_SIMPL_data_s::on_verify(DLG_cb_data_s* dialog, bool on) {
    if (on) former_step = step;
    // Switching off returns to the step that verification was entered from, or to the retained
    // faces if none was remembered.
    change_step(dialog, on ? faces_to_verify : former_step.value_or(retained_faces));
    if (!on) former_step.reset();
    set_buttons(dialog);
}

void UI_SIMPL_data_s::on_start(DLG_cb_data_s* dialog) {
    // Runs at each opening of the dialog, also on return from a preview. It comes before the
    // search, which takes its radius from the stored diameter.
    update_hole_diameter(dialog);
    if (body != m_searched_for_holes) update_hole_edges();  // else the designer may have taken some back
    // Concerns only the first search after loading. A later one, say for another diameter, lists
    // all that it finds.
    m_excluded.clear();
    highlight(true);
    set_buttons(dialog);
}

// ---- What is available ----
bool UI_SIMPL_data_s::has_region() const {
    return !picks[retained_faces].selected.empty() &&
           !(picks[boundary_faces].selected.empty() && picks[boundary_edges].selected.empty());
}

void UI_SIMPL_data_s::set_buttons(DLG_cb_data_s* dialog) {
    // An edited feature may always go on. OK and Apply wait while removed faces are verified or
    // wounds are reviewed.
    const bool may_go_on = feature || !picks[retained_faces].selected.empty(), waits = is_verifying() || reviews_wounds;
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, !waits && may_go_on);
    if (!feature) mtChangeNavButtonSensitivity(dialog, MT_APPLY_BUTTON, !waits && has_region());
    // The boundary steps open up only when there is a retained face to bound, or in an edit.
    for (const Step other : {boundary_faces, boundary_edges})
        mtChangeSensWithinItem(dialog, MT_find_item(dialog, &m_steps_value), other, may_go_on);
}

void UI_SIMPL_data_s::review_wounds(DLG_cb_data_s* dialog) {
    // The toggle has already changed the value. The picks go dark before the wounds are lit and
    // come back after the wounds are put out, so the two never show together.
    if (reviews_wounds) highlight(false);
    UI_SIMPL_highlight_face_set(failing_edges, reviews_wounds);
    if (!reviews_wounds) highlight(true);
    set_buttons(dialog);
}

// ---- Holes ----
void UI_SIMPL_data_s::update_holes(DLG_cb_data_s* dialog) {
    // Must precede the search, which reads the radius from the expression stored here.
    update_hole_diameter(dialog);
    update_hole_edges();
    set_buttons(dialog);
}
void UI_SIMPL_data_s::take_diameter(DLG_cb_data_s* dialog) {
    // The field reports for many reasons. Searching again for an unchanged text would bring back
    // hole edges that the designer had taken off the list.
    if (m_applied_text != hole_text) update_holes(dialog);
}

int UI_SIMPL_data_s::store_diameter(const std::string& text) {
    auto* expression = TAG_ask<EXP_generic>(hole_diameter);
    // The part comes from the expression if there is one, otherwise from the body. With neither,
    // nothing is stored and no error results; the first pick comes back here through update_holes.
    const tag_t part = PART_ask_part_of_object(expression ? hole_diameter : body);
    if (!part) return 0;
    const Part::Unit::TypeRef unit = m_diameter_field.unit_type->GetRef();
    std::string name, formula;
    EXP_dissect_assignment(text, &name, &formula);
    const EXP_written_in units(feature ? feature->GetExpression("hole_diameter") : nullptr, formula);
    // With an expression p3, the texts "5" and "p3=5" change it in place. The text "d=5" goes on
    // below, where d is created and takes the place of p3.
    if (expression && (name.empty() || name == expression->GetVarName()))
        return EXP_generic_edit_exp_with_units(expression, unit, formula);
    EXP_generic* made = nullptr;
    // The new expression is made before the old one is deleted, so a text that can't be used
    // leaves the old one in force.
    if (const int error = EXP_create_sys_exp_with_units(part, text, unit, &made)) return error;
    if (expression)
        if (const int error = EXP_delete_exp(expression)) return error;
    hole_diameter = made->tag();
    return 0;
}

void UI_SIMPL_data_s::drop_hole_name() {
    std::string name, formula;
    EXP_dissect_assignment(hole_text, &name, &formula);
    hole_text = formula;
}

void UI_SIMPL_data_s::update_hole_diameter(DLG_cb_data_s* dialog) {
    // With hole removal off the diameter is stored as zero and hole_text stays as typed, ready for
    // when the toggle is switched on again.
    if (const int error = store_diameter(removes_holes ? hole_text : "0.0")) {
        mtErrorDialog(
            nat110("Input Validation"),
            {nat110("The maximum hole diameter entered is not a valid expression:"), hole_text, ERROR_decode(error)});
        const EXP_generic* stored = feature ? feature->GetExpression("hole_diameter") : nullptr;
        // Only now is the text replaced, as the message above still shows what was typed. It falls
        // back to the edited feature's formula, or to zero for a new one.
        hole_text = stored ? EXP_GetRhsString(stored) : "0.0";
        // The fallback is expected to be valid, so an error here is raised instead of being told
        // again.
        ERROR_raise_if(store_diameter(hole_text));
        DLOG_comp_set_formula(dialog, MT_find_item(dialog, &m_diameter_field), hole_text.c_str());
    }
    // Set after a failure as well, so that the same text isn't applied a second time.
    m_applied_text = hole_text;
}

double UI_SIMPL_data_s::ask_hole_radius() const {
    const auto* expression = TAG_ask<EXP_generic>(hole_diameter);
    const auto* diameter = expression ? std::get_if<Formula::Number>(&expression->GetValue()) : nullptr;
    if (!diameter) return 0;
    const tag_t part = PART_ask_part_of_object(hole_diameter);
    // The value is converted to the part's base length before it is halved: a diameter of 1 inch
    // gives 12.7 where that base is the millimetre. An expression without a number gives 0 above.
    return Convert(diameter->scale, GetScale(Part::Unit::GetBaseType(part, MEASURE_LENGTH)), diameter->value) / 2;
}

void UI_SIMPL_data_s::update_hole_edges() {
    // on_start compares this with body, so that opening the dialog again doesn't search the same
    // body twice.
    m_searched_for_holes = body;
    if (!body) return;
    // The edges of the last search leave the boundary first. With hole removal switched off, that
    // is all that happens.
    for (const tag_t edge : std::exchange(hole_edges, {})) unlist(edge, boundary_edges);
    if (!removes_holes) return;
    for (const tag_t edge : SIMPL_det_cand_bound_edges(body, ask_hole_radius())) {
        // An excluded edge is remembered here too although it isn't listed, so the definition
        // still carries it as a hole edge and the next edit leaves it out again.
        hole_edges.insert(UI_SIMPL__seen(edge));
        if (!m_excluded.contains(edge)) list(UI_SIMPL__seen(edge), boundary_edges);
    }
}

// ---- The record ----
void UI_SIMPL_data_s::prepare(QDUI_selection_s* selection, SEL_callback_t callback) {
    constexpr int gestures = GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION, options = 0x1800000;
    // Each pick is put to accepts, for the steps here and for the imprint dialog alike; the two
    // differ only in their callback.
    const auto filter = [this](SEL_selected_object_s* object, auto*) { return accepts(object->tag); };
    SEL_set_defaults(selection, gestures, options, filter, std::move(callback));
    selection->scope = SEL_SCOPE_WORK_PART;
}

// The unit in which an edited feature's formula was written, whatever the part prefers now.
static Part::Unit::Type* ask_unit_of_diameter(const MODL_feature* edited) {
    const Part::Unit::TypeRef written =
        edited ? edited->GetExpression("hole_diameter")->GetUnit() : Part::Unit::TypeRef();
    return AskObject(written.IsValid() ? written : Part::Unit::GetDefaultType(CONTEXT_ask_work_part(), MEASURE_LENGTH));
}

UI_SIMPL_data_s::UI_SIMPL_data_s(MODL_feature* feature, UICOMP_simplify_body* command) : feature(feature) {
    for (int i = 0; i < step_count; ++i) {
        prepare(&picks[i], [this](DLG_cb_data_s* dialog, auto* pick) { return on_pick(dialog, pick); });
        SEL_enable_rm_subtypes(&picks[i].filter, {i == boundary_edges ? SEL_edges : SEL_faces});
        SEL_disable_filter_triples(&picks[i].filter, {{RM_component}});
    }
    // The field works directly on the member hole_text, and the callbacks above hold this object's
    // address, so it must stay where it was built.
    m_diameter_field.text = &hole_text;
    m_diameter_field.show_units = true;
    m_diameter_field.unit_type = ask_unit_of_diameter(feature);
    // Comes after the lists are prepared, since load fills them.
    if (feature) load();
    const char* context = command && command->ask_field_context ? command->ask_field_context(1) : nullptr;
    DLOG_name_owner(&m_diameter_field, context ? context : "SIMPLIFY_BODY");
}

void UI_SIMPL_data_s::load() {
    const SIMPL_definition_s stored = SIMPL_ask_definition(feature);
    // In the order of Step, as the loop below uses one index for both.
    const std::vector<tag_t>* lists[] = {&stored.retained, &stored.boundary_faces, &stored.boundary_edges,
                                         &stored.to_verify};
    for (int i = 0; i < step_count; ++i)
        for (const tag_t piece : *lists[i]) SEL_add_tag_to_list(&picks[i].selected, UI_SIMPL__seen(piece));
    // Hole edges that the designer kept return with the boundary edges above. Listing none of the
    // stored ones in the first search keeps those off that had been taken back.
    m_excluded = stored.hole_edges;
    imprints = stored.imprints;
    body = OM_ask_object_tag(feature->GetBody());
    // Zero is what is stored when hole removal is off, so it reads back as off.
    removes_holes = feature->GetParameter("hole_diameter") != 0.0;
    // Only the text is taken over. hole_diameter stays empty, so the dialog works on an expression
    // of its own and the feature's stays untouched until the edit is accepted.
    hole_text = EXP_GetRhsString(feature->GetExpression("hole_diameter"));
    m_applied_text = hole_text;
}

UI_SIMPL_data_s::~UI_SIMPL_data_s() {
    highlight(false);
    if (reviews_wounds) UI_SIMPL_highlight_face_set(failing_edges, false);
    // What is still here belongs to the dialog alone: create and redefine clear the tag when the
    // feature has taken the expression over or refers to it.
    auto* expression = TAG_ask<EXP_generic>(hole_diameter);
    // The error is contained, because an exception must not leave a destructor.
    if (expression && EXP_delete_exp(expression))
        ERROR_contain([] { ERROR_internal("ui_simpl", __LINE__, "Unable to delete hole diameter expression"); });
}

void UI_SIMPL_data_s::delete_sheets() {
    // The list is emptied before the walk. A sheet that no longer exists is passed over, and for
    // the others the feature that made the sheet is deleted.
    for (const tag_t sheet : std::exchange(sheets, {}))
        if (const auto* body = TAG_ask<RM_entity>(sheet)) UPDATE_log_entity_to_delete(body->GetFeature()->tag());
}
void UI_SIMPL_data_s::offer_to_delete_sheets() {
    if (sheets.empty()) return;
    if (mtMessage(nat110("Simplify Body"),
                  {nat110("Some sheets were created for preview during simplification."),
                   nat110("Do you want to delete them now?")},
                  MT_yes_or_no()) == MT_OK)
        delete_sheets();
    // Cleared whatever the answer, so the question is asked once for each set of sheets even when
    // several ways out call this.
    sheets.clear();
}

// ---- The dialog ----
MT_items UI_SIMPL_data_s::items() {
    const MT_enabled_if may_pick([this] { return !reviews_wounds; });
    // The rows follow the order of Step, since the row number goes to change_step as it is.
    // Verification has no row; its toggle leads there.
    MT_item_s steps{MT_TOOL_PALETTE,
                    nat110("Selection Steps"),
                    &m_steps_value,
                    MT_rows{nat110("Retained Faces"), nat110("Boundary Faces"), nat110("Boundary Edges")},
                    MT_enabled_if([this] { return !is_verifying() && !reviews_wounds; }),
                    MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { change_step(dialog, m_steps_value); })};
    steps.row_bitmaps = {"simplify_sel_retain_face", "simplify_sel_bound_faces", "simplify_sel_bound_edges"};
    const auto leave = [this](auto*, auto*) {
        highlight(false);
        offer_to_delete_sheets();
    };
    // Bound to the list of the step current now; change_step rebinds the item while the dialog is
    // open.
    return {{MT_SELECTION, "", &picks[step]},
            {MT_OK_CB, [this](DLG_cb_data_s* dialog, auto*) { return on_ok(dialog); }},
            {MT_CANCEL_CB, leave},
            {MT_DESTROY_CB, [this](auto*, auto*) { highlight(false); }},
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { on_start(dialog); }},
            steps,
            {MT_LABEL, nat110("Verification")},
            {MT_TOGGLE, nat110("Verify Removed Faces"), &m_verifies,
             MT_enabled_if([this] { return !reviews_wounds && (feature || !picks[retained_faces].selected.empty()); }),
             MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { on_verify(dialog, m_verifies); })},
            {MT_SEPARATOR},
            {MT_TOGGLE, nat110("Automatic Hole Removal"), &removes_holes, may_pick,
             MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { update_holes(dialog); })},
            {DLOG_EXPRESSION, nat110("Hole Dia Less Than"), &m_diameter_field,
             MT_enabled_if([this] { return removes_holes && !reviews_wounds; }),
             MT_on(MT_ANY_REASON, [this](DLG_cb_data_s* dialog, auto*) { take_diameter(dialog); })},
            {MT_LABEL, nat110("Holes that are open along their whole length stay."),
             MT_shown_if([this] { return removes_holes; })}};
}
