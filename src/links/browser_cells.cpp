// What the rows of the link browser show, in whichever view.
#include "corebase/l10n.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "shapeops/linked_part_origin.h"
#include "shapeops/pmi_link.h"
#include "src/links/browser.h"
#include "viewkit/color_code.h"

using namespace QDS;

// Turns links and parts into the text and icon names the list displays, and puts finished rows
// into its tree. The text and icon functions work from their arguments and keep no state, so a
// view can call them in any order while it fills a LinkBrowserRow. ui_plexa_add_row then needs at
// least one cell, since the first one creates the item, and it sets no colour when the row's
// colour is 0.
TL_item_s* ui_plexa_add_row(EASYTL_app* list, const LinkBrowserRow& row) {
    TL_tree_list* tree = list->GetTree();
    TL_item_s* item = list->AddRow(row.parent, row.id, row.cells.front());
    for (long column = 1; column < std::ssize(row.cells); ++column) tree->SetCellText(item, column, row.cells[column]);
    tree->SetItemIcons(item, row.icon, row.icon);
    if (row.colour) tree->SetItemColour(item, COLOR_ask_hex_color_code(row.colour));
    if (TL_item_s* parent = tree->GetParentItem(item)) tree->ExpandItem(parent, TL_expand);
    return item;
}

std::string ui_plexa_or_nothing(const std::string& text) { return text.empty() ? ui_plexa_nothing : text; }

// An expression with formula "a" and value "5" reads "a=5"; without a value it stays "a".
std::string ui_plexa_link_text(const InfoRelation& link) {
    if (!link.IsExpression()) return ui_plexa_or_nothing(link.GetPartEntityName());
    const std::string value = link.GetValue();
    return link.GetFormula() + (value.empty() ? "" : "=" + value);
}

// The first match wins: a PMI object's own icon goes before the broken state, and broken goes
// before invalid.
std::string ui_plexa_link_icon(const InfoRelation& link) {
    if (link.IsPMI() && !PMI::Ask(link.object)->icon.empty()) return PMI::Ask(link.object)->icon;
    if (link.IsExpression()) return link.IsBroken() ? "breaklink" : "expressions";
    if (link.IsPlexaLink() && (link.IsBroken() || link.IsNewlyBroken())) return "breaklink";
    return link.IsInvalid() ? "link_warning" : FEATUTILS_PLEXA_get_link_icon(link.object);
}

std::string ui_plexa_timestamp_text(const InfoRelation& link, const char* no) {
    if (!link.IsPlexaLink() && !link.IsPMI()) return "";
    if (link.HasAtTimestamp() == Assy::Plexa::AtTimeStamp) return link.GetAtTimestampFeature();
    return link.HasAtTimestamp() == Assy::Plexa::NotAtTimeStamp ? nat110(no) : ui_plexa_nothing;
}

std::string ui_plexa_part_icon(const InfoPart& entry) {
    // An entry without a tag is looked up by its spec; if that finds no tag either, the part gets
    // the question mark.
    const tag_t part = entry.tag ? entry.tag : InfoPart::Named(entry.spec).tag;
    if (!part) return "questionmark";
    const bool is_piece = !OCC_ask_root_of_occ_part(part);
    const IP_origin origin = IP_ask_origin_of_part(part);
    if (origin == IP_origin::mirrored) return is_piece ? "mirrored_linkedpiecepart" : "linkedassypart";
    if (origin == IP_origin::linked && PART_is_part_fully_loaded(part))
        return is_piece ? "linkedpiecepart" : "linkedassypart";
    return is_piece ? "piecepart" : "assypart";
}
