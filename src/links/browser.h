// What the files of the link browser share. The lists keep the selection; the state keeps what their rows stand for.
#pragma once
#include <memory>
#include <unordered_map>

#include "qdutilsint/links/link_browser.h"
#include "undoledger/undo.h"
#include "widgetry/trees/easytl_app.h"

using QDS::Assy::Plexa::InfoPart, QDS::Assy::Plexa::InfoRelation, QDS::Assy::Plexa::InfoRelationSet;
namespace QueryRelations = QDS::Assy::Plexa::QueryRelations;
namespace InfoUtils = QDS::Assy::Plexa::InfoUtils;

// ---- The lists of the three dialogs, and the buttons below them. A menu command has the number of its button. ----
namespace ObjectsItem {
enum { tree = 4, load, break_link, edit, accept, display, show_links, count = 18 };
}
namespace FeaturesItem {
enum { parts = 11, display, select_all_parts, load };
enum { links = 38, break_link, edit, accept, select_all_links, count = 47 };
}  // namespace FeaturesItem
namespace PartsItem {
enum { parts = 4, load, display, show_parts, count = 12 };
}

struct LinkBrowserSettings {
    enum Context { displayed_part, session } context = displayed_part;
    bool only_loaded = true, only_with_links = false, managed_relations = false, emphasis = false;
    struct Status {
        bool up_to_date = true, out_of_date = true, broken = true, frozen = true, suppressed = true;
        bool newly_broken = true;  // has no toggle
        bool operator==(const Status&) const = default;
    } status;
    bool expressions = true, position_independent = true, position_dependent = true, pmi = true;
    bool fetched = false;  // the data management has been asked since the browser was opened
};
LinkBrowserSettings& ui_plexa_browser_settings();  // for the session

struct LovGraphNode {  // an object in the chain of links; it has a relation, a set, or both
    std::optional<InfoRelation> relation{};
    std::optional<InfoRelationSet> set{};
    tag_t object = NULL_TAG;
    bool is_source = false, in_cycle = false;
    LovGraphNode* parent = nullptr;  // through which it was reached
    std::vector<std::unique_ptr<LovGraphNode>> children{};
    int height = 0;               // of the longest chain below it
    int row = 0, parent_row = 0;  // in the list, from 1 on; 0 is the top

    tag_t feature() const { return relation ? relation->object : NULL_TAG; }
    const QDS::Assy::Plexa::InfoAttributeSet& info() const {
        if (relation) return *relation;
        return *set;
    }
    bool is_fully_loaded() const { return info().part.GetLoadStatus() == ASSY_PLEXA_fully_loaded; }
};

struct LinkBrowser : LinkBrowserState {
    int view = UI_PLEXA_features_view;  // the value of the radio box
    LinkBrowserFocus focus;

    QDS::EASYTL_app* part_list = nullptr;  // of Features and Parts
    std::vector<InfoPart> parts;           // row n stands for entry n - 1
    int focus_row = 0;                     // among them, in Parts

    QDS::EASYTL_app* link_list = nullptr;           // of Objects and Features
    std::unordered_map<tag_t, InfoRelation> links;  // of the selected parts, before filtering; rows go by the tags
    std::vector<int> link_rows;                     // those that pass
    std::unique_ptr<LovGraphNode> source_root, dependent_root;
    std::vector<LovGraphNode*> nodes;  // row n stands for entry n - 1

    int selection_changes = 0;
    std::vector<tag_t> highlighted;
    std::vector<tag_t> to_edit;        // also to be selected again afterwards
    std::vector<int> change_marks;     // hidden until the view ends
    int tracking_mark = UNDO_no_mark;  // after the last change
    bool requery = false;              // the data management is to be asked again
    bool skipped_unloaded = false;     // the list of parts leaves some out

    bool shows(LinkDialog wanted) const { return kind == wanted; }
    std::vector<InfoPart> selected_parts() const;
    std::vector<LovGraphNode*> selected_nodes() const;
    std::vector<InfoRelation> selected_links() const;  // of Objects too
};

// ---- browser_cells.cpp: what rows of all views show ----
constexpr char ui_plexa_nothing[] = "--------------";
enum { ui_plexa_focus_colour = 207, ui_plexa_source_colour = 175, ui_plexa_dependent_colour = 133 };
struct LinkBrowserRow {
    int id, parent = QDS::EASYTL_app::top;
    std::vector<std::string> cells{};
    std::string icon{};
    int colour = 0;  // 0: the usual one
};
TL_item_s* ui_plexa_add_row(QDS::EASYTL_app* list, const LinkBrowserRow& row);
std::string ui_plexa_or_nothing(const std::string& text);
std::string ui_plexa_link_text(const InfoRelation& link);
std::string ui_plexa_link_icon(const InfoRelation& link);
std::string ui_plexa_timestamp_text(const InfoRelation& link, const char* no);
std::string ui_plexa_part_icon(const InfoPart& part);

// ---- browser_graph.cpp, browser_lists.cpp: filling the lists ----
void ui_plexa_build_object_view(LinkBrowser* state, bool highlight);
void ui_plexa_collect_candidate_parts(LinkBrowser* state);
void ui_plexa_fetch_bulk_part_data(LinkBrowser* state);  // the links of the selected parts
void ui_plexa_build_part_view(LinkBrowser* state);

// ---- browser_selection.cpp ----
void ui_plexa_selection_changed(LinkBrowser* state);  // highlights and buttons follow
void ui_plexa_highlight_object(LinkBrowser* state, tag_t object);
void ui_plexa_unhighlight_all(LinkBrowser* state);
void ui_plexa_select_parts(LinkBrowser* state, const std::function<bool(const InfoPart&)>& wanted);
void ui_plexa_select_links(LinkBrowser* state, const std::vector<tag_t>& features);
void ui_plexa_refresh_links(LinkBrowser* state);
void ui_plexa_refill_features_view(LinkBrowser* state);  // both lists, with the same things selected
void ui_plexa_focus_features_view(LinkBrowser* state, tag_t object);
void ui_plexa_focus_on_pick(LinkBrowser* state);

// ---- browser_sensitivity.cpp: what can be done with the selection ----
bool ui_plexa_can_load(const LinkBrowser* state);
bool ui_plexa_can_display(const LinkBrowser* state);
bool ui_plexa_can_break(const LinkBrowser* state);
bool ui_plexa_can_edit(const LinkBrowser* state);
bool ui_plexa_can_accept(const LinkBrowser* state);
bool ui_plexa_can_show_links(const LinkBrowser* state);
bool ui_plexa_can_show_parts(const LinkBrowser* state);
bool ui_plexa_is_editable(tag_t feature);

// ---- browser_parts.cpp: loading and displaying parts, and moving the focus ----
bool ui_plexa_load_selected_parts(LinkBrowser* state);  // true when one was loaded, or the chain was built again
void ui_plexa_make_displayed_part(LinkBrowser* state);
void ui_plexa_show_links_of_row(LinkBrowser* state);
void ui_plexa_show_parts_of_row(LinkBrowser* state);
void ui_plexa_activate_object_row(LinkBrowser* state, int row);
void ui_plexa_activate_part_row(LinkBrowser* state, int row);

// ---- browser_changes.cpp ----
void ui_plexa_break_links(LinkBrowser* state);
void ui_plexa_accept_broken_links(LinkBrowser* state);
void ui_plexa_begin_edit(LinkBrowser* state);  // ends the dialog, if there is something to edit
void ui_plexa_edit_links(LinkBrowser* state);

// ---- browser_items.cpp ----
MT_items ui_plexa_browser_items(LinkBrowser* state);  // without the callbacks of the dialog, and its selection
void ui_plexa_create_lists(LinkBrowser* state);

// ---- browser_dialogs.cpp ----
void ui_plexa_switch_view(LinkBrowser* state);  // to the one that the radio box shows
