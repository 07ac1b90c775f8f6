#include "modelaid/density.h"

#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/original.h"

using QDS::RM_entity;

namespace {
class BodyDensity final : public PART_member {
public:
    using PART_member::SetPart;
    QDS::OM::Ref<RM_entity> body{1, "weighed"};
    QDS::OM::Value<double> density{2, "density"};  // 0: none

private:
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced,
                              int* action) override {
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
        if (attribute == body.id()) OM_delete_object(this);
    }
};
}  // namespace
static const QDS::OM::Class<BodyDensity, PART_member> density_class{"MEASURE_density", "QDS::MEASURE", 1};

static BodyDensity* find(const RM_entity* body) {
    const auto found = OM_ask_referrers<BodyDensity>(body, "weighed");
    return found.empty() ? nullptr : found.front();
}

std::optional<double> MEASURE_ask_own_density(tag_t object) {
    const auto* body = TAG_ask<RM_entity>(OCC_ask_original(object));
    const BodyDensity* record = body ? find(body) : nullptr;
    return record && record->density > 0 ? std::optional(record->density.get()) : std::nullopt;
}

void MEASURE_set_own_density(tag_t object, std::optional<double> density) {
    auto* body = TAG_ask<RM_entity>(OCC_ask_original(object));
    if (!body || MEASURE_ask_own_density(object) == density) return;
    BodyDensity* record = find(body);
    if (!record) {
        record = OM_create_object<BodyDensity>();
        record->SetPart(body->GetPart());
        record->body = body;
    }
    record->density = density.value_or(0);
    UPDATE_log_entity_to_update(body->tag(), UPDATE_any_change);  // kept masses follow the body, in assemblies too
}
