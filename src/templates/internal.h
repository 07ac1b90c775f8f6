// What the files of this folder share.
#pragma once
#include <optional>

#include "qdutilsint/templates/nodes.h"
#include "qdutilsint/templates/placement.h"

// ---- The list ----
enum class KHC_TE_end { head, tail };
QDUTILSINT_EXPORT KHC_TE_tree_data_t* KHC_TE__create_node(unsigned id, KHC_TE_end end);
QDUTILSINT_EXPORT void KHC_TE__sort_nodes();  // those of one order keep theirs
void KHC_TE__delete_node(unsigned id);
unsigned KHC_TE__find_attribute_node(const std::string& class_name, const std::string& object_name);
void KHC_TE__add_relation(unsigned from, unsigned to);

namespace QDS::KHC {
struct ICaeConsumerUtils;
}
QDS::KHC::ICaeConsumerUtils* KHC_TE__ask_cae_utils();  // null where it isn't installed

// Which component of an assembly carries a child template, and below which template that stands.
struct KHC_TE_template_instance_s {
    std::string parent_class, second_item, key, component, template_class;
};
std::vector<KHC_TE_template_instance_s>& KHC_TE__ask_template_instances();  // the newest first

// ---- Items that come in pairs, a key and its value ----
QDUTILSINT_EXPORT std::optional<std::string> KHC_TE__ask_parse_value(const KHC_TE_parse_data_t& items,
                                                                     const std::string& key);  // the last one counts
bool KHC_TE__ask_parse_flag(const KHC_TE_parse_data_t& items, const std::string& key);
std::string KHC_TE__ask_parse_string(const KHC_TE_parse_data_t& items, const std::string& key);  // without quotes

// ---- Finding templates. Parts are only asked, but a template may want its part frozen until it is used. ----
QDUTILSINT_EXPORT void KHC_TE__discover(tag_t work_part, tag_t work_occurrence);  // into an empty list
QDUTILSINT_EXPORT void KHC_TE__expand_placeholders();       // of components that are no longer suppressed
QDUTILSINT_EXPORT void KHC_TE__match_template_instances();  // gives the templates their components
void KHC_TE__add_connections();
unsigned KHC_TE__take_id();

// ---- What the tree asks ----
void KHC_TE__determine_all_check_status();

// ---- The template that was dropped into the assembly, or opened, until the explorer has started ----
struct KHC_TE_drop_s {
    KRUNAV_drag_data_s* record = nullptr;  // of a dropped one
    QDS::Math::Transform place;            // in the component's parent
    bool has_step = false;                 // for undo, to which the parameters belong that are asked for then
};
QDUTILSINT_EXPORT KHC_TE_drop_s& KHC_TE__ask_drop();

// ---- Where the user was before templates made other parts the work part; none: they haven't ----
struct KHC_TE_original_s {
    tag_t part = NULL_TAG, component = NULL_TAG;
};
KHC_TE_original_s& KHC_TE__ask_original();
void KHC_TE__remember_original();

// The open parts that were copied last, each before its components.
std::vector<tag_t> KHC_TE__ask_copied_parts();
