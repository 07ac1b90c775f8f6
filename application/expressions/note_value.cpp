// Tools > Value for Note: chooses an expression as a drafting command would, and tells what the note would say.
#include "application/command.h"
#include "application/part_files/overtaken.h"
#include "modelstore/exp_interpart.h"
#include "notework/pmtext_format.h"
#include "qdutilsint/expressions/exp_drafting.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

namespace {

// Opens a drafting dialog in which the user picks an expression and a format, and prints the text
// that a note referring to it would show. The menu command runs choose_value, which hands the
// chosen name and format to write_value for lookup and formatting.
constexpr char title[] = "Value for Note";

std::string write_value(const std::string& reference, const std::string& format) {
    const QDS::EXP_generic* expression = EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), reference);
    // Tried only when the work part has no such variable, so an expression found there comes
    // first.
    if (!expression) expression = EXP_ask_exp_of_foreign_name(reference, CONTEXT_ask_work_part());
    // A missing expression and one whose value is not a number both leave this null, and both are
    // reported as "no value".
    const auto* number = expression ? std::get_if<QDS::Formula::Number>(&expression->GetValue()) : nullptr;
    return number ? PMTEXT_write_number(format, number->value) : "no value";
}

void choose_value() {
    static constexpr int context = EXP_UI_with_default_format;
    UNDO_change change(title);
    EXP_UI_data_ui_t result;
    EXP_UI_dl_drf_dialog(&context, &result);
    // Owned from here on, so that the early return below frees them too.
    const std::unique_ptr<TEXT_s> filter(result.filter), format(result.format), chosen(result.chosen);
    if (!chosen) return;
    UI_print("A note that refers to " + chosen->to_locale() + " shows " +
             write_value(chosen->to_locale(), format->to_locale()) + ".");
    tell_of_newly_overtaken_parts();
    if (result.linked) change.keep();  // with the expression that follows the other part
}

const Command command{{.name = title,
                       .menu = "Tools",
                       .help = "Chooses an expression and a format for a note, and tells what the note would show.",
                       .obstacle = needs_work_part,
                       .run = choose_value}};

}  // namespace
