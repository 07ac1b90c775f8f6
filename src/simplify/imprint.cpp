// Splitting faces along a datum plane, so that the new edges can bound what is kept.
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "featurecore/frec_facts.h"
#include "src/simplify/record.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_list.h"

using namespace QDS;

// Picks may be occurrences; the imprint operations and the search for the body are given the piece
// that an occurrence shows.
static tag_t own(tag_t piece) { return OM_ask_object_tag(PART_ask_shown<RM_entity>(piece)); }

// ---- Making ----
namespace {

// Two selection steps, faces and a datum plane, with pick lists of their own. The data of the
// calling command lends its filter and its body, and receives the finished imprints.
class ImprintDialog {
public:
    explicit ImprintDialog(UI_SIMPL_data_s* data) : m_data(*data), m_former_step(data->step) {
        // While this step is set, the filter applies none of the rules of the retained, boundary
        // or verified faces. Edges that an imprint adds to the boundary are not highlighted
        // either, as their step isn't the one on view.
        m_data.step = UI_SIMPL_data_s::imprinting;
        // The callbacks hold this object's address, which is one reason why it can't be copied;
        // the other is that the destructor frees the lists.
        for (QDUI_selection_s& picks : m_picks)
            m_data.prepare(&picks, [this](DLG_cb_data_s* dialog, auto* pick) { return on_pick(dialog, pick); });
        SEL_enable_rm_subtypes(&m_picks[faces].filter, {SEL_faces});
        SEL_enable_rm_types(&m_picks[plane].filter, {RM_datum_plane});
    }
    ~ImprintDialog() {
        for (QDUI_selection_s& picks : m_picks) SEL_free_list(&picks.selected);
        // The command goes on in the step it was in, on whichever way the dialog ends.
        m_data.step = m_former_step;
    }
    ImprintDialog(const ImprintDialog&) = delete;
    int run();

private:
    // These values index m_picks and are also the row numbers of the step palette.
    enum Step { faces, plane, step_count };
    // The radio box stores its row number here, so the order must match its rows.
    enum Mode { selected_faces, connected_faces };

    SEL_list_s& picked(int step) { return m_picks[step].selected; }
    int on_pick(DLG_cb_data_s* dialog, const QDUI_DIALOG_PICK_CB_s* pick);
    void keep_one(int step, bool newest);
    void change_step(DLG_cb_data_s* dialog, int to);
    void set_buttons(DLG_cb_data_s* dialog);
    bool on_ok(DLG_cb_data_s* dialog);
    void on_apply(DLG_cb_data_s* dialog);
    bool make();

    UI_SIMPL_data_s& m_data;
    const int m_former_step;
    std::array<QDUI_selection_s, step_count> m_picks;
    // m_steps_value belongs to the palette and already holds the new row when its callback runs.
    // m_step lags behind until change_step has put out the highlighting of the old list.
    int m_step = faces, m_steps_value = faces;
    Mode m_mode = connected_faces;
    // Tells on_ok whether the designer has picked since the step was entered.
    bool m_picked_in_step = false;
};

const char* cue_of(int step) {
    return nat110(step ? "Select datum plane to imprint" : "Select face on which to imprint plane");
}

// Thins a list to a single object. With A, B and C in that order, newest leaves C, and without it
// A stays. Each object is unhighlighted before it is removed, since afterwards the list no longer
// knows it.
void ImprintDialog::keep_one(int step, bool newest) {
    while (picked(step).size() > 1) {
        const tag_t other = newest ? picked(step).front().tag : picked(step).back().tag;
        DSS_HILT_unhighlight_object(other);
        picked(step).remove(other);
    }
}

int ImprintDialog::on_pick(DLG_cb_data_s* dialog, const QDUI_DIALOG_PICK_CB_s* pick) {
    const SEL_gesture_s& gesture = pick->selection->gesture;
    if (gesture.code != SEL_SELECTED && gesture.code != SEL_DESELECTED) return 1;
    if (gesture.code == SEL_SELECTED) {
        m_picked_in_step = true;
        // The first face settles the body, and from then on the filter turns away faces of other
        // bodies. A datum plane must not settle it, so the step is tested.
        if (m_step == faces && !m_data.body) m_data.body = ES_solid_ask_body(own(gesture.object.tag));
        // There is one plane at a time, and connected faces start from a single face, so a new
        // pick replaces the former one.
        if (m_step == plane || m_mode == connected_faces) keep_one(m_step, true);
    }
    set_buttons(dialog);
    mtStatusAreaImmediate("");
    return 1;
}

void ImprintDialog::set_buttons(DLG_cb_data_s* dialog) {
    // One face is enough for OK, because OK also leads to the next step. Apply creates at once and
    // needs both picks.
    const bool has_faces = !picked(faces).empty();
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, has_faces);
    mtChangeNavButtonSensitivity(dialog, MT_APPLY_BUTTON, has_faces && !picked(plane).empty());
}

void ImprintDialog::change_step(DLG_cb_data_s* dialog, int to) {
    // Has to happen while m_step still names the old list.
    SEL_unhighlight_list(&picked(m_step));
    mtChangeItemSelection(dialog, MT_find_item(dialog, &m_picks[m_step]), &m_picks[to]);
    m_step = m_steps_value = to;
    // A step is entered unchanged, which is what lets OK create the imprint if nothing more is
    // picked.
    m_picked_in_step = false;
    mtSetItemValue(dialog, MT_find_item(dialog, &m_steps_value), nullptr);
    dialog->cue = cue_of(to);
    SEL_highlight_list(&picked(to));
}

// True when there is a new imprint. What is wrong is told.
bool ImprintDialog::make() {
    std::vector<tag_t> split = SEL_ask_tags_in_list(&picked(faces));
    if (split.empty() || picked(plane).empty()) return false;
    std::ranges::transform(split, split.begin(), own);
    const tag_t datum = own(picked(plane).front().tag);
    // On failure the list stays dark here; both callers highlight it again.
    SEL_unhighlight_list(&picked(m_step));
    UNDO_change change("Imprint Faces", UNDO_hidden);
    MODL_feature* feature = nullptr;
    // The connected form takes one face only, which is why keep_one sees to it that the list holds
    // no more in that mode.
    const int error = m_mode == connected_faces ? SIMPL_create_imprint_loop_feat(split.front(), datum, &feature)
                                                : SIMPL_create_imprint_faces_feat(split, datum, &feature);
    mtStatusAreaImmediate("");
    if (error) {
        mtErrorDialog(nat110("Imprint on Faces"), {ERROR_decode(error)});
        return false;
    }
    change.keep();
    // The edges of the imprint join the command's boundary edges, so they can bound what is kept.
    m_data.use_imprint(feature);
    return true;
}

// It creates only when nothing was picked since the step was entered; otherwise it leads to the other step.
bool ImprintDialog::on_ok(DLG_cb_data_s* dialog) {
    // In a plain run, a face is picked and OK leads to the plane; a plane is picked and OK leads
    // back to the faces; nothing is picked there, and the third OK creates.
    if (picked(faces).empty() || picked(plane).empty() || m_picked_in_step) {
        change_step(dialog, m_step == faces ? plane : faces);
        return false;
    }
    if (make()) return true;
    SEL_highlight_list(&picked(m_step));
    return false;
}

void ImprintDialog::on_apply(DLG_cb_data_s* dialog) {
    if (!make()) return SEL_highlight_list(&picked(m_step));
    // The next imprint begins with empty lists, and with the faces. Body and imprints in the
    // command's data stay.
    for (QDUI_selection_s& picks : m_picks) SEL_free_list(&picks.selected);
    change_step(dialog, faces);
    set_buttons(dialog);
}

int ImprintDialog::run() {
    MT_item_s steps{MT_TOOL_PALETTE, nat110("Selection Steps"), &m_steps_value,
                    MT_rows{nat110("Face"), nat110("Datum Plane")},
                    MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { change_step(dialog, m_steps_value); })};
    steps.row_bitmaps = {"select_face", "datumplane"};
    const auto change_mode = [this](DLG_cb_data_s* dialog, auto*) {
        // m_mode already has the new value. Of several faces the first one picked stays, whereas a
        // later pick in this mode replaces it.
        if (m_mode == connected_faces) keep_one(faces, false);
        set_buttons(dialog);
    };
    return mtDialogExtended(
        cue_of(faces), nat110("Imprint on Faces"),
        {{MT_SELECTION, "", &m_picks[faces]},
         steps,
         {MT_RADIO_BOX, nat110("Imprint on"), &m_mode, MT_rows{nat110("Selected Faces"), nat110("Connected Faces")},
          MT_on(MT_CHANGED, change_mode)},
         {MT_OK_CB, [this](DLG_cb_data_s* dialog, auto*) { return on_ok(dialog); }},
         {MT_APPLY_CB, [this](DLG_cb_data_s* dialog, auto*) { on_apply(dialog); }},
         {MT_BACK_CB, [](auto*, auto*) {}},
         {MT_CANCEL_CB, [this](auto*, auto*) { m_data.offer_to_delete_sheets(); }},
         {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { set_buttons(dialog); }}});
}

}  // namespace

int UI_SIMPL__imprint_dialog(UI_SIMPL_data_s* data) { return ImprintDialog(data).run(); }

// ---- Choosing ----
int UI_SIMPL__edit_imprints_dialog(UI_SIMPL_data_s* data) {
    std::vector<MODL_feature*> imprints;
    if (const auto* body = TAG_ask<RM_entity>(data->body)) imprints = SIMPL_ask_imprints(body);
    // A feature can build only on what comes before it, so imprints made later than the edited
    // feature are not offered.
    std::erase_if(imprints, [&](const MODL_feature* one) { return !FREC_earlier()(one, data->feature); });
    MT_rows names;
    for (const MODL_feature* imprint : imprints) names.push_back(FREC_ask_displayed_name(imprint));

    int row = 0;
    std::vector<tag_t> shown;
    const auto show = [&](DLG_cb_data_s* dialog) {
        // The old edges go dark and the list is emptied in one go, before the edges of the rows
        // now chosen are gathered.
        UI_SIMPL_highlight_face_set(std::exchange(shown, {}), false);
        for (const int chosen : mtQueryList(dialog, MT_find_item(dialog, &row)))
            std::ranges::copy(SIMPL_ask_imprint_loop(imprints[chosen]), back_inserter(shown));
        UI_SIMPL_highlight_face_set(shown, true);
    };
    const auto start = [&](DLG_cb_data_s* dialog, auto*) {
        // Row i stands for imprints[i], since the names were gathered in the same order; the rows
        // must not be sorted on their own.
        for (int i = 0; i < std::ssize(imprints); ++i)
            if (data->imprints.contains(imprints[i]->tag()))
                mtSelectFromListItem(dialog, MT_find_item(dialog, &row), i);
        show(dialog);
    };
    const auto take = [&](DLG_cb_data_s* dialog, auto*) {
        // All are dropped before the chosen ones are taken up again. Done one by one, dropping an
        // imprint could take away an edge that it shares with one just chosen.
        for (MODL_feature* imprint : data->imprints.all<MODL_feature>()) data->drop_imprint(imprint);
        for (const int chosen : mtQueryList(dialog, MT_find_item(dialog, &row))) data->use_imprint(imprints[chosen]);
    };
    // Holds shown by reference, so it puts out whatever was highlighted last.
    const AtEnd unlit([&] { UI_SIMPL_highlight_face_set(shown, false); });
    return mtDialogExtended(nat110("Select imprint features to be used by Simplify"), nat110("Edit Imprints"),
                            {{MT_MULTIPLE_LIST, nat110("Imprints"), &row, names,
                              MT_on(MT_CHANGED, [&](DLG_cb_data_s* dialog, auto*) { show(dialog); })},
                             {MT_OK_CB, take},
                             {MT_START_CB, start}});
}
