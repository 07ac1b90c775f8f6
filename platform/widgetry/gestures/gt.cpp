/*
 * Builds the dialogs and marks of the numbered routines. A cue packs title, prompt and extra
 * action into one text; it is taken apart here, and the questions hand their items to one common
 * routine that runs the dialog and turns its result into a response. The marks are temporary
 * graphics, of which the arrow has its own label so that it can be replaced alone.
 */
#include "widgetry/gestures/gt.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_temp.h"
#include "widgetry/dialogs/mt.h"

using QDS::Math::Point3;

// ---- Cues ----
GT_cue_s gt251(const C_MSG_PTR& cue) {
    constexpr int most_parts = 3;
    std::vector<std::string> parts = C_MSG_ask_entries({most_parts, C_MSG_ask_text(cue)});
    // A cue may have fewer parts than three; the missing ones become empty texts, so the indices
    // below hold.
    parts.resize(most_parts);
    return {parts[0], parts[1], parts[2]};
}
// From "Move*Pick a point*Undo" and the prompt "Pick a line" comes "Move*Pick a line*Undo". The
// old action stays unless another is given, and without any the last star is left out.
C_MSG_PTR gt250(const C_MSG_PTR& cue, const C_MSG_PTR& prompt, const C_MSG_PTR& extra) {
    const GT_cue_s parts = gt251(cue);
    const std::string action = extra.count ? C_MSG_ask_text(extra) : parts.extra;
    return C_MSG_make(parts.title + "*" + C_MSG_ask_text(prompt) + (action.empty() ? "" : "*" + action));
}

// ---- Asking ----
static MT_item_s make_button(const std::string& label, int response) {
    return {MT_BUTTON, label,
            MT_on(MT_ACTIVATED, [response](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, response); })};
}

int GT_run_dialog(const C_MSG_PTR& cue, MT_items items, const std::vector<std::string>& entries, int first_response,
                  int options) {
    const GT_cue_s parts = gt251(cue);
    // Entries are numbered upwards: with a first response of 5, the second button answers 6.
    for (const std::string& entry : entries) items.push_back(make_button(entry, first_response++));
    if (options & GT_offer_extra && !parts.extra.empty()) items.push_back(make_button(parts.extra, RESPONSE_EXTRA));
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, (options & GT_offer_ok) != 0, 0, 1, 1));
    const int result = mtDialogExtended(nat110(parts.cue.c_str()), nat110(parts.title.c_str()), items);
    // Negative results come from the navigation buttons and are shifted by one distance. Results
    // from items pass unchanged, so an item must not end the dialog with a negative response.
    constexpr int shift = RESPONSE_OK - static_cast<int>(MT_OK);  // Back, Cancel and OK are in the same order
    return result < 0 ? result + shift : result;
}

void gt101(const C_MSG_PTR& cue, const C_MSG_PTR& menu, int default_entry, int options, int* response) {
    MT_items items;
    for (const std::string& entry : C_MSG_ask_entries(menu))
        items.push_back(make_button(entry, RESPONSE_GIVEN + static_cast<int>(items.size())));
    // Entries count from 1. A default outside the menu, such as 0, marks none.
    if (default_entry >= 1 && default_entry <= std::ssize(items)) items[default_entry - 1].tooltip = "usual choice";
    *response = GT_run_dialog(cue, items, {}, 0, options | GT_offer_ok);
}

void gt109(const C_MSG_PTR& cue, int most_characters, int options, int* response, std::string* text) {
    // The dialog edits a copy, so that the caller's text stays as it was unless OK is pressed.
    std::string entered = *text;
    const MT_items items{{MT_TEXT, "Text", &entered, MT_attribute(MT_MOST_CHARACTERS, most_characters)}};
    *response = GT_run_dialog(cue, items, {}, 0, options | GT_offer_ok);
    if (*response != RESPONSE_OK) return;
    *text = C_MSG_ask_text(C_MSG_make(entered));
    if (!text->empty()) *response = RESPONSE_GIVEN;
}

void gt118(const C_MSG_PTR& cue, const C_MSG_PTR& menu, double values[], int* response) {
    MT_items items;
    // Each field is bound to the next number of the caller, so the array needs at least one for
    // each entry.
    for (const std::string& entry : C_MSG_ask_entries(menu))
        items.emplace_back(MT_REAL, nat110(entry.c_str()), values++);
    *response = GT_run_dialog(cue, items, {}, 0, GT_offer_ok);
    if (*response == RESPONSE_OK) *response = RESPONSE_GIVEN;
}

void gt112(const C_MSG_PTR& message) { mtStatusAreaImmediate(nat110(C_MSG_ask_text(message).c_str())); }

// ---- Showing ----
void gt310(tag_t object) { DSS_HILT_unhighlight_object(object); }
void gt311(tag_t object) { DSS_HILT_highlight_object(object); }
void gt310s(const std::vector<tag_t>& objects) {
    for (const tag_t object : objects) gt310(object);
}
void gt311s(const std::vector<tag_t>& objects) {
    for (const tag_t object : objects) gt311(object);
}
void gt316(tag_t dimension) {
    // The highlight goes first, while the object still exists.
    gt310(dimension);
    UPDATE_log_entity_to_delete(dimension);
    if (const int error = UPDATE_do_delete_no_update()) gt112(C_MSG_make(ERROR_decode(error)));
}
void gt319() { DSS_TEMP_erase(); }

void gt502(const Point3& point) {
    Point3 seen;
    CONTEXT_adjust_point(CONTEXT_work_space, point, CONTEXT_displayed_space, seen);
    gt502_adjust(seen);
}
void gt502_adjust(const Point3& point) {
    constexpr int asterisk = 3;
    DSS_TEMP_display_markers({point}, asterisk);
}

static int ask_arrow_label() {
    static const int label = DSS_TEMP_new_label();
    return label;
}
// The last arrow is erased first, so there is at most one. The label covers just this cone and
// leaves other temporary graphics out of b609.
void b601(const Point3& at, const QDS::Math::Vector3& vector) {
    b609();
    const DSS_TEMP_label label(ask_arrow_label());
    DSS_TEMP_display_cone_head(at, vector, {});
}
void b609() { DSS_TEMP_delete_by_label(ask_arrow_label()); }
