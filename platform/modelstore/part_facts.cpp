#include "modelstore/part_facts.h"

#include "modelstore/part.h"
#include "modelstore/part_names.h"
#include "modelstore/part_table.h"

static auto& table() {
    static auto& facts = *new PART_table<PART_facts_s>;
    return facts;
}
PART_facts_s& PART_facts(tag_t part) { return table()[part]; }
const PART_facts_s& PART_ask_facts(tag_t part) {
    static const auto& ordinary = *new PART_facts_s;
    const PART_facts_s* facts = table().find(part);
    return facts ? *facts : ordinary;
}

tag_t PART_ask_master_part_fm_motion(tag_t scenario) {
    return PART_is_scenario_part(scenario) ? PART_ask_part_of_object(PART_ask_facts(scenario).master) : NULL_TAG;
}

std::string PART_ask_scen_dir_fm_master(tag_t master) { return PART_strip_suffix(PART_ask_filename_of_part(master)); }

std::vector<tag_t> PART_ask_referencing_fem_parts(tag_t master) {
    std::vector<tag_t> parts = PART_ask_parts();
    std::erase_if(parts, [&](tag_t part) { return !PART_is_fem_part(part) || PART_ask_facts(part).master != master; });
    return parts;
}

void PART_ask_remove_transience_on_save_as(tag_t part, bool* remove, bool* stop) {
    *remove = PART_ask_facts(part).transient;
    *stop = *remove && PART_ask_facts(part).must_stay_transient;
}

void PART_remove_transience_on_save_as(tag_t part) {
    PART_facts_s& facts = PART_facts(part);
    if (QDS::OM::current_mark)
        QDS::OM::add_step({[part, was = facts.transient]() mutable { std::swap(PART_facts(part).transient, was); }});
    facts.transient = facts.transient_in_database = false;
}
