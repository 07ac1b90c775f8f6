#include "widgetry/selection/sel.h"

#include <algorithm>
#include <optional>

#include "modelstore/part.h"
#include "occtree/original.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_global.h"
#include "widgetry/selection/sel_helper.h"
#include "widgetry/selection/sel_manager.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/session/answer.h"

bool SEL_is_select_gesture(int code) {
    return code == SEL_SELECTED || code == SEL_SELECTED_SEVERAL || code == SEL_SELECTED_ELSEWHERE;
}
bool SEL_is_deselect_gesture(int code) {
    return code == SEL_DESELECTED || code == SEL_DESELECTED_SEVERAL || code == SEL_DESELECTED_ELSEWHERE;
}
bool SEL_is_drag_gesture(int code) {
    return code == SEL_DRAG_BEGIN || code == SEL_DRAG_MOVE || code == SEL_DRAG_END || code == SEL_SNAPPED_DRAG_MOVE ||
           code == SEL_SNAPPED_DRAG_END;
}

void SEL_set_defaults(QDUI_selection_s* selection, int mask, int options, SEL_filter_procedure_t filter_procedure,
                      SEL_callback_t callback) {
    *selection = {.mask = mask,
                  .options = options,
                  .filter_procedure = std::move(filter_procedure),
                  .callback = std::move(callback)};
}

// ---- What can be picked ----
static int default_scope = SEL_SCOPE_ANY_PART;
int SEL_ask_default_scope() { return default_scope; }
void SEL_set_default_scope(int scope) { default_scope = scope; }

static bool is_in_work_part(tag_t tag) {
    const auto [component, object] = DSS_locate(tag);
    if (!object) return DSS_ask_component_above(component) == CONTEXT_ask_work_occ();
    return component == CONTEXT_ask_work_occ() && PART_ask_part_of_object(object) == CONTEXT_ask_work_part();
}

static int ask_scope(const QDUI_selection_s& selection) {
    if (selection.helper && !selection.helper->IsInterpartSelectionAllowed()) return SEL_SCOPE_WORK_PART;
    const int own = selection.scope || !selection.helper ? selection.scope : selection.helper->GetDefaultScope();
    return own ? own : default_scope;
}

static constexpr char not_in_work_part[] = "it is not in the work part; \"menu Work Part\" chooses another";

static std::string ask_refusal_of_model(const QDUI_selection_s& selection, const SEL_selected_object_s& object) {
    if (ask_scope(selection) == SEL_SCOPE_WORK_PART && !is_in_work_part(object.tag)) return not_in_work_part;
    if (RM_ask_sleep_state(object.tag)) return "it is not in the model now";
    if (object.view && !selection.takes_hidden && !DSS_VIEW_shows(object.view, object.tag)) return "it is not shown";
    if (object.view && !DSS_is_on_selectable_layer(object.tag)) return "its layer is not selectable";
    if (selection.options & SEL_ONLY_IN_WORK_VIEW && object.view && object.view != DSS_VIEW_ask_work_view())
        return "it is not in the work view";
    return "";
}

static std::string procedures_reason;
int SEL_refuse(std::string reason) {
    procedures_reason = std::move(reason);
    return 0;
}
int SEL_filter_work_part(SEL_selected_object_s* object, QDUI_selection_s*) {
    return PART_ask_part_of_object(OCC_ask_original(object->tag)) == CONTEXT_ask_work_part() ||
           SEL_refuse(not_in_work_part);
}

int SEL_filter_unit(SEL_selected_object_s* object, QDUI_selection_s*) {
    const int unit = PART_ask_units(PART_ask_part_of_object(OCC_ask_original(object->tag)));
    if (unit == PART_ask_units(CONTEXT_ask_root_part())) return 1;
    return SEL_refuse(unit == PART_english ? "its part is in inches, and the displayed one in millimeters"
                                           : "its part is in millimeters, and the displayed one in inches");
}

void SEL_tell_left_out(const SEL_left_out_t& left_out) {
    constexpr std::size_t most = 5;
    std::string text;
    for (const auto& [reason, objects] : left_out) {
        std::vector<std::string> names;
        if (objects.size() <= most) std::ranges::transform(objects, back_inserter(names), OM_ask_user_name);
        text += (text.empty() ? "" : "; ") +
                (names.empty() ? std::to_string(objects.size()) + " objects" : UI_list(names)) +
                (reason.empty() ? "" : " (" + reason + ")");
    }
    if (!text.empty()) UI_print("Left out: " + text + ".");
}

static SEL_global_filter_t global_filter = nullptr;
void SEL_set_global_filter(SEL_global_filter_t filter) { global_filter = filter; }

static bool passes_global_filter(QDUI_selection_s* selection, SEL_selected_object_s* object) {
    if (!global_filter || selection->bypass_global_filter) return true;
    int kind[] = {object->type, object->subtype};
    tag_t candidate = object->tag;
    if (!global_filter(object->tag, kind, nullptr, selection, &candidate)) return false;
    if (candidate != object->tag) SEL_ask_entity_type_and_subtype(candidate, &object->type, &object->subtype);
    object->tag = candidate;
    return true;
}

// The procedure is a copy: it may put another in its place.
static std::string ask_refusal(SEL_filter_procedure_t procedure, QDUI_selection_s* selection,
                               SEL_selected_object_s* object) {
    procedures_reason = "it can't be used here";
    return !procedure || procedure(object, selection) ? "" : procedures_reason;
}

std::string SEL_ask_snap_refusal(QDUI_selection_s* selection, SEL_selected_object_s object) {
    if (!passes_global_filter(selection, &object)) return "it can't be picked on a drawing";
    if (std::string refusal = ask_refusal_of_model(*selection, object); !refusal.empty()) return refusal;
    return ask_refusal(selection->snap_client.filter, selection, &object);
}

std::string SEL_ask_refusal(QDUI_selection_s* selection, SEL_selected_object_s* object) {
    if (object->type != RM_display_object) {
        if (!passes_global_filter(selection, object)) return "it can't be picked on a drawing";
        if (selection->objects == SEL_SELECT_DISPLAY_OBJECTS_ONLY) return "only handles can be picked now";
        if (std::string refusal = ask_refusal_of_model(*selection, *object); !refusal.empty()) return refusal;
        const auto* manager = selection->filter_manager.get();
        if (!selection->filter.admits(*object) || (manager && !manager->Admits(*object)))
            return "it is not of a kind that is asked for";
    } else if (selection->objects == SEL_SELECT_REGULAR_OBJECTS_ONLY) {
        return "handles can't be picked now";
    }
    return ask_refusal(selection->filter_procedure, selection, object);
}

// ---- Steps of a dialog ----
static QDUI_selection_s* find_active_step(const DLG_cb_data_s& dialog) {
    QDUI_selection_s* active = nullptr;
    for (const MT_item_s& item : dialog.items) {
        if (!item.visible || !item.sensitive) continue;
        QDUI_selection_s* step = item.part ? find_active_step(*item.part) : nullptr;
        if (item.kind == MT_SELECTION) step = std::get<QDUI_selection_s*>(item.data);
        if (step && (!active || step->activated > active->activated)) active = step;
    }
    return active;
}
static QDUI_selection_s* find_nearest_step(const DLG_cb_data_s* dialog) {
    for (; dialog; dialog = dialog->owner)
        if (QDUI_selection_s* step = find_active_step(*dialog)) return step;
    return nullptr;
}

void SEL_activate(QDUI_selection_s* selection) {
    static unsigned activations = 0;
    selection->activated = ++activations;
}
void mtSetSelectionData(DLG_cb_data_s* dialog, const QDUI_selection_s* from) {
    QDUI_selection_s* step = find_nearest_step(dialog);
    if (!step) return;
    if (step != from) *step = *from;
    SEL_activate(step);
}
void mtAskSelectionData(DLG_cb_data_s* dialog, QDUI_selection_s* into) {
    const QDUI_selection_s* step = find_nearest_step(dialog);
    if (step && step != into) *into = *step;
}
void mtChangeItemSelection(DLG_cb_data_s* dialog, int item, QDUI_selection_s* selection) {
    std::get<QDUI_selection_s*>(dialog->item(item).data) = selection;
    SEL_activate(selection);
}

// ---- Pushed selections ----
namespace {
struct Pushed {
    std::shared_ptr<QDUI_selection_s> selection;
    std::optional<std::weak_ptr<DLG_cb_data_s>> dialog;
};
}  // namespace
static auto& pushed = *new std::vector<Pushed>;

QDUI_selection_s* SEL_push_current_selection(DLG_cb_data_s* dialog) {
    const auto dialogs = MT_dialogs_in_reach();
    if (!dialog && !dialogs.empty() && !dialogs.front()->in_graphics) dialog = dialogs.front().get();
    while (dialog && dialog->owner) dialog = dialog->owner;
    Pushed& entry = pushed.emplace_back(Pushed{std::make_shared<QDUI_selection_s>(), {}});
    if (dialog) entry.dialog = dialog->weak_from_this();
    return entry.selection.get();
}
void SEL_pop_current_selection(QDUI_selection_s* selection) {
    const auto entry = std::ranges::find(pushed, selection, [](const Pushed& one) { return one.selection.get(); });
    if (entry == pushed.end()) return;
    SEL_unhighlight_list(&selection->selected);
    const Pushed popped = std::move(*entry);  // its callbacks may own what pops another
    pushed.erase(entry);
    if (selection->destroy_callback) selection->destroy_callback();
}
bool SEL_is_any_pushed() { return !pushed.empty(); }

static std::shared_ptr<QDUI_selection_s> find_pushed(const std::shared_ptr<DLG_cb_data_s>& dialog) {
    for (auto entry = pushed.rbegin(); entry != pushed.rend(); ++entry)
        if (dialog ? entry->dialog && entry->dialog->lock() == dialog : !entry->dialog) return entry->selection;
    return nullptr;
}

// ---- Whose turn it is ----
SEL_receiver_s SEL_ask_receiver() {
    std::shared_ptr<DLG_cb_data_s> modal;
    for (const auto& dialog : MT_dialogs_in_reach()) {
        if (const auto selection = find_pushed(dialog)) return {selection.get(), dialog, selection};
        if (QDUI_selection_s* step = find_active_step(*dialog)) return {step, dialog};
        if (dialog->modal) modal = dialog;
    }
    if (const auto selection = find_pushed(nullptr)) return {selection.get(), modal, selection};
    return {modal ? nullptr : SEL_ask_persistent_context(), modal};
}
QDUI_selection_s* SEL_ask_current_selection_context() { return SEL_ask_receiver().selection; }

// ---- Pointing from elsewhere ----
void SEL_set_superhilite(const SEL_selected_object_s* object, bool on) { DSS_HILT_set_superhighlight(object->tag, on); }
const std::vector<tag_t>& SEL_ask_superhilited() { return DSS_HILT_ask_superhighlighted(); }
