// What a measure feature keeps about its label: where it stands and how it looks. Saved and undone with the part.
#pragma once
#include <optional>

#include "featurecore/frec.h"
#include "numerix/vec3.h"

struct MEASURE_label_look_s {
    double text_size = 0.085;  // in inches on the screen
    int text_style = 0;        // 1 is bold
    int line_colour = 0, text_colour = 0, box_colour = 0;
    bool operator==(const MEASURE_label_look_s&) const = default;
};
struct MEASURE_feedback_attributes_s {
    QDS::Math::Point3 leader_point{};  // where the text stands
    QDS::Math::Point3 label_point{};   // where the dimension line or the arc passes
    MEASURE_label_look_s look{};
    QDS::Math::Point3 measured_at{};  // then; these points go along with it
    bool operator==(const MEASURE_feedback_attributes_s&) const = default;
    void each_point(auto&& change) {  // for whoever takes them to another space
        change(leader_point);
        change(label_point);
        change(measured_at);
    }
    void fields(auto& archive) {
        archive(leader_point, label_point, look.text_size, look.text_style, look.line_colour, look.text_colour,
                look.box_colour, measured_at);
    }
};

// The points are in the space of the feature's part. Nothing when none were ever stored.
std::optional<MEASURE_feedback_attributes_s> MEASURE_ask_feedback_attributes(const FEATURE_RECORD* feature);
void MEASURE_set_feedback_attributes(FEATURE_RECORD* feature, const MEASURE_feedback_attributes_s& attributes);

// The general measure command says so when a measure of its own shows its results itself from now on.
void MEASURE_set_generic_update_flag(FEATURE_RECORD* feature);
bool MEASURE_take_generic_update_flag(FEATURE_RECORD* feature);  // and clears it; other measures have none
