/*
 * Runs the import of part files and the copying of objects through the clipboard or into a file,
 * with the dialogs answered by a script. The sample part bracket is built anew for every test, and
 * its volume and centre of mass are the measure for what arrives elsewhere. A typical import test
 * saves the bracket, displays a part called plate, queues the dialog answers and runs the command.
 * The clipboard fixture extends the import fixture and makes the bracket the root part. Scripted
 * answers have to stand in the order in which the dialogs come up.
 */
#include "application/sample_part.h"
#include "clipkit/clipboard.h"
#include "corebase/error.h"
#include "corebase/host.h"
#include "featureops/hole.h"
#include "featureops/modl.h"
#include "groupwork/copied.h"
#include "groupwork/group.h"
#include "groupwork/transfer.h"
#include "modelstore/duc.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_facts.h"
#include "numerix/wcs.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/part_files/ui_part_export.h"
#include "qdutilsint/part_import/bui_part_import.h"
#include "scriptrec/measure.h"
#include "shapeops/ao.h"
#include "spacework/point_methods.h"
#include "spacework/scalar.h"
#include "spacework/scalar_methods.h"
#include "tests/part_files/file_commands.h"
#include "tests/support/point_at.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/selection/pscm.h"

namespace {

using testing::DoubleNear, testing::ElementsAre, testing::IsEmpty, testing::SizeIs;

class Transfer : public FileCommands {
protected:
    Transfer() { DLOG_register_ui_component(); }  // for the dialog "Point"
    // Keeps the order of the part's entities, since erase_if just drops what is not a solid body.
    // The tests rely on that when they take index 1 for the second copy.
    static std::vector<QDS::RM_entity*> bodies(tag_t part) {
        auto entities = RM_ask_entities_of_part(part);
        std::erase_if(entities, [](auto* entity) { return !ES_solid_is_a_solid_body(entity->tag()); });
        return entities;
    }
    // One volume per solid body, in the order of bodies(). The amounts are in the units of the
    // part itself, so those of an inch part are cubic inches.
    static std::vector<double> volumes(tag_t part) {
        std::vector<double> amounts;
        for (const auto* body : bodies(part)) amounts.push_back(mass(body->GetShape())->amount);
        return amounts;
    }
    // The index counts from 0 while the number in a feature's name counts from 1: index 3 of the
    // bracket is Hole(4). A bad index throws from at().
    static tag_t feature(tag_t part, int index) { return FREC_ask_features_of_part(part).at(index)->tag(); }
    static auto about(double amount) { return DoubleNear(amount, amount * 1e-5); }

    int import(const std::string& name, double scale = 1) const {
        return bui_Part__ImportPartFile(&options, &modes, scale, file(name).c_str(), false);
    }
    // Goes through the file box, which comes back after a file. The result tells how the loop
    // ended: MT_CANCEL, or MT_BACK after a symbol part.
    int choose() const { return bui_Part__ImportFileLoop(&options, &modes, false, 1, nullptr); }

    // Must stand before volume: members are initialised in the order of their declaration, and
    // volume is measured on this part.
    const tag_t bracket = create_sample_part();
    const double volume = volumes(bracket).at(0);
    bui_Part_import_options_s options{.filter = BUI_import_part_box};
    bui_Part_import_modes_s modes;
};
using Import = Transfer;

// The script answers the options, then the file box, and then one point dialog per copy. Two
// points are confirmed, and Cancel ends the series without taking them back.
TEST_F(Import, EachCopyHasFeaturesAndExpressionsOfItsOwnAndKeepsItsPlace) {
    bodies(bracket)[0]->SetColor(42);
    const auto centre = mass(bodies(bracket)[0]->GetShape())->axes.origin;
    save_all();
    close_all();
    tag_t plate = display("plate");
    UI_script user{{"Import Part", {"press OK"}},
                   {"Import Part", {"set File Name bracket", "press OK"}},
                   {"Point", {"press OK"}},
                   {"Point", {"set Z 50", "press OK"}},
                   {"Point", {"press Cancel"}}};
    bui_Part_Import();
    EXPECT_THAT(PART_ask_parts(), ElementsAre(plate));

    plate = reopen("plate");
    // A bracket has 8 features, so the third one of the second copy is at index 8 + 2 = 10 and is
    // numbered 8 + 3 = 11.
    EXPECT_EQ(OM_ask_user_name(feature(plate, 10)), "Extrude(11)");
    EXPECT_THAT(GROUP_ask_groups_of_part(plate), SizeIs(2));
    set(plate, "blend_radius_1", "1");
    set(plate, "blend_radius_1", "height_1 / 2");
    // The names with _1 belong to the second copy. Its radius was a plain number for a moment and
    // now follows its own height, which gives the bracket's volume again.
    EXPECT_THAT(volumes(plate), ElementsAre(about(volume), about(volume)));
    EXPECT_NEAR(mass(bodies(plate)[1]->GetShape())->axes.origin.z, centre.z + 50, 1e-6);
    EXPECT_EQ(bodies(plate)[1]->GetColor(), 42);
    set(plate, "width_1", "100");
    EXPECT_THAT(volumes(plate), ElementsAre(about(volume), testing::Gt(volume * 1.1)));
}

TEST_F(Import, TakesWhatAnotherSessionHasSavedSinceThePartWasOpened) {
    namespace fs = std::filesystem;
    const auto replace = [](const std::string& from, const std::string& to) {
        fs::copy_file(from, to, fs::copy_options::overwrite_existing);
    };
    save_all();
    const std::string path = file("bracket.prt"), former = file("former.prt"), newer = file("newer.prt");
    replace(path, former);
    set(bracket, "height", "20");
    const double higher = volumes(bracket).at(0);
    save_all();
    replace(path, newer);
    close_all();
    // The order counts: the former file has to be in place when the bracket is opened, and the
    // newer one may replace it just after that. Otherwise the open part would already have the new
    // height and the import would prove nothing.
    replace(former, path);
    const tag_t open = reopen("bracket");
    replace(newer, path);

    const tag_t plate = display("plate");
    EXPECT_EQ(import("bracket.prt"), MT_OK);
    EXPECT_THAT(volumes(plate), ElementsAre(about(higher)));
    EXPECT_EQ(base_import_part(path), 0);
    EXPECT_THAT(volumes(plate), ElementsAre(about(higher), about(higher)));
    // Reading the newer file must not touch the part that is open under the same name, so its old
    // volume is still expected.
    EXPECT_THAT(volumes(open), ElementsAre(about(volume)));
}

// Source and work part are the same here. Each pass must add one body although the part holds two
// by the second pass; if the first copy were copied along, there would be four bodies instead of
// three.
TEST_F(Import, APartPlacedInItselfTwiceComesTwice) {
    save_all();
    CONTEXT_set_root_part(bracket);
    const auto height_of = [](const QDS::RM_entity* body) { return mass(body->GetShape())->axes.origin.z; };
    const double height = height_of(bodies(bracket).at(0));
    for (const double z : {30.0, 60.0}) {
        wcs.origin = {0, 0, z};
        EXPECT_EQ(import("bracket.prt"), MT_OK);
    }
    std::vector<double> heights;
    for (const auto* body : bodies(bracket)) heights.push_back(height_of(body) - height);
    EXPECT_THAT(heights, testing::Pointwise(DoubleNear(1e-4), {0, 30, 60}));
    EXPECT_THAT(PART_ask_parts(), ElementsAre(bracket));
}

TEST_F(Import, KeepsTheSizeInAnInchPartAndScalesWithoutHistory) {
    save_all();
    const tag_t inches = create("inches", PART_english);
    CONTEXT_set_root_part(inches);
    // An inch has 25.4 mm, so the number goes down by 25.4 cubed, about 16387, while the body
    // keeps its real size.
    const double cubic_inches = volume / std::pow(25.4, 3);
    EXPECT_EQ(import("bracket.prt"), MT_OK);
    EXPECT_THAT(FREC_ask_features_of_part(inches), SizeIs(8));
    EXPECT_EQ(import("bracket.prt", 2), MT_OK);
    // Unscaled, the copy brought its 8 features; scaled, it arrives as a single one, which makes
    // 9.
    EXPECT_THAT(FREC_ask_features_of_part(inches), SizeIs(9));
    // Twice the length gives 2 * 2 * 2 = 8 times the volume.
    EXPECT_THAT(volumes(inches), ElementsAre(about(cubic_inches), about(8 * cubic_inches)));
    EXPECT_EQ(UNDO_undo_latest(), "Import Part");
    EXPECT_THAT(volumes(inches), SizeIs(1));
}

// They say how large the original is, also to a point that counts on them.
TEST_F(Import, LeavesSizesBehindWhenItScales) {
    // The three expressions depend on size in different ways: screws is a number without a unit,
    // board is computed from width, and reach is a number in millimetres.
    EXP_create(bracket, "screws", "4");
    const auto* board = EXP_create(bracket, "board", "width / 2");
    const auto* reach = EXP_create(bracket, "reach", "7", QDS::EXP_generic::Number, QDS::Part::Unit::GetType("mm"));
    for (const auto* size : {board, reach}) {
        // One scalar serves as all three coordinates, so board and reach each carry a point at (s,
        // s, s). That use must not bring them along.
        tag_t scalar = NULL_TAG, point = NULL_TAG;
        ASSERT_EQ(SO_create(bracket, SCALAR_exp_parms{size->tag()}, SO_after_modeling, &scalar), 0);
        ASSERT_EQ(SO_create(bracket, POINT_three_scalars_parms{{scalar, scalar, scalar}}, SO_after_modeling, &point),
                  0);
        SO_set_internal(point, false);
    }
    save_all();
    const tag_t plate = display("plate");
    EXPECT_EQ(import("bracket.prt", 2), MT_OK);
    EXPECT_TRUE(EXP_generic_ask_exp_of_var(plate, "screws"));
    for (const char* size : {"width", "board", "reach"}) EXPECT_FALSE(EXP_generic_ask_exp_of_var(plate, size)) << size;
    EXPECT_THAT(MT_ask_status_area(), testing::HasSubstr("The part's sizes are left behind"));
    EXPECT_EQ(import("bracket.prt"), MT_OK);
    EXPECT_TRUE(EXP_generic_ask_exp_of_var(plate, "board"));
}

// What was measured on an edge, or has lost something, would keep the number of the original.
TEST_F(Import, TakesOnlyThoseMeasuresAlongThatScaleWithIt) {
    // Measures the curves and defines name as half their length. The length is either an
    // expression made directly or the one of a measure feature; both end as a variable name in
    // length. A failing ASSERT leaves just this lambda, so the test goes on, though it counts as
    // failed.
    const auto half_length = [this](const char* name, const std::vector<tag_t>& curves, bool in_formula = false) {
        tag_t object = NULL_TAG, measure = NULL_TAG;
        std::string length;
        ASSERT_EQ(OrvaneOpen::MeasureManager.Length.Create(bracket, NULL_TAG, 0, curves, &object), 0);
        if (in_formula) {
            ASSERT_EQ(OrvaneOpen::MeasureLength.CreateExpression(object, 0, &length), 0);
        } else {
            ASSERT_EQ(OrvaneOpen::MeasureLength.CreateFeature(object, &measure), 0);
            length = SCALAR_ask(measure)->GetExpressions().at(0)->GetVarName();
        }
        ASSERT_EQ(OrvaneOpen::GenericMeasure.Dispose(object), 0);
        EXP_create(bracket, name, length + " / 2");
    };
    // Every call makes another entity of the same shape. Its length is the root of 30 * 30 + 40 *
    // 40, that is 50, so half of it is 25, and 75 at scale 3.
    const auto line = [this] { return RM_create_entity(bracket, *QDS::Zelt::line({0, 0, 50}, {0, 30, 90})); };
    const std::vector<QDS::RM_entity*> pieces = RM_ask_entities_of_body(bodies(bracket)[0]->tag());
    const auto is_edge = [](const auto* piece) { return piece->GetSubtype() == RM_edge; };
    const tag_t kept = line()->tag(), edge = (*std::ranges::find_if(pieces, is_edge))->tag();
    QDS::RM_entity* gone = line();
    half_length("line", {kept});
    half_length("line_in_formula", {kept}, true);
    // The edge stands beside a line that does scale, so one unsuitable curve has to be enough to
    // leave the measure behind.
    half_length("edge", {kept, edge});
    half_length("edge_in_formula", {kept, edge}, true);
    half_length("incomplete", {kept, gone->tag()});
    // The measure has to exist before one of its two curves is deleted, or it would not be
    // incomplete.
    OM_delete_object(gone);
    ASSERT_EQ(UPDATE_do_update(), 0);
    save_all();
    const tag_t plate = display("plate");
    EXPECT_EQ(import("bracket.prt", 3), MT_OK);
    for (const char* name : {"line", "line_in_formula"}) {
        const auto* scaled = EXP_generic_ask_exp_of_var(plate, name);
        ASSERT_TRUE(scaled) << name;
        EXPECT_NEAR(std::get<QDS::Formula::Number>(scaled->GetValue()).value, 3 * 25, 1e-9) << name;
    }
    for (const char* name : {"edge", "edge_in_formula", "incomplete"})
        EXPECT_FALSE(EXP_generic_ask_exp_of_var(plate, name)) << name;
}

// With its features it is built anew, without them never.
TEST_F(Import, TellsOfABodyThatWasOutOfDateWhenItScales) {
    save_all();
    // The delay is set before the edit, so the update leaves the body as it was before height
    // became 20. That makes it out of date.
    DUC_delay_model(bracket, true);
    EXP_edit(EXP_generic_ask_exp_of_var(bracket, "height"), "20");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // Declared before the listener that writes to it: locals are destroyed in reverse order, so
    // the listener goes first.
    std::vector<std::string> fixed;
    const QDS::Connection listener = ASSY_when_fixed().connect([&](const auto& names) { fixed = names; });
    display("plate");
    EXPECT_EQ(import("bracket.prt"), MT_OK);
    EXPECT_THAT(fixed, IsEmpty());
    EXPECT_EQ(import("bracket.prt", 2), MT_OK);
    EXPECT_THAT(fixed, testing::Contains(testing::EndsWith("body (out of date)")));
}

// Without history, nothing tells which of the copy's faces is which.
TEST_F(Import, BringsAnalysesAlongOrTellsOfThoseThatStayBehind) {
    const tag_t body = bodies(bracket)[0]->tag();
    QDS::AO::Create({body}, CSAO_PARM_s());
    QDS::AO::Create({ES_solid_ask_faces(body)[0]}, FAAO_PARM_s{.measure = FAAO_PARM_s::radius, .high = 5});
    save_all();
    const tag_t plate = display("plate");
    EXPECT_EQ(import("bracket.prt"), MT_OK);
    EXPECT_THAT(AO_ask_analyses_of_part(plate), SizeIs(2));
    EXPECT_THAT(MT_ask_status_area(), testing::Not(testing::HasSubstr("left behind")));
    // The turned axes have no bearing on the analyses. They add the second sentence to the status,
    // and the comparison with the full text shows that both messages are given together.
    wcs.axes = {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    EXPECT_EQ(import("bracket.prt", 2), MT_OK);
    // Two from the first import and one more, that of the whole body.
    EXPECT_THAT(AO_ask_analyses_of_part(plate), SizeIs(3));
    EXPECT_EQ(MT_ask_status_area(),
              "Some of the part's analyses are left behind. "
              "It is turned in the work part, like the work coordinate system.");
}

TEST_F(Import, BooleansAndFreeCurvesComeOnTheirLayers) {
    const tag_t shapes = create_shapes_part(), plate = display("plate");
    bodies(shapes)[0]->SetLayer(7);
    save_all();
    modes.layer = modes.source_layers;
    EXPECT_EQ(import("shapes.prt"), MT_OK);
    EXPECT_THAT(volumes(plate), testing::Pointwise(DoubleNear(1e-3), volumes(shapes)));
    // Free curves are dropped by bodies(), so they are counted here among all entities.
    EXPECT_EQ(RM_ask_entities_of_part(plate).size(), RM_ask_entities_of_part(shapes).size());
    EXPECT_EQ(bodies(plate)[0]->GetLayer(), 7);
}

TEST_F(Import, FollowsTheWcsAndKeepsTheOrderOfFeatures) {
    auto features = FREC_ask_features_of_part(bracket);
    // Index 3 is Hole(4) until the sixth feature, an edge blend, is put before it. The copy must
    // have the blend at that index, with the number of its new place.
    ASSERT_EQ(FREC_reorder(features[5], features[3], false), 0);
    const auto centre = mass(bodies(bracket)[0]->GetShape())->axes.origin;
    const tag_t plate = display("plate");
    // The work axes are turned a quarter about z and start at height 7. A point (10, 4, 2) goes to
    // 10 * (0, 1, 0) + 4 * (-1, 0, 0) + (0, 0, 2) + (0, 0, 7) = (-4, 10, 9), which is the pattern
    // checked below.
    wcs = {{0, 0, 7}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
    EXPECT_EQ(import("bracket.prt"), MT_OK);
    EXPECT_EQ(OM_ask_user_name(feature(plate, 3)), "Edge Blend(4)");
    const auto moved = mass(bodies(plate).at(0)->GetShape())->axes.origin;
    EXPECT_THAT((std::array{moved.x, moved.y, moved.z}),
                testing::Pointwise(DoubleNear(1e-4), {-centre.y, centre.x, centre.z + 7}));
}

TEST_F(Import, RemembersOnlyOptionsThatWereConfirmed) {
    UI_script user{{"Import Part", {"set Scale 3", "press Cancel"}},
                   {"Import Part", {sees("Scale: 1"), "set Scale 2", "press OK"}},
                   {"Import Part", {"press Cancel"}},  // the file box
                   {"Import Part", {sees("Scale: 2"), "set Scale 1", "press OK"}},
                   {"Import Part", {"press Cancel"}}};
    // The first call uses one entry of the script, the other two use two each. A scale confirmed
    // with OK is kept even if the file box is cancelled after it. The last call sets it back to 1,
    // because the value outlives a call.
    for (int i = 0; i < 3; ++i) bui_Part_Import();
}

TEST_F(Import, LeavesThePartUnmodifiedWhenItIsUndoneOrFails) {
    const tag_t plate = display("plate");
    save_all();
    ASSERT_EQ(CFI_replace_file(file("bad.prt"), "no part"), 0);
    modes.destination = modes.at_specified_csys;
    UI_script user{{"Coordinate System", {"set From WCS", "press OK"}},
                   {"Point", {"set Z 50", "press OK"}},
                   {"Import Part", {sees("damaged"), "press OK"}},
                   {"Coordinate System", {"set From WCS", "press OK"}},
                   {"Point", {"press OK"}},
                   {"Coordinate System", {"press Cancel"}}};
    // The first file fails after its place has been given; the second is placed once before
    // Cancel. One undo must then be enough to make the plate unmodified again, so the failure may
    // leave no change of its own.
    for (const char* name : {"bad.prt", "bracket.prt"})
        bui_Part__ImportPartFile(&options, &modes, 1, file(name).c_str(), true);
    EXPECT_TRUE(PART_ask_modified(plate));
    EXPECT_EQ(UNDO_undo_latest(), "Import Part");
    EXPECT_FALSE(PART_ask_modified(plate));
}

TEST_F(Import, EachCopyStartsAtTheCoordinateSystemThatIsGivenForIt) {
    const tag_t plate = display("plate");
    modes.destination = modes.at_specified_csys;
    // The second point dialog has to begin at Z 20, from the coordinate system given for that
    // copy, and not at the 50 typed for the first.
    UI_script user{{"Coordinate System", {"set From WCS", "press OK"}},
                   {"Point", {"set Type Inferred Point", "set Z 50", "press OK"}},
                   {"Coordinate System", {"set From WCS", "set Z 20", "press OK"}},
                   {"Point", {sees("Z: 20"), "press OK"}},
                   {"Coordinate System", {"press Cancel"}}};
    // Cancel ends the series but keeps the two copies, so MT_CANCEL is the normal result here.
    EXPECT_EQ(bui_Part__ImportPartFile(&options, &modes, 1, file("bracket.prt").c_str(), true), MT_CANCEL);
    EXPECT_THAT(volumes(plate), SizeIs(2));
}

TEST_F(Import, AnAssemblyBringsItsComponentsUnlessThePartMayHaveNone) {
    add(create("top"), bracket);
    save_all();
    close_all();
    const tag_t plate = display("plate");
    PART_facts(plate).piece_part = true;
    UI_script user{{"Import Part", {sees("enforced piece-part"), "press OK"}}};
    EXPECT_EQ(import("top.prt"), MT_CANCEL);
    // Whatever was loaded for the refused import is closed again, and the plate alone is left.
    EXPECT_THAT(PART_ask_parts(), SizeIs(1));
    PART_facts(plate).piece_part = false;
    EXPECT_EQ(import("top.prt"), MT_OK);
    EXPECT_THAT(OCC_ask_parts_in_assembly(reopen("plate")), SizeIs(2));
}

TEST_F(Import, AForeignFileIsPlacedOnceAndTheFileBoxComesBack) {
    for (const char* name : {"bracket.stp", "bracket.igs"}) ASSERT_EQ(PART_save_as(bracket, file(name)), 0);
    const tag_t plate = display("plate");
    // A part file asks for points until Cancel, but a foreign one takes a single point and leads
    // straight back to the file box. The box offers the last file again, also in the second call.
    UI_script user{{"Import Part", {"set File Name bracket.stp", "press OK"}},
                   {"Point", {"press OK"}},
                   {"Import Part", {"set File Name bracket.igs", "press OK"}},
                   {"Point", {"set Z 50", "press OK"}},
                   {"Import Part", {sees("File Name: bracket.igs"), "press Cancel"}},
                   {"Import Part", {sees("File Name: bracket.igs"), "press Cancel"}}};
    EXPECT_EQ(choose(), MT_CANCEL);
    EXPECT_EQ(choose(), MT_CANCEL);
    ASSERT_THAT(volumes(plate), ElementsAre(about(volume), about(volume)));
    const auto height = [&](int body) { return mass(bodies(plate)[body]->GetShape())->axes.origin.z; };
    EXPECT_NEAR(height(1) - height(0), 50, 1e-3);
}

TEST_F(Import, WhatCannotBeImportedIsToldAndChangesNothing) {
    const tag_t plate = display("plate");
    const int mark = UNDO_QD_ask_latest_mark();
    SYS_host().encrypted_files = {file("secret.prt")};
    const std::tuple<std::string, const char*, int> cases[] = {{"a.sym.prt", "symbol part file", MT_BACK},
                                                               {"secret.prt", "Administrator Password", MT_CANCEL}};
    for (const auto& [name, text, response] : cases) {
        ASSERT_EQ(CFI_replace_file(file(name), "Dear Sir"), 0);
        options.file = file(name);
        // The third entry confirms the box without typing a name, and the message after it is
        // about the file of the case. So a name that does not exist is not kept, and the preset
        // options.file is offered again.
        UI_script user{{"Import Part", {"set File Name lost", "press OK"}},
                       {"Import Part", {sees("does not exist"), "press OK"}},
                       {"Import Part", {"press OK"}},
                       {"Import Part", {sees(text), "press OK"}}};
        EXPECT_EQ(choose(), response);
    }
    {
        UI_script user{{"Import Part", {sees("letter.prt"), "press OK"}}};
        ASSERT_EQ(CFI_replace_file(file("letter.prt"), "Dear Sir"), 0);
        EXPECT_EQ(import("letter.prt"), MT_CANCEL);
    }
    EXPECT_THAT(RM_ask_entities_of_part(plate), IsEmpty());
    EXPECT_THAT(PART_ask_parts(), SizeIs(2));
    // A refusal must not leave a mark, or there would be an undo step that undoes nothing.
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
}

// The base is complete before these members are initialised, so they can use its bracket. The mark
// is noted before a test does anything, for comparison afterwards.
class Clipboard : public Transfer {
protected:
    Clipboard() { CONTEXT_set_root_part(bracket); }
    const tag_t body = bodies(bracket)[0]->tag(), hole = feature(bracket, 3);
    const int mark = UNDO_QD_ask_latest_mark();
};

TEST_F(Clipboard, ACopyLeavesNoMarkAndOutlivesItsPart) {
    UI_PART_export_to_clipboard(true, false, true);
    EXPECT_EQ(MT_ask_status_area(), "No objects have been copied onto the clipboard");
    PSCM_tag_selected(body);
    UI_PART_export_to_clipboard(true, false, true);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
    // With the bracket closed, the body and its expressions have to come from the clipboard
    // itself.
    close_all();

    const tag_t plate = display("plate");
    BUI_paste_part_file();
    ASSERT_THAT(volumes(plate), ElementsAre(about(volume)));
    EXPECT_EQ(value(plate, "depth"), 40);
    EXPECT_TRUE(PSCM_is_on_list(bodies(plate)[0]->tag()));
    EXPECT_THAT(PART_ask_parts(), ElementsAre(plate));
}

TEST_F(Clipboard, AHoleInABossGoesAlongWithBoth) {
    // The face has to exist, since the iterator is dereferenced without a check. The vector needs
    // a name because the iterator points into it.
    const auto find = [&](const char* face) {
        const std::vector<QDS::RM_entity*> all = RM_ask_entities_of_part(bracket);
        return *std::ranges::find(all, face, &QDS::RM_entity::GetUserObjectName);
    };
    // With true, the call makes a boss too. The part has 8 features, so this is Boss(9); it stands
    // on the face at height 12 and is 5 high, hence the 17 of the next hole.
    ASSERT_TRUE(MODL_create_hole({find("Extrude(3) top"), {40, 8, 12}, "6", "5", true}));
    // Without this update the next search would not find the top of the boss.
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_TRUE(MODL_create_hole({find("Boss(9) top"), {40, 8, 17}, "3", "2"}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const double drilled = volumes(bracket).at(0);
    PSCM_tag_selected(body);
    UI_PART_export_to_clipboard(true, false, true);
    const tag_t plate = display("plate");
    BUI_paste_part_file();
    ASSERT_THAT(volumes(plate), ElementsAre(about(drilled)));
}

TEST_F(Clipboard, ACutWarnsOfWhatGoesAlongAndLosesNothing) {
    UI_script user{{"Notification", {"press Cancel"}}, {"Notification", {"press OK"}}};
    PSCM_tag_selected(body);
    UI_PART_export_to_clipboard(true, true, true);
    EXPECT_THAT(FREC_ask_features_of_part(bracket), SizeIs(8));
    PSCM_tag_selected(body);
    UI_PART_export_to_clipboard(true, true, true);
    // Six features go and two stay, yet the plate receives 8 below: the two are copied without
    // being removed.
    EXPECT_THAT(FREC_ask_features_of_part(bracket), SizeIs(2));
    const tag_t plate = display("plate");
    BUI_paste_part_file();
    EXPECT_THAT(FREC_ask_features_of_part(plate), SizeIs(8));
    EXPECT_EQ(UNDO_undo_latest(), "Paste");
    EXPECT_EQ(UNDO_undo_latest(), "Cut");
    EXPECT_THAT(volumes(bracket), ElementsAre(about(volume)));
}

TEST_F(Clipboard, OnlyInTheWorkComponentDoesABodyTakeItsFeaturesAlong) {
    add(display("top"), bracket);
    const tag_t top = CONTEXT_ask_root_part(), plate = create("plate");
    const tag_t seen = OCC_ask_occs_of_entity_in_part(body, top).at(0);
    // Both passes paste into the same plate. With the assembly as work part the body comes as one
    // feature; with the bracket as work part six more are added, which makes 7.
    for (const auto& [work_part, features] : {std::pair{top, 1}, {bracket, 7}}) {
        CONTEXT_set_work_part(work_part);
        UI_PART_export_to_file(true, false, true, nullptr, 1, &seen, nullptr, true);
        EXPECT_EQ(CLIP_paste(plate, nullptr), 0);
        EXPECT_THAT(FREC_ask_features_of_part(plate), SizeIs(features));
    }
}

TEST_F(Clipboard, WhatComesFromAComponentStaysWhereItIsSeen) {
    constexpr QDS::Math::Matrix3 quarter_turn{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    const tag_t top = PART_create("top", "", PART_metric), inches = PART_create("inches", "", PART_english);
    ASSERT_EQ(OCC_add_instance(top, bracket, {{0, 0, 50}}), 0);
    // The inch part is shifted, turned and in other units, so a copy that ignored one of these
    // would show up elsewhere.
    ASSERT_EQ(OCC_add_instance(top, inches, {{100, 0, 0}, quarter_turn}), 0);
    CONTEXT_set_root_part(top);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    const tag_t seen = OCC_find_occurrence(components[0], body);
    // A shape has its centre in the coordinates of its own part. The component's transform carries
    // it into the assembly, where bodies of different components can be compared.
    const auto centre_of = [](tag_t component, const QDS::RM_entity* shown) {
        const auto centre = mass(shown->GetShape())->axes.origin;
        return OCC_ask_transform_of_occurrence(component)(QDS::Math::Point3{centre.x, centre.y, centre.z});
    };
    const QDS::Math::Point3 centre = centre_of(components[0], TAG_ask<QDS::RM_entity>(body));

    // Copied from the assembly, and then while one works in the component, beside what is its own.
    for (const tag_t copied_in : {top, inches}) {
        CONTEXT_set_work_part(copied_in);
        PSCM_tag_selected(seen);
        // By now the inch part owns the body pasted in the first pass. It is copied along with the
        // bracket's, so the count goes from 1 to 1 + 2 = 3.
        if (copied_in == inches) PSCM_tag_selected(bodies(inches).at(0)->tag());
        UI_PART_export_to_clipboard(true, false, true);
        CONTEXT_set_work_part(inches);
        ASSERT_EQ(CLIP_paste(inches, nullptr), 0);
        PSCM_remove_all_objects(-1);
    }
    ASSERT_THAT(bodies(inches), SizeIs(3));
    for (const QDS::RM_entity* copy : bodies(inches))
        EXPECT_THAT(centre_of(components[1], copy), IsAt(centre.x, centre.y, centre.z));
}

TEST_F(Clipboard, WhatBelongsToAnotherComponentIsNamedBeforeTheRestGoes) {
    const tag_t top = display("top"), own = RM_create_entity(top, *QDS::Zelt::point({}))->tag();
    add(top, bracket);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // Selected once for the three exports that follow: the assembly's own point, and a body seen
    // through the component.
    for (const tag_t object : {own, OCC_ask_occs_of_entity_in_part(body, top).at(0)}) PSCM_tag_selected(object);
    UI_script user{{"Copy Objects", {sees("Extrude(3) body in part bracket"), "press Cancel"}},
                   {"Copy Objects", {"press OK"}},
                   {"Cut Objects", {sees("Extrude(3) body in part bracket"), "press OK"}}};
    UI_PART_export_to_clipboard(true, false, false);
    EXPECT_EQ(CLIP_ask_source_name(), "");
    for (const bool cut : {false, true}) {
        UI_PART_export_to_clipboard(true, cut, false);
        const tag_t plate = create(cut ? "second" : "first");
        EXPECT_EQ(CLIP_paste(plate, nullptr), 0);
        // The point has come alone; the body named in the message stayed out.
        EXPECT_THAT(RM_ask_entities_of_part(plate), SizeIs(1));
    }
    EXPECT_FALSE(TAG_ask_pointer_of_tag(own));
}

TEST_F(Clipboard, WhatCannotGoIsExplained) {
    UI_script user{{"Paste", {sees("Cannot find data"), "press OK"}},
                   {"Copy Objects", {sees("All objects being copied are non-exportable."), "press OK"}},
                   {"Copy Objects", {sees("cannot be copied."), "press Cancel"}},
                   {"Copy Objects", {"press Details"}},
                   {"Export Part", {sees("Hole(4)"), "press OK"}},
                   {"Copy Objects", {"press OK"}},
                   {"Export Part", {sees("dart"), "press OK"}},
                   {"Cut Objects", {sees("Hole(4)"), "press Continue"}}};
    BUI_paste_part_file();
    PSCM_tag_selected(hole);
    UI_PART_export_to_clipboard(true, false, true);
    const tag_t sketch = feature(bracket, 1);
    // The sketch is exported twice with a different first argument. With true the clipboard stays
    // empty, with false the bracket becomes its source.
    UI_PART_export_to_file(true, false, true, nullptr, 1, &sketch, nullptr, true);
    EXPECT_EQ(CLIP_ask_source_name(), "");
    UI_PART_export_to_file(false, false, true, nullptr, 1, &sketch, nullptr, true);
    EXPECT_EQ(CLIP_ask_source_name(), "bracket");
    RM_facts(hole).rule_name = "DART";
    UI_PART_export_to_file(true, false, true, nullptr, 1, &body, nullptr, true);
    RM_facts(hole).undeletable = true;
    UI_PART_export_to_clipboard(true, true, true);
    // Even after Continue the undeletable hole stays, and with it all 8 features.
    EXPECT_THAT(FREC_ask_features_of_part(bracket), SizeIs(8));
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
}

TEST_F(Clipboard, ADimensionGoesOnlyWithItsGeometry) {
    const auto add_point = [&] { return RM_create_entity(bracket, *QDS::Zelt::point({}))->tag(); };
    const tag_t objects[] = {add_point(), add_point()};
    RM_facts(objects[0]) = {.kind = RM_kind_s{RM_dimension}, .annotated = {objects[1]}};
    UI_script user{{"Copy Objects", {sees("The associated geometry is not copied"), "press OK"}}};
    // With count 1 the dimension goes alone, is refused and leaves the clipboard empty. With count
    // 2 its geometry goes along, and the script has no dialog for that.
    for (const int count : {1, 2}) {
        UI_PART_export_to_file(true, false, true, nullptr, count, objects, nullptr, true);
        EXPECT_EQ(CLIP_ask_source_name(), count == 1 ? "" : "bracket");
    }
}

TEST_F(Clipboard, AnExportBeginsAtThePointAndAFailedOneCutsNothing) {
    const double centre = mass(bodies(bracket)[0]->GetShape())->axes.origin.x, point[] = {30, 0, 0};
    UI_script user{{"Notification", {"press OK"}}};
    UI_PART_export_to_file(false, false, false, "copy", 1, &body, point, true);
    // The second export uses the same name and throws. The cut may not have happened by then, so
    // the body and the mark are checked next.
    EXPECT_THROW(UI_PART_export_to_file(false, true, false, "copy", 1, &body, point, true), QDS::Error::Severe);
    EXPECT_THAT(volumes(bracket), SizeIs(1));
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
    // The given point becomes the origin of the new part: a centre at x = 40 would be found at 40
    // - 30 = 10.
    EXPECT_NEAR(mass(bodies(open("copy")).at(0)->GetShape())->axes.origin.x, centre - 30, 1e-6);
}

}  // namespace
