/*
 * Runs the save, save-all and save-as commands and judges them by the files on disk, the status
 * area, the modified flags and the return codes. Parts come from the FileCommands fixture, and a
 * UI_script declared before a command holds the answers to the dialogs that the command opens, in
 * order. Trouble is brought about by writing or moving files behind the session, by setting facts
 * such as read_only, and by JAM_fail_next, which makes a named call fail. SaveAsWithUsers puts an
 * assembly around the work part, and SaveReminder moves the clock by hand, so its tests don't wait
 * in real time.
 */
#include <filesystem>

#include "application/part_files/overtaken.h"
#include "corebase/clock.h"
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "modelaid/looks.h"
#include "modelstore/part_creation.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_foreign.h"
#include "modelstore/solid.h"
#include "modelstore/udobj.h"
#include "prefstore/pman.h"
#include "qdutilsint/modeling/mod_file.h"
#include "qdutilsint/part_files/bui_part_save.h"
#include "qdutilsint/part_files/ui_part_foreign.h"
#include "scriptrec/part.h"
#include "tests/part_files/file_commands.h"
#include "tests/support/automation.h"
#include "toolshelf/listwin.h"
#include "vaultlink/smart_save.h"
#include "vaultservice/vault.h"
#include "viewkit/view.h"
#include "widgetry/session/answer.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/exception_mode.h"

namespace {

// The error that JAM_fail_next injects. The user meets it as "No space left", and bui_Part_SaveAll
// hands it back as -28.
constexpr int disk_full = 1020028;

using SavingParts = FileCommands;

// The update runs inside the change, so that whatever depends on the object has followed before
// keep() makes the deletion last. A change that ends without keep() is undone, as the reminder
// test with "New" relies on.
void delete_undoably(tag_t object) {
    UNDO_change change("Delete");
    OM_delete_object(TAG_ask_pointer_of_tag(object));
    EXPECT_EQ(UPDATE_do_update(), 0);
    change.keep();
}

TEST_F(SavingParts, TakesTheChildrenOnlyWhenAsked) {
    // The car is displayed after the wheel, which makes the wheel the part to come back to once
    // the car is closed.
    const tag_t wheel = display("wheel"), car = display("car");
    for (const tag_t part : {wheel, create("door")}) add(car, part);
    // With both flags false only the car is written: its components wheel and door stay without
    // files and unsaved, and a second call still finds nothing to do.
    bui_Part_Save(false, false);
    EXPECT_EQ(MT_ask_status_area(), "Part file saved");
    EXPECT_FALSE(exists("wheel.prt"));
    bui_Part_Save(false, false);
    EXPECT_EQ(MT_ask_status_area(), "No part file saved");
    // With both flags true the components are written too and the displayed part is closed, so the
    // tag of the car no longer leads to an object.
    bui_Part_Save(true, true);
    EXPECT_TRUE(exists("wheel.prt"));
    EXPECT_FALSE(TAG_ask_pointer_of_tag(car));
    EXPECT_EQ(CONTEXT_ask_root_part(), wheel);  // where the user was before
    bui_Part_Save(true, true);
    EXPECT_EQ(CONTEXT_ask_root_part(), NULL_TAG);
}

TEST_F(SavingParts, APartOfAnOpenAssemblyStaysThere) {
    const tag_t wheel = display("wheel"), car = display("car");
    add(car, wheel);
    // Making the wheel the work part shows that closing it hands the work over to the car, which
    // is still displayed.
    CONTEXT_set_work_part(wheel);
    // Closing succeeds although the car still holds the wheel. The part therefore stays loaded,
    // and its tag must still lead to an object.
    EXPECT_EQ(OrvaneOpen::BasePart.Close(wheel), 0);
    EXPECT_EQ(CONTEXT_ask_work_part(), car);
    ASSERT_TRUE(TAG_ask_pointer_of_tag(wheel));
    // Opening a part that is still loaded gives the same tag again. It is closed once more
    // afterwards, so that closing the car leaves no part at all.
    EXPECT_EQ(open("wheel"), wheel);
    EXPECT_EQ(OrvaneOpen::BasePart.Close(wheel), 0);
    EXPECT_EQ(OrvaneOpen::BasePart.Close(car), 0);
    EXPECT_EQ(PART_ask_num_parts(), 0) << "the user has closed the wheel before";
}

TEST_F(SavingParts, LeavesAloneWhatWasNeverTouched) {
    // Marked as saved without a file having been written. Save All goes by that mark and not by
    // whether a file exists, so sample.prt never appears while plate.prt does.
    TAG_ask<PART_part>(create("sample"))->SetSaved(true);
    display("plate");
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    EXPECT_TRUE(exists("plate.prt"));
    EXPECT_FALSE(exists("sample.prt"));
}

TEST_F(SavingParts, KeepsHowAViewWasTurned) {
    const tag_t plate = display("plate"), view = ES_find_existing_view(plate, "Top");
    save_all();
    // The turned view has its axes exchanged and twice the scale, so that both would be missed if
    // the file lost them.
    const DSS_view_s before = DSS_VIEW_ask(view), turned{.axes = {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, .scale = 2};
    // Turned and turned back, the view is again as it was saved, and there is nothing to write.
    DSS_VIEW_change(view, turned);
    DSS_VIEW_change(view, before);
    bui_Part_Save(false, false);
    EXPECT_EQ(MT_ask_status_area(), "No part file saved");
    // A view that stays turned doesn't mark the part as modified, so Save All passes over it. Only
    // the Save of the part itself writes it.
    DSS_VIEW_change(view, turned);
    EXPECT_FALSE(PART_ask_modified(plate));
    bui_Part_SaveAll(nullptr);
    EXPECT_EQ(MT_ask_status_area(), "No parts are saved") << "nobody else needs a new version for that";
    bui_Part_Save(false, false);
    EXPECT_EQ(MT_ask_status_area(), "Part file saved");
    // The view has to be read from the file, not from the part in memory.
    close_all();
    EXPECT_EQ(DSS_VIEW_ask(ES_find_existing_view(open("plate"), "Top")), turned);
}

TEST_F(SavingParts, AsksBeforeTheyReplaceWhatAnotherSessionHasSaved) {
    const tag_t plate = display("plate");
    save_all();
    // The first version serves as the work of another session. This session saves once more before
    // it is put back, so the file then differs from what was last written here.
    const std::string others = contents(file("plate.prt"));
    EXP_create(plate, "count", "3");
    save_all();
    // Without a change of its own the plate would give Save nothing to write.
    EXP_create(plate, "size", "4");
    ASSERT_EQ(CFI_replace_file(file("plate.prt"), others), 0);
    // The first save takes two dialogs: the question, answered with No, and the note that the file
    // stays. Save All then asks the same question again and gets Yes, after which the plate counts
    // as saved.
    UI_script user{{"Save Part", {sees("plate.prt has changed on disk"), "press No"}},
                   {"Save Part", {sees("Its file stays as somebody else has written it"), "press OK"}},
                   {"Save Part", {"press Yes"}}};
    bui_Part_Save(false, false);
    EXPECT_EQ(contents(file("plate.prt")), others);
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    EXPECT_FALSE(PART_ask_modified(plate));
}

TEST_F(SavingParts, AskBeforeTheyWriteAgainWhatSomebodyHasMoved) {
    const tag_t plate = display("plate");
    save_all();
    EXP_create(plate, "size", "4");
    // Renamed behind the session, the file is missing under the name that the part still has.
    std::filesystem::rename(file("plate.prt"), file("cover.prt"));
    // The first save takes the first two entries, and after No nothing is written. The second save
    // finds the file back in its place and asks nothing. The third entry answers the last save,
    // when the file has been removed.
    UI_script user{{"Save Part", {sees("plate.prt is no longer where you opened it."), "press No"}},
                   {"Save Part", {sees("Its file is gone"), "press OK"}},
                   {"Save Part", {"press Yes"}}};
    bui_Part_Save(false, false);
    EXPECT_FALSE(exists("plate.prt"));
    EXPECT_TRUE(PART_ask_modified(plate));
    std::filesystem::rename(file("cover.prt"), file("plate.prt"));
    bui_Part_Save(false, false);
    EXPECT_FALSE(PART_ask_modified(plate)) << "what is back is no other file";

    // A new change is needed, since the save before has left the plate unmodified.
    EXP_create(plate, "depth", "4");
    std::filesystem::remove(file("plate.prt"));
    bui_Part_Save(false, false);
    EXPECT_TRUE(exists("plate.prt"));
}

TEST_F(SavingParts, AnAssemblyTellsWhichOfItsPartsAnotherSessionHasSaved) {
    // Whatever was reported earlier is taken away first, so the result holds only what this one
    // call of tell has said.
    const auto told = [](void (*tell)()) {
        UI_take_answers();
        tell();
        return UI_take_answers();
    };
    const tag_t wheel = display("wheel"), car = display("car");
    add(car, wheel);
    save_all();
    const std::string others = contents(file("wheel.prt"));
    EXP_create(wheel, "count", "3");
    save_all();
    EXPECT_EQ(told(tell_of_overtaken_parts), "") << "this session has written it itself";
    const std::string news = "On disk, wheel has changed since you opened it. car shows the former state.\n";
    // The second round shows that being told once, or agreeing once, doesn't silence the news of a
    // later change. The bytes put back are the same in both rounds, but each time this session has
    // written something else in between.
    for (int time = 0; time < 2; ++time) {
        ASSERT_EQ(CFI_replace_file(file("wheel.prt"), others), 0);
        // The "newly" variant reports a change once and then keeps quiet, while
        // tell_of_overtaken_parts repeats it for as long as it holds.
        EXPECT_EQ(told(tell_of_newly_overtaken_parts), news);
        EXPECT_EQ(told(tell_of_newly_overtaken_parts), "") << "the user knows";
        EXPECT_EQ(told(tell_of_overtaken_parts), news) << "whoever asks is told again";
        ASSERT_TRUE(PART_is_file_changed(wheel));
        // The agreement comes before the save, which then writes over the other session's file.
        // The expression is named more_0 and then more_1, so that each round has something new to
        // save.
        PART_agree_to_replace_file(wheel);
        EXP_create(wheel, "more_" + std::to_string(time), "3");
        save_all();
        EXPECT_EQ(told(tell_of_newly_overtaken_parts), "");
    }
}

TEST_F(SavingParts, AnAssemblyAlsoTellsOfPartsThatFormulasUse) {
    const tag_t rates = display("rates"), wheel = display("wheel"), car = display("car");
    EXP_create(rates, "steel", "1.2");
    // The rates are no component of the car. They are reached only through this formula in the
    // wheel, yet the report must name them and say that the car shows the former state.
    EXP_create(wheel, "price", "rates::steel");
    add(car, wheel);
    save_all();
    const std::string others = contents(file("rates.prt"));
    EXP_create(rates, "brass", "8");
    save_all();
    ASSERT_EQ(CFI_replace_file(file("rates.prt"), others), 0);
    UI_take_answers();
    tell_of_overtaken_parts();
    EXPECT_EQ(UI_take_answers(), "On disk, rates has changed since you opened it. car shows the former state.\n");
}

TEST_F(SavingParts, WarnsThatAMirrorMayBeOverwritten) {
    // The source's name alone brings up the warning; right.prt itself is never made here. The
    // dialog only informs, and after OK the part is written.
    PART_facts(display("left")).mirror_source = "right.prt";
    UI_script user{{"Save Part", {sees("is an exact mirror of right.prt"), "press OK"}}};
    bui_Part_Save(false, false);
    EXPECT_TRUE(exists("left.prt"));
}

TEST_F(SavingParts, SaysWhatFailedAndLeavesItOpen) {
    const tag_t locked = display("locked");
    PART_facts(locked).read_only = true;
    // Save takes the first entry. The first Save All takes the next two: No leaves everything
    // unwritten. The second takes the two after that: Yes goes on without the locked part. The
    // last entry belongs to the injected failure.
    UI_script user{{"Save Part", {sees("locked was not saved: The part is read-only."), "press OK"}},
                   {"Save Part", {sees("locked can't be saved"), "press No"}},
                   {"Save All", {sees("locked was not saved"), "press OK"}},
                   {"Save Part", {sees("Nothing has been written yet."), "press Yes"}},
                   {"Save All", {sees("locked was not saved"), "press OK"}},
                   {"File", {sees("No space left"), "press OK"}}};
    // Both flags ask for closing as well, but a part that could not be saved stays open and
    // remains the work part.
    bui_Part_Save(true, true);
    EXPECT_EQ(CONTEXT_ask_work_part(), locked);
    // Gives Save All a part that can be written beside the locked one, so that No and Yes to the
    // question have different results.
    create("free");
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    EXPECT_EQ(MT_ask_status_area(), "No parts are saved");
    EXPECT_FALSE(exists("free.prt"));
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    EXPECT_EQ(MT_ask_status_area(), "Some parts were successfully saved");
    // Here the whole call fails, not a single part, so the command returns an error and not 0 as
    // it does when parts are refused.
    JAM_fail_next("OrvaneOpen.PartCollection.SaveAll", disk_full);
    EXPECT_EQ(bui_Part_SaveAll(nullptr), -28);
    EXPECT_EQ(MT_ask_status_area(), "No parts are saved");
}

TEST_F(SavingParts, HoldsBackWhatRefersToSomethingThatIsNotSaved) {
    const tag_t wheel = create("wheel"), car = display("car"), bike = create("bike");
    // This expression goes to disk with the wheel, whereas "made" further down comes after the
    // save. Since the wheel is read-only by then, "made" can't get to disk.
    EXP_create(wheel, "old", "1");
    add(car, wheel);
    add(bike, wheel);
    save_all();
    EXP_create(wheel, "made", "2");
    PART_facts(wheel).read_only = true;
    // The car refers to what is new in the wheel and must wait. The bike refers to what the file
    // of the wheel already has and may be written.
    EXP_create(car, "follows", "\"wheel\"::made");
    EXP_create(bike, "follows", "\"wheel\"::old");
    // Once deleted, a reference to something new must no longer hold the bike back, even though
    // the deletion can still be undone.
    delete_undoably(EXP_create(bike, "went", "\"wheel\"::made")->tag());
    // Yes means to go on without the wheel. The report must then name the car and must not mention
    // the bike.
    UI_script user{{"Save Part", {sees("wheel can't be saved"), "press Yes"}},
                   {"Save All", {sees("car was not saved: It refers to something new"), misses("bike"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    EXPECT_TRUE(PART_ask_modified(car));
    EXPECT_FALSE(PART_ask_modified(bike));
}

TEST_F(SavingParts, NamesWhatRefersToAnotherPartByItself) {
    const tag_t wheel = create("wheel"), car = create("car"), bike = create("bike");
    // Each row gives an object in one part a link to an expression in the wheel, without the wheel
    // being a component. For the car, the object Price links to "paid", and both names must turn
    // up in the message.
    for (const auto& [part, name, used] : {std::tuple(car, "Price", "paid"), std::tuple(bike, "Offer", "asked")}) {
        auto* kept = QDS::UDOBJ::Create(part, 7);
        kept->SetName(name);
        kept->AddLink(EXP_create(wheel, used, "1"));
    }
    // Both parts are reported in a single dialog, each with its own object and target.
    UI_script user{{"Save All",
                    {sees("car was not saved: Price refers to paid, which isn't in this part."),
                     sees("bike was not saved: Offer refers to asked, which isn't in this part."), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
}

TEST_F(SavingParts, HoldsBackWhatColoursSomethingNewInAComponentButNotWhereThatWasOnlyPicked) {
    const tag_t wheel = create("wheel"), car = display("car"), bike = create("bike");
    for (const tag_t assembly : {car, bike}) add(assembly, wheel);
    save_all();
    // Made after the save, so the point isn't in the file of the wheel.
    const tag_t made = RM_create_entity(wheel, *QDS::Zelt::point({1, 2, 3}))->tag();
    // Finds the new point as it appears in the first component of the given assembly, which is the
    // wheel in both.
    const auto pick_in = [&](tag_t assembly) {
        return OCC_find_occurrence(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly))[0], made);
    };
    // A colour set on the occurrence is kept in the car and refers to the new point, which holds
    // the car back.
    LOOK_set(pick_in(car), LOOK_color, 25);
    // Here the occurrence is only looked up. The expression that follows gives the bike a change
    // of its own, so that its unmodified state at the end proves that it was written.
    pick_in(bike);
    EXP_create(bike, "length", "1");
    PART_facts(wheel).read_only = true;
    UI_script user{{"Save Part", {"press Yes"}},
                   {"Save All", {sees("car was not saved: It refers to something new"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    EXPECT_TRUE(PART_ask_modified(car));
    EXPECT_FALSE(PART_ask_modified(bike));
}

TEST_F(SavingParts, LeavesForeignFilesAloneThatWereOnlyLookedAt) {
    // The point gives the STEP file some geometry to carry.
    RM_create_entity(display("plate"), *QDS::Zelt::point({1, 2, 3}));
    UI_script user{{"Save As", {"set File Name nut.stp", "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    save_all();
    // Opening a STEP file makes a part that has no part file yet, and Save All must not create one
    // just because the file was opened.
    const tag_t nut = open("nut.stp");
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    EXPECT_FALSE(exists("nut.prt"));
    const tag_t bolt = create("bolt");
    // Now an assembly refers to the part, and the assembly needs a part file to find it in, so
    // nut.prt is written after all.
    add(bolt, nut);
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    EXPECT_TRUE(exists("nut.prt"));
}

TEST_F(SavingParts, IsLeftToTheSmartSaveOfManagedMode) {
    // Notes the mode of each call. Save gives true only if the exception level of the dialog area
    // is 1 while it runs, so the results of the commands depend on that level too.
    struct : QDS::Vault::ISmartSave {
        bool Save(QDMGR_save_mode_e mode) override {
            modes.push_back(mode);
            return MT_dialog_area().exception_level == 1;
        }
        std::vector<int> modes;
    } library;
    // The interface is looked up by its type name. The registrant is declared after the library
    // and so is destroyed before it.
    const QDS::System::LibraryCallbackRegistrant registrant(typeid(QDS::Vault::ISmartSave).name(), &library);
    VAULT_service().active = VAULT_service().smart_save = true;
    CONTEXT_set_root_part(PART_create("7/A", "@DB/7/A", PART_metric));
    EXPECT_EQ(bui_Part_SaveAll(nullptr), 0);
    bui_Part_Save(false, false);
    bui_Part_Save(true, false);
    bui_Part_Save(true, true);
    // In the order of the calls: Save All gives 1, a plain Save 3, Save with only the first flag 0
    // and with both flags 4. After the last one no part is left open.
    EXPECT_EQ(library.modes, (std::vector{1, 3, 0, 4}));
    EXPECT_EQ(PART_ask_num_parts(), 0);
}

// ---- Save As ----
using SaveAs = FileCommands;

TEST_F(SaveAs, AsksAgainUntilThePartIsSaved) {
    // Loaded but never saved, so there is no open.prt on disk. The name is refused all the same.
    create("open");
    const tag_t part = display("plate");
    ASSERT_EQ(CFI_replace_file(file("there.prt"), "old"), 0);
    JAM_fail_next("OrvaneOpen.BasePart.SaveAs", disk_full);
    // The first three names are refused within the dialog: one exists as a file, one as a loaded
    // part, one lies in a folder that is missing. The fourth gets as far as writing and meets the
    // injected error, after which a new Save As dialog accepts the same name.
    UI_script user{{"Save As",
                    {"set File Name there", "press OK", sees("This file already exists."), "press OK",  //
                     "set File Name open", "press OK", sees("This file already exists."), "press OK",   //
                     "set File Name nowhere/x", "press OK", sees("does not exist."), "press OK",        //
                     "set File Name copy", "press OK"}},
                   {"File", {sees("No space left"), "press OK"}},
                   {"Save As", {"set File Name copy", "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_EQ(PART_ask_filename_of_part(part), file("copy.prt"));
    EXPECT_EQ(contents(file("there.prt")), "old");
}

TEST_F(SaveAs, MakesNoHiddenFile) {
    const tag_t part = display("plate");
    // A leading dot is refused with no suffix, with that of a part and with that of a foreign
    // format.
    for (const char* name : {".copy", ".copy.prt", ".copy.stp"}) {
        // Kept in a variable because the script takes its c_str(), which must stay valid until the
        // command has run.
        const std::string enter = "set File Name " + std::string(name);
        UI_script user{
            {"Save As", {enter.c_str(), "press OK", sees("Enter the name of a file."), "press OK", "press Cancel"}}};
        EXPECT_NE(bui_Part_SaveAs(), 0);
        EXPECT_NE(PART_validate_part_for_creation(name), 0) << "nor can a new part have it";
    }
    EXPECT_EQ(PART_ask_filename_of_part(part), file("plate.prt"));
}

TEST_F(SaveAs, ANewPartMayKeepItsNameUntilThereIsAFile) {
    const tag_t part = display("plate");
    ASSERT_FALSE(exists("plate.prt"));
    // OK accepts the proposed name, which is the part's own. That works while plate.prt is
    // missing. The second time the file is there, and the same answer is refused.
    UI_script user{{"Save As", {"press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_TRUE(exists("plate.prt"));
    UI_script again{{"Save As", {"press OK", sees("This file already exists."), "press OK", "press Cancel"}}};
    EXPECT_NE(bui_Part_SaveAs(), 0);
    EXPECT_EQ(PART_ask_filename_of_part(part), file("plate.prt"));
}

TEST_F(SaveAs, SaysAtOnceThatAFormatCannotBeWritten) {
    display("plate");
    // The refusal comes while the name is being entered, so another one can be typed in the same
    // dialog before Cancel.
    UI_script user{{"Save As",
                    {"set File Name new.dxf", "press OK", sees("not supported"), "press OK", "set File Name new.stp",
                     "press Cancel"}}};
    bui_Part_SaveAs();
    EXPECT_FALSE(exists("new.dxf"));
}

TEST_F(SaveAs, KeepsTheForeignFileThatItFailsToReplace) {
    display("plate");
    // With a translator registered, the name of a DXF file is accepted, and the failure comes only
    // when the translator is called.
    PART_register_translator(
        CFI_dxf, {{}, [](tag_t, const std::string&) { throw QDS::Error::Exception(PART_no_translator, ""); }});
    ASSERT_EQ(CFI_replace_file(file("old.dxf"), "drawing"), 0);
    // No leads back to the name, and Yes starts the writing. The code that the translator throws
    // is what the command returns, and the old drawing must still be there.
    UI_script user{{"Save As",
                    {"set File Name old.dxf", "press OK", sees("already exists."), "press No",  //
                     "set File Name old.dxf", "press OK", "press Yes"}},
                   {"File", {sees("not supported"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), PART_no_translator);
    EXPECT_EQ(contents(file("old.dxf")), "drawing");
}

TEST_F(SaveAs, ComesBackWithTheTypeOfTheFileThatIsToStay) {
    const tag_t plate = display("plate");
    // The second round puts the plate into an assembly, because Save As treats a part with users
    // differently. Both ways have to bring the type and the name back into the dialog after No.
    for (const bool is_used : {false, true}) {
        if (is_used) add(create("car"), plate);
        ASSERT_EQ(CFI_replace_file(file("old.stp"), "a supplier's"), 0);
        UI_script user{{"Save As",
                        {"set File Type STEP AP214", "set File Name old.stp", "press OK", "press No",
                         sees("[STEP AP214"), sees("File Name: old.stp"), "press Cancel"}}};
        EXPECT_NE(bui_Part_SaveAs(), 0);
    }
}

TEST_F(SaveAs, AsksBeforeItCopiesAStateThatAnotherSessionHasLeft) {
    const tag_t wheel = display("wheel");
    save_all();
    const std::string others = contents(file("wheel.prt"));
    EXP_create(wheel, "count", "3");
    save_all();
    // On disk is now the first version, while the part in memory also has "count". A copy would be
    // of a state that the file no longer shows.
    ASSERT_EQ(CFI_replace_file(file("wheel.prt"), others), 0);
    // Asked with and without an assembly that uses the wheel. No ends the command before a name is
    // requested, and the part keeps its own.
    for (const bool is_used : {false, true}) {
        if (is_used) add(create("car"), wheel);
        UI_script user{{"Save As", {sees("wheel.prt has changed on disk"), "press No"}}};
        EXPECT_NE(bui_Part_SaveAs(), 0);
        EXPECT_EQ(PART_ask_filename_of_part(wheel), file("wheel.prt"));
    }
}

TEST_F(SaveAs, ProposesTheFolderOfThePart) {
    std::filesystem::create_directory(file("shelf"));
    CONTEXT_set_root_part(create("shelf/plate"));
    // The name is typed without a folder, so the copy lands in shelf only if the dialog starts
    // from where the plate belongs.
    UI_script user{{"Save As", {"set File Name copy", "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_TRUE(exists("shelf/copy.prt"));
}

TEST_F(SaveAs, RefusedLeavesThePartTransient) {
    const tag_t part = display("plate");
    PART_facts(part).transient = PART_facts(part).encrypted = true;
    // The first step runs while the dialog is open and finds the part no longer transient. Being
    // encrypted, the part is then refused, and its transient state has to come back.
    UI_script user{{"Save As", {[&] { EXPECT_FALSE(PART_facts(part).transient); }, "set File Name x.stp", "press OK"}},
                   {"Restricted Command Access", {sees("x.prt"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), MT_CANCEL);
    EXPECT_TRUE(PART_facts(part).transient && PART_facts(part).transient_in_database);
    EXPECT_FALSE(exists("x.stp"));
    // Such a part is refused before any dialog opens, and with a different code than a refusal
    // after the name.
    PART_facts(part).must_stay_transient = true;
    EXPECT_EQ(bui_Part_SaveAs(), -1);  // and asks for no name
}

TEST_F(SaveAs, GivesNewComponentsTheirFilesAndLeavesTheOthers) {
    const tag_t axle = create("axle");
    save_all();
    EXP_create(axle, "unsaved", "1");
    const tag_t car = display("car");
    // There are three kinds of components: the axle has a file and an unsaved change, the wheel
    // has no file, and the door has none either but finds its name taken on disk. Only the wheel
    // is written along with the van.
    for (const tag_t component : {axle, create("wheel"), create("door")}) add(car, component);
    ASSERT_EQ(CFI_replace_file(file("door.prt"), "another's"), 0);
    UI_script user{{"Save As", {"set File Name van", "press OK", sees("door was not saved"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_TRUE(exists("van.prt") && exists("wheel.prt"));
    EXPECT_TRUE(PART_ask_modified(axle));
    EXPECT_EQ(contents(file("door.prt")), "another's");
}

TEST_F(SaveAs, WritesTheStepProtocolOfTheFilterOrTheCustomer) {
    RM_create_entity(display("plate"), *QDS::Zelt::point({1, 2, 3}));
    const struct {
        int preferred;
        std::string filter, name, schema;
    } cases[] = {{UI_PART_step_203, "AP203", "a.stp", "CONFIG_CONTROL_DESIGN"},
                 {UI_PART_step_203, "AP214", "b.stp", "AUTOMOTIVE_DESIGN"},
                 {UI_PART_step_242, "AP203", "c.stp", "AP242_MANAGED"}};
    // The filter decides between AP203 and AP214 as long as the setting is 203. With 242 as the
    // setting, the file is AP242 even though the filter says AP203.
    for (const auto& [preferred, filter, name, schema] : cases) {
        PART_foreign_settings().step_translator_type = preferred;
        const std::string choose = "set File Type STEP " + filter, enter = "set File Name " + name;
        UI_script user{{"Save As", {choose.c_str(), enter.c_str(), "press OK"}}};
        EXPECT_EQ(bui_Part_SaveAs(), 0);
        EXPECT_THAT(contents(file(name)), testing::HasSubstr(schema));
    }
}

TEST_F(SaveAs, WritesNoStepFileWhileTheGeometryWaits) {
    const tag_t wheel = display("wheel");
    // While updates are delayed the geometry may lag behind the model, so the STEP export is
    // refused with and without an assembly around the wheel.
    mod_file_set(MOD_FILE_delayed);
    for (const bool is_used : {false, true}) {
        if (is_used) add(create("car"), wheel);
        UI_script user{{"Save As", {"set File Name wheel.stp", "press OK", sees("Delayed Update"), "press OK"}}};
        EXPECT_NE(bui_Part_SaveAs(), 0);
        EXPECT_FALSE(exists("wheel.stp"));
    }
    // Sets the mode back for the tests that run after this one.
    mod_file_init();
}

TEST_F(SaveAs, SaysWhichComponentsAStepFileLacks) {
    const tag_t axle = create("axle"), wheel = create("wheel"), car = display("car");
    RM_create_entity(axle, *QDS::Zelt::point({1, 2, 3}));
    for (const tag_t component : {axle, wheel}) add(car, component);
    save_all();
    // The wheel remains a component of the car, but its geometry is no longer loaded and can't go
    // into the STEP file.
    PART_close(wheel);
    // The "<" right after WHEEL shows that the list ends there, so the axle isn't named. The
    // message doesn't prevent the file from being written.
    UI_script user{{"Save As", {"set File Name car.stp", "press OK", sees("file:\n  WHEEL\n  <"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_TRUE(exists("car.stp"));
}

TEST_F(SaveAs, InManagedModeMakesARevisionUnlessComponentsAreFiles) {
    VAULT_service().active = true;
    const tag_t part = PART_create("7/A", "@DB/7/A", PART_metric);
    CONTEXT_set_root_part(part);
    save_all();
    const std::string first = *VAULT_read("@DB/7/A");
    EXP_create(part, "count", "3");
    // Cancel answers the first command, which returns -1. The remaining steps answer the second:
    // number 7 with its present revision exists already, and revision B is accepted.
    UI_script user{{"Save As",
                    {"press Cancel", sees("Number: 7"), "press OK", sees("exists already"), "press OK",
                     "set Revision B", "press OK"}},
                   {"Save", {sees("outside the database"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), -1);
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_EQ(*VAULT_read("@DB/7/A"), first);
    close_all();
    tag_t revised = NULL_TAG;
    // Everything was closed before, so "count" is read from the new revision in the vault. The
    // first revision still has the bytes from before the change.
    ASSERT_EQ(BASE_open_part("@DB/7/B", &revised, nullptr), 0);
    EXPECT_EQ(value(revised, "count"), 3);
    // The wheel is an ordinary file, and a part in the database can't be saved while it has such a
    // component.
    add(revised, create("wheel"));
    EXPECT_EQ(bui_Part_SaveAs(), -1);
}

TEST_F(SaveAs, PutsSourcesOfFormulasIntoTheVaultFirst) {
    const tag_t source = create("source"), plate = create("plate"), car = create("car");
    EXP_create(source, "size", "1");
    EXP_create(plate, "width", "\"source\"::size");
    EXP_create(car, "length", "5");
    add(car, plate);
    EXP_create(plate, "reach", "\"car\"::length");  // the car can't go before its plate
    save_all();
    VAULT_service().active = true;
    // The script lives only as long as this call, so each part gets its own number and no answer
    // is left over for the next.
    const auto save_as = [](tag_t part, const char* number) {
        CONTEXT_set_root_part(part);
        UI_script user{{"Save As", {number, "press OK"}}};
        return bui_Part_SaveAs();
    };
    // Tried too early: the formula of the plate needs the source, which isn't in the vault yet.
    // With the source there, the plate goes through, and the status area only remarks that it
    // still refers to the car.
    CONTEXT_set_root_part(plate);
    UI_script user{{"Save", {sees("outside the database: source."), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), -1);
    EXPECT_EQ(save_as(source, "set Number 1"), 0);
    EXPECT_EQ(save_as(plate, "set Number 2"), 0);
    EXPECT_THAT(MT_ask_status_area(), testing::HasSubstr("refers to car, which"));
    EXPECT_EQ(save_as(car, "set Number 3"), 0);
    EXPECT_EQ(MT_ask_status_area(), "Part file saved");
}

TEST_F(SaveAs, PutsAPartIntoTheVaultOnceNothingThereUsesAFile) {
    // The component is kept as a tag of its own, so that it can be deleted from the car later
    // without touching the wheel.
    const tag_t source = create("source"), car = display("car"), component = add(car, create("wheel"));
    EXP_create(source, "size", "1");
    EXP_create(car, "length", "\"source\"::size");
    save_all();
    VAULT_service().active = true;
    // Each step removes one obstacle: deleting the component clears the wheel, and the plain value
    // for "length" clears the source. Only then does the command ask for a number.
    UI_script user{{"Save", {sees("outside the database: source, wheel."), "press OK"}},
                   {"Save", {sees("outside the database: source."), "press OK"}},
                   {"Save As", {"set Number 1", "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), -1);
    delete_undoably(component);
    EXPECT_EQ(bui_Part_SaveAs(), -1);
    set(car, "length", "5");
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_EQ(MT_ask_status_area(), "Part file saved");
}

TEST_F(SaveAs, RefusesAReadOnlyFolder) {
    display("plate");
    std::filesystem::create_directory(file("shelf"));
    // Reading and entering remain allowed, so the folder is found and can be checked for being
    // empty at the end, but nothing can be created in it.
    std::filesystem::permissions(file("shelf"),
                                 std::filesystem::perms::owner_read | std::filesystem::perms::owner_exec);
    UI_script user{
        {"Save As", {"set File Name shelf/x", "press OK", sees("write access"), "press OK", "press Cancel"}}};
    EXPECT_EQ(bui_Part_SaveAs(), -1);
    EXPECT_TRUE(std::filesystem::is_empty(file("shelf")));
}

// The wheel is used by both the axle and the car, and the axle by the car. All three have files,
// and the wheel is the work part, so Save As starts with it and goes on to those that use it.
class SaveAsWithUsers : public FileCommands {
protected:
    SaveAsWithUsers() {
        add(car, wheel);  // so that the car is found before the axle that it holds
        add(axle, wheel);
        add(car, axle);
        save_all();
        CONTEXT_set_work_part(wheel);
    }
    // Initialised before the constructor body, which already connects them.
    const tag_t car = display("car"), axle = create("axle"), wheel = create("wheel");
};

TEST_F(SaveAsWithUsers, MakesCopiesThatReferToEachOther) {
    const std::string old_car = contents(file("car.prt"));
    std::filesystem::create_directory(file("sub"));
    // After the wheel, its users are asked for in turn, the axle before the car that holds it. A
    // name must differ from the others by more than its folder: sub/wheel2 is refused because
    // wheel2 is taken.
    UI_script user{{"Save As",
                    {sees("work part: wheel.prt"), "set File Name wheel2", "press OK",       //
                     sees("part: axle.prt"), "set File Name sub/wheel2", "press OK",         //
                     sees("same base name"), "press OK", "set File Name axle2", "press OK",  //
                     sees("part: car.prt"), "set File Name car2", "press OK", "press Yes"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_EQ(contents(file("car.prt")), old_car);
    // Opened afresh, car2 shows what its file refers to: the copies and none of the old parts.
    close_all();
    std::vector<std::string> names;
    for (const tag_t part : OCC_ask_parts_in_assembly(open("car2"))) names.push_back(PART_name_for_display(part));
    EXPECT_THAT(names, testing::ElementsAre("wheel2", "axle2", "car2"));
}

TEST_F(SaveAsWithUsers, ReportsThoseThatKeepTheirNames) {
    // Each Cancel lets one user keep its name, the axle and then the car. The closing Yes still
    // saves the wheel as wheel2.
    UI_script user{{"Save As", {"set File Name wheel2", "press OK", "press Cancel", "press Cancel", "press Yes"}},
                   {"Save As Report", {sees("were not renamed"), sees("axle.prt"), sees("car.prt"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    // The name is padded to a fixed column: two spaces, eight letters of axle.prt and 31 spaces
    // make 41 characters.
    EXPECT_THAT(LISTWIN_ask_lines(), testing::Contains("  axle.prt" + std::string(31, ' ') + " will not be renamed"));
    // The axle now refers to wheel2, which its own file doesn't say yet.
    EXPECT_TRUE(PART_ask_modified(axle));
}

TEST_F(SaveAsWithUsers, AForeignFileRenamesNothingSoNobodyIsListed) {
    RM_create_entity(wheel, *QDS::Zelt::point({1, 2, 3}));
    UI_script user{{"Save As", {"set File Name wheel.stp", "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_TRUE(exists("wheel.stp"));
    EXPECT_THAT(LISTWIN_ask_lines(), testing::IsEmpty());
}

TEST_F(SaveAsWithUsers, WritesNothingWhenTheUserSaysNo) {
    // The names are only collected until the last question, so No there leaves the disk as it was
    // and the command returns 1.
    UI_script user{{"Save As", {"set File Name wheel2", "press OK", "press Cancel", "press Cancel", "press No"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 1);
    EXPECT_FALSE(exists("wheel2.prt"));
    EXPECT_EQ(LISTWIN_ask_lines().back(), "No parts saved");
}

TEST_F(SaveAsWithUsers, GivesThePartsTheirNamesBackWhenItFailsHalfWay) {
    // Called during the save of the first part, it arms the failure for the next one. So wheel2 is
    // written and axle2 fails.
    const auto fill_disk = [](int, void*, void*) -> void* {
        JAM_fail_next("OrvaneOpen.BasePart.SaveAs", disk_full);
        return nullptr;
    };
    PART_add_save_as_part_cb(fill_disk, nullptr);
    UI_script user{{"Save As",
                    {"set File Name wheel2", "press OK", "set File Name axle2", "press OK", "set File Name car2",
                     "press OK", "press Yes"}},
                   {"File", {sees("No space left"), "press OK"}},
                   {"Save As Report", {sees("deleted from disk"), sees("wheel2"), misses("axle2"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 1);
    // The failure takes back the new names, including that of the part already written, and no
    // part is left modified by the attempt.
    EXPECT_EQ(PART_ask_filename_of_part(wheel), file("wheel.prt"));
    for (const tag_t part : PART_ask_parts()) EXPECT_FALSE(PART_ask_modified(part));
    // With wheel2.prt gone, the car can only open without complaints if it refers to the wheel by
    // its old name again.
    std::filesystem::remove(file("wheel2.prt"));
    EXP_create(car, "doors", "3");  // so that it is written with what it refers to now
    reopen("car");
    EXPECT_THAT(status.entries, testing::IsEmpty());
}

TEST_F(SaveAsWithUsers, AsksForNoOtherNameWhenANewPartKeepsItsOwn) {
    // Without a file yet, the tyre may keep its name. Nothing is renamed, so the wheel, the axle
    // and the car aren't asked about, and only the confirmation follows.
    const tag_t tyre = create("tyre");
    add(wheel, tyre);
    CONTEXT_set_work_part(tyre);
    UI_script user{{"Save As", {sees("work part: tyre.prt"), "press OK", sees("to continue?"), "press Yes"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 0);
    EXPECT_TRUE(exists("tyre.prt"));
}

TEST_F(SaveAsWithUsers, SaysSoWhenNothingWasSaved) {
    // The first command is cancelled before it writes anything, so the failure waits for the
    // second. There the first copy fails already, and the one for the axle must not be tried.
    JAM_fail_next("OrvaneOpen.BasePart.SaveAs", disk_full);
    UI_script user{
        {"Save As", {"press Cancel"}},
        {"Save As", {"set File Name w", "press OK", "set File Name a", "press OK", "press Cancel", "press Yes"}},
        {"File", {sees("No space left"), "press OK"}}};
    EXPECT_EQ(bui_Part_SaveAs(), 1);
    EXPECT_EQ(bui_Part_SaveAs(), 1);
    EXPECT_FALSE(exists("a.prt"));
}

// ---- The reminder ----
class SaveReminder : public FileCommands {
protected:
    // The preference switches the reminder on, and the callback is what "Yes Save All Now" ends up
    // running. Both are in place before the reminder is set up.
    SaveReminder() {
        PMAN_set("QD_Auto_part_save", 1);
        bui_PART_save_cb([](int, void*, MB_callback_info_t*) { bui_Part_SaveAll(nullptr); });
        bui_Part_set_up_save_reminder();
    }
    // Moving the clock alone shows nothing; the reminder gets its turn when an event is finished.
    static void wait(int minutes) {
        CLOCK_advance(60 * minutes);
        EVT_finish_event();
    }
    // The debug command writes to the list window, and its last line tells whether a reminder is
    // waiting.
    static bool is_armed() {
        bui_Part_debug_save_reminder();
        return LISTWIN_ask_lines().back() != "There is no save reminder function";
    }
};

TEST_F(SaveReminder, ComesBackUntilAllIsSaved) {
    display("plate");
    UI_script user{
        {"Save Changes Reminder",
         {sees("for 1 minute without"), "press No", sees("for 59 minutes without"), "press Cancel",
          sees("for 1 hour and 0 minutes"), "press No", sees("for 2 hours and 5 minutes"), "press Yes Save All Now"}}};
    // The time runs on from the change, whatever the user answers: 1, 1 + 58 = 59, 60 and 60 + 65
    // = 125 minutes, the last shown as 2 hours and 5 minutes.
    for (const int minutes : {1, 58, 1, 65}) wait(minutes);
    EXPECT_TRUE(exists("plate.prt"));
    EXPECT_FALSE(is_armed());
}

TEST_F(SaveReminder, CountsAnewAfterOneOfTwoIsSaved) {
    create("other");
    display("plate");
    // Only the plate is saved, so "other" keeps the reminder alive but the time starts over. The
    // dialog says 2 minutes and not 3, since the first wait merely sets the new start.
    bui_Part_Save(false, false);
    UI_script user{{"Save Changes Reminder", {sees("for 2 minutes"), "press No"}}};
    wait(1);  // starts the clock
    wait(2);
}

TEST_F(SaveReminder, GoesWithTheChangeThatIsUndone) {
    {
        // Without keep() the change is undone at the end of the block. The new part vanishes, and
        // with it the reason for a reminder.
        const UNDO_change change("New");
        create("plate");
        EXPECT_TRUE(is_armed());
    }
    EXPECT_FALSE(is_armed());
}

TEST_F(SaveReminder, WaitsForTheDialogThatIsOpen) {
    display("plate");
    // The minute that passes while Busy is open must bring up no second dialog. The reminder
    // appears with the first event after Busy is closed.
    UI_script user{{"Busy", {[] { wait(1); }, "press OK"}}, {"Save Changes Reminder", {"press No"}}};
    mtMessage("Busy", {});
    wait(1);
}

}  // namespace
