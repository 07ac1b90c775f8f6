#include "widgetry/user.h"

#include <algorithm>
#include <cmath>
#include <iostream>
#include <ranges>
#include <sstream>

#include "corebase/l10n.h"
#include "numerix/acom.h"
#include "widgetry/dyn_pop.h"
#include "widgetry/evt.h"
#include "widgetry/pscm.h"
#include "widgetry/qdtl.h"

static const char* const nav_labels[] = {"OK", "Apply", "Back", "Cancel"};

// ---- Words ----
UI_words::UI_words(const std::string& line) : m_line(line) {
    for (std::size_t at = 0; (at = line.find_first_not_of(" \t", at)) != line.npos;) {
        const bool quoted = line[at] == '"' && line.find('"', at + 1) != line.npos;
        const std::size_t end = quoted ? line.find('"', at + 1) : std::min(line.find_first_of(" \t", at), line.size());
        m_places.push_back(at);
        m_words.push_back(line.substr(at + quoted, end - at - quoted));
        at = end + quoted;
    }
}

std::string UI_words::after(std::size_t count) const {
    if (count >= m_words.size()) return "";
    if (count + 1 == m_words.size()) return m_words.back();
    return m_line.substr(m_places[count], m_line.find_last_not_of(" \t") + 1 - m_places[count]);
}

std::size_t UI_words::match(const std::string& name) const {
    std::string joined;
    for (std::size_t i = 0; i < m_words.size() && joined.size() < name.size(); ++i) {
        joined += (i ? " " : "") + m_words[i];
        if (joined == name) return i + 1;
    }
    return 0;
}

// ---- What the user sees ----
namespace {
struct Spot {
    DLG_cb_data_s* dialog = nullptr;
    int index = 0;
    bool sensitive = true;
    MT_item_s& item() const { return dialog->items[index]; }
};
}  // namespace

static std::vector<Spot> find_spots(const UI_dialogs& dialogs, bool sensitive = true) {
    std::vector<Spot> spots;
    for (const auto& dialog : dialogs)
        for (int i = 0; i < static_cast<int>(dialog->items.size()); ++i) {
            const MT_item_s& item = dialog->items[i];
            if (!item.visible) continue;
            if (!item.part)
                spots.push_back({dialog.get(), i, sensitive && item.sensitive});
            else
                std::ranges::copy(find_spots({item.part}, sensitive && item.sensitive), std::back_inserter(spots));
        }
    return spots;
}

static std::string plain(const std::string& label) {  // translated, without the mark of its key
    std::string text(nat110(label.c_str()));
    std::erase(text, '&');
    return text;
}
static std::string name(const MT_item_s& item) { return plain(item.label.empty() ? item.bitmap : item.label); }

static std::string path(QDS::TL_tree_list& tree, TL_item_s* row) {
    TL_item_s* parent = tree.GetParentItem(row);
    return (parent ? path(tree, parent) + " > " : "") + tree.GetCellText(row, 0);
}

static std::string describe_columns(QDS::TL_tree_list& tree) {
    std::string titles;
    TL_column_data_t column{.mask = TL_column_title};
    for (int i = 0; tree.GetColumnData(i, &column); ++i)
        if (!column.title.empty()) titles += (titles.empty() ? "    " : " | ") + column.title;
    return titles.empty() ? "" : titles + "\n";
}

static std::string describe(QDS::TL_tree_list& tree) {
    std::string text;
    for (TL_item_s* row : tree.GetShownItems()) {
        std::string line = "  ";
        for (TL_item_s* above = tree.GetParentItem(row); above; above = tree.GetParentItem(above)) line += "  ";
        line += !tree.ItemHasChildren(row) ? "  " : tree.GetItemState(row, TL_expanded) ? "- " : "+ ";
        line += tree.GetCellText(row, 0);
        for (int column = 1; column < tree.GetColumnCount(); ++column)
            if (!tree.GetCellText(row, column).empty()) line += " | " + tree.GetCellText(row, column);
        text += line + (tree.GetItemState(row, TL_selected) ? " *\n" : "\n");
    }
    return describe_columns(tree) + (text.empty() ? "  (empty)\n" : text);
}

namespace {
struct Choice {
    int row;
    std::string text;
};
}  // namespace
static std::vector<Choice> choices_of(const MT_item_s& item) {
    std::vector<Choice> choices;
    for (int row = 0; row < static_cast<int>(item.rows.size()); ++row)
        if (!item.hidden_rows.contains(row)) choices.push_back({row, plain(item.rows[row])});
    return choices;
}

static std::string describe(const Spot& spot) {
    const MT_item_s& item = spot.item();
    std::string text = name(item);
    if (item.kind == MT_BUTTON)
        text = "<" + text + ">";
    else if (item.kind == MT_PULLDOWN)
        text = "<" + text + (item.tooltip.empty() ? ">" : ": " + item.tooltip + ">");
    else if (item.kind == MT_TOGGLE)
        text = (item.shown == "1" ? "[x] " : "[ ] ") + text;
    else if (item.kind == MT_SELECTION)
        text = std::to_string(std::get<QDUI_selection_s*>(item.data)->selected.size()) + " selected";
    else if (item.data.index() && item.rows.empty())
        text += ": " + item.shown;
    for (const auto& [row, choice] : choices_of(item)) {
        const bool chosen = std::to_string(row) == item.shown;
        if (chosen || (item.editable && !item.beside)) text += chosen ? " [" + choice + "]" : " " + choice;
    }
    if (text.empty()) return "";
    return "  " + text + (!spot.sensitive ? "  (not now)" : !item.editable ? "  (read only)" : "");
}

static std::string describe_below(const MT_item_s& item) {
    std::string text;
    std::istringstream tooltip(item.kind == MT_PULLDOWN ? "" : item.tooltip);
    for (std::string line; std::getline(tooltip, line);) text += "      (" + line + ")\n";
    for (const std::string& option : item.editing.options) text += "      " + option + "\n";
    return text;
}

static std::string describe_all(const std::vector<Spot>& spots) {
    std::string text, beside;
    for (const Spot& spot : spots) {
        const MT_item_s& item = spot.item();
        if (item.tree)
            text += describe(*item.tree);
        else if (item.beside)
            beside = describe(spot) + beside;
        else if (const std::string line = describe(spot) + std::exchange(beside, ""); !line.empty())
            text += line + "\n" + describe_below(item);
    }
    return text;
}

std::vector<std::string> UI_show() {
    std::vector<std::string> texts;
    for (const auto& dialog : MT_dialogs_in_reach() | std::views::reverse) {
        std::string& text = texts.emplace_back("== " + dialog->title + " ==\n");
        if (!dialog->cue.empty()) text += "  " + dialog->cue + "\n";
        text += describe_all(find_spots({dialog}));
        if (!dialog->modal) continue;
        for (int b = 0; b < 4; ++b)
            if (dialog->buttons[b]) text += std::string("  <") + nav_labels[b] + ">";
        if (!text.ends_with('\n')) text += "\n";
    }
    return texts;
}

std::string UI_write_point(const QDS::Math::Point3& point) {
    const double places = std::pow(10, acom.decimal_places);
    const auto round = [places](double number) { return std::round(number * places) / places + 0.0; };  // never "-0"
    return QDS::UString::format("(%.15g, %.15g, %.15g)", round(point.x), round(point.y), round(point.z)).to_locale();
}

static std::string answers;
void UI_print(const std::string& text) { answers += text + (text.empty() || text.ends_with('\n') ? "" : "\n"); }
std::string UI_take_answers() { return std::exchange(answers, ""); }

// ---- What the user does with items ----
// The item whose name begins the words, and how many of them it takes: none when there is no such item.
static std::pair<Spot, std::size_t> match_item(const UI_dialogs& dialogs, const UI_words& words, auto suits) {
    Spot best;
    std::size_t longest = 0;
    for (const Spot& spot : find_spots(dialogs))
        if (const std::size_t length = suits(spot.item()) ? words.match(name(spot.item())) : 0; length > longest)
            best = spot, longest = length;
    if (longest && !best.sensitive) throw UI_refused("\"" + name(best.item()) + "\" can't be used now.");
    return {best, longest};
}
static bool is_pressable(const MT_item_s& item) {
    return item.kind == MT_BUTTON || item.kind == MT_LABEL || item.kind == MT_TOGGLE;
}
static bool is_value(const MT_item_s& item) {
    return item.kind != MT_BUTTON && item.kind != MT_LABEL && item.kind != MT_PULLDOWN;
}
static bool has_menu(const MT_item_s& item) {
    return item.kind == MT_PULLDOWN || std::ranges::count(item.callbacks, MT_MENU_REQUESTED, &MT_on::reason);
}

static std::pair<Spot, std::size_t> find_value(const UI_dialogs& dialogs, const UI_words& words) {
    const auto found = match_item(dialogs, words, is_value);
    if (!found.second) throw UI_refused("There is no \"" + words.all() + "\" to set.");
    if (!found.first.item().editable) throw UI_refused("\"" + name(found.first.item()) + "\" can't be changed here.");
    return found;
}

static void set(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [spot, length] = find_value(dialogs, words);
    const MT_item_s& item = spot.item();
    std::string value = words.after(length);
    if (item.kind == MT_TOGGLE) {
        if (value != "on" && value != "off") throw UI_refused("\"" + name(item) + "\" is on or off.");
        value = value == "on" ? "1" : "0";
    }
    if (!item.rows.empty()) {
        const std::vector<Choice> choices = choices_of(item);
        const auto choice = std::ranges::find(choices, value, &Choice::text);
        if (choice == choices.end()) {
            std::string texts;
            for (const Choice& other : choices) texts += (texts.empty() ? "" : ", ") + other.text;
            throw UI_refused("\"" + name(item) + "\" is one of " + texts + ".");
        }
        value = std::to_string(choice->row);
    }
    if (!MT_enter(spot.dialog, spot.index, value))
        throw UI_refused("\"" + value + "\" is no value for \"" + name(item) + "\".");
}

static void type(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [spot, length] = find_value(dialogs, words);
    if (!MT_type(spot.dialog, spot.index, words.after(length)))
        throw UI_refused("\"" + name(spot.item()) + "\" takes no text.");
}

static void choose(const UI_dialogs&, const UI_words& words) {
    if (!MT_choose_completion(words.all())) throw UI_refused("No \"" + words.all() + "\" is offered.");
}

static void press(const UI_dialogs& dialogs, const UI_words& words) {
    if (words.empty()) throw UI_refused("What is to be pressed?");
    if (words.all() == "Enter" && MT_press_enter()) return;
    for (int b = 0; b < 4; ++b)
        if (!dialogs.empty() && dialogs[0]->buttons[b] && words.all() == nav_labels[b])
            return MT_press_button(dialogs[0].get(), b);
    const auto [spot, length] = match_item(dialogs, words, is_pressable);
    if (!length) throw UI_refused("There is no \"" + words.all() + "\" to press.");
    if (!MT_press(spot.dialog, spot.index)) throw UI_refused("Nothing happens.");
}

// ---- What the user does with rows ----
namespace {
struct Place {
    QDS::TL_tree_list* tree;
    TL_item_s* row;
};
}  // namespace
// A row is named by as much of the end of its path as it takes.
static Place find_row(const UI_dialogs& dialogs, const std::string& wanted) {
    for (const Spot& spot : find_spots(dialogs))
        if (spot.item().tree)
            for (TL_item_s* row : spot.item().tree->GetShownItems())
                if ((" > " + path(*spot.item().tree, row)).ends_with(" > " + wanted))
                    return {spot.item().tree.get(), row};
    throw UI_refused("There is no row \"" + wanted + "\".");
}

static QDS::QDTL_node* node_of(const Place& place) {
    return dynamic_cast<QDS::QDTL_node*>(place.tree->GetNodeOfItem(place.row));
}

static auto on_row(void (*act)(const Place&)) {
    return [act](const UI_dialogs& dialogs, const UI_words& words) { act(find_row(dialogs, words.all())); };
}

static void expand(const Place& place) {
    if (!place.tree->ItemHasChildren(place.row)) throw UI_refused("There is nothing below it.");
    place.tree->ExpandItem(place.row, TL_expand, true);
}

// The longest beginning of the words that names a row, and what is left: a command of its menu.
static std::pair<Place, std::string> find_row_and_rest(const UI_dialogs& dialogs, const UI_words& words) {
    const auto& all = words.words();
    for (std::size_t count = all.size(); count > 0; --count) {
        std::string wanted;
        for (std::size_t i = 0; i < count; ++i) wanted += (i ? " " : "") + all[i];
        try {
            return {find_row(dialogs, wanted), words.after(count)};
        } catch (const UI_refused&) {
            if (count == 1) throw;
        }
    }
    throw UI_refused("Which row?");
}

// ---- Popup menus, of rows and of items ----
namespace {
struct MenuEntry {
    std::string label;  // empty: a separator
    bool checked, sensitive;
    std::vector<MenuEntry> cascade{};
    std::function<void()> choose{};
};
}  // namespace
using Menu = std::vector<MenuEntry>;

static Menu read(const TL_menu_entry_s* menu, const std::function<void(const TL_menu_entry_s&)>& choose) {
    Menu entries;
    for (; menu->kind != TL_menu_end; ++menu) {
        if (menu->flags & TL_menu_hidden) continue;
        entries.push_back({menu->kind == TL_menu_separator || !menu->label ? "" : plain(menu->label),
                           !!(menu->flags & TL_menu_checked), !(menu->flags & TL_menu_insensitive)});
        if (menu->kind == TL_menu_cascade && menu->submenu) entries.back().cascade = read(menu->submenu, choose);
        if (menu->kind == TL_menu_command) entries.back().choose = [choose, menu] { choose(*menu); };
    }
    return entries;
}

static Menu read(const DYN_POP_manager_list_s& menu) {
    Menu entries;
    for (const DYN_POP_item_s* item = menu.first; item; item = item->next) {
        entries.push_back({item->kind == DYN_POP_separator ? "" : plain(DYN_POP_ask_label(*item)),
                           !!(item->flags & DYN_POP_checked), !(item->flags & DYN_POP_insensitive)});
        if (item->cascade) entries.back().cascade = read(*item->cascade);
        if (item->callback) entries.back().choose = std::bind(item->callback, item->id);
    }
    return entries;
}

static std::string describe(const Menu& menu, const std::string& indent = "  ") {
    std::string text;
    for (const MenuEntry& entry : menu) {
        text += indent + (entry.checked ? "[x] " : "") + (entry.label.empty() ? "--" : entry.label) +
                (entry.sensitive ? "\n" : "  (not now)\n") + describe(entry.cascade, indent + "  ");
    }
    return text;
}

static const MenuEntry* find_entry(const Menu& menu, const std::string& label) {
    for (const MenuEntry& entry : menu) {
        if (entry.choose && entry.label == label) return &entry;
        if (const MenuEntry* found = find_entry(entry.cascade, label)) return found;
    }
    return nullptr;
}

static void choose_in(const Menu& menu, const std::string& command) {  // or look at it, without a command
    if (command.empty()) return UI_print(describe(menu));
    const MenuEntry* entry = find_entry(menu, command);
    if (!entry) throw UI_refused("The menu has no \"" + command + "\".");
    if (!entry->sensitive) throw UI_refused("\"" + command + "\" can't be used now.");
    entry->choose();
}

// A node without a menu of its own shows that of the tree.
static void popup_of_row(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [place, command] = find_row_and_rest(dialogs, words);
    const TL_cell_t cell{place.row};
    QDS::QDTL_node* node = node_of(place);
    QDS::QDTL_tree_list_application* application = place.tree->GetTreeOwner();
    const auto run = [&, place = place, command = command](auto* owner) {
        TL_menu_entry_s* menu = owner ? owner->GetContextMenu(place.tree, cell, {}) : nullptr;
        if (!menu) return false;
        const std::shared_ptr<void> freed(nullptr, [&](void*) { owner->FreeMenu(menu); });
        choose_in(read(menu,
                       [&](const TL_menu_entry_s& entry) {
                           owner->OnMenuCommand(place.tree, cell, entry.command, entry.user_data);
                       }),
                  command);
        return true;
    };
    if (!run(node) && !run(application)) throw UI_refused("It has no menu.");
}

static void popup(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [spot, length] = match_item(dialogs, words, has_menu);
    if (!length) return popup_of_row(dialogs, words);
    const auto menu = MT_open_popup_menu(spot.dialog, spot.index);
    if (!menu) throw UI_refused("It has no menu.");
    choose_in(read(*menu), words.after(length));
}

std::map<std::string, UI_command>& UI_commands() {
    static std::map<std::string, UI_command> commands{
        {"set", {"ITEM VALUE", set}},
        {"type", {"ITEM TEXT", type}},
        {"choose", {"WORD", choose}},
        {"press", {"ITEM", press}},
        {"expand", {"ROW", on_row(expand)}},
        {"collapse", {"ROW", on_row([](const Place& p) { p.tree->ExpandItem(p.row, TL_collapse, true); })}},
        {"select", {"ROW", on_row([](const Place& p) { p.tree->SelectItem(p.row, true, false, true); })}},
        {"open", {"ROW", on_row([](const Place& p) {
                      if (auto* node = p.tree->GetNodeOfItem(p.row)) node->OnDefaultAction(p.tree, {p.row});
                  })}},
        {"popup", {"ITEM|ROW [COMMAND]", popup}},
        {"show",
         {"",
          [](auto&, auto&) {
              for (const std::string& text : UI_show()) UI_print(text);
          }}},
        {"highlighted",
         {"",
          [](auto&, auto&) {
              for (const tag_t object : SEL_ask_superhilited()) UI_print("  " + OM_ask_user_name(object));
          }}},
        {"help",
         {"",
          [](auto&, auto&) {
              for (const auto& [verb, command] : UI_commands()) UI_print("  " + verb + " " + command.usage);
          }}},
    };
    return commands;
}

void UI_do(const std::string& line, const std::string& title) {
    UI_dialogs dialogs = MT_dialogs_in_reach();
    if (!title.empty()) std::erase_if(dialogs, [&](const auto& dialog) { return dialog->title != title; });
    const std::size_t start = std::min(line.find_first_not_of(" \t"), line.size());
    const std::size_t end = std::min(line.find_first_of(" \t", start), line.size());
    const auto command = UI_commands().find(line.substr(start, end - start));
    if (command == UI_commands().end()) throw UI_refused("There is no such command; \"help\" lists them all.");
    try {
        command->second.run(dialogs, UI_words(line.substr(end)));
    } catch (...) {  // what was tried may have been undone, and others still have to hear of it
        EVT_finish_event();
        throw;
    }
    EVT_finish_event();
}

// ---- Who sits at the screen ----
bool UI_console::step() {
    const std::vector<std::string> before = std::exchange(m_shown, UI_show());
    for (const std::string& text : m_shown)
        if (!std::ranges::count(before, text)) std::cout << text;
    std::cout << "> " << std::flush;
    std::string line;
    if (m_failed || !std::getline(m_in, line) || line == "quit") {
        m_in.setstate(std::ios::eofbit);
        std::cout << (m_recorded ? "quit\n" : "\n");
        return false;
    }
    if (m_recorded) std::cout << line << "\n";
    if (line.empty() || line.starts_with('#')) return true;
    try {
        UI_do(line);
    } catch (const UI_refused& refused) {
        UI_print(refused.what());
        m_failed = m_recorded;
    }
    std::cout << UI_take_answers();
    if (m_status != MT_ask_status_area()) std::cout << (m_status = MT_ask_status_area()) << "\n";
    return true;
}
