// Section lines, and the break lines of break-out sections.
#pragma once
#include "modelaid/looks.h"
#include "modelstore/part.h"
#include "occtree/original.h"
#include "sheetwork/drafting_facts.h"

// The section line that a curve draws; none for other curves.
inline tag_t SX_ask_line_of_curve(tag_t curve) { return DWG_ask_facts(OCC_ask_original_entity(curve)).abstract_line; }

namespace QDS {

class SX_breakline : public PART_member {
public:
    // It goes with the object that it is drawn along. The view may be none.
    static SX_breakline* Create(PART_member* anchor, tag_t view);
    tag_t GetView() const { return OM_ask_object_tag(m_view); }

private:
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;

    OM::Ref<PART_member> m_anchor{1, "anchor"}, m_view{2, "view"};
};

}  // namespace QDS

inline std::vector<QDS::SX_breakline*> SX_ask_breaklines_of_object(tag_t object) {
    return OM_ask_referrers<QDS::SX_breakline>(TAG_ask_pointer_of_tag(object), "anchor");
}
