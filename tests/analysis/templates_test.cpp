// Palette entries keep analyses, and make them anew on other objects.
#include "qdutilsint/analysis/templates.h"

#include "application/sample_part.h"
#include "application/start.h"
#include "groupwork/group.h"
#include "modelstore/context.h"
#include "shapeops/ao_draw.h"
#include "shapeops/deviation.h"
#include "tests/palettes/palettes.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class Templates : public Palettes {
protected:
    Templates() { CONTEXT_set_root_part(part); }
    // A palette whose only entry "combs" holds these definitions, or names their file.
    void open(const std::string& definitions) const {
        PAL_close_palette_file((folder + "/analyses.pax").c_str());
        const bool is_file = definitions.ends_with(".xml");
        const std::string data = is_file ? "<Filename>" + definitions + "</Filename>"
                                         : "<AnalysisTemplateData>" + definitions + "</AnalysisTemplateData>";
        const std::string file =
            write("analyses", "name='Analyses'",
                  "<PaletteEntry id='a'><Presentation name='combs'/><References><GeometricReference "
                  "selection='Face Spline Circle Line LinearEdge CircularEdge'/></References>"
                  "<ObjectData class='Analysis Template'>" +
                      data + "</ObjectData></PaletteEntry>");
        PAL_activate_window(PAL_open_palette_file(file.c_str()));
    }
    static std::string define(const std::string& kind, const std::string& settings) {
        return "<Definition id='1' Name='x' AnalysisType='" + kind + "' Checked='1' " + settings + "/>";
    }
    std::string read(const std::string& name = "analyses.pax") const {
        std::string text;
        return CFI_read_file(folder + "/" + name, &text) == 0 ? text : "none";
    }
    std::vector<std::string> definitions() const {  // without their numbers
        std::vector<std::string> found;
        const std::string text = read();
        for (std::size_t at = 0; (at = text.find("<Definition id=", at)) != std::string::npos; ++at)
            found.push_back(text.substr(text.find(" Name=", at), text.find("/>", at) - text.find(" Name=", at)));
        return found;
    }
    std::vector<AO*> analyses() const { return AO_ask_analyses_of_part(part); }
    tag_t find(const std::string& name) const {
        for (const RM_entity* entity : RM_ask_entities_of_part(part))
            if (entity->GetUserObjectName() == name) return entity->tag();
        ADD_FAILURE() << name;
        return NULL_TAG;
    }
    const Session session;
    const tag_t part = create_shapes_part();
};

// Gives each setting a value of its own, but those that templates fix.
struct Different {
    int count = 0;
    bool takes_all() const { return false; }
    template <class T> void operator()(const char*, T& value, const AO_row_s& row = {}) {
        if (!row.is_read) return;
        if constexpr (std::is_same_v<T, std::string>)
            value = "30+" + std::to_string(++count);
        else if constexpr (std::is_same_v<T, std::vector<double>>)
            value = {1.5, 2.25};
        else
            AO_for_numbers(value, [&]<class N>(N& number) {
                if constexpr (std::is_same_v<N, bool>)
                    number = ++count % 3 != 0;
                else
                    number = std::is_floating_point_v<N> ? ++count + 0.125 : 2;
            });
    }
};
template <class Parms> Parms make_different() {
    Parms parms;
    Different different;
    parms.rows(different);
    return parms;
}

TEST_F(Templates, KeepEachKindAsItIs) {
    const auto check = [this](const std::string& from, const std::string& to, const auto& parms) {
        SCOPED_TRACE(AO_ask_kind_name(parms.kind));
        const std::string name = AO_ask_kind_name(parms.kind);
        const tag_t first = AO::Create({find(from)}, parms)->tag();
        open("<Definition AnalysisType='Unknown' Checked='1'/>");  // with another entry, no dialog opens
        UI_script user{{"Edit Analysis Template", {("check " + name).c_str(), "press Add to template", "press OK"}}};
        UI_do("popup combs Edit");
        OM_delete_object(TAG_ask_pointer_of_tag(first));
        EXPECT_EQ(UPDATE_do_update(), 0);

        UI_do("drag combs to " + to);
        ASSERT_THAT(analyses(), SizeIs(1));
        EXPECT_EQ(analyses()[0]->GetKind(), parms.kind);
        UI_script again{{"Edit Analysis Template", {("check " + name).c_str(), "press Add to template", "press OK"}}};
        UI_do("popup combs Edit");
        const std::vector<std::string> written = definitions();
        ASSERT_THAT(written, SizeIs(2));
        EXPECT_EQ(written[0], written[1]);
        UI_do("undo");
        EXPECT_THAT(analyses(), IsEmpty());
    };
    const std::string face = "Body(8) face 1", other_face = "Cylinder(1) side";
    check(face, other_face, make_different<DDAO_PARM_s>());
    auto grid = make_different<MSAO_PARM_s>();
    grid.grid_type = 40;
    grid.plane = {};
    check(face, other_face, grid);
    check(face, other_face, make_different<HPAO_PARM_s>());
    check(face, other_face, make_different<SCAO_PARM_s>());
    check("wave", "bend", make_different<CCAO_PARM_s>());
    check("wave", "bend", make_different<CAAO_PARM_s>());
    check(face, other_face, make_different<SIAO_PARM_s>());
    check(face, other_face, make_different<DRAO_PARM_s>());
    check(face, other_face, make_different<LRAO_PARM_s>());
    check(face, other_face, make_different<FCAO_PARM_s>());
    check(face, other_face, make_different<FAAO_PARM_s>());
    auto sections = make_different<CSAO_PARM_s>();
    sections.placement = 0;
    sections.anchor = {};
    sections.anchor_x = {0.8, 0.6, 0};
    sections.anchor_y = {-0.6, 0.8, 0};
    sections.spacing = 0.5;  // so that planes meet any face
    for (sections.alignment = 0; sections.alignment < 5; ++sections.alignment) check(face, other_face, sections);
    sections.placement = CSAO_PARM_s::one_plane;
    check(face, other_face, sections);
}

TEST_F(Templates, FixSomeSettingsOfGauges) {
    DDAO_PARM_s parms;
    parms.show_deviation = 1;
    parms.across_curves = true;
    parms.measurement_options = 1;
    parms.extreme_options = 2;
    parms.inner_tolerances[0] = parms.outer_tolerances[0] = -0.5;
    parms.inner_tolerances[1] = parms.outer_tolerances[1] = 0.25;
    AO::Create({find("Body(8) face 1"), find("Cylinder(1) side")}, parms);
    open("");
    UI_script user{{"Edit Analysis Template", {"check Deviation Gauge", "press Add to template", "press OK"}}};
    UI_do("popup combs Edit");
    EXPECT_THAT(
        definitions(),
        ElementsAre(
            R"( Name="Deviation Gauge" AnalysisType="Deviation Gauge" Checked="1" Threshold="0.000000" NumSamples="50")"
            R"( U_Start="0.000000" U_End="100.000000" V_Start="0.000000" V_End="100.000000")"
            R"( MaxCheckingAngle="0.500000" CrossCurveDeviation="1" Option2D="0")"
            R"( ProjVec="1.000000 0.000000 0.000000")"
            R"( ProjPlane="1.000000 0.000000 0.000000 0.000000 1.000000 0.000000" ShowDeviation="0")"
            R"( ScaleFactor="1.000000" NumTargets="2" MaxCheckingDist="100.000000" DisplayOptions="1 1 0 0 0 1")"
            R"( ColorPlotOptions="0" AutoScale="0" InnerTolerances="-0.500000 0.250000")"
            R"( OuterTolerances="-0.500000 0.250000" MaxMinOptions="2" MaxMinReportingOptions="2" G0ValueOptions="2")"
            R"( NumG0Values="0" ReverseNeedles="0" MeasurementOptions="1" ProjVecDefined="0" Version="3" LengthUnit="Millimeters" )"));
}

TEST_F(Templates, CutWhereTheFacesAre) {
    open(define("Section Analysis",
                "Placement='0' Alignment='1' NumberEnabled='0' Number='1' SpacingEnabled='1' Spacing='5000' Offset='7' "
                "AnchorOrigin='900 900 900' AnchorXAxis='1 0 0' AnchorYAxis='0 1 0'") +
         define("Grid Analysis",
                "SectionGridMode='51' NumSections='0 0 4' Limited='0 0 1' ParallelPlanes='0 0 1' "
                "RefPlane='900 900 900 1 0 0 0 1 0'") +
         define("Section Analysis", "Placement='3' Infinite='1'"));
    UI_do("drag combs to Cylinder(1) side");
    ASSERT_THAT(analyses(), SizeIs(3));
    EXPECT_THAT(AO_ask_sections(*analyses()[0]), SizeIs(1));
    EXPECT_EQ(analyses()[0]->GetParms<CSAO_PARM_s>().offset, 7);
    EXPECT_THAT(AO_ask_sections(*analyses()[1]), SizeIs(4));
    EXPECT_EQ(analyses()[1]->GetKind(), AO_section) << "what a grid becomes, where it can";
    EXPECT_THAT(AO_ask_sections(*analyses()[2]), SizeIs(1));
}

TEST_F(Templates, LightUpFacesThatStandElsewhere) {
    constexpr int by_angle = HPAO_PARM_s::by_angle, stripes = HPAO_PARM_s::stripes;
    const auto make = [this](const std::string& settings) {
        open(define("Highlight Lines Analysis", "LightPlane='900 900 900 1 0 0 0 1 0' LightSpacing='2' " + settings));
        UI_do("drag combs to Extrude(5) bottom");
        return analyses().back()->GetParms<HPAO_PARM_s>();
    };
    const std::string three = "NumLights='3' LightPos='-2 0 2' ";
    const Math::Point3 above = make(three).light_plane.origin;
    EXPECT_FALSE(analyses().back()->GetFigure().is_empty());
    EXPECT_LT(above.x, 100);
    const auto striped = make(three + "LightType='1'");
    EXPECT_EQ(std::tuple(striped.light_plane.origin, striped.light_type), std::tuple(above, stripes));
    const auto angles = make(three + "ReflectionType='2' NumIsoAngles='2' IsoAngles='40 80'");
    EXPECT_EQ(std::tuple(angles.reflection_type, angles.lights), std::tuple(by_angle, 2));
    EXPECT_THAT(angles.light_positions, ElementsAre(-1, 1)) << "for when the user goes over to lights";
    EXPECT_THAT(angles.iso_angles, ElementsAre(40, 80));
    const auto dark = make("NumLights='0' ");
    EXPECT_EQ(std::tuple(dark.light_plane.origin, dark.light_spacing), std::tuple(Math::Point3{900, 900, 900}, 2))
        << "what doesn't help isn't kept";
}

TEST_F(Templates, ChooseTheTargetsThatSuitThem) {
    open(define("Deviation Gauge", "") + define("Face Analysis", "") + define("Curve Curvature Analysis", "") +
         define("Unknown Analysis", "") + "<Other analysistype='Draft Analysis' CHECKED='1'/>" +
         "<Definition AnalysisType='Face Curvature Analysis' Checked='2'/>");
    const tag_t face = find("Cylinder(1) side"), spline = find("wave"), arc = find("bend");
    const auto apply = [&](const std::vector<tag_t>& selected) {
        for (const tag_t object : selected) PSCM_tag_selected(object);
        UI_do("open combs");
        PSCM_remove_all_objects(-1);
        std::vector<std::pair<int, std::size_t>> made;
        for (const AO* analysis : analyses()) made.emplace_back(analysis->GetKind(), analysis->GetTargets().size());
        if (!made.empty()) UI_do("undo");
        return made;
    };
    using Made = std::pair<int, std::size_t>;
    EXPECT_THAT(apply({face, spline, arc}), ElementsAre(Made(AO_deviation_gauge, 1), Made(AO_face, 1),
                                                        Made(AO_curve_curvature, 2), Made(AO_draft, 1)));
    EXPECT_THAT(apply({spline, arc, face}), ElementsAre(Made(AO_deviation_gauge, 2), Made(AO_face, 1),
                                                        Made(AO_curve_curvature, 2), Made(AO_draft, 1)));
    EXPECT_THAT(apply({find("Body(8) body")}),
                ElementsAre(Made(AO_deviation_gauge, 1), Made(AO_face, 1), Made(AO_draft, 1)))
        << "the faces of a sheet";
    EXPECT_THAT(apply({find("Cylinder(1) body")}), IsEmpty()) << "of a solid body none";
    PSCM_tag_selected(face);
    CONTEXT_set_work_part(PART_create("other", "", PART_metric));
    try {
        UI_do("open combs");
    } catch (const UI_refused&) {}
    EXPECT_THAT(analyses(), IsEmpty()) << "and none outside the work part";
}

TEST_F(Templates, LengthsAreTheSameInAPartOfInches) {
    constexpr double inch = 25.4;
    const tag_t face = find("Body(8) face 1");
    AO::Create({face}, DRAO_PARM_s{.origin = {inch, 0, 2 * inch}, .positive_limit = 5});
    AO::Create({face}, FCAO_PARM_s{.curvature = FCAO_PARM_s::gaussian, .range = 1 / inch, .centre = 1});
    AO::Create({face}, CSAO_PARM_s{.is_by_spacing = true, .spacing = inch / 8, .is_scale_automatic = false});
    AO::Create({face}, DDAO_PARM_s{.farthest = 3 * inch});
    open("");
    UI_script user{{"Edit Analysis Template",
                    {"check Draft Analysis", "check Face Curvature Analysis", "check Section Analysis",
                     "check Deviation Gauge", "press Add to template", "press OK"}}};
    UI_do("popup combs Edit");

    const tag_t inches = create_inch_part();
    CONTEXT_set_root_part(inches);
    UI_do("drag combs to Cylinder(1) side");
    const std::vector<AO*> made = AO_ask_analyses_of_part(inches);
    ASSERT_THAT(made, SizeIs(4));
    const auto draft = made[0]->GetParms<DRAO_PARM_s>();
    EXPECT_NEAR(draft.origin.x, 1, 1e-6);
    EXPECT_NEAR(draft.origin.z, 2, 1e-6);
    EXPECT_EQ(draft.positive_limit, 5);
    EXPECT_NEAR(made[1]->GetParms<FCAO_PARM_s>().range, inch, 1e-3) << "a curvature by two";
    const auto sections = made[2]->GetParms<CSAO_PARM_s>();
    EXPECT_NEAR(sections.spacing, 0.125, 1e-6);
    EXPECT_NEAR(sections.scale, 100 / inch / inch, 1e-6) << "a needle of 100 mm where the radius is 1 mm";
    EXPECT_NEAR(made[3]->GetParms<DDAO_PARM_s>().farthest, 3, 1e-6);

    open(define("Draft Analysis", "DrawOrigin='1 2 3'"));  // by hand, without a unit
    UI_do("drag combs to Cylinder(1) side");
    EXPECT_EQ(AO_ask_analyses_of_part(inches).back()->GetParms<DRAO_PARM_s>().origin, (Math::Point3{1, 2, 3}));
}

TEST_F(Templates, ChangeTheAnalysisThatACurveHas) {
    AO* former = AO::Create({find("wave")}, CAAO_PARM_s{.density = 3});
    open(define("Curve Curvature Analysis", "density='44' DENSITY='77' ShowCombs='2' ShowPeaks='1'"));
    UI_do("drag combs to wave");
    ASSERT_THAT(analyses(), ElementsAre(former));
    EXPECT_EQ(former->GetParms<CAAO_PARM_s>().density, 77);
    EXPECT_FALSE(former->GetParms<CAAO_PARM_s>().shows_combs);
    EXPECT_TRUE(former->GetParms<CAAO_PARM_s>().shows_peaks);
    UI_do("drag combs to wave");
    EXPECT_EQ(MT_ask_status_area(), "The analyses have the template's settings already.");
    UI_do("undo");
    EXPECT_EQ(former->GetParms<CAAO_PARM_s>().density, 3);
}

TEST_F(Templates, AreOneStepAndOneGroup) {
    open(define("Face Analysis", "") + define("Draft Analysis", ""));
    UI_do("drag combs to Cylinder(1) side");
    UI_do("drag combs to Cone(2) side");
    ASSERT_THAT(GROUP_ask_groups_of_part(part), SizeIs(1));
    EXPECT_THAT(GROUP_ask_members(GROUP_find_by_name(part, "combs")), SizeIs(4));
    UI_do("undo");
    EXPECT_THAT(GROUP_ask_members(GROUP_find_by_name(part, "combs")), SizeIs(2));
    UI_do("undo");
    EXPECT_THAT(GROUP_ask_groups_of_part(part), IsEmpty());
    EXPECT_THAT(analyses(), IsEmpty());
}

TEST_F(Templates, OpenTheDialogOfASingleAnalysis) {
    static std::vector<std::string> opened;
    for (const char* name : {"DeviationGauge", "SurfaceContinuityAnalysis", "SectionAnalysis::SectionAnalysis",
                             "SectionAnalysisEx_Dialog", "LocalRadiusAnalysis"})
        UIFW_register_command(std::string("QDS::ModlAOUI::") + name, [](const UIFW_start_s& start) {
            opened.emplace_back(static_cast<AO*>(start.object)->GetKindName());
            return 1;  // as after Back
        });
    const auto apply = [this](const std::string& definitions) {
        open(definitions);
        opened.clear();
        UI_do("drag combs to Cylinder(1) side");
        EXPECT_THAT(analyses(), testing::Not(IsEmpty())) << "leaving the dialog takes back only what it did";
        UI_do("undo");
        EXPECT_THAT(analyses(), IsEmpty());
        return opened;
    };
    EXPECT_THAT(apply(define("Deviation Gauge", "")), ElementsAre("Deviation Gauge"));
    EXPECT_THAT(apply(define("Face Analysis", "") + define("Deviation Gauge", "")), IsEmpty());
    EXPECT_THAT(apply(define("Grid Analysis", "SectionGridMode='40'")), ElementsAre("Grid Analysis"));
    EXPECT_THAT(apply(define("Section Analysis", "SectionGridMode='51'")), IsEmpty());
    EXPECT_THAT(apply(define("Section Analysis", "Placement='3'")), ElementsAre("Section Analysis"));
    EXPECT_THAT(apply(define("Section Analysis", "Placement='0' Alignment='1'")), IsEmpty());
    EXPECT_THAT(apply(define("Draft Analysis", "")), IsEmpty());
}

TEST_F(Templates, AreRefusedWithAMessage) {
    const auto refuse = [](const char* title) {
        UI_script user{{title, {"press OK"}}};
        try {
            UI_do("drag combs to wave");
        } catch (const UI_refused&) {}
    };
    open(define("Curve Curvature Analysis", "") + define("Curve Curvature Analysis", ""));
    refuse("Invalid template");
    RegisterTargetEntityFilterCallBack([](tag_t) { return false; });
    refuse("Analysis Objects Template");
    RegisterTargetEntityFilterCallBack(nullptr);
    smUIenterState(MB_ask_main_menubar(), 6);
    refuse("Analysis Template");
    UI_do("popup combs Edit");  // opens nothing
    smUIexitState(MB_ask_main_menubar(), 6);
    EXPECT_THAT(analyses(), IsEmpty());
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);

    PSCM_tag_selected(find("wave"));
    UI_do("open combs");
    EXPECT_THAT(analyses(), SizeIs(1)) << "on a selection, the second changes what the first has made";
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), IsEmpty()) << "the next command would take it, too";
}

TEST_F(Templates, LeaveNothingWhereTheUpdateFails) {
    open(define("Face Analysis", "") + define("Draft Analysis", ""));
    UPDATE_register_evaluator(UPDATE_measures, [](const std::vector<tag_t>&) { return UPDATE_in_circles; });
    UI_script user{{"Analysis Template", {"press OK"}}};
    UI_do("drag combs to Cylinder(1) side");
    EXPECT_THAT(analyses(), IsEmpty());
    EXPECT_THAT(GROUP_ask_groups_of_part(part), IsEmpty());
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

TEST_F(Templates, AreEditedInTheirDialog) {
    for (const double density : {1., 2.}) AO::Create({find("Body(8) face 1")}, LRAO_PARM_s{.shows_uv = density > 1});
    analyses()[1]->SetName("mine");
    open(define("Draft Analysis", "") + "<Definition id='7' Name='x' AnalysisType='Face Analysis'/><!-- -->" +
         "<Definition id='8' Name='y' AnalysisType='Unknown'/>");
    UI_script user{{"Edit Analysis Template",
                    {"set Template Name new", "check Local Radius Analysis (1) ''mine''", "press Add to template",
                     "rename Template Content > Local Radius Analysis to radius", "check x (1)", "select x",
                     "press Remove from template", "check x", "press Cancel"}}};
    UI_do("popup combs Edit");
    const std::string text = read();
    EXPECT_THAT(text, HasSubstr(R"(<Presentation name="combs")"));
    EXPECT_THAT(text, testing::Not(HasSubstr("Draft")));
    EXPECT_THAT(text, HasSubstr(R"(<Definition id="7" Name="x" AnalysisType="Face Analysis" Checked="0" />)"));
    EXPECT_THAT(text, HasSubstr(R"(<Definition id="9" Name="radius" AnalysisType="Local Radius Analysis" Checked="1")"
                                R"( ShowUV="1")"));

    UI_script nameless{{"Edit Analysis Template", {"set Template Name new", "set Template Name ", "press OK"}}};
    UI_do("popup combs Edit");
    EXPECT_THAT(read(), HasSubstr(R"(<Presentation name="new")"));
}

TEST_F(Templates, KeepWhatEachOfTwoSessionsAdds) {
    AO::Create({find("Body(8) face 1")}, FAAO_PARM_s());
    open("");
    const auto add = [this] {  // in another session
        std::string text = read();
        const std::string data = "<AnalysisTemplateData>";
        text.insert(text.find(data) + data.size(), define("Draft Analysis", ""));
        CFI_replace_file(folder + "/analyses.pax", text);
    };
    UI_script user{{"Edit Analysis Template", {"check Face Analysis", "press Add to template", add, "press OK"}}};
    UI_do("popup combs Edit");
    EXPECT_THAT(read(), testing::AllOf(HasSubstr(R"(id="1" Name="x" AnalysisType="Draft Analysis")"),
                                       HasSubstr(R"(id="2" Name="Face Analysis")")));
}

TEST_F(Templates, StandInFilesOfTheirOwn) {
    const std::string file = folder + "/own.xml";
    const auto write_file = [&](const std::string& text) { ASSERT_EQ(CFI_replace_file(file, text), 0); };
    AO::Create({find("Body(8) face 1")}, FAAO_PARM_s());
    const UI_script::Act add{"Edit Analysis Template", {"check Face Analysis", "press Add to template", "press OK"}};
    const std::string whole = "<AnalysisTemplateData>" + define("Draft Analysis", "") + "</AnalysisTemplateData>";
    write_file(whole);
    open("own.xml");
    {
        UI_script user{add};
        UI_do("popup combs Edit");
    }
    EXPECT_THAT(read("own.xml"), HasSubstr(R"(<Definition id="2" Name="Face Analysis")"));
    UI_do("drag combs to Cylinder(1) side");
    EXPECT_THAT(analyses(), SizeIs(3));
    UI_do("undo");

    for (const std::string& damaged : {std::string(), whole.substr(0, 60), std::string("<Palette/>")}) {
        write_file(damaged);
        const auto names_file = [] { EXPECT_THAT(UI_show(), testing::Contains(HasSubstr("own.xml"))); };
        const UI_script::Act told{"Analysis Template", {names_file, "press OK"}};
        UI_script user{told,
                       {"Edit Analysis Template", {"check Face Analysis", "press Add to template"}},
                       told,
                       {"Edit Analysis Template", {"press OK"}},
                       told};
        UI_do("popup combs Edit");
        EXPECT_EQ(read("own.xml"), damaged);
        EXPECT_THROW(UI_do("drag combs to Cylinder(1) side"), UI_refused);
        EXPECT_THAT(analyses(), SizeIs(1));
    }

    write_file(whole);
    const auto permissions = std::filesystem::status(file).permissions();
    std::filesystem::permissions(file, std::filesystem::perms::owner_read);
    UI_script user{{"Edit Analysis Template", {"check Face Analysis", "press Add to template"}},
                   {"Analysis Template", {"press OK"}},
                   {"Edit Analysis Template", {"press OK"}}};
    UI_do("popup combs Edit");
    std::filesystem::permissions(file, permissions);
    EXPECT_EQ(read("own.xml"), whole);
}

TEST_F(Templates, ClaimAnyNumberAndGetWhatIsThere) {
    for (const std::string count : {"-1", "1000000000", "x"}) {
        SCOPED_TRACE(count);
        const std::string is = "='" + count + "' ";
        open(define("Highlight Lines Analysis", "NumLights" + is + "LightPos='1 2' NumIsoAngles" + is +
                                                    "IsoAngles='3' StartIsoAngle='missing*2' EndIsoAngle='2*15'") +
             define("Grid Analysis", "NumSections='" + count + " " + count + "' Limited='1 1 1'") +
             define("Section Analysis", "Placement='0' Number='2' NumSamples" + is) +
             define("Face Curvature Analysis", "NumberOfContours" + is + "Resolution" + is) +
             define("Deviation Gauge", "NumSamples" + is + "NumG0Values" + is));
        UI_do("drag combs to Cylinder(1) side");
        ASSERT_THAT(analyses(), SizeIs(5));
        const auto lines = analyses()[0]->GetParms<HPAO_PARM_s>();
        EXPECT_LE(lines.lights, 2);
        EXPECT_EQ(lines.light_positions.size(), lines.lights);
        EXPECT_EQ(lines.iso_angles.size(), lines.iso_angle_count);
        EXPECT_EQ(lines.start_angle, "");
        EXPECT_EQ(lines.end_angle, "2*15");
        for (const AO* analysis : analyses()) analysis->GetFigure();
        UI_do("undo");
    }
    open(define("Highlight Lines Analysis", "NumLights='3' LightPos='1 2'"));
    UI_do("drag combs to Cylinder(1) top");
    EXPECT_THAT(analyses()[0]->GetParms<HPAO_PARM_s>().light_positions, ElementsAre(1, 2, 0));
}

}  // namespace
