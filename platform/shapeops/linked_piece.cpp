#include "shapeops/linked_piece.h"

#include "modelstore/solid.h"
#include "modelstore/stub.h"

using namespace QDS;

namespace {
class LinkedPiece final : public PART_member {
public:
    using PART_member::SetPart;
    OM::Ref<RM_entity> piece{1, "linked_piece"};

private:
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override {
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
        if (attribute == piece.id()) OM_delete_object(this);
    }
};
}  // namespace
static const OM::Class<LinkedPiece, PART_member> piece_class{"QDS::IP_linked_piece", "QDS::EXTRACT", 3};

OM::Object* IP_refer(PART_part* holder, tag_t source) {
    auto* piece = TAG_ask<RM_entity>(source);
    if (piece && piece->IsPiece() && piece->GetPart() != holder &&
        OM_ask_referrers<LinkedPiece>(piece, "linked_piece").empty()) {
        auto* note = OM_create_object<LinkedPiece>();
        note->SetPart(piece->GetPart());
        note->piece = piece;
    }
    return PART_refer(holder, TAG_ask_pointer_of_tag(source));
}
