// "Confirm Upon Apply": analyses of what a command has made, and of all else that the work view shows.
#include "qdutilsint/services/confirm_upon_apply.h"

#include <map>
#include <string>
#include <vector>

#include "application/command.h"
#include "application/console/object_names.h"
#include "application/measure/left_out.h"
#include "application/part_files/overtaken.h"
#include "application/start.h"
#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "corebase/l10n.h"
#include "corebase/om_set.h"
#include "featurecore/update_marks.h"
#include "gaugework/interference.h"
#include "modelaid/px.h"
#include "modelstore/solid_kinds.h"
#include "occtree/occ.h"
#include "qdutilsint/analysis/launchers.h"
#include "toolshelf/listwin.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "zelt/bounds.h"
#include "zelt/heal.h"

using namespace QDS;

namespace {
// Name, shape and box are fetched once for each body, as the search for interference compares them
// pair by pair.
struct Body {  // as the displayed part has it
    tag_t object;
    std::string name;
    Zelt::Shape shape;
    Zelt::Ruler box;
};
}  // namespace

// Goes through what the work view shows and keeps solid and sheet bodies. An empty view gives an
// empty list.
static std::vector<Body> ask_shown_bodies() {
    std::vector<Body> bodies;
    for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(DSS_VIEW_ask_work_view())) {
        const tag_t own = shown.object->tag();
        if (!ES_solid_is_a_solid_body(own) && !ES_solid_is_a_sheet_body(own)) continue;
        // The kind is tested on the body in its own part, but the rest works with the object as
        // seen through its component, so that two placements of one part stay two bodies.
        const tag_t object = DSS_ask_object_at({shown.component, own});
        const Zelt::Shape shape = PX_ask_seen_shape(object);
        bodies.push_back({object, OM_ask_user_name(object), shape, *Zelt::loose_box(shape)});
    }
    return bodies;
}

static std::vector<Body> list_shown_bodies() {
    std::vector<Body> bodies = ask_shown_bodies();
    if (bodies.empty()) base_ListWin_OutputLine("No bodies are shown.");
    return bodies;
}

static std::vector<tag_t> ask_objects(const std::vector<Body>& bodies) {
    std::vector<tag_t> objects;
    for (const Body& body : bodies) objects.push_back(body.object);
    return objects;
}

// What the answer doesn't hold for.
static void tell_of_limits(const std::vector<Body>& examined) {
    // A doubt about the features behind these bodies is told before the list of what was left out.
    if (const std::string doubt = FREC_ask_doubt(ask_objects(examined)); !doubt.empty()) base_ListWin_OutputLine(doubt);
    const tag_t part = CONTEXT_ask_root_part(), root = OCC_ask_root_of_occ_part(part);
    // Starts with the bodies below the root occurrence and the part's own, then takes away those
    // examined. With A, B and C in the part and A and C shown, B is reported.
    OM::Set hidden;
    hidden.add(OCC_ask_bodies_of_part_occ(root));
    for (const RM_entity* own : RM_ask_entities_of_part(part))
        if (RM_is_solid(own, RM_body)) hidden.insert(own->tag());
    for (const Body& body : examined) hidden.erase(body.object);
    if (!hidden.empty())
        base_ListWin_OutputLine(
            UString::format(nat110("Left out, since it isn't shown: %s."), list_names({hidden.begin(), hidden.end()}))
                .to_locale());
    // A part without components has no root occurrence, so the part itself is asked instead.
    for (const std::string& line : describe_left_out({root ? root : part})) base_ListWin_OutputLine(line);
    tell_of_overtaken_parts();
}

// ---- Interference ----
static void list_common_volumes(std::vector<Body> solids) {
    // The list came by value, so dropping the sheets here leaves the caller's copy whole for
    // describe_sheets.
    std::erase_if(solids, [](const Body& body) { return ES_solid_is_a_sheet_body(body.object); });
    base_ListWin_OutputLine("Common volumes:");
    MEASURE_interference interference;
    bool any = false;
    // Starting the second body after the first compares each pair once and no body with itself:
    // four solids make six pairs.
    for (auto one = solids.begin(); one != solids.end(); ++one)
        for (auto other = one + 1; other != solids.end(); ++other) {
            // The boxes may be larger than the bodies, so boxes apart prove the bodies apart and
            // save the costly volume. Boxes that overlap prove nothing.
            if (Zelt::are_apart(one->box, other->box)) continue;
            const auto volume = interference.ask_common_volume(one->object, other->object);
            // Only a volume that was found and is 0 is passed over. A failed calculation goes on
            // and is listed with its error text, so that "None" can't hide it.
            if (volume && *volume == 0) continue;
            any = true;
            const std::string both = one->name + ", " + other->name;
            if (volume)
                base_ListWin_OutputReal(one->object, both, *volume, MEASURE_VOLUME);
            else
                base_ListWin_OutputString(both, volume.error.text);
        }
    if (!any) base_ListWin_OutputLine("None");
}

static void list_interference() {
    // Declared first, so that it outlives the lines written below it.
    const BASE_LISTWIN_device device;
    const std::vector<Body> bodies = list_shown_bodies();
    // Without bodies the heading and its "None" are left out, but the limits are still told, since
    // hidden bodies may be the reason.
    if (!bodies.empty()) list_common_volumes(bodies);
    for (const std::string& line : describe_sheets(ask_objects(bodies))) base_ListWin_OutputLine(line);
    tell_of_limits(bodies);
}

// ---- Geometry ----
static void examine_geometry() {
    const BASE_LISTWIN_device device;
    const std::vector<Body> bodies = list_shown_bodies();
    // Each body is judged by itself, sheets included, and gets one line.
    for (const Body& body : bodies)
        base_ListWin_OutputString(body.name, Zelt::is_sound(body.shape) ? "No faults" : "Faults");
    tell_of_limits(bodies);
}

// ---- The menu ----
// All of its actions come here, and are told apart by which the user has chosen.
namespace {
struct Analyses final : System::Featureopsint {
    void* ApplyAction(void*) override {
        // The keys must match the entries of the menu's table letter for letter, as the chosen
        // text is looked up here.
        static const std::map<std::string, void (*)()> actions{{"Interference", list_interference},
                                                               {"Examine Geometry", examine_geometry},
                                                               {"Deviation", ModlAOUI::DDAO_ui_main_dialog_Orvane6}};
        const char* chosen = UI_APPLY_get_nth_table_entry();
        // A null choice or an unknown entry finds no action, and nothing happens.
        if (const auto action = actions.find(chosen ? chosen : ""); action != actions.end()) action->second();
        return nullptr;
    }
};
}  // namespace
// Must stay above the registrant, which takes its address: statics in one file are built from top
// to bottom.
static Analyses analyses;
// The key is the library, "#" and the type name of the interface, not of Analyses. The pointer is
// cast to that same interface, so that key and pointer agree.
static const System::LibraryCallbackRegistrant registrant(std::string(System::Featureopsint::library) + "#" +
                                                              typeid(System::Featureopsint).name(),
                                                          static_cast<System::Featureopsint*>(&analyses));

// Loads the table in the default phase, before the user can reach the menu command below.
static const SessionStep step{{.name = "confirm upon apply", .start = UI_APPLY_use_default_table}};

static const Command command{
    {.name = "Confirm Upon Apply",
     .menu = "Analysis",
     .help = "Finds collisions between parts (interference), faults in bodies, and deviations.",
     .obstacle = needs_work_part,
     .run = [] { UI_APPLY_confirm_menu(nullptr); }}};
