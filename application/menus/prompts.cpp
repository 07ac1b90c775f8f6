// The prompts that only other applications' commands use, to be tried out.
#include "application/command.h"
#include "corebase/sm.h"
#include "qdutilsint/menus/menu_gt.h"
#include "qdutilsint/menus/menu_part_file.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt_filebox.h"

// Registers a Tools command that offers four prompts as buttons, runs the function behind the one
// pressed and prints what it returns. The prompt functions share one shape, no arguments and a
// string as the answer, so that they fit into a single table. An empty string means that there is
// nothing to report, and then nothing is printed.
static char title[] = "Prompts";

static std::string ask_name() {
    char name[MENU_name_size] = "";
    MENU_get_name(title, name);
    return name;
}

static std::string ask_file() {
    MENU_msg_s message{13, "Choose a file"};
    char name[MENU_file_name_size] = "";
    int length = 0;
    MENU_display_file_menu(&message, title, nullptr, nullptr, &length, name);
    return name;
}

static std::string ask_new_part() {
    char* file = nullptr;
    int units = 0;
    MENU_get_part_filename(title, &file, &units, BUI_new_part_box, false);
    // The text is copied into answer before the file name is freed. Units of 1 read as millimetres
    // and other values as inches.
    const std::string answer = file ? file + std::string(units == 1 ? " in millimetres" : " in inches") : "";
    SM_free(file);
    return answer;
}

static std::string ask_parts() {
    std::vector<QDS::UString> files;
    MENU_get_part_filename_and_load(title, false, true, BUI_open_component_box, files);
    std::string answer;
    for (const QDS::UString& file : files) answer += (answer.empty() ? "" : "; ") + file.to_locale();
    return answer;
}

static void try_prompt() {
    const std::pair<const char*, std::string (*)()> prompts[] = {
        {"Name", ask_name}, {"File", ask_file}, {"New Part", ask_new_part}, {"Part Files", ask_parts}};
    MT_items buttons{{MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 1)}};
    // Inserting before the last item keeps the navigation buttons at the end and the prompts in
    // table order, so the result can index the table: 2 runs ask_new_part. A negative result runs
    // nothing.
    for (const auto& [label, ask] : prompts) buttons.emplace(buttons.end() - 1, MT_BUTTON, label);
    const int pressed = mtDialogExtended("What is to be asked for?", title, buttons);
    if (const std::string answer = pressed < 0 ? "" : prompts[pressed].second(); !answer.empty())
        UI_print("The answer is " + answer + ".");
}

static const Command command{
    {.name = "Prompts", .menu = "Tools", .help = "Tries out the prompts for names and files.", .run = try_prompt}};
