// What the export dialog gathers, and its job works from.
#pragma once
#include "src/translators/translators.h"

namespace QDS::Trans {

struct ExportKind {
    int number;
    const char *cue, *title;
    const char *button, *label, *empty_label, *box_cue, *box_title;  // of the output file
    const char* extension;
    int type, box, settings_box;
    const char *directory, *translator, *settings;  // the first is a variable's name
    bool drawings = false;                          // may be exported
};
struct Translator {
    const ExportKind* kind = nullptr;
    std::string command{}, settings{};  // no command: it is not installed
};

struct Export {
    enum { displayed_part, existing_part };
    enum { project_drawing, project_view };
    enum { to_modeling, to_drafting };

    Translator translator;  // of the dialog
    Translator writer;      // of the output file: the same, or the one that follows the 2D Exchange
    int source = displayed_part, project = project_drawing, output_to = to_modeling;
    std::string part;  // its file
    std::set<tag_t> objects, drawings;
    std::string output, settings, log;  // the settings only where the user chose them
    std::string output_stamp;           // as the user agreed to replace it; empty: whatever is there
    std::string drawing, view;          // to project
    double tolerance = 0;               // in the work part's unit
    TemporaryPart temporary;

    int kind() const { return translator.kind->number; }
    bool has_selection() const { return !objects.empty() || !drawings.empty(); }
};

void run_export(const Export& job, bool only_show);

}  // namespace QDS::Trans
