// Sets the user attributes of the work part and of its objects; titles are completed while the user types.
#include "application/autocomplete/attribute_text.h"
#include "application/command.h"
#include "application/expressions/changes.h"
#include "corebase/numbers.h"
#include "modelstore/displayable.h"
#include "qdutilsint/autocomplete/attribute_dictionaries.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_entry.h"
#include "widgetry/selection/sel_command.h"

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
    void show_known(DLG_cb_data_s* dialog);  // the type and the value that this title has now

private:
    std::string list_attributes() const;  // of the latest owner
    bool store();
    bool refuse(const std::string& reason) const;
    DictionaryID ask_dictionary() const { return (*m_offered.begin())->GetDictionary()->GetDictionaryID(); }

    const char* const m_name;
    AutocompleteOption m_titles;
    AutocompleteOptions m_offered;
    TEXT_s m_title;
    DLOG_string_data_t m_field;
    MT_entry<Kind> m_kind;
    MT_entry<std::string> m_value;
};
}  // namespace

// ---- Values as texts ----
template <class Number> static std::optional<Attr::Value> read_number(const std::string& text) {
    const std::optional<Number> number = STR_read_number<Number>(text);
    return number ? std::optional<Attr::Value>(*number) : std::nullopt;
}
static std::optional<Attr::Value> read(Kind kind, const std::string& text) {
    if (kind == text_kind) return text;
    if (kind == integer_kind) return read_number<int>(text);
    if (kind == number_kind) return read_number<double>(text);
    for (const bool truth : {false, true})
        if (STR_compare_i(text, write_attribute(truth)) == 0) return truth;
    return {};
}

// ---- The dialog ----
std::string AttributesDialog::list_attributes() const {
    std::string list;
    const std::vector<tag_t> owners = ask_owners();
    if (const Attr::Owner* owner = owners.empty() ? nullptr : RM_ask_attributed(owners.back()))
        for (const auto& [title, value] : owner->GetUserAttributes())
            list += (list.empty() ? "" : "\n") + title + " = " + write_attribute(value);
    return list;
}

static Kind ask_usual_kind(DictionaryID dictionary, const QDS::UString& title) {
    constexpr Attr::Type types[] = {Attr::StringType, Attr::IntegerType, Attr::RealType, Attr::BooleanType};
    const auto* type = std::ranges::find(types, AskAttributeDataType(dictionary, title));
    return type == std::end(types) ? text_kind : static_cast<Kind>(type - types);
}

void AttributesDialog::show_known(DLG_cb_data_s* dialog) {
    const QDS::UString title = AskAttributeTitle(ask_dictionary(), m_title);
    std::optional<Attr::Value> known;  // of the latest that has one
    for (const tag_t owner : ask_owners())
        if (const auto value = Attr::GetUserAttribute(owner, title.to_locale())) known = value;
    m_kind.show(known ? static_cast<Kind>(known->index()) : ask_usual_kind(ask_dictionary(), title));
    m_value.show(known ? write_attribute(*known) : "");
    MT_show_values(dialog);
}

bool AttributesDialog::refuse(const std::string& reason) const {
    mtErrorDialog(m_name, {reason});
    return false;
}

// A value goes to all, a type alone to those that have a value. A title alone is a new attribute, if nobody has it.
bool AttributesDialog::store() {
    const std::vector<tag_t> owners = ask_owners();
    if (owners.empty()) return refuse("Select objects first.");
    if (m_title.empty()) return refuse("An attribute needs a title.");
    const std::string title = AskAttributeTitle(ask_dictionary(), m_title).to_locale();
    const auto ask_own = [&title](tag_t owner) { return Attr::GetUserAttribute(owner, title); };
    const bool is_new = std::ranges::none_of(owners, [&](tag_t owner) { return ask_own(owner).has_value(); });

    std::vector<std::pair<tag_t, Attr::Value>> changes;
    for (const tag_t owner : owners) {
        const std::optional<Attr::Value> own = ask_own(owner);
        if (!m_value.is_entered && !is_new && !(own && m_kind.is_entered)) continue;
        const std::string text = m_value.instead_of(own ? write_attribute(*own) : "");
        const Kind kind = m_kind.instead_of(own ? static_cast<Kind>(own->index()) : m_kind.value);
        std::optional<Attr::Value> value = read(kind, text);
        if (!value) value = read(m_kind.value, text);  // its own type can't have it, but the one that is shown
        if (!value) return refuse('"' + text + "\" is no value of the type " + kinds[m_kind.value] + '.');
        changes.emplace_back(owner, *value);
    }
    return change_expressions(m_name, [&] {  // since some may follow it
        for (const auto& [owner, value] : changes) PART_ask_shown<Attr::Owner>(owner)->SetUserAttribute(title, value);
        return 0;
    });
}

MT_items AttributesDialog::make_fields() {
    return {{MT_LABEL, MT_text_of([this] { return list_attributes(); }),
             MT_shown_if([this] { return !list_attributes().empty(); })},
            {DLOG_STRING_ITI, "Title", &m_field,
             MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { show_known(dialog); })},
            {MT_OPTION_MENU, "Type", &m_kind.value, kinds, m_kind.note()},
            {MT_TEXT, "Value", &m_value.value, m_value.note()},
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
