// What the fields of the dialog "Point" hold: the frame's numbers as texts, and an edited point's formulas.
#pragma once
#include <string>

#include "numerix/units.h"
#include "qdutilsint/point/steps.h"

constexpr double percent = 100;

// The unit in which an edited point's formulas of that measure were written; empty where it has none.
QDS::Part::Unit::TypeRef ask_unit_of_formulas(const UI_POINT_frame_s& frame, KQ_UNIT_MEASURE_TYPE_e measure);

// What a percentage on the picked curve is divided by for the library's conversions.
double ask_unit_of_percentage(const UI_POINT_frame_s& frame);

// The fields of the method get the frame's numbers.
void show_parameters(UI_POINT_frame_s& frame, UI_POINT_base_method_t method);
// An edited point shows the formulas that it was given, not their values.
void show_formulas(UI_POINT_frame_s& frame);

// ---- The formula of one expression, if there is one ----
void show_formula(std::string& text, tag_t expression);
std::string ask_formula(tag_t expression);
void set_formula(tag_t expression, const std::string& formula);
std::string as_fraction(const std::string& percentage);  // as an expression between two points holds it
