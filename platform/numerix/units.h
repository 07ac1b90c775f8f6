// Measures (length, mass, angle) and the units they are given in. A part may add units of its own and prefer others;
// this knows only what all parts share.
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "corebase/l10n.h"

// The numbers stand in dialog descriptions and in stored parts.
enum KQ_UNIT_MEASURE_TYPE_e : int {
    MEASURE_UNKNOWN = -2,
    MEASURE_UNITLESS = -1,
    MEASURE_LENGTH = 0,
    MEASURE_AREA = 1,
    MEASURE_VOLUME = 2,
    MEASURE_MASS = 3,
    MEASURE_MASS_DENSITY = 4,
    MEASURE_FATIGUE_STRENGTH_COEFF = 5,
    MEASURE_TIME = 6,
    MEASURE_ANGLE = 7,
    MEASURE_VELOCITY = 8,
    MEASURE_ACCELERATION = 9,
    MEASURE_FORCE = 10,
    MEASURE_FORCE_PER_LENGTH = 11,
    MEASURE_FORCE_PER_AREA = 12,
    MEASURE_MOMENT = 13,
    MEASURE_STRESS = 14,
    MEASURE_STRAIN = 15,
    MEASURE_STRAIN_ENERGY = 16,
    MEASURE_STRAIN_ENERGY_DENSITY = 17,
    MEASURE_TEMPERATURE = 18,
    MEASURE_HEAT_FLUX = 19,
    MEASURE_CONVECTION_COEFF = 20,
    MEASURE_THERMAL_CONDUCTIVITY = 21,
    MEASURE_THERMAL_EXPANSION_COEFF = 22,
    MEASURE_SPECIFIC_HEAT = 23,
    MEASURE_ANGULAR_VELOCITY = 24,
    MEASURE_ANGULAR_ACCELERATION = 25,
    MEASURE_FATIGUE_LIFE = 26,
    MEASURE_HEAT_FLOW = 27,
    MEASURE_THERMAL_ENERGY = 28,
    MEASURE_MOMENT_OF_INERTIA = 29,
    MEASURE_FIRST_MOMENT = 65,
    MEASURE_COUNT = 115
};

namespace QDS::OM {
class Archive;
}

namespace QDS::Part::Unit {

enum System { Metric, English, SI };  // a part's own units are one of the first two
constexpr System last_of(System) { return SI; }
enum InfoUnits { lbm_in, lbm_ft, g_mm, g_cm, kg_m, kg_mm, SameAsDataEntry = 1000 };

// The powers of length, mass, time, temperature and angle that a measure is made of.
struct Dimensions {
    std::array<int, 5> powers{};
    void fields(auto& archive) { archive(powers); }

    friend bool operator==(const Dimensions&, const Dimensions&) = default;
    friend constexpr Dimensions operator*(Dimensions a, const Dimensions& b) {
        for (std::size_t i = 0; i < a.powers.size(); ++i) a.powers[i] += b.powers[i];
        return a;
    }
    friend constexpr Dimensions operator/(Dimensions a, const Dimensions& b) {
        for (std::size_t i = 0; i < a.powers.size(); ++i) a.powers[i] -= b.powers[i];
        return a;
    }
    std::string ToText() const;  // "Length^2*Mass/Time"
};

class MeasureRef {
public:
    MeasureRef() = default;
    MeasureRef(KQ_UNIT_MEASURE_TYPE_e type);
    MeasureRef(const struct MeasureData& data) : m_data(&data) {}
    bool IsValid() const { return m_data; }  // the unitless measure is valid
    KQ_UNIT_MEASURE_TYPE_e GetKqUnitMeasureType() const;
    friend bool operator==(MeasureRef, MeasureRef) = default;

    const MeasureData& data() const;

private:
    const MeasureData* m_data = nullptr;
};

// What defines a unit. Those who make units of their own keep it for as long as they are used.
struct TypeData {
    enum Users { metric = 1, english = 2, both = 3 };

    const char* name = "";
    const char* symbol = "";
    const char* description = "";
    Users users = both;
    double factor = 1;  // how many of the measure's first unit it is
    double zero = 0;    // what it shows where the first unit shows zero
    MeasureRef measure{};
    int id = 0;  // from 1 within the measure
};

class TypeRef {
public:
    TypeRef() = default;
    explicit TypeRef(const TypeData& data) : m_data(&data) {}
    bool IsValid() const { return m_data != &nothing; }
    bool IsMetric() const { return m_data->users & TypeData::metric; }
    bool IsEnglish() const { return m_data->users & TypeData::english; }
    friend bool operator==(TypeRef, TypeRef) = default;

    const TypeData& data() const { return *m_data; }
    void fields(OM::Archive& archive);  // by its measure and its name

private:
    static const TypeData nothing;
    const TypeData* m_data = &nothing;
};

using MeasureRefVector = std::vector<MeasureRef>;
using TypeRefVector = std::vector<TypeRef>;

// ---- Measures ----
MeasureRefVector GetMeasures();                       // the unitless one first
MeasureRef GetMeasure(const Dimensions& dimensions);  // the first of those with these dimensions
const char* GetName(MeasureRef measure);
inline const char* GetLocalizedName(MeasureRef measure) { return nat110(GetName(measure)); }
const Dimensions& GetDimensions(MeasureRef measure);

// ---- Units ----
TypeRefVector GetTypes(MeasureRef measure);
TypeRefVector GetTypes();  // of all measures
TypeRef GetTypeWithId(MeasureRef measure, int id);
TypeRef GetTypeWithName(MeasureRef measure, std::string_view name);  // in any letter case
// By name or symbol. Another letter case will do where it can't mean another unit: "MM", but neither "mn" nor "Mm".
TypeRef GetType(std::string_view name);

TypeRef GetDefaultType(System system, MeasureRef measure);                // what data entry offers first
TypeRef GetInfoType(InfoUnits units, System system, MeasureRef measure);  // what listings show
TypeRef GetBaseType(System system, MeasureRef measure);                   // what values are stored in

inline int GetId(TypeRef type) { return type.data().id; }
inline const char* GetName(TypeRef type) { return type.data().name; }
inline const char* GetSymbol(TypeRef type) { return type.data().symbol; }
inline const char* GetLocalizedSymbol(TypeRef type) { return nat110(GetSymbol(type)); }
inline const char* GetLocalizedName(TypeRef type) { return nat110(GetName(type)); }
inline const char* GetLocalizedDescription(TypeRef type) { return nat110(type.data().description); }
inline MeasureRef GetMeasure(TypeRef type) { return type.data().measure; }

// ---- Converting ----
double Convert(TypeRef from, TypeRef to, double value);  // unchanged when one of them is empty

// value * factor + addend is the same in the base unit.
class ConversionData {
public:
    ConversionData(double factor, double addend) : m_factor(factor), m_addend(addend) {}
    double GetFactor() const { return m_factor; }
    double GetAddend() const { return m_addend; }
    friend bool operator==(const ConversionData&, const ConversionData&) = default;

private:
    double m_factor, m_addend;
};
ConversionData GetConversionData(System system, TypeRef type);

// A unit as formulas see it: how many of the coherent units it is (made of kilograms, millimeters, seconds, degrees
// Celsius and degrees of angle), and what it shows where they show zero.
struct Scale {
    double factor = 1;
    double zero = 0;
    void fields(auto& archive) { archive(factor, zero); }
    friend bool operator==(const Scale&, const Scale&) = default;
};
Scale GetScale(TypeRef type);
// Of the default unit, or what takes its place where no measure has these dimensions: angles in them are then degrees.
Scale GetDefaultScale(System system, Dimensions dimensions);
double Convert(const Scale& from, const Scale& to, double value);

}  // namespace QDS::Part::Unit
