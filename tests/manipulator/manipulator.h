// A manipulator above the bracket, seen from the top, and a client that notes what it is told.
#pragma once
#include "corebase/error.h"
#include "numerix/wcs.h"
#include "qdutilsint/manipulator/manip_data.h"
#include "tests/handles/handles.h"
#include "widgetry/windows/gwif.h"

MATCHER_P3(PointsTo, x, y, z, "") {
    *result_listener << "points to " << arg.x << "," << arg.y << "," << arg.z;
    // Compares whole vectors, not just directions: (0, 0, 2) does not match (0, 0, 1).
    return VEC3_mag(arg - QDS::Math::Vector3{double(x), double(y), double(z)}) < 1e-6;
}

// The constructor only prepares options, so a test can still change them before it calls create().
// The callbacks capture nothing and therefore write to static lists.
class Manipulator : public Handles {
protected:
    static inline std::vector<int> reasons, passed_on;

    Manipulator() {
        look({});
        MANIP_init_options(&options);
        options.selection = SEL_push_current_selection();
        // One function serves all six callbacks. A test that replaces one of them no longer finds
        // its reason in told().
        options.handle_activated_cb = options.moved_cb = options.begin_drag_cb = options.drag_cb = options.end_drag_cb =
            options.flip_cb = [](int reason, MANIP_options_s*) { reasons.push_back(reason); };
        options.client_gesture_cb = [](auto*, auto*, QDUI_DIALOG_PICK_CB_s* event) {
            passed_on.push_back(event->selection->gesture.code);
            return 0;
        };
    }
    // Tests may already have destroyed the manipulator, so this must work a second time. The
    // checks come after it, because they look for what it left behind.
    ~Manipulator() override {
        MANIP_destroy_anim_object(&options, true);
        EXPECT_THAT(DISP_OBJ_ask_objects(), testing::IsEmpty());
        EXPECT_THAT(MT_dialogs_in_reach(), testing::IsEmpty());
        SEL_pop_current_selection(options.selection);
    }

    // The selection has to be set up before the objects are created.
    void create() {
        MANIP_init_selection(&options);
        MANIP_create_anim_object(&options);
    }
    static void run(std::initializer_list<std::string> steps) {
        for (const std::string& step : steps) UI_do(step);
    }
    static std::vector<int> told() { return std::exchange(reasons, {}); }
    static std::string fields() {  // all that are shown
        std::string text;
        for (const auto& field : MT_dialogs_in_reach())
            for (const MT_item_s& item : field->items) {
                // Numbers are read and written anew to give them one form, as in "Angle=20 Snap=5
                // " with a space after each item.
                const double number = std::atof(item.shown.c_str());
                if (item.visible)
                    text += item.label + (item.kind == MT_REAL ? "=" + UI_write_number(number) : "") + " ";
            }
        return text;
    }
    static long logged(const std::string& line) { return std::ranges::count(ERROR_ask_log(), line); }
    std::size_t count_members() const {
        return OM_ask_referrers<QDS::RM_entity>(TAG_ask_pointer_of_tag(part), "part").size();
    }
    // Valid only while manip_data exists, so not after a destroy that passes true.
    MANIP_anim_obj_s& objects() const { return options.manip_data->anim_obj; }

    MANIP_options_s options;
};
