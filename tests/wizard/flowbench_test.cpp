// What the wizards for simulations need of their surroundings.
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "qdutilsint/wizard/fwbd_utils.h"
#include "rulebase/class_folders.h"

using testing::ElementsAre, testing::HasSubstr, testing::Not;

namespace {

TEST(Flowbench, ErrorsHaveTexts) {
    EXPECT_EQ(ERROR_decode(3435014), "Flowbench Environment variable 'QDII_FWBD_PATH' is not set");
    EXPECT_EQ(ERROR_decode(3435004), "The Flowbench wizard has a bad XML element: ");
    EXPECT_THAT(ERROR_decode(3435022), Not(HasSubstr("Flowbench")));
}

TEST(Flowbench, TheFolderThatIsSetGoesBeforeTheVariable) {
    ENV_set_variable("QDII_FWBD_PATH", nullptr);
    EXPECT_EQ(FWBD_UTILS_ask_fwbd_dir_path(), nullptr);
    ENV_set_variable("QDII_FWBD_PATH", "/from/variable");
    EXPECT_STREQ(FWBD_UTILS_ask_fwbd_dir_path(), "/from/variable");
    FWBD_UTILS_set_fwbd_dir_path("/set");
    EXPECT_STREQ(FWBD_UTILS_ask_fwbd_dir_path(), "/set");
}

class WizardFiles : public testing::Test {
protected:
    WizardFiles() {
        for (const char* place : {"/a", "/b"}) EXPECT_EQ(CFI_create_directory(folder + place), 0);
        EXPECT_EQ(CFI_replace_file(folder + "/b/step.xml", ""), 0);
    }
    static std::pair<bool, std::string> resolve(const std::string& name, const char* base = nullptr) {
        char* resolved = nullptr;
        const bool found = FWBD_UTILS_resolve_filename(base, name.c_str(), &resolved);
        const std::string text = resolved;
        SM_free(resolved);
        return {found, text};
    }
    const std::string folder = CFI_ask_temporary_directory(), file = folder + "/b/step.xml";
};

TEST_F(WizardFiles, AreFoundByAllKindsOfNames) {
    const std::string folders = folder + "/a;" + folder + "/b;";
    const struct {
        std::string name, resolved;
        bool found;
    } cases[] = {
        {"step.xml#part", file + "#part", true},
        {"other.xml", "other.xml", false},
        {file, file, true},
        {"file://" + file + "#1", file + "#1", true},
        {"FILE:///C:/parts/x.xml#1", "C:/parts/x.xml#1", false},
        {"HTTP://host\\steps/x.xml", "HTTP://host/steps/x.xml", true},
        {folder + "/b;step.xml", folder + "/b;step.xml", false},
    };
    for (const auto& [name, resolved, found] : cases)
        EXPECT_EQ(resolve(name, folders.c_str()), std::pair(found, resolved)) << name;
    EXPECT_FALSE(resolve("step.xml").first);
    EXPECT_FALSE(resolve(folder.substr(1) + "/b;step.xml", "/").first) << "a name must not bring in a folder";
    EXPECT_FALSE(FWBD_UTILS_resolve_filename(nullptr, nullptr, nullptr));
}

TEST_F(WizardFiles, RulesFindClassesInAnotherFolder) {
    const std::string a = folder + "/a";
    for (int i = 0; i < 2; ++i) EXPECT_EQ(FWBD_UTILS_add_tmp_jq_search_dir(a.c_str()), 0);
    EXPECT_NE(FWBD_UTILS_add_tmp_jq_search_dir((folder + "/missing").c_str()), 0);
    EXPECT_THAT(KBL_ask_user_class_dir(), ElementsAre(a));
}

TEST(Flowbench, EnvironmentsAreTakenApart) {
    char name[80], solver[80], analysis[80], solution[80];
    FWBD_UTILS_ask_scen_env_from_wiz_env_string("WizardModalEnvironment", name, solver, analysis, solution);
    EXPECT_THAT((std::vector<std::string>{name, solver, analysis, solution}),
                ElementsAre("Orvane NASTRAN DESIGN - Structural", "Orvane NASTRAN DESIGN", "Structural", "SOL 103"));
    FWBD_UTILS_ask_scen_env_from_wiz_env_string("wizardmodalenvironment", name, solver, analysis, nullptr);
    EXPECT_THAT((std::vector<std::string>{name, solver, analysis}), ElementsAre("", "", "      "));
}

}  // namespace
