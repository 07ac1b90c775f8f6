// The name of a file: typed, or found in the file box.
#include <list>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/l10n.h"
#include "qdutilsint/blocks/texts.h"
#include "src/blocks/blk_definition.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/mt_filebox.h"

namespace {

using QDS::UString;

const MT_property_option_s layouts[] = {{"Narrow", BLK_FileSelect::narrow}, {"Wide", BLK_FileSelect::wide}, {}};
const MT_property_option_s scopes[] = {{"Native & Wexa Integration", BLK_FileSelect::native_and_managed},
                                       {"Native only", BLK_FileSelect::native_only},
                                       {}};

// The types of files that have a name of their own. The toolkit keeps pointing to them.
const MT_property_option_s* list_filters() {
    // The filters point into these strings. A list never moves its elements as it grows; in a
    // vector, growth could leave earlier pointers dangling.
    static std::list<std::string> names;
    static std::vector<MT_property_option_s> filters;
    // Filled on the first call. The end mark is added even when no type qualifies, so a filled
    // table is never empty and is not built twice.
    if (!filters.empty()) return filters.data();
    for (int type = 0; type < CFI_get_num_file_types(); ++type) {
        const UString extension = CFI_ask_full_extension(type), name = nat110(CFI_ask_descriptive_name(type).c_str());
        // Leaves out types that would tell the user nothing: no extension, no name, or a name that
        // is just the extension and "File", such as "abc File" for "abc".
        if (extension.empty() || name.empty() || name == extension + " " + nat110("File")) continue;
        // A type named "Text" with the extension "TXT" is listed as "Text (*.txt)".
        names.push_back(UString::format("%s (*.%s)", name, extension.to_lower()).to_locale());
        filters.push_back({names.back().c_str(), type});
    }
    filters.push_back({nullptr, -1});
    return filters.data();
}

// The value is a character buffer of fixed size that holds the name as given. The field shows an
// expanded copy of it, and browsing starts from that same expansion.
struct FileSelect final : BLK_record<BLK_FileSelect> {
    using BLK_record::BLK_record;
    Type::Scope scope = Type::native_and_managed;
    Type::Layout layout = Type::narrow;
    BLK_text label = "<Label>", button_label = "Browse...", button_bitmap = "fileopen_sc.bmp";
    BLK_text title = "File Select Dialog Title", cue = "File Select Dialog Prompt";
    int width = 0, filter = 0;
    // The text item is bound to the address of this string, so it has to be a member and not a
    // local of items.
    std::string shown;

    static BLK_properties<FileSelect> properties() {
        return {{Type::label, "Label", "Presentation", &FileSelect::label},
                {Type::layout, "Layout", "Presentation", &FileSelect::layout, layouts},
                {Type::width, "Width", "Presentation", &FileSelect::width},
                {Type::scope, "Scope", "File Selection", &FileSelect::scope, scopes},
                {Type::value, "Value", "File Selection", {&FileSelect::ask_name, &FileSelect::set_name}},
                {Type::title, "Title", "Browser Dialog", &FileSelect::title},
                {Type::cue, "Cue", "Browser Dialog", &FileSelect::cue},
                {Type::filter, "Filter", "Browser Dialog", &FileSelect::filter, list_filters()},
                {Type::button_label, &FileSelect::button_label},
                {Type::button_bitmap, &FileSelect::button_bitmap}};
    }
    BLK_text ask_name() const { return value->data(); }
    void set_name(const BLK_text& name) {
        // Bounded both by the size of the buffer and by most_characters, so a longer name is cut.
        STR_copy_nchars(value->data(), name.str(), value->size(), Type::most_characters);
    }
    // Keeps layout and width from contradicting each other. Setting the width to 40 makes the
    // layout wide; setting the layout to narrow afterwards puts the width back to 0.
    void property_set(int id) override {
        if (id == Type::layout.number && layout == Type::narrow) width = 0;
        if (id == Type::width.number && width > 0) layout = Type::wide;
    }

    // These are positions in the list that items returns, so both must keep the same order.
    enum { label_item, button_item, name_item };
    MT_items items() override {
        constexpr int wide_width = 30;
        // Refreshed whenever items are made, so the field starts from the present value.
        shown = expand_name();
        // The text item comes third but sits in the row of the label. Its width is 30 for a wide
        // layout without a width of its own; otherwise the width is passed as it is.
        return {{MT_LABEL, label.str()},
                {MT_BUTTON, button_label.str(), BLK_bitmap(button_bitmap),
                 MT_on(MT_ACTIVATED, [this](auto*, auto*) { browse(); })},
                {MT_TEXT, "", &shown, pass_on(MT_CHANGED), pass_on(MT_ACTIVATED), BLK_in_row_of(label_item),
                 MT_attribute(MT_WIDTH, layout == Type::wide && !width ? wide_width : width),
                 MT_attribute(MT_MOST_CHARACTERS, Type::most_characters), MT_attribute(MT_MANAGED_NAME, is_managed())}};
    }

    // Asked anew on each call, since it depends on the running session as well as on the scope.
    bool is_managed() const { return scope != Type::native_only && RTENV_ask_qdmanager_active(); }
    // A name that cannot be expanded is used as it stands.
    std::string expand_name() const { return ENV_expand_name(value->data()).value_or(value->data()); }
    void browse() {
        if (is_managed()) return;  // the data management sees to the field
        const std::string name = expand_name();
        // A result of 0 means that the directory exists. An empty name is ruled out first.
        const bool is_directory = !name.empty() && CFI_ask_directory_exist(name) == 0;
        // For "/a/b", the box lists "/a/b" itself if that is a directory, and otherwise "/a", the
        // directory part of the name. The filter then narrows the wildcard to one type of file.
        const std::string pattern =
            CFI_merge_wildcard(is_directory ? name : CFI_split_filespec(name).directory, "*", filter);
        std::string chosen;
        // The choice is written to the text item, not to the value. A cancelled box leaves the
        // field alone.
        if (MT_create_filebox(cue.str(), title.str(), pattern, name, &chosen) == MT_OK && dialog())
            mtSetItemValue(dialog(), name_item, &chosen, true);
    }
};
const BLK_definition<FileSelect> definition;

}  // namespace
