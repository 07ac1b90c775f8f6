// A displayed part with lines, and what the window shows of it.
#pragma once
#include "qdutilsint/windows/mgw.h"
#include "tests/support/model.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/layout.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"
#include "viewkit/view_names.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/interlocks.h"

// The constructor makes the part the root part before the members of a derived fixture are built,
// so curves that such a fixture draws in its member initialisers already go into the part on
// display.
class Screen : public Model {
protected:
    Screen() { CONTEXT_set_root_part(part); }

    tag_t line(const char* name, QDS::Zelt::Vec3 from, QDS::Zelt::Vec3 to) {
        QDS::RM_entity* curve = RM_create_entity(part, *QDS::Zelt::line(from, to));
        curve->SetName(name);
        return curve->tag();
    }
    static tag_t view(int index) { return DSS_LYT_ask_views().at(index); }

    static std::vector<std::string> screen() {  // "Work: a b" for each view
        std::vector<std::string> views;
        for (const tag_t one : DSS_LYT_ask_views()) {
            views.push_back(OM_ask_user_name(one) + ":");
            // Names are added to the title just pushed, so a view that shows nothing gives its
            // title and colon alone, as in "Work:".
            for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(one)) views.back() += " " + shown.object->GetName();
        }
        return views;
    }
    auto state() const {  // all that a split screen has to put back
        constexpr int split_screen_state = 75;
        std::vector<int> colours;
        // Takes one colour per entity, in the part's order, so that comparing two states also
        // notices an entity left behind or lost, even when the colours of the others are
        // unchanged.
        for (const auto* entity : RM_ask_entities_of_part(part)) colours.push_back(entity->GetColor());
        return std::tuple(screen(), colours, DISPLAY_ask_current_layout(), VIEW_ask_modeling_views_in_part(part),
                          VIEW_names_borders(part).names, VIEW_names_borders(part).borders, MGW_ask_top_zorder(),
                          smUIinState(MB_ask_main_menubar(), split_screen_state), SEL_ask_default_scope(),
                          is_undo_button_locked(), DISP_OBJ_ask_objects(), DSS_HILT_ask_highlighted());
    }
};
