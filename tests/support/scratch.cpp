// Every test process gets folders of its own for settings and temporary files, and leaves nothing behind.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "tests/support/scratch.h"

namespace {
class ScratchFolder : public testing::Environment {
    void SetUp() override {
        m_folder = (std::filesystem::temp_directory_path() / (std::string(scratch_folder_name) + "XXXXXX")).string();
        ASSERT_NE(mkdtemp(m_folder.data()), nullptr);
        for (const char* variable : {"TMPDIR", "XDG_CONFIG_HOME"}) setenv(variable, m_folder.c_str(), 1);
        for (const char* variable : {"DISPLAY", "WAYLAND_DISPLAY"}) unsetenv(variable);  // nothing is opened there
    }
    void TearDown() override { std::filesystem::remove_all(m_folder); }
    std::string m_folder;
};
}  // namespace
static const auto* const scratch_folder = testing::AddGlobalTestEnvironment(new ScratchFolder);
