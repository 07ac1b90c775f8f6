// An empty part, seen from the top, for points and lines.
#pragma once
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "tests/window/window.h"
#include "viewkit/dss_temp.h"
#include "widgetry/selection/sel_legacy.h"
#include "zelt/geometry.h"

// Fixture that makes a new metric part the root part, fills it with named points and lines, and
// turns the temporary picture into text that tests can compare.
class DrawingBoard : public testing::Test {
protected:
    using Point3 = QDS::Math::Point3;

    // part is declared further down but, being a member, is initialised before this body runs.
    DrawingBoard() { CONTEXT_set_root_part(part); }

    tag_t add(const char* name, const QDS::Zelt::Shape& shape) const {
        QDS::RM_entity* entity = RM_create_entity(part, shape);
        // Scripts find the object by this name, as in "pick a".
        entity->SetName(name);
        return entity->tag();
    }
    tag_t point(const char* name, double x, double y = 0) const { return add(name, *QDS::Zelt::point({x, y, 0})); }
    tag_t line(const char* name, QDS::Zelt::Vec3 from, QDS::Zelt::Vec3 to) const {
        return add(name, *QDS::Zelt::line(from, to));
    }

    // "0,0,0 5,0,0", of each temporary primitive of that kind.
    static std::vector<std::string> drawn(DSS_primitive_s::Kind kind = DSS_primitive_s::line) {
        std::vector<std::string> all;
        for (const DSS_primitive_s& one : DSS_ask_picture())
            if (one.kind == kind) all.push_back(write(one.points));
        return all;
    }
    static std::string write(const std::vector<Point3>& points) {
        std::string text;
        for (const Point3& at : points)
            text += (text.empty() ? "" : " ") + number(at.x) + "," + number(at.y) + "," + number(at.z);
        return text;
    }

    const tag_t part = PART_create("board", "", PART_metric);

private:
    // Rounding to six decimals keeps arithmetic noise from spoiling a comparison of text. Adding
    // 0.0 turns a negative zero, which -1e-9 rounds to, into a plain 0.
    static std::string number(double value) { return UI_write_number(std::round(value * 1e6) / 1e6 + 0.0); }
};
