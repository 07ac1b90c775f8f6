// From a working record to what stays of it in the graphics window: its label, or a line.
#include "qdutilsint/measure/dlog_measure_label.h"

#include <algorithm>
#include <cmath>

#include "dlog_feedback.h"
#include "dlog_measure_data.h"
#include "gaugework/measure.h"
#include "gaugework/single_measure.h"
#include "numerix/acom.h"
#include "numerix/wcs.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "scriptrec/curves.h"
#include "scriptrec/display.h"
#include "scriptrec/update.h"
#include "tracer/evc.h"

using QDS::UString;
using QDS::Math::Point3;
using Record = DLOG__measurement_data_s;
using Lines = std::vector<std::string>;

// Takes a copy, as null tags are erased from it. The smallest tag is the same whatever order the
// objects were picked in, and an empty list gives NULL_TAG.
static tag_t find_smallest(std::vector<tag_t> tags) {
    std::erase(tags, NULL_TAG);
    return tags.empty() ? NULL_TAG : std::ranges::min(tags);
}
tag_t DLOG__ask_first_selected_object(const Record* record) {
    return find_smallest(SEL_ask_tags_in_list(&record->selection));
}
tag_t DLOG__ask_first_listed_object(const Record* record) { return find_smallest(record->objects); }

// ---- Texts ----
// Facets make it so when they are coarser than the last decimal that is shown.
static bool is_approximate(const Record* record) {
    if (record->approximate) return true;
    const auto is_faceted = [record](int input) { return RM_ask_entity_type(record->inputs[input]) == RM_facet_body; };
    if (record->type != DLOG_MEASURE_DISTANCE || (!is_faceted(0) && !is_faceted(1))) return false;
    static constexpr double coarsest[] = {1, HUGE_VAL, 0.1, 0.01, 0.001, 0.0001};  // by decimal places
    // The clamp keeps the index inside the table, so more than five places are treated as five.
    // With three places the bound is 0.01: an accuracy of 0.02 makes the value approximate, one of
    // 0.005 does not.
    const int places = std::clamp<int>(acom.decimal_places, 0, std::size(coarsest) - 1);
    return JAUTL_SINGLE_MEASURE_ask_accuracy(record) > coarsest[places];
}

static std::string write_line(const char* name, double value, const std::string& unit) {
    return DLOG__format_label_value(nat110(name), value, unit, acom.decimal_places);
}

// Each result has its own unit.
static std::string write_result(const Record* record, const char* name, int result, double value) {
    const bool of_bodies = DLOG__ask_measure_group(record->type) == DLOG_BODY_GROUP;
    tag_t calculated = NULL_TAG, shown = NULL_TAG;
    DLOG__ask_measurement_unit_types(of_bodies ? DLOG_MEASURE_MASS_PROPS : DLOG_MEASURE_FACE_PROPS,
                                     record->caller->unit_type, result, 0, &calculated, &shown);
    // Only the symbol is looked up here and the value is written as it is, so it must already be
    // in the unit that is shown for this result.
    return write_line(name, value, GetLocalizedSymbol(TAG_ask<QDS::Part::Unit::Type>(shown)->GetRef()));
}

static Lines with_count(const Record* record, Lines lines) {
    // The count becomes the first line, and only for two or more objects.
    if (record->measured_count > 1)
        lines.insert(lines.begin(),
                     UString::format("%s (%d)", nat110("Object count"), record->measured_count).to_locale());
    return lines;
}

static Lines describe_bodies(const Record* record) {
    const double* results = record->results;
    // A negative mass means that there is no density, and mass and weight are then written as 0.
    // The small margin lets a zero mass pass that rounding has pushed just below zero.
    const bool has_density = results[DLOG_MASS] >= -1e-10;
    return with_count(record,
                      {write_result(record, "Volume", DLOG_VOLUME, results[DLOG_VOLUME]),
                       write_result(record, "##03Area", DLOG_SURFACE_AREA, results[DLOG_SURFACE_AREA]),
                       write_result(record, "Mass", DLOG_MASS, has_density ? results[DLOG_MASS] : 0),
                       write_result(record, "##16Weight", DLOG_WEIGHT, has_density ? results[DLOG_WEIGHT] : 0)});
}

static Lines describe_faces(const Record* record) {
    const double* results = record->results;
    return with_count(record, {write_result(record, "##03Area", DLOG_FACE_AREA, results[DLOG_FACE_AREA]),
                               write_result(record, "Perimeter", DLOG_FACE_PERIMETER, results[DLOG_FACE_PERIMETER])});
}

static Lines describe_point(const Record* record, const Point3& point) {
    const std::string& unit = record->unit_symbol;
    return {write_line("X", point.x, unit), write_line("Y", point.y, unit), write_line("Z", point.z, unit)};
}

// ---- Labels ----
static std::vector<double> find_points_on_curves(const SEL_list_s& selection) {
    constexpr double not_picked = 1e-6;  // so near the origin
    std::vector<double> coordinates;
    for (const SEL_selected_object_s& curve : selection) {
        if (!JAUTL_MEASURE_MANAGER_is_a_curve(curve.tag) || !MEASURE_is_live(curve.tag)) continue;
        Point3 point = curve.point;
        // A curve that was chosen without a pick has its point at the origin, and gets the middle
        // of its parameter range instead: limits of 0 and 1 give 0.5. If the limits can't be had,
        // the point stays as it is.
        if (double limits[2]; VEC3_mag(point - Point3()) <= not_picked && !EVC_ask_curve_limits(curve.tag, limits))
            EVC_evaluate(curve.tag, (limits[0] + limits[1]) / 2, &point);
        // The coordinates are flat triples, which is why length() divides their number by 3 to get
        // the number of points.
        coordinates.insert(coordinates.end(), {point.x, point.y, point.z});
    }
    return coordinates;
}

namespace {
// Picks the form of the label by the group of the measurement and passes it to the matching
// DLOG_measure_add_feedback. The text is written in the constructor, so value and unit must be
// final by then. The record is held by reference, so the maker must not outlive it.
class LabelMaker {  // each function answers the id of its label
public:
    LabelMaker(const Record* record, bool defer)
        : m_record(*record),
          m_defer(defer),
          m_text(DLOG__write_result(record->caller->value, is_approximate(record), record->unit_symbol).to_locale()) {}

    int make() const {
        const Point3& second = m_record.points[1];
        const tag_t selected = DLOG__ask_first_selected_object(&m_record);
        switch (DLOG__ask_measure_group(m_record.type)) {
            case DLOG_LENGTH_GROUP:
                return m_record.type == DLOG_MEASURE_LENGTH ? length() : distance();
            case DLOG_ANGLE_GROUP:
                return angle();
            case DLOG_BODY_GROUP:
                // Relies on the order of the types: from the radius of gyration on, those of this
                // group have no label.
                if (m_record.type >= DLOG_MEASURE_RADIUS_OF_GYRATION) return DLOG_no_label;
                return note(map12(second), selected, describe_bodies(&m_record));
            case DLOG_FACE_GROUP:
                return note(second, selected, describe_faces(&m_record));
            case DLOG_EXTREME_GROUP:
                return m_record.type == DLOG_MEASURE_POLAR_ANGLE ? angle() : extreme();
            case DLOG_POINT_GROUP:
                return note(second, m_record.inputs[0], describe_point(&m_record, m_record.point_coordinates));
            default:
                return DLOG_no_label;
        }
    }

private:
    // Passes a point on as an array of three doubles, which needs x, y and z to lie next to each
    // other in Point3.
    const double* point(int index) const { return &m_record.points[index].x; }
    FEATURE_RECORD* feature() const { return m_record.caller->feature; }

    int dimension(int style, int from, int to, const char* prefix = "") const {
        return DLOG_measure_add_feedback(style, point(from), point(to), (prefix + m_text).c_str(), feature(), m_defer);
    }

    int note(const Point3& at, tag_t object, const Lines& lines) const {
        // These pointers lead into the strings of lines, which must not change or go away before
        // the call below has returned.
        std::vector<const char*> texts;
        for (const std::string& line : lines) texts.push_back(line.c_str());
        return DLOG_measure_add_feedback(&at.x, object, std::ssize(texts), texts.data(), feature(), m_defer);
    }

    int distance() const {
        const MEASURE_way_s& way = MEASURE_ask_way(&m_record);
        // A projected distance needs its third point as well, so it takes another form of the
        // label than the plain dimension below.
        if (way.projects)
            return DLOG_measure_add_feedback(point(0), point(1), point(2), m_text.c_str(), feature(), m_defer);
        if (way.takes == MEASURE_takes_path) return DLOG_no_label;
        return DLOG__measures_along_curves(&m_record) ? length() : dimension(way.line_style, 0, 1, way.sign);
    }

    int length() const {
        const tag_t selected = DLOG__ask_first_selected_object(&m_record);
        // A single object gets the plain value at the second point. More of them get a line with
        // their number, the value below it, and one point for each curve that
        // find_points_on_curves accepts.
        if (m_record.measured_count <= 1)
            return DLOG_measure_add_feedback(point(1), selected, m_text.c_str(), feature(), m_defer);
        const std::string total = UString::format(nat110("Total (%d) objects"), m_record.measured_count).to_locale();
        // Written anew and not taken from m_text, because the value is given here without the mark
        // for approximate results.
        const std::string value = DLOG__write_result(m_record.caller->value, false, m_record.unit_symbol).to_locale();
        const char* const lines[] = {total.c_str(), value.c_str()};
        const std::vector<double> points = find_points_on_curves(m_record.selection);
        return DLOG_measure_add_feedback(point(1), selected, std::ssize(points) / 3, points.data(), std::ssize(lines),
                                         lines, feature(), m_defer);
    }

    int angle() const {
        // A label that can be moved keeps its id. If the update is refused, for instance because
        // that label can't be found, a new one is made below.
        if (m_record.label_update_in_place &&
            DLOG_set_feedback_points(m_record.label_id, m_text.c_str(), point(0), point(1), point(2)))
            return m_record.label_id;
        // The create_option chooses the side of the angle, as it does in draw_protractor, so label
        // and protractor agree.
        return DLOG_measure_add_feedback(m_record.create_option, point(0), point(1), point(2), m_text.c_str(),
                                         feature(), m_defer);
    }

    int extreme() const {
        if (m_record.method == JA_EXTREME_RADIUS || m_record.method == JA_EXTREME_AREA)
            return dimension(DLOG_diameter_style, 1, 0, "R ");
        if (m_record.method == JA_EXTREME_ANGLE) return angle();
        // The test for an empty list also protects the call of front() below.
        if (m_record.method != JA_EXTREME_POINT || m_record.extreme_points.empty()) return DLOG_no_label;
        return note(m_record.extreme_points.front(), DLOG__ask_first_listed_object(&m_record),
                    describe_point(&m_record, m_record.extreme_point));
    }

    const Record& m_record;
    const bool m_defer;
    const std::string m_text;  // of a single value
};
}  // namespace

void DLOG__create_measure_label(Record* record, bool defer) {
    DLOG__hide_dynamic_gwif(record);
    const int id = LabelMaker(record, defer).make();
    // The record keeps the label_id that it had when this measurement gets no label.
    if (id == DLOG_no_label) return;
    record->label_id = id;
    DLOG__note_measured(id, *record);
    if (record->type != DLOG_MEASURE_DISTANCE || !DLOG__measures_on_screen(record)) DLOG_allow_remove_button(id);
}

void DLOG__update_measure_label_on_ok(Record* record) {
    const DLOG_measurement_data_t& caller = *record->caller;
    FEATURE_RECORD* feature = caller.feature ? caller.feature : MEASURE_ask_frec(caller.measure);
    // Goes on only for a measure that is not associative and has a feature, from the caller or
    // else from its measure, where the label can be stored.
    if (record->associative || !feature) return;
    if (record->label_id != DLOG_no_label) {
        // A label that is already on screen is simply stored with the feature, and stays visible.
        DLOG_measure_update_feedback(record->label_id, feature);
        return;
    }
    if (MEASURE_ask_feedback_attributes(feature)) return;

    // For when it is asked for later. A label that is found at the same points is someone else's, and stays so.
    const int first_new_id = DLOG__feedback().next_id;
    // Nothing is shown, but the feature still needs the data of a label. One is made for the
    // purpose, stored and removed again, and the exchange leaves the record without a label, as it
    // was.
    DLOG__create_measure_label(record, true);
    const int id = std::exchange(record->label_id, DLOG_no_label);
    // New labels get ids from first_new_id on. A lower one was there before, so it must be neither
    // tied to this feature nor removed.
    if (id < first_new_id) return;
    // Has to come before the removal, while the label still exists to be stored.
    DLOG_measure_update_feedback(id, feature, false);
    DLOG_remove_feedback(id, false);
}

// ---- Lines ----
static int make_dashed(tag_t line) {
    using namespace OrvaneOpen;
    JA_display_modification_s* modification = nullptr;
    // If this fails there is no modification, hence nothing to dispose of. After it, Dispose runs
    // whatever the outcome, and its own failure is only logged so that it can't hide the earlier
    // error.
    if (const int error = DisplayManager.NewDisplayModification.journalled(&modification)) return error;
    int error = DisplayModification.SetNewFont.journalled(modification, RM_dashed_font);
    if (!error) error = DisplayModification.Apply.journalled(modification, std::vector{line});
    JAM_log_failure(DisplayModification.Dispose.journalled(modification));
    return error;
}

int DLOG__create_measure_line(Record* record) {
    // Brings the points up to date before they are used. If that leaves an error in the record, no
    // line is made.
    DLOG__update_math_and_geometry(true, false, record);
    if (record->error_code) return record->error_code;
    // The points of the record are in the displayed part's space, whereas the line is created in
    // the work part. In an assembly the two can differ.
    const QDS::Math::Transform to_work_part = CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space);
    tag_t line = NULL_TAG;
    int error = OrvaneOpen::CurveCollection.CreateLine.journalled(
        CONTEXT_ask_work_part(), to_work_part(record->points[0]), to_work_part(record->points[1]), &line);
    if (!error && !CONTEXT_ask_in_context()) error = make_dashed(line);
    // An error from making or dashing the line is returned at once, and the update is then not
    // run.
    return error ? error : OrvaneOpen::Update.DoUpdate.journalled(UNDO_QD_ask_latest_mark());
}

// ---- The user's choices ----
int DLOG__process_feedback_choices(Record* record, bool keep, bool no_line) {
    if (!DLOG__measure_data_is_available(record)) return 0;
    const bool wants_label = record->feedback_choice & DLOG_SHOW_LABEL;
    if (!record->feedback_on) {
        // With feedback switched off, a label that an earlier edit left with the feature is taken
        // away. Nothing else is done, and no line is made.
        if (wants_label && record->uses_ok && record->caller->feature)
            DLOG_remove_feedback(DLOG_find_feature(record->caller->feature));
        return 0;
    }
    if (wants_label) {
        DLOG__create_measure_label(record, false);
        DLOG__set_feedback_persistent(record->label_id, keep);
        // A label that is not to be kept is made to appear only on highlighting.
        if (!keep) DLOG__set_feedback_highlight_only(record->label_id, true);
    }
    // The label is a single bit of the choice, but the line is tested by size: every value from
    // DLOG_CREATE_LINE up asks for one.
    const bool wants_line = record->type == DLOG_MEASURE_DISTANCE && record->feedback_choice >= DLOG_CREATE_LINE;
    return wants_line && !no_line && DLOG__get_line_sensitivity(record) ? DLOG__create_measure_line(record) : 0;
}
