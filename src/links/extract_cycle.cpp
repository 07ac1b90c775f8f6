/*
 * Takes selected objects one at a time from the list to a finished link, and holds the questions,
 * transforms and messages needed on the way. attempt() sets an undo mark and calls link_one(),
 * which clears the state of the previous object and runs the builder's step. The step calls back
 * into place(), the questions, create() and hide(); place() has to precede the duplicate question
 * and create(), which both read its transform. Back in link_one(), the model is updated, hidden
 * sources are tied to the link, and the result is counted and recorded. The user's No to All and
 * the reported error codes live in the run, beyond a single cycle.
 */
#include "src/links/extract_cycle.h"

#include "corebase/localize.h"
#include "corebase/raise_if.h"
#include "featurecore/parent_frec.h"
#include "modelaid/looks.h"
#include "modelaid/prod_int.h"
#include "modelstore/update.h"
#include "qdutilsint/links/ui_extract.h"
#include "scriptrec/link_xform.h"
#include "scriptrec/xforms.h"
#include "spacework/so.h"
#include "src/links/prototype.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/qd_reason.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"

using namespace QDS;

static const char source[] = "ui_extract";

// One state for the whole process, made on first use. The code that starts a run sets the flags
// here, and the transform functions and the recorder read them.
UI_EXTRACT_state_s& UI_EXTRACT__state() {
    static UI_EXTRACT_state_s state;
    return state;
}

// ---- The output recorder ----
void UI_EXTRACT__set_output_recorder(FEATURE_RECORD** feature, tag_t* object) {
    UI_EXTRACT__state().recorded_feature = feature;
    UI_EXTRACT__state().recorded_object = object;
}

// Each call overwrites the one before, so the last link made is what stays recorded. A null object
// changes nothing, which lets a builder opt out for a single link.
static void record(FEATURE_RECORD* feature, tag_t object) {
    const UI_EXTRACT_state_s& state = UI_EXTRACT__state();
    if (!state.recorded_feature || !state.recorded_object || !object) return;
    *state.recorded_feature = feature;
    *state.recorded_object = object;
}

// ---- Transforms ----
tag_t UI_EXTRACT_create_xform(tag_t object, SO_update_option_t option, tag_t* prototype, bool) {
    const auto& transforms = OrvaneOpen::XformCollection;
    const tag_t part = CONTEXT_ask_work_part();
    tag_t xform = NULL_TAG;
    // With position independence the transform has its origin at zero, unit axes and a scale of 1,
    // so the place of the occurrence is ignored, and so is the update option. In both branches a
    // failure is only logged, and the caller may get a null tag.
    if (!UI_EXTRACT__state().position_independent) {
        constexpr bool fixed = false;
        JAM_log_failure(
            transforms.CreateOccurrenceTransform.journalled(part, object, option, fixed, prototype, &xform));
        return xform;
    }
    if (prototype) *prototype = OCC_ask_original(object);
    JAM_log_failure(transforms.CreateTransform(part, {}, {1, 0, 0}, {0, 1, 0}, SO_after_modeling, 1.0, &xform));
    return xform;
}

// A link knows its own timestamp and source, so its transform needs neither.
tag_t UI_EXTRACT__create_link_transform(tag_t object, SO_update_option_t, tag_t* prototype, bool placed_by_assembly,
                                        bool) {
    const tag_t part = CONTEXT_ask_work_part();
    if (prototype) *prototype = OCC_ask_original(object);
    // Either the argument or the flag of the run is enough to leave the assembly position out.
    // Unlike UI_EXTRACT_create_xform, this raises an error when the transform cannot be made.
    if (!placed_by_assembly || UI_EXTRACT__state().position_independent) return IP_create_pilo_xform(part)->tag();
    tag_t xform = NULL_TAG;
    ERROR_raise_if(OrvaneOpen::LinkXformCollection.CreateExtractTransform.journalled(part, object, &xform));
    return xform;
}

// Makes a link outside any LinkCycle, with a transform the caller supplies. It is neither counted
// nor checked for duplicates, and errors are raised for the caller to handle.
void UI_EXTRACT__extract_point_at(tag_t point, tag_t link_transform, bool record_it) {
    EXTRACT_link* link = nullptr;
    ERROR_raise_if(EXTRACT_create(
        {.part = CONTEXT_ask_work_part(), .sources = {point}, .xform = TAG_ask<IP_xform>(link_transform)}, &link));
    if (record_it) record(link, link->GetOutputs().front());
    EXTRACT_set_color_and_layer(*link, point);
}

// ---- What the user is asked and told ----
bool UI_EXTRACT__confirm_duplicate(tag_t object, bool* skip_all) {
    // Remembered so that an object which was highlighted before the question stays so after it.
    const bool was_highlighted = DSS_HILT_is_highlighted(object);
    DSS_HILT_highlight_object(object);
    // Yes comes back as MT_OK and No to All as MT_CANCEL. Any other answer declines this object
    // alone.
    const int answer = mtWarningDialog(
        nat110("Extract"),
        {nat110("An extraction of the highlighted object already exists in this part, due to an earlier operation."),
         nat110("Do you really want to create another?")},
        {{nat110("&Yes")}, {nat110("&No")}, {nat110("No to &All")}});
    if (!was_highlighted) DSS_HILT_unhighlight_object(object);
    *skip_all = answer == MT_CANCEL;
    return answer == MT_OK;
}

void UI_EXTRACT__warn_product_interface(int code) {
    if (code != EXTRACT_interface_asleep && code != EXTRACT_interface_without_geometry) return;
    // The exchange sets the flag and tells its old value in one step, so the first of these
    // warnings is shown and later ones are dropped until the next run clears the flag.
    if (std::exchange(UI_EXTRACT__state().has_warned_of_interface, true)) return;
    constexpr System::L10N::Localizer localize{source, "Plexa MODE->Copy Geometry to ..."};
    mtMessage(localize("BPI_warning", "Product Interface"),
              {localize("CM_PI_INFER_FAILED", "Cannot infer a valid product interface."), ERROR_decode(code)});
}

// The dialog appears once for each code in a run, but the undo happens for every failure. Ten
// bodies failing for the same reason give one dialog and ten undos.
void UI_EXTRACT__roll_back_failed_link(int mark, int code, std::set<int>* reported_errors) {
    if (reported_errors->insert(code).second)
        mtErrorDialog(nat110("Extract"), {ERROR_decode(code), nat110("Unable to create object. Performing an undo.")});
    UNDO_QD_undo_to_mark(mark);
    if (const int error = UNDO_QD_delete_mark(mark))
        ERROR_internal(source, __LINE__, "UNDO_QD_delete_mark failed code %d\n", error);
}

// ---- Product interfaces ----
tag_t UI_EXTRACT__infer_product_interface(tag_t object, const OM::Set& selected_prototypes) {
    const tag_t prototype = OCC_ask_original(object), own = PROD_INT_get_product_interface_of_tag(prototype);
    tag_t entry = PROD_INT_get_product_interface_of_tag(OM_ask_object_tag(MODL_ask_parent_frec(prototype)));
    if (!entry) entry = EXTRACT_UTILS_InferPIForGivenEntBackupMethod(prototype);
    // Outputs that belong to a whole do not count. If a feature makes two independent curves and
    // only one is selected, the other is left out, and the answer falls back to the object's own
    // interface, which may be null.
    const auto is_left_out = [&](const RM_entity* output) {
        return !output->GetWhole() && !selected_prototypes.contains(output->tag());
    };
    if (!entry || std::ranges::any_of(RM_ask_entities_of_feature(PROD_INT_ask_orvane_tag(entry)), is_left_out))
        return own;
    return entry;
}

// ---- Going through the objects ----
static void show_status(const char* text, int count) {
    // Both the text for one and the text for several are formatted with the count, so either may
    // contain a %d or do without.
    constexpr std::size_t longest = 132;
    mtStatusAreaImmediate(std::string(STR_cut(UString::format(nat110(text), count), std::string::npos, longest)));
}

// The options and texts are copied, but the existing extracts, the run and the first object are
// held by reference or pointer and must outlive the cycle. A null first object means that the
// caller does not want it.
LinkCycle::LinkCycle(const UI_EXTRACT_options_s& options, const IP_distinct_extracts& existing, UI_EXTRACT_run_s* run,
                     tag_t* first_created, const Texts& texts)
    : options(options), m_existing(existing), m_run(*run), m_first_created(first_created), m_texts(texts) {
    if (options.show_progress) mtStatusAreaImmediate(nat110(texts.before));
}

int LinkCycle::finish() const {
    if (options.show_progress) show_status(m_count == 1 ? m_texts.one : m_texts.several, m_count);
    return m_count;
}

// Asks for the original, since an object in the list may have been deleted by a link or an undo
// earlier in the run. The loops therefore test this right before each object.
bool LinkCycle::is_there(tag_t object) { return TAG_ask<RM_object>(OCC_ask_original(object)); }

void LinkCycle::link_each(const SEL_list_s& list, const char* mark_name, const Step& step) {
    for (const SEL_selected_object_s& entry : list)
        if (is_there(entry.tag) && !is_stopped()) attempt(mark_name, [&] { link_one(entry.tag, step); });
}

// Relies on the order of the enumerators: a code outside this range is raised by attempt() and
// ends the run instead of costing a single object.
static bool is_about_geometry(int code) {
    return SO_is_an_so_error(code) || (code >= EXTRACT_cannot_link && code <= EXTRACT_not_together);
}

bool LinkCycle::attempt(const char* mark_name, const std::function<void()>& change) {
    UNDO_change mark(mark_name, UNDO_hidden);
    try {
        change();
    } catch (const Error::Exception& error) {
        if (!is_about_geometry(error.GetCode())) ERROR_rethrow_severe(source);
        UI_EXTRACT__roll_back_failed_link(mark.mark(), error.GetCode(), &m_run.reported_errors);
        return false;
    }
    // Reached only if the change raised nothing.
    mark.keep();
    return true;
}

static tag_t ask_as_seen(tag_t made) {  // in the work part, which may be a component
    const tag_t seen = OCC_find_occurrence(CONTEXT_ask_work_occ(), made);
    return seen ? seen : made;
}

void LinkCycle::link_one(tag_t object, const Step& step) {
    m_xform = NULL_TAG;
    m_has_agreed = false;
    m_hidden.clear();
    const Made made = step(object);
    // A step may place the object and then decline it, which leaves a transform that no link
    // refers to. It is deleted here so that it does not stay in the part.
    if (auto* xform = TAG_ask<IP_xform>(m_xform); xform && xform->referrers().empty()) OM_delete_object(xform);
    // Comes before the counting: if the update fails, the error leaves this method and the object
    // is not counted or recorded.
    ERROR_raise_if(UPDATE_do_update());
    if (!made.link) return;
    for (const tag_t hidden : m_hidden) LOOK_blank_for_copy(hidden, ask_as_seen(made.link->tag()));
    ++m_count;
    // Filled once, by the first link whose step supplies a tag; links that supply none leave it
    // open for the next.
    if (m_first_created && !*m_first_created) *m_first_created = made.first;
    if (options.record_outputs) record(made.link, made.recorded);
}

void LinkCycle::forget_all() {
    m_count = 0;
    if (m_first_created) *m_first_created = NULL_TAG;
}

// ---- For a step ----
void LinkCycle::place(tag_t object) {
    m_xform =
        UI_EXTRACT__create_link_transform(object, options.update_option, nullptr, !options.position_independent, true);
}

bool LinkCycle::declines_duplicate(tag_t object, const std::vector<tag_t>& sources) {
    if (!m_existing.Contains(sources, *TAG_ask<IP_xform>(m_xform))) return false;
    // After No to All, duplicates are declined without a question. A Yes is remembered until the
    // next object, so declines_interface() does not ask about the same object a second time.
    m_has_agreed = !m_run.skip_all && UI_EXTRACT__confirm_duplicate(object, &m_run.skip_all);
    return !m_has_agreed;
}

bool LinkCycle::declines_interface(tag_t object, tag_t entry) {
    const auto is_used = [](tag_t offered) {
        return PROD_INT_IsProdIntReferencedInGivenPart(offered, CONTEXT_ask_work_part());
    };
    // The bodies of an offered feature are linked one by one.
    return !m_has_agreed && (is_used(entry) || is_used(object)) &&
           !UI_EXTRACT__confirm_duplicate(object, &m_run.skip_all);
}

bool LinkCycle::is_valid_interface(tag_t entry) const {
    int code = 0;
    if (EXTRACT_UTILS_IsValidProdIntObject(entry, &code)) return true;
    UI_EXTRACT__warn_product_interface(code);
    return false;
}

EXTRACT_link* LinkCycle::create(const std::vector<tag_t>& sources, std::initializer_list<EXTRACT_kind> kinds) {
    // Only the first source is tested. The error raised for an unsuitable one lies in the range of
    // is_about_geometry(), so under attempt() it costs this object, not the run.
    const auto kind = EXTRACT_ask_kind_for(sources.empty() ? NULL_TAG : sources.front());
    if (!kind || !std::ranges::count(kinds, *kind)) ERROR_raise(EXTRACT_cannot_link, source, __LINE__);
    EXTRACT_link* link = nullptr;
    ERROR_raise_if(EXTRACT_create({.part = CONTEXT_ask_work_part(),
                                   .sources = sources,
                                   .associative = options.linked,
                                   .at_timestamp = options.update_option == SO_within_modeling,
                                   .position_independent = options.position_independent,
                                   .xform = TAG_ask<IP_xform>(m_xform),
                                   .names = &m_names},
                                  &link));
    return link;
}

void LinkCycle::hide(tag_t object) {
    const bool stays_hidden = LOOK_is_blanked_for_copy(object);  // until this link is deleted, too
    // An object blanked for some other reason is left alone and not tied to the link. One already
    // blanked for an earlier copy is added to the list, so that it becomes tied to this link as
    // well.
    if (!options.hide_source || (ES_is_blanked(object) && !stays_hidden)) return;
    if (!stays_hidden) LOOK_set_blanked(object, true);
    m_hidden.push_back(object);
}

void LinkCycle::hide_and_tell(tag_t object) {
    constexpr int objects_hidden = 18;
    if (!options.hide_source) return;
    hide(object);
    OM::Set hidden{object};
    // The set lives only for this call, and it is passed on even where hide() found the object
    // already blanked.
    CALLBACK_call_list(QD_REASON_ask_reason_number(objects_hidden), &hidden);
}
