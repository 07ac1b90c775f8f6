// Settings of the mathematics library that all others read, and the record that the numbered routines share.
#pragma once
#include <cstdint>
#include <vector>

#include "numerix/vec3.h"

constexpr int acom_most_objects = 513;

struct acom_s {
    int decimal_places = 5;  // of the numbers that dialogs show

    // ---- Picks ----
    std::vector<std::uint32_t> objects{};  // that were indicated
    QDS::Math::Point3 pick_point{};        // of the last selection, in the displayed part
    bool selected_by_name = false;         // it then has this for a pick point:
    QDS::Math::Point3 undefined_point{-939e6, -939e6, 0};
    int mode = 0, options = 0, limit = 0, response = 0;  // of the last indication

    // ---- Chains ----
    double chain_tolerance = 0.0254;  // the widest gap between two curves, in millimetres
    int chain_flag = 0;               // 1: curves need not lie in the work plane
    std::uint32_t chain_curve = 0, end_curve = 0;
    QDS::Math::Point3 chain_point{};  // where the chain leaves its first curve

    // ---- The point that was specified last ----
    bool point_flag = false;
    int point_view = 0;
    std::uint32_t point_objects[2] = {};  // that it was taken from
    int point_method = 0, offset_method = 0;
    double point_angle = 0;
    QDS::Math::Point3 point{};
    QDS::Math::Vector3 offset{};  // is offered again the next time
};
extern acom_s acom;

extern QDS::Math::Point3 selpck;  // where the first of the indicated objects was picked
