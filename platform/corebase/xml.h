// XML documents. A context owns one document; its nodes are plain pointers that live as long as the context.
// A null node has no children, attributes or text. Nothing outside the document is ever fetched.
#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace pugi {
class xml_document;
struct xml_node_struct;
}  // namespace pugi
using XERCES_DOM_node = pugi::xml_node_struct;

struct XERCES_DOM_ctx {
    XERCES_DOM_ctx();
    ~XERCES_DOM_ctx();
    std::string error;  // what the parser said last

    const std::unique_ptr<pugi::xml_document> tree;
    XERCES_DOM_node *document = nullptr, *unattached;  // nodes wait there until they are appended, and when removed
};

namespace pvtbl_qdxml {

// ---- Documents: 0 for success ----
int parse_file(XERCES_DOM_ctx* context, const std::string& file);
int parse_text(XERCES_DOM_ctx* context, std::string_view text);
int write_file(const XERCES_DOM_ctx* context, const std::string& file);
std::string write_text(const XERCES_DOM_node* node);  // the node with all below; parse_text reads an element back
XERCES_DOM_node* create_document(XERCES_DOM_ctx* context, const char* root);  // answers its root
XERCES_DOM_node* ask_document(const XERCES_DOM_ctx* context);                 // null while there is none
XERCES_DOM_node* ask_root(const XERCES_DOM_ctx* context);

// ---- Reading ----
enum { element = 1, text = 3, comment = 8 };
int ask_type(const XERCES_DOM_node* node);
const char* ask_name(const XERCES_DOM_node* node);
const char* ask_value(const XERCES_DOM_node* node);
XERCES_DOM_node* ask_parent(const XERCES_DOM_node* node);
XERCES_DOM_node* ask_first_child(const XERCES_DOM_node* node);
XERCES_DOM_node* ask_next_sibling(const XERCES_DOM_node* node);
const char* ask_attribute(const XERCES_DOM_node* node, const char* name);       // empty when it is absent
bool ask_attribute(const XERCES_DOM_node* node, const char* name, int* value);  // false leaves the value alone
const char* find_attribute(const XERCES_DOM_node* node, const char* name);  // the last one in any letter case, or null
bool ask_attribute(const XERCES_DOM_node* node, const char* name, bool* value);

// ---- Changing ----
XERCES_DOM_node* create_element(XERCES_DOM_ctx* context, const char* name);
XERCES_DOM_node* create_text(XERCES_DOM_ctx* context, const char* value);
XERCES_DOM_node* import_node(XERCES_DOM_ctx* context, const XERCES_DOM_node* node);  // a copy with all below
void append_child(XERCES_DOM_node* parent, XERCES_DOM_node* child);                  // both of one context
void insert_before(XERCES_DOM_node* next, XERCES_DOM_node* node);                    // as the sibling before it
void remove_node(XERCES_DOM_ctx* context, XERCES_DOM_node* node);  // out of its place; it may be appended again
void delete_node(XERCES_DOM_node* node);
void set_value(XERCES_DOM_node* node, const char* value);
void set_attribute(XERCES_DOM_node* node, const char* name, const char* value);
void set_attribute(XERCES_DOM_node* node, const char* name, int value);
void set_attribute(XERCES_DOM_node* node, const char* name, bool value);
void remove_attribute(XERCES_DOM_node* node, const char* name);

}  // namespace pvtbl_qdxml
