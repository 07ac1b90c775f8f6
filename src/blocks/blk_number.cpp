/*
 * Holds a number within limits and keeps the value, its limits and the items that show it in
 * agreement. A changed property arrives in property_set(), which settles the form, then the limits
 * and the value, and last the open dialog, if there is one. What the user enters arrives in
 * box_entered(), scale_moved() or combo_entered(), which test it against the limits, copy an
 * accepted number to the other items and pass the event on. The differences between double and int
 * are gathered in Kind, so that the record itself is written once.
 */
#include "src/blocks/blk_number.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/numbers.h"
#include "defaultset/format.h"
#include "numerix/acom.h"

using QDS::UString;

// ---- Where the two kinds of number differ ----
namespace {

template <class Number> struct Kind;

template <> struct Kind<double> {
    static constexpr int item = MT_REAL, scale_decimals = 2;
    // A limit equal to one of these counts as unset. The tolerance absorbs rounding when numbers
    // are compared.
    static constexpr double no_minimum = -1e100, no_maximum = 1e100, tolerance = 1e-10;
    static constexpr const char *format = "%g", *read_log = "convert_combo_value: read '%s' as %lg\n";

    static double of(const QDUI_value_cb_s& told) { return told.real; }
    static std::string write_for_combo(double number) {
        constexpr int columns = 6;
        const auto [buffer, first, point] = FORMAT_real_for_text(number, acom.decimal_places);
        const int visible = acom.decimal_places - 1;
        ERROR_lprintf("format_combo_value: value = %g, firstPos = %d, decimalPos = %d, visibleDecPlaces = %d\n", number,
                      first, point, visible);
        // Cuts leading characters so that columns - visible of them remain before the point, yet
        // never cuts beyond first. With 4 decimal places visible is 3: a point at 10 gives 10 - 6
        // + 3 = 7, so the text starts at 7, or at first if that is smaller.
        return buffer.substr(std::clamp(point - columns + visible, 0, first));
    }
};

template <> struct Kind<int> {
    static constexpr int item = MT_INTEGER, scale_decimals = 0;
    static constexpr int no_minimum = INT_MIN, no_maximum = INT_MAX;
    // Integers are compared exactly.
    static constexpr double tolerance = 0;
    static constexpr const char *format = "%d", *read_log = "convert_combo_value: read '%s' as %d\n";

    static int of(const QDUI_value_cb_s& told) { return told.integer; }
    // Padded to six columns: 42 becomes four blanks and 42.
    static std::string write_for_combo(int number) { return UString::format("%6d", number).to_locale(); }
};

}  // namespace

template <class Number> static std::optional<Number> read(std::string_view text) {
    return STR_take_number<Number>(text);
}
template <class Number> static bool is_near(Number a, Number b) {
    // Subtracts as doubles, since INT_MAX - INT_MIN would overflow an int.
    return std::abs(static_cast<double>(a) - b) <= Kind<Number>::tolerance;
}
template <class Number> static std::string write(Number number) {
    return UString::format(Kind<Number>::format, number).to_locale();
}
template <class Number> static std::string write_for_user(Number limit) {
    // A limit within the tolerance of 0 appears in messages as a translated word, not as a digit.
    return is_near<Number>(limit, 0) ? nat110("zero") : write(limit);
}

// ---- Properties ----
template <class Type>
BLK_number_record<Type>::BLK_number_record(Number* value)
    : BLK_record<Type>(value), minimum(Kind<Number>::no_minimum), maximum(Kind<Number>::no_maximum) {
    // Until a label is set, the block shows the name of its type.
    label.set(BLK_Label::label, Type::name);
}

template <class Type> bool BLK_number_record<Type>::has_minimum() const {
    return !is_near(minimum, Kind<Number>::no_minimum);
}
template <class Type> bool BLK_number_record<Type>::has_maximum() const {
    return !is_near(maximum, Kind<Number>::no_maximum);
}
template <class Type> BLK_text BLK_number_record<Type>::ask_minimum() const {
    // Empty text stands for an unset limit, here and in set_minimum(), so a text that was asked
    // for can be set again.
    return has_minimum() ? write(minimum) : BLK_text();
}
template <class Type> BLK_text BLK_number_record<Type>::ask_maximum() const {
    return has_maximum() ? write(maximum) : BLK_text();
}
template <class Type> void BLK_number_record<Type>::set_minimum(const BLK_text& text) {
    // Text that is not a number leaves the limit as it was.
    minimum = text.empty() ? Kind<Number>::no_minimum : read<Number>(text.str()).value_or(minimum);
}
template <class Type> void BLK_number_record<Type>::set_maximum(const BLK_text& text) {
    maximum = text.empty() ? Kind<Number>::no_maximum : read<Number>(text.str()).value_or(maximum);
}

template <class Type> void BLK_number_record<Type>::property_set(int id) {
    // Spin buttons need the plain input box, so the two settings exclude each other and the one
    // set last wins.
    if (id == Type::show_spin.number && show_spin) form = BLK_input_box;
    if (id == Type::form.number && form != BLK_input_box) show_spin = false;
    // A scale or spin buttons need two real ends. Unset ones become 0 and 5, widened to take in
    // the value: a value of 8 gives 0 to 8, and -3 gives -3 to 5.
    if (has_scale() || show_spin) {
        constexpr Number usual_minimum = 0, usual_maximum = 5;
        if (!has_minimum()) minimum = std::min(usual_minimum, *this->value);
        if (!has_maximum()) maximum = std::max(usual_maximum, *this->value);
        include_minimum = include_maximum = true;
    }
    // Comes before the test for a dialog, because the limits must also hold while none is open.
    keep_value_and_limits_together(id);
    if (!this->dialog()) return;
    // The ranges go first, so that a number shown by correct_field() meets the new range and not
    // the old one.
    set_ranges(this->dialog()->item(box_item), this->dialog()->item(scale_item));
    correct_field(id);
}

// What was set last wins and the rest gives way. With limits 0 to 5 and value 3, an initial value
// of 8 raises the maximum to 8, while a minimum of 7 raises both the value and the maximum to 7.
// This keeps minimum <= value <= maximum.
template <class Type> void BLK_number_record<Type>::keep_value_and_limits_together(int id) {
    Number& number = *this->value;
    if (id == Type::initial_value.number) {
        minimum = std::min(minimum, number);
        maximum = std::max(maximum, number);
    } else if (id == Type::minimum.number || id == Type::minimum_text.number) {
        number = std::max(number, minimum);
        maximum = std::max(maximum, minimum);
    } else if (id == Type::maximum.number || id == Type::maximum_text.number) {
        number = std::min(number, maximum);
        minimum = std::min(minimum, maximum);
    }
}

// What the user has entered gives way only to another value, or to a limit that excludes it.
template <class Type> void BLK_number_record<Type>::correct_field(int id) {
    if (id == Type::initial_value.number) return show(*this->value);
    Number entered = 0;
    if (mtAskItemValue(this->dialog(), box_item, &entered)) {
        // std::clamp requires minimum <= maximum, which keep_value_and_limits_together()
        // maintains. The box is rewritten only if the number changes: an entry of 8 becomes 5 when
        // the maximum drops to 5, but an entry of 4 is left alone.
        const Number allowed = std::clamp(entered, minimum, maximum);
        if (allowed != entered) show(allowed);
    } else if (m_is_refused) {  // until a limit lets it in
        // A refused entry is read back from the text in the box. An 8 refused under a maximum of 5
        // is taken once the maximum rises to 10.
        const auto refused = STR_read_number<Number>(this->dialog()->item(box_item).shown);
        if (refused && is_within_limits(*refused)) show(*refused);
    }
}

// ---- Items ----
template <class Type> void BLK_number_record<Type>::set_ranges(MT_item_s& box, MT_item_s& scale) const {
    const double low = minimum, high = maximum;
    // Without the reset, spin buttons would remain after show_spin is switched off.
    box.spin.reset();
    if (show_spin) box.spin = MT_spin_options_s{low, high, static_cast<double>(increment), wrap_spin};
    scale.scale = MT_scale_options_s{low, high, Kind<Number>::scale_decimals, form == BLK_scale};
}

template <class Type> MT_items BLK_number_record<Type>::items() {
    // The items get a copy, apart from the value behind the pointer.
    m_shown = *this->value;
    m_combo_text = Kind<Number>::write_for_combo(m_shown);
    const bool labelled = !label.ask(BLK_Label::label).empty();
    // Wraps one of this record's methods as a callback. It holds this, so the record must outlive
    // the items.
    const auto on = [this](int reason, int (BLK_number_record::*handle)(QDUI_value_cb_s*)) {
        return MT_on(reason, [this, handle](auto*, QDUI_value_cb_s* told) { return (this->*handle)(told); });
    };
    // The order must follow the enum of item numbers in the header. All four items are made in
    // every form and merely hidden, so that a later change of form finds them. Without a visible
    // label, an item names itself as its row.
    MT_items items{
        {Kind<Number>::item, "", &m_shown, on(MT_ACTIVATED, &BLK_number_record::box_entered),
         on(MT_LEFT, &BLK_number_record::box_entered),
         BLK_shown(form == BLK_input_box || form == BLK_input_box_and_scale),
         BLK_in_row_of(labelled ? label_item : box_item), MT_attribute(MT_WIDTH, width)},
        {MT_SCALE, "", &m_shown, on(MT_CHANGED, &BLK_number_record::scale_moved), BLK_shown(has_scale()),
         BLK_in_row_of(labelled ? label_item : box_item),
         MT_attribute(MT_WIDTH, form == BLK_scale ? MT_FULL_WIDTH : MT_SHARED_WIDTH)},
        {MT_COMBO_BOX, "", &m_combo_text, BLK_blank_combo_rows(), on(MT_ACTIVATED, &BLK_number_record::combo_entered),
         this->pass_on(MT_ENTERED), on(MT_LEFT, &BLK_number_record::combo_entered), BLK_shown(form == BLK_combo_box),
         BLK_in_row_of(labelled ? label_item : combo_item), MT_attribute(MT_WIDTH, MT_SHARED_WIDTH)},
        label.item(BLK_shown(labelled))};
    set_ranges(items[box_item], items[scale_item]);
    return items;
}

// In every form, since the toolkit asks the input box for the value even where that is hidden.
template <class Type> void BLK_number_record<Type>::show(Number number) {
    mtSetItemValue(this->dialog(), box_item, &number);
    mtSetItemValue(this->dialog(), scale_item, &number);
    if (!this->dialog()->item(combo_item).visible) return;
    const std::string text = Kind<Number>::write_for_combo(number);
    mtSetItemValue(this->dialog(), combo_item, &text);
}

// ---- What the user enters ----
template <class Type> std::string BLK_number_record<Type>::describe_limits() const {
    static const char* const both[2][2] = {
        // by whether the minimum is included, and the maximum
        {"Enter a value greater than %s and less than %s",
         "Enter a value greater than %s and less than or equal to %s"},
        {"Enter a value greater than or equal to %s and less than %s", "Enter a value between %s and %s"}};
    static const char* const above[] = {"Enter a value greater than %s", "Enter a value greater than or equal to %s"};
    static const char* const below[] = {"Enter a value less than %s", "Enter a value less than or equal to %s"};
    const std::string low = write_for_user(minimum), high = write_for_user(maximum);
    if (!has_maximum()) return UString::format(nat110(above[include_minimum]), low).to_locale();
    if (!has_minimum()) return UString::format(nat110(below[include_maximum]), high).to_locale();
    // The flags serve as indices: an included 0 and an excluded 10 pick "greater than or equal to
    // %s and less than %s".
    return UString::format(nat110(both[include_minimum][include_maximum]), low, high).to_locale();
}

template <class Type> bool BLK_number_record<Type>::is_within_limits(Number number) const {
    constexpr double tolerance = Kind<Number>::tolerance;
    // For a double, an included limit is widened by the tolerance and an excluded one narrowed.
    // With a maximum of 5, a number 1e-11 above it passes if 5 is included; if it is excluded, 5
    // itself fails.
    const bool too_small = has_minimum() && number < minimum + (include_minimum ? -tolerance : tolerance);
    const bool too_large = has_maximum() && number > maximum + (include_maximum ? tolerance : -tolerance);
    return !too_small && !too_large;
}

// Also shows the message, so it should run once per entry; is_within_limits() is the silent test.
template <class Type> bool BLK_number_record<Type>::validate(Number number) const {
    const bool is_valid = is_within_limits(number);
    if (!is_valid) complain(describe_limits());
    return is_valid;
}

template <class Type> void BLK_number_record<Type>::complain(const std::string& message) const {
    MT_input_validation_message(label.ask(BLK_Label::label).str(), message);
}

template <class Type> int BLK_number_record<Type>::box_entered(QDUI_value_cb_s* told) {
    const Number number = Kind<Number>::of(*told);
    told->accept = validate(number);
    // Remembered for correct_field(), which may take the entry later. The event is passed on even
    // when refused, with accept telling which it was.
    m_is_refused = !told->accept;
    if (told->accept) mtSetItemValue(this->dialog(), scale_item, &number);
    return MT_dispatch_component_callback(this, told->reason, told);
}

template <class Type> int BLK_number_record<Type>::scale_moved(QDUI_value_cb_s* told) {
    const Number number = Kind<Number>::of(*told);
    // Unlike the box, a refused move ends here and is not passed on.
    if (!validate(number)) return 0;
    mtSetItemValue(this->dialog(), box_item, &number);
    return MT_dispatch_component_callback(this, MT_CHANGED, told);
}

template <class Type> int BLK_number_record<Type>::combo_entered(QDUI_value_cb_s* told) {
    const std::optional<Number> number = read<Number>(told->text);
    if (number) {
        // The finished line goes through "%s", so that a percent sign in it is not taken for a
        // format.
        ERROR_lprintf("%s", UString::format(Kind<Number>::read_log, told->text, *number).c_str());
    } else {
        ERROR_lprintf("convert_combo_value: failed to convert '%s' to a number\n", told->text.c_str());
        complain(nat110("Enter a number"));
    }
    // Unreadable text has already been complained about; the && skips validate(), so only one
    // message appears.
    told->accept = number && validate(*number);
    // Rewrites the combo box as well, so the entry takes on the usual format.
    if (told->accept) show(*number);
    return MT_dispatch_component_callback(this, told->reason, told);
}

// The methods are defined only in this file, so another type needs a line here and an extern line
// in the header.
template struct BLK_number_record<BLK_Double>;
template struct BLK_number_record<BLK_Integer>;
