#include "application/command.h"
#include "corebase/error.h"
#include "corebase/quote.h"
#include "modelstore/part.h"
#include "scriptrec/file_new.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/menus/uifw.h"

static void make_part() {
    QDS::Gateway::FileNewUiType request{.title = "New", .options = QDS::Gateway::AskApplicationTypesOfModels()};
    if (UIFW_create_command("QDS::GatewayUI::FileNew", &request, nullptr) != MT_OK || !request.builder) return;
    UNDO_change change("New");
    if (const int error = OrvaneOpen::Builder.Commit.journalled(request.builder.get()))
        throw UI_refused(STR_quote(request.builder->file) + " was not made: " + ERROR_decode(error) + ".");
    const tag_t part = request.builder->committed.front();
    CONTEXT_set_root_part(part);
    change.keep();
    UI_print(PART_name_for_display(part) + " is displayed.");
}

static const Command command{
    {.name = "New", .menu = "File", .help = "Makes an empty part, in millimetres or inches.", .run = make_part}};
