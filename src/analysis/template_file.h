// Analysis templates as XML. An entry of a palette holds one, or names the file that does:
//
//   <ObjectData class="Analysis Template">
//     <AnalysisTemplateData>           or <Filename>combs.xml</Filename>, where this element is the root
//       <Definition id="1" Name="Curve Curvature Analysis" AnalysisType="Curve Curvature Analysis" Checked="1" …/>
//     </AnalysisTemplateData>
//   </ObjectData>
//
// Each element in it is an entry, which stands for one analysis; the rest of its attributes are the settings of that
// kind (shapeops/ao_settings.h). Only those that are checked are applied.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "corebase/xml.h"

constexpr char AO_TMPLT_class[] = "Analysis Template";

struct AO_XML_template_s {
    std::unique_ptr<XERCES_DOM_ctx> document;  // of a file of its own; the nodes go with it
    std::string file;
    XERCES_DOM_node* root = nullptr;  // null: there is none, or it can't be read
    std::vector<XERCES_DOM_node*> entries{};
};

// ---- Reading. Relative names of files start from the folder, or else from the default directory ----
std::string AO_XML_ask_template_file(const XERCES_DOM_node* object_data);  // empty: it holds the template itself
AO_XML_template_s AO_XML_parse_template(const std::string& file);          // the log says why there is none
AO_XML_template_s AO_XML_ask_template(const XERCES_DOM_node* object_data, const std::string& folder = "");

// False: its own file can't be read, and the user has been told which.
bool AO_XML_check_file(const AO_XML_template_s& opened);

// Keys are the same in any letter case; of several the last one counts.
std::optional<std::string> AO_XML_ask_attribute(const XERCES_DOM_node* entry, const char* key);
std::optional<int> AO_XML_ask_number(const XERCES_DOM_node* entry, const char* key);
bool AO_XML_is_entry_checked(const XERCES_DOM_node* entry);
std::vector<XERCES_DOM_node*> AO_XML_ask_checked_entries(const AO_XML_template_s& of);
int AO_XML_ask_max_entry_id(const AO_XML_template_s& of);  // 0 without any
XERCES_DOM_node* AO_XML_find_entry(const AO_XML_template_s& in, int id);

// ---- Changing ----
struct AO_TMPLT_edit_data_s {  // the entry of a palette whose template is edited
    XERCES_DOM_ctx* palette;
    XERCES_DOM_node* entry;
    std::string folder;  // of the palette
};
AO_XML_template_s AO_XML_ask_edited_template(const AO_TMPLT_edit_data_s& edit);
void AO_XML_set_template_name(const AO_TMPLT_edit_data_s& edit, const std::string& name);
// These change a template's own file at once. Where it can't be written, it is as it was, and the user is told.
void AO_XML_set_entry_name(const AO_TMPLT_edit_data_s& edit, int id, const std::string& name);
void AO_XML_set_entry_checked(const AO_TMPLT_edit_data_s& edit, int id, bool checked);
void AO_XML_remove_entries(const AO_TMPLT_edit_data_s& edit, const std::vector<int>& ids);
struct AO_XML_new_entry_s {
    std::string kind;
    std::function<void(const std::function<void(const char* key, const std::string& value)>& set)> write_settings;
};
void AO_XML_add_entries(const AO_TMPLT_edit_data_s& edit, const std::vector<AO_XML_new_entry_s>& added);
