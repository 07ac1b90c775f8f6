/*
 * Turns the arguments of each measuring operation into one Definition and hands it to a scalar
 * object. A lambda for each kind fills the Definition; create or edit then adopts its inputs into
 * the part that keeps the measure. A MeasureClass can afterwards give that object a feature or an
 * expression, and dispose deletes it if it has neither. The place of an input in its list tells
 * its role, so the lambdas must keep that order. Most failures come back as codes, but
 * adopt_inputs raises its own.
 */
#include "scriptrec/measure.h"

#include <algorithm>

#include "corebase/error.h"
#include "gaugework/information.h"
#include "gaugework/inputs.h"
#include "gaugework/measure.h"
#include "gaugework/self_measure.h"
#include "modelstore/collector.h"
#include "modelstore/update.h"
#include "modelstore/update_rounds.h"
#include "undoledger/undo.h"
#include "zelt/geometry.h"

namespace OrvaneOpen {

using Definition = SCALAR_definition_s;

// ---- The measure manager ----
// What the user picked in the displayed part becomes the own of the part that keeps the measure.
static void adopt_inputs(Definition& definition, tag_t part) {
    const CONTEXT_quiet_scope context;
    // The work part is switched first, because the points at the end are converted into the space
    // of the part that is then the work part.
    CONTEXT_set_work_part_quiet(part);
    if (definition.all_inputs().empty()) ERROR_raise(QDS::Zelt::unsuitable, "measure_manager");
    // Changes a tag in place. Null is an unused place and stays null; a tag with no object behind
    // it is unsuitable, and one that maps to nothing belongs to another part. Both of these raise,
    // so the code after a call can rely on a usable tag.
    const auto adopt = [](tag_t& input) {
        if (!input) return;
        if (!TAG_ask_pointer_of_tag(input)) ERROR_raise(QDS::Zelt::unsuitable, "measure_manager");
        input = JAUTL_MEASURE_MANAGER_map_possible_occurrence(input);
        if (!input) ERROR_raise(MEASURE_in_other_part, "measure_manager");
    };
    std::ranges::for_each(definition.inputs, adopt);
    std::ranges::for_each(definition.objects, adopt);
    // Set 0 fills objects and set 1 fills objects2. With a first collector, its members thus take
    // the place of whatever objects held. The members are adopted one by one, since mapping the
    // collector's own tag does not map what is in it.
    for (const int set : {0, 1}) {
        tag_t& collector = definition.collectors[set];
        if (!collector) continue;
        adopt(collector);
        Tags members = QDS::SC_ask_members(collector);
        std::ranges::for_each(members, adopt);
        // The adopted members are also written back, so the collector and the definition name the
        // same objects.
        QDS::SC_set_members(collector, members);
        (set ? definition.objects2 : definition.objects) = members;  // the collector forgets those that are deleted
    }
    // Points were picked in the displayed part's coordinates and are kept in those of the work
    // part.
    for (Point3& point : definition.input_points)
        CONTEXT_adjust_point(CONTEXT_displayed_space, point, CONTEXT_work_space, point);
}

// The definition comes by value because adopting rewrites its tags and points. Unit and option are
// set here, as the lambdas that fill a definition don't know the unit.
static int create(tag_t part, tag_t unit, int option, Definition definition, tag_t* object) {
    adopt_inputs(definition, part);
    definition.unit_type = unit;
    definition.create_option = option;
    *object = SCALAR_create(part, std::move(definition))->tag();
    return 0;
}

// Puts a new definition into a stored measure. What the Edit arguments don't carry is taken over
// from the old definition, and that has to happen before the redefinition, as old only refers to
// what the scalar holds.
static int edit(tag_t measure, Definition definition) {
    SCALAR_so* scalar = SCALAR_ask(measure);
    if (!scalar) return QDS::Zelt::nothing_there;
    // Opened before the inputs are adopted, since that already changes the members of collectors.
    // Only the successful end reaches keep().
    UNDO_change change("", UNDO_hidden);
    // The part is asked of the measure itself; the one passed to the Edit operation is not used.
    adopt_inputs(definition, scalar->GetPart()->tag());
    const Definition& old = scalar->GetDefinition();
    definition.unit_type = old.unit_type;
    // For the two angle kinds the new arguments say which of the two angles is meant, as !minor in
    // create_option, so the stored option must not overwrite it.
    if (definition.kind != SCALAR_angle && definition.kind != SCALAR_angle_3_points)
        definition.create_option = old.create_option;
    definition.exact = old.exact;
    definition.output = old.output;
    if (definition.kind == SCALAR_distance) std::ranges::copy(old.input_points, definition.input_points);  // its picks
    if (const int error = MEASURE_redefine(scalar, std::move(definition))) return error;
    // Whether the measure now depends on itself can only be seen once the new inputs are in place.
    if (MEASURE_drives_itself(scalar)) return UPDATE_refuse_circle();
    change.keep();
    return 0;
}

// Makes the pair of operations for one kind: "Distance" gives CreateDistance and EditDistance.
// Only the type of the passed lambda is used, and F() makes a new one at each call. That works
// because these lambdas capture nothing; one with a capture would not compile here.
template <class... Arguments>
template <class F>
MeasureOperations<Arguments...>::MeasureOperations(const std::string& name, F)
    : Create(("OrvaneOpen.MeasureManager.Create" + name).c_str(),
             [](tag_t part, tag_t unit, int option, Arguments... arguments, tag_t* object) {
                 return create(part, unit, option, F()(arguments...), object);
             }),
      Edit(("OrvaneOpen.MeasureManager.Edit" + name).c_str(),
           [](tag_t, tag_t measure, Arguments... arguments) { return edit(measure, F()(arguments...)); }) {}

// The Open operations differ in name only: each answers the scalar behind a feature and does not
// compare its kind with the name.
static MeasureOpening opening(const std::string& name) {
    return {("OrvaneOpen.MeasureManager.Open" + name).c_str(), [](tag_t, tag_t feature, tag_t* object) {
                *object = OM_ask_object_tag(SCALAR_ask(feature));
                return *object ? 0 : static_cast<int>(QDS::Zelt::nothing_there);
            }};
}

// Deletes a measure object only while neither a feature nor an expression stands for it. It
// answers 0 in every case, also for a tag that is no measure, so it can be called after
// CreateFeature without losing the result.
static int dispose(tag_t object) {
    SCALAR_so* scalar = SCALAR_ask(object);
    if (scalar && !scalar->GetFeature() && scalar->GetExpressions().empty()) OM_delete_object(scalar);
    return 0;
}

// ---- What the arguments of the operations say ----
static Definition define(SCALAR_kind_e kind, const Tags& inputs, const Tags& collectors = {}) {
    Definition definition;
    definition.kind = kind;
    std::ranges::copy(inputs, definition.inputs);
    std::ranges::copy(collectors, definition.collectors);
    return definition;
}
// Adds how to measure (method) and which result is wanted (mode, kept as result_kind).
static Definition distance(SCALAR_kind_e kind, int method, int mode, const Tags& inputs, const Tags& collectors = {}) {
    Definition definition = define(kind, inputs, collectors);
    definition.method = method;
    definition.result_kind = mode;
    return definition;
}
// The projection is an index from 0 to 3 in the order of this table: 0 gives JA_MINIMUM, 2 gives
// JA_PROJECTED_MAXIMUM.
static int mode_of(int projection) {
    static constexpr int modes[] = {JA_MINIMUM, JA_PROJECTED_MINIMUM, JA_PROJECTED_MAXIMUM, JA_MAXIMUM};
    return modes[projection];
}

// Curves come either directly or by a collector; in the second case objects starts empty and
// adopt_inputs fills it from the members.
static Definition length(const Tags& curves, tag_t collector = NULL_TAG) {
    Definition definition = distance(SCALAR_length, JA_DISTANCE_LENGTH, JA_MINIMUM, {}, {collector});
    definition.objects = curves;
    return definition;
}
// The five units are expected as area, volume, mass, length, weight. A shorter list makes at()
// throw, before a measure is made or changed.
static Definition bodies(const Tags& units, const Numbers& accuracy, const Tags& objects, tag_t collector = NULL_TAG) {
    Definition definition = define(SCALAR_mass, {}, {collector});
    definition.objects = objects;
    definition.area_unit = units.at(0);
    definition.volume_unit = units.at(1);
    definition.mass_unit = units.at(2);
    definition.length_unit = units.at(3);
    definition.weight_unit = units.at(4);
    // More than one accuracy sets inner_option and moves the values up by one place: a single
    // value goes to display_factors[1], while three values go to places 2, 3 and 4.
    definition.inner_option = accuracy.size() > 1;
    std::ranges::copy(accuracy, definition.display_factors + 1 + definition.inner_option);
    return definition;
}
// Takes two units, area and then length. Its one accuracy uses display_factors[0], which bodies
// leaves alone.
static Definition faces(const Tags& units, double accuracy, const Tags& objects, tag_t collector = NULL_TAG) {
    Definition definition = define(SCALAR_area, {}, {collector});
    definition.objects = objects;
    definition.area_unit = units.at(0);
    definition.length_unit = units.at(1);
    definition.display_factors[0] = accuracy;
    return definition;
}
// The objects come by collector only; inputs holds the directions or the axis. The method follows
// from the kind, and any kind other than the three polar ones is measured as an extreme point.
static Definition extreme(SCALAR_kind_e kind, int choice, const Tags& inputs, tag_t collector, bool inner) {
    Definition definition = define(kind, inputs, {collector});
    definition.method = kind == SCALAR_polar_radius  ? JA_EXTREME_RADIUS
                        : kind == SCALAR_polar_angle ? JA_EXTREME_ANGLE
                        : kind == SCALAR_polar_area  ? JA_EXTREME_AREA
                                                     : JA_EXTREME_POINT;
    definition.result_kind = choice;
    definition.inner_option = inner;
    return definition;
}

// The designated initializers must stay in the order in which the header declares the members, or
// this won't compile.
const MeasureManagerClass MeasureManager{
    .Begin{"OrvaneOpen.MeasureManager.Begin", [](tag_t) { return 0; }},
    .End{"OrvaneOpen.MeasureManager.End",
         [](tag_t part) {
             // Clears away the measure objects that the command left in the part. By the rule in
             // dispose, those with a feature or an expression stay.
             for (const SCALAR_so* scalar : OM_ask_referrers<SCALAR_so>(TAG_ask_pointer_of_tag(part), "part"))
                 dispose(scalar->tag());
             return 0;
         }},
    .UpdateGeneric{"OrvaneOpen.MeasureManager.UpdateGeneric",
                   [](tag_t, tag_t feature) -> int {
                       SCALAR_so* scalar = SCALAR_ask(feature);
                       // Redefining a measure with its own definition takes it again; the inputs
                       // are already those of its part and need no adopting.
                       return scalar ? MEASURE_redefine(scalar, scalar->GetDefinition()) : QDS::Zelt::nothing_there;
                   }},
    .OpenDistance = opening("Distance"),
    .OpenLength = opening("Length"),
    .OpenAngle = opening("Angle"),
    .OpenMassProperties = opening("MassProperties"),
    .OpenFaceProperties = opening("FaceProperties"),
    .OpenExtremePoint = opening("ExtremePoint"),
    .OpenPolarRadius = opening("PolarRadius"),
    .OpenPolarAngle = opening("PolarAngle"),
    .OpenPolarArea = opening("PolarArea"),
    .OpenPoint = opening("Point"),

    .Distance{"Distance",
              [](bool maximum, tag_t a, tag_t b) {
                  // The maximum has a kind of its own here, so kind and mode must change together.
                  return maximum ? distance(SCALAR_maximum_distance, JA_DISTANCE_OBJECTS, JA_MAXIMUM, {a, b})
                                 : distance(SCALAR_distance, JA_DISTANCE_OBJECTS, JA_MINIMUM, {a, b});
              }},
    .CollectorDistance{
        "CollectorDistance",
        [](bool maximum, tag_t a, tag_t b) {
            // One kind serves both cases and only the mode differs. The collectors go into sets 0
            // and 1, whose members become objects and objects2.
            return distance(SCALAR_collectors, JA_DISTANCE_COLLECTORS, maximum ? JA_MAXIMUM : JA_MINIMUM, {}, {a, b});
        }},
    .LocalDistance{
        "LocalDistance",
        [](tag_t a, Point3 point_a, tag_t b, Point3 point_b) {
            Definition definition = distance(SCALAR_local_distance, JA_DISTANCE_OBJECTS, JA_LOCAL_MINIMUM, {a, b});
            // Each point has the same index as the object it was picked on.
            definition.input_points[0] = point_a;
            definition.input_points[1] = point_b;
            return definition;
        }},
    .ProjectedDistance{
        "ProjectedDistance",
        [](tag_t a, tag_t b, tag_t direction, int projection) {
            // The direction is the third input, after the two objects.
            return distance(SCALAR_projected_distance, JA_DISTANCE_PROJECTED, mode_of(projection), {a, b, direction});
        }},
    .ProjectedCollectorDistance{"ProjectedCollectorDistance",
                                [](tag_t a, tag_t b, tag_t direction, int projection) {
                                    // The two nulls keep the direction at index 2, as in
                                    // ProjectedDistance, while the objects come by collector.
                                    // adopt_inputs passes over them.
                                    return distance(SCALAR_projected_collectors, JA_DISTANCE_PROJECTED_COLLECTORS,
                                                    mode_of(projection), {NULL_TAG, NULL_TAG, direction}, {a, b});
                                }},
    .ComponentSetDistance{"ComponentSetDistance",
                          [](tag_t a, tag_t b) {
                              return distance(SCALAR_component_sets, JA_DISTANCE_COMPONENT_SETS, JA_MINIMUM, {a, b});
                          }},
    .ArcSize{"ArcSize",
             [](bool diameter, tag_t arc, Point3 point) {
                 Definition definition = diameter
                                             ? distance(SCALAR_arc_diameter, JA_DISTANCE_DIAMETER, JA_MINIMUM, {arc})
                                             : distance(SCALAR_arc_radius, JA_DISTANCE_RADIUS, JA_MINIMUM, {arc});
                 // The point lies near the arc and is converted along with the other input points.
                 definition.input_points[0] = point;
                 return definition;
             }},
    .CollectorLength{"CollectorLength", [](tag_t curves) { return length({}, curves); }},
    .Length{"Length", [](Tags curves) { return length(curves); }},
    .Angle{"Angle",
           [](tag_t a, int end_a, tag_t b, int end_b, bool minor, bool true_angle) {
               // The kind of angle, true or in space, is kept as result_kind, and ends[0] and
               // ends[1] belong to a and b.
               Definition definition =
                   distance(SCALAR_angle, JA_ANGLE_OBJECTS, true_angle ? JA_TRUE_ANGLE : JA_ANGLE_3D, {a, b});
               definition.create_option = !minor;
               definition.ends[0] = end_a;
               definition.ends[1] = end_b;
               return definition;
           }},
    .AngleOfPoints{"AngleOfPoints",
                   [](tag_t vertex, tag_t a, tag_t b, bool minor) {
                       // The vertex is the first argument but the middle input, between the points
                       // on the two sides.
                       Definition definition = define(SCALAR_angle_3_points, {a, vertex, b});
                       definition.create_option = !minor;
                       return definition;
                   }},
    .MassProperties{"MassProperties",
                    [](Tags units, Numbers accuracy, Tags objects) { return bodies(units, accuracy, objects); }},
    .CollectorMassProperties{
        "CollectorMassProperties",
        [](Tags units, Numbers accuracy, tag_t objects) { return bodies(units, accuracy, {}, objects); }},
    .FaceProperties{"FaceProperties",
                    [](Tags units, double accuracy, Tags objects) { return faces(units, accuracy, objects); }},
    .CollectorFaceProperties{
        "CollectorFaceProperties",
        [](Tags units, double accuracy, tag_t objects) { return faces(units, accuracy, {}, objects); }},
    .ExtremePoint{"ExtremePoint",
                  [](Tags directions, tag_t objects, bool inner) {
                      // There is no choice to pass: the greatest is always asked for, along the
                      // directions in the order given.
                      return extreme(SCALAR_extreme_point, JA_GREATEST, directions, objects, inner);
                  }},
    .PolarRadius{"PolarRadius",
                 [](int choice, tag_t axis, tag_t objects, bool inner) {
                     return extreme(SCALAR_polar_radius, choice, {axis}, objects, inner);
                 }},
    .PolarAngle{"PolarAngle",
                [](int choice, tag_t axis, tag_t direction, tag_t objects, bool inner) {
                    // The axis is input 0 and the direction input 1; PolarRadius has the axis in
                    // the same place.
                    return extreme(SCALAR_polar_angle, choice, {axis, direction}, objects, inner);
                }},
    .PolarArea{"PolarArea",
               [](tag_t objects, bool inner) { return extreme(SCALAR_polar_area, JA_GREATEST, {}, objects, inner); }},
    .Point{"Point",
           [](tag_t point, tag_t system) {
               return define(SCALAR_point, {point, system});
           }},
};

// ---- Measure objects ----
MeasureClass::MeasureClass(const std::string& name)
    : CreateFeature(("OrvaneOpen." + name + ".CreateFeature").c_str(),
                    [](tag_t object, tag_t* measure) {
                        SCALAR_so* scalar = SCALAR_ask(object);
                        if (!scalar) return static_cast<int>(QDS::Zelt::nothing_there);
                        const int error = MEASURE_create_feature(scalar);
                        // The measure is answered by the object's own tag, and only on success;
                        // after an error the caller's variable is untouched.
                        if (!error) *measure = object;
                        return error;
                    }),
      CreateExpression(("OrvaneOpen." + name + ".CreateExpression").c_str(),
                       [](tag_t object, int result, std::string* variable) {
                           // The expression's name is read from the scalar after it has been made,
                           // since only then is it known to be there.
                           SCALAR_so* scalar = SCALAR_ask(object);
                           if (!scalar) return static_cast<int>(QDS::Zelt::nothing_there);
                           const int error = MEASURE_create_expression(scalar, result);
                           if (!error) *variable = scalar->GetUserObjectName();
                           return error;
                       }) {}
// All ten run the same code under different names, and the object's kind is not compared with the
// class.
const MeasureClass MeasureDistance("MeasureDistance"), MeasureLength("MeasureLength"), MeasureBodies("MeasureBodies"),
    MeasurePoint("MeasurePoint"), MeasureAngle("MeasureAngle"), MeasureFaces("MeasureFaces"),
    MeasureRectangularExtreme("MeasureRectangularExtreme"), MeasurePolarRadius("MeasurePolarRadius"),
    MeasurePolarAngle("MeasurePolarAngle"), MeasurePolarArea("MeasurePolarArea");

// Changes one field in a copy of the definition and stores the whole again. This goes through
// SetDefinition and not through MEASURE_redefine, as edit does. T is deduced from the field and
// the value, so both must have exactly the same type.
template <class T> static int set(tag_t object, T DLOG__ja_data_t::*field, T value) {
    SCALAR_so* scalar = SCALAR_ask(object);
    if (!scalar) return QDS::Zelt::nothing_there;
    Definition definition = scalar->GetDefinition();
    definition.*field = value;
    scalar->SetDefinition(std::move(definition));
    return 0;
}

const GenericMeasureClass GenericMeasure{
    .SetExact{"OrvaneOpen.GenericMeasure.SetExact",
              [](tag_t object, bool exact) { return set(object, &Definition::exact, exact); }},
    .SetResultKind{"OrvaneOpen.GenericMeasure.SetResultKind",
                   [](tag_t object, int kind) { return set(object, &Definition::result_kind, kind); }},
    .Information{"OrvaneOpen.GenericMeasure.Information",
                 [](tag_t object) -> int {
                     const SCALAR_so* scalar = SCALAR_ask(object);
                     return scalar ? MEASURE_output_information(scalar) : QDS::Zelt::nothing_there;
                 }},
    .Dispose{"OrvaneOpen.GenericMeasure.Dispose", dispose},
};

}  // namespace OrvaneOpen
