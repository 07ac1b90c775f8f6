// Healing the bodies of the work part.
#include <algorithm>
#include <array>

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "featureops/history.h"
#include "featureops/modl.h"
#include "modelstore/solid_kinds.h"
#include "src/translators/translators.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/notice.h"
#include "zelt/heal.h"

using namespace QDS;
using namespace QDS::Trans;

namespace {

// One repair in the sequence that heal() runs on a body. The function answers the number of
// repairs, or an error that ends the healing of that body.
struct Step {
    const char* name;
    Zelt::Result<int> (*repair)(Zelt::Healing&);
    // The first text goes to the log for each body, the second to the closing notice with the sum
    // over the bodies. Having either one makes the step count as a repair.
    const char *logged = nullptr, *total = nullptr;  // none: it is not counted
    double progress = 0;                             // of one body, afterwards; 0: not shown
};

// No library for it is installed.
Zelt::Result<int> simplify_geometry(Zelt::Healing&) {
    ERROR_lprintf("ZS/Mendwerk library failed to load, or does not exist.\n");
    return {};
}

// The order here is the order of the repairs, and a step's position is also its index in Counts.
// Steps without texts, such as the second pass over the vertex tolerances, run but do not count: a
// body changed by them alone is not replaced.
constexpr Step steps[] = {
    {"edge tolerances", Zelt::reset_large_edge_tolerances, " %4d edge tolerances reduced\n",
     " %4d reduced edge tolerances"},
    {"vertex tolerances", Zelt::reset_large_vertex_tolerances, " %4d vertex tolerances reduced\n",
     " %4d reduced vertex tolerances"},
    {"self-intersections", Zelt::repair_self_intersecting_faces, nullptr, nullptr, 0.1},
    {"tiny edges", Zelt::collapse_tiny_edges, " %4d tiny edges collapsed\n", " %4d collapsed tiny edges"},
    {"tiny faces", Zelt::remove_tiny_faces, " %4d tiny faces removed\n", " %4d removed tiny faces", 0.2},
    {"wire edges", Zelt::delete_wire_edges, " %4d wire edges removed\n", " %4d deleted wire edges", 0.3},
    {"spikes", Zelt::remove_spikes, " %4d spikes and sliver edges removed\n", " %4d removed spike and sliver edges"},
    {"slivers", Zelt::remove_sliver_faces, " %4d sliver faces removed\n", " %4d removed sliver faces", 0.7},
    {"redundant topology", Zelt::delete_redundant},
    {"faults", Zelt::heal_faults, " ZX_BREP_heal_body event\n"},
    {"vertex tolerances", Zelt::reset_large_vertex_tolerances, nullptr, nullptr, 0.8},
    {"simplification", simplify_geometry, nullptr, " %4d simplified geometries"}};
using Counts = std::array<int, std::size(steps)>;  // by step

// Works in two phases: process() heals the bodies one by one and collects the worthwhile results,
// then replace_bodies() exchanges them all in one change. The number, the totals and the lost
// names accumulate and are not reset, so an object serves for one run.
class Healer {
public:
    Healer(tag_t part, double tolerance);
    bool run();

private:
    bool heal(RM_entity* body, Zelt::Healing& healing, Counts& counts) const;
    void process(RM_entity* body);
    void log_summary(const Counts& counts) const;
    std::vector<std::pair<tag_t, std::string>> list_others() const;
    int replace_bodies();
    void show_progress(double fraction) const;

    // customised[k] belongs to healing.followed[k], because process() passes the shapes to
    // begin_healing in the order in which it lists the elements. Neither may be reordered alone.
    struct Replacement {
        RM_entity* old;
        std::vector<RM_entity*> customised;  // its faces and edges that the healing has followed
        Zelt::Healing healing;
        int number;
    };
    const tag_t m_part;
    const double m_tolerance;
    const std::string m_file;
    std::vector<RM_entity*> m_bodies;
    std::vector<Replacement> m_replacements;
    std::vector<std::string> m_lost;  // stood on the old bodies
    int m_number = 0;                 // of the body at hand, from 1
    Counts m_totals{};
};

}  // namespace

// replace_bodies() gives this prefix to the new bodies and the constructor passes over bodies that
// bear it, so a second run does not heal its own results again.
static const std::string healed_name = "HEALED_BODY";
static bool is_body(const RM_entity* entity) { return RM_is_solid(entity, RM_body); }
static void log(const std::string& text) { ERROR_lprintf("%s", text.c_str()); }
// Each of the three turns on the check before healing; only the detailed one also checks after
// every step.
static const RDEBUG_token faults{"Heal Body", "Translators"}, detailed_faults{"Heal Body Detailed", "Translators"},
    marked_faults{"Heal Body Markers", "Translators"};

Healer::Healer(tag_t part, double tolerance)
    : m_part(part), m_tolerance(tolerance), m_file(PART_ask_filename_of_part(part)) {
    for (RM_entity* entity : RM_ask_entities_of_part(part))
        if (is_body(entity) && entity->IsSelectable() && !entity->GetName().starts_with(healed_name))
            m_bodies.push_back(entity);
}

void Healer::show_progress(double fraction) const {
    // The bodies before this one count in full. At 0.7 of body 2 of 4 this is 1.7 * 100 / 4 =
    // 42.5, shown as 42. A part without bodies is at 100, which also avoids dividing by zero.
    const int count = m_bodies.size(), percent = count ? (m_number - 1 + fraction) * 100 / count : 100;
    mtStatusAreaImmediate(format("%2d%% complete (body %3d of %3d)", percent, m_number, count));
}

// False when the body is better left as it is.
bool Healer::heal(RM_entity* body, Zelt::Healing& healing, Counts& counts) const {
    const auto log_check = [&](const std::string& when) {
        log(when + (Zelt::is_sound(healing.body) ? ": no faults\n" : ": faults\n"));
    };
    const bool detailed = detailed_faults.is_on();
    if (detailed || faults.is_on() || marked_faults.is_on()) log_check("Full check before healing");
    bool repaired = false;
    for (std::size_t i = 0; i < counts.size(); ++i) {
        const Zelt::Result<int> count = steps[i].repair(healing);
        if (!count) {
            log(format("Healing failed at the %s: %s\n", steps[i].name, count.error.text));
            // Counts of the earlier steps are still in place here; process() clears them when it
            // gets false.
            return false;
        }
        // For a step without texts the assignment is skipped too, so its count stays zero.
        if (steps[i].logged || steps[i].total) repaired |= (counts[i] = *count) > 0;
        if (steps[i].progress) show_progress(steps[i].progress);
        if (detailed) log_check(steps[i].name);
    }
    // The comparison with the old shape is made only when something was repaired. Otherwise the
    // answer is false and the body is left alone.
    if (!repaired || !Zelt::is_spoilt(body->GetShape(), healing)) return repaired;
    log("Healing would damage the body.\n");
    return false;
}

void Healer::log_summary(const Counts& counts) const {
    log(format("\nSummary for Solid Body # %d\n", m_number) + "Removed/repaired in\n" + format(" %s:\n", m_file));
    // A step that has a total is logged even at zero. One without, like the faults step, appears
    // only when it did something.
    for (std::size_t i = 0; i < counts.size(); ++i)
        if (steps[i].logged && (steps[i].total || counts[i])) log(format(steps[i].logged, counts[i]));
}

void Healer::process(RM_entity* body) {
    // The number goes up before anything else, since show_progress() and log_summary() read it for
    // the body at hand.
    const std::string status = format("Processing body %3d of %3d", ++m_number, static_cast<int>(m_bodies.size()));
    mtStatusAreaImmediate(status);
    log("\n" + status + "\n");
    DSS_HILT_highlight_object(body->tag());
    std::vector<RM_entity*> customised;
    std::vector<Zelt::Shape> shapes;
    // Only elements with a colour other than the body's or with user attributes are followed, as
    // these are what carry_over() can bring to the new body.
    for (RM_entity* element : RM_ask_entities_of_body(body->tag()))
        if (element->GetColor() != body->GetColor() || !element->GetUserAttributes().empty()) {
            customised.push_back(element);
            shapes.push_back(element->GetShape());
        }
    Zelt::Healing healing = *Zelt::begin_healing(body->GetShape(), shapes, m_tolerance);
    Counts counts{};
    // A body that is left as it was has its counts set to zero, so the totals speak only of
    // repairs that were accepted for replacement.
    if (heal(body, healing, counts))
        m_replacements.push_back({body, customised, healing, m_number});
    else
        counts = {};
    DSS_HILT_unhighlight_object(body->tag());
    constexpr double nearly_done = 0.9;
    show_progress(nearly_done);
    log_summary(counts);
    for (std::size_t i = 0; i < counts.size(); ++i) m_totals[i] += counts[i];
}

static void carry_over(const RM_entity* from, RM_entity* to) {
    if (to->GetColor() != from->GetColor()) to->SetColor(from->GetColor());
    Attr::CopyUserAttributes(from->tag(), to->tag());
}

// What the part has beside the bodies that are replaced and what shaped those.
std::vector<std::pair<tag_t, std::string>> Healer::list_others() const {
    // Features of the old bodies are going to be deleted on purpose, so they must not be reported
    // as lost.
    std::set<const FEATURE_RECORD*> own;
    for (const Replacement& replacement : m_replacements)
        for (const MODL_feature* feature : MODL_ask_features_of_body(replacement.old)) own.insert(feature);
    // The name is stored with the tag because it can no longer be asked for once the object is
    // gone.
    std::vector<std::pair<tag_t, std::string>> others;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(m_part))
        if (!own.contains(feature)) others.emplace_back(feature->tag(), feature->GetUserObjectName());
    for (const RM_entity* entity : RM_ask_entities_of_part(m_part))
        if (!entity->GetFeature() && !entity->GetWhole())
            others.emplace_back(entity->tag(), OM_ask_user_name(entity->tag()));
    return others;
}

// The first update builds the new bodies, so that colours, attributes and layers can be carried
// over while the old ones still exist; the second deletes the old features. Each early return
// comes before change.keep().
int Healer::replace_bodies() {
    UNDO_change change("QD Open Model Update", UNDO_hidden);
    const auto count_bodies = [&] { return std::ranges::count_if(RM_ask_entities_of_part(m_part), is_body); };
    // Each replacement adds one body and removes one, so the number must be the same at the end.
    // With 5 bodies and 2 replacements it is 7 after the first update and 5 after the second; 4
    // would mean that a further body was deleted along with them.
    const auto before = count_bodies();
    // Taken before the new features are created, so these are not in the list.
    const auto others = list_others();
    std::vector<MODL_feature*> features;
    // Numbering goes on from the count of features: in a part with 12, the first new one is called
    // Body(13).
    std::size_t number = FREC_ask_features_of_part(m_part).size();
    for (const Replacement& replacement : m_replacements)
        features.push_back(
            MODL_create_body(m_part, ("Body(" + std::to_string(++number) + ")").c_str(), replacement.healing.body));
    if (const int error = UPDATE_do_update_no_message()) return error;

    for (std::size_t i = 0; i < features.size(); ++i) {
        const auto& [old, customised, healing, its_number] = m_replacements[i];
        RM_entity* body = features[i]->GetBody();
        carry_over(old, body);
        body->SetLayer(old->GetLayer());
        // The number is the body's place in the run, so bodies left as they were leave gaps. It is
        // padded on the right to three characters.
        body->SetName(format("%s_%-3d", healed_name, its_number));
        // There is no break after a match, as elements need not pair off one to one. If a new face
        // matches two old ones, it gets the attributes of both and the colour of the later.
        for (RM_entity* element : RM_ask_entities_of_body(body->tag()))
            for (std::size_t k = 0; k < customised.size(); ++k)
                if (Zelt::is_same_element(element->GetShape(), healing.followed[k])) carry_over(customised[k], element);
        // This only notes the features for deletion; they go in the update below.
        for (MODL_feature* feature : MODL_ask_features_of_body(old)) UPDATE_log_entity_to_delete(feature->tag());
    }
    if (const int error = UPDATE_do_update_no_message()) return error;
    if (count_bodies() != before) return UPDATE_failed;  // another one stood on those features
    // A tag that no longer leads to an object shows that it was deleted together with the old
    // bodies.
    for (const auto& [tag, name] : others)
        if (!TAG_ask_pointer_of_tag(tag)) m_lost.push_back("    " + name);
    change.keep();
    return 0;
}

bool Healer::run() {
    log(format("PROCESSING FILE %s\n", m_file) +
        "All dimensions in part units - All coordinates relative to absolute \n");
    for (RM_entity* body : m_bodies) process(body);
    // A failure ends the run here, so the statistics below are shown only after the exchange has
    // succeeded.
    if (const int error = ERROR_catch("ui_part_heal", [&] { return replace_bodies(); })) {
        show_error("Heal Geometry",
                   {"The healed bodies could not take the place of the old ones.", ERROR_decode(error)});
        return false;
    }
    Lines lines{format("Removed/repaired in"), format("%s:", leaf_of(m_file))};
    for (std::size_t i = 0; i < m_totals.size(); ++i)
        if (steps[i].total) lines.push_back(format(steps[i].total, m_totals[i]));
    MT_notice(MT_information_notice, "Heal Geometry Statistics", lines);
    if (!m_lost.empty()) {
        m_lost.insert(m_lost.begin(), format("These stood on the bodies as they were, and went with them:"));
        MT_notice(MT_warning_notice, "Heal Geometry", m_lost);
    }
    log(format("Number of solid bodies:  %d\n", static_cast<int>(m_bodies.size())));
    // The number now equals the count of bodies, so this shows 100 percent.
    show_progress(1);
    return true;
}

bool Trans::heal_bodies(double tolerance) {
    const tag_t part = CONTEXT_ask_work_part();
    // Without a work part the answer is false and no Healer is made. Each call makes its own, so
    // the counts start from zero.
    return part && Healer(part, tolerance).run();
}

void UI_PART_heal_bodies(double tolerance) { heal_bodies(tolerance); }
