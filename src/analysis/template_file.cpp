#include "src/analysis/template_file.h"

#include <algorithm>
#include <climits>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/palettes/palette_file.h"
#include "shapeops/ao_rows.h"
#include "widgetry/dialogs/notice.h"

using namespace pvtbl_qdxml;
using Template = AO_XML_template_s;
constexpr char source[] = "ao_xml", root_name[] = "AnalysisTemplateData";

// ---- Finding ----
static std::vector<XERCES_DOM_node*> ask_elements(const XERCES_DOM_node* node) {
    std::vector<XERCES_DOM_node*> elements;
    for (XERCES_DOM_node* child = ask_first_child(node); child; child = ask_next_sibling(child))
        if (ask_type(child) == element) elements.push_back(child);
    return elements;
}

std::string AO_XML_ask_template_file(const XERCES_DOM_node* data) {
    if (ask_attribute(data, "class") != std::string_view(AO_TMPLT_class)) return "";
    const XERCES_DOM_node* name = ask_first_child(data);
    if (ask_name(name) != std::string_view("Filename") || ask_type(ask_first_child(name)) != text) return "";
    return ask_value(ask_first_child(name));
}

static void parse(const std::string& file, Template* into) {
    if (file.empty()) ERROR_raise(1, source, __LINE__, "Invalid MSAO data file name");
    if (parse_file(into->document.get(), file)) ERROR_raise(2, source, __LINE__, "Failed in parsing the template");
    XERCES_DOM_node* root = ask_root(into->document.get());
    if (ask_name(root) != std::string_view(root_name))
        ERROR_raise(1, source, __LINE__, " Invalid XML file, valid root element not found");
    into->root = root;
    into->entries = ask_elements(root);
}
Template AO_XML_parse_template(const std::string& file) {
    Template read{std::make_unique<XERCES_DOM_ctx>(), file};
    ERROR_catch(source, [&] {
        parse(file, &read);
        return 0;
    });
    return read;
}

Template AO_XML_ask_template(const XERCES_DOM_node* data, const std::string& folder) {
    const std::string file = AO_XML_ask_template_file(data);
    if (!file.empty()) return AO_XML_parse_template(folder.empty() ? file : CFI_merge_filespec(folder, file));
    Template found;
    for (XERCES_DOM_node* child : ask_elements(data))
        if (ask_name(child) == std::string_view(root_name)) found.root = child;
    found.entries = ask_elements(found.root);
    return found;
}

bool AO_XML_check_file(const Template& opened) {
    if (opened.root || opened.file.empty()) return true;
    MT_notice(MT_error_notice, nat110(AO_TMPLT_class),
              {opened.file, nat110("The template's file is missing or can't be read.")});
    return false;
}

// ---- Entries ----
std::optional<std::string> AO_XML_ask_attribute(const XERCES_DOM_node* entry, const char* key) {
    const char* value = find_attribute(entry, key);
    return value ? std::optional<std::string>(value) : std::nullopt;
}
std::optional<int> AO_XML_ask_number(const XERCES_DOM_node* entry, const char* key) {
    const char* value = find_attribute(entry, key);
    std::string_view text = value ? value : "";
    int number = 0;
    return AO_parse(text, &number) ? std::optional(number) : std::nullopt;
}
bool AO_XML_is_entry_checked(const XERCES_DOM_node* entry) { return AO_XML_ask_number(entry, "Checked") == 1; }

std::vector<XERCES_DOM_node*> AO_XML_ask_checked_entries(const Template& of) {
    std::vector<XERCES_DOM_node*> checked;
    std::ranges::copy_if(of.entries, back_inserter(checked), AO_XML_is_entry_checked);
    return checked;
}
int AO_XML_ask_max_entry_id(const Template& of) {
    int most = 0;
    for (const XERCES_DOM_node* entry : of.entries) most = std::max(most, AO_XML_ask_number(entry, "id").value_or(0));
    return most;
}
XERCES_DOM_node* AO_XML_find_entry(const Template& in, int id) {
    const auto found = std::ranges::find_if(
        in.entries, [=](const XERCES_DOM_node* entry) { return AO_XML_ask_number(entry, "id") == id; });
    return found == in.entries.end() ? nullptr : *found;
}

// ---- Changing ----
Template AO_XML_ask_edited_template(const AO_TMPLT_edit_data_s& edit) {
    const std::string root = ask_attribute(edit.entry, "pathRoot");
    return AO_XML_ask_template(PAL_ask_entry_object_data(edit.entry), root.empty() ? edit.folder : root);
}

void AO_XML_set_template_name(const AO_TMPLT_edit_data_s& edit, const std::string& name) {
    set_attribute(PAL_ask_entry_presentation(edit.entry), "name", name.c_str());
}

// The change gets the document that the template's nodes belong to.
static void change(const AO_TMPLT_edit_data_s& edit, const std::function<void(Template&, XERCES_DOM_ctx*)>& change) {
    Template edited = AO_XML_ask_edited_template(edit);
    std::optional<CFI_turn> turn;
    if (edited.document) {
        turn.emplace(edited.file);  // other sessions change it, too
        edited = AO_XML_ask_edited_template(edit);
    }
    if (!AO_XML_check_file(edited) || !edited.root) return;
    change(edited, edited.document ? edited.document.get() : edit.palette);
    if (!edited.document) return;
    const int error = CFI_is_protected(edited.file) ? CFI_no_access : write_file(edited.document.get(), edited.file);
    turn.reset();
    if (error) MT_notice(MT_error_notice, nat110(AO_TMPLT_class), {edited.file, ERROR_decode(error)});
}

static void set(const AO_TMPLT_edit_data_s& edit, int id, const char* key, const std::string& value) {
    change(edit, [&](const Template& in, auto*) {
        if (XERCES_DOM_node* entry = AO_XML_find_entry(in, id)) set_attribute(entry, key, value.c_str());
    });
}
void AO_XML_set_entry_name(const AO_TMPLT_edit_data_s& edit, int id, const std::string& name) {
    set(edit, id, "Name", name);
}
void AO_XML_set_entry_checked(const AO_TMPLT_edit_data_s& edit, int id, bool checked) {
    set(edit, id, "Checked", checked ? "1" : "0");
}

void AO_XML_remove_entries(const AO_TMPLT_edit_data_s& edit, const std::vector<int>& ids) {
    change(edit, [&](const Template& in, XERCES_DOM_ctx* document) {
        for (const int id : ids)
            if (XERCES_DOM_node* entry = AO_XML_find_entry(in, id)) remove_node(document, entry);
    });
}

static int ask_next_id(const Template& in) {
    const int most = AO_XML_ask_max_entry_id(in);
    int next = most < INT_MAX ? most + 1 : 1;
    while (AO_XML_find_entry(in, next)) ++next;
    return next;
}

void AO_XML_add_entries(const AO_TMPLT_edit_data_s& edit, const std::vector<AO_XML_new_entry_s>& added) {
    change(edit, [&](Template& to, XERCES_DOM_ctx* document) {
        for (const auto& [kind, write_settings] : added) {
            XERCES_DOM_node* entry = create_element(document, "Definition");
            set_attribute(entry, "id", ask_next_id(to));
            set_attribute(entry, "Name", kind.c_str());
            set_attribute(entry, "AnalysisType", kind.c_str());
            set_attribute(entry, "Checked", "1");
            write_settings(
                [&](const char* key, const std::string& value) { set_attribute(entry, key, value.c_str()); });
            append_child(to.root, entry);
            to.entries.push_back(entry);
        }
    });
}
