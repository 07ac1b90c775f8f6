// Edit Positioning: changes, adds and deletes the dimensions of a feature.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "dimplacer/rpo.h"
#include "featureops/browse.h"
#include "featureops/directions.h"
#include "featureops/type_rules.h"
#include "modelstore/update.h"
#include "modelstore/update_failure.h"
#include "numerix/to_zelt.h"
#include "planecurve/sket.h"
#include "qdutilsint/features/feature_selection.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "qdutilsint/positioning/positioning.h"
#include "scriptrec/feature.h"
#include "undoledger/undo.h"
#include "undoledger/undo_marks.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;

static void report(int error) { mtErrorDialog(nat110("Edit Positioning"), {ERROR_decode(error)}); }

// ---- Choosing the feature ----
static void offer_features(int mode, FEATURE_RECORD* feature, CM_LIST** list, int*) {
    *list = new CM_LIST(mode < 0 ? MODL_ask_browse_features(CONTEXT_ask_work_part()) : CM_LIST{feature});
    // Both ways of calling are filtered alike: a negative mode starts from all the browsable
    // features of the work part, any other mode from the one feature given.
    std::erase_if(**list, std::not_fn(RPO_can_be_edited));
    // The full list is returned even if it is empty. For a single feature, an empty list means
    // that it may not be edited, which is told by a null list.
    if (mode < 0 || !(*list)->empty()) return;
    delete *list;  // it refuses that one
    *list = nullptr;
}

// Gives the first selected feature, or null if there is none, in which case the response tells how
// the selection ended.
static FEATURE_RECORD* choose_feature(int* response) {
    char cue[] = "Select feature to reposition", title[] = "Edit Positioning", filter[400] = "*";
    bool from_preselection = true;
    FEATURE_RECORD** features = nullptr;
    int count = 0;
    UI_MODL_frec_sel_for_edit(cue, title, 1, false, false, offer_features, &from_preselection, filter, &features,
                              &count, response);
    FEATURE_RECORD* chosen = count ? features[0] : nullptr;
    // The array belongs to this function after the call and is freed here; the feature has been
    // read out of it by then.
    SM_free(features);
    return chosen;
}

// Why the sketch is not to be positioned by dimensions; 0 where it may be.
static int find_obstacle(const FEATURE_RECORD* sketch) {
    // Only the first obstacle is given, in this order: a constraint from outside, an associated
    // origin, a path. The return value is an error code that report can show.
    const RPO_facts_s& facts = RPO_ask_facts(sketch);
    if (facts.is_constrained_from_outside) return RPO_constrained_from_outside;
    if (facts.has_associated_origin) return RPO_associated_origin;
    return facts.is_on_path ? RPO_on_path : 0;
}

// Works on the sketch it is given, or lets the user choose a feature if the tag is null. Only
// after a choice can the response be -2, which stands for a normal end.
void edit_rpo_dim_menu(tag_t* sketch, int* response) {
    constexpr int done = -2;
    const bool was_given = *sketch != NULL_TAG;
    *response = -1;
    FEATURE_RECORD* feature = was_given ? TAG_ask<FEATURE_RECORD>(*sketch) : choose_feature(response);
    // A given tag that leads to no feature is an error and cancels. If the user closes the
    // selection with OK and nothing chosen, that is a normal end, and other responses go back
    // unchanged.
    if (!feature) {
        if (was_given) report(RPO_no_feature);
        *response = was_given ? int(RESPONSE_CANCEL) : *response == RESPONSE_OK ? done : *response;
        return;
    }
    if (const int obstacle = find_obstacle(feature)) {
        report(obstacle);
        DSS_HILT_unhighlight_object(feature->tag());
        *response = RESPONSE_CANCEL;
        return;
    }
    // For a given sketch, going back returns to its own menu. A chosen feature gets one pass, and
    // its response is translated below.
    do {
        edit_rpo_dim_menu_after_sel(sketch, response, feature, *sketch);
    } while (was_given && *response == RESPONSE_BACK);
    // A given sketch's caller gets the raw response. For a chosen feature, back and OK both become
    // -2, and only then is the reposition journalled; a cancelled one leaves no record.
    if (was_given || (*response != RESPONSE_BACK && *response != RESPONSE_OK)) return;
    *response = done;
    if (RPO_ask_facts(feature).is_journalled) record_feature_reposition(feature->tag(), true);
}

void record_feature_reposition(tag_t feature, bool) {
    JAM_log_failure(OrvaneOpen::Feature.Reposition.journalled(feature, true));
}

// Returns true when there was nothing to edit, not when editing succeeded. The feature worked on
// is the one RPO_ask_positioned names, which need not be the one passed in.
bool edit_rpo_dim_menu_after_sel(tag_t* sketch, int* response, FEATURE_RECORD* feature, tag_t) {
    *response = RESPONSE_GIVEN;
    feature = RPO_ask_positioned(feature);
    const bool is_sketch = MODL_ask_rules(feature).is_sketch();
    // Filled in for a chosen sketch too, since the functions below tell sketches from other
    // features by this tag being set.
    if (is_sketch) *sketch = feature->tag();
    // A sketch must have dimensions already, because its menu cannot add any. Another feature may
    // start with none.
    const bool can_be_edited = RPO_can_be_positioned(feature) && (!is_sketch || count_rpo_dim(feature));
    if (can_be_edited) {
        edit_rpos_of_feature(*sketch, feature, response);
    } else if (is_sketch) {
        mtMessage(nat110("Edit Positioning"), {nat110("No positioning dimensions exist"), nat110("on sketch")});
        *response = RESPONSE_CANCEL;
    } else {
        report(RPO_no_dimensions);
    }
    DSS_HILT_unhighlight_object(feature->tag());
    return !can_be_edited;
}

void edit_rpos_of_feature(tag_t sketch, FEATURE_RECORD* feature, int* response) {
    const bool were_shown = RPO_are_dimensions_shown(feature);
    const tag_t tag = feature->tag();
    // Puts the display of the dimensions back on every way out. It keeps the tag and not the
    // pointer, because the feature may be gone by then; the lookup is then null and nothing is
    // done.
    const AtEnd restored([=] {
        if (const auto* still_there = TAG_ask<FEATURE_RECORD>(tag))
            blank_rpo_dim(were_shown ? RPO_show : RPO_hide, still_there);
    });
    // The former visibility has to be read before this, or the dimensions would always stay shown
    // afterwards.
    blank_rpo_dim(RPO_show, feature);
    edit_rpo_dim_options_menu(sketch, feature, response);
}

// ---- What to do with its dimensions ----
void edit_rpo_dim_options_menu(tag_t sketch, FEATURE_RECORD* feature, int* response) {
    // The numbers follow the order of the full menu, which lets the choice below be worked out
    // from the response.
    enum { add = 1, edit, remove };
    feature = RPO_ask_positioned(feature);
    // Sketches are exempt. Any other feature can be repositioned only with the model in the state
    // it had when the feature was created.
    if (!sketch && RPO_ask_facts(feature).is_model_later) {
        mtErrorDialog(nat110("Reposition Feature"), {nat110("The model is not in the same state as when the feature"),
                                                     nat110("was created.  You must revert to the feature creation"),
                                                     nat110("state before editing positioning dimensions.")});
        *response = RESPONSE_CANCEL;
        return;
    }
    const C_MSG_PTR cue = C_MSG_make(sketch ? "Reposition Sketch*                               "
                                            : "Edit Positioning*Choose positioning option");
    // A feature that is itself being edited in an update can only have values changed, so adding
    // and deleting are left out of its menu.
    const bool waits_for_update = !sketch && feature->tag() == UPDATE_ask_edited_object();
    const C_MSG_PTR menu = C_MSG_make_menu(waits_for_update ? "Edit Dimension Value*"
                                           : sketch         ? "Edit Dimension Value*Delete Dimension*"
                                                            : "Add Dimension*Edit Dimension Value*Delete Dimension*");
    // Everything done in the loop belongs to one undo step, and keep() at the end decides whether
    // it stays.
    UNDO_change change("Edit Positioning", UNDO_hidden);
    bool is_adding_cancelled = false;  // that has taken back its own, and the rest stays
    while (true) {
        show_rpo_position_status(feature);
        // The menu is shown only if there are dimensions. Without any, a sketch goes back, while
        // another feature acts as if the first entry had been chosen, unless the last response was
        // back or OK. Otherwise leaving the add menu would open it again and again.
        if (count_rpo_dim(feature))
            gt101(cue, menu, 0, 0, response);
        else if (sketch)
            *response = RESPONSE_BACK;  // its menu adds none
        else if (*response != RESPONSE_BACK && *response != RESPONSE_OK)
            *response = RESPONSE_GIVEN;
        DSS_HILT_unhighlight_object(feature->tag());
        if (*response < RESPONSE_GIVEN) break;

        bool changed = false;
        int error = 0;
        // The first menu entry arrives as RESPONSE_GIVEN. In the full menu it gives 0 + 1, add,
        // and the third gives 2 + 1, remove. The shorter menus begin with editing, so their first
        // entry gives 0 + 2, edit, and the second 1 + 2, remove.
        const int chosen = *response - RESPONSE_GIVEN + (sketch || waits_for_update ? edit : add);
        switch (chosen) {
            case add:
                add_rpo_dim_menu(false, sketch, &feature, &changed, response);
                break;
            case edit:
                edit_rpo_dim_val(&sketch, &feature, response);
                break;
            case remove:
                delete_rpo_dim_menu(&feature, false, response, &error);
                if (error) report(error);
                break;
            default:
                break;
        }
        is_adding_cancelled = chosen == add && *response == RESPONSE_CANCEL;
        // Deletions confirmed with OK end the menu as well, while adding and editing return to it
        // unless cancelled.
        if (*response == RESPONSE_CANCEL || (chosen == remove && *response == RESPONSE_OK)) break;
    }
    if (sketch) mtStatusAreaImmediate("");
    // A cancel takes back the whole session, except when it came from adding. The message appears
    // only if something had changed since the mark, so cancelling an untouched menu is silent.
    if (*response != RESPONSE_CANCEL || is_adding_cancelled)
        change.keep();
    else if (UNDO_QD_has_changes(change.mark()))
        mtStatusAreaImmediate(nat110("The changes to the positioning dimensions were taken back"));
}

// Runs the menu that makes dimensions with this feature as the global record, and reports through
// changed whether their number is different afterwards. Sketches may come in by tag alone.
void add_rpo_dim_menu(int creating, tag_t sketch, FEATURE_RECORD** feature, bool* changed, int* response) {
    *changed = false;
    if (sketch && !*feature) *feature = TAG_ask<FEATURE_RECORD>(sketch);
    if (!*feature) {
        report(RPO_no_feature);
        *response = RESPONSE_BACK;
        return;
    }
    *feature = RPO_ask_positioned(*feature);
    // While a sketch is being created, a result of 0 here means that there is nothing left to
    // position, so the menu is not opened.
    if (sketch && creating && rpo_ask_constrained(*feature) == 0) {
        mtMessage(nat110("Positioning"), {nat110("Sketch position is fully specified.")});
        *response = RESPONSE_BACK;
        return;
    }
    // The global feature record and the current target are changed below for the menu. The
    // destructor puts them back on every return from here on, the one after an error included.
    // They are held as tags, so they are looked up afresh at the end.
    const struct Former {
        tag_t feature = OM_ask_object_tag(FREC_ask_global_feature_record()), body = BREF_ask_current_target();
        ~Former() {
            FREC_set_global_feature_record(TAG_ask<FEATURE_RECORD>(feature));
            BREF_set_current_target(body);
        }
    } former;
    auto* positioned = static_cast<MODL_feature*>(*feature);
    // If no body is found, the current target stays as it was.
    if (const tag_t body = sketch ? DATUM_ask_top_target_of_frec(*feature) : OM_ask_object_tag(positioned->GetBody()))
        BREF_set_current_target(body);
    const int count = count_rpo_dim(*feature);
    FREC_set_global_feature_record(*feature);
    double matrix[9] = {}, origin[3] = {};
    // Without a plane the matrix and the origin go to the menu as zeros.
    if (const auto plane = RPO_ask_plane(positioned)) {
        const MODL_place_s place = RPO_ask_coming_place(positioned);
        const Zelt::Vec3 axes[] = {plane->x, plane->y, plane->z, (*plane)({place.x, place.y})};
        // The matrix is stored by rows: x takes elements 0 to 2, y 3 to 5 and z 6 to 8. The fourth
        // vector, the coming place carried onto the plane, goes to origin.
        for (int i = 0; i < 4; ++i) {
            double* row = i < 3 ? matrix + 3 * i : origin;
            row[0] = axes[i].x;
            row[1] = axes[i].y;
            row[2] = axes[i].z;
        }
    }
    int error = 0;
    create_rpo_dim_menu(&creating, matrix, origin, response, &error);
    // An error leaves changed false, even if dimensions were made before it occurred.
    if (error) return report(error);
    *changed = count_rpo_dim(*feature) != count;
}

// ---- Picking dimensions ----
// Of the feature; RESPONSE_GIVEN, or what ended the pick.
static int pick_dimension(const char* text, const FEATURE_RECORD* feature, tag_t* dimension) {
    // Repeats until the user picks a dimension that positions this feature or ends the pick some
    // other way.
    while (true) {
        const C_MSG_PTR cue = C_MSG_make(text);
        const int options = GT_offer_ok;
        double point[3];
        int response = 0;
        b120();
        b123(RM_dimension);
        sel_ftn_select_no_menu(&cue, &options, &response, point, dimension);
        if (response != RESPONSE_GIVEN) return response;
        // The object picked on screen is traced to the dimension behind it, whose tag may be
        // another one. The caller gets that tag, and has to pass it to gt310 when it has finished
        // with it.
        const auto* picked = PART_ask_shown<RPO_dimension>(*dimension);
        if (picked && picked->GetPositioned() == feature) {
            gt310(*dimension);
            gt311(*dimension = picked->tag());
            return response;
        }
        // A dimension of another feature is refused with a message, and the user is asked again.
        report(RPO_not_of_feature);
        gt310(*dimension);
    }
}

// Gathers picks first and deletes them together when the user confirms, so until then a cancel
// leaves the model alone. Confirming with no picks just asks again. With remove_now the dimensions
// are deleted at once, otherwise they are logged for the next update.
void delete_rpo_dim_menu(FEATURE_RECORD** feature, bool remove_now, int* response, int* error) {
    *error = 0;
    std::vector<tag_t> picked;
    const auto unlight = [&] { gt310s(picked); };
    while (count_rpo_dim(*feature)) {
        show_rpo_position_status(*feature);
        tag_t dimension = NULL_TAG;
        *response = pick_dimension("Remove Positioning*Select positioning dimension to delete", *feature, &dimension);
        if (*response == RESPONSE_GIVEN) {
            // Picking the same dimension twice counts once, or it would be deleted twice.
            if (!std::ranges::count(picked, dimension)) picked.push_back(dimension);
        } else if (*response == RESPONSE_BACK) {
            // Each step back gives up the latest pick. With none left, it leaves the function with
            // RESPONSE_BACK.
            if (picked.empty()) return;
            gt310(picked.back());
            picked.pop_back();
        } else if (*response == RESPONSE_CANCEL) {
            return unlight();
        } else if (!picked.empty()) {
            // Done before deleting, while the tags still stand for existing objects.
            unlight();
            for (const tag_t one : picked)
                if (remove_now)
                    OM_delete_object(TAG_ask_pointer_of_tag(one));
                else
                    UPDATE_log_entity_to_delete(one);
            return;
        }
    }
}

// The response is set to cancel beforehand, so a feature without dimensions reports its error and
// ends the caller's menu.
void edit_rpo_dim_val(tag_t*, FEATURE_RECORD** feature, int* response) {
    *response = RESPONSE_CANCEL;
    const int count = count_rpo_dim(*feature);
    if (!count) return report(RPO_no_dimensions);
    do {
        // A single dimension is taken without asking. With several, this is only a starting value
        // that the pick replaces.
        tag_t tag = RPO_ask_dimensions(*feature).front()->tag();
        if (count == 1)
            gt311(tag);
        else if (const int ended =
                     pick_dimension("Edit Positioning*Select positioning dimension to edit", *feature, &tag);
                 ended != RESPONSE_GIVEN) {
            *response = ended;
            // Whatever ended the pick goes to the caller as it is, so back and OK return to the
            // options menu and only a cancel closes it.
            return;
        }
        EXP_generic* expression = TAG_ask<RPO_dimension>(tag)->GetExpression();
        int error = 0;
        ask_rpo_dim_value(*feature, RPO_edit_value, false, tag, false, &expression, response, &error);
        // Matches the gt311 call made for this dimension, here or in pick_dimension, before the
        // next round begins. With several dimensions the user can edit one after another; a single
        // one is edited once.
        gt310(tag);
    } while (*response != RESPONSE_CANCEL && count > 1);
}
