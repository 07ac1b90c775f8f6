/*
 * Puts a layer of plain node pointers over pugixml: at makes a handle from a pointer, and
 * internal_object gives the pointer back. A context has one pugixml tree with a branch for the
 * document and one for unattached nodes. Created, imported and removed nodes stay in the second
 * until they are moved to a parent. Stray bytes are restored before parsing and hidden when a file
 * is written.
 */
#include "corebase/xml.h"

#include <strings.h>

#include <cstring>
#include <pugixml.hpp>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/numbers.h"
#include "corebase/stray_bytes.h"

// pugixml's handles take no const pointer, hence the cast. A null pointer makes an empty handle,
// on which reading gives empty results and changing does nothing.
static pugi::xml_node at(const XERCES_DOM_node* node) { return pugi::xml_node(const_cast<XERCES_DOM_node*>(node)); }

// The branch is made from the tree, so tree must be declared before unattached in the class.
XERCES_DOM_ctx::XERCES_DOM_ctx()
    : tree(new pugi::xml_document), unattached(tree->append_child("unattached").internal_object()) {}
XERCES_DOM_ctx::~XERCES_DOM_ctx() = default;

// The document is a branch of the tree, beside the nodes that have no place yet.
static pugi::xml_node start_document(XERCES_DOM_ctx* context) {
    context->document = context->tree->append_child("document").internal_object();
    return at(context->document);
}

int pvtbl_qdxml::parse_text(XERCES_DOM_ctx* context, std::string_view given) {
    const std::string text = STR_restore_stray_bytes(given);
    pugi::xml_node document = start_document(context);
    // The parsed nodes are appended to the tree itself and so land behind the new branch, which
    // was its last child. The loop then moves them into it. The last flag keeps blanks that are
    // the sole content of an element, as in "<a> </a>".
    const auto result = context->tree->append_buffer(
        text.data(), text.size(), pugi::parse_default | pugi::parse_comments | pugi::parse_ws_pcdata_single);
    while (document.next_sibling()) document.append_move(document.next_sibling());
    if (result) return 0;
    // What was parsed before the error has already been moved into this branch, so it goes too.
    context->tree->remove_child(document);
    context->document = nullptr;
    context->error = result.description() + (" at byte " + std::to_string(result.offset));
    return 1;
}

int pvtbl_qdxml::parse_file(XERCES_DOM_ctx* context, const std::string& file) {
    std::string text;
    // Answers the number of a reading error, or else parse_text's 0 or 1.
    const int failed = CFI_read_file(file, &text);
    if (!failed) return parse_text(context, text);
    context->document = nullptr;
    context->error = ERROR_decode(failed);
    return failed;
}

// Indented, unless a document is nested so deeply that most of the file would be spaces.
static void print(pugi::xml_node node, std::ostream& text) {
    // The walk stops at the first node 500 levels down, and traverse then answers false. At two
    // spaces a level, such a line would begin with about a thousand.
    struct : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node&) override { return depth() < 500; }
    } walker;
    node.print(text, "  ", node.traverse(walker) ? pugi::format_default : pugi::format_raw);
}

std::string pvtbl_qdxml::write_text(const XERCES_DOM_node* node) {
    std::ostringstream text;
    print(at(node), text);
    return text.str();
}
int pvtbl_qdxml::write_file(const XERCES_DOM_ctx* context, const std::string& file) {
    std::ostringstream text;
    // Parsing with these flags drops a declaration, so one is written here. The children are
    // printed one by one to keep the branch's own "document" tag out of the file.
    text << "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
    for (const pugi::xml_node node : at(context->document).children()) print(node, text);
    return CFI_replace_file(file, STR_hide_stray_bytes(text.str()));
}

// Answers the new root element, not the document node above it.
XERCES_DOM_node* pvtbl_qdxml::create_document(XERCES_DOM_ctx* context, const char* root) {
    return start_document(context).append_child(root).internal_object();
}
XERCES_DOM_node* pvtbl_qdxml::ask_document(const XERCES_DOM_ctx* context) { return context->document; }
XERCES_DOM_node* pvtbl_qdxml::ask_root(const XERCES_DOM_ctx* context) {
    // Comments may stand before the root, so the first child is not enough.
    const auto is_element = [](pugi::xml_node node) { return node.type() == pugi::node_element; };
    return at(context->document).find_child(is_element).internal_object();
}

// ---- Reading ----
int pvtbl_qdxml::ask_type(const XERCES_DOM_node* node) {
    switch (at(node).type()) {
        case pugi::node_element:
            return element;
        case pugi::node_pcdata:
        case pugi::node_cdata:
            return text;
        case pugi::node_comment:
            return comment;
        // Other kinds of node, and null, give 0.
        default:
            return 0;
    }
}
const char* pvtbl_qdxml::ask_name(const XERCES_DOM_node* node) { return at(node).name(); }
const char* pvtbl_qdxml::ask_value(const XERCES_DOM_node* node) { return at(node).value(); }
XERCES_DOM_node* pvtbl_qdxml::ask_parent(const XERCES_DOM_node* node) { return at(node).parent().internal_object(); }
XERCES_DOM_node* pvtbl_qdxml::ask_first_child(const XERCES_DOM_node* node) {
    return at(node).first_child().internal_object();
}
XERCES_DOM_node* pvtbl_qdxml::ask_next_sibling(const XERCES_DOM_node* node) {
    return at(node).next_sibling().internal_object();
}
// A missing attribute gives an empty string, not null; find_attribute can tell the difference.
const char* pvtbl_qdxml::ask_attribute(const XERCES_DOM_node* node, const char* name) {
    return at(node).attribute(name).value();
}
bool pvtbl_qdxml::ask_attribute(const XERCES_DOM_node* node, const char* name, int* value) {
    const std::optional number = STR_read_number<int>(ask_attribute(node, name));
    // Left untouched when no number was read, so a caller can set a default beforehand.
    if (number) *value = *number;
    return number.has_value();
}
bool pvtbl_qdxml::ask_attribute(const XERCES_DOM_node* node, const char* name, bool* value) {
    const pugi::xml_attribute attribute = at(node).attribute(name);
    // as_bool looks at the first letter alone: 1, t, T, y and Y mean true.
    if (attribute) *value = attribute.as_bool();
    return attribute;
}
// Ignores the case of ASCII letters. The loop doesn't stop at a match, so of "Id" and "ID" the
// later one counts. Null when there is none.
const char* pvtbl_qdxml::find_attribute(const XERCES_DOM_node* node, const char* name) {
    const char* found = nullptr;
    for (const pugi::xml_attribute attribute : at(node).attributes())
        if (!strcasecmp(attribute.name(), name)) found = attribute.value();
    return found;
}

// ---- Changing ----
XERCES_DOM_node* pvtbl_qdxml::create_element(XERCES_DOM_ctx* context, const char* name) {
    // A pugixml node can't exist outside a tree, so it starts out in this branch.
    return at(context->unattached).append_child(name).internal_object();
}
XERCES_DOM_node* pvtbl_qdxml::create_text(XERCES_DOM_ctx* context, const char* value) {
    pugi::xml_node node = at(context->unattached).append_child(pugi::node_pcdata);
    node.set_value(value);
    return node.internal_object();
}
XERCES_DOM_node* pvtbl_qdxml::import_node(XERCES_DOM_ctx* context, const XERCES_DOM_node* node) {
    // A deep copy, because pugixml refuses to move nodes from one tree to another.
    return at(context->unattached).append_copy(at(node)).internal_object();
}
// The move also takes the child from its former place. pugixml refuses it, changing nothing, when
// the parent lies inside the child.
void pvtbl_qdxml::append_child(XERCES_DOM_node* parent, XERCES_DOM_node* child) { at(parent).append_move(at(child)); }
void pvtbl_qdxml::insert_before(XERCES_DOM_node* next, XERCES_DOM_node* node) {
    at(next).parent().insert_move_before(at(node), at(next));
}
// The node remains valid and can be inserted again.
void pvtbl_qdxml::remove_node(XERCES_DOM_ctx* context, XERCES_DOM_node* node) {
    at(context->unattached).append_move(at(node));
}
// Frees the node and all below it, so pointers to them must not be used afterwards.
void pvtbl_qdxml::delete_node(XERCES_DOM_node* node) { at(node).parent().remove_child(at(node)); }
void pvtbl_qdxml::set_value(XERCES_DOM_node* node, const char* value) { at(node).set_value(value); }

template <class T> static void set(XERCES_DOM_node* node, const char* name, T value) {
    pugi::xml_attribute attribute = at(node).attribute(name);
    // An attribute that exists is reused, which keeps its place and avoids a second one of that
    // name.
    if (!attribute) attribute = at(node).append_attribute(name);
    attribute.set_value(value);
}
void pvtbl_qdxml::set_attribute(XERCES_DOM_node* node, const char* name, const char* value) { set(node, name, value); }
void pvtbl_qdxml::set_attribute(XERCES_DOM_node* node, const char* name, int value) { set(node, name, value); }
void pvtbl_qdxml::set_attribute(XERCES_DOM_node* node, const char* name, bool value) { set(node, name, value); }
void pvtbl_qdxml::remove_attribute(XERCES_DOM_node* node, const char* name) { at(node).remove_attribute(name); }
