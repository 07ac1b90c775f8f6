// How macros name a tree, its rows and its columns, so that another session finds them again.
#pragma once
#include <functional>
#include <string>

#include "widgetry/trees/qdtl.h"

// Names rows by the texts of their first cells, and columns by their titles. The caller frees all texts.
class QDS::QDTL_macro_handler : public QDS::OM::MethodicObject {
public:
    void InitCreate() {}
    virtual char* AskPathOfItem(TL_tree_list* tree, TL_item_s* item);        // null: it has no name
    virtual TL_item_s* AskItemOfPath(TL_tree_list* tree, const char* path);  // null, once the user has been told
    virtual char* AskStringOfLogical(bool value);
    virtual char* AskStringOfColumn(long column);
    virtual bool AskLogicalOfString(const char* text, bool* value);
    virtual bool AskColumnOfString(const char* text, long* column);

    void RecordNameTreeMapping(const char* name, TL_tree_list* tree);  // a null tree takes the name away
    const std::string& AskTreeName() const { return m_name; }
    void DisplayMacroMessage(const char* title, const char* message);

protected:
    // A path is the identifiers from the top down, as in Model>>Bodies>>Block(1). Neither function takes null.
    using Identify = std::function<std::string(TL_tree_list*, TL_item_s*)>;
    static char* WritePath(TL_tree_list* tree, TL_item_s* item, const Identify& identify);
    static TL_item_s* FollowPath(TL_tree_list* tree, const char* path, const Identify& identify);

private:
    std::string m_name;
    TL_tree_list* m_tree = nullptr;
};

// Gives the tree such a handler in place of the one it has, under the application's identifier; and takes it away.
void QDTL_set_macro_handler(QDS::TL_tree_list* tree, QDS::QDTL_tree_list_application* application);
void QDTL_clear_macro_handler(QDS::TL_tree_list* tree, QDS::QDTL_tree_list_application* application);
