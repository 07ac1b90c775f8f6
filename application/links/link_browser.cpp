// The link browser, and the dialog by which it edits a link.
#include "qdutilsint/links/link_browser.h"

#include "application/command.h"
#include "application/start.h"
#include "corebase/error.h"
#include "modelaid/neighbours.h"
#include "qdutilsint/links/prod_int_geometry.h"
#include "shapeops/extract_utils.h"
#include "undoledger/undo.h"
#include "widgetry/uifw.h"

namespace {

class LinkEditor {
public:
    explicit LinkEditor(EXTRACT_link* link) : m_link(link) {
        m_sources.mask |= GIT_GCB_CLASS_LIKE_SELECTION;
        m_sources.scope = SEL_SCOPE_ANY_PART;
        m_sources.filter_procedure = [this](SEL_selected_object_s* object, auto*) { return admit(object); };
    }
    ~LinkEditor() { SEL_free_list(&m_sources.selected); }

    int run() {  // OK without a change counts as Cancel, and so leaves nothing to undo
        const MT_items items{{MT_LABEL, m_link->GetUserObjectName() + ": " + m_link->GetStatusText()},
                             {MT_SELECTION, "", &m_sources},
                             {MT_TOGGLE, "At Timestamp", &m_at_timestamp},
                             {MT_TOGGLE, "Frozen", &m_frozen},
                             {MT_OK_CB, [this](auto*, auto*) { return apply(); }}};
        const int response =
            mtDialogExtended("Select other geometry to follow, or none to keep the source", "Edit Link", items);
        return m_changed ? response : MT_CANCEL;
    }

private:
    bool admit(SEL_selected_object_s* object) const {  // a sketch is picked by any of its curves
        const tag_t sketch = ES_find_sketch_of_member_no_adj(object->tag);
        if (sketch && m_link->GetKind() == EXTRACT_kind::sketch) object->tag = PX_ask_beside(object->tag, sketch);
        return EXTRACT_ask_kind_for(object->tag) == m_link->GetKind();
    }

    int redefine(const std::vector<tag_t>& sources) {
        if (sources.empty() && m_at_timestamp == m_link->IsAtTimestamp()) return 0;
        EXTRACT_request_s request = m_link->GetRequest();
        request.at_timestamp = m_at_timestamp;
        if (!sources.empty()) {
            request.sources = sources;
            request.associative = true;
            request.xform = nullptr;
        }
        const int error = m_link->Redefine(request);
        m_changed = !error;
        return error;
    }

    bool apply() {
        const std::vector<tag_t> sources = SEL_ask_tags_in_list(&m_sources.selected);
        if (!PROD_INT_check_product_interface_rules_for_PLK(static_cast<int>(sources.size()), sources.data(),
                                                            m_link->GetPart()->tag(), false))
            return false;
        UNDO_change change("Edit Link", UNDO_hidden);
        if (const int error = redefine(sources)) {
            mtErrorDialog("Edit Link", {ERROR_decode(error)});
            return false;
        }
        if (m_link->IsAssociative() && m_frozen != m_link->IsFrozen()) {
            m_link->SetFrozen(m_frozen);
            m_changed = true;
        }
        change.keep();
        return true;
    }

    EXTRACT_link* const m_link;
    QDUI_selection_s m_sources;
    bool m_at_timestamp = m_link->IsAtTimestamp(), m_frozen = m_link->IsFrozen();
    bool m_changed = false;
};

int edit_link(const UIFW_start_s& start) {  // its caller updates the model
    auto* link = dynamic_cast<EXTRACT_link*>(start.feature);
    return link ? LinkEditor(link).run() : MT_CANCEL;
}

const SessionStep step{
    {.name = "link browser", .start = [] { UIFW_register_command(UI_PLEXA_edit_link_command, edit_link); }}};

const Command command{{.name = "Link Browser",
                       .menu = "Assemblies",
                       .help = "Shows which parts feed which and how their links stand; breaks and repairs links.",
                       .obstacle = needs_work_part,
                       .run = UI_PLEXA_create_part_browser_dialog}};

}  // namespace
