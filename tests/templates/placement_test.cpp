// Templates from a library: placed, copied and opened.
#include <sys/resource.h>

#include <csignal>

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "featureops/modl.h"
#include "modelstore/solid.h"
#include "occtree/reference_set.h"
#include "qdutilsint/templates/clone.h"
#include "qdutilsint/templates/placement.h"
#include "qdutilsint/templates/simulation.h"
#include "reusekit/kru.h"
#include "rulebase/classes.h"
#include "spacework/csystem.h"
#include "tests/part_files/file_commands.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"

using QDS::Math::Point3, QDS::Math::Transform;
using testing::ElementsAre, testing::IsEmpty;

namespace {
// A hinge of a plate and a pin. The plate is copied with the hinge, the pin is not.
struct Library : FileCommands {
    // The library's parts are saved and closed before the library is opened, so each test begins
    // with the files on disk and the gate as the one open part.
    Library() {
        CFI_create_directory(library);
        const tag_t hinge = make("hinge"), plate = make("plate"), pin = make("pin");
        // The plate goes in first, and tests take it as the hinge's instance 0.
        for (const tag_t part : {plate, pin}) add(hinge, part);
        // This attribute is what has the plate copied along with the hinge.
        TAG_ask<PART_part>(plate)->SetUserAttribute("MWK_CLONE", "TRUE");
        KBL_set_class(hinge, "root", {{"saveClassList", "{\"Hinge\"};"}});
        // The drawing isn't in the library at first, and copying goes ahead without it. Tests that
        // put a "sheet.prt" there show that the folder "old" in the name is disregarded.
        KBL_set_class(hinge, "Hinge", {{"ReferenceSets", "{};"}, {"DraftingParts", "{\"old/sheet.prt\"};"}});
        save_all();
        close_all();
        KRU_open_library(library);
        record.file = in_library("hinge.prt");
        record.no_explorer = true;
        assembly = display("gate");
    }
    tag_t make(const std::string& name, PART_units_t units = PART_metric) const {
        return PART_create(name.c_str(), in_library(name + ".prt").c_str(), units);
    }
    std::string in_library(const std::string& name) const { return library + "/" + name; }
    // Marks the library file itself, so later drops make copies. Without the mark a dropped
    // component refers straight to the library's file.
    void set_clones() const { EXPECT_EQ(KRU_TE_set_part_attributes(record.file, {.clones = true}), 0); }
    // Drops into the current work part and returns the new component, or NULL_TAG on failure. A
    // coordinate system, when given, decides the place instead of the point.
    tag_t drop(Point3 point = {}, tag_t csys = NULL_TAG) {
        const double place[]{point.x, point.y, point.z};
        return KHC_TE_drop_cb(&record, csys, place, CONTEXT_ask_work_part(), false);
    }
    // Folders such as the library are passed over, and the names are sorted because a directory is
    // read in no fixed order.
    std::vector<std::string> ask_files(const std::string& of) const {
        std::vector<std::string> files;
        for (const auto& entry : std::filesystem::directory_iterator(of))
            if (entry.is_regular_file()) files.push_back(entry.path().filename());
        std::ranges::sort(files);
        return files;
    }
    // The files of what stands in a part, by their components' names.
    std::vector<std::string> ask_components(tag_t part) const {
        std::vector<std::string> found;
        for (const tag_t instance : OCC_ask_instances_of_part(part)) {
            std::string file = PART_ask_filename_of_part(OCC_ask_child_of_instance(instance));
            // Cuts the test folder and the slash after it, which leaves "library/hinge.prt" for a
            // library file and "hinge_1.prt" for a copy. A component that isn't loaded has an
            // empty file name, so its entry ends in a space.
            if (file.starts_with(folder)) file.erase(0, folder.size() + 1);
            found.push_back(OM_ask_user_name(instance) + " " + file);
        }
        return found;
    }

    const std::string library = folder + "/library";
    KRUNAV_drag_data_s record;
    tag_t assembly;
};
}  // namespace

TEST_F(Library, TemplatesArePlacedWhereTheyAreDropped) {
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    record.library_entry = record.file;
    const tag_t component = drop({10, 20, 30});
    ASSERT_TRUE(component);
    EXPECT_EQ(OCC_ask_transform_of_occurrence(component), (Transform{{10, 20, 30}}));
    EXPECT_EQ(CONTEXT_ask_user_root_part_context(), before);
    // The instance remembers its file relative to the library, not by its full path.
    EXPECT_EQ(QDS::Attr::GetUserAttribute(OCC_ask_instance_of_part_occ(component), KRU_library_file),
              QDS::Attr::Value("hinge.prt"));
    EXPECT_THAT(ask_components(assembly), ElementsAre("HINGE library/hinge.prt"));
    // Placing is a single step: one undo removes the component.
    EXPECT_EQ(UNDO_undo_latest(), "Drop Moldset");
    EXPECT_THAT(ask_components(assembly), IsEmpty());
}

TEST_F(Library, ATemplateMayStayWhereItIsAdded) {
    // The rule is read from the class's file beside the part. With dropPosition false the point is
    // disregarded, and the component stays at the origin.
    ASSERT_EQ(CFI_replace_file(in_library("Hinge.dfa"), "ReferenceSets: {};\ndropPosition: false;"), 0);
    EXPECT_EQ(OCC_ask_transform_of_occurrence(drop({10, 20, 30})), Transform());
    tag_t csys = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(assembly, CSYSTEM_value_s{{7, 8, 9}, {}}, &csys), 0);
    // A coordinate system still counts under the same rule, so the component goes to 7, 8, 9.
    EXPECT_EQ(OCC_ask_transform_of_occurrence(drop({10, 20, 30}, csys)), (Transform{{7, 8, 9}}));
}

TEST_F(Library, PartsThatAreNoTemplatesFallWhereTheyAreDropped) {
    record.file = in_library("pin.prt");
    EXPECT_EQ(OCC_ask_transform_of_occurrence(drop({10, 20, 30})), (Transform{{10, 20, 30}}));
}

TEST_F(Library, TemplatesAreCopiedWithWhatIsMarked) {
    set_clones();
    const std::string original = contents(record.file);
    for (const std::string number : {"1", "2"}) {
        const tag_t component = drop(), hinge = OCC_ask_prototype_of_occ(component);
        // Copies go to the gate's folder, and each drop takes the next number. The plate gets the
        // same number as its hinge, while the pin still refers to the library.
        EXPECT_EQ(PART_ask_filename_of_part(hinge), file("hinge_" + number + ".prt"));
        EXPECT_THAT(ask_components(hinge), ElementsAre("PLATE plate_" + number + ".prt", "PIN library/pin.prt"));
        // The copy must be open to editing and carry its class rules, or its parameters couldn't
        // be set.
        EXPECT_FALSE(PART_ask_read_only(hinge));
        EXPECT_FALSE(KBL_ask_rules_of_class(hinge, "Hinge").empty());
    }
    EXPECT_EQ(contents(record.file), original);
    // That is the gate, a hinge and a plate for each of the two drops, and one pin: six parts.
    EXPECT_EQ(PART_ask_num_parts(), 1 + 2 * 2 + 1) << "the pin is shared, the originals are closed";
    reopen("gate");
    EXPECT_THAT(ask_components(CONTEXT_ask_root_part()), ElementsAre("HINGE hinge_1.prt", "HINGE 2 hinge_2.prt"));
}

TEST_F(Library, CopiesBringTheirDrawingsAndDesignFiles) {
    set_clones();
    const tag_t sheet = make("sheet");
    EXPECT_EQ(PART_save(sheet), 0);
    // The sheet has to be closed again, so that it is found as a file and not as an open part.
    PART_close(sheet);
    ASSERT_EQ(CFI_replace_file(in_library("Hinge.dfa"), "Title: \"New\";\nDraftingParts: {\"sheet.prt\"};"), 0);
    const tag_t hinge = OCC_ask_prototype_of_occ(drop());
    // The new title from the class's file reaches the copy as a rule inside the part; the list
    // below shows that no file of rules is put beside it.
    EXPECT_EQ(KBL_ask_default_formula(hinge, "Hinge", "Title"), "\"New\";");
    EXPECT_THAT(ask_files(folder), ElementsAre("hinge_1.prt", "plate_1.prt", "sheet_1.prt"));
}

TEST_F(Library, TheSimulationTakesTheCopiesBeforeTheyArePlaced) {
    // Notes what the gate holds at the moment it is handed the copies, and raises an error when a
    // test wants it to refuse.
    struct Simulation final : QDS::KHC::ICaeConsumerUtils {
        void AddTemplates(tag_t, tag_t, unsigned, int, bool, const KHC_TE_parse_data_t&) override {}
        int TidyUp() override { return 0; }
        void TakeCopies(const std::string&, KRU_clone*) override {
            placed = library->ask_components(library->assembly);
            if (refuses) ERROR_raise(1, "test", 0, "No meshes.");
        }
        bool refuses = false;
        const Library* library = nullptr;
        std::vector<std::string> placed;
    } simulation;
    simulation.library = this;
    const QDS::System::LibraryCallbackRegistrant entry{
        std::string(QDS::KHC::simulation_library) + "#" + typeid(QDS::KHC::ICaeConsumerUtils).name(),
        static_cast<QDS::KHC::ICaeConsumerUtils*>(&simulation)};
    set_clones();
    drop();
    // During the call the component still refers to the library's hinge, and it is switched to the
    // copy afterwards. That order lets a refusal be undone without a trace.
    EXPECT_THAT(simulation.placed, ElementsAre("HINGE library/hinge.prt"));
    EXPECT_THAT(ask_components(assembly), ElementsAre("HINGE hinge_1.prt"));
    simulation.refuses = true;
    UI_script user{{"Moldset Error", {"press OK"}}};
    // The error raised in TakeCopies reaches the user as a message and makes the drop fail. The
    // second set of copies is gone, while the first from the earlier drop stays.
    EXPECT_FALSE(drop());
    EXPECT_THAT(ask_files(folder), ElementsAre("hinge_1.prt", "plate_1.prt")) << "and no second copies";
}

TEST_F(Library, CopiesFollowEachOther) {
    set_clones();
    const tag_t hinge = open("library/hinge"), plate = PART_ask_part_of_filename(in_library("plate.prt"));
    EXP_create(hinge, "width", "40");
    // The plate's width names the hinge's part, so a copied plate would still follow the original
    // if the reference weren't turned to the copy.
    EXP_create(plate, "width", "\"hinge\"::width / 2");
    EXPECT_EQ(UPDATE_do_update(), 0);
    save_all();
    close_all();
    open("gate");
    const tag_t copy = OCC_ask_prototype_of_occ(drop());
    set(copy, "width", "60");
    EXPECT_EQ(value(OCC_ask_child_of_instance(OCC_ask_instances_of_part(copy)[0]), "width"), 30);
    EXPECT_FALSE(PART_ask_part_of_filename(record.file));
}

TEST_F(Library, SuppressedComponentsAreCopiedAsSuch) {
    set_clones();
    const auto ask_plate = [](tag_t hinge) { return TAG_ask<QDS::OCC_instance>(OCC_ask_instances_of_part(hinge)[0]); };
    // The suppression is saved in the library's hinge, so the copy has to take over both this
    // state and the plate's new file name.
    OCC_suppress_component(ask_plate(open("library/hinge"))->tag());
    save_all();
    close_all();
    open("gate");
    const auto* plate = ask_plate(OCC_ask_prototype_of_occ(drop()));
    EXPECT_EQ(plate->GetChildFile(), file("plate_1.prt"));
    EXPECT_TRUE(plate->IsSuppressed());
}

TEST_F(Library, CopiesThatFailLeaveNothing) {
    set_clones();
    // Saving first clears the gate's modified mark and puts gate.prt in the folder, which gives
    // the checks below a fixed state to compare with.
    ASSERT_EQ(PART_save(assembly), 0);
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    // Whatever the cause, a failed drop must restore the context, delete the files already copied,
    // close the parts it opened and leave the gate unmodified.
    const auto fails = [&](const std::string& complaint) {
        UI_script user{{"Moldset Error", {sees(complaint), "press OK"}}};
        EXPECT_FALSE(drop()) << complaint;
        EXPECT_EQ(CONTEXT_ask_user_root_part_context(), before);
        EXPECT_THAT(ask_files(folder), ElementsAre("gate.prt"));
        EXPECT_FALSE(PART_ask_modified(assembly));
        EXPECT_EQ(PART_ask_num_parts(), 1);
        EXPECT_FALSE(KHC_TE_get_original_work_part());
    };
    // The file bears the name given in DraftingParts but is no part, so the copying stops there.
    // It is deleted afterwards so that the next cases get past it.
    ASSERT_EQ(CFI_replace_file(in_library("sheet.prt"), "damaged"), 0);
    fails("sheet.prt: ");
    ASSERT_EQ(CFI_delete_file(in_library("sheet.prt")), 0);

    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    // Writing beyond the size limit raises this signal, which would end the process by default.
    // Ignored, it leaves the write to fail with an error that the copying can report.
    std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit drops to 100 bytes. The hard one stays, since a process without
    // privileges couldn't raise it again.
    const rlimit full{100, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    fails("hinge.prt: ");
    setrlimit(RLIMIT_FSIZE, &limit);

    // The pin isn't copied, yet the copied hinge refers to it, so its absence fails the drop too.
    ASSERT_EQ(CFI_delete_file(in_library("pin.prt")), 0);
    fails("pin.prt: ");
}

TEST_F(Library, TemplatesOfOtherUnitsAreRefused) {
    const tag_t inches = make("inches", PART_english);
    EXPECT_EQ(PART_save(inches), 0);
    PART_close(inches);
    record.file = in_library("inches.prt");
    UI_script user{{"Moldset Error", {sees("other units"), "press OK"}}};
    EXPECT_FALSE(drop());
    EXPECT_THAT(ask_components(assembly), IsEmpty());
    // The refused part isn't left open beside the gate.
    EXPECT_EQ(PART_ask_num_parts(), 1);
}

// In a component that is turned and in inches, the point is that component's, and the template stands upright.
TEST_F(Library, TemplatesArePlacedInComponents) {
    const Transform turned{{1, 2, 3}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
    add(assembly, create("wing", PART_english), turned);
    CONTEXT_set_work_part(PART_ask_part_of_filename(file("wing.prt")));
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    const Transform place = OCC_ask_transform_of_occurrence(drop({1, 0, 0}));
    // One inch along the wing's x is 25.4 mm along the gate's y, because the wing is turned. Added
    // to the wing's origin (1, 2, 3), that gives (1, 27.4, 3).
    EXPECT_EQ(place.origin, Point3(1, 2 + 25.4, 3));
    EXPECT_EQ(place.axes, QDS::Math::Matrix3());
    EXPECT_EQ(CONTEXT_ask_user_root_part_context(), before);

    tag_t csys = NULL_TAG;
    const QDS::Math::Matrix3 axes{{0, 0, 1}, {1, 0, 0}, {0, 1, 0}};
    // The system belongs to the gate, so its origin and axes are taken as they are, with no
    // conversion from the wing's units or turn.
    ASSERT_EQ(SO_create_fixed(assembly, CSYSTEM_value_s{{7, 8, 9}, axes}, &csys), 0);
    const Transform on_csys = OCC_ask_transform_of_occurrence(drop({1, 0, 0}, csys));
    EXPECT_EQ(on_csys.origin, Point3(7, 8, 9));
    EXPECT_EQ(on_csys.axes, axes);
}

TEST_F(Library, ComponentsShowTheirReferenceSet) {
    const tag_t part = create("blocks");
    for (const char* name : {"a", "b"}) {
        MODL_feature* block = MODL_create_feature(part, "Block", name, {});
        for (const char* role : {"width", "depth", "height"})
            block->AddParameter(role, EXP_create(part, std::string(name) + role, "10"));
    }
    // The bodies exist only after the update, and they are needed for the reference set.
    ASSERT_EQ(UPDATE_do_update(), 0);
    std::vector<tag_t> bodies;
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
        if (ES_solid_is_a_solid_body(entity->tag())) bodies.push_back(entity->tag());
    ASSERT_EQ(bodies.size(), 2u);
    // Only the first body is put in the set, so the second one tells whether the set is in force.
    ASSY_create_reference_set(part, "MODEL", {bodies[0]});
    const tag_t instance = add(assembly, part),
                component = OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly), instance);
    // Asks in two ways that must agree: the list of what is shown holds the part's own body, while
    // the direct question takes its occurrence in the component.
    const auto shows = [&](tag_t body) {
        const tag_t view = DSS_VIEW_ask_work_view();
        const bool is_listed = std::ranges::any_of(DSS_VIEW_ask_shown(view),
                                                   [&](const auto& shown) { return shown.object->tag() == body; });
        EXPECT_EQ(DSS_VIEW_shows(view, OCC_find_occurrence(component, body)), is_listed);
        return is_listed;
    };
    // Set names are matched without regard to case, so "model" finds "MODEL" and hides the second
    // body. An empty name, one that doesn't exist and "ENTIRE PART" show everything.
    for (const auto& [set, second] : {std::pair{"", true}, {"model", false}, {"gone", true}, {"ENTIRE PART", true}}) {
        OCC_set_reference_set(component, set);
        EXPECT_TRUE(shows(bodies[0])) << set;
        EXPECT_EQ(shows(bodies[1]), second) << set;
    }
}

TEST_F(Library, WhatAReferenceSetPlacesGoesToTheTarget) {
    const tag_t part = create("inch", PART_english);
    // The set has a place of its own, one inch along x in its part.
    ASSY_create_reference_set(part, "MODEL", {}, Transform{{1, 0, 0}});
    const tag_t instance = add(assembly, part, {{5, 5, 5}});
    const auto target = Transform{{100, 0, 0}}.to_4x4();
    // Without a set there is nothing to align, and the component stays where it is.
    KHC_TE_move_component(instance, "", target.data());
    EXPECT_EQ(TAG_ask<QDS::OCC_instance>(instance)->GetPlace().origin, Point3(5, 5, 5));
    KHC_TE_move_component(instance, "Model", target.data());
    // The set's own place is what lands on the target: the component goes to 100 - 25.4 = 74.6,
    // and the set's inch brings it to 100.
    EXPECT_EQ(TAG_ask<QDS::OCC_instance>(instance)->GetPlace().origin, Point3(100 - 25.4, 0, 0));
}

// ---- Opening ----
TEST_F(Library, TemplatesAreOpenedAsTheyAreOrAsACopy) {
    EXPECT_EQ(PART_ask_filename_of_part(KHC_TE__open_template(record.file.c_str(), false)), record.file);
    {
        UI_script user{{"Moldset Error", {sees("already open"), "press OK"}}};
        // The part is still open from the line before, so opening it again is refused with a
        // message.
        EXPECT_FALSE(KHC_TE__open_template(record.file.c_str(), false));
    }
    // A copy may be made while the original is open. The second argument is enough for that; the
    // file isn't marked for copying here.
    const tag_t copy = KHC_TE__open_template(record.file.c_str(), true);
    EXPECT_EQ(PART_ask_filename_of_part(copy), file("hinge_1.prt")) << "not in the library";
    EXPECT_EQ(CONTEXT_ask_root_part(), copy);
    EXPECT_TRUE(PART_ask_part_of_filename(record.file)) << "it was open before";
    EXPECT_EQ(UNDO_undo_latest(), "Open Moldset");
    EXPECT_EQ(PART_ask_filename_of_part(CONTEXT_ask_root_part()), record.file);
}

// ---- What a library's files may do ----
TEST_F(Library, PartsReferToNothingOutside) {
    // The secret lies in the test folder beside the library, and the spy in the library has it as
    // a component.
    const tag_t secret = create("secret"), spy = make("spy");
    add(spy, secret);
    save_all();
    close_all();
    // A link inside the library that leads to the same file outside, so the check can't rest on
    // the path's spelling alone.
    std::filesystem::create_symlink(file("secret.prt"), in_library("link.prt"));
    // The spy opens, but its component has no file and the spy is the only part loaded.
    EXPECT_TRUE(ask_components(open("library/spy")).front().ends_with(' ')) << "not loaded";
    EXPECT_EQ(PART_ask_num_parts(), 1);
    EXPECT_NE(PART_load(in_library("link.prt"), nullptr, nullptr), 0);
}

TEST_F(Library, ListsItsTemplates) {
    set_clones();
    // The plate and the pin lie in the same library but have no class, so they aren't listed.
    EXPECT_THAT(KRU_ask_templates(), ElementsAre(record.file));
    EXPECT_TRUE(KRU_TE_get_part_attributes(record.file).clones);
}
