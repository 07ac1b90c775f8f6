// The dialogs of other libraries that the link commands start: a new part, and a mirrored one.
#include "application/start.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelaid/px.h"
#include "modelstore/part_creation.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "scriptrec/file_new.h"
#include "shapeops/linked_part.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;

// Why a new part can't have the name; empty where it can.
static std::string find_obstacle(const std::string& name) {
    if (name.empty()) return "Enter a name for the part.";
    // A status of zero means that the name can be used. The tests below go from particular causes
    // to general ones, and a status that none of them knows gets its own error text.
    const int status = ERROR_catch("new_part_dialogs", [&] { return PART_validate_part_for_creation(name); });
    if (status == PART_name_taken) return "There is a part of that name already.";
    if (status == CFI_not_found) return "Its folder doesn't exist.";
    // This has to stand before the general answer for a bad name. It applies only if the ending
    // belongs to a known type other than a part; an unknown ending gives type 0 and falls through
    // to the next test.
    if (const int type = CFI_get_file_type(name); status == CFI_bad_name && type && type != CFI_part)
        return "The name's ending means another format: " + CFI_ask_descriptive_name(type) + ".";
    if (status == CFI_bad_name) return "No part can have that name.";
    return status ? ERROR_decode(status) : "";
}

// The request belongs to the caller. Its builder is replaced only after OK, so any other response
// goes back with the request unchanged.
static int file_new(const UIFW_start_s& start) {
    auto& request = *static_cast<Gateway::FileNewUiType*>(start.object);
    std::string file = request.proposed_file;
    // Rows count from 0 and units from JA_millimetres, so millimetres become row 0 and the next
    // unit row 1. The sum below turns the row back, which ties the order of the menu's rows to
    // that of the units.
    int unit_row = request.units - JA_millimetres;
    // It runs on OK and reads the name through a reference, so it checks what is in the field by
    // then. False turns the OK down once the obstacle has been shown.
    const auto has_name = [&](auto*, auto*) {
        const std::string obstacle = find_obstacle(file);
        if (!obstacle.empty()) mtErrorDialog(request.title, {obstacle});
        return obstacle.empty();
    };
    const int response = mtDialogExtended("Enter a name for the new part", request.title,
                                          {{MT_TEXT, "Name", &file},
                                           {MT_OPTION_MENU, "Units", &unit_row, MT_rows{"Millimeters", "Inches"}},
                                           {MT_OK_CB, has_name}});
    if (response != MT_OK) return response;
    request.builder.reset(new JA_file_new_builder_s);
    request.builder->file = file;
    request.builder->units = JA_millimetres + unit_row;
    return MT_OK;
}

namespace {

// Asks for the name, mirror and reference set of a mirrored part and makes that part when OK is
// pressed. The dialog writes straight into the members, and picking a plane also switches the
// mirror menu. The request must outlive the object, as only a reference to it is kept; its
// new_part is set once the part has been made.
class MirrorDialog {
public:
    explicit MirrorDialog(IP_linked_mirror_part_s* request) : m_request(*request) {
        m_plane.scope = SEL_SCOPE_ANY_PART;
        SEL_enable_rm_types(&m_plane.filter, {RM_datum_plane});
        SEL_enable_named_filter(&m_plane.filter, "ORVANE_FE_PLANAR_FACE");
        // The scope lets the user pick in any part, so this is what holds him to the source part.
        // An object with no RM_entity behind it is refused too.
        m_plane.filter_procedure = [this](SEL_selected_object_s* object, auto*) {
            const auto* shown = PART_ask_shown<RM_entity>(object->tag);
            return (shown && shown->GetPart()->tag() == m_request.source_part) ||
                   SEL_refuse("it is not in the part that is mirrored");
        };
        m_plane.callback = [this](DLG_cb_data_s* dialog, auto*) { keep_latest_pick(dialog); };
    }
    ~MirrorDialog() { SEL_free_list(&m_plane.selected); }
    // The callbacks hold this, and the destructor frees the picks. A copy would call back into the
    // old object and free the same list again.
    MirrorDialog(const MirrorDialog&) = delete;

    int run() {
        return mtDialogExtended(
            "Enter a new part name and choose the mirror", title,
            {{MT_TEXT, "Part Name", &m_name},
             {MT_OPTION_MENU, "Mirror", &m_mirror, MT_rows{"YZ Plane", "XZ Plane", "XY Plane", "Selected Plane"}},
             {MT_SELECTION, "Plane", &m_plane},
             {MT_OPTION_MENU, "Reference Set", &m_set, m_sets},
             SEL_start_with_preselected(&m_plane),
             {MT_OK_CB, [this](auto*, auto*) { return create(); }}});
    }

private:
    static constexpr const char* title = "Create Linked Mirror Part";
    // The values are row numbers in the mirror menu, and the first three are also indices of the
    // axes in mirror(). Change all three places together.
    enum Mirror { yz, xz, xy, selected };

    void keep_latest_pick(DLG_cb_data_s* dialog) {
        // Without a new pick there is nothing to keep, and the menu stays as the user set it.
        if (m_plane.picked.empty()) return;
        SEL_keep_latest(&m_plane);
        m_mirror = selected;
        mtSetItemValue(dialog, MT_find_item(dialog, &m_mirror), nullptr);
    }

    // With a selected plane there must be a pick, since back() is read unchecked; create() makes
    // sure of that first.
    IP_mirror_s mirror() const {
        if (m_mirror == selected) return {PART_ask_shown<RM_entity>(m_plane.selected.back().tag)->tag()};
        const Zelt::Vec3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};  // the normal of each plane
        // Going round the axes in a cycle keeps the frame right-handed, with the normal last. For
        // xz, which is 1, it takes axes 2, 0 and 1: Z and X span the plane, and Y is the normal.
        return {.fixed = Zelt::Frame{{}, axes[(m_mirror + 1) % 3], axes[(m_mirror + 2) % 3], axes[m_mirror]}};
    }

    // The name is copied before the three strings are freed. A null result becomes an empty name,
    // which create() takes as a refusal.
    std::string checked_name() {
        char *leaf = nullptr, *directory = nullptr,
             *full = ui_plexa_check_new_part_name(m_name.data(), &leaf, &directory);
        const std::string name = full ? full : "";
        for (char* text : {leaf, directory, full}) SM_free(text);
        return name;
    }

    // Each check that can turn the OK down comes before the undo change is opened, so a refusal
    // leaves nothing to take back. If making the part raises an error, keep() isn't reached.
    bool create() {
        if (m_mirror == selected && m_plane.selected.empty()) {
            mtErrorDialog(title, {"Select a datum plane or a flat face."});
            return false;
        }
        if (!IP_are_components_loaded(m_request.source_part)) {
            mtErrorDialog(title, {"The parts of some components are not loaded.", "Open them first."});
            return false;
        }
        if (!IP_has_anything_to_link(m_request.source_part, m_sets[m_set])) {
            mtErrorDialog(title, {"This reference set holds nothing to link."});
            return false;
        }
        const std::string name = checked_name();
        if (name.empty()) return false;
        UNDO_change change(title);
        m_request.new_part = IP_create_new_link_part(m_request.source_part, name, m_sets[m_set], mirror());
        change.keep();
        return true;
    }

    IP_linked_mirror_part_s& m_request;
    // Its initial value reads m_request, so it has to be declared after that.
    const MT_rows m_sets = Assy::GetSortedRefsetNamesInParts({m_request.source_part});
    std::string m_name;
    int m_set = 0;
    Mirror m_mirror = yz;
    QDUI_selection_s m_plane;
};

}  // namespace

static int linked_mirror_part(const UIFW_start_s& start) {
    return MirrorDialog(static_cast<IP_linked_mirror_part_s*>(start.object)).run();
}

static void register_commands() {
    UIFW_register_command("QDS::GatewayUI::FileNew", file_new);
    UIFW_register_command("QDS::PartUI::LinkedMirrorPart", linked_mirror_part);
}
static const SessionStep step{{.name = "new part dialogs", .start = register_commands}};
