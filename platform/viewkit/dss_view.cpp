#include "viewkit/dss_view.h"

#include "modelstore/part.h"
#include "viewkit/disp_obj.h"

namespace {
class DSS_view final : public QDS::OM::TaggedObject {
public:
    DSS_view_s m_as;
    int m_number = 0;
};
}  // namespace
static const QDS::OM::Class<DSS_view, QDS::OM::TaggedObject> view_class{"DSS_view", "QDS::DSS", 1, QDS::OM::window};

static std::vector<tag_t> views, layout;

static DSS_view* find(tag_t view) {
    auto* found = TAG_ask<DSS_view>(view);
    return found ? found : TAG_ask<DSS_view>(DSS_VIEW_ask_work_view());
}

tag_t DSS_VIEW_create(const DSS_view_s& as) {
    auto* view = OM_create_object<DSS_view>();
    views.push_back(view->tag());
    view->m_as = as;
    view->m_number = static_cast<int>(views.size());
    return view->tag();
}
void DSS_VIEW_change(tag_t view, const DSS_view_s& as) {
    find(view)->m_as = as;
    DISP_OBJ_update_all_objects();
}
const DSS_view_s& DSS_VIEW_ask(tag_t view) { return find(view)->m_as; }

tag_t DSS_VIEW_ask_work_view() { return DSS_LYT_ask_views().front(); }
int DSS_VIEW_ask_active_vseq_of_tag(tag_t view) { return find(view)->m_number; }

double DSS_ask_length_in_view(int vseq, double inches) {
    const double inch = PART_ask_units(CONTEXT_ask_root_part()) == PART_english ? 1 : 25.4;
    return inches * inch / DSS_VIEW_ask(views.at(vseq - 1)).scale;
}

void DSS_LYT_show(const std::vector<tag_t>& shown) {
    layout = shown;
    DISP_OBJ_update_all_objects();
}
const std::vector<tag_t>& DSS_LYT_ask_views() {
    if (layout.empty()) layout = {DSS_VIEW_create({})};
    return layout;
}
bool DSS_LYT_is_drawing() { return DSS_VIEW_ask(DSS_LYT_ask_views().front()).on_drawing; }
