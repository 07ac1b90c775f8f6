/*
 * Finds where the selected faces bend most tightly, lists the smallest radii and marks their
 * places in the view. A command shows its dialog again and again; each round with faces gets a
 * fresh analysis, which first takes in the faces and then writes its result. The analysis sorts
 * bends by the sign of their radius into two groups, each keeping its minimum and all places that
 * reach it. Sheets and solids can't be mixed in one round. The marks of a round share one label
 * and stay until the next analysis or the end of the command.
 */
#include "qdutilsint/information/min_radius.h"

#include "corebase/error.h"
#include "featurecore/update_marks.h"
#include "modelaid/neighbours.h"
#include "modelaid/px.h"
#include "modelstore/solid.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/information/property_listings.h"
#include "toolshelf/listwin.h"
#include "undoledger/undo.h"
#include "viewkit/dss_temp.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_remembered.h"
#include "widgetry/selection/sel_command.h"
#include "zelt/face_facts.h"
#include "zelt/heal.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;

namespace {

// The tolerance serves twice: radii closer together than this count as equal, and a signed radius
// must exceed it to count as positive. The other number is where each group's minimum starts, so a
// larger radius never gets in.
constexpr double tolerance = 1e-10, largest = 10000;  // what bends less is of no interest

struct Place {  // in the displayed part
    Point3 point;
    Vector3 to_centre;  // of curvature
};

struct Group {
    int marker, font;  // by which the user tells them apart
    const char* legend;
    // The radius that all the places share, within the tolerance. It means nothing while there are
    // no places.
    double minimum = largest;
    std::vector<Place> places{};

    void offer(const Zelt::Bend& bend);
};

// A solid counts where a tool that comes from outside has to fit in. A sheet has two sides, each with its minimum.
class Analysis {
public:
    void add(const std::vector<tag_t>& faces);
    void list(bool makes_points) const;

private:
    bool add(tag_t face);  // false ends it
    bool has_found() const { return !m_groups[0].places.empty() || !m_groups[1].places.empty(); }
    void make_points() const;

    Group m_groups[2] = {{3, RM_solid_font, "Located at coneheads with solid font"},
                         {4, RM_dotted_font, "Located at coneheads with dotted font"}};
    bool m_has_solids = false, m_has_sheets = false, m_has_invalid = false;
};

// Keeps the minimum and its places in step. With a minimum of 5, a radius of 6 is dropped, another
// 5 adds a place, and a 4 becomes the minimum and throws the earlier places away.
void Group::offer(const Zelt::Bend& bend) {
    const double radius = std::abs(bend.radius);
    if (radius >= minimum + tolerance) return;
    if (radius < minimum - tolerance) {
        minimum = radius;
        places.clear();
    }
    // The centre lies along the normal for a positive radius and against it for a negative one, so
    // the sign, lost in the absolute value above, is needed once more here.
    places.push_back({Math::to_point(bend.point), (bend.radius > 0 ? 1 : -1) * Math::to_vector(bend.normal)});
}

// Stops at the first face that mixes sheets with solids; the faces after it aren't looked at. Both
// flags are then set, by which list knows that the result doesn't count.
void Analysis::add(const std::vector<tag_t>& faces) {
    for (const tag_t face : faces)
        if (!add(face))
            return base_ListWin_OutputLine(
                nat110("All faces must belong to either sheets or solids for valid analysis"));
}

bool Analysis::add(tag_t face) {
    const Zelt::Shape shape = PX_ask_seen_shape(face);
    const auto bends = Zelt::smallest_radii(shape);
    if (!bends) {
        if (Zelt::is_sound(shape)) ERROR_raise(bends.error.code);
        m_has_invalid = true;
    }
    if (bends->empty()) return true;
    // Faces without bends don't get this far, so a flat face of a solid among those of a sheet
    // doesn't make the selection a mixed one.
    const tag_t body = es7009(face);
    const bool is_sheet = ES_solid_is_a_sheet_body(body);
    // Bodies that are neither sheet nor solid are passed over without ending the analysis.
    if (!is_sheet && !ES_solid_is_a_solid_body(body)) return true;
    (is_sheet ? m_has_sheets : m_has_solids) = true;
    // Comes after the flags are set and before any bend is offered, so the face that makes the mix
    // adds nothing to the groups.
    if (m_has_solids && m_has_sheets) return false;
    for (const Zelt::Bend& bend : *bends) {
        const bool bends_outwards = bend.radius > tolerance;
        // A radius of 3 goes to the first group for either body. A radius of -3 goes to the second
        // group for a sheet, where it counts as 3, and is dropped for a solid. For solids the
        // second group therefore stays empty.
        if (is_sheet || bends_outwards) m_groups[bends_outwards ? 0 : 1].offer(bend);
    }
    return true;
}

void Analysis::make_points() const {
    // One change spans all the points of both groups, and it is kept only after the last of them
    // has been created.
    UNDO_change change("Minimum Radius Points");
    for (const Group& group : m_groups)
        for (const Place& place : group.places) {
            Point3 point;
            // Places are in the space of the displayed part but the points are created in the work
            // part, which may lie elsewhere in an assembly.
            CONTEXT_adjust_point(CONTEXT_displayed_space, place.point, CONTEXT_work_space, point);
            RM_create_entity(CONTEXT_ask_work_part(), *Zelt::point(to_zelt(point)));
        }
    change.keep();
}

void Analysis::list(bool makes_points) const {
    // The flags are asked first because a mixed selection may have filled a group before it was
    // noticed.
    if ((m_has_solids && m_has_sheets) || !has_found()) {
        base_ListWin_OutputLine(nat110("No minimum radius found"));
    } else {
        if (makes_points) make_points();
        for (const Group& group : m_groups) {
            if (group.places.empty()) continue;
            base_ListWin_OutputReal(CONTEXT_ask_work_part(), "Minimum radius value ", group.minimum, MEASURE_LENGTH);
            base_ListWin_OutputInteger("Number of points found = ", static_cast<int>(group.places.size()));
            base_ListWin_OutputLine(nat110(group.legend));
            for (const Place& place : group.places) {
                // Created points show the places themselves, so markers are drawn only without
                // them. The cone heads are drawn either way, as they tell the two groups apart by
                // font.
                if (!makes_points) DSS_TEMP_display_markers({place.point}, group.marker);
                DSS_TEMP_display_cone_head(place.point, place.to_centre, {.font = group.font});
            }
        }
    }
    if (!m_has_invalid) return;
    base_ListWin_OutputSep(LISTWIN_empty_line);
    base_ListWin_OutputLine(nat110("NOTE: One or more input objects are invalid"));
    base_ListWin_OutputLine(nat110("Run Examine Geometry Consistency test to detect invalid objects"));
}

class Command {
public:
    Command() { HELP_push_primary_context("ana_minimum_radius"); }
    ~Command() {
        HELP_pop_context();
        DSS_TEMP_delete_by_label(m_marks);
    }
    // A copy would pop the help context and delete the marks a second time.
    Command(const Command&) = delete;
    void run();

private:
    void analyse(const std::vector<tag_t>& faces, bool makes_points) const;

    const int m_marks = DSS_TEMP_new_label();  // of the last faces, for as long as the command runs
};

// The old marks go first, so that only those of the latest faces are seen. The label and the
// listing device are held as objects until the end of the method and so cover everything that is
// displayed and written in between.
void Command::analyse(const std::vector<tag_t>& faces, bool makes_points) const {
    DSS_TEMP_delete_by_label(m_marks);
    const DSS_TEMP_label label(m_marks);
    const BASE_LISTWIN_device device;
    base_ListWin_OutputSep(LISTWIN_empty_line);
    MODL_ui_info_work_part_header();
    Analysis analysis;
    analysis.add(faces);
    analysis.list(makes_points);
    if (const std::string doubt = FREC_ask_doubt(faces); !doubt.empty()) base_ListWin_OutputLine(doubt);
}

void Command::run() {
    // Static, so the toggle keeps its state from one round to the next and from one command to the
    // next.
    static MT_remembered<bool> makes_points;
    for (;;) {
        QDUI_selection_s selection;
        SEL_set_defaults(&selection, GIT_GCB_CLASS_LIKE_SELECTION, SEL_OVERRIDE_VIEW_GLOBAL | SEL_EXISTING_MASK);
        selection.filter = {{RM_solid, RM_face, SEL_any_face}};
        const int response =
            mtDialogExtended("Select face", "Minimum Radius",
                             {{MT_SELECTION, "", &selection},
                              {MT_TOGGLE, "Create Points at Minima", &makes_points.value, makes_points.note()},
                              SEL_start_with_preselected(&selection)});
        // The tags are copied out before the list is freed, and the list is freed before the
        // response is looked at, so leaving the dialog frees it too.
        const std::vector<tag_t> faces = SEL_ask_tags_in_list(&selection.selected);
        SEL_free_list(&selection.selected);
        if (response < MT_OK) return;
        // OK without any face just brings the dialog back.
        if (!faces.empty()) analyse(faces, makes_points);
    }
}

}  // namespace

void MODL_ui_info_min_radius() { Command().run(); }
