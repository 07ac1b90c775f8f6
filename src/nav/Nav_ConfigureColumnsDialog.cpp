/*
 * Runs a modal dialog in which the user arranges columns, and connects the page's callbacks with a
 * configuration and an observer. The callbacks get no page object, so they find it through a
 * static pointer that Activate sets before each run. Columns are cloned on the way into the dialog
 * and again on the way out, so neither side holds the other's objects. OK applies and then closes,
 * Cancel only closes, and the page's data is destroyed when the run ends.
 */
#include "qdutilsint/nav/Nav_ConfigureColumnsDialog.h"

#include "corebase/error.h"
#include "widgetry/session/interlocks.h"

namespace QDS::Nav {

// ---- The page ----
static bool require(bool holds, const char* text, int line = std::source_location::current().line()) {
    return ERROR_check(holds, "Nav_ConfigureColumnsPage", text, line);
}

ConfigureColumnsPage* ConfigureColumnsPage::m_singleton = nullptr;

ConfigureColumnsPage::ConfigureColumnsPage(IConfigureColumnsObserver* observer, ColumnConfiguration* config,
                                           ColumnConfiguration* defaultConfig)
    : m_observer(observer), m_config(config), m_defaultConfig(defaultConfig) {
    require(m_observer, "m_observer != NULL");
    require(m_config, "m_config != NULL");
    // Checked before Activate overwrites the pointer, since the callbacks can serve one page at a
    // time.
    require(!m_singleton, "m_singleton == NULL");
    m_columnPageData.load_column_data = [](int view, LL_ptr_s* list) {
        return Load(&ConfigureColumnsPage::GetColumns, view, list);
    };
    m_columnPageData.apply_columns = Apply;
    // Deletes the clones that Load put into the list; the configuration's own columns are not
    // among them.
    m_columnPageData.free_columns = [](LL_ptr_s* list) {
        std::ranges::for_each(list->as<NAV_column>(), OM_delete_object);
    };
    // Reset is offered only if there is a default configuration to load.
    if (m_defaultConfig)
        m_columnPageData.reset_columns = [](int view, LL_ptr_s* list) {
            return Load(&ConfigureColumnsPage::GetDefaultColumns, view, list);
        };
    Activate();
}

ConfigureColumnsPage::~ConfigureColumnsPage() {
    // A page that is no longer the active one must not disconnect its successor.
    if (m_singleton == this) m_singleton = nullptr;
}

// Again before each run: a copy would else lead to its original.
void ConfigureColumnsPage::Activate() {
    m_singleton = this;
    NAV_init_page_data(&m_pageData);
    // Has to follow the initialization, which works on the same structure.
    m_pageData.column_page_data = &m_columnPageData;
}

bool ConfigureColumnsPage::GetColumns(int, std::vector<NAV_column*>& columns) {
    if (m_config) m_config->GetColumns(columns);
    return m_config;
}

bool ConfigureColumnsPage::GetDefaultColumns(int, std::vector<NAV_column*>& columns) {
    if (require(m_defaultConfig, "m_defaultConfig != NULL")) m_defaultConfig->GetColumns(columns);
    return m_defaultConfig;
}

bool ConfigureColumnsPage::SetColumns(int, std::vector<NAV_column*>& columns) {
    if (m_config) m_config->SetColumns(columns);
    // The result is the observer's answer, but the configuration has been changed by then,
    // whatever the observer says.
    return m_config && m_observer && m_observer->OnColumnsConfigured(m_config);
}

bool ConfigureColumnsPage::Load(bool (ConfigureColumnsPage::*get)(int, std::vector<NAV_column*>&), int view,
                                LL_ptr_s* list) {
    std::vector<NAV_column*> columns;
    if (!require(m_singleton, "m_singleton") || !(m_singleton->*get)(view, columns)) return false;
    // Clones let the user change columns without touching the configuration until they are
    // applied.
    for (NAV_column* column : columns) list->push_back(NAV_columnFactory::clone(column));
    return true;
}

bool ConfigureColumnsPage::Apply(int view, LL_ptr_s* list) {
    if (!require(m_singleton, "m_singleton")) return false;
    std::vector<NAV_column*> columns = list->as<NAV_column>();
    // The list still belongs to the dialog, and the configuration will own what it gets, so it
    // needs clones of its own.
    for (NAV_column*& column : columns) column = NAV_columnFactory::clone(column);
    return m_singleton->SetColumns(view, columns);
}

// ---- The dialog ----
void ConfigureColumnsDialog::RunModalDialog(const char* cue, const char* title) try {
    m_page.Activate();
    NAV_page_data_s& tab = m_page.m_pageData;
    // Sized for the largest possible number of items, then cut to the count really filled in
    // before the dialog's own callbacks are appended.
    MT_items items(NAV_most_column_props_items);
    int count = 0;
    NAV_add_column_props(items.data(), &count, &tab);
    // Used for its deleter, which cleans up on every way out, exceptions included, and runs even
    // if client_data is null. It is declared after the items and so goes before them.
    const std::shared_ptr<void> destroyed(tab.client_data, [&](void* data) {
        m_dialog = nullptr;
        tab.shown = false;
        tab.destroy_cb(data);
    });
    const auto start = [this](DLG_cb_data_s* dialog, auto*) {
        m_dialog = dialog;
        PostConstructDialog();
    };
    items.resize(count);
    items.insert(items.end(), {{MT_START_CB, start},
                               {MT_APPLY_CB, [this](auto*, auto*) { OnApply(); }},
                               {MT_OK_CB, [this](auto*, auto*) { return OnOK(); }},
                               {MT_CANCEL_CB, [this](auto*, auto*) { return OnCancel(); }}});
    // Lives until the dialog has returned.
    const UNDO_button_lock no_undo;
    mtDialogExtended(cue ? cue : "", title ? title : "", items);
} catch (...) { ERROR_rethrow_severe("Nav_ConfigureColumnsDialog"); }

void ConfigureColumnsDialog::PostConstructDialog() {
    NAV_page_data_s& tab = m_page.m_pageData;
    tab.show_cb(m_dialog, tab.client_data, nullptr);
    // Apply and close do nothing until this is set, so they can't reach a tab that was not yet
    // shown.
    tab.shown = true;
}

void ConfigureColumnsDialog::OnApply() {
    const NAV_page_data_s& tab = m_page.m_pageData;
    if (tab.apply_cb && tab.shown) tab.apply_cb(m_dialog, tab.client_data, nullptr);
}

int ConfigureColumnsDialog::OnOK() {
    // The qualified names call these very versions, even where a subclass has its own.
    ConfigureColumnsDialog::OnApply();
    return ConfigureColumnsDialog::OnCancel();
}

int ConfigureColumnsDialog::OnCancel() {
    const NAV_page_data_s& tab = m_page.m_pageData;
    // Closing doesn't destroy the page's data; RunModalDialog does that when it ends.
    if (tab.close_cb && tab.shown) tab.close_cb(m_dialog, tab.client_data, nullptr);
    return 1;
}

}  // namespace QDS::Nav
