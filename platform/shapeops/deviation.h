// The settings of a deviation analysis. A new record has those that an analysis begins with.
#pragma once
#include "numerix/mtx3.h"
#include "numerix/srfc.h"
#include "shapeops/ao_settings.h"

struct DDAO_PARM_s {
    static constexpr AO_kind_e kind = AO_deviation_gauge;
    enum Display { needles, markers, caps, colors };  // colors: by the tolerances
    enum Measurement { in_space, in_plane = 2 };      // what is off along the projection vector doesn't count
    enum Extremes { both, only_greatest, only_least, none };

    double threshold = 100;
    int samples = 50;
    double u_range[2] = {0, 100}, v_range[2] = {0, 100};  // in percent of the face
    bool across_curves = false;
    int option_2d = 0;  // as templates have the measurement option
    QDS::Math::Vector3 projection_vector{1, 0, 0};
    QDS::Math::Matrix3 projection_plane{};
    bool has_projection_vector = false, has_projection_plane = false;  // else the analysis finds its own
    int show_deviation = 0;
    double scale = 1;
    double farthest = 100;      // what is beyond this isn't compared
    double widest_angle = 0.5;  // the most that the way to the other object may be off a right angle
    bool display_options[6] = {true, true};
    int colour_plot_options = 0;
    bool scales_colours = false;
    double inner_tolerances[2] = {-SRFC_ask_tolerance(), SRFC_ask_tolerance()};
    double outer_tolerances[2] = {-SRFC_ask_tolerance(), SRFC_ask_tolerance()};
    int extreme_options = both, extreme_reporting_options = 0;
    int g0_value_options = 2, g0_values = 0;
    int reversed_needles = 0, measurement_options = in_space;
    bool uses_defining_points = false;
    int version = 3;
    double accuracy = 0.05;      // is stored in no template
    bool is_for_curves = false;  // what it measures; else faces

    void rows(auto& row) {
        row("Threshold", threshold);
        row("NumSamples", samples);
        row("U_Start", u_range[0]);
        row("U_End", u_range[1]);
        row("UseCurveDefiningPoints", uses_defining_points, {.is_written = is_for_curves});
        row("V_Start", v_range[0], {.is_written = !is_for_curves});
        row("V_End", v_range[1], {.is_written = !is_for_curves});
        row("MaxCheckingAngle", widest_angle);
        row("CrossCurveDeviation", across_curves);
        row("Option2D", option_2d);
        row("ProjVec", projection_vector);
        row("ProjPlane", projection_plane, {.most = 6});
        row("ShowDeviation", show_deviation);
        row("ScaleFactor", scale);
        row("MaxCheckingDist", farthest);
        row("DisplayOptions", display_options);
        row("ColorPlotOptions", colour_plot_options);
        row("AutoScale", scales_colours);
        row("InnerTolerances", inner_tolerances);
        row("OuterTolerances", outer_tolerances);
        row("MaxMinOptions", extreme_options);
        row("MaxMinReportingOptions", extreme_reporting_options);
        row("G0ValueOptions", g0_value_options);
        row("NumG0Values", g0_values);
        row("ReverseNeedles", reversed_needles);
        row("MeasurementOptions", measurement_options);
        row("ProjVecDefined", has_projection_vector);
        row("ProjPlaneDefined", has_projection_plane, {.is_written = false});
        row("Version", version);
        if (row.takes_all()) row("Accuracy", accuracy);
        if (row.takes_all()) row("IsForCurves", is_for_curves);
    }
    void lengths(auto length) {
        length(farthest);
        length(inner_tolerances);
        length(outer_tolerances);
    }
};
