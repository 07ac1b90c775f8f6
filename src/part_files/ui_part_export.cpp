#include <algorithm>

#include "corebase/localize.h"
#include "corebase/raise_if.h"
#include "exporting.h"
#include "featurecore/delete_cm.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/edit/delete_cm_confirm.h"
#include "scriptrec/clipboard.h"
#include "scriptrec/modeling.h"
#include "scriptrec/session.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using namespace OrvaneOpen;
using CopyCut = JA_copy_cut_builder_s;

constexpr char source[] = "ui_part_export";

namespace {

class Export {
public:
    Export(bool short_report, bool cut, bool to_clipboard)
        : m_short_report(short_report), m_cut(cut), m_to_clipboard(to_clipboard) {}

    void gather(const std::vector<tag_t>& objects, bool any_part) {
        SEL_list_s selected;
        for (const SEL_selected_object_s& object : SEL_ask_persistent_context()->selected) {
            m_sets.highlighted.insert(object.tag);
            if (any_part || UI_PART_export__ask_part(object.tag) == CONTEXT_ask_work_part())
                SEL_add_tag_to_list(&selected, OCC_ask_own_of_work_part(object.tag));
            else
                m_of_other_parts.insert(object.tag);
        }
        for (const tag_t object : objects) SEL_add_tag_to_list(&selected, OCC_ask_own_of_work_part(object));
        UI_PART_export__add_selection_to_set(&selected, &m_sets.selection, &m_sets.faces);
        UI_PART_export__build_transfer_set(&m_sets);
    }

    // False when nothing was exported, and the user knows why.
    bool run(const char* file, const double* point) {
        if (m_sets.selection.empty() && m_sets.faces.empty()) return give_up(true);
        mtStatusAreaImmediate(nat110("Exporting to part file..."));
        if (UI_PART_export__has_dart(m_sets.selection))
            return refuse("Export Part", nat110("Cannot copy dart feature."));
        ERROR_raise_if(ClipboardOperationsManager.CreateCopyCutBuilder.journalled(CONTEXT_ask_work_part(), &m_builder),
                       "Create CopyCutBuilder failed");
        if (const int error = fill(file, point)) return explain_refusal(error);
        if (!may_go_on()) return give_up(m_to_clipboard);
        if (m_cut && !may_delete()) return give_up(m_to_clipboard);
        const int error = Builder.Commit.journalled(m_builder.get());
        if (error == CLIP_cannot_write || error == CLIP_cannot_copy || error == CLIP_cannot_cut)
            return refuse(m_builder->state == CopyCut::cut_failed ? "Cut Objects" : "Copy Objects",
                          ERROR_decode(error));
        ERROR_raise_if(error);
        return true;
    }

private:
    std::vector<tag_t> list_objects() const {
        const tag_t first = *(m_sets.selection.empty() ? m_sets.faces : m_sets.selection).begin();
        std::vector objects{first};
        for (const UI_PART_export_set* set : {&m_sets.transfer, &m_sets.faces})
            for (const tag_t object : *set)
                if (object != first) objects.push_back(object);
        return objects;
    }

    int fill(const char* file, const double* point) const {
        CopyCut* builder = m_builder.get();
        return ERROR_catch(source, [&] {
            ERROR_raise_if(CopyCutBuilder.SetInteractive.journalled(builder, m_short_report));
            ERROR_raise_if(CopyCutBuilder.SetIsCut.journalled(builder, m_cut));
            ERROR_raise_if(CopyCutBuilder.SetToClipboard.journalled(builder, m_to_clipboard));
            ERROR_raise_if(CopyCutBuilder.SetDestinationFilename.journalled(builder, file ? file : ""));
            if (point) ERROR_raise_if(CopyCutBuilder.SetPoint.journalled(builder, {point[0], point[1], point[2]}));
            return CopyCutBuilder.SetObjects.journalled(builder, list_objects());
        });
    }

    bool explain_refusal(int error) const {
        if (error == CLIP_no_objects)
            return refuse("Copy Objects", nat110(m_to_clipboard ? "Unable to copy objects onto the clipboard."
                                                                : "Unable to copy objects onto the file."));
        if (error == CLIP_partly_loaded) {
            const std::vector<tag_t> objects = list_objects();
            UI_PART_export__report_partly_loaded({objects.begin(), objects.end()}, m_cut);
        } else if (error == CLIP_nothing_exportable) {
            UI_PART_export__report_nothing_exportable(m_builder->objects);
        } else {
            ERROR_raise_if(m_builder->state == CopyCut::refused ? 0 : error);
            return refuse("Export Part", ERROR_decode(error));
        }
        return give_up(m_to_clipboard);
    }

    bool may_go_on() const {
        UI_PART_export_set staying = m_of_other_parts;
        if (const auto answer = m_cut ? UI_PART_export__report_uncuttable(m_builder->objects) : std::nullopt) {
            if (!*answer) return false;
        } else {
            staying.insert(m_builder->non_exportable.begin(), m_builder->non_exportable.end());
        }
        const auto report = m_short_report ? UI_PART_export__report_briefly : UI_PART_export__report_with_details;
        return staying.empty() || report(staying, m_sets.highlighted, m_cut);
    }

    // Whatever else goes or changes is worth the same warning as for a delete, also where the clipboard holds it.
    bool may_delete() const {
        const std::vector<tag_t> going = CLIP_ask_cut(*m_builder);
        std::vector<OM::Object*> objects;
        std::vector<tag_t> bodies;
        for (const tag_t object : going) {
            objects.push_back(TAG_ask_pointer_of_tag(object));
            if (const auto* feature = TAG_ask<FEATURE_RECORD>(object))
                std::ranges::copy(BREF_ask_top_eids_of_frec(feature), back_inserter(bodies));
        }
        DELETE_CM_options().delete_child_features = true;  // unless the user says otherwise
        const int answer = DELETE_CM_confirm_delete(static_cast<int>(objects.size()), objects.data(), nullptr, nullptr,
                                                    nullptr, false, static_cast<int>(bodies.size()), bodies.data(),
                                                    OrvaneOpen::SessionModeling.AskAboutChildFeatures.IsOn());
        if (answer != DELETE_CM_go_on && answer != DELETE_CM_not_notified) return false;
        const std::string obstacle = DELETE_CM_ask_obstacle({going.begin(), going.end()});
        return obstacle.empty() || refuse("Cut Objects", obstacle);
    }

    bool refuse(const char* title, const std::string& text) const {
        MT_notice(MT_error_notice, nat110(title), {text});
        return give_up(m_to_clipboard);
    }
    static bool give_up(bool to_clipboard) {
        mtClearStatusArea();
        mtStatusAreaImmediate(nat110(to_clipboard ? "No objects have been copied onto the clipboard"
                                                  : "No objects have been copied onto file"));
        return false;
    }

    const bool m_short_report, m_cut, m_to_clipboard;
    UI_PART_export_sets_s m_sets;
    UI_PART_export_set m_of_other_parts;  // chosen, but only the work part's may go
    JA_owned<CopyCut> m_builder;
};

}  // namespace

void UI_PART_export_to_file(bool short_report, bool cut, bool to_clipboard, const char* file_name, int count,
                            const tag_t* objects, const double* point, bool any_part) {
    const char* name = nat110(cut ? "##90Cut" : "Copy");
    int mark = UNDO_no_mark;
    ERROR_raise_if(Session.SetUndoMark.journalled(UNDO_visible, name, &mark), "Couldn't set UNDO mark");
    const auto roll_back = [&] {
        ERROR_raise_if(Session.UndoToMark.journalled(mark, name), "Undo to mark " + std::to_string(mark) + " failed");
        ERROR_raise_if(Session.DeleteUndoMark.journalled(mark, name),
                       "Couldn't delete UNDO mark " + std::to_string(mark) + " after bad export");
    };
    bool exported = false;
    try {
        Export job(short_report, cut, to_clipboard);
        job.gather({objects, objects + count}, any_part);
        exported = job.run(file_name, point);
    } catch (const Error::Exception& error) {
        mtClearStatusArea();
        roll_back();
        if (error.GetCode() == UPDATE_failed) return;  // the user has been told
        ERROR_rethrow_severe(source);
    }
    if (!exported) return roll_back();
    if (!cut)
        ERROR_raise_if(Session.DeleteUndoMark.journalled(mark, name),
                       "Couldn't delete UNDO mark " + std::to_string(mark) + " after copy");
    mtStatusAreaImmediate(
        nat110(to_clipboard ? "Objects have been copied onto the clipboard" : "Objects have been copied onto file"));
}

void UI_PART_export_to_clipboard(bool short_report, bool cut, bool any_part) {
    UI_PART_export_to_file(short_report, cut, true, nullptr, 0, nullptr, nullptr, any_part);
}

void UI_PART_ensure_fully_load_and_export_to_clipboard(bool short_report, bool cut, bool any_part) {
    std::vector<tag_t> parts;
    for (const SEL_selected_object_s& object : SEL_ask_persistent_context()->selected)
        if (OCC_is_occurrence(object.tag)) parts.push_back(UI_PART_export__ask_part(object.tag));
    PART_ensure_parts_fully_loaded(parts);
    if (std::ranges::all_of(parts, PART_is_part_fully_loaded))
        return UI_PART_export_to_clipboard(short_report, cut, any_part);
    constexpr System::L10N::Localizer localize{source, "Edit:CutOrCopy"};
    MT_notice(MT_error_notice, localize("FullyLoadPartsError", "Fully Load Parts Error"),
              {localize("FullyLoadPartsErrorDescription",
                        "Fail to fully load the part(s) of selected object(s).  The operation will be aborted.")});
}
