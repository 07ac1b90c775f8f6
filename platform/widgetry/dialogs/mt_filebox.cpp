/*
 * Asks for file names in a dialog whose items point straight at the members of a FileBox. Both
 * entry functions build one, run it and read the chosen names only after MT_OK. The file type sets
 * the wildcards, the filter decides which folder is listed, and a pick from the list either enters
 * a folder or fills in the name. Accepting completes each name before it is checked. Boxes can
 * nest, so a static pointer holds the innermost one for callbacks that ask about its type.
 */
#include "widgetry/dialogs/mt_filebox.h"

#include <fnmatch.h>

#include <algorithm>
#include <cctype>
#include <sstream>
#include <utility>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "widgetry/dialogs/mt_internal.h"
#include "widgetry/dialogs/replace_file.h"

namespace {

// Blanks around a piece are dropped and empty pieces left out: "a.prt ;; b.prt" gives "a.prt" and
// "b.prt", and a blank text gives nothing.
std::vector<std::string> split_at_semicolons(const std::string& text) {
    std::vector<std::string> pieces;
    std::istringstream stream(text);
    for (std::string piece; std::getline(stream >> std::ws, piece, ';');)
        if (!piece.empty()) pieces.push_back(piece.substr(0, piece.find_last_not_of(' ') + 1));
    return pieces;
}

// The folders, with a delimiter at their end, and the files that fit one of the patterns.
MT_rows list_files(const std::string& filter) {
    const auto [directory, wildcards] = CFI_split_filespec(filter);
    const std::vector<std::string> patterns = split_at_semicolons(wildcards);
    MT_rows rows;
    std::error_code error;  // a folder that can't be read shows nothing
    for (std::filesystem::directory_iterator entry(CFI_ask_path(directory.empty() ? "." : directory), error), end;
         entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        // fnmatch answers 0 for a match, hence the negation.
        const auto fits = [&](const std::string& pattern) {
            return !fnmatch(pattern.c_str(), name.c_str(), FNM_CASEFOLD);
        };
        if (name.starts_with('.')) continue;
        // Folders skip the patterns, or the user could not reach files below them.
        if (entry->is_directory(error))
            rows.push_back(name + '/');
        else if (patterns.empty() || std::ranges::any_of(patterns, fits))
            rows.push_back(name);
    }
    std::ranges::sort(rows);
    return rows;
}

// With "/a/b" as the default directory, "/a/b/parts" becomes "parts/" and "/a/b" itself becomes
// empty. The delimiter on both sides keeps "/a/bc" from counting as a folder inside it.
std::string shorten(const std::string& directory) {  // as seen from the default directory
    const std::string home = CFI_append_delimiter(CFI_get_default_directory());
    return CFI_append_delimiter(directory).starts_with(home) ? CFI_append_delimiter(directory).substr(home.size())
                                                             : directory;
}

// As a component, the caller's items are numbered on their own.
struct ExtraItems final : MT_component_s {
    using Value = MT_items;
    const MT_items* given;
    explicit ExtraItems(Value* items) : given(items) {}
    MT_items items() override { return *given; }
};

// Must stay in place while it runs: the items hold the addresses of its members, and the methods
// find an item's number by such an address. Each box remembers the one it was opened over and puts
// it back in front when destroyed, so boxes have to end in reverse order.
class FileBox {
public:
    FileBox(BUI_file_dialog_attr_s attributes, std::vector<MT_fsb_filter_s> filters, MT_filebox_purpose_e purpose)
        : m_attributes(std::move(attributes)),
          m_filters(std::move(filters)),
          m_purpose(purpose),
          m_outer(std::exchange(front, this)) {}
    FileBox(const FileBox&) = delete;
    ~FileBox() { front = m_outer; }

    void start_with_type(int file_type);
    std::string ask_wildcards() const;
    int run(const std::string& filter, const std::string& name);
    const std::vector<std::string>& ask_chosen() const { return m_chosen; }
    MT_fsb_data_s ask_data() const;
    static inline FileBox* front = nullptr;

private:
    static constexpr int no_file = -1;

    std::string ask_directory() const { return CFI_split_filespec(m_filter).directory; }
    std::string complete(const std::string& name) const;
    void show_files(DLG_cb_data_s* box);
    bool enter_folder(DLG_cb_data_s* box, const std::string& name);
    void change_type(DLG_cb_data_s* box);
    void take_file(DLG_cb_data_s* box);
    void show_tools(DLG_cb_data_s* box) const;
    bool accept(DLG_cb_data_s* box);

    BUI_file_dialog_attr_s m_attributes;
    const std::vector<MT_fsb_filter_s> m_filters;
    const MT_filebox_purpose_e m_purpose;
    FileBox* const m_outer;
    int m_type_row = 0, m_file_row = no_file;
    std::string m_filter, m_name;
    std::vector<std::string> m_chosen;
};

// The first filter that has the type wins. One without types fits only MT_any_file_type, and when
// none fits the first row stays chosen.
void FileBox::start_with_type(int file_type) {
    const auto has_it = [&](const MT_fsb_filter_s& filter) {
        return filter.types.empty() ? file_type == MT_any_file_type : std::ranges::count(filter.types, file_type) > 0;
    };
    if (const auto found = std::ranges::find_if(m_filters, has_it); found != m_filters.end())
        m_type_row = static_cast<int>(found - m_filters.begin());
}

// The row indexes the filters unchecked, so a box needs at least one filter, even if that has no
// types.
MT_fsb_data_s FileBox::ask_data() const {
    const std::vector<int>& types = m_filters[m_type_row].types;
    return {types.size() == 1 ? types[0] : 0, types};
}

// One wildcard per type, joined with ";" so that list_files can split them again. A filter without
// types gives "*".
std::string FileBox::ask_wildcards() const {
    std::string wildcards;
    for (const int type : ask_data().file_types)
        wildcards += CFI_merge_wildcard("", wildcards.empty() ? "*" : ";*", type);
    return wildcards.empty() ? "*" : wildcards;
}

// Empty for what can be no file's name. Of the filter's extensions, one with which the file exists is preferred.
std::string FileBox::complete(const std::string& name) const {
    if (CFI_split_filespec(name).name.empty()) return "";
    const std::string plain = CFI_merge_filespec(ask_directory(), name);
    const std::vector<int> types = ask_data().file_types;
    // What remains after the name without its extension, point included: ".prt" for "plate.prt",
    // empty for "plate".
    const std::string extension = name.substr(CFI_remove_extension(name).size());
    // An extension of a known type is kept even if the filter doesn't have it.
    if (types.empty() || (!extension.empty() && CFI_get_file_type(name))) return plain;

    const auto with = [&](int type) { return CFI_merge_filespec(ask_directory(), name, type); };
    // Tried in the filter's order, so its first type wins when the name exists with several.
    const auto existing = std::ranges::find_if(types, [&](int type) { return CFI_ask_file_exist(with(type)) == 0; });
    if (existing != types.end()) return with(*existing);
    // "plate 1.5" has a point, but no extension, unless a file is called so.
    const bool is_revision = extension.size() > 1 && std::isdigit(static_cast<unsigned char>(extension[1]));
    // Looked up for reading only. For writing, "plate 1.5" gets the filter's first extension even
    // if a file of exactly that name exists.
    const bool is_there = m_purpose == MT_for_reading && CFI_ask_file_exist(plain) == 0;
    return extension.empty() || (is_revision && !is_there) ? with(types[0]) : plain;
}

// Lists the folder of the current filter. The old row number means nothing among the new rows, so
// the selection is cleared after they are set, and an empty list is hidden.
void FileBox::show_files(DLG_cb_data_s* box) {
    const MT_rows files = list_files(m_filter);
    const int list = MT_find_item(box, &m_file_row);
    mtSetItemValue(box, MT_find_item(box, &m_filter), nullptr);
    mtChangeItemRows(box, list, files);
    mtSetItemValue(box, list, &no_file);
    mtChangeItemVisibility(box, list, !files.empty());
}

bool FileBox::enter_folder(DLG_cb_data_s* box, const std::string& name) {
    const std::string folder = CFI_merge_filespec(ask_directory(), name);
    if (name.empty() || CFI_ask_directory_exist(folder) != 0) return false;
    m_filter = CFI_append_delimiter(folder) + CFI_split_filespec(m_filter).name;
    show_files(box);
    return true;
}

void FileBox::change_type(DLG_cb_data_s* box) {
    // The folder stays, but wildcards that the user typed give way to those of the type.
    m_filter = CFI_merge_wildcard(ask_directory(), ask_wildcards(), 0);
    show_files(box);
    const std::vector<int> types = ask_data().file_types;
    const int named = CFI_get_file_type(m_name);
    // A text that may hold several names is left alone, as is a name whose type is unknown or
    // among the new ones.
    if (named && !m_attributes.names && !types.empty() && !std::ranges::count(types, named)) {
        m_name = CFI_remove_extension(m_name);  // it would contradict the type
        mtSetItemValue(box, MT_find_item(box, &m_name), nullptr);
    }
    // Raised last, so that a callback asking for the current data finds the list and name already
    // adjusted.
    MT__raise(box, MT_FSB_FILTER_CB, MT_CHANGED);
}

void FileBox::take_file(DLG_cb_data_s* box) {
    const std::string file = box->item(MT_find_item(box, &m_file_row)).rows.at(m_file_row);
    if (enter_folder(box, file)) return;
    // Where several names are allowed, picks add up: "a.prt", then "b.prt", gives "a.prt; b.prt".
    // Otherwise the pick replaces the name.
    m_name = m_attributes.names && !m_name.empty() ? m_name + "; " + file : file;
    mtSetItemValue(box, MT_find_item(box, &m_name), nullptr);
}

void FileBox::show_tools(DLG_cb_data_s* box) const {
    // The tools pointer is set here, because the button exists only if it is. A null menu shows
    // nothing.
    const auto [function, data] = *m_attributes.tools;
    if (DYN_POP_manager_list_s* menu = function(box, MT_fsb_tools_menu, data)) MT_show_popup_menu(menu);
}

// "~/plate" is the user's own, as in a shell.
static std::string expand_home(const std::string& name) {
    const char* home = ENV_translate_variable("HOME");
    // Only a leading "~/" is replaced; "~name/plate" stays as typed, and so does everything when
    // HOME is not set.
    return home && name.starts_with("~/") ? home + name.substr(1) : name;
}

// True once m_chosen holds complete names that may be used. With a typed filter, "old" is
// completed to a file name, while "old/" has no name part and enters the folder; that clears the
// text and answers false, so the user can go on choosing.
bool FileBox::accept(DLG_cb_data_s* box) {
    m_name = expand_home(m_name);
    // A part may be named like the folder beside it.
    if (CFI_ask_directory_exist(complete(m_name)) == 0 || complete(m_name).empty())
        if (enter_folder(box, m_name)) {
            m_name.clear();
            mtSetItemValue(box, MT_find_item(box, &m_name), nullptr);
            return false;
        }
    m_chosen = m_attributes.names ? split_at_semicolons(m_name) : std::vector{m_name};
    for (std::string& name : m_chosen) name = complete(name);
    // An empty text gives no pieces where several names are allowed, and one empty name otherwise;
    // both end here. One bad name turns down the whole list.
    if (m_chosen.empty() || std::ranges::any_of(m_chosen, &std::string::empty)) {
        const bool is_named = !CFI_split_filespec(m_name).name.empty();
        mtErrorDialog(m_attributes.title,
                      {is_named ? "There is no such file, and a new one can't have < > : \" | ? or * in its name."
                                : "Enter the name of a file."});
        return false;
    }
    // Asked for each file in turn, stopping at the first refusal. Reading skips the question.
    const auto may_write = [&](const std::string& name) { return MT_may_write_file(m_attributes.title, name); };
    return m_purpose == MT_for_reading || std::ranges::all_of(m_chosen, may_write);
}

int FileBox::run(const std::string& filter, const std::string& name) {
    // Static, so the component is registered once, however many boxes are run.
    static const MT_TYPE extra_items =
        MT_register_component<ExtraItems>("{FILE BOX ITEMS}", "File Box Items", MT_NO_KIND);
    m_filter = filter;
    m_name = name;
    MT_rows types;
    // Rows follow the order of the filters, which makes m_type_row an index into both.
    for (const MT_fsb_filter_s& type : m_filters) types.push_back(type.label);
    const auto on = [this](int reason, auto act) {
        return MT_on(reason, [=, this](DLG_cb_data_s* box, auto*) { (this->*act)(box); });
    };
    // The list can be filled only once the box exists. The callback is raised here too, so extra
    // items learn the first type without waiting for a change.
    const auto start = [this](DLG_cb_data_s* box, auto*) {
        show_files(box);
        MT__raise(box, MT_FSB_FILTER_CB, MT_CHANGED);
    };
    // With a single filter there is nothing to choose, so the menu is hidden.
    MT_items items{{MT_OPTION_MENU, "File Type", &m_type_row, types, on(MT_CHANGED, &FileBox::change_type),
                    MT_attribute(MT_VISIBLE, types.size() > 1)},
                   {MT_TEXT, "Filter", &m_filter, on(MT_ACTIVATED, &FileBox::show_files)},
                   {MT_LIST, "Files", &m_file_row, on(MT_CHANGED, &FileBox::take_file)},
                   {MT_TEXT, "File Name", &m_name},
                   {MT_START_CB, start},
                   {MT_OK_CB, [this](DLG_cb_data_s* box, auto*) { return accept(box); }}};
    // Wrapped as a component so that the caller's callbacks count their items from 0, whatever
    // precedes them here.
    if (!m_attributes.items.empty()) items.push_back({extra_items, "", &m_attributes.items});
    if (m_attributes.tools) items.push_back({MT_PULLDOWN, "Tools", on(MT_ACTIVATED, &FileBox::show_tools)});
    return mtDialogExtended(m_attributes.cue, m_attributes.title, items);
}

}  // namespace

// Its one filter has no types, so no extension is added to the name, and the caller's pattern is
// used as it is. A relative pattern leads to a relative answer.
int MT_create_filebox(const std::string& cue, const std::string& title, const std::string& pattern,
                      const std::string& default_name, std::string* answer, MT_filebox_purpose_e purpose) {
    FileBox box({.cue = cue, .title = title}, {MT_fsb_filter_s{}}, purpose);
    const int response = box.run(pattern, default_name);
    if (response == MT_OK) *answer = box.ask_chosen()[0];
    return response;
}

int BUI_create_file_dialog(const BUI_file_dialog_attr_s& attributes) {
    const int kind = attributes.kind;
    auto [directory, name] = CFI_split_filespec(attributes.name ? *attributes.name : "");
    // The caller's folder is used only if it exists; otherwise the one remembered for this kind.
    if (directory.empty() || CFI_ask_directory_exist(directory) != 0) directory = bui_Util_GetDFRFilterPath(kind);
    FileBox box(attributes, MT_fsb_ask_filters(kind), MT_fsb_ask_purpose(kind));
    // Has to come before the run, whose wildcards are taken from the chosen type.
    box.start_with_type(CFI_choose_file_type(name, bui_Util_GetDFRFilter(kind)));
    const int response = box.run(CFI_merge_wildcard(shorten(directory), box.ask_wildcards(), 0), name);
    if (response != MT_OK) return response;

    std::vector<std::string> files = box.ask_chosen();
    // Undoes the shortening: with "/a/b" as default directory, "parts/x.prt" becomes
    // "/a/b/parts/x.prt". The folder remembered below is taken from this full name.
    for (std::string& file : files) file = CFI_merge_filespec(CFI_get_default_directory(), file);
    bui_Util_SetDFRFilterPath(kind, CFI_split_filespec(files[0]).directory);
    const std::vector<int> types = box.ask_data().file_types;
    // A filter for all files is stored as MT_any_file_type, which start_with_type matches to it
    // next time; 0 would read as never accepted.
    bui_Util_SetDFRFilter(kind, types.empty() ? MT_any_file_type : types[0]);
    if (attributes.names)
        *attributes.names = files;
    else if (attributes.name)
        *attributes.name = files[0];
    return MT_OK;
}

// The argument is not looked at: the innermost box answers, also when the call comes from a dialog
// opened over it.
MT_fsb_data_s MT_fsb_get_current_data(DLG_cb_data_s*) {
    if (!FileBox::front) ERROR_internal(MT__source, __LINE__, "No file box is open");
    return FileBox::front->ask_data();
}
