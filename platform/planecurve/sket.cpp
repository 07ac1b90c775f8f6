#include "planecurve/sket.h"

#include <map>

SKET_curve_facts_s& SKET_curve_facts(tag_t curve) {
    static auto& curves = *new std::map<tag_t, SKET_curve_facts_s>;
    return curves[curve];
}

std::vector<std::vector<tag_t>>& SKET_extracted_objects(tag_t sketch) {
    static auto& sketches = *new std::map<tag_t, std::vector<std::vector<tag_t>>>;
    return sketches[sketch];
}
