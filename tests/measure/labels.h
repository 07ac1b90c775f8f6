// The bracket seen from the top, and what its labels show.
#pragma once
#include "gaugework/measure.h"
#include "numerix/acom.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "tests/measure/distance.h"
#include "tests/window/window.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_prim.h"

// Lets a test put a dimension on the bracket, or measure something and keep it, and then read back
// what became of it. The results are read in two forms: as label widgets with text and tooltip,
// and as primitives of the current picture.
class Labels : public Distance {
protected:
    using Point3 = QDS::Math::Point3;
    // About 0.2646: the millimetres in one pixel where 96 of them make an inch.
    static constexpr double pixel = 25.4 / 96;

    Labels() { acom.decimal_places = 3; }

    static int add(const Point3& from, const Point3& to, const char* text = "1 mm", FEATURE_RECORD* feature = nullptr,
                   int style = DLOG_plain_style) {
        // The call takes the address of x alone, so it relies on the three coordinates lying one
        // after another in a point.
        return DLOG_measure_add_feedback(style, &from.x, &to.x, text, feature, false);
    }
    static int add_angle(int sense, const Point3& a, const Point3& vertex, const Point3& b,
                         FEATURE_RECORD* feature = nullptr) {
        return DLOG_measure_add_feedback(sense, &a.x, &vertex.x, &b.x, "90", feature, false);
    }
    FEATURE_RECORD* keep(int method, const std::vector<std::string>& objects) {
        measure(method, JA_MINIMUM, objects);
        // A failed expectation here doesn't stop the method; it still goes on to look up whatever
        // tag the caller's data holds.
        EXPECT_TRUE(DLOG__process_dist_ok(nullptr, &record));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return MEASURE_ask_frec(caller.measure);
    }
    FEATURE_RECORD* show_height() {
        FEATURE_RECORD* feature = keep(JA_DISTANCE_OBJECTS, {"Extrude(3) top", "Extrude(3) bottom"});
        DLOG__inquire_measure_feature(feature);
        return feature;
    }

    static std::vector<std::string> texts() {
        std::vector<std::string> found;
        for (const auto& widget : MT_gwif_ask_labels()) found.push_back(widget->item(0).label);
        return found;
    }
    // With no label at() throws, so the test fails instead of reading past the end.
    static std::string look() { return MT_gwif_ask_labels().at(0)->item(0).tooltip; }
    static Point3 leader(int id) {
        Point3 point;
        EXPECT_TRUE(DLOG_ask_leader_location(id, &point.x));
        return point;
    }
    static std::vector<DSS_primitive_s> drawn(DSS_primitive_s::Kind kind) {
        DISP_OBJ_make_display_current();
        std::vector<DSS_primitive_s> found = DSS_ask_picture();
        // What is left keeps the order of the picture.
        std::erase_if(found, [kind](const DSS_primitive_s& one) { return one.kind != kind; });
        return found;
    }
};
