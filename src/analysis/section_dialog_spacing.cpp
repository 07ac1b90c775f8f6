// "Section Spacing": how many sections there are, and how far apart.
#include "corebase/l10n.h"
#include "shapeaid/unit_label.h"
#include "src/analysis/section_dialog.h"

namespace QDS::ModlAOUI {

using namespace SectionGrid;

// One range serves the whole-number counts and the real intervals of both grids and parallel
// planes, so a change here reaches each of those fields.
static constexpr MT_spin_options_s spacing_range{0, 200, 1};

// ---- Of grids ----
void SectionDialog::add_grid_spacing(MT_items* items, int direction) {
    // These closures run after add_grid_spacing has returned, so they hold direction by value; a
    // reference to it would dangle. They ask the method afresh, which lets a label follow it from
    // "Angle" to "U", say.
    const auto named = [=, this](const char* what) {
        return MT_text_of([=, this] { return name_direction_of_grid(direction) + " " + nat110(what); });
    };
    const MT_shown_if is_shown([=, this] { return method() != parallel && (method() != across_curve || !direction); });
    const MT_enabled_if can_count([=, this] { return has_count(direction); });
    const MT_enabled_if can_lock([=, this] { return has_interval(direction); });
    items->push_back({MT_INTEGER, named("Number"), &m_parms.counts[direction], spacing_range,
                      on_change(&SectionDialog::change), is_shown, can_count});
    items->push_back({MT_TOGGLE, MT_text_of([=, this] {
                          return std::string(nat110(m_parms.locked[direction] ? "Unlock Interval" : "Lock Interval")) +
                                 " " + name_direction_of_grid(direction);
                      }),
                      &m_parms.locked[direction], on_change(&SectionDialog::change), is_shown, can_lock});
    // Method and direction decide whether the label carries a unit of length: for a circular grid,
    // direction 0 does not and direction 1, the radius, does.
    const MT_text_of interval([=, this] {  // of an isoparametric grid in percent, of angles in degrees
        const bool is_length = method() != isoparametric && !(method() == circular && !direction);
        return UI_label_length(named("Interval").ask(), is_length);
    });
    // Goes through lock_interval rather than change, so that an interval the user enters is locked
    // at once.
    items->push_back({MT_REAL, interval, &m_parms.intervals[direction], spacing_range,
                      on_change(&SectionDialog::lock_interval, direction), is_shown, can_lock});
    items->push_back({MT_TOGGLE, named("Bounded"), &m_parms.bounded[direction], on_change(&SectionDialog::change),
                      MT_shown_if([this] { return method() != parallel && method() != across_curve; }), can_count});
}

// Sections across a curve run in one direction, 0. Otherwise a type limited to one direction takes
// the count from the other: only_u leaves direction 1 without one, only_v direction 0.
bool SectionDialog::has_count(int direction) const {
    if (method() == across_curve) return direction == 0;
    return m_parms.grid_type != (direction ? only_u : only_v);
}

bool SectionDialog::has_interval(int direction) const {  // else the outline's form decides
    if (method() == triangular || m_parms.grid_type == free_quadrilateral || m_parms.grid_type == square) return false;
    // A half, quarter or full circle has a fixed sweep, so its angle step is not free; a free_arc
    // keeps it.
    if (method() == circular && m_parms.grid_type != free_arc && direction == 0) return false;
    return has_count(direction);
}

std::string SectionDialog::name_direction_of_grid(int direction) const {
    const bool has_parameters = method() == isoparametric || method() == across_curve;
    if (method() == circular) return direction ? "Radius" : "Angle";
    return has_parameters ? direction ? "V" : "U" : direction ? "V" : "H";
}

// Sets the lock before change(), so that whatever change() works out already finds the interval
// locked.
void SectionDialog::lock_interval(int direction) {
    m_parms.locked[direction] = true;
    change();
}

// ---- Of parallel planes ----
void SectionDialog::add_family_spacing(MT_items* items, int family) {
    // Picks one letter by index, so family must be 0, 1 or 2.
    const std::string name(1, "XYZ"[family]);
    // With all axes on, each family shows its fields; with one family, just the one that
    // ask_family finds.
    const MT_shown_if is_shown([=, this] {
        return m_parms.grid_type == along_all_axes || (is_one_family() && ask_family(m_parms) == family);
    });
    items->push_back({MT_TOGGLE, name, &m_parms.families[family], on_change(&SectionDialog::change),
                      MT_shown_if([this] { return m_parms.grid_type == along_all_axes; })});
    items->push_back({MT_TOGGLE, name + " " + nat110("Specify Number"), &m_parms.by_number[family],
                      on_change(&SectionDialog::choose_spacing, family), is_shown});
    items->push_back({MT_INTEGER, name + " " + nat110("Number"), &m_parms.counts[family], spacing_range,
                      on_change(&SectionDialog::change), is_shown,
                      MT_enabled_if([=, this] { return m_parms.by_number[family]; })});
    items->push_back({MT_REAL, UI_label_length(name + " " + nat110("Interval")), &m_parms.intervals[family],
                      spacing_range, on_change(&SectionDialog::lock_interval, family), is_shown});
}

// A family goes either by number or by interval: switching by_number on unlocks the interval,
// switching it off locks it.
void SectionDialog::choose_spacing(int family) {
    m_parms.locked[family] = !m_parms.by_number[family];
    change();
}

}  // namespace QDS::ModlAOUI
