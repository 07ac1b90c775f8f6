// Smart objects: entities whose value a method computes from their parents, and computes again when these change.
// so_method.h tells how to write a method and how to make an object by it; so_values.h has the kinds of values.
//
// A new object is internal: nobody sees, names or picks it, it is saved only where something that is saved refers to
// it, and it goes with the last of its users. SO_set_internal makes it the user's. When one of the user's is deleted
// or loses its method, the system's expressions that only it has needed go, too.
// One that can't be computed any more keeps its last value and is out of date, and so is all that hangs on it.
#pragma once
#include <vector>

#include "corebase/archive.h"
#include "spacework/so_update_option.h"

enum SO_error_e {
    SO_wrong_parent = 641073,    // not the kind of object that the method needs
    SO_circular = 641074,        // it would be its own ancestor
    SO_parent_missing = 671387,  // deleted, suppressed or not loaded
    SO_parent_out_of_date = 674252,
    SO_degenerate = 1520003,  // equal points, parallel directions
    SO_off_the_geometry = 1520007,
    SO_no_intersection = 1520021,
};
bool SO_is_an_so_error(int code);
[[noreturn]] void SO_fail(int code);  // for methods: throws a QDS::Error::Exception, and logs nothing

// ---- Asking. An occurrence goes by what it shows. ----
bool SO_is_so(tag_t object);                       // it has a method; false for a fixed object
bool SO_is_an_ip_so(tag_t object);                 // a parent is in another part
std::vector<tag_t> SO_ask_parents(tag_t object);   // each once; null for one that is missing
std::vector<tag_t> SO_ask_children(tag_t object);  // the smart objects that have it as a parent, the oldest first
// As the user knows them: in place of internal objects stands what lies behind these. Each once.
std::vector<tag_t> SO_ask_known_parents(tag_t object);
std::vector<tag_t> SO_ask_known_children(tag_t object);
int SO_ask_error(tag_t object);  // why it is out of date, or 0
inline bool SO_is_out_of_date(tag_t object) { return SO_ask_error(object); }

SO_update_option_t SO_ask_update_option(tag_t object);  // SO_no_update for a fixed object
void SO_reset_update_after_modeling_option(tag_t object, SO_update_option_t option);
int SO_check_update_option(SO_update_option_t option, tag_t parent);  // 1: an object with the option may use it; or 0

// ---- Internal objects; RM_ask_condemned_state is true for them ----
bool SO_IsSoInternal(tag_t object);
void SO_set_internal(tag_t object, bool internal);
bool SO_set_hold_state(tag_t object, bool held);  // a held one outlives its users; answers the former state
void SO_delete_if_unused(tag_t object);           // if it is internal, not held, and nothing of a part refers to it
void SO_discard(tag_t object);                    // the same, with the expressions that were made for its numbers

// ---- Changing ----
void SO_delete_parms(tag_t object);  // it becomes fixed where it is
// The object keeps its tag, its looks and its children, and takes the value and the method (or none) of a new object of
// its kind and part, which is deleted. 0, or an error code with nothing changed. The children follow at the next
// update.
[[nodiscard]] int SO_redefine(tag_t object, tag_t definition);
