#include "sheetwork/sx.h"

using namespace QDS;

static const OM::Class<SX_breakline, PART_member> breakline_class{"QDS::SX_breakline", "QDS::SX", 1};

SX_breakline* SX_breakline::Create(PART_member* anchor, tag_t view) {
    auto* line = OM_create_object<SX_breakline>();
    line->SetPart(anchor->GetPart());
    line->m_anchor = anchor;
    line->m_view = TAG_ask<PART_member>(view);
    return line;
}

void SX_breakline::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    PART_member::on_reference_deleted(holder, attribute, referenced, action);
    if (attribute == m_anchor.id()) OM_delete_object(this);
}
