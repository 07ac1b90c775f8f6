/*
 * Asks the user for points, either as the start, end and candidates of a chain through existing
 * points or as a list of positions given one by one. The questions sit in loops: Back at a later
 * question reopens an earlier one, while a response that ends the dialogue goes straight to the
 * caller. Results are written into the caller's request or list as they come, so both can be
 * partly filled when the response is not a success. Candidates come from what the views show or
 * from an area, and a tag is kept once, in the order first met.
 */
#include "src/selection/point_methods.h"

#include <optional>
#include <set>

#include "corebase/scope.h"
#include "numerix/acom.h"
#include "numerix/eq.h"
#include "qdutilsint/legacy/points.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "sheetwork/dwg.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/gestures/gt_position.h"
#include "widgetry/selection/sel_area.h"
#include "widgetry/session/interlocks.h"

using QDS::Math::Point3;

static const std::string title = "Specify Points";
static C_MSG_PTR cue(const char* prompt) { return C_MSG_make(title + "*" + prompt); }

namespace {
class UndoButton {  // is as it was again when this is gone
public:
    UndoButton() = default;
    ~UndoButton() { set_locked(m_was_locked); }
    // A copy would put the state back a second time, perhaps after someone else had changed it.
    UndoButton(const UndoButton&) = delete;

    // Const because it changes the session's button and not the remembered state, so a const guard
    // can still switch it.
    void set_locked(bool locked) const {
        if (locked)
            lock_undo_button();
        else
            unlock_undo_button();
    }

private:
    // Read while the guard is built, so the guard must exist before the first call of set_locked.
    const bool m_was_locked = is_undo_button_locked();
};
}  // namespace

// ---- Existing points ----
static int pick_point(const char* prompt, tag_t* point) {
    b120();
    b123(RM_point);
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    const C_MSG_PTR message = cue(prompt);
    int options = 0, response;
    b100(&message, &options, &response, point);
    if (response != RESPONSE_GIVEN) return response;
    // The two calls around the assignment can get different tags: gt310 the one that was picked,
    // gt311 the one that replaces it. Moving either across the assignment would hand it the wrong
    // tag.
    gt310(*point);
    *point = DSS_ask_object_at(DSS_locate(*point));  // as the candidates have it: in its component
    gt311(*point);
    return response;
}

// The vector keeps the order and the set only tells whether a tag was met before. Views that show
// A, B and then B, C give A, B, C.
static std::vector<tag_t> ask_all_points() {
    std::vector<tag_t> points;
    std::set<tag_t> known;
    for (const tag_t view : DSS_LYT_ask_views())
        for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(view)) {
            if (shown.object->GetEntityKind().type != RM_point) continue;
            // Resolved by component and object as in pick_point, so that a picked start or end can
            // be found among the candidates by its tag.
            const tag_t point = DSS_ask_object_at({shown.component, shown.object->tag()});
            // The layer is tested first, so a point on a layer that is not selectable never enters
            // the set.
            if (DSS_is_on_selectable_layer(point) && known.insert(point).second) points.push_back(point);
        }
    return points;
}

int SEL__ask_chain_from_all(SEL__chain_request_s* request) {
    const UndoButton undo;
    for (;;) {
        // Needed on each round, since Back from the end point arrives here with the button locked.
        undo.set_locked(false);
        int response = pick_point("Select start point", &request->start);
        if (response < RESPONSE_GIVEN) return response;
        undo.set_locked(true);
        response = pick_point("Select end point", &request->end);
        // Runs before the response is looked at, because the start went to gt311 in pick_point and
        // Back will ask for another.
        gt310s({request->start, request->end});
        if (response >= RESPONSE_GIVEN) request->candidates = ask_all_points();
        if (response != RESPONSE_BACK) return response;
    }
}

// ---- Areas ----
static int ask_rectangle(std::optional<SEL_area_s>* area) {
    const C_MSG_PTR message = cue("Specify chaining rectangle, indicate corner");
    // Back at the second corner asks for the first again. The area is set only when both are
    // given, and takes its view from the first.
    for (;;) {
        const GT_position_s first = gt131(message, 0);
        if (first.response != RESPONSE_GIVEN) return first.response;
        const GT_position_s second = gt139(message, 0, GT_rectangle_band, first.point);
        if (second.response == RESPONSE_GIVEN) *area = SEL_area_s::box(first.view, first.point, second.point);
        if (second.response != RESPONSE_BACK) return second.response;
    }
}

static void draw_edges(const std::vector<Point3>& vertices) {  // in place of the last
    // Made on the first call and shared by all later ones, which is how a call can delete what an
    // earlier one drew.
    static const int edges = DSS_TEMP_new_label();
    DSS_TEMP_delete_by_label(edges);
    const DSS_TEMP_label label(edges);
    // A single vertex or none draws nothing, so an empty list serves to erase.
    if (vertices.size() > 1) DSS_TEMP_display_polyline(vertices);
}

// Those after the first. OK when they are complete; Back to begin again.
static int ask_vertices(const C_MSG_PTR& message, std::vector<Point3>& vertices) {
    constexpr std::size_t most_vertices = 79;
    // The redraw is the loop's own step, so it also follows each continue. Only one vertex can be
    // taken back in a row: with A, B, C the first Back drops C and a second one returns
    // RESPONSE_BACK, unless a position was given in between.
    for (bool went_back = false;; draw_edges(vertices)) {
        // Reads the last vertex, so the caller must pass a list that already holds the first.
        const GT_position_s next = gt139(message, GT_offer_ok, GT_line_band, vertices.back());
        if (next.response == RESPONSE_BACK && !went_back && vertices.size() > 1) {
            vertices.pop_back();
            went_back = true;
            continue;
        }
        if (next.response != RESPONSE_GIVEN) return next.response;
        went_back = false;
        if (h302(next.point, vertices.back())) continue;
        // With 79 vertices held, a further one is not stored but ends the polygon as OK would. The
        // closing vertex added by ask_polygon can bring the list to 80.
        if (vertices.size() == most_vertices) return RESPONSE_OK;
        vertices.push_back(next.point);
    }
}

static int ask_polygon(std::optional<SEL_area_s>* area) {
    const C_MSG_PTR message = cue("Specify chaining polygon, indicate vertex");
    for (;;) {
        const GT_position_s first = gt131(message, 0);
        if (first.response != RESPONSE_GIVEN) return first.response;
        std::vector vertices{first.point};
        const int response = ask_vertices(message, vertices);
        draw_edges({});
        if (response == RESPONSE_BACK) continue;
        if (response != RESPONSE_OK) return response;
        if (vertices.size() < 2) {
            mtMessage(title, {"Invalid polygon ", "Three vertices needed"});
            continue;
        }
        // Closes the outline: A, B, C becomes A, B, C, A, while a list that already ends at A
        // stays as it is.
        if (!h302(vertices.back(), first.point)) vertices.push_back(first.point);
        draw_edges(vertices);  // until the chain is chosen
        area->emplace(first.view, vertices);
        // The OK that ended the vertices is turned into RESPONSE_GIVEN, so that ask_chain_in_area
        // can treat both kinds of area alike.
        return RESPONSE_GIVEN;
    }
}

// ---- Chains in them ----
static std::vector<tag_t> ask_points_in(const SEL_area_s& area) {
    std::vector areas{area};
    // Only an area drawn in the sheet's own view is carried over to the member views. One drawn in
    // a member view is searched there alone.
    if (const tag_t sheet = DWG_ask_drawing_of_view(area.view()); sheet && DWG_ask_drawing_view(sheet) == area.view())
        for (const tag_t member : DWG_ask_views_of_drawing(sheet)) areas.push_back(area.seen_through(member));
    std::vector<tag_t> points;
    std::set<tag_t> known;
    for (const SEL_area_s& one : areas)
        for (const SEL_selected_object_s& point : SEL_ask_objects_in_area(one, {{RM_point}}))
            if (DSS_is_on_selectable_layer(point.tag) && known.insert(point.tag).second) points.push_back(point.tag);
    return points;
}

static int pick_ends(SEL__chain_request_s* request) {
    for (;;) {
        int response = pick_point("Select start point", &request->start);
        if (response < RESPONSE_GIVEN) return response;
        gt502(SEL__read_point(request->start).at);
        // The comparison is reached only when an end was given, so Back and the like leave this
        // loop at once.
        while ((response = pick_point("Select end point", &request->end)) >= RESPONSE_GIVEN &&
               request->end == request->start)
            mtMessage(title, {"End cannot equal start"});
        gt310s({request->start, request->end});  // they need not be candidates
        if (response != RESPONSE_BACK) return response;
        // The start and end just passed to gt310s may be candidates too, so the whole set goes to
        // gt311s again before the next start is asked for.
        gt311s(request->candidates);
    }
}

static int ask_chain_in_area(int (*ask_area)(std::optional<SEL_area_s>*), SEL__chain_request_s* request) {
    for (;;) {
        std::optional<SEL_area_s> area;
        // The area is read below without a test, so a function passed in must fill it before it
        // answers RESPONSE_GIVEN.
        if (const int response = ask_area(&area); response < RESPONSE_GIVEN) return response;
        *request = {.candidates = ask_points_in(*area)};
        if (request->candidates.empty()) {
            mtMessage(title, {"No points selected"});
            continue;
        }
        gt311s(request->candidates);
        const int response = pick_ends(request);
        gt310s(request->candidates);
        if (response != RESPONSE_BACK) return response;
    }
}
int SEL__ask_chain_in_rectangle(SEL__chain_request_s* request) { return ask_chain_in_area(ask_rectangle, request); }
int SEL__ask_chain_in_polygon(SEL__chain_request_s* request) {
    // ask_polygon leaves its closed outline on display, and this removes it on every way out.
    const QDS::AtEnd erased([] { draw_edges({}); });
    return ask_chain_in_area(ask_polygon, request);
}

// ---- Points one by one ----
// With the other methods, and with an offset, the same point again is how the user says that it was the last.
static bool rejects_equal_points(int method_word) {
    constexpr int byte_values = 256, cursor = 1, first_on_objects = 4;
    // Only the low byte counts: 260 gives 4 and 257 gives 1, which both reject equal points when
    // no offset is set, while 258 gives 2, which does not.
    const int method = method_word % byte_values;
    return (method == cursor || method >= first_on_objects) && acom.offset_method < 1;
}

int SEL__construct_points(int* method, SEL__points* points) {
    constexpr int yes = RESPONSE_GIVEN, no = yes + 1;
    const UndoButton undo;
    for (;;) {
        // The list may already hold points on entry, and numbering then goes on from them.
        undo.set_locked(!points->empty());
        const C_MSG_PTR prompt = nledit("Specify point %I", static_cast<int>(points->size()) + 1);
        const int options = points->empty() ? 0 : B401_point_is_optional;
        int response;
        double xyz[3] = {};
        b401(&prompt, method, &options, &response, xyz);
        const Point3 given{xyz[0], xyz[1], xyz[2]};

        // Back removes the last point while there is one. With an empty list it falls to the next
        // branch and leaves.
        if (response == RESPONSE_BACK && !points->empty()) {
            points->pop_back();
        } else if (response != RESPONSE_OK && response != RESPONSE_GIVEN) {
            return response;
        } else if (response == RESPONSE_GIVEN && (points->empty() || !h302(given, points->back().at))) {
            points->push_back({given});
        } else if (response == RESPONSE_GIVEN && rejects_equal_points(*method)) {
            mtMessage(title, {"Equal points", "Last point rejected"});
        } else {
            // Reached by OK, or by a repeated point that rejects_equal_points lets through. Yes
            // returns RESPONSE_OK, No and Back go on collecting, and other responses leave with
            // the points still in the list.
            gt101(cue("Done specifying points?"), C_MSG_make_menu("Yes*No*"), 0, 0, &response);
            if (response != no && response != RESPONSE_BACK) return response == yes ? RESPONSE_OK : response;
        }
    }
}
