/*
 * Brings a template into the session, as a component of the work part or by opening it, copies it
 * as a new design where asked, and starts the template explorer. Both ways clear the state of the
 * last drop and work inside run_step, which undoes everything on an error before reporting it.
 * Drop holds the sequence for adding: add, make it the work component, copy, record the library
 * data, store the target, start the explorer. The other functions compute places, move components
 * and handle positioning and constraints.
 */
#include "qdutilsint/templates/placement.h"

#include <functional>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/interfaces.h"
#include "corebase/localize.h"
#include "corebase/scope.h"
#include "defaultset/defaults.h"
#include "groupaid/ui_assy.h"
#include "groupwork/design_parts.h"
#include "internal.h"
#include "occtree/reference_set.h"
#include "qdutilsint/point/ui_point.h"
#include "qdutilsint/templates/assembly_commands.h"
#include "qdutilsint/templates/clone.h"
#include "qdutilsint/templates/explorer.h"
#include "reusekit/clone.h"
#include "reusekit/kru.h"
#include "scriptrec/component_assembly.h"
#include "scriptrec/part.h"
#include "scriptrec/update.h"
#include "spacework/csystem.h"
#include "toolshelf/load_status.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel.h"

using namespace QDS;
using Math::Transform, OrvaneOpen::Assemblies::ComponentAssembly;

constexpr char source[] = "khc_consumer_reuse_util";
// Codes from first_error to last_error, both included, are this module's own. A new code has to
// lie between them, or KHC_TE_interactive_error takes it for unknown.
constexpr int first_error = 3860000, last_error = 3860180, no_element_types = 3860059;
constexpr System::L10N::Localizer localize{source, "MWK"};

static const ERROR_texts texts{{no_element_types, "There is no type for new elements of this design."}};

// ---- Errors ----
void KHC_TE__error_dialog(const std::string& message) { mtErrorDialog(localize("title1", "Moldset Error"), {message}); }

void KHC_TE__report_error(int error) {
    // KRU_cancelled ends a step like an error does, so run_step undoes it, but no message appears:
    // the user has cancelled or has already been told.
    if (!error || error == KRU_cancelled) return;
    if (error == ASSY_component_not_visible)
        return KHC_TE__error_dialog(
            localize("visible1",
                     "The new template is not visible after loading the component and MWK cannot continue.\n"
                     "One cause could be using Component Groups to load the assembly.\n"
                     "Try changing the load options."));
    if (const std::string text = ERROR_decode(error); !text.empty()) KHC_TE__error_dialog(text);
}

void KHC_TE_interactive_error(int error, const char*, const char*) {
    // For example, 3860059 is reported to the user, while 3860181 is raised as first_error with
    // its number in the text. 0 lies outside the range too, so this is to be called with real
    // errors.
    if (error >= first_error && error <= last_error) return KHC_TE__report_error(error);
    ERROR_raise(first_error, source, __LINE__, "Unknown error code " + std::to_string(error));
}

// ---- One step of the user's ----
// Its error is told once all is as it was.
static bool run_step(const char* name, int visibility, const std::function<int()>& work) {
    // The lambda is there for its scope: the change is destroyed at its end, and so undone unless
    // kept, before the error is reported below.
    const int error = [&] {
        UNDO_change change(name, visibility);
        const int failure = ERROR_catch(source, work);
        if (!failure) change.keep();
        return failure;
    }();
    if (!error) return true;
    // The step is gone, so the place remembered for it must not steer a later parameter dialog.
    // After success it stays, because that dialog starts its undo step from it.
    KHC_TE__ask_original() = {};
    KHC_TE__report_error(error);
    return false;
}

int KHC_TE__drop_cleanup() {
    KHC_TE__ask_drop() = {};
    return 1;
}

static void start_explorer(bool deferred) {
    // Set before the explorer starts, since the parameter dialog reads it to hide its own undo
    // step.
    KHC_TE__ask_drop().has_step = true;
    if (!deferred) return KHC_TE_do_template_explorer();
    // The explorer is handed over as a callback here instead of being run at once, together with
    // the cleanup that clears the drop's state.
    QDUI_enter_global_da2(nullptr, KHC_TE_do_template_explorer, nullptr, [] { KHC_TE__drop_cleanup(); });
}

namespace {
// Components of a template lie beside it, and one that is copied is needed whole.
class TemplateLoadOptions {
public:
    TemplateLoadOptions(const std::string& file, bool fully) {
        // A reference to the options of the whole session, so these changes reach loading
        // elsewhere as long as this object lives. Keep its scope tight around the load.
        PART_load_options_s& options = ASSY_ask_load_options();
        // The template's folder is added to the search directories just for this kind of search,
        // and it is also searched below.
        if (options.search == PART_from_search_directories) {
            options.directories.push_back(CFI_split_filespec(file).directory);
            options.searched_below.push_back(options.directories.back());
        }
        options.components = true;
        if (fully) options.partially = false;
    }

private:
    // A member's initializer runs before the constructor's body, so the options are captured here
    // while still unchanged.
    const Meanwhile<PART_load_options_s> m_restored{ASSY_ask_load_options()};
};

// One drop of a template into the work part. run() does the work and gives the first error code it
// meets; undoing is left to run_step around it. The component is known after add() and may be
// replaced by copy().
class Drop {
public:
    Drop(KRUNAV_drag_data_s* record, const Transform& start, const Transform& target, bool deferred)
        : m_record(record), m_start(start), m_target(target), m_deferred(deferred) {}
    int run();  // 0, or an error code
    tag_t ask_component() const { return m_component; }

private:
    int add();
    int copy();

    KRUNAV_drag_data_s* const m_record;
    const Transform m_start, m_target;  // in the work part; a template says whether it goes on to the target
    const bool m_deferred;
    // Read through m_record, so it has to stay declared after it: members are initialized in the
    // order of their declaration.
    const KRU_template_s m_template = KRU_TE_get_part_attributes(m_record->file);
    // Taken when the object is built, before add() loads anything, so that copy() can tell the
    // parts opened for this drop from those the user already had.
    const std::vector<tag_t> m_open_before = PART_ask_parts();
    tag_t m_component = NULL_TAG;
};
}  // namespace

static int ask_component_layer() {
    // The layer is 0 if the default doesn't set another.
    int layer = 0;
    cdUIgetDefault("ASSY_addComponentLayer", CD_integer, 0, &layer);
    return layer;
}

int Drop::add() {
    const tag_t parent = CONTEXT_ask_work_part(), above = CONTEXT_ask_work_occ();
    KQ_PART_load_status_s status;
    tag_t instance = NULL_TAG;
    // Lives to the end of the function, so that the update below still runs with these options. A
    // template that is to be copied is loaded fully.
    const TemplateLoadOptions options(m_record->file, m_template.clones);
    const int error = ComponentAssembly.AddComponent.journalled(parent,
                                                                {.file = m_record->file,
                                                                 .reference_set = m_template.reference_set,
                                                                 .place = m_start,
                                                                 .layer = ask_component_layer()},
                                                                &status, &instance);
    if (error) return error;
    if (!status.entries.empty() && !m_template.clones) PART_process_load_status(status);  // else copying it fails
    const tag_t root = CONTEXT_ask_root_part();
    // The new instance is looked up below the work occurrence, or below the root of the displayed
    // part if there is none.
    m_component = OCC_find_child_part_occ_for_instance(above ? above : OCC_ask_root_of_occ_part(root), instance);
    // Comes after the component was added, since its part is reached through the occurrence. The
    // code returned makes run_step take the component out again.
    if (PART_ask_units(OCC_ask_prototype_of_occ(m_component)) != PART_ask_units(root)) return ASSY_other_units;
    return OrvaneOpen::Update.DoUpdate.journalled(UNDO_QD_ask_latest_mark());
}

// In place of the work part. The originals that were opened for this are closed, unless somebody uses them.
static int copy_template(const std::string& file, const std::vector<tag_t>& open_before) {
    if (KHC_TE_rename_assembly(file.c_str(), false) != 0) return KRU_cancelled;  // the user has been told
    // With a clone object in hand, the originals are left open.
    if (KHC_TE_get_clone_object()) return 0;
    // A copied part is closed if it wasn't open before and nothing has it as a component. With A
    // open before and A and B copied, A stays and B is closed if it has no parents.
    for (const tag_t part : KHC_TE__ask_copied_parts())
        if (!std::ranges::count(open_before, part) && OCC_ask_parents_of_part(part).empty()) PART_close(part);
    return 0;
}

int Drop::copy() {
    if (const int error = copy_template(m_record->file, m_open_before)) return error;
    // After the copy, the work occurrence is the component to go on with. If there is none, the
    // one from add() stays.
    if (const tag_t component = CONTEXT_ask_work_occ()) m_component = component;
    return 0;
}

static void KHC_TE__assign_library_info(tag_t component, const KRUNAV_drag_data_s& record) {
    // Takes the first folder of the library path that passes the test; later ones are skipped
    // because folder is no longer empty.
    std::string folder;
    for (const std::string& candidate : KRUNAV_ask_lib_path(record.library_entry))
        if (folder.empty() && CFI_ask_directory_exist(candidate) == 0) folder = candidate;
    KRU_ATTR_assign_library_info_for_part(component, KRU_ask_relative_path_to_lib(record.file, folder),
                                          record.library_entry);
}

int Drop::run() {
    // Has to come before the work part changes, as it is the place the user's undo is to lead back
    // to.
    KHC_TE__remember_original();
    // Refused before anything is added, so there is nothing to undo but the empty step.
    if (ASSY_design_parts().subsets.contains(CONTEXT_ask_work_part())) return no_element_types;
    if (const int error = add()) return error;
    // The copy is made in place of the work part, so the new component must be the work component
    // first.
    if (const int error = OrvaneOpen::PartCollection.SetWorkComponent.journalled(m_component)) return error;
    if (const int error = m_template.clones ? copy() : 0) return error;
    // Comes after copy(), which may have put another component into m_component.
    KHC_TE__assign_library_info(m_component, *m_record);
    // This assignment also resets has_step, so it must precede start_explorer, which sets it.
    KHC_TE__ask_drop() = {m_record, m_target};
    start_explorer(m_deferred);
    return 0;
}

// ---- Dropping ----
// All in the work part.
static Transform ask_place_of_csys(tag_t csys) {
    const Transform place = v6062(csys);
    // Coordinates of a csys in the work part serve as they are. One from another part is converted
    // from the displayed space, the origin and the axes each by a call of its own.
    if (PART_ask_part_of_object(csys) == CONTEXT_ask_work_part()) return place;
    Transform adjusted;
    CONTEXT_adjust_point(CONTEXT_displayed_space, place.origin, CONTEXT_work_space, adjusted.origin);
    CONTEXT_adjust_matrix(CONTEXT_displayed_space, place.axes, CONTEXT_work_space, adjusted.axes);
    return adjusted;
}
static Transform ask_place(tag_t csys, const double point[3]) {
    // A csys that is shown wins over the point, which is then ignored.
    if (PART_ask_shown<CSYSTEM>(csys)) return ask_place_of_csys(csys);
    double place[16];
    KHC_TE_buildOrigin(point, place);
    return Transform::from_4x4(place);
}

tag_t KHC_TE__drop_template(KRUNAV_drag_data_s* record, tag_t csys, const double point[3], tag_t target_part,
                            bool deferred, bool, bool) {
    KHC_TE__drop_cleanup();
    // Without a target part there is nothing to add to, so the template is opened, as a copy if
    // its attributes say so.
    if (!target_part)
        return KHC_TE__open_template(record->file.c_str(), KRU_TE_get_part_attributes(record->file).clones);
    const Transform target = ask_place(csys, point);
    // A csys gives the start as well as the target. With just a point, the component is added at
    // the default place and the target is stored for the explorer.
    Drop drop(record, PART_ask_shown<CSYSTEM>(csys) ? target : Transform(), target, deferred);
    return run_step("Drop Moldset", UNDO_visible, [&] { return drop.run(); }) ? drop.ask_component() : NULL_TAG;
}

tag_t KHC_TE_drop_cb(KRUNAV_drag_data_s* record, tag_t csys, const double point[3], tag_t target_part, bool deferred) {
    return KHC_TE__drop_template(record, csys, point, target_part, deferred, true, false);
}

void KHC_TE_get_part_attributes(const char* file, bool* family_member, bool* clones, std::string* reference_set) {
    const KRU_template_s attributes = KRU_TE_get_part_attributes(file);
    *family_member = attributes.family_member;
    *clones = attributes.clones;
    *reference_set = attributes.reference_set;
}

// ---- Opening ----
static int open_as_it_is(const char* file, tag_t* part) {
    // A template that is already open is refused here, while open_copy displays it and copies from
    // it.
    if (PART_ask_part_of_filename(file)) {
        KHC_TE__error_dialog("The template is already open in the current session.");
        return KRU_cancelled;
    }
    // Last argument false: nothing is copied, so the user's choice about partial loading stands.
    // No undo step is asked of the opening call, as run_step already has one around it.
    const TemplateLoadOptions options(file, false);
    *part = UI_ASSY_open_display_part(file, {.undo_step = false});
    return *part ? 0 : KRU_cancelled;  // the user has been told
}

static int open_copy(const char* file, tag_t* part) {
    const std::vector<tag_t> open_before = PART_ask_parts();
    {
        // The block ends the changed load options before the copy begins.
        const TemplateLoadOptions options(file, true);
        // If the file is already open, its part is displayed instead of being loaded again.
        const tag_t open = PART_ask_part_of_filename(file);
        KQ_PART_load_status_s status;
        if (const int error = open ? OrvaneOpen::PartCollection.SetDisplay.journalled(open)
                                   : OrvaneOpen::PartCollection.OpenDisplay.journalled(file, nullptr, &status))
            return error;
    }
    if (const int error = copy_template(file, open_before)) return error;
    *part = KHC_TE_get_cpd_part_tag();
    return 0;
}

tag_t KHC_TE__open_template(const char* file, bool clones) {
    KHC_TE__drop_cleanup();
    tag_t part = NULL_TAG;
    const bool is_open = run_step("Open Moldset", UNDO_visible, [&] {
        if (const int error = clones ? open_copy(file, &part) : open_as_it_is(file, &part)) return error;
        // Started last, when the part is open, and always deferred.
        start_explorer(true);
        return 0;
    });
    // After a failure the step has been undone, so a part tag set on the way must not reach the
    // caller.
    return is_open ? part : NULL_TAG;
}

// ---- Places ----
void KHC_TE_buildOrigin(const double point[3], double transform[16]) {
    Transform place{{point[0], point[1], point[2]}};
    // Just the axes are converted, so that the place stands parallel to the displayed part; the
    // point's coordinates pass through unchanged.
    if (CONTEXT_ask_in_context()) CONTEXT_adjust_matrix(CONTEXT_displayed_space, {}, CONTEXT_work_space, place.axes);
    std::ranges::copy(place.to_4x4(), transform);
}

int KHC_TE_promptForOrigin(const char* prompt, double transform[16]) {
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.prompt = prompt;
    options.part = CONTEXT_ask_work_part();
    options.point = {};
    options.special_mode = false;
    options.point_type = UI_POINT_NON_ASSOCIATIVE;
    // In force until the function returns, so points can be picked in other parts than the work
    // part as well.
    const SEL_pushed_scope anywhere(SEL_SCOPE_ANY_PART);
    bool reset = true;
    // Counts as cancelled until the dialog sets another response.
    int response = MT_CANCEL;
    UI_POINT_construct(&reset, &options, &response);
    // On cancel the transform is still filled, with the default point, so callers must look at the
    // response before they use it.
    const Math::Point3 point = response == MT_CANCEL ? Math::Point3() : options.point;
    KHC_TE_buildOrigin(std::array{point.x, point.y, point.z}.data(), transform);
    return response;
}

// Where the reference set has its place in the component's part, in the parent's unit.
static Transform ask_reference_place(const OCC_instance& instance, const std::string& name) {
    const tag_t child = OM_ask_object_tag(instance.GetChild()), set = ASSY_find_ref_from_name(child, name);
    const auto axes = ES_ask_ref_set_matrix(set);
    // A reference set without a matrix has its place at the part's own origin and axes.
    if (!axes) return {};
    const double scale = PART_ask_scale(child, instance.GetPart()->tag());
    // The origin is scaled and the axes are not. With a scale of 25.4, an origin at (2, 0, 0)
    // becomes (50.8, 0, 0).
    return {Math::Point3() + scale * (ES_ask_ref_set_origin(set) - Math::Point3()), *axes};
}

void KHC_TE_move_component(tag_t component, const UString& reference_set, const double target[16]) {
    const auto* instance = PART_ask_shown<OCC_instance>(component);
    if (!instance || reference_set.empty()) return;
    // The place the component needs for its reference set to land on the target: the target after
    // the inverse of the reference set's own place.
    const Transform place =
        Transform::from_4x4(target)(ask_reference_place(*instance, reference_set.to_locale()).inverse());
    // What is still missing from the present place. With shifts along x alone, a target at 100 and
    // a reference set at 10 give a place of 90; a component now at 30 moves by 60, and its
    // reference set lands at 30 + 60 + 10 = 100.
    const Transform move = place(instance->GetPlace().inverse());
    if (const int error = ComponentAssembly.MoveComponent.journalled(component, move.origin - Math::Point3(),
                                                                     {move.axes.x, move.axes.y, move.axes.z}))
        ERROR_raise(error, source, __LINE__);
}

// ---- Positioning ----
JA_AddReusablePart_position_method KHC_TE_queryPositioningTypeFromIndex(int index) {
    // The position in this table is the caller's index: 1 gives 3 and 3 gives 16. An index below 0
    // or above 5 gives -1, so new entries belong at the end.
    static constexpr int methods[] = {0, 3, 1, 16, 2, 17};
    return JA_AddReusablePart_position_method(index >= 0 && index < std::ssize(methods) ? methods[index] : -1);
}

bool KHC_TE_hasRememberedConstraints() {
    const tag_t component = CONTEXT_ask_work_occ();
    auto* commands = System::GetInterface<KHC::IAssemblyCommands>();
    // Constraints are remembered for the part, not the occurrence, hence the prototype. Without a
    // component or the interface the answer is false.
    return component && commands && commands->CountRememberedConstraints(OCC_ask_prototype_of_occ(component)) > 0;
}

void KHC_TE__redefine_constraints(tag_t component) {
    if (auto* commands = System::GetInterface<KHC::IAssemblyCommands>(); commands && component)
        ERROR_contain([&] { commands->RedefineConstraints(component); });
}
