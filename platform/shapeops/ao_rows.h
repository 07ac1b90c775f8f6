// The settings of analysis objects, as texts by keys: so templates and part files have them. A record names its rows
// once, in the order of a template:
//
//   struct XXAO_PARM_s {
//       bool combs = false;
//       double scale = 0;
//       void rows(auto& row) {
//           row("ShowCombs", combs);
//           row("ScaleFactor", scale);
//       }
//   };
//   AO_write(parms, [&](const char* key, const std::string& text) { set_attribute(entry, key, text); });
//   AO_read(parms, [&](const char* key) { return ask_attribute(entry, key); });  // an std::optional<std::string>
//
// Whatever else goes through all settings, such as a dialog, is one more class with such an operator(), and with a
// takes_all() that is true: templates lack the rows that other settings make meaningless.
//
// A record with lengths names them, too, for AO_convert_lengths. One whose numbers have to fit something has a mend(),
// which is called when it has been read.
#pragma once
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "numerix/mtx3.h"

struct AO_row_s {                // where a row departs from the others
    bool is_any_true = false;    // a flag that any number but 0 sets; else only 1 does
    bool is_written = true;      // in templates
    bool is_read = true;         // from templates
    bool is_precise = false;     // sixteen decimals instead of six
    bool ends_in_blank = false;  // as some matrices do
    int most = 1000;             // numbers in templates; of a list also to read, since a file may claim any count
};

enum AO_purpose_e { AO_for_template, AO_for_storage };  // storage has all rows, and every digit

// ---- Numbers of a record's field, one after another ----
template <class T> void AO_for_numbers(T& value, auto each) {
    if constexpr (std::is_arithmetic_v<T>) {
        each(value);
    } else if constexpr (requires { value.fields(each); }) {  // vectors and matrices
        const auto fields = [&](auto&... parts) { (AO_for_numbers(parts, each), ...); };
        value.fields(fields);
    } else {
        for (auto& one : value) AO_for_numbers(one, each);
    }
}

std::string AO_format(double number, const AO_row_s& row, AO_purpose_e purpose);
std::string AO_format(int number);
// Takes the next word of a text, and what it begins with. False, with the number as it was, where that is no number.
bool AO_parse(std::string_view& text, double* number);
bool AO_parse(std::string_view& text, int* number);

class AO_row_writer {
public:
    using Set = std::function<void(const char* key, const std::string& text)>;
    AO_row_writer(Set set, AO_purpose_e purpose) : m_set(std::move(set)), m_purpose(purpose) {}
    bool takes_all() const { return m_purpose == AO_for_storage; }

    template <class T> void operator()(const char* key, T& value, const AO_row_s& row = {}) {
        if (!row.is_written && !takes_all()) return;
        std::string text;
        if constexpr (std::is_same_v<T, std::string>) {
            text = value;
        } else {
            int count = 0;
            AO_for_numbers(value, [&]<class N>(const N& number) {
                if (!takes_all() && ++count > row.most) return;
                if (!text.empty()) text += ' ';
                if constexpr (std::is_floating_point_v<N>)
                    text += AO_format(number, row, m_purpose);
                else
                    text += AO_format(static_cast<int>(number));
            });
            if (text.empty()) return;  // a list without numbers has no row
            if (row.ends_in_blank && !takes_all()) text += ' ';
        }
        m_set(key, text);
    }

private:
    const Set m_set;
    const AO_purpose_e m_purpose;
};

class AO_row_reader {
public:
    using Find = std::function<std::optional<std::string>(const char* key)>;
    AO_row_reader(Find find, AO_purpose_e purpose) : m_find(std::move(find)), m_purpose(purpose) {}
    bool takes_all() const { return m_purpose == AO_for_storage; }

    // What is missing or no number stays as it was.
    template <class T> void operator()(const char* key, T& value, const AO_row_s& row = {}) {
        if (!row.is_read && !takes_all()) return;
        const std::optional<std::string> found = m_find(key);
        if (!found) return;
        std::string_view text = *found;
        if constexpr (std::is_same_v<T, std::string>) {
            value = *found;
        } else if constexpr (std::is_same_v<T, std::vector<double>>) {
            value.clear();
            for (double number; static_cast<int>(value.size()) < row.most && AO_parse(text, &number);)
                value.push_back(number);
        } else {
            AO_for_numbers(value, [&]<class N>(N& number) {
                if constexpr (std::is_same_v<N, bool>) {
                    if (int flag; AO_parse(text, &flag)) number = row.is_any_true ? flag != 0 : flag == 1;
                } else {
                    AO_parse(text, &number);
                }
            });
        }
    }

private:
    const Find m_find;
    const AO_purpose_e m_purpose;
};

template <class Parms>
void AO_write(const Parms& parms, AO_row_writer::Set set, AO_purpose_e purpose = AO_for_template) {
    Parms copy = parms;  // one function names the rows for both ways
    AO_row_writer writer(std::move(set), purpose);
    copy.rows(writer);
}
template <class Parms> void AO_read(Parms& parms, AO_row_reader::Find find, AO_purpose_e purpose = AO_for_template) {
    AO_row_reader reader(std::move(find), purpose);
    parms.rows(reader);
    if constexpr (requires { parms.mend(); }) parms.mend();
}

// Takes a record into another unit; both are given in millimetres. Its lengths(length) calls length(value, power) for
// each value that has one in it: the power of a curvature is -1.
template <class Parms> void AO_convert_lengths(Parms* parms, double from, double to) {
    if (from == to) return;
    const auto length = [=](auto& value, int power = 1) {
        AO_for_numbers(value, [=](double& number) { number = number * std::pow(from, power) / std::pow(to, power); });
    };
    if constexpr (requires { parms->lengths(length); }) parms->lengths(length);
}

using AO_values_t = std::map<std::string, std::string>;
template <class Parms> AO_values_t AO_store(const Parms& parms) {
    AO_values_t values;
    AO_write(
        parms, [&](const char* key, const std::string& text) { values[key] = text; }, AO_for_storage);
    return values;
}
template <class Parms> Parms AO_restore(const AO_values_t& values) {
    Parms parms;
    AO_read(
        parms,
        [&](const char* key) {
            const auto found = values.find(key);
            return found == values.end() ? std::nullopt : std::optional(found->second);
        },
        AO_for_storage);
    return parms;
}
