// A part with features, the browser's dialogs, and what their user sees and does.
#pragma once
#include <gmock/gmock.h>

#include <list>

#include "application/dbw/dependency_browser.h"
#include "corebase/error.h"
#include "featurecore/frec.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "tests/support/script.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

class Browser : public testing::Test {
protected:
    void SetUp() override { register_browser_clients(); }

    FEATURE_RECORD* make(const char* name, std::initializer_list<FEATURE_RECORD*> parents = {}) {
        FEATURE_RECORD* feature = FREC_create(part, "Feature", name);
        for (FEATURE_RECORD* parent : parents) feature->AddParent(parent);
        return feature;
    }

    // As in the graphics window.
    static void pick(const FEATURE_RECORD* feature) {
        PSCM_remove_all_objects(-1);
        pick_too(feature);
    }
    static void pick_too(const FEATURE_RECORD* feature) {
        PSCM_tag_selected(feature->tag());
        EVT_finish_event();
    }
    static void unpick(const FEATURE_RECORD* feature) {
        PSCM_tag_deselected(feature->tag());
        EVT_finish_event();
    }

    static QDS::QDTL_tree_list_manager::Expansion tells_the_browser() {
        return [](DLG_cb_data_s* dialog, bool expanded) {
            QDS::DBW_dbw* dbw = DBW_get_current_dbw();
            expanded ? dbw->OnDialogExpand(dialog) : dbw->OnDialogCollapse(dialog);
        };
    }

    // The rows that the user sees in a dialog, each on a line of its own.
    static std::string rows(std::size_t dialog = 0) {
        const std::string shown = UI_show().at(dialog);
        const std::size_t buttons = shown.rfind("<Expand Next Level>");
        return "\n" + shown.substr(shown.find('\n', buttons == shown.npos ? 0 : buttons) + 1);
    }
    // "Forward", "Back" and "Expand Next Level", as far as they can be pressed.
    static std::string buttons() {
        std::string pressable;
        for (const char* name : {"Forward", "Back", "Expand Next Level"})
            if (UI_show()[0].find("<" + std::string(name) + ">\n") != std::string::npos)
                pressable += name + std::string(" ");
        return pressable;
    }

    tag_t part = PART_create("bracket", "", PART_metric);
    QDS::QDTL_tree_list_manager panel{tells_the_browser()}, second_panel{tells_the_browser()};
};
