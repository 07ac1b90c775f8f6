#include "prefstore/pman.h"

#include <map>

#include "defaultset/defaults.h"

static const std::map<std::string, double>& usual_values() {
    static const auto& values = *new std::map<std::string, double>{
        {"Solids_MassPropsAccuracy", 0.99},
        {"Assemblies_AllowInterPart", 2},  // links between parts may be associative
        {"Model_Rebuild_Maximum_Degree", 5},
        {"Model_Rebuild_Maximum_Segment", 50},
        {"QD_Auto_part_save", 30},               // minutes between reminders to save
        {"QD_autocompleteMaxDisplayItems", 50},  // longer lists are told by their length
        {"QD_ShowProductInterfaceExpressions", true},
        {"QD_saveLayoutAtExit", true},
        {"QD_applyToAllFaces", true},
        {"QD_measurementRulerTracking", true},
        {"QD_measurementLineColor", 5},          // blue
        {"QD_measurementTextColor", 1},          // black
        {"QD_measurementBoxColor", 216},         // on white
        {"QD_measurementErrorTextColor", 216},   // white
        {"QD_measurementErrorBoxColor", 181},    // on red
        {"QD_measurementWarningTextColor", 1},   // black
        {"QD_measurementWarningBoxColor", 211},  // on yellow
        {"QD_measurementInfoTextColor", 1},      // black
        {"QD_measurementInfoBoxColor", 36},      // on cyan
        {"QD_searchObjectHierarchy", 1},         // a face stands for its feature
    };
    return values;
}

static std::map<std::string, double>& chosen_values() {
    static auto& values = *new std::map<std::string, double>;
    return values;
}

double PMAN_ask_real(const std::string& name) {
    if (const auto chosen = chosen_values().find(name); chosen != chosen_values().end()) return chosen->second;
    if (int of_the_site = 0; cdUIgetDefault(name, CD_integer, 0, &of_the_site) == CD_found) return of_the_site;
    const auto usual = usual_values().find(name);
    return usual == usual_values().end() ? 0 : usual->second;
}
bool PMAN_is_known_default(const std::string& name) { return CD_ask_default(name).has_value(); }
std::string PMAN_ask_string(const std::string& name) { return CD_ask_default(name).value_or(""); }
void PMAN_set(const std::string& name, double value) { chosen_values()[name] = value; }

static std::map<std::string, std::function<bool()>>& visibility() {
    static auto& visibility = *new std::map<std::string, std::function<bool()>>;
    return visibility;
}
void PMAN_add_visibility_cb(const std::string& name, std::function<bool()> is_visible) {
    visibility()[name] = std::move(is_visible);
}
bool PMAN_is_visible(const std::string& name) {
    const auto found = visibility().find(name);
    return found == visibility().end() || found->second();
}
