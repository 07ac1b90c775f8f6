// The listing and information windows, as the user reads them.
#include <gmock/gmock.h>

#include <numbers>

#include "modelstore/part.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"
#include "userwords/user.h"

using QDS::Gateway::InfoWindow;
using testing::ElementsAre;

TEST(ListingWindow, BreaksLinesAtLineFeedsAndBetweenCharacters) {
    std::string full;
    for (std::size_t i = 0; i < LISTWIN_columns; ++i) full += "ä";
    listUIprintf("%d holes\n\nin all\n", 2);
    listUIaddLine("");
    base_ListWin_OutputFixed(full);
    base_ListWin_OutputFixed(full + "ö");
    EXPECT_THAT(LISTWIN_ask_lines(), ElementsAre("2 holes", "", "in all", "", full, full, "ö"));
    EXPECT_THAT(UI_take_answers(), testing::StartsWith("2 holes\n\nin all\n\nä"));
}

static std::string value_of(const std::string& line) { return line.substr(line.find_first_not_of(' ', 32)); }

TEST(ListingWindow, ShowsValuesInTheUnitsOfTheObjectsPart) {
    const tag_t metric = PART_create("plate", "", PART_metric), inch = PART_create("spacer", "", PART_english);
    const struct {
        tag_t displayed, object;
        double value;
        KQ_UNIT_MEASURE_TYPE_e measure;
        const char* shown;
    } cases[] = {
        {metric, metric, 25.4, MEASURE_LENGTH, "25.40000 mm"},
        {metric, inch, 25.4, MEASURE_LENGTH, "1.00000 in"},
        {inch, inch, 25.4, MEASURE_LENGTH, "25.40000 in"},
        {inch, metric, 1, MEASURE_VOLUME, "16387.06400 mm^3"},
        {inch, metric, std::numbers::pi / 2, MEASURE_ANGLE, "90.00000 degrees"},
        {metric, metric, 7.85e-6, MEASURE_MASS_DENSITY, "0.0000078500 kg/mm^3"},
        {metric, metric, -4e-8, MEASURE_LENGTH, "0.00000 mm"},
        {metric, metric, -4e-12, MEASURE_MASS, "0.00000 kg"},
        {metric, metric, 0.5, MEASURE_UNITLESS, "0.50000"},
        {metric, NULL_TAG, 0.5, MEASURE_LENGTH, "0.50000"},
    };
    for (const auto& [displayed, object, value, measure, shown] : cases) {
        CONTEXT_set_root_part(displayed);
        base_ListWin_OutputReal(object, "##20Area", value, measure);
        EXPECT_EQ(value_of(LISTWIN_ask_lines().back()), shown);
        EXPECT_THAT(LISTWIN_ask_lines().back(), testing::StartsWith("Area  "));
    }
}

TEST(ListingWindow, ShowsPointsDirectionsAndLayers) {
    const tag_t part = PART_create("plate", "", PART_metric);
    CONTEXT_set_root_part(part);
    LAYER_set layers;
    for (const int layer : {1, 5, 6, 7, 256}) layers.set(layer - 1);
    const char* const axes[] = {"I", "J", "K"};
    base_ListWin_OutputPoint(part, "Center", {1, 2, 3}, {11, 12, 13});
    base_ListWin_OutputCoordinates("Axis", axes, {0, -4e-8, 1});
    base_ListWin_OutputMatrix("Matrix", {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}});
    base_ListWin_BitMask("", layers);
    std::vector<std::string> values;
    for (const std::string& line : LISTWIN_ask_lines()) values.push_back(value_of(line));
    EXPECT_THAT(values, ElementsAre("XC = 1.00000 mm      X = 11.00000 mm", "YC = 2.00000 mm      Y = 12.00000 mm",
                                    "ZC = 3.00000 mm      Z = 13.00000 mm", "I = 0.00000, J = 0.00000, K = 1.00000",
                                    "0.00000    1.00000    0.00000", "-1.00000    0.00000    0.00000",
                                    "0.00000    0.00000    1.00000", "1, 5-7, 256"));

    layers.reset();
    for (int i = 0; i < LAYER_count; i += 2) layers.set(i);
    LISTWIN_clear();
    base_ListWin_BitMask("Visible Layers", layers);
    std::string all;
    for (const std::string& line : LISTWIN_ask_lines()) {
        EXPECT_LE(line.size(), LISTWIN_columns);
        all += value_of(line);
    }
    EXPECT_THAT(all, testing::StartsWith("1, 3, 5, "));
    EXPECT_THAT(all, testing::EndsWith(", 253, 255"));
    EXPECT_EQ(std::ranges::count(all, ','), 127);
}

TEST(ListingWindow, BelongsToTheOpenSectionOfTheInformationWindow) {
    const auto document = InfoWindow::GetDocument();
    document->BeginSection("edge", "Edge");
    listUIaddLine("Radius");
    listUIaddLine("");
    EXPECT_EQ(UI_take_answers(), "");
    document->EndSection("edge");
    listUIaddLine("Done");
    InfoWindow::Flush(0);
    EXPECT_EQ(UI_take_answers(), "Done\nEdge\n  Radius\n\n");
}

TEST(InformationWindow, ShowsWhatIsNewAtEachFlush) {
    const auto document = InfoWindow::GetDocument();
    document->BeginSection("part", "Bracket");
    document->AddRow({"Größe", "80"});
    document->AddRow({"Material", "Steel"});
    document->BeginSection("notes", "Notes");
    document->AddText("one\ntwo");
    document->EndSection("part");
    document->AddText("End");
    EXPECT_EQ(UI_take_answers(), "");
    InfoWindow::Flush(0);
    EXPECT_EQ(UI_take_answers(), "Bracket\n  Größe     80\n  Material  Steel\n  Notes\n    one\n    two\nEnd\n");

    document->AddText("More");
    InfoWindow::Flush(0);
    EXPECT_EQ(UI_take_answers(), "More\n");
    InfoWindow::Open(true, true);
    document->AddText("Anew");
    EXPECT_THAT(InfoWindow::GetLines(), ElementsAre("Anew"));
}
