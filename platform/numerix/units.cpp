/*
 * Converts numbers between units and finds units by measure, id, name or symbol. A table of
 * measures is built on first use, and the references that callers hold lead into it or into a list
 * of users' units that only grows. A unit's factor times its measure's factor gives its size in
 * one coherent set (millimeter, kilogram, second, degree), so units of different measures convert
 * as long as the dimensions agree. Archives hold a table unit by name and a user's unit with its
 * whole definition, and reading looks them up again.
 */
#include "numerix/units.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>

#include "corebase/archive.h"
#include "corebase/error.h"
#include "numerix/custom_units.h"

namespace QDS::Part::Unit {

// One kind of quantity with its units. An object made without arguments stands for an unknown
// measure; it has no units, so lookups in it come back empty.
struct MeasureData {
    KQ_UNIT_MEASURE_TYPE_e type = MEASURE_UNKNOWN;
    const char* name = "";
    Dimensions dimensions{};
    // For Force it is 1e3, since a newton is 1 kg m/s^2 and thus 1000 kg mm/s^2. Where the first
    // unit is a joule or built on a watt, it is 1e6.
    double factor = 1;                    // how many of the coherent units its first unit is
    // Each symbol here must also stand in types, since default_type uses the entry it finds
    // without a check. When the list is empty, the first unit serves every system.
    std::vector<const char*> defaults{};  // by symbol, for kg/mm, lbm/in, kg/m, lbm/ft, g/mm, g/cm
    // The factors of the other units count in the first one. Ids are places in this list, so a new
    // unit goes to the end if the ids of the rest are to stay.
    std::vector<TypeData> types{};
};

namespace {

// The powers stand in the order length, mass, time, temperature, angle. Angle has a place of its
// own, so an angular velocity differs from a plain rate per second.
constexpr Dimensions none, length{{1}}, mass{{0, 1}}, duration{{0, 0, 1}}, temperature{{0, 0, 0, 1}},
    angle{{0, 0, 0, 0, 1}};
// Force comes out as length 1, mass 1, time -2. Energy per volume has the same powers as pressure,
// so the two can be converted into each other.
constexpr Dimensions area = length * length, volume = area * length, velocity = length / duration,
                     acceleration = velocity / duration, force = mass * acceleration, pressure = force / area,
                     energy = force * length, power = energy / duration;

constexpr double inch = 25.4, foot = 304.8;              // in millimeters
constexpr double pound = 0.45359237;                     // in kilograms
constexpr double pound_force = pound * 9.80665;          // in newtons
constexpr double btu = 1055.05585262;                    // in joules
// This is only the size of a degree. The offsets, 32 for Fahrenheit and 491.67 for Rankine, stand
// with the units in the table.
constexpr double fahrenheit = 5.0 / 9;                   // in degrees Celsius
// Rates of turning count in degrees as well: one revolution per minute is 360 degrees in 60
// seconds, hence its factor of 6.
constexpr double radian = 180 / 3.14159265358979323846;  // in degrees

// The order of the measures matters. GetMeasure takes the first one with the wanted dimensions, so
// Unitless stands before Strain and Count, Force per Area before Stress, and Moment before Strain
// Energy and Thermal Energy. GetType likewise prefers the earlier measure when a symbol such as
// "J" serves two. The measure and id of each unit are left for measures() to fill in.
std::vector<MeasureData> make_measures() {
    constexpr auto metric = TypeData::metric, english = TypeData::english, both = TypeData::both;

    // Some units serve several measures.
    const std::vector<const char*> pressure_defaults{"N/mm^2", "lbf/in^2", "N/m^2", "lbf/ft^2", "N/mm^2", "N/cm^2"};
    // The list is copied into Force per Area, Stress and Fatigue Strength Coefficient, and each
    // copy then gets its own measure. Factors count in N/mm^2, so a pascal is 1e-6 and a psi
    // 4.44822 / 645.16 = 0.00689476.
    const std::vector<TypeData> pressure_types{
        {"NewtonPerSquareMilliMeter", "N/mm^2", "Newtons per square millimeter", metric},
        {"NewtonPerSquareCentiMeter", "N/cm^2", "Newtons per square centimeter", metric, 1e-2},
        {"NewtonPerSquareMeter", "N/m^2", "Newtons per square meter", metric, 1e-6},
        {"Pascal", "Pa", "Pascals", metric, 1e-6},
        {"KiloPascal", "kPa", "Kilopascals", metric, 1e-3},
        {"MegaPascal", "MPa", "Megapascals", metric},
        {"GigaPascal", "GPa", "Gigapascals", metric, 1e3},
        {"Bar", "bar", "Bars", metric, 0.1},
        {"PoundForcePerSquareInch", "lbf/in^2", "Pounds force per square inch", english, pound_force / (inch * inch)},
        {"PoundForcePerSquareFoot", "lbf/ft^2", "Pounds force per square foot", english, pound_force / (foot * foot)},
        {"Psi", "psi", "Pounds force per square inch", english, pound_force / (inch * inch)},
        {"KiloPsi", "ksi", "Thousand pounds force per square inch", english, 1e3 * pound_force / (inch * inch)},
    };

    // clang-format off
    return {
        {MEASURE_UNITLESS, "Unitless"},
        {MEASURE_LENGTH, "Length", length, 1, {"mm", "in", "m", "ft", "mm", "cm"}, {
            {"MilliMeter", "mm", "Millimeters", metric},
            {"CentiMeter", "cm", "Centimeters", metric, 10},
            {"Meter", "m", "Meters", metric, 1e3},
            {"KiloMeter", "km", "Kilometers", metric, 1e6},
            {"MicroMeter", "um", "Micrometers", metric, 1e-3},
            {"Inch", "in", "Inches", english, inch},
            {"Foot", "ft", "Feet", english, foot},
            {"Yard", "yd", "Yards", english, 3 * foot},
            {"Mile", "mi", "Miles", english, 5280 * foot},
        }},
        {MEASURE_AREA, "Area", area, 1, {"mm^2", "in^2", "m^2", "ft^2", "mm^2", "cm^2"}, {
            {"SquareMilliMeter", "mm^2", "Square millimeters", metric},
            {"SquareCentiMeter", "cm^2", "Square centimeters", metric, 1e2},
            {"SquareMeter", "m^2", "Square meters", metric, 1e6},
            {"SquareInch", "in^2", "Square inches", english, inch * inch},
            {"SquareFoot", "ft^2", "Square feet", english, foot * foot},
        }},
        {MEASURE_VOLUME, "Volume", volume, 1, {"mm^3", "in^3", "m^3", "ft^3", "mm^3", "cm^3"}, {
            {"CubicMilliMeter", "mm^3", "Cubic millimeters", metric},
            {"CubicCentiMeter", "cm^3", "Cubic centimeters", metric, 1e3},
            {"CubicMeter", "m^3", "Cubic meters", metric, 1e9},
            {"Liter", "l", "Liters", metric, 1e6},
            {"CubicInch", "in^3", "Cubic inches", english, inch * inch * inch},
            {"CubicFoot", "ft^3", "Cubic feet", english, foot * foot * foot},
            {"Gallon", "gal", "Gallons", english, 231 * inch * inch * inch},
        }},
        {MEASURE_MASS, "Mass", mass, 1, {"kg", "lbm", "kg", "lbm", "g", "g"}, {
            {"KiloGram", "kg", "Kilograms", metric},
            {"Gram", "g", "Grams", metric, 1e-3},
            {"Tonne", "t", "Metric tons", metric, 1e3},
            {"PoundMass", "lbm", "Pounds", english, pound},
            {"Ounce", "oz", "Ounces", english, pound / 16},
        }},
        {MEASURE_MASS_DENSITY, "Mass Density", mass / volume, 1,
         {"kg/mm^3", "lbm/in^3", "kg/m^3", "lbm/ft^3", "g/mm^3", "g/cm^3"}, {
            {"KiloGramPerCubicMilliMeter", "kg/mm^3", "Kilograms per cubic millimeter", metric},
            {"KiloGramPerCubicMeter", "kg/m^3", "Kilograms per cubic meter", metric, 1e-9},
            {"GramPerCubicMilliMeter", "g/mm^3", "Grams per cubic millimeter", metric, 1e-3},
            {"GramPerCubicCentiMeter", "g/cm^3", "Grams per cubic centimeter", metric, 1e-6},
            {"PoundMassPerCubicInch", "lbm/in^3", "Pounds per cubic inch", english, pound / (inch * inch * inch)},
            {"PoundMassPerCubicFoot", "lbm/ft^3", "Pounds per cubic foot", english, pound / (foot * foot * foot)},
        }},
        {MEASURE_TIME, "Time", duration, 1, {}, {
            {"Second", "s", "Seconds", both},
            {"MilliSecond", "ms", "Milliseconds", both, 1e-3},
            {"Minute", "min", "Minutes", both, 60},
            {"Hour", "h", "Hours", both, 3600},
        }},
        {MEASURE_ANGLE, "Angle", angle, 1, {"degrees", "degrees", "rad", "degrees", "degrees", "degrees"}, {
            {"Degrees", "degrees", "Degrees", both},
            {"Radian", "rad", "Radians", both, radian},
            {"Revolution", "rev", "Revolutions", both, 360},
            {"ArcMinute", "arcmin", "Minutes of arc", both, 1.0 / 60},
            {"ArcSecond", "arcsec", "Seconds of arc", both, 1.0 / 3600},
        }},
        {MEASURE_VELOCITY, "Velocity", velocity, 1, {"mm/s", "in/s", "m/s", "ft/s", "mm/s", "cm/s"}, {
            {"MilliMeterPerSecond", "mm/s", "Millimeters per second", metric},
            {"CentiMeterPerSecond", "cm/s", "Centimeters per second", metric, 10},
            {"MeterPerSecond", "m/s", "Meters per second", metric, 1e3},
            {"KiloMeterPerHour", "km/h", "Kilometers per hour", metric, 1e6 / 3600},
            {"InchPerSecond", "in/s", "Inches per second", english, inch},
            {"FootPerSecond", "ft/s", "Feet per second", english, foot},
            {"MilePerHour", "mi/h", "Miles per hour", english, 5280 * foot / 3600},
        }},
        {MEASURE_ACCELERATION, "Acceleration", acceleration, 1,
         {"mm/s^2", "in/s^2", "m/s^2", "ft/s^2", "mm/s^2", "cm/s^2"}, {
            {"MilliMeterPerSquareSecond", "mm/s^2", "Millimeters per square second", metric},
            {"CentiMeterPerSquareSecond", "cm/s^2", "Centimeters per square second", metric, 10},
            {"MeterPerSquareSecond", "m/s^2", "Meters per square second", metric, 1e3},
            {"InchPerSquareSecond", "in/s^2", "Inches per square second", english, inch},
            {"FootPerSquareSecond", "ft/s^2", "Feet per square second", english, foot},
        }},
        {MEASURE_FORCE, "Force", force, 1e3, {"N", "lbf", "N", "lbf", "N", "N"}, {
            {"Newton", "N", "Newtons", metric},
            {"MilliNewton", "mN", "Millinewtons", metric, 1e-3},
            {"KiloNewton", "kN", "Kilonewtons", metric, 1e3},
            {"PoundForce", "lbf", "Pounds force", english, pound_force},
            {"MegaNewton", "MN", "Meganewtons", metric, 1e6},
        }},
        {MEASURE_FORCE_PER_LENGTH, "Force per Length", force / length, 1e3,
         {"N/mm", "lbf/in", "N/m", "lbf/ft", "N/mm", "N/cm"}, {
            {"NewtonPerMilliMeter", "N/mm", "Newtons per millimeter", metric},
            {"NewtonPerCentiMeter", "N/cm", "Newtons per centimeter", metric, 0.1},
            {"NewtonPerMeter", "N/m", "Newtons per meter", metric, 1e-3},
            {"PoundForcePerInch", "lbf/in", "Pounds force per inch", english, pound_force / inch},
            {"PoundForcePerFoot", "lbf/ft", "Pounds force per foot", english, pound_force / foot},
        }},
        {MEASURE_FORCE_PER_AREA, "Force per Area", pressure, 1e3, pressure_defaults, pressure_types},
        {MEASURE_MOMENT, "Moment", energy, 1e3, {"N-mm", "lbf-in", "N-m", "lbf-ft", "N-mm", "N-cm"}, {
            {"NewtonMilliMeter", "N-mm", "Newton millimeters", metric},
            {"NewtonCentiMeter", "N-cm", "Newton centimeters", metric, 10},
            {"NewtonMeter", "N-m", "Newton meters", metric, 1e3},
            {"PoundForceInch", "lbf-in", "Pound force inches", english, pound_force * inch},
            {"PoundForceFoot", "lbf-ft", "Pound force feet", english, pound_force * foot},
        }},
        {MEASURE_STRESS, "Stress", pressure, 1e3, pressure_defaults, pressure_types},
        {MEASURE_FATIGUE_STRENGTH_COEFF, "Fatigue Strength Coefficient", pressure, 1e3,
         pressure_defaults, pressure_types},
        {MEASURE_STRAIN, "Strain", none, 1, {"mm/mm", "in/in", "m/m", "ft/ft", "mm/mm", "cm/cm"}, {
            {"MilliMeterPerMilliMeter", "mm/mm", "Millimeters per millimeter", metric},
            {"CentiMeterPerCentiMeter", "cm/cm", "Centimeters per centimeter", metric},
            {"MeterPerMeter", "m/m", "Meters per meter", metric},
            {"InchPerInch", "in/in", "Inches per inch", english},
            {"FootPerFoot", "ft/ft", "Feet per foot", english},
        }},
        {MEASURE_STRAIN_ENERGY, "Strain Energy", energy, 1e6, {"J", "lbf-in", "J", "lbf-ft", "J", "J"}, {
            {"Joule", "J", "Joules", metric},
            {"MilliJoule", "mJ", "Millijoules", metric, 1e-3},
            {"PoundForceInch", "lbf-in", "Pound force inches", english, pound_force * inch / 1e3},
            {"PoundForceFoot", "lbf-ft", "Pound force feet", english, pound_force * foot / 1e3},
        }},
        {MEASURE_STRAIN_ENERGY_DENSITY, "Strain Energy Density", energy / volume, 1e6,
         {"J/mm^3", "lbf-in/in^3", "J/m^3", "lbf-ft/ft^3", "J/mm^3", "J/cm^3"}, {
            {"JoulePerCubicMilliMeter", "J/mm^3", "Joules per cubic millimeter", metric},
            {"JoulePerCubicCentiMeter", "J/cm^3", "Joules per cubic centimeter", metric, 1e-3},
            {"JoulePerCubicMeter", "J/m^3", "Joules per cubic meter", metric, 1e-9},
            {"PoundForceInchPerCubicInch", "lbf-in/in^3", "Pound force inches per cubic inch",
             english, pound_force / (inch * inch) / 1e3},
            {"PoundForceFootPerCubicFoot", "lbf-ft/ft^3", "Pound force feet per cubic foot",
             english, pound_force / (foot * foot) / 1e3},
        }},
        {MEASURE_TEMPERATURE, "Temperature", temperature, 1, {"C", "F", "K", "F", "C", "C"}, {
            {"Celsius", "C", "Degrees Celsius", metric},
            {"Kelvin", "K", "Kelvin", metric, 1, 273.15},
            {"Fahrenheit", "F", "Degrees Fahrenheit", english, fahrenheit, 32},
            {"Rankine", "R", "Degrees Rankine", english, fahrenheit, 491.67},
        }},
        {MEASURE_HEAT_FLUX, "Heat Flux", power / area, 1e6,
         {"W/mm^2", "BTU/s-in^2", "W/m^2", "BTU/s-ft^2", "W/mm^2", "W/cm^2"}, {
            {"WattPerSquareMilliMeter", "W/mm^2", "Watts per square millimeter", metric},
            {"WattPerSquareCentiMeter", "W/cm^2", "Watts per square centimeter", metric, 1e-2},
            {"WattPerSquareMeter", "W/m^2", "Watts per square meter", metric, 1e-6},
            {"BtuPerSecondSquareInch", "BTU/s-in^2", "BTU per second and square inch", english, btu / (inch * inch)},
            {"BtuPerSecondSquareFoot", "BTU/s-ft^2", "BTU per second and square foot", english, btu / (foot * foot)},
        }},
        {MEASURE_CONVECTION_COEFF, "Convection Coefficient", power / (area * temperature), 1e6,
         {"W/mm^2-C", "BTU/s-in^2-F", "W/m^2-K", "BTU/s-ft^2-F", "W/mm^2-C", "W/cm^2-C"}, {
            {"WattPerSquareMilliMeterCelsius", "W/mm^2-C", "Watts per square millimeter and degree Celsius", metric},
            {"WattPerSquareCentiMeterCelsius", "W/cm^2-C", "Watts per square centimeter and degree Celsius",
             metric, 1e-2},
            {"WattPerSquareMeterKelvin", "W/m^2-K", "Watts per square meter and kelvin", metric, 1e-6},
            {"BtuPerSecondSquareInchFahrenheit", "BTU/s-in^2-F", "BTU per second, square inch and degree Fahrenheit",
             english, btu / (inch * inch * fahrenheit)},
            {"BtuPerSecondSquareFootFahrenheit", "BTU/s-ft^2-F", "BTU per second, square foot and degree Fahrenheit",
             english, btu / (foot * foot * fahrenheit)},
        }},
        {MEASURE_THERMAL_CONDUCTIVITY, "Thermal Conductivity", power / (length * temperature), 1e6,
         {"W/mm-C", "BTU/s-in-F", "W/m-K", "BTU/s-ft-F", "W/mm-C", "W/cm-C"}, {
            {"WattPerMilliMeterCelsius", "W/mm-C", "Watts per millimeter and degree Celsius", metric},
            {"WattPerCentiMeterCelsius", "W/cm-C", "Watts per centimeter and degree Celsius", metric, 0.1},
            {"WattPerMeterKelvin", "W/m-K", "Watts per meter and kelvin", metric, 1e-3},
            {"BtuPerSecondInchFahrenheit", "BTU/s-in-F", "BTU per second, inch and degree Fahrenheit",
             english, btu / (inch * fahrenheit)},
            {"BtuPerSecondFootFahrenheit", "BTU/s-ft-F", "BTU per second, foot and degree Fahrenheit",
             english, btu / (foot * fahrenheit)},
        }},
        {MEASURE_THERMAL_EXPANSION_COEFF, "Thermal Expansion Coefficient", none / temperature, 1,
         {"1/C", "1/F", "1/K", "1/F", "1/C", "1/C"}, {
            {"PerCelsius", "1/C", "Per degree Celsius", metric},
            {"PerKelvin", "1/K", "Per kelvin", metric},
            {"PerFahrenheit", "1/F", "Per degree Fahrenheit", english, 1 / fahrenheit},
        }},
        {MEASURE_SPECIFIC_HEAT, "Specific Heat", energy / (mass * temperature), 1e6,
         {"J/kg-C", "BTU/lbm-F", "J/kg-K", "BTU/lbm-F", "J/g-C", "J/g-C"}, {
            {"JoulePerKiloGramCelsius", "J/kg-C", "Joules per kilogram and degree Celsius", metric},
            {"JoulePerKiloGramKelvin", "J/kg-K", "Joules per kilogram and kelvin", metric},
            {"JoulePerGramCelsius", "J/g-C", "Joules per gram and degree Celsius", metric, 1e3},
            {"BtuPerPoundMassFahrenheit", "BTU/lbm-F", "BTU per pound and degree Fahrenheit",
             english, btu / (pound * fahrenheit)},
        }},
        {MEASURE_ANGULAR_VELOCITY, "Angular Velocity", angle / duration, 1,
         {"degrees/s", "degrees/s", "rad/s", "degrees/s", "degrees/s", "degrees/s"}, {
            {"DegreesPerSecond", "degrees/s", "Degrees per second", both},
            {"RadianPerSecond", "rad/s", "Radians per second", both, radian},
            {"RevolutionPerMinute", "rpm", "Revolutions per minute", both, 6},
        }},
        {MEASURE_ANGULAR_ACCELERATION, "Angular Acceleration", angle / (duration * duration), 1,
         {"degrees/s^2", "degrees/s^2", "rad/s^2", "degrees/s^2", "degrees/s^2", "degrees/s^2"}, {
            {"DegreesPerSquareSecond", "degrees/s^2", "Degrees per square second", both},
            {"RadianPerSquareSecond", "rad/s^2", "Radians per square second", both, radian},
        }},
        {MEASURE_FATIGUE_LIFE, "Fatigue Life", none, 1, {}, {{"Cycle", "cycles", "Load cycles", both}}},
        {MEASURE_HEAT_FLOW, "Heat Flow", power, 1e6, {"W", "BTU/s", "W", "BTU/s", "W", "W"}, {
            {"Watt", "W", "Watts", metric},
            {"KiloWatt", "kW", "Kilowatts", metric, 1e3},
            {"BtuPerSecond", "BTU/s", "BTU per second", english, btu},
        }},
        {MEASURE_THERMAL_ENERGY, "Thermal Energy", energy, 1e6, {"J", "BTU", "J", "BTU", "J", "J"}, {
            {"Joule", "J", "Joules", metric},
            {"KiloJoule", "kJ", "Kilojoules", metric, 1e3},
            {"Btu", "BTU", "British thermal units", english, btu},
        }},
        {MEASURE_MOMENT_OF_INERTIA, "Mass Moment of Inertia", mass * area, 1,
         {"kg-mm^2", "lbm-in^2", "kg-m^2", "lbm-ft^2", "g-mm^2", "g-cm^2"}, {
            {"KiloGramSquareMilliMeter", "kg-mm^2", "Kilogram square millimeters", metric},
            {"KiloGramSquareMeter", "kg-m^2", "Kilogram square meters", metric, 1e6},
            {"GramSquareMilliMeter", "g-mm^2", "Gram square millimeters", metric, 1e-3},
            {"GramSquareCentiMeter", "g-cm^2", "Gram square centimeters", metric, 0.1},
            {"PoundMassSquareInch", "lbm-in^2", "Pound square inches", english, pound * inch * inch},
            {"PoundMassSquareFoot", "lbm-ft^2", "Pound square feet", english, pound * foot * foot},
        }},
        {MEASURE_FIRST_MOMENT, "First Moment of Mass", mass * length, 1,
         {"kg-mm", "lbm-in", "kg-m", "lbm-ft", "g-mm", "g-cm"}, {
            {"KiloGramMilliMeter", "kg-mm", "Kilogram millimeters", metric},
            {"KiloGramMeter", "kg-m", "Kilogram meters", metric, 1e3},
            {"GramMilliMeter", "g-mm", "Gram millimeters", metric, 1e-3},
            {"GramCentiMeter", "g-cm", "Gram centimeters", metric, 1e-2},
            {"PoundMassInch", "lbm-in", "Pound inches", english, pound * inch},
            {"PoundMassFoot", "lbm-ft", "Pound feet", english, pound * foot},
        }},
        {MEASURE_COUNT, "Count", none, 1, {}, {{"Each", "ea", "Pieces", both}}},
    };
    // clang-format on
}

// Moving a vector leaves its elements where they are, so that references to them stay good.
const std::vector<MeasureData>& measures() {
    static const std::vector<MeasureData> all = [] {
        auto made = make_measures();
        for (MeasureData& measure : made)
            for (TypeData& type : measure.types) {
                // This binds to the element itself. Looking the measure up by its kind would call
                // measures() again while its static is still being made.
                type.measure = MeasureRef(measure);
                // Ids count from 1 within a measure, so centimeters have 2 in Length. A list must
                // stay shorter than first_custom_id, or IsUserDefined would take table units for
                // users' ones.
                type.id = static_cast<int>(&type - measure.types.data()) + 1;
            }
        return made;
    }();
    return all;
}

// The place is one in the measure's list of default units, which begins with the data entry systems.
TypeRef default_type(const MeasureData& measure, int place) {
    // Unitless has no units, and neither does an unknown measure.
    if (measure.types.empty()) return {};
    // Time, Fatigue Life and Count use the same unit in every system.
    if (measure.defaults.empty()) return TypeRef(measure.types.front());
    // Place 1 of Length holds "in", which leads to inches. The string_view makes this compare
    // characters and not pointers.
    return TypeRef(*std::ranges::find(measure.types, std::string_view(measure.defaults[place]), &TypeData::symbol));
}

// The data holds bare character pointers, so the strings live beside it and must neither change
// nor move once it is set.
struct CustomType {
    std::string name, symbol;
    TypeData data{};  // points into the two
};
// A deque leaves its elements in place when one is added at the end, whereas a vector would move
// them as it grows and break the references to them. It is never deleted, so static objects may
// still refer to units while the program ends.
auto& custom_types = *new std::deque<CustomType>;
// Users' ids go up from here in the order in which a session meets the units. They can differ the
// next time, which is why archives hold the definition and not the id.
constexpr int first_custom_id = 1000;
constexpr char custom_mark = '+';  // in files, before the measure of a unit whose definition follows

// Returns the unit with exactly this definition and adds it if there is none yet. GetCustomType
// and reading from an archive both come through here, so parts that define a unit alike share one
// object. As in the table, factor tells how many of the measure's first unit it is, and zero is
// its own reading where that unit shows 0.
TypeRef find_or_add_custom(MeasureRef measure, const std::string& name, const std::string& symbol, double factor,
                           double zero) {
    // isnormal turns away zero, infinity, NaN and numbers too small for full precision, and the
    // next test negative ones. A measure without units has nothing in which the factor could
    // count.
    if (measure.data().types.empty() || !std::isnormal(factor) || factor < 0 || !std::isfinite(zero)) return {};
    // The numbers are compared exactly, so a factor that differs in its last digit makes another
    // unit.
    for (const CustomType& known : custom_types)
        if (known.data.measure == measure && known.name == name && known.symbol == symbol &&
            known.data.factor == factor && known.data.zero == zero)
            return TypeRef(known.data);
    // The size is read before the element is added: the first unit gets 1000, the second 1001.
    const int id = first_custom_id + static_cast<int>(custom_types.size());
    // The strings must reach their final place before pointers to them are taken, since a short
    // string usually keeps its characters inside itself and they move along with it.
    CustomType& made = custom_types.emplace_back(CustomType{name, symbol});
    // The name also fills the third text, and the unit counts for both systems.
    made.data = {made.name.c_str(), made.symbol.c_str(), made.name.c_str(), TypeData::both, factor, zero, measure, id};
    return TypeRef(made.data);
}

}  // namespace

// Writes the positive powers first, then each negative one behind a slash of its own. Length 1,
// mass 1, time -2 gives "Length*Mass/Time^2", temperature -1 alone gives "1/Temperature", and no
// powers at all give "1".
std::string Dimensions::ToText() const {
    static const char* const names[] = {"Length", "Mass", "Time", "Temperature", "Angle"};
    std::string above, below;
    for (std::size_t i = 0; i < powers.size(); ++i) {
        if (!powers[i]) continue;
        std::string& part = powers[i] > 0 ? above : below;
        // The first positive power has nothing to be joined to, but a negative one needs its slash
        // even in first place.
        if (powers[i] < 0 || !above.empty()) part += powers[i] > 0 ? '*' : '/';
        part += names[i];
        if (const int power = std::abs(powers[i]); power > 1) part += '^' + std::to_string(power);
    }
    return (above.empty() ? "1" : above) + below;
}

// ---- Measures ----
MeasureRef::MeasureRef(KQ_UNIT_MEASURE_TYPE_e type) {
    // A kind that the table lacks leaves the reference empty, and data() then answers with the
    // unknown measure.
    const auto found = std::ranges::find(measures(), type, &MeasureData::type);
    if (found != measures().end()) m_data = &*found;
}
const MeasureData& MeasureRef::data() const {
    // An empty reference still leads to a usable measure with an empty name, no units and a factor
    // of 1, so callers can read from it without a test.
    static const MeasureData unknown;
    return m_data ? *m_data : unknown;
}
KQ_UNIT_MEASURE_TYPE_e MeasureRef::GetKqUnitMeasureType() const { return data().type; }

MeasureRefVector GetMeasures() {
    MeasureRefVector result;
    for (const MeasureData& measure : measures()) result.emplace_back(measure);
    return result;
}
// Several measures can share dimensions, and the first in the table wins: those of an energy give
// Moment, not Strain Energy. Whoever needs a later one must ask by kind or name.
MeasureRef GetMeasure(const Dimensions& dimensions) {
    const auto found = std::ranges::find(measures(), dimensions, &MeasureData::dimensions);
    return found != measures().end() ? MeasureRef(*found) : MeasureRef();
}
// The name must match letter for letter. Reading a unit from an archive depends on it, so renaming
// a measure in the table cuts off what was stored under the old name.
MeasureRef GetMeasureWithName(std::string_view name) {
    const auto found = std::ranges::find(measures(), name, &MeasureData::name);
    return found != measures().end() ? MeasureRef(*found) : MeasureRef();
}
const char* GetName(MeasureRef measure) { return measure.data().name; }
const Dimensions& GetDimensions(MeasureRef measure) { return measure.data().dimensions; }

// ---- Units ----
const TypeData TypeRef::nothing;

// These are the table's units alone; users' units are left out.
TypeRefVector GetTypes(MeasureRef measure) {
    TypeRefVector result;
    for (const TypeData& type : measure.data().types) result.emplace_back(type);
    return result;
}

// Users' units are missing here too, so GetType can't find them. The order is that of the table,
// on which its choice between equal spellings rests.
TypeRefVector GetTypes() {
    TypeRefVector result;
    for (const MeasureData& measure : measures())
        for (const TypeData& type : measure.types) result.emplace_back(type);
    return result;
}

// A table id means something only together with its measure: 1 is millimeters in Length and
// kilograms in Mass. Users' ids run on through all measures, yet the measure must match for them
// as well.
TypeRef GetTypeWithId(MeasureRef measure, int id) {
    for (const CustomType& custom : custom_types)
        if (custom.data.id == id && custom.data.measure == measure) return TypeRef(custom.data);
    const auto& types = measure.data().types;
    // Zero, negative numbers and ids beyond the list give an empty reference.
    return id >= 1 && id <= std::ssize(types) ? TypeRef(types[id - 1]) : TypeRef();
}

// Searches names and not symbols, regardless of case. Archives refer to table units this way, so a
// unit that is renamed in the table is no longer found under its old name.
TypeRef GetTypeWithName(MeasureRef measure, std::string_view name) {
    const auto& types = measure.data().types;
    const auto found =
        std::ranges::find_if(types, [name](const TypeData& type) { return STR_compare_i(type.name, name) == 0; });
    return found != types.end() ? TypeRef(*found) : TypeRef();
}

// Accepts the symbol, localized symbol or name of a table unit. An exact spelling wins, because
// case can matter: "mN" is 1e-3 newtons and "MN" 1e6. Failing that, case is ignored as long as all
// candidates have the same scale. So "btu" finds the BTU, while "Mn" fits both millinewtons and
// meganewtons and gives an empty reference.
TypeRef GetType(std::string_view name) {
    struct IgnoreCase {
        bool operator()(std::string_view a, std::string_view b) const { return STR_compare_i(a, b) < 0; }
    };
    // The map is filled at the first call. Its keys are views of the units' texts and not copies,
    // so those texts must last as long as the map.
    static const auto types = [] {
        std::multimap<std::string_view, TypeRef, IgnoreCase> result;
        for (const TypeRef type : GetTypes())
            for (const char* text : {GetSymbol(type), GetLocalizedSymbol(type), GetName(type)})
                result.emplace(text, type);
        return result;
    }();
    // Spellings that differ only in case form one range, in the order in which they were added. Of
    // several exact matches the earliest measure's is taken, so "J" gives the joule of Strain
    // Energy and not that of Thermal Energy.
    const auto find_exact = [](std::string_view text) {
        const auto [first, last] = types.equal_range(text);
        const auto found = std::find_if(first, last, [text](const auto& entry) { return entry.first == text; });
        return found != last ? found->second : TypeRef();
    };
    if (const TypeRef exact = find_exact(name); exact.IsValid()) return exact;

    const auto [first, last] = types.equal_range(name);
    if (first == last) return {};
    const auto& [spelling, type] = *first;
    // Scales are compared instead of units, because a pascal is listed under three measures with
    // the same scale and is no conflict.
    const auto differs = [scale = GetScale(type)](const auto& entry) { return GetScale(entry.second) != scale; };
    // This holds when m was given for M or the reverse and the rest is a unit by itself, as "Pa"
    // is in "mPa". "MM" still passes for millimeters, since the table spells the meter "m" and not
    // "M".
    const bool swaps_milli_and_mega = name[0] != spelling[0] && (name[0] == 'm' || name[0] == 'M') &&
                                      find_exact(name.substr(1)).IsValid();  // "mPa" is no way to write "MPa"
    return swaps_milli_and_mega || std::any_of(first, last, differs) ? TypeRef() : type;
}

// The system's number is used as the place in the defaults, so the enumeration and
// MeasureData::defaults must keep the same order.
TypeRef GetDefaultType(System system, MeasureRef measure) { return default_type(measure.data(), system); }
TypeRef GetInfoType(InfoUnits units, System system, MeasureRef measure) {
    // Leads from the order of InfoUnits to places in the defaults. For Length the six entries give
    // in, ft, mm, cm, m and mm.
    static constexpr int places[] = {1, 3, 4, 5, 2, 0};
    return default_type(measure.data(), units == SameAsDataEntry ? system : places[units]);
}
// Leaves two bases per measure, whatever the system: for a length they are mm and in.
TypeRef GetBaseType(System system, MeasureRef measure) {
    return GetDefaultType(system == English ? English : Metric, measure);
}

// The conversion reaches the metric base as value * factor + addend, whereas a unit stores the
// reading at which the base shows its zero. Solving for that reading gives the division below. In
// Temperature, a factor of 5/9 with an addend of -160/9 gives 32, as Fahrenheit has.
TypeRef GetCustomType(MeasureRef measure, const std::string& name, const std::string& symbol,
                      const ConversionData& conversion) {
    const TypeData& base = GetBaseType(Metric, measure).data();
    // With a factor of 0 the last argument becomes infinite or NaN, but find_or_add_custom then
    // returns an empty reference.
    return find_or_add_custom(measure, name, symbol, conversion.GetFactor() * base.factor,
                              (base.zero - conversion.GetAddend()) / conversion.GetFactor());
}
bool IsUserDefined(TypeRef type) { return GetId(type) >= first_custom_id; }

// A user's unit is stored whole, since the part that defined it need not be the one that is read.
void TypeRef::fields(OM::Archive& archive) {
    // These values are what gets written; when reading, the archive replaces them.
    std::string measure = IsValid() ? GetName(GetMeasure(*this)) : "", name = data().name;
    std::string symbol = data().symbol;
    double factor = data().factor, zero = data().zero;
    // A user's unit of length is thus stored under "+Length".
    if (IsUserDefined(*this)) measure = custom_mark + measure;
    archive(measure, name);
    // This must come after the archive call, since only then does measure hold what was read. The
    // answer is needed before going on, because symbol, factor and zero are stored for users'
    // units alone. No measure's own name may begin with the mark.
    const bool is_custom = measure.starts_with(custom_mark);
    if (is_custom) archive(symbol, factor, zero);
    // Writing is done at this point. When reading, the unit is now looked up, or added if it is a
    // user's that this session hasn't met.
    if (!archive.reading()) return;
    *this = is_custom ? find_or_add_custom(GetMeasureWithName(measure.substr(1)), name, symbol, factor, zero)
                      : GetTypeWithName(GetMeasureWithName(measure), name);
    // An empty name passes as no unit at all, while a name that leads to none is refused.
    if (!IsValid() && !name.empty()) archive.refuse_as_newer("unit " + name);
}

// ---- Converting ----
double Convert(const Scale& from, const Scale& to, double value) {
    // Equal scales give the number back untouched, with no rounding.
    if (from == to) return value;
    // Each zero is a reading in its own unit, so the first is taken off before scaling and the
    // second added afterwards: 50 F in kelvins is (50 - 32) * 5/9 / 1 + 273.15 = 283.15.
    const long double above_zero = value - static_cast<long double>(from.zero);  // long, so that 0.1 in are 2.54 mm
    return static_cast<double>(above_zero * from.factor / to.factor + to.zero);
}

// Only the dimensions must agree, not the measures. Newton meters (1e3 * 1e3) and joules (1 * 1e6)
// have the same scale and convert one to one. With an empty reference or differing dimensions the
// value comes back as it was, so the result alone doesn't show that nothing was converted.
double Convert(TypeRef from, TypeRef to, double value) {
    if (!from.IsValid() || !to.IsValid()) return value;
    if (!ERROR_check(GetDimensions(GetMeasure(from)) == GetDimensions(GetMeasure(to)), "units", "same dimensions"))
        return value;
    return Convert(GetScale(from), GetScale(to), value);
}

// The counterpart of GetCustomType: value * factor + addend gives the number in the system's base
// unit. For Celsius in the English system that is 1 / (5/9) = 1.8 and 32 - 0 * 1.8 = 32, so 100 C
// become 212 F. Both units belong to one measure, whose own factor would cancel out.
ConversionData GetConversionData(System system, TypeRef type) {
    const TypeData& base = GetBaseType(system, GetMeasure(type)).data();
    const double factor = type.data().factor / base.factor;
    return {factor, base.zero - type.data().zero * factor};
}

// Goes to the coherent units by way of the measure's first unit: a pound force is 4.44822 N and a
// newton 1000 kg mm/s^2, which makes 4448.22. The zero isn't multiplied, as it is a reading in the
// unit itself.
Scale GetScale(TypeRef type) { return {type.data().factor * GetMeasure(type).data().factor, type.data().zero}; }

// Finds a scale even for dimensions that no measure has. It tries them as they are, then without
// the angle, and at last multiplies the system's units of length, mass, time and temperature.
Scale GetDefaultScale(System system, Dimensions dimensions) {
    MeasureRef measure = GetMeasure(dimensions);
    if (!measure.IsValid()) {
        // The angle is the last power, so a moment per angle is scaled like a moment.
        dimensions.powers.back() = 0;
        measure = GetMeasure(dimensions);
    }
    if (measure.IsValid()) return GetScale(GetDefaultType(system, measure));
    // These follow the order of the powers. The angle needs no entry, since its power is 0 by now.
    static constexpr KQ_UNIT_MEASURE_TYPE_e base[] = {MEASURE_LENGTH, MEASURE_MASS, MEASURE_TIME, MEASURE_TEMPERATURE};
    Scale result;
    // With inches, length to the fourth power gives 25.4^4 = 416231.4256. A power of 0 multiplies
    // by 1. Only factors are used, since the offset of a temperature has no meaning within a
    // compound unit.
    for (std::size_t i = 0; i < std::size(base); ++i)
        result.factor *= std::pow(GetScale(GetDefaultType(system, base[i])).factor, dimensions.powers[i]);
    return result;
}

}  // namespace QDS::Part::Unit
