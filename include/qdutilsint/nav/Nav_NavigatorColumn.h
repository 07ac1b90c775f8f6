// A column of a view, and of the view's tree. A derived column fills its cells in SetColumnItemValue.
#pragma once
#include "corebase/text.h"
#include "qdutilsint/nav/nav_column.h"
#include "widgetry/trees/tl.h"

namespace QDS::Nav {

class INavigatorItem;
class NavigatorView;

class QDUTILSINT_EXPORT NavigatorColumn : public NAV_column {
public:
    virtual void Save();    // takes the width that the user gave it
    virtual void Redraw();  // tells the tree its width and whether it is shown
    virtual void SetColumnData(TL_column_data_t& data);
    virtual void SetColumnItemValue(INavigatorItem* item);
    virtual void Show();
    virtual void Hide();
    virtual bool IsSorted();
    virtual void Resort();

    // ---- Its cell in a row. Formats are those of printf; null: the column's own, or the work part's decimal places
    // ----
    void SetItemValueText(TL_item_s* item, const char* text);
    void SetItemValueBoolean(TL_item_s* item, bool value);
    void SetItemValueInteger(TL_item_s* item, int value, const char* format);
    void SetItemValueDouble(TL_item_s* item, double value, const char* format);

    NavigatorView* GetView() const;
    int GetColumnIndex() const { return m_colIndex; }  // its place in the user's arrangement
    void SetColumnIndex(int index) { m_colIndex = index; }
    const char* GetDoubleDisplayFormat() const { return m_doubleDisplayFormat->c_str(); }
    void SetDoubleDisplayFormat(const char* format) { m_doubleDisplayFormat = format ? format : ""; }
    const char* GetIntegerDisplayFormat() const { return m_integerDisplayFormat->c_str(); }
    void SetIntegerDisplayFormat(const char* format) { m_integerDisplayFormat = format ? format : ""; }

protected:
    friend class NavigatorColumnFactory;
    // Adds it to the view, which owns it.
    void InitCreate(NavigatorView* view, UString title, int type, unsigned char sortState, bool sortable,
                    TL_compare_t compare, bool shown, bool displayIcon, unsigned char finalFlag);

private:
    friend class NavigatorView;
    TL_tree_list* Tree() const;
    TL_column_data_t AskColumnData(int mask);
    void WriteColumnData(TL_column_data_t data) { SetColumnData(data); }

    OM::Ref<NavigatorView> m_view{36, "m_view"};
    OM::Value<int> m_colIndex{37, "m_colIndex"};
    OM::String m_doubleDisplayFormat{38, "m_doubleDisplayFormat"};
    OM::String m_integerDisplayFormat{39, "m_integerDisplayFormat"};
    OM::Value<TL_compare_t> m_compare{67, "m_compare"};  // moves with the column to another place
};

class QDUTILSINT_EXPORT NavigatorColumnFactory {
public:
    static NavigatorColumn* Create(NavigatorView* view, UString title, int type, unsigned char sortState, bool sortable,
                                   TL_compare_t compare, bool shown, bool displayIcon, unsigned char finalFlag);
};

}  // namespace QDS::Nav
