#include "qdutilsint/nav/UI_TreeTextPathMacroHandler.h"

#include "corebase/error.h"
#include "corebase/localize.h"
#include "corebase/sm.h"

namespace QDS::UI {

static constexpr char source[] = "UI_TreeTextPathMacroHandler", class_name[] = "QDS::UI::TreeTextPathMacroHandler";
static const OM::Class<TreeTextPathMacroHandler, QDTL_macro_handler> handler_class{class_name, class_name, 1};
static const OM::Interface<ITreeColumnHandler> column_interface{"QDS::UI::ITreeColumnHandler"};
static const OM::Interface<ITreeItemHandler> item_interface{"QDS::UI::ITreeItemHandler"};

// ---- The interfaces ----
char* ITreeColumnHandler::AskStringOfColumn(long) {
    OM_raise_abstract_method(GetBaseOMObject(), "ITreeColumnHandler::AskStringOfColumn",
                             "UI_ITreeColumnHandler_SchemaRegistrant");
}
bool ITreeColumnHandler::AskColumnOfString(const char*, long*) {
    OM_raise_abstract_method(GetBaseOMObject(), "ITreeColumnHandler::AskColumnOfString",
                             "UI_ITreeColumnHandler_SchemaRegistrant");
}
char* ITreeItemHandler::AskIdentifierOfItem(TL_tree_list*, TL_item_s*) {
    OM_raise_abstract_method(GetBaseOMObject(), "ITreeItemHandler::AskIdentifierOfItem",
                             "UI_ITreeItemHandler_SchemaRegistrant");
}

// ---- Life ----
TreeTextPathMacroHandler* TreeTextPathMacroHandlerFactory::Create(const ITreeColumnHandler* columns) {
    auto* handler = OM_create_object<TreeTextPathMacroHandler>();
    handler->InitCreate(columns);
    return handler;
}

void TreeTextPathMacroHandler::InitCreate(const ITreeColumnHandler* columns) {
    SetTreeListData(const_cast<ITreeColumnHandler*>(columns));
    QDTL_macro_handler::InitCreate();
}

void TreeTextPathMacroHandler::SetMacroHandlerToTree(const OM::MethodicObject* owner, const char* treeName,
                                                     TL_tree_list* tree) {
    const auto* columns = dynamic_cast<const ITreeColumnHandler*>(owner);
    if (!columns || !tree || dynamic_cast<TreeTextPathMacroHandler*>(tree->GetMacroHandler())) return;
    QDTL_clear_macro_handler(tree, nullptr);
    TreeTextPathMacroHandler* handler = TreeTextPathMacroHandlerFactory::Create(columns);
    tree->SetMacroHandler(handler);
    handler->RecordNameTreeMapping(treeName, tree);
}

void TreeTextPathMacroHandler::DeleteMacroHandlerOfTree(const char*, TL_tree_list* tree) {
    if (!tree)
        return ERROR_assertion_failed(source, __LINE__,
                                      "Tree is already deleted-Check for the macro handler dangling reference");
    if (dynamic_cast<TreeTextPathMacroHandler*>(tree->GetMacroHandler())) QDTL_clear_macro_handler(tree, nullptr);
}

// ---- Rows ----
static std::string read_text(TL_tree_list* tree, TL_item_s* item) { return tree->GetCellText(item, 0); }

static std::string identify(TL_tree_list* tree, TL_item_s* item) {
    auto* node = dynamic_cast<ITreeItemHandler*>(tree->GetNodeOfItem(item));
    if (!node) return read_text(tree, item);
    const std::unique_ptr<char, void (*)(void*)> identifier(node->AskIdentifierOfItem(tree, item), SM_free);
    return identifier ? identifier.get() : "";
}

char* TreeTextPathMacroHandler::AskPathOfItem(TL_tree_list* tree, TL_item_s* item) {
    return tree && item ? WritePath(tree, item, identify) : nullptr;
}

TL_item_s* TreeTextPathMacroHandler::AskItemOfPath(TL_tree_list* tree, const char* path) {
    if (!tree || !path) return nullptr;
    if (TL_item_s* item = FollowPath(tree, path, identify)) return item;
    // Macros are older than the identifiers of some nodes.
    if (TL_item_s* item = FollowPath(tree, path, read_text)) return item;
    constexpr System::L10N::Localizer localize{source, "UI Autotest->Tree Text Path Macro Handler"};
    DisplayMacroMessage(localize("TreeTextPathMacroHandler1", "Macro playback halted.").c_str(),
                        localize("TreeTextPathMacroHandler2", "Unable to find node specified in path.").c_str());
    return nullptr;
}

// ---- Columns ----
static constexpr long no_column = -1;

char* TreeTextPathMacroHandler::AskStringOfColumn(long column) {
    return column != no_column && GetTreeListData() ? GetTreeListData()->AskStringOfColumn(column) : nullptr;
}

bool TreeTextPathMacroHandler::AskColumnOfString(const char* text, long* column) {
    if (column) *column = no_column;
    return text && GetTreeListData() && GetTreeListData()->AskColumnOfString(text, column);
}

}  // namespace QDS::UI
