// Names the rows of a tree in macros by their texts from the top down, as in Model>>Bodies>>Block(1), and its columns
// as the tree's owner does. The caller frees all texts with SM_free.
#pragma once
#include "corebase/om_interface.h"
#include "qdutilsint/export.h"
#include "widgetry/trees/qdtl_macro.h"

namespace QDS::UI {

class QDUTILSINT_EXPORT ITreeColumnHandler : public OM::IBaseOMInterface {  // of a tree's owner; all abstract
public:
    virtual char* AskStringOfColumn(long column);
    virtual bool AskColumnOfString(const char* text, long* column);

protected:
    ITreeColumnHandler() = default;
};

// Of a node whose first cell doesn't name it well; abstract.
class QDUTILSINT_EXPORT ITreeItemHandler : public OM::IBaseOMInterface {
public:
    virtual char* AskIdentifierOfItem(TL_tree_list* tree, TL_item_s* item);

protected:
    ITreeItemHandler() = default;
};

class QDUTILSINT_EXPORT TreeTextPathMacroHandler : public QDTL_macro_handler {
public:
    // Nothing happens unless the owner is an ITreeColumnHandler, or when the tree has such a handler already.
    static void SetMacroHandlerToTree(const OM::MethodicObject* owner, const char* treeName, TL_tree_list* tree);
    static void DeleteMacroHandlerOfTree(const char* treeName, TL_tree_list* tree);

    char* AskPathOfItem(TL_tree_list* tree, TL_item_s* item) override;
    TL_item_s* AskItemOfPath(TL_tree_list* tree, const char* path) override;
    char* AskStringOfColumn(long column) override;
    bool AskColumnOfString(const char* text, long* column) override;
    ITreeColumnHandler* GetTreeListData() const { return m_treeColumnHandler; }

protected:
    friend class TreeTextPathMacroHandlerFactory;
    void InitCreate(const ITreeColumnHandler* columns);
    void SetTreeListData(ITreeColumnHandler* columns) { m_treeColumnHandler = columns; }

private:
    OM::Value<ITreeColumnHandler*> m_treeColumnHandler{0, "m_treeColumnHandler"};
};

class QDUTILSINT_EXPORT TreeTextPathMacroHandlerFactory {
public:
    static TreeTextPathMacroHandler* Create(const ITreeColumnHandler* columns);  // which must outlive it
};

}  // namespace QDS::UI
