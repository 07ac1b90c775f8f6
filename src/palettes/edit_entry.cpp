#include "src/palettes/edit_entry.h"

#include <array>
#include <iomanip>
#include <iterator>
#include <limits>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/text.h"
#include "corebase/xml_changes.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/palettes/edited_table.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/entry_copy.h"
#include "src/palettes/entry_items.h"
#include "src/palettes/loading.h"
#include "src/palettes/part_previews.h"
#include "src/palettes/subnode.h"
#include "src/palettes/unique_names.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/trees/easytl_app.h"

using namespace pvtbl_qdxml;
using Item = PAL_edited_item_s;
using Window = PAL__window_info_s;
constexpr char source[] = "pal_edit";

// ---- Pictures ----
namespace {

struct View {
    const char *element, *label, *bitmap;
};
constexpr View views[] = {{"PreviewImage", "Previews", "previews_palette"},
                          {"SmallIcon", "List", "list_palette"},
                          {"Icon", "Icons", "icons_palette"},
                          {"Tile", "Tiles", "tiles_palette"},
                          {"CompactPreview", "Thumbnails", "thumbnails_palette"}};

enum Transferable { inherited, transferable, not_transferable };
struct Image {
    std::string location;  // empty: the view has none
    bool stretch = false, shrink = false, transparent = false;
    Transferable transfer = inherited;
    bool operator==(const Image&) const = default;
};

}  // namespace

static bool says(const XERCES_DOM_node* element, const char* name, const char* answer) {
    return QDS::UString(ask_attribute(element, name)).equal_i(answer);
}

static Image read_image(const XERCES_DOM_node* element) {
    if (!element) return {};
    const auto is_on = [&](const char* name) { return !*ask_attribute(element, name) || says(element, name, "yes"); };
    const bool is_kept = says(element, "transferable", "no");
    return {ask_attribute(element, "location"), is_on("stretch"), is_on("shrink"), says(element, "transparent", "yes"),
            says(element, "transferable", "yes") ? transferable
            : is_kept                            ? not_transferable
                                                 : inherited};
}

static void set_or_remove(XERCES_DOM_node* element, const char* name, const char* value) {
    if (value)
        set_attribute(element, name, value);
    else
        remove_attribute(element, name);
}

static void write_image(XERCES_DOM_ctx* palette, XERCES_DOM_node* presentation, const char* name, const Image& image) {
    XERCES_DOM_node* element = PAL_ask_subnode(presentation, name);
    if (read_image(element) == image) return;
    if (image.location.empty()) {
        if (element) remove_node(palette, element);
        return;
    }
    if (!element) {
        element = create_element(palette, name);
        append_child(presentation, element);
    }
    constexpr const char* transfers[] = {nullptr, "yes", "no"};
    set_attribute(element, "location", image.location.c_str());
    set_or_remove(element, "stretch", image.stretch ? nullptr : "no");
    set_or_remove(element, "shrink", image.shrink ? nullptr : "no");
    set_or_remove(element, "transparent", image.transparent ? "yes" : nullptr);
    set_or_remove(element, "transferable", transfers[image.transfer]);
}

// ---- The dialog ----
namespace {

class EditEntry {
public:
    EditEntry(Window* window, const PAL__entry_class_s& entry_class, XERCES_DOM_node* entry);
    void run();

private:
    MT_items make_items();
    void add_image_items(MT_items* items);
    void add_editors(MT_items* items, const PAL_edited_table_s& table);
    void add_rows(QDS::EASYTL_app* tree, const PAL_edited_table_s& table, int parent);
    void fill(DLG_cb_data_s* dialog);
    std::string describe() const;
    bool apply();  // false: the dialog stays open
    PAL__entry_copy_s make_wanted(const Window* window);

    // The window and the entry are looked up again, since both may be replaced while the dialog is open.
    const std::string m_address;
    const bool m_is_dialog;
    const PAL__entry_class_s& m_class;
    PAL__entry_copy_s m_seen;  // the entry as the dialog shows it but for the user's changes

    std::string m_name;
    int m_view = PAL_previews;
    std::array<Image, std::size(views)> m_images;
    PAL_edited_table_s m_table;
    std::vector<const Item*> m_rows;  // row 1 is the first
    const Item* m_current = nullptr;
    std::string m_stored;  // what describe() said then
};

}  // namespace

EditEntry::EditEntry(Window* window, const PAL__entry_class_s& entry_class, XERCES_DOM_node* entry)
    : m_address(window->url),
      m_is_dialog(window->is_dialog),
      m_class(entry_class),
      m_seen(PAL__put_into_new_palette("", entry)) {
    const XERCES_DOM_node* presentation = PAL_ask_entry_presentation(entry);
    m_name = ask_attribute(presentation, "name");
    for (std::size_t view = 0; view < std::size(views); ++view)
        m_images[view] = read_image(PAL_ask_subnode(presentation, views[view].element));
    XERCES_DOM_node* data = PAL_ask_entry_object_data(entry);
    if (m_class.handler && data) m_class.handler->Callback6(&m_table, data, PAL__window_base_folder(window).c_str());
    m_stored = describe();
}

static void browse(DLG_cb_data_s* dialog, const std::string& title, const std::string& prompt,
                   const std::vector<std::string>& patterns, std::string* file) {
    std::string pattern;
    for (const std::string& one : patterns) pattern += (pattern.empty() ? "" : ";") + one;
    if (MT_create_filebox(nat110(prompt.c_str()), nat110(title.c_str()), pattern.empty() ? "*" : pattern, "", file) ==
        MT_OK)
        *file = CFI_make_full(*file);
    MT_show_values(dialog);
}

// Each view has fields of its own, of which those of the chosen one are shown.
void EditEntry::add_image_items(MT_items* items) {
    MT_item_s menu{MT_OPTION_MENU, nat110("View"), &m_view};
    for (const auto& [element, label, bitmap] : views) {
        menu.rows.emplace_back(nat110(label));
        menu.row_bitmaps.emplace_back(bitmap);
    }
    items->push_back(menu);
    for (int view = 0; view < static_cast<int>(std::size(views)); ++view) {
        Image& image = m_images[view];
        const MT_shown_if is_chosen{[this, view] { return m_view == view; }};
        const auto browse_image = [&image](DLG_cb_data_s* dialog, auto*) {
            std::vector<std::string> patterns{"*.bmp", "*.jpg"};  // parts have pictures, too
            for (const int type : PAL__part_types) patterns.push_back(std::string("*.") + CFI_ask_full_extension(type));
            browse(dialog, "Open Image File", "Choose Image File to open", patterns, &image.location);
        };
        items->insert(items->end(), {{MT_TEXT, nat110("##58Location"), &image.location, is_chosen},
                                     {MT_BUTTON, nat110("Browse..."), is_chosen, MT_on(MT_ACTIVATED, browse_image)},
                                     {MT_TOGGLE, nat110("Stretch"), &image.stretch, is_chosen},
                                     {MT_TOGGLE, nat110("Shrink"), &image.shrink, is_chosen},
                                     {MT_TOGGLE, nat110("Transparent"), &image.transparent, is_chosen},
                                     {MT_OPTION_MENU, nat110("Transferable"), &image.transfer,
                                      MT_rows{nat110("Inherited"), nat110("Yes"), nat110("##115No")}, is_chosen}});
    }
}

// ---- The class's values ----
static std::string ask_label(const Item& item) {
    return nat110(item.label.empty() ? item.name.c_str() : item.label.c_str());
}

static MT_item_s make_editor(Item* item) {
    const std::string label = ask_label(*item);
    switch (item->type) {
        case PAL_EIT_STRING:
        case PAL_EIT_FILE_STRING:
            return {MT_TEXT, label, &item->text};
        case PAL_EIT_INTEGER:
            return {MT_INTEGER, label, &item->integer};
        case PAL_EIT_REAL:
            return {MT_REAL, label, &item->real};
        case PAL_EIT_TOGGLE:
            return {MT_TOGGLE, label, &item->integer};
        case PAL_EIT_OPTION_MENU: {
            MT_item_s menu{MT_OPTION_MENU, label, &item->integer, item->options};
            if (item->options.empty()) menu.rows = {nat110("##12Empty List")};
            menu.row_bitmaps = item->bitmaps;
            return menu;
        }
        case PAL_EIT_COMBO_BOX:
            return {MT_COMBO_BOX, label, &item->text, item->options};
        default:
            return {MT_LABEL, label};
    }
}

void EditEntry::add_editors(MT_items* items, const PAL_edited_table_s& table) {
    for (const auto& owner : table.item_list) {
        Item* item = owner.get();
        const MT_shown_if is_current{[this, item] { return m_current == item; }};
        if (item->type != PAL_EIT_SUB_TABLE) {
            items->push_back(make_editor(item));
            items->back().shown_if = is_current;
        }
        if (item->type == PAL_EIT_FILE_STRING)
            items->push_back(
                {MT_BUTTON, nat110("Browse..."), is_current, MT_on(MT_ACTIVATED, [item](DLG_cb_data_s* dialog, auto*) {
                     browse(dialog, item->browse_title, item->browse_prompt, item->browse_patterns, &item->text);
                 })});
        if (item->sub_table) add_editors(items, *item->sub_table);
    }
}

void EditEntry::add_rows(QDS::EASYTL_app* tree, const PAL_edited_table_s& table, int parent) {
    for (const auto& item : table.item_list) {
        m_rows.push_back(item.get());
        const int row = static_cast<int>(m_rows.size());
        tree->AddRow(parent, row, ask_label(*item));
        if (item->sub_table) add_rows(tree, *item->sub_table, row);
    }
}

void EditEntry::fill(DLG_cb_data_s* dialog) {
    const auto on_row = [this](int row, EASYTL_event event) {
        if (event == EASYTL_selected) m_current = m_rows.at(row - 1);
        if (event == EASYTL_deselected) m_current = nullptr;
    };
    auto* tree =
        QDS::EASYTL_appFactory::Create(MT_find_tree(dialog), nat110("Name"), {.multiple = false, .on_row = on_row});
    add_rows(tree, m_table, QDS::EASYTL_app::top);
}

MT_items EditEntry::make_items() {
    const std::string& name = m_class.display_name.empty() ? m_class.name : m_class.display_name;
    MT_items items{{MT_TAB_PAGE, nat110("##33General")},
                   {MT_LABEL, std::string(nat110("Class")) + ": " + nat110(name.c_str())},
                   {MT_TEXT, nat110("Name"), &m_name},
                   {MT_FRAME, nat110("Select view to modify image attributes")}};
    add_image_items(&items);
    items.insert(items.end(), {{MT_FRAME_END},
                               {MT_TAB_PAGE_END},
                               {MT_TAB_PAGE, nat110("Extended")},
                               {MT_LABEL, nat110("Select attribute to edit")}});
    items.push_back({MT_TREE});
    add_editors(&items, m_table);
    items.insert(items.end(), {{MT_TAB_PAGE_END},
                               {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { fill(dialog); }},
                               {MT_APPLY_CB, [this](auto*, auto*) { return apply(); }},
                               {MT_OK_CB, [this](auto*, auto*) { return apply(); }}});
    return items;
}

void EditEntry::run() {
    const HELP_context help("gwy_pal_edit");
    mtDialogExtended("", nat110("Edit Entry"), make_items());
}

// ---- Storing ----
static void tell_that_it_is_gone() {
    MT_notice(MT_error_notice, nat110("Edit Entry"), {nat110("The entry is no longer there.")});
}

// Another session may have renamed the entry, or changed what it stands for; but where it has deleted it, another one
// may have got its id.
static XERCES_DOM_node* find_same_entry(XERCES_DOM_ctx* palette, const XERCES_DOM_node* seen) {
    XERCES_DOM_node* entry = PAL_ask_entry(palette, ask_attribute(seen, "id"));
    const XERCES_DOM_node* presentation = PAL_ask_entry_presentation(entry);
    const auto ask_name = [](const XERCES_DOM_node* of) { return std::string_view(ask_attribute(of, "name")); };
    const bool is_same = !presentation || ask_name(presentation) == ask_name(PAL_ask_entry_presentation(seen)) ||
                         write_text(PAL_ask_entry_object_data(entry)) == write_text(PAL_ask_entry_object_data(seen));
    return is_same ? entry : nullptr;
}

// Puts what the user has changed into the entry as another session has left it meanwhile. Where that one has deleted
// it, the user's is a new one from now on.
static void store_changes(Window* window, const XERCES_DOM_node* seen, XERCES_DOM_node* wanted) {
    if (write_text(seen) == write_text(wanted)) return PAL__refresh_entry_by_id(window, ask_attribute(seen, "id"));
    XERCES_DOM_node* entry = nullptr;
    bool is_listed = false;  // else another session has taken that away
    PAL__change_palette(window, [&] {
        XERCES_DOM_ctx* palette = window->ctx.get();
        entry = find_same_entry(palette, seen);
        is_listed = PAL_ask_entry_presentation(entry);
        if (entry) {
            carry_changes(seen, wanted, entry);
        } else {
            set_attribute(wanted, "id", PAL__next_unique_entry_id(palette).c_str());
            append_child(ask_root(palette), import_node(palette, wanted));
        }
        return true;
    });
    if (is_listed)
        PAL__refresh_entry(window, entry);
    else
        PAL__show_entries_again(window);
    if (!entry)
        MT_notice(
            MT_information_notice, nat110("Edit Entry"),
            {nat110("Another session has deleted or replaced the entry."), nat110("Yours is kept as a new one.")});
}

PAL__entry_copy_s EditEntry::make_wanted(const Window* window) {
    PAL__entry_copy_s wanted = PAL__put_into_new_palette("", m_seen.entry);
    if (describe() == m_stored) return wanted;
    XERCES_DOM_ctx* palette = wanted.palette.get();
    XERCES_DOM_node* presentation = PAL__need_subnode(palette, wanted.entry, "Presentation");
    set_attribute(presentation, "name", m_name.c_str());
    for (std::size_t view = 0; view < std::size(views); ++view)
        write_image(palette, presentation, views[view].element, m_images[view]);
    XERCES_DOM_node* data = PAL_ask_entry_object_data(wanted.entry);
    if (m_class.handler && data && !m_table.item_list.empty())
        m_class.handler->Callback7(&m_table, palette, data, PAL__window_base_folder(window).c_str());
    return wanted;
}

static void describe_values(const PAL_edited_table_s& table, std::ostream& text) {
    for (const auto& item : table.item_list) {
        text << item->text << '\n' << item->integer << ' ' << item->real << '\n';
        if (item->sub_table) describe_values(*item->sub_table, text);
    }
}

// All that the user can change, to see whether he has.
std::string EditEntry::describe() const {
    std::ostringstream text;
    text << std::setprecision(std::numeric_limits<double>::max_digits10) << m_name << '\n';
    for (const auto& [location, stretch, shrink, transparent, transfer] : m_images)
        text << location << '\n' << stretch << shrink << transparent << transfer << '\n';
    describe_values(m_table, text);
    return text.str();
}

bool EditEntry::apply() {
    const std::string title = nat110("Edit Entry");
    if (m_name.empty()) {
        MT_notice(MT_error_notice, title, {nat110("The entry name should not be empty.")});
        return false;
    }
    Window* window = PAL__find_window_by_url(m_address, m_is_dialog);
    if (!window || !window->ctx) {
        tell_that_it_is_gone();
        return false;
    }
    const int error = ERROR_catch(source, [&] {
        PAL__entry_copy_s wanted = make_wanted(window);
        store_changes(window, m_seen.entry, wanted.entry);
        m_seen = std::move(wanted);
        m_stored = describe();
        return 0;
    });
    if (error) MT_notice(MT_error_notice, title, {ERROR_decode(error)});
    return !error;
}

// ---- The command ----
// The class has closed its dialog by now, but the changes are still there.
static bool wants_to_edit_again(int error) {
    return mtWarningDialog(nat110("Edit Entry"),
                           {nat110("Your changes could not be stored."), ERROR_decode(error),
                            nat110("Do you want to go on with them, and try again?")},
                           MT_yes_or_no()) == MT_OK;
}

static void edit_by_class(Window* window, const PAL__entry_class_s& entry_class, XERCES_DOM_node* entry) {
    const std::string address = window->url, id = ask_attribute(entry, "id");
    const bool is_dialog = window->is_dialog;
    if (PAL__catch_up(window)) entry = PAL_ask_entry(window->ctx.get(), id.c_str());
    if (!entry) return tell_that_it_is_gone();
    const PAL__entry_copy_s seen = PAL__put_into_new_palette("", entry), wanted = PAL__put_into_new_palette("", entry);
    const std::string folder = PAL__ask_data_folder(window, entry);
    int error = 0;
    do {
        if (!entry_class.handler->Callback5(wanted.palette.get(), wanted.entry, folder.c_str())) return;
        window = PAL__find_window_by_url(address, is_dialog);  // the class may take its time
        if (!window || !window->ctx) return tell_that_it_is_gone();
        error = ERROR_catch(source, [&] {
            store_changes(window, seen.entry, wanted.entry);
            return 0;
        });
    } while (error && wants_to_edit_again(error));
}

void PAL__edit_entry(Window* window, const PAL__entry_class_s& entry_class, XERCES_DOM_node* entry) {
    const CFI_character_checking unchecked(false);
    const int error = ERROR_catch(source, [&] {
        if (entry_class.flags & PAL_class_edits && entry_class.handler)
            edit_by_class(window, entry_class, entry);
        else
            EditEntry(window, entry_class, entry).run();
        return 0;
    });
    if (error) MT_notice(MT_error_notice, nat110("Edit Entry"), {ERROR_decode(error)});
}
