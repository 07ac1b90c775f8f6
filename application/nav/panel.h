// What the framework leaves to the owner of any navigator: a panel that follows the work part and the session's
// selection, and menus whose commands are functions.
#pragma once
#include <set>

#include "corebase/callback.h"
#include "modelstore/part.h"
#include "modelstore/undisplay.h"
#include "qdutilsint/nav/Nav_ConfigureColumnsDialog.h"
#include "qdutilsint/nav/Nav_Navigator.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "qdutilsint/nav/UI_TreeTextPathMacroHandler.h"
#include "qdutilsint/nav/nav_preview.h"

namespace QDS::Nav {

template <class T, class... Arguments> T* create(Arguments... arguments) {
    T* object = OM_create_object<T>();
    object->InitCreate(arguments...);
    return object;
}

// Has views of the work part only, and a module root of its own.
class NavigatorPanel : public Navigator, public Part::Context::IPartDisplayListener, public UI::ITreeColumnHandler {
public:
    // The session's selection calls a plain function, which is to pass all on to FollowSelection.
    void Open(decltype(PSCM_registration_s::notify) follow_selection);
    void FollowSelection(int reason, const SEL_selected_object_s* object);
    void CloseAndDelete();
    bool ShowsPreview() const;  // of the work part
    void ShowPreview(bool shown);

    std::string Identifier() override { return ShortName(); }
    TL_menu_entry_s* GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s) override;
    void OnMenuCommand(TL_tree_list*, TL_cell_t cell, int command, void* data) override;
    void FreeMenu(TL_menu_entry_s* menu) override { QDTL_free_menu(menu); }
    void OnPartCloseStart(tag_t) override { Save(); }
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override;
    void OnPartDisplayEvent(const Part::Context::PartUndisplayEvent* event) override;
    const char* GetContextEventListenerName() override { return "Navigator"; }
    void ShowView(NavigatorView* view) override;
    char* AskStringOfColumn(long column) override;  // in macros, wherever the user has moved it
    bool AskColumnOfString(const char* text, long* column) override;

protected:
    void InitCreate();
    virtual tag_t RowObjectOf(tag_t picked) { return picked; }  // whose row is selected while that is picked
    void OnSelectItem(INavigatorItem* row, bool select) override;

private:
    void OnWorkPartSaved();
    void UpdatePreview();
    bool IsPicked(tag_t row_object) const;  // itself, or a piece of it

    tag_t m_left = NULL_TAG;                          // the former work part
    NAV_preview_s* m_preview = nullptr;               // from when it is first asked for
    std::vector<CALLBACK_registered_fn_s*> m_onSave;  // a save makes a new picture
    std::map<tag_t, std::set<tag_t>> m_pieces;        // those that were picked, by the object of their row
};

class PanelView : public NavigatorView, public IConfigureColumnsObserver {
public:
    void AddColumn(NavigatorColumn* column) override;
    void Refresh() override;
    void Show() override;
    bool OnColumnsConfigured(ColumnConfiguration* configuration) override;

protected:
    using Menu = std::vector<TL_menu_entry_s>;
    using Work = std::function<void(INavigatorItem* row)>;  // an error that it raises is shown

    // Each gives the navigator a command, and answers its menu entry.
    TL_menu_entry_s Offer(const char* label, Work work);  // which sets its mark itself where it changes something
    // These two switch the level, or the filter, on and off.
    TL_menu_entry_s OfferLevel(const char* label, NavigatorGroupLevel* level);
    TL_menu_entry_s OfferFilter(const char* label, const char* filter_name);
    // These entries, then those for expanding, for the columns, the preview and for exporting. Once, when the columns
    // are there.
    Menu TreeMenu(Menu entries);

private:
    bool IsClosed();  // the first row, by the user
    void ConfigureColumns();
    void HideRows(const std::vector<tag_t>& objects);
    void ShowRows(const std::vector<tag_t>& all, const std::vector<tag_t>& hidden);
    void DeleteEmptyFolders(TL_item_s* item);
    int NextId() const;
    TL_menu_entry_s Enter(NavigatorCommand* command, const char* label);
    TL_menu_entry_s OfferToggle(const char* label, std::function<bool()> is_on, std::function<void(bool)> set,
                                bool undoable = true);

    Menu m_columnMenu;
    std::set<tag_t> m_hiddenByDefault;  // columns
    bool m_configured = false;          // in the present dialog
};

}  // namespace QDS::Nav
