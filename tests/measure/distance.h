// A measurement of the bracket: 80 by 40 by 12, a hole of 8 at (20, 20), a pocket of 20 at (60, 20), 4 deep, and
// corners rounded by 6.
#pragma once
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "tests/support/bracket.h"

class Distance : public Bracket {
protected:
    void begin(int method, int mode, const std::vector<std::string>& objects, int flags = 0) {
        caller = {};
        DLOG__initialize_measurement_data(DLOG_MEASURE_DISTANCE, flags, &caller, &record);
        record.method = method;
        record.result_kind = mode;
        for (std::size_t i = 0; i < objects.size(); ++i) {
            record.inputs[i] = find(objects[i]);
            record.input_kind[i] = JA_OBJECT_INPUT;
        }
    }
    double measure() {
        DLOG__update_math_and_geometry(true, false, &record);
        return caller.value;
    }
    double measure(int method, int mode, const std::vector<std::string>& objects) {
        begin(method, mode, objects);
        return measure();
    }

    DLOG_measurement_data_t caller;
    DLOG__measurement_data_s record;
};
