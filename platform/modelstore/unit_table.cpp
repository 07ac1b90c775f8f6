#include "modelstore/unit_table.h"

#include <algorithm>
#include <cctype>
#include <climits>
#include <map>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "modelstore/exp.h"

namespace QDS::Part::Unit {

static const ERROR_texts error_texts{
    {UNIT_bad_factor, "The conversion factor must be greater than zero."},
    {UNIT_bad_name,
     "The name and the symbol of a unit must be fit to stand in a formula: no blanks, square brackets, "
     "quotes or \"//\"."},
    {UNIT_name_in_use, "Another unit has this name or this symbol."},
    {UNIT_in_use, "An expression of the part uses this unit."},
    {UNIT_not_user_defined, "The unit is not one of the part's own."}};

// ---- The table ----
namespace {

// Undo brings tables back, so nothing is taken out: whoever looks one up checks.
auto& tables_by_part = *new std::multimap<tag_t, tag_t>;

struct OwnType {
    TypeRef unit;
    Definition definition;
    void fields(auto& archive) { archive(unit, definition); }
};

// A part gets one with its first change.
class MeasuresTable final : public PART_member {
public:
    void InitCreate(tag_t part) {
        SetPart(TAG_ask<PART_part>(part));
        system = PART_ask_units(part);
        enter();
    }

    OM::Array<OwnType> own{1, "own"};
    OM::Value<int> system{2, "system"}, info_units{3, "info_units", SameAsDataEntry};
    OM::Array<TypeRef> default_overrides{4, "default_overrides"}, info_overrides{5, "info_overrides"};
    OM::Array<int> context_only{6, "context_only"};  // types of measures

private:
    void enter() const { tables_by_part.emplace(GetPart()->tag(), tag()); }
    void loaded() override {
        const bool knows_info_units = info_units == SameAsDataEntry || (info_units >= lbm_in && info_units <= kg_mm);
        if (system < Metric || system > SI || !knows_info_units) OM::Archive::refuse("there is no such unit system");
        enter();
    }
};
const OM::Class<MeasuresTable, PART_member> table_class{"QDS::Part::Unit::MeasuresTable", "QDS::UNIT", 2};

using Overrides = OM::Array<TypeRef> MeasuresTable::*;

auto& shared = *new std::vector<OwnType>;  // by all parts

}  // namespace

static MeasuresTable* find_table(tag_t part) {
    for (auto [entry, end] = tables_by_part.equal_range(part); entry != end; ++entry)
        if (auto* table = TAG_ask<MeasuresTable>(entry->second)) return table;
    return nullptr;
}

static MeasuresTable& need_table(tag_t part) {
    if (MeasuresTable* table = find_table(part)) return *table;
    auto* table = OM_create_object<MeasuresTable>();
    table->InitCreate(part);
    return *table;
}

static const OwnType* find(const std::vector<OwnType>& units, TypeRef unit) {
    const auto found = std::ranges::find(units, unit, &OwnType::unit);
    return found == units.end() ? nullptr : &*found;
}
static const OwnType* find_own(tag_t part, TypeRef unit) {
    const MeasuresTable* table = find_table(part);
    return table ? find(table->own.get(), unit) : nullptr;
}
bool IsOwnType(tag_t part, TypeRef unit) { return find_own(part, unit); }

static void add_once(TypeRefVector& units, TypeRef unit) {
    if (unit.IsValid() && !std::ranges::count(units, unit)) units.push_back(unit);
}

static std::vector<EXP_generic*> expressions_of(tag_t part) {
    return OM_ask_referrers<EXP_generic>(TAG_ask_pointer_of_tag(part), "part");
}

// ---- Finding ----
TypeRefVector GetCustomTypes(tag_t part) {
    TypeRefVector units;
    if (const MeasuresTable* table = find_table(part))
        for (const OwnType& own : table->own.get()) units.push_back(own.unit);
    return units;
}

// What a part calls by a name stays what it is, whatever its site means by that.
static bool share_name(TypeRef a, TypeRef b) {
    const std::string_view name = GetName(a), symbol = GetSymbol(a);
    return symbol == GetSymbol(b) || !STR_compare_i(name, GetName(b)) || !STR_compare_i(symbol, GetName(b)) ||
           !STR_compare_i(name, GetSymbol(b));
}
static TypeRefVector shared_and_own(tag_t part) {
    const TypeRefVector own = GetCustomTypes(part);
    TypeRefVector units;
    for (const OwnType& each : shared)
        if (std::ranges::none_of(own, [&](TypeRef unit) { return share_name(unit, each.unit); }))
            units.push_back(each.unit);
    units.insert(units.end(), own.begin(), own.end());
    return units;
}

TypeRefVector GetTypes(tag_t part, MeasureRef measure) {
    TypeRefVector units = GetTypes(measure);
    for (const TypeRef unit : shared_and_own(part))
        if (GetMeasure(unit) == measure) units.push_back(unit);
    return units;
}

TypeRef GetType(tag_t part, std::string_view name) {
    if (const TypeRef shared = GetType(name); shared.IsValid()) return shared;
    const TypeRefVector own = shared_and_own(part);
    for (const TypeRef unit : own)
        if (name == GetSymbol(unit)) return unit;
    for (const TypeRef unit : own)
        if (STR_compare_i(name, GetName(unit)) == 0) return unit;
    return {};
}

TypeRefVector GetStoredTypes(tag_t part) {
    TypeRefVector units = GetCustomTypes(part);
    for (const MeasureRef measure : GetMeasures()) {
        add_once(units, GetDefaultTypeOverride(part, measure));
        add_once(units, GetInfoTypeOverride(part, measure));
    }
    for (const EXP_generic* expression : expressions_of(part)) add_once(units, expression->GetUnit());
    return units;
}

// ---- Who needs a unit ----
static bool is_digit(unsigned char letter) { return std::isdigit(letter) || letter == '.'; }
static bool is_in_word(unsigned char letter) { return std::isalnum(letter) || letter == '_' || letter > SCHAR_MAX; }

// What a formula writes in square brackets or behind a number, also on the side of an "if" that isn't taken.
static std::vector<std::string_view> unit_words(std::string_view formula) {
    std::vector<std::string_view> words;
    const auto take = [&](auto holds) {
        const std::string_view taken = formula.substr(0, std::ranges::find_if_not(formula, holds) - formula.begin());
        formula.remove_prefix(taken.size());
        return taken;
    };
    const auto is_blank = [](unsigned char letter) { return std::isspace(letter); };
    while (!formula.empty()) {
        if (!take(is_digit).empty()) {
            std::string_view word = take(is_in_word);
            const std::size_t past_exponent = std::min(word.find_first_not_of("0123456789", 1), word.size());
            if (past_exponent > 1 && std::tolower(word[0]) == 'e') word.remove_prefix(past_exponent);
            if (word.empty()) {
                take(is_blank);
                word = take(is_in_word);
            }
            words.push_back(word);
        } else if (!take([](char letter) { return letter == '['; }).empty()) {
            take(is_blank);
            words.push_back(take([](char letter) { return letter != ']' && letter != ' '; }));
        } else if (take(is_in_word).empty()) {
            formula.remove_prefix(1);
        }
    }
    return words;
}

TypeRefVector GetCustomTypesIn(tag_t part, std::string_view formula) {
    TypeRefVector units;
    if (!find_table(part) && shared.empty()) return units;
    for (const std::string_view word : unit_words(formula.substr(0, Formula::find_comment(formula))))
        if (const TypeRef unit = GetType(part, word); IsUserDefined(unit)) add_once(units, unit);
    return units;
}

TypeRefVector GetCustomTypesOf(const EXP_generic* expression) {
    TypeRefVector units = GetCustomTypesIn(expression->GetPart()->tag(), expression->GetFormula());
    for (const TypeRef unit : {expression->GetUnit(), expression->GetPlainUnits().unit})
        if (IsUserDefined(unit)) add_once(units, unit);
    return units;
}

// ---- Defining ----
Definition GetDefinition(tag_t part, TypeRef unit) {
    if (const OwnType* own = find_own(part, unit)) return own->definition;
    if (const OwnType* known = find(shared, unit)) return known->definition;
    const ConversionData conversion = GetConversionData(Metric, unit);
    return {GetName(unit),          GetSymbol(unit),        GetLocalizedDescription(unit),
            conversion.GetFactor(), conversion.GetAddend(), unit.IsMetric(),
            unit.IsEnglish()};
}

static bool fits_formulas(const std::string& word) {
    return !word.empty() && word.find_first_of("[]\"") == std::string::npos && word.find("//") == std::string::npos &&
           std::ranges::none_of(word, [](unsigned char letter) { return letter <= ' '; });
}

static TypeRef unit_for(MeasureRef measure, const Definition& definition) {
    return GetCustomType(measure, definition.name, definition.symbol, {definition.factor, definition.addend});
}

static int check_new(tag_t part, MeasureRef measure, const Definition& definition) {
    if (!fits_formulas(definition.name) || !fits_formulas(definition.symbol)) return UNIT_bad_name;
    if (GetType(part, definition.name).IsValid() || GetType(part, definition.symbol).IsValid()) return UNIT_name_in_use;
    return unit_for(measure, definition).IsValid() ? 0 : UNIT_bad_factor;
}

int CreateType(tag_t part, MeasureRef measure, const Definition& definition, TypeRef* made) {
    if (const int error = check_new(part, measure, definition)) return error;
    const TypeRef unit = unit_for(measure, definition);
    need_table(part).own.edit().push_back({unit, definition});
    if (made) *made = unit;
    return 0;
}

int CreateSharedType(MeasureRef measure, const Definition& definition) {
    if (find(shared, unit_for(measure, definition))) return 0;
    if (const int error = check_new(NULL_TAG, measure, definition)) return error;
    shared.push_back({unit_for(measure, definition), definition});
    return 0;
}

void KeepSharedTypes(const EXP_generic* expression) {
    if (shared.empty()) return;
    const tag_t part = expression->GetPart()->tag();
    for (const TypeRef unit : GetCustomTypesOf(expression))
        if (const OwnType* known = IsOwnType(part, unit) ? nullptr : find(shared, unit))
            need_table(part).own.edit().push_back(*known);
}

int AdoptType(tag_t part, MeasureRef measure, const Definition& definition) {
    const TypeRef unit = unit_for(measure, definition);
    return IsOwnType(part, unit) || find(shared, unit) ? 0 : CreateType(part, measure, definition);
}

void DescribeType(tag_t part, TypeRef unit, const std::string& description, bool is_metric, bool is_english) {
    if (!ERROR_check(find_own(part, unit), "unit_table", "the unit is the part's own")) return;
    Definition& definition = std::ranges::find(need_table(part).own.edit(), unit, &OwnType::unit)->definition;
    definition.description = description;
    definition.is_metric = is_metric;
    definition.is_english = is_english;
}

int DeleteType(tag_t part, TypeRef unit) {
    if (!find_own(part, unit)) return UNIT_not_user_defined;
    for (const EXP_generic* expression : expressions_of(part))
        if (std::ranges::count(GetCustomTypesOf(expression), unit)) return UNIT_in_use;
    MeasuresTable& table = need_table(part);
    std::erase_if(table.own.edit(), [&](const OwnType& own) { return own.unit == unit; });
    std::erase(table.default_overrides.edit(), unit);
    std::erase(table.info_overrides.edit(), unit);
    return 0;
}

// ---- Preferring ----
System GetDefaultSystem(tag_t part) {
    const MeasuresTable* table = find_table(part);
    return static_cast<System>(table ? table->system.get() : PART_ask_units(part));
}
void SetDefaultSystem(tag_t part, System system) {
    if (system != GetDefaultSystem(part)) need_table(part).system = system;
}

InfoUnits GetInfoUnits(tag_t part) {
    const MeasuresTable* table = find_table(part);
    return table ? static_cast<InfoUnits>(table->info_units.get()) : SameAsDataEntry;
}
void SetInfoUnits(tag_t part, InfoUnits units) {
    if (units != GetInfoUnits(part)) need_table(part).info_units = units;
}

TypeRef GetSystemDefaultType(tag_t part, MeasureRef measure) { return GetDefaultType(GetDefaultSystem(part), measure); }
TypeRef GetSystemInfoType(tag_t part, MeasureRef measure) {
    return GetInfoType(GetInfoUnits(part), GetDefaultSystem(part), measure);
}

static TypeRef get_override(Overrides overrides, tag_t part, MeasureRef measure) {
    if (const MeasuresTable* table = find_table(part))
        for (const TypeRef unit : (table->*overrides).get())
            if (GetMeasure(unit) == measure) return unit;
    return {};
}
static void set_override(Overrides overrides, tag_t part, MeasureRef measure, TypeRef unit) {
    const TypeRef former = get_override(overrides, part, measure);
    if (unit == former) return;
    TypeRefVector& units = (need_table(part).*overrides).edit();
    std::erase(units, former);
    add_once(units, unit);
}

TypeRef GetDefaultTypeOverride(tag_t part, MeasureRef measure) {
    return get_override(&MeasuresTable::default_overrides, part, measure);
}
void SetDefaultTypeOverride(tag_t part, MeasureRef measure, TypeRef unit) {
    set_override(&MeasuresTable::default_overrides, part, measure, unit);
}
TypeRef GetInfoTypeOverride(tag_t part, MeasureRef measure) {
    return get_override(&MeasuresTable::info_overrides, part, measure);
}
void SetInfoTypeOverride(tag_t part, MeasureRef measure, TypeRef unit) {
    set_override(&MeasuresTable::info_overrides, part, measure, unit);
}

bool IsContextOnly(tag_t part, MeasureRef measure) {
    const MeasuresTable* table = find_table(part);
    return table && std::ranges::count(table->context_only.get(), measure.GetKqUnitMeasureType());
}
void SetContextOnly(tag_t part, MeasureRef measure) {
    if (!IsContextOnly(part, measure)) need_table(part).context_only.edit().push_back(measure.GetKqUnitMeasureType());
}

}  // namespace QDS::Part::Unit
