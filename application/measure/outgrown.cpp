// A kept mass counts what was picked for it. Where that was everything in the part, or all of the kinds that it counts,
// the user takes it for their total, and is told when one comes that it leaves out: once, for then it is no total.
#include <algorithm>
#include <map>

#include "application/console/object_names.h"
#include "application/start.h"
#include "corebase/om_referrers.h"
#include "corebase/om_set.h"
#include "gaugework/inputs.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "spacework/scalar.h"
#include "userwords/user.h"
#include "viewkit/layout.h"
#include "viewkit/shown.h"
#include "widgetry/session/evt.h"

static auto& newcomers = *new QDS::OM::Set;  // since the user was told last

// The part's own solid bodies and components, as measures hold them.
static std::vector<tag_t> ask_weighable(tag_t part) {
    std::vector<tag_t> all = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part));
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
        if (!entity->GetWhole() && ES_solid_is_a_solid_body(entity->tag())) all.push_back(entity->tag());
    return all;
}

static bool weighs_nothing(tag_t object) { return MEASURE_ask_solid_bodies(object).empty(); }
// What the user has hidden in its part, such as a trial load, is no part of the total.
static bool is_hidden(tag_t object) {
    const tag_t layout = LAYOUT_ask_model_layout(PART_ask_part_of_object(object));
    return !DSS_VIEW_shows(LAYOUT_ask_current_work_view(layout), object);
}

// Components of one part are of one kind, and so are the part's own bodies.
static tag_t ask_kind(tag_t object) {
    const tag_t instance = OCC_ask_instance_of_part_occ(object);
    return instance ? OCC_ask_child_of_instance(instance) : NULL_TAG;
}

// While it is there, no mass is a total of its kind or of everything, and the part needn't be looked through.
static bool is_left_out(tag_t object) {
    const auto is_mass = [](const SCALAR_so* scalar) { return scalar->GetKind() == SCALAR_mass; };
    return TAG_ask_pointer_of_tag(object) && !weighs_nothing(object) && !is_hidden(object) &&
           std::ranges::none_of(SCALAR_ask_affected(object), is_mass);
}

// Those of the newcomers that the user will miss in the mass.
static std::vector<tag_t> ask_missed(const SCALAR_so& mass, const std::vector<tag_t>& before,
                                     std::vector<tag_t> newcomers) {
    QDS::OM::Set counted, counted_kinds, left_out_kinds;
    for (const QDS::OM::Object* used : mass.GetUsed()) counted.insert(used->tag());
    const auto is_counted = [&](tag_t object) { return counted.contains(object); };
    constexpr std::ptrdiff_t fewest = 2;  // a single body may have been weighed for its own sake
    if (std::ranges::count_if(before, is_counted) < fewest || std::ranges::any_of(newcomers, is_counted)) return {};
    for (const tag_t object : before)
        if (is_counted(object))
            counted_kinds.insert(ask_kind(object));
        else if (!is_hidden(object))
            left_out_kinds.insert(ask_kind(object));
    const auto is_counted_kind = [&](tag_t kind) { return counted_kinds.contains(kind); };
    if (std::ranges::any_of(left_out_kinds, is_counted_kind)) return {};  // it is no total, or no longer
    if (!left_out_kinds.empty())
        std::erase_if(newcomers, [&](tag_t object) { return !is_counted_kind(ask_kind(object)); });
    return newcomers;
}

static void tell_of_components(tag_t part);
static void tell_of_outgrown(tag_t part, const QDS::OM::Set& come) {
    std::vector<tag_t> after;
    for (const tag_t object : come) {
        const bool is_component = TAG_ask<QDS::OCC_instance>(object);
        after.push_back(is_component ? OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(part), object)
                                     : object);
    }
    std::erase_if(after, weighs_nothing);
    std::ranges::sort(after);
    const auto is_new = [&](tag_t object) { return std::ranges::binary_search(after, object); };

    static auto& latest = *new std::map<std::pair<tag_t, tag_t>, tag_t>;  // newcomer of each kind in each part
    const auto ask_latest = [&](tag_t object) -> tag_t& { return latest[{part, ask_kind(object)}]; };
    // After undo, the next newcomer may have the tag of the one before.
    const auto is_earlier_left_out = [&](tag_t earlier) { return !is_new(earlier) && is_left_out(earlier); };
    const bool is_known = std::ranges::all_of(after, is_earlier_left_out, ask_latest);
    for (const tag_t object : after) ask_latest(object) = object;
    if (is_known) return;

    std::vector<tag_t> before = ask_weighable(part);
    std::erase_if(before, [&](tag_t object) { return is_new(object) || weighs_nothing(object); });
    if (before.empty()) tell_of_components(part);
    QDS::OM::Set masses;
    OM_for_each_referrer<SCALAR_so>(TAG_ask_pointer_of_tag(part), "part", [&](const SCALAR_so* scalar) {
        if (scalar->GetKind() == SCALAR_mass) masses.insert(scalar->tag());
    });
    for (const tag_t mass : masses) {
        const std::vector<tag_t> missed = ask_missed(*SCALAR_ask(mass), before, after);
        if (!missed.empty())
            UI_print(OM_ask_user_name(mass) + " of " + PART_name_for_display(part) + " doesn't count " +
                     list_names(missed) + ".");
    }
}

// What weighed nothing so far is a newcomer wherever it is a component.
static void tell_of_components(tag_t part) {
    for (const tag_t parent : OCC_ask_parents_of_part(part)) {
        QDS::OM::Set come;
        for (const tag_t instance : OCC_ask_instances_of_part(parent))
            if (OCC_ask_child_of_instance(instance) == part && !newcomers.contains(instance)) come.insert(instance);
        tell_of_outgrown(parent, come);
    }
}

static void* note_newcomers(int, void*, void*) {
    for (const tag_t object : UPDATE_ask_logged_event_objects(UPDATE_created))
        if (TAG_ask<QDS::OCC_instance>(object) || ES_solid_is_a_solid_body(object)) newcomers.insert(object);
    return nullptr;
}
static void tell_of_newcomers() {
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take them back, or weigh them
    std::map<tag_t, QDS::OM::Set> come;      // by part
    for (const tag_t object : newcomers)
        if (TAG_ask_pointer_of_tag(object)) come[PART_ask_part_of_object(object)].insert(object);
    for (const auto& [part, objects] : come) tell_of_outgrown(part, objects);
    newcomers.clear();
}

static const SessionStep step{{.name = "outgrown masses", .start = [] {
                                   UPDATE_add_end_cb(note_newcomers, nullptr);
                                   EVT_add_event_cb(tell_of_newcomers);
                               }}};
