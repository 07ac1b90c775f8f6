// What the reuse library asks about templates.
#include "qdutilsint/templates/reuse.h"
#include "corebase/interfaces.h"
#include "modelstore/part_sil.h"
#include "qdutilsint/templates/assembly_commands.h"
#include "reusekit/clone.h"
#include "reusekit/kru.h"
#include "tests/templates/gate.h"

using testing::ElementsAre, testing::SizeIs;

static std::vector<std::string> ask_menu() {
    std::vector<std::string> labels;
    for (const TL_menu_entry_s* entry = KHC_TE_ask_popup_menu(nullptr, nullptr); entry->kind != TL_menu_end; ++entry)
        labels.push_back(entry->label + std::string(entry->flags & TL_menu_default ? "!" : ""));
    return labels;
}

TEST_F(Templates, HaveAMenuInTheLibrary) {
    EXPECT_THAT(ask_menu(), ElementsAre("Open", "Copy Template as New Design", "Add Copy to Assembly!", "Place Part",
                                        "Display Part Information", "Information", "Auxiliary file",
                                        "Add to Saved Search", "Delete"));
    save_all();
    const std::string hinge = file("bell.prt");
    for (const int command : {KHC_TE_add_command, KHC_TE_place_command})
        KHC_TE_popup_menu_cmd(command, nullptr, hinge.c_str());
    KHC_TE_popup_menu_cmd(KHC_TE_delete_command, nullptr, hinge.c_str());
    ASSERT_THAT(OCC_ask_instances_of_part(gate), SizeIs(5));
    EXPECT_EQ(TAG_ask<QDS::OCC_instance>(OCC_ask_instances_of_part(gate).back())->GetPlace(), QDS::Math::Transform());
    close_all();
    EXPECT_THAT(ask_menu(), SizeIs(8));
    KHC_TE_popup_menu_cmd(KHC_TE_open_command, nullptr, hinge.c_str());
    EXPECT_EQ(PART_ask_filename_of_part(CONTEXT_ask_root_part()), hinge);
}

TEST_F(Templates, CommentOnThemselves) {
    const std::pair<std::vector<KBL_rule_s>, std::string> cases[] = {
        {{}, "Template Name: \n"},
        {{{"Title", "\"Gate\";"}, {"templateComment", "\"One~nTwo\";"}}, "Template Name: Gate\nOne\nTwo"},
        {{{"templateComment", "\"\";"}}, "Template Name: \nNo Template Information available"},
        {{{"templateComment", "\"" + std::string(2000, 'x') + "\";"}}, "Template Name: \n" + std::string(1007, 'x')}};
    for (const auto& [rules, text] : cases) {
        make_template(gate, "Gate", rules);
        EXPECT_EQ(KHC_TE_read_comments("Gate"), text);
    }
}

TEST_F(Templates, MayBeEditedInAnAssemblyOfTheirUnits) {
    save_all();
    EXPECT_FALSE(KHC_TE_is_template_part(bell));
    ASSERT_EQ(KRU_TE_set_part_attributes(file("bell.prt"), {}), 0);
    EXPECT_TRUE(KHC_TE_is_template_file(file("bell.prt").c_str()));
    EXPECT_TRUE(KHC_TE_is_editable_template_part(bell));
    const tag_t inches = create("inches", PART_english), instance = add(inches, bell);
    CONTEXT_set_root_part(inches);
    const tag_t component = OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(inches), instance);
    EXPECT_TRUE(KHC_TE_is_template_part(component));
    EXPECT_FALSE(KHC_TE_is_editable_template_part(component));
    OCC_suppress_component(component);
    EXPECT_FALSE(KHC_TE_is_template_part(component));
    EXPECT_FALSE(KHC_TE_is_template_part(NULL_TAG));
}

TEST_F(Templates, UpdateFamiliesWhereThatIsAllowed) {
    EXPECT_EQ(KHC_TE_invoke_family_update(), 0) << "nobody can do it";
    struct Commands final : QDS::KHC::IAssemblyCommands {
        void RedefineConstraints(tag_t) override {}
        int CountRememberedConstraints(tag_t) override { return 0; }
        int UpdatePartFamily() override { return 7; }
    } commands;
    const QDS::System::LibraryCallbackRegistrant entry{typeid(QDS::KHC::IAssemblyCommands).name(),
                                                       static_cast<QDS::KHC::IAssemblyCommands*>(&commands)};
    EXPECT_EQ(KHC_TE_invoke_family_update(), 7);
    PART_SIL_set_policy([](auto&&...) { return false; });
    EXPECT_EQ(KHC_TE_invoke_family_update(), KRU_cancelled);
    PART_SIL_set_policy(nullptr);
}
