// The list of labels: adding to it, finding and changing one, and what its feature keeps of it.
#include "dlog_feedback.h"

#include <algorithm>

#include "corebase/numbers.h"
#include "dlog_measure_data.h"
#include "numerix/arrays.h"
#include "viewkit/dss_view.h"

using QDS::Math::Point3;
using QDS::Math::read_point;
using Label = DLOG__feedback_label_s;
using Kind = DLOG__label_kind;

DLOG__feedback_state_s& DLOG__feedback() {
    static auto& state = *new DLOG__feedback_state_s;
    return state;
}

// ---- Finding ----
bool DLOG__is_feedback_id_valid(int id) {
    return id >= DLOG__feedback().first_valid_id && id < DLOG__feedback().next_id;
}

template <class F> static Label* find(F suits) {
    auto& labels = DLOG__feedback().labels;
    const auto found = std::ranges::find_if(labels, suits);
    return found == labels.end() ? nullptr : &*found;
}

Label* DLOG__find_label(int id) {
    return DLOG__is_feedback_id_valid(id) ? find([id](const Label& label) { return label.id == id; }) : nullptr;
}

static Label* find_of_feature(const FEATURE_RECORD* feature) {
    if (!feature) return nullptr;
    return find([&](const Label& label) { return label.active && label.feature == feature->tag(); });
}

// An item of 0 is not compared.
static bool is_at(const Label& label, Kind kind, const std::vector<Point3>& points, unsigned item) {
    const auto is_same = [](const Point3& a, const Point3& b) { return VEC3_mag(a - b) <= VEC3_length_tolerance; };
    const Point3 own[] = {label.point1, label.point2, label.point3};
    return label.active && label.kind == kind && (!item || label.item == item) &&
           std::equal(points.begin(), points.end(), own, is_same);
}

// A measure needs a label of its own, or nothing would follow it or check its requirements.
static Label* find_to_share(Kind kind, const std::vector<Point3>& points, const FEATURE_RECORD* feature,
                            unsigned item = 0) {
    return feature ? nullptr : find([&](const Label& label) { return is_at(label, kind, points, item); });
}

bool DLOG__is_shown_alike(const Label& label) {
    return find([&](const Label& other) {
        return is_at(other, label.kind, {label.point1, label.point2, label.point3}, label.item);
    });
}

int DLOG_find_feature(const FEATURE_RECORD* feature) {
    DLOG__initialize_feedback();
    const Label* label = find_of_feature(feature);
    return label ? label->id : DLOG_no_label;
}

// ---- What the feature keeps: in its own part's space, whichever is displayed ----
static MEASURE_feedback_attributes_s carry(MEASURE_feedback_attributes_s attributes, CONTEXT_geometry_e from,
                                           CONTEXT_geometry_e to) {
    attributes.each_point([&](Point3& point) { CONTEXT_adjust_point(from, point, to, point); });
    return attributes;
}

static Point3 ask_measured_place(const Label& label) {
    if (label.kind == Kind::angle) return label.point2;
    const bool is_note = label.kind == Kind::text || label.kind == Kind::lines || label.kind == Kind::numbered;
    return is_note ? label.point1 : label.point1 + 0.5 * (label.point2 - label.point1);
}

void DLOG__store_label_attributes(Label& label) {
    auto* feature = TAG_ask<FEATURE_RECORD>(label.feature);
    if (!feature) return;
    label.measured_at = ask_measured_place(label);
    label.stored = carry(label, CONTEXT_displayed_space, CONTEXT_work_space);
    MEASURE_set_feedback_attributes(feature, *label.stored);
}

void DLOG__take_label_attributes(Label& label) {
    label.stored = MEASURE_ask_feedback_attributes(TAG_ask<FEATURE_RECORD>(label.feature));
    if (!label.stored) return DLOG__store_label_attributes(label);
    static_cast<MEASURE_feedback_attributes_s&>(label) =
        carry(*label.stored, CONTEXT_work_space, CONTEXT_displayed_space);
    const QDS::Math::Vector3 moved = ask_measured_place(label) - label.measured_at;
    for (Point3* point : {&label.leader_point, &label.label_point}) *point = *point + moved;
}

// ---- Adding ----
static void set_points(Label& label, const std::vector<Point3>& points) {
    Point3* const own[] = {&label.point1, &label.point2, &label.point3};
    for (std::size_t i = 0; i < points.size(); ++i) *own[i] = points[i];
}

// Laid out, and then put where its feature has it.
static Label& create(Kind kind, const std::string& text, const std::vector<Point3>& points,
                     const FEATURE_RECORD* feature, int sense = 0) {
    DLOG__feedback_state_s& state = DLOG__feedback();
    const int slot = state.widgets_enabled ? DLOG__find_free_widget_slot() : -1;
    Label& label = state.labels.emplace_front();
    label.id = state.next_id++;
    label.kind = kind;
    label.text = text;
    label.feature = OM_ask_object_tag(feature);
    label.sense = sense;
    label.look = state.defaults;
    label.status_box_colour = state.defaults.box_colour;
    label.status_text_colour = state.defaults.text_colour;
    label.view = DSS_VIEW_ask_work_view();
    label.context = CONTEXT_ask_user_root_part_context();
    label.widget_slot = slot;
    set_points(label, points);
    DLOG__lay_out_label(label);
    DLOG__take_label_attributes(label);
    if (feature)
        std::erase_if(state.lost_labels, [&](const auto& lost) { return lost.label.feature == label.feature; });
    return label;
}

// A feature has one label, whatever item that was made for. An edit may have made another kind of measure of it, which
// its label can't show: that one goes.
static Label* find_to_reuse(const FEATURE_RECORD* feature, std::initializer_list<Kind> kinds) {
    DLOG__initialize_feedback();
    Label* label = find_of_feature(feature);
    if (!label || std::ranges::count(kinds, label->kind)) return label;
    DLOG_remove_feedback(label->id, false);
    return nullptr;
}

static void set_text(Label& label, const std::string& text) {
    label.text = text;
    label.value.reset();
}

static void replace_angle(Label& label, const std::vector<Point3>& points, const std::string& text) {
    const Point3 former_vertex = label.point2;
    set_points(label, points);
    set_text(label, text);
    DLOG__lay_out_angle_anew(label, former_vertex);
}

int DLOG_measure_add_feedback(int sense, const double* p1, const double* p2, const double* p3, const char* text,
                              FEATURE_RECORD* feature, bool defer) {
    const std::vector points{read_point(p1), read_point(p2), read_point(p3)};
    if (Label* own = find_to_reuse(feature, {Kind::angle})) {
        own->sense = sense;
        replace_angle(*own, points, text);
        return own->id;
    }
    if (Label* same = find_to_share(Kind::angle, points, feature)) {
        if (std::exchange(same->sense, sense) == sense) return same->id;
        replace_angle(*same, points, text);
        DLOG__redraw_feedback_when_allowed();
        return same->id;
    }
    Label& label = create(Kind::angle, text, points, feature, sense);
    if (!defer) DLOG__show_label(label, true);
    return label.id;
}

static int add_dimension(Kind kind, const std::vector<Point3>& points, const std::string& text,
                         const FEATURE_RECORD* feature, bool defer, bool with_dimension_handle = true) {
    if (Label* own = find_to_reuse(feature, {Kind::linear, Kind::projected, Kind::radius, Kind::diameter})) {
        own->kind = kind;
        set_text(*own, text);
        set_points(*own, points);
        DLOG__follow_midpoint(*own);
        DLOG__redraw_feedback_when_allowed();
        return own->id;
    }
    if (const Label* same = find_to_share(kind, points, feature)) return same->id;
    Label& label = create(kind, text, points, feature);
    if (defer) return label.id;
    DLOG__show_label(label, with_dimension_handle);
    return label.id;
}

int DLOG_measure_add_feedback(int style, const double* p1, const double* p2, const char* text, FEATURE_RECORD* feature,
                              bool defer) {
    const Kind kind = style > 0 ? Kind::diameter : style < 0 ? Kind::radius : Kind::linear;
    return add_dimension(kind, {read_point(p1), read_point(p2)}, text, feature, defer);
}
int DLOG_measure_add_feedback(const double* p1, const double* p2, const double* p3, const char* text,
                              FEATURE_RECORD* feature, bool defer) {
    return add_dimension(Kind::projected, {read_point(p1), read_point(p2), read_point(p3)}, text, feature, defer);
}

static std::string write_distance(const Point3& from, const Point3& to) {
    using namespace QDS::Part::Unit;
    const tag_t part = CONTEXT_ask_work_part();
    const TypeRef unit = GetInfoType(part, MEASURE_LENGTH);
    const double value = Convert(GetBaseType(part, MEASURE_LENGTH), unit, VEC3_mag(to - from));
    return DLOG__write_result(value, false, GetLocalizedSymbol(unit)).to_locale();
}
int DLOG_measure_add_feedback(const double* p1, const double* p2) {
    const Point3 from = read_point(p1), to = read_point(p2);
    return add_dimension(Kind::linear, {from, to}, write_distance(from, to), nullptr, false, false);
}

namespace {
struct Note {  // what stands at a point
    Kind kind;
    std::string text{};
    std::vector<std::string> lines{};
    std::vector<Point3> numbered_points{};

    void put_into(Label& label) const {
        label.kind = kind;
        set_text(label, text);
        label.lines = lines;
        label.numbered_points = numbered_points;
    }
};
}  // namespace

static std::vector<std::string> pad(int count, const char* const* texts) {
    std::vector<std::string> lines(texts, texts + count);
    std::size_t longest = 0;
    for (const std::string& line : lines) longest = std::max(longest, line.size());
    for (std::string& line : lines) line.resize(longest, ' ');
    return lines;
}

static int add_note(const Note& note, const Point3& point, unsigned item, const FEATURE_RECORD* feature, bool defer) {
    Label* own = find_to_reuse(feature, {Kind::text, Kind::lines, Kind::numbered});
    if (Label* known = own ? own : item ? find_to_share(note.kind, {point}, feature, item) : nullptr) {
        for (Point3* one : {&known->label_point, &known->leader_point, &known->anchor, &known->midpoint})
            *one = *one + (point - known->point1);
        known->point1 = point;
        known->item = item;
        note.put_into(*known);
        if (!own) DLOG__redraw_feedback_when_allowed();
        return known->id;
    }
    Label& label = create(note.kind, "", {point, point, point}, feature);
    label.item = item;
    note.put_into(label);
    if (!defer) DLOG__show_label(label, false);
    return label.id;
}

int DLOG_measure_add_feedback(const double* point, unsigned int item, const char* text, FEATURE_RECORD* feature,
                              bool defer) {
    return add_note({Kind::text, text}, read_point(point), item, feature, defer);
}
int DLOG_measure_add_feedback(const double* point, unsigned int item, int line_count, const char* const* lines,
                              FEATURE_RECORD* feature, bool defer) {
    return add_note({Kind::lines, "", pad(line_count, lines)}, read_point(point), item, feature, defer);
}
int DLOG_measure_add_feedback(const double* point, unsigned int item, int point_count, const double* points,
                              int line_count, const char* const* lines, FEATURE_RECORD* feature, bool defer) {
    Note note{Kind::numbered, "", pad(line_count, lines)};
    for (int i = 0; i < point_count; ++i) note.numbered_points.push_back(read_point(points + 3 * i));
    return add_note(note, read_point(point), item, feature, defer);
}

int DLOG_measure_add_inspection_feedback(const double* point, unsigned int item, const char* const* texts, int colour) {
    DLOG__initialize_feedback();
    const Point3 at = read_point(point);
    Label& label = create(Kind::text, texts[3], {at, at, at}, nullptr);
    label.item = item;
    label.inspection = true;
    DLOG__create_label_widget(label);
    DLOG__fill_inspection_widget(label, texts, colour);
    DLOG__show_label(label, false);
    return label.id;
}

// ---- Changing ----
template <class F> static bool change(int id, F how, bool redraw = true) {
    Label* label = DLOG__find_label(id);
    if (!label) return false;
    how(*label);
    if (redraw) DLOG__redraw_feedback();
    return true;
}

bool DLOG_remove_feedback(int id, bool redraw) {
    const auto remove = [id](Label& label) {
        DLOG__release_widget_slot(label);
        DLOG__retire_label_handles(label);
        DLOG__feedback().labels.remove_if([id](const Label& one) { return one.id == id; });
    };
    return change(id, remove, redraw);
}

bool DLOG_measure_update_feedback(int id, FEATURE_RECORD* feature, bool redraw) {
    const auto tie = [feature](Label& label) {
        label.feature = OM_ask_object_tag(feature);
        DLOG__store_label_attributes(label);
    };
    return change(id, tie, redraw);
}

bool DLOG_set_feedback_attributes(int id, double text_size, int text_style, int line_colour, int text_colour,
                                  int box_colour) {
    DLOG__initialize_feedback();  // or it would read the preferences over these
    const MEASURE_label_look_s look{text_size, text_style, line_colour, text_colour, box_colour};
    if (id != DLOG_no_label) return change(id, [&](Label& label) { label.look = look; });
    DLOG__feedback().defaults = look;
    return true;
}

bool DLOG_ask_feedback_attributes(int id, double* text_size, int* text_style, int* line_colour, int* text_colour,
                                  int* box_colour) {
    DLOG__initialize_feedback();
    const Label* label = DLOG__find_label(id);
    const MEASURE_label_look_s& look = label ? label->look : DLOG__feedback().defaults;
    *text_size = look.text_size;
    *text_style = look.text_style;
    *line_colour = look.line_colour;
    *text_colour = look.text_colour;
    *box_colour = look.box_colour;
    return label;
}

void DLOG_ask_feedback_message_colours(int box_colours[3], int text_colours[3]) {
    DLOG__ask_status_colors(box_colours, text_colours);
}

bool DLOG_set_feedback_location(int id, const double* label_point, const double* leader_point) {
    return change(id, [&](Label& label) {
        if (leader_point) label.leader_point = read_point(leader_point);
        if (label_point && label.dimension_handle.object) label.label_point = read_point(label_point);
    });
}

bool DLOG_ask_leader_location(int id, double* point) {
    const Label* label = DLOG__find_label(id);
    if (label)
        std::ranges::copy(std::array{label->leader_point.x, label->leader_point.y, label->leader_point.z}, point);
    return label;
}

bool DLOG_set_feedback_points(int id, const char* text, const double* p1, const double* p2, const double* p3) {
    return change(id, [&](Label& label) {
        replace_angle(label, {read_point(p1), read_point(p2), read_point(p3)}, text);
    });
}

bool DLOG_set_feedback_points(int id, const double* p1, const double* p2) {
    return change(id, [&](Label& label) {
        set_points(label, {read_point(p1), read_point(p2)});
        set_text(label, write_distance(label.point1, label.point2));
        if (label.dimension_handle.object)
            DLOG__follow_midpoint(label);
        else
            DLOG__recentre_label(label);
    });
}

bool DLOG__shows_feedback() { return std::ranges::any_of(DLOG__feedback().labels, &Label::active); }

bool DLOG__set_feedback_visible(int id, bool visible) {
    return change(id, [visible](Label& label) {
        label.active = visible && !DSS_LYT_is_drawing();
        DLOG__blank_label_handles(label, !label.active);
        if (!label.active) DLOG__hide_label_widget(label);
    });
}

// That of a measure takes the place of one at the same points that belongs to none.
void DLOG__set_feedback_persistent(int id, bool persistent) {
    Label* label = DLOG__find_label(id);
    if (!label || !persistent) return;
    label->persistent = true;
    const std::vector points{label->point1, label->point2, label->point3};
    const Label* loose = find([&](const Label& other) {
        return label->feature && !other.feature && is_at(other, label->kind, points, label->item);
    });
    if (loose) DLOG__lose_label(*loose);
}
bool DLOG__is_feedback_persistent(int id) {
    const Label* label = DLOG__find_label(id);
    return label && label->persistent;
}
void DLOG__set_feedback_highlight_only(int id, bool highlight_only) {
    change(id, [highlight_only](Label& label) { label.highlight_only = highlight_only; });
}

// ---- The value shown ----
std::optional<double> DLOG__ask_label_value(const FEATURE_RECORD* feature) {
    const Label* label = find_of_feature(feature);
    if (!label) return std::nullopt;
    if (label->value) return label->value;
    std::string_view text = label->text;  // by another library, which says it nowhere else
    if (text.starts_with("R ") || text.starts_with("D ")) text.remove_prefix(2);
    if (text.starts_with('~')) text.remove_prefix(1);
    return STR_take_number<double>(text);
}
double DLOG__ask_feedback_value(const FEATURE_RECORD* feature) { return DLOG__ask_label_value(feature).value_or(0); }
