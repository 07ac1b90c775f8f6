/*
 * Runs the model update that ends a dialog and tells the user how it went. UI_finish_analysis
 * wraps it in an undo change, which it keeps only after success, and then looks at the figure.
 */
#include "shapeaid/update.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/update.h"
#include "navpanel/partnav_relations.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/notice.h"

bool UI_update_model(const std::string& title) {
    const int error = UPDATE_do_update();
    if (error && error != UPDATE_failed) MT_notice(MT_error_notice, title, {ERROR_decode(error)});  // that has a dialog
    return !error;
}

bool UI_finish_analysis(const QDS::RM_drawn& analysis, const std::string& title, const std::string& missing) {
    UNDO_change change(title.c_str(), UNDO_hidden);
    PN_refresh_for_objects({analysis.tag()});
    if (!UI_update_model(title)) return false;
    change.keep();
    const RM_figure_s& figure = analysis.GetFigure();
    // A note takes precedence, so the hint about what is missing comes up only for an empty figure
    // without one.
    if (!figure.note.empty()) {
        mtStatusAreaImmediate(nat110(figure.note.c_str()));
    } else if (figure.is_empty()) {
        const char* without = nat110("The analysis has nothing to show without \"%s\".");
        mtStatusAreaImmediate(missing.empty() ? nat110("The analysis has nothing to show.")
                                              : QDS::UString::format(without, missing).to_locale());
    }
    return true;
}
