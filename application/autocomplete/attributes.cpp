// Sets the user attributes of the work part and of its objects; titles are completed while the user types.
#include "application/command.h"
#include "application/expressions/changes.h"
#include "corebase/numbers.h"
#include "modelstore/displayable.h"
#include "modelstore/formula.h"
#include "qdutilsint/autocomplete/attribute_dictionaries.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "widgetry/message.h"
#include "widgetry/sel_command.h"

using namespace QDS::GatewayUI::Autocomplete;
namespace Attr = QDS::Attr;

namespace {
enum Kind { text_kind, integer_kind, number_kind, truth_kind };  // in the order of Attr::Value
const MT_rows kinds{"String", "Integer", "Number", "Boolean"};

class AttributesDialog {
public:
    AttributesDialog(const char* name, const char* identifier, DictionaryID dictionary)
        : m_name(name), m_titles(dictionary, false) {
        offer(&m_titles);
        m_field.text = &m_title;
        m_field.options = &m_offered;
        DLOG_name_owner(&m_field, identifier);
    }
    MT_items make_fields();
    void run(const char* cue, const MT_items& items) { mtDialogExtended(cue, m_name, items); }

protected:
    virtual std::vector<tag_t> ask_owners() const = 0;
    void offer(AutocompleteOption* titles) { m_offered = {titles}; }
    void show_known(DLG_cb_data_s* dialog);  // what the attribute of this title is now

private:
    const Attr::Owner* ask_shown_owner() const;  // the latest; null where there is none
    std::string list_attributes() const;
    bool store();
    bool refuse(const std::string& reason) const;
    DictionaryID ask_dictionary() const { return (*m_offered.begin())->GetDictionary()->GetDictionaryID(); }

    const char* const m_name;
    AutocompleteOption m_titles;
    AutocompleteOptions m_offered;
    TEXT_s m_title;
    DLOG_string_data_t m_field;
    Kind m_kind = text_kind;
    std::string m_value, m_known_value;  // as typed; and as the attribute of this title has it
};
}  // namespace

// ---- Values as texts ----
static std::string write(const Attr::Value& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* truth = std::get_if<bool>(&value)) return QDS::Formula::to_formula(*truth);
    if (const auto* whole = std::get_if<int>(&value)) return std::to_string(*whole);
    return QDS::Formula::to_formula(QDS::Formula::Number{std::get<double>(value)});
}

template <class Number> static std::optional<Attr::Value> read_number(const std::string& text) {
    const std::optional<Number> number = STR_read_number<Number>(text);
    return number ? std::optional<Attr::Value>(*number) : std::nullopt;
}
static std::optional<Attr::Value> read(Kind kind, const std::string& text) {
    if (kind == text_kind) return text;
    if (kind == integer_kind) return read_number<int>(text);
    if (kind == number_kind) return read_number<double>(text);
    for (const bool truth : {false, true})
        if (STR_compare_i(text, write(truth)) == 0) return truth;
    return {};
}

// ---- The dialog ----
const Attr::Owner* AttributesDialog::ask_shown_owner() const {
    const std::vector<tag_t> owners = ask_owners();
    return owners.empty() ? nullptr : RM_ask_attributed(owners.back());
}

std::string AttributesDialog::list_attributes() const {
    std::string list;
    if (const Attr::Owner* owner = ask_shown_owner())
        for (const auto& [title, value] : owner->GetUserAttributes())
            list += (list.empty() ? "" : "\n") + title + " = " + write(value);
    return list;
}

// A value that the user has typed already stays.
void AttributesDialog::show_known(DLG_cb_data_s* dialog) {
    const QDS::UString title = AskAttributeTitle(ask_dictionary(), m_title);
    const Attr::Owner* owner = ask_shown_owner();
    const std::optional<Attr::Value> known = owner ? owner->GetUserAttribute(title.to_locale()) : std::nullopt;
    constexpr Attr::Type types[] = {Attr::StringType, Attr::IntegerType, Attr::RealType, Attr::BooleanType};
    const auto* type = std::ranges::find(types, AskAttributeDataType(ask_dictionary(), title));
    if (known)
        m_kind = static_cast<Kind>(known->index());
    else if (type != std::end(types))
        m_kind = static_cast<Kind>(type - types);
    const std::string value = known ? write(*known) : "";
    if (m_value == std::exchange(m_known_value, value)) m_value = value;
    MT_show_values(dialog);
}

bool AttributesDialog::refuse(const std::string& reason) const {
    mtErrorDialog(m_name, {reason});
    return false;
}

bool AttributesDialog::store() {
    if (ask_owners().empty()) return refuse("Select objects first.");
    if (m_title.empty()) return refuse("An attribute needs a title.");
    const std::optional<Attr::Value> value = read(m_kind, m_value);
    if (!value) return refuse('"' + m_value + "\" is no value of the type " + kinds[m_kind] + '.');

    const std::string title = AskAttributeTitle(ask_dictionary(), m_title).to_locale();
    return change_expressions(m_name, [&] {  // since some may follow it
        for (const tag_t owner : ask_owners()) PART_ask_shown<Attr::Owner>(owner)->SetUserAttribute(title, *value);
        return 0;
    });
}

MT_items AttributesDialog::make_fields() {
    return {{MT_LABEL, MT_text_of([this] { return list_attributes(); }),
             MT_shown_if([this] { return !list_attributes().empty(); })},
            {DLOG_STRING_ITI, "Title", &m_field,
             MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { show_known(dialog); })},
            {MT_OPTION_MENU, "Type", &m_kind, kinds},
            {MT_TEXT, "Value", &m_value},
            {MT_OK_CB, [this](auto*, auto*) { return store(); }}};
}

// ---- Of the part ----
namespace {
class PartAttributes final : public AttributesDialog {
public:
    PartAttributes() : AttributesDialog("Part Attributes", "PART_ATTRIBUTES", WORK_PART_ATTRIBUTE) {}
    void run() {
        MT_items items = make_fields();
        items.emplace_back(MT_BUTTON, "Whole Assembly", MT_on(MT_ACTIVATED, [this](auto*, auto*) { offer_all(); }));
        AttributesDialog::run("Enter a title and a value", items);
    }

private:
    void offer_all() {
        auto* all = static_cast<PartAttributeDictionary*>(m_of_assembly.GetDictionary());
        all->ForceLoadDictionary(true);
        if (!all->IsInvalid()) offer(&m_of_assembly);
    }
    std::vector<tag_t> ask_owners() const override { return {CONTEXT_ask_work_part()}; }
    AutocompleteOption m_of_assembly{PART_ATTRIBUTE, false};
};

// ---- Of objects ----
class ObjectAttributes final : public AttributesDialog {
public:
    ObjectAttributes() : AttributesDialog("Object Attributes", "OBJECT_ATTRIBUTES", OBJECT_ATTRIBUTE) {
        SEL_enable_all_std_types(&m_objects.filter);
        SEL_enable_all_faces(&m_objects.filter);
        SEL_enable_all_edges(&m_objects.filter);
        m_objects.scope = SEL_SCOPE_WORK_PART;
        m_objects.callback = [this](DLG_cb_data_s* dialog, auto*) { show_known(dialog); };
    }
    ~ObjectAttributes() { SEL_free_list(&m_objects.selected); }
    void run() {
        MT_items items{{MT_SELECTION, "Objects", &m_objects}, SEL_start_with_preselected(&m_objects)};
        std::ranges::move(make_fields(), back_inserter(items));
        AttributesDialog::run("Select objects, and enter a title and a value", items);
    }

private:
    std::vector<tag_t> ask_owners() const override { return SEL_ask_tags_in_list(&m_objects.selected); }
    QDUI_selection_s m_objects;
};
}  // namespace

// The dictionaries hear of new attributes only: not of undo, nor of another displayed part.
template <class Dialog> static void edit_attributes() {
    for (const DictionaryID id : {WORK_PART_ATTRIBUTE, PART_ATTRIBUTE, OBJECT_ATTRIBUTE})
        SetDictionaryInvalid(id, true);
    Dialog().run();
}

static const Command commands[] = {Command{{.name = "Part Attributes",
                                            .menu = "Edit",
                                            .help = "Lists the work part's attributes and sets one.",
                                            .obstacle = needs_work_part,
                                            .run = edit_attributes<PartAttributes>}},
                                   Command{{.name = "Object Attributes",
                                            .menu = "Edit",
                                            .help = "Lists the attributes of objects and sets one.",
                                            .obstacle = needs_work_part,
                                            .run = edit_attributes<ObjectAttributes>}}};
