// A kept mass that counts all there is of its kinds, such as all frames, is taken for their total. The user is told
// when something comes that it leaves out: once, for then it is no total. Who adds that hears of what came after it. So
// it is with a kept distance from several, such as of all holds to an edge. Masses that a formula adds up, such as one
// for each group of a parts list, count as one.
// Kept lengths and areas are of chosen edges and faces: nobody can tell which of a newcomer's would belong to them.
#include <algorithm>
#include <map>
#include <set>

#include "application/console/object_names.h"
#include "application/measure/measure_name.h"
#include "application/measure/sums.h"
#include "application/start.h"
#include "corebase/om_set.h"
#include "corebase/tags_of.h"
#include "gaugework/inputs.h"
#include "gaugework/properties.h"
#include "modelstore/behind.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "shapeops/extract.h"
#include "spacework/scalar.h"
#include "userwords/user.h"
#include "viewkit/layout.h"
#include "viewkit/shown.h"
#include "widgetry/session/evt.h"

static auto& newcomers = *new QDS::OM::Set;  // since the user was told last
static auto& changed = *new QDS::OM::Set;    // masses and sums, since then
namespace {
struct Memory {
    QDS::OM::Set untold;  // what came without a word
    // Of a mass from a file: what had come after it, which may have been told in an earlier session, and what it was
    // the total of when it was opened.
    QDS::OM::Set earlier, counted;
};
}  // namespace
static auto& memories = *new std::map<tag_t, Memory>;    // of masses that have told or are from a file
static auto& told = *new std::map<tag_t, QDS::OM::Set>;  // by newcomer, the measures and formulas that have told of it

static bool weighs_nothing(tag_t object) { return MEASURE_ask_solid_bodies(object).empty(); }

// The solid bodies and components right in a part or, as measures hold them, in a component of it.
static std::vector<tag_t> ask_content(tag_t part, tag_t component) {
    std::vector<tag_t> all = OCC_ask_children_of_part_occ(component);
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
        if (!entity->GetWhole() && ES_solid_is_a_solid_body(entity->tag()))
            all.push_back(component ? OCC_find_occurrence(component, entity->tag()) : entity->tag());
    return all;
}
static std::vector<tag_t> ask_content_of_part(tag_t part) { return ask_content(part, OCC_ask_root_of_occ_part(part)); }
static std::vector<tag_t> ask_content_of_component(tag_t component) {
    return ask_content(OCC_ask_part_of_part_occ_tol(component), component);
}

static std::vector<tag_t> ask_weighing(std::vector<tag_t> objects) {
    std::erase_if(objects, weighs_nothing);
    return objects;
}

// The component that it is in. The assembly itself is one, too.
static tag_t ask_owner(tag_t object) {
    return OCC_is_part_occurrence(object) ? OCC_ask_parent_of_part_occ(object) : OCC_ask_part_occurrence(object);
}

// Components of one part are of one kind, and so are the bodies right in it.
static tag_t ask_kind(tag_t object) {
    return OCC_ask_child_of_instance(OCC_ask_instance_of_part_occ(OCC_ask_part_occurrence(object)));
}

// What the user hides in its part, such as a trial load, is left out on purpose.
static std::vector<tag_t> ask_shown_bodies(tag_t object) {
    const tag_t view = LAYOUT_ask_current_work_view(LAYOUT_ask_model_layout(PART_ask_part_of_object(object)));
    std::vector<tag_t> bodies = MEASURE_ask_solid_bodies(object);
    std::erase_if(bodies, [=](tag_t body) { return !DSS_VIEW_shows(view, body); });
    return bodies;
}

static bool is_mass(const SCALAR_so* scalar) { return scalar->GetKind() == SCALAR_mass; }
// A distance between single things is none.
static bool is_total(const SCALAR_so* scalar) {
    const auto [one, other] =
        std::minmax({scalar->GetDefinition().objects.size(), scalar->GetDefinition().objects2.size()});
    return is_mass(scalar) || (one > 0 && other > 1);
}

static bool is_weighed(tag_t object) {  // or something in it
    return std::ranges::any_of(SCALAR_ask_affected(object), is_total) ||
           (OCC_is_part_occurrence(object) && std::ranges::any_of(ask_content_of_component(object), is_weighed));
}

// While it is there, no mass is a total of its kind, or of everything. A link may be a copy of something weighed.
static bool is_left_out(tag_t object) {
    return !is_weighed(object) && !std::ranges::all_of(ask_shown_bodies(object), EXTRACT_ask_link);
}

namespace {

// The assembly as a total sees it. Where the cases in a row were picked, as a box around all does, each row is open:
// its cases are things of their own. Where the row was picked, it is one thing.
class Sight {
public:
    explicit Sight(const Total& total) {
        for (const SCALAR_so* measure : total.measures) m_counted.add(OM_tags_of(measure->GetUsed()));
        for (const tag_t thing : m_counted)
            for (tag_t above = ask_owner(thing); above && !counts(above); above = ask_owner(above))
                m_open.insert(ask_kind(above));
    }
    bool counts(tag_t thing) const { return m_counted.contains(thing); }
    bool misses(tag_t thing) const {
        return !counts(thing) &&
               !std::ranges::all_of(ask_shown_bodies(thing), [&](tag_t body) { return counts_source_of(body); });
    }
    // What the objects, which weigh something, are or have in them. Those to be kept whole are things, too.
    std::vector<tag_t> ask_things(const std::vector<tag_t>& objects, const QDS::OM::Set& whole = {}) const {
        std::vector<tag_t> things;
        for (const tag_t object : objects)
            if (is_open(object) && !whole.contains(object))
                std::ranges::copy(ask_things(ask_weighing(ask_content_of_component(object)), whole),
                                  back_inserter(things));
            else
                things.push_back(object);
        return things;
    }

private:
    // Whether it is but a copy in the same place, such as of a bearing in the board that is drilled for it.
    bool counts_source_of(tag_t body) const {
        const EXTRACT_link* link = EXTRACT_ask_link(body);
        if (!link) return false;
        std::vector<tag_t> both = OCC_ask_occs_of_entity_in_part(link->GetSource(body), PART_ask_part_of_object(body));
        std::erase_if(both, [&](tag_t source) {
            while (source && !counts(source)) source = ask_owner(source);
            return !source;
        });
        both.push_back(body);
        return !MEASURE_find_doubled(both).empty();
    }
    bool is_open(tag_t object) const {
        return OCC_is_part_occurrence(object) && !counts(object) && m_open.contains(ask_kind(object));
    }
    QDS::OM::Set m_counted, m_open;  // the latter are parts
};

}  // namespace

// Nothing while something of that is gone. Once the user has let it go, the rest passes for a total again.
static QDS::OM::Set ask_total(const SCALAR_so* mass) {
    QDS::OM::Set counted;
    if (!DUC_is_in_state(mass->tag(), DUC_incomplete)) counted.add(OM_tags_of(mass->GetUsed()));
    return counted;
}

static bool is_older(tag_t total, tag_t object) {
    const tag_t instance = OCC_ask_instance_of_part_occ(object);
    return total < (instance ? instance : object);
}
static bool has_told(const Total& total, tag_t newcomer) {
    const auto found = told.find(newcomer);
    if (found == told.end()) return false;
    const auto is_teller = [&](tag_t object) { return found->second.contains(object); };
    return std::ranges::any_of(total.used, is_teller) ||
           std::ranges::any_of(total.measures, is_teller, &SCALAR_so::tag);
}

// Names those of the newcomers that the user will miss in the total, which is of a part where these weigh something.
static void tell_of_missed(const Total& total, QDS::OM::Set come, const std::vector<tag_t>& weighing) {
    std::erase_if(come, [&](tag_t newcomer) { return has_told(total, newcomer); });
    if (come.empty()) return;
    const Sight sight(total);
    const SCALAR_so* mass = total.measures.front();
    const tag_t part = PART_ask_part_of_object(mass->tag());
    std::map<tag_t, int> kinds;  // with the number of those that count
    QDS::OM::Set other_kinds, newcomers_in_sight;
    for (const tag_t thing : sight.ask_things(weighing, come))
        if (come.contains(thing))
            newcomers_in_sight.insert(thing);
        else if (sight.counts(thing))
            ++kinds[ask_kind(thing)];
        else if (!other_kinds.contains(ask_kind(thing)) && sight.misses(thing))
            other_kinds.insert(ask_kind(thing));
    // A distance from all holds to a bracket and a panel is of these two alone.
    if (!is_mass(mass)) std::erase_if(kinds, [](const auto& kind) { return kind.second < 2; });
    const auto is_its_kind = [&](tag_t kind) { return kinds.contains(kind); };
    if (kinds.empty() || std::ranges::any_of(other_kinds, is_its_kind)) return;

    std::vector<tag_t> all_missed;
    for (const tag_t newcomer : newcomers_in_sight) {
        const std::vector<tag_t> things = sight.ask_things({newcomer});
        std::vector<tag_t> missed;
        std::ranges::copy_if(things, back_inserter(missed), [&](tag_t thing) {
            return ((other_kinds.empty() && is_mass(mass)) || is_its_kind(ask_kind(thing))) && sight.misses(thing);
        });
        if (missed.empty()) continue;
        if (missed.size() == things.size()) missed = {newcomer};
        std::ranges::copy(missed, back_inserter(all_missed));
        for (const SCALAR_so* measure : total.measures) memories[measure->tag()].untold.erase(newcomer);
        told[newcomer].insert(total.sum ? total.sum->tag() : mass->tag());
    }
    if (all_missed.empty()) return;
    const std::string name = total.sum ? total.sum->GetVarName() : name_measure(mass);
    const tag_t owner = total.sum ? total.sum->GetPart()->tag() : part;
    UI_print(name + " of " + PART_name_for_display(owner) + " doesn't count " + list_names(all_missed) + ".");
}

static std::vector<SCALAR_so*> ask_totals(tag_t part) {
    QDS::OM::Set masses;
    for (const SCALAR_so* scalar : OM_ask_referrers<SCALAR_so>(TAG_ask_pointer_of_tag(part), "part"))
        if (is_total(scalar)) masses.insert(scalar->tag());
    return masses.all<SCALAR_so>();
}

// The part's objects, as the assembly has them.
static QDS::OM::Set ask_occurrences(const QDS::OM::Set& objects, tag_t part, tag_t assembly) {
    if (assembly == part) return objects;
    QDS::OM::Set occurrences;
    for (const tag_t object : objects) {
        const tag_t instance = OCC_ask_instance_of_part_occ(object);
        occurrences.add(OCC_ask_occs_of_entity_in_part(instance ? instance : object, assembly));
    }
    return occurrences;
}

static void tell_of_outgrown(tag_t part, QDS::OM::Set come) {
    std::erase_if(come, weighs_nothing);
    if (come.empty()) return;
    static auto& latest = *new std::map<std::pair<tag_t, tag_t>, tag_t>;
    QDS::OM::Set earlier;  // the one before of each kind
    for (const tag_t object : come) earlier.insert(latest[{part, ask_kind(object)}]);
    for (const tag_t object : come) latest[{part, ask_kind(object)}] = object;
    const bool is_known = std::ranges::all_of(
        earlier, [&](tag_t object) { return TAG_ask_pointer_of_tag(object) && !come.contains(object); });

    std::vector<tag_t> assemblies = OCC_ask_assemblies_above(part);  // masses there may count one by one what is here
    assemblies.insert(assemblies.begin(), part);
    for (const tag_t assembly : assemblies) {
        const QDS::OM::Set come_there = ask_occurrences(come, part, assembly);
        for (const tag_t newcomer : come_there) told.erase(newcomer);
        for (auto& [tag, memory] : memories)
            if (TAG_ask_pointer_of_tag(tag) && PART_ask_part_of_object(tag) == assembly) memory.untold.add(come_there);
        // Mostly the earlier ones tell that there is no total, and the assembly needn't be looked through.
        if (is_known && std::ranges::all_of(ask_occurrences(earlier, part, assembly), is_left_out)) continue;
        const std::vector<SCALAR_so*> measures = ask_totals(assembly);
        if (measures.empty()) continue;
        const std::vector<tag_t> weighing = ask_weighing(ask_content_of_part(assembly));
        for (const SCALAR_so* measure : measures) tell_of_missed({{measure}}, come_there, weighing);
        for (const Total& sum : ask_sums(measures)) tell_of_missed(sum, come_there, weighing);
    }

    // Once an empty part has got something, it has come itself, wherever it is a component.
    const std::vector<tag_t> parents = OCC_ask_parents_of_part(part);
    const auto was_nothing = [&](tag_t object) { return come.contains(object) || weighs_nothing(object); };
    if (parents.empty() || !std::ranges::all_of(ask_content_of_part(part), was_nothing)) return;
    for (const tag_t parent : parents) {
        QDS::OM::Set components;
        for (const tag_t component : OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(parent)))
            if (ask_kind(component) == part && !newcomers.contains(OCC_ask_instance_of_part_occ(component)))
                components.insert(component);
        tell_of_outgrown(parent, components);
    }
}

// New, or unsuppressed.
static bool has_come(tag_t object) {
    if (UPDATE_ask_entity_event(object) == UPDATE_created) return true;
    const bool wakes = UPDATE_ask_changed_flags(object).ToInt() & UPDATE_suppression_change;
    return wakes && !RM_ask_sleep_state(object);
}
static bool has_new_sum(tag_t object) {
    return (UPDATE_ask_changed_flags(object).ToInt() & UPDATE_formula_change) &&
           is_sum(TAG_ask<QDS::EXP_generic>(object));
}
static void* note_newcomers(int, void*, void*) {
    for (const tag_t object : UPDATE_ask_logged_objects())
        if (memories.contains(object) || has_new_sum(object))
            changed.insert(object);
        else if (has_come(object) && (TAG_ask<QDS::OCC_instance>(object) || ES_solid_is_a_solid_body(object)))
            newcomers.insert(object);
    // Without what it told of, a mass may be a total again.
    for (const tag_t gone : UPDATE_ask_logged_event_objects(UPDATE_deleted))
        for (const auto& [mass, memory] : memories)
            if (told.contains(gone) || memory.earlier.contains(gone)) changed.insert(mass);
    return nullptr;
}
// What formulas have taken in with masses that are new today. Who does so won't amend the mass that told of it, and may
// forget the other sums.
static QDS::OM::Set take_in(const std::vector<Total>& sums, const QDS::OM::Set& amended) {
    QDS::OM::Set taken_in;
    for (const Total& sum : sums)
        if (amended.contains(sum.sum->tag()))
            for (const SCALAR_so* mass : sum.measures)
                if (!memories.contains(mass->tag()) || memories[mass->tag()].counted.empty())
                    taken_in.add(OM_tags_of(mass->GetUsed()));
    for (const tag_t newcomer : taken_in)
        if (const auto found = told.find(newcomer); found != told.end())
            std::erase_if(found->second, [](tag_t teller) { return TAG_ask<SCALAR_so>(teller) != nullptr; });
    return taken_in;
}

// What came to the sum's masses without a word, and what other sums have taken in. If its formula is amended, also what
// was told of, since that may have been about another sum or in an earlier session.
static QDS::OM::Set ask_untold(const Total& sum, const QDS::OM::Set& amended, const QDS::OM::Set& taken_in) {
    const auto is_in = [&](tag_t object) { return amended.contains(object); };
    const bool is_amended = std::ranges::any_of(sum.used, is_in);
    QDS::OM::Set all = taken_in;
    if (is_amended)
        for (const auto& [newcomer, tellers] : told) all.insert(newcomer);
    std::erase_if(all, [&](tag_t newcomer) { return !is_older(sum.sum->tag(), newcomer); });
    if (is_amended || std::ranges::any_of(sum.measures, is_in, &SCALAR_so::tag))
        for (const SCALAR_so* mass : sum.measures)
            if (const auto memory = memories.find(mass->tag()); memory != memories.end()) {
                all.add(memory->second.untold);
                if (is_amended) all.add(memory->second.earlier);
            }
    for (const SCALAR_so* mass : sum.measures)
        for (const tag_t known : OM_tags_of(mass->GetUsed())) all.erase(known);
    return all;
}

// Once a mass or a formula has taken in what was told of, the sums tell of what came after that.
static void tell_of_missed_in_sums(const QDS::OM::Set& amended) {
    const bool is_formula_new = !amended.all<QDS::EXP_generic>().empty();
    std::set<tag_t> parts;
    for (const auto& [mass, memory] : memories)
        if (TAG_ask_pointer_of_tag(mass) &&
            (!told.empty() || !memory.untold.empty() || (is_formula_new && !memory.earlier.empty())))
            parts.insert(PART_ask_part_of_object(mass));
    for (const tag_t part : parts) {
        const std::vector<Total> sums = ask_sums(ask_totals(part));
        if (sums.empty()) continue;
        std::vector<QDS::OM::Set> untold;  // before one of them tells
        const QDS::OM::Set taken_in = take_in(sums, amended);
        for (const Total& sum : sums) untold.push_back(ask_untold(sum, amended, taken_in));
        const std::vector<tag_t> weighing = ask_weighing(ask_content_of_part(part));
        for (std::size_t i = 0; i < sums.size(); ++i) tell_of_missed(sums[i], untold[i], weighing);
    }
}
static void tell_of_newcomers() {
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take them back, or weigh them
    const QDS::OM::Set amended = std::exchange(changed, {});
    std::map<tag_t, std::vector<tag_t>> weighing;  // by part
    for (const SCALAR_so* mass : amended.all<SCALAR_so>()) {
        auto& [untold, earlier, counted] = memories[mass->tag()];
        // A new size, a deletion and their undo are no reason to tell once more what was told on another day.
        if (!earlier.empty())
            if (const QDS::OM::Set total = ask_total(mass); !total.empty() && total != counted) untold.merge(earlier);
        for (const tag_t known : OM_tags_of(mass->GetUsed())) untold.erase(known);
        if (untold.empty()) continue;
        const tag_t part = PART_ask_part_of_object(mass->tag());
        if (!weighing.contains(part)) weighing[part] = ask_weighing(ask_content_of_part(part));
        tell_of_missed({{mass}}, untold, weighing[part]);
    }
    if (!amended.empty()) tell_of_missed_in_sums(amended);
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

// What was told of in earlier sessions isn't known: a mass from a file may lack all that came after it.
static void* note_opened(int, void* opened, void*) {
    const tag_t part = *static_cast<tag_t*>(opened);
    const std::vector<tag_t> content = ask_content_of_part(part);
    for (const SCALAR_so* mass : ask_totals(part)) {
        auto& [untold, earlier, counted] = memories[mass->tag()];
        counted = ask_total(mass);
        for (const tag_t object : content)
            if (is_older(mass->tag(), object) && !counted.contains(object)) earlier.insert(object);
    }
    return nullptr;
}

static const SessionStep step{{.name = "outgrown masses", .start = [] {
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   UPDATE_add_end_cb(note_newcomers, nullptr);
                                   EVT_add_event_cb(tell_of_newcomers);
                               }}};
