/*
 * Reads typed words as objects, places, numbers and views, and makes the gestures that stand for
 * them in the graphics window. A Sentence moves m_at forward through its words; the optional
 * readers leave it where it was when they return nothing, while the others throw a refusal that
 * the user can read. What is picked or pointed at comes first, and manner() last, since it reads
 * up to the end and refuses leftovers. The Manner then turns a place or an object into a gesture
 * for its view, which deliver() hands to the selection.
 */
#include "application/window/sentence.h"

#include <algorithm>
#include <cmath>

#include "application/console/shapes.h"
#include "corebase/numbers.h"
#include "corebase/quote.h"
#include "featureops/position.h"
#include "modelaid/px.h"
#include "viewkit/disp_obj.h"
#include "viewkit/shown.h"
#include "widgetry/selection/sel_area.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_intent.h"
#include "widgetry/windows/layui.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Point3;

// SEL_deliver answers with a reason, or with an empty text when the gesture was taken. Throwing
// the reason spares callers a check.
void deliver(const SEL_gesture_s& gesture) {
    if (const std::string refusal = SEL_deliver(gesture); !refusal.empty()) throw UI_refused(refusal);
}

// ---- The manner ----
Point3 Manner::to_device(const Point3& point) const {
    return MAP_abs_to_vdc(DSS_VIEW_ask_active_vseq_of_tag(view), point);
}
void Manner::need_shown(const Place& place) const {
    // Null tags are skipped, and a place given by bare coordinates names no object that could be
    // hidden.
    for (const tag_t object : place.snap.objects)
        if (object && !DSS_VIEW_shows(view, object)) throw UI_refused(OM_ask_user_name(object) + ": it is not shown.");
}
SEL_gesture_s Manner::gesture(int code, const Place& place) const {
    need_shown(place);
    const Point3 position = to_device(place.point);
    SEL_gesture_s made{code, DSS_VIEW_ask_active_vseq_of_tag(view), position, position, modifier};
    made.snap = place.snap;
    // The snap was found without regard to this view, so its view and position are overwritten to
    // agree with the gesture's own.
    made.snap.vseq = made.vseq;
    made.snap.position = position;
    return made;
}
// Handles are display objects and have their own record of where they are shown; everything else
// is asked of the view.
static bool shows(tag_t view, const SEL_selected_object_s& object) {
    return object.type == RM_display_object ? DISP_OBJ_is_shown(object.tag, view) : DSS_VIEW_shows(view, object.tag);
}
SEL_gesture_s Manner::gesture(int code, SEL_selected_object_s object) const {
    // Where the user named no view, the first one of the layout that shows the object takes the
    // gesture. The new Manner counts as named, so this goes only one level deep. If no view shows
    // it, the code goes on with the present one.
    if (!view_is_named && !DSS_LYT_is_drawing() && !shows(view, object))
        for (const tag_t other : DSS_LYT_ask_views())
            if (shows(other, object)) return Manner{other, modifier, true}.gesture(code, object);
    object.view = view;
    if (object.type == RM_display_object) {
        if (!DISP_OBJ_is_shown(object.tag, view))
            throw UI_refused(OM_ask_user_name(object.tag) + " is not in that view.");
        // The location of a handle is asked for each view, so it replaces the point that the
        // object came with.
        object.point = DISP_OBJ_ask_location_for_handle(object.tag, view);
    }
    SEL_gesture_s made = gesture(code, Place{object.point});
    made.object = object;
    return made;
}

std::optional<tag_t> Sentence::take_view() {
    if (!take("in")) return {};
    UI_names<tag_t> views("view", "\"window\" lists those that are shown.");
    for (const tag_t view : DSS_VIEW_ask_list_of_views()) views.add(OM_ask_user_name(view), view);
    // The name of a view may have several words; the length says how many to pass.
    const auto [view, length] = views.take(m_words, m_at);
    m_at += length;
    return view;
}

Manner Sentence::manner() {
    Manner manner{DSS_VIEW_ask_work_view()};
    if (!manner.view) throw UI_refused("No part is displayed.");
    // Keys and views may come in either order. Keys add up, as in "with shift and control", while
    // a later view replaces an earlier one.
    while (m_at < m_words.words().size()) {
        if (take("with")) {
            UI_names<int> keys("key", "There are shift, control and alt.");
            keys.add("shift", GIT_shift);
            keys.add("control", GIT_control);
            keys.add("alt", GIT_alt);
            do {
                manner.modifier |= keys.take(m_words, m_at).thing;
                ++m_at;
            } while (take("and"));
        } else if (const auto view = take_view()) {
            manner.view = *view;
            manner.view_is_named = true;
        } else {
            // Words are left here, so this throws; the loop can't go round without moving on.
            end();
        }
    }
    // Checked after the loop, because a view that was named may belong to another window than the
    // work view.
    if (!LAYUI_ask_window(DSS_VIEW_ask_window_for_view(manner.view))->takes_gestures)
        throw UI_refused("That window is only to look at; \"window 1\" goes to the main one.");
    return manner;
}

// ---- Words and numbers ----
std::string Sentence::next_word() const { return m_at < m_words.words().size() ? m_words.words()[m_at] : ""; }

// Answers how many words matched, or 0 unless all did: before "start of edge 3", "start of" gives
// 2. Quoted words don't match, so that a name may be quoted to keep it from being read as a
// keyword. Only the typed words are folded; the wanted ones are compared as they come.
std::size_t Sentence::match(const std::string& words) const {
    const UI_words wanted(words);
    std::size_t at = m_at;
    for (const std::string& word : wanted.words()) {
        if (at == m_words.words().size() || m_words.is_quoted(at) || UI_fold(m_words.words()[at]) != word) return 0;
        ++at;
    }
    return at - m_at;
}
bool Sentence::take(const std::string& words) {
    const std::size_t length = match(words);
    m_at += length;
    return length;
}
void Sentence::expect(const std::string& words) {
    if (take(words)) return;
    throw UI_misphrased(STR_quote(words) + " is missing" +
                        (next_word().empty() ? "" : " before " + STR_quote(next_word())) + ".");
}
void Sentence::end() const {
    if (m_at < m_words.words().size()) throw UI_misphrased(STR_quote(m_words.after(m_at)) + " is too much.");
}
// An unquoted "with" or "in" begins the manner, so what is picked or pointed at ends before it.
bool Sentence::has_more() const { return m_at < m_words.words().size() && !match("with") && !match("in"); }

static std::optional<double> read_number(std::string_view text) {
    constexpr double end_of_the_world = 1e6;
    const std::optional value = STR_read_number<double>(text);
    // The limit holds for both signs and includes the million itself. A NaN fails the comparison
    // and is refused too.
    return value && std::abs(*value) <= end_of_the_world ? value : std::nullopt;
}
double Sentence::number() {
    const auto value = read_number(next_word());
    if (!value)
        throw UI_misphrased(next_word().empty() ? "A number is missing."
                                                : STR_quote(next_word()) + " is no number up to a million.");
    ++m_at;
    return *value;
}

Point3 Sentence::point() {
    const std::string word = next_word();
    if (word.empty()) throw UI_misphrased("A place is missing, such as 10,20,0.");
    // The outermost commas are sought: with one comma or none both searches agree, and the word is
    // refused. "1,2,3,4" hands "2,3" to read_number as its middle number.
    const std::size_t first = word.find(','), last = word.rfind(',');
    if (first != last) {
        const auto x = read_number(word.substr(0, first)), y = read_number(word.substr(first + 1, last - first - 1)),
                   z = read_number(word.substr(last + 1));
        ++m_at;
        if (x && y && z) return {*x, *y, *z};
    }
    throw UI_refused(STR_quote(word) + " is no place. Write three numbers up to a million without blanks: 10,20,0.");
}

// ---- Objects ----
static bool looks_like_coordinates(const std::string& word) {
    // Looser than point(): "5" or "-3,x" passes here, so that point() can explain how a place is
    // written.
    return word.find(',') != word.npos ||
           (!word.empty() && std::string_view("-.0123456789").find(word[0]) != word.npos);
}

// By shape and number, or by as much of its type name as tells it from the others.
std::optional<tag_t> Sentence::take_handle(const std::vector<tag_t>& among) {
    std::vector<tag_t> best;
    std::size_t most = 0;
    for (const tag_t handle : among) {
        const auto is_shown = [handle](tag_t view) { return DISP_OBJ_is_shown(handle, view); };
        // A handle that no view shows can't be meant, and would only make names ambiguous.
        if (std::ranges::none_of(DSS_VIEW_ask_list_of_views(), is_shown)) continue;
        std::size_t length = match(OM_ask_user_name(handle));
        std::string beginning;
        const UI_words type_name(UI_fold(DISP_OBJ_ask_type_name(handle)));
        // The type name is tried word by word from its beginning, and the longest part that
        // matches counts. Of a type with three words, the first two typed give 2.
        for (const std::string& word : type_name.words()) length = std::max(length, match(beginning += " " + word));
        // A longer match throws out all shorter ones; equal ones gather and are refused below as
        // ambiguous.
        if (length > most) best.clear();
        most = std::max(most, length);
        if (length && length == most) best.push_back(handle);
    }
    if (best.empty()) return {};
    // An object whose name takes more words wins over the handle; at equal length the handle does.
    // This comes before the check for ambiguity, which doesn't matter if an object was meant.
    if (const auto object = match_object(m_words, m_at); object && object->length > most) return {};
    if (best.size() > 1) throw UI_refused("That may mean " + list_names(best) + ".");
    m_at += most;
    return best.front();
}

// A divided face goes by its own name too, where a place follows: the piece that is nearest to it is meant.
std::optional<tag_t> Sentence::take_piece() {
    const std::vector<std::string>& words = m_words.words();
    const auto place_follows = [&](std::size_t at) {
        return at + 1 < words.size() && UI_fold(words[at]) == "at" && looks_like_coordinates(words[at + 1]);
    };
    // Keeps its value between calls: m_at moves forward, so words that were searched for a place
    // needn't be searched again. object() uses it too, to cut off the place.
    m_next_place = std::max(m_next_place, m_at);
    while (m_next_place < words.size() && !place_follows(m_next_place)) ++m_next_place;
    const std::size_t end = m_next_place;
    if (end == words.size()) return {};
    // A name that reaches up to the "at" or beyond is complete as it stands, and needs no piece.
    if (const auto object = match_object(m_words, m_at); object && object->length >= end - m_at) return {};

    std::string beginning;  // of the names of its pieces
    for (std::size_t at = m_at; at < end; ++at) beginning += words[at] + " ";
    // For "face 12 at 10,20,0" this is "face 12 at ", and the pieces are those whose folded names
    // begin so.
    beginning = UI_fold(beginning + "at ");
    std::vector<tag_t> pieces;
    name_objects(m_words.all()).names_of([&](tag_t tag) {
        if (UI_fold(OM_ask_user_name(tag)).starts_with(beginning)) pieces.push_back(tag);
        // Nothing is accepted as a match; the walk over the names only serves to collect the
        // pieces.
        return false;
    });
    if (pieces.empty()) return {};

    m_at = end + 1;
    const Point3 place = point();
    // Back to the "at", which is not used up: picked() reads the place again as the point of the
    // pick.
    m_at = end;
    // The distance is that to the nearest point of the piece. Of equally near pieces the first is
    // taken.
    return std::ranges::min(pieces, {}, [&](tag_t piece) {
        Point3 nearest = place;
        pxclpt_xfrm(place, piece, nullptr, &nearest);
        return VEC3_mag(nearest - place);
    });
}

// Goes from the special to the general: handles, then pieces of a divided face, then any name.
// Only the last is held against the condition; handles and pieces are returned without asking it.
tag_t Sentence::object(const std::function<bool(const tag_t&)>& wanted) {
    if (!has_more()) throw UI_refused("An object is missing; \"objects\" lists what there is.");
    if (const auto handle = take_handle()) return *handle;
    if (const auto piece = take_piece()) return *piece;
    // Behind a name that isn't there, a place is no part of what was meant.
    const UI_words words = match_object(m_words, m_at) ? m_words : m_words.first(m_next_place);
    const auto [object, length] = take_object(words, m_at, wanted);
    m_at += length;
    // "objects" lists remarks behind the names, and its lines may be said as they are.
    if (next_word().starts_with('('))
        while (m_at < m_words.words().size() && !m_words.words()[m_at++].ends_with(')')) {}
    // The word that closes the remark is passed as well: after "hole 3 (not shown) with shift",
    // "with" is next. Without a closing bracket the rest of the sentence is passed.
    return object;
}

// What an object stands for where it is of no use itself: a feature for the single point, curve or datum that it makes,
// an expression for the dimension that it drives, while that is shown.
static tag_t ask_meant(tag_t object) {
    if (const auto* expression = TAG_ask<QDS::EXP_generic>(object)) {
        const QDS::RPO_dimension* dimension = RPO_ask_driven_by(expression);
        // Where nothing better is found, the object itself is returned here and below, so the
        // caller's own check decides about it.
        return dimension && !dimension->IsAsleep() ? dimension->tag() : object;
    }
    if (RM_ask_entity_type(object) != RM_feature) return object;
    const std::vector<QDS::RM_entity*> made = RM_ask_entities_of_feature(object);
    // With two or more results it would be open which is meant, so the feature stays.
    return made.size() == 1 ? made[0]->tag() : object;
}
tag_t Sentence::geometry() { return ask_meant(object()); }

// By the place in its line of a list: that of a bore is on the axis, where nothing lies.
static std::optional<SEL_selected_object_s> find_listed(QDUI_selection_s* selection, const Point3& place) {
    const tag_t view = DSS_VIEW_ask_work_view();
    // Places are compared as they are written, not as numbers, so a place copied from a list
    // matches despite its rounding.
    const std::string written = UI_write_place(place);
    for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(view))
        for (const QDS::RM_entity* piece : RM_ask_entities_of_body(shown.object->tag())) {
            if (!selection->filter.admits(SEL_make_selected_object(piece->tag()))) continue;
            SEL_selected_object_s object = SEL_make_selected_object(DSS_ask_object_at({shown.component, piece->tag()}));
            if (write_place_of(object.tag) != written) continue;
            object.view = view;
            // The place that was typed may lie off the object, so the pick gets a point on it
            // instead. View and point are set before the refusal is asked for.
            object.point = PX_ask_point_on(object.tag);
            if (SEL_ask_refusal(selection, &object).empty()) return object;
        }
    return {};
}

// What lies at a place, of all that the present selection takes.
static SEL_selected_object_s find_at(const Point3& place) {
    const SEL_receiver_s receiver = SEL_ask_receiver();
    if (!receiver.selection) throw UI_refused(UI_say_who_waits(receiver.dialog->title));
    auto found = SEL_ask_object_at(receiver.selection, place);
    // The search in the graphics comes first; the slower walk through all that is shown is only
    // for what it misses.
    if (!found) found = find_listed(receiver.selection, place);
    if (!found) throw UI_refused("Nothing that can be picked lies at " + UI_write_place(place) + ".");
    return *found;
}

bool can_be_picked(tag_t tag) {
    QDUI_selection_s* selection = SEL_ask_current_selection_context();
    SEL_selected_object_s object = SEL_make_selected_object(tag);
    // What the filter refuses may still stand for something that it takes, so that is judged
    // instead. Without a selection everything can be picked.
    if (selection && !selection->filter.admits(object)) object = SEL_ask_meant(selection, object);
    return !selection || SEL_ask_pick_refusal(selection, &object).empty();
}

SEL_selected_object_s Sentence::picked(const SEL_filter_s* filter) {
    // A name with a comma in it goes before a place.
    if (next_word().find(',') != std::string::npos && !match_object(m_words, m_at)) return find_at(point());
    // With a filter from the caller any object may be named, and is fitted to that filter below.
    // Otherwise names are tried with what the selection can take.
    SEL_selected_object_s picked = SEL_make_selected_object(filter ? object() : object(can_be_picked));
    QDUI_selection_s* selection = SEL_ask_current_selection_context();
    if (!filter && selection) filter = &selection->filter;
    // Replaced only if the filter refuses it, so a selection of features gets the feature and not
    // the curve that it makes. What the selection itself makes of the object is tried second.
    if (filter && !filter->admits(picked)) picked = SEL_make_selected_object(ask_meant(picked.tag));
    if (filter && selection && !filter->admits(picked)) picked = SEL_ask_meant(selection, picked);
    if (take("at")) {
        const Point3 wanted = picked.point = point();
        // What has no shape leaves it as it is. So does a coordinate system: its shape is the XY plane, without Z.
        if (picked.type != RM_csys) pxclpt_xfrm(wanted, picked.tag, nullptr, &picked.point);
        // Compared as written, so that a difference too small to be printed isn't reported.
        if (UI_write_place(wanted) != UI_write_place(picked.point))
            UI_print("The nearest place there is " + UI_write_place(picked.point) + ".");
    } else if (!PX_ask_placed(picked.tag).empty()) {
        picked.point = PX_ask_point_on(picked.tag);
        // An edge is meant in its middle. Where a face is meant, nobody has said.
        picked.from_list = picked.type == RM_solid && picked.subtype == RM_face;
    }
    return picked;
}

// ---- Places ----
static const struct {
    // Compared with folded words, so these have to be in lower case.
    const char* words;
    INFER_PT_type_e type;
    // Put behind the name of the object in a refusal, hence the blank in front and the full stop.
    const char* lack;
} snaps[] = {{"start of", INFER_PT_start, " has no start."},
             {"end of", INFER_PT_end, " has no end."},
             {"middle of", INFER_PT_middle, " is no curve."},
             {"centre of", INFER_PT_centre, " has no centre."},
             {"center of", INFER_PT_centre, " has no centre."},
             {"quadrant of", INFER_PT_quadrant, " has no quadrant point."},
             {"crossing of", INFER_PT_crossing, " does not cross that."},
             {"on", INFER_PT_on_curve, " is neither a curve nor a face."}};

// Only looks ahead. The name of a point gives false here, though place() takes it.
bool Sentence::at_place() const {
    return looks_like_coordinates(next_word()) ||
           std::ranges::any_of(snaps, [this](const auto& snap) { return match(snap.words); });
}

Place Sentence::place() {
    // With nothing left, or a "with" or "in" next, point() throws the refusal.
    if (!has_more() || looks_like_coordinates(next_word())) return {point()};
    for (const auto& [words, type, lack] : snaps) {
        // Once the words are taken, the rest of the body returns or throws, so no other kind of
        // snap is tried on what follows.
        if (!take(words)) continue;
        const tag_t first = geometry();
        if (type == INFER_PT_crossing) expect("and");
        const tag_t second = type == INFER_PT_crossing ? geometry() : NULL_TAG;
        if (type == INFER_PT_on_curve || type == INFER_PT_quadrant) expect(type == INFER_PT_quadrant ? "near" : "at");
        const bool helped = type == INFER_PT_on_curve || type == INFER_PT_quadrant || (second && take("near"));
        const Point3 near = helped ? point() : Point3();
        auto snap = INFER_PT_snap(type, first, near, second);
        // "on" may mean a curve or a face; the face is tried second.
        if (!snap && type == INFER_PT_on_curve) snap = INFER_PT_snap(INFER_PT_on_face, first, near);
        if (!snap && type == INFER_PT_centre)  // of a bore, say, which nothing can snap to
            if (const auto centre = ask_centre(first)) return {*centre, {.objects = {first}}};
        // Reached when the other attempts failed too, so the text can speak for all of them.
        if (!snap) throw UI_refused(OM_ask_user_name(first) + lack);
        return {snap->point, *snap};
    }
    const tag_t named = geometry();
    const auto snap = INFER_PT_snap(INFER_PT_existing, named);
    if (!snap) throw UI_refused(OM_ask_user_name(named) + " is no point; \"help click\" tells how to name a place.");
    return {snap->point, *snap};
}
