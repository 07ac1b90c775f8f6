// Whoever gets an exported file can't see what is out of date in it, or missing.
#include "application/translators/exported_state.h"

#include <algorithm>
#include <map>
#include <set>

#include "application/console/object_names.h"
#include "application/start.h"
#include "featurecore/update_marks.h"
#include "featureops/exchange.h"
#include "gaugework/properties.h"
#include "modelaid/density.h"
#include "modelstore/behind.h"
#include "modelstore/duc.h"
#include "modelstore/exp_file.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "shapeops/ip.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

using namespace QDS;

using Lines = std::vector<std::string>;

namespace {
// Names by what is wrong with them, a DUC_state or one of the class's own, and by their part: none for parts, and in
// the exported one.
class Doubts {
public:
    static constexpr int failed = DUC_incomplete + 1, without_density = failed + 1;
    explicit Doubts(tag_t exported) : m_exported(exported) {}

    void add(int doubt, const std::string& name) {
        if (doubt) m_names[{doubt, ""}].push_back(name);
    }
    void add(int doubt, const PART_member& member) {
        if (!doubt) return;
        const tag_t part = OM_ask_object_tag(member.GetPart());
        const std::string place = part == m_exported ? "" : PART_name_for_display(part);
        m_names[{doubt, place}].push_back(OM_ask_user_name(member.tag()));
    }
    void add_failed(const std::vector<tag_t>& exported) {
        for (const FEATURE_RECORD* feature : IP_ask_failed_features(exported).all<FEATURE_RECORD>())
            add(failed, *feature);
    }
    Lines describe() const {
        static constexpr const char* doubts[] = {"",
                                                 "Out of date, and exported so",
                                                 "At the last known sizes, and exported so",
                                                 "At sizes by an incomplete measure, and exported so",
                                                 "Failed, and not exported",
                                                 "Exported without density"};
        std::map<int, std::string> lines;
        for (const auto& [key, names] : m_names) {
            const auto& [doubt, part] = key;
            std::string& line = lines[doubt];
            line += (line.empty() ? doubts[doubt] + std::string(": ") : "; ") + UI_list(names) +
                    (part.empty() ? "" : " in " + part);
        }
        Lines all;
        for (const auto& [doubt, line] : lines) all.push_back(line + ".");
        return all;
    }

private:
    const tag_t m_exported;
    std::map<std::pair<int, std::string>, Lines> m_names;
};
}  // namespace

// A part is named as a whole, and a point or a curve by itself only where it is in another state than its part.
Lines describe_exported_state(tag_t exported) {
    const std::vector<tag_t> behind = FREC_ask_parts_out_of_date(exported);
    const MODL_exported_s contents = MODL_ask_exported(exported);
    std::map<tag_t, std::set<tag_t>> objects;  // by their parts
    std::vector<tag_t> solids;
    for (const auto& [object, component] : contents.objects) {
        objects[OM_ask_object_tag(object->GetPart())].insert(object->tag());
        if (ES_solid_is_a_solid_body(object->tag()))
            solids.push_back(component ? OCC_find_occurrence(component, object->tag()) : object->tag());
    }
    Doubts doubts(exported);
    const std::vector<tag_t> parts = OCC_ask_parts_in_assembly(exported);
    for (const tag_t part : parts) {
        if (objects.contains(part)) {
            const DUC_state state = std::ranges::count(behind, part) ? DUC_out_of_date : DUC_ask_state(part);
            doubts.add(state, PART_name_for_display(part));
            for (const tag_t object : objects[part]) {
                const auto* entity = TAG_ask<RM_entity>(object);
                if (const DUC_state own = DUC_ask_state(object); own != state && !entity->GetFeature())
                    doubts.add(own, *entity);
                if (MEASURE_ask_own_density(object)) doubts.add(Doubts::without_density, *entity);
            }
        }
    }
    doubts.add_failed(parts);
    Lines lines = doubts.describe();
    if (!contents.hidden.empty()) lines.push_back("Hidden, and not exported: " + UI_list(contents.hidden) + ".");
    if (const std::vector<tag_t> doubled = MEASURE_find_doubled(solids); !doubled.empty())
        lines.push_back("Exported twice, since a copy lies in the same place: " + list_names(doubled) + ".");
    return lines;
}

static Lines describe_state_of(const std::vector<tag_t>& objects) {
    Doubts doubts(NULL_TAG);
    for (const tag_t object : objects) {
        doubts.add(FREC_ask_seen_state(object), OM_ask_user_name(object));
        if (MEASURE_ask_own_density(object)) doubts.add(Doubts::without_density, OM_ask_user_name(object));
    }
    doubts.add_failed(objects);
    return doubts.describe();
}

// Once the step has said what it has written.
static void look_after_export(tag_t part, const std::string&) {
    EVT_add_workproc([part] {
        if (TAG_ask_pointer_of_tag(part)) std::ranges::for_each(describe_exported_state(part), UI_print);
    });
}
// Of a whole part the file was read: the session may not know what that has. No translator takes what waits for its
// update, as its log tells.
static void look_after_submitting(tag_t part, const std::vector<tag_t>& objects) {
    if (!objects.empty()) {
        std::ranges::for_each(describe_state_of(objects), UI_print);
        return;
    }
    const std::vector<tag_t> parts = part ? PART_ask_followed_parts(part) : std::vector<tag_t>();
    if (std::ranges::any_of(parts, [](tag_t one) { return !DUC_ask_waiting(one).empty(); })) return;
    if (!part || std::ranges::any_of(parts, PART_ask_modified))
        UI_print("What the part file hides is not exported. The log names it.");
    else
        std::ranges::for_each(describe_exported_state(part), UI_print);
}
static void look_after_writing(tag_t part, const std::vector<EXP_generic*>& expressions) {
    Doubts doubts(part);
    for (const EXP_generic* expression : expressions) doubts.add(DUC_ask_state(expression->tag()), *expression);
    EVT_add_workproc([lines = doubts.describe()] { std::ranges::for_each(lines, UI_print); });
}

static const SessionStep step{{.name = "exported state", .start = [] {
                                   MODL_when_exported().add(look_after_export);
                                   MODL_when_submitted().add(look_after_submitting);
                                   EXP_when_written().add(look_after_writing);
                               }}};
