#include "groupwork/copy.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>

#include "corebase/error_texts.h"
#include "corebase/om_set.h"
#include "corebase/raise_if.h"
#include "corebase/tags_of.h"
#include "featureops/history.h"
#include "groupwork/companions.h"
#include "modelaid/density.h"
#include "modelaid/looks.h"
#include "modelstore/behind.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_order.h"
#include "modelstore/exp_units.h"
#include "modelstore/figure.h"
#include "modelstore/unit_table.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "spacework/csystem.h"
#include "spacework/section.h"
#include "undoledger/undo.h"

using namespace QDS;

static const ERROR_texts texts{{ASSY_cannot_copy, "One of the objects cannot be copied."},
                               {ASSY_cannot_scale_component, "A component cannot be scaled."}};

// ---- What is copied ----
static std::vector<tag_t> originals_of(tag_t object) {
    if (auto* feature = TAG_ask<MODL_feature>(object)) {
        if (const RM_entity* body = feature->GetBody()) return {body->tag()};
        return OM_tags_of(RM_ask_entities_of_feature(object));
    }
    const auto* entity = PART_ask_shown<RM_entity>(object);
    const auto* instance = PART_ask_shown<OCC_instance>(object);
    const bool draws_itself = dynamic_cast<const RM_drawn*>(entity);  // it means nothing away from what it shows
    if ((entity && !entity->IsAsleep() && !draws_itself) || (instance && instance->GetChild()) ||
        TAG_ask<EXP_generic>(object))
        return {object};
    return {};
}
bool ASSY_is_transferable(tag_t object) { return !originals_of(object).empty(); }

std::vector<tag_t> ASSY_ask_contents_of_part(tag_t part) {
    std::vector<tag_t> contents = OCC_ask_instances_of_part(part);
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (TAG_ask<MODL_feature>(feature->tag())) contents.push_back(feature->tag());
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (SCALAR_ask(feature->tag())) contents.push_back(feature->tag());
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (!entity->GetWhole() && ASSY_is_transferable(entity->tag())) contents.push_back(entity->tag());
    for (const EXP_generic* expression : EXP_ask_sorted_exps(part, EXP_oldest_first))
        if (EXP_ask_features_of_exp(expression).empty()) contents.push_back(expression->tag());
    return contents;
}

// ---- Copying ----
namespace {

class Copying {
public:
    Copying(tag_t target, const ASSY_copy_options_s& options) : m_target(target), m_options(options) {
        for (const auto& [original, present] : options.present) {
            m_companions.use(original, present);
            if (auto* feature = TAG_ask<MODL_feature>(original)) m_history.use(feature, TAG_ask<MODL_feature>(present));
            if (const auto* expression = TAG_ask<EXP_generic>(original))
                m_expressions[expression] = TAG_ask<EXP_generic>(present);
        }
    }

    std::vector<tag_t> copy(const MODL_features& features, const std::vector<tag_t>& originals,
                            const std::vector<const FEATURE_RECORD*>& measures) {
        std::vector<tag_t> copies;
        m_history.copy(
            features, m_options.place, [&](const EXP_generic* parameter) { return copy_expression(parameter); },
            [&] { copies = begin_copies(features, originals); });
        for (const MODL_feature* feature : features)
            if (m_history.is_fixed(feature)) m_companions.note_fixed(feature->tag());
        ERROR_raise_if(UPDATE_do_update_no_message());  // which gives the new features their bodies
        for (const MODL_feature* feature : features)
            if (!m_options.present.contains(feature->tag()))
                m_companions.note(feature->tag(), m_history.ask_copy(feature)->tag());
        for (std::size_t i = 0; i < copies.size(); ++i) {
            copies[i] = dress(originals[i], copies[i]);
            m_companions.note(originals[i], copies[i]);
            if (!m_options.only_shapes && is_built_no_more(originals[i])) m_companions.note_fixed(originals[i]);
        }
        for (const auto& [original, copy] : m_history.match_entities()) {
            if (m_options.present.contains(original->tag())) continue;
            dress(original->tag(), copy->tag());
            m_companions.note(original->tag(), copy->tag());
            if (!copy->GetWhole() && !copy->IsAsleep()) copies.push_back(copy->tag());
        }
        m_companions.take_along(measures);
        ERROR_raise_if(UPDATE_do_update_no_message());
        if (m_options.pairs) *m_options.pairs = m_companions.pairs();
        return copies;
    }

    void leave(const std::vector<tag_t>& originals) {
        for (const tag_t original : originals) m_companions.note_fixed(original);
    }

private:
    // In a picture, lines that were made later lie over others. So what the features build takes its turn, too.
    std::vector<tag_t> begin_copies(const MODL_features& features, const std::vector<tag_t>& originals) {
        OM::Set built;
        for (const MODL_feature* feature : features)
            if (!m_options.present.contains(feature->tag()))
                for (const RM_entity* entity : RM_ask_entities_of_feature(feature->tag()))
                    if (!entity->GetWhole()) built.insert(entity->tag());
        auto next = built.begin();
        const auto establish_before = [&](tag_t end) {
            for (; next != built.end() && *next < end; ++next) m_history.establish_copy(TAG_ask<RM_entity>(*next));
        };
        std::vector<tag_t> copies;
        for (const tag_t original : originals) {
            if (TAG_ask<RM_entity>(original)) establish_before(original);
            copies.push_back(begin_copy(original));
        }
        establish_before(std::numeric_limits<tag_t>::max());
        return copies;
    }

    tag_t begin_copy(tag_t original) {
        if (const auto* expression = TAG_ask<EXP_generic>(original)) return copy_expression(expression)->tag();
        const auto* instance = TAG_ask<OCC_instance>(original);
        const Math::Transform in_its_part = instance ? instance->GetPlace() : OCC_ask_transform_of_occurrence(original);
        const Math::Transform place = place_of(PART_ask_part_of_object(original))(in_its_part);
        if (const auto* entity = PART_ask_shown<RM_entity>(original)) return copy_entity(entity, place);
        return copy_component(PART_ask_shown<OCC_instance>(original), place);
    }

    // A shape that waits for its feature, which doesn't come along.
    static bool is_built_no_more(tag_t original) {
        const auto* entity = PART_ask_shown<RM_entity>(original);
        return entity && entity->GetFeature() && DUC_ask_state(entity->tag()) != DUC_current;
    }

    Math::Transform place_of(tag_t part) const {
        return m_options.place(Math::Transform{.scale = PART_ask_scale(part, m_target)});
    }

    // By their shapes alone these would become datums, and some have none. None for all others.
    tag_t copy_value(const RM_entity* entity, const Math::Transform& place) const {
        const auto make = [&](const auto& value) { return SO_make(TAG_ask<PART_part>(m_target), value)->tag(); };
        if (const auto* csys = dynamic_cast<const CSYSTEM*>(entity)) {
            const auto& [origin, axes, subtype] = csys->GetValue();
            return make(CSYSTEM_value_s{place(origin), place(axes), subtype});
        }
        if (const auto* direction = dynamic_cast<const SO_direction*>(entity))
            return make(DIRR_value_s{place(direction->GetValue().origin), place(direction->GetValue().vector)});
        if (const auto* axis = dynamic_cast<const SO_axis*>(entity))
            return make(AXIS_value_s{place(axis->GetValue().point), place(axis->GetValue().direction)});
        if (const auto* plane = dynamic_cast<const SO_valued<PLANE_value_s>*>(entity))
            return make(PLANE_value_s{place(plane->GetValue().origin), place(plane->GetValue().normal)});
        if (const auto* scalar = dynamic_cast<const SO_scalar*>(entity)) return make(scalar->GetValue());
        if (const auto* section = dynamic_cast<const SC_section*>(entity)) return make(section->GetValue());
        if (const auto* offset = dynamic_cast<const SO_offset*>(entity))
            return make(place.scale * place(offset->GetValue()));
        if (const auto* xform = dynamic_cast<const SO_xform*>(entity))
            return make(Math::Transform{place(xform->GetValue().origin), place(xform->GetValue().axes),
                                        xform->GetValue().scale});
        return NULL_TAG;
    }

    tag_t copy_entity(const RM_entity* entity, const Math::Transform& place) {
        if (const tag_t copy = copy_value(entity, place)) return copy;
        const auto shape = Zelt::moved(entity->GetShape(), to_zelt(place));
        ERROR_raise_if(shape.error.code);
        if (entity->GetType() != RM_solid || entity->GetSubtype() == RM_edge) {
            const RM_entity* copy = RM_create_entity(m_target, *shape);
            ERROR_raise_if(copy ? 0 : ASSY_cannot_copy);
            return copy->tag();
        }
        return MODL_create_body(m_target, m_history.next_name("Body").c_str(), *shape)->tag();
    }

    tag_t copy_component(const OCC_instance* instance, const Math::Transform& place) const {
        ERROR_raise_if(m_options.place.scale == 1 ? 0 : ASSY_cannot_scale_component);
        tag_t copy = NULL_TAG;
        ERROR_raise_if(OCC_add_instance(m_target, instance->GetChild()->tag(), place, "", &copy));
        if (instance->IsSuppressed()) OCC_suppress_component(copy);
        return copy;
    }

    // ---- Looks ----
    tag_t dress(tag_t original, tag_t copy) const {
        const auto* from = PART_ask_shown<DisplayableObject>(original);
        if (!from) return copy;
        auto* feature = TAG_ask<MODL_feature>(copy);
        DisplayableObject* to = feature ? feature->GetBody() : TAG_ask<DisplayableObject>(copy);
        ERROR_raise_if(to ? 0 : ASSY_cannot_copy);
        if (!to->GetWhole()) {
            if (m_options.original_layers) to->SetLayer(from->GetLayer());
            to->SetBlanked(from->IsBlanked());
        }
        const tag_t component = OCC_is_entity_occurrence(original) ? OCC_ask_part_occurrence(original) : NULL_TAG;
        copy_looks(component, *from, to);
        MEASURE_set_own_density(to->tag(), MEASURE_ask_own_density(original));
        if (feature && !from->GetWhole()) dress_faces(component, static_cast<const RM_entity&>(*from), *feature);
        return to->tag();
    }

    // The assembly may have a colour of its own for what was picked there.
    static void copy_looks(tag_t component, const DisplayableObject& from, DisplayableObject* to) {
        LOOK_copy(from, to);
        const int seen = LOOK_ask_color_in_component(component, from.tag());
        if (to->GetColor() != seen) to->SetColor(seen);
    }

    // Moving a shape keeps the order of its faces, by which a body without history numbers them.
    static void dress_faces(tag_t component, const RM_entity& body, MODL_feature& feature) {
        const int colour = LOOK_ask_color_in_component(component, body.tag());
        const auto is_special = [&](const DisplayableObject* face) {
            if (LOOK_ask_color_in_component(component, face->tag()) != colour) return true;
            while (face && !face->IsCustomized() && !LOOK_has_record(face->tag())) face = face->GetDivided();
            return face != nullptr;
        };
        std::vector<RM_entity*> special = RM_ask_entities_of_body(body.tag());
        std::erase_if(special,
                      [&](const RM_entity* piece) { return piece->GetSubtype() != RM_face || !is_special(piece); });
        if (special.empty()) return;
        std::map<std::string, RM_entity*> copies;
        for (RM_entity* piece : RM_ask_entities_of_feature(feature.tag())) copies[piece->GetId()] = piece;
        const auto numbered = Zelt::adopt(feature.GetNumber(), body.GetShape());
        for (const RM_entity* face : special)
            for (const Zelt::Element& element : numbered->faces)
                if (same(element.shape, face->GetShape()) && copies.contains(element.id))
                    copy_looks(component, *face, copies[element.id]);
    }

    // ---- Expressions ----
    EXP_generic* copy_expression(const EXP_generic* wanted) {
        const auto ask_uncopied = [this](const EXP_generic* user) {
            return m_expressions.contains(user) ? std::vector<EXP_generic*>() : user->GetUsed();
        };
        for (const EXP_generic* next : EXP_needed_first(std::vector{wanted}, ask_uncopied))
            if (!m_expressions.contains(next)) add_expression(next);
        return m_expressions[wanted];
    }

    // With the names of the copies for those of the part.
    std::string translate(tag_t part, std::string formula) {
        formula = with_lost_names(part, formula);
        for (const std::string& name : Formula(formula).names())
            if (const EXP_generic* used = EXP_generic_ask_exp_of_var(part, name))
                formula = Formula(formula).renamed(name, copy_expression(used)->GetVarName());
        return formula;
    }

    // A new name is one that the source lacks too, so that renaming one use cannot meet another.
    std::string free_name(const EXP_generic* original) const {
        std::string name = original->GetVarName();
        const auto is_taken = [&](int suffix) {
            return EXP_generic_ask_exp_of_var(m_target, name) ||
                   (!m_options.returning && !EXP_is_free_name(m_target, name)) ||
                   (suffix && !EXP_is_free_name(original->GetPart()->tag(), name));
        };
        for (int suffix = 0; is_taken(suffix);) name = original->GetVarName() + "_" + std::to_string(++suffix);
        return name;
    }

    // What a formula misses mustn't turn out to be something else of the target. All say it in the same way.
    std::string with_lost_names(tag_t part, std::string formula) const {
        if (m_options.returning) return formula;
        for (const std::string& lost : Formula(formula).names()) {
            if (EXP__is_foreign_name(lost) || EXP_generic_ask_exp_of_var(part, lost)) continue;
            std::string name = lost;
            const auto is_taken = [&](int suffix) {
                return EXP_generic_ask_exp_of_var(m_target, name) || (suffix && !EXP_is_free_name(part, name));
            };
            for (int suffix = 0; is_taken(suffix);) name = lost + "_" + std::to_string(++suffix);
            formula = Formula(formula).renamed(lost, name);
        }
        return formula;
    }

    void add_expression(const EXP_generic* original) {
        const bool has_failed = std::holds_alternative<Formula::Error>(original->GetValue());
        std::string formula = original->GetFormula();
        if (has_failed) formula = with_lost_names(original->GetPart()->tag(), formula);
        for (const EXP_generic* used : original->GetUsed()) {
            ERROR_raise_if(m_expressions.contains(used) ? 0 : ASSY_cannot_copy);  // it depends on itself
            formula = Formula(formula).renamed(used->GetVarName(), m_expressions[used]->GetVarName());
        }
        for (const Part::Unit::TypeRef unit : Part::Unit::GetCustomTypesOf(original))
            ERROR_raise_if(AdoptType(m_target, GetMeasure(unit), GetDefinition(original->GetPart()->tag(), unit)));
        EXP_generic* copy = EXP_create_copy(m_target, free_name(original), formula, original);
        if (!copy && !has_failed && DUC_is_in_state(original->tag(), DUC_last_known)) {
            // Its formula needs a part that isn't open.
            const std::string value = Formula::to_formula(original->GetValue(), original->GetUnit());
            copy = EXP_create_copy(m_target, free_name(original), value, original);
            m_companions.note_fixed(original->tag());
        }
        if (EXP_jq_ask_lhs_interpart_exp(original)) m_companions.note_fixed(original->tag());  // nothing sets the copy
        ERROR_raise_if(copy ? 0 : ASSY_cannot_copy);
        copy->SetDescription(original->GetDescription());
        if (original->GetOrigin() == EXP_generic::by_system) copy->SetOrigin(EXP_generic::by_system);
        m_expressions[original] = copy;
        m_companions.note(original->tag(), copy->tag());
    }

    const tag_t m_target;
    const ASSY_copy_options_s m_options;
    MODL_history_copy m_history{m_target, m_options.ground};
    std::map<const EXP_generic*, EXP_generic*> m_expressions;
    ASSY_companions m_companions{
        {.target = m_target,
         .left_behind = m_options.left_behind,
         .place_of = [this](tag_t part) { return place_of(part); },
         .copy_as_it_is =
             [this](const RM_entity* entity) {
                 return TAG_ask<RM_entity>(copy_entity(entity, place_of(entity->GetPart()->tag())));
             },
         .dress = [this](tag_t original, tag_t copy) { dress(original, copy); },
         .copy_expression = [this](const EXP_generic* original) { return copy_expression(original); },
         .translate = [this](tag_t part, const std::string& formula) { return translate(part, formula); },
         .next_name = [this](const std::string& stem) { return m_history.next_name(stem); },
         .returning = m_options.returning}};
};

}  // namespace

int ASSY_copy_objects(const std::vector<tag_t>& objects, tag_t target, const ASSY_copy_options_s& options,
                      std::vector<tag_t>* copies) {
    if (!TAG_ask<PART_part>(target) || !options.place.is_sound()) return ASSY_cannot_copy;
    const bool takes_features = options.place.scale == 1 && !options.only_shapes;
    const MODL_features features =
        takes_features ? MODL_history_copy::ask_copiable(objects, target, options.ground) : MODL_features();
    if (options.ground.old_face && features.size() != objects.size()) return ASSY_cannot_copy;
    std::set<tag_t> seen;
    for (const auto& [original, present] : options.present) seen.insert(original);
    for (MODL_feature* feature : features) {
        seen.insert(feature->tag());
        for (const RM_entity* entity : RM_ask_entities_of_feature(feature->tag())) seen.insert(entity->tag());
        seen.insert(OM_ask_object_tag(feature->GetCoordinateSystem()));
    }
    std::vector<tag_t> originals;
    std::vector<const FEATURE_RECORD*> measures;
    std::vector<tag_t> overrides;  // each sets something that can have one only
    for (const tag_t object : objects) {
        if (seen.contains(object)) continue;
        if (const auto* expression = TAG_ask<EXP_generic>(object);
            expression && EXP_jq_is_lhs_interpart_exp(expression)) {
            overrides.push_back(object);
            continue;
        }
        if (const auto* measure = TAG_ask<FEATURE_RECORD>(object); measure && SCALAR_ask(object)) {
            measures.push_back(measure);
            continue;
        }
        const std::vector<tag_t> more = originals_of(object);
        if (more.empty() && !TAG_ask<MODL_feature>(object)) return ASSY_cannot_copy;  // which may be suppressed
        std::ranges::copy_if(more, back_inserter(originals),
                             [&](tag_t original) { return seen.insert(original).second; });
    }
    if (!overrides.empty() && overrides.size() == objects.size()) return ASSY_cannot_copy;
    return ERROR_catch("copy", [&] {
        UNDO_change change("Copy Objects", UNDO_hidden);
        Copying copying(target, options);
        copying.leave(overrides);
        std::vector<tag_t> made = copying.copy(features, originals, measures);
        if (copies) *copies = std::move(made);
        change.keep();
        return 0;
    });
}
