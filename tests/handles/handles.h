// The bracket from above, at a scale where dragged values go in whole steps.
#pragma once
#include "tests/window/window.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_prim.h"

class Handles : public Bracket {
protected:
    using Point3 = QDS::Math::Point3;
    using Vector3 = QDS::Math::Vector3;

    tag_t view() const { return DSS_VIEW_ask_work_view(); }
    double inch() const { return DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), 1); }
    // A failed ASSERT_TRUE leaves this helper but not the test that called it.
    void look(const QDS::Math::Matrix3& axes, double scale = 1) {
        ASSERT_TRUE(DSS_VIEW_change(view(), {.axes = axes, .scale = scale}));
    }
    // Z runs up the screen, so heights can be dragged.
    static constexpr QDS::Math::Matrix3 from_the_front{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}};

    static std::vector<DSS_primitive_s> drawn(tag_t object) {
        // Brings the display up to date before the picture is read.
        DISP_OBJ_make_display_current();
        std::vector<DSS_primitive_s> primitives = DSS_ask_picture();
        std::erase_if(primitives, [object](const DSS_primitive_s& one) { return one.object != object; });
        return primitives;
    }
    // Gives code and message, as in "690026 ...", or an empty text where nothing is raised.
    // Exceptions of other types pass through.
    static std::string error_of(const std::function<void()>& call) try {
        call();
        return "";
    } catch (const QDS::Error::Exception& error) { return std::to_string(error.GetCode()) + " " + error.what(); }
};
