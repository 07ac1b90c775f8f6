#include "qdutilsint/nav/nav_column_props.h"

#include <map>
#include <optional>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/nav/qdtl_listbox_app.h"
#include "qdutilsint/text_fields/text_fields.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;
using namespace QDS::GatewayUI::Autocomplete;

namespace {

constexpr char source[] = "nav_column_props";
constexpr int none = -1;                          // no item, or no place in a list
constexpr int always_shown = TL_first_own_image;  // the check mark of the first row

// The rows of the list are tagged from 1 on, places count from 0.
unsigned row_of(int place) { return place + 1; }
int place_of(unsigned row) { return static_cast<int>(row) - 1; }

// By their tags, since the host may have deleted them when they were given up.
void delete_columns(std::vector<tag_t>& columns) {
    for (const tag_t column : std::exchange(columns, {})) OM_delete_object(TAG_ask_pointer_of_tag(column));
}

class Page {
public:
    explicit Page(const NAV_column_page_data_s* host);
    Page(const Page&) = delete;
    ~Page();

    void AddItems(MT_item_s* items, int* count);
    void Show(DLG_cb_data_s* dialog);
    void Refresh();
    bool Apply();
    void Close();

private:
    MT_on On(int reason, void (Page::*action)()) {
        return {reason, [this, action](auto*, auto*) { (this->*action)(); }};
    }
    MT_item_s DescribeViewMenu();
    MT_item_s DescribeTypeMenu();
    MT_item_s DescribeTextField();
    void CreateList(TL_tree_list* tree);
    void AddRow(int place);
    void SetSensitive(int item, bool sensitive);
    void UpdateButtons();
    void OnRowEvent(unsigned row, int event);

    LL_ptr_s& Columns() { return m_lists.at(m_view); }
    int Count() { return static_cast<int>(Columns().size()); }
    NAV_column* ColumnAt(int place, const char* if_missing = "column == NULL");
    int AskSelectedRow() const;
    int NeedSelected() const;
    void Load(int view, bool (*fill)(int, LL_ptr_s*));
    void GiveUp(LL_ptr_s& columns);
    void ShowView();
    void ChangeView();
    void Move(int from, int to);
    std::vector<NAV_column*> ArrangeAfterDrop(int dragged, int target);
    void Drop(int dragged, int target);
    void MoveUp() { Move(NeedSelected(), m_selected - 1); }
    void MoveDown() { Move(NeedSelected(), m_selected + 1); }
    void Delete();
    void Reset();

    std::string AskText();
    void ClearText();
    void OnTextChanged() { SetSensitive(m_create, !AskText().empty()); }
    bool Validate(const std::string& text);
    void Insert(const char* text, int after, const char* assertion);
    void Create();
    void SelectAttributes();

    const NAV_column_page_data_s* const m_host;
    DLG_cb_data_s* m_dialog = nullptr;
    QDTL_LISTBOX_app* m_list = nullptr;
    int m_view_menu = none, m_up = none, m_down = none, m_delete = none, m_tree = none, m_create = none, m_field = none;

    int m_view = 0, m_type = 0;     // what the two menus show
    std::vector<LL_ptr_s> m_lists;  // one for each view
    int m_selected = none;
    std::map<tag_t, bool> m_shown;  // the check marks, which the columns get at Apply
    std::vector<tag_t> m_new;       // the page's own, until an Apply changes something
    std::vector<tag_t> m_deleted;   // they go for good at an Apply that changes something
    LL_ptr_s m_taken_out;           // deleted ones that have not been given up yet

    std::string m_text;  // of a plain field
    DLOG_string_data_t m_text_data;
    AutocompleteOptions m_completion;
};

std::optional<Page>& the_page = *new std::optional<Page>;
bool page_active = false;

Page& page_of(void* data) { return *static_cast<Page*>(data); }

// ---- The items ----
Page::Page(const NAV_column_page_data_s* host) : m_host(host) {
    auto* option = new AutocompleteOption(USER_DICTIONARY, false);
    option->SetDelayDictionaryLoading(true);
    m_completion.insert(option);
    m_text_data.wide = true;
    m_text_data.options = &m_completion;
    DLOG_name_owner(&m_text_data, "NAV_COLUMN_PROP");
}

Page::~Page() {
    delete m_text_data.text;
    ClearAutocompleteOptions(m_completion);
}

MT_item_s Page::DescribeViewMenu() {
    MT_item_s menu{MT_TOOL_PALETTE, "##29View", &m_view, On(MT_ACTIVATED, &Page::ChangeView)};
    for (int view = 0; view < m_host->num_views; ++view) menu.rows.push_back(nat110(m_host->view_names[view]));
    if (m_host->view_bitmap) menu.row_bitmaps.assign(menu.rows.size(), m_host->view_bitmap);
    return menu;
}

MT_item_s Page::DescribeTypeMenu() {
    MT_item_s menu{MT_OPTION_MENU, "", &m_type, MT_attribute(MT_IN_SAME_ROW)};
    for (const NAV_user_column_type_s* type : m_host->user_column_types) {
        menu.rows.push_back(type->label);
        menu.row_bitmaps.push_back(type->bitmap ? type->bitmap : "");
    }
    return menu;
}

MT_item_s Page::DescribeTextField() {
    static const UString label = System::L10N::Localize(source, "AttributeLabel", "Attribute", "Object attribute");
    const bool completes = DLOG_allow_component() && DLOG_STRING_ITI;
    MT_item_s field = completes ? MT_item_s{DLOG_STRING_ITI, "", &m_text_data} : MT_item_s{MT_TEXT, "", &m_text};
    if (m_host->user_column_types.empty()) field.label = label.to_locale();
    field.callbacks = {On(MT_ACTIVATED, &Page::Create), On(MT_CHANGED, &Page::OnTextChanged)};
    return field;
}

void Page::AddItems(MT_item_s* items, int* count) {
    static const UString selector = System::L10N::Localize(
        source, "NavPropsAttrColumnSelectorLabel", "Attribute Column Selector", "Navigator Properties Column Tab");
    const bool has_views = m_host->num_views > 1, has_types = !m_host->user_column_types.empty();
    const std::string plain_name = "NavigatorColumnProperty";
    std::string dialog_name = has_views ? "NavigatorColumnPropertyMultiViews" : plain_name;
    const auto add = [&](MT_item_s item, const char* name = nullptr) {
        if (name) item.identifier = name + ("/" + dialog_name);
        items[*count] = std::move(item);
        return (*count)++;
    };
    const auto button = [this](const char* label, const char* bitmap, void (Page::*action)()) {
        return MT_item_s{MT_BUTTON, label, MT_attribute(MT_BITMAP, bitmap), On(MT_ACTIVATED, action)};
    };

    add({MT_TAB_PAGE, "Columns"});
    if (has_views) m_view_menu = add(DescribeViewMenu(), "NAV_COLUMN__VIEW_ITEM");
    m_up = add(button("Move Up", "arrowup", &Page::MoveUp), "NAV_COLUMN__MOVE_UP_ITEM");
    m_down = add(button("Move Down", "arrowdown", &Page::MoveDown), "NAV_COLUMN__MOVE_DOWN_ITEM");
    if (m_host->create_cb) m_delete = add(button("Delete", "delete", &Page::Delete), "NAV_COLUMN__DELETE_ITEM");
    dialog_name = plain_name;
    m_tree = add({MT_TREE, "", MT_attribute(MT_WIDTH, MT_FULL_WIDTH)}, "NAV_COLUMN__LIST_ITEM");
    if (has_types) {
        add({MT_LABEL, "User Specified"});
        add(DescribeTypeMenu(), "NAV_COLUMN__TYPE_OPTION_MENU_ITEM");
    }
    if (m_host->create_cb) {
        m_create = add(button("Create", "filenew", &Page::Create), "NAV_COLUMN__CREATE_ITEM");
        m_field =
            add(DescribeTextField(), has_types ? "NAV_USER_OPTION_COLUMN__STRING_ITEM" : "NAV_COLUMN__STRING_ITEM");
    }
    if (m_host->reset_columns) add(button("Reset to Default", "", &Page::Reset), "NAV_COLUMN__RESET_TO_DEFAULT_ITEM");
    if (m_host->select_attributes_cb)
        add(button(selector.c_str(), "", &Page::SelectAttributes), "NAV_COLUMN__ATTRIBUTE_COLUMN_SELECTOR_ITEM");
    add({MT_TAB_PAGE_END});
}

// ---- The list ----
void Page::CreateList(TL_tree_list* tree) {
    constexpr int checked_list = 27;  // a style of tree
    TL_tree_list_data_s settings{.style = checked_list};
    QDTL_LISTBOX_options_s options{
        .which = QDTL_LISTBOX_with_tree_data | QDTL_LISTBOX_with_notify | QDTL_LISTBOX_with_dragging,
        .tree_list_data = &settings};
    options.notify_cb = [](auto*, unsigned row, int event, void* page) { page_of(page).OnRowEvent(row, event); };
    options.drag_allowed_cb = [](auto*, unsigned row, void*) { return place_of(row) > 0; };
    options.drop_type_cb = [](auto*, unsigned dragged, unsigned target, void* data) -> int {
        Page& page = page_of(data);
        const bool changes_nothing =
            page.ArrangeAfterDrop(place_of(dragged), place_of(target)) == page.Columns().as<NAV_column>();
        return changes_nothing ? TL_drop_refused : TL_drop_after;
    };
    options.drop_cb = [](auto*, unsigned dragged, unsigned target, int drop_type, void* page) {
        if (ERROR_check(drop_type == TL_drop_after, source, "drop_type == TLD_DROPAFTER"))
            page_of(page).Drop(place_of(dragged), place_of(target));
    };
    m_list = QDTL_LISTBOX_appFactory::Create(tree, nat110("Tree Columns"), &options, m_dialog, this);
    const char* icon = "checkred";
    m_list->set_checkmark_icons(1, &icon);
}

void Page::Show(DLG_cb_data_s* dialog) {
    TL_tree_list* tree = MT_ask_tree_control(dialog, m_tree);
    ERROR_check(tree, source, "tree_list != NULL");
    m_dialog = dialog;
    CreateList(tree);
    if (!m_host->load_column_data) ERROR_internal(source, __LINE__, "data_p->page_data->load_column_data == NULL");
    m_lists.assign(m_host->num_views, {});
    for (int view = 0; view < m_host->num_views; ++view) Load(view, m_host->load_column_data);
    ShowView();
}

void Page::Load(int view, bool (*fill)(int, LL_ptr_s*)) {
    if (fill(view, &m_lists[view])) m_view = view;
    for (NAV_column* column : m_lists[view].as<NAV_column>()) m_shown[column->tag()] = column->ask_shown();
}

void Page::ShowView() {
    if (m_view_menu != none) mtSetItemValue(m_dialog, m_view_menu, &m_view);
    m_selected = none;
    Refresh();
}

void Page::ChangeView() {
    if (m_host->view_changed_cb) m_host->view_changed_cb(m_view);
    ShowView();
}

NAV_column* Page::ColumnAt(int place, const char* if_missing) {
    auto* column = static_cast<NAV_column*>(Columns().at(place));
    if (!column) ERROR_internal(source, __LINE__, "%s", if_missing);
    return column;
}

void Page::AddRow(int place) {
    NAV_column* column = ColumnAt(place);
    const unsigned row = row_of(place);
    m_list->add_node(row, NAV_get_attribute_column_display_title(column).c_str(), 0);
    if (column->ask_is_attribute()) m_list->set_node_icon(row, "attribute");
    const std::size_t type = column->ask_special_user_specified();
    if (column->is_special_user_specified() && type < m_host->user_column_types.size())
        m_list->set_node_icon(row, m_host->user_column_types[type]->bitmap);
    bool& shown = m_shown[column->tag()];
    if (place == 0) shown = true;
    m_list->set_node_checked(row, place == 0 ? always_shown : shown ? TL_checked : TL_unchecked);
}

void Page::Refresh() {
    if (m_lists.empty()) return;  // not shown yet, or closed
    m_list->clear();
    for (int place = 0; place < Count(); ++place) AddRow(place);
    m_list->set_node_selected(row_of(m_selected), true);
    m_list->ensure_node_visible(row_of(m_selected));
    UpdateButtons();
}

void Page::SetSensitive(int item, bool sensitive) {
    if (item != none) mtChangeItemSensitivity(m_dialog, item, sensitive);
}

void Page::UpdateButtons() {
    NAV_column* column = m_selected == none ? nullptr : ColumnAt(m_selected);
    NAV_column* next = column && m_selected + 1 < Count() ? ColumnAt(m_selected + 1, "next_column == NULL") : nullptr;
    const bool after_first = m_selected > 0;
    SetSensitive(m_up, after_first && (m_selected > 1 || column->ask_can_be_first()));
    SetSensitive(m_down, next && (after_first || next->ask_can_be_first()));
    SetSensitive(m_delete, after_first && (column->ask_is_attribute() || column->is_special_user_specified()));
}

int Page::AskSelectedRow() const {  // by its place
    unsigned row = 0;
    m_list->ask_selected_object(&row);
    return row ? place_of(row) : none;
}

void Page::OnRowEvent(unsigned row, int event) {
    const int place = place_of(row);
    const bool clicked = event == QDTL_LISTBOX_checked || event == QDTL_LISTBOX_unchecked;
    if (event == QDTL_LISTBOX_selected) m_selected = place;
    if (event == QDTL_LISTBOX_deselected && place == m_selected) m_selected = AskSelectedRow();
    if (clicked && place == 0) m_list->set_node_checked(row, always_shown);
    if (clicked && place > 0) m_shown[ColumnAt(place)->tag()] = event == QDTL_LISTBOX_checked;
    UpdateButtons();
}

// ---- Moving, deleting and resetting ----
int Page::NeedSelected() const {
    if (m_selected == none) ERROR_internal(source, __LINE__, "data_p->selected == NULL");
    return m_selected;
}

void Page::Move(int from, int to) {
    NAV_column* column = ColumnAt(from);
    m_selected = std::clamp(to, 0, Count() - 1);
    Columns().erase(Columns().begin() + from);
    Columns().insert(Columns().begin() + m_selected, column);
    Refresh();
}

// All that is selected goes behind the target, but for the first column, which stays.
std::vector<NAV_column*> Page::ArrangeAfterDrop(int dragged, int target) {
    std::unordered_set<unsigned> rows;
    m_list->GetSelectedObjects(rows);
    if (!rows.contains(row_of(dragged))) rows = {row_of(dragged)};
    rows.erase(row_of(target));
    rows.erase(row_of(0));
    const NAV_column* before = ColumnAt(target);
    std::vector<NAV_column*> columns, moved;
    for (int place = 0; place < Count(); ++place)
        (rows.contains(row_of(place)) ? moved : columns).push_back(ColumnAt(place));
    columns.insert(std::ranges::find(columns, before) + 1, moved.begin(), moved.end());
    return columns;
}

// There is one drop only for all of them, since it makes the rows anew.
void Page::Drop(int dragged, int target) {
    const NAV_column* held = ColumnAt(dragged);
    const std::vector<NAV_column*> columns = ArrangeAfterDrop(dragged, target);
    m_selected = static_cast<int>(std::ranges::find(columns, held) - columns.begin());
    Columns().assign(columns.begin(), columns.end());
    Refresh();
}

void Page::Delete() {
    NAV_column* column = ColumnAt(NeedSelected());
    m_deleted.push_back(column->tag());
    m_taken_out.push_back(column);
    Columns().erase(Columns().begin() + m_selected);
    m_selected = std::min(m_selected, Count() - 1);
    Refresh();
}

void Page::GiveUp(LL_ptr_s& columns) {
    if (m_host->free_columns) m_host->free_columns(&columns);
    columns.clear();
}

void Page::Reset() {
    for (int view = 0; view < m_host->num_views; ++view) {
        for (const NAV_column* column : m_lists[view].as<NAV_column>()) m_deleted.push_back(column->tag());
        GiveUp(m_lists[view]);
        Load(view, m_host->reset_columns);
        for (const NAV_column* column : m_lists[view].as<NAV_column>()) m_new.push_back(column->tag());
    }
    ShowView();
}

// ---- New columns ----
std::string Page::AskText() {
    mtAskItemValue(m_dialog, m_field, nullptr);
    return m_text_data.text ? m_text_data.text->to_locale() : m_text;
}

void Page::ClearText() {
    delete std::exchange(m_text_data.text, nullptr);
    m_text.clear();
    mtSetItemValue(m_dialog, m_field, nullptr);
    SetSensitive(m_create, false);
}

bool Page::Validate(const std::string& text) {
    std::vector<UString> messages;
    if (!m_host->validate_cb || m_host->validate_cb(text.c_str(), m_type, &Columns(), messages)) return true;
    std::vector<std::string> lines;
    for (const UString& message : messages) lines.push_back(message.to_locale());
    mtErrorDialog("Input Validation", lines);
    return false;
}

// After none: at the end.
void Page::Insert(const char* text, int after, const char* assertion) {
    NAV_column* column = nullptr;
    m_host->create_cb(&column, &m_type, text);
    if (!ERROR_check(column, source, assertion)) return;
    m_new.push_back(column->tag());
    m_shown[column->tag()] = column->ask_shown();
    m_selected = after == none ? Count() : after + 1;
    Columns().insert(Columns().begin() + m_selected, column);
    Refresh();
}

void Page::Create() {
    const std::string text = m_host->create_cb ? AskText() : "";
    if (text.empty()) return;
    if (Validate(text)) Insert(text.c_str(), m_selected, "new_column != NULL");
    ClearText();
}

void Page::SelectAttributes() {
    if (!m_host->create_cb)
        return ERROR_assertion_failed(source, __LINE__, "Never condition true: %s",
                                      "*data_p->page_data->create_cb == NULL");
    std::vector<Attr::Desc> chosen;
    if (!m_host->select_attributes_cb(chosen, this)) return;
    const int after = m_selected;
    for (const Attr::Desc& attribute : chosen) Insert(attribute.title.c_str(), after, "newColumn != NULL");
}

// ---- The end ----
bool Page::Apply() {
    if (!m_host->apply_columns) ERROR_internal(source, __LINE__, "data_p->page_data->apply_columns == NULL");
    for (const LL_ptr_s& columns : m_lists)
        for (NAV_column* column : columns.as<NAV_column>()) column->set_shown(m_shown[column->tag()]);
    Create();
    bool changed = false;
    for (int view = 0; view < std::ssize(m_lists); ++view) changed |= m_host->apply_columns(view, &m_lists[view]);
    if (!changed) return false;
    m_new.clear();
    m_taken_out.clear();
    delete_columns(m_deleted);
    Refresh();
    return true;
}

// Whether the columns that were loaded are copies, only the host knows: it gets them all back, the deleted ones too.
void Page::Close() {
    for (LL_ptr_s& columns : m_lists) GiveUp(columns);
    if (!m_taken_out.empty()) GiveUp(m_taken_out);
    m_lists.clear();
    m_deleted.clear();
    delete_columns(m_new);
}

}  // namespace

// ---- For the host ----
void NAV_init_page_data(NAV_page_data_s* page_data) {
    if (!page_data) ERROR_internal(source, __LINE__, "page_data == NULL");
    *page_data = {.show_cb = [](auto*, void*, auto*) { page_active = true; },
                  .destroy_cb = [](void*) { page_active = false; }};
}

void NAV_init_column_page_data(NAV_column_page_data_s* page_data) {
    if (!page_data) ERROR_internal(source, __LINE__, "page_data == NULL");
    *page_data = {};
}

void NAV_add_column_props(MT_item_s* items, int* count, NAV_page_data_s* page_data) {
    const NAV_column_page_data_s* host = page_data->column_page_data;
    if (!host || !host->load_column_data) ERROR_internal(source, __LINE__, "NULL function: load_column_data");
    the_page.emplace(host).AddItems(items, count);
    page_data->client_data = &*the_page;
    page_data->show_cb = [](DLG_cb_data_s* dialog, void* page, auto*) {
        page_active = true;
        page_of(page).Show(dialog);
    };
    page_data->apply_cb = [](auto*, void* page, auto*) { return page_of(page).Apply(); };
    page_data->refresh_cb = [](auto*, void* page) { page_of(page).Refresh(); };
    page_data->close_cb = [](auto*, void* page, auto*) {
        page_of(page).Close();
        page_active = false;
    };
    page_data->destroy_cb = [](void*) {
        if (the_page) the_page->Close();  // the dialog may have ended without a button
        the_page.reset();
        page_active = false;
    };
}

bool NAV_is_property_page_dialog_active() { return page_active; }

bool NAV_has_user_specified_column_of_type(LL_ptr_s* columns, const UString& title, int type) {
    return std::ranges::any_of(columns->as<NAV_column>(), [&](NAV_column* column) {
        return column->ask_type() == type && title.equal_i(UString(column->ask_title()));
    });
}

void NAV_record_column_width(TL_tree_list* tree, NAV_column* column) {
    TL_column_data_t data{.mask = TL_column_width};
    if (tree && column && tree->GetColumnData(column->ask_tl_column(), &data)) column->set_width(data.width);
}

UString NAV_get_attribute_column_display_title(NAV_column* column) {
    const UString title = column->ask_title();
    const UString alias = column->ask_is_attribute() ? AskAttributeAlias(PART_ATTRIBUTE, title) : "";
    return alias.empty() ? title : alias;
}
