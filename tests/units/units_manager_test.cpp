/*
 * Runs the Units Manager under scripts that type, press and check, then looks at the part's unit
 * table, the information window or the written files. A script names dialogs by title in the order
 * they are met: an error dialog interrupts the manager, and the next manager entry carries on in
 * the same one. What follows a run therefore sees the state after the dialog has closed.
 */
#include "corebase/env.h"
#include "qdutilsint/units/units.h"
#include "tests/expressions/exp_main_dialog.h"
#include "tests/units/units_fixture.h"
#include "toolshelf/info_window.h"
#include "widgetry/dialogs/mt_tooltip.h"

using namespace QDS::Part::Unit;
using QDS::Gateway::InfoWindow;
using testing::Contains, testing::ContainsRegex, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

struct UnitsManager : UnitsFixture {
    using Step = UI_script::Step;
    static constexpr char manager[] = "Units Manager";
    // These are item numbers in the dialog, and those without a value count on: symbol is 9,
    // description 11, add_it 21 and update 23. A change to the dialog's layout has to be matched
    // here and where tests use plain numbers.
    enum { name = 8, symbol, localized, description, factor = 14, metric = 18, fresh = 20, add_it, remove, update };

    // The script has to exist before the dialog is built and outlive the call, since its steps are
    // played while the dialog is up.
    static void run(std::initializer_list<UI_script::Act> acts) {
        const UI_script user(acts);
        UNITS_build_db_manager_dialog();
    }
    static MT_item_s& item(int number) { return MT_dialogs_in_reach().at(0)->item(number); }
    // The check is returned as a step and runs when the script gets there, so it holds its own
    // copy of the list. The wanted numbers must stand in the order of the loop below, because the
    // lists are compared element by element.
    static Step offers(std::vector<int> wanted) {  // of the editor's items that are not always there
        return [=] {
            std::vector<int> usable;
            for (const int number : {symbol, localized, description, factor, metric, fresh, add_it, remove, update})
                if (item(number).visible && item(number).sensitive) usable.push_back(number);
            EXPECT_EQ(usable, wanted) << item(name).shown;
        };
    }
    static std::string read(const std::string& leaf) {
        std::string text;
        EXPECT_EQ(CFI_read_file(file(leaf), &text), 0);
        return text;
    }
};

}  // namespace

TEST_F(UnitsManager, AddsDescribesAndDeletesAUnit) {
    // A new unit opens the definition's fields. Once it is added, its symbol and factor are
    // closed, and Update is offered only while there is something to save. Cancel at the end does
    // not take back what was added or updated before.
    run({{manager,
          {offers({fresh}),
           "press New Unit",
           offers({symbol, description, factor, metric, add_it}),
           "set Unit Name Third",
           "set Unit Symbol th",
           "set Unit Description Small",
           "set Conversion Factor (a) 0.333333333333333315",
           "set Conversion Addend (b) 2",
           "set Unit Is Metric on",
           "set Use as Preferred Data Entry Unit Override on",
           shows("X th = (X * (a) + (b)) mm"),
           "press Add Unit",
           [&] { EXPECT_EQ(item(name).shown, "Third"); },
           [&] { EXPECT_EQ(item(name).rows.back(), "Third      - Small"); },
           offers({description, metric, fresh, remove}),
           "set Unit Description Tiny",
           offers({description, metric, fresh, remove, update}),
           "press Update Unit",
           offers({description, metric, fresh, remove}),
           "press Cancel"}}});
    const TypeRef third = GetType(part, "th");
    // The factor is one third and the addend 2, so 3 gives 1 + 2 = 3 and 0 gives the addend alone.
    EXPECT_DOUBLE_EQ(Convert(third, mm, 3), 3);
    EXPECT_DOUBLE_EQ(Convert(third, mm, 0), 2);
    EXPECT_EQ(GetDefinition(part, third).description, "Tiny");
    EXPECT_FALSE(GetDefinition(part, third).is_english);
    EXPECT_EQ(GetDefaultType(part, length), third);
    // Only the data entry override was switched on, so the one for information has to stay empty.
    EXPECT_EQ(GetInfoTypeOverride(part, length), TypeRef());

    EXP_generic* user = add(part, "gap=3[th]", mm);
    // The first attempt fails because gap uses the unit. The script then edits that formula while
    // the manager stays open, and the same button succeeds.
    run({{manager, {"press Delete Unit"}},
         {"Edit Unit Error", {says({"An expression of the part uses this unit."}), "press OK"}},
         {manager,
          {[&] { EXPECT_EQ(edit(user, "3"), 0); }, "press Delete Unit",
           [&] { EXPECT_EQ(item(name).shown, "MilliMeter"); }, "press OK"}}});
    EXPECT_THAT(GetCustomTypes(part), IsEmpty());
}

TEST_F(UnitsManager, TellsTheFirstThingThatIsWrongWithADefinition) {
    // The rows get further one field at a time, in the order of the checks: name, symbol,
    // description, system, and at last whether a formula could hold the symbol. A row may have
    // later faults too, but the earliest must be the one reported.
    const struct {
        const char *name, *symbol, *description;
        bool metric;
        const char* complaint;
    } cases[] = {{"", "", "", false, "Name is blank"},
                 {"A b", "", "", false, "not valid in the Unit Name"},
                 {"Gram", "", "", false, "a name that matches"},
                 {"Rod", "", "", false, "Symbol Name is blank"},
                 {"Rod", "kg", "", false, "a symbol that matches"},
                 {"Rod", "r d", "", false, "not valid in the Unit Symbol"},
                 {"Rod", "rd", "", false, "Description is blank"},
                 {"Rod", "rd", "Rods", false, "neither metric nor English"},
                 {"Rod", "r]", "Rods", true, "stand in a formula"}};
    for (const auto& wrong : cases) {
        // The quotes let empty texts and texts with blanks be typed as one value.
        const auto type = [&] {
            UI_do(std::string("set Unit Name \"") + wrong.name + '"');
            UI_do(std::string("set Unit Symbol \"") + wrong.symbol + '"');
            UI_do(std::string("set Unit Description \"") + wrong.description + '"');
        };
        // The show step stands in where the metric switch is to be left alone, so that each row
        // has the same number of steps.
        run({{manager, {"press New Unit", type, wrong.metric ? "set Unit Is Metric on" : "show", "press Add Unit"}},
             {"Add Unit Error", {[&] { EXPECT_THAT(message(), Contains(HasSubstr(wrong.complaint))); }, "press OK"}},
             {manager, {[&] { EXPECT_EQ(item(symbol).shown, wrong.symbol); }, "press Cancel"}}});
    }
    EXPECT_THAT(GetCustomTypes(part), IsEmpty());
}

TEST_F(UnitsManager, AddsWhatIsFilledInWithOK) {
    // The symbol g belongs to the gram, so the first OK complains and leaves the dialog open. The
    // fields outlast the change of measure, and the second OK adds the unit as an area.
    run({{manager,
          {"press New Unit", "set Unit Name Rod", "set Unit Symbol g", "set Unit Description Rods",
           "set Conversion Factor (a) 5", "set Unit Is Metric on", "press OK"}},
         {"Add Unit Error", {"press OK"}},
         {manager, {"set Measure Area", "set Unit Symbol rr", "press OK"}}});
    EXPECT_EQ(GetMeasure(GetType(part, "rr")), MeasureRef(MEASURE_AREA));
    // Here no new unit was begun, so changing the measure replaces the typed name by a unit of
    // that measure and OK has nothing to add.
    run({{manager,
          {"set Unit Name Gram", "set Measure Mass", [&] { EXPECT_EQ(item(name).shown, "KiloGram"); }, "press OK"}}});
}

TEST_F(UnitsManager, SetsAndRemovesOverridesOfBuiltInUnits) {
    // Units are found by name in either case or by their whole row in the list. Switching the
    // information override off for the foot must not remove the one held by the inch; that goes
    // only when the inch itself is updated.
    run({{manager,
          {"set Unit Name inch", [&] { EXPECT_EQ(item(factor).shown, "25.4"); }, offers({fresh}),
           "set Use as Preferred Data Entry Unit Override on", "set Use as Object Information Unit Override on",
           offers({fresh, update}), "press Update Unit", offers({fresh}), "set Unit Name \"Foot       - Feet\"",
           "set Use as Object Information Unit Override off", "press Update Unit",
           [&] { EXPECT_EQ(GetInfoType(part, length), inch); }, "set Unit Name Inch",
           "set Use as Object Information Unit Override off", "press Update Unit", "press OK"}}});
    EXPECT_EQ(GetDefaultType(part, length), inch);
    EXPECT_EQ(GetInfoType(part, length), mm);

    const TypeRef gram = GetType("g");
    // Mass gets both overrides and the mark below. It keeps its data entry override when length
    // loses its own, but its information override is removed, which brings back the kilogram.
    SetDefaultTypeOverride(part, MEASURE_MASS, gram);
    SetInfoTypeOverride(part, MEASURE_MASS, gram);
    SetContextOnly(part, MEASURE_MASS);
    // Removing overrides leaves a name being typed alone. That is why OK still tries to add Rod
    // and complains, and Cancel is needed to leave.
    run({{manager,
          {"press Remove All Data Entry Overrides From the Part", [&] { EXPECT_EQ(item(16).shown, "0"); },
           [&] { EXPECT_EQ(GetInfoType(part, MEASURE_MASS), gram); }, "set Unit Name Rod",
           "press Remove All Object Information Overrides From the Part", [&] { EXPECT_EQ(item(name).shown, "Rod"); },
           "press OK"}},
         {"Add Unit Error", {"press OK"}},
         {manager, {"press Cancel"}}});
    EXPECT_EQ(GetDefaultType(part, length), mm);
    EXPECT_EQ(GetDefaultType(part, MEASURE_MASS), gram);
    EXPECT_EQ(GetInfoType(part, MEASURE_MASS), GetType("kg"));
}

TEST_F(UnitsManager, AppliesTheSystemsAtOnceAndKeepsTheMeasure) {
    // The part is saved first so that the check after choosing a measure can tell that merely
    // looking at another one does not modify it.
    ASSERT_EQ(PART_save(part), 0);
    // The systems take effect without Update. Information follows the choice for data entry to
    // inches until it is given a system of its own, which makes it centimetres.
    run({{manager,
          {[&] { EXPECT_EQ(item(5).rows.front(), "Length"); }, [&] { EXPECT_EQ(item(2).shown, "6"); },
           [&] { EXPECT_THAT(MT_request_tooltip(MT_dialogs_in_reach()[0].get(), 1, 2), HasSubstr("Use SI Units")); },
           "set Measure Mass", [&] { EXPECT_FALSE(PART_ask_modified(part)); },
           "set Preferred Data Entry Units English - lbm/in/lbf/deg/F",
           [&] { EXPECT_EQ(GetInfoType(part, length), inch); }, "set Object Information Units Metric - g/cm/N/deg/C",
           [&] { EXPECT_EQ(item(name).shown, "KiloGram"); }, "press OK"}}});
    EXPECT_EQ(GetDefaultType(part, length), inch);
    EXPECT_EQ(GetInfoType(part, length), GetType("cm"));
    // Preferring inches for entry does not change what formulas yield: in this part an inch is
    // still 25.4 mm.
    EXPECT_EQ(QDS::Formula::to_text(EXP_ask_value_of_exp_str(part, "1[in]")), "25.4");
    run({{manager, {"set Object Information Units Same as Data Entry Units", "press OK"}}});
    EXPECT_EQ(GetInfoUnits(part), SameAsDataEntry);
}

TEST_F(UnitsManager, ListsWhatThePartStoresAndWhatItCanUse) {
    SetInfoTypeOverride(part, length, define_hand(part));
    // Millimetres are the default anyway, but an override that says so is stored and has to be
    // listed.
    SetDefaultTypeOverride(part, length, mm);
    UNITS_list_in_part_information();
    EXPECT_THAT(InfoWindow::GetLines(), Contains(ContainsRegex("Hand +hh +.101.600000, 0.000000. +Yes +Override$")));
    EXPECT_THAT(InfoWindow::GetLines(), Contains(ContainsRegex("MilliMeter .* Yes +Override +Yes$")));
    // This has to be checked before the next listing, which adds the built-in units to the same
    // window.
    EXPECT_THAT(InfoWindow::GetLines(), Not(Contains(ContainsRegex("Inch|Mass"))));
    UNITS_list_information();
    EXPECT_THAT(InfoWindow::GetLines(), Contains(ContainsRegex("Hand .* Part$")));
    EXPECT_THAT(InfoWindow::GetLines(), Contains(ContainsRegex("Inch .* System$")));
    // A cubic metre is 1e9 cubic millimetres, so the factor to the base unit is 1e-09.
    EXPECT_THAT(InfoWindow::GetLines(), Contains(ContainsRegex("KiloGramPerCubicMeter +kg/m.3 +.1e-09, 0.000000. ")));

    // Without this the lines of the earlier listings would still be found, MilliMeter among them.
    InfoWindow::Clear();
    SetDefaultTypeOverride(part, length, GetType(part, "hh"));
    run({{manager, {"press List All Overrides (Part and System)", "press OK"}}});
    // One unit overrides both preferences, which makes a single line with two marks instead of two
    // lines.
    EXPECT_THAT(InfoWindow::GetLines(), Contains(ContainsRegex("Length +Hand +hh +Yes +Yes +Part")).Times(1));
    EXPECT_THAT(InfoWindow::GetLines(), Not(Contains(HasSubstr("MilliMeter"))));
}

TEST_F(UnitsManager, ExportsAndTellsOfAFileThatCannotBeWritten) {
    SetInfoTypeOverride(part, length, define_hand(part));
    // The variable is set when the script reaches the step, just before the button that reads it.
    // It supplies the path in the file dialog, so pressing OK there is enough.
    const auto site_wants = [](const char* leaf) -> Step {
        return [leaf] { ENV_set_variable("QDII_UNITS_USER_DEFINED_FILE", file(leaf).c_str()); };
    };
    const UI_script::Act accept{"File Selection", {"press OK"}};
    run({{manager, {site_wants("own.xml"), "press Export User Defined Units and Overrides From Part..."}},
         accept,
         {manager, {site_wants("all.xml"), "press Export All System Units..."}},
         accept,
         {manager, {site_wants("all.xml/no.xml"), "press Export All System Units..."}},
         accept,
         {"File Error", {"press OK"}},
         {manager, {"press OK"}}});
    // The export of the part holds its own units and overrides, the other one the system's, and
    // neither may take in units of the other.
    EXPECT_THAT(read("own.xml"), HasSubstr(R"(name="Hand" symbol="hh" description="Four inches" factor="101.6")"));
    EXPECT_THAT(read("own.xml"), HasSubstr(R"(informationOverride="Hand")"));
    EXPECT_THAT(read("own.xml"), Not(HasSubstr("Inch")));
    EXPECT_THAT(read("all.xml"), HasSubstr("\"Inch\""));
    EXPECT_THAT(read("all.xml"), Not(HasSubstr("Hand")));
}

TEST_F(UnitsManager, NeedsAWorkPart) {
    // The dialog must still open and explain itself instead of failing.
    PART_close(part);
    run({{manager, {says({"There is no work part."}), "press OK"}}});
}

TEST_F(ExpressionsDialogTest, OffersTheUnitsOfTheUser) {
    TypeRef hand;
    ASSERT_EQ(CreateType(part, MEASURE_LENGTH, {"Hand", "hh", "Four inches", 101.6}, &hand), 0);
    // Eight inches are 203.2 mm, which the chosen unit turns into 2 hands.
    run({{"Expressions", {"set Name horse", "set Units hh", "set Formula 8[in]", "press Accept", "press OK"}}});
    EXPECT_EQ(find(part, "horse")->GetUnit(), hand);
    EXPECT_EQ(value(find(part, "horse")), "2");
}

TEST_F(UnitsManager, KeepsAnOverrideWhateverIsEditedNext) {
    // Update is not pressed here. Moving to another unit or measure must save the override just
    // switched on, and OK the last one.
    run({{manager,
          {"set Unit Name inch", "set Use as Preferred Data Entry Unit Override on", "set Unit Name Foot",
           "set Use as Object Information Unit Override on", "set Measure Mass", "set Unit Name Gram",
           "set Use as Preferred Data Entry Unit Override on", "press OK"}}});
    EXPECT_EQ(GetDefaultType(part, length), inch);
    EXPECT_EQ(GetInfoType(part, length), GetType("ft"));
    EXPECT_EQ(GetDefaultType(part, MEASURE_MASS), GetType("g"));
}

// Only a program could get at the factor's field.
TEST_F(UnitsManager, KeepsTheSizeOfAUnitButTakesTheRestOfTheUpdate) {
    const TypeRef hand = define_hand(part);
    // The factor of an existing unit cannot change, so 100 is refused and the field returns to
    // 101.6. The description and the override from the same press are kept all the same.
    run({{manager,
          {"set Unit Name Hand", "set Unit Description For horses", "set Use as Object Information Unit Override on",
           [] { item(factor).sensitive = true; }, "set Conversion Factor (a) 100", "press Update Unit"}},
         {"Update Unit Error", {"press OK"}},
         {manager, {[] { EXPECT_THAT(item(factor).shown, HasSubstr("101.6")); }, "press OK"}}});
    EXPECT_EQ(GetDefinition(part, hand).factor, 101.6);
    EXPECT_EQ(GetDefinition(part, hand).description, "For horses");
    EXPECT_EQ(GetInfoType(part, length), hand);
}
