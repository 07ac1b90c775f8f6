/*
 * Reads, builds and writes the XML document of a palette: a Palette root with a Presentation of
 * its own and PaletteEntry nodes beside it, which can hold Presentation, ObjectData and
 * References. Nodes are looked up by name among direct children, and where one is missing the
 * setters change nothing. Results of type char* are copies made for the caller, while nodes and
 * const char* results stay with the document. Changes are made in memory, and reach the disk only
 * through PAL_write_palette_to_file.
 */
#include "qdutilsint/palettes/palette_file.h"

#include <string_view>

#include "corebase/cfi.h"
#include "corebase/raise_if.h"
#include "corebase/sm.h"

using namespace pvtbl_qdxml;
constexpr char source[] = "palette_file";

// ---- Any node ----
XERCES_DOM_node* PAL_ask_subnode(const XERCES_DOM_node* node, const char* name) {
    if (!name) return nullptr;
    for (XERCES_DOM_node* child = ask_first_child(node); child; child = ask_next_sibling(child))
        if (ask_type(child) == element && std::string_view(ask_name(child)) == name) return child;
    return nullptr;
}

// An empty text node counts here, unlike in PAL_ask_node_text, so that PAL_set_node_text fills it
// instead of adding a second one.
static XERCES_DOM_node* find_text(const XERCES_DOM_node* node) {
    XERCES_DOM_node* child = ask_first_child(node);
    while (child && ask_type(child) != text) child = ask_next_sibling(child);
    return child;
}

// Reads the first character at once, so the text may be empty but not null. Callers get null for
// an empty attribute and needn't tell the two apart.
static char* copy_unless_empty(const char* text) { return *text ? SM_string_copy_persistent(text) : nullptr; }

// Passes over empty text nodes: with "" followed by "a.prt" it gives "a.prt". Blanks count as text
// and are not trimmed.
char* PAL_ask_node_text(const XERCES_DOM_node* node) {
    for (const XERCES_DOM_node* child = ask_first_child(node); child; child = ask_next_sibling(child))
        if (ask_type(child) == text && *ask_value(child)) return SM_string_copy_persistent(ask_value(child));
    return nullptr;
}

// Null changes nothing, whereas an empty string is stored. The palette is needed only where a text
// node has to be created.
void PAL_set_node_text(XERCES_DOM_ctx* palette, XERCES_DOM_node* node, const char* text) {
    if (!node || !text) return;
    if (XERCES_DOM_node* present = find_text(node)) return set_value(present, text);
    if (palette) append_child(node, create_text(palette, text));
}

// ---- Entries ----
XERCES_DOM_node* PAL_ask_entry(const XERCES_DOM_ctx* palette, const char* id) {
    if (!palette || !id) return nullptr;
    // The first step lands on an entry, but the siblings after it can be anything, so the name is
    // tested again in the loop. If two entries share an id, the earlier one is found.
    for (XERCES_DOM_node* entry = PAL_ask_subnode(ask_root(palette), "PaletteEntry"); entry;
         entry = ask_next_sibling(entry))
        if (std::string_view(ask_name(entry)) == "PaletteEntry" && std::string_view(ask_attribute(entry, "id")) == id)
            return entry;
    return nullptr;
}

XERCES_DOM_node* PAL_ask_entry_object_data(const XERCES_DOM_node* entry) {
    return PAL_ask_subnode(entry, "ObjectData");
}
XERCES_DOM_node* PAL_ask_entry_presentation(const XERCES_DOM_node* entry) {
    return PAL_ask_subnode(entry, "Presentation");
}
XERCES_DOM_node* PAL_ask_entry_references(const XERCES_DOM_node* entry) { return PAL_ask_subnode(entry, "References"); }

char* PAL_ask_entry_class_name(const XERCES_DOM_node* entry) {
    return copy_unless_empty(ask_attribute(PAL_ask_entry_object_data(entry), "class"));
}
// Null means that there is no ObjectData, and an empty string that it names no class. Unlike
// PAL_ask_entry_class_name, this makes no copy, so the result must not be freed. The node is
// stored even if it is null.
const char* PAL_ask_entry_inner_class_and_node(const XERCES_DOM_node* node, XERCES_DOM_node** object_data) {
    XERCES_DOM_node* found = PAL_ask_entry_object_data(node);
    if (object_data) *object_data = found;
    return found ? ask_attribute(found, "class") : nullptr;
}

int PAL_ask_entry_pin_state(const XERCES_DOM_node* entry) {
    // Stands as the answer where no pin state is stored.
    int state = 0;
    ask_attribute(PAL_ask_entry_presentation(entry), "pinState", &state);
    return state;
}
void PAL_set_entry_pin_state(XERCES_DOM_node* entry, int state) {
    if (XERCES_DOM_node* presentation = PAL_ask_entry_presentation(entry))
        set_attribute(presentation, "pinState", state);
}

// Null leaves the attribute out, while an empty string is written.
static void set_if_given(XERCES_DOM_node* node, const char* name, const char* value) {
    if (value) set_attribute(node, name, value);
}

// The new entry isn't part of the tree yet: until the caller appends it under the root,
// PAL_ask_entry can't find it. It has no ObjectData either. PreviewImage is added even if neither
// its location nor its type is given.
XERCES_DOM_node* PAL_create_entry_node(XERCES_DOM_ctx* palette, const char* id, const char* name,
                                       const char* information_uri, const char* description, const char* filter,
                                       const char* preview_location, const char* preview_type) {
    if (!palette || !id || !name) return nullptr;
    XERCES_DOM_node* entry = create_element(palette, "PaletteEntry");
    set_attribute(entry, "id", id);
    XERCES_DOM_node* presentation = create_element(palette, "Presentation");
    set_attribute(presentation, "name", name);
    set_if_given(presentation, "informationURI", information_uri);
    set_if_given(presentation, "description", description);
    set_if_given(presentation, "filter", filter);
    XERCES_DOM_node* preview = create_element(palette, "PreviewImage");
    set_if_given(preview, "location", preview_location);
    set_if_given(preview, "type", preview_type);
    append_child(presentation, preview);
    append_child(entry, presentation);
    return entry;
}

// ---- The palette itself ----
static XERCES_DOM_node* presentation_of(const XERCES_DOM_ctx* palette) {
    // Only the root's direct children are searched, so this is the palette's Presentation and not
    // an entry's.
    return palette ? PAL_ask_entry_presentation(ask_root(palette)) : nullptr;
}

XERCES_DOM_node* PAL_create_empty_palette(XERCES_DOM_ctx* palette, const char* name, const char* origin,
                                          const char* information_uri, const char* application) {
    if (!palette) return nullptr;
    XERCES_DOM_node* root = nullptr;
    // A document that exists already must not have a root, as XML allows only one. The result is
    // the document node in both cases, not the root.
    if (ask_document(palette)) {
        root = create_element(palette, "Palette");
        append_child(ask_document(palette), root);
    } else {
        root = create_document(palette, "Palette");
    }
    set_attribute(root, "xmlns", "urn:quadrel:palette:1");
    set_attribute(root, "author", "QDOrvane2.0");
    set_attribute(root, "schemaVersion", "1.0");
    // The origin, name and application are written even if they are null, then as empty strings; a
    // null information URI is left out.
    set_attribute(root, "originalURI", origin ? origin : "");
    XERCES_DOM_node* presentation = create_element(palette, "Presentation");
    set_attribute(presentation, "name", name ? name : "");
    set_if_given(presentation, "informationURI", information_uri);
    set_attribute(presentation, "application", application ? application : "");
    append_child(root, presentation);
    return ask_document(palette);
}

char* PAL_ask_palette_name(const XERCES_DOM_ctx* palette) {
    return copy_unless_empty(ask_attribute(presentation_of(palette), "name"));
}
char* PAL_ask_palette_application(const XERCES_DOM_ctx* palette) {
    return copy_unless_empty(ask_attribute(presentation_of(palette), "application"));
}
char* PAL_ask_palette_bitmap(const XERCES_DOM_ctx* palette) {
    return copy_unless_empty(ask_attribute(presentation_of(palette), "bitmap"));
}
bool PAL_ask_palette_translate(const XERCES_DOM_ctx* palette) {
    // A palette without the attribute isn't translated.
    bool translate = false;
    ask_attribute(presentation_of(palette), "translate", &translate);
    return translate;
}

// Null leaves the present name, so a name can be emptied only with "".
void PAL_set_palette_name(XERCES_DOM_ctx* palette, const char* name) {
    if (XERCES_DOM_node* presentation = presentation_of(palette)) set_if_given(presentation, "name", name);
}
void PAL_set_palette_application(XERCES_DOM_ctx* palette, const char* application) {
    if (XERCES_DOM_node* presentation = presentation_of(palette))
        set_if_given(presentation, "application", application);
}
void PAL_set_palette_bitmap(XERCES_DOM_ctx* palette, const char* bitmap) {
    // Null empties the bitmap, unlike the name and application, and PAL_ask_palette_bitmap then
    // gives null.
    if (XERCES_DOM_node* presentation = presentation_of(palette))
        set_attribute(presentation, "bitmap", bitmap ? bitmap : "");
}
void PAL_set_palette_translate(XERCES_DOM_ctx* palette, bool translate) {
    if (XERCES_DOM_node* presentation = presentation_of(palette)) set_attribute(presentation, "translate", translate);
}

void PAL_write_palette_to_file(const XERCES_DOM_ctx* palette, const char* file) {
    if (!ERROR_check(file, source, "filename != NULL")) return;
    const CFI_character_checking unchecked(false);
    // A palette without a document is stored as no file at all: one that is there under this name
    // is deleted.
    if (!palette || !ask_document(palette)) {
        CFI_delete_file(file);
        return;
    }
    try {
        // Turns an error code into an exception, so that each failure to write passes through the
        // handler below, which prints the file's name before passing the error on.
        ERROR_raise_if(write_file(palette, file));
    } catch (...) {
        ERROR_lprintf("PAL::WRITE - Cannot write Palette to %s\n", file);
        ERROR_rethrow_severe(source);
    }
}
