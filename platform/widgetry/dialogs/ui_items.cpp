#include "widgetry/dialogs/ui_items.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "corebase/l10n.h"
#include "widgetry/dialogs/mt_combo.h"
#include "widgetry/dialogs/mt_scroll.h"
#include "widgetry/session/answer.h"

static int find_group_end(const MT_items& items, int start) {
    int end = start;
    for (int depth = 1; depth && ++end < std::ssize(items);)
        depth += (items[end].kind == MT_GROUP) - (items[end].kind == MT_GROUP_END);
    return end;
}

static void add_spots(DLG_cb_data_s* dialog, bool sensitive, std::vector<UI_spot>& spots) {
    for (int i = 0; i < static_cast<int>(dialog->items.size()); ++i) {
        const MT_item_s& item = dialog->items[i];
        if (item.visible && item.part)
            add_spots(item.part.get(), sensitive && item.sensitive, spots);
        else if (item.visible && !item.is_caption)
            spots.push_back({dialog, i, sensitive && item.sensitive});
        if (item.kind == MT_GROUP && (!item.visible || item.shown == "0")) i = find_group_end(dialog->items, i);
        if (item.kind == MT_TAB_PAGE && item.shown == "0")
            while (i < std::ssize(dialog->items) && dialog->items[i].kind != MT_TAB_PAGE_END) ++i;
    }
}

std::vector<UI_spot> UI_find_spots(const UI_dialogs& dialogs) {
    std::vector<UI_spot> spots;
    for (const auto& dialog : dialogs) add_spots(dialog.get(), true, spots);
    return spots;
}

std::string UI_plain(const std::string& label) {
    std::string text(nat110(label.c_str()));
    for (std::size_t at = 0; (at = text.find('&', at)) != text.npos; ++at)
        if (text[at + 1] != ' ') text.erase(at, 1);  // before a blank it is the word "and"
    return text;
}

// What the picture means; most say so in their names.
static std::string name_bitmap(const std::string& bitmap) {
    static const std::map<std::string, std::string> meanings{
        {"arrowdropdown", "menu"},   {"cancel_sc", "close"}, {"equals", "formula"},  {"hide_left", "hide"},
        {"no_edit", "locked"},       {"ruler", "measured"},  {"show_right", "show"}, {"lock_sc", "locked"},
        {"unlocked_sc", "unlocked"}, {"blank_lc", ""}};
    std::string name = std::filesystem::path(bitmap).stem();
    if (meanings.contains(name)) return meanings.at(name);
    std::ranges::replace(name, '_', ' ');
    return name;
}

static std::string without_arrows(std::string label) {  // "< Back", "Next >"
    if (label.starts_with("< ")) label.erase(0, 2);
    if (label.ends_with(" >")) label.resize(label.size() - 2);
    return label;
}

std::string UI_name_of(const MT_item_s& item) {
    if (item.kind == MT_LABEL && !item.ask_name().empty()) return nat110(item.ask_name().c_str());  // may name "R&D"
    if (item.kind == MT_BUTTON && !item.ask_name().empty()) return without_arrows(UI_plain(item.ask_name()));
    if (!item.ask_name().empty()) return UI_plain(item.ask_name());
    if (item.kind == MT_BITMAP_MENU) return "Method";
    if (item.kind == MT_LIST || item.kind == MT_MULTIPLE_LIST) return "List";
    if (item.kind == MT_OPTION_MENU || item.kind == MT_RADIO_BOX || item.kind == MT_TOOL_PALETTE) return "Option";
    const bool is_bare_field = item.kind == MT_INTEGER || item.kind == MT_REAL || item.kind == MT_SCALE ||
                               item.kind == MT_COMBO_BOX || item.kind == MT_WIDE_TEXT;
    return is_bare_field ? "Value" : name_bitmap(item.bitmap);
}

// What has more digits was calculated; what the user has typed is to stand as he typed it.
static bool has_few_digits(double number) {
    return std::strtod(QDS::UString::format("%.8g", number).to_locale().c_str(), nullptr) == number;
}
std::string UI_value_of(const MT_item_s& item) {
    double number;
    const bool is_real = std::holds_alternative<double*>(item.data) && MT_write(&number, item.shown);
    return is_real && !has_few_digits(number) ? UI_write_value(number) : item.shown;
}

std::string UI_name_of_row(const MT_item_s& item, int row) {
    const bool is_picture = item.rows[row].empty() && row < std::ssize(item.row_bitmaps);
    if (is_picture) return name_bitmap(item.row_bitmaps[row]);
    return MT_is_list(item) ? item.rows[row] : nat110(item.rows[row].c_str());  // a list holds data, no labels
}

std::vector<UI_choice> UI_choices_of(const MT_item_s& item) {
    std::vector<UI_choice> choices;
    if (item.kind == MT_COMBO_BOX && !MT_shows_combo_list(item)) return choices;
    for (int row = 0; row < static_cast<int>(item.rows.size()); ++row)
        if (!item.hidden_rows.contains(row))
            choices.push_back({row, UI_name_of_row(item, row), !item.insensitive_rows.contains(row)});
    return choices;
}
