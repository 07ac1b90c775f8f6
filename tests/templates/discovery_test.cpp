// Templates: their rules, and finding them in an assembly.
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "modelstore/duc.h"
#include "modelstore/exp.h"
#include "modelstore/part_file.h"
#include "qdutilsint/templates/explorer.h"
#include "qdutilsint/templates/simulation.h"
#include "rulebase/classes.h"
#include "rulebase/kbl.h"
#include "tests/templates/gate.h"
#include "vaultservice/vault.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/menus/uifw.h"

using testing::ElementsAre, testing::IsEmpty;

// ---- Texts ----
TEST(RuleTexts, ListsAreTakenApart) {
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"{a, b; c, d}", {"a", "b", "c", "d"}},
        {"(a; b, c; d);", {"a", "b", "c", "d"}},
        {"{a, {b, c}};", {"a", "{b,c}"}},
        {"{Title, \"A (b), c\"; isExternal, true};", {"Title", "A (b), c", "isExternal", "true"}},
        {"{a, , b}", {"a", "", "b"}},
        {"{x, format(\"L: %g\", x)}", {"x", "format(\"L: %g\",x)"}},
        {"{}", {}},
        {"{a, b", {"a"}},
        {"})a}{b}", {"a", "b"}},
        {"", {}}};
    for (const auto& [formula, items] : cases) EXPECT_EQ(KHC_TE_parse_child_rule(formula), items) << formula;
    EXPECT_EQ(KHC_TE__ask_parse_value({"Title", "x", "title", "y", "Title"}, "Title"), "y");
    EXPECT_EQ(KHC_TE__ask_parse_value({"Title"}, "Title"), std::nullopt);
}

TEST(RuleTexts, QuotesAreTakenOff) {
    const std::pair<const char*, const char*> cases[] = {{"  \"a~\"b\"", "a~\"b"}, {"abc", "abc"},     {"\"\"", ""},
                                                         {"  a b ", "a b "},       {"\"open", "open"}, {"", ""}};
    for (const auto& [text, result] : cases) EXPECT_EQ(KHC_TE_extract_string(text), result) << text;
}

TEST(TemplateNodes, AreSortedByTheirOrder) {
    unsigned id = 0;
    for (const int order : {KHC_TE_unlisted, 1, KHC_TE_no_order, 2, KHC_TE_no_order})
        KHC_TE__create_node(++id, KHC_TE_end::tail)->order = order;
    KHC_TE__sort_nodes();
    std::vector<unsigned> ids;
    for (const KHC_TE_tree_data_t& node : KHC_TE_ask_nodes()) ids.push_back(node.id);
    EXPECT_THAT(ids, ElementsAre(2, 4, 3, 5, 1));
    EXPECT_EQ(KHC_TE_free_node_tree(), KHC_TE_done);
    EXPECT_THAT(KHC_TE_ask_nodes(), IsEmpty());
}

// ---- Discovery ----
TEST_F(Templates, StandInTheOrderOfTheirParent) {
    const CONTEXT_s context = CONTEXT_ask_user_root_part_context();
    const std::uint64_t revision = TAG_ask<PART_part>(door)->GetRevision();
    EXPECT_THAT(find(), ElementsAre("1 Gate", "2 Gate/Bell", "3 Gate/Door", "99998 Door/Width", "99998 Door/Size",
                                    "99999 Lock"));
    EXPECT_EQ(node("GATE").label, "Garden gate");
    const KHC_TE_tree_data_t& width = *KHC_TE_find_node(node("Gate").incoming.at(1));
    EXPECT_EQ(width.expression, EXP_generic_ask_exp_of_var(door, "width")->tag());
    EXPECT_EQ(CONTEXT_ask_user_root_part_context(), context);
    EXPECT_EQ(TAG_ask<PART_part>(door)->GetRevision(), revision);
}

TEST_F(Templates, SaySoWhereTheyAreSuppressed) {
    const tag_t instance = OCC_ask_instances_of_part(gate).front();
    OCC_suppress_component(instance);
    find();
    EXPECT_EQ(KHC_TE_find_node_tag("Door"), 0u);
    KHC_TE__expand_placeholders();
    EXPECT_EQ(KHC_TE_find_node_tag("Door"), 0u);
    OCC_unsuppress_component(instance);
    KHC_TE__expand_placeholders();
    EXPECT_EQ(node("Door").order, 3);
    EXPECT_EQ(KHC_TE_ask_nodes().size(), 6u);
}

TEST_F(Templates, TellHowTheyAreShownAndPlaced) {
    make_template(gate, "Gate",
                  {{"quickAccess", "TRUE;"},
                   {"forceQuick", "true"},
                   {"autoConstrain", "false;"},
                   {"freezePlexaUpdate", "true;"},
                   {"DefaultView", "\"Front\";"},
                   {"ViewOrigin", "{1, 2, 3};"},
                   {"ViewMatrix", "{0, 1, 0, -1, x, 0, 0, 0, \"1\" + 2};"},
                   {"ViewScale", "\"2\";"},
                   {"LayerSettings", "{Layers.A, on, B, hide};"},
                   {"SimulationParts", "{\"a.prt\"};"},
                   {"TemplateHelpLabel", "\"Gates\" + \"!\";"},
                   {"TemplateHelpURL", "\"javascript:x\";"}});
    find();
    EXPECT_TRUE(KHC_TE_useQuickAccess() && KHC_TE_useDropPosition());
    EXPECT_FALSE(KHC_TE_useForceQuickAccess() || KHC_TE_autoConstrain());
    EXPECT_STREQ(KHC_TE_getHelpLabel(), "Gates!");
    EXPECT_FALSE(KHC_TE_isHelpDefined()) << "a template may not run anything";
    const KHC_TE_tree_data_t& root = node("Gate");
    EXPECT_EQ(root.default_view, "Front");
    EXPECT_EQ(root.view_origin, QDS::Math::Point3(-1, -2, -3));
    EXPECT_EQ(root.view_matrix, (QDS::Math::Matrix3{{0, 1, 0}, {-1, 1, 0}, {0, 0, 1}})) << "x is no number";
    EXPECT_EQ(root.view_scale, 1) << "nor is a text";
    EXPECT_THAT(root.simulation_parts, ElementsAre("a.prt"));
    ASSERT_EQ(root.layers.size(), 2u);
    EXPECT_EQ(root.layers[0].state, 0);
    EXPECT_EQ(root.layers[1].state, 2);
    EXPECT_EQ(DUC_ask_part_status(gate), DUC_frozen_persistently);

    DUC_unfreeze_part(gate);
    KBL_create_instance(gate, "Gate", "gate1");
    KHC_TE_free_node_tree();
    find();
    EXPECT_EQ(DUC_ask_part_status(gate), DUC_not_frozen) << "it is in use";
}

TEST_F(Templates, FollowTheirDesignFiles) {
    save_all();
    std::string text = "Title: \"New; gate\";\nReferenceSets: {};\nchild w: {Title, \"W\"; isExternal, true};\n";
    ASSERT_EQ(CFI_replace_file(file("Gate.dfa"), text), 0);
    EXPECT_THAT(find(), ElementsAre("1 Gate", "99998 Gate/W", "99999 Bell", "99999 Lock", "99999 Door"));
    EXPECT_EQ(node("Gate").label, "New; gate");
    EXPECT_FALSE(PART_ask_modified(gate));
    KHC_TE_free_node_tree();

    for (const auto& [content, complaint] : {std::pair{"Title \"x\";", "Failed to compile the class Gate"},
                                             {"Title: \"x", "Failed to compile the class Gate"},
                                             {"Title: \"x\";", "Failed to load the template class Gate"}}) {
        ASSERT_EQ(CFI_replace_file(file("Gate.dfa"), content), 0);
        UI_script user{{"Template Explorer", {sees(complaint), "press OK"}}};
        EXPECT_THAT(find(), IsEmpty());
    }
}

TEST_F(Templates, ThatCannotBeLoadedAreToldOnce) {
    add(gate, bell);
    KBL_set_class(bell, "Bell", {});
    UI_script user{{"Template Explorer", {sees("Failed to load the template class Bell"), "press OK"}}};
    EXPECT_EQ(find().size(), 5u);
}

TEST_F(Templates, AreCopiedDeeplyWhereTheyAreManaged) {
    make_template(gate, "Gate", {{"deepCopy", "true;"}});
    EXPECT_FALSE(KHC_TE_useDeepCopy(gate));
    VAULT_service().active = true;
    EXPECT_TRUE(KHC_TE_useDeepCopy(gate));
    EXPECT_FALSE(KHC_TE_useDeepCopy(door));
}

TEST_F(Templates, AreSavedWithTheirParts) {
    KBL_create_instance(gate, "Gate", "gate1");
    save_all();
    close_all();
    open("gate");
    EXPECT_EQ(find().size(), 6u);
    EXPECT_TRUE(node("gate").has_instances);
}

TEST_F(Templates, AreFoundInComponentsThatWereNotLoaded) {
    save_all();
    close_all();
    ASSY_ask_load_options().components = false;
    open("gate");
    ASSERT_EQ(PART_ask_num_parts(), 1);
    EXPECT_EQ(find().size(), 6u);
}

TEST_F(Templates, AreGivenTheComponentsThatTheirRootNames) {
    const tag_t site = create("site");
    add(site, gate);
    CONTEXT_set_root_part(site);
    CONTEXT_set_work_part(gate);
    const tag_t work = CONTEXT_ask_work_occ();
    ASSERT_TRUE(work);
    make_template(
        gate, "Gate",
        {{"templateOrder", "{Door, Bell};"},
         {"TemplateInstance", "{{Bell, x, k1, DOOR, door}, {Gate, x, K1, BELL, Bell}, {Door, x, k2, NONE, Gate}};"}});
    find();
    KHC_TE__match_template_instances();
    EXPECT_EQ(node("Gate").parent, nullptr) << "none stands below itself";
    EXPECT_EQ(node("Door").component,
              OCC_find_child_part_occ_for_instance(work, OCC_ask_instances_of_part(gate).front()));
    EXPECT_EQ(node("Door").parent, &node("Bell"));
    EXPECT_EQ(node("Bell").component, NULL_TAG) << "the key was taken";
}

TEST_F(Templates, OfTheSimulationJoinThem) {
    struct Simulation : QDS::KHC::ICaeConsumerUtils {
        void AddTemplates(tag_t, tag_t part, unsigned, int, bool, const KHC_TE_parse_data_t& listed) override {
            asked.push_back(OM_ask_user_name(part) + " " + std::to_string(listed.size()));
        }
        int TidyUp() override { return 7; }
        std::vector<std::string> asked;
    } simulation;
    const QDS::System::LibraryCallbackRegistrant entry{
        std::string(QDS::KHC::simulation_library) + "#" + typeid(QDS::KHC::ICaeConsumerUtils).name(),
        static_cast<QDS::KHC::ICaeConsumerUtils*>(&simulation)};
    find();
    EXPECT_THAT(simulation.asked, ElementsAre("lock 3", "frame 3", "gate 3"));
    EXPECT_EQ(KHC_TE_free_node_tree(), 7);
    KHC_TE__create_node(1, KHC_TE_end::head)->part_kind = KHC_TE_simulation_part;
    EXPECT_EQ(KHC_TE_free_node_tree(), KHC_TE_had_simulation_nodes);
}

TEST_F(Templates, OfTheSimulationExposeWhatTheirKeysSay) {
    KBL_set_class(gate, "Load",
                  {{"force",
                    "{Label, \"Force\"; isExternal, true; Keys, {0, 7, 8}; OrvaneHandle, \"" +
                        JQ_get_hostpointer_rule_text(lock) + "\"; PropertyName, \"magnitude\"; UnitName, N};",
                    true}});
    KHC_TE_tree_data_t& load = *KHC_TE__create_node(1, KHC_TE_end::head);
    load.part = gate;
    load.owner_number = 12;
    KHC_TE_addDetailNodesToTree("Load", load.id, KHC_TE_simulation_part);
    ASSERT_EQ(KHC_TE_ask_nodes().size(), 2u);
    const KHC_TE_tree_data_t& force = KHC_TE_ask_nodes().back();
    EXPECT_EQ(force.part_kind, KHC_TE_simulation_part);
    EXPECT_THAT(force.keys, ElementsAre(0, 7, 8, -1));
    EXPECT_EQ(force.object, lock);
    EXPECT_EQ(force.property_name + " " + force.unit_name, "magnitude N");
    EXPECT_EQ(force.owner_number, 12);
}

// ---- Starting ----
namespace {
struct TemplateExplorer : Templates {
    TemplateExplorer() {
        UIFW_register_command("QDS::DlogUI::UICompTemplateExplorer", [this](const UIFW_start_s& start) {
            ++openings;
            dropped = start.object;
            if (fails) ERROR_raise(1);
            return MT_OK;
        });
    }
    int openings = 0;
    void* dropped = nullptr;
    bool fails = false;
};
}  // namespace

TEST_F(TemplateExplorer, ShowsWhatWasFoundUntilItIsClosed) {
    KHC_TE_do_template_explorer();
    KBL_set_class(gate, "Gate", {{"ReferenceSets", "{};"}, {"Title", "\"Other\";"}});
    KHC_TE_do_template_explorer();
    EXPECT_EQ(openings, 2);
    EXPECT_EQ(node("Gate").label, "Garden gate");
    fails = true;
    EXPECT_ANY_THROW(KHC_TE_do_template_explorer());
    EXPECT_THAT(KHC_TE_ask_nodes(), IsEmpty());
}

TEST_F(TemplateExplorer, GivesWayToTheParametersOfASingleTemplate) {
    const KBL_rule_s quick{"quickAccess", "true;"}, forced{"forceQuick", "true;"}, doors{"templateOrder", "{Door};"};
    struct Case {
        tag_t part;
        std::vector<KBL_rule_s> rules;
        bool is_dropped, no_explorer;
        int openings;
        bool is_told_of_drop;
    };
    const Case cases[] = {{gate, {doors}, false, false, 1, false},
                          {gate, {doors, forced}, false, false, 0, false},
                          {door, {}, false, false, 0, false},
                          {gate, {doors}, true, false, 1, true},
                          {gate, {doors, quick}, true, false, 1, false},
                          {gate, {doors}, true, true, 0, false},
                          {gate, {doors, quick, forced}, true, false, 0, false}};
    for (const auto& [part, rules, is_dropped, no_explorer, expected, is_told_of_drop] : cases) {
        make_template(part, "Gate", rules);
        CONTEXT_set_root_part(part);
        KRUNAV_drag_data_s record;
        record.no_explorer = no_explorer;
        if (is_dropped) KHC_TE__ask_drop().record = &record;
        openings = 0;
        dropped = nullptr;
        KHC_TE_do_template_explorer();
        EXPECT_EQ(openings, expected) << &rules - &cases[0].rules;
        EXPECT_EQ(dropped, is_told_of_drop ? &record : nullptr);
        EXPECT_EQ(KHC_TE__ask_drop().record, nullptr);
        if (!expected) EXPECT_THAT(KHC_TE_ask_nodes(), IsEmpty());
        KHC_TE_free_node_tree();
    }
}
