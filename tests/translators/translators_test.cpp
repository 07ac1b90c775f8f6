// The translators' dialogs, with the real programs behind them.
#include "src/translators/translators.h"

#include <sys/resource.h>

#include <csignal>

#include "application/sample_part.h"
#include "application/translators/installation.h"
#include "corebase/batch.h"
#include "corebase/env.h"
#include "featureops/modl.h"
#include "groupwork/transfer.h"
#include "modelstore/duc.h"
#include "modelstore/layer_states.h"
#include "modelstore/part_source.h"
#include "scriptrec/importer.h"
#include "sheetwork/dwg.h"
#include "tests/part_files/file_commands.h"
#include "tests/support/at_once.h"
#include "toolshelf/listwin.h"
#include "userwords/secret.h"
#include "vaultservice/vault.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;
using namespace testing;
namespace fs = std::filesystem;

namespace {

class Translators : public PartFolder {
protected:
    Translators() {
        ENV_set_variable("QDII_BASE_DIR", kit.c_str());
        set_translator_variables();
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
        CONTEXT_set_root_part(create("first"));
    }

    void import(int kind, const std::string& from, const char* outcome = "Import Translation Job") {
        const std::string name = "set File Name " + from;
        if (kind == TRANS_iges) ENV_set_variable("QDII_DISABLE_IMPORT_EXPORT_WARNING", "1");
        UI_script user{{kind == TRANS_iges ? "Import IGES" : "Import STEP214", {"press OK"}},
                       {kind == TRANS_iges ? "IGES File Name" : "Part 21 File Name", {name.c_str(), "press OK"}},
                       {outcome, {"press OK"}}};
        TRANS_import_dialog(kind);
    }
    static int export_all(int kind, bool replaces = false) {  // answers how many jobs failed
        const UI_script::Act dialog{kind == TRANS_iges ? "Export IGES" : "Export STEP214", {"press OK"}},
            all{"No Objects Selected", {"press Yes"}}, modified{"Modified Part", {"press Yes"}},
            submitted{"Export Translation Job", {"press OK"}};
        const UI_script user = replaces
                                   ? UI_script{dialog, {"Existing STEP File", {"press Yes"}}, all, modified, submitted}
                                   : UI_script{dialog, all, modified, submitted};
        TRANS_export_dialog(kind);
        return CFI_ask_script_jobs(true).failed;
    }
    static std::vector<RM_entity*> bodies(tag_t part = CONTEXT_ask_work_part()) {
        std::vector<RM_entity*> all = RM_ask_entities_of_part(part);
        std::erase_if(all, [](RM_entity* entity) { return ES_solid_ask_body(entity->tag()) != entity->tag(); });
        return all;
    }
    static double total(Zelt::Matter matter) {
        double sum = 0;
        for (const RM_entity* body : bodies()) sum += Zelt::mass(body->GetShape(), matter)->amount;
        return sum;
    }
    static MODL_feature* create_chipped_body(const char* name) {  // one of its edges is tiny
        const std::vector<Zelt::Vec3> corners{{0, 0, 0}, {10, 0, 0}, {10, 9.997, 0}, {9.997, 10, 0}, {0, 10, 0}};
        Zelt::Profile profile;
        for (std::size_t i = 0; i < corners.size(); ++i)
            profile.push_back({std::to_string(i), *Zelt::line(corners[i], corners[(i + 1) % corners.size()])});
        return MODL_create_body(CONTEXT_ask_work_part(), name, Zelt::extrude(2, profile, {}, 5)->shape);
    }
    std::vector<std::string> temporary_files() const {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(folder))
            if (const std::string name = entry.path().filename(); name.starts_with("or") && entry.is_regular_file())
                names.push_back(name);
        return names;
    }
    void TearDown() override { EXPECT_THAT(temporary_files(), IsEmpty()); }

    const std::string kit = fs::read_symlink("/proc/self/exe").parent_path().parent_path() / "application";
};

class TranslatorSamples : public Translators, public WithParamInterface<const char*> {};

}  // namespace

TEST_P(TranslatorSamples, KeepVolumeAndAreaInAndOutAndIn) {
    const std::string sample = file(fs::path(GetParam()).filename());  // the export goes beside it
    fs::copy_file(fs::path("/usr/share/opencascade/data") / GetParam(), sample);
    const int kind = sample.ends_with(".iges") ? TRANS_iges : TRANS_step_214;
    import(kind, sample);
    const double volume = total(Zelt::itself), area = total(Zelt::its_faces);
    ASSERT_GT(area, 0);
    ASSERT_EQ(export_all(kind), 0);
    CONTEXT_set_root_part(create("second"));
    import(kind, file(kind == TRANS_iges ? "first.igs" : "first.stp"));
    EXPECT_NEAR(total(Zelt::itself), volume, volume * 1e-3);
    EXPECT_NEAR(total(Zelt::its_faces), area, area * 1e-3);
}
INSTANTIATE_TEST_SUITE_P(, TranslatorSamples, Values("step/screw.step", "iges/hammer.iges"));

TEST_F(Translators, AnAssemblyComesBackWithItsComponentsInPlace) {
    const tag_t stand = create_sample_assembly();
    CONTEXT_set_root_part(stand);
    std::vector<Zelt::Vec3> middles;
    for (const tag_t body : OCC_ask_bodies_of_part_occ(OCC_ask_root_of_occ_part(stand))) {
        const Zelt::Vec3 own = Zelt::mass(TAG_ask<RM_entity>(OCC_ask_prototype_of_occ(body))->GetShape())->axes.origin;
        const auto [x, y, z] = OCC_ask_transform_of_occurrence(body)(Math::Point3{own.x, own.y, own.z});
        middles.push_back({x, y, z});
    }
    ASSERT_EQ(export_all(TRANS_step_214), 0);
    CONTEXT_set_root_part(create("second"));
    import(TRANS_step_214, file("stand.stp"));
    ASSERT_EQ(bodies().size(), middles.size());
    for (const RM_entity* body : bodies())
        EXPECT_THAT(middles, Contains(Truly([middle = Zelt::mass(body->GetShape())->axes.origin](Zelt::Vec3 was) {
                        return length(was - middle) < 1e-2;
                    })));
}

TEST_F(Translators, WhatHasChangedInAComponentIsExportedToo) {
    const tag_t top = create("top"), bracket = create_sample_part();
    add(top, bracket);
    save_all();
    set(bracket, "height", "24");
    CONTEXT_set_root_part(top);
    UI_script user{{"Export STEP214", {"press OK"}},
                   {"No Objects Selected", {"press Yes"}},
                   {"Modified Part", {sees("bracket"), "press Yes"}},
                   {"Export Translation Job", {"press OK"}}};
    TRANS_export_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
    CONTEXT_set_root_part(create("second"));
    import(TRANS_step_214, file("top.stp"));
    EXPECT_NEAR(Zelt::box(bodies().at(0)->GetShape())->b.z, 24, 1e-6);
}

TEST_F(Translators, ContinueLeavesOutWhatIsNotSavedAndSaysSo) {
    const tag_t top = create("top"), bracket = create_sample_part();
    add(top, bracket);
    save_all();
    set(bracket, "height", "24");
    const UI_script::Act modified{"Modified Part", {sees("since the last save is then left out"), "press Continue"}};
    for (const tag_t exported : {bracket, top}) {
        CONTEXT_set_root_part(exported);
        UI_script user{{"Export STEP214", {"press OK"}},
                       {"No Objects Selected", {"press Yes"}},
                       modified,
                       {"Export Translation Job", {"press OK"}}};
        TRANS_export_dialog(TRANS_step_214);
    }
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
    for (const char* written : {"bracket.stp", "top.stp"}) {
        CONTEXT_set_root_part(create(written + std::string(" again")));
        import(TRANS_step_214, file(written));
        EXPECT_NEAR(Zelt::box(bodies().at(0)->GetShape())->b.z, 12, 1e-6);
    }
}

TEST_F(Translators, ComponentsAreFoundWhereTheSessionFindsThem) {
    const tag_t top = create("top"), bracket = create_sample_part();
    add(top, bracket);
    save_all();
    close_all();
    fs::create_directory(file("library"));
    fs::rename(file("bracket.prt"), file("library/bracket.prt"));
    ASSY_ask_load_options().library = file("library");
    CONTEXT_set_root_part(open("top"));
    UI_script user{{"Export STEP214", {"press OK"}},
                   {"No Objects Selected", {"press Yes"}},
                   {"Export Translation Job", {"press OK"}}};
    TRANS_export_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
}

// Save leaves the part with the sizes alone: it is no component.
TEST_F(Translators, WhatHasChangedInAPartThatFormulasUseIsExportedToo) {
    const tag_t sizes = create("sizes"), top = create("top"), bracket = create_sample_part();
    EXP_create(sizes, "high", "12");
    add(top, bracket);
    set(bracket, "height", "\"sizes\"::high");
    save_all();
    set(sizes, "high", "24");
    ASSERT_THAT(PART_save_modified({bracket, top}).failed, IsEmpty());
    CONTEXT_set_root_part(top);
    UI_script user{{"Export STEP214", {"press OK"}},
                   {"No Objects Selected", {"press Yes"}},
                   {"Modified Part", {sees("sizes"), "press Yes"}},
                   {"Export Translation Job", {"press OK"}}};
    TRANS_export_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
    CONTEXT_set_root_part(create("second"));
    import(TRANS_step_214, file("top.stp"));
    EXPECT_NEAR(Zelt::box(bodies().at(0)->GetShape())->b.z, 24, 1e-6);
}

TEST_F(Translators, GeometryThatWaitsForItsUpdateIsNotExported) {
    const tag_t bracket = create_sample_part();
    CONTEXT_set_root_part(bracket);
    DUC_delay_model(bracket, true);
    set(bracket, "height", "24");
    EXPECT_EQ(export_all(TRANS_step_214), 1);
    EXPECT_FALSE(fs::exists(file("bracket.stp")));
    EXPECT_THAT(contents(file("bracket.log")), HasSubstr("The geometry waits for its update."));
}

TEST_F(Translators, TheUserHearsOfWhatAnotherSessionHasSaved) {
    const tag_t bracket = create_sample_part();
    CONTEXT_set_root_part(bracket);
    save_all();
    const std::string other = contents(file("bracket.prt"));
    set(bracket, "height", "24");
    save_all();
    pid_t session = 0;
    const auto save_there = [&] {  // when this one has looked at the file already
        session = hold_turn(file("bracket.prt"), [&] { CFI_replace_file(file("bracket.prt"), other); });
    };
    const UI_script::Act dialog{"Export STEP214", {"press OK"}}, all{"No Objects Selected", {"press Yes"}};
    UI_script user{dialog,
                   {"No Objects Selected", {save_there, "press Yes"}},
                   {"Modified Part", {sees("On disk, these have changed"), "press No"}},
                   dialog,
                   all,
                   {"Modified Part", {sees("bracket"), "press Yes"}},
                   {"Export Translation Job", {"press OK"}}};
    TRANS_export_dialog(TRANS_step_214);
    waitpid(session, nullptr, 0);
    EXPECT_EQ(CFI_ask_script_jobs(true).running, 0);
    EXPECT_FALSE(fs::exists(file("bracket.stp")));
    TRANS_export_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
    EXPECT_TRUE(fs::exists(file("bracket.stp")));
}

TEST_F(Translators, AnExportReplacesOnlyTheFileThatTheUserAgreedTo) {
    MODL_create_body(CONTEXT_ask_work_part(), "Cube", Zelt::block(1, {}, {1, 1, 1})->shape);
    const auto interfere = [this] { CFI_replace_file(file("first.stp"), "theirs"); };  // another session's export
    const UI_script::Act dialog{"Export STEP214", {"press OK"}}, submitted{"Export Translation Job", {"press OK"}};
    UI_script user{dialog,
                   {"No Objects Selected", {interfere, "press Yes"}},
                   {"Modified Part", {"press Yes"}},
                   submitted,
                   dialog,
                   {"Existing STEP File", {"press Yes"}},
                   {"No Objects Selected", {"press Yes"}},
                   submitted};
    TRANS_export_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 1);
    EXPECT_EQ(contents(file("first.stp")), "theirs");
    EXPECT_THAT(contents(file("first.log")), HasSubstr("Another export has written the output file meanwhile."));
    TRANS_export_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
    EXPECT_THAT(contents(file("first.stp")), HasSubstr("ISO-10303-21"));
}

TEST_F(Translators, APartWithoutAFileIsSavedOrNotExported) {
    UI_script user{{"Export STEP214", {"press OK"}},
                   {"No Objects Selected", {"press Yes"}},
                   {"Modified Part", {misses("Continue"), "press No"}}};
    TRANS_export_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).running, 0);
}

TEST_F(Translators, ADrawingThatCannotBeExportedIsNotPassedOver) {
    DWG_create_drawing(CONTEXT_ask_work_part(), "Sheet 1", 200, 100);
    UI_script user{{"Export IGES", {"press Choose Drawing"}},
                   {"Drawings to Export", {"set List Sheet 1", "press OK"}},
                   {"Export IGES", {"press OK"}},
                   {"Drawing Associativity", {"press Cancel"}},
                   {"Export Drawings", {misses("Continue"), "press OK"}}};  // nothing else was chosen
    TRANS_export_dialog(TRANS_iges);
    EXPECT_FALSE(fs::exists(file("first.igs")));
}

TEST_F(Translators, ADrawingWithItsPartNeedsTheFileOfThat) {
    DWG_create_drawing(CONTEXT_ask_work_part(), "Sheet 1", 200, 100);
    UI_script user{{"Export IGES", {"press Choose Drawing"}},
                   {"Drawings to Export", {"set List Sheet 1", "press OK"}},
                   {"Export IGES", {"press OK"}},
                   {"Drawing Associativity", {"press OK"}},
                   {"Modified Part", {"press No"}}};
    TRANS_export_dialog(TRANS_iges);
    EXPECT_EQ(CFI_ask_script_jobs(true).running, 0);
}

TEST_F(Translators, ALogThatCannotBeWrittenIsToldFirst) {
    MODL_create_body(CONTEXT_ask_work_part(), "Cube", Zelt::block(1, {}, {1, 1, 1})->shape);
    fs::create_directory(file("shelf"));
    UI_script user{{"Export STEP214", {"press Specify Log File"}},
                   {"Log File", {"set File Name shelf/x.log", "press OK"}},
                   {"Export STEP214", {[&] { fs::remove(file("shelf")); }, "press OK"}},
                   {"Directory Not Found", {"press OK"}},
                   {"Export STEP214", {"press Cancel"}}};
    TRANS_export_dialog(TRANS_step_214);
}

TEST_F(Translators, SizesHoldBetweenInchesAndMillimetres) {
    CONTEXT_set_root_part(create("inches", PART_english));
    MODL_create_body(CONTEXT_ask_work_part(), "Cube", Zelt::block(1, {}, {1, 1, 1})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(export_all(TRANS_step_214), 0);
    import(TRANS_step_214, file("inches.stp"));
    EXPECT_NEAR(total(Zelt::itself), 2, 1e-6);
    CONTEXT_set_root_part(create("second"));
    import(TRANS_step_214, file("inches.stp"));
    EXPECT_NEAR(total(Zelt::itself), 25.4 * 25.4 * 25.4, 1e-3);
}

TEST_F(Translators, ChosenObjectsHaveTheUnitOfTheDisplayedPart) {
    QDUI_selection_s selection{.filter_procedure = SEL_filter_unit};
    for (const PART_units_t shown : {PART_metric, PART_english}) {
        CONTEXT_set_root_part(create("shown" + std::to_string(shown), shown));
        for (const PART_units_t own : {PART_metric, PART_english}) {
            const tag_t part = create("own" + std::to_string(shown) + std::to_string(own), own);
            SEL_selected_object_s object = SEL_make_selected_object(RM_create_entity(part, *Zelt::point({}))->tag());
            const std::string refusal = SEL_ask_refusal(&selection, &object);
            EXPECT_EQ(refusal.starts_with("its part is in "), own != shown) << refusal;
        }
    }
}

TEST_F(Translators, NamesAreChecked) {
    ASSERT_EQ(CFI_replace_file(file("old.stp"), "old"), 0);
    create("new_part");  // it has no file yet
    ASSERT_EQ(PART_save(create("saved_part")), 0);
    const struct {
        std::string name;
        Trans::Check check;
        const char *message, *answer;
        bool usable;
    } cases[] = {{"old", Trans::must_exist, nullptr, nullptr, true},
                 {"new", Trans::must_be_new, nullptr, nullptr, true},
                 {"new", Trans::must_exist, "Part File Not Found", "press OK", false},
                 {"old", Trans::must_be_new, "Existing STEP File", "press OK", false},
                 {"old", Trans::may_replace, "Existing STEP File", "press No", false},
                 {"old", Trans::may_replace, "Existing STEP File", "press Yes", true},
                 {"old.igs", Trans::may_replace, "STEP File", "press OK", false},
                 {"new_part.prt", Trans::may_replace, "STEP File", "press OK", false},
                 {"saved_part.prt", Trans::may_replace, "STEP File", "press OK", false},
                 {"nowhere/new", Trans::may_replace, "Directory Not Found", "press OK", false},
                 {std::string(300, 'x'), Trans::may_replace, "File Specification", "press OK", false}};
    for (const auto& [name, check, message, answer, usable] : cases) {
        const UI_script user = message ? UI_script{{message, {answer}}} : UI_script({});
        std::string path = file(name);
        EXPECT_EQ(TransCheckFileName(&path, CFI_step_203, check), usable) << name;
        EXPECT_EQ(path, file(name) + (usable ? ".stp" : ""));
    }
    std::string step = file("old.stp");
    UI_script user{{"Part File", {"press OK"}}};
    EXPECT_EQ(TransCheckFileName(&step, CFI_part, Trans::must_exist), 0) << "the translator would import it";
}

TEST_F(Translators, WhatARunningJobIsGoingToWriteKeepsItsName) {
    CFI_replace_file(file("wait"), "until [ -e done ]; do sleep 0.05; done\n");
    CFI_replace_file(file("s.cmd"), "/bin/sh wait\n");
    fs::copy_file("/usr/share/opencascade/data/step/screw.step", file("screw.step"));
    ASSERT_EQ(CFI_spawn_script(file("s.cmd"), false, {}, {file("first.stp"), file("first.log")}), 0);
    ASSERT_EQ(CFI_spawn_script(file("s.cmd"), false, {}, {file("screw.prt"), file("screw.log")}), 0);
    UI_script user{{"Export STEP214",
                    {sees("Part 21 File: first_a.stp"), sees("Log File: first_a.log"), "press Specify Part 21 File"}},
                   {"Part 21 File", {"set File Name first.stp", "press OK"}},
                   {"STEP File", {sees("still runs"), "press OK"}},
                   {"Part 21 File", {"press Cancel"}},
                   {"Export STEP214", {"press Cancel"}},
                   {"Export IGES", {sees("IGES File: first.igs"), sees("Log File: first_a.log"), "press Cancel"}},
                   {"Import STEP214", {"press Choose Part 21 File"}},
                   {"Part 21 File Name", {"set File Name screw.step", "press OK"}},
                   {"Import STEP214", {sees("Log File: screw_a.log"), "press Cancel"}}};
    TRANS_export_dialog(TRANS_step_214);
    TRANS_export_dialog(TRANS_iges);
    TRANS_import_dialog(TRANS_step_214);
    CFI_replace_file(file("done"), "");
    const CFI_script_jobs_s jobs = CFI_ask_script_jobs(true);
    ASSERT_THAT(jobs.ended, SizeIs(2));
    EXPECT_EQ(jobs.ended[0].result, file("first.stp"));
    EXPECT_FALSE(jobs.ended[0].failed);
    EXPECT_TRUE(jobs.ended[0].lacks_log);
    EXPECT_FALSE(CFI_is_promised(file("first.stp")));
}

TEST_F(Translators, WhoReadsWhatARunningJobIsGoingToWriteWaitsForIt) {
    ASSERT_EQ(PART_save(create("plate")), 0);
    CFI_replace_file(file("slowly"),
                     "sleep 0.3; cp plate.prt late.prt; cp /usr/share/opencascade/data/step/screw.step "
                     "late.stp\n");
    CFI_replace_file(file("s.cmd"), "/bin/sh slowly\n");
    ASSERT_EQ(CFI_spawn_script(file("s.cmd"), false, {}, {file("late.prt")}), 0);
    EXPECT_EQ(BASE_open_part(file("late.prt"), nullptr, nullptr), 0);
    fs::remove(file("late.stp"));
    ASSERT_EQ(CFI_spawn_script(file("s.cmd"), false, {}, {file("late.stp")}), 0);
    import(TRANS_step_214, file("late.stp"));
    EXPECT_EQ(bodies().size(), 1U);
}

TEST_F(Translators, AProposedLogReplacesOnlyThatOfAFormerTranslationOfItsKind) {
    for (const auto& [text, label] : {std::pair("Orvane to STEP\n", "Log File: first.log"),
                                      {"Orvane to IGES\n", "Log File: first_a.log"},
                                      {"STEP to Orvane\n", "Log File: first_a.log"},
                                      {"My notes\n", "Log File: first_a.log"}}) {
        CFI_replace_file(file("first.log"), text);
        UI_script user{{"Export STEP214", {sees(label), "press Cancel"}}};
        TRANS_export_dialog(TRANS_step_214);
    }
}

TEST_F(Translators, ACancelledLoginEndsTheTranslation) {
    fs::copy_file("/usr/share/opencascade/data/step/screw.step", file("screw.step"));
    ENV_set_variable("QDII_SHOW_WX_LOGIN_DIALOG", "1");
    VAULT_service() = {.active = true, .four_tier = true, .startup_directory = folder};
    UI_script user{{"Import STEP214", {"press OK"}},
                   {"Part 21 File Name", {"set File Name screw.step", "press OK"}},
                   {"Wexa Login Parameters", {"press Cancel"}}};
    TRANS_import_dialog(TRANS_step_214);
    EXPECT_THAT(bodies(), IsEmpty());
}

TEST_F(Translators, AnImportProposesAPartThatDoesNotExist) {
    fs::copy_file("/usr/share/opencascade/data/step/screw.step", file("gear.stp"));
    for (const char* name : {"gear.prt", "gear_a.prt"}) ASSERT_EQ(CFI_replace_file(file(name), "old"), 0);
    UI_script user{{"Import STEP214", {"set Destination for Import New Part", "press OK"}},
                   {"Part 21 File Name", {"set File Name gear", "press OK"}},
                   {"Import Translation Job", {"press OK"}}};
    TRANS_import_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
    EXPECT_THAT(bodies(), IsEmpty());
    EXPECT_THAT(bodies(open("gear_aa.prt")), SizeIs(1));
}

TEST_F(Translators, ANewerFileIsToldUntilThePartIsInStepWithIt) {
    fs::copy_file("/usr/share/opencascade/data/step/screw.step", file("screw.step"));
    const auto send_another = [&] { std::ofstream(file("screw.step"), std::ios::app) << "\n"; };
    tag_t part = NULL_TAG;
    const auto is_told = [&] {
        if (part) PART_close(part);
        KQ_PART_load_status_s status;
        EXPECT_EQ(PART_load(file("screw.prt"), &part, &status), 0);
        CONTEXT_set_root_part(part);
        return std::ranges::count(status.entries, PART_source_changed, &KQ_PART_load_status_s::Entry::code) == 1;
    };
    UI_script user{{"Import STEP214", {"set Destination for Import New Part", "press OK"}},
                   {"Part 21 File Name", {"set File Name screw.step", "press OK"}},
                   {"Import Translation Job", {"press OK"}},
                   {"Import STEP214", {"set Destination for Import Work Part", "press OK"}},
                   {"Part 21 File Name", {"set File Name screw.step", "press OK"}},
                   {"Import Translation Job", {"press OK"}}};
    TRANS_import_dialog(TRANS_step_214);
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
    EXPECT_FALSE(is_told());
    const std::function<void()> ways[] = {[] { TRANS_import_dialog(TRANS_step_214); },
                                          [&] {
                                              JA_importer_s importer;
                                              importer.part = part;
                                              importer.file = file("screw.step");
                                              EXPECT_EQ(importer.commit(), 0);
                                          },
                                          [&] { EXPECT_EQ(PART_save_as(part, file("screw.step")), 0); }};
    for (const auto& catch_up : ways) {
        send_another();
        EXPECT_TRUE(is_told());
        EXPECT_TRUE(is_told());
        catch_up();
        EXPECT_EQ(PART_save(part), 0);
        EXPECT_FALSE(is_told());
    }
}

TEST_F(Translators, FailuresAreToldAndChangeNothing) {
    ASSERT_EQ(CFI_replace_file(file("bad.stp"), "ISO-10303-21;\nHEADER"), 0);
    import(TRANS_step_214, file("bad.stp"), "Translation");
    EXPECT_THAT(bodies(), IsEmpty());
    TransReviewLog(file("bad.log"), TRANS_step_214, false);
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(StartsWith("Translation failed: The file is damaged")));
    TransReviewLog(file("bad.log"), TRANS_step_214, true);
    EXPECT_THAT(LISTWIN_ask_lines(), ElementsAre("The file specified is not a STEP export log file."));

    ASSERT_EQ(CFI_replace_file(file("first.stp"), "old"), 0);
    EXPECT_EQ(export_all(TRANS_step_214, true), 1);  // the part is empty
    EXPECT_EQ(contents(file("first.stp")), "old");
}

TEST_F(Translators, AFileNameIsOnlyAName) {
    fs::copy_file("/usr/share/opencascade/data/step/screw.step", file("a&b%PATH%^(1).stp"));
    import(TRANS_step_214, file("a&b%PATH%^(1).stp"));
    EXPECT_THAT(bodies(), SizeIs(1));
    EXPECT_EQ(CFI_script_word("a\" & del b"), std::nullopt);
}

TEST_F(Translators, AScriptWithAnUnknownLineDoesNothing) {
    for (const char* line : {"rm x", "/bin/true & del x", "/bin/true > x", "del a b", "/bin/true \"open"}) {
        ASSERT_EQ(CFI_replace_file(file("s.cmd"), "del " + file("s.cmd") + "\n" + line + "\n"), 0);
        EXPECT_FALSE(CFI_run_script(file("s.cmd"))) << line;
        EXPECT_NE(CFI_spawn_script(file("s.cmd"), false), 0) << line;
        EXPECT_EQ(CFI_ask_file_exist(file("s.cmd")), 0) << line;
    }
}

TEST_F(Translators, TheScriptHasItsLinesInOrder) {
    ENV_set_variable("PATH", "/a&b");
    char command[] = "/t/iges x", *lines[] = {nullptr, command};
    const std::string start = "@echo off\nset QDII_BASE_DIR=" + kit + "\n",
                      done = "@echo \"***** Translator processing complete. *****\"\n";
    ASSERT_TRUE(TransWriteScriptFile(lines, 2, file("s.cmd").c_str(), true, false, "D:\\parts"));
    EXPECT_EQ(contents(file("s.cmd")), start + "set QDII_LOAD_OPTIONS=" + file("s_load.def") +
                                           "\nset PATH=/a^&b\n/t/iges x\n" + done + "del " + file("s.prt") + "\ndel " +
                                           file("s_load.def") + "\ndel " + file("s.cmd") + "\n");
    EXPECT_THAT(contents(file("s_load.def")), StartsWith("LoadOptions_SearchPaths: D:\\\\parts\n"));

    VAULT_service() = {.active = true, .four_tier = true, .startup_directory = "/my work"};
    ARG_get_argv() = {"orvane", "-http_url=one", "-http_url=two"};
    ASSERT_TRUE(TransWriteScriptFile(lines, 2, file("s.cmd").c_str(), false, true, ""));
    EXPECT_EQ(
        contents(file("s.cmd")),
        start +
            "set QDII_QDMGR_HTTP_URL=two\nset QDII_QDMGR_FMS_PARTIAL_FILE=DISABLED\nset XLATOR_USE_QDMANAGER=YES\n"
            "set PATH=/a^&b\ncd \"/my work\"\n/t/iges x -pim=yes\n" +
            done + "set XLATOR_USE_QDMANAGER=\ndel " + file("s.cmd") + "\n");
}

TEST_F(Translators, ThePasswordReachesTheTranslatorAndNoScriptOrListing) {
    static const std::string secret = "s3cret \" & %PATH%";
    ENV_set_variable("QDII_SHOW_WX_LOGIN_DIALOG", "1");
    UI_ask_secret = [](const std::string&) { return secret; };
    fs::create_directory(file("work"));
    VAULT_service() = {.active = true, .four_tier = true, .startup_directory = file("work")};
    std::string translator = file("echo");
    ASSERT_EQ(
        CFI_replace_file(translator,
                         "#!/bin/sh\nprintf '%s\\n' $XLATOR_USE_QDMANAGER \"$@\" \"$QDII_XLATOR_PASSWORD\" >told\n"),
        0);
    fs::permissions(translator, fs::perms::owner_all);
    ENV_set_variable("XLATOR_USE_QDMANAGER", "NO");

    for (const bool wait : {true, false}) {
        char* lines[] = {translator.data()};
        UI_script user{
            {"Wexa Login Parameters", {"set Join SSO Session off", "set User ann lee", "set Password", "press OK"}}};
        ASSERT_TRUE(TransWriteScriptFile(lines, 1, file("s.cmd").c_str(), false, true, ""));
        EXPECT_THAT(contents(file("s.cmd")), Not(HasSubstr("s3cret")));
        TransShowFile("View Command", file("s.cmd"), false);
        EXPECT_THAT(LISTWIN_ask_lines(), AllOf(Contains(HasSubstr(" -u=")), Each(Not(HasSubstr("s3cret")))));

        TransSpawnScriptFile(file("s.cmd").c_str(), wait);
        EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
        EXPECT_EQ(contents(file("work/told")), "YES\n-pim=yes\n-u=ann lee\n" + secret + "\n");
        fs::remove(file("work/told"));
        EXPECT_FALSE(fs::exists(file("s.cmd")));
        EXPECT_EQ(ENV_translate_variable("QDII_XLATOR_PASSWORD"), nullptr);
        EXPECT_STREQ(ENV_translate_variable("XLATOR_USE_QDMANAGER"), "NO");
        EXPECT_TRUE(fs::equivalent(fs::current_path(), folder));
    }
}

TEST_F(Translators, The2DExchangeIsFollowedByTheChosenTranslator) {
    fs::create_directories(file("kit/qdto2d"));
    fs::create_directory_symlink(kit + "/iges", file("kit/iges"));
    ASSERT_EQ(CFI_replace_file(file("kit/qdto2d/qdto2d.cmd"), ""), 0);
    {
        UI_script user{{"Export qdto2d", {"press OK"}}};
        TRANS_export_dialog(TRANS_2d);
    }
    ENV_set_variable("QDII_BASE_DIR", file("kit").c_str());
    ENV_set_variable("QDTO2D_DIR", "/2d/");
    ENV_set_variable("QDII_DEVELOP_MODE", "1");
    UI_script user{{"2D Exchange", {"press Choose View"}},
                   {"View to Project", {"type User Defined View a&b", misses("| a |"), "press OK"}},
                   {"2D Exchange", {"set Output As IGES File", "press View Command"}}};
    TRANS_export_dialog(TRANS_2d);
    EXPECT_THAT(LISTWIN_ask_lines(),
                ElementsAre(_, _, _,
                            MatchesRegex("/2d/qdto2d i=\".*first.prt\" o=/.*_2d.prt l=\".*first_2d.log\" view=\"a&b\""),
                            "if NOT ERRORLEVEL 0 goto DONE",
                            MatchesRegex(".*iges  \".*_2d.prt\"  o=\".*first_2d.igs\"  d=\".*igesexport.def\"  l=.*"),
                            StartsWith("cat "), StartsWith("del "), ":DONE", EndsWith("_2d.prt"), _, EndsWith(".cmd")));
}

TEST_F(Translators, HealingWritesACopyWithoutTheTinyEdge) {
    const tag_t part = CONTEXT_ask_work_part();
    MODL_create_body(part, "Sound", Zelt::block(1, {}, {1, 1, 1})->shape);
    MODL_feature* chipped = create_chipped_body("Chipped");
    ASSERT_EQ(UPDATE_do_update(), 0);
    chipped->GetBody()->SetLayer(7);
    for (const tag_t face : ES_solid_ask_faces(chipped->GetBody()->tag()))
        if (Zelt::mass(TAG_ask<RM_entity>(face)->GetShape())->axes.origin.z > 4.9) ES_write_color(face, 33);
    save_all();
    {
        UI_script user{{"Heal Geometry", {"press OK"}}, {"Heal Geometry Statistics", {"press OK"}}};
        TRANS_export_dialog(TRANS_heal);
    }
    EXPECT_THAT(PART_ask_parts(), ElementsAre(part));
    EXPECT_THAT(ES_solid_ask_faces(chipped->GetBody()->tag()), SizeIs(7));

    const auto healed = bodies(open("first_hg.prt"));
    ASSERT_THAT(healed, SizeIs(2));
    EXPECT_EQ(healed[0]->GetName(), "");
    EXPECT_THAT(healed[1]->GetName(), StartsWith("HEALED_BODY_2"));
    EXPECT_EQ(healed[1]->GetLayer(), 7);
    EXPECT_NEAR(Zelt::mass(healed[1]->GetShape())->amount, 500, 0.2);
    EXPECT_THAT(ES_solid_ask_faces(healed[1]->tag()), AllOf(SizeIs(6), Contains(ResultOf(ES_ask_entity_color, 33))));

    CONTEXT_set_root_part(part);
    {
        UI_script user{{"Heal Geometry", {"press OK"}}, {"Heal Geometry Part Error", {"press OK"}}};
        TRANS_export_dialog(TRANS_heal);
    }
    PART_close(PART_ask_part_of_filename(file("first_hg.prt")));
    const std::string before = contents(file("first_hg.prt"));
    for (const char* answer : {"press No", "press Yes"}) {
        EXPECT_EQ(contents(file("first_hg.prt")), before);
        const UI_script::Act asked{"Existing Part File", {answer}}, dialog{"Heal Geometry", {"press OK"}};
        const UI_script user = std::string_view(answer) == "press No"
                                   ? UI_script{dialog, asked, {"Heal Geometry", {"press Cancel"}}}
                                   : UI_script{dialog, asked, {"Heal Geometry Statistics", {"press OK"}}};
        TRANS_export_dialog(TRANS_heal);
    }
    EXPECT_NE(contents(file("first_hg.prt")), before);
}

TEST_F(Translators, AFullDiskKeepsNothingOfACopy) {
    save_all();
    std::signal(SIGXFSZ, SIG_IGN);
    constexpr rlimit full{100, RLIM_INFINITY}, unlimited{RLIM_INFINITY, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &full);
    tag_t copy = NULL_TAG;
    const int error = ASSY_load_copy(file("first.prt"), &copy);
    setrlimit(RLIMIT_FSIZE, &unlimited);
    EXPECT_NE(error, 0);
    EXPECT_THAT(temporary_files(), IsEmpty());
}

TEST_F(Translators, HealingLeavesAThinPlateAlone) {  // to this tolerance its sides are slivers
    MODL_create_body(CONTEXT_ask_work_part(), "Plate", Zelt::block(1, {}, {50, 30, 0.4})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    UI_script user{{"Heal Geometry Statistics", {"press OK"}}};
    UI_PART_heal_bodies(0.5);
    ASSERT_THAT(bodies(), SizeIs(1));
    EXPECT_EQ(bodies()[0]->GetName(), "");
    EXPECT_NEAR(total(Zelt::itself), 600, 1e-3);
}

TEST_F(Translators, ANameWithAPointIsNoExtension) {
    ASSERT_EQ(CFI_replace_file(file("plate1.5.prt"), "mine"), 0);
    ASSERT_EQ(CFI_replace_file(file("plate1.5.stp"), "mine"), 0);
    for (const auto& [type, whole] : {std::pair{CFI_part, "plate1.5.prt"}, {CFI_step_203, "plate1.5.stp"}}) {
        std::string name = file("plate1.5");
        EXPECT_EQ(TransCheckFileName(&name, type, Trans::must_exist), 1);
        EXPECT_EQ(name, file(whole));
        name = file("plate1.5");
        UI_script user{{type == CFI_part ? "Existing Part File" : "Existing STEP File", {"press No"}}};
        EXPECT_EQ(TransCheckFileName(&name, type, Trans::may_replace), 0);
    }
}

TEST_F(Translators, AnExportHasThePartAsItWasWhenItWasSubmitted) {
    const tag_t bracket = create_sample_part();
    CONTEXT_set_root_part(bracket);
    save_all();
    {
        UI_script user{{"Export STEP214", {"press OK"}},
                       {"No Objects Selected", {"press Yes"}},
                       {"Export Translation Job", {"press OK"}}};
        TRANS_export_dialog(TRANS_step_214);
    }
    set(bracket, "height", "24");
    save_all();
    EXPECT_EQ(CFI_ask_script_jobs(true).failed, 0);
    CONTEXT_set_root_part(create("second"));
    import(TRANS_step_214, file("bracket.stp"));
    EXPECT_NEAR(Zelt::box(bodies().at(0)->GetShape())->b.z, 12, 1e-6);
}

TEST_F(Translators, HealingSkipsWhatIsHiddenOrHealed) {
    MODL_feature* const features[] = {create_chipped_body("Blanked"), create_chipped_body("Locked"),
                                      create_chipped_body("Healed")};
    ASSERT_EQ(UPDATE_do_update(), 0);
    features[0]->GetBody()->SetBlanked(true);
    features[1]->GetBody()->SetLayer(7);
    PART_set_layer_state(CONTEXT_ask_work_part(), 7, LAYER_visible);
    features[2]->GetBody()->SetName("HEALED_BODY_1");
    UI_script user{{"Heal Geometry Statistics", {"press OK"}}};
    UI_PART_heal_bodies(0.01);
    ASSERT_THAT(bodies(), SizeIs(3));
    for (const RM_entity* body : bodies()) EXPECT_THAT(ES_solid_ask_faces(body->tag()), SizeIs(7));
}

TEST_F(Translators, AHealingThatWouldCostAnotherBodyIsTakenBack) {
    const tag_t part = CONTEXT_ask_work_part();
    MODL_feature* ball = MODL_create_feature(part, "Sphere", "Ball", {create_chipped_body("Chipped")});
    ball->AddParameter("diameter", EXP_create(part, "d", "4", EXP_generic::Number, {}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::vector<RM_entity*> before = bodies();
    ASSERT_THAT(before, SizeIs(2));
    UI_script user{{"Heal Geometry", {"press OK"}}};  // the error, and no statistics
    UI_PART_heal_bodies(0.01);
    EXPECT_THAT(bodies(), UnorderedElementsAreArray(before));
    EXPECT_THAT(FREC_ask_features_of_part(part), SizeIs(2));
}
