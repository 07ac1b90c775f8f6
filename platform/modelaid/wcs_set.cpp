#include "modelaid/wcs_set.h"

#include <cmath>
#include <unordered_map>
#include <utility>

#include "modelstore/part.h"

using namespace QDS;
using Math::Matrix3, Math::Point3;

static void make_current(const Point3& origin, const Matrix3& axes) {
    static OM::mark_t logged = 0;  // once for each mark, however long a drag is
    if (logged < OM::current_mark) {
        OM::add_step({[before = wcs, former = std::exchange(logged, OM::current_mark)](OM::mark_t since) mutable {
            if (since) return former < since && !(wcs.origin == before.origin && wcs.axes == before.axes);
            std::swap(wcs, before);
            std::swap(logged, former);
            return true;
        }});
    }
    wcs = {origin, axes};
}

static bool is_sound(const Point3& origin, const Matrix3& axes) {
    constexpr double tolerance = 1e-6;
    const Matrix3 unit;
    const double skew =
        VEC3_mag(axes * axes.x - unit.x) + VEC3_mag(axes * axes.y - unit.y) + VEC3_mag(axes * axes.z - unit.z);
    return skew < tolerance && std::isfinite(origin.x) && std::isfinite(origin.y) && std::isfinite(origin.z);
}

namespace {

auto& records = *new std::unordered_map<tag_t, tag_t>;  // by part; one that was undone is found no more

// A part whose system was never moved has none. An object of its own: a change of the part itself would be told to all
// that belongs to it.
class WcsRecord final : public PART_member {
public:
    static WcsRecord* find(tag_t part) {
        const auto found = records.find(part);
        return found == records.end() ? nullptr : TAG_ask<WcsRecord>(found->second);
    }
    static WcsRecord* create(PART_part* part) {
        auto* record = OM_create_object<WcsRecord>();
        record->SetPart(part);
        record->enrol();
        return record;
    }
    void loaded() override { enrol(); }
    OM::Value<Point3> m_origin{1, "origin"};
    OM::Value<Matrix3> m_axes{2, "axes"};

private:
    void enrol();
};
const OM::Class<WcsRecord, PART_member> record_class{"QDS::WcsRecord", "QDS::RM", 4};

class DisplayedPartListener final : public Part::Context::IContextEventListener {
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override {
        if (!event->IsPostNotificationEvent() || !event->IsRootPartChangeEvent()) return;
        const WcsRecord* record = WcsRecord::find(event->GetNew().root_part);
        if (record && is_sound(record->m_origin, record->m_axes)) return make_current(record->m_origin, record->m_axes);
        make_current({}, {});  // an unsound one is no reason to refuse a file
    }
    const char* GetContextEventListenerName() override { return "WcsDisplayedPartListener"; }
};

void WcsRecord::enrol() {
    constexpr int before_all_others = -1;
    if (records.empty()) AddContextEventListener(new DisplayedPartListener, before_all_others);
    records[GetPart()->tag()] = tag();
}

}  // namespace

void WCS_set_origin_and_orientation(const Point3& origin, const Matrix3& axes) {
    if (origin == wcs.origin && axes == wcs.axes) return;
    make_current(origin, axes);
    PART_part* part = Part::Context::GetActiveRootPart();
    if (!part) return;
    WcsRecord* record = WcsRecord::find(part->tag());
    if (!record) record = WcsRecord::create(part);
    record->m_origin = wcs.origin;
    record->m_axes = wcs.axes;
}
