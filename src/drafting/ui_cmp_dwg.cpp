/*
 * Shows the result of a drawing comparison in a dialog, with a toggle, colour and line width for
 * each class of lines. The dialog's controls write straight into the viewer's options, and their
 * callbacks repaint from those options and the loaded file. Opening a file replaces the current
 * one, updates the names and title, and paints. Clicks in the drawing area move the file's view
 * vector and may change its scale before painting again. The viewer must outlive its dialog,
 * because the callbacks hold a pointer to it.
 */
#include "qdutilsint/drafting/ui_cmp_dwg.h"

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "sheetwork/qdhpgl.h"
#include "viewkit/paint.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_drawing_area.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/windows/frame.h"

static constexpr const char* source = "ui_cmp_dwg";
static constexpr const char* title = "Compare Drawing Viewer";
// Kept outside the viewer, so the next one opened in the same session starts from the last file.
static std::string remembered_file;

static bool compares_colour_and_width() {
    static const QDS::System::EnvironmentVariable allowed("QDII_ALLOW_CW_COMPARE_IN_DRAWING_COMPARE");
    return allowed.IsEnabled();
}

namespace {

constexpr int width = 800, height = 600, margin = 10;  // of the drawing area
constexpr int black = 1, blue = 6, cyan = 36, magenta = 186, ink = 37, paper = 216, last_colour = 216;
constexpr int least_factor = 2, most_factor = 5;

class Viewer {
public:
    void run() { mtDialogExtended(nat110("Open a compare drawing result file"), nat110(title), make_items()); }

private:
    // Binds a member function to a callback reason, so that the items can name their action
    // without a lambda of their own.
    MT_on on(int reason, void (Viewer::*act)(DLG_cb_data_s*)) {
        return {reason, [this, act](DLG_cb_data_s* dialog, auto*) { (this->*act)(dialog); }};
    }

    MT_items make_items() {
        // Indexed by the class numbers of QDHPGL, so the rows must keep that order. Being static,
        // the texts remain valid for the lambdas that use them after this method has returned.
        static constexpr struct {
            const char *label, *bitmap, *colour, *bold;
        } classes[QDHPGL_class_count] = {
            {"Common To Both", "compare_common1_lc.bmp", "Common Color", "Common Bold"},
            {"Unique to", "compare_unique1_lc.bmp", "First Color", "First Bold"},
            {"Unique to", "compare_unique2_lc.bmp", "Second Color", "Second Bold"},
            {"Modified Color/Width", "compare_common2_lc.bmp", "Modified Color", "Modified Bold"}};
        const MT_on repaint = on(MT_CHANGED, &Viewer::paint);
        // The controls are enabled before a file is loaded and switched off for one that is not a
        // comparison.
        const MT_enabled_if may_compare([this] { return !m_file || m_file->is_diff_file; });
        // The row for modified lines appears only once a loaded file has some; the other rows are
        // always shown.
        const auto shown = [this](int number) {
            return MT_shown_if([=, this] { return number != QDHPGL_modified || m_has_modified; });
        };
        MT_items items{
            {MT_BUTTON, "File Open", MT_attribute(MT_BITMAP, "fileopen"), on(MT_ACTIVATED, &Viewer::open)},
            {MT_LABEL, MT_text_of([this] { return describe_comparison(); })},
            MT_make_drawing_area(width, height, {on(MT_EXPOSED, &Viewer::paint), on(MT_ACTIVATED, &Viewer::press)})};
        for (int i = 0; i < QDHPGL_class_count; ++i) {
            // A reference into m_options, whose address goes to the controls. The options must not
            // be moved while the dialog is open.
            auto& look = m_options.classes[i];
            items.emplace_back(MT_TOGGLE, MT_text_of([=, this] { return describe_class(i, classes[i].label); }),
                               &look.show, MT_attribute(MT_BITMAP, classes[i].bitmap), shown(i), may_compare, repaint);
            items.emplace_back(MT_SCALE, classes[i].colour, &look.colour, MT_scale_options_s{1, last_colour}, shown(i),
                               may_compare, repaint);
        }
        items.emplace_back(MT_BUTTON, "##01Fit", MT_attribute(MT_BITMAP, "fitwindow_lc"),
                           on(MT_ACTIVATED, &Viewer::fit));
        items.emplace_back(MT_RADIO_BOX, "Mouse", &m_options.mouse_mode, MT_rows{"Recenter", "Zoom In", "Zoom Out"},
                           MT_attribute(MT_BITMAP, "qdhpgl_mouse_types.ubm"));
        // Recentring does not use the factor, so the scale is disabled in that mode.
        items.emplace_back(MT_SCALE, "Zoom Factor", &m_options.zoom_factor,
                           MT_scale_options_s{least_factor, most_factor},
                           MT_enabled_if([this] { return m_options.mouse_mode != UI_CMP_DWG__MOUSE_CENTER; }));
        for (int i = 0; i < QDHPGL_class_count; ++i)
            items.emplace_back(MT_TOGGLE, classes[i].bold, &m_options.classes[i].bold, shown(i), repaint);
        items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 1));
        return items;
    }

    std::string describe_comparison() const {
        if (!m_file) return "Comparison:";
        return nat110("Compare:   ") + (m_file->is_diff_file ? m_file->name1 + nat110("  and  ") + m_file->name2 : "");
    }
    // Names come from the last comparison loaded. Until there is one, and for the classes that
    // belong to both files, the label is used.
    std::string describe_class(int number, const char* label) const {
        const std::string name = number == QDHPGL_first ? m_first : number == QDHPGL_second ? m_second : "";
        return name.empty() ? label : nat110("Unique to ") + name;
    }

    // ---- Files ----
    void open(DLG_cb_data_s* dialog) try {
        constexpr int comparison_box = 243;
        if (CFI_ask_file_exist(remembered_file)) remembered_file.clear();
        std::string name = remembered_file;
        if (BUI_create_filebox(comparison_box, nat110("Enter file name of QDHPGL compare results file"),
                               nat110("HPGL Comparison File"), &name) != MT_OK)
            return;
        // A failed load leaves m_file as it was, so the next line then remembers the earlier file
        // and not the name that failed.
        load(dialog, name);
        if (m_file) remembered_file = m_file->display_name;
    } catch (...) {
        // Dropping the context makes the next paint set up a new one.
        m_context.reset();
        ERROR_rethrow_severe(source);
    }

    void load(DLG_cb_data_s* dialog, const std::string& name) {
        // Loaded into a local first, so that a file that cannot be opened leaves the present
        // drawing in place.
        auto file = QDHPGL_load(name);
        if (!file) {
            mtErrorDialog(nat110("Error"), {nat110("Cannot open file ") + name});
            return;
        }
        m_file = std::move(file);
        // Both warnings only inform; the file is taken and painted all the same.
        if (!m_file->is_diff_file)
            warn(nat110("File ") + m_file->display_name + nat110(" is not a QDHPGL differences file."));
        else if (!QDHPGL_differences_found(m_file.get()))
            warn(nat110("No differences found between files ") + m_file->name1 + nat110(" and ") + m_file->name2 + ".");
        take_file(dialog);
        paint(dialog);
    }
    static void warn(const std::string& text) { mtMessage(nat110("Warning"), {text}); }

    void take_file(DLG_cb_data_s* dialog) {
        const QDHPGL_file_data_s& file = *m_file;
        // All three must hold: a comparison file, colour and width comparison allowed by the
        // environment, and modifications in the file.
        m_has_modified = file.is_diff_file && compares_colour_and_width() && QDHPGL_has_modifications(&file);
        if (file.is_diff_file) std::tie(m_first, m_second) = std::tie(file.name1, file.name2);
        dialog->title = nat110(title) + ("  " + file.display_name);
    }

    // ---- The drawing area ----
    void paint(DLG_cb_data_s* dialog) try {
        // The context needs the dialog's drawing area, so it is made on the first paint and kept
        // for the later ones.
        if (!m_context)
            m_context.emplace(MT_find_drawing_area(dialog),
                              AW2D_attributes_s{DSS_ask_paint(paper), DSS_ask_paint(ink)});
        if (!m_file) return;
        m_context->start();
        // The drawing gets 780 by 580 pixels, the area less a margin of 10 on each side. The
        // callback then shifts each point, so (0, 0) is drawn at (10, 10).
        QDHPGL_display(m_file.get(), m_options, width - 2 * margin, height - 2 * margin,
                       [&](AW2D_point_s from, AW2D_point_s to, const QDHPGL_options_s::Look& look) {
                           m_context->set_color(DSS_ask_paint(look.colour));
                           m_context->draw_line({from.x + margin, from.y + margin}, {to.x + margin, to.y + margin},
                                                look.bold ? 2 : 1);
                       });
        m_context->stop();
    } catch (...) {
        m_context.reset();
        ERROR_rethrow_severe(source);
    }

    // Every click moves the pressed point to the centre, and the zoom modes then change the scale
    // as well.
    void press(DLG_cb_data_s* dialog) {
        if (!m_file) return;
        const AW2D_point_s at = MT_find_drawing_area(dialog)->pointer;
        // Taken before any zoom, because the click was made at the scale still on the screen.
        const double scale = m_file->scale * m_file->model_scale;
        // With a combined scale of 2, a click at (500, 200) adds (500 - 400) / 2 = 50 to x and
        // (300 - 200) / 2 = 50 to y. The y difference is reversed because pixels count downwards.
        m_file->trvect.x += (at.x - width / 2) / scale;
        m_file->trvect.y += (height / 2 - at.y) / scale;
        if (m_options.mouse_mode == UI_CMP_DWG__MOUSE_ZOOM_IN)
            QDHPGL_set_scale(m_file.get(), m_file->scale * m_options.zoom_factor);
        if (m_options.mouse_mode == UI_CMP_DWG__MOUSE_ZOOM_OUT)
            QDHPGL_set_scale(m_file.get(), m_file->scale / m_options.zoom_factor);
        paint(dialog);
    }
    // Undoes both effects of the clicks: the centre is computed anew and the scale returns to 1.
    void fit(DLG_cb_data_s* dialog) {
        if (!m_file) return;
        QDHPGL_center_trvect(m_file.get());
        QDHPGL_set_scale(m_file.get(), 1);
        paint(dialog);
    }

    std::unique_ptr<QDHPGL_file_data_s> m_file;
    // Each class holds shown, colour and bold in that order. The modified class starts switched on
    // only where the environment allows that comparison.
    QDHPGL_options_s m_options{
        {{{true, black, false}, {true, magenta, true}, {true, cyan, true}, {compares_colour_and_width(), blue, true}}},
        UI_CMP_DWG__MOUSE_ZOOM_IN,
        least_factor};
    bool m_has_modified = false;               // the file, something of that class
    std::string m_first, m_second;             // what the last comparison compared
    std::optional<AW2D__context_s> m_context;  // from the first paint on
};

}  // namespace

void UI_CMP_DWG_launch() { Viewer().run(); }

void UI_CMP_DWG_button_cb(int, void*, MB_callback_info_t*) {
    // Lives until the viewer has returned, so it covers the whole time the dialog is open.
    const QDUI_special special;
    UI_CMP_DWG_launch();
}
