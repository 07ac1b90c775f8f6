// Coordinate systems that the user keeps, and the work coordinate system placed like one.
#include "application/command.h"
#include "application/point/constructed.h"
#include "qdutilsint/csys/run.h"
#include "scriptrec/smart_object.h"
#include "scriptrec/update.h"
#include "scriptrec/wcs.h"
#include "viewkit/wcs_events.h"
#include "widgetry/selection/pscm.h"

// Three commands run the same coordinate-system constructor, each with options that start from one
// shared set, and differ in what becomes of the result. Making keeps the new object as a
// construction. Editing names the picked object in the options and keeps the change on OK.
// Orienting uses the object just to read a place from it, rolls it back and then sets the work
// coordinate system in a second change.
static UI_XFORM_options_s make_options() {
    UI_XFORM_options_s options;
    UI_XFORM_init_options(&options);
    options.keep_inferred = options.keep_smart_csys = options.csys_selectable = true;
    options.csys_types = UI_XFORM_cartesian | UI_XFORM_cylindrical | UI_XFORM_spherical;
    options.interpart_selection = UI_XFORM_interpart_as_toggled;
    return options;
}

// A response other than OK gives NULL_TAG, whatever the constructor returned, so callers need to
// test just the tag.
static tag_t ask_user(UI_XFORM_options_s options) {
    int response = MT_CANCEL;
    const tag_t csys = UI_XFORM_construct(&options, &response);
    return response == MT_OK ? csys : NULL_TAG;
}

static void create_csys() {
    UNDO_change change("Coordinate System");
    if (const tag_t csys = ask_user(make_options())) keep_new_construction(change, "Coordinate System", csys);
}

static void edit_csys() {
    UI_XFORM_options_s options = make_options();
    tag_t csys = options.csys = ask_last_picked(RM_csys);
    options.filter_cb = refuse_followers;
    // This is the address of the local variable, which therefore has to live until ask_user()
    // returns.
    options.filter_data = &csys;
    PSCM_remove_all_objects(-1);
    UNDO_change change("Edit Coordinate System");
    if (ask_user(options)) change.keep();
}

static void orient_wcs() {
    UI_XFORM_options_s options = make_options();
    options.cue = "Orient the WCS";
    options.interpart_selection = UI_XFORM_interpart_unlinked;
    options.associativity = UI_XFORM_coordinates_only;
    options.csys_types = UI_XFORM_cartesian;
    std::optional<UNDO_change> trial(std::in_place, "", UNDO_hidden);  // the part keeps nothing of it
    const tag_t csys = ask_user(options);
    if (!csys) return;
    // The place is copied out as numbers before the trial ends, because the coordinate system it
    // is read from goes with the trial.
    const QDS::Math::Transform place = UI_XFORM__ask_seen_place(csys);
    // Ends the trial before the visible change starts, so that the change holds nothing but the
    // move of the WCS.
    trial.reset();

    UNDO_change change("Orient WCS");
    JAM_log_failure(
        OrvaneOpen::Wcs.SetOriginAndAxes.journalled(place.origin, place.axes.x, place.axes.y, place.axes.z));
    CALLBACK_call_list(WCS_changed_reason(), nullptr);
    change.keep();
}

static const Command commands[] = {
    Command{{.name = "Coordinate System",
             .menu = "Insert",
             .help = "Makes a coordinate system from points, vectors, planes or another one, which it follows.",
             .obstacle = needs_work_part,
             .run = create_csys}},
    Command{
        {.name = "Edit Coordinate System",
         .menu = "Edit",
         .help = "Changes how the picked coordinate system is defined.",
         .obstacle = [] { return ask_last_picked(RM_csys) ? "" : "Pick a coordinate system of the work part first."; },
         .run = edit_csys}},
    Command{{.name = "Orient WCS",
             .menu = "Edit",
             .help = "Places the work coordinate system, by any method of \"Coordinate System\".",
             .obstacle = needs_work_part,
             .run = orient_wcs}}};
