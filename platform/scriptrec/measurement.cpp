/*
 * Answers lengths without making a measure object: a path between points is left to
 * MEASURE_find_path, and one along given objects is the sum of their arc lengths.
 */
#include "scriptrec/measurement.h"

#include "gaugework/path.h"
#include "gaugework/single_measure.h"

namespace OrvaneOpen {

static int measure_along(std::vector<tag_t> objects, std::vector<tag_t>* path, double* length) {
    double sum = 0;
    for (const tag_t object : objects) {
        double one = 0;
        bool approximate = false;
        // The first failure ends the sum before either output is written. No objects give length
        // 0.
        if (const int error = JAUTL_SINGLE_MEASURE_ask_arc_length(object, NULL_TAG, NULL_TAG, true, &one, &approximate))
            return error;
        sum += one;
    }
    *path = std::move(objects);
    *length = sum;
    return 0;
}

const MeasurementClass Measurement{
    .PathLengthBetweenPoints{"OrvaneOpen.Measurement.PathLengthBetweenPoints", MEASURE_find_path},
    .PathLengthAlongObjects{"OrvaneOpen.Measurement.PathLengthAlongObjects", measure_along},
};

}  // namespace OrvaneOpen
