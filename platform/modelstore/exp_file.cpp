#include "modelstore/exp_file.h"

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <sstream>
#include <unordered_map>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/quote.h"
#include "corebase/stray_bytes.h"
#include "corebase/text.h"
#include "corebase/trim.h"
#include "modelstore/behind.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_order.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "modelstore/unit_table.h"
#include "undoledger/undo.h"

using namespace QDS;
using ExpJq::ExpGroup;
using Part::Unit::TypeRef;

static constexpr std::string_view group_line = "@group", part_line = "@part", unit_line = "@unit",
                                  numbers_line = "@numbers", result_line = "@result";
static constexpr char locked_word[] = "locked", no_update_word[] = "no update", no_override_word[] = "no override";
static constexpr char after_line_feed = '|', after_carriage_return = '^';

// ---- Units ----
// Measures may share a symbol, which then follows the name of its measure: "Stress:MPa".
static TypeRef read_unit(tag_t part, std::string_view text) {
    if (const TypeRef unit = Part::Unit::GetType(part, text); unit.IsValid()) return unit;
    const std::size_t colon = text.find(':');
    if (colon == std::string_view::npos) return {};
    return GetTypeWithName(Part::Unit::GetMeasureWithName(text.substr(0, colon)), text.substr(colon + 1));
}
static std::string write_unit(TypeRef unit) {
    if (IsUserDefined(unit) || read_unit(NULL_TAG, GetSymbol(unit)) == unit) return GetSymbol(unit);
    return GetName(GetMeasure(unit)) + std::string(":") + GetName(unit);
}

static const char* write_users(const Part::Unit::Definition& unit) {
    return unit.is_metric == unit.is_english ? "both" : unit.is_metric ? "metric" : "English";
}

static std::string write_definition(tag_t part, TypeRef unit) {
    const Part::Unit::Definition own = GetDefinition(part, unit);
    const auto exactly = [](double value) { return Formula::to_formula(Formula::Number{value}); };
    return std::string(unit_line) + " (" + GetName(GetMeasure(unit)) + ") " + own.name + " " + own.symbol + " " +
           exactly(own.factor) + " " + exactly(own.addend) + " " + write_users(own) + " " +
           EXP_trim_newlines(own.description) + "\n";
}

// ---- The units of plain numbers ----
static constexpr const char* system_words[] = {"metric", "English"};

static std::string write_plain_units(const EXP_generic* expression) {
    const auto [system, unit] = expression->GetPlainUnits();
    const bool is_own = !unit.IsValid() || unit == expression->GetUnit();
    return system_words[system == Part::Unit::English] + (is_own ? "" : " " + write_unit(unit));
}

// ---- Writing ----
static bool is_result(const EXP_generic* expression) {
    return EXP_jq_is_measure_exp(expression) || EXP_jq_is_attribute_exp(expression);
}

static std::string write_line(const EXP_generic* expression) {
    std::string words;
    const auto add = [&](bool holds, const char* word) {
        if (holds) words.append(words.empty() ? "" : ", ").append(word);
    };
    add(!EXP__is_number_type(expression), EXP_ask_type_name(expression->GetType()));
    add(expression->GetLock() == EXP_generic::locked_by_user, locked_word);
    add(expression->IsNoUpdate(), no_update_word);
    add(expression->GetOverrideLock() == EXP_generic::no_override_by_user, no_override_word);

    std::string line = words.empty() ? "" : "(" + words + ") ";
    if (const TypeRef unit = EXP_ask_unit_to_take_along(expression); unit.IsValid())
        line += "[" + write_unit(unit) + "]";
    else if (EXP__is_number_type(expression))  // or it would keep the unit that it has where it is read
        line += "[]";
    for (const char letter : EXP_get_assignment(expression)) {
        const bool breaks = letter == '\n' || letter == '\r';
        line +=
            breaks ? std::string{'\n', letter == '\n' ? after_line_feed : after_carriage_return} : std::string{letter};
    }
    return line + '\n';
}

static std::string write_path(const ExpGroup* group) {
    if (group->IsDefault()) return "";
    std::string path = group->GetExpGroupName();
    for (const ExpGroup* above : EXP__GetExpGroupAncestors(group))
        path = above->GetExpGroupName() + EXP_group_separator + path;
    return path;
}

int EXP_write_file(const std::string& file, tag_t part, const std::vector<EXP_generic*>& expressions) {
    std::string text = "// Expressions of " + EXP_trim_newlines(PART_name_for_display(part)) + "\n";
    std::string present_part, present_group, present_numbers;
    std::set<std::pair<tag_t, const Part::Unit::TypeData*>> defined;
    const auto enter = [&](std::string_view kind, const std::string& name, std::string& present) {
        if (name != present) text.append(kind).append(name.empty() ? "" : " " + name).append("\n");
        present = name;
    };
    for (const EXP_generic* expression : expressions) {
        const tag_t own = EXP_part_of(expression);
        enter(part_line, own == part ? "" : ExpJq::AskNameOfPart(own, part), present_part);
        enter(group_line, write_path(EXP__GetGroupOfExp(expression)), present_group);
        for (const TypeRef unit : Part::Unit::GetCustomTypesOf(expression))
            if (defined.emplace(own, &unit.data()).second) text += write_definition(own, unit);
        if (!Formula(expression->GetFormula()).is_number())
            enter(numbers_line, write_plain_units(expression), present_numbers);
        if (const std::string state = DUC_describe_state(expression->tag()); !state.empty())
            text.append("// Its value is ").append(state).append(":\n");
        if (is_result(expression)) text.append(result_line).append("\n");
        text += write_line(expression);
    }
    if (const int error = CFI_replace_file(file, text)) return error;
    EXP_when_written().tell(part, expressions);
    return 0;
}
Listeners<std::function<void(tag_t, const std::vector<EXP_generic*>&)>>& EXP_when_written() {
    static auto& listeners = *new Listeners<std::function<void(tag_t, const std::vector<EXP_generic*>&)>>;
    return listeners;
}

// ---- Taking a file apart ----
namespace {

struct Line {
    int number;        // of its first row in the file, from 1
    std::string text;  // with the rows that continue it
    std::string error{};

    tag_t part = NULL_TAG;
    std::string group{};  // its path
    EXP_generic::Type type = EXP_generic::Number;
    std::optional<TypeRef> unit{};
    std::optional<Formula::PlainUnits> plain{};  // without a unit where that is the expression's
    bool locked = false, no_update = false, no_override = false, is_result = false;
    std::string name{}, formula{};

    tag_t expression = NULL_TAG;  // that it has made or replaced
    tag_t kept = NULL_TAG;        // that was there, and is to stay
    bool makes = false;           // an expression that the part lacked
    bool replaces = false;        // the formula or the unit of one that was there
    bool edits = false;           // what others may follow: the formula of one that was there, or an override
};

using BarredUnits = std::set<std::pair<tag_t, int>>;  // parts, and ids of their units

// A formula may hold line breaks, which are its own.
std::string_view trim(std::string_view text) { return STR_trim(text, " \t"); }

std::vector<std::string_view> split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> pieces;
    for (std::size_t end; (end = text.find(separator)) != std::string_view::npos;
         text.remove_prefix(end + separator.size()))
        pieces.push_back(text.substr(0, end));
    pieces.push_back(text);
    return pieces;
}

std::vector<Line> join_rows(std::string_view text) {
    constexpr std::string_view byte_order_mark = "\xEF\xBB\xBF";
    if (text.starts_with(byte_order_mark)) text.remove_prefix(byte_order_mark.size());
    std::vector<Line> lines;
    int number = 0;
    for (std::string_view row : split(text, "\n")) {
        ++number;
        if (row.ends_with('\r')) row.remove_suffix(1);
        if (!lines.empty() && (row.starts_with(after_line_feed) || row.starts_with(after_carriage_return)))
            lines.back().text.append(row[0] == after_line_feed ? "\n" : "\r").append(row.substr(1));
        else if (!trim(row).empty() && !trim(row).starts_with("//"))
            lines.push_back({number, std::string(row)});
    }
    return lines;
}

// What stands in such brackets at the start of the text, which then begins behind them.
std::optional<std::string_view> take_bracketed(std::string_view& text, char opening, char closing) {
    text = STR_trim_start(text, " \t");
    const std::size_t end = text.find(closing);
    if (!text.starts_with(opening) || end == std::string_view::npos) return {};
    const std::string_view inside = text.substr(1, end - 1);
    text.remove_prefix(end + 1);
    return trim(inside);
}

std::string read_word(Line& line, const std::string& word) {  // answers what is wrong, as the next one does
    if (EXP_generic_is_type_string(word))
        line.type = static_cast<EXP_generic::Type>(EXP_generic_map_type_string_to_type_index(word));
    else if (word == locked_word)
        line.locked = true;
    else if (word == no_update_word)
        line.no_update = true;
    else if (word == no_override_word)
        line.no_override = true;
    else
        return "\"" + word + "\" is neither a type nor a lock.";
    return "";
}

std::string read_expression(Line& line) {
    std::string_view rest = line.text;
    if (const auto words = take_bracketed(rest, '(', ')'))
        for (const std::string_view word : split(*words, ","))
            if (std::string error = read_word(line, std::string(trim(word))); !error.empty()) return error;
    if (const auto unit = take_bracketed(rest, '[', ']')) {
        line.unit = read_unit(line.part, *unit);
        if (!line.unit->IsValid() && !unit->empty()) return "There is no unit \"" + std::string(*unit) + "\".";
        line.unit = EXP_ask_unit_on_arrival(line.part, line.type, *line.unit);
    }
    EXP_dissect_assignment(std::string(rest), &line.name, &line.formula);
    return line.name.empty() ? "This is not of the form name=formula." : "";
}

std::string read_plain_units(tag_t part, std::string_view text, std::optional<Formula::PlainUnits>& plain) {
    const std::size_t end = std::min(text.find(' '), text.size());
    const std::string_view system = text.substr(0, end), unit = trim(text.substr(end));
    plain.reset();
    if (text.empty()) return "";
    const auto word = std::ranges::find(system_words, system);
    const TypeRef known = read_unit(part, unit);
    if (word == std::end(system_words) || (!unit.empty() && !known.IsValid()))
        return "This is not of the form @numbers metric|English unit.";
    plain = {static_cast<Part::Unit::System>(word - system_words), known};
    return "";
}

// Gives the part the unit, and answers what is wrong. Where the part means another by that name, the name is barred.
std::string define_unit(tag_t part, std::string_view text, BarredUnits& barred) {
    const auto measure = Part::Unit::GetMeasureWithName(take_bracketed(text, '(', ')').value_or(""));
    std::istringstream words{std::string(text)};
    Part::Unit::Definition unit;
    std::string users;
    words >> unit.name >> unit.symbol >> unit.factor >> unit.addend >> users;
    unit.is_metric = users != "English";
    unit.is_english = users != "metric";
    if (!words || !measure.IsValid() || users != write_users(unit))
        return "This is not of the form @unit (measure) name symbol factor addend metric|English|both description.";
    if (!std::getline(words >> std::ws, unit.description)) unit.description = unit.name;
    const int error = AdoptType(part, measure, unit);
    if (!error) return "";
    for (const std::string& word : {unit.name, unit.symbol})
        if (const TypeRef other = Part::Unit::GetType(part, word); IsUserDefined(other))
            barred.emplace(part, GetId(other));
    return ERROR_decode(error);
}

std::optional<std::string> read_heading(std::string_view text, std::string_view kind) {
    text = trim(text);
    if (text.substr(0, text.find_first_of(" \t")) != kind) return {};
    return std::string(trim(text.substr(kind.size())));
}

bool needs_barred_unit(const Line& line, const BarredUnits& barred) {
    if (barred.empty()) return false;
    std::vector<TypeRef> units = Part::Unit::GetCustomTypesIn(line.part, line.formula);
    units.push_back(line.unit.value_or(TypeRef()));
    return std::ranges::any_of(units, [&](TypeRef unit) { return barred.contains({line.part, GetId(unit)}); });
}

// Those of expressions, and of units that could not be defined.
std::vector<Line> read_lines(std::string_view text, tag_t own_part, EXP_import_mode_e mode) {
    BarredUnits barred;
    std::vector<Line> lines;
    std::string part_name, group;
    tag_t part = own_part;
    std::optional<Formula::PlainUnits> plain;
    bool is_result = false;
    for (Line& line : join_rows(text)) {
        if (const auto name = read_heading(line.text, part_line)) {
            part_name = *name;
            part = name->empty() ? own_part : EXP_ask_part_of_name(*name, own_part);
        } else if (const auto path = read_heading(line.text, group_line)) {
            group = *path;
        } else if (const auto definition = read_heading(line.text, unit_line)) {
            if (part && mode != EXP_delete_imported) line.error = define_unit(part, *definition, barred);
            if (!line.error.empty()) lines.push_back(std::move(line));
        } else if (const auto numbers = read_heading(line.text, numbers_line)) {
            line.error = read_plain_units(part, *numbers, plain);
            if (!line.error.empty()) lines.push_back(std::move(line));
        } else if (read_heading(line.text, result_line)) {
            is_result = true;
        } else {
            line.part = part;
            line.group = group;
            line.plain = plain;
            line.is_result = std::exchange(is_result, false);
            line.error = part ? read_expression(line) : EXP_explain_missing_part(part_name);
            if (needs_barred_unit(line, barred)) line.error = "The part has another unit of that name.";
            lines.push_back(std::move(line));
        }
    }
    return lines;
}

// ---- Importing ----
class Import {
public:
    Import(std::vector<Line> lines, EXP_import_mode_e mode, const EXP_accept_fn_t& accept)
        : m_lines(std::move(lines)), m_mode(mode), m_accept(accept) {
        for (Line& line : m_lines)
            if (line.error.empty() && !m_by_name[line.part].emplace(line.name, &line).second)
                line.error = STR_quote(line.name) + " stands in the file twice.";
    }

    EXP_import_result_s run() {
        take(in_order());
        finish();

        EXP_import_result_s result;
        for (const Line& line : m_lines) {
            constexpr std::size_t most_shown = 200;
            if (line.replaces && line.error.empty()) result.replaced.push_back(line.expression);
            if (line.kept) result.kept.push_back(line.kept);
            if (const auto* expression = TAG_ask<EXP_generic>(line.expression);
                expression && line.is_result && line.error.empty() && !is_result(expression))
                result.fixed.push_back(line.expression);
            if (line.error.empty()) {
                result.any_imported = true;
                note_own_sizes(line, result.own_sizes);
            } else {
                result.errors.push_back(UString::format("Line %d: %s\n    %s", line.number,
                                                        STR_cut(EXP_trim_newlines(line.text), most_shown), line.error)
                                            .to_locale());
            }
        }
        return result;
    }

private:
    Line* find(tag_t part, const std::string& name) {
        const auto found = m_by_name[part].find(name);
        return found == m_by_name[part].end() ? nullptr : found->second;
    }
    Line* find_used(tag_t part, const std::string& name) {
        if (!EXP__is_foreign_name(name)) return find(part, name);
        const auto [other, variable] = EXP_split_foreign_name(name);
        return find(EXP_ask_part_of_name(other, part), variable);
    }

    // The part numbers its measures, attributes and features itself: where the file is from, "p3" may be another one.
    void note_own_sizes(const Line& line, std::vector<EXP_import_result_s::Use>& uses) {
        if (!line.makes && !line.replaces) return;
        for (EXP_generic* used : TAG_ask<EXP_generic>(line.expression)->GetUsed())
            if (is_result(used) || (EXP_is_a_system_exp(used) && !find(line.part, used->GetVarName())))
                uses.push_back({line.expression, used->tag()});
    }

    // Those that must be done before it; some may be null.
    std::vector<Line*> needed_by(const Line& line) {
        std::vector<Line*> needed;
        if (m_mode == EXP_delete_imported) {
            for (const EXP_generic* user : EXP_ask_vars_usedby_exps(line.part, line.name))
                needed.push_back(find(EXP_part_of(user), user->GetVarName()));
            return needed;
        }
        for (const std::string& name : Formula(line.formula).names()) needed.push_back(find_used(line.part, name));
        needed.push_back(find_used(line.part, line.name));  // what it overrides
        return needed;
    }

    // That of the file, but each behind those that it needs.
    std::vector<Line*> in_order() {
        std::vector<Line*> lines;
        for (Line& line : m_lines)
            if (line.error.empty()) lines.push_back(&line);
        return EXP_needed_first(lines, [this](const Line* line) { return needed_by(*line); });
    }

    // Looking for a circle takes as long as the chains of formulas are, so it is done once for all the lines. Where
    // that finds one, each half is tried by itself, down to the line that closes it.
    void take(std::span<Line* const> lines) {
        const int error = try_together(lines);
        if (!error) return;
        if (lines.size() == 1) {
            lines[0]->error = EXP_describe_error(error);
            return;
        }
        take(lines.first(lines.size() / 2));
        take(lines.subspan(lines.size() / 2));
    }

    int try_together(std::span<Line* const> lines) {
        UNDO_change change("", UNDO_hidden);
        std::vector<EXP_generic*> edited;
        for (Line* line : lines) {
            line->error = try_one(*line);
            if (line->error.empty() && line->edits) edited.push_back(TAG_ask<EXP_generic>(line->expression));
        }
        if (const int error = EXP_editor::check_no_circle(edited)) return error;
        if (const int error = m_accept ? m_accept(edited) : 0) return error;
        change.keep();
        return 0;
    }

    std::string try_one(Line& line) {  // answers what is wrong
        const EXP_editor::CirclesUnchecked for_now;
        UNDO_change change("", UNDO_hidden);
        if (const int error = m_mode == EXP_delete_imported ? remove(line) : put(line))
            return EXP_describe_error(error);
        change.keep();
        return "";
    }

    // Updates are locked last, when all have their values.
    void finish() {
        std::vector<tag_t> edited;
        for (const Line& line : m_lines)
            if (line.error.empty() && line.edits) edited.push_back(line.expression);
        EXP_editor::evaluate_all(edited);
        for (const Line& line : m_lines)
            if (auto* expression = TAG_ask<EXP_generic>(line.expression);
                expression && line.error.empty() && line.no_update && !expression->IsNoUpdate())
                expression->SetNoUpdate(true);
    }

    static int remove(const Line& line) {
        EXP_generic* expression = EXP_generic_ask_exp_of_var(line.part, line.name);
        return expression ? EXP_delete_exp(expression) : EXP_refuse(EXP_not_found, line.part);
    }

    int put(Line& line) {
        EXP_generic* expression = EXP_generic_ask_exp_of_var(line.part, line.name);
        if (expression && m_mode == EXP_keep_existing) {
            line.kept = expression->tag();
            return 0;
        }
        line.makes = !expression;
        line.edits = line.makes && EXP__is_foreign_name(line.name);
        const EXP_written_in units_of_file(ask_plain_units(line, expression));
        const int error = expression ? replace(expression, line)
                                     : EXP_create_from_assignment(line.part, line.name + "=" + line.formula, line.type,
                                                                  line.unit.value_or(TypeRef()), &expression);
        if (error) return error;
        line.expression = expression->tag();
        if (const int failure = join_group(expression, line.group)) return failure;

        // A file adds locks, and never takes one away.
        if (line.locked && expression->GetLock() == EXP_generic::unlocked)
            expression->SetLock(EXP_generic::locked_by_user);
        if (line.no_override && expression->GetOverrideLock() == EXP_generic::overridable)
            expression->SetOverrideLock(EXP_generic::no_override_by_user);
        return 0;
    }

    // None for a formula that stays as it is, where the file doesn't say.
    static std::optional<Formula::PlainUnits> ask_plain_units(const Line& line, const EXP_generic* expression) {
        const TypeRef own = line.unit.value_or(expression ? expression->GetUnit() : TypeRef());
        const bool stays = expression && line.formula == expression->GetFormula();
        if (Formula(line.formula).is_number() || (stays && !line.plain)) return {};
        if (!line.plain) return Formula::PlainUnits{static_cast<Part::Unit::System>(PART_ask_units(line.part)), own};
        return Formula::PlainUnits{line.plain->system, line.plain->unit.IsValid() ? line.plain->unit : own};
    }

    static int replace(EXP_generic* expression, Line& line) {
        if (line.is_result && is_result(expression)) return 0;  // it goes on following
        if (line.type != expression->GetType() && line.type != EXP_generic::Number)
            return EXP_refuse(
                EXP_name_in_use, line.part,
                STR_quote(line.name) + " is of the type " + EXP_ask_type_name(expression->GetType()) + ".");
        const TypeRef unit = line.unit.value_or(expression->GetUnit());
        const bool counts_alike =
            EXP_editor::plain_units_for(expression, line.formula, unit) == expression->GetPlainUnits();
        if (unit == expression->GetUnit() && line.formula == expression->GetFormula() && counts_alike) return 0;
        if (GetMeasure(unit) != GetMeasure(expression->GetUnit()) && !EXP_dimensionality_edit_allowed(expression) &&
            !EXP_editor::overridden(expression))  // which keeps its target's measure
            return EXP_refuse(EXP_referenced, line.part,
                              "The unit does not fit what uses " + STR_quote(line.name) + ".");
        if (const int error = EXP_generic_edit_exp_with_units(expression, unit, line.formula, EXP_edit_only))
            return error;
        EXP_editor::evaluate(expression);
        line.edits = line.replaces = true;
        return 0;
    }

    // Makes the groups that are missing. One that is there stays where it is.
    int join_group(EXP_generic* expression, const std::string& path) {
        if (path.empty()) return 0;
        ExpJq::ExpGroupCollection groups(EXP_part_of(expression));
        tag_t& known = m_groups[{EXP_part_of(expression), path}];
        ExpGroup* group = ExpJq::ExpGroupTagToPtr(known);
        for (const std::string_view step : group ? std::vector<std::string_view>() : split(path, "//")) {
            const std::string name(trim(step));
            ExpGroup* parent = std::exchange(group, groups.Find(name));
            if (group) continue;
            if (const int error = groups.Create(name, &group)) return error;
            if (const int error = group->MoveInto(parent)) return error;
        }
        known = group->tag();
        if (group->Holds(expression)) return 0;
        for (ExpGroup* former : groups.GetGroupsOf(expression)) former->RemoveExpression(expression);
        group->AddExpression(expression);
        return 0;
    }

    std::vector<Line> m_lines;
    const EXP_import_mode_e m_mode;
    const EXP_accept_fn_t& m_accept;
    std::map<tag_t, std::unordered_map<std::string, Line*>> m_by_name;
    std::map<std::pair<tag_t, std::string>, tag_t> m_groups;  // by part and path
};

}  // namespace

int EXP_read_file(const std::string& file, tag_t part, EXP_import_mode_e mode, EXP_import_result_s* result,
                  const EXP_accept_fn_t& accept) {
    *result = {};
    std::string text;
    if (const int error = CFI_read_file(file, &text)) return error;
    if (text.find('\0') != std::string::npos) return EXP_not_an_expressions_file;
    if (STR_hide_stray_bytes(text) != text) return EXP_not_in_utf8;  // a name would get another one beside it
    *result = Import(read_lines(text, part, mode), mode, accept).run();
    return 0;
}
