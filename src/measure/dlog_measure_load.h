// What the loaders of stored measures share.
#pragma once
#include <algorithm>

#include "gaugework/inputs.h"
#include "gaugework/measure.h"
#include "qdutilsint/measure/dlog_measure.h"

// What the user is told about the objects of a measure.
class DLOG__teller {
public:
    explicit DLOG__teller(bool warns) : m_warns(warns) {}
    void lost_objects() const {
        tell({"The associated objects for this measure were not found.", "The measurement will need to be recreated."});
    }
    void unknown_objects() const {
        tell({"Some objects for this measure could not be identified in the current design context."});
    }
    static bool is_all_loaded(const SCALAR_so* scalar) {
        return std::ranges::all_of(scalar->GetDefinition().objects, MEASURE_is_all_loaded);
    }
    // Some faces or bodies, as the line says. Those in parts that aren't loaded stay.
    void dropped_objects(const SCALAR_so* scalar, const char* line) const {
        const auto is_gone = [](tag_t object) {
            return MEASURE_is_all_loaded(object) &&
                   (MEASURE_is_component_or_set(object) ? MEASURE_ask_solid_bodies(object).empty()
                                                        : !JAUTL_MEASURE_MANAGER_tag_ok(object));
        };
        if (is_all_loaded(scalar) || std::ranges::any_of(scalar->GetDefinition().objects, is_gone))
            tell({line, "and have been dropped from the measurement."});
        else
            unknown_objects();
    }
    void moved_objects() const { tell({"Some objects in this measure have moved since the measure was saved."}); }
    void tell(const MT_rows& lines) const {
        if (m_warns) mtMessage("Measurement", lines);
    }

private:
    const bool m_warns;
};

// Of the caller's feature, else of the caller's measure; null without one.
const SCALAR_so* DLOG__ask_edited_scalar(const DLOG__measurement_data_s* record);
// Whether the object's component is elsewhere than at this one of the places that the measure has stored.
bool DLOG__has_moved(tag_t object, const SCALAR_so* scalar, std::size_t place);
// What one of the measure's expressions holds, in that unit; NaN when it holds no number.
double DLOG__ask_stored_value(const SCALAR_so* scalar, std::size_t expression, tag_t unit_type);
