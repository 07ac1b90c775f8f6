// "Point" and "Edit Point": points that the user keeps.
#include <algorithm>
#include <set>

#include "application/command.h"
#include "corebase/error.h"
#include "modelstore/update.h"
#include "qdutilsint/point/ui_point.h"
#include "scriptrec/smart_object.h"
#include "scriptrec/update.h"
#include "spacework/so_method.h"
#include "undoledger/undo.h"
#include "widgetry/pscm.h"
#include "widgetry/sel_refusal.h"

static UI_POINT_options_s make_options() {
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.cursor_smart_point = options.edit_may_associate = options.keep_journalling = true;
    options.interpart_mode = UI_POINT_INTERPART_BY_TOGGLE;
    return options;
}

// An internal point of the work part, which nobody else has a claim to; none when the user gives up.
static tag_t ask_for_point(UI_POINT_options_s options) {
    bool reset = true;
    int response = MT_CANCEL;
    tag_t point = UI_POINT_construct(&reset, &options, &response);
    if (!point || point == options.point_tag || SO_IsSoInternal(point)) return point;
    if (const int error = SO_create_fixed(options.part, options.point, &point))
        mtErrorDialog("Point", {ERROR_decode(error)});
    return point;
}

static void keep(UNDO_change& change, int error) {
    if (!error) error = OrvaneOpen::Update.DoUpdate.journalled(change.mark());
    if (error) return void(mtErrorDialog("Point", {ERROR_decode(error)}));
    change.keep();
}

static void create_point() {
    UNDO_change change("Point");
    const tag_t point = ask_for_point(make_options());
    if (!point) return;
    keep(change, OrvaneOpen::SmartObject.SetVisibility.journalled(point, true));
}

// ---- Editing ----
static tag_t ask_last_picked_point() {
    tag_t point = NULL_TAG;
    const SEL_selected_object_s* picked = nullptr;
    while ((picked = PSCM_find_next_in_list(0, picked))) {
        const auto* entity = PART_ask_shown<QDS::RM_entity>(picked->tag);
        if (entity && picked->type == RM_point && !entity->GetFeature() &&
            PART_ask_part_of_object(entity->tag()) == CONTEXT_ask_work_part())
            point = entity->tag();
    }
    return point;
}

static bool hangs_on(tag_t object, tag_t point) {
    std::vector<tag_t> open{object};
    std::set<tag_t> seen;
    while (!open.empty() && open.back() != point) {
        const tag_t next = open.back();
        open.pop_back();
        if (next && seen.insert(next).second) std::ranges::copy(SO_ask_parents(next), back_inserter(open));
    }
    return !open.empty();
}

static void edit_point() {
    UI_POINT_options_s options = make_options();
    tag_t point = options.point_tag = ask_last_picked_point();
    options.point = ES_ask_coordinates_of_point(point);
    options.filter_data = &point;
    options.filter_cb = [](tag_t* object, int[], void* edited, QDUI_selection_s*) {
        return hangs_on(*object, *static_cast<tag_t*>(edited)) ? SEL_refuse("the point would follow itself") : 1;
    };
    PSCM_remove_all_objects(-1);
    UNDO_change change("Edit Point");
    const tag_t definition = ask_for_point(options);
    if (definition && definition != point)
        keep(change, OrvaneOpen::SmartObject.ReplaceParameters.journalled(point, definition));
}

static const Command commands[] = {
    Command{{.name = "Point",
             .menu = "Insert",
             .help = "Makes a point from coordinates or from objects, which it follows.",
             .obstacle = needs_work_part,
             .run = create_point}},
    Command{{.name = "Edit Point",
             .menu = "Edit",
             .help = "Changes how the picked point is defined.",
             .obstacle =
                 [] {
                     return ask_last_picked_point()
                                ? ""
                                : "Pick a point that was made with \"Point\" in the work part first.";
                 },
             .run = edit_point}}};
