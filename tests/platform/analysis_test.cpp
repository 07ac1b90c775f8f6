// Analysis objects follow what they analyse, and are kept, copied and exported as their part is.
#include <cmath>

#include "application/sample_part.h"
#include "clipkit/clipboard.h"
#include "corebase/cfi.h"
#include "featureops/exchange.h"
#include "groupwork/copy.h"
#include "modelaid/px.h"
#include "modelstore/part_file.h"
#include "modelstore/unit_table.h"
#include "shapeops/ao_draw.h"
#include "shapeops/deviation.h"
#include "tests/support/model.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Holds the figures, sections and settings of analyses against numbers worked out by hand. The
// fixture makes a fresh part of known shapes for each test; analyse() and edit() end with an
// update, after which the figure and the sections can be read. Tests then edit, undo, save, copy,
// convert or delete what an analysis stands on and ask it again. The settings tests at the end
// need no part: write() and read() carry settings through AO_write and AO_read as rows of key and
// text.
class Analyses : public Model {
protected:
    // The name is drawn anew for each fixture, and the destructor deletes the file whether the
    // test has passed or failed.
    const std::string file = CFI_merge_filespec(CFI_ask_temporary_directory(), CFI_create_unique_filename(), CFI_part);
    Analyses() { part = create_shapes_part(); }
    ~Analyses() override { CFI_delete_file(file); }

    // The type of parms decides which kind of analysis is made. The update runs before returning,
    // so callers can read the figure at once.
    AO* analyse(const char* name, const auto& parms) const {
        AO* analysis = AO::Create({find(name)->tag()}, parms);
        EXPECT_TRUE(analysis);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return analysis;
    }
    static double ask_bend(const AO* analysis) {  // the greatest of its first section
        const RM_figure_s& figure = analysis->GetFigure();
        // Rounded to nine decimals because callers compare with EXPECT_DOUBLE_EQ, which forgives
        // only the last few bits: 0.1000000000004 becomes 0.1. A figure without numbers gives 0,
        // which fails the comparison instead of reading past the end.
        return figure.numbers.empty() ? 0 : std::round(figure.numbers[0].value * 1e9) / 1e9;
    }
    void edit(const char* expression, const char* formula) const {
        // The variable is looked up in the part the fixture holds now; the shapes follow with the
        // update below.
        EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, expression), formula));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    static constexpr CSAO_PARM_s level{.number = 3, .shows_greatest = true};
};

TEST_F(Analyses, WriteTheirNumbersInTheUnitOfMeasures) {
    CONTEXT_set_root_part(part);
    // Kept as a copy and only worded anew below, so the unit has to be chosen in in_words and not
    // when the figure is made.
    const RM_figure_s::Number bend = analyse("Cylinder(1) side", level)->GetFigure().numbers.at(0);
    EXPECT_EQ(bend.in_words({}), "0.1 1/mm");
    // Rounding noise just below zero must not leave a minus sign.
    EXPECT_EQ((RM_figure_s::Number{{}, -1.8e-15, 1}).in_words({}), "0 mm");
    // A bend is one over a length, so it grows with the unit: 0.1 per mm is 0.1 * 25.4 = 2.54 per
    // inch.
    Part::Unit::SetInfoTypeOverride(part, MEASURE_LENGTH, Part::Unit::GetBaseType(Part::Unit::English, MEASURE_LENGTH));
    EXPECT_EQ(bend.in_words({}), "2.54 1/in");
    CONTEXT_set_root_part(PART_create("assembly", "", PART_english));
    // The scale applies to lengths, so a bend is divided by it: 0.1 / (1 / 25.4) = 2.54.
    EXPECT_EQ(bend.in_words({.scale = 1 / 25.4}), "2.54 1/in");
}

TEST_F(Analyses, FollowTheModelThroughUndoSavingAndSleep) {
    UNDO_QD_set_mark(UNDO_visible, "Analyse");
    // The tag is kept and the object asked from it after each step, so no pointer has to outlive
    // an update or an undo.
    const tag_t tag = analyse("Cylinder(1) side", level)->tag();
    EXPECT_EQ(OM_ask_user_name(tag).find("Section Analysis"), 0u);
    EXPECT_DOUBLE_EQ(ask_bend(TAG_ask<AO>(tag)), 0.1);
    EXPECT_THAT(AO_ask_sections(*TAG_ask<AO>(tag)), SizeIs(3)) << "the ends of the wall too";
    const RM_figure_s* drawn = &TAG_ask<AO>(tag)->GetFigure();
    EXPECT_EQ(&TAG_ask<AO>(tag)->GetFigure(), drawn) << "it is kept while nothing changes";

    UNDO_QD_set_mark(UNDO_visible, "Edit");
    edit("cylinder_diameter", "10");
    EXPECT_DOUBLE_EQ(ask_bend(TAG_ask<AO>(tag)), 0.2);
    // Goes back to the mark "Edit": the bend returns from 1 / 5 to 1 / 10, and the analysis stays
    // because it was made before that mark.
    UNDO_undo_latest();
    EXPECT_DOUBLE_EQ(ask_bend(TAG_ask<AO>(tag)), 0.1);

    ASSERT_EQ(PART_save_as(part, file), 0);
    PART_close(part);
    // Loading writes a new tag into part, so the analysis is searched for in the loaded part and
    // not by its former tag.
    ASSERT_EQ(PART_load(file, &part, nullptr), 0);
    ASSERT_THAT(AO_ask_analyses_of_part(part), SizeIs(1));
    const AO* opened = AO_ask_analyses_of_part(part)[0];
    EXPECT_DOUBLE_EQ(ask_bend(opened), 0.1);
    EXPECT_EQ(opened->GetParms<CSAO_PARM_s>().number, 3);

    FEATURE_RECORD* cylinder = FREC_ask_features_of_part(part)[0];
    // Suppressing the cylinder takes away the analysed face. The analysis must sleep, not die: it
    // leaves the list of entities, and the same object wakes with its old number.
    cylinder->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(opened->IsAsleep());
    EXPECT_THAT(RM_ask_entities_of_part(part), testing::Not(testing::Contains(opened)));
    cylinder->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_DOUBLE_EQ(ask_bend(opened), 0.1);
}

TEST_F(Analyses, GoWithTheLastTarget) {
    const tag_t ring = find("ring")->tag(), oval = find("oval")->tag();
    // The ring is given twice but counts once, hence two targets.
    const tag_t analysis = AO::Create({ring, oval, ring}, CAAO_PARM_s{})->tag();
    EXPECT_THAT(TAG_ask<AO>(analysis)->GetTargets(), SizeIs(2));
    EXPECT_THAT(ModlAO::AskChildrenAOsOfObject(oval), ElementsAre(analysis));
    EXPECT_EQ(IsCurveHasOldCaao(oval, false), analysis);
    EXPECT_EQ(IsCurveHasOldCaao(oval, true), NULL_TAG);
    // Logging only marks the object; it and whatever depends on it go with the update.
    const auto remove = [](tag_t object) {
        UPDATE_log_entity_to_delete(object);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    remove(ring);
    ASSERT_TRUE(TAG_ask<AO>(analysis));
    EXPECT_THAT(TAG_ask<AO>(analysis)->GetTargets(), SizeIs(1));
    // Set after the ring is gone, so the undo brings back the oval and the analysis but not the
    // ring.
    UNDO_QD_set_mark(UNDO_visible, "Delete");
    remove(oval);
    EXPECT_FALSE(TAG_ask<AO>(analysis));
    UNDO_undo_latest();
    ASSERT_TRUE(TAG_ask<AO>(analysis));
    EXPECT_THAT(ModlAO::AskChildrenAOsOfObject(oval), ElementsAre(analysis));

    EXPECT_FALSE(AO::Create({}, CAAO_PARM_s{}));
    // An analysis cannot itself be analysed, and one without targets is not made either.
    EXPECT_FALSE(AO::Create({analysis}, CAAO_PARM_s{}));
    EXPECT_FALSE(IsInputValidForCAAO(find("rail")->tag())) << "a line has no curvature";
    EXPECT_TRUE(IsInputValidForCAAO(oval));
}

TEST_F(Analyses, GoAlongWithCopiesButNotIntoExports) {
    analyse("Cylinder(1) side", level);
    const tag_t analysis = AO_ask_analyses_of_part(part)[0]->tag();
    const tag_t other = PART_create("other", "", PART_metric);
    EXPECT_EQ(ASSY_copy_objects(ASSY_ask_contents_of_part(part), other, {}, nullptr), 0);
    EXPECT_THAT(AO_ask_analyses_of_part(other), SizeIs(1));
    // The analysis itself cannot be transferred, yet its presence must not make the export of the
    // whole part fail.
    EXPECT_FALSE(ASSY_is_transferable(analysis));
    const std::string exported = file + ".stp";
    EXPECT_EQ(MODL_export_geometry(part, exported, Zelt::step_214), 0);
    CFI_delete_file(exported);

    Math::Point3 closest;
    // The wall has a radius of 10, so the middle section passes about 1 from this point; the
    // tolerance of 2 leaves room for that distance.
    EXPECT_EQ(pxclpt_xfrm({11, 0, 15}, analysis, nullptr, &closest), 0) << "it can be pointed at";
    EXPECT_NEAR(VEC3_mag(closest - Math::Point3{11, 0, 15}), 0, 2);
}

TEST_F(Analyses, ConvertedSectionsCutWhereTheFormerOnesDid) {
    const std::vector<tag_t> targets{find("Cylinder(1) side")->tag()};
    const auto heights = [](const AO* analysis) {
        std::vector<double> found;
        // A level section has one z throughout, so the middle of its first track is enough to tell
        // its height.
        for (const AO_tracks_t& line : AO_ask_sections(*analysis))
            found.push_back(std::round(line[0](0.5).point.z * 1e6) / 1e6);
        return found;
    };
    SSAO_PARM_s old;
    old.position = 15;
    old.density = 3;
    AO* former = AO::Create(targets, old);
    former->SetLayer(61);
    former->SetColor(6);
    former->SetName("cuts");
    EXPECT_THAT(heights(former), ElementsAre(0, 15, 30));
    const AO* grid = MSAOFactory::from_ssao(former);
    EXPECT_THAT(heights(grid), ElementsAre(0, 15, 30));
    EXPECT_EQ(grid->GetLayer(), 61);
    EXPECT_EQ(grid->GetColor(), 6);
    EXPECT_EQ(grid->GetName(), "cuts");
    EXPECT_THAT(heights(ModlAO::CreateSectionAOFromMSAO(grid)), ElementsAre(0, 15, 30));
    // Only a grid can be turned back; the former kind is refused with null.
    EXPECT_FALSE(ModlAO::CreateSectionAOFromMSAO(former));

    old.type = SSAO_PARM_s::radial;  // planes along the cylinder: a line to each side
    EXPECT_THAT(AO_ask_sections(*AO::Create(targets, old)), SizeIs(3));
    // The former kind counts both lines of a plane as one section, the grid counts each: 3 planes
    // give 3 sections there and 6 here.
    EXPECT_THAT(AO_ask_sections(*MSAOFactory::from_ssao(AO::Create(targets, old))), SizeIs(6));
}

TEST_F(Analyses, SectionCurvesAreAsLongAsTheSections) {
    CSAO_PARM_s parms{.number = 7};
    // Already of unit length: 0.36 + 0.64 = 1.
    parms.anchor_x = {0.6, 0, 0.8};  // they lean
    for (const char* name : {"Cylinder(1) side", "Cone(2) side", "Extrude(5) body", "Body(8) face 1"}) {
        const AO* analysis = AO::Create({find(name)->tag()}, parms);
        double sections = 0, curves = 0;
        for (const AO_tracks_t& line : AO_ask_sections(*analysis)) sections += AO_follow(line).length;
        for (const tag_t curve : AO_create_section_curves(*analysis))
            curves += Zelt::mass(TAG_ask<RM_entity>(curve)->GetShape())->amount;
        // Without this, no sections and no curves would agree as 0 and 0 and pass.
        EXPECT_GT(sections, 0);
        EXPECT_NEAR(curves, sections, 1e-5 * sections) << name;
    }
}

TEST_F(Analyses, SectionsStandAcrossAChainOfCurvesInAnyOrder) {
    const auto line = [this](double from, double to) {
        return RM_create_entity(part, *Zelt::line({from, 0, 0}, {to, 0, 0}))->tag();
    };
    // Together they run from 50 to 86, but the middle piece comes first and the pieces point in
    // different directions.
    const std::vector<tag_t> guides{line(60, 68), line(86, 68), line(60, 50)};
    EXPECT_TRUE(AO_is_profile(guides));
    // A line from 1 to 2 does not touch the one from 60 to 68, so they make no chain.
    EXPECT_FALSE(AO_is_profile({guides[0], line(1, 2)}));
    MSAO_PARM_s parms{.grid_type = 40, .anchor = {50, 0}, .counts = {4}};
    AO* analysis = AO::Create({find("Body(8) face 1")->tag()}, parms);
    // This grid type takes its places from the guides and has nothing to cut before they are set.
    EXPECT_THAT(AO_ask_sections(*analysis), IsEmpty());
    analysis->SetGuides(guides);
    std::vector<double> places;
    for (const AO_tracks_t& section : AO_ask_sections(*analysis))
        places.push_back(std::round(section[0](0.5).point.x * 1e6) / 1e6);
    // Four sections with both ends included leave three gaps: (86 - 50) / 3 = 12.
    EXPECT_THAT(places, ElementsAre(50, 62, 74, 86));
}

TEST_F(Analyses, EveryGridCutsTheFreeFormBodyAndKeepsItsRecord) {
    const std::vector<tag_t> targets{find("Body(8) face 1")->tag()};
    const tag_t guide = RM_create_entity(part, *Zelt::line({50, 0, 0}, {86, 0, 0}))->tag();
    // Each pair holds a grid type and the sections it must give with the settings below. The tens
    // of the type tell its method: 32 / 10 = 3.
    constexpr std::pair<int, std::size_t> grids[] = {
        {0, 7},  {1, 7},  {2, 7},  {3, 7},  {10, 6}, {11, 6}, {12, 6}, {13, 6}, {20, 7}, {21, 7}, {22, 7}, {23, 7},
        {30, 7}, {31, 4}, {32, 3}, {40, 4}, {41, 4}, {42, 4}, {43, 4}, {44, 4}, {45, 4}, {50, 9}, {51, 4}};
    for (const auto& [type, sections] : grids) {
        SCOPED_TRACE(type);
        MSAO_PARM_s parms{.grid_type = type, .counts = {4, 3, 3}, .by_number = {true, true, true}};
        const int method = type / 10;
        // Also fills in parms.plane, so it has to run before the analysis is created.
        const MSAO_size_s size = MSAO_calc_plane_n_size(method == 5, targets, &parms.plane);
        EXPECT_NEAR(std::max(size.width, size.height), 36, 1);
        const double w = size.width / 2, h = size.height / 2;
        // Corners go around the middle of the plane, hence half sizes: a width of 36 runs from -18
        // to 18.
        const MSAO_PARM_s::Pair outline[] = {{-w, -h}, {w, -h}, {w, h}, {-w, h}};
        const MSAO_PARM_s::Pair percent[] = {{0, 0}, {100, 0}, {100, 100}, {0, 100}};
        // Types 30 to 32 take their corners as percentages of the size, the others as lengths.
        std::ranges::copy(method == 3 ? percent : outline, parms.vertices);
        parms.radii[0] = 3, parms.radii[1] = 9;
        parms.families[1] = parms.families[2] = type == 50;
        if (method == 4) parms.anchor = {50, 0};

        AO* analysis = AO::Create(targets, parms);
        analysis->SetGuides({guide});
        // Comparing the stored form covers the settings together and shows that creating the
        // analysis has not altered them.
        EXPECT_EQ(AO_store(analysis->GetParms<MSAO_PARM_s>()), AO_store(parms));
        EXPECT_THAT(AO_ask_sections(*analysis), SizeIs(sections));
        // A section may fall into several tracks, so there can be more lines than sections.
        EXPECT_THAT(analysis->GetFigure().lines, SizeIs(testing::Ge(sections)));
    }
}

// ---- Settings ----
template <class Parms> std::vector<std::pair<std::string, std::string>> write(const Parms& parms) {
    // A list and not a map, so that the order of the rows can be tested too.
    std::vector<std::pair<std::string, std::string>> rows;
    AO_write(parms, [&](const char* key, const std::string& text) { rows.emplace_back(key, text); });
    return rows;
}
template <class Parms> Parms read(const std::map<std::string, std::string>& rows) {
    Parms parms;
    // A key without a row answers nullopt, and its setting keeps its default.
    AO_read(parms, [&](const char* key) { return rows.contains(key) ? std::optional(rows.at(key)) : std::nullopt; });
    return parms;
}

TEST(AnalysisSettings, AreWrittenAsTemplatesHaveThem) {
    CSAO_PARM_s sections{.placement = CSAO_PARM_s::one_plane};
    EXPECT_THAT(write(sections)[1], testing::Pair("Infinite", "1"));
    // Assigns the whole struct, so the placement set above falls back to its default as well.
    sections = {.offset = 2.5};
    const auto rows = write(sections);
    EXPECT_THAT(rows, testing::Contains(testing::Pair("Offset", "2.500000")));
    EXPECT_THAT(rows, testing::Not(testing::Contains(testing::Key("XYZEnabled"))));
    // Six decimals hold 2.5 exactly, so it comes back without loss.
    EXPECT_EQ(read<CSAO_PARM_s>({rows.begin(), rows.end()}).offset, 2.5);

    EXPECT_THAT(write(DDAO_PARM_s()),
                testing::Contains(testing::Pair("ProjPlane", "1.000000 0.000000 0.000000 0.000000 1.000000 0.000000")));
    // The space at the end belongs to the expected text; ProjPlane above has none.
    EXPECT_THAT(write(FCAO_PARM_s()),
                testing::Contains(testing::Pair("NormalOrientation", testing::EndsWith("0.000000 "))));
    EXPECT_THAT(write(HPAO_PARM_s()), testing::Not(testing::Contains(testing::Key("LightPos"))));
}

TEST(AnalysisSettings, SurviveWhateverStandsInAFile) {
    const auto curve = read<CAAO_PARM_s>({{"ShowCombs", "2"},
                                          {"ShowPeaks", "1"},
                                          {"ScaleFactor", "nan"},
                                          {"Density", "many"},
                                          {"ProjectionDir", "1 x"}});
    EXPECT_FALSE(curve.shows_combs) << "only 1 is true";
    EXPECT_TRUE(curve.shows_peaks);
    // A NaN would fail this comparison, as it equals nothing.
    EXPECT_EQ(curve.scale, 0);
    EXPECT_EQ(curve.density, CAAO_PARM_s().density);
    EXPECT_EQ(curve.projection_direction, (Math::Vector3{1, 0, 0}));
    EXPECT_TRUE(read<CCAO_PARM_s>({{"ShowNeedle", "2"}}).shows_needles) << "any number is true";
    // The same text is ignored for mode 50 and taken for mode 2, so the mode has to be known
    // before the bounds are used.
    EXPECT_FALSE(read<MSAO_PARM_s>({{"SectionGridMode", "50"}, {"Bounded", "1 1 1"}}).bounded[0]);
    EXPECT_TRUE(read<MSAO_PARM_s>({{"SectionGridMode", "2"}, {"Bounded", "1 1 1"}}).bounded[0]);
    // The count is only a claim: the text holds three numbers, one light, and no more may be made
    // of it.
    EXPECT_THAT(read<HPAO_PARM_s>({{"NumLights", "1000000000"}, {"LightPos", "1 2 3"}}).light_positions,
                ElementsAre(1, 2, 3));
    // A negative count gives no lights, although a position is there.
    EXPECT_THAT(read<HPAO_PARM_s>({{"NumLights", "-1"}, {"LightPos", "1 2 3"}}).light_positions, IsEmpty());
}

}  // namespace
