// "Part Library": from a class through the search criteria to the parts that were found, and one of them into its
// place.
#include "application/assembly/add_component.h"
#include "application/command.h"
#include "application/part_library/library.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "qdutilsint/part_library/class_selection.h"
#include "qdutilsint/part_library/search_criteria.h"
#include "qdutilsint/part_library/search_results.h"
#include "undoledger/undo.h"
#include "viewkit/dss_temp.h"
#include "widgetry/dialogs/question.h"
#include "zelt/mesh.h"

using namespace QDS;

namespace {

class PartLibrary {
public:
    void run();

private:
    bool search();
    int choose_part(RSET* found);
    void display(const std::string& part) const;
    void place(const std::string& part) const;

    const std::unique_ptr<DBC> m_library = read_part_library();
    ui_lib_search_crit_data_s m_criteria{.dbc = m_library.get(),
                                         .allow_change_class = 1,
                                         .allow_query_text = 1,
                                         .execute_on_ok = 1,
                                         .search_units = PART_ask_units(CONTEXT_ask_work_part()) == PART_english};
};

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
    add_component("Part Library", part, m_library->AskPartFile(m_criteria.class_name, part));
}

// By its edges, where it would be placed. The part is open only meanwhile.
void PartLibrary::display(const std::string& part) const {
    const UNDO_change change("Display");
    const int error = ERROR_catch("part_library", [&] {
        const tag_t loaded = load_component(m_library->AskPartFile(m_criteria.class_name, part));
        const Math::Transform place{wcs.origin, wcs.axes, PART_ask_scale(loaded, CONTEXT_ask_root_part())};
        for (const RM_entity* entity : RM_ask_entities_of_part(loaded))
            if (ES_solid_is_a_solid_body(entity->tag())) draw_edges(entity->GetShape(), place);
        return 0;
    });
    if (error) mtStatusAreaImmediate(part + " can't be displayed: " + ERROR_decode(error));
}

// Answers the response; MT_OK also stands for a part that couldn't be placed, once the user has been told.
int PartLibrary::choose_part(RSET* found) {
    char** keys = nullptr;
    const std::string cue = ask_cue_for_component();
    ui_lib_search_res_data_s results{
        .rset = found, .dbc = m_library.get(), .class_name = m_criteria.class_name, .cue = cue.c_str()};
    results.display_cb = [this](RSET*, const char* part, void*) {
        display(part);
        return 0;
    };
    const int response = UI_LIB_search_res_dialog(&results, false, &keys);
    const std::unique_ptr<char*, void (*)(void*)> owner(keys, SM_free);
    DSS_REFRSH_refresh_display();
    if (response == MT_OK) place(keys[0]);
    return response;
}

// False: the user wants back to the classes.
bool PartLibrary::search() {
    for (;;) {
        RSET* records = nullptr;
        const int response = UI_LIB_search_crit_dialog(&m_criteria, nullptr, nullptr, &records);
        const std::unique_ptr<RSET> found(records);
        if (response != MT_OK) return response != MT_BACK;
        const int choice = choose_part(found.get());
        if (choice == MT_OK || choice == MT_CANCEL) return true;
    }
}

void PartLibrary::run() {
    ui_lib_class_sel_data_s classes{.dbc = m_library.get()};
    while (UI_LIB_class_sel_dialog(&classes, nullptr) == MT_OK) {
        m_criteria.class_name = classes.selected_class;
        if (search()) return;
        classes.selected_class = m_criteria.class_name;  // it may have been changed there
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
