// Owns the trees of the details dialogs.
#pragma once
#include "qdutilsint/dbw/dbw.h"

namespace QDS {

class DBW_details_appl final : public QDTL_tree_list_application {
public:
    void InitCreate() {}
    void destroy() override;  // it lasts as long as the session: this and unload are internal errors
    virtual void unload();
    void cascade_destroy() override {}
    virtual void cascade_unload() {}
    bool OnNotify(int event, void* data) override;  // the browser keeps all trees in step
    TL_menu_entry_s* GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s point) override;
    void OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void* data) override;
    void FreeMenu(TL_menu_entry_s* menu) override;
    std::string ShortName() override;
    std::string LongName() override;
    std::string Identifier() override { return "DETAILS"; }

    void AdoptTree(TL_tree_list* tree);
};
struct DBW_details_applFactory {
    static DBW_details_appl* Create();
};

}  // namespace QDS
