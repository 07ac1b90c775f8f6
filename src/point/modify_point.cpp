// A point slides along a curve.
#include "qdutilsint/point/modify_point.h"

#include <climits>
#include <cmath>

#include "corebase/l10n.h"
#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "spacework/geom_functions.h"
#include "src/point/slide.h"
#include "tracer/evc.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_text_limit.h"

using namespace QDS;

namespace {

// Lengths are in the unit that the user types in: that of the work part, or the one which it prefers.
class Path {
public:
    // Works out the length in the displayed part and the factor to the typed unit. An edge with a
    // handler is measured by it and scaled to the size at which it is seen; other curves are
    // measured directly. An object that is neither keeps length 0, which makes run return without
    // a dialog.
    Path(tag_t curve, bool forwards)
        : m_curve(curve), m_handler(Geometry::GeomFunctionsFactory::GetEdgeHandlerForTag(curve)), m_forwards(forwards) {
        if (m_handler)
            m_length = m_handler->GetLength(curve) * PX_ask_seen_transform(curve).scale;
        else if (EVC_ask_curve_type(curve))
            m_length = ev_crv_length(curve);
        // Converting a length of 1 gives the factor itself. With a displayed part in millimetres
        // and a work part in inches it becomes 1/25.4, so a length of 254 reads as 10. The next
        // line starts from this factor, so the order matters.
        CONTEXT_adjust_length(CONTEXT_displayed_space, 1, CONTEXT_work_space, m_unit);
        m_unit = Part::Unit::ToEntryUnit(CONTEXT_ask_work_part(), MEASURE_LENGTH, m_unit);
    }
    double length() const { return m_length * m_unit; }

    // Turns a curve parameter into the share of the length that lies before it, seen from the
    // chosen end. With a handler the parameter already is that share; otherwise the arc length
    // from the lower limit is divided by the whole.
    double share_of(double parameter) const {  // of the length, up to there
        double share = parameter;
        if (double limits[2]; !m_handler && !EVC_ask_curve_limits(m_curve, limits))
            share = std::abs(ev_crv_length(m_curve, limits[0], parameter)) / m_length;
        // Counted from the other end, a share of 0.25 becomes 0.75. parameter_at applies the same
        // flip before it computes, which keeps the two functions inverse to each other.
        return m_forwards ? share : 1 - share;
    }
    // With a length of 200, a share of 0.25 and the backward direction, the point is sought at an
    // arc length of 0.75 * 200 = 150 from the start. Nothing is returned when the curve can't be
    // solved for that length.
    std::optional<double> parameter_at(double share) const {
        const double from_start = m_forwards ? share : 1 - share;
        double parameter = from_start;
        if (!m_handler && ev_cv_par_by_arcl(m_curve, from_start * m_length, &parameter)) return std::nullopt;
        return parameter;
    }
    // Gives the place as seen in the displayed part. A handler evaluates in the edge's own space,
    // so its result still needs the transform; an ordinary curve does not go through it.
    std::optional<Math::Point3> place_of(double parameter) const {
        if (m_handler) return PX_ask_seen_transform(m_curve)(m_handler->Evaluate(m_curve, parameter));
        Math::Point3 place;
        if (EVC_evaluate(m_curve, parameter, &place)) return std::nullopt;
        return place;
    }

private:
    tag_t m_curve;
    const Geometry::IEdgeHandler* m_handler;  // its parameters are shares of the length
    bool m_forwards;
    double m_length = 0, m_unit = 1;  // in the displayed part's
};

// Runs the dialog for one point on a path. The exact place is held in m_percent, while texts and
// sliders are rounded views of it. The caller's parameter and percentage are held by reference and
// written only in accept, so Back and Cancel leave them unchanged. The Path must outlive this
// object.
class ModifyPoint {
public:
    ModifyPoint(const Path& path, double* parameter, UString* percentage, int most_bytes)
        : m_path(path),
          m_parameter(*parameter),
          m_percentage(*percentage),
          m_most_bytes(most_bytes),
          m_initial_percent(path.share_of(*parameter) * 100),
          m_percent(m_initial_percent) {
        write("%.1f");
    }
    int run();

private:
    // The values index m_texts and m_is_typed, and have to match the order of the labels in the
    // option menu.
    enum Mode { by_percentage, by_distance };

    MT_items items();
    MT_item_s slider(Mode mode, const std::string& label, double* value, const MT_scale_options_s& options);
    void write(const char* distance_format);
    void go_to(DLG_cb_data_s* dialog, double percent);
    void change_mode(DLG_cb_data_s* dialog);
    bool accept();
    void show_point(double percent) const;
    // The condition reads m_mode when the dialog asks, not when the item is built, so fields
    // switch as the mode changes.
    MT_enabled_if enabled_in(Mode mode) {
        return {[=, this] { return m_mode == mode; }};
    }

    const Path& m_path;
    double& m_parameter;
    UString& m_percentage;
    const int m_most_bytes;  // of that
    const double m_initial_percent;

    Mode m_mode = by_percentage;
    double m_percent, m_on_percentage = 0, m_on_distance = 0;  // the place, and what the sliders show of it
    std::string m_texts[2];
    bool m_is_typed[2] = {};  // also where the text is still the rounded one that was shown
};

// Derives both texts and both slider values from m_percent, then clears the typed marks, because
// the texts are now the program's own. m_percent must be set before this call.
void ModifyPoint::write(const char* distance_format) {
    const double distance = m_percent * m_path.length() / 100;
    m_texts[by_percentage] = UString::format("%.0f", m_percent).to_locale();
    m_texts[by_distance] = UString::format(distance_format, distance).to_locale();
    std::ranges::fill(m_is_typed, false);
    m_on_percentage = std::round(std::min(m_percent, 100.));
    constexpr double steps = 1e5;  // of a unit, as many as the slider shows
    // Rounding can go past the end: a length of 1.234567 rounds to 1.23457, above the slider's
    // maximum, hence the limit.
    m_on_distance = std::min(std::round(distance * steps) / steps, m_path.length());
}

// If the parameter or the place can't be found, no marker call is made.
void ModifyPoint::show_point(double percent) const {
    const auto parameter = m_path.parameter_at(percent / 100);
    const auto place = parameter ? m_path.place_of(*parameter) : std::nullopt;
    if (place) slide::show_marker(*place);
}

// Every move by slider or Reset comes through here, so the texts, sliders and marker agree again
// afterwards. Text that was typed but not yet accepted is replaced.
void ModifyPoint::go_to(DLG_cb_data_s* dialog, double percent) {
    m_percent = percent;
    write("%f");
    MT_show_values(dialog);
    show_point(percent);
}

void ModifyPoint::change_mode(DLG_cb_data_s* dialog) {
    mtPromptArea(
        nat110(m_mode == by_percentage ? "Specify percentage or move slider" : "Specify distance or move slider"));
    // Typed text is not read before OK, so changing the mode drops it and shows the last known
    // place again, now in both measures.
    write("%.5f");
    MT_show_values(dialog);
}

MT_item_s ModifyPoint::slider(Mode mode, const std::string& label, double* value, const MT_scale_options_s& options) {
    // A distance is turned into a percentage of the length: 2.5 on a path of 10 gives 25. The
    // division is sound because run refuses paths without a positive length.
    const auto follow = [=, this](DLG_cb_data_s* dialog, auto*) {
        go_to(dialog, mode == by_percentage ? *value : *value * 100 / m_path.length());
    };
    return {MT_SCALE,
            label,
            value,
            options,
            MT_on(MT_DRAGGED, follow),
            MT_on(MT_CHANGED, follow),
            MT_shown_if{enabled_in(mode).holds}};
}

MT_items ModifyPoint::items() {
    const std::string labels[] = {nat110("% Arclength"), nat110("Arclength")};
    const auto unit = Part::Unit::GetDefaultType(CONTEXT_ask_work_part(), MEASURE_LENGTH);
    // Typing just sets a mark. The text is parsed in accept, so half-typed numbers cause no
    // message and do not move the point.
    const auto typed = [this](Mode mode) {
        return MT_on(MT_CHANGED, [=, this](auto*, auto*) { m_is_typed[mode] = true; });
    };
    return {{MT_OPTION_MENU, nat110("Measured As"), &m_mode, MT_rows(std::begin(labels), std::end(labels)),
             MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { change_mode(dialog); })},
            {MT_TEXT, labels[by_percentage], &m_texts[by_percentage], typed(by_percentage), enabled_in(by_percentage),
             MT_attribute(MT_MOST_BYTES, m_most_bytes)},
            {MT_TEXT, NameWithUnit(labels[by_distance], unit), &m_texts[by_distance], typed(by_distance),
             enabled_in(by_distance)},
            slider(by_percentage, labels[by_percentage], &m_on_percentage, {0, 100, 0}),
            slider(by_distance, labels[by_distance], &m_on_distance, {0, m_path.length(), 5}),
            {MT_SEPARATOR},
            {MT_BUTTON, nat110("Reset"),
             MT_on(MT_ACTIVATED, [this](DLG_cb_data_s* dialog, auto*) { go_to(dialog, m_initial_percent); })},
            {MT_BACK_CB, [](auto*, auto*) {}},
            {MT_OK_CB, [this](auto*, auto*) { return accept(); }}};
}

// What nobody typed says less than is known: its place is taken as it is.
bool ModifyPoint::accept() {
    // The mark of the current mode decides whether the text is read or the exact m_percent is
    // used. A refused input returns false before anything of the caller's has been written.
    const bool is_typed = m_is_typed[m_mode];
    double percent = m_percent;
    if (is_typed && m_mode == by_percentage) {
        const auto typed = slide::read(m_texts[m_mode], 100, "Invalid percentage input.");
        if (!typed) return false;
        // A typed percentage is rounded to a whole one, so 33.5 becomes 34.
        percent = std::floor(*typed + 0.5);
    } else if (is_typed) {
        const auto unit = Part::Unit::GetDefaultType(CONTEXT_ask_work_part(), MEASURE_LENGTH);
        const auto typed = slide::read(m_texts[m_mode], m_path.length(), "Invalid distance input.", unit);
        if (!typed) return false;
        // The limit keeps a distance at or just above the length from leading past the end of the
        // curve.
        percent = std::min(*typed / m_path.length(), 1.) * 100;
    }
    // An untouched point keeps its parameter bit for bit; going through the arc length and back
    // could shift it slightly.
    const bool is_moved = is_typed || percent != m_initial_percent;
    const auto parameter = is_moved ? m_path.parameter_at(percent / 100) : m_parameter;
    if (!parameter) {
        mtMessage("Message", {nat110("Invalid distance input.")});
        return false;
    }
    m_parameter = *parameter;
    // The shown text is handed over when it was typed or is exact. An untouched 33.3333 is
    // displayed as 33, so the caller gets the longer form with six decimals. In distance mode the
    // percentage text is not used.
    const bool is_told = m_mode == by_percentage && (is_typed || percent == std::round(percent));
    m_percentage = is_told ? UString(m_texts[by_percentage]) : UString::format("%f", percent);
    show_point(percent);
    return true;
}

int ModifyPoint::run() {
    const int response = mtDialogExtended(nat110("Use slider or input values"), nat110("Modify Point"), items());
    // Back returns the marker to where the point began, Cancel removes it, and after OK it stays
    // where accept put it.
    if (response == MT_BACK) show_point(m_initial_percent);
    if (response == MT_CANCEL) slide::erase_marker();
    return response;
}

}  // namespace

static int run(tag_t curve, double* parameter, UString* percentage, bool forwards, int most_bytes) {
    const Path path(curve, forwards);
    // Written as a negation so that NaN is refused as well as zero. Later code divides by the
    // length, so no dialog opens and 0 is returned.
    if (!(path.length() > 0) || !std::isfinite(path.length())) return 0;
    return ModifyPoint(path, parameter, percentage, most_bytes).run();
}

int UI_UTIL_modify_point_dialog(tag_t curve, double* parameter, UString* percentage, bool forwards) {
    return run(curve, parameter, percentage, forwards, INT_MAX);
}

// The caller's buffer must hold at least 40 bytes. The text field is limited to 39, leaving room
// for the terminator.
int UI_UTIL_modify_point_dialog(tag_t curve, double* parameter, char** percentage, bool forwards) {
    constexpr int buffer_size = 40;
    UString text(*percentage);
    const int response = run(curve, parameter, &text, forwards, buffer_size - 1);
    // Copied back after any response; without an OK this is the text that came in.
    STR_copy_nchars(*percentage, text, buffer_size);
    return response;
}
