/*
 * Feeds option lists to an INTEROP object and checks what its handlers open, start or store. The
 * fixture registers the handlers, and the tests offer the library entries these look up through
 * SYS_offer_entry, with lambdas that record their calls or give fixed answers. An entry must be
 * offered before process_options runs, or the handler goes without it. The last test takes the
 * whole way instead, from take_options through the start of a Session.
 */
#include "qdutilsint/interop/option_handlers.h"

#include "application/options.h"
#include "application/start.h"
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/libraries.h"
#include "handoff/interop.h"
#include "modelstore/udobj.h"
#include "qdutilsint/interop/link_callback.h"
#include "tests/parts/folder.h"
#include "tests/support/script.h"
#include "toolshelf/rtenv.h"

using namespace QDS;
using namespace testing;

namespace {

class Options : public PartFolder {
protected:
    Options() {
        // Registering twice must not make an option act twice. The tests would notice: starts
        // would become 2 instead of 1, and links would be opened more than once.
        for (int time = 0; time < 2; ++time) {
            QDUTILSINT_init_pllink_interop(&interop);
            QDUTILSINT_init_tooling_cost_interop(&interop);
            QDUTILSINT_init_cam_interop(&interop);
        }
    }
    // Runs after the body of each test on this fixture, so a handler that leaves an undo mark or
    // relaxed name checking behind fails the test that used it.
    ~Options() override {
        EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
        EXPECT_EQ(CFI_merge_filespec(folder, "a?b"), "") << "names are checked again";
    }
    INTEROP interop;
};

// Makes a part of the address's name; "broken" then fails.
struct Link final : PLLink::ILink {
    explicit Link(UString address) : address(address) {}
    // The part is created before the error is raised, so a failing link leaves something to undo.
    // After "broken" and "sound" one part is expected, and one callback.
    void Resolve() override {
        PART_create(address.c_str(), "", PART_metric);
        if (address == "broken") ERROR_raise(PLLink::error_with_own_message);
    }
    PLLink::Segments GetSegments() const override { return {{"VIEW", {{"name", "top"}}}}; }
    UString GetUri() const override { return address; }
    bool HasChangedModel() const override { return true; }
    UString GetErrorMessage() const override { return "No such drawing."; }
    UString address;
};
struct Factory final : PLLink::ILinkFactory {
    std::unique_ptr<PLLink::ILink> CreateLink(const UString& address) override {
        return std::make_unique<Link>(address);
    }
} factory;

// The tests expect exact sizes and don't clear this list, so each of them needs to start with it
// empty.
std::vector<PLLink::LinkCallbackData> opened;

void install_links() {
    SYS_offer_entry<PLLink::ILinkFactory*()>(INTEROP_link_library, "PLLink_GetLinkFactoryInstance",
                                             [] { return &factory; });
    const auto remember = [](int, void* data, void*) -> void* {
        // Keeps a copy, so that the tests can look at the data after process_options has returned.
        opened.push_back(*static_cast<PLLink::LinkCallbackData*>(data));
        return nullptr;
    };
    CALLBACK_add_function(PLLink::LinkCallbackReasons::GetInstance().GetOpenLinkCallbackReason(), remember, nullptr);
}

TEST_F(Options, LinksAreOpenedUpToTheFirstOtherOption) {
    // The link library isn't offered yet, so this option opens nothing and adds nothing to the
    // size expected below.
    interop.process_options({{"-pllink", "without the library"}});
    install_links();
    // A stray quote before the option is ignored, so b is opened. The spelling in capitals is
    // another option and ends the run, which is why d is left alone although its own option is
    // right.
    interop.process_options({{"-pllink", "a"}, {"\"-pllink", "b"}, {"-PLLINK", "c"}, {"-pllink", "d"}});
    ASSERT_EQ(opened.size(), 2u);
    EXPECT_EQ(opened[1].GetUri(), "b");
    EXPECT_EQ(opened[0].GetSegment("view"), (PLLink::Parameters{{"name", "top"}}));
    // Asking for a segment that the link doesn't have gives no parameters but leaves an entry
    // under the name in capitals, which the next check finds. So the order of these two lines
    // matters.
    EXPECT_THAT(opened[0].GetSegment("xyz"), IsEmpty());
    EXPECT_TRUE(opened[0].GetSegments().contains("XYZ"));
}

TEST_F(Options, ALinkThatFailsIsUndoneAndExplained) {
    install_links();
    UI_script user{{"Orvane Link", {[] { EXPECT_THAT(UI_show().back(), HasSubstr("No such drawing.")); }, "press OK"}}};
    interop.process_options({{"-pllink", "broken"}, {"-pllink", "sound"}});
    EXPECT_EQ(PART_ask_num_parts(), 1);
    EXPECT_EQ(opened.size(), 1u);
}

class Costing : public Options {
protected:
    Costing() {
        create("lid");
        save_all();
        close_all();
        // Adds up the argument instead of counting calls, so a total of 1 means one start with the
        // value 1.
        SYS_offer_entry<void(int)>(INTEROP_startup_library, "ToolingCosting_StartHideApplication",
                                   [this](int hidden) { starts += hidden; });
        // Whatever is asked, the answer is known, so a test decides whether the library finds an
        // earlier analysis.
        SYS_offer_entry<std::vector<tag_t>(tag_t, int, int)>(INTEROP_mould_library, "ToolingCost_AskUdosFromObjectType",
                                                             [this](tag_t, int, int) { return known; });
        // Builds an id from which both arguments can be read back: type 1 with subtype 5 gives
        // 105, the class id expected below.
        SYS_offer_entry<int(int, int, int*)>(INTEROP_mould_library, "ToolingCost_CreateCostAnalysisUDOClassId",
                                             [](int type, int subtype, int* id) {
                                                 *id = 100 * type + subtype;
                                                 return 0;
                                             });
    }
    // Writes a request for lid.prt and passes it behind an unrelated option, so the handler has to
    // search beyond the first entry of the list.
    void request(const std::string& elements) {
        ASSERT_EQ(CFI_replace_file(file("cost.xml"),
                                   "<Request><In><path>" + file("lid.prt") + "</path></In>" + elements + "</Request>"),
                  0);
        interop.process_options({{"-other", "x"}, {"-WXPCM_parameters", file("cost.xml")}});
    }
    // Finds the analyses through their reference to the part, which therefore has to be open.
    std::vector<UDOBJ*> analyses() const {
        return OM_ask_referrers<UDOBJ>(TAG_ask_pointer_of_tag(PART_ask_part_of_filename(file("lid.prt"))), "part");
    }
    int starts = 0;
    std::vector<tag_t> known;
};

TEST_F(Costing, ARequestIsStoredInThePartsAnalysis) {
    // The file name is cut from the data path, leaving C:\out\, and the folder gains a closing
    // backslash. The pull vector runs from start to end point. A missing end point counts as 0, 0,
    // 1, so the start 1, 2, 3 gives 0-1, 0-2 and 1-3, that is -1, -2, -2.
    request(R"(<StartupMode>Molding</StartupMode><StartupMode>stamping mode<!-- the last counts --></StartupMode>
               <AnalysisDataPath>C:\out\result.xml</AnalysisDataPath><DefaultPartFileFolder>D:\parts</DefaultPartFileFolder>
               <Pull><StartPoint X="1" Y="2" Z="3"/></Pull>)");
    EXPECT_EQ(starts, 1);
    reopen("lid.prt");
    ASSERT_EQ(analyses().size(), 1u);
    EXPECT_EQ(analyses()[0]->GetClassId(), 105);
    EXPECT_EQ(analyses()[0]->GetUserAttributes(),
              (std::vector<Attr::Attribute>{{"OutputXMLPath", R"(C:\out\)"},
                                            {"DefaultPartFileFolder", R"(D:\parts\)"},
                                            {"InputGeometryPath", file("lid.prt")},
                                            {"PullVectorX", -1.0},
                                            {"PullVectorY", -2.0},
                                            {"PullVectorZ", -2.0}}));

    // With the analysis known to the library, the next request changes it rather than adding a
    // second one.
    known = {analyses()[0]->tag()};
    // An end point that is given gets 0 for its missing coordinates, not the 1 that Z has when the
    // whole element is absent. With no start point the vector is 4, 0, 0.
    request(R"(<StartupMode>Inject/Cast Mode</StartupMode><EndPoint X="4"/>)");
    ASSERT_EQ(analyses().size(), 1u);
    EXPECT_EQ(analyses()[0]->GetUserAttribute("PullVectorX"), Attr::Value(4.0));
    EXPECT_EQ(analyses()[0]->GetUserAttribute("PullVectorZ"), Attr::Value(0.0));
}

TEST_F(Costing, ADamagedRequestOpensNothingAndAnUnknownModeOnlyThePart) {
    // The element is never closed, so the file can't be parsed. Neither number in the sum below
    // can be negative, so 0 means no part and no start.
    request("<StartupMode>");
    EXPECT_THAT(ERROR_ask_log().back(), HasSubstr("Can't read"));
    EXPECT_EQ(PART_ask_num_parts() + starts, 0);
    request("<StartupMode>Molding</StartupMode>");
    EXPECT_EQ(PART_ask_num_parts(), 1);
    EXPECT_EQ(starts, 1);
    EXPECT_THAT(analyses(), IsEmpty());
}

TEST_F(Costing, AManagedPartIsFoundByItsItem) {
    RTENV_set_qdmanager_active(true);
    ASSERT_EQ(PART_save(PART_create("0815", "@DB/0815/A", PART_metric)), 0);
    close_all();
    // The request still carries the path of lid.prt, but it isn't used as a fallback when revision
    // B isn't found.
    request("<WexaItemId>0815</WexaItemId><WexaItemRevision>B</WexaItemRevision>");
    EXPECT_EQ(PART_ask_num_parts(), 0);
    request("<WexaItemId>0815</WexaItemId><WexaItemRevision>A</WexaItemRevision>");
    EXPECT_TRUE(PART_ask_part_of_filename("@DB/0815/A"));
}

TEST_F(Options, OnlyFerroxPartsAreConnected) {
    std::vector<std::string> read;
    PART_register_translator(
        CFI_ferrox_part, {[&](tag_t, const std::string& from) { read.push_back(CFI_split_filespec(from).name); }, {}});
    for (const char* name : {"a.ferrox", "b.ferrox", "c.ferrox", "d.ferrox"})
        ASSERT_EQ(CFI_replace_file(file(name), ""), 0);
    // A file with another ending is skipped without ending the run, and quotes around option and
    // name are dropped. The last file is a valid one too, but it follows the overlong and the
    // empty name and is not read.
    interop.process_options({{"-other", "x"},
                             {"-cam_fx", file("a.ferrox")},
                             {"-cam_fx", file("notes.txt")},
                             {"\"-cam_fx", file("b.ferrox\"")},
                             {"\"-cam_fx", file("c.ferrox")},
                             {"-cam_fx", std::string(4000, 'x') + ".ferrox"},
                             {"-cam_fx", ""},
                             {"-cam_fx", file("d.ferrox")}});
    EXPECT_THAT(read, ElementsAre("a.ferrox", "b.ferrox", "c.ferrox"));
}

TEST_F(Options, TheManufacturingReasonIsPassedOn) {
    struct Echo final : System::Cutworkint {
        void* OnForeignPartReason(int, void* data, void*) override { return data; }
    } echo;
    const int reason = CALLBACK_add_reason("ORVANE_BRISKO_CAM");
    EXPECT_EQ(CALLBACK_call_list(reason, &echo), nullptr);
    // Until this registration the reason is answered with null. Afterwards the call reaches echo,
    // and getting the same address back shows that the data arrives unchanged.
    const System::LibraryCallbackRegistrant entry{std::string("mach#") + typeid(System::Cutworkint).name(), &echo};
    EXPECT_EQ(CALLBACK_call_list(reason, &echo), &echo);
}

using CommandLine = PartFolder;

TEST_F(CommandLine, HandsEachOptionToItsHandler) {
    create("lid");
    save_all();
    close_all();
    install_links();
    ASSERT_EQ(CFI_replace_file(file("cost.xml"), "<Request><Path>" + file("lid.prt") + "</Path></Request>"), 0);
    // Here the option is in lower case and the element is Path, while the requests above use
    // capitals and path: both spellings work, unlike with -pllink.
    take_options({"-wxpcm_parameters", file("cost.xml"), "-pllink", "a"});
    const Session session;
    EXPECT_EQ(PART_ask_filename_of_part(PART_ask_parts().at(0)), file("lid.prt"));
    EXPECT_EQ(opened.size(), 1u);
}

}  // namespace
