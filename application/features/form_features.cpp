// Boss and Groove: put something on a face, and ask for the dimensions that position it.
#include "application/command.h"
#include "application/features/place_axes.h"
#include "application/units/typed_lengths.h"
#include "corebase/error.h"
#include "featureops/hole.h"
#include "modelaid/px.h"
#include "modelstore/update.h"
#include "qdutilsint/positioning/positioning.h"
#include "undoledger/undo.h"
#include "widgetry/gestures/gt.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;

namespace {

struct FormFeature {
    const char *title, *cue, *faces, *first_size, *second_size;
    Zelt::Result<MODL_feature*> (*create)(const RM_entity* face, const Math::Point3& place, const std::string& first,
                                          const std::string& second);
};

class FormFeatureDialog {
public:
    explicit FormFeatureDialog(const FormFeature& type) : m_type(type) {
        m_selection.callback = [this](auto*, auto*) {
            SEL_keep_latest(&m_selection);
            m_axes.show(m_selection.selected.empty() ? NULL_TAG : m_selection.selected.back().tag, m_type.title);
        };
        SEL_enable_named_filter(&m_selection.filter, type.faces);
        m_selection.filter_procedure = SEL_filter_work_part;
    }

    ~FormFeatureDialog() { SEL_free_list(&m_selection.selected); }
    FormFeatureDialog(const FormFeatureDialog&) = delete;

    void run() {
        FEATURE_RECORD* made = nullptr;
        const MT_items items{{MT_SELECTION, "", &m_selection},
                             {MT_TEXT, label_of_length(m_type.first_size), &m_first},
                             {MT_TEXT, label_of_length(m_type.second_size), &m_second},
                             SEL_start_with_preselected(&m_selection),
                             {MT_OK_CB, [&](auto*, auto*) { return has_face() && (made = make()); }}};
        int response = 0;
        do {
            UNDO_change change(m_type.title);
            response = mtDialogExtended(m_type.cue, m_type.title, items) == MT_OK ? position(made) : RESPONSE_CANCEL;
            if (response != RESPONSE_BACK && response != RESPONSE_CANCEL && !UPDATE_do_update()) change.keep();
        } while (response == RESPONSE_BACK);  // which leads back to the sizes
    }

private:
    bool has_face() const {
        if (m_selection.selected.empty()) mtErrorDialog(m_type.title, {m_type.cue});
        return !m_selection.selected.empty();
    }
    FEATURE_RECORD* make() const {  // the whole feature or nothing
        UNDO_change change(m_type.title, UNDO_hidden);
        const SEL_selected_object_s& face = m_selection.selected.back();
        const Math::Point3 place = face.from_list ? PX_ask_point_on(face.tag) : face.point;  // in the displayed part
        const auto made = m_type.create(PART_ask_shown<RM_entity>(face.tag),
                                        PX_ask_seen_transform(face.tag).inverse()(place), m_first, m_second);
        const int error = made ? UPDATE_do_update_no_message() : 0;
        if (made && !error) {
            change.keep();
            return *made;
        }
        mtErrorDialog(m_type.title, {made ? ERROR_decode(error) : made.error.text});
        return nullptr;
    }
    static int position(FEATURE_RECORD* feature) {
        int response = 0;
        bool changed = false;
        add_rpo_dim_menu(true, NULL_TAG, &feature, &changed, &response);
        return response;
    }

    const FormFeature& m_type;
    QDUI_selection_s m_selection;
    const PlaceAxes m_axes;
    std::string m_first = propose_length(10, 0.5), m_second = propose_length(5, 0.25);
};

constexpr FormFeature boss{"Boss",
                           "Select a flat face of the work part",
                           "ORVANE_FE_PLANAR_FACE",
                           "Diameter",
                           "Height",
                           [](auto* face, auto& place, auto& diameter, auto& height) {
                               return MODL_create_hole({face, place, diameter, height, true});
                           }};
constexpr FormFeature groove{"Groove",
                             "Select a cylinder of the work part",
                             "ORVANE_FE_CYLINDRICAL_FACE",
                             "Width",
                             "Depth",
                             [](auto* face, auto& place, auto& width, auto& depth) {
                                 return MODL_create_groove({face, place, width, depth});
                             }};

const Command boss_command{{.name = "Boss",
                            .menu = "Insert",
                            .help = "Puts a cylinder on a flat face, where dimensions say.",
                            .obstacle = needs_work_part,
                            .run = [] { FormFeatureDialog(boss).run(); }}};
const Command groove_command{{.name = "Groove",
                              .menu = "Insert",
                              .help = "Turns a groove into a shaft or a hole, where a dimension says.",
                              .obstacle = needs_work_part,
                              .run = [] { FormFeatureDialog(groove).run(); }}};

}  // namespace
