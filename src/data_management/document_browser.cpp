#include "qdutilsint/data_management/document_browser.h"

#include <deque>

#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelstore/part_names.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/objects.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/trees/easytl_app.h"

using namespace QDS;

namespace {

enum class RowKind { folder, item, revision, view, secondary };
struct Row {
    RowKind kind;
    std::string text, name{}, type{};  // its cells
    std::string uid{};                 // of an item, a revision or a secondary object
    VAULT_id folder = 0;
    QDMGR_part_id_s revision{};  // also of a view
    TL_item_s* place = nullptr;
    bool is_filled = false;  // a revision has its view below it before
};

// Rows are filled one level at a time, when the user opens them.
class DocumentBrowser {
public:
    DocumentBrowser(int kind, DLG_cb_data_s* caller, int item, void* data, DLOG_BROWSE_QDMGR_cb_t callback)
        : m_kind(kind),
          m_has_caller(caller),
          m_caller(caller ? caller->weak_from_this() : std::weak_ptr<DLG_cb_data_s>()),
          m_item(item),
          m_data(data),
          m_callback(callback) {}
    static void open(const std::shared_ptr<DocumentBrowser>& browser);
    static void close();

private:
    void start(DLG_cb_data_s* dialog);
    void on_row(DLG_cb_data_s* dialog, int id, EASYTL_event event);
    void open_row(Row& row);
    void accept();

    Row& add(const Row* above, Row row, const std::string& icon = "");
    Row* add_folder(const Row* above, VAULT_id folder);
    void add_item(const Row* above, const QDMGR_object_s& item);
    void add_revisions(const Row& item, const QDMGR_object_s& object);
    void fill_folder(Row& folder);
    void fill_view(Row& view);
    void fill_secondary_objects(Row& revision);
    using Fill = void (DocumentBrowser::*)(Row&);
    Fill ask_how_to_fill(const Row& row) const;  // null for rows that get nothing below them
    bool has_more(const Row& row) const { return !row.is_filled && ask_how_to_fill(row); }
    void fill(Row& row);
    void toggle(Row& row);

    bool is_wanted(const std::string& type) const;
    bool can_be_chosen(const Row& row) const;
    std::string identify(const Row& row) const;

    const int m_kind;
    const bool m_has_caller;
    const std::weak_ptr<DLG_cb_data_s> m_caller;
    const int m_item;
    void* const m_data;
    const DLOG_BROWSE_QDMGR_cb_t m_callback;

    EASYTL_app* m_tree = nullptr;
    std::deque<Row> m_rows;   // the row with the number 1 is the first
    std::string m_selection;  // what the callback gets
};

DLG_cb_data_s* open_dialog = nullptr;

}  // namespace

constexpr char document_revision[] = "Document Revision";
static bool is_math(const std::string& type) { return STR_compare_i(type, QDMGR_math_type) == 0; }

// ---- Rows ----
Row& DocumentBrowser::add(const Row* above, Row row, const std::string& icon) {
    m_rows.push_back(std::move(row));
    Row& added = m_rows.back();
    const int parent = above ? EASYTL_app::AskIdOfItem(m_tree->GetTree(), above->place) : EASYTL_app::top;
    added.place = m_tree->AddRow(parent, static_cast<int>(m_rows.size()), added.text);
    m_tree->GetTree()->SetCellText(added.place, 1, added.name);
    m_tree->GetTree()->SetCellText(added.place, 2, added.type);
    m_tree->GetTree()->SetItemIcons(added.place, icon, icon);
    return added;
}

Row* DocumentBrowser::add_folder(const Row* above, VAULT_id folder) {
    std::string name;
    const int error = QDMGR_ask_folder_name(folder, &name);
    if (error == QDMGR_no_such_folder || STR_compare_i(name, "Mailbox") == 0) return nullptr;
    if (error) ERROR_raise(error);
    return &add(above, {.kind = RowKind::folder, .text = name, .type = "folder", .folder = folder}, "folder_closed");
}

void DocumentBrowser::add_item(const Row* above, const QDMGR_object_s& item) {
    static const std::map<int, const char*> icons{{QDMGR_specification, "requirement_spec"},
                                                  {QDMGR_requirement, "wx_requirement"},
                                                  {QDMGR_validation_rule, "wx_validation_requirement"}};
    const auto icon = icons.find(QDMGR_REQ_which_requirement_type(item.type));
    const Row& row = add(above,
                         {.kind = RowKind::item,
                          .text = item.number,
                          .name = item.name,
                          .type = is_math(item.type) ? QDMGR_math_type : "Item",
                          .uid = QDMGR_ask_item_uid(item.number)},
                         icon == icons.end() ? "red_ball" : icon->second);
    add_revisions(row, item);
}

void DocumentBrowser::add_revisions(const Row& item, const QDMGR_object_s& object) {
    for (const VAULT_revision_s& revision : object.revisions) {
        const QDMGR_part_id_s id{object.number, revision.name};
        const std::string file = QDMGR_encode_part_filename(id.number, id.revision);
        const Row& row = add(&item, {.kind = RowKind::revision,
                                     .text = PART_name_for_display_quiet(PART_leaf_name, file),
                                     .name = object.name,
                                     .type = QDMGR_is_document_type(object.type) ? document_revision : "ItemRevision",
                                     .uid = QDMGR_ask_revision_uid(id),
                                     .revision = id});
        if (revision.has_parts)
            add(&row, {.kind = RowKind::view, .text = row.text + "-View", .type = "view", .revision = id}, "bom");
    }
}

bool DocumentBrowser::is_wanted(const std::string& type) const {
    switch (m_kind) {
        case DLOG_BROWSE_QDMGR_spreadsheet:
            return QDMGR_JQ_is_excel_type(type);
        case DLOG_BROWSE_QDMGR_requirement:
            return QDMGR_is_requirement_type(type);
        case DLOG_BROWSE_QDMGR_validation_rule:
            return QDMGR_is_validationrule_type(type);
        case DLOG_BROWSE_QDMGR_math:
            return is_math(type);
        default:
            return true;
    }
}

void DocumentBrowser::fill_folder(Row& folder) {
    std::vector<QDMGR_object_s> contents;
    ERROR_raise_if(QDMGR_list_folder_contents(folder.folder, &contents));
    for (const QDMGR_object_s& object : contents)
        if (object.folder)
            add_folder(&folder, object.folder);
        else if (is_wanted(object.type))
            add_item(&folder, object);
}

void DocumentBrowser::fill_view(Row& view) {
    for (const std::string& number :
         VAULT_ask_uses(QDMGR_encode_part_filename(view.revision.number, view.revision.revision)))
        if (const VAULT_item_s item = VAULT_find_item(number); item.id)
            add_item(&view, {0, item.name, item.number, item.type, item.revisions});
}

void DocumentBrowser::fill_secondary_objects(Row& revision) {
    const std::string file = QDMGR_encode_part_filename(revision.revision.number, revision.revision.revision);
    for (const VAULT_document_s& document : VAULT_ask_documents(file))
        add(&revision, {.kind = RowKind::secondary,
                        .text = document.name,
                        .name = document.name,
                        .type = document.type,
                        .uid = "dataset:" + revision.text + ";" + document.type + ";" + document.name});
}

DocumentBrowser::Fill DocumentBrowser::ask_how_to_fill(const Row& row) const {
    if (row.kind == RowKind::folder) return &DocumentBrowser::fill_folder;
    if (row.kind == RowKind::view && m_kind != DLOG_BROWSE_QDMGR_math) return &DocumentBrowser::fill_view;
    const bool has_documents = m_kind == DLOG_BROWSE_QDMGR_secondary_object && row.type == "ItemRevision";
    return has_documents ? &DocumentBrowser::fill_secondary_objects : nullptr;
}

void DocumentBrowser::fill(Row& row) {
    row.is_filled = true;
    (this->*ask_how_to_fill(row))(row);
}

void DocumentBrowser::toggle(Row& row) {
    TL_tree_list* tree = m_tree->GetTree();
    const bool is_filled = row.is_filled && tree->GetFirstChildItem(row.place);
    const bool opens = !is_filled || !tree->GetItemState(row.place, TL_expanded);
    if (!is_filled) fill(row);
    tree->ExpandItem(row.place, opens ? TL_expand : TL_collapse);
    const char* icon = opens ? "folder" : "folder_closed";
    if (row.kind == RowKind::folder) tree->SetItemIcons(row.place, icon, icon);
}

// ---- Choosing ----
bool DocumentBrowser::can_be_chosen(const Row& row) const {
    if (row.kind == RowKind::folder || row.kind == RowKind::view) return false;
    if (m_kind == DLOG_BROWSE_QDMGR_validation_rule) return row.kind == RowKind::revision;
    return m_kind != DLOG_BROWSE_QDMGR_math || row.type == document_revision;
}

std::string DocumentBrowser::identify(const Row& row) const {
    if (m_kind == DLOG_BROWSE_QDMGR_requirement || m_kind == DLOG_BROWSE_QDMGR_secondary_object ||
        m_kind == DLOG_BROWSE_QDMGR_math)
        return row.uid;
    if (m_kind != DLOG_BROWSE_QDMGR_spreadsheet || row.kind != RowKind::revision || !QDMGR_ask_show_item_names())
        return row.text;
    return QDMGR__ask_customer_default(0) + row.revision.number + QDMGR__ask_customer_default(1) +
           QDMGR__ask_customer_default(2) + row.revision.revision + QDMGR__ask_customer_default(3);
}

void DocumentBrowser::on_row(DLG_cb_data_s* dialog, int id, EASYTL_event event) {
    Row& row = m_rows.at(id - 1);
    if (event == EASYTL_double_click) return open_row(row);
    const bool chosen = event == EASYTL_selected && can_be_chosen(row);
    if (chosen) m_selection = identify(row);
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, chosen);
}

static void report(const std::function<void()>& work) {
    const int error = ERROR_catch("dlog_browse_qdmgr", [&] {
        work();
        return 0;
    });
    if (error) mtErrorDialog(nat110("File Selection Dialog"), {ERROR_decode(error)});
}

void DocumentBrowser::open_row(Row& row) {
    report([&] {
        if (ask_how_to_fill(row))
            toggle(row);
        else if (can_be_chosen(row))
            accept();
    });
}

void DocumentBrowser::accept() {
    const auto caller = m_caller.lock();
    const bool is_wanted = m_callback && (caller || !m_has_caller);
    const DLG_cb_data_s* const own = open_dialog;
    if (is_wanted && !m_callback(caller.get(), m_item, m_selection.c_str(), MT_OK, m_data)) return;
    if (open_dialog == own) close();  // the callback may have opened another one
}

// ---- The dialog ----
void DocumentBrowser::start(DLG_cb_data_s* dialog) {
    m_tree = EASYTL_appFactory::Create(MT_find_tree(dialog), nat110("Object"),
                                       {.column_width = 200,
                                        .layout_name = "InsFunc",
                                        .multiple = false,
                                        .on_row = [=, this](int id, EASYTL_event event) { on_row(dialog, id, event); },
                                        .has_more = [this](int id) { return has_more(m_rows.at(id - 1)); },
                                        .fill = [this](int id) { report([&] { fill(m_rows.at(id - 1)); }); }});
    m_tree->AddColumn(nat110("Name"), 150);
    m_tree->AddColumn(nat110("Object type"), 150);
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, false);
    if (!RTENV_ask_qdmanager_active()) return;
    const int error = ERROR_catch("dlog_browse_qdmgr", [&] {
        if (Row* root = add_folder(nullptr, QDMGR_ask_root_folder())) toggle(*root);
        return 0;
    });
    if (error) mtStatusAreaImmediate(ERROR_decode(error));
}

void DocumentBrowser::open(const std::shared_ptr<DocumentBrowser>& browser) {
    close();
    // The items keep the browser.
    const auto start = [browser](DLG_cb_data_s* dialog, auto*) { browser->start(dialog); };
    const auto accept = [browser](auto*, auto*) {
        browser->accept();
        return 0;
    };
    const auto cancel = [](auto*, auto*) { close(); };
    const char* title =
        browser->m_kind == DLOG_BROWSE_QDMGR_requirement ? "Requirements Selection" : "File Selection Dialog";
    open_dialog = MT_create_persistent_dialog(
        "", nat110(title), {{MT_TREE}, {MT_START_CB, start}, {MT_OK_CB, accept}, {MT_CANCEL_CB, cancel}});
    MT_manage_persistent_dialog(open_dialog);
}

void DocumentBrowser::close() {
    if (DLG_cb_data_s* dialog = std::exchange(open_dialog, nullptr)) MT_delete_persistent_dialog(dialog);
}

int DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_filetypes_t kind, DLG_cb_data_s* caller, int item, void* data,
                                     DLOG_BROWSE_QDMGR_cb_t callback) {
    DocumentBrowser::open(std::make_shared<DocumentBrowser>(kind, caller, item, data, callback));
    return 0;
}
