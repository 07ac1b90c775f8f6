// The menus, prompts and marks of the numbered routines. Responses and cues: corebase/c_msg.h.
#pragma once
#include "corebase/c_msg.h"
#include "corebase/om.h"
#include "numerix/vec3.h"
#include "widgetry/dialogs/mt_item.h"

// ---- Cues ----
struct GT_cue_s {
    std::string title{}, cue{}, extra{};
};
GT_cue_s gt251(const C_MSG_PTR& cue);
// The cue's title with another prompt, and with another extra action if one is given.
C_MSG_PTR gt250(const C_MSG_PTR& cue, const C_MSG_PTR& prompt, const C_MSG_PTR& extra = {});

// ---- Asking ----
enum GT_option_e {
    GT_offer_extra = 0x2,  // the cue's extra action
    GT_offer_ok = 0x4,
    GT_no_name_field = 0x20,  // of a pick
    GT_has_menu = 0x40,
    GT_existing_mask = 0x100,  // a name stands only for objects of the types that are enabled
    GT_hidden_by_name = 0x400  // a name also stands for objects that can't be picked in the window
};
// A menu whose first entry answers RESPONSE_GIVEN. OK is always offered; the default entry is only marked.
void gt101(const C_MSG_PTR& cue, const C_MSG_PTR& menu, int default_entry, int options, int* response);
// A text of at most so many characters, which starts as it is given. OK answers RESPONSE_GIVEN, or RESPONSE_OK when the
// text is empty; no other response changes the text.
void gt109(const C_MSG_PTR& cue, int most_characters, int options, int* response, std::string* text);
// A number for each entry of the menu, which start as they are given. OK answers RESPONSE_GIVEN.
void gt118(const C_MSG_PTR& cue, const C_MSG_PTR& menu, double values[], int* response);
void gt112(const C_MSG_PTR& message);  // an error, in the status area

// What these have in common: the items, then the entries and the extra action as buttons. Items end it with a response.
int GT_run_dialog(const C_MSG_PTR& cue, MT_items items, const std::vector<std::string>& entries, int first_response,
                  int options);

// ---- Showing ----
void gt310(tag_t object);  // unhighlights
void gt311(tag_t object);  // highlights
void gt310s(const std::vector<tag_t>& objects);
void gt311s(const std::vector<tag_t>& objects);
void gt316(tag_t dimension);                                               // deletes it
void gt319();                                                              // erases temporary graphics
void gt502(const QDS::Math::Point3& point);                                // a temporary marker, in the work part
void gt502_adjust(const QDS::Math::Point3& point);                         // in the displayed part
void b601(const QDS::Math::Point3& at, const QDS::Math::Vector3& vector);  // a temporary arrow, in place of the last
void b609();                                                               // erases it
