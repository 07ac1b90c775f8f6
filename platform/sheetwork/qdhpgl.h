// Plot files: the lines of a sheet, or the differences between two sheets.
//
//   QDHPGL 1
//   compare "Sheet 1" "Sheet 2"      only in a differences file
//   common 10 10 90 10               common, first, second or modified; from x, y to x, y
//   end
#pragma once
#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "corebase/om.h"
#include "rasterdrive/aw2d.h"

enum QDHPGL_class_e { QDHPGL_common, QDHPGL_first, QDHPGL_second, QDHPGL_modified, QDHPGL_class_count };

struct QDHPGL_file_data_s {
    struct Line {
        QDHPGL_class_e kind;
        AW2D_point_s from, to;
    };
    std::string display_name;  // the file's own
    bool is_diff_file = false;
    std::string name1, name2;  // of what was compared
    std::vector<Line> lines;

    AW2D_point_s trvect;     // the point of the sheet that is shown in the middle
    double scale = 1;        // 1: all fits
    double model_scale = 1;  // pixels for a unit of the sheet when all fits; known from the first display on
};
std::unique_ptr<QDHPGL_file_data_s> QDHPGL_load(const std::string& file);  // null: unreadable or damaged
bool QDHPGL_differences_found(const QDHPGL_file_data_s* file);
bool QDHPGL_has_modifications(const QDHPGL_file_data_s* file);  // of colour or width
void QDHPGL_center_trvect(QDHPGL_file_data_s* file);
void QDHPGL_set_scale(QDHPGL_file_data_s* file, double scale);  // between a millionth and a million

struct QDHPGL_options_s {
    struct Look {
        bool show;
        int colour;
        bool bold;
    };
    std::array<Look, QDHPGL_class_count> classes;
    int mouse_mode, zoom_factor;  // the viewer's own
};
// Hands over each line that is shown, in device points of a window of this size.
void QDHPGL_display(QDHPGL_file_data_s* file, const QDHPGL_options_s& options, int width, int height,
                    const std::function<void(AW2D_point_s, AW2D_point_s, const QDHPGL_options_s::Look&)>& draw);

// Writes the differences between the edges and curves that two sheets show: not those that faces hide. 0, or an error
// code.
[[nodiscard]] int QDHPGL_compare_drawings(tag_t first, tag_t second, const std::string& file);
