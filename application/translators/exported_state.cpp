// Whoever gets an exported file can't see what is out of date in it, or missing, nor what the user doesn't see himself.
#include "application/translators/exported_state.h"

#include <algorithm>
#include <map>
#include <set>

#include "application/start.h"
#include "corebase/text.h"
#include "featurecore/update_marks.h"
#include "featureops/exchange.h"
#include "modelstore/behind.h"
#include "modelstore/duc.h"
#include "modelstore/exp_file.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "userwords/user.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"
#include "widgetry/session/evt.h"

using namespace QDS;

using Lines = std::vector<std::string>;

namespace {
// Names by what is wrong with them, a DUC_state or failed, and by their part: none for parts, and in the exported one.
class Doubts {
public:
    static constexpr int failed = DUC_incomplete + 1;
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
    Lines describe() const {
        static constexpr const char* doubts[] = {
            "", "Out of date, and exported so", "At the last known sizes, and exported so",
            "At sizes by an incomplete measure, and exported so", "Failed, and not exported"};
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

// What the part's own view hides, though such a file has it. A component of which nothing is shown is named as a whole.
static Lines name_hidden(tag_t exported) {
    std::set<DSS_spot_s> shown;
    std::set<tag_t> open{NULL_TAG};  // components of which something is shown
    for (const DSS_shown_s& one : DSS_VIEW_ask_shown(ES_find_existing_view(exported, "Work"))) {
        shown.insert({one.component, one.object->tag()});
        for (tag_t component = one.component; open.insert(component).second;)
            component = DSS_ask_component_above(component);
    }
    Lines names;
    std::set<std::string> known;
    const auto add = [&](tag_t part, tag_t component) {
        tag_t whole = NULL_TAG;
        for (tag_t above = component; !open.contains(above); above = DSS_ask_component_above(above)) whole = above;
        for (const RM_entity* entity : MODL_ask_exported(part)) {
            if (shown.contains({component, entity->tag()})) continue;
            const PART_member* maker = entity->GetFeature();
            const std::string name = OM_ask_user_name(whole ? whole : maker ? maker->tag() : entity->tag()),
                              place = component && !whole ? OM_ask_user_name(component) + ": " : "";
            if (known.insert(place + name).second) names.push_back(place + name);
        }
    };
    add(exported, NULL_TAG);
    OCC_apply_to_part_occ_tree(OCC_ask_root_of_occ_part(exported), [&](tag_t component) {
        if (OCC_ask_parent_of_part_occ(component)) add(OCC_ask_prototype_of_occ(component), component);
        return true;
    });
    return names;
}

// A part is named as a whole, and a point or a curve by itself only where it is in another state than its part.
Lines describe_exported_state(tag_t exported) {
    const std::vector<tag_t> behind = FREC_ask_parts_out_of_date(exported);
    Doubts doubts(exported);
    for (const tag_t part : OCC_ask_parts_in_assembly(exported)) {
        const DUC_state state = std::ranges::count(behind, part) ? DUC_out_of_date : DUC_ask_state(part);
        doubts.add(state, PART_name_for_display(part));
        for (const RM_entity* entity : MODL_ask_exported(part))
            if (const DUC_state own = DUC_ask_state(entity->tag()); own != state && !entity->GetFeature())
                doubts.add(own, *entity);
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            if (feature->IsSuppressed(SUP_by_failure)) doubts.add(Doubts::failed, *feature);
    }
    Lines lines = doubts.describe();
    if (const Lines hidden = name_hidden(exported); !hidden.empty())
        lines.push_back("Hidden, but exported: " + UI_list(hidden) + ".");
    return lines;
}

static Lines describe_state_of(const std::vector<tag_t>& objects) {
    Doubts doubts(NULL_TAG);
    for (const tag_t object : objects) doubts.add(FREC_ask_seen_state(object), OM_ask_user_name(object));
    return doubts.describe();
}

// Once the step has said what it has written.
static void look_after_export(tag_t part, const std::string&) {
    EVT_add_workproc([part] {
        if (TAG_ask_pointer_of_tag(part)) std::ranges::for_each(describe_exported_state(part), UI_print);
    });
}
// Of a whole part the file was read, which may lack changes, and no translator takes what waits for its update: then
// its log tells.
static void look_after_submitting(tag_t part, const std::vector<tag_t>& objects) {
    const auto differs = [](tag_t one) { return PART_ask_modified(one) || !DUC_ask_waiting(one).empty(); };
    if (!objects.empty())
        std::ranges::for_each(describe_state_of(objects), UI_print);
    else if (std::ranges::none_of(OCC_ask_parts_in_assembly(part), differs))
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
