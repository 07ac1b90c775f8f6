// The ribbon: a tab that is there while its owner has something to offer, and the controls on it. The user sees and
// sets them like the items of a dialog. Only what the user does raises notifications.
#pragma once
#include "corebase/listeners.h"
#include "widgetry/dialogs/mt_dialog.h"

namespace QDS::UITools::RibbonUI {

template <class... Arguments> using Notification = Listeners<std::function<void(Arguments...)>>;

// A ribbon that is folded away shows no tab, though they are active all the same. It begins so.
bool IsUnfolded();
void SetUnfolded(bool unfolded);
Notification<>& FoldedOrUnfolded();

class Action;
class ContextTool;
struct Pointer;

std::vector<Action*> AskControlsInReach();
// The control that the pointer is on. None while a handler of it runs, whose questions the user answers without
// leaving.
Action* AskPointedAt();
void LeavePointedAt();

// A control. It stands on the tab that was made last before it, which must outlive it.
class Action {
public:
    Action(const Action&) = delete;
    virtual ~Action();

    const MT_item_s& GetItem() const { return m_item; }
    const std::string& GetTitle() const { return m_item.label; }
    bool GetAvailability() const { return m_item.visible; }
    void SetTitle(const std::string& title);
    void SetTooltipText(const std::string& text);
    void SetIcon(const std::string& icon);
    void SetAvailability(bool available);
    void SetSensitivity(bool sensitive);
    // It shows this text in place of a value, until it is given one.
    void SetIndeterminateValue(const std::string& text);

protected:
    Action(const std::string& identifier, MT_item_kind kind);
    MT_item_s& edit();     // the item as it is to be shown
    void show(int value);  // in the control

    virtual void on_user(const QDUI_value_cb_s& value) = 0;
    virtual void on_left() {}                                  // by the pointer, with nothing chosen
    void take_pointer(const std::function<void()>& handlers);  // from another control
    void drop_pointer();                                       // as something is chosen

    MT_item_s m_item;
    std::optional<int> m_value;

private:
    friend ContextTool;
    friend Pointer;
    void hear(const QDUI_value_cb_s& value);
    void put_on(MT_item_s& item);

    ContextTool& m_tab;
    std::string m_text;  // what the item is bound to
};

class ContextTool {
public:
    explicit ContextTool(const std::string& identifier);
    ContextTool(const ContextTool&) = delete;
    ~ContextTool();

    void SetTitle(const std::string& title) { m_title = title; }
    void Activate(bool active);
    bool IsActive() const { return m_active; }

private:
    friend Action;
    friend void SetUnfolded(bool);
    friend std::vector<Action*> AskControlsInReach();
    void redraw_soon();
    void redraw();
    void take_down();

    std::string m_title;
    bool m_active = false;
    std::vector<Action*> m_controls;
    DLG_cb_data_s* m_dialog = nullptr;  // while it is on the screen
    int m_redraw = 0;                   // the work procedure that waits
};

class IntegerEditBox final : public Action {
public:
    explicit IntegerEditBox(const std::string& identifier) : Action(identifier, MT_TEXT) {}
    void SetWidth(int characters) { edit().attributes.emplace_back(MT_WIDTH, characters); }
    // Gives it arrows, which enter the next value. What is typed may lie outside of their range.
    void SetSpinRange(int least, int most, int increment);
    void SetValue(int value) { show(value); }

    Notification<int> ValueEntered, FocusLeft;

private:
    void on_user(const QDUI_value_cb_s& value) override;
};

class ComboBox final : public Action {
public:
    static constexpr int no_item = -1;
    explicit ComboBox(const std::string& identifier) : Action(identifier, MT_OPTION_MENU) {}
    void CreateItems(const MT_rows& labels) { edit().rows = labels; }  // they are translated when they are shown
    void SetItemsImages(const MT_rows& images) { edit().row_bitmaps = images; }
    void SetValue(int item) { show(item); }
    void PointAt(int item);  // or at no_item

    Notification<int> ItemChosen, ItemPointedAt;  // the pointer may be in the list, and on no item
    Notification<> BrowseCancelled;

private:
    void on_user(const QDUI_value_cb_s& value) override;
    void on_left() override { BrowseCancelled.tell(); }
};

class IntegerSlider final : public Action {
public:
    enum class Phase { moving = 1, released = 2 };
    explicit IntegerSlider(const std::string& identifier) : Action(identifier, MT_SCALE) {}
    void SetRange(int least, int most) { edit().scale = {double(least), double(most)}; }
    void SetValue(int value) { show(value); }
    void PointAt(int position);

    Notification<int> PositionChanged;  // also at the end of a drag
    Notification<int, Phase> ThumbTracked;

private:
    void on_user(const QDUI_value_cb_s& value) override;
    void on_left() override;
};

class Toggle final : public Action {
public:
    explicit Toggle(const std::string& identifier) : Action(identifier, MT_TOGGLE) {}
    void SetToggleState(int state) { show(state); }  // an MT_toggle_state

    Notification<int> StateChanged;

private:
    void on_user(const QDUI_value_cb_s& value) override;
};

class ObjectColorTool final : public Action {
public:
    static constexpr int no_color = -1;
    explicit ObjectColorTool(const std::string& identifier) : Action(identifier, MT_TEXT) {}
    void SetColorID(int color);
    void PointAt(int color);  // or at no_color

    Notification<int> ColorChosen, ColorPreviewed;
    Notification<> PreviewEnded, PaletteOpened, PaletteClosed;

private:
    void on_user(const QDUI_value_cb_s& value) override;
    void on_left() override;
    void open_palette();
    void close_palette();

    bool m_open = false;
};

}  // namespace QDS::UITools::RibbonUI
