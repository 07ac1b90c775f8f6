// "Sample Part Library": a few screws and washers, and a template, made in a folder of their own.
#include "application/command.h"
#include "application/part_library/library.h"
#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/raise_if.h"
#include "corebase/scope.h"
#include "corebase/text.h"
#include "featureops/modl.h"
#include "modelaid/density.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "partbase/new_library.h"
#include "reusekit/kru.h"
#include "rulebase/classes.h"
#include "userwords/user.h"

using namespace QDS;

static const std::filesystem::path folder = "part library", database = folder / "parts.db";

// Each parameter becomes an expression named after the feature in lower case and the role: "Leaf"
// with "width" gives leaf_width. make_hinge refers to such names in its formulas, so renaming a
// feature there breaks them. Two features of one name in a part would ask for the same expression
// names.
static MODL_feature* add(tag_t part, const char* type, const std::string& name,
                         const std::vector<MODL_feature*>& parents,
                         const std::vector<std::pair<const char*, double>>& parameters = {}) {
    MODL_feature* feature = MODL_create_feature(part, type, name.c_str(), parents);
    for (const auto& [role, value] : parameters)
        feature->AddParameter(role, EXP_create(part, UString(name).to_lower().to_locale() + "_" + role,
                                               UString::format("%.15g", value).to_locale()));
    return feature;
}

// Creating, loading and looking up a part all go through this full path, so that
// PART_ask_part_of_filename is asked with the same spelling that PART_create was given.
static std::string file_of(const std::string& name) { return CFI_make_full((folder / (name + ".prt")).string()); }

namespace {
// Where it fails, as on a full disk, what it has written goes again: half a library would stay so for good.
class SampleLibrary {
public:
    SampleLibrary() = default;
    // A copy would hold the same list, and its destructor would delete the files a second time,
    // even after the original had finished.
    SampleLibrary(const SampleLibrary&) = delete;
    // Runs after success too, but then make() has emptied the list and nothing is deleted. When an
    // exception passes through make(), the list still names what this run has saved.
    ~SampleLibrary() { std::ranges::for_each(m_unfinished, CFI_delete_file); }
    void make();

private:
    void make_part(const std::string& name, const std::function<void(tag_t part)>& build,
                   double density = MEASURE_steel);
    void make_hinge();
    DBC_new_class_s make_screws();
    DBC_new_class_s make_washers();

    std::vector<std::string> m_unfinished;  // files
};
}  // namespace

// Creates the part, lets `build` fill it, updates, sets the density, saves and closes. A part
// whose file exists is left as it is and not listed for deletion, and the callers still write its
// record.
void SampleLibrary::make_part(const std::string& name, const std::function<void(tag_t part)>& build, double density) {
    const std::string file = file_of(name);
    if (std::filesystem::exists(file)) return;  // from an attempt that was killed
    const tag_t part = PART_create(name.c_str(), file.c_str(), PART_metric);
    // Closes the part on each way out, also when `build` or the update throws. On the normal way
    // it runs after the save.
    const AtEnd closed([part] { PART_close(part); });
    build(part);
    // The update precedes the loop, which looks for the solid bodies as the features have left
    // them.
    ERROR_raise_if(UPDATE_do_update());
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (ES_solid_is_a_solid_body(entity->tag())) MEASURE_set_own_density(entity->tag(), density);
    ERROR_raise_if(PART_save(part));
    m_unfinished.push_back(file);
}

// Two diameters, three lengths and two materials give twelve parts and as many records. A record
// lists its values in the order of the attributes above it: diameter, length, material, head, as
// in 5, 16, Steel, Cylinder. Whoever adds or moves an attribute must change the records too.
DBC_new_class_s SampleLibrary::make_screws() {
    DBC_new_class_s screws{
        .name = "screws",
        .label = "Screws",
        .parent = "fasteners",
        .attributes = {{"diameter", "Diameter", 'd', true},
                       {"length", "Length", 'd', true},
                       {"material", "Material", 's', false, {{"All", ""}, {"Steel", "Steel"}, {"Brass", "Brass"}}},
                       {"head", "Head"}}};
    for (const int diameter : {5, 8})
        for (const int length : {16, 20, 30}) {
            const std::string size = "M" + std::to_string(diameter) + "x" + std::to_string(length);
            const auto build = [&](tag_t part) {
                // For M5x16 the head is 7.5 wide and 5 high. The shank is 5 wide and 16 long and
                // is shifted by 5 in z, the height of the head, so that the two meet and can be
                // united.
                auto* head = add(part, "Cylinder", "Head", {}, {{"diameter", 1.5 * diameter}, {"height", diameter}});
                auto* shank =
                    add(part, "Cylinder", "Shank", {}, {{"diameter", diameter}, {"height", length}, {"z", diameter}});
                add(part, "Unite", "Screw", {head, shank});
            };
            // The record's name has the material in both cases, but the file's name only for
            // brass: "M5x16 Steel" is in M5x16.prt and "M5x16 Brass" in M5x16 Brass.prt. Were the
            // files named alike, make_part would find the first and skip the second.
            const auto add_record = [&](const std::string& material, const std::string& name, double density) {
                make_part(name, build, density);
                screws.records.push_back({size + " " + material,
                                          name + ".prt",
                                          {std::to_string(diameter), std::to_string(length), material, "Cylinder"}});
            };
            add_record("Steel", size, MEASURE_steel);
            add_record("Brass", size + " Brass", 8.5e-6);
        }
    return screws;
}

DBC_new_class_s SampleLibrary::make_washers() {
    DBC_new_class_s washers{.name = "washers",
                            .label = "Washers",
                            .parent = "fasteners",
                            .attributes = {{"bore", "Bore", 'd', true}, {"thickness", "Thickness", 'd', true}}};
    constexpr double thickness = 1.6;
    // A bore of 5.3 gives "Washer 5" with a disc 10.6 wide, and 8.4 gives "Washer 8" with one of
    // 16.8. The name only tells these two apart: a third bore would get a name that is taken, and
    // make_part would skip its part.
    for (const double bore : {5.3, 8.4}) {
        const std::string name = bore < 8 ? "Washer 5" : "Washer 8";
        make_part(name, [&](tag_t part) {
            auto* disc = add(part, "Cylinder", "Disc", {}, {{"diameter", 2 * bore}, {"height", thickness}});
            add(part, "Hole", "Bore", {disc}, {{"diameter", bore}, {"depth", thickness}, {"x", 0}, {"y", 0}});
        });
        // The thickness is written here as a text of its own and has to be changed together with
        // the constant above.
        washers.records.push_back({name, name + ".prt", {UString::format("%.15g", bore).to_locale(), "1.6"}});
    }
    return washers;
}

// A hinge of any width: its plate follows it, while the pin is the same for all.
void SampleLibrary::make_hinge() {
    // The block's name decides the name of its width: "Leaf" in the plate gives leaf_width, "Wing"
    // in the hinge gives wing_width.
    const auto block = [](tag_t part, const std::string& name, double width) {
        add(part, "Block", name, {}, {{"width", width}, {"depth", 30}, {"height", 2}});
    };
    make_part("Pin", [](tag_t part) { add(part, "Cylinder", "Shaft", {}, {{"diameter", 4}, {"height", 40}}); });
    make_part("Plate", [&](tag_t part) {
        block(part, "Leaf", 40);
        TAG_ask<PART_part>(part)->SetUserAttribute("MWK_CLONE", "true");
    });
    // Loading the components for the hinge opens them again after make_part has closed them. This
    // stands before the hinge is built, so that they are closed even if that fails, and before the
    // destructor deletes their files. It runs after the plate is saved at the end.
    const AtEnd closed([] {
        for (const char* name : {"Plate", "Pin"})
            if (const tag_t part = PART_ask_part_of_filename(file_of(name))) PART_close(part);
    });
    make_part("Hinge", [&](tag_t part) {
        block(part, "Wing", 40);
        // Gives back the loaded part, not its instance in the hinge, because the caller goes on to
        // edit an expression of that part.
        const auto place = [&](const char* name, const Math::Transform& at) {
            tag_t component = NULL_TAG;
            ERROR_raise_if(PART_load(file_of(name), &component, nullptr));
            ERROR_raise_if(OCC_add_instance(part, component, at));
            return component;
        };
        const tag_t plate = place("Plate", {{0, 30, 0}});
        // From here the plate's width follows the hinge: with a wing_width of 60, leaf_width is 60
        // too. The edit changes the plate, which was already saved, hence the second save at the
        // end of the method.
        EXP_edit(EXP_generic_ask_exp_of_var(plate, "leaf_width"), "\"Hinge\"::wing_width");
        // The offsets repeat the blocks' depth of 30 and height of 2. The matrix is a quarter turn
        // about y, which lays the shaft along x, and its height of 40 equals the width that the
        // wing starts with.
        place("Pin", {{0, 30, 2}, {{0, 0, -1}, {0, 1, 0}, {1, 0, 0}}});  // lies along the edge
        KBL_set_class(part, "root", {{"saveClassList", "{\"Hinge\"};"}});
        // The entry "width" names the expression wing_width, as the plate's formula does. The name
        // comes from the block "Wing", so all three must change together.
        KBL_set_class(part, "Hinge",
                      {{"Title", "\"Hinge\";"},
                       {"ReferenceSets", "{\"Entire Part\", \"Entire Part\"};"},
                       {"quickAccess", "true;"},
                       {"width", "{Title, \"Width\"; isExternal, true; Object, wing_width};", true}});
        ERROR_raise_if(KRU_TE_set_part_attributes(PART_ask_filename_of_part(part), {.clones = true}));
    });
    const tag_t plate = PART_ask_part_of_filename(file_of("Plate"));
    if (PART_ask_modified(plate)) ERROR_raise_if(PART_save(plate));
}

// The database comes last because its presence is what make_sample_library takes for a complete
// library. The parts are made before it, and their records are gathered on the way.
void SampleLibrary::make() {
    std::filesystem::create_directories(folder);
    make_hinge();
    const DBC_new_class_s screws = make_screws(), washers = make_washers();
    // Listed before it is written, so that a database that breaks off halfway is deleted as well.
    // Left behind, it would keep the next run from making the library.
    m_unfinished.push_back(CFI_make_full(database.string()));
    DBC_write_library(folder,
                      {{"fasteners", "Fasteners"},
                       screws,
                       washers,
                       {"setups",
                        "Setup Templates",
                        "",
                        {{"name", "Name"},
                         {"units", "Units"},
                         {"machine", "Machine", 's', false, {{"All", ""}, {"Mill", "mill"}, {"Lathe", "lathe"}}}}}},
                      {});
    // Everything is written, so the destructor has nothing to delete any more, and the files stay
    // even if opening the library fails.
    m_unfinished.clear();
}

static void make_sample_library() {
    if (!std::filesystem::exists(database)) SampleLibrary().make();
    open_part_library(folder.string());
    UI_print("The part library has screws and washers.");
}

static const Command command{{.name = "Sample Part Library",
                              .menu = "File",
                              .help = "Makes a small library of standard parts and templates, and opens it.",
                              .run = make_sample_library}};
