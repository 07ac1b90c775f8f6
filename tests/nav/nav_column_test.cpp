// Columns of navigators and the configurations that hold them.
#include <gmock/gmock.h>

#include "qdutilsint/nav/Nav_ColumnConfiguration.h"
#include "tests/support/checks.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

TEST(NavColumn, ACopyHasAllThatItsSourceHasAndItsOwnTexts) {
    // A new column is not tied to a type or to a column of the tree, for which both numbers are
    // -1. It has a width of 100, no texts, and is not shown.
    NAV_column* column = NAV_columnFactory::object();
    EXPECT_EQ(column->ask_type(), -1);
    EXPECT_EQ(column->ask_width(), 100);
    EXPECT_EQ(column->ask_tl_column(), -1);
    EXPECT_FALSE(column->ask_title() || column->ask_string() || column->ask_utf_title());
    EXPECT_FALSE(column->ask_shown() || column->is_special_user_specified());

    // The numbers all differ from the defaults checked above, so one that the copy missed would be
    // noticed.
    column->set_type(4), column->set_width(250), column->set_tl_column(3), column->set_special_user_specified(2);
    column->set_title("Name"), column->set_string("free"), column->set_utf_title("Größe");
    column->set_sortable(true), column->set_shown(true), column->set_can_be_first(true);
    column->set_is_attribute(true), column->set_display_icon(true);
    NAV_column* copy = NAV_columnFactory::clone(column);
    // The source loses its title and is then deleted before the copy is read. Texts shared between
    // the two would be gone or changed by now.
    column->set_title(nullptr);
    OM_delete_object(column);
    EXPECT_STREQ(copy->ask_title(), "Name");
    EXPECT_STREQ(copy->ask_string(), "free");
    EXPECT_STREQ(copy->ask_utf_title(), "Größe");
    EXPECT_THAT(
        (std::vector{copy->ask_type(), copy->ask_width(), copy->ask_tl_column(), copy->ask_special_user_specified()}),
        ElementsAre(4, 250, 3, 2));
    EXPECT_TRUE(copy->ask_sortable() && copy->ask_shown() && copy->ask_can_be_first() && copy->ask_is_attribute() &&
                copy->ask_display_icon());
}

class ColumnConfiguration : public testing::Test {
protected:
    static NAV_column* add(bool shown) {
        NAV_column* column = NAV_columnFactory::object();
        column->set_shown(shown);
        return column;
    }
    // The hidden column stands in the middle, so positions and numbers of shown columns differ
    // from there on.
    std::vector<NAV_column*> columns{add(true), add(false), add(true)};
    Nav::ColumnConfiguration configuration;
};

TEST_F(ColumnConfiguration, OnlyShownColumnsCountAsFrozen) {
    configuration.SetColumns(columns);
    EXPECT_EQ(configuration.GetFrozenColumn(), nullptr);
    // Freezing up to the hidden columns[1] counts just the shown one before it, which gives 1 and
    // columns[0]. Up to columns[2] two are shown, which gives 2. The empty last case passes null
    // and takes the freezing back.
    struct {
        NAV_column *up_to, *last;
        int count;
    } cases[] = {{columns[0], columns[0], 1}, {columns[1], columns[0], 1}, {columns[2], columns[2], 2}, {}};
    for (const auto& [up_to, last, count] : cases) {
        configuration.SetFrozenColumn(up_to);
        EXPECT_EQ(configuration.GetNumFrozenColumns(), count);
        EXPECT_EQ(configuration.GetFrozenColumn(), last);
    }
    // A number larger than that of the shown columns is kept as it is, but there is no third shown
    // column to return.
    configuration.SetNumFrozenColumns(3);
    EXPECT_EQ(configuration.GetFrozenColumn(), nullptr) << "fewer are shown";
    EXPECT_EQ(configuration.GetNumFrozenColumns(), 3);
    EXPECT_TRUE(take_assertions().empty()) << "all columns may be frozen";
    // A column that the configuration does not hold is asserted, and the count ends at 2, the
    // number of shown columns.
    configuration.SetFrozenColumn(add(true));
    EXPECT_EQ(configuration.GetNumFrozenColumns(), 2);
    EXPECT_EQ(take_assertions().size(), 1u);
}

TEST_F(ColumnConfiguration, AColumnGoesWithTheLastConfigurationThatHoldsIt) {
    // Keeps tags instead of pointers, as a deleted column can't be asked anything. A tag that
    // leads to no pointer any more counts as false.
    const auto alive = [tags = std::vector{columns[0]->tag(), columns[1]->tag(), columns[2]->tag()}] {
        std::vector<bool> result;
        for (const tag_t tag : tags) result.push_back(TAG_ask_pointer_of_tag(tag));
        return result;
    };
    configuration.SetColumns(columns);
    configuration.SetNumFrozenColumns(2);
    columns[1]->set_tl_column(5);
    EXPECT_EQ(configuration.FindColumn(5), columns[1]);
    // The first and the last column both still have -1, and the earlier one is found.
    EXPECT_EQ(configuration.FindColumn(-1), columns[0]);
    EXPECT_EQ(configuration.FindColumn(7), nullptr);

    // Starts with a stray column to show that GetColumns replaces what the vector holds rather
    // than adding to it.
    std::vector<NAV_column*> held{add(true)};
    configuration.GetColumns(held);
    EXPECT_EQ(held, columns);
    configuration.SetColumns({held[2], held[1]});  // put into another order, one dropped
    // No other configuration holds columns[0], so it is deleted as soon as it is dropped. The two
    // that were merely reordered must survive the exchange.
    EXPECT_THAT(alive(), ElementsAre(false, true, true));
    {
        // The copy shares the columns with its source. When the source then drops held[1], the
        // copy is the last to hold it and keeps it alive, along with its own frozen number.
        const Nav::ColumnConfiguration copy = configuration;
        configuration.SetColumns({held[2]});
        EXPECT_EQ(copy.FindColumn(5), held[1]);
        EXPECT_EQ(copy.GetNumFrozenColumns(), 2);
        EXPECT_THAT(alive(), ElementsAre(false, true, true));
    }
    // The copy has ended with the block, and held[1] with it.
    EXPECT_THAT(alive(), ElementsAre(false, false, true));
    configuration.SetColumns({});
    EXPECT_THAT(alive(), ElementsAre(false, false, false));
}

}  // namespace
