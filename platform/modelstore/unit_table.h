// What a part has of its own about units: those that its user defined, and those that it prefers. All of it is saved
// and undone with the part. The null part has nothing of its own. A site may add units for all parts; those that a part
// uses become its own, so that it can be opened elsewhere.
#pragma once
#include "modelstore/unit.h"
#include "numerix/custom_units.h"

namespace QDS {
class EXP_generic;
}

enum UNIT_error_e { UNIT_bad_factor = 1055001, UNIT_bad_name, UNIT_name_in_use, UNIT_in_use, UNIT_not_user_defined };

namespace QDS::Part::Unit {

// ---- Finding ----
TypeRefVector GetCustomTypes(tag_t part);
bool IsOwnType(tag_t part, TypeRef unit);
TypeRefVector GetTypes(tag_t part, MeasureRef measure);  // the shared ones, then its own
TypeRef GetType(tag_t part, std::string_view name);      // by name or symbol
TypeRefVector GetStoredTypes(tag_t part);                // its own, its overrides and those of its expressions

// ---- Defining: 0 or a UNIT_error_e ----
struct Definition {
    std::string name, symbol, description;
    double factor = 1, addend = 0;  // value * factor + addend is the same in the measure's metric base unit
    bool is_metric = true, is_english = true;
    void fields(auto& archive) { archive(name, symbol, description, factor, addend, is_metric, is_english); }
};
Definition GetDefinition(tag_t part, TypeRef unit);  // of any unit; parts may describe the same one differently
[[nodiscard]] int CreateType(tag_t part, MeasureRef measure, const Definition& definition, TypeRef* made = nullptr);
// The same, but content when the part has that very unit already.
[[nodiscard]] int AdoptType(tag_t part, MeasureRef measure, const Definition& definition);
void DescribeType(tag_t part, TypeRef unit, const std::string& description, bool is_metric, bool is_english);
[[nodiscard]] int DeleteType(tag_t part, TypeRef unit);  // with its overrides; not while an expression needs it

// Adds a unit for all parts, for the session.
[[nodiscard]] int CreateSharedType(MeasureRef measure, const Definition& definition);
void KeepSharedTypes(const EXP_generic* expression);  // that it uses, in its part

TypeRefVector GetCustomTypesIn(tag_t part, std::string_view formula);
TypeRefVector GetCustomTypesOf(const EXP_generic* expression);  // its unit and those in its formula, if user-defined

// ---- Preferring. Formulas and stored values don't depend on it. ----
System GetDefaultSystem(tag_t part);  // at first that of the part's own unit
void SetDefaultSystem(tag_t part, System system);
InfoUnits GetInfoUnits(tag_t part);
void SetInfoUnits(tag_t part, InfoUnits units);
TypeRef GetSystemDefaultType(tag_t part, MeasureRef measure);  // what these two give, without overrides
TypeRef GetSystemInfoType(tag_t part, MeasureRef measure);

// An empty unit stands for no override.
TypeRef GetDefaultTypeOverride(tag_t part, MeasureRef measure);
void SetDefaultTypeOverride(tag_t part, MeasureRef measure, TypeRef unit);
TypeRef GetInfoTypeOverride(tag_t part, MeasureRef measure);
void SetInfoTypeOverride(tag_t part, MeasureRef measure, TypeRef unit);

// A measure whose data entry unit another application has set for its own work in the part.
bool IsContextOnly(tag_t part, MeasureRef measure);
void SetContextOnly(tag_t part, MeasureRef measure);

// What the part has of its own; for the null part, all that parts share. 0, or the code of a file error.
[[nodiscard]] int ExportToXml(tag_t part, const std::string& file);
// Adds the units of such a file for all parts, but for those that are known. Answers what is wrong with it, or nothing.
std::string ReadSharedTypes(const std::string& file);

}  // namespace QDS::Part::Unit
