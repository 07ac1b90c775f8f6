// Enters the class of "Section Analysis", by which its launchers start it.
#include "application/start.h"
#include "qdutilsint/analysis/section_dialog.h"
#include "widgetry/uifw.h"

static const SessionStep step{{.name = "section analysis", .start = [] {
                                   for (const char* name : {"SectionAnalysis", "SectionAnalysisEx"})
                                       UIFW_register_command(std::string("QDS::ModlAOUI::SectionAnalysis::") + name,
                                                             msao_ui_run_command);
                               }}};
