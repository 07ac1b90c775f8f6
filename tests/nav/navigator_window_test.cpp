// What else stands in a navigator's window: the preview pane, and a component.
#include <gmock/gmock.h>

#include "application/sample_part.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelstore/qaf.h"
#include "qdutilsint/nav/GatewayUI_INodeManualTagCapable.h"
#include "qdutilsint/nav/Nav_PersistentDialogAdapterApp.h"
#include "qdutilsint/nav/nav_preview.h"
#include "qdutilsint/previews/ui_prev.h"
#include "tests/parts/folder.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qaf_manager.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/mt_picture.h"

using namespace QDS;
using Pixelio::Image;
using Pixelio::Pixel;

namespace {

// Fixture whose tests feed a picture, a file or a part to the preview and then measure what the
// pane holds. A test sees the result through shown() and size(), and an empty pane reads as 0 by
// 0.
class PreviewPane : public PartFolder {
protected:
    using Size = std::pair<int, int>;
    // This body runs before the members are destroyed, so the preview goes while the manager it
    // was given still exists.
    ~PreviewPane() override { NAV_delete_preview_dialog(preview); }
    const Image& shown() const { return MT_ask_picture(preview->pane.lock().get(), 0); }
    Size size() const { return {shown().width, shown().height}; }

    // Has to be declared above preview, whose initializer takes its address: members are built in
    // the order of their declaration.
    QDTL_tree_list_manager manager;
    NAV_preview_s* preview = NAV_create_preview_dialog(&manager);
};

TEST_F(PreviewPane, PixelsAreScaledIntoTheArea) {
    // The area is 247 by 185, and the smaller of the two ratios scales both sides. 1000 by 300
    // takes 0.247, so 74.1 rows become 74; 100 by 100 takes 1.85 and grows. 1000 by 1 would keep
    // 0.247 of a row, which leaves no picture at all.
    const std::pair<Size, Size> cases[] = {{{494, 370}, {247, 185}}, {{1000, 300}, {247, 74}}, {{0, 10}, {0, 0}},
                                           {{100, 100}, {185, 185}}, {{247, 100}, {247, 100}}, {{1000, 1}, {0, 0}}};
    for (const auto& [given, expected] : cases) {
        // The extra byte keeps the count above zero for the 0 by 10 case.
        const int bytes = 3 * given.first * given.second + 1;
        // fill_n returns the end of what it has filled, so taking the count off again gives the
        // start of the buffer.
        NAV_preview_image_pixels(preview, given.first, given.second,
                                 std::fill_n(SM_alloc_array<unsigned char>(bytes), bytes, 9) - bytes);
        EXPECT_EQ(size(), expected);
    }
}

TEST_F(PreviewPane, ATiffFileIsShown) {
    // The length is given because the bytes contain zeros, at the first of which a plain literal
    // would end.
    std::string tiff("II*\0\x0c\0\0\0\0\xff\0\0\x06\0", 14);  // a black pixel above a white one, then six fields
    // Adds twelve bytes a field, low byte first: 256 goes in as 0 and 1.
    for (const auto& [field, value] : {std::pair{256, 1}, {257, 2}, {258, 8}, {262, 1}, {273, 8}, {279, 2}})
        tiff += {char(field), char(field >> 8), 3, 0, 1, 0, 0, 0, char(value), 0, 0, 0};
    ASSERT_EQ(CFI_replace_file(file("a.tif"), tiff.append(4, 0)), 0);
    NAV_preview_post_part(preview, file("a.tif").c_str());
    // One pixel by two is limited by its height: 185 / 2 = 92.5, cut to 92 columns. Row 184 is the
    // last one and so comes from the white pixel.
    ASSERT_EQ(size(), Size(92, 185));
    EXPECT_EQ(shown().at(0, 184), (Pixel{255, 255, 255}));
    // A file that can't be read must also clear the picture of the one before.
    NAV_preview_post_part(preview, file("missing.tif").c_str());
    EXPECT_EQ(size(), Size());
}

TEST_F(PreviewPane, ASavedPartIsShownAsItLookedInTheWindow) {
    CFI_set_default_directory(folder);
    UI_PREV_init_module();
    CONTEXT_set_root_part(create_inch_part());
    DSS_fit_view_percent(DSS_VIEW_ask_work_view(), 0.9);
    save_all();
    close_all();
    // The part is closed by now, so the picture has to come from what was saved with it.
    NAV_preview_part(preview, file("spacer.prt").c_str(), nullptr);
    ASSERT_EQ(size(), Size(247, 185));
    // More than a fifth of the 45695 pixels, that is over 9139, must be darker than a light
    // background; an empty view of the right size would fail here.
    EXPECT_GT(std::ranges::count_if(shown().pixels, [](const Pixel& pixel) { return pixel[0] < 220; }), 247 * 185 / 5);
}

TEST_F(PreviewPane, AClosedPartShowsItsPreviewAndAManagedOneWithoutAnyItsThumbnail) {
    const std::string part = file("plate.prt"), bare = file("bare.prt");
    create("plate");
    create("bare");
    ASSERT_EQ(QAF_write_data(part, "images/preview", *to_jpeg(Image(40, 30))), 0);
    save_all();
    close_all();
    NAV_preview_part(preview, part.c_str(), nullptr);
    // A stored preview keeps its own size; scaled into the area, 40 by 30 would have grown.
    EXPECT_EQ(size(), Size(40, 30));
    // A path that names no stored image empties the pane and doesn't fall back on images/preview.
    NAV_preview_part(preview, part.c_str(), "images/other/preview");
    EXPECT_EQ(size(), Size());

    ASSERT_EQ(CFI_replace_file(file("bare.png"), *to_png(Image(10, 10))), 0);
    PDM::QAFManager::GetInstance()->SetThumbnailFile(bare, file("bare.png"));
    // The thumbnail is already registered, yet it doesn't count while the manager is inactive.
    NAV_preview_part(preview, bare.c_str(), "");
    EXPECT_EQ(size(), Size());
    RTENV_set_qdmanager_active(true);
    NAV_preview_part(preview, bare.c_str(), "");
    // Switched back before the assertion below, which leaves the test at once when it fails.
    RTENV_set_qdmanager_active(false);
    ASSERT_EQ(size(), Size(247, 185));
    EXPECT_EQ(shown().at(0, 0), (Pixel{255, 255, 255}));
}

TEST_F(PreviewPane, ThumbnailsMayBeBitmapsAndGifsButNotCutShort) {
    using namespace std::string_literals;
    // The s suffix keeps the zeros inside the literals, which would otherwise end the strings
    // early.
    const std::pair<const char*, std::string> red_dots[] = {
        {"dot.bmp",
         "BM\x3a\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\1\0\0\0\1\0\0\0\1\0\x18\0"s + std::string(24, 0) + "\0\0\xff\0"s},
        {"dot.gif", "GIF89a\1\0\1\0\x80\0\0\xff\0\0\0\0\0,\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;"s}};
    RTENV_set_qdmanager_active(true);
    for (const auto& [name, bytes] : red_dots) {
        PDM::QAFManager::GetInstance()->SetThumbnailFile("@DB/dot/A", file(name));
        ASSERT_EQ(CFI_replace_file(file(name), bytes), 0);
        NAV_preview_part(preview, "@DB/dot/A", nullptr);
        ASSERT_EQ(size(), Size(247, 185)) << name;
        EXPECT_EQ(shown().at(120, 90), (Pixel{255, 0, 0})) << name;
        // The same name now holds a file that lacks its last five bytes. The pane must become
        // empty, neither keeping the red dot nor showing part of a picture.
        ASSERT_EQ(CFI_replace_file(file(name), bytes.substr(0, bytes.size() - 5)), 0);
        NAV_preview_part(preview, "@DB/dot/A", nullptr);
        EXPECT_EQ(size(), Size()) << name;
    }
    RTENV_set_qdmanager_active(false);
}

// A component that counts how often its settings are saved. It leaves AllowBitmapSelection alone,
// which the last test relies on.
struct Remembering final : UICOMP, GatewayUI::INodeManualTagCapable {
    void SaveDialogMemory() override { ++saved; }
    // Static, so that the count can still be read after the component has been deleted.
    static inline int saved = 0;
};
const OM::Class<Remembering, UICOMP> remembering_class{"Remembering", "WindowTest", 1};

TEST(PersistentDialogAdapter, ItsWindowComesWithTheFirstCommandWhoseSettingsAreSavedAtTheEnd) {
    UIFW_ask_uifw()->RegisterNavigator("Remembering", [](auto...) { return OM_create_object<Remembering>(); });
    auto* adapter = Nav::PersistentDialogAdapterAppFactory::Create("id", "Short", "Long");
    EXPECT_EQ(adapter->CreateNavigatorCommand("Unknown", nullptr), nullptr);
    EXPECT_THAT(MT_dialogs_in_reach(), testing::IsEmpty());
    // The tag is kept instead of the pointer because it can still be looked up once the component
    // is gone.
    const tag_t component = adapter->CreateNavigatorCommand("Remembering", nullptr)->tag();
    EXPECT_EQ(MT_dialogs_in_reach().at(0)->title, "Long");
    // A second command for the same navigator gets the component that is already there.
    EXPECT_EQ(adapter->CreateNavigatorCommand("Remembering", nullptr)->tag(), component);
    // Deleting the adapter saves the settings once, deletes the component and takes the window
    // away.
    OM_delete_object(adapter);
    EXPECT_EQ(Remembering::saved, 1);
    EXPECT_EQ(TAG_ask_pointer_of_tag(component), nullptr);
    EXPECT_THAT(MT_dialogs_in_reach(), testing::IsEmpty());
}

TEST(ManualTags, WhatANodeLeavesAbstractRaisesAnErrorThatNamesIt) {
    auto* node = OM_create_object<Remembering>()->GetInterfaceByName("QDS::GatewayUI::INodeManualTagCapable");
    // The cast to a reference throws if the node lacks the interface, so a wrong object can't pass
    // unnoticed. The expected text names the method as well as the class of the object.
    EXPECT_THAT([&] { dynamic_cast<GatewayUI::INodeManualTagCapable&>(*node).AllowBitmapSelection(); },
                testing::ThrowsMessage<Error::Exception>(
                    testing::ContainsRegex("INodeManualTagCapable::AllowBitmapSelection on &.* of class Remembering")));
}

}  // namespace
