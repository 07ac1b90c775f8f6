// Buttons, gadgets, toggles, edited lists, tutorial parts and picks on curves.
#include <numbers>

#include "corebase/met_ui.h"
#include "corebase/sm.h"
#include "modelstore/solid.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/services/edited_list.h"
#include "qdutilsint/services/entry_points.h"
#include "qdutilsint/services/feature_toggles.h"
#include "qdutilsint/services/library_interfaces.h"
#include "qdutilsint/services/tutorial_parts.h"
#include "tests/parts/folder.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "togglebase/toggles.h"
#include "toolshelf/ap.h"
#include "toolshelf/listwin.h"
#include "tracer/em.h"
#include "tracer/evc.h"
#include "undoledger/ki.h"
#include "vaultlink/qdmgr.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/menus/mb_callbacks.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/ui_app.h"
#include "widgetry/windows/frame.h"
#include "widgetry/windows/gadget.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

// Calls small services through the entry points that menus and other libraries use, and checks
// what they return, record or highlight. press() finds a button's callback by its name and calls
// it directly with id 0 and no callback info, so that no menu is needed. The fixtures supply what
// the services work on: a gadget that writes down its calls, a block with its edges, and a folder
// of part files. Many tests repeat a call, because the second answer depends on the state that the
// first one left.
void press(const char* callback, void* data = nullptr) { MB_find_callback(callback)(0, data, nullptr); }

TEST(ButtonCallbacks, ImportAndExportRunTheirFunctionUnderTheirHelpContext) {
    static std::vector<std::string> seen;
    // The callback's data is the address of this pointer, not the function itself. Only a lambda
    // without captures converts to such a pointer, which is why seen is static.
    void (*function)() = [] { seen.push_back(HELP_kq_ask_current_context()); };
    press("bcb_File_Import", &function);
    press("bcb_File_Export", &function);
    // Without data there is no function to run, so seen stays at two entries. The help context is
    // set all the same and outlasts the callback, so the test pops it at the end.
    press("bcb_File_Import");
    EXPECT_THAT(seen, ElementsAre("gwy_import", "gwy_export"));
    EXPECT_STREQ(HELP_kq_ask_current_context(), "gwy_import");
    HELP_pop_context();
}

TEST(ButtonCallbacks, PreferencesInterruptThePresentCommand) {
    for (const auto& [callback, command] : {std::pair{"bcb_Prefs_Measurement", "QDS::DlogUI::UICompMeasurePrefs"},
                                            {"bcb_Prefs_UserIF", "QDS::UITools::UIPreferences"}}) {
        bool special = false;
        // The assignment is also the command's answer: it notes whether the special state holds
        // while the command runs. After press() that state must be over again.
        UIFW_register_command(command, [&](const UIFW_start_s&) { return special = qdUIisInSpecial(); });
        press(callback);
        EXPECT_TRUE(special && !qdUIisInSpecial()) << callback;
    }
}

TEST(ButtonCallbacks, MeasuringMachinesNeedTheirLibrary) {
    // One error is scripted for two presses, so the second press, with the library registered,
    // must go through without a dialog.
    UI_script user{{"Error", {"press OK"}}};
    press("bcbCreate_cmm_native");
    static bool created = false;
    MET_UI_pvtbl_s dialogs{[] { created = true; }};
    const System::LibraryCallbackRegistrant library(typeid(MET_UI_pvtbl_s).name(), &dialogs);
    press("bcbCreate_cmm_native");
    EXPECT_TRUE(created);
}

TEST(ButtonCallbacks, TheGraphicsDriverIsListed) {
    press("bcb_Info_Other_Graphics_Drvr");
    EXPECT_FALSE(LISTWIN_ask_lines().empty());
    // The callback has to close the listing device after writing to it.
    EXPECT_TRUE(BASE_LISTWIN_is_listdev_closed());
}

// Registers itself as the gadget and notes each call as a line of text, so that one comparison
// covers the arguments and the order. Activate and Show succeed at all times; a refusal in a test
// therefore comes from the caller's side.
struct Gadget : testing::Test, MT_template_gadget {
    Gadget() { MT_register_gadget(MWK_GADGET, this); }
    bool Activate(bool silently) override {
        calls.push_back(silently ? "activate silently" : "activate");
        return true;
    }
    void Deactivate() override { calls.push_back("deactivate"); }
    bool Show(tag_t object, const UString& first, const UString& second, const UString& third, void*,
              int number) override {
        calls.push_back(UString::format("show %d %U%U%U %d", object, first, second, third, number).to_locale());
        return true;
    }
    void Update(tag_t object, const UString& text) override {
        calls.push_back(UString::format("update %d %U", object, text).to_locale());
    }
    void Hide() override { calls.push_back("hide"); }
    std::vector<std::string> calls;
};

TEST_F(Gadget, IsDrivenByTheRuleLanguage) {
    // The order matters, as the answer depends on what went before: 1 is refused at first and
    // accepted once 0 has shown the gadget, and a second 0 is refused without another show. Seven
    // requests thus leave four entries in calls.
    for (const auto& [action, answer] :
         {std::pair{1, false}, {0, true}, {0, false}, {1, true}, {2, false}, {3, false}, {4, false}})
        EXPECT_EQ(JQHD_MWK_entry_point(action, 7, "a", "b", "c", nullptr, 9), answer) << action;
    MT_unregister_gadget(MWK_GADGET);
    // With the gadget unregistered even action 0 fails, and calls gets no further entry.
    EXPECT_FALSE(JQHD_MWK_entry_point(0, 7, "a", "b", "c", nullptr, 9));
    EXPECT_THAT(calls, ElementsAre("activate silently", "show 7 abc 9", "hide", "update 7 a"));
}

TEST_F(Gadget, IsSwitchedByTheUserButNotInTheMiddleOfOtherWork) {
    const auto is_locked = [] { EXPECT_ANY_THROW(UI_do("set MWK_GADGET on")); };
    // Entries are used up in the order in which dialogs open. The first one serves the first two
    // presses, on and then off; the third is opened out of the Hole dialog and the last one inside
    // the task environment. Both find the switch locked.
    UI_script user{{"Gadgets", {"set MWK_GADGET on", "press OK", "set MWK_GADGET off", "press OK"}},
                   {"Hole", {[] { press("bcb_Prefs_Gadgets"); }}},
                   {"Gadgets", {is_locked, "press OK"}},
                   {"Hole", {"press OK"}},
                   {"Gadgets", {is_locked, "press OK"}}};
    press("bcb_Prefs_Gadgets");
    press("bcb_Prefs_Gadgets");
    mtDialogExtended("", "Hole", {{MT_LABEL, "Depth"}});
    UI_APP_enter_task_environment("Sketch");
    press("bcb_Prefs_Gadgets");
    EXPECT_THAT(calls, ElementsAre("activate", "deactivate"));
}

TEST(FeatureToggles, AreRegisteredWhenAskedAndReadAnew) {
    using Ribbon = Toggles::CREditObjectFeatureToggle_ContextRibbonEditObject;
    using Pinned = Toggles::Pinnedparts_TogglePinnedPartsControl;
    auto& manager = Toggles::ToggleConfigurationManager::GetInstance();
    // Defined before the first question, since that question would otherwise register the toggle
    // with states of its own, as happens to Pinned below.
    manager.Define({"CREditObjectFeatureToggle_ContextRibbonEditObject", {"on", "On"}});
    EXPECT_FALSE(Ribbon::IsEnabled());  // the customer's own states hold, to the letter
    EXPECT_TRUE(manager.SetToggleState("CREditObjectFeatureToggle_ContextRibbonEditObject", "On"));
    EXPECT_TRUE(Ribbon::IsEnabled());

    EXPECT_FALSE(manager.SetToggleState("Pinnedparts_TogglePinnedPartsControl", "On"));  // nobody has asked for it yet
    // Asking registers the toggle, switched off. That is why the same SetToggleState fails before
    // this line and succeeds after it.
    EXPECT_FALSE(Pinned::IsEnabled());
    EXPECT_TRUE(manager.SetToggleState("Pinnedparts_TogglePinnedPartsControl", "On"));
    EXPECT_TRUE(Pinned::IsEnabled());
}

// Copies a list into a vector and frees the array, which belongs to the caller. An empty list must
// come as a null pointer with count 0; the -1 at the start makes a count that was never set fail
// that check.
std::vector<tag_t> edited(EDITED_LIST_type_t type) {
    int count = -1;
    tag_t* objects = nullptr;
    EDITED_LIST_ask_objs(type, &count, &objects);
    EXPECT_EQ(objects == nullptr, count == 0);
    const std::vector<tag_t> all(objects, objects + count);
    SM_free(objects);
    return all;
}

// A block of 10 x 10 x 10. Its edges exist only after the update, so they are collected last;
// their length of 10 is used when picks are checked.
class Box : public Model {
protected:
    Box() {
        CONTEXT_set_root_part(part);
        make("Block", {}, {{"depth", 10}, {"height", 10}, {"width", 10}});
        EXPECT_EQ(UPDATE_do_update(), 0);
        for (const auto& [name, tag] : tags())
            if (RM_ask_entity_subtype(tag) == RM_edge) edges.push_back(tag);
    }
    std::vector<tag_t> edges;
};

TEST_F(Box, EditedObjectsAreListedOnceAndInOrder) {
    const tag_t a = edges.at(0), b = edges.at(1), c = edges.at(2), some[] = {c, b, NULL_TAG, a};
    EXPECT_TRUE(EDITED_LIST_add_to_list(EDITED_LIST_edit, b));
    EXPECT_FALSE(EDITED_LIST_add_to_list(EDITED_LIST_edit, b));
    // The edit list has b already and takes c and a from c, b, null, a, which gives b, c, a. The
    // extra list gets c, b, a and loses c, the first of some, in the next step. Type 2 is no list
    // and stays empty.
    for (const int type : {0, 1, 2}) EDITED_LIST_add_objects_to_list(EDITED_LIST_type_t(type), 4, some);
    EDITED_LIST_remove_objects_from_list(EDITED_LIST_extra, 1, some);
    EXPECT_FALSE(EDITED_LIST_remove_from_list(EDITED_LIST_extra, c));
    EXPECT_THAT(edited(EDITED_LIST_edit), ElementsAre(b, c, a));
    EXPECT_THAT(edited(EDITED_LIST_extra), ElementsAre(b, a));
    EXPECT_THAT(edited(EDITED_LIST_type_t(2)), ElementsAre());

    DSS_HILT_highlight_object(a);
    // The refresh takes a out of the edit list alone: the extra list still has it, and its
    // highlight stays.
    EDITED_LIST_refresh(EDITED_LIST_edit);
    EXPECT_FALSE(EDITED_LIST_is_object_in_list(EDITED_LIST_edit, a));
    EXPECT_TRUE(EDITED_LIST_is_object_in_list(EDITED_LIST_extra, a));
    EXPECT_TRUE(DSS_HILT_is_highlighted(a));

    SetLaunchingAnalysisDialog(true);
    EXPECT_TRUE(GetLaunchingAnalysisDialog());
    // Reading the mark clears it, so it answers true just once.
    EXPECT_FALSE(GetLaunchingAnalysisDialog());
}

TEST_F(Box, OtherLibrariesHighlightAKernelList) {
    KI_scratch_list list;
    ASSERT_EQ(KI_ptinli(list.number, {edges.at(0)}), 0);
    auto* library = System::GetInterface<System::ILibQdutilsint>();
    library->gt311s(&list.number);
    EXPECT_TRUE(DSS_HILT_is_highlighted(edges[0]));
    library->gt310s(&list.number);
    EXPECT_FALSE(DSS_HILT_is_highlighted(edges[0]));
}

TEST_F(Box, APickOnAnEdgeMeansAControlPointOrTheNearestPlace) {
    tag_t edge = edges.at(0), none = NULL_TAG;
    const auto [start, end] = em20(edge);
    // Fractions of the edge's length. With the edge as picked object 0.99 snaps to the end point
    // at 1.0; with none it stays 0.99, that is 9.9 of 10, and 1.5 is held at the end.
    for (const auto& [object, picked, meant] : {std::tuple{&edge, 0.99, 1.0}, {&none, 0.99, 0.99}, {&none, 1.5, 1.0}}) {
        Math::Point3 at = start + picked * (end - start);
        double position[] = {at.x, at.y, at.z}, parameter = NAN;
        j0001x(&edge, object, position, &parameter);
        // Turns the parameter back into a point, so the test doesn't depend on how the edge is
        // parametrised. NAN at the start exposes a call that sets nothing.
        ASSERT_EQ(EVC_evaluate(edge, parameter, &at), 0);
        EXPECT_NEAR(VEC3_mag(at - start), 10 * meant, 1e-6);
    }
}

TEST_F(Box, APickJustBeforeTheSeamOfACircleStaysThereAndABodyHasNoParameter) {
    tag_t circle = RM_create_entity(part, *Zelt::arc({}, 10))->tag(), none = NULL_TAG;
    // The place is 20 from the origin, at an angle of -0.02. The circle's parameter must come out
    // as 2 pi - 0.02, about 6.263, neither negative nor drawn to the seam at 0.
    double position[] = {20 * std::cos(-0.02), 20 * std::sin(-0.02), 0}, parameter = NAN;
    tag_t whole = ES_solid_ask_body(edges.at(0));
    j0001x(&whole, &none, position, &parameter);
    EXPECT_TRUE(std::isnan(parameter));
    j0001x(&circle, &none, position, &parameter);
    EXPECT_NEAR(parameter, 2 * std::numbers::pi - 0.02, 1e-6);
}

TEST(TutorialParts, AreNamedByTheirPalettes) {
    // The folder goes first, then the prefix, then .pax gives way to .prt. An ending _par.pax
    // becomes .par, but _par without .pax is part of the name. In CAM_TU_x/vise.pax the prefix
    // belongs to the folder, so nothing is found.
    for (const auto& [palette, expected] : {std::pair{"C:\\pal\\CAM_TU_vise.pax", "vise.prt"},
                                            {"CAM_TU_ASSEM_vise.pax", "vise.prt assembly"},
                                            {"DRF_TU_vise_par.pax", "vise.par"},
                                            {"DRF_TU_ASSEM_vise_par", "vise_par.prt assembly"},
                                            {"CAM_TU_", ".prt"},
                                            {"CAM_TU_x/vise.pax", "none"},
                                            {"", "none"}}) {
        char* name = nullptr;
        bool assembly = false;
        const bool found = QDUTILSINT_get_tutorial_part_name_from_pax_name(palette, &name, &assembly);
        EXPECT_EQ(found ? std::string(name) + (assembly ? " assembly" : "") : "none", expected);
        SM_free(name);
    }
}

using TutorialFolder = PartFolder;
TEST_F(TutorialFolder, APartIsOpenedOnceAndTheLoadOptionsStay) {
    add(create("vise"), create("jaw"));
    save_all();
    close_all();
    const std::string vise = file("vise.prt");
    for (int round = 0; round < 2; ++round) {
        // Without a root part the open call has to set it. The second round finds the part loaded
        // and must not load it again.
        CONTEXT_set_root_part(NULL_TAG);
        QDUTILSINT_open_tu_part_in_native_mode(vise.c_str(), vise.c_str(), true);
        // The jaw must not be loaded along with vise, yet the option to load components is still
        // on afterwards.
        EXPECT_THAT(PART_ask_parts(), ElementsAre(CONTEXT_ask_root_part()));
        EXPECT_TRUE(ASSY_ask_load_options().components);
    }
    AP_set_application_name(AP_drafting, "QD_APP_DRAFTING");
    // The part remembers its last application, and opening it again must lead there, even though
    // it is loaded already.
    PART_set_last_application(CONTEXT_ask_root_part(), "QD_APP_DRAFTING");
    QDUTILSINT_open_tu_part_in_native_mode(vise.c_str(), vise.c_str(), true);
    EXPECT_EQ(AP_ask_application(), AP_drafting);
}

TEST_F(TutorialFolder, AManagedPartIsOpenedOnce) {
    VAULT_service().active = true;
    const std::string name = QDMGR_encode_part_filename("0042", "A");
    ASSERT_EQ(PART_save_as(create("vise"), name), 0);
    close_all();
    for (int round = 0; round < 2; ++round) {
        CONTEXT_set_root_part(NULL_TAG);
        QDUTILSINT_open_tu_part_in_qdmgr_mode(name.c_str());
        EXPECT_THAT(PART_ask_parts(), ElementsAre(CONTEXT_ask_work_part()));
    }
}

}  // namespace
