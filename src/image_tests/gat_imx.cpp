/*
 * Captures, stores, compares and shows test images, singly or through a sequence that holds the
 * operation, name, count and tolerance. For a sequence, run() settles the image name, raises the
 * count and calls the helper for the operation, whose Outcome keeps a failure apart from a result
 * code. The GAT_ functions at the end offer this to outside callers through opaque handles and int
 * codes. A handle comes from a create function, can be updated and run repeatedly, and ends with
 * GAT_delete_sequence().
 */
#include "qdutilsint/image_tests/gat_imx.h"

#include "corebase/env.h"
#include "corebase/l10n.h"
#include "corebase/text.h"
#include "src/image_tests/image.h"
#include "src/image_tests/messages.h"
#include "src/image_tests/sequence.h"
#include "widgetry/dialogs/message.h"

namespace QDS::image_tests {

// ---- Names ----
bool is_short_enough(std::string_view image_name) {
    constexpr std::size_t most_bytes = 3469, most_characters = 1156;
    // The cut name equals the original only if it keeps within both limits.
    return STR_cut(image_name, most_bytes, most_characters) == image_name;
}
static bool is_image_name(const char* name) { return name && *name && is_short_enough(name); }

// ---- Operations on one image ----
static Outcome answer(int error) { return {error, error != 0}; }

static Outcome save(const std::string& name) {
    Image image;
    if (const int error = capture(&image)) return answer(error);
    return answer(write_image(*image, true, name));
}

static Outcome compare(const std::string& name, float tolerance, bool filtered) {
    constexpr unsigned pixel_alone = 0, farthest_neighbours = 2;
    Image captured, stored;
    if (const int error = capture(&captured)) return answer(error);
    if (const int error = read_image(name, &stored)) return answer(error);
    // The errors above come back with failed set, but this result is a finding: 0 is a match, a
    // negative value a difference in size and a positive one the number of differing pixels.
    const int result =
        IMX_compare_image(captured.get(), stored.get(), tolerance, filtered ? farthest_neighbours : pixel_alone);
    // On a mismatch, and only with the variable set to TRUE, the captured image is kept as "x.new"
    // for an image "x". If that write fails, there is a warning and the result stays.
    if (result && System::EnvironmentVariable("GAT_SAVE_BAD_IMAGE").HasValue("TRUE") &&
        write_image(*captured, true, name + ".new"))
        warn("Can't save image '" + name + ".new'\n");
    return {result};
}

static void pause() { mtMessage(nat110("Image Pause"), {nat110("Done with image ?")}); }

static Outcome show(IMX_data_store_t* image) {
    const IMX__interface_s& driver = ask_driver();
    // A driver without display(), or one that returns 0, gives -1 with failed set. On success the
    // code is the nonzero value from display(), so 0 doesn't mean success here as it does for
    // saving.
    const int shown = driver.display ? driver.display(image) : 0;
    if (!shown) return answer(-1);
    // The message box holds the image on screen when after_display() returns 0, so it has to come
    // before end_display().
    if (driver.after_display && driver.after_display(image) == 0) pause();
    if (driver.end_display) driver.end_display(image);
    return {shown};
}
static Outcome show_old(const std::string& name) {
    Image stored;
    if (const int error = read_image(name, &stored)) return answer(error);
    return show(stored.get());
}
static Outcome show_difference(const std::string& name) {
    Image captured, stored, difference;
    if (const int error = capture(&captured)) return answer(error);
    if (const int error = read_image(name, &stored)) return answer(error);
    if (const int error = make_difference(*captured, *stored, &difference)) return answer(error);
    return show(difference.get());
}

// ---- Sequences ----
GAT_sequence_t* create_sequence(GAT_operations_t operation, const char* name, int count, float tolerance) {
    // A null, empty or overlong name doesn't make the creation fail: the usual name takes its
    // place, with a warning. The caller owns the new sequence.
    const bool is_good = is_image_name(name);
    if (!is_good) warn("GDAT image name too long ... using default value. \n");
    return new GAT_sequence_t{.operation = operation,
                              .image_name = is_good ? name : usual_image_name,
                              .image_count = count,
                              .tolerance = tolerance};
}

static void report_comparison(const std::string& kind, const Outcome& outcome) {
    // Has to come first, since code is then an error and would otherwise be reported as a size or
    // pixel difference.
    if (outcome.failed) return say("Invalid " + kind + " \n");
    if (outcome.code == 0) return say(kind + " Passed\n");
    if (outcome.code < 0) return say(kind + " Failed - Image size discrepancy\n");
    say(kind + " Failed - Image pixel discrepancy \n");
    say("- " + std::to_string(outcome.code) + " pixels are different \n");
}

static Outcome run_comparison(const GAT_sequence_t& sequence, bool filtered) {
    const std::string& name = sequence.current_image_name;
    say(filtered ? "\n------- FILTER TEST -----------\n" : "\n------- TEST -----------\n");
    say("Testing image '" + name + "'\n");
    const Outcome outcome = compare(name, sequence.tolerance, filtered);
    report_comparison(filtered ? "Filtered Test" : "Test", outcome);
    return outcome;
}

std::string next_image_name(const GAT_sequence_t& sequence, bool counting) {
    // The count is padded to two digits, so 7 gives "07" and 120 gives "120".
    return sequence.image_name + (counting ? UString::format("%.2d", sequence.image_count).to_locale() : "");
}

Outcome run(GAT_sequence_t& sequence, bool counting) {
    // The name is settled before the count goes up: with "img" and 5, this run uses img05 and the
    // next one img06. The count rises for NOOP and PAUSE too, and also when the operation fails.
    const std::string& name = sequence.current_image_name = next_image_name(sequence, counting);
    if (counting) ++sequence.image_count;

    switch (sequence.operation) {
        case NOOP:
            say("\n------- NOOP -----------\n");
            say("Noop image\n");
            return {0};
        case SAVE: {
            say("\n------- SAVE -----------\n");
            say("Saving image '" + name + "'\n");
            const Outcome outcome = save(name);
            if (outcome.failed) say("Error Saving image '" + name + "'\n");
            return outcome;
        }
        case TEST:
        case FILTERTEST:
            return run_comparison(sequence, sequence.operation == FILTERTEST);
        case SHOW:
            say("\n------- SHOW -----------\n");
            say("Diff image '" + name + "'\n");
            return show_difference(name);
        case SHOWOLD:
            say("\n------- SHOWOLD -----------\n");
            say("Show image '" + name + "'\n");
            return show_old(name);
        case PAUSE:
            say("\n------- PAUSE -----------\n");
            pause();
            return {0};
    }
    // A value without a case above ends here with code 0.
    say("GAT_ERROR: Unknown image operation \n");
    return {0};
}

}  // namespace QDS::image_tests

// ---- What other libraries call ----
using namespace QDS::image_tests;

static int hand_over(void** to, GAT_sequence_t* sequence) {
    *to = sequence;
    return 0;
}
int GAT_create_save_sequence(void** sequence, char* name, int count, int /*compress*/) {
    return hand_over(sequence, create_sequence(SAVE, name, count));
}
int GAT_create_compare_sequence(void** sequence, char* name, int count, int filtered, float tolerance) {
    return hand_over(sequence, create_sequence(filtered ? FILTERTEST : TEST, name, count, tolerance));
}
int GAT_create_show_sequence(void** sequence, char* name, int count, GAT_operations_t operation) {
    // Any operation other than SHOW is taken as SHOWOLD.
    return hand_over(sequence, create_sequence(operation == SHOW ? SHOW : SHOWOLD, name, count));
}
int GAT_delete_sequence(void* sequence) {
    if (!sequence) return 1;
    // The cast back to the real type is needed for the destructor to run and free the strings.
    delete static_cast<GAT_sequence_t*>(sequence);
    return 0;
}

int GAT_update_sequence(void* handle, unsigned long changes, GAT_operations_t operation, char* name, int count,
                        int /*compress*/, float tolerance) {
    if (!handle) return -1;
    GAT_sequence_t& sequence = *static_cast<GAT_sequence_t*>(handle);
    // Only fields whose bit is set are taken over; the other arguments are ignored. A bad name
    // keeps the previous one with a warning, and the return value is still 0.
    if (changes & GAT_operation) sequence.operation = operation;
    if (changes & GAT_image_count) sequence.image_count = count;
    if (changes & GAT_tolerance) sequence.tolerance = tolerance;
    if (!(changes & GAT_image_name)) return 0;
    if (is_image_name(name))
        sequence.image_name = name;
    else
        warn("GDAT image name too long ... using previous value. \n");
    return 0;
}

int GAT_do_sequence_operation(void* sequence, int counting) {
    // Counting is on only for exactly 1; any other value runs without a number in the name.
    return sequence ? run(*static_cast<GAT_sequence_t*>(sequence), counting == 1).code : -1;
}
char* GAT_extract_image_name(void* sequence) {
    // Points into the sequence itself, so the text holds only until the next run or the deletion
    // of the sequence.
    return sequence ? static_cast<GAT_sequence_t*>(sequence)->current_image_name.data() : nullptr;
}

// These calls work without a sequence, so nothing is counted, and a bad name gives -1 before an
// image is captured or read.
int GAT_save_image(char* name, int /*compress*/) { return is_image_name(name) ? save(name).code : -1; }
int GAT_compare_image(char* name, float tolerance, int filtered) {
    return is_image_name(name) ? compare(name, tolerance, filtered).code : -1;
}
int GAT_show_diff(char* name) { return is_image_name(name) ? show_difference(name).code : -1; }
int GAT_show_old(char* name) { return is_image_name(name) ? show_old(name).code : -1; }
