/*
 * Describes one layout: its views, their names, the objects shown in them and the view matrices
 * last cached. The cached matrices are the base from which a later movement of a view can be
 * measured. The helpers that change a list take it by value and return the changed copy, so the
 * caller's list stays as it was.
 */
#include "corebase/error.h"
#include "qdutilsint/mapping/ModlUtilsUI_LayoutManager.h"
#include "viewkit/vde.h"
#include "viewkit/view_copy.h"

namespace QDS::ModlUtilsUI {

static const OM::Class<LayoutData, OM::TaggedObject> data_class{"QDS::ModlUtilsUI::LayoutData", "QDS::ModlUtilsUI", 1};

LayoutData* LayoutDataFactory::CreateLayoutData(tag_t layout, int viewCount, const tag_t* views) {
    auto* data = OM_create_object<LayoutData>();
    data->InitCreateLayoutData(layout, viewCount, views);
    return data;
}

void LayoutData::InitCreateLayoutData(tag_t layout, int viewCount, const tag_t* views) {
    m_layout = layout;
    m_views = std::vector<tag_t>(views, views + viewCount);
    if (viewCount != 2) return;
    m_leftViewName = OM_ask_user_name(views[0]);
    m_righttViewName = OM_ask_user_name(views[1]);
}

void LayoutData::SetViewObjects(const std::vector<tag_t>& left, const std::vector<tag_t>& right) {
    m_leftViewObjects = left;
    m_rightViewObjects = right;
}

// A layout with one view fills only the left cache, even when both are asked for.
void LayoutData::CacheViewMatrix(bool left, bool right) {
    if (left && GetViewCount() >= 1) m_leftViewCache = DSS_VIEW_ask_transform(GetViewAtIndex(0)).to_4x4();
    if (right && GetViewCount() >= 2) m_rightViewCache = DSS_VIEW_ask_transform(GetViewAtIndex(1)).to_4x4();
}
void LayoutData::GetViewCache(double left[16], double right[16]) const {
    // With any other number of views both arrays are left unwritten, so callers must make sure of
    // two views first.
    if (GetViewCount() != 2) return;
    std::ranges::copy(m_leftViewCache.get(), left);
    std::ranges::copy(m_rightViewCache.get(), right);
}

void LayoutData::CleanViewLinks() { std::ranges::for_each(GetViewsRange(), ES_VDE_remove_all_showvw); }

// ---- Lists ----
tag_t LayoutData::at(const std::vector<tag_t>& tags, int index) {
    if (index < 0 || index >= std::ssize(tags))
        ERROR_internal("ModlUtilsUI_LayoutData", __LINE__, "Index %d is out of range", index);
    return tags[index];
}
std::vector<tag_t> LayoutData::with(std::vector<tag_t> tags, int index, tag_t tag) {
    // An index equal to the size appends: with two tags, index 2 makes a third, while index 3 goes
    // on to at() and is reported.
    if (index == std::ssize(tags)) tags.emplace_back();
    at(tags, index);
    tags[index] = tag;
    return tags;
}
std::vector<tag_t> LayoutData::resized(std::vector<tag_t> tags, int count) {
    tags.resize(count);
    return tags;
}
std::vector<tag_t> LayoutData::living(std::vector<tag_t> tags) {
    // Null tags stay; only a tag that no longer leads to an object is dropped, and later entries
    // move up.
    std::erase_if(tags, [](tag_t tag) { return tag && !TAG_ask_pointer_of_tag(tag); });
    return tags;
}

}  // namespace QDS::ModlUtilsUI
