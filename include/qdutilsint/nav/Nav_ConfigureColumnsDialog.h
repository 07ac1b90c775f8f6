// The dialog in which the user orders, shows and hides the columns of a configuration. It works on copies, so that only
// OK and Apply change anything.
#pragma once
#include "qdutilsint/nav/Nav_ColumnConfiguration.h"
#include "qdutilsint/nav/nav_column_props.h"

namespace QDS::Nav {

class IConfigureColumnsObserver {
public:
    virtual bool OnColumnsConfigured(ColumnConfiguration* configuration) = 0;  // true when anything changed
    virtual ~IConfigureColumnsObserver() = default;
};

// The host of the "Columns" tab. There is one at a time.
class QDUTILSINT_EXPORT ConfigureColumnsPage {
public:
    ConfigureColumnsPage(IConfigureColumnsObserver* observer, ColumnConfiguration* config,
                         ColumnConfiguration* defaultConfig);
    ConfigureColumnsPage(const ConfigureColumnsPage&) = default;
    ConfigureColumnsPage& operator=(const ConfigureColumnsPage&) = default;
    virtual ~ConfigureColumnsPage();

    virtual bool GetColumns(int view, std::vector<NAV_column*>& columns);  // they stay the configuration's
    virtual bool GetDefaultColumns(int view, std::vector<NAV_column*>& columns);
    virtual bool SetColumns(int view, std::vector<NAV_column*>& columns);  // the configuration takes them

private:
    friend class ConfigureColumnsDialog;
    static bool Load(bool (ConfigureColumnsPage::*get)(int, std::vector<NAV_column*>&), int view, LL_ptr_s* list);
    static bool Apply(int view, LL_ptr_s* list);
    void Activate();

    static ConfigureColumnsPage* m_singleton;
    IConfigureColumnsObserver* m_observer;
    ColumnConfiguration *m_config, *m_defaultConfig;
    NAV_column_page_data_s m_columnPageData;
    NAV_page_data_s m_pageData;
};

class QDUTILSINT_EXPORT ConfigureColumnsDialog {
public:
    // All three stay the caller's. Without a default configuration there is no "Reset to Default".
    ConfigureColumnsDialog(IConfigureColumnsObserver* observer, ColumnConfiguration* config,
                           ColumnConfiguration* defaultConfig)
        : m_page(observer, config, defaultConfig) {}
    ConfigureColumnsDialog(const ConfigureColumnsDialog&) = default;
    ConfigureColumnsDialog& operator=(const ConfigureColumnsDialog&) = default;
    virtual ~ConfigureColumnsDialog() = default;

    void RunModalDialog(const char* cue, const char* title);

protected:
    virtual void PostConstructDialog();
    virtual int OnOK();  // 1 closes the dialog
    virtual void OnApply();
    virtual int OnCancel();

private:
    ConfigureColumnsPage m_page;
    DLG_cb_data_s* m_dialog = nullptr;  // while it runs
};

}  // namespace QDS::Nav
