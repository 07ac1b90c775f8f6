// The rows of the Template Explorer, and editing the parameters of a template.
#include "qdutilsint/templates/explorer.h"
#include "application/start.h"
#include "corebase/interfaces.h"
#include "corebase/sm.h"
#include "featureops/modl.h"
#include "layerdesk/category.h"
#include "modelstore/duc.h"
#include "occtree/reference_set.h"
#include "qdutilsint/templates/parameters.h"
#include "qdutilsint/templates/simulation.h"
#include "qdutilsint/templates/tree.h"
#include "qdutilsint/templates/work_part.h"
#include "shapeops/extract.h"
#include "tests/support/script.h"
#include "tests/templates/gate.h"
#include "userwords/rows.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

// Builds the explorer's tree from the gate assembly and compares it as plain text, then runs the
// dialog launch with a dialog of the test's own. Nodes come first: find() fills a table shared by
// the whole program, KHC_TE_buildTree turns it into rows, and show() writes those rows out. The
// table outlives a single show(), so tests can alter nodes by hand between two calls, while
// changed class rules need show_anew(). Parameters adds a registered command that notes the
// context, reference set, view and layers while it runs, so tests can compare them with the state
// before and after.
struct Explorer : Templates {
    Explorer() {
        // These words come back in brackets before the names, as in "[in use] Door" or "[input]
        // Width", so the expected texts below depend on them.
        rows = EASYTL_appFactory::Create(&tree, "Name", {.kinds = {"new", "in use", "input", "output", "both"}});
        for (const char* column : {"Value", "Lock"}) rows->AddColumn(column);
    }
    // Each as "name | value | lock", with its mark.
    std::string show(bool with_attributes = true) {
        // Existing nodes are reused, which keeps whatever a test has set on them by hand. Calling
        // find() each time would lose those settings.
        if (KHC_TE_ask_nodes().empty()) find();
        KHC_TE_buildTree(rows, with_attributes, false);
        // Expanding every row makes the text independent of which branches happen to be open after
        // the build.
        for (TL_item_s* row : tree.GetAllItems()) tree.ExpandItem(row, TL_expand);
        return UI_write_plain(UI_describe_tree(tree));
    }
    // Needed after class rules change. It frees the table, so show() finds it empty and runs
    // find() again; references got from node() before this call must not be used afterwards.
    std::string show_anew() {
        KHC_TE_free_node_tree();
        return show();
    }
    // Rows are matched by node id, because a row may show a title instead of its class, as Gate
    // does with "Garden gate". It reads the tree as it was last built, so show() has to come
    // first. "no row" keeps a missing row apart from a row whose icon is empty.
    std::string icon(const char* class_name) {
        for (TL_item_s* row : tree.GetAllItems())
            if (EASYTL_app::AskIdOfItem(&tree, row) == static_cast<int>(node(class_name).id))
                return tree.GetDisplay(row).icon;
        return "no row";
    }
    // Gives the part an instance of the class, under the class's own name. That turns the
    // template's mark from "new" to "in use".
    static void use(tag_t part, const char* class_name) { KBL_create_instance(part, class_name, class_name); }

    TL_tree_list tree;
    EASYTL_app* rows;
};

}  // namespace

// ---- Rows ----
TEST_F(Explorer, HasARowForEachTemplateInItsPlace) {
    use(door, "Door");
    // Freezing is what puts "lock" in the bell's third column, where the others say "unlocked".
    DUC_freeze_part(bell);
    // The bell comes directly under the gate although it stands in the frame, which has no row,
    // and it precedes the door as in templateOrder. Of the door's four attributes two are left
    // out: "hidden" is neither external nor output, and "mesh" has no title or label.
    EXPECT_EQ(show(),
              "    Name | Value | Lock\n"
              "  - [new] Garden gate |  | unlocked\n"
              "      [new] Bell |  | lock\n"
              "    - [in use] Door |  | unlocked\n"
              "        [input] Width | 700\n"
              "        [output] Size\n");
}

TEST_F(Explorer, HidesWhatIsSuppressedWithAllBelow) {
    // The door's rules are replaced so that it lists a template of its own, which gives the tree a
    // third level to hide.
    make_template(door, "Door", {{"templateOrder", "{Knob};"}});
    const tag_t knob = create("knob");
    add(door, knob);
    make_template(knob, "Knob", {});
    EXPECT_THAT(show(), HasSubstr("Knob"));
    // The gate's first instance is the door. The nodes are not found again between these calls, so
    // suppression has to take effect when the rows are built, and lifting it brings the same nodes
    // back.
    OCC_suppress_component(OCC_ask_instances_of_part(gate).front());
    EXPECT_THAT(show(), Not(testing::AnyOf(HasSubstr("Knob"), HasSubstr("Door"))));
    OCC_unsuppress_component(OCC_ask_instances_of_part(gate).front());
    EXPECT_THAT(show(false), HasSubstr("Knob"));
}

TEST_F(Explorer, WritesValuesAsTheirAttributesWantThem) {
    EXP_create(door, "name", "\"Oak\"", EXP_generic::String);
    // "wood" is both external and output, hence the mark "both", and ReturnIndex makes its number
    // choose one of the Titles. "gone" names an object that the door doesn't have.
    make_template(door, "Door",
                  {{"wood",
                    "{Title, \"Wood\"; isExternal, true; isOutput, true; Object, width; "
                    "Titles, {\"Ash\", \"Beech\"}; ReturnIndex, true};",
                    true},
                   {"name", "{Title, \"Name\"; isOutput, true; Object, name};", true},
                   {"gone", "{Title, \"Gone\"; isOutput, true; Object, gone};", true}});
    // The index counts from zero and drops the fraction: 1.9 becomes 1, which is "Beech". With two
    // titles, 2 and -1 lie outside the list, and the number itself is written.
    for (const auto& [formula, text] :
         {std::pair{"1.9", "[both] Wood | Beech\n"}, {"2", "Wood | 2\n"}, {"-1", "Wood | -1\n"}}) {
        set(door, "width", formula);
        EXPECT_THAT(show(), HasSubstr(text));
    }
    // A string keeps its quotation marks.
    EXPECT_THAT(show(), HasSubstr("Name | \"Oak\"\n"));
    // An attribute without its object keeps its row, but the line ends right after the name
    // because there is no value.
    EXPECT_THAT(show(), HasSubstr("Gone\n"));
}

TEST_F(Explorer, LeavesOutAttributesThatOnlySuppressedFeaturesNeed) {
    EXP_generic* width = EXP_generic_ask_exp_of_var(door, "width");
    MODL_feature* blocks[2];
    // Both blocks take the same expression, so the width is needed as long as one of them is not
    // suppressed.
    for (MODL_feature*& block : blocks)
        (block = MODL_create_feature(door, "Block", "Block", {}))->AddParameter("width", width);
    // One suppressed block is not enough to hide the row. A width that no feature uses stays as
    // well, as the first test shows, so the row goes when there are users and all of them are
    // suppressed.
    blocks[0]->SetSuppressed(true);
    EXPECT_THAT(show(), HasSubstr("Width"));
    blocks[1]->SetSuppressed(true);
    EXPECT_THAT(show(), Not(HasSubstr("Width")));
}

TEST_F(Explorer, LeavesOutAttributesAsTheirRuleSays) {
    // Visibility is a formula over the door's own expressions: 700 > 500 shows the row, 400 > 500
    // hides it. The second show() reuses the nodes, so the formula is worked out again for each
    // build.
    make_template(door, "Door",
                  {{"width", "{Title, \"Width\"; isExternal, true; Object, width; Visibility, width > 500};", true}});
    use(door, "Door");
    EXPECT_THAT(show(), HasSubstr("Width | 700"));
    set(door, "width", "400");
    EXPECT_THAT(show(), Not(HasSubstr("Width")));
}

TEST_F(Explorer, SaysOfAllAboveWhereALinkIsBroken) {
    MODL_create_feature(bell, "Block", "Block", {});
    // The block is the bell's first feature, and it gets its three sizes here so that the update
    // below can make the body that is linked.
    for (const char* role : {"width", "depth", "height"})
        static_cast<MODL_feature*>(FREC_ask_features_of_part(bell).front())
            ->AddParameter(role, EXP_create(bell, role, "5"));
    // The update has to come before the link, which takes the tag of the bell's first entity.
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXTRACT_link* link = nullptr;
    ASSERT_EQ(EXTRACT_create({door, {RM_ask_entities_of_part(bell).front()->tag()}}, &link), 0);
    // The attribute finds the link by the feature's user name, so the rules can't be written until
    // the link exists.
    make_template(
        door, "Door",
        {{"face", "{Title, \"Face\"; isExternal, true; FeatureName, \"" + link->GetUserObjectName() + "\"};", true}});
    EXPECT_THAT(show(), HasSubstr("Face | Linked\n"));
    link->Break();
    // The word climbs from the attribute to its template and on to the gate, so a user sees it
    // without opening the branches. Again no node is found anew; the state of the link is read
    // while building.
    const std::string broken = show();
    for (const char* row : {"Face | Broken\n", "Door | Broken |", "Garden gate | Broken |"})
        EXPECT_THAT(broken, HasSubstr(row));
}

TEST_F(Explorer, TellsOfDelayedUpdates) {
    // The delay is a setting of the session and not of the fixture, so it is turned off again
    // below. The check is an EXPECT, which lets the test go on to that line even when it fails.
    DUC_set_interpart_delay(true);
    EXPECT_THAT(show(), HasSubstr("Door |  | delay_interpart_update"));
    DUC_set_interpart_delay(false);
}

// ---- Checks ----
TEST_F(Explorer, CarriesTheWorstResultUp) {
    // Each class gets the order as well as its answer, because make_template sets the rules anew
    // and the gate needs the order to list its two templates.
    const auto check = [](const char* answer) {
        return std::vector<KBL_rule_s>{{"checking_process", answer}, {"templateOrder", "{Bell, Door};"}};
    };
    // The three formulas answer for the templates by name, and result is what the gate's node
    // should hold once its own answer and those below it are combined.
    struct Case {
        const char *gate, *door, *bell;
        JA_VALIDATION_result result;
    };
    // A failure outranks a warning, and a warning outranks a pass or mere information. Unknown
    // answers give way to a pass, as in the third case, and are left standing when nothing better
    // is there. "missing;" names a rule that the class doesn't have and counts as unknown, not as
    // failed. Capitals make no difference, as "WARNING" shows.
    const Case cases[] = {{"\"pass\";", "\"WARNING\";", "\"information\";", JA_VALIDATION_warning},
                          {"\"failed\";", "\"warning\";", "\"skipped\";", JA_VALIDATION_failed},
                          {"\"unknown\";", "\"pass\";", "\"unknown\";", JA_VALIDATION_passed},
                          {"missing;", "missing;", "\"unknown\";", JA_VALIDATION_unknown}};
    for (const auto& [tag, name] : {std::pair{gate, "Gate"}, {door, "Door"}, {bell, "Bell"}}) use(tag, name);
    for (const Case& each : cases) {
        make_template(gate, "Gate", check(each.gate));
        make_template(door, "Door", check(each.door));
        make_template(bell, "Bell", check(each.bell));
        // The rules have just changed, so nodes from the round before would still carry the old
        // answers.
        show_anew();
        EXPECT_EQ(node("Gate").check_status, each.result) << each.gate << each.door << each.bell;
    }
}

TEST_F(Explorer, ChecksAttributesOfTemplatesInUse) {
    // The verdict comes from the rule named after the attribute with "_check" added. At first the
    // width is 700, which is above 600, so it fails.
    make_template(door, "Door",
                  {{"width", "{Title, \"Width\"; isExternal, true; Object, width; RequirementName, \"Fits\"};", true},
                   {"width_check", "if (width > 600) (\"failed\") else (\"pass\");"}});
    show();
    // The row exists but has no icon: the check doesn't count until the template has an instance.
    EXPECT_EQ(icon("Door"), "");
    use(door, "Door");
    show();
    EXPECT_EQ(icon("Door"), "requirement_failed");
    set(door, "width", "500");
    // With 500 the check passes. The nodes are kept, so the door's checks are asked for again by
    // hand, and the result has to travel up to show on the gate's row.
    KHC_TE_determineChildCheckStatus(&node("Door"));
    show();
    EXPECT_EQ(icon("Gate"), "requirement_passed");
}

TEST_F(Explorer, AsksTheSimulationAboutItsOwn) {
    // Plays the part of the simulation: it supplies the attribute's text, lends the node a part in
    // LoadPart and takes it back in ReleasePart. The other calls do nothing here.
    struct Simulation final : QDS::KHC::ICaeConsumerUtils {
        explicit Simulation(tag_t part) : part(part) {}
        void AddTemplates(tag_t, tag_t, unsigned, int, bool, const KHC_TE_parse_data_t&) override {}
        int TidyUp() override { return 0; }
        void FillValue(KHC_TE_tree_data_t* attribute) override { attribute->value_text = "12 N"; }
        void LoadPart(KHC_TE_tree_data_t* node) override { node->part = part; }
        void ReleasePart(KHC_TE_tree_data_t* node, bool) override { node->part = NULL_TAG; }
        const tag_t part;
    } simulation(lock);
    // The key joins the library's name and the interface's type name, and the address is cast to
    // that same interface. The entry is declared after the simulation, so it is destroyed first
    // and doesn't outlast the object it points to.
    const System::LibraryCallbackRegistrant entry{
        std::string(KHC::simulation_library) + "#" + typeid(KHC::ICaeConsumerUtils).name(),
        static_cast<KHC::ICaeConsumerUtils*>(&simulation)};
    make_template(lock, "Lock", {{"checking_process", "\"failed\";"}});
    use(lock, "Lock");
    // Finding first matters: show() then sees a filled table and leaves the nodes altered below as
    // they are.
    find();
    KHC_TE_tree_data_t& mesh = node("Lock");
    mesh.part_kind = KHC_TE_simulation_part;
    mesh.order = 4;
    // Without a part the check can't be answered until LoadPart provides one.
    mesh.part = NULL_TAG;
    // An attribute made by hand, hung under the lock through its parent pointer. The reference to
    // mesh is still used after this, so adding a node must not move the others.
    KHC_TE_tree_data_t& force = *KHC_TE__create_node(99, KHC_TE_end::tail);
    force.kind = KHC_TE_attribute;
    force.part_kind = KHC_TE_simulation_part;
    force.parent = &mesh;
    force.name = "Force";
    force.object = lock;
    EXPECT_THAT(show(), HasSubstr("[output] Force | 12 N\n"));
    // The failing rule belongs to the lock part, so this shows that the part was there during the
    // check. The next line shows that it was released afterwards.
    EXPECT_EQ(icon("Lock"), "requirement_failed");
    EXPECT_EQ(mesh.part, NULL_TAG);

    // The status is set by hand and has to survive another build, since this node has no part of
    // its own.
    force.has_check = true;
    force.check_status = JA_VALIDATION_warning;
    show();
    EXPECT_EQ(force.check_status, JA_VALIDATION_warning) << "there is no part to ask anew";
}

TEST_F(Explorer, HighlightsATemplateWhereItIs) {
    // The door now stands in the gate twice, so its node can mean one of them or both.
    const tag_t second = add(gate, door);
    const auto in_gate = [&](tag_t instance) {
        return OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(gate), instance);
    };
    // The call allocates the list, so it is copied and then released with SM_free. With a count of
    // zero the range is empty and the copy is too.
    const auto ask = [](KHC_TE_tree_data_t& of) {
        int count = 0;
        tag_t* found = nullptr;
        KHC_TE_getHighlightObject(of.id, &count, &found);
        const std::vector<tag_t> all(found, found + count);
        SM_free(found);
        return all;
    };
    find();
    const tag_t first = in_gate(node("Door").instance);
    EXPECT_THAT(ask(node("Door")), ElementsAre(first));
    // The gate is the root itself and not a component of anything, so there is nothing to
    // highlight.
    EXPECT_THAT(ask(node("Gate")), IsEmpty());
    // A component set on the node takes precedence over the node's instance.
    node("Door").component = in_gate(second);
    EXPECT_THAT(ask(node("Door")), ElementsAre(in_gate(second)));
    // This flag outranks the component, which is still set to the second door, and both are
    // returned.
    node("Door").all_occurrences = true;
    EXPECT_THAT(ask(node("Door")), ElementsAre(first, in_gate(second)));
}

// ---- Parameters ----
namespace {
// Replaces the dialog with a command that first notes the state it is started in and then acts as
// a user would. Tests set response before calling edit() and read the noted members afterwards.
struct Parameters : Explorer {
    Parameters() {
        UIFW_register_command("QDS::UI::Comp::JQcomp", [this](const UIFW_start_s& start) {
            EXPECT_EQ(*static_cast<std::string*>(start.object), "Door");
            seen = CONTEXT_ask_user_root_part_context();
            // The door is the gate's first component, so this is the reference set it shows while
            // its parameters are being edited.
            reference_set = TAG_ask<OCC_instance>(OCC_ask_instances_of_part(gate).front())->GetReferenceSet();
            sight = DSS_VIEW_ask(NULL_TAG);
            base_Layer_AskStates(layers.data());
            // Two kept steps, 800 and then 900, so a test can tell whether the launch joins them
            // into one. On cancel the steps are kept too, but they are empty.
            for (const char* width : {"800", "900"}) {  // each a step of the dialog's own
                UNDO_change change("Width");
                if (response == MT_OK) set(door, "width", width);
                change.keep();
            }
            if (response == MT_OK) use(door, "Door");
            return response;
        });
    }
    // Returns what the dialog answered, or the launch's own code when it refuses.
    int edit() {
        if (KHC_TE_ask_nodes().empty()) find();
        return KHC_TE_LaunchTemplateDialog(&node("Door"), 0, gate, gate, NULL_TAG);
    }
    std::string ask_reference_set() const {
        return TAG_ask<OCC_instance>(OCC_ask_instances_of_part(gate).front())->GetReferenceSet();
    }
    int response = MT_OK;
    // Keeps its initial value when the dialog isn't started, which is how a refused launch is
    // recognised.
    CONTEXT_s seen;
    std::string reference_set;
    DSS_view_s sight;
    // Layers count from one and the array from zero, so layer 5 is at index 4.
    LAYER_states_t layers{};
};
}  // namespace

TEST_F(Parameters, AreEditedInTheComponentAndUndoneInOneStep) {
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    EXPECT_EQ(edit(), MT_OK);
    EXPECT_EQ(seen.work_part, door);
    EXPECT_EQ(seen.root_part, gate);
    // Of the two names in the ReferenceSets rule, the second is shown during editing and the first
    // after OK.
    EXPECT_EQ(reference_set, "Entire Part");
    EXPECT_EQ(ask_reference_set(), "MODEL");
    EXPECT_EQ(CONTEXT_ask_user_root_part_context(), before);
    EXPECT_TRUE(node("Door").has_instances);
    // One undo takes back both widths, 900 and 800, together with the reference set, which was
    // empty before.
    EXPECT_EQ(UNDO_undo_latest(), "MWK Template");
    EXPECT_EQ(value(door, "width"), 700);
    EXPECT_EQ(ask_reference_set(), "");
    EXPECT_EQ(CONTEXT_ask_user_root_part_context(), before);
}

TEST_F(Parameters, AreUndoneToWhereTheUserBegan) {
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    const tag_t component =
        OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(gate), OCC_ask_instances_of_part(gate).front());
    PSCM_tag_selected(component);
    // The door is already the work part when the explorer starts, so the context to return to is
    // the one from before this call.
    ASSERT_TRUE(KHC_TE_set_work_part_for_ant_selection(component));
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), IsEmpty()) << "it is being worked on";
    KHC_TE_do_template_explorer();
    EXPECT_EQ(value(door, "width"), 900);
    EXPECT_EQ(CONTEXT_ask_user_root_part_context(), before);
    EXPECT_EQ(UNDO_undo_latest(), "MWK Template");
    EXPECT_EQ(CONTEXT_ask_user_root_part_context(), before) << "and not in the door";
}

TEST_F(Parameters, StayWhenTheDialogIsCancelled) {
    // A step of its own lies on the undo list, so that the last line can tell whether the
    // cancelled launch left another on top.
    UNDO_change earlier("Earlier");
    EXP_create(gate, "x", "1");
    earlier.keep();
    // Finding comes before saving, so that the modified marks checked below can come only from the
    // launch.
    find();
    save_all();
    response = MT_CANCEL;
    EXPECT_EQ(edit(), MT_CANCEL);
    EXPECT_EQ(ask_reference_set(), "");
    EXPECT_FALSE(node("Door").has_instances);
    EXPECT_FALSE(PART_ask_modified(gate) || PART_ask_modified(door));
    EXPECT_EQ(UNDO_undo_latest(), "Earlier") << "nothing was changed";
}

TEST_F(Parameters, ComeWithTheirLayersAndTheirView) {
    // A setting's name matches the last part of a category's name: "Bolts" means "Std.Bolts" on
    // layer 5, but not "Bolts.Plate" on layer 6. "Nowhere" matches none and is passed over, and
    // layer 1 stays the work layer although "Rest" is set to OFF.
    for (const auto& [name, layer] : {std::pair{"Std.Bolts", 5}, {"Bolts.Plate", 6}, {"Hidden", 7}, {"Std.Rest", 1}}) {
        tag_t made = NULL_TAG;
        ASSERT_EQ(LAYER_category::Create(gate, name, {layer}, &made), 0);
    }
    // The door is moved by 100 and turned so that its x axis points along the gate's y. The view's
    // origin {10, 0, 0} is in the door's coordinates and therefore becomes (100, 10, 0). The third
    // view axis {0, -1, 0} becomes {1, 0, 0} in the same way.
    OCC_set_place(OCC_ask_instances_of_part(gate).front(), {{100, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}});
    make_template(door, "Door",
                  {{"LayerSettings", "{Bolts, ON, Hidden, OFF, Rest, OFF, Nowhere, SEL};"},
                   {"DefaultView", "\"Front\";"},
                   {"ViewOrigin", "{10, 0, 0};"},
                   {"ViewMatrix", "{1, 0, 0, 0, 0, 1, 0, -1, 0};"},
                   {"ViewScale", "2;"}});
    const DSS_view_s view = DSS_VIEW_ask(NULL_TAG);
    LAYER_states_t before, after;
    base_Layer_AskStates(before.data());
    edit();
    EXPECT_EQ(layers[5 - 1], LAYER_visible);
    EXPECT_EQ(layers[6 - 1], LAYER_selectable) << "another category";
    EXPECT_EQ(layers[7 - 1], LAYER_invisible);
    EXPECT_EQ(layers[1 - 1], LAYER_work);
    EXPECT_EQ(sight.centre, Math::Point3(100, 10, 0));
    EXPECT_EQ(sight.axes, (Math::Matrix3{{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}));
    EXPECT_EQ(sight.scale, 2);
    base_Layer_AskStates(after.data());
    // Layers and view belong to the editing alone and are put back when the dialog closes.
    EXPECT_EQ(after, before);
    EXPECT_EQ(DSS_VIEW_ask(NULL_TAG), view);
}

TEST_F(Parameters, OfOtherUnitsAreRefused) {
    find();
    // The node's part is exchanged by hand for one in inches, which is enough for the launch to
    // refuse before the dialog starts.
    node("Door").part = create("inches", PART_english);
    UI_script user{{"Moldset Error", {"press OK"}}};
    EXPECT_EQ(KHC_TE_LaunchTemplateDialog(&node("Door"), 0, gate, gate, NULL_TAG), KHC_TE_other_units);
    EXPECT_EQ(seen.root_part, NULL_TAG);
}

TEST_F(Parameters, AreAskedForTheOneComponentThatIsPicked) {
    const tag_t site = create("site");
    const tag_t instances[] = {add(site, gate), add(site, gate)};
    CONTEXT_set_root_part(site);
    const auto in_site = [&](tag_t instance) {
        return OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(site), instance);
    };
    // Given no component, the call falls back on the selection. It succeeds with exactly one
    // picked: nothing and two are both refused, and a refusal leaves the selection as it was.
    EXPECT_FALSE(KHC_TE_set_work_part_for_ant_selection(NULL_TAG));
    for (const tag_t instance : instances) PSCM_tag_selected(in_site(instance));
    EXPECT_FALSE(KHC_TE_set_work_part_for_ant_selection(NULL_TAG)) << "two are picked";
    EXPECT_EQ(SEL_PSCM_ask_tags_in_persistent_list().size(), 2u);
    PSCM_tag_deselected(in_site(instances[0]));
    EXPECT_TRUE(KHC_TE_set_work_part_for_ant_selection(NULL_TAG));
    EXPECT_EQ(CONTEXT_ask_work_occ(), in_site(instances[1]));
}

TEST_F(Parameters, AreThoseOfTheNearestComponent) {
    const tag_t site = create("site");
    const tag_t first = add(site, gate), second = add(site, gate);
    CONTEXT_set_root_part(site);
    const tag_t root = OCC_ask_root_of_occ_part(site);
    const auto in = [&](tag_t instance) { return OCC_find_child_part_occ_for_instance(root, instance); };
    tag_t found = NULL_TAG, parent = NULL_TAG;
    KHC_TE_find_best_occurrence(site, door, &found, &parent);
    EXPECT_EQ(parent, in(first));
    // The first answer came from the order of the gates. Once the user works in the second gate,
    // the door in that gate is nearer.
    CONTEXT_set_work_occ(in(second));
    const tag_t other = found;
    KHC_TE_find_best_occurrence(site, door, &found, &parent);
    EXPECT_EQ(parent, in(second));
    // Occurrences are passed here in place of parts. Even though other is the door in the first
    // gate, the work occurrence still decides.
    KHC_TE_find_best_occurrence(root, other, &found, &parent);
    EXPECT_EQ(parent, in(second)) << "by any occurrences of the parts";
    // With both gates suppressed no door can be reached, and found is set back to NULL_TAG and
    // doesn't keep its last value.
    for (const tag_t instance : {first, second}) OCC_suppress_component(instance);
    KHC_TE_find_best_occurrence(site, door, &found, &parent);
    EXPECT_EQ(found, NULL_TAG);
}
// In the application's own dialog.
TEST_F(Templates, ParametersAreThoseOfTheEditedPartAlsoWhereSeveralShareAClass) {
    const Session session;
    const tag_t hatch = create("hatch");
    EXP_create(hatch, "width", "300");
    // Both parts carry a class named "Door", so a search by class can't tell them apart. The edits
    // below look up the node by part.
    for (const tag_t part : {door, hatch})
        make_template(part, "Door",
                      {{"showAllOcc", "true;"},
                       {"freezePlexaUpdate", "true;"},
                       {"width", "{Title, \"Width\"; isExternal, true; Object, width};", true}});
    add(gate, hatch);
    find();
    const auto edit = [&](tag_t part, const char* step) {
        UI_script user{{"Door", {step, "press OK"}}};
        EXPECT_EQ(KHC_TE_LaunchTemplateDialog(KHC_TE_find_node_from_part(part), 0, gate, gate, NULL_TAG), MT_OK);
    };
    edit(hatch, "set Width 350");
    edit(door, "set Width 750");
    EXPECT_EQ(value(hatch, "width"), 350);
    EXPECT_EQ(value(door, "width"), 750);
    // Each round undoes the edit before it, which freezes the door again, and then edits anew,
    // which must thaw it: first 750 is undone and 760 set, then 760 is undone and 770 set.
    for (const char* width : {"set Width 760", "set Width 770"}) {
        EXPECT_EQ(DUC_ask_part_status(door), DUC_not_frozen) << "it is in use";
        EXPECT_EQ(UNDO_undo_latest(), "MWK Template");
        EXPECT_EQ(DUC_ask_part_status(door), DUC_frozen_persistently) << "it waits for its parameters again";
        edit(door, width);
    }
}
