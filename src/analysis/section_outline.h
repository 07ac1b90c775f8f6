// The handles of a grid's outline: the corners and sides of quadrilaterals and triangles, the angles and radii of
// circles. On faces and along curves, where no arrows and arcs stand, also the anchor. A handle that is picked has
// fields beside it, and goes where the next position snaps.
#pragma once
#include "src/analysis/section_ground.h"
#include "viewkit/disp_obj.h"
#include "widgetry/gestures/git_side.h"

namespace QDS::ModlAOUI {

class SectionOutline {
public:
    SectionOutline(DLG_cb_data_s* dialog, const SectionGrid::Parms& parms, SectionGround ground,
                   SectionHandlesOwner owner);
    SectionOutline(const SectionOutline&) = delete;
    ~SectionOutline();
    void show(const SectionGrid::Parms& parms, SectionGround ground);
    void let_go();  // whoever else takes hold has texts of its own
    QDUI_selection_s* ask_selection() const { return m_side.get(); }
    bool is_anchor(tag_t handle) const;

private:
    enum Kind { anchor, vertex, midpoint, arc };
    struct Handle {
        Kind kind;
        int index;
        tag_t object = NULL_TAG;
        Math::Point3 place{};
        bool is_shown = true;
        std::string name() const;
        std::string prompt() const;
    };
    using Pair = SectionGrid::Parms::Pair;
    using Numbers = std::vector<double>;

    // ---- Where the handles are, and what they do to the outline ----
    static std::vector<Handle> make_handles(const SectionGrid::Parms& parms);
    std::vector<Pair> ask_outline() const;  // closed
    Pair ask_spot(const Handle& handle) const;
    void move(const Handle& handle, const Pair& to);
    std::string describe(const Handle& handle) const;

    // ---- The numbers beside a handle ----
    MT_rows ask_labels(const Handle& handle) const;
    Numbers ask_numbers(const Handle& handle) const;
    void put_numbers(const Handle& handle, const Numbers& numbers);
    void open_fields(Handle* handle);
    void fill_fields();
    void close_fields();

    void place();
    bool is_tied(const Handle& handle) const;  // the anchor stands at that corner, and moves it
    Handle* find(tag_t object);
    void listen();
    void take(const SEL_gesture_s& gesture);
    void take_hold(Handle* handle, int modifier);
    void follow(const SEL_gesture_s& gesture);
    void finish();

    SectionGrid::Parms m_parms;
    SectionGround m_ground;
    const SectionHandlesOwner m_owner;
    const GIT_side_selection m_side;
    tag_t m_root;
    std::vector<Handle> m_handles;
    std::vector<DISP_OBJ_line_s> m_lines;

    Handle* m_current = nullptr;  // dragged, or picked
    Pair m_start;
    SectionDrag m_drag;
    DLG_cb_data_s* m_fields = nullptr;
    MT_rows m_labels;
    Numbers m_numbers;  // in them
};

}  // namespace QDS::ModlAOUI
