// Images of a made-up screen: saved, compared and shown.
#include <gmock/gmock.h>

#include <numeric>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/fm.h"
#include "corebase/machine.h"
#include "corebase/sm.h"
#include "qdutilsint/image_tests/drivertest.h"
#include "qdutilsint/image_tests/gat_imx.h"
#include "qdutilsint/image_tests/imx.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/message.h"

using testing::HasSubstr;
using testing::internal::CaptureStdout;
using testing::internal::GetCapturedStdout;

namespace {

constexpr unsigned black = 0, grey = 0x808080, white = 0xffffff;

// What the made-up driver captures and what it was last asked to show. The number of pixels has to
// be width * height, 40 * 20 = 800 at first.
struct Screen {
    int width = 40, height = 20;
    std::vector<unsigned> pixels = std::vector<unsigned>(800, grey);
    int answer = 0;                 // of the driver's capture
    std::vector<unsigned> shown{};  // last
    int endings = 0;                // of what was shown
};
// Global because the driver consists of plain functions that are given no context.
Screen screen;

int capture(IMX_data_store_t** image) {
    // A failing capture hands out no image, only its code.
    if (screen.answer) return screen.answer;
    // The pixels and the record around them are separate SM blocks, both left to the caller. A
    // pixel takes 4 bytes although the depth is 24.
    auto* pixels = SM_alloc_array<unsigned>(screen.pixels.size());
    std::ranges::copy(screen.pixels, pixels);
    *image = new (SM_alloc(sizeof(IMX_data_store_t)))
        IMX_data_store_t{.byte_order = MACH_ask_local_byte_order(),
                         .capture_info = 7,
                         .depth = 24,
                         .width = screen.width,
                         .height = screen.height,
                         .data_size = static_cast<int>(4 * screen.pixels.size()),
                         .pixels = pixels};
    return 0;
}
// Copies the pixels, so that they can be compared after the image is gone. The 5 is an arbitrary
// answer that has to come back from the show functions.
int display(IMX_data_store_t* image) {
    screen.shown.assign(image->pixels, image->pixels + std::size_t(image->width) * image->height);
    return 5;
}

class ImageTests : public testing::Test {
protected:
    ImageTests() {
        // The files are named without a directory, so this is where they end up.
        CFI_set_default_directory(CFI_ask_temporary_directory());
        IMX__interface_s driver{.capture = capture,
                                .display = display,
                                .after_display = [](IMX_data_store_t*) { return 0; },
                                .end_display = [](IMX_data_store_t*) { ++screen.endings; }};
        IMX__register_interface(&driver);
        ENV_set_variable("GAT_OUTPUT", "STDOUT");
        // Comes after the variable is set, because the output is chosen here.
        GAT_imx_init();
    }
    ~ImageTests() override {
        for (const char* name : {"GAT_OUTPUT", "GAT_LOGFILE", "GAT_SAVE_BAD_IMAGE", "GDAT_IMAGE_OP"})
            ENV_set_variable(name, nullptr);
    }
    // Changes the size and the pixels together and turns the whole screen grey.
    static void resize(int width, int height) {
        screen.width = width;
        screen.height = height;
        screen.pixels.assign(std::size_t(width) * height, grey);
    }
    // Gives 0 for a match, a negative number if no comparison is possible, and otherwise the
    // number of differing pixels. The tolerance is in percent.
    static int compare(bool filtered, float tolerance = 0) { return GAT_compare_image(name, tolerance, filtered); }
    // A writable array, since the functions take a plain char pointer.
    static inline char name[] = "reference";
};

// ---- Comparing ----
TEST_F(ImageTests, CountThePixelsThatDiffer) {
    ASSERT_EQ(GAT_save_image(name, true), 0);
    EXPECT_EQ(compare(false), 0);
    for (int i = 0; i < 9; ++i) screen.pixels[i * 40] = white;  // 8 are 1% of 800
    // Over the tolerance the full count of 9 is returned, not just the excess. With 8 pixels the
    // limit is met exactly, which still counts as a match.
    EXPECT_EQ(compare(false, 1), 9);
    screen.pixels[0] = grey;
    EXPECT_EQ(compare(false, 1), 0);
    EXPECT_EQ(compare(false), 8);
    screen.pixels.assign(800, grey + 0x3f);  // blue up to a sixth of 3 * 0x80 = 0x40 more
    EXPECT_EQ(compare(false), 0);
    // 0x41 is 65, one more than the limit of 64, so every pixel differs.
    screen.pixels.assign(800, grey + 0x41);
    EXPECT_EQ(compare(false), 800);
}

TEST_F(ImageTests, CountTheirBackgroundForNothing) {
    std::fill_n(screen.pixels.begin(), 400, 0x010101);  // as good as black
    ASSERT_EQ(GAT_save_image(name, true), 0);
    std::fill_n(screen.pixels.rbegin(), 4, white);  // 1% of the other 400
    EXPECT_EQ(compare(false, 1), 0);
    // The fifth differing pixel passes the limit of 4. If the dark half counted too, 8 would be
    // allowed and the answer would be 0.
    screen.pixels[400] = white;
    EXPECT_EQ(compare(false, 1), 5);
}

TEST_F(ImageTests, LookAroundAPixelWhenFiltered) {
    ASSERT_EQ(GAT_save_image(name, true), 0);
    // Row 10, column 10, away from the edges, so the pixel has neighbours on all sides. They are
    // unchanged and outweigh it: 381 stands against 1408, and half of that is 704.
    screen.pixels[10 * 40 + 10] = white;
    EXPECT_EQ(compare(false), 1);
    EXPECT_EQ(compare(true), 0);  // 3 * 0x7f of 11 * 0x80 is less than half of it
    // Now the neighbours differ as well, so filtering hides nothing.
    screen.pixels.assign(800, black);
    EXPECT_EQ(compare(true), 800);
}

TEST_F(ImageTests, TakeSizesThatDifferALittle) {
    // The reference is 40 by 20. Up to 10 more or less in either direction is accepted; 51 wide
    // and 9 high are each off by 11.
    constexpr struct {
        int width, height, result;
    } cases[] = {{40, 20, 0}, {50, 30, 0}, {30, 10, 0}, {51, 20, -2}, {40, 9, -2}};
    std::iota(screen.pixels.begin(), screen.pixels.end(), 0x808000);  // no row is like the next
    ASSERT_EQ(GAT_save_image(name, true), 0);
    for (const auto& [width, height, result] : cases) {
        resize(width, height);
        // The value depends on the place and uses 40 whatever the width is, so the common area
        // matches the reference. Reading rows with the wrong width would bring up differences.
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) screen.pixels[y * width + x] = 0x808000 + y * 40 + x;
        EXPECT_EQ(compare(false), result) << width << " by " << height;
    }
}

TEST_F(ImageTests, ShowWhereTheyDiffer) {
    ASSERT_EQ(GAT_save_image(name, true), 0);
    // The second pixel of the second row. The difference image is white there and black where the
    // images agree.
    screen.pixels[41] = white;
    const UI_script user{{"Image Pause", {"press OK"}}, {"Image Pause", {"press OK"}}};
    EXPECT_EQ(GAT_show_diff(name), 5);
    std::vector<unsigned> difference(800, black);
    difference[41] = white;
    EXPECT_EQ(screen.shown, difference);
    EXPECT_EQ(GAT_show_old(name), 5);
    EXPECT_EQ(screen.shown, std::vector<unsigned>(800, grey));
    EXPECT_EQ(screen.endings, 2);
    // Too wide to be compared, so 1 is returned and no further dialog opens; the script has just
    // two.
    resize(60, 20);
    EXPECT_EQ(GAT_show_diff(name), 1);
}

// ---- Files ----
TEST_F(ImageTests, AreReadFromMachinesOfTheOtherByteOrder) {
    // Neighbouring pixels get different values, so that bytes left in the wrong order would show.
    std::iota(screen.pixels.begin(), screen.pixels.end(), 0x123400);
    ASSERT_EQ(GAT_save_image(name, true), 0);
    auto records = FM_read_file(name).value();
    ASSERT_EQ(records.size(), 11);
    // Record 0 tells the byte order, and flipping its lowest bit claims the other one. The words
    // in the other records are then reversed to fit, and the reader has to undo that.
    records[0][0] ^= 1;
    for (std::size_t i = 1; i < records.size(); ++i)
        for (std::size_t word = 0; word < records[i].size(); word += 4)
            std::reverse(records[i].begin() + word, records[i].begin() + word + 4);
    ASSERT_EQ(FM_write_file(name, records), 0);
    EXPECT_EQ(compare(false), 0);
}

TEST_F(ImageTests, KeepWhatCannotBeCompressed) {
    resize(2000, 1300);  // more than 10,000,000 bytes
    ASSERT_EQ(GAT_save_image(name, true), 0);
    // 10,400,000 bytes are over the limit, so the pixels are stored as they are, 4 bytes each.
    EXPECT_EQ(FM_read_file(name)->back().size(), 2000 * 1300 * 4);
    const UI_script user{{"Image Pause", {"press OK"}}};
    EXPECT_EQ(GAT_show_old(name), 5);
    EXPECT_TRUE(screen.shown == screen.pixels);
    resize(40, 20);
    ASSERT_EQ(GAT_save_image(name, true), 0);
    // 800 equal pixels need 800 / 128 = 6.25 runs, hence 7, of 4 bytes each.
    EXPECT_EQ(FM_read_file(name)->back().size(), 7 * 4);  // runs of 128 pixels
}

TEST_F(ImageTests, RefuseDamagedFiles) {
    // The places of the records in the file. The enumerators from width on are used as indexes, so
    // their values have to match the file.
    enum { compressed = 4, width = 7, height = 8, size = 9, pixels = 10 };
    // The bytes of an int in the machine's own order, as the file keeps them.
    const auto number = [](int value) { return std::string(reinterpret_cast<const char*>(&value), sizeof value); };
    // One record is spoiled at a time. 41 * 20 is more than the 800 pixels stored, INT_MAX * 20
    // doesn't fit an int, and "12345" isn't the length of an int. The good pixel record has 28
    // bytes, so 27 are cut short, while the last case has the right length and must fail by its
    // contents.
    const struct {
        int record;
        std::string contents;
    } cases[] = {{width, number(0)},
                 {width, number(41)},
                 {width, number(INT_MAX)},
                 {height, number(-20)},
                 {compressed, number(0)},
                 {size, number(4)},
                 {size, "12345"},
                 {pixels, ""},
                 {pixels, number(0)},
                 {pixels, std::string(27, 1)},
                 {pixels, std::string(28, -1)}};
    ASSERT_EQ(GAT_save_image(name, true), 0);
    const auto good = FM_read_file(name).value();
    for (const auto& [record, contents] : cases) {
        // Starts from the good records each time, so that a case can't fail because of an earlier
        // one.
        auto records = good;
        records[record] = contents;
        ASSERT_EQ(FM_write_file(name, records), 0);
        EXPECT_EQ(GAT_show_old(name), -1) << record;
    }
    std::string bytes;
    ASSERT_EQ(FM_write_file(name, good), 0);
    ASSERT_EQ(CFI_read_file(name, &bytes), 0);
    // Nothing at all, less than one number, and everything but the last byte.
    for (const std::size_t length : {std::size_t{0}, std::size_t{3}, bytes.size() - 1}) {
        ASSERT_EQ(CFI_replace_file(name, bytes.substr(0, length)), 0);
        EXPECT_EQ(GAT_show_old(name), -1) << length;
    }
}

// ---- Sequences ----
TEST_F(ImageTests, NumberTheirFiles) {
    void* sequence = nullptr;
    // A name of 4000 characters isn't used; the files are called gat_image instead. The count
    // starts at 99 to show that it goes on to three digits.
    ASSERT_EQ(GAT_create_save_sequence(&sequence, std::string(4000, 'x').data(), 99, true), 0);
    EXPECT_EQ(GAT_do_sequence_operation(sequence, true), 0);
    EXPECT_STREQ(GAT_extract_image_name(sequence), "gat_image99");
    EXPECT_EQ(GAT_do_sequence_operation(sequence, true), 0);
    EXPECT_STREQ(GAT_extract_image_name(sequence), "gat_image100");
    // 0 means that the file exists.
    EXPECT_EQ(CFI_ask_file_exist("gat_image100"), 0);

    CaptureStdout();
    // Only the parts named by the flags are changed: the operation, the name and the count.
    GAT_update_sequence(sequence, GAT_operation | GAT_image_name | GAT_image_count, TEST, name, 1, true, 0);
    EXPECT_EQ(GAT_do_sequence_operation(sequence, true), -1);
    screen.answer = 3;
    // Without counting the name is used as it is, so "reference" appears instead of "reference01".
    // The driver's code 3 is passed on.
    EXPECT_EQ(GAT_do_sequence_operation(sequence, false), 3);
    EXPECT_EQ(GetCapturedStdout(),
              "\n------- TEST -----------\nTesting image 'reference01'\nInvalid Test \n"
              "\n------- TEST -----------\nTesting image 'reference'\nInvalid Test \n");
    EXPECT_EQ(GAT_delete_sequence(sequence), 0);
    EXPECT_EQ(GAT_delete_sequence(nullptr), 1);
}

TEST_F(ImageTests, KeepAPictureThatFails) {
    ENV_set_variable("GAT_SAVE_BAD_IMAGE", "TRUE");
    ASSERT_EQ(GAT_save_image(name, true), 0);
    EXPECT_EQ(compare(false), 0);
    // The new picture is written only when a comparison fails, so after a match there is no such
    // file.
    EXPECT_NE(CFI_ask_file_exist("reference.new"), 0);
    screen.pixels[0] = white;
    EXPECT_EQ(compare(false), 1);
    // The kept file shows the failing screen, so comparing it with that same screen finds no
    // difference.
    EXPECT_EQ(GAT_compare_image(std::string("reference.new").data(), 0, false), 0);
}

TEST_F(ImageTests, ReportToALogOrABuffer) {
    void* sequence = nullptr;
    GAT_create_show_sequence(&sequence, name, 1, SHOW);
    GAT_update_sequence(sequence, GAT_operation, NOOP, nullptr, 0, true, 0);
    ENV_set_variable("GAT_OUTPUT", "LOGFILE");
    // The directory doesn't exist, so the log can't be opened and the reports go to a buffer.
    ENV_set_variable("GAT_LOGFILE", "missing/images.log");
    CaptureStdout();
    GAT_imx_init();
    EXPECT_THAT(GetCapturedStdout(), HasSubstr("can't open logfile 'missing/images.log'"));
    CaptureStdout();
    for (int i = 0; i < 200; ++i) GAT_do_sequence_operation(sequence, false);  // 37 bytes each, 7400 in all
    // The warning appears once, so 7400 bytes overfill the buffer a single time and reporting goes
    // on after it is emptied.
    EXPECT_EQ(GetCapturedStdout(), "WARNING(gat_imx):Reseting GAT buffer \n");

    ENV_set_variable("GAT_LOGFILE", "images.log");
    GAT_imx_init();
    GAT_do_sequence_operation(sequence, false);
    std::string log;
    ASSERT_EQ(CFI_read_file("images.log", &log), 0);
    // Only the report made since the log was opened is in it; what the buffer held isn't written
    // later.
    EXPECT_EQ(log, "\n------- NOOP -----------\nNoop image\n");
    GAT_delete_sequence(sequence);
}

// ---- The dialog ----
TEST_F(ImageTests, AreRunByHand) {
    // Preselects saving when the dialog first opens.
    ENV_set_variable("GDAT_IMAGE_OP", "SAVE");
    // Opens the dialog, works through the steps and returns what the status area says afterwards.
    const auto open = [](std::vector<UI_script::Step> steps) {
        const UI_script user{{"Image Comparison Tools", std::move(steps)}};
        showDriverTesting(0, nullptr, nullptr);
        return MT_ask_status_area();
    };
    const auto shows = [](std::string text) {
        return [=] { EXPECT_THAT(testing::PrintToString(UI_show()), HasSubstr(text)); };
    };
    EXPECT_EQ(open({shows("[Save Image]"), shows("gat_image"), "press Enable Image Count", "press Apply"}),
              "Save Successful - gat_image01");
    // The count is put back to 1 so that the picture just saved is compared. The option is set
    // only here and still holds for the next comparison.
    EXPECT_EQ(open({"set Option Image Comparison", "set Image Sequence Count 1", "press Apply"}),
              "Images Match - gat_image01");
    screen.pixels[0] = white;
    EXPECT_EQ(open({"set Image Sequence Count 1", "press Apply"}),
              "Image Comparison - 1 pixels are different - gat_image01");
    // Neither cancelling nor resetting may keep the tolerance: both times the next dialog shows 0.
    open({"set Image Tolerance (%) 2", "press Cancel"});
    open({shows("Image Tolerance (%): 0"), "set Image Tolerance (%) 3", "press Reset"});
    open({shows("Image Tolerance (%): 0"), "press Cancel"});

    // There is no such picture, so Apply has to bring up the second dialog.
    const UI_script user{{"Image Comparison Tools", {"set Image File Name nowhere", "press Apply"}},
                         {"Invalid Test", {"press OK"}}};
    showDriverTesting(0, nullptr, nullptr);
}

}  // namespace
