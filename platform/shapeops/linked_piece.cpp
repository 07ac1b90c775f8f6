/*
 * Leaves notes in other parts about the pieces there that a link follows, as a source or as its
 * mirror plane. A note refers to its piece and is deleted along with it.
 */
#include "shapeops/linked_piece.h"

#include "modelstore/part_file.h"
#include "modelstore/solid.h"

using namespace QDS;

namespace {
class LinkedPiece final : public PART_member {
public:
    using PART_member::SetPart;
    OM::Ref<RM_entity> piece{1, "linked_piece"};

private:
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override {
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
        // Only the loss of the piece ends the note; other references are left to the base class.
        if (attribute == piece.id()) OM_delete_object(this);
    }
};
}  // namespace
static const OM::Class<LinkedPiece, PART_member> piece_class{"QDS::IP_linked_piece", "QDS::EXTRACT", 3};

void IP_note_linked_pieces(const EXTRACT_link& link) {
    std::vector<tag_t> followed = link.GetSources();
    followed.push_back(link.GetRequest().mirror_plane);
    for (const tag_t source : followed) {
        auto* piece = TAG_ask<RM_entity>(source);
        if (!piece || !piece->IsPiece() || piece->GetPart() == link.GetPart()) continue;
        // One note serves all links to a piece, so a second call adds none.
        if (!OM_ask_referrers<LinkedPiece>(piece, "linked_piece").empty()) continue;
        if (PART_ask_read_only(piece->GetPart()->tag()))
            continue;  // else the link couldn't be saved without a question
        auto* note = OM_create_object<LinkedPiece>();
        note->SetPart(piece->GetPart());
        note->piece = piece;
    }
}
