/*
 * Writes measurements to the listing window: a title, the names of what was measured, then
 * labelled values. MEASURE_output_information takes a stored scalar's measurement afresh, while
 * the other functions list what a dialog's record holds or its caller passes in. Lengths, masses
 * and angles are shown in the work part's information units. Some values arrive in the root part's
 * base units and are scaled here, others are already in the listed unit, so each value has to be
 * scaled exactly once.
 */
#include "gaugework/information.h"

#include "gaugework/angles.h"
#include "gaugework/measure.h"
#include "gaugework/points.h"
#include "gaugework/properties.h"
#include "gaugework/single_measure.h"
#include "modelstore/collector.h"
#include "modelstore/unit.h"
#include "spacework/so.h"
#include "toolshelf/listed_value.h"
#include "toolshelf/listwin.h"

using namespace QDS::Part::Unit;
using QDS::Math::Point3;
using QDS::Math::Vector3;

static TypeRef listed_unit(MeasureRef measure) { return GetInfoType(CONTEXT_ask_work_part(), measure); }
// Converts the number 1 to get a factor, which suits units that differ by scale alone. It depends
// on the current root part, so that has to be set before the call.
static double factor_from_base(MeasureRef measure) {
    return Convert(GetBaseType(CONTEXT_ask_root_part(), measure), listed_unit(measure), 1);
}

// Neither converts nor adds a unit; callers scale the vector first and append the symbol
// themselves.
static std::string write(const Vector3& a, MeasureRef measure = MEASURE_LENGTH) {
    return LISTWIN_write_number(a.x, measure) + ", " + LISTWIN_write_number(a.y, measure) + ", " +
           LISTWIN_write_number(a.z, measure);
}

namespace {
// The constructor writes the heading, and each add writes one more line, so a Listing should be
// created only once the values are known to exist.
class Listing {
public:
    Listing(const char* title, const DLOG__ja_data_t& data) {
        listUIaddLine(nat110(title));
        for (const tag_t input : data.inputs) name(input);
        for (const int set : {0, 1})
            for (const tag_t member : JAUTL_ask_objects(&data, set)) name(member);
    }
    void add(const char* label, const std::string& text) const { base_ListWin_OutputString(nat110(label), text); }
    // Expects the value in the listed unit already and only adds the symbol, unlike the overload
    // for points, which scales from base units.
    void add(const char* label, double value, MeasureRef measure) const {
        add(label, LISTWIN_write_number(value, measure) + " " + GetLocalizedSymbol(listed_unit(measure)));
    }
    void add(const char* label, const Point3& point) const {
        add(label, write(factor_from_base(MEASURE_LENGTH) * (point - Point3())) + " " +
                       GetLocalizedSymbol(listed_unit(MEASURE_LENGTH)));
    }

private:
    void name(tag_t object) const {
        Point3 place;  // of a point that stands only for where the user has clicked
        // An internal object that yields a point is listed by its coordinates; if asking for them
        // fails, its name is used. The null check keeps empty input slots out of the list.
        if (SO_IsSoInternal(object) && !MEASURE_ask_point(object, &place))
            add("Point", place);
        else if (object)
            add("Object", OM_ask_user_name(object));
    }
    // As a member it is built before the constructor's body runs, so it is there when the title is
    // written, and it lasts as long as the Listing.
    const BASE_LISTWIN_device m_device;
};
}  // namespace

// ---- Measure objects ----
// Where the user sees them, in the unit of what is measured.
static void list_inertia(const Listing& listing, const DLOG__ja_data_t& data,
                         const QDS::Math::Transform& to_displayed) {
    double results[5];
    Point3 centroid, label_point;
    Vector3 moments;
    QDS::Math::Matrix3 axes;
    // On failure the inertia lines are left out, and the values listed before them stand.
    if (JAUTL_MEASURE_BODIES_calculate_properties(&data, results, &centroid, &label_point, &moments, &axes)) return;
    const double length = factor_from_base(MEASURE_LENGTH);
    // The transform also scales into the displayed part's unit, while add expects the unit of the
    // scalar's part. Dividing by the scale undoes that: at scale 25.4, x = 2 becomes 50.8 and then
    // 2 again.
    listing.add("Centroid", Point3() + 1 / to_displayed.scale * (to_displayed(centroid) - Point3()));
    // A moment is mass times length squared, so the length factor goes in twice: a length factor
    // of 10 makes the number 100 times larger.
    listing.add("Principal Moments",
                write(factor_from_base(MEASURE_MASS) * length * length * moments, MEASURE_MOMENT_OF_INERTIA) + " " +
                    GetLocalizedSymbol(listed_unit(MEASURE_MASS)) + "*" +
                    GetLocalizedSymbol(listed_unit(MEASURE_LENGTH)) + "^2");
    for (const Vector3& axis : {axes.x, axes.y, axes.z}) listing.add("Principal Axis", write(to_displayed(axis)));
}

int MEASURE_output_information(const SCALAR_so* scalar) {
    const bool in_work_part = scalar->GetPart()->tag() == CONTEXT_ask_work_part();
    // Asked for before the root part is switched below. A scalar of another part gets the default
    // transform.
    const QDS::Math::Transform to_displayed =
        in_work_part ? CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space) : QDS::Math::Transform();
    const CONTEXT_quiet_scope context;
    CONTEXT_set_root_part_quiet(scalar->GetPart()->tag());
    SCALAR_result_s results;
    // Returns before the Listing exists, so a failed measurement writes nothing, not even a title.
    if (const int error = MEASURE_take(scalar, scalar->GetDefinition(), &results)) return error;
    const Listing listing(MEASURE_ask_title(scalar->GetKind()), scalar->GetDefinition());
    // Values are matched to outputs by position alone, so MEASURE_take must deliver them in the
    // order of MEASURE_ask_outputs, one for each.
    auto value = results.values.begin();
    for (const MEASURE_output_s& output : MEASURE_ask_outputs(scalar->GetKind()))
        listing.add(output.name, factor_from_base(output.measure) * *value++, output.measure);
    if (MEASURE_ask_rules(scalar->GetKind()).is_weighed) list_inertia(listing, scalar->GetDefinition(), to_displayed);
    return 0;
}

// ---- What a dialog has ----
void JAUTL_SINGLE_MEASURE_output_distance_info(const DLOG__ja_data_t* data) {
    const double distance = VEC3_mag(data->screen_points[1] - data->screen_points[0]);
    Listing("Measure Distance", *data).add("Distance", factor_from_base(MEASURE_LENGTH) * distance, MEASURE_LENGTH);
}
// The value comes in the listed unit but the start point in base units, since only the point is
// scaled by add.
void JAUTL_SINGLE_MEASURE_output_distance_info(const DLOG__ja_data_t* data, const Point3& start,
                                               const Vector3& direction, double value) {
    const Listing listing("Measure Distance", *data);
    listing.add("Distance", value, MEASURE_LENGTH);
    listing.add("From", start);
    if (MEASURE_ask_way(data).projects) listing.add("Direction", write(direction));
}

void JAUTL_SINGLE_MEASURE_output_angle_info(const DLOG__ja_data_t* data) {
    // Null units ask for plain radians, which are then converted once: 1.5708 is listed as 90
    // where the unit is degrees.
    const double radians = JAUTL_SINGLE_MEASURE_calculate_angle(data, NULL_TAG, NULL_TAG, data->screen_points);
    JAUTL_SINGLE_MEASURE_output_angle_info(
        data, Convert(GetTypeWithName(MEASURE_ANGLE, "Radian"), listed_unit(MEASURE_ANGLE), radians));
}
void JAUTL_SINGLE_MEASURE_output_angle_info(const DLOG__ja_data_t* data, double value) {
    Listing("Measure Angle", *data).add("Angle", value, MEASURE_ANGLE);
}

// Takes coordinates that are already in the listed unit; they go out as three numbers, because add
// would scale a point.
void JAUTL_SINGLE_MEASURE_output_point_info(const DLOG__ja_data_t* data, const Point3& coordinates) {
    const Listing listing(MEASURE_ask_title(SCALAR_point), *data);
    listing.add("X", coordinates.x, MEASURE_LENGTH);
    listing.add("Y", coordinates.y, MEASURE_LENGTH);
    listing.add("Z", coordinates.z, MEASURE_LENGTH);
}

void JAUTL_SINGLE_MEASURE_output_arclength_info(const DLOG__ja_data_t* data) {
    DLOG__ja_data_t curves;  // its collector may be behind the times
    // Only the objects are copied, so the heading names the curves and not the record's inputs.
    curves.objects = data->objects;
    double sum = 0;
    for (const tag_t curve : MEASURE_ask_present(curves.objects)) {
        double length = 0;
        bool approximate = false;
        // With null units the length comes back unconverted, and the sum is scaled once at the
        // end. A curve whose length cannot be had adds nothing, though the heading still names it.
        if (!JAUTL_SINGLE_MEASURE_ask_arc_length(curve, NULL_TAG, NULL_TAG, data->exact, &length, &approximate))
            sum += length;
    }
    Listing("Measure Length", curves).add("Length", factor_from_base(MEASURE_LENGTH) * sum, MEASURE_LENGTH);
}
