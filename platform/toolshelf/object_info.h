// What a listing says of any object, line by line, through the listing window (listwin.h).
#pragma once
#include <string>

#include "corebase/om.h"

namespace QDS::System {
struct ILibQdui {  // of the user-interface framework, where that is installed (corebase/interfaces.h)
    static constexpr const char* library = "libqdui";
    virtual ~ILibQdui() = default;
    virtual std::string GetDisplayName(tag_t object) = 0;
};
}  // namespace QDS::System

std::string OM_ask_user_class_name(tag_t object);  // "Arc", "Face", "Feature"
std::string INFO_describe_font(int font);          // "Solid"; empty for what is none

void JAUTL_OBJECT_INFO_list_object_basic_info(tag_t object);  // what it is, where it belongs, how it looks
void JAUTL_OBJECT_INFO_display_view_dependent_edits(tag_t object);
enum INFO_view_e { INFO_view_sight = 1, INFO_view_contents = 2, INFO_modeling_view = 3 };
void DSS_VIEW_list_info(tag_t view, int kind);  // how it looks at the model, what it shows of it, or both in short
void JAUTL_OBJECT_INFO_list_type_info(tag_t object);                     // what only objects of its type have
void JAUTL_OBJECT_INFO_display_defining_entity(tag_t object);            // what it follows
void JAUTL_OBJECT_INFO_display_children_of_entity(tag_t object);         // what follows it, and the members of a group
extern void (*INFO_list_geometry)(tag_t object, int type, int subtype);  // of solids and curves: a higher library's
