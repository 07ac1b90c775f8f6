// "Sample Part Library": a few screws and washers, made in a folder of their own.
#include "application/command.h"
#include "application/part_library/library.h"
#include "corebase/error.h"
#include "corebase/text.h"
#include "featureops/modl.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "partbase/new_library.h"
#include "userwords/user.h"

using namespace QDS;

static const std::filesystem::path folder = "part library";

// Rounds, each on the one before: their diameters and heights.
static void make_part(const std::string& name, const std::vector<std::pair<double, double>>& rounds, double bore) {
    const tag_t part = PART_create(name.c_str(), (folder / (name + ".prt")).c_str(), PART_metric);
    const auto number = [&](MODL_feature* feature, const char* role, const std::string& variable, double value) {
        feature->AddParameter(role, EXP_create(part, variable, UString::format("%.15g", value).to_locale()));
    };
    std::vector<MODL_feature*> bodies;
    double height = 0;
    for (const auto& [diameter, length] : rounds) {
        const std::string count = std::to_string(bodies.size() + 1);
        auto* body = MODL_create_feature(part, "Cylinder", ("Cylinder(" + count + ")").c_str());
        number(body, "diameter", "diameter" + count, diameter);
        number(body, "height", "height" + count, length);
        number(body, "z", "z" + count, height);
        bodies.push_back(body);
        height += length;
    }
    if (bodies.size() > 1) MODL_create_feature(part, "Unite", "Unite", bodies);
    if (bore) number(MODL_create_feature(part, "Hole", "Hole", {bodies.front()}), "diameter", "bore", bore);
    int error = UPDATE_do_update();
    if (!error) error = PART_save(part);
    PART_close(part);
    if (error) ERROR_raise(error);
}

static DBC_new_class_s describe_screws() {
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
            make_part(size, {{1.5 * diameter, diameter}, {diameter, length}}, 0);
            for (const std::string material : {"Steel", "Brass"})
                screws.records.push_back({size + " " + material,
                                          size + ".prt",
                                          {std::to_string(diameter), std::to_string(length), material, "Cylinder"}});
        }
    return screws;
}

static DBC_new_class_s describe_washers() {
    DBC_new_class_s washers{.name = "washers",
                            .label = "Washers",
                            .parent = "fasteners",
                            .attributes = {{"bore", "Bore", 'd', true}, {"thickness", "Thickness", 'd', true}}};
    for (const double bore : {5.3, 8.4}) {
        const std::string name = bore < 8 ? "Washer 5" : "Washer 8";
        make_part(name, {{2 * bore, 1.6}}, bore);
        washers.records.push_back({name, name + ".prt", {UString::format("%.15g", bore).to_locale(), "1.6"}});
    }
    return washers;
}

static void make_sample_library() {
    if (!std::filesystem::exists(folder / "parts.db")) {
        std::filesystem::create_directories(folder);
        const DBC_new_class_s screws = describe_screws(), washers = describe_washers();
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
    }
    open_part_library(folder.string());
    UI_print("The part library has screws and washers.");
}

static const Command command{{.name = "Sample Part Library",
                              .menu = "File",
                              .help = "Makes a small library of standard parts, and opens it.",
                              .run = make_sample_library}};
