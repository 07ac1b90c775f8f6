/*
 * Answers questions about the rule language: which functions, methods and types it has, and how a
 * rule refers to an object. Function queries draw on two sources, the built-in formula catalogue,
 * whose entries describe() converts on demand, and the session record behind KBL_facts(), which is
 * only read here. References to objects are written and read by a pair of functions that must
 * agree on one spelling.
 */
#include "rulebase/kbl.h"

#include <algorithm>
#include <cstdlib>

#include "modelstore/entity_types.h"
#include "modelstore/formula_catalogue.h"

using Functions = std::span<const KBL_function_info_s>;

// Built on the first call, so code that runs during static initialisation can use it too. The
// reference is to the one shared record, and what is changed through it shows in all queries
// below.
KBL_facts_s& KBL_facts() {
    static KBL_facts_s facts;
    return facts;
}

// ---- Functions and methods ----
static KBL_function_info_s describe(const FORMULA_function_s& function) {
    KBL_function_info_s info{.name = function.name,
                             .return_type = function.returns,
                             .file = std::string("qd_") + function.category + "_func",
                             .brief = nat110(function.description),
                             .description = nat110(function.description),
                             .related = function.related,
                             .system = true};
    // A catalogue argument becomes either a rest argument or a required one, never an optional
    // one. Its measure stays empty unless the catalogue knows it.
    for (const auto& [name, type, description, measure, rest] : function.arguments) {
        info.arguments.push_back({name, type, description, rest ? KBL_rest : KBL_required});
        if (measure != MEASURE_UNKNOWN) info.arguments.back().measure = measure;
    }
    return info;
}

// The result is a view into the session record, not a copy, so it holds only while that owner's
// list is left unchanged. An unknown owner gives an empty view.
static Functions find_methods(const std::string& owner, bool dynamic) {
    const auto& owners = dynamic ? KBL_facts().methods_of_instance : KBL_facts().methods_of_class;
    return owners.contains(owner) ? Functions(owners.at(owner)) : Functions();
}

std::vector<std::string> KBL_ask_all_functions(tag_t part) {
    std::vector<std::string> names;
    if (!part) return names;
    for (const FORMULA_function_s& function : FORMULA_ask_catalogue()) names.emplace_back(function.name);
    for (const KBL_function_info_s& function : KBL_facts().functions) names.push_back(function.name);
    return names;
}

// Without an owner the catalogue is searched first, so its function hides one of the same name in
// the session record. With an owner the catalogue's match is passed over and only that owner's
// methods count. Names must match in letter case.
int KBL_ask_function_info(const std::string& name, KBL_function_info_s* info, const std::string& owner, bool dynamic) {
    const auto catalogue = FORMULA_ask_catalogue();
    const auto own = std::ranges::find(catalogue, name, &FORMULA_function_s::name);
    if (owner.empty() && own != catalogue.end()) {
        *info = describe(*own);
        return 0;
    }
    const Functions others = owner.empty() ? Functions(KBL_facts().functions) : find_methods(owner, dynamic);
    const auto found = std::ranges::find(others, name, &KBL_function_info_s::name);
    // The caller's info is left as it was.
    if (found == others.end()) return 1;
    *info = *found;
    return 0;
}

std::vector<std::string> KBL_ask_methods(const std::string& owner, bool dynamic) {
    std::vector<std::string> names;
    for (const KBL_function_info_s& method : find_methods(owner, dynamic)) names.push_back(method.name);
    return names;
}

std::string KBL_ask_instance_class(const std::string& reference) {
    const auto& classes = KBL_facts().class_of_instance;
    return classes.contains(reference) ? classes.at(reference) : "";
}

// ---- Types and objects ----
std::span<const char* const> KBL_ask_rule_types() {
    // Static, because the returned span only points at this table.
    static constexpr const char* types[] = {"Boolean", "Frame",  "Integer", "List", "Name", "Number",   "Point",
                                            "String",  "Vector", "Part",    "User", "Any",  "Undefined"};
    return types;
}

std::vector<int> KLINK_ask_adoptable_types() {
    return {RM_point, RM_line, RM_arc, RM_conic, RM_spline, RM_csys, RM_solid, RM_datum_axis, RM_datum_plane};
}

constexpr std::string_view host_pointer = "HostPointer(";

std::string JQ_get_hostpointer_rule_text(tag_t object) {
    return std::string(host_pointer) + std::to_string(object) + ")";
}

tag_t JQ_get_tag_from_hostpointer(const std::string& text) {
    if (!text.starts_with(host_pointer)) return NULL_TAG;
    // strtoul stops at the first character that is no digit and gives 0 if there is none, so the
    // number alone proves little. Writing the reference again and comparing settles it:
    // "HostPointer(12)" passes, while "HostPointer(012)" and "HostPointer(12)x" do not. The object
    // must also still exist.
    const auto object = static_cast<tag_t>(std::strtoul(text.c_str() + host_pointer.size(), nullptr, 10));
    return text == JQ_get_hostpointer_rule_text(object) && TAG_ask<QDS::OM::Object>(object) ? object : NULL_TAG;
}
