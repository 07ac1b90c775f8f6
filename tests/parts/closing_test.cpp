// What closes with a part, and what another session has saved by the time that it is there again.
#include "modelstore/part_close.h"

#include "modelstore/exp_interpart.h"
#include "modelstore/part_facts.h"
#include "tests/parts/folder.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

// The cart uses axle and wheel, the axle uses the pin, and `other` uses the wheel too. The axle's
// bore also follows the source's size, a tie by formula rather than by component.
class Closing : public PartFolder {
protected:
    Closing() {
        EXP_create(pin, "length", "3");
        add(cart, axle);
        add(axle, pin);
        add(cart, wheel);
        add(other, wheel);
        EXP_create(axle, "bore", "\"source\"::size");
    }
    // Another session saves a longer pin while this one has the part closed or unchanged.
    void let_colleague_save_pin() {
        // Keeps the file with length 3, saves one with length 8, remembers that in `theirs` and
        // puts the first back. A test later writes `theirs` to the file at the moment when the
        // colleague is meant to have saved.
        save_all();
        const std::string ours = contents(file("pin.prt"));
        set(pin, "length", "8");
        ASSERT_EQ(PART_save(pin), 0);
        theirs = contents(file("pin.prt"));
        ASSERT_EQ(CFI_replace_file(file("pin.prt"), ours), 0);
        close_all();
    }
    double ask_length() const { return value(PART_ask_part_of_filename(file("pin.prt")), "length"); }

    const tag_t source = make_source(), cart = create("cart"), axle = create("axle"), pin = create("pin"),
                wheel = create("wheel"), other = create("other");
    std::string theirs;

private:
    tag_t make_source() const {
        const tag_t part = create("source");
        EXP_create(part, "size", "1");
        return part;
    }
};

TEST_F(Closing, TakesAlongWhatWasOpenedForThePartAlone) {
    // The wheel stays because `other` uses it. The source goes, as nothing but the axle's formula
    // needs it.
    EXPECT_THAT(PART_ask_parts_to_close(cart), UnorderedElementsAre(cart, axle, pin, source));
    // A part that has been displayed by itself no longer counts as opened just for the cart.
    CONTEXT_set_root_part(pin);
    CONTEXT_set_root_part(cart);
    EXPECT_THAT(PART_ask_parts_to_close(cart), UnorderedElementsAre(cart, axle, source));
    add(other, axle);  // which keeps what it uses
    EXPECT_THAT(PART_ask_parts_to_close(cart), ElementsAre(cart));

    UNDO_QD_set_mark(UNDO_visible, "Close");
    PART_close_with_components(other);
    PART_close_with_components(cart);
    EXPECT_THAT(PART_ask_parts(), ElementsAre(pin));
    UNDO_undo_latest();
    // One undo brings back both closings, with all six parts.
    EXPECT_EQ(PART_ask_num_parts(), 6);
}

TEST_F(Closing, AnAssemblyOpensWithWhatOthersHaveSavedMeanwhile) {
    let_colleague_save_pin();
    open("axle");
    ASSERT_EQ(CFI_replace_file(file("pin.prt"), theirs), 0);
    // A new file alone changes nothing in the session. Opening the cart is what looks at the pin's
    // file again.
    EXPECT_EQ(ask_length(), 3);
    const tag_t opened = open("cart");
    EXPECT_EQ(ask_length(), 8);
    EXPECT_EQ(OCC_ask_parts_in_assembly(opened).size(), 4u);
    // Taking over the newer version is no change of the user's.
    for (const tag_t part : PART_ask_parts()) EXPECT_FALSE(PART_ask_modified(part));

    set(PART_ask_part_of_filename(file("pin.prt")), "length", "5");
    EXPECT_EQ(BASE_open_part(file("pin"), nullptr, &status), PART_already_open) << "own changes stay";
}

TEST_F(Closing, OpeningAgainBringsWhatOthersHaveSavedOfTheComponents) {
    let_colleague_save_pin();
    const tag_t opened = open("cart");
    // Nothing is newer on disk yet, so opening again has nothing to do. Once the pin's file is
    // replaced it succeeds, and the cart keeps its tag.
    EXPECT_EQ(BASE_open_part(file("cart"), nullptr, &status), PART_already_open);
    ASSERT_EQ(CFI_replace_file(file("pin.prt"), theirs), 0);
    EXPECT_EQ(open("cart"), opened);
    EXPECT_EQ(ask_length(), 8);
    EXPECT_EQ(OCC_ask_parts_in_assembly(opened).size(), 4u);
}

TEST_F(Closing, SavingWritesWhatHasFollowedAnotherPartAtOpening) {
    save_all();
    set(source, "size", "5");
    ASSERT_EQ(PART_save(source), 0);
    // The axle's file still holds a bore of 1, while the source's file now says 5.
    close_all();
    const tag_t opened = open("axle");
    EXPECT_EQ(value(opened, "bore"), 5);
    EXPECT_FALSE(PART_ask_modified(opened));
    PART_facts(opened).read_only = true;
    // The part differs from its file only by following the source, so a read-only one is passed
    // over without complaint. Where it can be written, it is saved once, after which nothing is
    // left to do.
    EXPECT_THAT(PART_save_modified({opened}).failed, testing::IsEmpty()) << "nobody has changed it";
    PART_facts(opened).read_only = false;
    EXPECT_THAT(PART_save_modified({opened}).saved, ElementsAre(opened));
    EXPECT_THAT(PART_save_modified({opened}).saved, testing::IsEmpty());
}

TEST_F(Closing, UndoingItFindsWhatOthersHaveSavedMeanwhile) {
    let_colleague_save_pin();
    open("pin");
    UNDO_QD_set_mark(UNDO_visible, "Edit");
    set(CONTEXT_ask_root_part(), "length", "4");
    ASSERT_EQ(PART_save(CONTEXT_ask_root_part()), 0);
    UNDO_QD_set_mark(UNDO_visible, "Close");
    PART_close(CONTEXT_ask_root_part());
    // The file now has length 8, while the session knew 3 and 4. Undoing the close reads the file,
    // so 8 appears.
    ASSERT_EQ(CFI_replace_file(file("pin.prt"), theirs), 0);
    EXPECT_EQ(UNDO_undo_latest(), "Close");
    EXPECT_EQ(value(CONTEXT_ask_root_part(), "length"), 8);
    EXPECT_FALSE(PART_ask_modified(CONTEXT_ask_root_part()));

    EXPECT_EQ(UNDO_undo_latest(), "Edit");  // that was of the former version, which replaces none unasked
    EXPECT_EQ(value(CONTEXT_ask_root_part(), "length"), 3);
    // The value 3 comes from an earlier version than the file, and saving it would overwrite the
    // colleague's work.
    EXPECT_EQ(PART_save(CONTEXT_ask_root_part()), PART_out_of_step);
}

TEST_F(Closing, TellsOnceThatTheLastPartCloses) {
    // The callback is a plain function pointer, so its lambda can't capture anything. A static
    // list outlives the test and has to be cleared.
    static std::vector<int> left;
    left.clear();
    auto* listener = CALLBACK_add_function(
        CALLBACK_add_reason("PART_pre_part_close_all_reason"),
        [](int, void*, void*) -> void* {
            left.push_back(PART_ask_num_parts());
            return nullptr;
        },
        nullptr);
    UNDO_QD_set_mark(UNDO_visible, "Close");
    close_all();
    UNDO_undo_latest();
    // The callback runs while the last part is still there, hence 1, and neither the other
    // closings nor the undo call it.
    EXPECT_THAT(left, ElementsAre(1));
    // Other parts remain open after this one, so it adds no entry. The second comes from
    // close_all().
    PART_close(pin);
    close_all();
    CALLBACK_remove_function(listener);
    EXPECT_THAT(left, ElementsAre(1, 1));
}

}  // namespace
