// A part is itself, whatever its file is called and whatever else has its name.
#include "corebase/scope.h"
#include "corebase/zip.h"
#include "groupwork/copy.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/part_copy.h"
#include "modelstore/solid.h"
#include "scriptrec/part.h"
#include "tests/parts/folder.h"

using QDS::EXP_generic;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::IsEmpty;
namespace fs = std::filesystem;

namespace {

// Each test writes part files into a folder, closes the parts, moves or replaces files behind the
// program's back and opens the assembly again. What the latest open reported is in status.entries,
// as the expected file, a code and sometimes a second file. The thickness "t" then tells which
// bracket was reached: 3 for the frame's own, 9 for a stranger. Closing matters before each new
// open, since opening a part that is still open gives the same part back instead of reading the
// file anew.
class PartIdentity : public PartFolder {
protected:
    // The frame's bracket is 3 thick; a stranger's of that name is 9.
    tag_t make_bracket(const std::string& name, const char* thickness) const {
        const tag_t bracket = create(name);
        EXP_create(bracket, "t", thickness);
        return bracket;
    }
    // The bracket's name may carry a subfolder, as in "left/bracket", while the frame lies at the
    // top of the folder. Both are closed at the end, so whatever a test opens next comes from
    // disk.
    void build_frame(const std::string& bracket) {
        add(create("frame"), make_bracket(bracket, "3"));
        save_all();
        close_all();
    }
    // A component that wasn't found keeps its occurrence, so at(0) still works and the prototype
    // comes back as NULL_TAG.
    static tag_t ask_bracket(tag_t frame) {
        return OCC_ask_prototype_of_occ(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(frame)).at(0));
    }
};

TEST_F(PartIdentity, AnUnsavedPartOfTheNameDoesNotStandInForAComponent) {
    build_frame("bracket");
    // The stranger has to exist before the frame is opened; the declarators run from left to
    // right, which gives that order.
    const tag_t stranger = make_bracket("bracket", "9"), frame = open("frame");
    // The third field is empty because the stranger stands at the very path that was expected, so
    // there is no other file to name.
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("bracket.prt"), PART_is_another, "")));
    EXPECT_EQ(ask_bracket(frame), NULL_TAG);
    // The frame is changed and saved while its component is unresolved. The reopening below then
    // shows that saving kept the reference to the bracket of thickness 3.
    EXP_create(frame, "size", "1");
    ASSERT_EQ(PART_save(frame), 0);
    // The stranger must go too, or it would still occupy the path of bracket.prt when the frame
    // looks there again.
    for (const tag_t part : {stranger, frame}) PART_close(part);
    EXPECT_EQ(value(ask_bracket(open("frame")), "t"), 3);
    EXPECT_THAT(status.entries, IsEmpty());
}

TEST_F(PartIdentity, AForeignFileIsNamedOnlyUntilItsPartHasAFile) {
    build_frame("bracket");
    const tag_t stranger = create("stranger");
    RM_create_entity(stranger, *QDS::Zelt::point({1, 2, 3}));
    ASSERT_EQ(PART_save_as(stranger, file("bracket.step")), 0);
    // With the real bracket gone, the part read from the STEP file is the one candidate for that
    // path.
    fs::remove(file("bracket.prt"));
    const tag_t bracket = open("bracket.step");
    // The frame is closed at once so that the second open below resolves its component afresh.
    PART_close(open("frame"));
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("bracket.prt"), PART_is_another, file("bracket.step"))));
    // Saving writes the part to bracket.prt. Expected file and stranger's file are then the same,
    // and the third field becomes empty.
    ASSERT_EQ(PART_save(bracket), 0);
    open("frame");
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("bracket.prt"), PART_is_another, "")));
}

TEST_F(PartIdentity, AComponentWaitsForItsFolderToComeBack) {
    fs::create_directory(file("left"));
    build_frame("left/bracket");
    // This one lies beside the frame under the same file name, which makes it the tempting
    // substitute once "left" has gone.
    make_bracket("bracket", "9");
    save_all();
    close_all();
    fs::rename(file("left"), file("away"));
    const tag_t frame = open("frame");
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("left/bracket.prt"), PART_is_another, file("bracket.prt"))));
    EXPECT_EQ(ask_bracket(frame), NULL_TAG);
    EXP_create(frame, "size", "1");
    ASSERT_EQ(PART_save(frame), 0);
    close_all();
    // The frame was saved while the folder was away, so this works only if that save kept the
    // place and identity of the missing bracket.
    fs::rename(file("away"), file("left"));
    EXPECT_EQ(value(ask_bracket(open("frame")), "t"), 3);
}

TEST_F(PartIdentity, OfTwoPartsWithOneNameAFormulaMeansTheComponent) {
    fs::create_directory(file("other"));
    make_bracket("other/bracket", "9");
    PART_part* stranger = TAG_ask<PART_part>(PART_ask_parts().at(0));
    // The part takes the name "bracket" but keeps its file in "other", so two open parts share a
    // name without sharing a file.
    stranger->SetFile("bracket", stranger->GetFile());
    const tag_t frame = create("frame");
    add(frame, make_bracket("bracket", "3"));
    EXP_create(frame, "typed", "\"bracket\"::t");
    // 3 and not 9: the bracket that is a component of the frame wins over one that is merely open.
    EXPECT_EQ(value(frame, "typed"), 3);
}

// Two machines of one family are open, each in its folder.
TEST_F(PartIdentity, OfTwoPartsWithOneNameAFormulaMeansTheOneBesideIt) {
    for (const char* folder : {"first", "second", "third"}) fs::create_directory(file(folder));
    for (const auto& [folder, thickness] : {std::pair("first", "9"), std::pair("second", "3")}) {
        const tag_t bracket = make_bracket(std::string(folder) + "/bracket", thickness);
        TAG_ask<PART_part>(bracket)->SetFile("bracket", PART_ask_filename_of_part(bracket));
    }
    // Neither bracket is a component here. "second" holds one beside the frame, "third" holds
    // none, so the bare name has a meaning in the first case and is ambiguous in the other.
    const tag_t frame = create("second/frame"), elsewhere = create("third/frame");
    EXP_generic* typed = EXP_create(frame, "typed", "\"bracket\"::t");
    EXPECT_EQ(value(frame, "typed"), 3);

    std::string reason;
    EXPECT_EQ(EXP_create(elsewhere, "typed", "\"bracket\"::t", EXP_generic::Number, {}, &reason), nullptr);
    EXPECT_THAT(reason, testing::HasSubstr("Several parts are called \"bracket\"."));
    // A full path in the quotes settles what the bare name could not.
    EXP_create(elsewhere, "chosen", "\"" + file("first/bracket.prt") + "\"::t");
    EXPECT_EQ(value(elsewhere, "chosen"), 9);

    const tag_t beside_first = create("first/frame");
    // In "first" the bare name would mean the bracket of thickness 9. To keep the value 3, the
    // copied formula has to name the file in "second" by its full path.
    ASSERT_EQ(ASSY_copy_objects({typed->tag()}, beside_first, {}, nullptr), 0);
    EXPECT_EQ(value(beside_first, "typed"), 3);  // as in the original
    EXPECT_EQ(EXP_generic_ask_exp_of_var(beside_first, "typed")->GetFormula(),
              "\"" + file("second/bracket.prt") + "\"::t");
}

TEST_F(PartIdentity, ACopyIsAnotherPartAndSoIsItsFile) {
    build_frame("bracket");
    const tag_t bracket = open("bracket");
    const std::uint64_t id = TAG_ask<PART_part>(bracket)->GetId();
    // This must be called before the part is saved under another file: the function it returns
    // restores the identity that the part had at this moment.
    const auto give_back = PART_remember_files();
    ASSERT_EQ(PART_save_as(bracket, file("copy")), 0);
    EXPECT_NE(TAG_ask<PART_part>(bracket)->GetId(), id);
    give_back();
    EXPECT_EQ(TAG_ask<PART_part>(bracket)->GetId(), id);
    close_all();
    // The copy now lies where the frame expects its bracket, with the right name but another id,
    // so it is refused.
    fs::rename(file("copy.prt"), file("bracket.prt"));
    open("frame");
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("bracket.prt"), PART_is_another, "")));
}

TEST_F(PartIdentity, CopiesThatReferToEachOtherKnowEachOther) {
    build_frame("bracket");
    // Maps a referenced file to the one that the copies shall use: bracket.prt becomes
    // bracket2.prt, anything else stays as it is.
    const auto lead = [&](const std::string& other) {
        return other == file("bracket.prt") ? file("bracket2.prt") : other;
    };
    // The frame is copied before bracket2.prt exists, so the reference written here must already
    // fit the part that the next call creates.
    ASSERT_EQ(PART_copy_file(file("frame.prt"), file("frame2.prt"), lead), 0);
    ASSERT_EQ(PART_copy_file(file("bracket.prt"), file("bracket2.prt"), lead), 0);
    EXPECT_EQ(value(ask_bracket(open("frame2")), "t"), 3);
    close_all();
    // Replaces the copy by the original. That has the same thickness but its own id, so frame2
    // must not take it for its bracket.
    fs::rename(file("bracket.prt"), file("bracket2.prt"));
    open("frame2");
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("bracket2.prt"), PART_is_another, "")));
}

TEST_F(PartIdentity, ACopyThatStandsInForAMissingPartIsTold) {
    fs::create_directory(file("library"));
    build_frame("library/bracket");
    // A plain file copy keeps the id inside, unlike PART_save_as or PART_copy_file, so it counts
    // as the same part in another place.
    fs::copy(file("library/bracket.prt"), file("bracket.prt"));
    open("frame");
    EXPECT_THAT(status.entries, IsEmpty());
    close_all();
    fs::rename(file("library"), file("away"));
    const tag_t frame = open("frame");
    EXPECT_THAT(status.entries,
                ElementsAre(FieldsAre(file("library/bracket.prt"), PART_is_elsewhere, file("bracket.prt"))));
    QDS::Part::SaveFailure outcome;
    // Saving records the place where the bracket was found, which is why the next open has nothing
    // to tell.
    ASSERT_EQ(OrvaneOpen::BasePart.Save.journalled(frame, false, false, &outcome), 0);  // the user agrees
    close_all();
    open("frame");
    EXPECT_THAT(status.entries, IsEmpty());
}

TEST_F(PartIdentity, ALibrarysPartStaysWhenTheAssemblyMovesAndACopyBesideThatIsTold) {
    for (const char* name : {"club", "library", "deeper"}) fs::create_directory(file(name));
    // The copy's path is the one it will have after the move below; nothing lies there yet.
    const std::string original = file("library/bracket.prt"), copy = file("deeper/club/bracket.prt");
    add(create("club/frame"), make_bracket("library/bracket", "3"));
    save_all();
    close_all();
    fs::copy(original, file("club/bracket.prt"));
    open("club/frame");
    EXPECT_THAT(status.entries, IsEmpty());
    close_all();

    // From deeper/club, "../library" would lead to deeper/library, which doesn't exist. A
    // reference kept merely relative to the frame would miss the original.
    fs::rename(file("club"), file("deeper/club"));
    const tag_t frame = open("deeper/club/frame");
    EXPECT_EQ(PART_ask_filename_of_part(ask_bracket(frame)), original);
    // Here the first field is the copy that was passed over and the third is the file in use.
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(copy, PART_is_unused, original)));
    QDS::Part::SaveFailure outcome;
    ASSERT_EQ(OrvaneOpen::BasePart.Save.journalled(frame, false, false, &outcome), 0);  // the user agrees
    close_all();
    open("deeper/club/frame");
    EXPECT_THAT(status.entries, IsEmpty());
}

TEST_F(PartIdentity, ACopyThatTheMovedAssemblyUsesTooIsNotToldAsUnused) {
    for (const char* name : {"club", "library"}) fs::create_directory(file(name));
    const tag_t frame = create("club/frame");
    add(frame, make_bracket("library/bracket", "3"));
    save_all();
    fs::copy(file("library/bracket.prt"), file("club/bracket.prt"));
    // The frame now uses both files, though they hold one and the same id. Each must be loaded as
    // a part of its own, so neither is an unused copy.
    add(frame, open("club/bracket"));
    save_all();
    close_all();
    fs::rename(file("club"), file("away"));
    open("away/frame");
    EXPECT_THAT(status.entries, IsEmpty());
    EXPECT_NE(PART_ask_part_of_filename(file("library/bracket.prt")), NULL_TAG);
    EXPECT_NE(PART_ask_part_of_filename(file("away/bracket.prt")), NULL_TAG);
}

TEST_F(PartIdentity, APartIsNotMissingWhereItsAssemblyHasMovedToIt) {
    for (const char* name : {"club", "group", "group/library"}) fs::create_directory(file(name));
    add(create("club/frame"), make_bracket("club/../group/library/bracket", "3"));
    save_all();
    close_all();
    fs::rename(file("club/frame.prt"), file("group/library/frame.prt"));
    // The rename above emptied the folder, as fs::remove needs. The bracket's path was typed
    // through "club" and can no longer be walked on disk.
    fs::remove(file("club"));
    EXPECT_EQ(value(ask_bracket(open("group/library/frame")), "t"), 3);
    EXPECT_THAT(status.entries, IsEmpty());
}

TEST_F(PartIdentity, APathThroughAFolderThatHasGoneStillMeansItsPlace) {
    for (const char* name : {"club", "library", "deeper"}) fs::create_directory(file(name));
    add(create("club/frame"), make_bracket("club/../library/bracket", "3"));  // as a user may type it
    save_all();
    close_all();
    // The file system can't follow "club/.." once "club" has gone, so the path must be shortened
    // by its text to library/bracket.prt.
    fs::rename(file("club"), file("deeper/club"));
    for (const PART_search_e search : {PART_as_saved, PART_from_load_directory, PART_from_search_directories}) {
        ASSY_ask_load_options().search = search;
        EXPECT_EQ(PART_ask_filename_of_part(ask_bracket(open("deeper/club/frame"))), file("library/bracket.prt"));
        EXPECT_THAT(status.entries, IsEmpty());
        close_all();
    }
}

TEST_F(PartIdentity, SavingKeepsWhatSearchFoldersHaveAndThePlaceOfWhatTheyLack) {
    for (const char* name : {"library", "empty", "moved"}) fs::create_directory(file(name));
    build_frame("bracket");
    add(open("frame"), create("bolt"));
    save_all();
    close_all();
    fs::rename(file("bracket.prt"), file("library/bracket.prt"));

    const QDS::Meanwhile options(ASSY_ask_load_options());
    // The frame's own folder is not in this list. The bracket turns up in "library", but the bolt
    // is missed although it still lies beside the frame.
    ASSY_ask_load_options() = {PART_from_search_directories, {file("empty"), file("library")}};
    const tag_t frame = open("frame");
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("empty/bolt.prt"), PART_not_found, "")));
    // The frame counts as modified because its bracket was found in a new place.
    EXPECT_THAT(PART_save_modified(PART_ask_parts_to_save()).saved, ElementsAre(frame));
    close_all();
    EXPECT_FALSE(PART_needs_saving(open("frame")));
    close_all();

    // Without search folders the saved places alone must do: the new one for the bracket, and for
    // the bolt the old one, not the empty/bolt.prt that was reported.
    ASSY_ask_load_options() = {};
    EXPECT_EQ(value(ask_bracket(open("frame")), "t"), 3);
    EXPECT_THAT(status.entries, IsEmpty());
    close_all();

    fs::rename(file("frame.prt"), file("moved/frame.prt"));  // its bolt stays behind
    ASSY_ask_load_options() = {PART_from_search_directories, {folder, file("library")}};
    open("moved/frame");
    EXPECT_THAT(status.entries, IsEmpty());
    // Stores the places as seen from "moved", so that the last open succeeds without any search
    // folders.
    save_all();
    close_all();
    ASSY_ask_load_options() = {};
    open("moved/frame");
    EXPECT_THAT(status.entries, IsEmpty());
}

TEST_F(PartIdentity, AnOpenAssemblyFindsWhatItLacksOnceTheUserNamesTheFolder) {
    fs::create_directory(file("library"));
    build_frame("bracket");
    fs::rename(file("bracket.prt"), file("library/bracket.prt"));
    const tag_t frame = open("frame");
    EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("bracket.prt"), PART_not_found, "")));
    const QDS::Meanwhile options(ASSY_ask_load_options(), {PART_from_search_directories, {file("library")}});
    // Opening a frame that is already open returns the same tag, yet looks again for the missing
    // component with the new folders.
    EXPECT_EQ(open("frame"), frame);
    EXPECT_EQ(value(ask_bracket(frame), "t"), 3);
}

TEST_F(PartIdentity, AnOlderCopyOfAComponentIsToldUntilTheAssemblyIsSavedWithIt) {
    build_frame("bracket");
    const std::string older = contents(file("bracket.prt"));
    tag_t frame = open("frame");
    set(ask_bracket(frame), "t", "4");
    save_all();
    frame = reopen("frame");
    EXPECT_THAT(status.entries, IsEmpty()) << "a newer one is what everybody wants";
    // Changing the frame gets it saved again, this time with the newer bracket as the one it
    // knows.
    EXP_create(frame, "size", "1");
    save_all();
    close_all();

    ASSERT_EQ(CFI_replace_file(file("bracket.prt"), older), 0);
    // Two rounds show that opening and closing alone doesn't silence the message. The second
    // leaves the frame open for the save below.
    for (int time = 0; time < 2; ++time) {
        frame = open("frame");
        EXPECT_THAT(status.entries, ElementsAre(FieldsAre(file("bracket.prt"), PART_is_older, "")));
        if (time == 0) close_all();
    }
    QDS::Part::SaveFailure outcome;
    ASSERT_EQ(OrvaneOpen::BasePart.Save.journalled(frame, false, false, &outcome), 0);  // the user agrees
    close_all();
    open("frame");
    EXPECT_THAT(status.entries, IsEmpty());
}

TEST_F(PartIdentity, WhatWasSavedWhileAClockWasAheadMakesNothingOlder) {
    build_frame("bracket");
    ZIP_reader bracket(file("bracket.prt"));
    ZIP_entries_t entries;
    for (const auto& [name, stats] : bracket.list()) entries[name] = bracket.read(name);
    entries["ages"].bytes = "9000000000000000";  // in the year 2255
    ASSERT_EQ(CFI_replace_file(file("bracket.prt"), ZIP_pack(entries)), 0);
    // The frame is saved with a bracket whose age lies far in the future.
    EXP_create(open("frame"), "size", "1");
    save_all();
    close_all();

    // Saved by today's clock, the bracket gets an earlier time than the one the frame met. A plain
    // comparison would call it older.
    EXP_create(open("bracket"), "size", "1");
    save_all();
    close_all();
    open("frame");
    EXPECT_THAT(status.entries, IsEmpty());
}

TEST_F(PartIdentity, ThePartLibraryIsSearchedLastHoweverOneSearches) {
    // Quotes, a semicolon and a line break in the folder's name test whether the written search
    // options can be read back unharmed.
    const std::string library = file("our \"library\";\nparts"), away = file("away");
    for (const std::string& folder : {library, away}) fs::create_directory(folder);
    build_frame("bracket");
    fs::rename(file("bracket.prt"), library + "/bracket.prt");
    const QDS::Meanwhile options(ASSY_ask_load_options());
    // Closes without saving, so the frame on disk keeps its outdated place and each call starts
    // from the same state.
    const auto find = [&] {
        const tag_t frame = open("frame");
        EXPECT_THAT(status.entries, IsEmpty());
        EXPECT_TRUE(PART_needs_saving(frame)) << "or the next session wouldn't find it";
        const std::string found = PART_ask_filename_of_part(ask_bracket(frame));
        close_all();
        return found;
    };
    for (const PART_search_e search : {PART_as_saved, PART_from_load_directory, PART_from_search_directories}) {
        // "away" is still empty, so each way of searching has to fall through to the library.
        ASSY_ask_load_options() = {search, {away}, library};
        EXPECT_EQ(find(), library + "/bracket.prt");

        const std::string for_translators = PART_write_search();
        ASSY_ask_load_options() = {};
        PART_read_search(for_translators);
        EXPECT_EQ(ASSY_ask_load_options().search, search);
        EXPECT_EQ(find(), library + "/bracket.prt");
    }
    // Now both folders have the bracket, and the search folder comes before the library.
    fs::copy_file(library + "/bracket.prt", away + "/bracket.prt");
    EXPECT_EQ(find(), away + "/bracket.prt");

    ASSY_ask_load_options().search = PART_from_load_directory;
    make_bracket("bracket", "9");  // another part of that name beside the frame
    save_all();
    close_all();
    // The stranger beside the frame is refused for its id, and the search goes on to the library
    // instead of ending with a message.
    EXPECT_EQ(find(), library + "/bracket.prt");
}

}  // namespace
