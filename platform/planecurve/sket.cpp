#include "planecurve/sket.h"

#include "corebase/facts.h"

static QDS::Facts<SKET_curve_facts_s> facts;
SKET_curve_facts_s& SKET_curve_facts(tag_t curve) { return facts[curve]; }
const SKET_curve_facts_s& SKET_ask_curve_facts(tag_t curve) { return facts.ask(curve); }
tag_t SKET_ask_sketch_of_member(tag_t curve) { return facts.ask(curve).sketch; }
std::vector<tag_t> SKET_ask_members(tag_t sketch) {
    std::vector<tag_t> members;
    for (const auto& [curve, known] : facts.all())
        if (known.sketch == sketch) members.push_back(curve);
    return members;
}

static QDS::Facts<SKET_plane_s> planes;
SKET_plane_s& SKET_plane(tag_t sketch) { return planes[sketch]; }

std::vector<std::vector<tag_t>>& SKET_extracted_objects(tag_t sketch) {
    static auto& sketches = *new std::map<tag_t, std::vector<std::vector<tag_t>>>;
    return sketches[sketch];
}

static std::map<std::pair<tag_t, tag_t>, tag_t> constraints;  // by sketch and expression
tag_t SKET_ask_con_of_exp(tag_t sketch, tag_t expression) {
    const auto found = constraints.find({sketch, expression});
    return found == constraints.end() ? NULL_TAG : found->second;
}
void SKET_set_con_of_exp(tag_t sketch, tag_t expression, tag_t constraint) {
    constraints[{sketch, expression}] = constraint;
}

static bool list_dialog_active = false;
bool SKET__ask_list_dialog_active() { return list_dialog_active; }
void SKET_set_list_dialog_active(bool active) { list_dialog_active = active; }
