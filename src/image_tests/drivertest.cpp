/*
 * Runs the dialog that saves, shows and compares test images. The dialog is bound to members of
 * ImageTest, while callbacks note in m_changes what was altered. Apply goes through take_values(),
 * which commits the values to the sequence, and then apply(), which runs it and reports the
 * result. Reset and Cancel clear m_changes, which makes the next open() load the members from the
 * sequence again.
 */
#include "qdutilsint/image_tests/drivertest.h"

#include <algorithm>
#include <cstdio>

#include "corebase/cgi.h"
#include "corebase/env.h"
#include "corebase/l10n.h"
#include "corebase/text.h"
#include "src/image_tests/sequence.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_button_row.h"
#include "widgetry/dialogs/replace_file.h"
#include "widgetry/menus/mb_callbacks.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using namespace QDS::image_tests;

namespace {
class ImageTest {  // lives as long as the session
public:
    void open();

private:
    static GAT_sequence_t* create_first_sequence();
    void load();
    MT_items make_items();
    MT_on on_change(unsigned long change, const char* status = nullptr);
    void press(DLG_cb_data_s* dialog, int button);
    bool take_values();
    void apply();
    void show_status(const std::string& label) const;

    GAT_sequence_t* m_sequence = nullptr;
    // What the dialog shows. It goes into the sequence by Apply.
    GAT_operations_t m_operation = NOOP;
    std::string m_image_name;
    int m_image_count = 1;
    bool m_counts = false;
    double m_tolerance = 0;
    unsigned long m_changes = 0;  // GAT_change_e, and switched_counting
};
}  // namespace
// GAT_update_sequence() has no branch for this change, since m_counts is handed to run() and not
// stored by the update. The bit keeps m_changes nonzero, so that open() doesn't load over values
// not yet applied.
static constexpr unsigned long switched_counting = 32;

// ---- Values ----
GAT_sequence_t* ImageTest::create_first_sequence() {
    constexpr std::string_view names[] = {"NOOP", "SAVE", "TEST", "SHOW", "SHOWOLD", "PAUSE", "FILTERTEST"};
    const char* wanted = ENV_translate_variable("GDAT_IMAGE_OP");
    const auto found = std::ranges::find(names, std::string_view(wanted ? wanted : ""));
    // The position in names becomes the enum value, so the array has to keep the enum's order:
    // "TEST" stands at index 2 and gives GAT_operations_t(2). An unset variable is looked up as
    // "", isn't found and gives NOOP.
    const auto operation = found == std::end(names) ? NOOP : GAT_operations_t(found - names);
    const char* name = ENV_translate_variable("GDAT_IMAGE_FILE");
    if (name && !is_short_enough(name)) {
        std::printf("WARNING(drivertest):GDAT image name too long ... \n");
        name = nullptr;
    }
    return create_sequence(operation, name ? name : usual_image_name, 1);
}

// m_counts isn't loaded, so it stays as it is when the other values are fetched again.
void ImageTest::load() {
    m_operation = m_sequence->operation;
    m_image_name = m_sequence->image_name;
    m_image_count = m_sequence->image_count;
    m_tolerance = m_sequence->tolerance;
}

void ImageTest::show_status(const std::string& label) const {
    // After Apply, run() has raised the count in the sequence but not m_image_count, so the status
    // names the image just handled: with 3 it shows 03 while the sequence already stands at 4.
    const UString name = m_counts ? UString::format("%s%.2d", m_image_name, m_image_count) : UString(m_image_name);
    mtStatusAreaImmediate(label + " " + name.to_locale());
}

// ---- Buttons ----
static std::string describe_comparison(int result) {
    if (result == 0) return nat110("Images Match -");
    if (result < 0) return nat110("Image Size Discrepancy -");
    return UString::format(nat110("Image Comparison - %d pixels are different -"), result).to_locale();
}

bool ImageTest::take_values() {  // false: they would replace an image that the user wants to keep
    // The changes go into a copy, so that a refused overwrite leaves the sequence and m_changes as
    // they were. next_image_name() gives the same name that run() will write to.
    GAT_sequence_t changed = *m_sequence;
    if (m_changes)
        GAT_update_sequence(&changed, m_changes, m_operation, m_image_name.data(), m_image_count, true,
                            static_cast<float>(m_tolerance));
    if (changed.operation == SAVE &&
        !MT_may_write_file(nat110("Image Comparison Tools"), next_image_name(changed, m_counts)))
        return false;
    *m_sequence = changed;
    m_changes = 0;
    m_image_name = m_sequence->image_name;  // which keeps its own in place of an impossible one
    return true;
}

void ImageTest::apply() {
    // A comparison's result is a finding even when it is negative; failed alone leads to the error
    // dialogs.
    const auto [result, failed] = run(*m_sequence, m_counts);
    CGI_write("gdat_image()=0;\n");

    switch (m_operation) {
        case NOOP:
            return show_status(nat110("Noop -"));
        case SAVE:
            if (!failed) return show_status(nat110("Save Successful -"));
            mtErrorDialog(nat110("Invalid Save"), {nat110("Image save invalid ... Save aborted !")});
            return;
        case TEST:
        case FILTERTEST:
            if (!failed) return show_status(describe_comparison(result));
            mtErrorDialog(nat110("Invalid Test"), {nat110("Image test invalid ... Test aborted !")});
            return;
        case SHOW:
        case SHOWOLD:
            if (!failed) return show_status(nat110(m_operation == SHOW ? "Show Difference -" : "Show Old -"));
            mtErrorDialog(nat110("Image Comparison Tools"), {nat110("The image can't be shown.")});
            return;
        case PAUSE:
            return show_status(nat110("Pause -"));
    }
}

void ImageTest::press(DLG_cb_data_s* dialog, int button) {
    if (button == 0) {
        // A refusal returns without ending the event loop, with the changes still pending, so the
        // user can pick another name.
        if (!take_values()) return;
        apply();
    } else {
        m_changes = 0;
        show_status(nat110("Image File -"));
    }
    mtEndEventLoop(dialog, 0);
}

// ---- The dialog ----
MT_on ImageTest::on_change(unsigned long change, const char* status) {
    // The callback keeps the status pointer and not the text, so the text has to outlive the
    // dialog, as the static new_name in make_items() does.
    return {MT_CHANGED, [=, this](auto*, auto*) {
                m_changes |= change;
                if (status) show_status(nat110(status));
            }};
}

MT_items ImageTest::make_items() {
    static constexpr char new_name[] = " Image File -";
    const MT_enabled_if counting{[this] { return m_counts; }};
    MT_item_s buttons = MT_make_button_row({"Apply", "Reset"});
    buttons.callbacks = {
        {MT_ACTIVATED, [this](DLG_cb_data_s* dialog, QDUI_value_cb_s* value) { press(dialog, value->inner_item); }},
        {MT_ROW_SET_UP, [](DLG_cb_data_s* dialog, auto*) {  // Cancel drops what hasn't been applied
             mtChangeNavButtonSensitivity(dialog, MT_CANCEL_BUTTON, true);
         }}};
    // The rows stand in the same order as names in create_first_sequence(), so an added operation
    // needs the same place in both.
    return {{MT_OPTION_MENU, "", &m_operation,
             MT_rows{"Noop", "Save Image", "Image Comparison", "Show Difference Image", "Show Old Image", "Pause",
                     "Filtered Image Comparison"},
             MT_on(MT_ACTIVATED, [this](auto*, auto*) { m_changes |= GAT_operation; })},
            {MT_SEPARATOR},
            {MT_TEXT, "        Image File Name", &m_image_name, on_change(GAT_image_name)},
            {MT_SEPARATOR},
            {MT_TOGGLE, "Enable Image Count", &m_counts, on_change(switched_counting, new_name)},
            {MT_LABEL, "      Image Sequence Count", counting},
            {MT_SCALE, "", &m_image_count, MT_scale_options_s{1, 99}, MT_attribute(MT_IN_SAME_ROW), counting,
             on_change(GAT_image_count, new_name)},
            {MT_SEPARATOR},
            {MT_LABEL, "      Image Tolerance (%)"},
            {MT_SCALE, "", &m_tolerance, MT_scale_options_s{0, 10, 2}, MT_attribute(MT_IN_SAME_ROW),
             on_change(GAT_tolerance)},
            buttons};
}

void ImageTest::open() {
    const QDUI_special special;
    if (!m_sequence) m_sequence = create_first_sequence();
    // Pending changes are shown again as they were left; the members are loaded only when there
    // are none.
    if (!m_changes) load();
    if (mtDialogExtended(nat110("Testing drivers"), nat110("Image Comparison Tools"), make_items()) == MT_CANCEL)
        m_changes = 0;
}

void showDriverTesting(int, void*, MB_callback_info_t*) {
    // One instance serves all calls, so the sequence and its count carry over from one opening to
    // the next.
    static auto& test = *new ImageTest;
    test.open();
}

static const MB_exported_callback exported{"showDriverTesting", showDriverTesting};
