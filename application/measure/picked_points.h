// The points that a user gives to a measurement: existing ones, snaps, and places on the work plane.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

class PickedPoints {
public:
    enum class Space { model, screen };  // where a click lies, while a sheet is shown
    static constexpr int gestures = GIT_GCB_SINGLE_POSITION | GIT_GCB_SNAP;  // for the selection's mask
    static std::string ask_refusal(tag_t object);

    std::size_t size() const { return m_points.size(); }
    void clear() { m_points.clear(); }
    void load(tag_t point);  // of a stored measure
    // Its last gesture; one too many begins anew.
    void take(const QDUI_selection_s& picks, std::size_t most, Space space = Space::model);
    void add_existing_to(SEL_list_s* list) const;

    // As the record's inputs up to count, after those before from. A place has no object yet.
    void give(DLOG__measurement_data_s* record, int count, int from = 0) const;
    // What a rule says of the record, as it will be when its places have smart points.
    static bool passes(DLOG__measurement_data_s record, bool (*rule)(const DLOG__measurement_data_s*));
    tag_t ask_other() const;  // what the work part can't follow: one of them, or an object below it
    int make_smart_points(DLOG__measurement_data_s* record, int from = 0) const;  // for the places. 0, or an error code

private:
    void take_place(const SEL_gesture_s& click, Space space);

    struct Point {
        tag_t object = NULL_TAG;
        INFER_PT_data_s snap{};  // its point is always set
    };
    std::vector<Point> m_points;
};
