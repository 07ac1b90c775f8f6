// "Template Attributes": describes the work part as a setup template, by the attributes of a class of the library.
#include "qdutilsint/part_library/template_attributes.h"
#include "application/autocomplete/attribute_text.h"
#include "application/command.h"
#include "application/expressions/changes.h"
#include "application/part_library/library.h"
#include "corebase/sm.h"
#include "modelstore/part.h"
#include "qdutilsint/part_library/class_selection.h"

// The dialog proposes what the part has already.
static std::map<int, std::string> ask_present_values(const QDS::DBC& library,
                                                     const std::vector<const char*>& attributes) {
    std::map<int, std::string> values;
    // The keys are positions in `attributes`, the same that the dialog's values have later. An
    // attribute that the part lacks gets no entry.
    for (int i = 0; i < std::ssize(attributes); ++i) {
        // The part holds the attribute under its label, and assign_template_attributes writes it
        // under the same one. So a second run proposes what the first has set.
        const std::string label = library.AskAttributeLabel(attributes[i]);
        if (const auto value = QDS::Attr::GetUserAttribute(CONTEXT_ask_work_part(), label))
            values[i] = write_attribute(*value);
    }
    return values;
}

// The user picks a class, then fills in its attributes, and only then is the part changed. Giving
// up in either dialog leaves the part as it was.
static void assign_template_attributes() {
    const std::unique_ptr<QDS::DBC> library = read_part_library();
    ui_lib_class_sel_data_s classes{.dbc = library.get(), .cue = "Select the class of the template"};
    if (UI_LIB_class_sel_dialog(&classes, nullptr) != MT_OK) return;
    std::vector<const char*> attributes = library->AskSearchAttributes(classes.selected_class);
    std::vector<char*> values(attributes.size());
    const int count = static_cast<int>(attributes.size());
    const std::map<int, std::string> present = ask_present_values(*library, attributes);
    library->SetListValues("template_attributes", present);
    if (UI_LIB_attribute_dialog(library.get(), count, attributes.data(), values.data()) != MT_OK) return;
    change_expressions("Template Attributes", [&] {  // since some may follow them
        for (int i = 0; i < count; ++i) {
            // The dialog's texts belong to the caller. Taking each one here frees it with SM_free,
            // also where the loop goes on early.
            const std::unique_ptr<char, void (*)(void*)> value(values[i], SM_free);
            const auto own = present.find(i);
            // What the user left alone is not written back: the value here is only a text, and
            // setting it would replace whatever the part holds by that text.
            if (own != present.end() && own->second == value.get()) continue;
            TAG_ask<PART_part>(CONTEXT_ask_work_part())
                ->SetUserAttribute(library->AskAttributeLabel(attributes[i]), std::string(value.get()));
        }
        return 0;
    });
}

static const Command command{{.name = "Template Attributes",
                              .menu = "Tools",
                              .help = "Gives the work part the attributes of a setup template.",
                              .obstacle =
                                  [] {
                                      // The work part is asked about first, and the library only
                                      // when there is one. An empty text means that the command
                                      // can run, so assign_template_attributes can count on both.
                                      const std::string obstacle = needs_work_part();
                                      return obstacle.empty() ? needs_part_library() : obstacle;
                                  },
                              .run = assign_template_attributes}};
