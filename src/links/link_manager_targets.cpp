// A pick, what stands for it inside a link, and what the user sees of that link.
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "featurecore/frec_facts.h"
#include "modelstore/history_free.h"
#include "occtree/original.h"
#include "prefstore/pman.h"
#include "shapeops/link_facts.h"
#include "src/links/link_maker.h"
#include "widgetry/dialogs/message.h"

namespace QDS::UI::Comp {

// ---- Picks ----
bool are_associative_links_allowed() {
    constexpr int allowed = 2;
    return PMAN_ask_int("Assemblies_AllowInterPart") == allowed;
}

bool is_history_free() { return PART_is_history_free(CONTEXT_ask_work_part()); }

tag_t component_of_pick(tag_t object) {
    return OCC_is_occurrence(object) ? OCC_ask_part_occurrence(object)
                                     : OCC_ask_root_of_occ_part(PART_ask_part_of_object(object));
}

tag_t component_of_source(const EXTRACT_link& link) {
    return link.GetXform() ? link.GetXform()->AskSourceComponent(CONTEXT_ask_work_occ()) : NULL_TAG;
}

std::optional<EXTRACT_kind> kind_of_pick(tag_t object) {
    const std::optional<EXTRACT_kind> kind = EXTRACT_ask_kind_for(object);
    return RM_ask_entity_type(OCC_ask_original(object)) != RM_feature || kind == EXTRACT_kind::sketch ? kind
                                                                                                      : std::nullopt;
}

int ask_about_links(const char* identifier, const std::string& text) {
    return is_history_free() ? MT_OK : MT_user_controlled_message(identifier, "Interpart Copy ", text, true);
}

// ---- Targets ----
tag_t first_output(const EXTRACT_link& link) {
    if (link.GetKind() == EXTRACT_kind::sketch) return link.tag();
    const std::vector<tag_t> outputs = link.GetOutputs();
    return outputs.empty() ? NULL_TAG : outputs.front();
}

static bool copies_a_body(const EXTRACT_link& link, const char* asker) {
    if (link.GetKind() == EXTRACT_kind::body || link.GetKind() == EXTRACT_kind::faces) return true;
    if (is_debugging_links())
        ERROR_lprintf("%s: frec is not a link%s.\n", asker,
                      PART_is_history_free(link.GetPart()->tag()) ? ", history-free mode is ON" : "");
    return false;
}

static tag_t find_target(const EXTRACT_link& link, tag_t object, const std::vector<tag_t>& targets,
                         const Repository* repository) {
    const tag_t output = link.GetOutput(object);
    for (const tag_t target : targets) {
        const tag_t source =
            link.IsAssociative() ? NULL_TAG : look_up(notes_of(repository, link.tag()).sources, target);
        if (target == output || (source && OCC_ask_original(source) == OCC_ask_original(object))) return target;
    }
    return NULL_TAG;
}

tag_t extracted_face(const EXTRACT_link& link, tag_t object, bool or_first, const Repository* repository) {
    const bool follows = copies_a_body(link, "AskExtractedFaceTag") && link.IsAssociative();
    const std::vector<tag_t> faces = ES_solid_ask_faces(first_output(link));
    if (const tag_t face = find_target(link, object, faces, repository)) return face;
    return (or_first || !follows) && !faces.empty() ? faces.front() : NULL_TAG;
}

tag_t extracted_edge(const EXTRACT_link& link, tag_t object) {
    const tag_t output = copies_a_body(link, "AskExtractedEdgeTag") ? link.GetOutput(object) : NULL_TAG;
    return RM_ask_entity_subtype(output) == RM_edge ? output : NULL_TAG;
}

tag_t extracted_curve(const EXTRACT_link& link, tag_t object, const Repository* repository) {
    if (!object) return NULL_TAG;
    const tag_t curve = find_target(link, object, link.GetOutputs(), repository);
    return curve ? curve : first_output(link);
}

// ---- Display ----
static const RDEBUG_token traces{"Assy_DIC_debug", "Links"};
bool is_debugging_links() { return traces.is_on(); }

static void blank(const EXTRACT_link& link, bool blanked) {
    for (const tag_t output : link.GetOutputs())
        if (ES_is_blanked(output) != blanked) TAG_ask<DisplayableObject>(output)->SetBlanked(blanked);
}

void show_link(const EXTRACT_link& link, bool associative) {
    blank(link, false);
    if (!associative && !is_debugging_links())
        drop_from_navigator(link);
    else if (!FREC_is_browseable(&link) && !FREC_facts(&link).owner)  // it was replaced, and is wanted again
        FREC_edit_facts(link.tag()).browseable = true;
}
void hide_link(const EXTRACT_link& link) { blank(link, true); }
void drop_from_navigator(const EXTRACT_link& link) { FREC_edit_facts(link.tag()).browseable = false; }

}  // namespace QDS::UI::Comp
