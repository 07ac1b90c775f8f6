// How the numbered routines pick: they enable types in one common mask, and then ask for one object at a time.
#pragma once
#include "widgetry/gestures/gt.h"
#include "widgetry/selection/sel.h"

// ---- The mask ----
enum { SEL_group_of_curves = 9 };                      // for b124
enum { SEL_indicated = 11, SEL_extra_surfaces = 86 };  // for b1271, beside those of SEL_subtype_e

void b120();           // admits nothing
void b123(int type);   // adds an entity type; that of solids stands for bodies
void b124(int group);  // admits only this group of types
void b126();           // admits all that stands by itself in a part
void b1271(int code);  // adds a kind
void b1261(int code);  // adds its pieces too: faces and edges
void SEL_load_filter_from_common(SEL_filter_s* filter);

class SEL_saved_mask {  // the present one holds again when this is gone
public:
    SEL_saved_mask() { SEL_load_filter_from_common(&m_before); }
    ~SEL_saved_mask();
    SEL_saved_mask(const SEL_saved_mask&) = delete;

private:
    SEL_filter_s m_before;
};

// ---- Names ----
enum { AT_only_in_mask = 1, AT_also_hidden = 2 };
constexpr int AT_ask_search_flags(int options) {
    return (options & GT_existing_mask ? AT_only_in_mask : 0) | (options & GT_hidden_by_name ? AT_also_hidden : 0);
}
// The objects of the work part that the user gave this name, in any case of letters; the oldest first.
std::vector<tag_t> at111(const std::string& name, int flags);

// ---- Picks. What is picked is highlighted, and stays so. ----
struct SEL_pick_s {
    int response;
    SEL_selected_object_s object{};  // with RESPONSE_GIVEN
    bool by_name = false;
};
// One object of the mask, which the procedure may refuse. A name stands for the first object that may be picked.
SEL_pick_s gt1052(const C_MSG_PTR& cue, const std::vector<std::string>& menu, int options,
                  SEL_filter_procedure_t procedure = {});
// Any number of bodies, until OK. That answers RESPONSE_GIVEN when there are some.
int SEL_select_bodies(const C_MSG_PTR& cue, int options, std::vector<tag_t>* bodies);

double SEL_ask_ball_in_work_part();  // the diameter around the pointer within which things count as hit
// Whether the pick hits the point, as the work view shows them. Both are in the displayed part.
bool SEL_is_in_ball(const QDS::Math::Point3& point, const QDS::Math::Point3& pick);
