// An add-on: the application with two commands more. "Surface Finish" keeps with faces how smooth they have to be, and
// "Surface Finishes" opens a panel that lists them.
#include <application/command.h>
#include <application/start.h>
#include <corebase/raise_if.h>
#include <scriptrec/update.h>
#include <undoledger/undo.h>
#include <widgetry/dialogs/mt_change.h>
#include <widgetry/dialogs/mt_entry.h>
#include <widgetry/selection/sel_command.h>
#include <widgetry/selection/sel_refusal.h>

#include "finish.h"

static void keep_roughness(const std::vector<tag_t>& picked, const MT_entry<double>& roughness) {
    UNDO_change change("Surface Finish");  // undone again unless it is kept
    for (const tag_t tag : picked) {
        auto* face = PART_ask_shown<QDS::RM_entity>(tag);  // in an assembly, that of a component
        const double own = ask_roughness(face).value_or(roughness.value);
        face->SetUserAttribute(roughness_title, roughness.instead_of(own));
    }
    ERROR_raise_if(OrvaneOpen::Update.DoUpdate.journalled(change.mark()));  // whoever raises an error has the user told
    change.keep();
}

static void finish_faces() {
    MT_entry<double> roughness{3.2};
    QDUI_selection_s faces;
    SEL_enable_all_faces(&faces.filter);
    faces.filter_procedure = SEL_filter_work_part;
    faces.callback = [&](DLG_cb_data_s* dialog, auto*) {  // the field shows what the last one has
        if (faces.selected.empty()) return;
        const auto* face = PART_ask_shown<QDS::RM_entity>(faces.selected.back().tag);
        roughness.show(ask_roughness(face).value_or(roughness.value));
        MT_show_values(dialog);
    };
    const auto is_complete = [&](auto*, auto*) {  // else the dialog stays open
        const bool complete = !faces.selected.empty() && roughness.value > 0;
        if (!complete) mtErrorDialog("Surface Finish", {"Pick faces, and enter a roughness above 0."});
        return complete;
    };
    const MT_items items{{MT_SELECTION, "Faces", &faces},
                         {MT_REAL, "Roughness (µm)", &roughness.value, roughness.note()},
                         SEL_start_with_preselected(&faces),
                         {MT_OK_CB, is_complete}};
    if (mtDialogExtended("Select faces of the work part", "Surface Finish", items) == MT_OK)
        keep_roughness(SEL_ask_tags_in_list(&faces.selected), roughness);
}

static const Command command{{.name = "Surface Finish",
                              .menu = "Tools",
                              .help = "Keeps with faces how smooth they have to be.",
                              .obstacle = needs_work_part,
                              .run = finish_faces}};

int main(int count, char** arguments) { return run_application(count, arguments); }
