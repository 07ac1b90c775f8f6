// The items of the link browser's three dialogs, and their lists with columns and menus.
#include <algorithm>

#include "corebase/l10n.h"
#include "featurecore/frec.h"
#include "modelaid/prod_int.h"
#include "qdutilsint/menus/GatewayUI_CommonLabels.h"
#include "src/links/browser.h"
#include "toolshelf/rtenv.h"

using namespace QDS;
using System::L10N::Localize;

// Describes the contents of the browser dialog for each of its three views and builds the lists
// shown there. A command is described once, in a table for its list; ui_plexa_create_lists makes a
// popup menu of that table, and ui_plexa_browser_items makes a row of buttons of the same one, so
// both run the same function under the same rule. Toggles and choices write through pointers
// straight into the shared settings or the browser, and their callbacks then refresh or refill
// what depends on them. The lists are attached to tree controls of an existing dialog, so
// state->dialog must be there before they are created.
static const char source[] = "ui_plexa";

// ---- Commands ----
namespace {
using Rule = std::function<bool(const LinkBrowser*)>;
// The number identifies the command in menus and in lookups. A button made from it by
// Items::add_list carries no number, only its place in the order.
struct Command {
    int item;
    // Plain pointers, which are copied along with the command into callbacks; the texts must live
    // at least as long as the lists.
    const char *label, *icon;
    std::function<void(LinkBrowser*)> run;
    Rule can_run;
    // Taken from the label unless a sixth value is given, as for show_links and show_parts, whose
    // menu text differs in capitals from the button. It must stay declared after the label,
    // because members are initialized in that order.
    const char* menu_label = label;
};
// Each number in the menu has to occur among the commands, since create_list dereferences what it
// finds for it.
struct ListCommands {
    std::vector<Command> commands;  // in the order of their buttons
    std::vector<int> menu;
    // The tables below name the command closest to what activating a row does, such as edit for
    // the link list, whose on_activation begins an edit. Change the two together.
    int by_default;
};
}  // namespace

// The number is passed in because ObjectsItem, FeaturesItem and PartsItem each have their own
// value for the same command.
static Command load_command(int item) {
    return {item, nat110("Load Selected Parts"), "fileopen", ui_plexa_load_selected_parts, ui_plexa_can_load};
}
static Command display_command(int item) {
    return {item, GatewayUI::CommonLabels::GetMakeDisplayedPartPopupMenuLabel(),
            GatewayUI::CommonLabels::GetMakeDisplayedPartPopupMenuBitmap(), ui_plexa_make_displayed_part,
            ui_plexa_can_display};
}
static Command break_command(int item) {
    return {item, nat110("Break Link"), "breaklink", ui_plexa_break_links, ui_plexa_can_break};
}
static Command edit_command(int item) { return {item, nat110("Edit"), "edit", ui_plexa_begin_edit, ui_plexa_can_edit}; }
static Command accept_command(int item) {
    return {item, nat110("Accept Broken Link"), "check", ui_plexa_accept_broken_links, ui_plexa_can_accept};
}

static void ui_plexa_select_all_parts(LinkBrowser* state) {
    ui_plexa_select_parts(state, [](const InfoPart&) { return true; });
}
// Takes the rows shown, not state->links, so links hidden by the filter are not selected.
static void ui_plexa_select_all_links(LinkBrowser* state) {
    ui_plexa_select_links(state, {state->link_rows.begin(), state->link_rows.end()});
}
static bool has_parts(const LinkBrowser* state) { return !state->parts.empty(); }
static bool has_link_rows(const LinkBrowser* state) { return !state->link_rows.empty(); }

static ListCommands object_commands() {
    using namespace ObjectsItem;
    // The menu lists these in the reverse order of the buttons, and so do the link and part
    // tables; only the candidate table keeps one order for both.
    return {{load_command(load),
             break_command(break_link),
             edit_command(edit),
             accept_command(accept),
             display_command(display),
             {show_links, nat110("Show Links From/To Selected Feature"), "comp_select", ui_plexa_show_links_of_row,
              ui_plexa_can_show_links, nat110("Show Links from/to Selected Feature")}},
            {show_links, display, accept, edit, break_link, load},
            show_links};
}

static ListCommands candidate_commands() {
    using namespace FeaturesItem;
    return {{display_command(display),
             {select_all_parts, nat110("Select All Parts"), "select_all", ui_plexa_select_all_parts, has_parts},
             load_command(load)},
            {display, select_all_parts, load},
            load};
}

static ListCommands link_commands() {
    using namespace FeaturesItem;
    return {{break_command(break_link),
             edit_command(edit),
             accept_command(accept),
             {select_all_links, nat110("Select All Links"), "select_all", ui_plexa_select_all_links, has_link_rows}},
            {select_all_links, accept, edit, break_link},
            edit};
}

static ListCommands part_commands() {
    using namespace PartsItem;
    return {{load_command(load),
             display_command(display),
             {show_parts, nat110("Show Parts Linked From/To Selected Part"), "comp_select", ui_plexa_show_parts_of_row,
              ui_plexa_can_show_parts, nat110("Show Parts Linked from/to Selected Part")}},
            {show_parts, display, load},
            show_parts};
}

// ---- Lists ----
using Columns = std::vector<std::pair<std::string, int>>;  // titles, and widths in pixels

// Completes the options it was given with menu, command callback and first column, and so takes
// them by value. The columns must not be empty: the first one comes into being with the tree
// itself, through its title and options.column_width. The callbacks keep the browser as a pointer,
// which must therefore outlive the list.
static EASYTL_app* create_list(LinkBrowser* state, int item, const ListCommands& list, EASYTL_options_s options,
                               const Columns& columns) {
    // Captures the table by value, because the menu callbacks that use this outlive the call.
    const auto command_of = [list](int number) { return *std::ranges::find(list.commands, number, &Command::item); };
    // Builds the entries on each call, so the rules are asked about the selection of that moment.
    options.menu = [=] {
        std::vector<TL_menu_entry_s> entries;
        for (const int number : list.menu) {
            const Command command = command_of(number);
            // The two flags are independent: a default command whose rule fails is marked both as
            // default and as insensitive.
            const int flags =
                (number == list.by_default ? TL_menu_default : 0) | (command.can_run(state) ? 0 : TL_menu_insensitive);
            entries.push_back({TL_menu_command, flags, number, nullptr, command.menu_label, command.icon});
        }
        return entries;
    };
    options.on_command = [=](int number) { command_of(number).run(state); };
    options.column_width = columns.front().second;
    EASYTL_app* app = EASYTL_appFactory::Create(MT_ask_tree_control(state->dialog, item),
                                                nat110(columns.front().first.c_str()), options);
    // Starts at the second column, as the first was made with the tree.
    for (auto column = columns.begin() + 1; column != columns.end(); ++column)
        app->AddColumn(nat110(column->first.c_str()), column->second);
    return app;
}

// Puts the columns common to both link lists behind the special ones. In the Features view that
// makes six and six, and ui_plexa_add_link_row must supply its twelve cells in the same order.
static Columns with_link_columns(Columns columns) {
    columns.insert(columns.end(), {{"Link Status", 80},
                                   {"Link Type", 150},
                                   {"At Timestamp", 80},
                                   {"Context Assembly", 145},
                                   {"Last Modified By", 55},
                                   {"Date/Time", 55}});
    return columns;
}

// By their parts; within one, the features in their order, and then the rest.
static int compare_links(TL_tree_list* tree, long, TL_item_s* first, TL_item_s* second) {
    // The id of a row in this list is the tag of its link, as ui_plexa_add_link_row sets it.
    const tag_t a = EASYTL_app::AskIdOfItem(tree, first), b = EASYTL_app::AskIdOfItem(tree, second);
    const auto part_name = [](tag_t link) { return InfoPart::Of(PART_ask_part_of_object(link)).GetNameToDisplay(); };
    if (const int by_part = STR_collate(part_name(a), part_name(b))) return by_part;
    // Tuples compare from the left, and false sorts before true. A feature at timestamp 12 gives
    // (false, 12, tag), which precedes a feature at 30 and also anything that is no feature,
    // (true, 0, tag). The tag at the end decides ties, so two different links never compare as
    // equal.
    const auto place = [](tag_t link) {
        const auto* feature = TAG_ask<FEATURE_RECORD>(link);
        return std::tuple(!feature, feature ? feature->GetTimestamp() : 0, link);
    };
    // The second comparison yields 1 or 0, so the result is -1, 1 or 0 as a comparison callback
    // needs.
    return place(a) < place(b) ? -1 : place(b) < place(a);
}

// Serves the Features and the Parts view. Only the first may be sorted: in the Parts view the rows
// form a tree around the focus, and the place of a row tells whether it is a source or a
// dependent.
static EASYTL_app* create_part_list(LinkBrowser* state, int item, const ListCommands& commands, const char* layout,
                                    const char* last_column) {
    return create_list(state, item, commands,
                       {.sortable = state->shows(LinkDialog::features_view),
                        .layout_name = layout,
                        .on_selection = [=] { ui_plexa_refresh_links(state); },
                        .on_activation = [=](int row) { ui_plexa_activate_part_row(state, row); }},
                       {{"Part Name", 210}, {"Load Status", 80}, {last_column, 190}});
}

// Rows here are numbered from 1 by their place in state->nodes, unlike the link list, whose row
// ids are tags.
static EASYTL_app* create_object_list(LinkBrowser* state) {
    return create_list(
        state, ObjectsItem::tree, object_commands(),
        {.layout_name = "LinkedObjectViewLinks",
         .on_selection = [=] { ui_plexa_selection_changed(state); },
         .on_activation = [=](int row) { ui_plexa_activate_object_row(state, row); }},
        with_link_columns({{"Part Name", 210}, {"Load Status", 80}, {"Object Name", 105}, {"Product Interfaces", 80}}));
}

static EASYTL_app* create_link_list(LinkBrowser* state) {
    // Editing works on the selection, so the activated row is made the only selected one first.
    // The cast turns the row id back into the tag it was made from.
    const auto edit = [=](int row) {
        ui_plexa_select_links(state, {static_cast<tag_t>(row)});
        ui_plexa_begin_edit(state);
    };
    const std::string interface =
        Localize(source, "InterpartLinkBrowserParentInterfaceColumnName", "Parent Interface").to_locale();
    return create_list(state, FeaturesItem::links, link_commands(),
                       {.sortable = true,
                        .compare = compare_links,
                        .layout_name = "LinkedFeatureViewLinksList",
                        .on_selection = [=] { ui_plexa_selection_changed(state); },
                        .on_activation = edit},
                       with_link_columns({{"Linked Feature", 170},
                                          {"User Name", 170},
                                          {"Part Name", 210},
                                          {"Parent Part", 180},
                                          {"Parent Object", 105},
                                          {interface, 105}}));
}

// Sets only the lists that the current view has: the Objects view gets no part list and the Parts
// view no link list. Code that uses either pointer has to know which view is shown.
void ui_plexa_create_lists(LinkBrowser* state) {
    if (state->shows(LinkDialog::objects_view)) {
        state->link_list = create_object_list(state);
    } else if (state->shows(LinkDialog::parts_view)) {
        state->part_list =
            create_part_list(state, PartsItem::parts, part_commands(), "LinkedPartViewParts", "Link Types");
    } else {
        state->part_list =
            create_part_list(state, FeaturesItem::parts, candidate_commands(), "LinkedFeatureViewPartsList", "Links");
        state->link_list = create_link_list(state);
    }
}

// ---- Items ----
namespace {
// Collects the dialog items in one flat sequence and binds their callbacks and rules to the
// browser. It is a local object of ui_plexa_browser_items, gone before the dialog calls anything
// back.
class Items {
public:
    explicit Items(LinkBrowser* state) : m_state(state) {}

    void add(const MT_items& more) { all.insert(all.end(), more.begin(), more.end()); }
    // The tree, followed by one button for each command in table order. The tree's rule is asked
    // every time, while those of the buttons are remembered for each selection.
    void add_list(int height, const Rule& has_rows, const ListCommands& list) {
        all.push_back({MT_TREE, "", MT_attribute(MT_HEIGHT, height), when(has_rows)});
        for (const Command& command : list.commands)
            all.push_back({MT_BUTTON, command.label, MT_attribute(MT_BITMAP, command.icon), on(command.run),
                           when_selected(command.can_run)});
    }
    // A label, and the choice that it names.
    void add_choice(MT_item_kind kind, const char* label, MT_data_t value, const std::vector<const char*>& choices,
                    const std::function<void(LinkBrowser*)>& changed) {
        MT_rows rows;
        for (const char* choice : choices) rows.push_back(nat110(choice));
        add({{MT_LABEL, nat110(label)},
             {kind, "", value, rows, MT_attribute(MT_IN_SAME_ROW), on(changed, MT_CHANGED)}});
    }
    // Each value is a pointer that the toggle keeps, so it must point to something as lasting as
    // the static settings. Labels are strings because one of them is localized at run time.
    void add_toggles(const std::vector<std::pair<std::string, bool*>>& toggles,
                     const std::function<void(LinkBrowser*)>& changed, const MT_enabled_if& enabled_if = {}) {
        for (const auto& [label, value] : toggles)
            all.push_back({MT_TOGGLE, nat110(label.c_str()), value, on(changed, MT_CHANGED), enabled_if});
    }
    // Copies the function and the browser pointer into the callback. Capturing this instead would
    // leave it pointing to an Items that no longer exists.
    MT_on on(const std::function<void(LinkBrowser*)>& run, int reason = MT_ANY_REASON) const {
        return {reason, [run, state = m_state](auto*, auto*) { run(state); }};
    }
    // Asks the rule each time without remembering, which suits cheap ones such as whether a
    // container is empty.
    MT_enabled_if when(const Rule& rule) const {
        return {[=, state = m_state] { return rule(state); }};
    }
    // Looks at all that is selected, so it is asked anew only for another selection.
    MT_enabled_if when_selected(const Rule& rule) const {
        // The old count starts at -1 so that the first question reaches the rule. Afterwards, with
        // 4 remembered and a count of 5, exchange returns 4 and stores 5, and the rule is asked;
        // the next time 5 meets 5 and the kept answer is returned. Whatever else alters an answer
        // must therefore also count as a change of selection. Each button has its own memory,
        // hence mutable.
        return {[=, state = m_state, answered = -1, answer = false]() mutable {
            if (std::exchange(answered, state->selection_changes) != state->selection_changes) answer = rule(state);
            return answer;
        }};
    }

    MT_items all;

private:
    LinkBrowser* const m_state;
};
}  // namespace

static bool has_nodes(const LinkBrowser* state) { return !state->nodes.empty(); }
// Counts links that the filter hides as well, unlike has_link_rows.
static bool has_links(const LinkBrowser* state) { return !state->links.empty(); }

// The text is chosen while the items are built and does not follow a later change of
// constraints_delayed.
static MT_item_s links_label(const char* usual, const char* delayed) {
    return {MT_LABEL, nat110(Assy::Plexa::Facts().constraints_delayed ? delayed : usual)};
}

static void add_object_items(Items& items) {
    constexpr int height = 150;
    items.add({links_label("Interpart Links", "Interpart Links       (Constraints Delayed)")});
    items.add_list(height, has_nodes, object_commands());
    items.add({{MT_SEPARATOR}, {MT_LABEL, nat110("Settings")}});
    // The toggle writes the browser's own setting, and the callback passes it on to the product
    // interface session.
    items.add_toggles({{"Emphasize Product Interface Geometry", &ui_plexa_browser_settings().emphasis}},
                      [](LinkBrowser*) { PROD_INT_session().emphasis = ui_plexa_browser_settings().emphasis; });
}

static void add_candidate_items(Items& items) {
    constexpr int height = 100;
    LinkBrowserSettings& settings = ui_plexa_browser_settings();
    // The focus is dropped before the refill, so that the list is built for the new filter without
    // holding on to a part chosen under the old one.
    const auto changed = [](LinkBrowser* state) {
        state->focus.part = {};
        ui_plexa_refill_features_view(state);
    };
    items.add({{MT_LABEL, nat110("Parts")}, {MT_LABEL, nat110("Filter")}});
    items.add_choice(MT_OPTION_MENU, "Context", &settings.context, {"All in Displayed Part", "All in Session"},
                     changed);
    // When collecting candidates, this setting matters only on the walk through the displayed
    // part's occurrences, so the toggle is enabled for that context alone.
    items.add_toggles({{"Show Only Loaded Parts", &settings.only_loaded}}, changed,
                      MT_enabled_if([&settings] { return settings.context == LinkBrowserSettings::displayed_part; }));
    items.add_toggles(
        {{"Show Only Parts Containing Links", &settings.only_with_links},
         {Localize(source, "LB_dont_query_wxin", "Include Wexa Relations").to_locale(), &settings.managed_relations}},
        changed);
    // Hides the toggle added last, the one for managed relations, so it must stay last in the call
    // above. As it is hidden and not left out, the sequence of items is the same in either case.
    items.all.back().visible = RTENV_ask_qdmanager_active();
    items.add({{MT_SEPARATOR}});
    items.add_list(height, has_parts, candidate_commands());
}

static void set_every_status(LinkBrowser* state, bool on) {
    // Six flags for five toggles: newly_broken has no toggle of its own and follows these two
    // buttons.
    const LinkBrowserSettings::Status all{on, on, on, on, on, on};
    // Stores the new flags and compares the old ones in one step; if nothing changed, the list
    // need not be refreshed.
    if (std::exchange(ui_plexa_browser_settings().status, all) == all) return;
    // The flags were changed behind the toggles, which have to be told to show them.
    MT_show_values(state->dialog);
    ui_plexa_refresh_links(state);
}

static void add_link_items(Items& items) {
    constexpr int height = 140;
    LinkBrowserSettings& settings = ui_plexa_browser_settings();
    // Depends on the links found, not on the rows shown. With has_link_rows, a filter that hid
    // every link would disable the very toggles needed to bring them back.
    const MT_enabled_if filters = items.when(has_links);
    // Used twice, for the toggles and for the two buttons; each use needs an MT_COLUMNS_END of its
    // own.
    const MT_item_s row{MT_COLUMNS, "", MT_attribute(MT_ROWS_OR_COLUMNS, 3)};
    items.add({{MT_SEPARATOR},
               links_label("Interpart Links in Selected Parts",
                           "Interpart Links in Selected Parts       (Constraints Delayed)"),
               {MT_LABEL, nat110("Filter")},
               {MT_FRAME, nat110("Status")},
               row});
    items.add_toggles({{"Active (Up-to-date)", &settings.status.up_to_date},
                       {"Active (Out-of-date)", &settings.status.out_of_date},
                       {"Broken", &settings.status.broken},
                       {"Frozen", &settings.status.frozen},
                       {"##20Suppressed", &settings.status.suppressed}},
                      ui_plexa_refresh_links, filters);
    // Closes the columns opened before the toggles, sets the buttons in new ones, and ends the
    // Status frame. The Link Type frame opened at the end is closed after its toggles.
    items.add(
        {{MT_COLUMNS_END},
         row,
         {MT_BUTTON, nat110("Set All"), items.on([](LinkBrowser* state) { set_every_status(state, true); }), filters},
         {MT_BUTTON, nat110("Clear All"), items.on([](LinkBrowser* state) { set_every_status(state, false); }),
          filters},
         {MT_COLUMNS_END},
         {MT_FRAME_END},
         {MT_FRAME, nat110("Link Type")}});
    items.add_toggles({{"Expressions", &settings.expressions},
                       {"Position Independent", &settings.position_independent},
                       {"Position Dependent", &settings.position_dependent},
                       {"PMI", &settings.pmi}},
                      ui_plexa_refresh_links, filters);
    items.add({{MT_FRAME_END}, {MT_SEPARATOR}});
    items.add_list(height, has_links, link_commands());
}

// The items fit the view that is current during the call; after a switch they have to be built
// anew. The radio box comes first in all views, bound directly to state->view.
MT_items ui_plexa_browser_items(LinkBrowser* state) {
    constexpr int parts_height = 150;
    Items items(state);
    items.add_choice(MT_RADIO_BOX, "Links to Investigate", &state->view, {"Objects", "Features", "Parts"},
                     ui_plexa_switch_view);
    items.add({{MT_SEPARATOR}});
    if (state->shows(LinkDialog::objects_view)) {
        add_object_items(items);
    } else if (state->shows(LinkDialog::parts_view)) {
        items.add({{MT_LABEL, nat110("Interpart Links")}});
        items.add_list(parts_height, has_parts, part_commands());
    } else {
        add_candidate_items(items);
        add_link_items(items);
    }
    items.add({{MT_SEPARATOR}});
    return items.all;
}
