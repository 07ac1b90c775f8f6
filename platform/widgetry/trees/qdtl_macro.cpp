/*
 * Turns rows, columns and logicals into text that a macro can record, and finds them again from
 * that text on playback. WritePath climbs from a row to the top, and FollowPath searches down
 * again with the same identify function, so both directions must use the same one. The handler
 * hangs on its tree: setting one deletes the one before, and the column functions find nothing
 * until a tree has been recorded.
 */
#include "widgetry/trees/qdtl_macro.h"

#include <sstream>

#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "widgetry/dialogs/message.h"

namespace QDS {

static const OM::Class<QDTL_macro_handler, OM::MethodicObject> handler_class{"QDS::QDTL_macro_handler", "QDS::QDTL", 3,
                                                                             OM::window};

// ---- Paths ----
static constexpr std::string_view separator = ">>";

// Built from the row upwards, each parent put in front: Block(1), then Bodies>>Block(1), then
// Model>>Bodies>>Block(1). Only the row's own name must not be empty.
char* QDTL_macro_handler::WritePath(TL_tree_list* tree, TL_item_s* item, const Identify& identify) {
    std::string path = identify(tree, item);
    if (path.empty()) return nullptr;
    while ((item = tree->GetParentItem(item))) path.insert(0, identify(tree, item).append(separator));
    return SM_string_copy_persistent(path.c_str());
}

// An identifier may hold the separator, so the path is not split: each row is held against what is left of it.
static TL_item_s* follow(TL_tree_list* tree, TL_item_s* row, std::string_view path, const auto& identify) {
    for (; row && !path.empty(); row = tree->GetNextSiblingItem(row)) {
        std::string name = identify(tree, row);
        if (path == name) return row;
        if (!path.starts_with(name.append(separator))) continue;
        // The name has the separator appended by now, so its size skips both. A dead end goes on
        // to the next sibling: A>>B>>C may be row A with B>>C below it, or a row A>>B with C below
        // it.
        if (auto* found = follow(tree, tree->GetFirstChildItem(row), path.substr(name.size()), identify)) return found;
    }
    return nullptr;
}

// Any run of ">" becomes one separator, and none stays at the ends.
static std::string tidied(const char* path) {
    // ">Model>Bodies>>" becomes "Model>>Bodies", as the empty pieces between the signs are
    // dropped.
    std::istringstream names(path);
    std::string tidy;
    for (std::string name; std::getline(names, name, '>');)
        if (!name.empty()) tidy.append(tidy.empty() ? "" : separator).append(name);
    return tidy;
}

// The path is tried as written first, because tidying would spoil an identifier that itself holds
// a ">".
TL_item_s* QDTL_macro_handler::FollowPath(TL_tree_list* tree, const char* path, const Identify& identify) {
    TL_item_s* found = follow(tree, tree->GetRootItem(), path, identify);
    return found ? found : follow(tree, tree->GetRootItem(), tidied(path), identify);
}

static std::string first_cell(TL_tree_list* tree, TL_item_s* item) { return tree->GetCellText(item, 0); }

char* QDTL_macro_handler::AskPathOfItem(TL_tree_list* tree, TL_item_s* item) {
    return WritePath(tree, item, first_cell);
}

TL_item_s* QDTL_macro_handler::AskItemOfPath(TL_tree_list* tree, const char* path) {
    TL_item_s* item = FollowPath(tree, path, first_cell);
    if (!item) DisplayMacroMessage(nat110("Macro playback halted."), nat110("Unable to find node specified in path."));
    return item;
}

// ---- Logicals and columns ----
char* QDTL_macro_handler::AskStringOfLogical(bool value) { return SM_string_copy(value ? "TRUE" : "FALSE"); }

bool QDTL_macro_handler::AskLogicalOfString(const char* text, bool* value) {
    const std::string_view word = text ? text : "";
    if (word != "TRUE" && word != "FALSE") return false;
    *value = word == "TRUE";
    return true;
}

char* QDTL_macro_handler::AskStringOfColumn(long column) {
    TL_column_data_t data;
    return m_tree && m_tree->GetColumnData(column, &data) ? SM_string_copy(data.title.c_str()) : nullptr;
}

// The first of several columns with the same title wins.
bool QDTL_macro_handler::AskColumnOfString(const char* text, long* column) {
    TL_column_data_t data;
    for (*column = 0; m_tree && m_tree->GetColumnData(*column, &data); ++*column)
        if (data.title == text) return true;
    *column = -1;
    return false;
}

// ---- The tree ----
void QDTL_macro_handler::RecordNameTreeMapping(const char* name, TL_tree_list* tree) {
    m_name = name && tree ? name : "";
    m_tree = tree;
}

void QDTL_macro_handler::DisplayMacroMessage(const char* title, const char* message) {
    mtErrorDialog(title, {message});
}

}  // namespace QDS

void QDTL_set_macro_handler(QDS::TL_tree_list* tree, QDS::QDTL_tree_list_application* application) {
    // Taken away first, since SetMacroHandler merely stores a tag and would leave the former
    // handler undeleted.
    QDTL_clear_macro_handler(tree, application);
    auto* handler = OM_create_object<QDS::QDTL_macro_handler>();
    const std::string identifier = application->Identifier();
    handler->RecordNameTreeMapping(identifier.empty() ? OM_ask_class_name(application) : identifier.c_str(), tree);
    tree->SetMacroHandler(handler);
}

void QDTL_clear_macro_handler(QDS::TL_tree_list* tree, QDS::QDTL_tree_list_application*) {
    OM_delete_object(tree->GetMacroHandler());
    tree->SetMacroHandler(nullptr);
}
