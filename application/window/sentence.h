// Reading what stands behind the verb of a gesture: objects, places, and the manner in which it is made.
#pragma once
#include <optional>

#include "application/console/object_names.h"
#include "viewkit/disp_obj.h"
#include "widgetry/gestures/git.h"

struct Place {
    QDS::Math::Point3 point{};  // in the displayed part
    INFER_PT_data_s snap{};     // without a type, it may still say whose centre that is
};

// "with alt", "in Top".
struct Manner {
    tag_t view;
    int modifier = 0;
    bool view_is_named = false;  // else an object is looked for in the views beside it, too

    QDS::Math::Point3 to_device(const QDS::Math::Point3& point) const;
    void need_shown(const Place& place) const;  // refuses a snap to what the view doesn't show
    SEL_gesture_s gesture(int code, const Place& place) const;
    SEL_gesture_s gesture(int code, SEL_selected_object_s object) const;  // at the point where that is picked
};

// Each function takes its words off the front, or refuses.
class Sentence {
public:
    explicit Sentence(const UI_words& words) : m_words(words) {}

    bool take(const std::string& words);  // false, without a refusal, when something else stands there
    void expect(const std::string& words);
    bool has_more() const;  // before the manner
    bool at_place() const;  // coordinates or a snap

    double number();
    QDS::Math::Point3 point();
    Place place();
    std::optional<tag_t> take_handle(const std::vector<tag_t>& among = DISP_OBJ_ask_handles());
    // Or handle. A refusal suggests what is wanted.
    tag_t object(const std::function<bool(const tag_t&)>& wanted = {});
    // An object, and where: "at" a point, or else near its middle. The filter is that of the present selection.
    SEL_selected_object_s picked(const SEL_filter_s* filter = nullptr);
    std::optional<tag_t> take_view();  // "in VIEW"
    Manner manner();                   // ends the sentence
    void end() const;
    UI_words rest() const { return m_words.rest(m_at); }

private:
    std::string next_word() const;
    std::size_t match(const std::string& words) const;
    tag_t geometry();
    std::optional<tag_t> take_piece();

    const UI_words& m_words;
    std::size_t m_at = 0;
    std::size_t m_next_place = 0;  // from there on: the first "at" with a place behind it, or the end
};

void deliver(const SEL_gesture_s& gesture);  // or refuses
bool can_be_picked(tag_t object);            // now, itself or what it stands for

inline constexpr const char* about_places =
    "A place is x,y,z in the displayed part, an existing point, or one of\n"
    "  start of CURVE, end of CURVE, middle of CURVE, centre of OBJECT, quadrant of CURVE near x,y,z,\n"
    "  crossing of CURVE and OBJECT [near x,y,z], on OBJECT at x,y,z\n"
    "Every gesture may end in \"with shift\", \"with control\", \"with alt\" and \"in VIEW\".";
