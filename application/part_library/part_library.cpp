// "Part Library": from a class through the search criteria to the parts that were found, and one of them into its
// place.
#include "application/command.h"
#include "application/part_library/library.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "qdutilsint/part_library/class_selection.h"
#include "qdutilsint/part_library/search_criteria.h"
#include "qdutilsint/part_library/search_results.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "viewkit/dss_temp.h"
#include "widgetry/question.h"
#include "zelt/mesh.h"

using namespace QDS;

namespace {

class PartLibrary {
public:
    void run();

private:
    void display(const std::string& part) const;
    std::string choose_part(RSET* found, int* response) const;
    void place(const std::string& part) const;

    DBC& m_library = *ask_part_library();
    const char* m_class = nullptr;
};

// What the library keeps is for everybody: the session may use it, but not save it.
tag_t load_part(const std::string& file) {
    tag_t part = PART_ask_part_of_filename(file);
    if (part) return part;
    KQ_PART_load_status_s status;
    if (const int error = PART_load(file, &part, &status)) ERROR_raise(error);
    PART_facts(part).read_only = true;
    return part;
}

// As the work coordinate system stands.
Math::Transform ask_place() {
    Math::Transform place{wcs.origin, wcs.axes};
    CONTEXT_adjust_point(CONTEXT_displayed_space, wcs.origin, CONTEXT_work_space, place.origin);
    CONTEXT_adjust_matrix(CONTEXT_displayed_space, wcs.axes, CONTEXT_work_space, place.axes);
    return place;
}

void draw_edges(const Zelt::Shape& body, const Math::Transform& place) {
    const auto mesh = Zelt::mesh(body);
    if (!mesh) return;
    for (const Zelt::Facets& piece : (*mesh)->pieces) {
        if (!piece.triangles.empty()) continue;
        std::vector<Math::Point3> points;
        for (const Zelt::Vec3& point : piece.points) points.push_back(place(Math::to_point(point)));
        DSS_TEMP_display_polyline(points);
    }
}

}  // namespace

void PartLibrary::place(const std::string& part) const {
    const std::string file = m_library.AskPartFile(m_class, part);
    if (file.empty()) {
        mtErrorDialog("Part Library", {"The library has no file of " + part + "."});
        return;
    }
    UNDO_change change("Part Library");
    tag_t instance = NULL_TAG;
    const int error = ERROR_catch("part_library", [&] {
        const int refusal = OCC_add_instance(CONTEXT_ask_work_part(), load_part(file), ask_place(), "", &instance);
        return refusal ? refusal : UPDATE_do_update();
    });
    if (error) {
        mtErrorDialog("Part Library", {part + " can't be placed: " + ERROR_decode(error)});
        return;
    }
    change.keep();
    UI_print("Placed " + OM_ask_user_name(instance) + ".");
}

// By its edges, where it would be placed. The part is open only meanwhile.
void PartLibrary::display(const std::string& part) const {
    const UNDO_change change("Display");
    ERROR_catch("part_library", [&] {
        const tag_t loaded = load_part(m_library.AskPartFile(m_class, part));
        const Math::Transform place{wcs.origin, wcs.axes, PART_ask_scale(loaded, CONTEXT_ask_root_part())};
        for (const RM_entity* entity : RM_ask_entities_of_part(loaded))
            if (ES_solid_is_a_solid_body(entity->tag())) draw_edges(entity->GetShape(), place);
        return 0;
    });
}

std::string PartLibrary::choose_part(RSET* found, int* response) const {
    char** keys = nullptr;
    ui_lib_search_res_data_s results{.rset = found, .dbc = &m_library, .class_name = m_class};
    results.display_cb = [this](RSET*, const char* part, void*) {
        display(part);
        return 0;
    };
    *response = UI_LIB_search_res_dialog(&results, false, &keys);
    DSS_REFRSH_refresh_display();
    const std::unique_ptr<char*, void (*)(void*)> owner(keys, SM_free);
    return *response == MT_OK ? keys[0] : "";
}

// Back leads to the dialog before.
void PartLibrary::run() {
    ui_lib_class_sel_data_s classes{.dbc = &m_library};
    const int units = PART_ask_units(CONTEXT_ask_work_part()) == PART_english;
    ui_lib_search_crit_data_s criteria{
        .dbc = &m_library, .allow_change_class = 1, .allow_query_text = 1, .execute_on_ok = 1, .search_units = units};
    while (UI_LIB_class_sel_dialog(&classes, nullptr) == MT_OK) {
        criteria.class_name = classes.selected_class;
        int response = MT_OK;
        while (response != MT_BACK) {
            RSET* records = nullptr;
            response = UI_LIB_search_crit_dialog(&criteria, nullptr, nullptr, &records);
            const std::unique_ptr<RSET> found(records);
            classes.selected_class = m_class = criteria.class_name;
            if (response == MT_BACK) break;
            if (response != MT_OK) return;
            const std::string part = choose_part(found.get(), &response);
            if (response == MT_OK) return place(part);
            if (response == MT_CANCEL) return;
            response = MT_OK;
        }
    }
}

static const Command command{{.name = "Part Library",
                              .menu = "Assemblies",
                              .help = "Finds a standard part and places it at the work coordinate system.",
                              .obstacle =
                                  [] {
                                      const std::string obstacle = needs_work_part();
                                      return obstacle.empty() ? needs_part_library() : obstacle;
                                  },
                              .run = [] { PartLibrary().run(); }}};
