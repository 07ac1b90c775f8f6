// "Section Method" and its types.
#include <cmath>
#include <utility>

#include "src/analysis/section_dialog.h"

namespace QDS::ModlAOUI {

using namespace SectionGrid;

void SectionDialog::add_methods(MT_items* items) {
    static constexpr struct {
        Method method;
        const char *label, *bitmap;
    } methods[] = {{parallel, "Parallel Planes", "plane_center"},
                   {isoparametric, "Isoparametric Grid", "grid_u_constant"},
                   {across_curve, "Perpendicular To Curve", "planes_thru_curve"},
                   {quadrilateral, "Quadrilateral Grid", "square_large"},
                   {triangular, "Triangular Grid", "triangleup"},
                   {circular, "Circular Grid", "circularity"}};
    items->push_back({MT_FRAME, "Section Method"});
    for (const auto& [method, label, bitmap] : methods)
        items->push_back(with_bitmap(
            {MT_TOGGLE, label, &m_is_method[method], on_change(&SectionDialog::choose_method, method)}, bitmap));
    items->push_back({MT_FRAME_END});

    // The position of a row is the type's digit in grid_type, so rows must not be reordered or
    // inserted without regard to that. The method across a curve has no entry, because
    // choose_projection() sets its type.
    static const std::pair<Method, MT_rows> types[] = {
        {parallel, {"XYZ Planes", "Parallel Plane"}},
        {quadrilateral, {"Arbitrary", "##04Parallel", "Rectangle", "##18Square"}},
        {triangular, {"Arbitrary", "Isosceles", "Equilateral", "##06Right Angle"}},
        {circular, {"Arbitrary", "Half Circle", "Quarter Circle", "Full Circle"}},
        {isoparametric, {"U & V", "U", "V"}}};
    // One menu for each method, of which just the current one is shown. The rule keeps its method
    // by value, since it is asked long after the loop has ended.
    for (const auto& [method, rows] : types)
        items->push_back({MT_OPTION_MENU, "##299Type", &m_types[method], rows, on_change(&SectionDialog::choose_type),
                          MT_shown_if([=, this, its = method] { return this->method() == its; })});
    items->push_back(
        with_bitmap({MT_TOGGLE, "Select Curve", &m_picks_curves, on_change(&SectionDialog::end_curve_picking),
                     MT_shown_if([this] { return method() == across_curve; }),
                     MT_enabled_if([this] { return analysis() != nullptr; })},
                    "spline"));
}

void SectionDialog::choose_method(int chosen) {
    // The order matters: method() reads m_parms, so the grid must be stored under the old method
    // before the new one overwrites it.
    copy_grid(m_parms, &m_methods[method()]);
    copy_grid(m_methods[chosen], &m_parms);
    take_anchor_along(&m_parms);
    forget_plane();
    // A method that is already fitted comes back as the user left it.
    if (analysis() && !m_is_fitted[chosen]) fit();
    if (std::exchange(m_picks_curves, false)) ask_for_picks();
    change();
}

void SectionDialog::choose_type() {
    // The reverse of the remainder taken in show(): row 2 gives ten times the method plus 2.
    m_parms.grid_type = 10 * method() + m_types[method()];
    if (method() == parallel) choose_family(0);
    // Intervals lose their fraction, 12.7 becoming 12, but those below 1 stay, as 0.4 would turn
    // into 0 and leave no spacing.
    if (method() == parallel || method() == quadrilateral)
        for (double& interval : m_parms.intervals)
            if (interval >= 1) interval = std::trunc(interval);
    begin_type(&m_parms);
    change();
}

}  // namespace QDS::ModlAOUI
