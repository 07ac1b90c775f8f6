/*
 * Runs a flat list box on top of a tree list, with rows addressed by object tag. The app keeps the
 * options and an index from tag to node, while the node behind a row passes the tree's events on
 * to the caller's callbacks. Rows come in through add_node; when one leaves the tree,
 * OnRemoveFromTree tells the app and deletes the node. InitCreate has to run before rows are
 * added, since nodes find their app as the owner of the tree.
 */
#include "corebase/error.h"
#include "corebase/sm.h"
#include "corebase/text.h"
#include "qdutilsint/nav/qdtl_listbox_app.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/evt_timeout.h"
#include "widgetry/trees/qdtl_macro.h"

namespace QDS {

static constexpr char source[] = "qdtl_listbox_app_definitions", schema[] = "QDS::QDTL_LISTBOX";
static const OM::Class<QDTL_LISTBOX_app, QDTL_tree_list_application> app_class{"QDS::QDTL_LISTBOX_app", schema, 15,
                                                                               OM::window};
static const OM::Class<QDTL_LISTBOX_node, QDTL_node> node_class{"QDS::QDTL_LISTBOX_node", schema, 16};

using Options = QDTL_LISTBOX_options_s;

// A std::string cannot be built from a null pointer, so null becomes empty text.
static std::string text_of(const char* text) { return text ? text : ""; }

static unsigned tag_of(TL_tree_list* tree, TL_item_s* row) {
    auto* node = dynamic_cast<QDTL_LISTBOX_node*>(tree->GetNodeOfItem(row));
    // 0 stands for no object, as with a row whose node is of another class.
    return node ? node->GetObjectTag() : 0;
}

// ---- Life ----
QDTL_LISTBOX_app* QDTL_LISTBOX_appFactory::Create(TL_tree_list* tree, const char* name, Options* options,
                                                  DLG_cb_data_s* dialog, void* client_data) {
    auto* list = OM_create_object<QDTL_LISTBOX_app>();
    list->InitCreate(tree, name, options, dialog, client_data);
    return list;
}

void QDTL_LISTBOX_app::InitCreate(TL_tree_list* tree_list, const char* title, Options* options, DLG_cb_data_s* dialog,
                                  void* client_data) {
    if (!title) ERROR_internal(source, __LINE__, "You did not supply a name for the tree");
    if (!tree_list) ERROR_internal(source, __LINE__, "You did not supply an existing TL_tree_list_p_t object");
    if (!dialog) ERROR_internal(source, __LINE__, "Dialog data is NULL");
    name = title;
    closure = client_data;
    dialog_data = dialog;
    tree = tree_list;
    // The options come first because the column width and tree data used below are read from them.
    if (options) TakeOptions(*options);
    tree->SetTreeOwner(this);
    tree->InsertColumn({.title = name, .width = callback_data.column_width});
    constexpr TL_tree_list_data_s plain_list{.style = 3};
    tree->SetTreeData(callback_data.tree_list_data ? *callback_data.tree_list_data : plain_list);
    callback_data.tree_list_data = nullptr;  // the caller's, and only for this call
    QDTL_set_macro_handler(tree, this);
}

void QDTL_LISTBOX_app::TakeOptions(const Options& options) {
    // A group of fields is copied only if its bit is set in which; the others keep the values they
    // had. With the bits for notify and width set, notify_cb and column_width are taken, and a
    // tooltip_cb in the same struct is ignored.
    const auto take = [&](int group, auto... fields) {
        if (options.which & group) ((callback_data.*fields = options.*fields), ...);
    };
    take(QDTL_LISTBOX_with_tree_data, &Options::tree_list_data);
    take(QDTL_LISTBOX_with_notify, &Options::notify_cb);
    take(QDTL_LISTBOX_with_editing, &Options::begin_edit_cb, &Options::end_edit_cb);
    take(QDTL_LISTBOX_with_width, &Options::column_width);
    take(QDTL_LISTBOX_with_dragging, &Options::drag_allowed_cb, &Options::drop_type_cb, &Options::drop_cb);
    take(QDTL_LISTBOX_with_tooltips, &Options::tooltip_cb);
    // The text is copied, so the caller's string need not outlive the call.
    if (options.which & QDTL_LISTBOX_with_editing) edit_status_text = text_of(options.edit_status_text);
    // The pointer and its bit have to agree; one without the other is reported.
    if (options.which & QDTL_LISTBOX_with_tree_data)
        ERROR_check(options.tree_list_data, source, "options != 0 && options->tree_list_data != 0");
    else
        ERROR_check(!options.tree_list_data, source, "options == 0 || options->tree_list_data == 0");
}

bool QDTL_LISTBOX_app::OnNotify(int code, void*) {
    if (code != TL_tree_destroyed) return false;
    // The owner is cleared before the list goes, so that GetApp cannot find a deleted object.
    // After the delete no member may be touched.
    tree->SetTreeOwner(nullptr);
    OM_delete_object(this);
    return false;
}

// ---- Rows ----
std::unordered_map<unsigned, QDTL_LISTBOX_node*>& QDTL_LISTBOX_app::Index() const {
    // The index is rebuilt when the two numbers differ, and the exchange marks it as current in
    // the same step.
    if (std::exchange(indexed_version, version) == version) return index;
    index.clear();
    for (QDTL_LISTBOX_node* node : nodes.all()) index.emplace(node->GetObjectTag(), node);
    return index;
}

void QDTL_LISTBOX_app::NoteChange() {
    static long latest = 0;
    // Setting both numbers alike declares the index up to date, so a caller must have changed it
    // along with nodes. The counter is shared by all lists, so two changes do not get the same
    // number.
    version = indexed_version = ++latest;
}

TL_item_s* QDTL_LISTBOX_app::FindRow(unsigned tag) const {
    const auto found = Index().find(tag);
    return found == index.end() ? nullptr : found->second->GetTreeItem();
}

TL_item_s* QDTL_LISTBOX_app::FindSortedPlace(const char* text) const {
    // Rows with equal text are passed, so a new one lands after them. With Arm, Bolt and Nut in
    // the list, Cap goes after Bolt, and Aim gets TL_first. The rows have to be in order already,
    // because the walk stops at the first greater one.
    TL_item_s* after = TL_first;
    for (TL_item_s* row = tree->GetRootItem(); row && STR_collate(tree->GetCellText(row, 0), text_of(text)) <= 0;
         row = tree->GetNextSiblingItem(row))
        after = row;
    return after;
}

void QDTL_LISTBOX_app::add_node(unsigned tag, const char* text, int flags) {
    // Tags are the keys of the index, so a second row for the same tag is refused.
    if (!ERROR_check(!FindRow(tag), source, "node1 == node2 || node1->GetObjectTag() != node2->GetObjectTag()")) return;
    QDTL_LISTBOX_node* node = QDTL_LISTBOX_nodeFactory::Create(tag, text, flags);
    Index().emplace(tag, node);
    nodes.add(node);
    NoteChange();
    TL_item_s* row = tree->InsertItem(node, TL_root, flags & QDTL_LISTBOX_sorted ? FindSortedPlace(text) : TL_last);
    if (flags & QDTL_LISTBOX_marked) tree->SetItemState(row, TL_bold, true);
}

void QDTL_LISTBOX_app::on_node_deleted(QDTL_LISTBOX_node* node) {
    Index().erase(node->GetObjectTag());
    nodes.remove(node);
    NoteChange();
}

// The index and nodes are not touched here; they follow in on_node_deleted when the row leaves the
// tree.
void QDTL_LISTBOX_app::remove_node(unsigned tag) { tree->DeleteItem(FindRow(tag)); }
void QDTL_LISTBOX_app::clear() { tree->DeleteAllItems(); }

void QDTL_LISTBOX_app::do_edit_in_place(unsigned tag, int column) {
    constexpr unsigned milliseconds = 100;
    if (!FindRow(tag)) return;
    EVT_add_timeout(milliseconds, [self = this->tag(), tag, column] {  // the list, or the row, may be gone by then
        const auto* list = TAG_ask<QDTL_LISTBOX_app>(self);
        if (TL_item_s* row = list ? list->FindRow(tag) : nullptr) {
            // The row is brought into view before the edit begins; OnBeginLabelEdit can still
            // refuse it.
            list->tree->EnsureVisible({row, column});
            list->tree->BeginLabelEdit({row, column});
        }
        return 0u;
    });
}

// ---- Looks ----
void QDTL_LISTBOX_app::set_node_icon(unsigned tag, const char* icon) {
    if (TL_item_s* row = FindRow(tag)) tree->SetItemIcons(row, text_of(icon), text_of(icon));
}

void QDTL_LISTBOX_app::SetNodeColor(unsigned tag, const char* colour) const {
    if (TL_item_s* row = FindRow(tag)) tree->SetItemColour(row, text_of(colour));
}

void QDTL_LISTBOX_app::ensure_node_visible(unsigned tag) const {
    if (TL_item_s* row = FindRow(tag)) tree->EnsureVisible({row});
}

void QDTL_LISTBOX_app::ask_node_text(unsigned tag, int* count, char*** texts) {
    // The array and its strings are SM copies for the caller to free; an unknown tag gives 0 and
    // null.
    TL_item_s* row = FindRow(tag);
    *count = row ? tree->GetColumnCount() : 0;
    *texts = row ? SM_alloc_array<char*>(*count) : nullptr;
    for (int column = 0; column < *count; ++column)
        (*texts)[column] = SM_string_copy(tree->GetCellText(row, column).c_str());
}

void QDTL_LISTBOX_app::set_node_text(unsigned tag, int count, char** texts) {
    TL_item_s* row = FindRow(tag);
    // Surplus texts are ignored and missing ones leave their cells alone: with 3 columns, 5 texts
    // write 3 cells and 2 texts write 2. A null text empties its cell.
    for (int column = 0; row && column < std::min(count, tree->GetColumnCount()); ++column)
        tree->SetCellText(row, column, text_of(texts[column]));
}

// ---- Check marks ----
unsigned short QDTL_LISTBOX_app::ask_node_checked(unsigned tag) {
    TL_item_s* row = FindRow(tag);
    return row ? tree->GetItemState(row, TL_state_image) : TL_no_check;
}

void QDTL_LISTBOX_app::set_node_checked(unsigned tag, unsigned short state) {
    TL_item_s* row = FindRow(tag);
    // The state is unsigned, so the upper limit is the one bound to test.
    if (row && ERROR_check(state < TL_image_count, source, "state < 16")) tree->SetCheckMark(row, state);
}

void QDTL_LISTBOX_app::set_checkmark_icons(int n_icons, const char** icons) {
    if (!ERROR_check(n_icons <= TL_image_count - TL_first_own_image, source, "n_icons <= 13")) return;
    // Own icons start at TL_first_own_image. By the 16 and 13 named in the checks, icons[0]
    // belongs to state 3 and icons[12] to state 15.
    for (int i = 0; i < n_icons; ++i) checkmark_icons.edit()[TL_first_own_image + i] = text_of(icons[i]);
}

const char* QDTL_LISTBOX_app::AskCheckmarkIcon(int state) const {
    if (!ERROR_check(state >= 0 && state < TL_image_count, source, "state >= 0 && state < 16")) return nullptr;
    const std::string& icon = checkmark_icons.get()[state];
    // The pointer leads into the list's own storage, so GetStateIconName hands out a copy.
    return icon.empty() ? nullptr : icon.c_str();
}

// ---- The selection ----
void QDTL_LISTBOX_app::set_node_selected(unsigned tag, bool selected) {
    if (TL_item_s* row = FindRow(tag)) tree->SetItemState(row, TL_selected, selected);
}

void QDTL_LISTBOX_app::GetObjects(std::unordered_set<unsigned>& tags) const {
    tags.clear();
    for (TL_item_s* row : tree->GetAllItems()) tags.insert(tag_of(tree, row));
}

void QDTL_LISTBOX_app::GetSelectedObjects(std::unordered_set<unsigned>& tags) const {
    tags.clear();
    for (TL_item_s* row : tree->GetSelectedItems()) tags.insert(tag_of(tree, row));
}

void QDTL_LISTBOX_app::ask_selected_object(unsigned* tag) const {
    // With several rows selected, the first that the tree returns is given; 0 means none.
    const std::vector<TL_item_s*> rows = tree->GetSelectedItems();
    *tag = rows.empty() ? 0 : tag_of(tree, rows.front());
}

// ---- A node ----
QDTL_LISTBOX_node* QDTL_LISTBOX_nodeFactory::Create(unsigned tag, const char* name, int flags) {
    auto* node = OM_create_object<QDTL_LISTBOX_node>();
    node->object = tag;
    node->name = text_of(name);
    node->flags = flags;
    return node;
}

QDTL_LISTBOX_app* QDTL_LISTBOX_node::GetApp(TL_tree_list* tree) {
    // The answer is null when the tree has no owner or one of another class, so callers test it.
    return dynamic_cast<QDTL_LISTBOX_app*>(tree->GetTreeOwner());
}

// Without that callback the answer is 0.
template <class Callback, class... Arguments>
auto QDTL_LISTBOX_node::Call(TL_tree_list* tree, Callback Options::*callback, Arguments... arguments) {
    using Answer = std::invoke_result_t<Callback, QDTL_LISTBOX_app*, unsigned, Arguments..., void*>;
    QDTL_LISTBOX_app* list = GetApp(tree);
    // The member pointer picks the callback, which then gets the list, the row's tag, the extra
    // arguments and the closure, in that order.
    const Callback function = list ? list->callback_data.*callback : nullptr;
    return function ? function(list, GetObjectTag(), arguments..., list->closure) : Answer();
}

void QDTL_LISTBOX_node::OnInsertIntoTree(TL_tree_list* tree, TL_item_s* row) {
    app = GetApp(tree);
    item = row;
    tree->SetCellText(row, 0, name);
}

void QDTL_LISTBOX_node::OnRemoveFromTree(TL_tree_list*, TL_item_s*) {
    // The app drops the node first, because that needs its tag; the node then deletes itself, so
    // nothing may follow.
    if (app) app->on_node_deleted(this);
    OM_delete_object(this);
}

void QDTL_LISTBOX_node::SetLabel(TL_tree_list* tree, TL_item_s* row, const char* text) {
    name = text_of(text);
    tree->SetCellText(row, 0, name);
}

void QDTL_LISTBOX_node::OnSelected(TL_tree_list* tree, TL_cell_t, bool selected) {
    Call(tree, &Options::notify_cb, selected ? QDTL_LISTBOX_selected : QDTL_LISTBOX_deselected);
}

void QDTL_LISTBOX_node::OnPreSelected(TL_tree_list* tree, TL_cell_t, bool on) {
    Call(tree, &Options::notify_cb, on ? QDTL_LISTBOX_preselected : QDTL_LISTBOX_preselection_ended);
}

void QDTL_LISTBOX_node::OnStateChange(TL_tree_list* tree, TL_item_s* row, int state) {
    // The state passed in is the one being left: unchecked becomes checked, and the callback hears
    // of it after the mark has changed. For a state that is neither, the mark stays as it is and
    // QDTL_LISTBOX_unchecked is sent.
    if (state == TL_unchecked) tree->SetCheckMark(row, TL_checked);
    if (state == TL_checked) tree->SetCheckMark(row, TL_unchecked);
    Call(tree, &Options::notify_cb, state == TL_unchecked ? QDTL_LISTBOX_checked : QDTL_LISTBOX_unchecked);
}

int QDTL_LISTBOX_node::IsDragAllowed(TL_tree_list* tree, TL_cell_t) { return Call(tree, &Options::drag_allowed_cb); }

int QDTL_LISTBOX_node::IsValidDropSite(TL_tree_list* tree, TL_cell_t, TL_cell_t to) {
    return Call(tree, &Options::drop_type_cb, tag_of(tree, to.item));
}

void QDTL_LISTBOX_node::OnDrop(TL_tree_list* tree, TL_cell_t, TL_cell_t to, int drop_type, int, void*) {
    Call(tree, &Options::drop_cb, tag_of(tree, to.item), drop_type);
}

bool QDTL_LISTBOX_node::OnBeginLabelEdit(TL_tree_list* tree, TL_cell_t cell) {
    const QDTL_LISTBOX_app* list = GetApp(tree);
    // begin_edit_cb may be left out, but when it is set it has to agree.
    if (!list || (list->callback_data.begin_edit_cb && !Call(tree, &Options::begin_edit_cb, cell.column))) return false;
    // Without end_edit_cb there is nobody to take the new text, so the edit does not start.
    if (!list->callback_data.end_edit_cb || (flags & QDTL_LISTBOX_not_editable)) return false;
    mtStatusAreaImmediate(list->edit_status_text);
    return true;
}

int QDTL_LISTBOX_node::OnEndLabelEdit(TL_tree_list* tree, TL_cell_t cell, const char* text) {
    // Empty text is refused without asking the callback; other text is refused when there is no
    // callback, since Call then gives 0.
    return text && *text && Call(tree, &Options::end_edit_cb, cell.column, text) ? TL_edit_accepted : TL_edit_refused;
}

char* QDTL_LISTBOX_node::GetTooltipText(TL_tree_list* tree, TL_cell_t cell) {
    return SM_string_copy(Call(tree, &Options::tooltip_cb, cell.column));
}

char* QDTL_LISTBOX_node::GetStateIconName(int state) {
    const char* icon = app ? app->AskCheckmarkIcon(state) : nullptr;
    // An icon set by the caller goes first, and the base class names the icon for the other
    // states.
    return icon ? SM_string_copy(icon) : QDTL_node::GetStateIconName(state);
}

}  // namespace QDS
