// An assembly was saved under another name, and a part taken out of the new one: in the first it has all that it had.
#include "modelstore/exp_interpart.h"
#include "scriptrec/xforms.h"
#include "spacework/so.h"
#include "spacework/so_values.h"
#include "tests/support/two_parts.h"
#include "undoledger/undo.h"

using namespace QDS;
namespace fs = std::filesystem;

namespace {

class LeftAssembly : public TwoParts {
protected:
    LeftAssembly() {
        EXP_create(assembly, "gap", "3");
        link("Block body");
        EXP_create(target, "twice", "\"assembly\"::gap * 2");
        tag_t xform = NULL_TAG;
        EXPECT_EQ(OrvaneOpen::XformCollection.CreateOccurrenceTransform(target, picked("Block body"),
                                                                        SO_within_modeling, false, nullptr, &xform),
                  0);
        SO_set_internal(xform, false);
        place = TAG_ask<PART_member>(xform)->GetNumber();
        EXPECT_EQ(UPDATE_do_update(), 0);
        save_all();
    }
    static void save_all() {
        for (const tag_t open : PART_ask_parts()) EXPECT_EQ(PART_save(open), 0);
    }
    void save_assembly_as(const char* name) {
        ASSERT_EQ(PART_save_as(assembly, file(name)), 0);
        save_all();
    }
    void take_out_target() const {
        UNDO_change change("Delete");
        UPDATE_log_entity_to_delete(OCC_ask_instance_of_part_occ(target_component));
        EXPECT_EQ(UPDATE_do_update(), 0);
        change.keep();
    }
    void close_and_open(const char* name) {
        save_and_close_all();
        assembly = open(name);
        source = part = PART_ask_part_of_filename(file("source"));
        target = PART_ask_part_of_filename(file("target"));
    }
    // By its link, its formula and its transform.
    void expect_target_follows(tag_t wanted) const {
        const EXTRACT_link* link = IP_ask_links_of_part(target).at(0);
        EXPECT_EQ(link->GetStatusText(), "Up to Date");
        EXPECT_EQ(link->GetXform()->GetContextAssembly(), wanted);
        EXPECT_EQ(link->GetSourcePart(), source);
        EXP_generic* const gap = EXP_generic_ask_exp_of_var(wanted, "gap");
        const std::string former = gap->GetFormula();
        EXPECT_TRUE(EXP_edit(gap, "7"));
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(std::get<Formula::Number>(EXP_ask_value_of_exp_str(target, "twice")).value, 14);
        EXPECT_TRUE(EXP_edit(gap, former));

        const tag_t component = OCC_ask_occs_of_part_in_assy(source, wanted).at(0);
        const Math::Transform stands = OCC_ask_transform_of_occurrence(component);
        OCC_set_place(component, {{0, 0, 80}});  // the target stands at 50
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(XFORM_ask_value(PART_ask_member(target, place)).origin.z, 30, 1e-9);
        OCC_set_place(component, stands);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }

    int place = 0;  // the number of a transform from the source to the target
};

TEST_F(LeftAssembly, FollowsTheFirstOneAgain) {
    save_assembly_as("second");
    take_out_target();
    close_and_open("assembly");
    expect_target_follows(assembly);
    save_and_close_all();
    target = open("target");  // which is in no other any more
    EXPECT_EQ(IP_ask_links_of_part(target).at(0)->GetXform()->GetContextAssembly(),
              PART_ask_part_of_filename(file("assembly")));
}

TEST_F(LeftAssembly, WithASourceThatWasSavedUnderAnotherNameToo) {
    ASSERT_EQ(PART_save_as(source, file("other source")), 0);
    save_assembly_as("second");
    take_out_target();
    close_and_open("assembly");
    expect_target_follows(assembly);
}

TEST_F(LeftAssembly, StaysWhereTheFirstOneLacksWhatItFollows) {
    ASSERT_EQ(PART_save_as(source, file("other source")), 0);
    make("Block", {}, {{"depth", 5}, {"height", 5}, {"width", 5}}, "New");
    ASSERT_EQ(UPDATE_do_update(), 0);
    link("New body");
    save_assembly_as("second");
    take_out_target();
    close_and_open("assembly");
    for (const EXTRACT_link* link : IP_ask_links_of_part(target)) {
        EXPECT_EQ(link->GetStatusText(), "Newly Broken (Assembly Changed)");
        EXPECT_EQ(link->GetSourceFile(), file("other source"));
    }
}

// As to compare both.
TEST_F(LeftAssembly, AFormulaOnTheOtherOneStays) {
    save_assembly_as("second");
    take_out_target();
    close_and_open("assembly");
    open("second");
    EXP_create(target, "theirs", "\"second\"::gap * 3");
    ASSERT_EQ(UPDATE_do_update(), 0);
    close_and_open("second");
    EXP_generic* const gap = EXP_generic_ask_exp_of_var(assembly, "gap");
    assembly = open("assembly");
    EXPECT_TRUE(EXP_edit(gap, "7"));
    EXPECT_EQ(UPDATE_do_update(), 0);
    target = PART_ask_part_of_filename(file("target"));
    EXPECT_EQ(std::get<Formula::Number>(EXP_ask_value_of_exp_str(target, "theirs")).value, 21);
    EXPECT_EQ(std::get<Formula::Number>(EXP_ask_value_of_exp_str(target, "twice")).value, 6);
    UPDATE_log_entity_to_delete(gap->tag());  // nor does it take the first one's in its place
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(EXP_has_broken_link(EXP_generic_ask_exp_of_var(target, "theirs")));
}

TEST_F(LeftAssembly, WhereBothAreOpenUndoBringsItBack) {
    save_assembly_as("second");
    const tag_t first = open("assembly"), second = assembly;
    expect_target_follows(second);
    take_out_target();
    expect_target_follows(first);
    UNDO_undo_latest();
    expect_target_follows(second);
}

TEST_F(LeftAssembly, FollowsTheFirstOneAgainWhenTheOtherFileIsThrownAway) {
    save_assembly_as("second");
    save_and_close_all();
    fs::remove(file("second"));
    close_and_open("assembly");
    expect_target_follows(assembly);
}

TEST_F(LeftAssembly, FollowsAFileThatWasRenamed) {
    save_and_close_all();
    fs::rename(file("assembly"), file("renamed"));
    close_and_open("renamed");
    expect_target_follows(assembly);
}

}  // namespace
