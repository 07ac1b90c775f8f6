// Importing one file: where it goes, as often as the user wants.
#include "corebase/cfi.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelstore/part_file.h"
#include "modelstore/part_foreign.h"
#include "numerix/wcs.h"
#include "qdutilsint/csys/numbered.h"
#include "qdutilsint/csys/run.h"
#include "qdutilsint/legacy/points.h"
#include "qdutilsint/part_files/bui_part_foreign.h"
#include "qdutilsint/part_import/bui_part_import.h"
#include "scriptrec/importer.h"
#include "scriptrec/session.h"
#include "src/part_files/part_files.h"
#include "undoledger/undo.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using namespace OrvaneOpen;
using Modes = bui_Part_import_modes_s;

constexpr char source[] = "bui_part_import_file";

// ---- The destination, in the displayed part ----
static int ask_csys(Math::Transform* place) {
    constexpr int offset_csys = 5;
    // Static and passed by address, so the next request starts from the method that the last one
    // left here.
    static int method = offset_csys;
    int response = 0;
    double m[9] = {}, origin[3] = {};
    const C_MSG_PTR cue = C_MSG_make(nat110("Define destination CSYS for import"));
    // Nothing here calls keep(), unlike commit below, so the new coordinate system is gone once
    // this function returns. Its place must be read from the tag before that.
    const UNDO_change asking("Specify CSYS", UNDO_hidden);  // which takes back the one that it makes
    const tag_t csys = v6041(&cue, &method, nullptr, &response, m, origin);
    if (response != RESPONSE_OK) return response == RESPONSE_BACK ? MT_BACK : MT_CANCEL;
    *place = UI_XFORM__ask_seen_place(csys);
    return MT_OK;
}

// Starts at the origin of a coordinate system that was just asked for, else with the method of the last time.
static int ask_point(Math::Point3* point, bool starts_there) {
    constexpr int inferred = 0, at_given_place = 16;
    static int last = inferred;
    int method = starts_there ? at_given_place : last;
    const QDUI_special special;
    mtClearPromptArea();
    const C_MSG_PTR cue = C_MSG_make(nat110("Define destination point for import"));
    const int options = 0;
    int response = 0;
    Math::Point3 start;
    // The point comes in and goes out in displayed space, while the dialog works in work space;
    // hence this conversion and its reverse at the end. On back or cancel *point is left as it
    // was.
    CONTEXT_adjust_point(CONTEXT_displayed_space, *point, CONTEXT_work_space, start);
    double given[] = {start.x, start.y, start.z};
    b401(&cue, &method, &options, &response, given);
    if (response == RESPONSE_BACK) return MT_BACK;
    if (response == RESPONSE_CANCEL) return MT_CANCEL;
    // A request that started at the given place leaves the remembered method alone. If last is 0,
    // a call with starts_there uses 16 and the next one without it begins at 0 again.
    if (!starts_there) last = method;
    CONTEXT_adjust_point(CONTEXT_work_space, {given[0], given[1], given[2]}, CONTEXT_displayed_space, *point);
    return MT_OK;
}

// ---- The import ----
namespace {

// One file with its options, used for one or more calls of run. Errors raised by the private steps
// end in run, which turns them into a notice and a response.
class Import {
public:
    Import(const Modes& modes, double scale, std::string file) : m_modes(modes), m_scale(scale), m_file(file) {}

    // Such a file is imported without a scale or a place, so bui_Part__ImportPartFile need not ask
    // for a point.
    bool is_plain_ferrox() const {
        return m_type == PART_foreign_settings().ferrox_type && !PART_foreign_settings().ferrox_interop;
    }

    // Takes the place in displayed space. Without with_mark no visible mark is set, and none has
    // to be removed after a failure.
    int run(const Math::Transform& displayed, bool with_mark) {
        int mark = UNDO_no_mark;
        if (with_mark) ERROR_raise_if(Session.SetUndoMark.journalled(UNDO_visible, "Import Part", &mark));
        mtStatusAreaImmediate(nat110("Importing part file..."));
        // The importers expect the place in the space of the work part, which can differ from the
        // displayed one.
        const Math::Transform place = CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space)(displayed);
        const int error = ERROR_catch(source, [&] { return bring(place); });
        mtClearStatusArea();
        if (!error && !m_news.empty()) mtStatusAreaImmediate(m_news);
        // Success gives MT_BACK for a foreign file other than CATIA. That stops the repeated
        // placing of this file and takes bui_Part__ImportFileLoop on to its next choice.
        if (!error) return is_catia() || !PART_is_foreign_file_type(m_file) ? MT_OK : MT_BACK;
        // Otherwise a failed import would leave an undo step with nothing behind it. Trouble in
        // deleting the mark is only logged, so that the notice still tells of the import's own
        // error.
        if (with_mark) JAM_log_failure(Session.DeleteUndoMark.journalled(mark, "Import Part"));
        MT_notice(MT_error_notice, nat110("Import Part"), describe(error));
        return MT_CANCEL;
    }

private:
    // The diagonal of a rotation adds up to 1 + 2 cos(angle): 3 when nothing is turned, 1 after a
    // quarter turn about any axis. The margin of 1e-9 lets turns up to about 3e-5 radians pass as
    // none. The axes must be of unit length and at right angles.
    static bool is_turned(const Math::Matrix3& axes) {
        return axes.x.x + axes.y.y + axes.z.z < 3 - 1e-9;  // by more than rounding
    }

    bool is_catia() const { return m_type == CFI_catia_v4_model || m_type == CFI_catia_v4_export; }

    // CATIA files go to a function of their own and never reach commit, so they leave no news. A
    // plain ferrox importer gets the file name only. Everything else gets the full set of options,
    // between ForeignPrep and ForeignPost.
    int bring(const Math::Transform& place) {
        if (is_catia())
            return bui_Part__ImportCatiaV4File(m_file.c_str(), m_modes.layer, &place.axes, &place.origin, m_scale);
        if (is_plain_ferrox()) return commit(create(ImportManager.CreateFerroxImporter));
        // The range test relies on the STEP 242 types being numbered in a row. ForeignPrep and
        // ForeignPost must get the same value, so it is worked out once.
        const bool step_hooks =
            !PART_foreign_settings().step_import_is_silent && (m_type < CFI_step_242 || m_type > CFI_step_242_packed);
        bui_Part__ForeignPrep(m_file.c_str(), m_type, false, step_hooks);
        // Caught here and not left to run, because ForeignPost has to follow ForeignPrep even when
        // the import raises an error.
        const int error = ERROR_catch(source, [&] { return commit(make_part_importer(place)); });
        bui_Part__ForeignPost(m_file.c_str(), m_type, step_hooks);
        return error;
    }

    // Raises on failure, and the owner then releases the importer. On success ownership passes to
    // the caller.
    JA_owned<JA_importer_s> create(const decltype(ImportManager.CreatePartImporter)& operation) const {
        JA_owned<JA_importer_s> importer;
        ERROR_raise_if(operation.journalled(CONTEXT_ask_work_part(), &importer));
        // The importer gets the converted form of a managed name, while m_file keeps the original
        // for the file type test and the notices.
        std::string name = m_file;
        if (QDMGR_is_managed_file_name_string(m_file)) QDMGR_convert_name_to_cli(m_file, &name);
        ERROR_raise_if(Importer.SetFileName.journalled(importer.get(), name));
        return importer;
    }

    JA_owned<JA_importer_s> make_part_importer(const Math::Transform& place) const {
        JA_owned<JA_importer_s> owner = create(ImportManager.CreatePartImporter);
        JA_importer_s* importer = owner.get();
        ERROR_raise_if(PartImporter.SetScale.journalled(importer, m_scale));
        ERROR_raise_if(PartImporter.SetCreateNamedGroup.journalled(importer, m_modes.named_group));
        ERROR_raise_if(PartImporter.SetImportViews.journalled(importer, m_modes.views));
        ERROR_raise_if(PartImporter.SetImportCamObjects.journalled(importer, m_modes.cam_objects));
        ERROR_raise_if(PartImporter.SetSourceLayers.journalled(importer, m_modes.layer == Modes::source_layers));
        // The place is set below in either case; with at_wcs it holds the work coordinate system,
        // moved to the point if one was asked for.
        ERROR_raise_if(PartImporter.SetDestinationSpecified.journalled(importer, m_modes.destination != Modes::at_wcs));
        ERROR_raise_if(PartImporter.SetDestinationCoordinateSystem.journalled(importer, place.axes.x, place.axes.y));
        ERROR_raise_if(PartImporter.SetDestinationPoint.journalled(importer, place.origin));
        return owner;
    }

    // Takes over the importer, which is destroyed on return, so what it left behind must be read
    // here.
    int commit(JA_owned<JA_importer_s> importer) {
        UNDO_change change("Import Part Commit", UNDO_hidden);
        const int error = Builder.Commit.journalled(importer.get());
        // Without this the hidden change is taken back at the end of the function, which removes
        // what a failed commit had begun.
        if (!error) change.keep();
        m_news = nat110(importer->left_behind.c_str());
        // Said only when no destination was specified, since a turn that the user asked for needs
        // no remark.
        if (!importer->specified && is_turned(importer->axes))
            m_news += (m_news.empty() ? "" : " ") +
                      std::string(nat110("It is turned in the work part, like the work coordinate system."));
        return error;
    }

    // File errors are sorted out first. The two special numbers and the assembly case get a text
    // of their own, and any other error is decoded and shown with the leaf name of the file.
    std::vector<std::string> describe(int error) const {
        constexpr int before_v10 = 641012, before_phase_9 = 641035;
        const std::string name = PART_name_for_display(PART_leaf_name, m_file);
        if (bui_Part__IsFileError(error)) return {ERROR_decode(error)};
        if (error == before_v10)
            return {nat110("Cannot import pre-V10 part."), name,
                    nat110("Refile in current release first, then import again.")};
        if (error == before_phase_9) return {nat110("Cannot import a pre-phase 9 V10 part.")};
        if (error == JA_IMPORT_assembly_into_piece_part)
            return {nat110("Cannot import an assembly into an enforced piece-part.")};
        return {ERROR_decode(error), name};
    }

    // A reference, so the modes given to the constructor must outlive this object.
    const Modes& m_modes;
    const double m_scale;
    const std::string m_file;
    // Initialized from m_file, so it must stay declared after it.
    const int m_type = CFI_get_file_type(m_file);
    std::string m_news;
};

}  // namespace

// Places the same file again and again until the user backs out or cancels, an import does not
// give MT_OK, or options->single is set. Hence MT_CANCEL or MT_BACK can come back after several
// successful imports.
int bui_Part__ImportPartFile(const bui_Part_import_options_s* options, const Modes* modes, double scale,
                             const char* file, bool with_point) {
    Import import(*modes, scale, file);
    const bool asks_csys = modes->destination == Modes::at_specified_csys;
    const bool asks_point = with_point && !import.is_plain_ferrox();
    int response = MT_OK;
    do {
        // Made anew in each round, so a point picked for one copy does not carry over to the next.
        Math::Transform place{wcs.origin, wcs.axes};
        if (asks_csys && (response = ask_csys(&place)) != MT_OK) break;
        if (asks_point && (response = ask_point(&place.origin, asks_csys)) != MT_OK) {
            // Back from the point returns to the coordinate system question. Where that was not
            // asked, it leaves the function with MT_BACK.
            if (response == MT_BACK && asks_csys) continue;
            break;
        }
        response = import.run(place, !options->single);
        // With nothing to ask, the user could never stop it.
        if (response != MT_OK || options->single || !(asks_csys || asks_point)) break;
    } while (true);
    return response;
}
