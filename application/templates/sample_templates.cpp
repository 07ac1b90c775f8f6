// "Sample Templates": a cabinet whose door and handles are templates, too.
#include "application/command.h"
#include "application/sample_part.h"
#include "corebase/raise_if.h"
#include "featureops/modl.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "rulebase/classes.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

using namespace QDS::Part::Unit;

// Each expression bears its part's name: "door_width".
static tag_t create_template(const std::string& part_name, const char* feature_type,
                             const std::vector<std::pair<const char*, const char*>>& parameters,
                             const std::string& class_name, const std::vector<KBL_rule_s>& rules) {
    const tag_t part = create_empty_sample(part_name.c_str(), PART_metric);
    MODL_feature* feature = MODL_create_feature(part, feature_type, (std::string(feature_type) + "(1)").c_str(), {});
    for (const auto& [role, formula] : parameters)
        feature->AddParameter(role, EXP_create(part, part_name + "_" + role, formula, QDS::EXP_generic::Number,
                                               GetDefaultType(Metric, MeasureRef(MEASURE_LENGTH))));
    KBL_set_class(part, "root", {{"saveClassList", "{\"" + class_name + "\"};"}});
    KBL_set_class(part, class_name, rules);
    return part;
}

static tag_t create_handle() {
    return create_template("handle", "Cylinder", {{"diameter", "12"}, {"height", "120"}}, "Handle",
                           {{"Title", "\"Handle\";"},
                            {"ReferenceSets", "{\"Entire Part\", \"Entire Part\"};"},
                            {"freezePlexaUpdate", "true;"},
                            {"length", "{Title, \"Length\"; isExternal, true; Object, handle_height};", true}});
}

static tag_t create_door() {
    const tag_t door = create_template(
        "door", "Block", {{"width", "500"}, {"depth", "18"}, {"height", "700"}}, "Door",
        {{"Title", "\"Door\";"},
         {"ReferenceSets", "{\"Entire Part\", \"Entire Part\"};"},
         {"templateComment", "\"Hinges carry up to 600 mm.~nOrder them by the door's height.\";"},
         {"checking_process", "if (door_width > 600) (\"failed\") else (\"pass\");"},
         {"information",
          "if (door_width > 600) (\"The door is too wide for its hinges.\") else (\"The door is fine.\");"},
         {"width", "{Title, \"Width\"; isExternal, true; Object, door_width};", true},
         {"wood", "{Title, \"Wood\"; isExternal, true; Titles, {\"Oak\", \"Beech\"}; ReturnIndex, true; Object, wood};",
          true},
         {"area", "{Title, \"Area\"; isOutput, true; Object, door_area; Visibility, door_width > 400};", true}});
    EXP_create(door, "wood", "1", QDS::EXP_generic::Integer);
    EXP_create(door, "door_area", "door_width * door_height", QDS::EXP_generic::Number,
               GetDefaultType(Metric, MeasureRef(MEASURE_AREA)));
    return door;
}

static tag_t create_cabinet() {
    const tag_t cabinet =
        create_template("cabinet", "Block", {{"width", "1000"}, {"depth", "400"}, {"height", "18"}}, "Cabinet",
                        {{"Title", "\"Cabinet\";"},
                         {"ReferenceSets", "{\"Entire Part\", \"Entire Part\"};"},
                         {"templateOrder", "{Door, Handle};"},
                         {"width", "{Title, \"Width\"; isExternal, true; Object, cabinet_width};", true}});
    const auto add = [&](const char* name, tag_t (*create)(), const QDS::Math::Point3& place) {
        ERROR_raise_if(OCC_add_instance(cabinet, find_sample(name, create), {place}));
    };
    add("handle", create_handle, {450, -20, 300});
    add("door", create_door, {0, 0, 18});
    add("door", create_door, {500, 0, 18});
    ERROR_raise_if(UPDATE_do_update());
    return cabinet;
}

static void open_sample_templates() {
    UNDO_change change("Sample Templates");
    CONTEXT_set_root_part(find_sample("cabinet", create_cabinet));
    change.keep();
    UI_print("The cabinet is displayed.");
}

static const Command command{{.name = "Sample Templates",
                              .menu = "File",
                              .help = "Displays a cabinet that is made of templates.",
                              .run = open_sample_templates}};
