/*
 * Lets the user verify points one after another, and lists the modelling kernel's version and
 * directories. The point command is a loop over one set of options: a point is constructed, listed
 * through the journalled call and deleted if it was temporary, and the options are then prepared
 * for the next round. Guard objects made anew in each round hold the framework value, the
 * selection scope and the undo step.
 */
#include "qdutilsint/information/point_info.h"

#include <utility>

#include "corebase/raise_if.h"
#include "modelaid/kernel_files.h"
#include "modelstore/condemned.h"
#include "modelstore/context.h"
#include "qdutilsint/point/run.h"
#include "scriptrec/information.h"
#include "scriptrec/point.h"
#include "toolshelf/listwin.h"
#include "undoledger/undo.h"
#include "viewkit/map.h"
#include "widgetry/selection/sel.h"
#include "widgetry/trees/uifw_navigator.h"
#include "zelt/version.h"

using namespace QDS;

constexpr char source[] = "modl_ui_info";

// ---- Points ----
int MODL_ui_info_swap_uifw_value(int value) {
    // Answers the previous value, or 0 when there is no framework.
    UIFW* framework = UIFW_ask_uifw();
    return framework ? std::exchange(framework->own_commands, value) : 0;
}

namespace {
// Holds the framework value at 0 for its lifetime: a 3 becomes 0 and then 3 again. If 0 came back
// at the start there is nothing to restore, whether the value was 0 or the framework was absent.
class PartOfCommand {
public:
    PartOfCommand() = default;
    ~PartOfCommand() {
        if (m_before) MODL_ui_info_swap_uifw_value(m_before);
    }
    PartOfCommand(const PartOfCommand&) = delete;

private:
    const int m_before = MODL_ui_info_swap_uifw_value(0);
};
}  // namespace

static void list_point(const Math::Point3& in_work_part) {
    Math::Point3 seen;
    // The point comes in the space of the work part but is reported in that of the displayed part.
    CONTEXT_adjust_point(CONTEXT_work_space, in_work_part, CONTEXT_displayed_space, seen);
    ERROR_raise_if(OrvaneOpen::Information.DisplayPointDetails.journalled(seen));
}

static void delete_temporary(tag_t point) {
    // Only a condemned point is deleted, so an existing point that the user picked stays.
    if (!RM_ask_condemned_state(point)) return;
    if (const int error = OrvaneOpen::PointCollection.DeletePoint(CONTEXT_ask_work_part(), point))
        ERROR_raise(error, source);
}

// A point that was given in a view of a drawing is shown there, and so is what is typed next.
static void go_on_in_view(UI_POINT_options_s* options) {
    // Taking the view out of the options keeps it from being applied again in the next round.
    const tag_t view = std::exchange(options->result_view, NULL_TAG);
    if (!view) return;
    // The old reference decides whether the point still needs mapping, so it is read before it is
    // overwritten below.
    if (options->coord_reference == UI_POINT_IN_WORK_PART)
        options->point = MAP_model_point_to_drawing_view(view, options->point);
    options->coord_reference = UI_POINT_IN_MAP_VIEW;
}

static UI_POINT_options_s make_options() {
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.prompt = "Verify point";
    options.command_name = "QDS::UI::Comp::PointConstructorInfoPoint";
    options.coord_reference = UI_POINT_IN_WCS;
    options.point_type = UI_POINT_NON_ASSOCIATIVE;
    options.interpart_mode = UI_POINT_INTERPART_DIRECT;
    options.map_cursor_to_dwg = false;  // nothing of a part lies on its sheets
    options.no_temp_marker = options.no_vector_display = true;
    options.keep_scope = options.keep_scope_b = true;  // any part's points can be picked
    return options;
}

void MODL_ui_info_point(int*) {
    UI_POINT_options_s options = make_options();
    bool reset = true;
    // The try block is the loop's body, so a failure that is not rethrown costs one round and not
    // the command. The starting value only has to differ from the two that end the loop.
    for (int response = 5; response != MT_CANCEL && response != MT_BACK;) try {
            const PartOfCommand part_of_command;
            const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
            UNDO_change change("Point Information");  // a step only for what the user has made on the way
            if (const tag_t point = UI_POINT_construct(&reset, &options, &response)) {
                list_point(options.point);
                delete_temporary(point);
                UI_POINT__start_at_base(&options);
            }
            go_on_in_view(&options);
            // Reached only if nothing above has thrown. The guards then go in reverse order: undo
            // step, scope, framework value.
            change.keep();
        } catch (...) { ERROR_rethrow_severe(source); }
}

// ---- The modelling kernel ----
void MODL_ui_info_modelling(int, void*, MB_callback_info_t*) {
    const auto [major, minor, build] = ::Zelt::version();
    const MODL_kernel_files_s& files = MODL_kernel_files();
    const BASE_LISTWIN_device device;
    // Labels are padded to 27 characters so that the equals signs line up: "Zelt Version" has 12
    // and gets 15 blanks.
    const auto output = [](const char* label, const std::string& value) { listUIprintf("%-27s= %s", label, value); };
    listUIaddLine("Modeling Information, Files, and Directories");
    base_ListWin_OutputSep(LISTWIN_thin_rule);
    output("Zelt Version", UString::format("%d.%d (%d)", major, minor, build).to_locale());
    output("Schema File Directory", files.schema_directory);
    if (MODL_is_journal_on()) {
        output("Other File Directory", files.journal_directory);
        output("Journal File Name", files.journal);
    }
    base_ListWin_OutputSep(LISTWIN_thin_rule);
}
