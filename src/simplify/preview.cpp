// What a definition would come to, and the places where it leaks.
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelaid/looks.h"
#include "src/simplify/record.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "viewkit/view.h"
#include "zelt/copies.h"

using namespace QDS;

void UI_SIMPL_highlight_face_set(const std::vector<tag_t>& faces, bool on) {
    for (const tag_t face : faces) (on ? DSS_HILT_highlight_object : DSS_HILT_unhighlight_object)(UI_SIMPL__seen(face));
}

namespace {

class Preview {
public:
    explicit Preview(UI_SIMPL_data_s* data)
        : m_data(*data), m_definition(data->definition()), m_found(SIMPL_determine_preview_data(m_definition)) {}
    ~Preview() {
        unhighlight();
        mtStatusAreaImmediate("");
    }
    Preview(const Preview&) = delete;
    int run();

private:
    void tell() const;
    void make_sheets();
    void unhighlight() const;

    UI_SIMPL_data_s& m_data;
    const SIMPL_definition_s m_definition;
    const SIMPL_preview_s m_found;
};

void Preview::unhighlight() const {
    UI_SIMPL_highlight_face_set(m_found.retained, false);
    UI_SIMPL_highlight_face_set(m_found.removed, false);
}

bool is_shaded() {
    const auto* view = TAG_ask<VIEW_view>(DSS_VIEW_ask_work_view());
    return view && view->display_mode != VIEW_wireframe;
}

void Preview::tell() const {
    const std::size_t retained = m_found.retained.size(), removed = m_found.removed.size();
    if (m_definition.retained.empty()) return mtStatusAreaImmediate(nat110("No retained faces defined yet"));
    if (m_found.leaks.empty())
        return mtStatusAreaImmediate(
            UString::format(nat110("Body has %d faces: %d will be retained, %d will be removed"),
                            static_cast<int>(retained + removed), static_cast<int>(retained), static_cast<int>(removed))
                .to_locale());
    for (const std::vector<tag_t>& leak : m_found.leaks) UI_SIMPL_highlight_face_set(leak, true);
    mtErrorDialog(nat110("Simplify Body"),
                  {nat110("The currently specified boundary faces and edges do not\n"
                          "partition the Retained Faces from the Verify Deleted Faces."),
                   is_shaded() ? nat110("The Create Sheets button can be used to create sheet bodies\n"
                                        "which represent the leaks. These will be created with the shaded\n"
                                        "attribute so that they will be shaded in partially shaded views.")
                               : nat110("The Create Sheets button can be used to create sheet bodies\n"
                                        "which represent the leaks.")});
}

// In place of those made before.
void Preview::make_sheets() {
    m_data.delete_sheets();
    std::vector<MODL_feature*> features;
    const tag_t part = PART_ask_part_of_object(m_definition.retained.front());
    for (const std::vector<tag_t>& leak : m_found.leaks) {
        std::vector<Zelt::Shape> faces;
        for (const tag_t face : leak) faces.push_back(TAG_ask<RM_entity>(face)->GetShape());
        const Zelt::Result<Zelt::Copy> sheet = Zelt::copy(nullptr, faces, {});
        ERROR_raise_if(sheet.error.code, "Failed to create sheet");
        features.push_back(MODL_create_body(part, "Leak", sheet->whole));
    }
    ERROR_raise_if(UPDATE_do_update(), "Failed to create sheet");
    for (MODL_feature* feature : features) {
        const tag_t sheet = OM_ask_object_tag(feature->GetBody());
        LOOK_set(sheet, LOOK_partially_shaded, true);
        m_data.sheets.push_back(sheet);
    }
}

int Preview::run() {
    tell();
    const bool has_faces = !m_definition.retained.empty(), leaks = !m_found.leaks.empty();
    const auto show = [this](const std::vector<tag_t>& faces) {
        return MT_on(MT_ACTIVATED, [&](auto*, auto*) {
            unhighlight();
            UI_SIMPL_highlight_face_set(faces, true);
        });
    };
    const MT_enabled_if splits([=] { return has_faces && !leaks; });
    return mtDialogExtended(
        nat110(leaks ? "Select Create Sheets to create sheet bodies for leaks" : "Choose desired preview information"),
        nat110("Simplify Body Preview"),
        {{MT_BUTTON, nat110("Preview Retained"), splits, show(m_found.retained)},
         {MT_BUTTON, nat110("Preview Removed"), splits, show(m_found.removed)},
         {MT_BUTTON, nat110("Create Sheets"), MT_enabled_if([=] { return leaks; }),
          MT_on(MT_ACTIVATED, [this](auto*, auto*) { make_sheets(); })},
         {MT_CANCEL_CB, [this](auto*, auto*) { m_data.offer_to_delete_sheets(); }}});
}

}  // namespace

int UI_SIMPL__preview_dialog(UI_SIMPL_data_s* data) { return Preview(data).run(); }
