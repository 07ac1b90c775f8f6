// Keeping a measurement in the part. All of it goes through the measure manager, so that the journal can replay it.
#include <algorithm>

#include "corebase/error.h"
#include "dlog_measure_data.h"
#include "gaugework/measure.h"
#include "gaugework/single_measure.h"
#include "modelstore/solid.h"
#include "qdutilsint/measure/dlog_measure_ang.h"
#include "scriptrec/measure.h"

using namespace OrvaneOpen;
using namespace QDS::Part::Unit;
using Record = DLOG__measurement_data_s;

void DLOG__measure_manager_begin(tag_t work_part) { JAM_log_failure(MeasureManager.Begin.journalled(work_part)); }
void DLOG__measure_manager_end(tag_t work_part) { JAM_log_failure(MeasureManager.End.journalled(work_part)); }

// ---- Making a measure object ----
constexpr int no_measure_object = -1;

static const MeasureOpening* ask_opening(const Record* record) {
    static const MeasureOpening* const extremes[] = {&MeasureManager.OpenExtremePoint, &MeasureManager.OpenPolarRadius,
                                                     &MeasureManager.OpenPolarAngle, &MeasureManager.OpenPolarArea};
    switch (DLOG__ask_measure_group(record->type)) {
        case DLOG_LENGTH_GROUP:
            return record->type == DLOG_MEASURE_LENGTH || MEASURE_ask_way(record).takes == MEASURE_takes_curves
                       ? &MeasureManager.OpenLength
                       : &MeasureManager.OpenDistance;
        case DLOG_ANGLE_GROUP:
            return &MeasureManager.OpenAngle;
        case DLOG_BODY_GROUP:
            return &MeasureManager.OpenMassProperties;
        case DLOG_FACE_GROUP:
            return &MeasureManager.OpenFaceProperties;
        case DLOG_EXTREME_GROUP: {
            const bool known = record->type == DLOG_MEASURE_EXTREMES && record->method >= 0 && record->method < 4;
            return known ? extremes[record->method] : nullptr;
        }
        case DLOG_POINT_GROUP:
            return &MeasureManager.OpenPoint;
        default:
            return nullptr;
    }
}

static Tags ask_units(const Record* record, const std::vector<KQ_UNIT_MEASURE_TYPE_e>& measures) {
    Tags units;
    const Type* wanted = record->caller->unit_type;
    for (const auto measure : measures)
        units.push_back(OM_ask_object_tag(wanted && GetMeasure(wanted->GetRef()) == measure
                                              ? wanted
                                              : AskObject(GetInfoType(CONTEXT_ask_work_part(), measure))));
    return units;
}

// The collector follows when its rules find other objects, but it knows none of an analysis.
static bool uses_collector(const Record* record, const Tags& objects) {
    return record->collectors[0] && !std::ranges::count(objects, RM_cae_geometry, RM_ask_entity_type);
}

static tag_t ask_edited(const Record* record) {
    const DLOG_measurement_data_t* caller = record->caller;
    return caller->feature ? caller->feature->tag() : caller->measure;
}

namespace {
// Tells the measure manager what is measured: for a new measure object or, without one, for the measure being edited.
class Definition {
public:
    Definition(const Record* record, bool reverse, tag_t* object)
        : m_record(*record), m_reverse(reverse), m_object(object) {}

    int give() const {
        const auto& [first, second, third] = m_record.inputs;
        switch (DLOG__ask_measure_group(m_record.type)) {
            case DLOG_LENGTH_GROUP:
                return m_record.type == DLOG_MEASURE_LENGTH ? give_length() : give_distance();
            case DLOG_ANGLE_GROUP:
                return m_record.method == JA_ANGLE_POINTS
                           ? give(MeasureManager.AngleOfPoints, second, first, third, !m_record.create_option)
                           : give(MeasureManager.Angle, first, ask_end(0), second, ask_end(1), !m_record.create_option,
                                  m_record.result_kind == JA_TRUE_ANGLE);
            case DLOG_BODY_GROUP:
                return give_bodies();
            case DLOG_FACE_GROUP:
                return give_faces();
            case DLOG_EXTREME_GROUP:
                return give_extreme();
            case DLOG_POINT_GROUP:
                return give(MeasureManager.Point, first, second);
            default:
                return no_measure_object;
        }
    }

private:
    template <class... Arguments>
    int give(const MeasureOperations<Arguments...>& operations, std::type_identity_t<Arguments>... arguments) const {
        const tag_t part = CONTEXT_ask_work_part();
        return m_object ? operations.Create.journalled(part, m_record.unit_type, m_record.create_option, arguments...,
                                                       m_object)
                        : operations.Edit.journalled(part, ask_edited(&m_record), arguments...);
    }

    int give_distance() const {
        const auto& [first, second, third] = m_record.inputs;
        const auto& [set, second_set] = m_record.collectors;
        const int mode = m_record.result_kind;
        const int projection = JAUTL_SINGLE_MEASURE_determine_projected_type_from_mode(mode);
        const MEASURE_way_s& way = MEASURE_ask_way(&m_record);
        if (way.takes == MEASURE_takes_curves) return give_length();
        if (way.takes == MEASURE_takes_components) return give(MeasureManager.ComponentSetDistance, first, second);
        if (way.takes == MEASURE_takes_round)
            return give(MeasureManager.ArcSize, m_record.method == JA_DISTANCE_DIAMETER, first,
                        m_record.input_points[0]);
        if (way.takes == MEASURE_takes_sets)
            return way.projects ? give(MeasureManager.ProjectedCollectorDistance, set, second_set,
                                       m_record.direction_object, projection)
                                : give(MeasureManager.CollectorDistance, mode == JA_MAXIMUM, set, second_set);
        if (way.projects)
            return at_picks(
                give(MeasureManager.ProjectedDistance, first, second, m_record.direction_object, projection));
        if (!second && JAUTL_MEASURE_MANAGER_is_a_curve(first)) return give(MeasureManager.Length, {first});
        if (mode == JA_LOCAL_MINIMUM)
            return give(MeasureManager.LocalDistance, first, m_record.input_points[0], second,
                        m_record.input_points[1]);
        if (mode == JA_MAXIMUM) return give(MeasureManager.Distance, true, first, second);
        if (DLOG__measures_along_curves(&m_record)) return give_length();
        return at_picks(give(MeasureManager.Distance, false, first, second));
    }

    int at_picks(int error) const {
        if (!error) MEASURE_set_picks(m_object ? *m_object : ask_edited(&m_record), m_record.input_points);
        return error;
    }

    int give_length() const {
        const auto& [first, second, third] = m_record.inputs;
        const MEASURE_takes_e takes = MEASURE_ask_way(&m_record).takes;
        if (takes == MEASURE_takes_its_ends) return give(MeasureManager.Length, {first, second});
        if (takes == MEASURE_takes_path) return give(MeasureManager.Length, m_record.objects);
        return m_record.collectors[0] ? give(MeasureManager.CollectorLength, m_record.collectors[0])
                                      : give(MeasureManager.Length, DLOG__ask_measured_objects(&m_record));
    }

    int give_bodies() const {
        double tolerance, accuracy, values[12];
        int selector;
        DLOG_ask_measurement_tols(&tolerance, &accuracy, &selector, values);
        const Numbers accuracies = selector ? Numbers(values + 1, values + 11) : Numbers{values[0]};
        const Tags units =
            ask_units(&m_record, {MEASURE_AREA, MEASURE_VOLUME, MEASURE_MASS, MEASURE_LENGTH, MEASURE_FORCE});
        const Tags bodies = DLOG__ask_measured_objects(&m_record);
        return uses_collector(&m_record, bodies)
                   ? give(MeasureManager.CollectorMassProperties, units, accuracies, m_record.collectors[0])
                   : give(MeasureManager.MassProperties, units, accuracies, bodies);
    }

    int give_faces() const {
        double tolerance, accuracy, values[12];
        int selector;
        DLOG_ask_measurement_tols(&tolerance, &accuracy, &selector, values);
        const Tags units = ask_units(&m_record, {MEASURE_AREA, MEASURE_LENGTH});
        const Tags faces = DLOG__ask_measured_objects(&m_record);
        return uses_collector(&m_record, faces)
                   ? give(MeasureManager.CollectorFaceProperties, units, accuracy, m_record.collectors[0])
                   : give(MeasureManager.FaceProperties, units, accuracy, faces);
    }

    int give_extreme() const {
        const auto& [first, second, third] = m_record.inputs;
        const bool inner = m_record.inner_option == 1;
        const tag_t objects = m_record.collectors[0];
        switch (m_record.method) {
            case JA_EXTREME_POINT:
                return give(MeasureManager.ExtremePoint, {first, second, third}, objects, inner);
            case JA_EXTREME_RADIUS:
                return give(MeasureManager.PolarRadius, m_record.result_kind, first, objects, inner);
            case JA_EXTREME_ANGLE:
                return give(MeasureManager.PolarAngle, m_record.result_kind, first, second, objects, inner);
            default:
                return give(MeasureManager.PolarArea, objects, inner);
        }
    }

    // The qualifier names the end that the arm points to when it is reversed, as it is for measures that are kept.
    int ask_end(int input) const {
        const int qualifier =
            DLOG__get_qualifier(m_record.inputs[input], m_record.exact, m_record.input_points[input], m_reverse);
        return qualifier == JA_NEAR_START ? JA_FROM_END : qualifier == JA_NEAR_END ? JA_FROM_START : JA_NO_END;
    }

    const Record& m_record;
    const bool m_reverse;
    tag_t* const m_object;
};
}  // namespace

int DLOG__create_measure_object(Record* record, bool reverse, tag_t* object) {
    const MeasureOpening* open = ask_opening(record);
    if (!open) return no_measure_object;
    return ERROR_catch("dlog_measure_util", [&] {
        const int error = record->caller->feature
                              ? open->journalled(CONTEXT_ask_work_part(), record->caller->feature->tag(), object)
                              : Definition(record, reverse, object).give();
        return error ? error : GenericMeasure.SetExact.journalled(*object, record->exact);
    });
}

// ---- Committing ----
static bool succeeds(Record* record, int error) {
    record->commit_error = error;
    return !error;
}

static int redefine(const Record* record, bool reverse) {
    if (!ask_opening(record)) return no_measure_object;
    return ERROR_catch("dlog_measure_util", [&] { return Definition(record, reverse, nullptr).give(); });
}

template <class F> static int with_measure_object(Record* record, bool reverse, F keep) {
    struct Object {
        tag_t tag = NULL_TAG;
        ~Object() {
            if (tag) JAM_log_failure(GenericMeasure.Dispose.journalled(tag));
        }
    } object;
    const int error = DLOG__create_measure_object(record, reverse, &object.tag);
    return error ? error : keep(object.tag);
}

bool DLOG__commit_measure_feature(Record* record, const MeasureClass& measure_class, bool reverse) {
    if (record->caller->feature) return succeeds(record, redefine(record, reverse));
    const auto keep = [&](tag_t object) {
        return measure_class.CreateFeature.journalled(object, &record->caller->measure);
    };
    if (!succeeds(record, with_measure_object(record, reverse, keep))) return false;
    DLOG__set_result_expression_name(record);
    return true;
}

bool DLOG__commit_measure_expression(Record* record, const MeasureClass& measure_class, bool reverse, int result) {
    DLOG_measurement_data_t& caller = *record->caller;
    const auto keep = [&](tag_t object) {
        return measure_class.CreateExpression.journalled(object, result, &caller.formula);
    };
    if (!ask_edited(record)) return succeeds(record, with_measure_object(record, reverse, keep));
    if (!succeeds(record, redefine(record, reverse))) return false;
    if (caller.feature) {  // it has its expressions already
        caller.measure = ask_edited(record);
        DLOG__set_result_expression_name(record);
    }
    return true;
}

bool DLOG__commit_body_measure_feature(Record* record) { return DLOG__commit_measure_feature(record, MeasureBodies); }
bool DLOG__commit_body_measure_expression(Record* record) {
    const int result = record->result_kind == DLOG_CENTROID ? DLOG_VOLUME : record->result_kind;
    return DLOG__commit_measure_expression(record, MeasureBodies, false, result);
}
bool DLOG__create_point_measure(Record* record) { return DLOG__commit_measure_feature(record, MeasurePoint); }
