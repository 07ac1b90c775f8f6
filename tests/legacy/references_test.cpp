/*
 * Tests how picks become references for features: which part of an edge is meant, which picks are
 * refused, how lists of references grow, and how a horizontal direction or a datum's method is
 * derived. The fixture turns a pick into a script step, calls the selection routine and keeps the
 * body, target and name flag in its members, where a test reads them afterwards. Those members are
 * also inputs, so a target set before the call restricts what may be picked. A script often covers
 * several calls, each using up the dialogs that it opens.
 */
#include "qdutilsint/legacy/references.h"

#include <sstream>

#include "corebase/error.h"
#include "featureops/directions.h"
#include "modelaid/neighbours.h"
#include "qdutilsint/legacy/datum_reference.h"
#include "tests/legacy/legacy.h"
#include "tracer/em.h"
#include "undoledger/ki.h"
#include "widgetry/session/interlocks.h"

using QDS::CM_reference;

namespace {

class References : public Legacy {
protected:
    // Makes a pick step from words that are put together at run time.
    static UI_script::Step picks(const std::string& words) {
        UI_script::Step step("");
        step.words = "pick " + words;
        return step;
    }
    // The kind that a pick is answered with, at a share of the way along the plate's long edge or elsewhere.
    int pick(const std::vector<int>& kinds, const std::string& words) {
        const UI_script user{{"Job", {picks(words)}}};
        return ask(kinds);
    }
    // Runs one selection for the given kinds and answers the kind found. The caller must have a
    // script in place that serves the dialog.
    int ask(const std::vector<int>& kinds) {
        const C_MSG_PTR menu;
        const int count = static_cast<int>(kinds.size());
        int kernel_tag, result = 0, edge;
        tag_t picked[2];
        double point[3];
        EXPECT_EQ(UI_MODL_ref_sel(&cue, &menu, &options, &target, &response, &by_name, &feature, &kernel_tag, &body,
                                  &count, kinds.data(), &result, &edge, picked, point),
                  0);
        return result;
    }
    // Picks the long edge at a share of its length, 0 at its start and 1 at its end, by writing
    // the coordinates into the words of the pick.
    int pick_along(std::vector<int> kinds, double share) {
        const auto [start, end] = em20(find(long_edge));
        const QDS::Math::Point3 at = start + share * (end - start);
        std::ostringstream words;
        words << long_edge << " at " << at.x << ',' << at.y << ',' << at.z;
        return pick(std::move(kinds), words.str());
    }

    static constexpr const char* long_edge = "Extrude(3) side 1 / top";
    const tag_t plate = ES_solid_ask_body(top);
    tag_t target = NULL_TAG, body = NULL_TAG;
    int by_name = 0;
    FEATURE_RECORD* feature = nullptr;
};

}  // namespace

// The kinds offered divide the edge among themselves. With middle and ends, 0.3 means the end and
// 0.4 the middle. With the edge offered as well the zones shrink, and 0.38 means the edge itself.
// A kind offered alone is answered wherever the pick lies. Near the far end the answer is the
// second end, though only the end point was asked for.
TEST_F(References, WhereAnEdgeIsPickedTellsWhatIsMeant) {
    constexpr int M = MODL_ref_mid_point, E = MODL_ref_end_point, G = MODL_ref_edge, second = MODL_ref_second_end;
    const struct {
        std::vector<int> kinds;
        double share;
        int result;
    } cases[] = {{{M, E}, 0.4, M},     {{M, E}, 0.3, E},      {{M, E}, 0.7, second}, {{E, G}, 0.5, G},
                 {{E, G}, 0.15, E},    {{E, G}, 0.9, second}, {{M, G}, 0.36, M},     {{M, G}, 0.3, G},
                 {{M, E, G}, 0.38, G}, {{M, E, G}, 0.55, M},  {{M, E, G}, 0.05, E},  {{M, E, G}, 0.85, second},
                 {{E}, 0.45, E},       {{G}, 0.05, G},        {{M}, 0.05, M}};
    for (const auto& [kinds, share, result] : cases) {
        EXPECT_EQ(pick_along(kinds, share), result) << kinds.size() << " kinds at " << share;
        EXPECT_EQ(body, plate);
    }
}

// The edge of the hole is a closed circle, which has neither a middle nor a vertex to offer. The
// block's face is of the right kind but belongs to another solid than the target. Each time a
// message comes up and the selection is asked for again.
TEST_F(References, WhatDoesNotFitIsToldAndAskedForAgain) {
    add_block();
    target = plate;
    const struct {
        int kind;
        const char *wrong, *message, *right;
        int result;
    } cases[] = {{MODL_ref_mid_point, "Extrude(3) top / Hole(4) wall", "Must pick mid point from an open straight edge",
                  long_edge, MODL_ref_mid_point},
                 {MODL_ref_end_point, "Extrude(3) top / Hole(4) wall", "Edge has no vertex", long_edge, 0},
                 {MODL_ref_face, "Block face 1", "Must select from target solid", "Extrude(3) top", MODL_ref_face}};
    for (const auto& [kind, wrong, message, right, result] : cases) {
        const C_MSG_PTR menu;
        const int count = 1;
        int kernel_tag, answer = 0, edge;
        tag_t picked[2];
        double point[3];
        const UI_script user{
            {"Job", {picks(wrong)}}, {"Message", {shows(message), "press OK"}}, {"Job", {picks(right)}}};
        UI_MODL_ref_sel(&cue, &menu, &options, &target, &response, &by_name, &feature, &kernel_tag, &body, &count,
                        &kind, &answer, &edge, picked, point);
        // An end point may be answered as either end, so its case carries 0 and the answer is not
        // compared.
        if (result) EXPECT_EQ(answer, result);
        // The pick that was turned down must not stay lit beside the accepted one.
        EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(find(right)));
        DSS_HILT_unhighlight_all();
    }
}

// A sketch line belongs to no body, so the plate as target does not keep it out. The answer adds
// the mark for a feature to the kind, and the target is cleared.
TEST_F(References, WhatStandsOnNoBodyGoesWithAny) {
    target = plate;
    EXPECT_EQ(pick({MODL_ref_sketch_line}, "Sketch(2) side 1"), int{MODL_ref_sketch_line} + MODL_ref_of_feature);
    EXPECT_EQ(target, NULL_TAG);
}

TEST_F(References, EachIsListedOnceAndBackTakesTheLast) {
    constexpr int kinds[] = {MODL_ref_face, MODL_ref_end_point};
    // With two references wanted, the list closes by itself at the second, without OK.
    const int count = 2, no = 0, wanted = 2;
    int kind_list, faces, edges;
    // Choosing Solid Face opens a selection for that kind, where the top face is refused because
    // it is listed already. Back then removes it, so only the two faces picked later remain, each
    // with its kind at the same place in the other list.
    const UI_script user{{"Job", {shows("<Solid Face>"), "pick Extrude(3) top"}},
                         {"Job", {[] { EXPECT_TRUE(is_undo_button_locked()); }, "press Solid Face"}},
                         {"Select Object", {"pick Extrude(3) top"}},
                         {"Message", {shows("No new reference is selected"), "press OK"}},
                         {"Job", {"press Back"}},
                         {"Job", {"pick Extrude(3) bottom"}},
                         {"Job", {"pick Extrude(3) side 2"}}};
    UI_MODL_mrpo_refs_sel_menu(&cue, 0, &no, &no, &wanted, &body, &count, kinds, &kind_list, &faces, &edges, &response);
    EXPECT_THAT(KI_gtinli(faces), ElementsAre(bottom, find("Extrude(3) side 2")));
    EXPECT_THAT(KI_gtinli(kind_list), ElementsAre(MODL_ref_face, MODL_ref_face));
    // Undo is locked while the list is being gathered and has to be free again afterwards.
    EXPECT_FALSE(is_undo_button_locked());
    EXPECT_EQ(BREF_ask_current_target(), plate);
}

// The tool points along z. A face whose normal is parallel to it gives no direction and is asked
// for again. Side 2 gives the direction that runs along the face and square to z, which is y.
TEST_F(References, TheHorizontalDirectionLiesAcrossTheTool) {
    const auto ask = [this](std::array<double, 3> expected, bool is_vertical) {
        double up[3] = {0, 0, 1}, direction[3];
        int error;
        UI_MODL_dref_sel_menu(MODL_dref_of_feature, up, direction, &response, &error);
        // Either sense of the direction is accepted, so only the sizes of its components are
        // compared.
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(std::abs(direction[i]), expected[i], 1e-9);
        // Just one of the two references may be set, the vertical one when the user has changed
        // over to it.
        EXPECT_EQ(CM_ask_horz_vert_refs().vertical != nullptr, is_vertical);
        EXPECT_EQ(CM_ask_horz_vert_refs().horizontal == nullptr, is_vertical);
    };
    const UI_script user{{"Horizontal Reference", {"pick Extrude(3) top"}},
                         {"Message", {shows("Reference face/datum can not be parallel"), "press OK"}},
                         {"Horizontal Reference", {"pick Extrude(3) side 2"}},
                         {"Horizontal Reference", {picks(long_edge)}},
                         {"Horizontal Reference", {"press Vertical Reference"}},
                         {"Vertical Reference", {picks(long_edge)}}};
    ask({0, 1, 0}, false);
    ask({1, 0, 0}, false);
    // The long edge lies along x. Taken as the vertical reference, it makes the horizontal
    // direction the one across it, y.
    ask({0, 1, 0}, true);
}

TEST_F(References, WithoutAnyHorizontalAxisTheUsualDirectionIsTaken) {
    // A ball has none, in a part without datums.
    const tag_t ball_part = PART_create("ball", "", PART_metric);
    CONTEXT_set_root_part(ball_part);
    MODL_create_body(ball_part, "Ball", QDS::Zelt::sphere(1, {}, 5)->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(ball_part))
        if (!entity->GetWhole()) BREF_set_current_target(entity->tag());
    double up[3] = {0, 0, 1}, direction[3];
    int error;
    EXPECT_EQ(UI_MODL_dref_sel_menu(MODL_dref_of_feature, up, direction, &response, &error), NULL_TAG);
    EXPECT_THAT(direction, ElementsAre(1, 0, 0));
    EXPECT_EQ(MT_ask_status_area(), "Default horizontal reference used");
}

TEST_F(References, TheLastPickIsAnsweredWhenOkEndsTheList) {
    constexpr int kinds[] = {MODL_ref_face};
    // A wanted number of 0 sets no end, so the list goes on until OK, and the call returns the
    // face picked last.
    const int count = 1, no = 0, any_number = 0;
    int kind_list, faces, edges;
    const UI_script user{{"Job", {"pick Extrude(3) top"}}, {"Job", {"pick Extrude(3) bottom"}}, {"Job", {"press OK"}}};
    EXPECT_EQ(UI_MODL_mrpo_refs_sel_menu(&cue, 0, &no, &no, &any_number, &body, &count, kinds, &kind_list, &faces,
                                         &edges, &response),
              bottom);
    EXPECT_EQ(response, RESPONSE_OK);
}

// ---- What a datum takes from a pick ----
TEST_F(References, ADatumTellsWhatEachPickMeansToIt) {
    const struct {
        std::vector<const char*> picks;
        std::vector<const char*> methods;
        const char* error = "";
    } cases[] = {
        {{"Extrude(3) top", "Extrude(3) side 1", "Extrude(3) side 2"},
         {"Offset to plane", "Angle to plane", "Perpendicular to face"}},
        {{"Datum Plane(1) plane", "Datum Axis(7) axis"}, {"Offset to plane", "Through axis"}},
        {{"Hole(4) wall", "Hole(4) wall"}, {"Through face axis", ""}, "The face is used already."},
        {{"Extrude(3) side 1 / top", "Extrude(3) side 1 / top"}, {"Through curve", "Through point"}},
        {{"Sketch(2) side 1", "Sketch(2) side 2"}, {"Through curve", ""}, "This doesn't fit what was selected before."},
    };
    for (const auto& [picks, expected, expected_error] : cases) {
        // These hold the state of one datum over all its picks, so they are made anew for each
        // case and not for each pick.
        int count = 0, point_state = 0, error = 0;
        int face_types[3]{}, types[3]{}, kinds[3]{};
        tag_t objects[3]{};
        double points[9]{}, parameter;
        CM_reference* references[3]{};
        char message[UI_DATUM_text_size], texts[3][UI_DATUM_text_size]{};
        char* methods[] = {texts[0], texts[1], texts[2]};
        QDS::UString percentage;
        const int no = 0;
        for (const char* words : picks) {
            const tag_t object = find(words);
            // The routine moves count on after an accepted pick, so the next object goes into the
            // next place.
            objects[count] = object;
            // Edges are picked a quarter of the way along, which is why the percentage is expected
            // to read 25. Other objects get the origin.
            const QDS::Math::Point3 at = RM_ask_entity_subtype(object) == RM_edge
                                             ? em20(object)[0] + 0.25 * (em20(object)[1] - em20(object)[0])
                                             : QDS::Math::Point3{};
            double pick[] = {at.x, at.y, at.z};
            ui_get_datum_reference(object, &count, &body, pick, 0, 0, &point_state, face_types, objects, points, types,
                                   references, kinds, message, methods, &parameter, percentage, &error, &no);
        }
        // The error is decoded only when there is one. A refused pick also leaves its method text
        // empty.
        EXPECT_EQ(error ? ERROR_decode(error) : "", expected_error) << picks[0];
        for (std::size_t i = 0; i < picks.size(); ++i) EXPECT_STREQ(texts[i], expected[i]);
        if (!error && types[0] == UI_DATUM_curve) EXPECT_EQ(percentage, QDS::UString("25"));
    }
}

// Both picks are made by name, but the flag is set only for the face of the solid. The datum plane
// has to clear it again, since by_name still holds the answer of the first call.
TEST_F(References, OnlyASolidCountsAsNamed) {
    name(top, "lid");
    name(find("Datum Plane(1) plane"), "base");
    const UI_script user{{"Job", {"set Name lid"}}, {"Job", {"set Name base"}}};
    EXPECT_EQ(ask({MODL_ref_face}), MODL_ref_face);
    EXPECT_TRUE(by_name);
    EXPECT_EQ(ask({MODL_ref_datum_plane}), MODL_ref_datum_plane);
    EXPECT_FALSE(by_name);
}
