// The dialog in which the user pairs old curves with new ones.
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "occtree/occ.h"
#include "qdutilsint/mapping/ui_section_mapping_node.h"
#include "secmap.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt_accelerator.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/gestures/git_handles.h"
#include "widgetry/menus/view_popup.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/trees/easytl_app.h"

using namespace QDS;

namespace {

constexpr int list_height = 200, column_width = 83, delete_width = 40;
constexpr const char* any_curve_prompt = "Select a curve to match";

// The curves are read once, on construction. After a change to the node a new Entry is needed,
// while an existing one still knows the earlier curves even when its node is deleted.
struct Entry {  // a row of the list, with the curves that its node has now
    explicit Entry(int row) : row(row), node(TAG_ask<UI_section_mapping_node>(row)) {
        node->ask_node_curves(&old_curve, &new_curve);
    }
    bool is_complete() const { return old_curve && new_curve; }
    std::vector<tag_t> curves() const {
        std::vector<tag_t> both{old_curve, new_curve};
        std::erase(both, NULL_TAG);
        return both;
    }
    void paint(secmap_colour_e colour) const {
        for (const tag_t curve : curves()) secmap_paint(curve, colour);
    }
    void highlight(bool on) const {
        std::ranges::for_each(curves(), on ? DSS_HILT_highlight_object : DSS_HILT_unhighlight_object);
    }

    int row;
    UI_section_mapping_node* node;
    tag_t old_curve = NULL_TAG, new_curve = NULL_TAG;
};

// Keeps three records in agreement: the rows with their nodes, the context's sets of unmapped
// curves, and the curves selected in the dialog. A curve taken into an entry leaves its unmapped
// set and returns there when it leaves the entry. Entries hold at least one curve; one that loses
// its last is deleted.
class Assistant {
public:
    explicit Assistant(secmap_context& context);
    // The callbacks set in the constructor capture this, so a copy would call back into the first
    // object.
    Assistant(const Assistant&) = delete;
    ~Assistant();

    bool run();  // true for OK
    UI_SC_section_mapping_status_t collect_result(SC_curve_map& result) const;

private:
    void start(DLG_cb_data_s* dialog);
    bool admits(SEL_selected_object_s* object) const;
    void on_gesture();

    void add_curve(tag_t curve);
    void remove_curve(tag_t curve);
    void remove_entry(const Entry& entry);
    void delete_selected();

    void highlight_selected();
    void select_only(int row);
    void deselect_all();
    void move_on(int from = 0);
    void update_sensitivities();

    bool is_split() const { return m_context.layout && m_context.layout->IsNewLayoutDisplayed(); }
    void switch_layouts();
    void synchronize(bool on);

    secmap_context& m_context;
    DLG_cb_data_s* m_dialog = nullptr;  // these two while it is open
    EASYTL_app* m_list = nullptr;
    std::set<int> m_rows;  // which are the tags of their nodes
    const char* m_context_label = "Show Context";
    // Starts from the setting that synchronize() last stored in the global.
    bool m_synchronize = secmap_synchronize_views;
    QDUI_selection_s m_selection;
    const SEL_pushed_scope m_scope{SEL_SCOPE_WORK_PART};
    const UNDO_button_lock m_undo_lock;
};

// ---- The dialog ----
Assistant::Assistant(secmap_context& context) : m_context(context) {
    GIT_init_context(&m_selection, this);
    GIT_set_gesture_mask(&m_selection, GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION | GIT_GCB_DBCLICK);
    SEL_enable_all_wires(&m_selection.filter, true);
    SEL_enable_rm_types(&m_selection.filter, {RM_point});
    m_selection.objects = SEL_SELECT_OBJECTS_BOTH;
    m_selection.callback = [this](auto*, auto*) { on_gesture(); };
    m_selection.filter_procedure = [this](SEL_selected_object_s* object, auto*) { return admits(object); };
    m_selection.double_click_filter = [this](SEL_selected_object_s* object, auto*) {
        return m_context.markers.is_new_arrow(object->tag);
    };
    ModlUtilsJA::SetInSectionMappingReplacementAssistantEnvironment(true);
}

Assistant::~Assistant() {
    SEL_free_list(&m_selection.selected);
    for (const int row : m_rows) OM_delete_object(TAG_ask_pointer_of_tag(row));
    ModlUtilsJA::SetInSectionMappingReplacementAssistantEnvironment(false);
}

bool Assistant::run() {
    const Connection style_chosen = UIPOPUP_rendering_style_listeners().connect([this] {
        if (m_context.layout) m_context.layout->ProcessRenderingStyle();
    });
    // The Delete condition tests m_list first because the list does not exist until start has run.
    const MT_items items{
        {MT_LABEL, nat110("Correspondencies")},
        {MT_TREE, "", MT_attribute(MT_HEIGHT, list_height)},
        {MT_BUTTON, nat110("Delete"), MT_attribute(MT_BITMAP, "delete_lc.bmp"), MT_attribute(MT_WIDTH, delete_width),
         MT_enabled_if([this] { return m_list && !m_list->AskSelectedRows().empty(); }),
         MT_on(MT_ACTIVATED, [this](auto*, auto*) { delete_selected(); })},
        {MT_BUTTON, MT_text_of([this] { return nat110(m_context_label); }),
         MT_on(MT_ACTIVATED, [this](auto*, auto*) { switch_layouts(); })},
        {MT_TOGGLE, nat110("Synchronize Views"), &m_synchronize,
         MT_on(MT_CHANGED, [this](auto*, auto*) { synchronize(m_synchronize); })},
        {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }},
        {MT_SELECTION, "", &m_selection}};
    return mtDialogExtended(nat110("Select matching curves and press OK to accept matches"),
                            nat110("Replacement Assistant"), items) == MT_OK;
}

void Assistant::start(DLG_cb_data_s* dialog) {
    m_dialog = dialog;
    const auto on_selection = [this] {
        highlight_selected();
        update_sensitivities();
    };
    // The list must exist before the pairs are added, since add_curve asks it for the selected
    // rows.
    m_list = EASYTL_appFactory::Create(MT_find_tree(dialog), "",
                                       {.column_width = column_width, .on_selection = on_selection});
    // The pairs go through the same steps as the user's picks. The old curve opens an entry and
    // leaves it selected, so the new one joins it; the next old curve finds that side taken and
    // opens another entry.
    for (const auto& [old_curve, new_curve] : m_context.initial_pairs)
        for (const tag_t curve : {old_curve, new_curve}) {
            add_curve(curve);
            SEL_add_tag_to_list(&m_selection.selected, curve);
        }
    deselect_all();
    update_sensitivities();
    MT_add_dialog_accelerator(dialog, MT_synchronize_key, [this] { synchronize(!secmap_synchronize_views); });
}

void Assistant::update_sensitivities() {
    // One complete pair is enough for OK; unfinished entries do not block it.
    mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON,
                                 std::ranges::any_of(m_rows, [](int row) { return Entry(row).is_complete(); }));
}

UI_SC_section_mapping_status_t Assistant::collect_result(SC_curve_map& result) const {
    // Old curves left over do not matter, but a new one does: two full pairs and one unmapped new
    // curve put two pairs into the result and still give partial. A half-filled entry is not
    // written and also makes the result partial.
    bool complete = m_context.unmapped_new.empty();
    for (const int row : m_rows) {
        const Entry entry(row);
        if (entry.is_complete()) result[entry.old_curve] = entry.new_curve;
        complete = complete && entry.is_complete();
    }
    return complete ? UI_SC_MAPPING_COMPLETE : UI_SC_MAPPING_PARTIAL;
}

// ---- Picking ----
bool Assistant::admits(SEL_selected_object_s* object) const {
    if (DISP_OBJ_is_handle(object->tag)) return m_context.markers.is_new_arrow(object->tag);
    // The unmapped sets are searched by prototype tag, so an occurrence is replaced in the object
    // itself first.
    if (OCC_is_occurrence(object->tag)) object->tag = OCC_ask_prototype_of_occ(object->tag);
    // A curve already in an entry is no longer in the unmapped sets, so without this line it could
    // not be deselected.
    if (m_selection.gesture.code == SEL_DESELECTED) return true;
    if (m_context.unmapped_old.contains(object->tag) || m_context.unmapped_new.contains(object->tag)) return true;
    mtStatusAreaImmediate(nat110("Curve is mapped or not changed"));
    return false;
}

void Assistant::on_gesture() {
    const int code = m_selection.gesture.code;
    const tag_t object = m_selection.gesture.object.tag;
    // A single click on an arrow is not a pick: it is taken out of the selection again and only
    // remembered as the candidate for a double click, which then turns the loop marker.
    if (code == SEL_SELECTED && DISP_OBJ_is_handle(object)) {
        DSS_HILT_unhighlight_object(object);
        m_selection.selected.remove(object);
        m_selection.double_click_candidate = object;
    } else if (code == SEL_SELECTED) {
        add_curve(object);
    } else if (code == SEL_DESELECTED) {
        remove_curve(object);
    } else if (code == SEL_DOUBLE_CLICK) {
        m_context.markers.reverse(object);
    } else {
        ERROR_lprintf("ui_section_mapping: Unrecognized selection event %d\n", code);
    }
    update_sensitivities();
}

// ---- The entries ----
void set_curve(UI_section_mapping_node* node, bool is_old, tag_t curve) {
    if (is_old)
        node->set_node_snapshot_curve(curve);
    else
        node->set_node_new_curve(curve);
}

void Assistant::add_curve(tag_t curve) {
    mtStatusAreaImmediate("");
    // Taking the curve out of its set also tells which kind it is. A curve in neither set is
    // already in an entry or not open to mapping, and the entries stay as they are.
    const bool is_old = m_context.unmapped_old.erase(curve);
    if (!is_old && !m_context.unmapped_new.erase(curve)) return;

    const std::vector<int> selected = m_list->AskSelectedRows();
    // Only a single selected row with this side free takes the curve. With a row holding just an
    // old curve, a new curve completes it, while a second old curve opens a new entry.
    if (selected.size() != 1 || (is_old ? Entry(selected[0]).old_curve : Entry(selected[0]).new_curve)) {
        const auto* node =
            UI_section_mapping_nodeFactory::create_node(m_list, is_old ? curve : NULL_TAG, is_old ? NULL_TAG : curve);
        return select_only(*m_rows.insert(static_cast<int>(node->tag())).first);
    }
    UI_section_mapping_node* node = Entry(selected[0]).node;
    set_curve(node, is_old, curve);
    move_on(selected[0]);
    // A fresh Entry is read here to include the curve just set. The entry is complete, because it
    // held the other curve before.
    Entry(selected[0]).paint(secmap_paired);
    node->update_node_name(m_list);
}

void Assistant::remove_curve(tag_t curve) {
    mtStatusAreaImmediate("");
    const auto holder =
        std::ranges::find_if(m_rows, [=](int row) { return std::ranges::count(Entry(row).curves(), curve); });
    if (holder == m_rows.end()) return;
    const Entry entry(*holder);
    const bool is_old = curve == entry.old_curve;
    (is_old ? m_context.unmapped_old : m_context.unmapped_new).insert(curve);
    if (!entry.is_complete()) {
        remove_entry(entry);
        return move_on();
    }
    // Painted while entry still lists both curves, so the partner left behind also shows as
    // waiting.
    entry.paint(secmap_waiting);
    set_curve(entry.node, is_old, NULL_TAG);
    entry.node->update_node_name(m_list);
    // The gap becomes current, so the next pick of that kind fills it.
    select_only(entry.row);
}

// The entry's node pointer is dead afterwards; its row number and curves are copies and can still
// be used.
void Assistant::remove_entry(const Entry& entry) {
    m_list->DeleteRow(entry.row);
    m_rows.erase(entry.row);
    OM_delete_object(entry.node);
}

void Assistant::delete_selected() {
    for (const int row : m_list->AskSelectedRows()) {
        const Entry entry(row);
        remove_entry(entry);
        entry.paint(secmap_waiting);
        entry.highlight(false);
        for (const tag_t curve : entry.curves()) {
            (curve == entry.old_curve ? m_context.unmapped_old : m_context.unmapped_new).insert(curve);
            m_selection.selected.remove(curve);
        }
    }
    move_on();
    update_sensitivities();
}

// ---- The current entry ----
void Assistant::highlight_selected() {
    for (const int row : m_rows) Entry(row).highlight(false);
    for (const int row : m_list->AskSelectedRows()) Entry(row).highlight(true);
}

void Assistant::deselect_all() {
    m_list->SelectRows({});
    highlight_selected();
}

void Assistant::select_only(int row) {
    m_list->SelectRows({row});
    highlight_selected();
    const Entry entry(row);
    mtPromptArea(nat110(!entry.old_curve   ? "Select an old matching curve"
                        : !entry.new_curve ? "Select a new matching curve"
                                           : any_curve_prompt));
}

// Makes the first unfinished entry other than from current. If there is none, from itself stays
// selected; with zero, which stands for no row, nothing is selected and the general prompt
// appears.
void Assistant::move_on(int from) {
    for (const int row : m_list->AskRows())
        if (row != from && !Entry(row).is_complete()) return select_only(row);
    if (from) return select_only(from);
    deselect_all();
    mtPromptArea(nat110(any_curve_prompt));
}

// ---- The views ----
void Assistant::switch_layouts() {
    if (!m_context.layout) return;
    if (is_split())
        m_context.layout->DisplayOldLayout();
    else
        m_context.layout->DisplayNewLayout();
    // Asked again after the switch, so the label offers the opposite of what is now displayed: in
    // the split the button offers the context.
    m_context_label = is_split() ? "Show Context" : "Hide Context";
    mtChangeItemSensitivity(m_dialog, MT_find_item(m_dialog, &m_synchronize), is_split());
}

void Assistant::synchronize(bool on) {
    // Also guarantees a layout for the call at the end, as is_split() is false without one.
    if (!is_split()) return;
    secmap_synchronize_views = m_synchronize = on;
    // The accelerator comes here without touching the toggle, so its value is set explicitly.
    mtSetItemValue(m_dialog, MT_find_item(m_dialog, &m_synchronize), &m_synchronize);
    m_context.layout->SetViewSynchronization(on);
}

}  // namespace

UI_SC_section_mapping_status_t secmap_replacement_assistant_dialog(secmap_context& context, SC_curve_map& result) {
    Assistant assistant(context);
    // The result is filled only on OK, and before the assistant's destructor deletes the nodes it
    // is read from.
    return assistant.run() ? assistant.collect_result(result) : UI_SC_MAPPING_CANCELLED;
}
