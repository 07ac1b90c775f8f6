#include "modelaid/looks.h"

#include <algorithm>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "featurecore/delete_cm.h"
#include "layerdesk/layer.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "occtree/reference_set.h"

using namespace QDS;

// Tags are never used again, so what undo or closing has taken away is simply not found.
static auto& records = *new std::unordered_map<tag_t, tag_t>;  // by their subjects
static auto& overriding = *new std::unordered_set<tag_t>;      // components, and the assemblies to which they belong

namespace {

// The looks that an object has no attribute for. Few objects have any, so they stand beside it, and go with it.
class Looks final : public PART_member {
public:
    static Looks* Of(tag_t subject) {
        const auto found = records.find(subject);
        return found == records.end() ? nullptr : TAG_ask<Looks>(found->second);
    }
    static Looks& For(tag_t subject) {
        if (Looks* looks = Of(subject)) return *looks;
        auto* looks = OM_create_object<Looks>();
        looks->SetPart(TAG_ask<PART_part>(PART_ask_part_of_object(subject)));
        looks->m_subject = TAG_ask_pointer_of_tag(subject);
        looks->enlist();
        return *looks;
    }

    tag_t GetSubject() const { return OM_ask_object_tag(m_subject); }
    void AddCopy(Object* made) {
        if (copy && copy != made)
            further_copies.add(made);
        else
            copy = made;
    }
    void ForgetCopies() {
        if (copy) copy = nullptr;
        further_copies.clear();
    }
    bool HasLostCopies() const {  // they were deleted while the assembly was closed, say
        const auto is_there = [](const Object* one) { return TAG_ask_tag_loaded(OM_ask_object_tag(one)); };
        return copy && !is_there(copy) && std::ranges::none_of(further_copies.all(), is_there);
    }

    OM::Value<std::map<int, int>> values{2, "values"};
    OM::Value<double> analysis_scale{3, "analysis_scale", 1};
    OM::Ref<Object> copy{4, "copy"};  // for which the subject is hidden; may be an occurrence
    OM::LinkSet<Object> further_copies{5, "further_copies"};

private:
    void enlist() {
        const tag_t subject = OM_ask_object_tag(m_subject);
        if (!subject) return;
        records[subject] = tag();
        if (const tag_t component = OCC_ask_part_occurrence(subject))
            overriding.insert({component, PART_ask_part_of_object(component)});
    }
    void loaded() override {
        PART_member::loaded();
        enlist();
    }
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override {
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
        if (attribute == m_subject.id()) return OM_delete_object(this);
        if (attribute == copy.id() && !GetPart()->is_being_deleted()) lose_copy();
    }

    void lose_copy() {
        const std::vector<Object*> others = further_copies.all();
        copy = others.empty() ? nullptr : others.front();
        if (others.empty()) return show_again();
        further_copies.remove(others.front());
    }
    void show_again() {  // but where its own part hides it, it stays so
        if (auto* own = dynamic_cast<DisplayableObject*>(m_subject.get())) return own->SetBlanked(false);
        LOOK_set(OM_ask_object_tag(m_subject), LOOK_blanked, RM_inherited);
    }

    OM::Ref<Object> m_subject{1, "subject"};
};
const OM::Class<Looks, PART_member> looks_class{"QDS::LOOK_record", "QDS::LOOK", 1};

constexpr struct {
    int (DisplayableObject::*get)() const;
    void (DisplayableObject::*set)(int);
} attributes[] = {{&DisplayableObject::GetColor, &DisplayableObject::SetColor},  // by their looks
                  {&DisplayableObject::GetFont, &DisplayableObject::SetFont},
                  {&DisplayableObject::GetWidth, &DisplayableObject::SetWidth},
                  {&DisplayableObject::GetTranslucency, &DisplayableObject::SetTranslucency}};

}  // namespace

// ---- What a delete has to know ----
// What an assembly gave to an object goes with that. That it was hidden, nobody misses.
static bool is_override(const PART_member* object) {
    const auto* looks = dynamic_cast<const Looks*>(object);
    return looks &&
           std::ranges::any_of(looks->values.get(), [](const auto& look) { return look.first != LOOK_blanked; });
}
static std::vector<tag_t> ask_subject(const PART_member* looks) {
    return {static_cast<const Looks*>(looks)->GetSubject()};
}
static std::vector<PART_member*> ask_component(const PART_member* looks) {  // one for all of its faces
    return {TAG_ask<PART_member>(OCC_ask_part_occurrence(ask_subject(looks).front()))};
}
[[maybe_unused]] static const bool registered =
    (DELETE_CM_register_users({is_override, ask_subject, ask_component}), true);

// What keeps its looks by itself. An occurrence of what another part has doesn't: others show the same.
static DisplayableObject* ask_own(tag_t object) {
    auto* shown = OCC_is_entity_occurrence(object) ? nullptr : PART_ask_shown<DisplayableObject>(object);
    const bool is_shared =
        shown && shown->tag() != object && shown->GetPart()->tag() != PART_ask_part_of_object(object);
    return is_shared ? nullptr : shown;
}

static bool is_attribute(LOOK_e look) { return look < std::ssize(attributes); }

static std::optional<int> ask_recorded(tag_t subject, LOOK_e look) {
    const Looks* looks = Looks::Of(subject);
    if (!looks || !looks->values->contains(look)) return {};
    return looks->values->at(look);
}

// The same one as the outermost subassembly around it has it; none where its component is of the assembly itself.
static tag_t ask_in_subassembly(tag_t occurrence) {
    const tag_t component = OCC_ask_part_occurrence(occurrence);
    tag_t outermost = component;
    for (tag_t above = component; OCC_ask_parent_of_part_occ(above); above = OCC_ask_parent_of_part_occ(above))
        outermost = above;
    if (outermost == component) return NULL_TAG;
    return OCC_remap_occurrence(outermost, OCC_ask_root_of_occ_part(OCC_ask_prototype_of_occ(outermost)), occurrence);
}

static std::optional<int> ask_override_here(tag_t occurrence, const DisplayableObject& shown, LOOK_e look) {
    std::optional<int> value = ask_recorded(occurrence, look);
    for (const auto* like = shown.GetLookedLike(); like && !value; like = like->GetLookedLike())
        value = ask_recorded(OCC_find_occurrence(OCC_ask_part_occurrence(occurrence), like->tag()), look);
    return value;
}
static std::optional<int> ask_override(tag_t occurrence, const DisplayableObject& shown, LOOK_e look) {
    if (!LOOK_has_overrides(OCC_ask_part_occurrence(occurrence))) return {};
    for (; occurrence; occurrence = ask_in_subassembly(occurrence))
        if (const auto value = ask_override_here(occurrence, shown, look)) return value;
    return {};
}

static int usual(LOOK_e look) {
    if (look == LOOK_font || look == LOOK_width) return RM_inherited;
    return look == LOOK_monochrome || look == LOOK_facet_sample;
}

int LOOK_ask(tag_t object, LOOK_e look) {
    const auto* shown = PART_ask_shown<DisplayableObject>(object);
    if (!shown) return ask_recorded(object, look).value_or(usual(look));
    if (OCC_is_occurrence(object))
        if (const std::optional<int> value = ask_override(object, *shown, look)) return *value;
    if (is_attribute(look)) return (shown->*attributes[look].get)();
    for (; shown; shown = shown->GetLookedLike())
        if (const std::optional<int> value = ask_recorded(shown->tag(), look)) return *value;
    return usual(look);
}

bool LOOK_has_overrides(tag_t component) {
    if (overriding.contains(component)) return true;
    for (tag_t above = OCC_ask_parent_of_part_occ(component); OCC_ask_parent_of_part_occ(above);
         above = OCC_ask_parent_of_part_occ(above))
        if (overriding.contains(OCC_ask_prototype_of_occ(above)))
            return LOOK_has_overrides(ask_in_subassembly(component));
    return false;
}

void LOOK_set(tag_t object, LOOK_e look, int value) {
    DisplayableObject* own = ask_own(object);
    if (own && is_attribute(look)) return (own->*attributes[look].set)(value);
    const tag_t subject = own ? own->tag() : object;
    if (!TAG_ask_pointer_of_tag(subject) || ask_recorded(subject, look).value_or(RM_inherited) == value) return;
    std::map<int, int>& values = Looks::For(subject).values.edit();
    if (value == RM_inherited)
        values.erase(look);
    else
        values[look] = value;
    if (own) UPDATE_log_entity_to_update(subject, UPDATE_display_change);
}

// ---- Colors in an assembly ----
static std::optional<int> ask_color_around(tag_t component) {  // by the assembly itself: the nearest one
    for (; component; component = OCC_ask_parent_of_part_occ(component)) {
        if (const auto override = ask_recorded(component, LOOK_color)) return override;
        if (const DisplayableObject* own = ask_own(component); own && own->HasOwnColor()) return own->GetColor();
    }
    return {};
}
std::optional<int> LOOK_ask_color_of_component(tag_t component) {
    for (; component; component = ask_in_subassembly(component))
        if (const auto color = ask_color_around(component)) return color;
    return {};
}
int LOOK_ask_color_in_component(tag_t component, tag_t object) {
    const auto* shown = PART_ask_shown<DisplayableObject>(object);
    if (!shown || !LOOK_has_overrides(component))
        return LOOK_ask_color_of_component(component).value_or(LOOK_ask(object, LOOK_color));
    for (tag_t at = OCC_find_occurrence(component, object); at; at = ask_in_subassembly(at)) {
        if (const auto color = ask_override_here(at, *shown, LOOK_color)) return *color;
        if (const auto color = ask_color_around(OCC_ask_part_occurrence(at))) return *color;
    }
    return LOOK_ask(object, LOOK_color);
}
int ES_ask_entity_true_color(tag_t object) {
    if (OCC_is_entity_occurrence(object))
        return LOOK_ask_color_in_component(OCC_ask_part_occurrence(object), OCC_ask_prototype_of_occ(object));
    return LOOK_ask_color_of_component(object).value_or(LOOK_ask(object, LOOK_color));
}

int LOOK_ask_layer_in_component(tag_t component, const DisplayableObject& object) {
    const DisplayableObject& whole = object.GetWhole() ? *object.GetWhole() : object;
    if (LOOK_has_overrides(component))
        if (const auto moved = ask_recorded(OCC_find_occurrence(component, whole.tag()), LOOK_layer)) return *moved;
    const auto* instance = PART_ask_shown<DisplayableObject>(component);
    if (object.GetLayer() != 1 || !instance) return object.GetLayer();
    return LOOK_ask_layer_in_component(OCC_ask_parent_of_part_occ(component), *instance);
}
int ES_ask_entity_layer(tag_t object) {
    const auto* shown = PART_ask_shown<DisplayableObject>(object);
    if (!shown) return 0;
    const tag_t component = OCC_ask_part_occurrence(object);
    return LOOK_ask_layer_in_component(component == object ? OCC_ask_parent_of_part_occ(component) : component, *shown);
}

// While the user works in a component, the displayed part's layers hold, and the component may lie on another one.
static int ask_layer_state(const DisplayableObject& object) {
    const tag_t part = PART_ask_part_of_object(object.tag());
    if (part != CONTEXT_ask_work_part()) return PART_ask_layer_state(part, object.GetLayer());
    return PART_ask_layer_state(CONTEXT_ask_root_part(), LOOK_ask_layer_in_component(CONTEXT_ask_work_occ(), object));
}
bool DisplayableObject::IsVisible() const {
    return IsListed() && !IsBlanked() && ask_layer_state(*this) >= LAYER_visible;
}
bool DisplayableObject::IsSelectable() const { return IsVisible() && ask_layer_state(*this) >= LAYER_selectable; }

// ---- Hiding ----
static std::optional<bool> ask_blanked_by_assembly(tag_t occurrence) {
    for (; occurrence; occurrence = ask_in_subassembly(occurrence))
        if (const auto value = ask_recorded(occurrence, LOOK_blanked); value && !Looks::Of(occurrence)->HasLostCopies())
            return *value;
    return {};
}

bool LOOK_is_blanked_in_component(tag_t component, const DisplayableObject& object) {
    if (LOOK_has_overrides(component))
        for (const DisplayableObject* part = &object; part; part = part->GetWhole())
            if (const auto blanked = ask_blanked_by_assembly(OCC_find_occurrence(component, part->tag())))
                return *blanked;
    return object.IsBlanked();
}

bool LOOK_is_component_blanked(tag_t component) {
    if (const auto blanked = LOOK_has_overrides(component) ? ask_blanked_by_assembly(component) : std::nullopt)
        return *blanked;
    const auto* instance = PART_ask_shown<DisplayableObject>(component);
    return instance && instance->IsBlanked();
}

bool LOOK_is_shown_in_component(tag_t component, const DisplayableObject& object) {
    const DisplayableObject* whole = object.GetWhole() ? object.GetWhole() : &object;
    return OCC_is_in_reference_set(component, whole) && !LOOK_is_blanked_in_component(component, object);
}
bool LOOK_is_component_shown(tag_t component) {
    const auto* instance = PART_ask_shown<DisplayableObject>(component);
    return OCC_is_in_reference_set(OCC_ask_parent_of_part_occ(component), instance) &&
           !LOOK_is_component_blanked(component);
}

bool ES_is_blanked(tag_t object) {
    const auto* shown = PART_ask_shown<DisplayableObject>(object);
    if (!OCC_is_occurrence(object)) return shown && shown->IsBlanked();
    if (!OCC_is_part_occurrence(object) && shown &&
        LOOK_is_blanked_in_component(OCC_ask_part_occurrence(object), *shown))
        return true;
    for (tag_t above = OCC_ask_part_occurrence(object); above; above = OCC_ask_parent_of_part_occ(above))
        if (LOOK_is_component_blanked(above)) return true;
    return false;
}

void LOOK_set_blanked(tag_t object, bool blanked) {
    DisplayableObject* own = ask_own(object);
    Looks* looks = Looks::Of(own ? own->tag() : object);
    // An occurrence keeps its copies: a preview shows it only for a while.
    if (looks && (own || looks->HasLostCopies())) looks->ForgetCopies();
    if (own) return own->SetBlanked(blanked);
    const auto* shown = PART_ask_shown<DisplayableObject>(object);
    if (!shown) return;
    const bool otherwise = ask_blanked_by_assembly(ask_in_subassembly(object)).value_or(shown->IsBlanked());
    LOOK_set(object, LOOK_blanked, otherwise == blanked ? RM_inherited : blanked);
}

void LOOK_blank_for_copy(tag_t object, tag_t copy) {
    if (!PART_ask_shown<DisplayableObject>(object)) return;
    if (!LOOK_is_blanked_for_copy(object)) LOOK_set_blanked(object, true);
    const DisplayableObject* own = ask_own(object);
    Looks& looks = Looks::For(own ? own->tag() : object);
    looks.AddCopy(PART_refer(looks.GetPart(), TAG_ask_pointer_of_tag(copy)));
}
bool LOOK_is_blanked_for_copy(tag_t object) {
    const DisplayableObject* own = ask_own(object);
    const Looks* looks = Looks::Of(own ? own->tag() : object);
    return looks && looks->copy && !looks->HasLostCopies() && ES_is_blanked(object);
}

std::array<int, LAYER_count> LOOK_count_objects_on_layers(tag_t part) {
    std::array<int, LAYER_count> counts, blanked;
    LAYER_count_objects(part, 1, counts.data(), blanked.data());
    std::ranges::transform(counts, blanked, counts.begin(), std::plus());
    for (const auto& [subject, record] : records)
        if (const auto layer = TAG_ask_pointer_of_tag(subject) ? ask_recorded(subject, LOOK_layer) : std::nullopt)
            if (PART_ask_part_of_object(record) == part) ++counts[*layer - 1];
    return counts;
}

bool LOOK_has_record(tag_t object) { return Looks::Of(object); }
static void copy_record(tag_t from, tag_t to) {
    const Looks* original = Looks::Of(from);
    if (!original) return;
    Looks& copy = Looks::For(to);
    copy.values = original->values.get();
    copy.analysis_scale = original->analysis_scale.get();
}

void LOOK_copy(const QDS::DisplayableObject& from, QDS::DisplayableObject* to) {
    const bool covers_others = from.GetType() == RM_component && from.HasOwnColor();  // by the usual one, too
    if (covers_others || to->GetColor() != from.GetColor()) to->SetColor(from.GetColor());
    if (to->GetFont() != from.GetFont()) to->SetFont(from.GetFont());
    if (to->GetWidth() != from.GetWidth()) to->SetWidth(from.GetWidth());
    if (to->GetTranslucency() != from.GetTranslucency()) to->SetTranslucency(from.GetTranslucency());
    if (to->GetName().empty()) to->SetName(from.GetName());
    copy_record(from.tag(), to->tag());
    QDS::Attr::CopyUserAttributes(from.tag(), to->tag());
}

void LOOK_copy_overrides(tag_t component, tag_t beside) {
    for (; component; component = ask_in_subassembly(component), beside = ask_in_subassembly(beside)) {
        copy_record(component, beside);
        LOOK_set(beside, LOOK_blanked, RM_inherited);
    }
}

double CRVANL_ask_scale(tag_t curve) {
    const Looks* looks = Looks::Of(OCC_ask_original_entity(curve));
    return looks ? looks->analysis_scale.get() : 1;
}
void CRVANL_set_scale(tag_t curve, double scale) {
    if (scale != CRVANL_ask_scale(curve)) Looks::For(OCC_ask_original_entity(curve)).analysis_scale = scale;
}

bool ES_in_component_with_specific_translucency(tag_t object) {
    for (tag_t above = OCC_ask_part_occurrence(object); above; above = OCC_ask_parent_of_part_occ(above))
        if (above != object && LOOK_ask(above, LOOK_translucency)) return true;
    return false;
}

bool RM_CanEditDisplayableEntityTranslucency(int type, int subtype) {
    constexpr int with_area[] = {RM_facet_body, RM_component, RM_group, RM_grid, RM_image, RM_plane, RM_datum_plane};
    if (type == RM_solid) return subtype != RM_edge;
    if (type == RM_cae_geometry) return subtype == RM_cae_face || subtype == RM_cae_body;
    return std::ranges::count(with_area, type) > 0;
}

bool SURF_POLE_is_bsurf_face(tag_t object) {
    const auto* face = PART_ask_shown<RM_entity>(object);
    if (!face || face->IsAsleep() || face->GetType() != RM_solid || face->GetSubtype() != RM_face) return false;
    const auto form = Zelt::form(face->GetShape());
    return form && form->kind == Zelt::a_spline_face;
}

std::vector<tag_t> LOOK_ask_faces(tag_t body) {
    std::vector<tag_t> faces = ES_solid_ask_faces(OCC_ask_original_entity(body));
    if (OCC_is_entity_occurrence(body))
        for (tag_t& face : faces) face = OCC_find_occurrence(OCC_ask_part_occurrence(body), face);
    return faces;
}
