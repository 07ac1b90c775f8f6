// The expressions file: text that a user may edit, with a line for each expression, in any order.
//
//   // A remark.
//   [mm]width=2 * depth // the unit stands before the name, the comment behind the formula
//   (String, locked) label="two
//   |lines"
//   @group Frame // Legs
//   (Integer) legs=4
//   @unit (Length) Hand hh 101.6 0 English Four inches
//   [hh]height=7
//   @numbers English
//   area=(height + 2)^2
//   @part wheel
//   [in]diameter=26
//   @result
//   (locked) [kg]mass=0.3
//
// In brackets stand the type, unless it is Number, and any of "locked", "no update" and "no override". A line that
// begins with "|" goes on after a line feed, one with "^" after a carriage return. "@group" and "@part" hold until the
// next of their kind; without a name they lead back to the active group, and to the part that the file is read into.
// So does "@numbers", which says what plain numbers in formulas are in: where there is none, what the part has. A unit
// may follow, for sizes in this unit rather than in that of the expression.
// "@result" stands before a line whose value was measured, or was an attribute's. What is so, too, where it is read
// goes on following; any other gets the value, and keeps it. A remark says where a value isn't up to date.
// "@unit" stands before the first line that needs a unit of the user's, and defines it where the part lacks it:
// measure, name, symbol, factor and addend to the metric base unit, "metric", "English" or "both", description. What a
// line leaves out (type, unit, comment, locks, group) stays as it is in an expression that the line replaces.
#pragma once
#include <functional>

#include "corebase/listeners.h"
#include "modelstore/exp_group.h"

// Those of other parts than the given one stand under the names of their parts. 0, or the code of a file error.
[[nodiscard]] int EXP_write_file(const std::string& file, tag_t part,
                                 const std::vector<QDS::EXP_generic*>& expressions);
QDS::Listeners<std::function<void(tag_t part, const std::vector<QDS::EXP_generic*>& expressions)>>& EXP_when_written();

enum EXP_import_mode_e { EXP_replace_existing = 0, EXP_keep_existing = 1, EXP_delete_imported = 2 };
struct EXP_import_result_s {
    bool any_imported = false;
    std::vector<tag_t> replaced{};  // the expressions that have got another formula or unit
    std::vector<tag_t> kept{};      // those that the part had, where such were to be kept
    std::vector<tag_t> fixed{};     // those that followed a measure or an attribute where the file is from
    struct Use {
        tag_t expression, used;
    };
    // What new formulas take from the part: its measures and attributes, and sizes of its features that the file lacks.
    std::vector<Use> own_sizes{};
    std::vector<std::string> errors{};  // for each line that failed: its number, its text and the reason
};
// May refuse, by a code, expressions that have just got their formulas. It is then asked about fewer, down to one.
using EXP_accept_fn_t = std::function<int(const std::vector<QDS::EXP_generic*>&)>;
// A line that fails changes nothing, and the others count.
// 0, or with nothing changed the code of a file that cannot be read.
[[nodiscard]] int EXP_read_file(const std::string& file, tag_t part, EXP_import_mode_e mode,
                                EXP_import_result_s* result, const EXP_accept_fn_t& accept = {});
