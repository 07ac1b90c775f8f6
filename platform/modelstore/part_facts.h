// What other applications and services know about a part, and this one only asks. They hold for the session.
#pragma once
#include "corebase/om.h"

enum class PART_kind { model, fem, simulation, assembly_fem, scenario };

// What becomes of a part's pictures when it is saved.
enum PART_preview_e { PART_no_preview = 0, PART_preview_at_save = 1, PART_preview_kept = 2 };
enum PART_mv_preview_e {
    PART_no_view_previews = 0,
    PART_view_previews_at_save = 1,
    PART_view_preview_at_view_save = 2,
    PART_view_previews_kept = 3
};

struct PART_facts_s {
    PART_kind kind = PART_kind::model;
    tag_t master = NULL_TAG;  // of a scenario or an FEM part: the model that it is about
    bool family_template = false, workset = false;
    bool piece_part = false;    // it may have no components
    std::string mirror_source;  // of an exact mirror part
    int cae_data_set = 0;       // the type of the analysis data that it is; 0: none

    // ---- What its file and the site allow ----
    bool read_only = false;  // whatever its file allows
    bool encrypted = false;
    bool blocked = false;  // it is secret, and above the user's clearance
    bool logged = false;   // it is secret, and its use is recorded

    // A transient part lives only in this session, until a Save As makes it lasting.
    bool transient = false, transient_in_database = false, must_stay_transient = false;

    // ---- What is shown of it ----
    int preview = PART_preview_at_save, view_previews = PART_view_preview_at_view_save;
    bool display_suppressed = false;
    std::vector<tag_t> plot_views;  // those that show a diagram in place of the model
};
PART_facts_s& PART_facts(tag_t part);  // to set them
const PART_facts_s& PART_ask_facts(tag_t part);

inline bool PART_is_fem_part(tag_t part) { return PART_ask_facts(part).kind == PART_kind::fem; }
inline bool PART_is_simulation_part(tag_t part) { return PART_ask_facts(part).kind == PART_kind::simulation; }
inline bool PART_is_afem_part(tag_t part) { return PART_ask_facts(part).kind == PART_kind::assembly_fem; }
inline bool PART_is_scenario_part(tag_t part) { return PART_ask_facts(part).kind == PART_kind::scenario; }
inline bool PART_is_cae_part(tag_t part) {
    return PART_ask_facts(part).kind != PART_kind::model && !PART_is_scenario_part(part);
}
inline int PART_ask_preview_flags(tag_t part) { return PART_ask_facts(part).preview; }
inline int PART_ask_mv_preview_flags(tag_t part) { return PART_ask_facts(part).view_previews; }
inline bool PART_is_family_template(tag_t part) { return PART_ask_facts(part).family_template; }

void PART_ask_remove_transience_on_save_as(tag_t part, bool* remove, bool* stop);
void PART_remove_transience_on_save_as(tag_t part);  // undo takes it back in the session, but not in the database

tag_t PART_ask_master_part_fm_motion(tag_t scenario);
std::string PART_ask_scen_dir_fm_master(tag_t master);  // beside its file, and named like it
std::vector<tag_t> PART_ask_referencing_fem_parts(tag_t master);
