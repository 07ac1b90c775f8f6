#include "featureops/exchange.h"

#include <map>
#include <set>

#include "corebase/cfi.h"
#include "corebase/error_texts.h"
#include "corebase/raise_if.h"
#include "featurecore/frec_names.h"
#include "featureops/modl.h"
#include "modelaid/looks.h"
#include "modelstore/color.h"
#include "modelstore/layer_states.h"
#include "modelstore/part_container.h"
#include "modelstore/part_file.h"
#include "modelstore/part_foreign.h"
#include "modelstore/part_names.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

using namespace QDS;

static const ERROR_texts texts{{MODL_all_is_hidden, "All that could be exported is hidden."}};

// The kernel's own conversions go wrong for some entities, so it sees millimetres only.
static Math::Transform to_millimetres(tag_t part) { return {.scale = PART_ask_scale(part, NULL_TAG)}; }
static Zelt::Shape placed(const Zelt::Shape& shape, const Math::Transform& placement) {
    return placement == Math::Transform() ? shape : *Zelt::moved(shape, to_zelt(placement));
}

// ---- Importing ----
static void set_colour(RM_entity* entity, const Zelt::Colour& colour) {
    const double rgb[] = {colour.x, colour.y, colour.z};
    if (const int index = UICO_ask_closest_color(0, rgb, 0); index != entity->GetColor()) entity->SetColor(index);
}

static void dress(RM_entity* entity, const Zelt::Item& item) {
    if (!entity) return;
    entity->SetName(item.name);
    if (item.colour) set_colour(entity, *item.colour);
    if (item.faces.empty()) return;
    std::vector<RM_entity*> faces;
    std::vector<Zelt::Shape> shapes;
    for (RM_entity* element : RM_ask_entities_of_body(entity->tag())) {
        faces.push_back(element);
        shapes.push_back(element->GetShape());
    }
    const std::vector<int> numbers = *Zelt::number_faces(entity->GetShape(), shapes);
    for (std::size_t i = 0; i < numbers.size(); ++i)
        if (const auto face = item.faces.find(numbers[i]); face != item.faces.end()) set_colour(faces[i], face->second);
}

int MODL_import_geometry(tag_t part, const std::string& file, Zelt::Format format, std::vector<tag_t>* created,
                         std::vector<std::string>* gaps) {
    std::string contents;
    if (const int error = CFI_read_file(file, &contents)) return error;
    const auto items = Zelt::read(format, contents, gaps);
    if (!items) return items.error.code;

    UNDO_change change("Import", UNDO_hidden);
    std::vector<std::pair<MODL_feature*, const Zelt::Item*>> bodies;
    std::vector<tag_t> others;
    std::size_t number = FREC_ask_features_of_part(part).size();
    for (const Zelt::Item& item : *items) {
        const Zelt::Shape shape = placed(item.shape, to_millimetres(part).inverse());
        if (RM_entity* curve_or_point = RM_create_entity(part, shape)) {
            dress(curve_or_point, item);
            others.push_back(curve_or_point->tag());
        } else {
            const std::string name = "Body(" + std::to_string(++number) + ")";
            bodies.emplace_back(MODL_create_body(part, name.c_str(), shape), &item);
        }
    }
    if (const int error = UPDATE_do_update_no_message()) return error;
    for (const auto& [feature, item] : bodies) dress(feature->GetBody(), *item);
    if (const int error = UPDATE_do_update_no_message()) return error;
    change.keep();
    if (!created) return 0;
    for (const auto& [feature, item] : bodies) created->push_back(OM_ask_object_tag(feature->GetBody()));
    created->insert(created->end(), others.begin(), others.end());
    return 0;
}

// ---- Exporting ----
static Zelt::Colour to_colour(int index) {
    double rgb[3];
    COLOR_ask_color_value(index, rgb);
    return {rgb[0], rgb[1], rgb[2]};
}

namespace {
struct Parcel {
    explicit Parcel(tag_t part) : m_part(part) {}
    std::vector<Zelt::Item> items{};
    const std::vector<Zelt::Component>& ask_path(tag_t component);
    Zelt::Shape place(const Zelt::Shape& shape, const Math::Transform& to);

private:
    const tag_t m_part;
    std::map<std::pair<Zelt::Shape, double>, Zelt::Shape> m_scaled{};
    std::map<tag_t, std::vector<Zelt::Component>> m_paths{};
    std::set<std::vector<Zelt::Component>> m_taken{};
};
}  // namespace

// A script may have given several components one name.
const std::vector<Zelt::Component>& Parcel::ask_path(tag_t component) {
    if (const auto known = m_paths.find(component); known != m_paths.end()) return known->second;
    const tag_t above = component ? OCC_ask_parent_of_part_occ(component) : NULL_TAG;
    if (!above) return m_paths[component];
    std::vector<Zelt::Component> path = ask_path(above);
    const std::string name = ASSY_ask_name_for_part_occ(component);
    const Math::Transform place = to_millimetres(m_part)(OCC_ask_transform_of_occurrence(component));
    path.push_back(
        {name, PART_name_for_display(OCC_ask_prototype_of_occ(component)), Math::to_zelt(place.origin, place.axes)});
    for (int number = 2; !m_taken.insert(path).second; ++number) path.back().name = name + " " + std::to_string(number);
    return m_paths[component] = path;
}

// Scaling makes a new shape each time, and the file would hold an inch part once for each component.
Zelt::Shape Parcel::place(const Zelt::Shape& shape, const Math::Transform& to) {
    Zelt::Shape& scaled = m_scaled[{shape, to.scale}];
    if (!scaled) scaled = placed(shape, {.scale = to.scale});
    return placed(scaled, {to.origin, to.axes});
}

static bool is_exported(const RM_entity* entity) {
    return entity && entity->GetShape() &&            // else it sleeps, or draws itself
           !Zelt::form(entity->GetShape())->endless;  // datums and the like
}

// What stands alone is called as its part, not as its feature: a name of its own makes it a component in the file.
static void add_item(const RM_entity* entity, bool is_alone, tag_t component, const Math::Transform& placement,
                     Parcel& parcel) {
    if (!is_exported(entity)) return;
    const int colour = LOOK_ask_color_in_component(component, entity->tag());
    const std::string name = is_alone ? entity->GetName() : FREC_ask_given_name(*entity);
    Zelt::Item& item = parcel.items.emplace_back(parcel.place(entity->GetShape(), placement), name, to_colour(colour));
    item.component = parcel.ask_path(component);
    std::vector<int> colours;
    std::vector<Zelt::Shape> shapes;
    for (const RM_entity* element : RM_ask_entities_of_body(entity->tag()))
        if (const int own = LOOK_ask_color_in_component(component, element->tag()); own != colour) {
            colours.push_back(own);
            shapes.push_back(element->GetShape());
        }
    const std::vector<int> numbers = *Zelt::number_faces(entity->GetShape(), shapes);
    for (std::size_t i = 0; i < numbers.size(); ++i)
        if (numbers[i]) item.faces[numbers[i]] = to_colour(colours[i]);
}

static int write(tag_t part, const std::vector<Zelt::Item>& items, const std::string& file, Zelt::Format format) {
    const bool is_assembly = !OCC_ask_instances_of_part(part).empty();
    const auto contents = Zelt::write(format, PART_name_for_display(part), items, is_assembly);
    if (!contents) return contents.error.code;
    if (const int error = CFI_replace_file(file, *contents)) return error;
    MODL_when_exported().tell(part, file);
    return 0;
}
Listeners<std::function<void(tag_t, const std::string&)>>& MODL_when_exported() {
    static auto& listeners = *new Listeners<std::function<void(tag_t, const std::string&)>>;
    return listeners;
}
Listeners<std::function<void(tag_t, const std::vector<tag_t>&)>>& MODL_when_submitted() {
    static auto& listeners = *new Listeners<std::function<void(tag_t, const std::vector<tag_t>&)>>;
    return listeners;
}

std::set<std::string> MODL_ask_left_out(tag_t part) {
    constexpr int kinds[] = {RM_csys, RM_datum_plane, RM_datum_axis, RM_direction, RM_analysis};
    std::set<std::string> names;
    for (const tag_t one : OCC_ask_parts_in_assembly(part)) {
        const std::string place = one == part ? "" : " of " + PART_name_for_display(one);
        for (const RM_entity* entity : RM_ask_entities_of_part(one))
            if (!entity->GetWhole() && std::ranges::count(kinds, entity->GetType()))
                names.insert(OM_ask_user_name(entity->GetFeature() ? entity->GetFeature()->tag() : entity->tag()) +
                             place);
    }
    return names;
}

std::set<std::string> MODL_ask_left_attributes(tag_t part) {
    std::set<std::string> names;
    const auto add = [&](const Attr::Owner& owner, const std::string& place) {
        for (const Attr::Attribute& attribute : owner.GetUserAttributes()) names.insert(attribute.title + place);
    };
    for (const tag_t tag : OCC_ask_parts_in_assembly(part)) {
        const auto* one = TAG_ask<PART_part>(tag);
        const std::string place = tag == part ? "" : " of " + PART_name_for_display(tag);
        add(*one, place);
        for (const PART_member* member : OM_ask_referrers<PART_member>(one, "part"))
            if (const auto* owner = dynamic_cast<const Attr::Owner*>(member);
                owner && !owner->GetUserAttributes().empty() && !RM_ask_sleep_state(member->tag()))
                add(*owner, " of " + member->GetUserObjectName() + place);
    }
    return names;
}

static bool is_layer_shown(tag_t part, int layer) { return PART_ask_layer_state(part, layer) >= LAYER_visible; }
static tag_t below_root(tag_t component) { return OCC_ask_parent_of_part_occ(component) ? component : NULL_TAG; }

// Of a component, those above it are not looked at.
static bool hides(tag_t part, tag_t component) {
    const auto* instance = PART_ask_shown<DisplayableObject>(component);
    const tag_t above = OCC_ask_parent_of_part_occ(component);
    return !LOOK_is_component_shown(component) ||
           (instance && !is_layer_shown(part, LOOK_ask_layer_in_component(above, *instance)));
}
static bool hides(tag_t part, tag_t component, const RM_entity& entity) {
    return !LOOK_is_shown_in_component(component, entity) ||
           !is_layer_shown(part, LOOK_ask_layer_in_component(component, entity));
}

bool MODL_hides_component(tag_t part, tag_t component) {
    for (; below_root(component); component = OCC_ask_parent_of_part_occ(component))
        if (hides(part, component)) return true;
    return false;
}

static bool (*is_doubled)(const RM_entity&) = [](const RM_entity&) { return false; };
bool MODL_hand_over_doubled(bool (*ask)(const RM_entity&)) {
    is_doubled = ask;
    return true;
}

static std::vector<const RM_entity*> ask_exportable(tag_t part) {
    std::vector<const RM_entity*> exportable;
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (!entity->GetWhole() && is_exported(entity) && !is_doubled(*entity)) exportable.push_back(entity);
    return exportable;
}
static bool has_exportable(tag_t component) {
    bool found = false;
    OCC_apply_to_part_occ_tree(component, [&](tag_t below) {
        found = found || !ask_exportable(OCC_ask_prototype_of_occ(below)).empty();
        return !found;
    });
    return found;
}

MODL_exported_s MODL_ask_exported(tag_t part) {
    MODL_exported_s exported;
    std::set<std::string> named;
    const auto leave_out = [&](const std::string& name) {
        if (named.insert(name).second) exported.hidden.push_back(name);
    };
    const auto add_part = [&](tag_t from, tag_t component) {
        const tag_t place = below_root(component);
        for (const RM_entity* entity : ask_exportable(from)) {
            const PART_member* maker = entity->GetFeature();
            if (!hides(part, place, *entity))
                exported.objects.push_back({entity, component});
            else
                leave_out((place ? OM_ask_user_name(place) + ": " : "") +
                          OM_ask_user_name(maker ? maker->tag() : entity->tag()));
        }
    };
    const tag_t root = OCC_ask_root_of_occ_part(part);
    if (!root) add_part(part, NULL_TAG);
    OCC_apply_to_part_occ_tree(root, [&](tag_t component) {
        const bool is_hidden = below_root(component) && hides(part, component);
        if (!is_hidden)
            add_part(OCC_ask_prototype_of_occ(component), component);
        else if (has_exportable(component))
            leave_out(OM_ask_user_name(component));
        return !is_hidden;
    });
    return exported;
}

int MODL_export_geometry(tag_t part, const std::string& file, Zelt::Format format) {
    const MODL_exported_s exported = MODL_ask_exported(part);
    if (exported.objects.empty() && !exported.hidden.empty()) return MODL_all_is_hidden;
    Parcel parcel(part);
    std::map<tag_t, int> counts;
    for (const auto& [object, component] : exported.objects) ++counts[component];
    for (const auto& [object, component] : exported.objects)
        add_item(object, counts[component] == 1, component,
                 to_millimetres(part)(OCC_ask_transform_of_occurrence(component)), parcel);
    return write(part, parcel.items, file, format);
}

// ---- Opening and Save As ----
constexpr std::pair<int, Zelt::Format> file_types[] = {{CFI_step_203, Zelt::step_203},
                                                       {CFI_step_214, Zelt::step_214},
                                                       {CFI_iges, Zelt::iges},
                                                       {CFI_iges_long, Zelt::iges}};

std::optional<Zelt::Format> MODL_ask_exchange_format(const std::string& file) {
    for (const auto& [type, format] : file_types)
        if (type == CFI_get_file_type(file)) return format;
    return std::nullopt;
}

// The variant in which the STEP translator was loaded says more than an extension does.
static Zelt::Format format_to_write(const std::string& file) {
    static const std::map<int, Zelt::Format> variants{{1, Zelt::step_203}, {2, Zelt::step_214}, {3, Zelt::step_242}};
    const Zelt::Format named = *MODL_ask_exchange_format(file);
    const PART_library_s& step = PART_library(PART_format::step);
    return named != Zelt::iges && step.loaded && variants.contains(step.variant) ? variants.at(step.variant) : named;
}

static bool register_translators() {
    const auto read = [](tag_t part, const std::string& file) {
        std::vector<std::string> gaps;
        ERROR_raise_if(MODL_import_geometry(part, file, *MODL_ask_exchange_format(file), nullptr, &gaps));
        for (const std::string& gap : gaps) ERROR_lprintf("%s: %s\n", file.c_str(), gap.c_str());
        if (!gaps.empty()) PART_file_state(part).translation_warning = Zelt::incomplete_file;
    };
    const auto write = [](tag_t part, const std::string& file) {
        ERROR_raise_if(MODL_export_geometry(part, file, format_to_write(file)));
    };
    for (const auto& [type, format] : file_types) PART_register_translator(type, {read, write});
    return true;
}
[[maybe_unused]] static const bool registered = register_translators();
