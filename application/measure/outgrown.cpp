// A kept mass counts what was picked for it. Where that was everything in the part, the user takes it for the total,
// and is told when something comes that it leaves out.
#include <algorithm>
#include <map>
#include <set>

#include "application/console/object_names.h"
#include "application/start.h"
#include "corebase/om_referrers.h"
#include "corebase/om_set.h"
#include "gaugework/inputs.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "spacework/scalar.h"
#include "userwords/user.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/session/evt.h"

static auto& newcomers = *new QDS::OM::Set;  // since the user was told last; a component stays until it has a body
static bool has_more_to_weigh = false;

// The part's own solid bodies and components, as measures hold them.
static std::vector<tag_t> ask_weighable(tag_t part) {
    std::vector<tag_t> all = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part));
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
        if (!entity->GetWhole() && ES_solid_is_a_solid_body(entity->tag())) all.push_back(entity->tag());
    return all;
}

static bool weighs_nothing(tag_t object) { return MEASURE_ask_solid_bodies(object).empty(); }
// What the user has hidden, such as a trial load, is no part of the total.
static bool is_hidden(tag_t object) { return !DSS_VIEW_shows(DSS_VIEW_ask_work_view(), object); }

// While it is there, no mass counts everything, and the part needn't be looked through.
static bool is_left_out(tag_t object) {
    const auto is_mass = [](const SCALAR_so* scalar) { return scalar->GetKind() == SCALAR_mass; };
    return TAG_ask_pointer_of_tag(object) && !weighs_nothing(object) && !is_hidden(object) &&
           std::ranges::none_of(SCALAR_ask_affected(object), is_mass);
}

static std::vector<const SCALAR_so*> ask_masses(tag_t part) {
    std::vector<const SCALAR_so*> masses;
    OM_for_each_referrer<SCALAR_so>(TAG_ask_pointer_of_tag(part), "part", [&](const SCALAR_so* scalar) {
        if (scalar->GetKind() == SCALAR_mass) masses.push_back(scalar);
    });
    return masses;
}

static bool is_used_in_other_parts(const SCALAR_so* mass) {
    const auto& results = mass->GetExpressions();
    std::vector<const QDS::EXP_generic*> reached(results.begin(), results.end());
    std::set<const QDS::EXP_generic*> seen;
    for (std::size_t i = 0; i < reached.size(); ++i) {
        if (reached[i]->GetPart() != mass->GetPart()) return true;
        if (seen.insert(reached[i]).second) std::ranges::copy(EXP_ask_all_users(reached[i]), back_inserter(reached));
    }
    return false;
}

static auto& latest = *new std::map<tag_t, tag_t>;  // newcomer of each part

static void tell_of_outgrown(tag_t part, const QDS::OM::Set& come) {
    std::vector<tag_t> before, after;
    for (const tag_t object : ask_weighable(part)) {
        const tag_t instance = OCC_ask_instance_of_part_occ(object);
        (come.contains(instance ? instance : object) ? after : before).push_back(object);
    }
    std::erase_if(after, [](tag_t object) {
        const bool is_empty = weighs_nothing(object);
        if (is_empty) newcomers.insert(OCC_ask_instance_of_part_occ(object));
        return is_empty;
    });
    if (after.empty()) return;
    latest[part] = after.back();
    for (const SCALAR_so* mass : ask_masses(part)) {
        // A single body may have been weighed for its own sake; other parts take its mass for that of the part.
        const std::ptrdiff_t fewest = is_used_in_other_parts(mass) ? 1 : 2;
        QDS::OM::Set counted;
        for (const QDS::OM::Object* used : mass->GetUsed()) counted.insert(used->tag());
        const auto is_counted = [&](tag_t object) { return counted.contains(object); };
        const auto is_no_gap = [&](tag_t object) {
            return is_counted(object) || weighs_nothing(object) || is_hidden(object);
        };
        if (std::ranges::count_if(before, is_counted) >= fewest && std::ranges::all_of(before, is_no_gap) &&
            std::ranges::none_of(after, is_counted))
            UI_print(mass->GetUserObjectName() + " of " + PART_name_for_display(part) + " doesn't count " +
                     list_names(after) + ".");
    }
}

static void* note_newcomers(int, void*, void*) {
    for (const tag_t object : UPDATE_ask_logged_event_objects(UPDATE_created))
        if (TAG_ask<QDS::OCC_instance>(object) || ES_solid_is_a_solid_body(object)) {
            newcomers.insert(object);
            has_more_to_weigh = true;
        }
    return nullptr;
}
static void tell_of_newcomers() {
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take them back, or weigh them
    if (!std::exchange(has_more_to_weigh, false)) return;
    std::map<tag_t, QDS::OM::Set> come;  // by part
    for (const tag_t object : std::exchange(newcomers, {}))
        if (TAG_ask_pointer_of_tag(object)) come[PART_ask_part_of_object(object)].insert(object);
    for (const auto& [part, objects] : come)
        if (!is_left_out(latest[part])) tell_of_outgrown(part, objects);
}

// A part whose mass others use may have got something more while these were closed.
static void tell_of_added(tag_t part) {
    static auto& told = *new QDS::OM::Set;
    QDS::OM::Set added;
    for (const SCALAR_so* mass : ask_masses(part)) {
        if (!is_used_in_other_parts(mass)) continue;
        for (const tag_t object : ask_weighable(part)) {
            const tag_t instance = OCC_ask_instance_of_part_occ(object), made = instance ? instance : object;
            const bool is_newer = TAG_ask<PART_member>(made)->GetNumber() > mass->GetNumber();
            if (is_newer && is_left_out(object) && told.insert(made).second) added.insert(made);
        }
    }
    if (!added.empty()) tell_of_outgrown(part, added);
}
static void* note_opened(int, void* opened, void*) {
    EVT_add_workproc([part = *static_cast<tag_t*>(opened)] {
        if (!TAG_ask<PART_part>(part)) return;
        tell_of_added(part);
        for (const EXP_referenced_part_s& other : EXP_ask_referenced_parts(part))
            if (other.part) tell_of_added(other.part);
    });
    return nullptr;
}

static const SessionStep step{{.name = "outgrown masses", .start = [] {
                                   UPDATE_add_end_cb(note_newcomers, nullptr);
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   EVT_add_event_cb(tell_of_newcomers);
                               }}};
