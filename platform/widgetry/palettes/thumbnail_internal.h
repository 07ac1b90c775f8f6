// A thumbnail list, for the toolkit's own files.
#pragma once
#include "widgetry/palettes/thumbnail.h"

struct TNL_thumbnail_list_s {
    enum { unknown = -2, hidden = -1 };
    struct Entry {
        UICOM_thumbnail_item_s item;
        int shown_in = unknown;  // the filter's group; or one of these
    };
    struct Group {
        UICOM_thumbnail_group_s title;
        std::vector<Entry> entries{};
    };

    TNL_tab_s* tab = nullptr;  // null: it stands in a dialog
    int toolbar = 0;
    TNL_callbacks_s callbacks{};
    std::vector<Group> groups{};
    int view_type = UICOM_previews, visual_style = 0;
    bool is_sensitive = true, has_pins = false, tooltip_describes = false;

    std::optional<std::vector<UICOM_thumbnail_group_s>> filter_groups{};  // none: the items stand in their own
    bool has_passing_filter = false;                                      // not the owner's
    // What the user sees, from the top down: items, and groups without an item for their titles.
    std::vector<TNL_place_s> rows{};
    bool is_arranged = false;
    int top_row = 0;
    TNL_place_s selected{};

    Entry* find(TNL_place_s place);  // or null
    void forget_filter();
    void classify(const TNL_filter_s& filter);
    void arrange();
    const UICOM_thumbnail_group_s& title_of(int group) const;  // as the user sees them
};
