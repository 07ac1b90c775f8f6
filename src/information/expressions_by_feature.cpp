/*
 * Prints the work part's expressions to the listing window, arranged by what they reference. One
 * pass over the sorted expressions gathers their references and tags; the references then fill one
 * section, and the tags serve to ask for a closing remark.
 */
#include "qdutilsint/information/expressions_by_feature.h"

#include "featurecore/update_marks.h"
#include "toolshelf/info_exp.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"

using QDS::Gateway::InfoWindow;

static std::string write_title(bool has_none) {
    using QDS::System::L10N::Localize;
    constexpr char source[] = "info_exp_by_feature";
    const QDS::UString title =
        Localize(source, "ReferenceExpressionHeader",
                 "Reference Expressions: ", "Information->Expressions->List All Expressions by Reference");
    return (has_none ? title + Localize(source, "NoneLabel", "None", "Information") : title).to_locale();
}

void INFO_EXP_list_exps_by_feature() {
    const BASE_LISTWIN_device device;
    const std::vector<QDS::EXP_generic*> expressions = EXP_ask_sorted_exps(CONTEXT_ask_work_part(), EXP_newest_first);
    // A part without expressions prints nothing at all, not even the title with "None", which is
    // for expressions that have no references.
    if (expressions.empty()) return;
    INFO_EXP_references_s references;
    std::vector<tag_t> listed;
    for (const QDS::EXP_generic* expression : expressions) {
        INFO_EXP_add_references(expression, &references);
        listed.push_back(expression->tag());
    }
    {
        const QDS::Gateway::InfoSection section(InfoWindow::GetDocument(), "InfoExpByFeature",
                                                write_title(references.empty()));
        INFO_EXP_list_references(references);
    }
    InfoWindow::Flush(9216);
    // Asked for all listed expressions together, so at most one remark follows the flushed
    // section.
    if (const std::string doubt = FREC_ask_doubt(listed); !doubt.empty()) base_ListWin_OutputLine(doubt);
}
