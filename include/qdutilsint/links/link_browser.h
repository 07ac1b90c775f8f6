// The Interpart Link Browser: the chain of links of an object, the links of chosen parts, or the parts around one.
#pragma once
#include <optional>

#include "qdutilsint/links/link_browser_state.h"
#include "shapeops/link_info.h"

enum LinkBrowserView { UI_PLEXA_objects_view, UI_PLEXA_features_view, UI_PLEXA_parts_view };

struct LinkBrowserFocus {  // what one view hands to the next; all of it may be empty
    tag_t object = NULL_TAG;
    std::optional<QDS::Assy::Plexa::InfoRelation> relation{};
    QDS::Assy::Plexa::InfoPart part{};
};

// The command that edits a link, and so repairs it; the application registers it.
constexpr char UI_PLEXA_edit_link_command[] = "QDS::ModlUtilsUI::EditLink";

// Both answer 0 when the user has closed it. An error takes back what the view has changed, and is raised.
QDUTILSINT_EXPORT int UI_PLEXA_create_part_browser_dialog();  // begins with the links of all listed parts
QDUTILSINT_EXPORT int ui_plexa_launch_browser(int view, LinkBrowserFocus focus);

// For the views of objects and of parts. 0 refuses the object; a face of a linked sheet is replaced by that.
QDUTILSINT_EXPORT int ui_plexa_object_selection_filter(SEL_selected_object_s* object, LinkBrowserState* state,
                                                       QDUI_selection_s* selection);
