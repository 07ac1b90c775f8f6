/*
 * Asks for a plane or a line in one dialog, where a menu offers an object or an axis of the work
 * coordinate system. Picker filters the picks, keeps the latest and reduces the answer to a point
 * and a direction, first in displayed space and then in that of the work part. The public
 * functions make a transform or two points of it, and the numbered routines pass these on as plain
 * arrays.
 */
#include "shapeaid/pickers.h"

#include "corebase/l10n.h"
#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "occtree/as_shown.h"
#include "spacework/csystem.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/gestures/gt.h"
#include "widgetry/selection/sel.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;
using Math::Point3, Math::Transform, Math::Vector3;

namespace {

struct Ray {  // a point of a plane with its normal, or of a line with its direction
    Point3 point;
    Vector3 along;
};

class Picker {
public:
    Picker(Zelt::Kind kind, MT_rows choices, const char* what)
        : m_kind(kind), m_choices(std::move(choices)), m_what(what) {
        m_picks.filter = kind == Zelt::a_plane
                             ? SEL_filter_s{{RM_solid, RM_any_subtype, SEL_any_face}, {RM_datum_plane}}
                             : SEL_filter_s{{RM_solid, RM_any_subtype, SEL_any_edge}, {RM_line}, {RM_datum_axis}};
        // The filter goes by type and also lets curved faces and edges through, so the shape is
        // tested here.
        m_picks.filter_procedure = [this](SEL_selected_object_s* object, auto*) {
            return suits(object->tag) || SEL_refuse(m_kind == Zelt::a_plane ? "it is not flat" : "it is not straight");
        };
        m_picks.callback = [this](auto*, auto*) { keep_last(); };
    }
    // The callbacks hold this object's address, so a copy would have callbacks that act on the
    // first one.
    Picker(const Picker&) = delete;
    ~Picker() { SEL_free_list(&m_picks.selected); }

    // Only to be asked after MT_OK: with the object row chosen, is_complete has then seen to it
    // that there is a pick.
    tag_t ask_object() const { return m_choice ? NULL_TAG : m_picks.selected.back().tag; }
    int ask(const std::string& cue, const std::string& title, Ray* ray) {
        const bool is_plane = m_kind == Zelt::a_plane;
        const int response = mtDialogExtended(
            cue, title,
            {{MT_OPTION_MENU, "Type", &m_choice, m_choices},
             {MT_SELECTION, "Select Object", &m_picks, MT_shown_if([this] { return !m_choice; })},
             {MT_REAL, Part::Unit::NameWithOwnUnit(CONTEXT_ask_root_part(), MEASURE_LENGTH, "Distance"), &m_distance,
              MT_shown_if([=] { return is_plane; })},
             {MT_OK_CB, [this](auto*, auto*) { return is_complete(); }}});
        // The caller's ray is written only after OK, and keeps its value otherwise.
        if (response == MT_OK) *ray = in_work_part(ask_seen());
        return response;
    }

private:
    bool suits(tag_t object) const {
        // Goes by the shape as it is seen, and one that has no such form never suits.
        const auto form = Zelt::form(PX_ask_seen_shape(object));
        return form && form->kind == m_kind;
    }
    void keep_last() {
        // Drops the oldest picks until one is left: after A and then B, only B remains.
        while (m_picks.selected.size() > 1) {
            const tag_t former = m_picks.selected.front().tag;
            gt310(former);
            m_picks.selected.remove(former);
        }
    }
    bool is_complete() const {
        // An axis needs no pick, but row 0 does.
        if (m_choice || !m_picks.selected.empty()) return true;
        mtErrorDialog("Message", {m_what});
        return false;
    }

    Ray ask_seen() const {
        if (m_choice) {
            // Row 0 is the object, so rows 1 to 3 become indexes 0 to 2. Row 3 with a distance of
            // 10 gives a point 10 along ZC from the origin. A line has no distance field, so its
            // distance stays 0.
            const Vector3 axes[] = {wcs.axes.x, wcs.axes.y, wcs.axes.z}, &axis = axes[m_choice - 1];
            return {wcs.origin + m_distance * axis, axis};
        }
        const tag_t object = m_picks.selected.back().tag;
        // Read without a test, since suits has already found a form of the right kind in whatever
        // was picked.
        const Zelt::Frame at = Zelt::form(PX_ask_seen_shape(object))->at;
        Ray ray{Math::to_point(at.origin), Math::to_vector(at.z)};
        if (m_kind == Zelt::a_plane) {  // in the middle of the face, and out of its body
            const PLANE_value_s plane = DatumGetPlanarObjectData(PART_ask_shown<RM_entity>(object)->tag());
            // The plane's data are in the space of the object's own part, and this takes them to
            // where the object is seen.
            const Transform seen = PX_ask_seen_transform(object);
            ray = {seen(plane.origin), seen(plane.normal)};
        }
        // The distance needs a direction of length 1: with a length of 2, a distance of 10 would
        // shift the point by 20.
        VEC3_unitize(ray.along);
        return {ray.point + m_distance * ray.along, ray.along};
    }
    static Ray in_work_part(const Ray& seen) {
        Ray ray;
        // A point and a direction are converted by different calls, because only the point is
        // affected by where the spaces have their origins.
        CONTEXT_adjust_point(CONTEXT_displayed_space, seen.point, CONTEXT_work_space, ray.point);
        CONTEXT_adjust_direction(CONTEXT_displayed_space, seen.along, CONTEXT_work_space, ray.along);
        return ray;
    }

    const Zelt::Kind m_kind;
    const MT_rows m_choices;  // an object, then what goes with the X, Y and Z axes
    const char* const m_what;
    QDUI_selection_s m_picks;
    int m_choice = 0;
    double m_distance = 0;
};

// What stands on a plane follows only its own part, and not as another component shows that.
tag_t ask_followed(tag_t picked) {
    if (!picked) return NULL_TAG;
    // Looks for the work part's own object behind the pick. If its part is another one, the user
    // is told and gets a plane that follows nothing.
    const tag_t own = OCC_ask_own_of_work_part(picked);
    const auto* entity = TAG_ask<RM_entity>(own);
    if (entity && entity->GetPart()->tag() == CONTEXT_ask_work_part()) return own;
    mtStatusAreaImmediate(nat110("The plane stays where it is, since that object is outside of the work part."));
    return NULL_TAG;
}

}  // namespace

int UI_DPLANE_CONSTR_ask_plane(const std::string& cue, const std::string& title, Transform* plane, tag_t* object) {
    Ray ray;
    Picker picker(Zelt::a_plane, {"On Object", "YC-ZC Plane", "XC-ZC Plane", "XC-YC Plane"},
                  "Select a flat face or a datum plane.");
    const int response = picker.ask(cue, title, &ray);
    if (response != MT_OK) return response;
    *plane = {ray.point, PLANE_ask_matrix(ray.along)};
    // Asked only if the caller wants the object, so the message about an outside object doesn't
    // appear for others.
    if (object) *object = ask_followed(picker.ask_object());
    return response;
}

int UI_ask_line(const std::string& cue, const std::string& title, Point3* from, Point3* to) {
    Ray ray;
    Picker picker(Zelt::a_line, {"Along Object", "XC Axis", "YC Axis", "ZC Axis"},
                  "Select a line, a straight edge or a datum axis.");
    const int response = picker.ask(cue, title, &ray);
    // The second point lies one length of the direction from the first: (1,2,3) along (1,0,0)
    // gives (2,2,3).
    if (response == MT_OK) *from = ray.point, *to = ray.point + ray.along;
    return response;
}

// ---- The numbered routines ----
static void write(const Vector3& vector, double numbers[3]) {
    numbers[0] = vector.x, numbers[1] = vector.y, numbers[2] = vector.z;
}

void v7010(const C_MSG_PTR* cue, int* response, double matrix[9], double origin[3]) {
    Transform plane;
    const GT_cue_s texts = gt251(*cue);
    const bool is_given = UI_DPLANE_CONSTR_ask_plane(texts.cue, texts.title, &plane) == MT_OK;
    *response = is_given ? RESPONSE_OK : RESPONSE_CANCEL;
    // After a cancel only the response is set, and the caller's matrix and origin stay untouched.
    if (!is_given) return;
    const Vector3 rows[] = {plane.axes.x, plane.axes.y, plane.axes.z};
    // Writes the axes row by row: X fills 0 to 2, Y 3 to 5, and Z, the normal, 6 to 8.
    for (int i = 0; i < 3; ++i) write(rows[i], matrix + 3 * i);
    // Subtracting the zero point turns the origin into the vector that write takes.
    write(plane.origin - Point3(), origin);
}

void b500(const C_MSG_PTR* cue, int* response, double first[3], double second[3]) {
    Point3 from, to;
    const GT_cue_s texts = gt251(*cue);
    const bool is_given = UI_ask_line(texts.cue, texts.title, &from, &to) == MT_OK;
    *response = is_given ? RESPONSE_OK : RESPONSE_CANCEL;
    // As above, both points keep their old numbers unless the user gave a line.
    if (!is_given) return;
    write(from - Point3(), first);
    write(to - Point3(), second);
}
