// The dialog "Edit Analysis Template": analyses of the displayed part go into a template, whose entries get names, are
// switched on and off, or go.
#include <algorithm>
#include <map>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "modelstore/part_file.h"
#include "qdutilsint/nav/qdtl_listbox_app.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/analysis/template_entry.h"
#include "src/analysis/template_file.h"
#include "src/analysis/template_kinds.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

using QDS::AO, QDS::UString;
using List = QDS::QDTL_LISTBOX_app;

// ---- What is listed ----
// Of those that are called the same, the second is the first with a number.
static std::string tell_apart(const std::string& name, std::map<std::string, int>* named) {
    const int earlier = (*named)[name]++;
    return earlier ? UString::format("%s %s%d%s", name, "(", earlier, ")").to_locale() : name;
}

namespace {
struct Listed {
    std::string name;
    int key;  // the tag of an analysis, the id of a template's entry
    bool is_checked = false;
};
}  // namespace

static std::vector<Listed> AO_TMPLT_list_work_part_objects() {
    std::vector<Listed> list;
    const tag_t displayed = CONTEXT_ask_root_part(), work = CONTEXT_ask_work_part();
    if (!displayed || !PART_is_part_fully_loaded(displayed)) return list;
    std::map<std::string, int> named;
    std::vector<AO*> analyses = AO_ask_analyses_of_part(displayed);
    if (work != displayed) std::ranges::copy(AO_ask_analyses_of_part(work), std::back_inserter(analyses));
    for (const AO_TMPLT_kind_s& kind : AO_TMPLT_ask_kinds())
        for (const AO* analysis : analyses) {
            if (analysis->GetKind() != kind.kind) continue;
            const std::string& own = analysis->GetName();
            list.push_back(
                {tell_apart(nat110(analysis->GetKindName()), &named) + (own.empty() ? "" : " ''" + own + "''"),
                 static_cast<int>(analysis->tag())});
        }
    return list;
}

static std::vector<Listed> AO_XML_list_entries(const AO_XML_template_s& of) {
    std::vector<Listed> list;
    std::map<std::string, int> named;
    for (const XERCES_DOM_node* entry : of.entries) {
        if (!AO_TMPLT_find_kind(entry)) continue;
        const auto name = AO_XML_ask_attribute(entry, "Name");
        const auto id = AO_XML_ask_number(entry, "id");
        const bool is_whole = name && id;
        list.push_back({tell_apart(is_whole ? *name : "Grid Analysis", &named), is_whole ? *id : 0,
                        AO_XML_is_entry_checked(entry)});
    }
    return list;
}

// ---- The dialog ----
namespace {

class EditTemplate {
public:
    explicit EditTemplate(AO_TMPLT_edit_data_s edit)
        : m_edit(std::move(edit)), m_former_name(ask_name()), m_name(m_former_name) {}
    void run() { mtDialogExtended("", nat110("Edit Analysis Template"), make_items()); }

private:
    std::string ask_name() const {
        return pvtbl_qdxml::ask_attribute(PAL_ask_entry_presentation(m_edit.entry), "name");
    }
    MT_items make_items();
    void fill(DLG_cb_data_s* dialog);
    void fill_content();
    void on_object(const Listed& object, int event);
    void on_entry(const Listed& entry, int event);
    void add_to_template();
    void remove_from_template();

    const AO_TMPLT_edit_data_s m_edit;
    const std::string m_former_name;
    std::string m_name;
    int m_object_tree = 0, m_content_tree = 0;  // their items' numbers
    List* m_content_list = nullptr;
    // Row n stands for the n-th, from 1 on.
    std::vector<Listed> m_objects, m_content;
    std::vector<int> m_checked_objects, m_selected_entries;  // by their keys
};

}  // namespace

static void add_or_remove(std::vector<int>* keys, int key, bool is_in) {
    std::erase(*keys, key);
    if (is_in) keys->push_back(key);
}

void EditTemplate::on_object(const Listed& object, int event) {
    if (event == QDTL_LISTBOX_checked || event == QDTL_LISTBOX_unchecked)
        add_or_remove(&m_checked_objects, object.key, event == QDTL_LISTBOX_checked);
}
void EditTemplate::on_entry(const Listed& entry, int event) {
    if (event == QDTL_LISTBOX_selected || event == QDTL_LISTBOX_deselected)
        add_or_remove(&m_selected_entries, entry.key, event == QDTL_LISTBOX_selected);
    if (event == QDTL_LISTBOX_checked || event == QDTL_LISTBOX_unchecked)
        AO_XML_set_entry_checked(m_edit, entry.key, event == QDTL_LISTBOX_checked);
}

static void fill_list(List* list, const std::vector<Listed>& rows) {
    unsigned row = 0;
    for (const Listed& listed : rows) {
        list->add_node(++row, listed.name.c_str(), 0);
        list->set_node_checked(row, listed.is_checked ? TL_checked : TL_unchecked);
    }
}

void EditTemplate::fill_content() {
    m_selected_entries.clear();
    m_content_list->clear();
    m_content = AO_XML_list_entries(AO_XML_ask_edited_template(m_edit));
    fill_list(m_content_list, m_content);
}

void EditTemplate::fill(DLG_cb_data_s* dialog) {
    QDTL_LISTBOX_options_s options;
    options.which = QDTL_LISTBOX_with_notify;
    options.notify_cb = [](List*, unsigned row, int event, void* self) {
        auto* dialog = static_cast<EditTemplate*>(self);
        dialog->on_object(dialog->m_objects.at(row - 1), event);
    };
    List* objects = QDS::QDTL_LISTBOX_appFactory::Create(
        MT_ask_tree_control(dialog, m_object_tree), nat110("Analysis Objects in Work Part"), &options, dialog, this);
    m_objects = AO_TMPLT_list_work_part_objects();
    fill_list(objects, m_objects);

    options.which |= QDTL_LISTBOX_with_editing;
    options.notify_cb = [](List*, unsigned row, int event, void* self) {
        auto* dialog = static_cast<EditTemplate*>(self);
        dialog->on_entry(dialog->m_content.at(row - 1), event);
    };
    options.end_edit_cb = [](List*, unsigned row, int, const char* name, void* self) {
        const auto* dialog = static_cast<EditTemplate*>(self);
        AO_XML_set_entry_name(dialog->m_edit, dialog->m_content.at(row - 1).key, name);
        return true;
    };
    m_content_list = QDS::QDTL_LISTBOX_appFactory::Create(MT_ask_tree_control(dialog, m_content_tree),
                                                          nat110("Template Content"), &options, dialog, this);
    fill_content();
}

void EditTemplate::add_to_template() {
    std::vector<AO_XML_new_entry_s> added;
    for (const int tag : m_checked_objects) {
        const auto* analysis = TAG_ask<AO>(tag);
        const AO_TMPLT_kind_s* kind = analysis ? AO_TMPLT_find_kind(analysis->GetKind()) : nullptr;
        if (kind) added.push_back({analysis->GetKindName(), [=](const auto& set) { kind->write(*analysis, set); }});
    }
    AO_XML_add_entries(m_edit, added);
    fill_content();
}
void EditTemplate::remove_from_template() {
    AO_XML_remove_entries(m_edit, m_selected_entries);
    fill_content();
}

MT_items EditTemplate::make_items() {
    const auto rename = [this](auto*, auto*) {
        if (!m_name.empty()) AO_XML_set_template_name(m_edit, m_name);  // the palette names the entry by it
    };
    const auto take_name_back = [this](auto*, auto*) {
        if (!m_former_name.empty()) AO_XML_set_template_name(m_edit, m_former_name);
    };
    MT_items items{{MT_TEXT, nat110("Template Name"), &m_name, MT_on(MT_CHANGED, rename)}};
    m_object_tree = static_cast<int>(items.size());
    items.push_back({MT_TREE});
    items.push_back({MT_BUTTON, nat110("Add to template"), MT_enabled_if{[this] { return !m_checked_objects.empty(); }},
                     MT_on(MT_ACTIVATED, [this](auto*, auto*) { add_to_template(); })});
    items.back().bitmap = "arrowright";
    items.push_back({MT_BUTTON, nat110("Remove from template"),
                     MT_enabled_if{[this] { return !m_selected_entries.empty(); }},
                     MT_on(MT_ACTIVATED, [this](auto*, auto*) { remove_from_template(); })});
    items.back().bitmap = "delete";
    m_content_tree = static_cast<int>(items.size());
    items.insert(items.end(), {{MT_TREE},
                               {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { fill(dialog); }},
                               {MT_CANCEL_CB, take_name_back}});
    return items;
}

bool AO_TMPLT_edit_template(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) {
    for (const int state : {AO_TMPLT_special, AO_TMPLT_special_to_edit, AO_TMPLT_other_special})
        if (smUI_is_in(state)) return false;
    const QDUI_special special;
    ERROR_catch("ao_tmplt_edit", [&] {
        const AO_TMPLT_edit_data_s edit{palette, entry, folder ? folder : ""};
        AO_XML_check_file(AO_XML_ask_edited_template(edit));
        EditTemplate(edit).run();
        return 0;
    });
    return true;
}
