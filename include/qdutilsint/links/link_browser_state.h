// What the dialogs about links between parts hand to their callbacks, and the filters that they all use.
#pragma once
#include <optional>

#include "corebase/om_set.h"
#include "qdutilsint/export.h"
#include "widgetry/selection/sel.h"

enum class LinkDialog {
    create_component,
    copy_into_components,
    create_linked_part,
    objects_view,
    features_view,
    parts_view,
    copy_to_part  // or to the work part
};

enum UI_PLEXA_filter_e {  // the rows of the "Filter" menu
    UI_PLEXA_filter_any,
    UI_PLEXA_filter_curve,
    UI_PLEXA_filter_sketch,  // or string
    UI_PLEXA_filter_edge,
    UI_PLEXA_filter_face,
    UI_PLEXA_filter_solid_body,
    UI_PLEXA_filter_sheet_body,
    UI_PLEXA_filter_datum,
    UI_PLEXA_filter_point,
    UI_PLEXA_filter_csys,
    // In no menu: all that the link browser can show.
    UI_PLEXA_filter_browsed_with_components,
    UI_PLEXA_filter_browsed
};

struct UI_PLEXA_filter_choices_s {  // each a UI_PLEXA_filter_e
    int objects_and_parts = 0, features = 0, others = 0;
    int& of(LinkDialog kind) {
        if (kind == LinkDialog::objects_view || kind == LinkDialog::parts_view) return objects_and_parts;
        return kind == LinkDialog::features_view ? features : others;
    }
};
QDUTILSINT_EXPORT UI_PLEXA_filter_choices_s& ui_plexa_remembered_filters();  // for the session

// Each family of dialogs derives its own record from this.
struct LinkBrowserState {
    DLG_cb_data_s* dialog = nullptr;  // while it is up
    LinkDialog kind = LinkDialog::objects_view;
    UI_PLEXA_filter_choices_s filters = ui_plexa_remembered_filters();
    QDUI_selection_s geometry{};
    std::optional<SEL_filter_s> wanted{};  // by whoever asked for geometry: the "Filter" menu only narrows it
    bool excludes_thread_curves = false;   // also where they belong to a string
    bool converts_to_sketches = true;      // a curve of a sketch stands for that
};

// Sets the kinds that the selection takes; those of the link browser also its filter procedure.
QDUTILSINT_EXPORT void ui_plexa_set_geometry_filter(QDUI_selection_s* selection, int choice);
// The callback of the "Filter" menu; without a value it only applies the present choice again. The link browser resets
// its list's selection before it calls this.
QDUTILSINT_EXPORT void reset_selection(DLG_cb_data_s* dialog, LinkBrowserState* state, QDUI_value_cb_s* changed);
// 0 refuses the object. A curve of a sketch may be replaced by that.
QDUTILSINT_EXPORT int ui_plexa_base_selection_filter(SEL_selected_object_s* object, LinkBrowserState* state,
                                                     QDUI_selection_s* selection);
