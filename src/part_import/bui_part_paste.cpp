/*
 * Pastes the copied objects into the work part under one visible undo mark and selects the copies.
 * Errors from the paste are told to the user and come back as a number, which decides whether the
 * mark stays as an undo step or is rolled back and deleted. The outcome is also left in
 * IMPORT_state().pasted.
 */
#include <set>

#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelstore/object_facts.h"
#include "qdutilsint/part_import/bui_part_import.h"
#include "scriptrec/clipboard.h"
#include "scriptrec/session.h"
#include "toolshelf/import_state.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"

using namespace OrvaneOpen;

constexpr char source[] = "bui_part_paste";

static void tell(int error) {
    const std::string title = nat110("Paste");
    if (error == CLIP_wrong_environment)
        MT_notice(MT_information_notice, title,
                  {nat110("The copied objects cant be pasted in the current environment\n")});
    else if (error == CLIP_empty)
        MT_notice(MT_information_notice, title, {nat110("Cannot find data for this operation\n")});
    else
        MT_notice(MT_error_notice, title, {ERROR_decode(error), CLIP_ask_source_name()});
}

static int bui_Part__PasteClipboardObjects() {
    JA_owned<JA_paste_builder_s> builder;
    int error = ClipboardOperationsManager.CreatePasteBuilder.journalled(CONTEXT_ask_work_part(), &builder);
    if (error) ERROR_lprintf("Create PasteBuilder failed\n");
    if (!error) error = Builder.Commit.journalled(builder.get());
    if (error) {
        tell(error);
        return error;
    }
    PSCM_remove_all_objects(-1);  // or what is done to the copies would be done to their originals too
    const std::set<tag_t> pasted(builder->committed.begin(), builder->committed.end());
    // A facet body is left unselected when its definition was pasted with it. If A and a facet
    // body B defined by A are committed, only A is selected.
    for (const tag_t object : builder->committed)
        if (RM_ask_entity_type(object) != RM_facet_body || !pasted.contains(RM_ask_facts(object).definition))
            PSCM_tag_selected(object);
    return 0;
}

void BUI_paste_part_file() {
    int mark = UNDO_no_mark;
    ERROR_raise_if(Session.SetUndoMark.journalled(UNDO_visible, "Paste", &mark), "Unable to set undo mark");
    IMPORT_state().pasted = ERROR_catch(source, bui_Part__PasteClipboardObjects) == 0;
    // On success the mark stays, and the user can undo the paste with it.
    if (IMPORT_state().pasted) return;
    // The undo must come before the deletion, since it needs the mark.
    ERROR_raise_if(Session.UndoToMark.journalled(mark, "Paste"), "Undo to mark failed");
    ERROR_raise_if(Session.DeleteUndoMark.journalled(mark, "Paste"), "Couldn't delete UNDO mark after paste");
}

void BUI_paste_part_file_special() { UIFW_create_command("QDS::GatewayUI::PasteSpecial"); }
