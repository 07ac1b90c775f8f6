/*
 * Makes a tree node that pairs a snapshot curve with a new curve and shows the pair as one row of
 * the app. The factory creates the object; init_create_node then checks and keeps the two tags,
 * adds the row and has update_node_name fill it. The node's own tag is the row's key, so the row
 * is added before it is set.
 */
#include "corebase/error.h"
#include "qdutilsint/mapping/ui_section_mapping_node.h"
#include "widgetry/trees/easytl_app.h"

namespace QDS {

static const OM::Class<UI_section_mapping_node, OM::TaggedObject> node_class{"QDS::UI_section_mapping_node",
                                                                             "QDS::UI_SECTION_MAPPING", 1};

UI_section_mapping_node* UI_section_mapping_nodeFactory::create_node(EASYTL_app* app, tag_t snapshot_curve,
                                                                     tag_t new_curve) {
    auto* node = OM_create_object<UI_section_mapping_node>();
    try {
        node->init_create_node(app, snapshot_curve, new_curve);
    } catch (...) {
        // The caller has no pointer to the node yet, so one whose set-up throws is deleted here.
        OM_delete_object(node);
        throw;
    }
    return node;
}

void UI_section_mapping_node::init_create_node(EASYTL_app* app, tag_t snapshot_curve, tag_t new_curve) {
    if (!snapshot_curve && !new_curve)
        ERROR_internal("ui_section_mapping_node_definitions", __LINE__,
                       "Has to have either snapshot_curve or new_curve");
    m_snapshot_curve = snapshot_curve;
    m_new_curve = new_curve;
    app->AddFirstRow(static_cast<int>(tag()));
    update_node_name(app);
}

void UI_section_mapping_node::ask_node_curves(tag_t* snapshot_curve, tag_t* new_curve) {
    *snapshot_curve = m_snapshot_curve;
    *new_curve = m_new_curve;
}

void UI_section_mapping_node::update_node_name(EASYTL_app* app) {
    std::string text = "-";
    // Curves 12 and 15 give "Curve 12 - Curve 15"; the new one alone gives "- Curve 15".
    if (m_snapshot_curve) text = "Curve " + std::to_string(m_snapshot_curve) + " -";
    if (m_new_curve) text += " Curve " + std::to_string(m_new_curve);
    app->SetRow(static_cast<int>(tag()), text, m_snapshot_curve && m_new_curve ? "checkgreen" : "questionmark2");
}

}  // namespace QDS
