// The details of the selected object. Their rows are the client's: the browser says when they come and go.
#include "dbw_details_appl.h"

#include <cctype>
#include <charconv>
#include <utility>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "dbw_clients.h"
#include "dbw_trees.h"
#include "qdutilsint/dbw/dbw_dbw.h"

namespace QDS {

constexpr const char* source = "dbw_details_appl_definitions";
// The menu is built from this number and its commands are read back against it, so both calls must
// pass the same one.
constexpr int first_menu_command = 13001;

static const OM::Class<DBW_details_appl, QDTL_tree_list_application> details_class{"QDS::DBW_details_appl", "QDS::DBW",
                                                                                   5, OM::ordinary | OM::window};

DBW_details_appl* DBW_details_applFactory::Create() {
    auto* application = OM_create_object<DBW_details_appl>();
    application->InitCreate();
    return application;
}

void DBW_details_appl::unload() { ERROR_internal(source, __LINE__, "DBW_details__unload NYI\n"); }
void DBW_details_appl::destroy() { ERROR_internal(source, __LINE__, "DBW_details__destroy NYI\n"); }
// The details trees have no expansion logic of their own: their events go to the current browser,
// which handles both kinds of tree.
bool DBW_details_appl::OnNotify(int event, void* data) { return DBW_get_current_dbw()->OnNotify(event, data); }

std::string DBW_details_appl::ShortName() { return nat110("##10Details"); }
std::string DBW_details_appl::LongName() { return nat110("Details Window"); }

TL_menu_entry_s* DBW_details_appl::GetContextMenu(TL_tree_list*, TL_cell_t, TL_point_s) {
    return DBW__make_export_menu(first_menu_command);
}
void DBW_details_appl::FreeMenu(TL_menu_entry_s* menu) { QDTL_free_menu(menu); }
void DBW_details_appl::OnMenuCommand(TL_tree_list* tree, TL_cell_t, int command, void*) {
    if (!DBW__run_export_command(tree, command, first_menu_command, "##11Details"))
        ERROR_internal(source, __LINE__, "Details Panel background popup given unrecognised command %d\n", command);
}

// ---- Columns ----
// Numbers by their value, and the longer of two texts first, so that empty cells come last.
static int DBW__compare_texts(TL_tree_list* tree, long column, TL_item_s* first, TL_item_s* second) {
    // The texts are compared piece by piece, a number on both sides counting as one piece: "p10"
    // comes after "p9", since 10 is greater than 9. The strings are kept in locals because the
    // pointers run through them.
    const std::string one = tree->GetCellText(first, column), other = tree->GetCellText(second, column);
    const char *a = one.c_str(), *b = other.c_str();
    const auto begins_number = [](const std::string& text, const char* at) {
        // A leading minus makes "-5" come before "3", while in "a-5" it is compared as a character
        // and the 5 is read as positive.
        const bool signed_one = *at == '-' && at == text.c_str();  // elsewhere it may be a hyphen, or a difference
        return std::isdigit(static_cast<unsigned char>(at[signed_one]));
    };
    const auto read_number = [](const std::string& text, const char*& at) {
        double number = 0;
        // Moves the caller's pointer past the number. The fixed format takes no exponent, so of
        // "2e3" only the 2 is read and "e3" is compared as text.
        at = std::from_chars(at, text.c_str() + text.size(), number, std::chars_format::fixed).ptr;
        return number;
    };
    while (*a && *b) {
        if (begins_number(one, a) && begins_number(other, b)) {
            const double x = read_number(one, a), y = read_number(other, b);
            // Equal numbers decide nothing, however they are written: after "1.0" and "1" the
            // comparison goes on with what follows them.
            if (x != y) return x < y ? -1 : 1;
        } else if (*a != *b)
            return static_cast<unsigned char>(*a) < static_cast<unsigned char>(*b) ? -1 : 1;
        else {
            ++a;
            ++b;
        }
    }
    // One text has ended here, or both have: "ab" comes before "a", and identical texts give 0.
    return *a ? -1 : *b ? 1 : 0;
}

void DBW_details_appl::AdoptTree(TL_tree_list* tree) {
    tree->SetTreeOwner(this);
    const auto insert = [&](const char* title, int sort, TL_compare_t compare) {
        const UString text = nat110(title);
        // The width is estimated from the translated title: nine characters give 8 * 9 + 16 = 88.
        constexpr int letter = 8, margins = 16;
        const int width = letter * static_cast<int>(text.size()) + margins;
        tree->InsertColumn(
            {.title = text.to_locale(), .width = width, .sort = sort, .sortable = true, .compare = compare});
    };
    // The order of these calls fixes the column numbers that the comparison receives. At first the
    // rows are sorted by parameter alone.
    insert("Parameter", TL_ascending, DBW__compare_nodes);
    insert("Value", TL_unsorted, DBW__compare_texts);
    insert("Expression", TL_unsorted, DBW__compare_texts);
}

// ---- Filling and clearing ----
void DBW_dbw::DBW__fill_details(tag_t tag) {
    Object* object = TAG_ask_pointer_of_tag(tag);
    // Remembered even when no client has details for the object, so that a delayed refresh does
    // not take them for outdated.
    details_root_entity = object;
    if (!ERROR_check(tag, source, "Never condition true: root_object == NULL_TAG")) return;
    const auto clients = DBW__ask_interested_details_clients(object);
    ERROR_check(clients.size() < 2, source, "n_clients < 2");
    if (clients.empty()) return;
    for (HostedTree& hosted : details_dialogs) {
        // The closure and the matching function are kept for each tree, because DBW__clear_details
        // must hand the closure back to the client that made it.
        hosted.closure = clients[0].create_details(object, hosted.tree);
        hosted.delete_details = clients[0].delete_details;
    }
}

void DBW_dbw::DBW__clear_details() {
    for (HostedTree& hosted : details_dialogs) {
        // Taking both out of the tree's record means that a second clearing does not call the
        // client again. The client is called while its rows and details_root_entity are still in
        // place, so the order here matters.
        if (const auto delete_details = std::exchange(hosted.delete_details, nullptr))
            delete_details(details_root_entity, hosted.tree, std::exchange(hosted.closure, nullptr));
        hosted.tree->StartAnew();  // undo must not bring back rows that the client has done with
    }
    details_root_entity = nullptr;
}

void DBW_dbw::show_details_of_selection() {
    // Clearing comes first, since filling overwrites the closures without giving them back.
    DBW__clear_details();
    const auto [count, tag] = DBW__ask_single_selection();
    if (count == 1) DBW__fill_details(tag);
}

}  // namespace QDS
