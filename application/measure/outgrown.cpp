// A kept mass counts what was picked for it. Where that was everything in the part, or all components of one kind, the
// user takes it for the total, and is told when something comes that it leaves out.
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
#include "viewkit/dss_view.h"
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
// What the user has hidden, such as a trial load, is no part of the total.
static bool is_in_total(tag_t object) {
    return !weighs_nothing(object) && DSS_VIEW_shows(DSS_VIEW_ask_work_view(), object);
}

static std::vector<tag_t> ask_masses(tag_t object) {  // that count it
    std::vector<tag_t> masses;
    for (const SCALAR_so* scalar : SCALAR_ask_affected(object))
        if (scalar->GetKind() == SCALAR_mass) masses.push_back(scalar->tag());
    return masses;
}
// Those that count all of them.
static std::vector<tag_t> ask_totals(const std::vector<tag_t>& objects) {
    const auto first = std::ranges::find_if(objects, is_in_total);
    if (first == objects.end()) return {};
    std::vector<tag_t> masses = ask_masses(*first);
    std::erase_if(masses, [&](tag_t mass) {
        constexpr std::ptrdiff_t fewest = 2;  // a single one may have been weighed for its own sake
        const auto is_counted = [mass](tag_t object) { return std::ranges::count(ask_masses(object), mass) > 0; };
        return std::ranges::count_if(objects, is_counted) < fewest ||
               !std::ranges::all_of(objects, [&](tag_t object) { return is_counted(object) || !is_in_total(object); });
    });
    return masses;
}

// While it is there, no mass counts everything, and the part needn't be looked through.
static bool is_left_out(tag_t object) {
    return TAG_ask_pointer_of_tag(object) && is_in_total(object) && ask_masses(object).empty();
}

static void tell_of_components(tag_t part);
static void tell_of_outgrown(tag_t part, const QDS::OM::Set& come) {
    const tag_t root = OCC_ask_root_of_occ_part(part);
    QDS::OM::Set after;
    std::map<tag_t, QDS::OM::Set> alike;  // newcomers by the part that they show
    for (const tag_t object : come) {
        const bool is_component = TAG_ask<QDS::OCC_instance>(object);
        const tag_t newcomer = is_component ? OCC_find_child_part_occ_for_instance(root, object) : object;
        if (weighs_nothing(newcomer)) continue;
        after.insert(newcomer);
        if (is_component) alike[OCC_ask_child_of_instance(object)].insert(newcomer);
    }
    if (after.empty()) return;
    const auto is_new = [&](tag_t object) { return after.contains(object); };

    std::map<tag_t, QDS::OM::Set> left_out;             // by the mass that has counted all before
    static auto& latest = *new std::map<tag_t, tag_t>;  // newcomer of each part
    if (!is_left_out(latest[part])) {
        latest[part] = *after.rbegin();
        std::vector<tag_t> before = ask_weighable(part);
        std::erase_if(before, is_new);
        for (const tag_t mass : ask_totals(before)) left_out[mass].add(after);
        if (std::ranges::all_of(before, weighs_nothing)) tell_of_components(part);
    }
    for (const auto& [shown, components] : alike) {
        std::vector<tag_t> others = OCC_ask_occs_of_part_in_assy(shown, part);
        std::erase_if(others, [&](tag_t other) { return is_new(other) || OCC_ask_parent_of_part_occ(other) != root; });
        for (const tag_t mass : ask_totals(others)) left_out[mass].add(components);
    }
    for (const auto& [mass, objects] : left_out) {
        const auto is_counted = [mass](tag_t object) { return std::ranges::count(ask_masses(object), mass) > 0; };
        if (std::ranges::none_of(after, is_counted))
            UI_print(OM_ask_user_name(mass) + " of " + PART_name_for_display(part) + " doesn't count " +
                     list_names({objects.begin(), objects.end()}) + ".");
    }
}

// What weighed nothing so far is a newcomer wherever it is a component.
static void tell_of_components(tag_t part) {
    for (const tag_t parent : OCC_ask_parents_of_part(part)) {
        QDS::OM::Set come;
        for (const tag_t instance : OCC_ask_instances_of_part(parent))
            if (OCC_ask_child_of_instance(instance) == part) come.insert(instance);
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
    for (const tag_t object : std::exchange(newcomers, {}))
        if (TAG_ask_pointer_of_tag(object)) come[PART_ask_part_of_object(object)].insert(object);
    for (const auto& [part, objects] : come) tell_of_outgrown(part, objects);
}

static const SessionStep step{{.name = "outgrown masses", .start = [] {
                                   UPDATE_add_end_cb(note_newcomers, nullptr);
                                   EVT_add_event_cb(tell_of_newcomers);
                               }}};
