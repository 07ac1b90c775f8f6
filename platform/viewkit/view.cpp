#include "viewkit/view.h"

#include <algorithm>

#include "modelstore/part_file.h"
#include "viewkit/layout.h"

using namespace QDS;

static const OM::Class<VIEW_member_of_display, RM_object> member_class{"QDS::VIEW_member_of_display", "QDS::VIEW", 1,
                                                                       OM::abstract_class};
static const OM::Class<VIEW_view, VIEW_member_of_display> view_class{"QDS::VIEW_view", "QDS::VIEW", 2,
                                                                     OM::ordinary | OM::on_demand};

// ---- Views and layouts ----
void VIEW_member_of_display::Init(tag_t part, const std::string& its_name) {
    name = its_name;
    SetPart(TAG_ask<PART_part>(part));
}
void VIEW_member_of_display::MakeStandard() {
    m_standard = true;
    OM::made_on_demand(*this);
}
void VIEW_member_of_display::on_modified() {
    if (GetPart() && persistent && !m_standard) GetPart()->on_modified();
}

// ---- Views ----
void VIEW_view::NoteLacking(bool is_lacking) {
    if (GetPart() && persistent && !VIEW_is_member_type(type)) PART_note_lacking(GetPart()->tag(), tag(), is_lacking);
}
void VIEW_view::SetSight(const DSS_view_s& as) {
    if (GetPart() && !PART_is_lacking(GetPart()->tag(), tag())) m_in_file = GetSight();
    NoteLacking(!(as == m_in_file));
    if (VIEW_is_member_type(type))
        m_sight = Sight{as};  // where it stands on its sheet is part of the drawing
    else
        m_sight->as = as;
    m_sight->framing = VIEW_moved;
}
void VIEW_view::Adjust(const DSS_view_s& as, VIEW_framing_e framing) {
    m_sight->as = as;
    m_sight->framing = framing;
}
void VIEW_view::loaded() {
    if (!DSS_VIEW_is_sound(GetSight())) OM::Archive::refuse("a view is unsound");
}

tag_t VIEW_create(tag_t part, const std::string& name, const DSS_view_s& sight, VIEW_type_e type, bool persistent) {
    const std::string unique = VIEW_increment_view_name(part, name);
    auto* view = OM_create_object<VIEW_view>();
    view->persistent = persistent;
    view->type = type;
    if (!(sight == DSS_view_s())) view->SetSight(sight);
    view->Init(part, unique);
    return view->tag();
}

tag_t VIEW_copy_view(tag_t tag, bool persistent) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    if (!view) return NULL_TAG;
    auto* copy = TAG_ask<VIEW_view>(VIEW_create(PART_ask_part_of_object(tag), view->name, view->GetSight(),
                                                static_cast<VIEW_type_e>(view->type.get()), persistent));
    copy->display_mode = view->display_mode;
    copy->perspective = view->perspective;
    copy->clip = view->clip;
    copy->parent = view->parent;
    copy->hidden_layers = view->hidden_layers;
    copy->has_own_layers = view->has_own_layers;
    for (OM::Object* object : view->shown.all()) copy->shown.add(object);
    for (OM::Object* object : view->erased.all()) copy->erased.add(object);
    return copy->tag();
}

static std::vector<VIEW_view*> ask_views(tag_t part) {
    LAYOUT_ask_main_layout(part);  // makes the standard ones
    return OM_ask_referrers<VIEW_view>(TAG_ask_pointer_of_tag(part), "part");
}

tag_t ES_find_existing_view(tag_t part, const std::string& name) {
    for (const VIEW_view* view : ask_views(part))
        if (view->name.get() == name) return view->tag();
    return NULL_TAG;
}
std::string VIEW_increment_view_name(tag_t part, const std::string& name, char separator) {
    const std::vector<VIEW_view*> views = ask_views(part);
    return VIEW_make_unique_name(name, separator, {views.begin(), views.end()});
}

std::vector<tag_t> VIEW_ask_modeling_views_in_part(tag_t part) {
    std::vector<tag_t> views;
    for (const VIEW_view* view : ask_views(part))
        if (view->type == VIEW_modeling) views.push_back(view->tag());
    return views;
}
bool VIEW_is_canned(tag_t tag) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    return view && view->IsStandard();
}
int VIEW_ask_type(tag_t tag) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    return view ? view->type.get() : -1;
}

std::string VIEW_make_unique_name(const std::string& name, char separator,
                                  const std::vector<const VIEW_member_of_display*>& others) {
    const std::string base = name.substr(0, name.rfind(separator));
    std::string unique = name;
    for (int number = 1; std::ranges::count(others, unique, &VIEW_member_of_display::GetUserObjectName); ++number)
        unique = base + separator + std::to_string(number);
    return unique;
}
