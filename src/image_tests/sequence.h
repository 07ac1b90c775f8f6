// A sequence of image tests, as the dialog sees it.
#pragma once
#include <string>

#include "qdutilsint/image_tests/gat_imx.h"

struct GAT_sequence_t {
    GAT_operations_t operation = NOOP;
    std::string image_name{}, current_image_name{};  // of all files, and with the number of the last one
    int image_count = 0;                             // the next number
    float tolerance = 0;                             // in percent
};

namespace QDS::image_tests {

inline constexpr char usual_image_name[] = "gat_image";
bool is_short_enough(std::string_view image_name);

GAT_sequence_t* create_sequence(GAT_operations_t operation, const char* name, int count, float tolerance = 0);

std::string next_image_name(const GAT_sequence_t& sequence, bool counting);  // of the file that `run` works with

struct Outcome {
    int code;             // what callers get
    bool failed = false;  // some codes leave that open
};
Outcome run(GAT_sequence_t& sequence, bool counting);

}  // namespace QDS::image_tests
