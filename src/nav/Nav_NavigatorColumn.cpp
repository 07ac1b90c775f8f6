#include "qdutilsint/nav/Nav_NavigatorColumn.h"

#include <cmath>

#include "modelstore/part.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "scriptrec/user_interface.h"
#include "src/nav/Nav_Internal.h"

namespace QDS::Nav {

static const OM::Class<NavigatorColumn, NAV_column> column_class{"QDS::Nav::NavigatorColumn", schema, 0x46};

static std::string ask_format_of_work_part() {
    constexpr int default_places = 10;
    int places = 0;
    if (OrvaneOpen::PartUserInterface.GetDecimalPlaces(CONTEXT_ask_work_part(), &places)) places = default_places;
    return "%." + std::to_string(places) + "f";
}

// ---- Life ----
void NavigatorColumn::InitCreate(NavigatorView* view, UString title, int type, unsigned char sortState, bool sortable,
                                 TL_compare_t compare, bool shown, bool displayIcon, unsigned char finalFlag) {
    constexpr int first_width = 100;
    belong_to(*view);
    set_title(title.to_locale().c_str());
    set_utf_title(title.c_str());
    set_type(type);
    set_sortable(sortable);
    set_shown(shown);
    set_width(first_width);
    set_display_icon(displayIcon);
    m_view = view;
    view->AddColumn(this);
    WriteColumnData({.mask = TL_column_sort | TL_column_sortable | TL_column_shown | TL_column_compare |
                             TL_column_icon | TL_column_extra,
                     .shown = ask_shown(),
                     .sort = sortState,
                     .sortable = ask_sortable(),
                     .compare = compare,
                     .icon = ask_display_icon(),
                     .extra = finalFlag});
    m_integerDisplayFormat = "%d";
    m_doubleDisplayFormat = ask_format_of_work_part();
}

NavigatorColumn* NavigatorColumnFactory::Create(NavigatorView* view, UString title, int type, unsigned char sortState,
                                                bool sortable, TL_compare_t compare, bool shown, bool displayIcon,
                                                unsigned char finalFlag) {
    auto* column = OM_create_object<NavigatorColumn>();
    column->InitCreate(view, std::move(title), type, sortState, sortable, compare, shown, displayIcon, finalFlag);
    return column;
}

NavigatorView* NavigatorColumn::GetView() const { return m_view; }
TL_tree_list* NavigatorColumn::Tree() const { return m_view ? m_view->GetTreeList() : nullptr; }

// ---- The tree's column ----
TL_column_data_t NavigatorColumn::AskColumnData(int mask) {
    TL_column_data_t data{.mask = mask, .width = ask_width()};
    if (Tree()) Tree()->GetColumnData(ask_tl_column(), &data);
    return data;
}

void NavigatorColumn::SetColumnData(TL_column_data_t& data) {
    if (data.mask & TL_column_compare) m_compare = data.compare;
    if (Tree()) Tree()->SetColumnData(ask_tl_column(), data);
}

void NavigatorColumn::Show() {
    set_shown(true);
    WriteColumnData({.mask = TL_column_shown, .shown = true});
}

void NavigatorColumn::Hide() {
    set_shown(false);
    WriteColumnData({.mask = TL_column_shown, .shown = false});
}

void NavigatorColumn::Redraw() {
    WriteColumnData({.mask = TL_column_shown | TL_column_width, .width = ask_width(), .shown = ask_shown()});
}
void NavigatorColumn::Save() { set_width(AskColumnData(TL_column_width).width); }
bool NavigatorColumn::IsSorted() { return AskColumnData(TL_column_sort).sort != TL_unsorted; }
void NavigatorColumn::Resort() {
    if (Tree()) Tree()->Sort();
}

// ---- Cells ----
void NavigatorColumn::SetColumnItemValue(INavigatorItem*) {}

void NavigatorColumn::SetItemValueText(TL_item_s* item, const char* text) {
    Tree()->SetCellText(item, ask_tl_column(), text ? text : "");
}

void NavigatorColumn::SetItemValueBoolean(TL_item_s* item, bool value) {
    SetItemValueText(item, value ? "TRUE" : "FALSE");
}

void NavigatorColumn::SetItemValueInteger(TL_item_s* item, int value, const char* format) {
    SetItemValueText(item, UString::format(format ? format : GetIntegerDisplayFormat(), value).c_str());
}

void NavigatorColumn::SetItemValueDouble(TL_item_s* item, double value, const char* format) {
    constexpr double without_sign = 1e-10;
    if (std::abs(value) <= without_sign) value = std::abs(value);
    SetItemValueText(item, UString::format(format ? format : ask_format_of_work_part(), value).c_str());
}

}  // namespace QDS::Nav
