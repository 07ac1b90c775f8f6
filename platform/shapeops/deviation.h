// The settings of a deviation analysis. A new record has those that an analysis begins with.
#pragma once
#include "numerix/mtx3.h"
#include "numerix/srfc.h"

struct DDAO_PARM_s {
    double threshold = 100;
    int samples = 50;
    double u_range[2] = {0, 100}, v_range[2] = {0, 100};  // in percent of the face
    bool across_curves = false;
    int option_2d = 0;
    QDS::Math::Vector3 projection_vector{1, 0, 0};
    QDS::Math::Matrix3 projection_plane{};
    bool has_projection_vector = false, has_projection_plane = false;  // else the analysis finds its own
    int show_deviation = 0;
    double scale = 1;
    double farthest = 100, widest_angle = 0.5;  // what is beyond these isn't compared
    bool display_options[6] = {true, true};
    int colour_plot_options = 0;
    bool scales_colours = false;
    double inner_tolerances[2] = {-SRFC_ask_tolerance(), SRFC_ask_tolerance()};
    double outer_tolerances[2] = {-SRFC_ask_tolerance(), SRFC_ask_tolerance()};
    int extreme_options = 0, extreme_reporting_options = 0;
    int g0_value_options = 2, g0_values = 0;
    int reversed_needles = 0, measurement_options = 0;
    bool uses_defining_points = false;
    int version = 3;
    double accuracy = 0.05;  // is stored in no template
};
