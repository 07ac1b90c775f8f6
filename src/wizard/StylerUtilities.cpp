/*
 * Reads the attributes of an item node in a dialog's XML and decides whether its class names a
 * reusable block, which means a dialog definition file that can be found on disk. The class
 * methods pass the class name to the free functions, and these end in one search through the
 * directories. A separate helper turns text into a usable name.
 */
#include "qdutilsint/wizard/StylerUtilities.h"

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/qdopen.h"
#include "corebase/text_class.h"

namespace QDS::Styler {

using namespace pvtbl_qdxml;
static const char source[] = "StylerUtilities";

static bool is_named(const XERCES_DOM_node* node, std::string_view name) { return ask_name(node) == name; }

ReusableBlockUtility::ReusableBlockUtility(XERCES_DOM_node* item) : m_node(item) {
    ERROR_check(is_named(item, "item"), source, "tagName == PROPERTY_ITEM");
}

const char* ReusableBlockUtility::GetAttribute(const char* name) const { return ask_attribute(m_node, name); }
std::string ReusableBlockUtility::GetClassName() const { return GetAttribute("class"); }
bool ReusableBlockUtility::IsReusableBlock() const { return IsDlxfile(GetClassName()); }

UString ReusableBlockUtility::GetBlockName() const {
    // Starts at the grandparent but steps on before the first test, so only the siblings after it
    // are looked at.
    for (const XERCES_DOM_node* node = ask_parent(ask_parent(m_node)); (node = ask_next_sibling(node));)
        if (is_named(node, "Presentation")) return ask_attribute(node, "name");
    return "";
}

UString ReusableBlockUtility::GetDisplayBlockName() const {
    const UString name = GetBlockName();
    return name.empty() ? GetDlxFileNameWithoutExt() : name;
}

std::string ReusableBlockUtility::GetDlxFileNameWithoutExt() const {
    // Testing for a reusable block searches the disk, so it is done only when checking is switched
    // on.
    if (ERROR_ask_checking_level() > 0)
        ERROR_check(IsReusableBlock(), source, "IsDlxfile(UString(GetClassName().c_str()))");
    return CFI_remove_extension(GetClassName());
}

bool ReusableBlockUtility::IsFileExistInApplicationDirectories() const {
    bool found = false;
    SearchDlxFileInDirectories(GetClassName(), found);
    return found;
}

bool IsReusableBlock(const UString& name) { return IsDlxfile(name); }

bool IsDlxfile(const UString& name) {
    const bool is_valid = !CFI_merge_filespec("", name.to_locale(), CFI_dialog_definition).empty();
    // The type and form of the name are tested first, so an unsuitable name never causes a search.
    if (CFI_get_file_type(name.to_locale()) != CFI_dialog_definition || !is_valid) return false;
    bool found = false;
    SearchDlxFileInDirectories(name, found);
    return found;
}

// Looks in the default directory first and then in the application directories. Returns the full
// path, or an empty one with found set to false.
UString SearchDlxFileInDirectories(const UString& name, bool& found) {
    // Any directory and extension in the name are dropped; only the simple name is searched for.
    const std::string simple_name = CFI_split_filespec(name.to_locale()).name;
    if (const std::string directory = CFI_get_default_directory(); !directory.empty()) {
        const std::string file = CFI_merge_filespec(directory, simple_name, CFI_dialog_definition);
        // Zero means that the file is there.
        if (CFI_ask_file_exist(file) == 0) {
            found = true;
            ERROR_lprintf("Found the dialog definition %s\n", file.c_str());
            return file;
        }
        ERROR_lprintf("%s is not in %s; the user directories are searched\n", name.c_str(), directory.c_str());
    }
    const std::string file = QDOPEN_find_file("application", simple_name, CFI_dialog_definition);
    found = !file.empty();
    if (found) ERROR_lprintf("Found %s in an application directory: %s\n", name.c_str(), file.c_str());
    return file;
}

// Keeps letters, digits and underscores, and puts the filler before a leading digit: "3-way_a"
// becomes "Panelcraft3way_a". If nothing is left, the filler is the whole name.
std::string ConvertToNiceName(std::string name) {
    const char* const filler = "Panelcraft";
    std::string nice = !name.empty() && name[0] >= '0' && name[0] <= '9' ? filler : "";
    for (std::string_view rest = name; !rest.empty();) {
        // A character may take several bytes, so the text is cut by characters and then shortened
        // by the size of the piece.
        const std::string_view character = STR_cut(rest, rest.size(), 1);
        if (character == "_" || TEXT_isalnum(character)) nice += character;
        rest.remove_prefix(character.size());
    }
    return nice.empty() ? filler : nice;
}

}  // namespace QDS::Styler
