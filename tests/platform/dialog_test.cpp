// The dialog toolkit, told as stories of its user.
#include <gmock/gmock.h>

#include "corebase/error.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/mt_component_type.h"
#include "widgetry/dialogs/mt_remembered.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/dialogs/mt_text_limit.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/menus/dyn_pop.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// ---- Two component types: a field, and one that embeds two of it ----
struct Length final : MT_component_s {
    using Value = std::string;
    Value* value;
    std::string label;

    explicit Length(Value* value) : value(value) {}
    void describe(MT_item_s* item) override { label = item->label; }
    MT_items items() override { return {{MT_TEXT, label, value, pass_on(MT_CHANGED)}}; }
};

struct Distances {
    int option = 0;
    std::string start = "0.0", end = "5.0";
};
struct Offset final : MT_component_s {
    using Value = Distances;
    Value* value;

    explicit Offset(Value* value) : value(value) {}
    MT_items items() override {
        const MT_on changed(MT_CHANGED, [this](auto*, QDUI_value_cb_s* told) { return keep_equal(told); });
        const MT_TYPE length = MT_ask_component_type("{LENGTH}");
        return {{MT_OPTION_MENU, "Offset", &value->option, MT_rows{"Free", "Equal"}, changed},
                {length, "Start", &value->start, changed},
                {length, "End", &value->end, changed}};
    }
    int keep_equal(const QDUI_value_cb_s* told) {
        auto& [option, start, end] = *value;
        if (option == 1) (told->item == 1 ? end : start) = told->item == 1 ? start : end;
        mtSetItemValue(dialog(), 1, nullptr);
        mtSetItemValue(dialog(), 2, nullptr);
        return MT_dispatch_component_callback(this, MT_CHANGED, told);
    }
};
MT_TYPE offset_type() {
    MT_register_component<Length>("{LENGTH}", "Length", MT_TEXT);
    return MT_register_component<Offset>("{OFFSET}", "Offset", MT_NO_KIND);
}

template <class T> constexpr bool can_be_bound = std::constructible_from<MT_item_s, MT_item_kind, const char*, T*>;
template <class T> constexpr bool can_be_asked = requires(T* into) { mtAskItemValue(nullptr, 0, into); };
static_assert(can_be_bound<int> && can_be_bound<std::string> && can_be_bound<MT_side> && can_be_asked<double>);
static_assert(!can_be_bound<unsigned> && !can_be_bound<float> && !can_be_bound<char> && !can_be_bound<const int>);
static_assert(!can_be_bound<Distances> && !can_be_bound<void> && !can_be_asked<unsigned> && !can_be_asked<char>);

TEST(Dialog, OfALongListOnlySomeRowsAreInSightAndAllGoByTheirNumbers) {
    MT_rows rows;
    for (int i = 1; i <= 5000; ++i) rows.push_back("&" + std::to_string(i));
    int row = -1, opened = -1;
    const MT_items items{{MT_LIST, "Parts", &row, rows, MT_on(MT_DOUBLE_CLICK, [&](auto*, auto*) { opened = row; })}};
    const auto shows = [](const char* text) {
        return [=] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(text)); };
    };
    UI_script user{{"Long",
                    {shows("Parts: &1 | &2 | "), shows("| &100  (rows 1 to 100 of 5000)"), "set Parts row 4000",
                     [&] { EXPECT_EQ(row, 3999); }, shows("(rows 1 to 100 of 5000, and [&4000])"),
                     [] { EXPECT_THROW(UI_do("set Parts row 5001"), UI_refused); }, "set Parts &7",
                     [&] { EXPECT_EQ(row, 6); }, "scroll Parts 4950", shows("(rows 4901 to 5000 of 5000, and [&7])"),
                     "double-click Parts row 3", [&] { EXPECT_EQ(opened, 2); }, "press OK"}}};
    mtDialogExtended("", "Long", items);
}

TEST(Dialog, ARowGoesByTheNameThatItBeginsWith) {
    int row = -1;
    const MT_rows rows{"  7 Selectable", "width=80", "Small: width=40", "0.5: width=40", "Size 6: width=50"};
    const auto is = [&row](int expected) { return [&row, expected] { EXPECT_EQ(row, expected); }; };
    UI_script user{{"Sizes",
                    {"set Sizes Size 6", is(4), "set Sizes 0.5", is(3), "set Sizes small", is(2), "set Sizes width",
                     is(1), "set Sizes 7", is(0), "press OK"}}};
    mtDialogExtended("", "Sizes", {{MT_LIST, "Sizes", &row, rows}});
}

TEST(Dialog, AnEnumerationOfAnySizeTakesTheChosenRow) {
    enum class Shape : char { simple, bored, sunk };
    Shape shapes[] = {Shape::bored, Shape::bored};
    UI_script user{{"Hole", {[] { EXPECT_THAT(UI_show()[0], HasSubstr("[Bored]")); }, "set Shape Sunk", "press OK"}}};
    mtDialogExtended("", "Hole", {{MT_OPTION_MENU, "Shape", &shapes[0], MT_rows{"Simple", "Bored", "Sunk"}}});
    EXPECT_THAT(shapes, ElementsAre(Shape::sunk, Shape::bored));
}

TEST(Dialog, ANumberMayHaveAPlusAndALabelAnAmpersand) {
    int count = 0;
    const auto two_signs = [] { EXPECT_THROW(UI_do("set Nuts & Bolts +-4"), UI_refused); };
    UI_script user{{"Order", {"set Nuts & Bolts +3", two_signs, "press OK"}}};
    mtDialogExtended("", "Order", {{MT_INTEGER, "&Nuts & Bolts", &count}});
    EXPECT_EQ(count, 3);
}

TEST(Dialog, ATextHasNoKeyToMark) {
    const auto look = [] { EXPECT_THAT(UI_show()[0], HasSubstr("Could not open R&D for A && B.")); };
    UI_script user{{"Open", {look, "press Yes"}}};
    EXPECT_EQ(mtMessage("Open", {"Could not open R&D for A && B."}, {{"&Yes"}, {"&No"}}), MT_OK);
}

TEST(Dialog, AGroupHidesItsItemsWhileItIsFoldedOrHidden) {
    bool open = false;
    const MT_items items{{MT_GROUP, "More", &open}, {MT_GROUP, "Inner"}, {MT_GROUP_END},
                         {MT_LABEL, "within"},      {MT_GROUP_END},      {MT_LABEL, "after"}};
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "Rib", items);
    MT_manage_persistent_dialog(dialog);
    EXPECT_EQ(UI_show()[0], "== Rib ==\n  + More\n  after\n");
    UI_do("press More");
    EXPECT_EQ(UI_show()[0], "== Rib ==\n  - More\n  Inner\n  within\n  after\n");
    mtChangeItemVisibility(dialog, 0, false);
    EXPECT_EQ(UI_show()[0], "== Rib ==\n  after\n");
    MT_delete_persistent_dialog(dialog);
}

// ---- Items that know when they show ----
struct Tolerance final : MT_component_s {
    using Value = bool;  // whether it is wanted
    bool* wanted;

    explicit Tolerance(bool* wanted) : wanted(wanted) {}
    MT_items items() override {
        return {{MT_TOGGLE, "Tolerance", wanted}, {MT_LABEL, "H7", MT_shown_if([this] { return *wanted; })}};
    }
};

TEST(Dialog, ANumberFieldRefusesATextAlsoWithoutAVariable) {
    std::vector<double> heard;
    const MT_on hear(MT_CHANGED, [&](auto*, QDUI_value_cb_s* told) { heard.push_back(told->real); });
    DLG_cb_data_s* dialog =
        MT_create_persistent_dialog("", "Hole", {{MT_REAL, "Depth", hear}, {MT_INTEGER, "Copies", hear}});
    MT_manage_persistent_dialog(dialog);
    for (const char* wrong : {"set Depth abc", "set Copies 2.5"}) EXPECT_THROW(UI_do(wrong), UI_refused) << wrong;
    UI_do("set Depth 2.5");
    EXPECT_THAT(heard, testing::ElementsAre(2.5));
    MT_delete_persistent_dialog(dialog);
}

TEST(Dialog, ItemsFollowTheirRulesWhoeverChangesWhatTheyAskAbout) {
    bool tolerated = false;
    double depth = 0;
    int heard = 0;
    const MT_on hear(MT_ANY_REASON, [&](auto*, auto*) { ++heard; });
    const MT_on check(MT_CHANGED, [&](auto*, auto*) {
        if (depth < 0) MT_input_validation_message("Hole", "It is too flat.");
    });
    const MT_TYPE tolerance = MT_register_component<Tolerance>("{TOLERANCE}", "Tolerance", MT_NO_KIND);
    DLG_cb_data_s* dialog = MT_create_persistent_dialog(
        "", "Hole",
        {{MT_REAL, "Depth", &depth, check},
         {MT_LABEL, MT_text_of([&] { return UI_write_number(2 * depth) + " with its tip"; })},
         {tolerance, "", &tolerated, hear, MT_shown_if([&] { return depth > 0; })},
         {MT_BUTTON, "Drill", hear, MT_enabled_if([&] { return depth > 0; })}});
    MT_manage_persistent_dialog(dialog);
    EXPECT_EQ(UI_show()[0], "== Hole ==\n  Depth: 0\n  0 with its tip\n  <Drill>  (not now)\n");
    UI_do("set Depth 2");
    EXPECT_EQ(UI_show()[0], "== Hole ==\n  Depth: 2\n  4 with its tip\n  [ ] Tolerance\n  <Drill>\n");

    UI_do("set Depth -1");  // is refused, and stays in its field
    tolerated = true;
    EVT_finish_event();
    EXPECT_THAT(UI_show()[0], AllOf(HasSubstr("-1"), HasSubstr("It is too flat."), HasSubstr("  H7\n")));
    EXPECT_EQ(heard, 0);
    MT_delete_persistent_dialog(dialog);
}

TEST(Dialog, ShowsCalculatedNumbersRoundedAndTypedOnesAsTheyAreButKeepsAll) {
    double third = 100. / 3, small = 0.0001 / 3, typed = 0;
    const auto check = [&] {
        EXPECT_THAT(UI_show().back(), HasSubstr("  Third: 33.33333\n  Small: 3.3333e-05\n  Typed: 12.345678\n"));
    };
    UI_script user{{"Numbers", {"set Typed 12.345678", check, "press OK"}}};
    mtDialogExtended("", "Numbers",
                     {{MT_REAL, "Third", &third}, {MT_REAL, "Small", &small}, {MT_REAL, "Typed", &typed}});
    EXPECT_NEAR(third, 100. / 3, 1e-12);
    EXPECT_EQ(typed, 12.345678);
}

TEST(Dialog, RulesAreNotAskedAmidACallbackNorAfterOkNorOfWhatIsHidden) {
    auto hole = std::make_unique<std::string>("blind");
    std::unique_ptr<std::string> thread;
    bool through = false;
    int heard = 0;
    const auto change = [&](DLG_cb_data_s* dialog, auto*) {
        hole.reset();
        mtSetItemValue(dialog, 0, nullptr, true);
        mtDialogExtended("", "Drilling", {});  // whose events end amid the callback
        hole = std::make_unique<std::string>("through");
    };
    const MT_items items{
        {MT_TOGGLE, "Flat", &through, MT_on(MT_CHANGED, [&](auto*, auto*) { ++heard; })},
        {MT_BUTTON, "Drill On", MT_on(MT_ACTIVATED, change)},
        {MT_LABEL, MT_text_of([&] { return *hole; })},
        {MT_LABEL, MT_text_of([&] { return *thread; }), MT_shown_if([&] { return thread != nullptr; })},
        {MT_OK_CB, [&](auto*, auto*) { hole.reset(); }}};
    const auto look = [] { EXPECT_THAT(UI_show()[0], HasSubstr("  through\n")); };
    UI_script user{{"Hole", {"press Drill On"}}, {"Drilling", {"press OK"}}, {"Hole", {look, "press OK"}}};
    EXPECT_EQ(mtDialogExtended("", "Hole", items), MT_OK);
    EXPECT_EQ(heard, 1);
}

TEST(Dialog, ValuesOfAnotherTypeAreConvertedOrRefused) {
    int count = 1;
    Distances distances;
    const MT_TYPE offset = offset_type();
    DLG_cb_data_s* dialog = MT_create_persistent_dialog(
        "", "Rib", {{MT_INTEGER, "Count", &count}, {MT_ask_component_type("{LENGTH}"), "End", &distances.end}});
    const double half = 0.5, three = 3;
    mtSetItemValue(dialog, 0, &three);
    mtSetItemValue(dialog, 1, &half);
    EXPECT_EQ(distances.end, "0.5");
    EXPECT_FALSE(mtAskItemValue(dialog, 1, &count));
    mtSetItemValue(dialog, 0, &half);
    mtSetItemValue(dialog, 0, &distances);
    EXPECT_EQ(take_assertions().size(), 2u);
    EXPECT_EQ(count, 3);

    EXPECT_THROW(mtSetItemValue(dialog, 2, &count), QDS::Error::Exception);
    EXPECT_THROW(mtChangeItemVisibility(dialog, -1, false), QDS::Error::Exception);
    EXPECT_THROW(mtDialogExtended("", "Rib", {{offset, "", &count}}), QDS::Error::Exception);
    MT_delete_persistent_dialog(dialog);
}

TEST(Dialog, TheVariableIsWrittenBeforeItsCallbackAndOkMayBeRefused) {
    int count = 1, heard = 0;
    const auto changed = [&](auto* dialog, auto*) { heard = count, mtChangeItemLabel(dialog, 0, "Number"); };
    const MT_items items{{MT_INTEGER, "Count", &count, MT_on(MT_CHANGED, changed)},
                         {MT_OK_CB, [&](auto*, auto*) { return count > 2; }}};
    UI_script user{{"Copies", {"set Count 2", "press OK", "set Number 3", "press OK"}}};
    EXPECT_EQ(mtDialogExtended("How many?", "Copies", items), MT_OK);
    EXPECT_EQ(heard, 3);
    EXPECT_EQ(count, 3);
}

TEST(Dialog, WhatIsRememberedWasAccepted) {
    MT_remembered<int> count{1};
    const auto run = [&](const std::vector<UI_script::Step>& steps) {
        const UI_script user{{"Copies", steps}};
        mtDialogExtended("", "Copies",
                         {{MT_INTEGER, "Count", &count.value, count.note()},
                          {MT_APPLY_CB, [&](auto*, auto*) { return count != 9; }},
                          MT_make_response_button("Choose", 5)});
        return count.value;
    };
    EXPECT_EQ(run({"set Count 2", "press Cancel"}), 1);
    EXPECT_EQ(run({"set Count 2", "press OK"}), 2);
    EXPECT_EQ(run({"set Count 3", "press Apply", "set Count 4", "press Cancel"}), 3);
    EXPECT_EQ(run({"set Count 9", "press Apply", "press Cancel"}), 3) << "it was refused";
    EXPECT_EQ(run({"set Count 5", "press Choose"}), 5) << "the dialog comes back";
    EXPECT_EQ(run({"press Cancel"}), 3);
}

TEST(Dialog, ComponentsNumberTheirItemsEmbedOthersAndReportToTheirOwner) {
    Distances distances;
    std::string seen;
    const MT_items items{
        {offset_type(), "", &distances, MT_on(MT_CHANGED, [&](auto*, auto*) { seen = distances.start; })}};
    UI_script user{{"Rib", {"set Offset Equal", "set Start 12.5", [&] { EXPECT_EQ(seen, "12.5"); }, "press OK"}}};
    EXPECT_EQ(mtDialogExtended("", "Rib", items), MT_OK);
    EXPECT_EQ(distances.end, "12.5");
}

TEST(Dialog, LoopsNestEndWithAnyCodeAndRunAgainFromTheSameItems) {
    double pitch = 1;
    const MT_items thread{{MT_REAL, "Pitch", &pitch}};
    const MT_items hole{{MT_BUTTON, "Thread...", MT_on(MT_ACTIVATED, [&](auto* dialog, auto*) {
                             if (mtDialogExtended("", "Thread", thread) == MT_OK) mtEndEventLoop(dialog, 40);
                         })}};
    UI_script user{{"Hole", {"press Thread..."}}, {"Thread", {"press Cancel"}},
                   {"Hole", {"press Thread..."}}, {"Thread", {"set Pitch 1.25", "press OK"}},
                   {"Hole", {"press Cancel"}},    {"Save", {"press No"}},
                   {"Saved", {"press OK"}}};
    EXPECT_EQ(mtDialogExtended("", "Hole", hole), 40);
    EXPECT_EQ(pitch, 1.25);
    EXPECT_EQ(mtDialogExtended("", "Hole", hole), MT_CANCEL);
    EXPECT_EQ(mtMessage("Save", {"The part has changed."}, {{"&Yes"}, {"&No"}, {"Cancel"}}), MT_BACK);
    EXPECT_EQ(mtMessage("Saved", {"It can be closed."}, {}), MT_OK);
}

TEST(Message, OnlyYesStandsForTheNextTime) {
    const auto ask = [] {
        return MT_user_controlled_question("Test_standing_answer", "Break Link", {"Are you sure?"});
    };
    UI_script user{{"Break Link", {"press Do not ask this again", "press No"}},
                   {"Break Link", {"press Do not ask this again", "press Yes"}}};
    EXPECT_EQ(ask(), MT_CANCEL);
    EXPECT_EQ(ask(), MT_OK);
    EXPECT_EQ(ask(), MT_OK);
}

TEST(Dialog, APersistentDialogMayDeleteItselfFromItsCallback) {
    bool gone = false;
    DLG_cb_data_s* monitor = MT_create_persistent_dialog(
        "", "Monitor",
        {{MT_BUTTON, "Close", MT_on(MT_ACTIVATED, [](auto* dialog, auto*) { MT_delete_persistent_dialog(dialog); })},
         {MT_DESTROY_CB, [&](auto*, auto*) { gone = true; }}});
    MT_manage_persistent_dialog(monitor);
    EXPECT_THAT(UI_show(), ElementsAre(HasSubstr("<Close>")));
    UI_do("press Close", "Monitor");
    EXPECT_TRUE(gone);
    EXPECT_TRUE(UI_show().empty());
}

TEST(Dialog, WhatTheUserCannotDoIsRefusedAndChangesNothing) {
    int count = 1;
    bool wide = false;
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "Slot",
                                                        {{MT_INTEGER, "Count", &count},
                                                         {MT_TOGGLE, "Wide Slot", &wide},
                                                         {MT_BUTTON, "Run", MT_attribute(MT_SENSITIVE, 0)}});
    MT_manage_persistent_dialog(dialog);
    for (const char* words :
         {"set Count many", "set Wide Slot maybe", "set Depth 1", "press Run", "dance", "expand Row"})
        EXPECT_THROW(UI_do(words), UI_refused) << words;
    EXPECT_EQ(count, 1);
    UI_do("set \"Wide Slot\" on");
    EXPECT_TRUE(wide);
    MT_delete_persistent_dialog(dialog);
}

TEST(Dialog, TypingGoesKeyByKeyAndOffersWhatTheFieldKnows) {
    std::string name = "x";
    std::vector<std::string> heard;
    const auto changed = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s* value) {
        heard.push_back(value->text);
        MT_show_autocomplete_options(dialog, 0,
                                     value->text.ends_with("wi") ? MT_rows{"width  of the plate"} : MT_rows{});
    };
    const auto key = [](auto*, QDUI_value_cb_s* value) { value->accept = value->text != "`"; };
    const auto chosen = [](DLG_cb_data_s* dialog, QDUI_value_cb_s* value) {
        MT_text_set_selection(dialog, 0, 1, 3);
        MT_insert_text(dialog, 0, value->text.substr(0, 5));
    };
    const auto left = [&](auto*, auto*) { heard.push_back("left"); };
    const MT_items items{{MT_TEXT, "Name", &name, MT_on(MT_CHANGED, changed), MT_on(MT_KEY, key),
                          MT_on(MT_COMPLETION_CHOSEN, chosen), MT_on(MT_LEFT, left)}};
    UI_script user{{"Rename",
                    {"type Name `wi", [] { EXPECT_THAT(UI_show()[0], HasSubstr("width  of the plate")); },
                     "choose width", "type Name ß", "press OK"}}};
    mtDialogExtended("", "Rename", items);
    EXPECT_THAT(heard, ElementsAre("xw", "xwi", "xwidth", "xwidthß", "left"));
    EXPECT_EQ(name, "xwidthß");
}

TEST(Dialog, ATextThatIsTooLongIsRefusedWhole) {
    std::string name = "former", code = "a";
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "Slot",
                                                        {{MT_TEXT, "Name", &name, MT_attribute(MT_MOST_CHARACTERS, 3)},
                                                         {MT_TEXT, "Code", &code, MT_attribute(MT_MOST_BYTES, 5)}});
    MT_manage_persistent_dialog(dialog);
    const auto refuses = [](const char* words, const char* reason) {
        EXPECT_THAT([=] { UI_do(words); }, testing::ThrowsMessage<UI_refused>(HasSubstr(reason)));
    };
    refuses("set Code ßßß", "it has 3 characters, and 2 fit");
    refuses("set Name formerly", "it has 8 characters, and 6 fit");  // what is there may be long, but not grow
    MT_text_set_selection(dialog, 0, 0, 2);
    MT_insert_text(dialog, 0, "be-fo");
    EXPECT_EQ(name, "former");
    EXPECT_THAT(MT_ask_status_area(), HasSubstr("it has 9 characters"));
    UI_do("set Name shaper");
    EXPECT_EQ(name + code, "shapera");
    MT_delete_persistent_dialog(dialog);
}

TEST(Dialog, FieldsMayBeReadOnlyLimitedAndHaveAMenu) {
    std::string name = "ab", unit = "mm";
    const auto menu = [&](DLG_cb_data_s* dialog, auto*) {
        auto* list = DYN_POP_init_list();
        DYN_POP_add_item(list, {.label = "&Lock", .callback = [=](int) { mtChangeItemEditability(dialog, 1, false); }});
        DYN_POP_add_item(list, {.flags = DYN_POP_insensitive, .label = "&Burn"});
        MT_show_popup_menu(list);
    };
    DLG_cb_data_s* dialog = MT_create_persistent_dialog(
        "", "Slot",
        {{MT_TEXT, "Unit", &unit, MT_attribute(MT_EDITABLE, 0), MT_attribute(MT_BESIDE)},
         {MT_TEXT, "Name", &name, MT_attribute(MT_MOST_CHARACTERS, 3), MT_on(MT_MENU_REQUESTED, menu)}});
    MT_manage_persistent_dialog(dialog);
    MT_set_text_tooltip(dialog, 1, "As printed");
    UI_do("type Name ßd");
    EXPECT_EQ(UI_show()[0], "== Slot ==\n  Name: abß  Unit: mm  (read only)\n      (As printed)\n");
    for (const char* words : {"set Name abcd", "set Unit in", "popup Unit", "popup Name Burn", "popup Name Cut"})
        EXPECT_THROW(UI_do(words), UI_refused) << words;
    UI_do("popup Name"), UI_do("popup Name Lock");
    EXPECT_EQ(UI_take_answers(), "  Lock\n  Burn  (not now)\n");
    EXPECT_THROW(UI_do("set Name a"), UI_refused);
    EXPECT_EQ(name, "abß");
    MT_delete_persistent_dialog(dialog);
}

TEST(DialogDeathTest, AStoryThatDoesNotFitFails) {
    const auto tell = [](std::initializer_list<UI_script::Act> acts) {
        UI_script user(acts);
        mtDialogExtended("", "Name", {});
    };
    EXPECT_EXIT(tell({{"Names", {"press OK"}}}), testing::ExitedWithCode(1), "goes on in Names");
    EXPECT_EXIT(tell({}), testing::ExitedWithCode(1), "asked for more");
    EXPECT_EXIT(tell({{"Name", {"press OK", "press OK"}}}), testing::ExitedWithCode(1), "never came to");
}

TEST(Dialog, AFailingCallbackDoesNotKeepItOpen) {
    const auto fail = [](auto*, auto*) { throw std::runtime_error("lost"); };
    UI_script user{{"Copies", {"press OK"}}};
    EXPECT_EQ(mtDialogExtended("", "Copies", {{MT_DESTROY_CB, fail}}), MT_OK);
}

TEST(Dialog, AnEntryRejectedAtEnterKeepsItsReasonWhenTheFieldIsLeft) {
    std::string name = "rib";
    const MT_on reject(MT_ACTIVATED, [](auto*, auto*) { MT_input_validation_message("Name", "It is taken."); });
    const auto look = [] { EXPECT_THAT(UI_show().back(), HasSubstr("It is taken.")); };
    UI_script user{{"Rename", {"type Name s", "press Enter", look, "press Cancel"}}};
    mtDialogExtended("", "Rename", {{MT_TEXT, "Name", &name, reject}});
    EXPECT_EQ(name, "rib");
}

TEST(Events, WorkRunsOnceAfterTheEvent) {
    std::vector<int> ran;
    EVT_add_workproc([&] { ran.push_back(1); });
    EVT_remove_workproc(EVT_add_workproc([&] { ran.push_back(2); }));
    EVT_finish_event(), EVT_finish_event();
    EXPECT_THAT(ran, ElementsAre(1));
}

class Thing : public QDS::OM::MethodicObject {};
const QDS::OM::Class<Thing, QDS::OM::MethodicObject> thing_class{"QDS::Test::Thing", "QDS::Test", 20};

TEST(SessionSelection, ClientsHearOfPicksAndOfDeletedObjects) {
    static std::vector<std::pair<int, tag_t>> heard;
    const PSCM_registration_s registration{.notify = [](int reason, const SEL_selected_object_s* object) {
        heard.emplace_back(reason, object ? object->tag : 0);
    }};
    PSCM_client_register(&registration);
    auto *first = OM_create_object<Thing>(), *second = OM_create_object<Thing>();
    PSCM_tag_selected(first->tag()), PSCM_tag_selected(first->tag()), PSCM_tag_selected(second->tag());
    const tag_t gone = first->tag();
    OM_delete_object(first);
    const SEL_selected_object_s* left = PSCM_find_next_in_list(0, nullptr);
    EXPECT_EQ(left->tag, second->tag());
    EXPECT_EQ(PSCM_find_next_in_list(0, left), nullptr);
    PSCM_remove_all_objects(-1), PSCM_remove_all_objects(-1);
    EXPECT_THAT(heard,
                ElementsAre(std::pair(3, gone), std::pair(3, second->tag()), std::pair(4, gone), std::pair(1, 0u)));
}

}  // namespace
