// How words find things, and what is said when they don't.
#include <gmock/gmock.h>

#include "application/command.h"
#include "application/console/completion.h"
#include "application/options.h"
#include "application/start.h"
#include "corebase/cfi.h"
#include "tests/support/script.h"
#include "userwords/names.h"
#include "widgetry/menus/mb.h"

using testing::ElementsAre, testing::HasSubstr;

namespace {

// Gives back the refusal's text when the step throws UI_refused, otherwise what it printed. The
// first UI_take_answers drops what earlier steps left, so that none of it shows up in this result.
std::string answer(const std::function<void()>& step) {
    UI_take_answers();
    try {
        step();
    } catch (const UI_refused& refused) { return refused.what(); }
    return UI_take_answers();
}
std::string answer(const std::string& line) {
    return answer([&] { UI_do(line); });
}

TEST(Names, FindWhatIsMeantOrSayWhatIsWrong) {
    UI_names<int> names("thing", "Look.");
    int number = 0;
    // Each name gets the next number as its thing: Rib is 0, top 2, Top 3, the Twins 5 and 6,
    // Slot#1 7 and Slot 8. The answers expected below use these numbers, so a name put in between
    // shifts them.
    for (const char* name : {"Rib", "Rib top", "top", "Top", "Größe", "Twin", "Twin", "Slot#1", "Slot", "hole4_x",
                             "New > Part", "New > Analysis Sheet", "Measure Gap", "Feature"})
        names.add(name, number++);
    // With 1 as its third argument this Rib yields to the first one: "rib" gives 0 and is not
    // refused as ambiguous.
    names.add("Rib", 20, 1);
    // The fourth argument is what a refusal offers, since "End" or "End" would tell nobody which
    // one to say.
    names.add("End", 30, 0, "Left > End");
    names.add("End", 31, 0, "Right > End");
    // An answer such as "1 in 2" gives the thing and how many words its name took. The longest
    // name wins: "RIB top more" takes two words for Rib top and leaves "more", while quotes end
    // the name at Rib. Case is ignored unless an exact spelling decides, so "top" is found but
    // "TOP" fits two names and is refused.
    const std::pair<const char*, const char*> cases[] = {
        {"rib", "0 in 1\n"},
        {"  RIB   top more\r", "1 in 2\n"},
        {"\"Rib\" top", "0 in 1\n"},
        {"top", "2 in 1\n"},
        {"Top", "3 in 1\n"},
        {"GRÖßE", "4 in 1\n"},
        {"twin#2", "6 in 1\n"},
        {"Slot#1", "7 in 1\n"},
        {"TOP", R"(There is more than one "top". Say "top" or "Top".)"},
        {"Twin", R"(There is more than one "Twin". Say "Twin#1" or "Twin#2", counted as they are listed.)"},
        {"End", R"(There is more than one "End". Say "Left > End" or "Right > End".)"},
        {"Twin#3", R"(There is no thing "Twin#3". Did you mean "Twin"?)"},
        {"Solt", R"(There is no thing "Solt". Did you mean "Slot"?)"},
        {"Gr", R"(There is no thing "Gr". Did you mean "Größe"?)"},
        {"x 5", R"(There is no thing "x 5". Did you mean "hole4_x"?)"},
        {"new", R"(There is no thing "new". Did you mean "New > Analysis Sheet" or "New > Part"?)"},
        {"measure", R"(There is no thing "measure". Did you mean "Measure Gap"?)"},
        {"Pocket", R"(There is no thing "Pocket". Look.)"},
        {R"("sizes"::b)", R"(There is no thing "sizes"::b. Look.)"},
        {"", "Which thing? Look."}};
    for (const auto& one : cases) {
        const auto take = [&] {
            const auto found = names.take(UI_words(one.first));
            UI_print(std::to_string(found.thing) + " in " + std::to_string(found.length));
        };
        EXPECT_EQ(answer(take), one.second) << one.first;
    }
    // find wants all the words used up; take accepted Rib top above and left "more".
    EXPECT_THROW(names.find(UI_words("Rib top more")), UI_refused);
    EXPECT_THAT(answer([&] { names.find(UI_words("Rib tpo")); }), HasSubstr(R"(Did you mean "Rib top"?)"));
    names.add("Rib side at top", 40);  // of "Rib side", "Rib" was taken already
    EXPECT_THAT(answer([&] { names.take(UI_words("Rib side"), 1); }), HasSubstr(R"(Did you mean "Rib side at top"?)"));
    // number goes on from 14, so Boss edge / end is 15 and Boss end 16. The 1 passed to take says
    // that Boss is taken already, so names that go on from Boss are offered and Rib wall is not.
    for (const char* name : {"Boss", "Boss edge / end", "Boss end", "Rib wall"}) names.add(name, number++);
    EXPECT_THAT(answer([&] { names.take(UI_words("Boss wall"), 1); }),
                HasSubstr(R"(Did you mean "Boss end" or "Boss edge / end"?)"));
    // number is 18 here, so this leaves out 15, Boss edge / end. It is captured by reference, so
    // the check has to come before the next loop counts on.
    const auto is_no_edge = [&](int thing) { return thing != number - 3; };
    EXPECT_THAT(answer([&] { names.refuse_among(is_no_edge, UI_words("Boss wall"), 1); }),
                HasSubstr(R"(Did you mean "Boss end"?)"));
    for (const char* name : {"ARM", "ARM 2", "ARM 2: Boss end"}) names.add(name, number++);
    EXPECT_THAT(answer([&] { names.take(UI_words("ARM 2: Boss wall"), 1); }),
                HasSubstr(R"(Did you mean "ARM 2: Boss end"?)"));
    for (const char* name : {"LEG: Boss end", "LEG: Boss end / side", "LEG: Boss side at end"})
        names.add(name, number++);
    EXPECT_THAT(answer([&] { names.take(UI_words("LEG: Boss side")); }),
                HasSubstr(R"(Did you mean "LEG: Boss side at end"?)"));
    // The words run from one name into another. The offer follows the beginning, although ARM 2:
    // Boss end is there in full.
    EXPECT_THAT(answer([&] { names.take(UI_words("LEG: Boss ARM 2: Boss end")); }),
                HasSubstr(R"(Did you mean "LEG: Boss end"?)"));
}

TEST(MenuBar, HasSubmenusAndSaysWhatCanNotBeUsed) {
    const auto says = [](const char* text) { return [text] { UI_print(text); }; };
    // Both commands are called Chart and differ by submenu only, so "menu chart" is ambiguous
    // while one more word of the path decides.
    const Command in{{.name = "Chart", .menu = "Trade > Take", .help = "Reads one.", .run = says("in")}};
    const Command out{{.name = "Chart",
                       .menu = "Trade > Give",
                       .help = "Writes one.",
                       .obstacle = needs_work_part,
                       .run = says("out"),
                       .id = 59999}};
    EXPECT_THAT(answer("menu"), HasSubstr("Trade: Give > Chart (not now), Take > Chart\n"));
    EXPECT_EQ(answer("menu trade take"), "  Chart  Reads one.\n");
    EXPECT_THAT(answer("menu chart"), HasSubstr(R"("Trade > Give > Chart" or "Trade > Take > Chart")"));
    EXPECT_EQ(answer("menu take chart"), "in\n");
    // Has to come before the Session below, as needs_work_part is in the way only while no part is
    // open.
    EXPECT_EQ(answer("menu Give > Chart"), "\"Chart\" can't be used now. Open a part first.");
    EXPECT_FALSE(MB_activate_button(MB_ask_main_menubar(), 59999));
    const Session session;
    EXPECT_EQ(answer("menu Trade > Give > Chart"), "out\n");
    EXPECT_EQ(answer("save"), R"(There is no command "save". Did you mean "menu Save"?)");
    MB_main_set_availability(59999, false);
    EXPECT_THAT(answer("help give chart"), HasSubstr("(not now)  Writes one."));
}

TEST(Help, HasALineOnEveryVerbAndCommand) {
    for (const auto& [name, verb] : UI_ask_verbs()) EXPECT_FALSE(verb.help.empty()) << name;
    // Walks the menu bar as it stands, so a command without help or a menu fails here under its
    // own label.
    for (const MB_button_s& button : MB_ask_buttons(MB_ask_main_menubar()))
        EXPECT_FALSE(button.help.empty() || button.menu.empty()) << button.label;
    EXPECT_THAT(answer("help pcik"), HasSubstr("Did you mean \"pick\"?"));
    EXPECT_THAT(answer("help drills"), HasSubstr("Insert > Hole (not now)  Drills"));
    EXPECT_THAT(answer("menu Measure"), HasSubstr("\"Measure Distance\""));
    const std::pair<const char*, const char*> makers[] = {{"requirement", "Measure Distance"},
                                                          {"limits", "Measure Distance"},
                                                          {"formula", "Tools > Expressions"},
                                                          {"material", "Body Density"}};
    for (const auto& [word, command] : makers)
        EXPECT_THAT(answer(std::string("help ") + word), HasSubstr(command)) << word;
    // "round" is inside "background", but help must not find a word by its middle.
    EXPECT_THAT(answer("help round"), Not(HasSubstr("background")));
}

TEST(Verbs, GoByOtherWordsAndByTheirBeginnings) {
    // An empty second part means that no verb may be found. "pict" can only go on to picture,
    // "pic" fits pick as well, and "picks" is longer than pick and so no beginning of it.
    const std::pair<const char*, const char*> cases[] = {
        {"exit", "quit"}, {"?", "help"}, {"UND", "undo"}, {"pict", "picture"}, {"pic", ""}, {"", ""}, {"picks", ""}};
    for (const auto& [word, meant] : cases) {
        const UI_verb_s* verb = UI_match_verb(word);
        EXPECT_EQ(verb ? verb->name : "", meant) << word;
    }
}

TEST(Tab, CompletesVerbsMenusObjectsItemsAndRows) {
    const Session session;
    UI_do("pick Extrude(3)");
    UI_do("menu Dependencies");
    // A blank at the end says that the word is settled. Where several names fit, only their common
    // beginning is filled in: "pocke" becomes "pocket_", and "pocket_d" stays, since depth and
    // diameter part right after it. After an unknown row such as "nothing" the line is left as
    // typed.
    const std::pair<const char*, const char*> cases[] = {
        {"UNPI", "unpick "},
        {"jou", "journal "},
        {"menu edit par", "menu Edit Parameters "},
        {"pick extr", "pick Extrude(3) "},
        {"pick Hole(4) wall \"edge bl", "pick Hole(4) wall Edge Blend(6) "},
        {"pick hole_dia", "pick hole_diameter "},
        {"pick pocket_d", "pick pocket_d"},
        {"pick pocke", "pick pocket_"},
        {"set detailed view of", "set Detailed View off "},
        {"press exp", "press Expand Next Level "},
        {"expand par", "expand Parents "},
        {"expand nothing par", "expand nothing par"},
        {"undo ", "undo "}};
    for (const auto& [typed, completed] : cases) EXPECT_EQ(complete(typed).line, completed);
    EXPECT_THAT(complete("pick pocket_d").candidates, ElementsAre("pocket_depth", "pocket_diameter"));
}

TEST(Tab, CompletesTheNamesOfFiles) {
    const Session session;
    const std::string folder = CFI_ask_temporary_directory() + "/job/";
    ASSERT_EQ(CFI_create_directory(folder), 0);
    ASSERT_EQ(CFI_replace_file(folder + "my sizes.expr", ""), 0);
    EXPECT_EQ(complete("macro play " + folder + "my").line, "macro play " + folder + "my sizes.expr ");
    // Relative names are looked up in the folder that the Filter has set. What stands before the
    // name keeps its blanks and quotes.
    const auto in_its_folder = [] {
        EXPECT_EQ(complete("set file name my s").line, "set file name my sizes.expr ");
        EXPECT_EQ(complete("set  \"File Name\" my s").line, "set  \"File Name\" my sizes.expr ");
        EXPECT_EQ(complete("set file name your").line, "set file name your");
    };
    // The script must exist before the menu line opens the dialog. Its steps go in order: the
    // Filter, the checks that depend on it, then Cancel.
    UI_script user{
        {"Import Expressions File", {[&] { UI_do("set Filter " + folder + "*"); }, in_its_folder, "press Cancel"}}};
    UI_do("menu Import Expressions");
}

TEST(Tab, CompletesTheEntriesOfPopupMenus) {
    const Session session;
    UI_do("menu Part Navigator");
    EXPECT_EQ(complete("popup Type fre").line, "popup Type Freeze Column ");
    EXPECT_EQ(complete("popup Hole(4) del").line, "popup Hole(4) Delete ");
    EXPECT_EQ(complete("popup nothing del").line, "popup nothing del");
    // The checks need the field hole_depth, so Hole(4) is picked before Edit Parameters opens.
    UI_do("pick Hole(4)");
    const auto in_a_field = [] {
        EXPECT_EQ(complete("popup hole_dep").line, "popup hole_depth ");
        EXPECT_EQ(complete("popup hole_depth make c").line, "popup hole_depth Make Constant ");
    };
    UI_script user{{"Edit Parameters", {in_a_field, "press Cancel"}}};
    UI_do("menu Edit Parameters");
}

TEST(Options, GoToWhoeverRegisteredThem) {
    std::vector<std::string> taken;
    const auto take = [&](const std::string& value) { taken.push_back(value); };
    const Option size{{.name = "--girth", .value = "PIXELS", .help = "", .take = take}};
    const Option files{{.name = "", .value = "FILE", .help = "", .take = take}};
    // --girth takes the next word whatever it looks like, so "-3" is its value and no option.
    // Words that follow no option go to the one with the empty name.
    take_options({"my part.prt", "--girth", "-3", "b"});
    EXPECT_THAT(taken, ElementsAre("my part.prt", "-3", "b"));
    EXPECT_EQ(answer([] { take_options({"--girth"}); }), "--girth needs its PIXELS.");
    EXPECT_THAT(answer([] { take_options({"--grith"}); }), HasSubstr("Did you mean \"--girth\"?"));
}

TEST(Words, AQuotedPartIsOneWordWithWhatItHas) {
    // Quotes go when they enclose the whole word, as in "a b", and stay when something follows
    // them, so that the blank in the part's name still can't be taken for the end of a word.
    const UI_words words(R"("top part"::width "a b" c)");
    EXPECT_EQ(words.words(), (std::vector<std::string>{R"("top part"::width)", "a b", "c"}));
}

}  // namespace
