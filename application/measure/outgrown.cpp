// A kept mass that counts all there is of its kinds, such as all frames, is taken for their total. The user is told
// when something comes that it leaves out: once, for then it is no total. Who adds that hears of what came after it.
// Kept lengths and areas are of chosen edges and faces: nobody can tell which of a newcomer's would belong to them.
#include <algorithm>
#include <map>

#include "application/console/object_names.h"
#include "application/start.h"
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

static auto& newcomers = *new QDS::OM::Set;                // since the user was told last
static auto& amended = *new QDS::OM::Set;                  // masses, since then
static auto& untold = *new std::map<tag_t, QDS::OM::Set>;  // by mass that has told: what came since without a word

static bool weighs_nothing(tag_t object) { return MEASURE_ask_solid_bodies(object).empty(); }

// The part's own solid bodies and components, as measures hold them, without those that have come.
static std::vector<tag_t> ask_weighed_before(tag_t part, const QDS::OM::Set& come) {
    std::vector<tag_t> all = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part));
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
        if (!entity->GetWhole() && ES_solid_is_a_solid_body(entity->tag())) all.push_back(entity->tag());
    std::erase_if(all, [&](tag_t object) { return come.contains(object) || weighs_nothing(object); });
    return all;
}

// Components of one part are of one kind, and so are the part's own bodies.
static tag_t ask_kind(tag_t object) { return OCC_ask_child_of_instance(OCC_ask_instance_of_part_occ(object)); }

// In its part, as the user does with a trial load: that is left out on purpose.
static bool is_hidden(tag_t object) {
    const tag_t layout = LAYOUT_ask_model_layout(PART_ask_part_of_object(object));
    return !DSS_VIEW_shows(LAYOUT_ask_current_work_view(layout), object);
}

static bool is_mass(const SCALAR_so* scalar) { return scalar->GetKind() == SCALAR_mass; }

static bool is_seen(tag_t object) {
    return TAG_ask_pointer_of_tag(object) && !weighs_nothing(object) && !is_hidden(object);
}

// While it is there, no mass is a total of its kind, or of everything.
static bool is_left_out(tag_t object) {
    return is_seen(object) && std::ranges::none_of(SCALAR_ask_affected(object), is_mass);
}

// Those of the newcomers that the user will miss in the mass.
static std::vector<tag_t> ask_missed(const SCALAR_so* mass, const std::vector<tag_t>& before,
                                     const QDS::OM::Set& come) {
    QDS::OM::Set counted, kinds, other_kinds;
    for (const QDS::OM::Object* used : mass->GetUsed()) counted.insert(used->tag());
    for (const tag_t object : before)
        if (counted.contains(object))
            kinds.insert(ask_kind(object));
        else if (!is_hidden(object))
            other_kinds.insert(ask_kind(object));
    const auto is_its_kind = [&](tag_t kind) { return kinds.contains(kind); };
    if (kinds.empty() || std::ranges::any_of(other_kinds, is_its_kind)) return {};
    std::vector<tag_t> missed(come.begin(), come.end());
    std::erase_if(missed, [&](tag_t object) {
        return counted.contains(object) || !is_seen(object) || (!other_kinds.empty() && !is_its_kind(ask_kind(object)));
    });
    return missed;
}

static void tell_of_missed(const SCALAR_so* mass, const std::vector<tag_t>& before, const QDS::OM::Set& come) {
    const std::vector<tag_t> missed = ask_missed(mass, before, come);
    if (missed.empty()) return;
    for (const tag_t object : missed) untold[mass->tag()].erase(object);
    UI_print(mass->GetUserObjectName() + " of " + PART_name_for_display(PART_ask_part_of_object(mass->tag())) +
             " doesn't count " + list_names(missed) + ".");
}

static void tell_of_outgrown(tag_t part, QDS::OM::Set come) {
    std::erase_if(come, weighs_nothing);
    for (auto& [mass, objects] : untold)
        if (TAG_ask_pointer_of_tag(mass) && PART_ask_part_of_object(mass) == part) objects.add(come);
    // The one before of each kind mostly tells that there is no total, and the part needn't be looked through.
    static auto& latest = *new std::map<std::pair<tag_t, tag_t>, tag_t>;
    const bool has_no_total = std::ranges::all_of(come, [&](tag_t object) {
        const tag_t earlier = latest[{part, ask_kind(object)}];
        return !come.contains(earlier) && is_left_out(earlier);
    });
    for (const tag_t object : come) latest[{part, ask_kind(object)}] = object;
    if (has_no_total) return;

    const std::vector<tag_t> before = ask_weighed_before(part, come);
    if (before.empty())  // wherever the part is a component, that has now come
        for (const tag_t parent : OCC_ask_parents_of_part(part)) {
            QDS::OM::Set components;
            for (const tag_t component : OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(parent)))
                if (ask_kind(component) == part && !newcomers.contains(OCC_ask_instance_of_part_occ(component)))
                    components.insert(component);
            tell_of_outgrown(parent, components);
        }
    QDS::OM::Set masses;
    for (const SCALAR_so* scalar : OM_ask_referrers<SCALAR_so>(TAG_ask_pointer_of_tag(part), "part"))
        if (is_mass(scalar)) masses.insert(scalar->tag());
    for (const SCALAR_so* mass : masses.all<SCALAR_so>()) tell_of_missed(mass, before, come);
}

static void tell_of_untold(const SCALAR_so* mass) {
    const QDS::OM::Set come = untold[mass->tag()];
    tell_of_missed(mass, ask_weighed_before(PART_ask_part_of_object(mass->tag()), come), come);
}

// New, or unsuppressed.
static bool has_come(tag_t object) {
    if (UPDATE_ask_entity_event(object) == UPDATE_created) return true;
    const bool wakes = UPDATE_ask_changed_flags(object).ToInt() & UPDATE_suppression_change;
    return wakes && !RM_ask_sleep_state(object);
}
static void* note_newcomers(int, void*, void*) {
    for (const tag_t object : UPDATE_ask_logged_objects())
        if (untold.contains(object) && UPDATE_ask_entity_event(object) == UPDATE_modified)
            amended.insert(object);
        else if (has_come(object) && (TAG_ask<QDS::OCC_instance>(object) || ES_solid_is_a_solid_body(object)))
            newcomers.insert(object);
    return nullptr;
}
static void tell_of_newcomers() {
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take them back, or weigh them
    for (const SCALAR_so* mass : std::exchange(amended, {}).all<SCALAR_so>()) tell_of_untold(mass);
    if (newcomers.empty()) return;
    std::map<tag_t, QDS::OM::Set> come;  // by part
    for (const tag_t object : newcomers) {
        if (!TAG_ask_pointer_of_tag(object)) continue;
        const tag_t part = PART_ask_part_of_object(object);
        const tag_t component = OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(part), object);
        come[part].insert(component ? component : object);
    }
    for (const auto& [part, objects] : come) tell_of_outgrown(part, objects);
    newcomers.clear();
}

static const SessionStep step{{.name = "outgrown masses", .start = [] {
                                   UPDATE_add_end_cb(note_newcomers, nullptr);
                                   EVT_add_event_cb(tell_of_newcomers);
                               }}};
