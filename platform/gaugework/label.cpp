#include "gaugework/label.h"

#include "gaugework/kinds.h"
#include "groupwork/copied.h"

namespace {
// Apart from the measure, which would be taken again whenever its label is moved.
class MEASURE_label final : public PART_member {
public:
    using PART_member::SetPart;
    QDS::OM::Ref<FEATURE_RECORD> feature{1, "labelled"};
    QDS::OM::Value<MEASURE_feedback_attributes_s> attributes{2, "attributes"};
    QDS::OM::Value<bool> has_attributes{3, "has_attributes"}, update_flag{4, "update_flag"};

private:
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced,
                              int* action) override {
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
        if (attribute == feature.id()) OM_delete_object(this);
    }
};
}  // namespace
static const QDS::OM::Class<MEASURE_label, PART_member> label_class{"MEASURE_label", "QDS::MEASURE", 1};

static MEASURE_label* find(const FEATURE_RECORD* feature) {
    const auto labels = OM_ask_referrers<MEASURE_label>(feature, "labelled");
    return labels.empty() ? nullptr : labels.front();
}
static MEASURE_label& find_or_create(FEATURE_RECORD* feature) {
    if (MEASURE_label* found = find(feature)) return *found;
    auto* label = OM_create_object<MEASURE_label>();
    label->SetPart(feature->GetPart());
    label->feature = feature;
    return *label;
}

std::optional<MEASURE_feedback_attributes_s> MEASURE_ask_feedback_attributes(const FEATURE_RECORD* feature) {
    const MEASURE_label* label = find(feature);
    return label && label->has_attributes ? std::optional(label->attributes.get()) : std::nullopt;
}
void MEASURE_set_feedback_attributes(FEATURE_RECORD* feature, const MEASURE_feedback_attributes_s& attributes) {
    if (MEASURE_ask_feedback_attributes(feature) == attributes) return;
    MEASURE_label& label = find_or_create(feature);
    label.attributes = attributes;
    label.has_attributes = true;
}

void MEASURE_set_generic_update_flag(FEATURE_RECORD* feature) {
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(feature));
    if (scalar && MEASURE_ask_rules(scalar->GetKind()).topic == MEASURE_in_general)
        find_or_create(feature).update_flag = true;
}
bool MEASURE_take_generic_update_flag(FEATURE_RECORD* feature) {
    MEASURE_label* label = find(feature);
    if (!label || !label->update_flag) return false;
    label->update_flag = false;
    return true;
}

[[maybe_unused]] static const int copies_labels = ASSY_when_copied().add([](const ASSY_copied_s& copied) {
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(copied.source)) {
        auto attributes = MEASURE_ask_feedback_attributes(feature);
        auto* copy = attributes ? TAG_ask<FEATURE_RECORD>(copied.copy_of(feature->tag())) : nullptr;
        if (!copy) continue;
        attributes->each_point([&](QDS::Math::Point3& point) { point = copied.place(point); });
        MEASURE_set_feedback_attributes(copy, *attributes);
    }
});
