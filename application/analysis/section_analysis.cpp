// "Section Analysis", which the launchers start by the name of its class.
#include "qdutilsint/analysis/section_dialog.h"

#include "application/start.h"
#include "shapeops/ao.h"
#include "undoledger/undo.h"
#include "widgetry/mt.h"
#include "widgetry/uifw.h"

namespace {

struct EditList {
    explicit EditList(const QDS::AO* analysis) { msao_ui_begin_dlg(analysis->tag()); }
    ~EditList() { msao_ui_end_dlg(); }
    EditList(const EditList&) = delete;
};

// The dialog itself takes back what the user cancels.
int run(const UIFW_start_s& start) {
    if (start.edits) {
        const EditList edited(static_cast<QDS::AO*>(start.object));
        msao_ui_main_dialog();
        return MT_OK;
    }
    UNDO_change change("Section Analysis");
    msao_ui_main_dialog();
    change.keep();
    return MT_OK;
}

const SessionStep step{{.name = "section analysis", .start = [] {
                            for (const char* name : {"SectionAnalysis", "SectionAnalysisEx"})
                                UIFW_register_command(std::string("QDS::ModlAOUI::SectionAnalysis::") + name, run);
                        }}};

}  // namespace
