// Prints open trees as text that a script can compare.
#include "application/command.h"
#include "corebase/sm.h"
#include "qdutilsint/diagnostics/UI_LegacyNavigatorValidatorUtils.h"
#include "scriptrec/jam.h"
#include "userwords/user.h"
#include "widgetry/trees/tl.h"

using namespace QDS;

namespace {
struct Columns final : UI::ITreeColumnHandler {  // by their titles
    explicit Columns(const TL_tree_list& tree) : m_tree(tree) {}
    char* AskStringOfColumn(long column) override {
        TL_column_data_t data{.mask = TL_column_title};
        m_tree.GetColumnData(column, &data);
        return SM_string_copy(data.title.c_str());
    }

private:
    const TL_tree_list& m_tree;
};

class Printing {  // on the screen, with all columns
public:
    Printing() {
        GetColumnValidation(&m_with_columns);
        SetColumnValidation(true);
        JAM_test_printer = [](const std::string& line) { UI_print(line); };
    }
    Printing(const Printing&) = delete;
    ~Printing() {
        JAM_test_printer = m_printer;
        SetColumnValidation(m_with_columns);
    }

private:
    decltype(JAM_test_printer) m_printer = JAM_test_printer;
    bool m_with_columns = false;
};
}  // namespace

static std::vector<UI_spot> find_trees() {
    std::vector<UI_spot> spots = UI_find_spots(MT_dialogs_in_reach());
    std::erase_if(spots, [](const UI_spot& spot) { return !spot.item().tree; });
    return spots;
}

static void print_trees() {
    const Printing printing;
    for (const UI_spot& spot : find_trees()) {
        TL_tree_list& tree = *spot.item().tree;
        Columns columns(tree);
        UI::LegacyNavigatorValidatorUtils::PrintTestData(MT_ask_whole_dialog(spot.dialog)->title.c_str(), &columns,
                                                         &tree);
    }
}

static const Command command{{.name = "Navigator Test Data",
                              .menu = "Tools > Developer",
                              .help = "Prints the open trees as text that a script can compare.",
                              .obstacle = [] { return find_trees().empty() ? "No navigator is open." : ""; },
                              .run = print_trees}};
