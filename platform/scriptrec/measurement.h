// The automation class for measurements that nothing keeps.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct MeasurementClass {
    // They also answer the curves that the path runs along, in its order.
    JAM_operation<int(tag_t from, tag_t to, std::vector<tag_t>* path, double* length)> PathLengthBetweenPoints;
    JAM_operation<int(std::vector<tag_t> objects, std::vector<tag_t>* path, double* length)> PathLengthAlongObjects;
} Measurement;

}  // namespace OrvaneOpen
