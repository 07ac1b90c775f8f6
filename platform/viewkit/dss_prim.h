// What is drawn in the graphics window, as a list of primitives in the space of the displayed part.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"
#include "numerix/mtx3.h"
#include "viewkit/dss_style.h"

enum { DSS_dot = 101, DSS_ball = 102, DSS_square = 103 };  // the markers of handles; all others are drawn as crosses
enum { DSS_text_start = 0, DSS_text_top = 10 };  // the point of a text that stands at its place; others: its middle
constexpr int DSS_text_in_box = -1;              // in place of such a point

struct DSS_primitive_s {
    enum Kind { line, arrow, marker, text, area, pipe } kind;
    std::vector<QDS::Math::Point3> points;  // of an area the outline, of a pipe the axis
    DSS_style_s style{};
    std::string label{};
    int shape = 0;                             // of a marker
    tag_t view = NULL_TAG, object = NULL_TAG;  // none: temporary graphics, in all views
    double height = 0;                         // of a text or a marker, in inches; 0: the usual one
    double head = 0;                           // of an arrow, its share of the length; 0: the usual one
    int reference = DSS_text_start;
    int temporary_label = 0;    // by which temporary graphics are erased
    bool is_protected = false;  // a refresh leaves it
    int box_colour = 0;         // of a text that stands in a box
    double offset[2] = {};      // of such a text: from its place to the box's lower left, in inches to the right and up
    double radii[2] = {};       // of a pipe at its start and its end, in inches
};
// All that can be seen at present. Draw methods fill it.
std::vector<DSS_primitive_s>& DSS_ask_picture();
class DSS_canvas {  // what is drawn during its life belongs to the object, in this view
public:
    DSS_canvas(tag_t view, tag_t object);
    ~DSS_canvas();
    DSS_canvas(const DSS_canvas&) = delete;
};

// What floats above a view and belongs to no display object: the fields of the dialog toolkit. Asked for each picture.
extern std::vector<DSS_primitive_s> (*DSS_ask_overlay)(tag_t view);

// ---- Primitives ----
void DSS_PRIM_draw_line(const QDS::Math::Point3& from, const QDS::Math::Point3& to, const DSS_style_s& style);
void DSS_PRIM_draw_conehead(const QDS::Math::Point3& from, const QDS::Math::Vector3& to_its_tip,
                            const DSS_style_s& style, double head_length = 0);  // 0: the usual one
// A part of the plane that begins at a point and goes along two directions.
void DSS_PRIM_draw_fixed_size_plane(const QDS::Math::Point3& at, const QDS::Math::Vector3& length,
                                    const QDS::Math::Vector3& height, const DSS_style_s& style);
void DSS_FACET_triangle(const QDS::Math::Point3 corners[3], const DSS_style_s& style);
void DSS_PRIM_draw_offset_marker(const QDS::Math::Point3& at, int shape, const DSS_style_s& style, double inches = 0);
void DSS_PRIM_draw_pipe(std::vector<QDS::Math::Point3> axis, double start_radius, double end_radius,
                        const DSS_style_s& style);
void DSS_PRIM_draw_csys(const QDS::Math::Point3& at, const QDS::Math::Matrix3& axes, double length, const char* label,
                        const DSS_style_s& style);
// A text on a box as large as its letters and lines. Height and offsets are inches on the screen; width 1 is bold.
void DSS_PRIM_draw_number_box(const std::string& text, const QDS::Math::Point3& at, double height, double offset_x,
                              double offset_y, const DSS_style_s& style, int box_colour);
// Of texts with this height on the screen, in inches.
void DSS_PRIM_ask_char_width_and_line_spacing(double height, double* width, double* spacing);
void DSS_PRIM_ask_text_size(const std::string& text, double height, double* box_width, double* box_height);

struct DSS_arc_s {  // angles are counted from x towards y
    QDS::Math::Point3 centre;
    QDS::Math::Vector3 x, y;
    double radius, from, to;
};
std::vector<QDS::Math::Point3> DSS_PRIM_trace_arc(const DSS_arc_s& arc);
void DSS_PRIM_draw_arc(const DSS_arc_s& arc, const DSS_style_s& style);
void DISP_OBJ_draw_geometry_for_disc(const DSS_arc_s& rim, double width, const DSS_style_s& style);

namespace QDS::Display::Text {

struct ScreenTextGeometry {  // keeps its size on the screen
    Math::Point3 at;
    double height;      // in inches
    int reference = 0;  // which point of the text stands there
    int justification = 1;
};
void DrawText(const std::string& text, const ScreenTextGeometry& geometry, const DSS_style_s& style);

}  // namespace QDS::Display::Text

// ---- Plotting: what is drawn goes to paper, which shows no translucent areas ----
bool MDPCOM_is_MDPPLT();
void MDPCOM_set_MDPPLT(bool plotting);
