/*
 * Turns doubts about measured objects into sentences for the user: what failed, isn't loaded, is
 * hidden, is a sheet, stands still while its part changes, or counts twice. The describe functions
 * gather tags, and tell_of makes one translated line of them, or none if there are none. LeftOut
 * goes down through components and sets to find the parts concerned. describe_doubts_of_mass joins
 * the lines that matter to a mass. Two listeners, added when the session starts, print a message
 * when a mass that is already kept becomes doubtful.
 */
#include "application/measure/left_out.h"

#include <algorithm>

#include "application/console/object_names.h"
#include "application/measure/measure_name.h"
#include "application/start.h"
#include "corebase/l10n.h"
#include "corebase/om_cast.h"
#include "corebase/om_set.h"
#include "corebase/text.h"
#include "featureops/type_rules.h"
#include "gaugework/inputs.h"
#include "gaugework/measure.h"
#include "gaugework/properties.h"
#include "modelaid/px.h"
#include "modelstore/collector.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "numerix/to_zelt.h"
#include "occtree/original.h"
#include "shapeops/ip.h"
#include "spacework/so.h"
#include "userwords/user.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/session/evt.h"

using namespace QDS;

namespace {
// The constructor does all the work, and the sets are ready to read afterwards. They hold
// different things: parts has the tags of parts, while not_loaded has those of components, as
// there is no loaded part to ask.
struct LeftOut {
    OM::Set parts, not_loaded;

    explicit LeftOut(const std::vector<tag_t>& objects) {
        for (const tag_t object : objects) look_at(object);
    }

private:
    void look_below(tag_t component) {
        OCC_apply_to_part_occ_tree(component, [this](tag_t below) {
            // A suppressed component enters neither set, so it is never told of as left out.
            if (OCC_is_part_occ_or_parent_suppressed(below)) return false;
            if (OCC_is_part_of_part_occ_loaded(below))
                parts.insert(OCC_ask_part_of_part_occ_tol(below));
            else
                not_loaded.insert(below);
            return true;
        });
    }
    void look_at(tag_t object) {
        if (OCC_is_part_occurrence(object)) return look_below(object);
        // Sets may hold components or other sets, so each member goes through the same function
        // again. An object without members counts as a plain one.
        const std::vector<tag_t> members = SC_ask_members(object);
        // Going to the original first leads from an occurrence in an assembly to the part that
        // really holds the object, whose features may have failed.
        if (members.empty()) parts.insert(PART_ask_part_of_object(OCC_ask_original(object)));
        for (const tag_t member : members) look_at(member);
    }
};
}  // namespace

static std::vector<std::string> tell_of(const OM::Set& objects, const char* text,
                                        std::string (*name)(tag_t object) = OM_ask_user_name) {
    if (objects.empty()) return {};
    std::vector<std::string> names;
    std::ranges::transform(objects, back_inserter(names), name);
    // The text is translated before the names go in, so it must be the template itself, with a
    // single %s for the whole list.
    return {UString::format(nat110(text), UI_list(names)).to_locale()};
}
// The names include the part, because the failed features may come from several.
std::vector<std::string> describe_failed(const std::vector<tag_t>& parts) {
    return tell_of(IP_ask_failed_features(parts), "Left out, since it failed: %s.", name_with_part);
}

static std::vector<std::string> tell_of_not_loaded(const LeftOut& left_out) {
    return tell_of(left_out.not_loaded, "Left out, since it isn't loaded: %s.");
}
std::vector<std::string> describe_not_loaded(const std::vector<tag_t>& objects) {
    return tell_of_not_loaded(LeftOut(objects));
}
std::vector<std::string> describe_left_out(const std::vector<tag_t>& objects) {
    // One walk through the assemblies serves both lines.
    const LeftOut left_out(objects);
    std::vector<std::string> lines = describe_failed({left_out.parts.begin(), left_out.parts.end()});
    std::ranges::copy(tell_of_not_loaded(left_out), back_inserter(lines));
    return lines;
}

std::vector<std::string> describe_hidden(const std::vector<tag_t>& objects,
                                         const std::function<bool(tag_t body)>& matters) {
    // The work view is asked once and kept, so all the objects are judged by the same view.
    const auto is_shown = [view = DSS_VIEW_ask_work_view()](tag_t object) { return DSS_VIEW_shows(view, object); };
    OM::Set hidden;
    // Looks only inside components and sets that are shown themselves. If one is shown with three
    // bodies and one of these is hidden, that one is named, provided that it matters to the
    // caller. A body given directly is never named.
    for (const tag_t object : objects)
        if (MEASURE_is_component_or_set(object) && is_shown(object))
            for (const tag_t body : MEASURE__find_solids_in_component(object))
                if (!is_shown(body) && matters(body)) hidden.insert(body);
    return tell_of(hidden, "Hidden, and counted: %s.");
}

// The places become one shape, which the returned function owns, so it may outlive the list and be
// asked about many bodies without building the points again.
std::function<bool(tag_t body)> lies_at(const std::vector<Math::Point3>& places) {
    std::vector<Zelt::Shape> points;
    for (const Math::Point3& place : places) points.push_back(*Zelt::point(to_zelt(place)));
    return [all = *Zelt::group(points)](tag_t body) {
        // The distance is that between the closest points of the group and the body, so one place
        // on the body is enough. Where no distance can be found, the answer is no.
        const auto way = Zelt::distance(all, PX_ask_seen_shape(body));
        return way && length(way->b - way->a) < JA_exact_enough;
    };
}

// A surface model has hundreds, so they go by where they are.
std::vector<std::string> describe_sheets(const std::vector<tag_t>& objects) {
    const auto is_linked = [](tag_t body) {
        const auto* maker = OM_cast<FEATURE_RECORD>(PART_ask_shown<RM_entity>(body)->GetFeature());
        return maker && MODL_ask_rules(maker).is_linked;
    };
    OM::Set places;
    for (const tag_t object : objects)
        for (const tag_t body :
             MEASURE_is_component_or_set(object) ? MEASURE__find_solids_in_component(object) : std::vector{object}) {
            // Sheets made by a linking feature are passed over without a word, as are bodies that
            // aren't sheets.
            if (!ES_solid_is_a_sheet_body(body) || is_linked(body)) continue;
            // Two hundred sheets in one component add one name, since the set keeps a component
            // once. A body outside any component is told of by its part.
            const tag_t component = OCC_ask_part_occurrence(body);
            places.insert(component ? component : PART_ask_part_of_object(body));
        }
    return tell_of(places, "Left out, since sheets have no volume: those in %s.");
}

// Section curves, for one, are a picture of a moment.
std::vector<std::string> describe_loose_curves(const std::vector<tag_t>& objects) {
    OM::Set loose;
    for (const tag_t object : objects) {
        const auto* curve = PART_ask_shown<RM_entity>(object);
        // A curve is loose if no feature made it and it isn't a smart object, for then neither of
        // these can move it when the part changes.
        if (curve && RM_is_curve_type(RM_ask_entity_type(object)) && !curve->GetFeature() && !SO_is_so(curve->tag()))
            loose.insert(object);
    }
    return tell_of(loose, "Doesn't change with its part: %s.");
}

// Of hidden ones the user reads anyway.
static std::vector<std::string> describe_doubled(const std::vector<tag_t>& objects) {
    std::vector<tag_t> shown = MEASURE_ask_solid_bodies(objects);
    // Hidden bodies go before the search, so a shown body and its hidden copy don't make a pair
    // here.
    std::erase_if(shown, [view = DSS_VIEW_ask_work_view()](tag_t body) { return !DSS_VIEW_shows(view, body); });
    const std::vector<tag_t> doubled = MEASURE_find_doubled(shown);
    return tell_of({doubled.begin(), doubled.end()}, "Counted twice, since a copy lies in the same place: %s.");
}

std::vector<std::string> describe_doubts_of_mass(const std::vector<tag_t>& bodies) {
    std::vector<std::string> lines = describe_left_out(bodies);
    std::ranges::copy(describe_sheets(bodies), back_inserter(lines));
    // Goes in front of whatever lines were found before it.
    if (MEASURE_count_as_steel(bodies) > 0)
        lines.insert(lines.begin(), nat110("A body without a density of its own counts as steel."));
    std::ranges::copy(describe_hidden(bodies, ES_solid_is_a_solid_body), back_inserter(lines));
    std::ranges::copy(describe_doubled(bodies), back_inserter(lines));
    return lines;
}

// A component is weighed with the bodies that it has by now, and whoever kept its mass was told of those before.
static void tell_of_mass(tag_t measure, auto count, std::string (*describe)(const SCALAR_so*)) {
    // The message waits for a work procedure, but the count is read now. If 2 was found and the
    // later count is 1, nothing is printed; with 2 or more it is. The measure is asked for again
    // by its tag, since it may be gone by then.
    EVT_add_workproc([measure, count, describe, found = SCALAR_ask(measure)->GetResult().*count] {
        const SCALAR_so* scalar = SCALAR_ask(measure);
        if (!scalar || scalar->GetResult().*count < found) return;  // the same step has mended it
        UI_print(name_measure(scalar) + " of " + PART_name_for_display(PART_ask_part_of_object(measure)) + " " +
                 describe(scalar) + ".");
    });
}
static void tell_of_steel(tag_t measure) {
    tell_of_mass(measure, &SCALAR_result_s::as_steel,
                 [](auto*) -> std::string { return "now counts a body without a density of its own as steel"; });
}
static void tell_of_doubled(tag_t measure) {
    // The bodies are searched again when the message is printed, so it names those that coincide
    // at that moment.
    tell_of_mass(measure, &SCALAR_result_s::doubled, [](const SCALAR_so* scalar) {
        return "counts twice, since a copy lies in the same place: " +
               list_names(MEASURE_find_doubled(MEASURE_ask_solid_bodies(JAUTL_ask_objects(&scalar->GetDefinition()))));
    });
}
// From here on, a lost density or a new double in a kept mass calls the matching function above
// with the measure's tag.
static const SessionStep step{{.name = "doubts of kept masses", .start = [] {
                                   MEASURE_when_density_lost().add(tell_of_steel);
                                   MEASURE_when_doubled().add(tell_of_doubled);
                               }}};
