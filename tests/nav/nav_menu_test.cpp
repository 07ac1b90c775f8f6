// Menus of navigators, told as texts: a command is its label, a cascade "Label(submenu)", "-" a separator.
#include <gmock/gmock.h>

#include <cstring>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "qdutilsint/nav/nav_menu.h"
#include "tests/support/checks.h"
#include "widgetry/menus/mb.h"

namespace {

// Builds a menu in a memory area from such a text. A "!" before an entry hides it.
TL_menu_entry_s* make(const char*& text, int area) {
    // The position in the text is passed by reference, so a submenu read by the inner call moves
    // it on for the outer one as well. Reading stops at the closing parenthesis, which is left for
    // the caller to skip.
    std::vector<TL_menu_entry_s> entries;
    for (; *text && *text != ')'; text += *text == ' ') {
        // Commands are numbered from 1 by their place in their own menu, hidden entries and
        // separators included. The tests find entries by these numbers.
        TL_menu_entry_s entry{TL_menu_command, 0, static_cast<int>(entries.size()) + 1};
        if (*text == '!') entry.flags = TL_menu_hidden, ++text;
        // A label ends at a blank or a parenthesis and so can contain neither.
        const std::string label(text, std::strcspn(text, " ()"));
        text += label.size();
        if (label == "-") entry.kind = TL_menu_separator;
        entry.label = SM_string_copy_in_area(area, label.c_str());
        if (*text == '(') {
            entry.kind = TL_menu_cascade;
            entry.submenu = make(++text, area);
            ++text;
        }
        entries.push_back(entry);
    }
    // A default entry marks the end, which is where show stops.
    entries.emplace_back();
    // The vector ends with this call, so the entries move to memory of the area, as their labels
    // have.
    auto* menu = static_cast<TL_menu_entry_s*>(SM_alloc_in_area(area, entries.size() * sizeof(TL_menu_entry_s)));
    std::ranges::copy(entries, menu);
    return menu;
}
// Gives make a pointer of its own to move along, so that tests can pass a literal.
TL_menu_entry_s* make_menu(const char* text, int area = SM_heap) { return make(text, area); }

// Tells a menu as a text without its hidden entries. It also checks the end entry of each menu
// shown: its submenu must point back to the entry after the cascade it belongs to, or to what the
// caller passes for the outermost menu, null by default.
std::string show(const TL_menu_entry_s* menu, const TL_menu_entry_s* back = nullptr) {
    std::string text;
    for (; menu->kind != TL_menu_end; ++menu) {
        if (menu->flags & TL_menu_hidden) continue;
        text += (text.empty() ? "" : " ") + (menu->kind == TL_menu_separator ? "-" : std::string(menu->label));
        if (menu->kind == TL_menu_cascade) text += "(" + show(menu->submenu, menu + 1) + ")";
    }
    return text + (menu->submenu == back ? "" : " [wrong way back]");
}

TEST(NavMenu, AppendingCopiesIntoTheAreaOfTheMenu) {
    int area = 7;
    TL_menu_entry_s *menu = make_menu("Edit", area), *other = make_menu("##12Hide Show(All ##3One(Two))");
    other[0].bitmap = "hide", other[0].second_text = "gone", other[0].user_data = &area;
    // Entry 1 is the end of the menu, so this is its way back. Appending moves the end, and
    // show(menu, other) checks that the pointer has moved with it.
    menu[1].submenu = other;  // the menu is part of another one
    // The result counts the entries of the outer menu with its end: Edit, Hide, Show and the end
    // make 4. The next appending adds two more, which makes 6.
    EXPECT_EQ(NAV_tl_menu_append(true, other, &menu), 4);
    EXPECT_EQ(show(menu, other), "Edit Hide Show(All One(Two))");
    EXPECT_EQ(SM_ask_area(menu), area);
    EXPECT_EQ(SM_ask_area(menu[1].label), area);
    EXPECT_EQ(SM_ask_area(menu[2].submenu[1].submenu), area);
    // Unlike the labels, the bitmap name goes to persistent memory, and the second text is not
    // taken over at all.
    EXPECT_EQ(SM_ask_area(menu[1].bitmap), SM_persistent);
    EXPECT_EQ(menu[1].user_data, &area);
    EXPECT_EQ(menu[1].second_text, nullptr);
    // Translating removes the "##12" from the copy alone. With false, as below, the copy keeps it
    // too.
    EXPECT_STREQ(other[0].label, "##12Hide");
    EXPECT_EQ(NAV_tl_menu_append(false, other, &menu), 6);
    EXPECT_STREQ(menu[3].label, "##12Hide");

    // Having nothing to append is allowed and silent. A target that is null or was not allocated
    // from SM, like the array on the stack, is asserted.
    EXPECT_EQ(NAV_tl_menu_append(false, nullptr, &menu), 0);
    EXPECT_TRUE(take_assertions().empty());
    TL_menu_entry_s fixed[1], *unknown = fixed, *none = nullptr;
    EXPECT_EQ(NAV_tl_menu_append(false, other, &unknown), 0);
    EXPECT_EQ(NAV_tl_menu_append(false, other, &none), 0);
    EXPECT_EQ(take_assertions().size(), 2u);
}

TEST(NavMenu, HidesSeparatorsThatSeparateNothing) {
    // Separators go at both ends and where two meet. A hidden entry counts as absent, so the two
    // around !B become one, and one that is hidden already stays so. Submenus are treated in the
    // same way.
    const std::pair<const char*, const char*> cases[] = {
        {"- A - - B -", "A - B"},    {"A - -", "A"}, {"A - !B - C", "A - C"}, {"-", ""}, {"", ""}, {"A !- B", "A B"},
        {"A - B(- C -)", "A - B(C)"}};
    for (const auto& [before, after] : cases) {
        TL_menu_entry_s* menu = make_menu(before);
        // make sets no way back from a submenu, yet show expects one, so the menu is loaded first.
        TL_menu_load(menu, nullptr);
        NAV_tl_menu_fixup_separators(menu);
        EXPECT_EQ(show(menu), after) << before;
    }
}

TEST(NavMenu, HidesCascadesThatShowNothing) {
    // Separators and hidden entries don't keep a cascade visible. In the third case B and D must
    // go first, since A is left with a mere separator only after that. A cascade that was hidden
    // before stays hidden even if it has something to show.
    const std::pair<const char*, const char*> cases[] = {
        {"A(- !B) C", "C"}, {"A(B(C))", "A(B(C))"}, {"A(B(-) - D()) E()", ""}, {"!A(B) C(!D E)", "C(E)"}};
    for (const auto& [before, after] : cases) {
        TL_menu_entry_s* menu = make_menu(before);
        TL_menu_load(menu, nullptr);
        NAV_tl_menu_hide_empty_cascades(menu);
        EXPECT_EQ(show(menu), after) << before;
    }
}

TEST(NavMenu, TranslatesMenusAndSetsTheirSubmenus) {
    TL_menu_entry_s *menu = make_menu("##1Open Show() Close"), *submenu = make_menu("##2All"), *both[2] = {};
    menu[0].second_text = "Ctrl+O";
    // The second round gets the pointers filled by the first. Loading must take the submenu out
    // again, and setting it must give the same menu as before.
    for (const int round : {1, 2}) {
        NAV_tl_menu_load_trans(menu, &both[0]);
        EXPECT_EQ(both[0][1].submenu, nullptr) << round;
        // The 2 is the command number of Show, which stands at index 1.
        NAV_tl_menu_setsubmenu_trans(both[0], 2, submenu, &both[1]);
        EXPECT_EQ(show(both[0]), "Open Show(All) Close") << round;
        // No entry has this number. The call must leave the menu fit for the next round.
        NAV_tl_menu_setsubmenu_trans(both[0], 99, submenu, &both[1]);
    }
    EXPECT_STREQ(both[0][0].second_text, "Ctrl+O");
    EXPECT_EQ(SM_ask_area(both[0]), SM_persistent);
}

TEST(NavMenu, ComesFromAPopupMenu) {
    // The item with this id has no label of its own and takes label and bitmap from here.
    MB_register({.id = 40, .name = "QD_HIDE", .label = "##5Hide", .bitmap = "hide"});
    DYN_POP_manager_list_s *list = DYN_POP_init_list(), *first = DYN_POP_init_list(), *second = DYN_POP_init_list();
    DYN_POP_add_item(first, {.label = "One"});
    // The flag says that the label is translated already, so its "##2" stays, while that of
    // "##1First" is removed.
    DYN_POP_add_item(first, {.flags = DYN_POP_translated, .label = "##2Two"});
    DYN_POP_add_item(second, {.label = "Three"});
    DYN_POP_add_item(list, {.id = 40, .menu_bar = true});
    DYN_POP_add_item(list, {.kind = DYN_POP_separator});
    DYN_POP_add_item(list, {.kind = DYN_POP_cascade, .label = "Show", .cascade = first});
    DYN_POP_add_item(list, {.kind = DYN_POP_cascade, .label = "More", .cascade = second});
    DYN_POP_add_item(list, {.flags = DYN_POP_overridden, .label = "Hidden"});
    // Added last but put at position 0, so it becomes menu[0] and moves the others on by one.
    DYN_POP_item_s* item = DYN_POP_add_item(list, {.flags = DYN_POP_checked | DYN_POP_default, .label = "##1First"}, 0);

    TL_menu_entry_s* menu;
    NAV_tl_menu_from_dyn_pop(list, &menu, false);
    EXPECT_EQ(show(menu), "First Hide - Show(One ##2Two) More(Three)");
    // The entry points back to the popup's own item, so the list has to outlive the use of this
    // pointer.
    EXPECT_EQ(menu[0].user_data, item);
    EXPECT_EQ(menu[0].flags, TL_menu_checked | TL_menu_default);
    EXPECT_EQ(menu[1].command, 40);
    EXPECT_STREQ(menu[1].bitmap, "hide");

    DYN_POP_add_item(list, {.kind = 9});
    // A kind that is not known ends in an error instead of an entry left out silently.
    EXPECT_THROW(NAV_tl_menu_from_dyn_pop(list, &menu, false), QDS::Error::Severe);
    DYN_POP_free_list(list);
    // Without a list the menu is set to null, replacing the earlier pointer, and one assertion is
    // made.
    NAV_tl_menu_from_dyn_pop(nullptr, &menu, false);
    EXPECT_EQ(menu, nullptr);
    EXPECT_EQ(take_assertions().size(), 1u);
}

}  // namespace
