#include "viewkit/cgp.h"

#include <algorithm>

#include "corebase/error_texts.h"
#include "viewkit/disp_obj.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/layout.h"
#include "viewkit/map.h"
#include "viewkit/paint.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"

using namespace QDS;
using Math::Point3;

static constexpr Raster::Colour paper_colour{1, 1, 1}, border_colour{0.45, 0.45, 0.5};

static const ERROR_texts texts{{CGP_nothing_shown, "The window shows nothing"},
                               {CGP_bad_size, "A side of a picture has from 1 to 4096 pixels"},
                               {CGP_no_font, "The font of the graphics window is not installed"}};

namespace {

class Picture {
public:
    Picture(int width, int height, double fineness, const CGP_raster_attributes_s& attributes)
        : m_attributes(attributes),
          m_background(attributes.background.value_or(CGP_background)),
          m_canvas(width, height, m_background, fineness) {}

    // `zoom` is how many pixels of the canvas stand for one of the window.
    bool paint_view(tag_t view, const Raster::Rectangle& area, double zoom, bool framed) {
        const DSS_port_s port = make_port(view, {(area.left + area.right) / 2, (area.top + area.bottom) / 2, 0}, zoom);
        m_canvas.begin_view(area);
        if (!m_attributes.model_only && DSS_VPORT_is_border_lit(DSS_VIEW_ask_active_vseq_of_tag(view)))
            paint_sheet(area, m_background, DSS_preselected_colour);
        else if (framed)
            paint_sheet(area, m_background);
        if (VIEW_ask_type(view) == VIEW_sheet) return paint_drawing(port, area);
        return DSS_paint_model(m_canvas, port, m_background, !m_attributes.model_only) && paint_graphics(port);
    }
    Pixelio::Image image() const { return m_canvas.image(); }

private:
    static DSS_port_s make_port(tag_t view, const Point3& middle, double zoom) {
        const double unit = DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), 1 / DSS_DVC_pixels_per_inch);
        return {view, MAP_ask_view_space(view).inverse(), middle, zoom / unit};
    }
    static Raster::Rectangle ask_bounds(const DSS_port_s& port, const Point3& from = {}) {
        const auto [left, right, bottom, top] = DSS_VIEW_ask_bounds(port.view);
        const Point3 a = port.from_view({left - from.x, top - from.y, 0}),
                     b = port.from_view({right - from.x, bottom - from.y, 0});
        return {a.x, b.x, a.y, b.y};
    }

    bool paint_graphics(const DSS_port_s& port) {
        return m_attributes.model_only || DSS_paint_graphics(m_canvas, port);
    }
    void paint_sheet(const Raster::Rectangle& at, const Raster::Colour& colour,
                     const Raster::Colour& border = border_colour) {
        const Point3 outline[] = {
            {at.left, at.top}, {at.right, at.top}, {at.right, at.bottom}, {at.left, at.bottom}, {at.left, at.top}};
        m_canvas.area(outline, colour);
        m_canvas.line(outline, {border});
    }
    bool paint_drawing(const DSS_port_s& sheet, const Raster::Rectangle& area) {
        paint_sheet(ask_bounds(sheet, DSS_VIEW_ask(sheet.view).centre), paper_colour);
        bool good = true;
        for (const tag_t view : DSS_LYT_ask_list_of_views(DISPLAY_ask_active_layout_of_view(sheet.view))) {
            if (!VIEW_is_drafting_member(view)) continue;
            const DSS_view_s& as = DSS_VIEW_ask(view);
            const DSS_port_s port{view, MAP_ask_view_space(view).inverse(), sheet(as.place), sheet.scale * as.scale};
            m_canvas.begin_view(ask_bounds(port));
            good &= DSS_paint_model(m_canvas, port, paper_colour, !m_attributes.model_only);
            m_canvas.begin_view(area);
            good &= paint_graphics(port);
        }
        return good && paint_graphics(sheet);
    }

    const CGP_raster_attributes_s& m_attributes;
    const Raster::Colour m_background;
    Raster::Canvas m_canvas;
};

}  // namespace

static Raster::Rectangle place_in(const LAYOUT_rectangle_s& place, double width, double height) {
    const auto share = [](int position) { return (position + LAYOUT_edge) / (2.0 * LAYOUT_edge); };
    return {width * share(place.left), width * share(place.right), height * share(-place.top),
            height * share(-place.bottom)};
}

int CGP_create_raster_image(int number, const CGP_raster_attributes_s& attributes, Pixelio::Image* image) {
    const DSS_DVC_window_s window = DSS_DVC_ask_window(number);
    const int width = attributes.width ? attributes.width : window.width;
    const int height = attributes.height ? attributes.height : window.height;
    if (!Pixelio::is_size(2L * width, 2L * height)) return CGP_bad_size;  // the canvas has four samples for a pixel
    const tag_t layout = DSS_DVC_ask_layout_for_device(number);
    std::vector<tag_t> views = DSS_LYT_ask_list_of_views(layout);
    std::erase_if(views, [&](tag_t view) {
        return VIEW_is_drafting_member(view) || (attributes.view && view != attributes.view);
    });
    const auto expanded = std::ranges::find_if(views, DISPLAY_is_view_expanded);
    const bool one_fills = attributes.view || expanded != views.end();
    if (expanded != views.end()) views = {*expanded};
    if (views.empty()) return CGP_nothing_shown;

    DISP_OBJ_defer_display_updates(false);
    DISP_OBJ_update_all_objects();  // undo may have changed what is shown
    DISP_OBJ_make_display_current();
    const double fineness = std::max(1., std::min(1. * width / window.width, 1. * height / window.height));
    Picture picture(width, height, fineness, attributes);
    for (const tag_t view : views) {
        const LAYOUT_rectangle_s place = LAYOUT_ask_rectangle(layout, view);
        const Raster::Rectangle seen = place_in(place, window.width, window.height);
        const Raster::Rectangle area =
            place_in(one_fills ? LAYOUT_rectangle_s() : place, width / fineness, height / fineness);
        if (seen.right <= seen.left || seen.bottom <= seen.top) continue;
        const double zoom = std::min((area.right - area.left) / (seen.right - seen.left),
                                     (area.bottom - area.top) / (seen.bottom - seen.top));
        if (!picture.paint_view(view, area, zoom, views.size() > 1)) return CGP_no_font;
    }
    *image = picture.image();
    return 0;
}
