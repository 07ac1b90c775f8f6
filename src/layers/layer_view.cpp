// Layer Visible in View: a list of views, in turn with the picking dialog for the layers of one.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/text.h"
#include "layerdesk/move_facts.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/update/bui_util.h"
#include "scriptrec/layer.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/view_lists.h"
#include "src/layers/layer_picking.h"
#include "viewkit/view.h"
#include "viewkit/view_layers.h"
#include "widgetry/dialogs/mt_scroll.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

using namespace QDS::Layers;
using OrvaneOpen::Layer::LayerManager;

static constexpr char title[] = "Layer Visible in View";

static bool is_fixed(tag_t view) {
    const DWG_facts_s& facts = DWG_ask_facts(view);
    return facts.associative_detail || facts.snapshot || facts.locked;
}

// Where the user is working decides the scope: the views of the drawing, those of the model, or
// else all views. Views that can't be edited on their own are then taken out, so the result may be
// empty.
static std::vector<tag_t> ask_offered_views() {
    const bool on_drawing = smUI_is_in(smUI_on_drawing);
    std::vector<tag_t> views = base_View_GetObjects(on_drawing                  ? BASE_views_of_drawing
                                                    : smUI_is_in(smUI_in_model) ? BASE_views_of_model
                                                                                : BASE_all_views);
    std::erase_if(views, [&](tag_t view) {
        // Previews are dropped on a drawing alone; the tests below hold everywhere.
        if (on_drawing && LAYER_ask_facts(view).drawing_preview) return true;
        return DWG_ask_facts(view).decoration || DWG_ask_facts(view).slave || is_fixed(view);
    });
    return views;
}

// Answers whether the tag is a view. If not, the reason goes to the log, and an internal error is
// raised as well when the checking level is above 0, so callers just have to stop.
static bool bui_Layer_ValidateView(tag_t view) {
    const int type = RM_ask_entity_type(view);
    if (type == RM_view) return true;
    const QDS::UString fault = type == RM_no_type
                                   ? QDS::UString::format("view %d not a valid displayable entity\n", view)
                                   : QDS::UString::format("view %d is not a view, but type %d\n", view, type);
    if (ERROR_ask_checking_level() > 0) ERROR_internal("bui_layer", __LINE__, "%s", fault.c_str());
    ERROR_lprintf("BUI_LAYER_view_visibility: %s", fault.c_str());
    return false;
}

static bool bui_Layer_ViewFilter(SEL_selected_object_s* object, QDUI_selection_s* selection) {
    const tag_t view = object->tag;
    if (LAYER_ask_facts(view).drawing_preview || is_fixed(view)) return false;
    // Other gestures need no more than the tests above. For these two the object must also be a
    // displayed view and, while a view is expanded, the work view itself.
    if (selection->gesture.code != SEL_SELECTED_ELSEWHERE && selection->gesture.code != SEL_OVER_OBJECT) return true;
    return object->type == RM_view && DSS_VIEW_is_displayed(view) &&
           (!DMV_is_view_expanded() || view == DSS_VIEW_ask_work_view());
}

namespace {

class ViewChooser {
public:
    explicit ViewChooser(const std::vector<tag_t>& views) : m_views(views) {}
    // The chooser lives for one whole round of the caller's loop, so the chosen view stays
    // highlighted while its layers are edited and loses the highlight here, whichever way the
    // round ends.
    ~ViewChooser() { DSS_HILT_highlight_member_view(m_chosen, false); }
    tag_t chosen() const { return m_chosen; }

    // The address of m_row both receives the selected row and identifies the list item, which
    // list() uses to find it again. The callbacks hold this as well, so the chooser must stay
    // where it is until the dialog ends.
    int run() {
        QDUI_selection_s picks;
        SEL_set_defaults(&picks, GIT_GCB_SINGLE_POSITION | GIT_GCB_SINGLE_SELECTION, 0, bui_Layer_ViewFilter,
                         [this](auto*, QDUI_DIALOG_PICK_CB_s* pick) { picked(pick); });
        SEL_enable_rm_types(&picks.filter, {RM_view}, true);
        MT_rows names;
        for (const tag_t view : m_views) names.push_back(OM_ask_user_name(view));
        constexpr int rows_in_sight = 10;
        return mtDialogExtended(
            "Choose view to change layer visibility", title,
            {{MT_LIST, "View", &m_row, names, MT_attribute(MT_MOST_ROWS, rows_in_sight),
              MT_on(MT_CHANGED, [this](auto*, auto*) { choose(m_row); }),
              MT_on(MT_DOUBLE_CLICK, [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, MT_OK); })},
             {MT_BUTTON, "Reset to Global", MT_on(MT_ACTIVATED, [this](auto*, auto*) { reset_to_global(); })},
             {MT_SELECTION, "", &picks},
             {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }},
             {MT_BACK_CB, [](auto*, auto*) {}}});
    }

private:
    int list() const { return MT_find_item(m_dialog, &m_row); }

    void start(DLG_cb_data_s* dialog) {
        m_dialog = dialog;
        const MT_rows& names = dialog->item(list()).rows;
        // The view edited last is looked up by name, then the work view. On a drawing or in a
        // model row 0 is taken whatever was found, as it is when neither name is in the list.
        auto row = std::ranges::find(names, settings().last_view_name);
        if (row == names.end()) row = std::ranges::find(names, OM_ask_user_name(DSS_VIEW_ask_work_view()));
        const bool takes_first = row == names.end() || smUI_is_in(smUI_on_drawing) || smUI_is_in(smUI_in_model);
        choose(takes_first ? 0 : static_cast<int>(row - names.begin()));
    }
    void choose(int row) {
        // Lets a row of -1, which stands for no selection, and an empty list pass without effect;
        // m_chosen then keeps its value.
        if (row < 0 || row >= std::ssize(m_views)) return;
        // The old highlight has to go before m_chosen is overwritten, since nothing else remembers
        // that view.
        DSS_HILT_highlight_member_view(m_chosen, false);
        m_chosen = m_views[row];
        DSS_HILT_highlight_member_view(m_chosen, true);
        mtSelectFromListItem(m_dialog, list(), row);
        MT_scroll_to_rows(m_dialog, list(), row, row);
    }
    void picked(QDUI_DIALOG_PICK_CB_s* pick) {
        // The selection helper below can leave the list without a selected row. The former row is
        // then chosen again, and if that was -1 too, choose ignores it.
        const int former = m_row;
        // One row more than there are views, so data() points to an element even when there are
        // none. The count passed on leaves the extra row out.
        std::vector<bui_View_row_s> rows(m_views.size() + 1);
        for (std::size_t i = 0; i < m_views.size(); ++i) rows[i].view = m_views[i];
        bui_View_list_s offered{rows.data(), list(), static_cast<int>(m_views.size()), true};
        bui_View_SelectViewInList(m_dialog, &offered, pick);
        SEL_free_list(&pick->selection->selected);
        choose(m_row < 0 ? former : m_row);
    }
    void reset_to_global() {
        // Also protects the remainder below: a view can be chosen only from a list that isn't
        // empty, so the divisor is at least 1.
        if (!m_chosen) return;
        settings().last_view_name = OM_ask_user_name(m_chosen);
        const int rc = LayerManager.ResetViewVisibilityToGlobal.journalled(CONTEXT_ask_root_part(), m_chosen);
        ERROR_check(rc == 0, "bui_layer", "rc == 0");
        // Moves on to the next view and wraps at the end: with three views, row 2 gives 3 % 3 = 0.
        choose((m_row + 1) % static_cast<int>(m_views.size()));
    }

    // A reference, so the caller's vector must outlive the chooser and keep its order, because
    // rows of the list are indices into it.
    const std::vector<tag_t>& m_views;
    DLG_cb_data_s* m_dialog = nullptr;
    int m_row = -1;
    tag_t m_chosen = NULL_TAG;
};

}  // namespace

static int edit_view(bui_layerop_t& record, tag_t view) {
    // Runs for each Apply and once more after OK. Because the view's layers are asked for anew, an
    // OK that follows an Apply without further changes finds them equal and sets nothing.
    const auto layerDone = [&] {
        settings().last_view_name = OM_ask_user_name(view);
        settings().default_filter = record.filter;
        // A view that nobody has changed goes on following the part's layers.
        if (record.included == base_Layer_AskVisibleInView(view)) return;
        const int rc =
            LayerManager.SetVisibleInView.journalled(CONTEXT_ask_root_part(), view, LAYER_ask_numbers(record.included));
        ERROR_check(rc == 0, "bui_layer", "rc == 0");
    };
    // The record is reused from view to view, so the layers of the former one must be replaced
    // before the dialog opens.
    record.included = base_Layer_AskVisibleInView(view);
    const int response =
        buildViewOrCategoryDialog(record, {.cue = "Set visible layers in view or select object",
                                           .title = title,
                                           .name = OM_ask_user_name(view),
                                           .label = "Visible",
                                           .include = "Visible",
                                           .exclude = "Invisible",
                                           .choose_buttons_message = "To update list box, choose Visible or Invisible",
                                           .choose_ok_message = "To update display, choose OK or Apply",
                                           .apply = layerDone});
    // Any other response discards what was changed since the last Apply, but not what that Apply
    // has already set.
    if (response == MT_OK) layerDone();
    mtClearStatusArea();
    return response;
}

void BUI_LAYER_view_visibility(tag_t view) {
    const Trace traced("BUI_LAYER_view_visibility");
    // Declared outside the loop, so a filter entered for one view is still there for the next.
    bui_layerop_t record{.filter = settings().default_filter};
    const std::vector<tag_t> views = ask_offered_views();
    const HELP_context help("gwy_layerVisibleinview");
    if (view) {
        // A view that isn't on offer is replaced by NULL_TAG for the second check. The first check
        // still sees the tag itself, so a wrong type is reported under its own number.
        const tag_t offered = std::ranges::count(views, view) ? view : NULL_TAG;
        if (bui_Layer_ValidateView(view) && bui_Layer_ValidateView(offered)) edit_view(record, view);
        return;
    }
    // Each round picks a view and edits it. Leaving the list without OK ends the command, as does
    // Cancel in the editing dialog. OK there ends it if there is just one view; with three, the
    // list comes up again, starting from the name that layerDone stored.
    for (;;) {
        ViewChooser chooser(views);
        if (chooser.run() != MT_OK || !bui_Layer_ValidateView(chooser.chosen())) return;
        const int response = edit_view(record, chooser.chosen());
        if (response == MT_CANCEL || (response == MT_OK && views.size() == 1)) return;
    }
}

void bui_Layer_View() { BUI_LAYER_view_visibility(NULL_TAG); }
