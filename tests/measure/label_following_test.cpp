// The labels of measures: what they say, and how they follow the part.
#include "featurecore/frec_facts.h"
#include "gaugework/label.h"
#include "groupwork/copy.h"
#include "modelstore/object_facts.h"
#include "numerix/acom.h"
#include "occtree/occ.h"
#include "prefstore/pman.h"
#include "qdutilsint/measure/exp_check_data.h"
#include "tests/measure/labels.h"
#include "tests/support/save_and_open.h"
#include "undoledger/undo.h"
#include "widgetry/session/ui_app.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// ---- From a working record ----
TEST_F(Labels, EachTypeHasItsText) {
    // A null text stands for no label at all. closes is the visibility expected of the label's
    // second item, and is false for the screen distance alone.
    const struct {
        DLOG_measurement_types type;
        int method, count;
        const char* text;
        bool closes = true;
    } cases[] = {{DLOG_MEASURE_DISTANCE, JA_DISTANCE_OBJECTS, 0, "2.500 u"},
                 {DLOG_MEASURE_DISTANCE, JA_DISTANCE_SCREEN, 0, "2.500 u", false},
                 {DLOG_MEASURE_DISTANCE, JA_DISTANCE_RADIUS, 0, "R 2.500 u"},
                 {DLOG_MEASURE_DISTANCE, JA_DISTANCE_DIAMETER, 0, "D 2.500 u"},
                 {DLOG_MEASURE_DISTANCE, JA_DISTANCE_PATH_ALONG_OBJECTS, 1, nullptr},
                 {DLOG_MEASURE_LENGTH, JA_DISTANCE_LENGTH, 1, "2.500 u"},
                 {DLOG_MEASURE_LENGTH, JA_DISTANCE_LENGTH, 3, "Total (3) objects \n2.500 u           "},
                 {DLOG_MEASURE_ANGLE, 0, 0, "2.500 u"},
                 {DLOG_MEASURE_PERIMETER, 0, 2, "Object count (2)   \nArea=1.000 mm^2    \nPerimeter=2.000 mm "},
                 {DLOG_MEASURE_MASS_PROPS, 0, 1,
                  "Volume=1.000 mm^3 \nArea=2.000 mm^2   \nMass=    0 kg     \nWeight=    0 N    "},
                 {DLOG_MEASURE_CENTROID, 0, 1, nullptr},
                 {DLOG_MEASURE_EXTREMES, 3, 1, "R 2.500 u"},
                 {DLOG_MEASURE_POINT, 0, 1, "X=1.000 u \nY=2.000 u \nZ=3.000 u "}};
    for (const auto& [type, method, count, text, closes] : cases) {
        DLOG__clear_feedback(true);
        DLOG__initialize_measurement_data(type, 0, &caller, &record);
        record.method = method;
        record.measured_count = count;
        record.unit_symbol = "u";
        record.point_coordinates = {1, 2, 3};
        // The single values come from caller.value, the lists from these results: the perimeter
        // case takes 1 as its area and 2 as its perimeter. The point case reads point_coordinates
        // instead.
        std::ranges::copy(std::array{1., 2., -1., 4., 5.}, record.results);
        caller.value = 2.5;
        DLOG__create_measure_label(&record, false);
        EXPECT_EQ(texts(), text ? std::vector<std::string>{text} : std::vector<std::string>()) << type;
        // at(0) throws on an empty list, so the item is asked for only where a label is expected.
        if (text) EXPECT_EQ(MT_gwif_ask_labels().at(0)->item(1).visible, closes);
    }
}

TEST_F(Labels, FacetsMarkAValueWhenTheyAreCoarserThanItsDecimals) {
    measure(JA_DISTANCE_OBJECTS, JA_MINIMUM, {"Extrude(3) top", "Extrude(3) bottom"});
    RM_facts(top) = {.kind = RM_kind_s{RM_facet_body}, .facet_accuracy = 0.05};
    for (const auto& [places, text] : {std::pair{3, "~12.00 mm"}, {2, "12.00 mm"}, {1, "12.0 mm"}}) {
        // Each pass measures between the same points, and a label found there again could keep its
        // old text, so the list is emptied first.
        DLOG__clear_feedback(true);
        acom.decimal_places = places;
        DLOG__create_measure_label(&record, false);
        EXPECT_THAT(texts(), ElementsAre(text));
    }
}

TEST_F(Labels, ChoicesGiveALabelALineOrBoth) {
    measure(JA_DISTANCE_OBJECTS, JA_MINIMUM, {"Extrude(3) top", "Extrude(3) bottom"});
    for (const bool on : {false, true})
        for (const int choice : {1, 2, 3}) {
            DLOG__clear_feedback(true);
            // Counted again in each pass, after the clearing, so that lines left by earlier passes
            // don't pass for new ones.
            const std::size_t before = RM_ask_entities_of_part(part).size();
            record.feedback_on = on;
            record.feedback_choice = choice;
            EXPECT_EQ(DLOG__process_feedback_choices(&record), 0);
            // The condition counts as 0 or 1: choice 1 gives the label, 2 the line and 3 both, and
            // with feedback off no choice gives anything.
            EXPECT_EQ(texts().size(), on && choice != 2);
            EXPECT_EQ(RM_ask_entities_of_part(part).size() - before, on && choice != 1);
        }
    // The last pass had feedback on and choice 3, so the newest entity is the line it made.
    EXPECT_EQ(RM_ask_entities_of_part(part).back()->GetFont(), RM_dashed_font);
    record.inputs[1] = find("Extrude(3) side 1");  // it touches the top
    // Feedback and choice 3 are still set from the last pass, which returned 0, so the nonzero
    // result is due to the new input alone.
    EXPECT_NE(DLOG__process_feedback_choices(&record), 0);
}

TEST_F(Labels, KeepingAMeasureLeavesTheLabelOfItsTwinAlone) {
    FEATURE_RECORD* first = show_height();
    const int id = DLOG_find_feature(first);
    // The second measure has the same points as the first. If labels were matched by points alone,
    // keeping it could take over or remove the label already shown, so both the id and the single
    // text are checked.
    keep(JA_DISTANCE_OBJECTS, {"Extrude(3) top", "Extrude(3) bottom"});
    EXPECT_EQ(DLOG_find_feature(first), id);
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
}

TEST_F(Labels, EachMeasureHasItsOwnInPlaceOfALooseOne) {
    measure(JA_DISTANCE_OBJECTS, JA_MINIMUM, {"Extrude(3) top", "Extrude(3) bottom"});
    // This label stands at the measured points but belongs to no feature, so a measure could
    // mistake it for its own.
    const int loose = add(record.points[0], record.points[1]);
    FEATURE_RECORD* selected = keep(JA_DISTANCE_OBJECTS, {"Extrude(3) top", "Extrude(3) bottom"});
    for (const bool show : {true, false}) DLOG__measure_highlight_dimensions(selected, show);
    EXPECT_THAT(texts(), ElementsAre("1 mm"));
    const int first = DLOG_find_feature(show_height()), second = DLOG_find_feature(show_height());
    // A higher id shows that a label was made anew instead of the loose one being adopted. The
    // texts then show that the loose one is gone and that two measures of the same points have one
    // label each.
    EXPECT_THAT((std::array{first, second}), testing::Each(testing::Gt(loose)));
    EXPECT_THAT(texts(), ElementsAre("12.000 mm", "12.000 mm"));
}

// ---- Following ----
TEST_F(Labels, FollowUpdatesButNotWhileAMotionOrAMeasurementRuns) {
    show_height();
    set("height", "20");
    EXPECT_THAT(texts(), ElementsAre("20.000 mm"));
    UI_APP_enter_task_environment("QD_ASSY_SEQ_MOT");
    set("height", "21");
    UI_APP_enter_task_environment("");
    DLOG_activate_feedback();
    set("height", "22");
    // One check covers both edits: had either been followed, or had leaving the motion environment
    // caught up by itself, the text would be 21 or 22 mm.
    EXPECT_THAT(texts(), ElementsAre("20.000 mm"));
    DLOG_disable_feedback();
    // Ending the measurement catches up at once, without a further edit.
    EXPECT_THAT(texts(), ElementsAre("22.000 mm"));
}

TEST_F(Labels, UndoTakesBackValueAndPlaceAndClearsFromBeforeTheFirst) {
    UNDO_QD_set_mark(UNDO_visible, "Measure");
    const int id = DLOG_find_feature(show_height());
    const Point3 at = leader(id);
    UI_do("label 1 to 100,50,0");
    UNDO_QD_set_mark(UNDO_visible, "Edit");
    set("height", "20");
    // The move came before the "Edit" mark, so this undo takes back the height and leaves the
    // label where it was put.
    UNDO_undo_latest();
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
    EXPECT_NEAR(leader(id).y, 50, pixel);
    // This one takes back the move alone: the label is still there, at its first place.
    UNDO_undo_latest();
    EXPECT_THAT(leader(id), IsAt(at.x, at.y, at.z));

    UNDO_QD_set_mark(UNDO_visible, "Another");
    DLOG__inquire_measure_feature(keep(JA_DISTANCE_DIAMETER, {"Hole(4) wall"}));
    EXPECT_THAT(texts(), ElementsAre("12.000 mm", "D 8.000 mm"));
    UNDO_undo_latest();
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
    add({}, {1, 0, 0});
    // The mark now reached is "Measure", set before the height was shown, so the height's label
    // goes together with the loose one just added.
    UNDO_undo_latest();
    EXPECT_THAT(texts(), IsEmpty());
}

TEST_F(Labels, GoWithTheirFeatureItsInputsAndTheWorkPart) {
    UNDO_QD_set_mark(UNDO_visible, "Measure");
    FEATURE_RECORD* height = show_height();
    UNDO_QD_set_mark(UNDO_visible, "Delete");
    OM_delete_object(height);
    EXPECT_THAT(texts(), IsEmpty());
    UNDO_undo_latest();
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));

    FEATURE_RECORD* radius = keep(JA_DISTANCE_RADIUS, {"Hole(4) wall"});
    DLOG__inquire_measure_feature(radius);
    EXPECT_THAT(texts(), ElementsAre("12.000 mm", "R 4.000 mm"));
    // Suppressing the hole takes away the wall that the radius is measured on. The height doesn't
    // need it, so its label has to stay.
    const auto suppress_hole = [&] {
        TAG_ask<FEATURE_RECORD>(find("Hole(4)"))->SetSuppressed(true);
        UPDATE_do_update();
        EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
    };
    // An inquiry showed the radius, so its label outlasts the end of a highlight. It must go and
    // come back whether the highlight was last turned off or on.
    for (const bool is_selected : {false, true}) {
        DLOG__measure_highlight_dimensions(radius, is_selected);
        UNDO_QD_set_mark(UNDO_visible, "Suppress");
        suppress_hole();
        UNDO_undo_latest();
        // A restored label needn't return to its old position in the list.
        EXPECT_THAT(texts(), UnorderedElementsAre("12.000 mm", "R 4.000 mm"));
    }
    // No undo follows this time, so only the height's label is left for the next steps.
    suppress_hole();

    SCALAR_so* general = SCALAR_ask(height->tag());
    general->SetDefinition({general->GetDefinition(), SCALAR_generic});
    MEASURE_set_generic_update_flag(height);  // it shows itself, this time
    // The plate keeps its height here: the added generic definition and the update flag are enough
    // to make the label go.
    DLOG_update_feedback(false);
    EXPECT_THAT(texts(), IsEmpty());

    CONTEXT_set_root_part(create_inch_part());
    EXPECT_THAT(texts(), IsEmpty());
    // height belongs to the part that is no longer the root, so even highlighting it must not
    // bring a label.
    DLOG__measure_highlight_dimensions(height, true);
    EXPECT_THAT(texts(), IsEmpty());
}

TEST_F(Labels, OfNoMeasureGoOnceWhatTheyShowChanges) {
    measure(JA_DISTANCE_OBJECTS, JA_MINIMUM, {"Extrude(3) top", "Extrude(3) bottom"});
    // No feature holds this measure, so its text can't be evaluated again: the label either still
    // holds or has to go.
    DLOG__create_measure_label(&record, false);
    UNDO_QD_set_mark(UNDO_visible, "Paint");
    TAG_ask<QDS::RM_entity>(find("Extrude(3) top"))->SetColor(3);
    // A colour leaves the geometry alone. The update is run all the same, because a label that
    // went at just any update would go here.
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
    UNDO_QD_set_mark(UNDO_visible, "Edit");
    set("height", "20");
    EXPECT_THAT(texts(), IsEmpty());
    EXPECT_THAT(drawn(DSS_primitive_s::arrow), IsEmpty());
    UNDO_undo_latest();
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
    // The second round makes sure that a label restored by an undo is remembered again when the
    // redo removes it.
    UNDO_redo_latest();
    EXPECT_THAT(texts(), IsEmpty());
    UNDO_undo_latest();
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
}

TEST_F(Labels, ComeBackWithWhatTheyMeasureUnlessTheyWereHiddenMeanwhile) {
    UNDO_QD_set_mark(UNDO_visible, "Measure");
    DLOG__inquire_measure_feature(keep(JA_DISTANCE_RADIUS, {"Hole(4) wall"}));
    const auto suppress = [&](bool suppressed) {
        TAG_ask<FEATURE_RECORD>(find("Hole(4)"))->SetSuppressed(suppressed);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    suppress(true);
    EXPECT_THAT(texts(), IsEmpty());
    suppress(false);
    EXPECT_THAT(texts(), ElementsAre("R 4.000 mm"));
    suppress(true);
    // Clearing while the label is absent also forgets it, so the hole returns without one.
    DLOG__clear_feedback(false);
    suppress(false);
    EXPECT_THAT(texts(), IsEmpty());

    FEATURE_RECORD* height = show_height();
    UNDO_QD_set_mark(UNDO_visible, "Delete");
    OM_delete_object(height);
    // The same holds for a label that went with its deleted feature and would otherwise return
    // with the undo.
    DLOG__clear_feedback(false);
    UNDO_undo_latest();
    EXPECT_THAT(texts(), IsEmpty());
}

TEST_F(Labels, ShownBeforeTheFirstUndoMarkOutliveIt) {
    // No mark precedes this label, so undoing to the first mark finds it already shown: the text
    // returns from 20 to 12 mm, but the label stays.
    show_height();
    UNDO_QD_set_mark(UNDO_visible, "Edit");
    set("height", "20");
    UNDO_undo_latest();
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
}

TEST_F(Labels, ClearedByAnUndoComeBackAtItsRedoOnly) {
    FEATURE_RECORD* height = keep(JA_DISTANCE_OBJECTS, {"Extrude(3) top", "Extrude(3) bottom"});
    UNDO_QD_set_mark(UNDO_visible, "Width");
    set("width", "90");
    UNDO_QD_set_mark(UNDO_visible, "Height");
    set("height", "20");
    // Shown after the second mark, the label belongs to the "Height" step and may return only when
    // that step is redone.
    DLOG__inquire_measure_feature(height);
    // The plus turns each lambda into a plain function pointer, since lambdas, each of its own
    // type, couldn't share one list. The redo at the end restores the width only, so there is
    // still no label.
    for (auto* step : {+[] { UNDO_undo_latest(); }, +[] { UNDO_undo_latest(); }, +[] { UNDO_redo_latest(); }}) {
        step();
        EXPECT_THAT(texts(), IsEmpty());
    }
    UNDO_redo_latest();
    EXPECT_THAT(texts(), ElementsAre("20.000 mm"));
}

TEST_F(Labels, ShownAgainStandBesideWhatHasMovedMeanwhile) {
    FEATURE_RECORD* height = show_height();
    const double before = leader(DLOG_find_feature(height)).z;
    DLOG__clear_feedback(true);
    set("height", "20");
    DLOG__inquire_measure_feature(height);
    // The label stands at the middle of the height, so a plate 8 mm higher raises it by 4 mm even
    // though it was cleared during the edit.
    EXPECT_NEAR(leader(DLOG_find_feature(height)).z, before + (20 - 12) / 2, 1e-9);
}

TEST_F(Labels, StandWhereTheWorkPartIsSeen) {
    FEATURE_RECORD* height = show_height();
    UI_do("label 1 to 100,50,0");
    const Point3 own = leader(DLOG_find_feature(height));
    const tag_t assembly = create_inch_part();
    ASSERT_EQ(OCC_add_instance(assembly, part, {.origin = {1, 2, 3}}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    DLOG__inquire_measure_feature(height);
    const int id = DLOG_find_feature(height);
    // The assembly is in inches and the part in millimetres: 25.4 mm along X in the part is 1
    // inch, which the instance's origin shifts to 2. The text stays in the units of the work part.
    EXPECT_THAT(leader(id), IsAt(1 + own.x / 25.4, 2 + own.y / 25.4, 3 + own.z / 25.4));
    EXPECT_THAT(texts(), ElementsAre("12.000 mm"));
    CONTEXT_set_root_part(part);
    // The same label moves back when the root changes, without another inquiry.
    EXPECT_THAT(leader(id), IsAt(own.x, own.y, own.z));
}

TEST_F(Labels, StandBesideTheCopyOfWhatTheyMeasure) {
    FEATURE_RECORD* height = show_height();
    UI_do("label 1 to 100,50,0");
    const Point3 own = leader(DLOG_find_feature(height));
    tag_t target = create_inch_part();
    UNDO_QD_set_mark(UNDO_visible, "Copy");
    // Its axes lie along Y, Z and X.
    const QDS::Math::Transform place{.origin = {1, 2, 3}, .axes = {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}};
    ASSERT_EQ(ASSY_copy_objects(ASSY_ask_contents_of_part(part), target, {.place = place}), 0);
    CONTEXT_set_root_part(target);
    const auto expect_beside = [&] {
        // Looked up again at each call, because a pointer from before an undo, a redo or a
        // reopening need not be valid afterwards. The measure was made last, so its copy is the
        // last feature.
        FEATURE_RECORD* copy = FREC_ask_features_of_part(target).back();
        DLOG__inquire_measure_feature(copy);
        // The part's X runs along the target's Y, its Y along Z and its Z along X. A point 25.4 mm
        // along X therefore adds 1 inch to the origin's Y and gives 3.
        EXPECT_THAT(leader(DLOG_find_feature(copy)), IsAt(1 + own.z / 25.4, 2 + own.x / 25.4, 3 + own.y / 25.4));
    };
    expect_beside();
    UNDO_undo_latest();
    UNDO_redo_latest();
    expect_beside();
    // Passed by address so that target can name the reopened part, which then has to be made the
    // root again.
    save_and_open(&target);
    CONTEXT_set_root_part(target);
    expect_beside();
}

TEST_F(Labels, ComeAndGoWithAHighlightUnlessTheyAreKept) {
    FEATURE_RECORD* height = keep(JA_DISTANCE_OBJECTS, {"Extrude(3) top", "Extrude(3) bottom"});
    EXPECT_THAT(texts(), IsEmpty());
    DLOG__measure_highlight_dimensions(height, true);
    EXPECT_EQ(drawn(DSS_primitive_s::arrow).at(0).style.colour, 0);
    DLOG__measure_highlight_dimensions(height, false);
    EXPECT_THAT(texts(), IsEmpty());

    // Once another feature owns the measure, a highlight no longer shows it.
    FREC_edit_facts(height->tag()).owner = find("Extrude(3)");
    DLOG__measure_highlight_dimensions(height, true);
    EXPECT_THAT(texts(), IsEmpty());
    PMAN_set("QD_measurementFSetHighlight", true);
    DLOG__inquire_measure_feature(height);
    // The inquiry came first, so the end of the highlight leaves this label standing, in the
    // colour from the preferences and not in colour 0.
    for (const bool show : {true, false}) DLOG__measure_highlight_dimensions(height, show);
    EXPECT_EQ(drawn(DSS_primitive_s::arrow).at(0).style.colour, PMAN_ask_int("QD_measurementLineColor"));

    UI_do("label 1 select");
    EXPECT_TRUE(PSCM_is_on_list(height->tag()));
}

TEST_F(Labels, TakeTheColoursOfTheWorstCheckOfTheirExpression) {
    QDS::EXP_generic* expression = SCALAR_ask(show_height()->tag())->GetExpressions()[0];
    MQC_create_check(expression, {.name = "Error", .most = 30});
    MQC_create_check(expression, {.name = "Note", .most = 15, .severity = JA_VALIDATION_information});
    MQC_create_check(expression, {.name = "Warning", .most = 20, .severity = JA_VALIDATION_warning});
    // The height exceeds this limit in each case below, but a skipped check must not count.
    MQC_create_check(expression, {.name = "Off", .most = 1, .skipped = true});
    // 16 exceeds only the Note limit of 15, 21 also the Warning limit of 20, and 31 all three. 15
    // comes last to show that a limit itself still passes and that the colours return to normal.
    const std::pair<const char*, const char*> cases[] = {
        {"16", "black on cyan"}, {"21", "black on yellow"}, {"31", "white on red"}, {"15", "black on white"}};
    for (const auto& [height, colours] : cases) {
        set("height", height);
        DISP_OBJ_update_all_objects();  // drawn again without the check data, as for a picture
        DISP_OBJ_make_display_current();
        EXPECT_EQ(look(), colours);
    }
    EXPECT_EQ(EXP__find_check_data(expression->tag()), nullptr);
    EXP__initialize_check_data(part);
    // The height is 15 by now and no check fails, so the text names the checks in force, not the
    // failed ones.
    EXPECT_EQ(EXP__find_check_data(expression->tag())->text, "Error,Note,Warning");
}

TEST_F(Labels, AConstructionPointGoesUnlessItWasMadeVisible) {
    for (const bool visible : {false, true}) {
        QDS::RM_entity* point = RM_create_entity(part, *QDS::Zelt::point({1, 2, 3}));
        // The tag is kept because the pointer is no use once the point has been deleted.
        const tag_t tag = record.inputs[1] = point->tag();
        record.input_kind[1] = JA_POINT_INPUT;
        RM_facts(tag).smart = true;
        point->SetBlanked(!visible);
        DLOG__check_to_delete_smart_point(&record, 1);
        // Only the blanked point is deleted, but the input is emptied in both cases.
        EXPECT_EQ(TAG_ask_pointer_of_tag(tag) != nullptr, visible);
        EXPECT_EQ(record.input_kind[1], JA_NO_INPUT);
    }
}
