// An entry of the Replacement Assistant's list: an old curve, a new one, or both.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

namespace QDS {

class EASYTL_app;

class QDUTILSINT_EXPORT UI_section_mapping_node : public OM::TaggedObject {
public:
    void init_create_node(EASYTL_app* app, tag_t snapshot_curve, tag_t new_curve);  // becomes the list's first row
    virtual void ask_node_curves(tag_t* snapshot_curve, tag_t* new_curve);
    virtual void set_node_snapshot_curve(tag_t curve) { m_snapshot_curve = curve; }
    virtual void set_node_new_curve(tag_t curve) { m_new_curve = curve; }
    virtual void update_node_name(EASYTL_app* app);

private:
    OM::Value<tag_t> m_snapshot_curve{1, "snapshot_curve"}, m_new_curve{2, "new_curve"};
};

struct QDUTILSINT_EXPORT UI_section_mapping_nodeFactory {
    static UI_section_mapping_node* create_node(EASYTL_app* app, tag_t snapshot_curve, tag_t new_curve);
};

}  // namespace QDS
