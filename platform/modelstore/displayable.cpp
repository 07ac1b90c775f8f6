#include "modelstore/displayable.h"

#include "corebase/om_cast.h"
#include "modelstore/creation_display.h"
#include "modelstore/exp.h"
#include "modelstore/layer_states.h"
#include "modelstore/object_facts.h"
#include "modelstore/update.h"

using QDS::DisplayableObject;

static const QDS::OM::Class<QDS::RM_object, PART_member> object_class{"QDS::RM_object", "QDS::RM", 2,
                                                                      QDS::OM::abstract_class};
static const QDS::OM::Class<DisplayableObject, QDS::RM_object> displayable_class{"QDS::DisplayableObject", "QDS::RM", 3,
                                                                                 QDS::OM::abstract_class};

static int usual_color(int type) {
    constexpr int steel = 137, blue = 11, ochre = 164;
    if (type == RM_solid || type == RM_component) return steel;
    return type == RM_datum_axis || type == RM_datum_plane || type == RM_csys ? ochre : blue;
}

static int usual_translucency(int type) { return type == RM_plane || type == RM_datum_plane ? 70 : 0; }

ES_display_data_s ES_ask_creation_display_data(int type) { return {usual_color(type), RM_solid_font, RM_normal_width}; }

// The part whose layers hold: the displayed one also while the user works in a component of it.
static tag_t ask_layered_part(const PART_part* part) {
    const tag_t tag = OM_ask_object_tag(part);
    return tag && tag == CONTEXT_ask_work_part() ? CONTEXT_ask_root_part() : tag;
}

void DisplayableObject::InitDisplayable(PART_part* part) {
    SetPart(part);
    m_layer = PART_ask_work_layer(ask_layered_part(part));
}

// ---- How it looks ----
int DisplayableObject::look(Setting DisplayableObject::* setting, int otherwise) const {
    if (this->*setting != RM_inherited) return this->*setting;
    const DisplayableObject* like = GetLookedLike();
    return like ? like->look(setting, otherwise) : otherwise;
}
int DisplayableObject::GetLayer() const { return look(&DisplayableObject::m_layer, 1); }
int DisplayableObject::GetColor() const { return look(&DisplayableObject::m_color, usual_color(GetType())); }
bool DisplayableObject::HasOwnColor() const {
    const DisplayableObject* divided = m_color == RM_inherited ? GetDivided() : nullptr;
    return m_color != RM_inherited || (divided && divided->HasOwnColor());
}
int DisplayableObject::GetFont() const { return look(&DisplayableObject::m_font, RM_solid_font); }
int DisplayableObject::GetWidth() const { return look(&DisplayableObject::m_width, RM_normal_width); }
int DisplayableObject::GetTranslucency() const {
    return look(&DisplayableObject::m_translucency, usual_translucency(GetType()));
}
bool DisplayableObject::IsBlanked() const {
    const DisplayableObject* like = m_blanked ? nullptr : GetLookedLike();
    return m_blanked || (like && like->IsBlanked());
}
const std::string& DisplayableObject::GetName() const {
    const DisplayableObject* divided = m_name.get().empty() ? GetDivided() : nullptr;
    return divided ? divided->GetName() : m_name.get();
}

bool DisplayableObject::IsCustomized() const {
    for (const Setting* setting : {&m_color, &m_font, &m_width, &m_translucency})
        if (*setting != RM_inherited) return true;
    const int usual_layer = GetWhole() ? RM_inherited : PART_ask_work_layer(ask_layered_part(GetPart()));
    return m_layer != usual_layer || m_blanked || !m_name.get().empty() || !GetUserAttributes().empty();
}

void DisplayableObject::change(Setting& setting, int value) {
    if (setting == value) return;
    setting = value;
    UPDATE_log_entity_to_update(tag(), UPDATE_display_change);
}
void DisplayableObject::SetBlanked(bool blanked) {
    if (m_blanked == blanked) return;
    m_blanked = blanked;
    UPDATE_log_entity_to_update(tag(), UPDATE_display_change);
}
void DisplayableObject::SetName(const std::string& name) {
    if (GetName() == name) return;
    m_name = name;
    UPDATE_log_entity_to_update(tag(), UPDATE_name_change);
}

std::vector<DisplayableObject*> RM_ask_displayable_objects(tag_t part) {
    auto objects = OM_ask_referrers<DisplayableObject>(TAG_ask_pointer_of_tag(part), "part");
    std::erase_if(objects, [](const DisplayableObject* object) { return !object->IsListed(); });
    return objects;
}

// ---- By tag ----
// As PART_ask_shown, but these questions are asked of each of many objects, none of which shows as an occurrence.
template <class T> static T* ask_shown(tag_t tag) {
    QDS::OM::Object* object = TAG_ask_pointer_of_tag(tag);
    const auto* occurrence = OM_cast<PART_occurrence>(object);
    return OM_cast<T>(occurrence ? occurrence->GetShown() : object);
}

static RM_kind_s ask_kind(tag_t tag) {
    if (const auto& kind = RM_ask_facts(tag).kind) return *kind;
    if (const auto* object = ask_shown<QDS::RM_object>(tag)) return object->GetEntityKind();
    if (const auto* occurrence = OM_cast_tag<PART_occurrence>(tag); occurrence && !occurrence->GetParent())
        return {RM_component};
    return {ask_shown<QDS::EXP_generic>(tag) ? RM_expression : RM_no_type};
}
void RM_ask_entity_type_and_subtype(tag_t object, int* type, int* subtype) {
    const RM_kind_s kind = ask_kind(object);
    *type = kind.type;
    *subtype = kind.subtype;
}
int RM_ask_entity_type(tag_t object) { return ask_kind(object).type; }
int RM_ask_entity_subtype(tag_t object) { return ask_kind(object).subtype; }

template <class T> static T ask(tag_t tag, T (DisplayableObject::*get)() const) {
    const auto* object = ask_shown<DisplayableObject>(tag);
    return object ? (object->*get)() : T();
}
bool RM_is_valid_displayable_entity(tag_t object) { return ask_shown<DisplayableObject>(object); }
bool RM_ask_sleep_state(tag_t object) { return ask(object, &DisplayableObject::IsAsleep); }
int ES_ask_entity_color(tag_t object) { return ask(object, &DisplayableObject::GetColor); }
int ES_ask_line_font(tag_t object) { return ask(object, &DisplayableObject::GetFont); }
int ES_ask_line_width(tag_t object) { return ask(object, &DisplayableObject::GetWidth); }

const QDS::Attr::Owner* RM_ask_attributed(tag_t tag) {
    const auto* object = PART_ask_shown<DisplayableObject>(tag);
    while (object && object->GetUserAttributes().empty() && object->GetDivided()) object = object->GetDivided();
    return object ? object : PART_ask_shown<QDS::Attr::Owner>(tag);
}

void ES_layer_move_entity(tag_t tag, int layer) {
    if (auto* object = ask_shown<DisplayableObject>(tag)) object->SetLayer(layer);
}
void ES_write_color(tag_t tag, int color) {
    if (auto* object = ask_shown<DisplayableObject>(tag)) object->SetColor(color);
}
