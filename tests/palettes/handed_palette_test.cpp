// Palettes that come from outside, as from the command line.
#include "corebase/callback.h"
#include "handoff/interop.h"
#include "qdutilsint/palettes/interop.h"
#include "tests/palettes/palettes.h"

using testing::ElementsAre;

namespace {

std::vector<std::string> taken;
void* take(int, void* file, void* by) {
    taken.push_back(static_cast<const char*>(by) + std::string(" ") + static_cast<const char*>(file));
    return by;
}
int hand_over(const std::string& file) {
    return ERROR_catch("test", [&] {
        EXPECT_TRUE(INTEROP_process_filename(file));
        return 0;
    });
}

TEST_F(Palettes, AreOpenedOrGoToWhomTheirNamesStandFor) {
    QDS::INTEROP interop;
    PAL_init_interop(&interop);
    const std::string file = write("bolts", "name='Bolts'");
    for (int i = 0; i < 2; ++i) EXPECT_EQ(hand_over(file), 0);
    ASSERT_THAT(tabs(), ElementsAre("Bolts"));
    EXPECT_TRUE(MT_ask_active_thumbnail_tab());
    EXPECT_EQ(hand_over(folder + "/nuts.pax"), PAL_not_opened);
    EXPECT_EQ(hand_over("a CAM_TU_1.pax"), PAL_not_opened) << "nobody takes it";

    char manufacturing[] = "manufacturing", drafting[] = "drafting";
    CALLBACK_add_function(CALLBACK_add_reason("ORVANE_BRISKO_CAM"), take, manufacturing);
    CALLBACK_add_function(CALLBACK_add_reason("ORVANE_DRAFTING"), take, drafting);
    for (const char* name : {"a CAM_TU_1.pax", "DRF_TU_CAM_TU_.pax", "LINK_QDDOC_.pax"}) EXPECT_EQ(hand_over(name), 0);
    EXPECT_THAT(taken, ElementsAre("manufacturing a CAM_TU_1.pax", "manufacturing DRF_TU_CAM_TU_.pax",
                                   "drafting LINK_QDDOC_.pax"));
}

}  // namespace
