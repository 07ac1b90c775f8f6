#include "scriptrec/section.h"

#include "modelaid/px.h"
#include "modelstore/collector.h"
#include "modelstore/part_unit.h"
#include "numerix/toler.h"
#include "spacework/section.h"
#include "spacework/section_mapping.h"
#include "zelt/snaps.h"

namespace OrvaneOpen {

static int create_by_rules(tag_t part, const std::vector<std::vector<tag_t>>& rules, tag_t* section) {
    return SO_create(part, SC_section_parms{rules, TOLER_ask_distance_tol(PART_ask_millimetres(part))},
                     SO_within_modeling, section);
}

static bool is_curve(tag_t object) {
    const QDS::Zelt::Form form = *QDS::Zelt::form(PX_ask_seen_shape(object));
    return QDS::Zelt::is_curve(form.kind) && !form.endless;
}

static int create_of_curve(tag_t part, tag_t curve, tag_t* section) {
    *section = NULL_TAG;
    return is_curve(curve) ? create_by_rules(part, {{curve}}, section) : 0;
}

static int create_collector_curve(tag_t collector, SO_update_option_t option, tag_t* curve) {
    const tag_t part = PART_ask_part_of_object(collector);
    const std::vector<tag_t> members = QDS::SC_ask_members(collector);
    *curve = std::ranges::any_of(members, is_curve) ? NULL_TAG : collector;
    if (*curve) return 0;
    tag_t section;
    if (const int error = create_by_rules(part, {members}, &section)) return error;
    const int error = SO_create(
        part, CURVE_composite_parms{section, TOLER_ask_distance_tol(PART_ask_millimetres(part))}, option, curve);
    SO_delete_if_unused(section);
    return error;
}

const SectionCollectionClass SectionCollection{
    {"OrvaneOpen.SectionCollection.CreateSection", create_of_curve},
    {"OrvaneOpen.SectionCollection.CreateSectionByRules", create_by_rules},
};
const SectionClass Section{
    {"OrvaneOpen.Section.GetSectionToUse",
     [](tag_t section, tag_t* to_use) {
         *to_use = SC_ask_loops(section).empty() ? NULL_TAG : section;
         return SC_is_section(section) ? 0 : SC_invalid_section;
     }},
    {"OrvaneOpen.Section.PrepareMappingData", SC_prepare_mapping_data},
    {"OrvaneOpen.Section.CleanMappingData", SC_clean_mapping_data},
    {"OrvaneOpen.Section.GetLoopDirection", SC_ask_loop_direction},
    {"OrvaneOpen.Section.ReverseLoop", SC_reverse_loop},
};
const ScCollectorClass ScCollector{{"OrvaneOpen.ScCollector.CreateCollectorCurve", create_collector_curve}};

}  // namespace OrvaneOpen
