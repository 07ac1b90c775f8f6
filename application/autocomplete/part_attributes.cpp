// Sets an attribute of the work part; its title is completed while the user types.
#include <sstream>

#include "application/command.h"
#include "corebase/error.h"
#include "qdutilsint/autocomplete/attribute_dictionaries.h"
#include "qdutilsint/text_fields/text_fields.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "widgetry/message.h"

using namespace QDS::GatewayUI::Autocomplete;

static const char name[] = "Part Attributes";

static std::string describe(const QDS::Attr::Attribute& attribute) {
    std::ostringstream text;
    std::visit([&](const auto& value) { text << std::boolalpha << attribute.title << " = " << value; },
               attribute.value);
    return text.str();
}

static void edit_attributes() {
    PART_part* part = TAG_ask<PART_part>(CONTEXT_ask_work_part());
    AutocompleteOption of_part(WORK_PART_ATTRIBUTE, false), of_assembly(PART_ATTRIBUTE, false);
    // The dictionaries hear of new attributes only: not of undo, nor of another displayed part.
    for (const auto* option : {&of_part, &of_assembly}) option->GetDictionary()->SetInvalid(true);
    AutocompleteOptions options{&of_part};
    TEXT_s title;
    DLOG_string_data_t field;
    field.text = &title;
    field.options = &options;
    DLOG_name_owner(&field, "PART_ATTRIBUTES");
    std::string value;

    const auto offer_assembly = [&](auto*, auto*) {
        auto* dictionary = static_cast<PartAttributeDictionary*>(of_assembly.GetDictionary());
        dictionary->ForceLoadDictionary(true);
        if (!dictionary->IsInvalid()) options = {&of_assembly};
    };
    const auto has_title = [&](auto*, auto*) {
        if (title.empty()) mtErrorDialog(name, {"An attribute needs a title."});
        return !title.empty();
    };
    MT_items items;
    for (const auto& attribute : part->GetUserAttributes()) items.emplace_back(MT_LABEL, describe(attribute));
    items.emplace_back(DLOG_STRING_ITI, "Title", &field);
    items.emplace_back(MT_TEXT, "Value", &value);
    items.emplace_back(MT_BUTTON, "Whole Assembly", MT_on(MT_ACTIVATED, offer_assembly));
    items.push_back({MT_OK_CB, has_title});
    if (mtDialogExtended("Enter a title and a value", name, items) != MT_OK) return;

    const DictionaryID offered = (*options.begin())->GetDictionary()->GetDictionaryID();
    UNDO_change change(name);
    part->SetUserAttribute(AskAttributeTitle(offered, title).to_locale(), value);
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark()))  // expressions may follow it
        mtErrorDialog(name, {ERROR_decode(error)});
    else
        change.keep();
}

static const Command command{{.name = name,
                              .menu = "Edit",
                              .help = "Lists the work part's attributes and sets one.",
                              .obstacle = needs_work_part,
                              .run = edit_attributes}};
