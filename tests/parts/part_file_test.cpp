#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>

#include "corebase/error.h"
#include "corebase/zip.h"
#include "modelstore/collector.h"
#include "modelstore/part_storage.h"
#include "modelstore/qaf.h"
#include "tests/parts/folder.h"
#include "vaultlink/qdmgr.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;
namespace fs = std::filesystem;

namespace {

class PartFile : public PartFolder {
protected:
    PartFile() {
        EXP_create(plate, "width", "2", EXP_generic::Number, Part::Unit::GetTypeWithName(MEASURE_LENGTH, "Inch"));
        EXP_create(plate, "count", "3")->SetDescription("of holes");
        EXP_create(plate, "twice", "2 * count");
    }
    // A frame with a rail, which has two plates.
    void build_frame() const {
        const tag_t frame = create("frame"), rail = create("rail");
        add(rail, plate);
        OCC_suppress_component(add(rail, plate, {{5, 0, 0}}));
        add(frame, rail, {{0, 7, 0}});
    }
    static std::vector<tag_t> plates_in(tag_t assembly) {
        return OCC_ask_occs_of_part_in_assy(PART_ask_part_of_filename_tol("plate"), assembly);
    }

    const tag_t plate = create("plate", PART_english);
};

}  // namespace

TEST(PartClasses, CanAllBeStored) {
    for (const OM::ClassInfo* info : OM::all_classes())
        for (const OM::AttributeInfo& attribute : info->attributes)
            EXPECT_TRUE(attribute.io || (attribute.trait & OM::derived) || !fits(*info, typeid(PART_member*)))
                << info->name << " cannot store its " << attribute.name << ": see corebase/archive.h";
}

TEST_F(PartFile, ComesBackAsItWasAndStillWorks) {
    const tag_t part = reopen("plate");
    EXPECT_EQ(CONTEXT_ask_root_part(), part);
    EXPECT_EQ(PART_ask_units(part), PART_english);
    EXPECT_FALSE(PART_ask_modified(part));
    EXPECT_STREQ(GetName(EXP_generic_ask_exp_of_var(part, "width")->GetUnit()), "Inch");
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "count")->GetDescription(), "of holes");
    set(part, "count", "4");
    EXPECT_EQ(value(part, "twice"), 8);
    EXPECT_EQ(BASE_open_part(file("./plate.prt"), nullptr, &status), PART_already_open);
}

TEST_F(PartFile, IsModifiedWheneverItDiffersFromWhatWasSaved) {
    ASSERT_EQ(PART_save(plate), 0);
    UNDO_QD_set_mark(UNDO_visible, "First");
    set(plate, "count", "4");
    EXPECT_TRUE(PART_ask_modified(plate));
    UNDO_undo_latest();
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(PART_ask_modified(plate));

    UNDO_QD_set_mark(UNDO_visible, "Second");
    OM_delete_object(EXP_generic_ask_exp_of_var(plate, "width"));
    EXPECT_TRUE(PART_ask_modified(plate));
    ASSERT_EQ(PART_save(plate), 0);
    EXPECT_FALSE(PART_ask_modified(plate));
    UNDO_undo_latest();
    EXPECT_TRUE(PART_ask_modified(plate));
}

TEST_F(PartFile, UndoClosesWhatWasOpenedAndRevivesUnsavedWork) {
    ASSERT_EQ(PART_save(plate), 0);
    set(plate, "count", "9");
    CONTEXT_set_root_part(plate);
    UNDO_QD_set_mark(UNDO_visible, "Revert");
    PART_close(plate);
    EXPECT_EQ(value(open("plate"), "count"), 3);
    UNDO_undo_latest();
    EXPECT_THAT(PART_ask_parts(), ElementsAre(plate));
    EXPECT_EQ(CONTEXT_ask_root_part(), plate);
    EXPECT_EQ(value(plate, "count"), 9);
    EXPECT_TRUE(PART_ask_modified(plate));
}

TEST_F(PartFile, RevivedByUndoIsModifiedWhenItsFileWasWrittenMeanwhile) {
    ASSERT_EQ(PART_save(plate), 0);
    UNDO_QD_set_mark(UNDO_visible, "Close");
    PART_close(plate);
    const tag_t second = open("plate");
    set(second, "count", "4");
    ASSERT_EQ(PART_save(second), 0);
    UNDO_undo_latest();
    EXPECT_THAT(PART_save_modified({plate}).saved, ElementsAre(plate));
    EXPECT_EQ(value(reopen("plate"), "count"), 3);
}

TEST_F(PartFile, DoesNotReplaceWhatAnotherSessionHasSavedUnlessTheUserAgrees) {
    ASSERT_EQ(PART_save(plate), 0);
    const std::string others = contents(file("plate.prt"));
    set(plate, "count", "4");
    ASSERT_EQ(PART_save(plate), 0);
    ASSERT_EQ(CFI_replace_file(file("plate.prt"), others), 0);
    set(plate, "count", "5");
    EXPECT_EQ(PART_save(plate), PART_out_of_step);
    EXPECT_EQ(contents(file("plate.prt")), others);
    PART_agree_to_replace_file(plate);
    EXPECT_EQ(PART_save(plate), 0);
    set(plate, "count", "6");
    EXPECT_EQ(value(reopen("plate"), "count"), 6);
}

TEST_F(PartFile, IsNotModifiedByCatchingUpWithAnotherPart) {
    const tag_t lid = create("lid");
    EXP_create(lid, "holes", "\"plate\"::count");
    save_all();
    close_all();
    set(open("plate"), "count", "7");
    save_all();
    close_all();

    ASSY_ask_load_options().components = false;
    const tag_t follower = open("lid");
    EXPECT_EQ(value(follower, "holes"), 3);
    UNDO_QD_set_mark(UNDO_visible, "Open");
    open("plate");
    EXPECT_EQ(value(follower, "holes"), 7);
    EXPECT_FALSE(PART_ask_modified(follower));
    UNDO_undo_latest();
    EXPECT_EQ(value(follower, "holes"), 3);
    EXPECT_FALSE(PART_ask_modified(follower));
}

TEST_F(PartFile, IsModifiedWhenCatchingUpMakesSomethingNew) {
    build_frame();
    save_all();
    close_all();
    static bool makes_something = true;
    UPDATE_register_evaluator(UPDATE_measures, [](const std::vector<tag_t>&) {
        if (std::exchange(makes_something, false)) EXP_create(PART_ask_part_of_filename_tol("frame"), "made", "1");
        return 0;
    });
    EXPECT_TRUE(PART_ask_modified(open("frame")));
    EXPECT_FALSE(makes_something);
}

TEST_F(PartFile, OpensOnceThroughWhateverLinks) {
    ASSERT_EQ(PART_save(plate), 0);
    fs::create_directory_symlink(folder, file("here"));
    fs::create_symlink("plate.prt", file("sheet.prt"));
    for (const char* name : {"here/plate", "sheet", "here/here/sheet"})
        EXPECT_EQ(BASE_open_part(file(name), nullptr, &status), PART_already_open) << name;
}

TEST_F(PartFile, IsSavedBeforeThoseThatReferToIt) {
    build_frame();
    std::vector<std::string> names;
    for (const tag_t part : PART_save_modified(PART_ask_parts()).saved) names.push_back(PART_name_for_display(part));
    EXPECT_THAT(names, ElementsAre("plate", "rail", "frame"));
}

TEST_F(PartFile, IsNotWrittenWhenItWouldBeTooLargeToOpen) {
    ASSERT_EQ(PART_save(plate), 0);
    const std::string old = contents(file("plate.prt"));
    const std::size_t size = ZIP_reader(file("plate.prt")).read("objects").bytes.size() + 100;
    EXP_create(plate, "long", "1")->SetDescription(std::string(size, '-'));
    ZIP_most_bytes = size;
    EXPECT_EQ(PART_save(plate), PART_too_large);
    EXPECT_EQ(contents(file("plate.prt")), old);
    EXPECT_TRUE(PART_ask_modified(plate));
}

TEST_F(PartFile, UnpacksNoLargeEntryOfASmallFileThatIsNotOurs) {
    const ZIP_entries_t dashes{{"objects", {std::string(1 << 20, '-')}}};
    const auto packed = std::make_shared<const std::string>(ZIP_pack(dashes));
    ZIP_large_entry = 1 << 10;
    EXPECT_EQ(ZIP_reader(packed).read("objects").bytes, dashes.at("objects").bytes);
    ZIP_most_times = 100;
    EXPECT_THROW(ZIP_reader(packed).read("objects"), Error::Exception);
}

namespace {
enum Side { left, right };
constexpr Side last_of(Side) { return right; }

struct Bytes : OM::Archive {
    using Archive::Archive;
    void reference(OM::Object*&, const std::type_info&) override {}
    void tag(tag_t&) override {}
    void shape(std::shared_ptr<const Zelt::Kernel>&) override {}
};
}  // namespace

TEST(PartArchive, TellsWhatIsNewerFromWhatIsDamaged) {
    const auto error_of = [](std::string_view bytes, auto value) {
        Bytes archive(bytes);
        try {
            archive(value);
            return 0;
        } catch (const Error::Exception& error) { return error.GetCode(); }
    };
    EXPECT_EQ(error_of("\1", left), 0);
    EXPECT_EQ(error_of("\2", left), OM::newer_archive);
    EXPECT_EQ(error_of("\2", std::variant<int, bool>()), OM::newer_archive);
    EXPECT_EQ(error_of("\2", false), OM::damaged_archive);
}

namespace {
struct Grown {
    int size = 0;
    std::string maker = "nobody";
    static inline bool has_maker = true;
    void fields(auto& archive) {
        archive(size);
        if (has_maker) archive.added(maker);
    }
};
}  // namespace

TEST(PartArchive, ARecordThatHasGrownOpensOlderFilesAndOlderVersionsRefuseIt) {
    const auto write = [](bool has_maker) {
        Grown::has_maker = has_maker;
        std::vector<Grown> all{{1, "Ann"}, {2, "Bob"}};
        Bytes archive;
        archive(all);
        return archive.written();
    };
    const auto read = [](const std::string& bytes, bool has_maker) -> std::string {
        Grown::has_maker = has_maker;
        std::vector<Grown> all;
        Bytes archive(bytes);
        try {
            archive(all);
        } catch (const Error::Exception& error) { return error.GetCode() == OM::newer_archive ? "newer" : "damaged"; }
        EXPECT_TRUE(archive.at_end());
        return std::to_string(all.back().size) + all.back().maker;
    };
    EXPECT_EQ(read(write(true), true), "2Bob");
    EXPECT_EQ(read(write(false), true), "2nobody");
    EXPECT_EQ(read(write(true), false), "newer") << "what an older version doesn't know would be lost when it saves";
    EXPECT_EQ(read({1, 0}, true), "damaged") << "the size is in every file";
}

TEST_F(PartFile, OpensWithoutAnAttributeThatItsClassHadNotYet) {
    const auto& attributes = OM::class_of(typeid(EXP_generic)).attributes;
    const auto description = std::ranges::find(attributes, std::string("description"), &OM::AttributeInfo::name);
    auto& trait = const_cast<OM::Trait&>(description->trait);
    trait = OM::derived;  // so the file lacks it
    ASSERT_EQ(PART_save(plate), 0);
    trait = OM::undoable;
    close_all();
    const tag_t part = open("plate");
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "count")->GetDescription(), "");
    EXPECT_EQ(value(part, "twice"), 6);
}

TEST_F(PartFile, ABadFileGivesItsErrorAndLeavesTheSessionAsItWas) {
    ASSERT_EQ(PART_save(plate), 0);
    const std::string good = contents(file("plate.prt")), objects = ZIP_reader(file("plate.prt")).read("objects").bytes;
    const auto with = [](const std::string& bytes) { return ZIP_pack({{"objects", {bytes}}, {"shapes", {}}}); };
    const auto changed = [](std::string bytes, std::size_t place) {
        bytes.at(place) ^= 1;
        return bytes;
    };
    const auto of_format = [&](char format) {
        constexpr std::size_t place = sizeof "Orvane part" - 1;
        return with(objects.substr(0, place) + format + objects.substr(place + 1));
    };
    const std::pair<std::string, int> cases[] = {
        {"", PART_damaged},
        {"Dear Sir,", PART_damaged},
        {good.substr(0, good.size() / 2), PART_damaged},
        {changed(good, 100), PART_damaged},
        {ZIP_pack({{"word/document.xml", {"<a/>"}}}), PART_damaged},
        {with(objects.substr(0, objects.size() - 1)), PART_damaged},
        {with(objects + "!"), PART_damaged},
        {ZIP_pack({{"objects", {objects}}, {"shapes", {"no shapes"}}}), PART_damaged},
        {with(changed(objects, objects.find("EXP_generic"))), PART_too_new},
        {with(changed(objects, objects.find("description"))), PART_too_new},
        {of_format(3), PART_too_old},
        {of_format(5), PART_too_new}};
    for (const auto& [bytes, code] : cases) {
        ASSERT_EQ(CFI_replace_file(file("bad.prt"), bytes), 0);
        EXPECT_EQ(BASE_open_part(file("bad"), nullptr, &status), code) << bytes.size();
        EXPECT_TRUE(status.failed);
        EXPECT_THAT(PART_ask_parts(), ElementsAre(plate));
    }
    EXPECT_EQ(BASE_open_part(file("none"), nullptr, &status), PART_not_found);
    ASSERT_EQ(CFI_replace_file(file("drawing.dxf"), "0"), 0);
    EXPECT_EQ(BASE_open_part(file("drawing.dxf"), nullptr, &status), PART_no_translator);
}

TEST_F(PartFile, ASaveThatFailsSaysSoAndLeavesTheOldFile) {
    ASSERT_EQ(PART_save(plate), 0);
    const std::string old = contents(file("plate.prt"));
    set(plate, "count", "4");

    rlimit room;
    getrlimit(RLIMIT_FSIZE, &room);
    const rlimit full{100, room.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const int error = PART_save(plate);
    setrlimit(RLIMIT_FSIZE, &room);
    EXPECT_EQ(ERROR_decode(error), "File too large");

    EXPECT_EQ(PART_save_as(plate, file("nowhere/plate")), CFI_not_found);
    EXPECT_EQ(PART_ask_filename_of_part(plate), file("plate.prt"));
    EXPECT_EQ(PART_save(create("plate")), PART_file_exists);
    const tag_t stray = SC_create_collector(plate, {EXP_create(create("other"), "a", "1")->tag()});
    EXPECT_EQ(PART_save(plate), PART_foreign_reference);
    OM_delete_object(TAG_ask_pointer_of_tag(stray));
    fs::permissions(file("plate.prt"), fs::perms::owner_read);
    EXPECT_EQ(PART_save(plate), PART_read_only);

    EXPECT_TRUE(PART_ask_modified(plate));
    EXPECT_EQ(contents(file("plate.prt")), old);
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
}

TEST_F(PartFile, IsWholeWheneverSavingIsKilled) {
    ASSERT_EQ(PART_save(plate), 0);
    for (int round = 1; round <= 20; ++round) {
        const pid_t child = fork();
        while (child == 0)
            if (PART_save(plate)) _exit(1);
        usleep(1300 * round);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const UNDO_change trial("Try", UNDO_hidden);
        PART_close(plate);
        EXPECT_EQ(value(open("plate"), "twice"), 6);
    }
}

TEST_F(PartFile, AnAssemblyOpensWithItsComponentsWhereverTheyHaveMovedTogether) {
    build_frame();
    save_all();
    close_all();
    fs::create_directory(file("copy"));
    for (const char* name : {"frame.prt", "rail.prt", "plate.prt"}) fs::copy(file(name), file("copy/") + name);

    const std::vector<tag_t> plates = plates_in(open("copy/frame"));
    EXPECT_THAT(status.entries, IsEmpty());
    ASSERT_EQ(plates.size(), 2u);
    EXPECT_EQ(PART_ask_filename_of_part(OCC_ask_prototype_of_occ(plates[1])), file("copy/plate.prt"));
    EXPECT_EQ(OCC_ask_transform_of_occurrence(plates[1]), (Math::Transform{{5, 7, 0}, {}, 25.4}));
    EXPECT_TRUE(OCC_is_part_occ_or_parent_suppressed(plates[1]));
    for (const tag_t part : PART_ask_parts()) EXPECT_FALSE(PART_ask_modified(part));

    close_all();
    ASSY_ask_load_options() = {.search = PART_as_saved, .directories = {}, .partially = true};
    const tag_t component = plates_in(open("copy/frame")).at(0), part = OCC_ask_prototype_of_occ(component);
    EXPECT_EQ(PART_ask_filename_of_part(part), file("plate.prt"));
    EXPECT_TRUE(PART_is_partially_loaded(part));
    CONTEXT_set_work_occ(component);
    EXPECT_TRUE(PART_is_part_fully_loaded(part));
}

TEST_F(PartFile, AnAssemblyOpenedAgainAsAWholeIsCompletedUntilUndo) {
    build_frame();
    save_all();
    close_all();
    ASSY_ask_load_options().partially = true;
    const tag_t part = OCC_ask_prototype_of_occ(plates_in(open("frame")).at(0));
    ASSY_ask_load_options().partially = false;
    {
        UNDO_change change("Open");
        open("frame");
        change.keep();
    }
    EXPECT_TRUE(PART_is_part_fully_loaded(part));
    UNDO_undo_latest();
    EXPECT_TRUE(PART_is_partially_loaded(part));
}

TEST_F(PartFile, AnAssemblyOpenedAsStructureOnlyGetsItsComponentsWhenOpenedAgain) {
    build_frame();
    save_all();
    close_all();
    ASSY_ask_load_options().components = false;
    open("frame");
    EXPECT_FALSE(PART_is_part_loaded("rail"));
    ASSY_ask_load_options().components = true;
    EXPECT_EQ(plates_in(open("frame")).size(), 2u);
}

TEST_F(PartFile, AMissingComponentLeavesTheRestUsableAndCanComeLater) {
    build_frame();
    save_all();
    close_all();
    fs::rename(file("plate.prt"), file("away"));
    const tag_t frame = open("frame");
    EXPECT_FALSE(status.failed);
    EXPECT_THAT(status.entries, ElementsAre(testing::FieldsAre(file("plate.prt"), PART_not_found, "")));
    const tag_t rail = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(frame)).at(0);
    const tag_t component = OCC_ask_children_of_part_occ(rail).at(0);
    EXPECT_EQ(OCC_ask_full_name(component), "RAIL/PLATE");
    EXPECT_FALSE(OCC_is_part_of_part_occ_loaded(component));

    fs::rename(file("away"), file("plate.prt"));
    tag_t part = NULL_TAG;
    ASSERT_EQ(PART_load(file("plate"), &part, nullptr), 0);
    EXPECT_EQ(OCC_ask_prototype_of_occ(component), part);
}

TEST_F(PartFile, APartThatHasLeftASubassemblyIsMissedOnlyByFormulas) {
    build_frame();
    const tag_t frame = PART_ask_part_of_filename(file("frame.prt"));
    const tag_t count = EXP_generic_ask_exp_of_var(plate, "count")->tag();
    SC_create_collector(frame, {OCC_find_occurrence(plates_in(frame).at(0), count)});
    const tag_t rail = reopen("rail");
    while (const tag_t instance = OCC_cycle_instances_of_part(rail, NULL_TAG))
        OM_delete_object(TAG_ask_pointer_of_tag(instance));
    save_all();
    close_all();
    fs::rename(file("plate.prt"), file("away"));
    const tag_t reopened = open("frame");
    EXPECT_THAT(status.entries, IsEmpty());

    fs::rename(file("away"), file("plate.prt"));
    open("plate");
    EXP_create(reopened, "holes", "\"plate\"::count");
    save_all();
    close_all();
    fs::remove(file("plate.prt"));
    open("frame");
    EXPECT_THAT(status.entries, ElementsAre(testing::FieldsAre(file("plate.prt"), PART_not_found, "")));
}

TEST_F(PartFile, AnAssemblyThatFilesMadeItsOwnComponentStillEnds) {
    build_frame();
    save_all();
    close_all();
    ZIP_reader whole(file("frame.prt"));  // without its identity, or it would be refused as another part
    const std::string same = ZIP_pack({{"objects", whole.read("objects")}, {"shapes", whole.read("shapes")}});
    ASSERT_EQ(CFI_replace_file(file("plate.prt"), same), 0);
    const tag_t frame = open("frame");
    EXPECT_EQ(OCC_ask_parts_in_assembly(frame).size(), 3u);
    int count = 0;
    OCC_apply_to_part_occ_tree(OCC_ask_root_of_occ_part(frame), [&](tag_t) { return ++count < 100; });
    EXPECT_EQ(count, 4);
    EXPECT_THAT(plates_in(frame), testing::Not(IsEmpty()));
}

TEST_F(PartFile, ALinkNeverFindsAStrangerUnderTheSameNumber) {
    ASSERT_EQ(PART_save(plate), 0);
    auto* user = TAG_ask<PART_part>(create("user"));
    const PART_stub* to_saved = PART_stub::For(user, EXP_generic_ask_exp_of_var(plate, "count"));
    PART_close(plate);
    EXPECT_FALSE(to_saved->GetTarget() || to_saved->IsBroken());

    const tag_t second = open("plate");
    const PART_stub* to_unsaved = PART_stub::For(user, EXP_create(second, "unsaved", "1"));
    PART_close(second);
    const tag_t third = open("plate");
    EXP_create(third, "stranger", "2");
    ASSERT_EQ(PART_save(third), 0);
    PART_close(third);
    const tag_t fourth = open("plate");
    EXPECT_EQ(to_saved->GetTarget(), EXP_generic_ask_exp_of_var(fourth, "count"));
    EXPECT_TRUE(to_unsaved->IsBroken());
}

TEST_F(PartFile, SaveAsTakesTheAssembliesAlong) {
    build_frame();
    save_all();
    EXPECT_EQ(PART_save_as(plate, file("rail")), PART_file_exists);
    ASSERT_EQ(PART_save_as(plate, file("sheet")), 0);
    EXPECT_EQ(PART_name_for_display(plate), "sheet");
    EXPECT_THAT(PART_save_modified(PART_ask_parts()).saved, ElementsAre(PART_ask_part_of_filename(file("rail.prt"))));
    reopen("frame");
    EXPECT_TRUE(PART_is_exact_part_loaded(file("sheet")));
    EXPECT_FALSE(PART_is_part_loaded("plate"));
}

TEST_F(PartFile, CarriesFoldersWhichAreReadWithoutLoadingIt) {
    const std::string picture("\xff\0picture", 9);
    ASSERT_EQ(QAF_write_data(file("plate.prt"), "images/preview", picture), 0);
    ASSERT_EQ(PART_save_as(reopen("plate"), file("sheet")), 0);
    close_all();
    ASSERT_EQ(QAF_write_data(file("sheet.prt"), "notes", "later"), 0);
    std::vector<std::string> folders;
    std::string data;
    EXPECT_EQ(QAF_meta_ask_folders(file("sheet.prt"), &folders), 0);
    EXPECT_THAT(folders, ElementsAre("images/preview", "notes"));
    EXPECT_EQ(QAF_ask_data(file("sheet.prt"), "images/preview", &data), 0);
    EXPECT_EQ(data, picture);
    EXPECT_EQ(QAF_delete_folder(file("sheet.prt"), "notes"), 0);
    EXPECT_EQ(QAF_ask_data(file("sheet.prt"), "notes", &data), CFI_not_found);
    EXPECT_THAT(PART_ask_parts(), IsEmpty());
    EXPECT_EQ(value(open("sheet"), "twice"), 6);
}

TEST_F(PartFile, InManagedModeItLivesInTheDatabaseUnderLocks) {
    VAULT_service().active = true;
    const std::string name = QDMGR_encode_part_filename("0042", "A");
    EXPECT_EQ(QDMGR_check_file_existence(name), QDMGR_missing);
    ASSERT_EQ(PART_save_as(plate, name), 0);
    EXPECT_TRUE(QDMGR_auto_lock_parts(1, &plate, true));
    close_all();

    VAULT_service().user = "colleague";
    tag_t part = NULL_TAG;
    ASSERT_EQ(BASE_open_part(name, &part, nullptr), 0);
    EXPECT_EQ(value(part, "twice"), 6);
    EXPECT_EQ(PART_ask_part_of_filename_tol(QDMGR_encode_part_filename("0042", "B")), part);
    EXPECT_FALSE(QDMGR_auto_lock_parts(1, &part, true));
    EXPECT_EQ(PART_save(part), PART_in_other_hands);
    EXPECT_TRUE(fs::is_empty(folder));
}
