// The two parts, with geometry of every kind in the source, and ways to pick it and to look at its copies.
#pragma once
#include "scriptrec/jam.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/gestures/git.h"

class Copies : public TwoParts {
protected:
    using Names = std::vector<std::string>;

    Copies() {
        for (const char* type : {"Point", "Datum Plane"})
            make(type, {block}, {{"x", 1}}, (type + std::string("(2)")).c_str());
        sketch = make("Sketch", {block}, {{"width", 6}, {"depth", 4}}, "Sketch(3)")->tag();
        UPDATE_do_update();
        body = picked("Block body");
        top = picked("Block top");
        edge = picked("Block side 1 / top");
        point = picked("Point(2) point");
        plane = picked("Datum Plane(2) plane");
        sketch_curve = picked(RM_ask_entities_of_feature(sketch).front()->tag());
    }
    ~Copies() override { JAM_veto = nullptr; }

    static Names links_of(tag_t part) {
        Names names;
        for (const EXTRACT_link* link : IP_ask_links_of_part(part)) names.push_back(link->GetType());
        return names;
    }
    static tag_t output(tag_t part, int link = 0) { return IP_ask_links_of_part(part).at(link)->GetOutputs().at(0); }
    static std::vector<double> centre(tag_t entity) {
        const QDS::Zelt::Shape shape = TAG_ask<QDS::RM_entity>(entity)->GetShape();
        const QDS::Zelt::Form form = *QDS::Zelt::form(shape);
        const QDS::Zelt::Vec3 at = form.kind == QDS::Zelt::a_point ? form.at.origin : mass(shape)->axes.origin;
        return {std::round(at.x * 1e6) / 1e6, std::round(at.y * 1e6) / 1e6, std::round(at.z * 1e6) / 1e6};
    }

    static std::string refusal_of(tag_t object) {
        return SEL_deliver({.code = SEL_SELECTED, .object = SEL_make_selected_object(object)});
    }
    static UI_script::Step pick(tag_t object) {
        return [object] { EXPECT_EQ(refusal_of(object), ""); };
    }
    static UI_script::Step refused(tag_t object) {
        return [object] { EXPECT_NE(refusal_of(object), "") << OM_ask_user_name(object); };
    }

    // All that a command has to leave as it was, when it comes to nothing.
    auto session() const {
        std::vector<std::pair<tag_t, std::uint64_t>> revisions;
        for (const tag_t open : PART_ask_parts()) revisions.emplace_back(open, TAG_ask<PART_part>(open)->GetRevision());
        const CONTEXT_s context = CONTEXT_ask_user_root_part_context();
        return std::tuple(revisions, context.root_part, context.work_part, context.work_occ, SEL_ask_default_scope(),
                          UNDO_QD_ask_latest_mark(), DSS_HILT_ask_highlighted());
    }

    tag_t sketch, body, top, edge, point, plane, sketch_curve;
};
