// The geometry of a part: bodies with their faces and edges, curves, points and datums. Features make them, or they
// stand by themselves. They keep their tags as long as they are there, however the part changes around them.
#pragma once
#include "modelstore/displayable.h"
#include "zelt/border.h"
#include "zelt/geometry.h"

class RM_update;

namespace QDS {

// What a piece of a face or an edge was when somebody first referred to it, and all pieces then, as groups. By these it
// finds itself again. Both are null until the pieces change.
struct RM_piece_before_s {
    Zelt::Shape itself, all;
    std::vector<Zelt::Border> borders{};  // none where cuts don't tell it from the others
    void fields(auto& archive) { archive(itself, all, borders); }
    bool operator==(const RM_piece_before_s&) const = default;
};

class RM_entity : public DisplayableObject {
public:
    // The user's own name for it, else "Extrude(3) top", "Extrude(3) side 2 / top", or without a feature "Arc 12".
    std::string GetUserObjectName() const override;
    RM_kind_s GetEntityKind() const override { return {m_type, m_subtype}; }
    RM_entity* GetWhole() const override { return m_body; }  // of a face or an edge
    // What a feature makes no more sleeps, without a shape, if other objects use it or the user has worked on it.
    bool IsAsleep() const override { return !m_shape.get(); }

    bool IsInternal() const override { return m_internal; }
    // A face or an edge that was divided, or healed, is in the model only as its pieces, or as a piece of another one.
    // It then has their shape, as a group: whoever refers to it sees no difference, and lists have what the body has.
    bool StandsIn() const;
    bool IsPiece() const;  // of a face or an edge, by its name
    const RM_piece_before_s& GetBefore() const { return m_before; }
    bool is_kept_for_itself() const override { return !m_internal; }

    virtual const char* GetKindName() const;                 // "Arc", "Face"
    const std::string& GetId() const { return m_id; }        // empty without a feature
    const Zelt::Shape& GetShape() const { return m_shape; }  // in the space and unit of its part
    PART_member* GetFeature() const { return m_feature; }    // of a body: the one that began it

    // For one that stands by itself. False, with nothing changed, when that is no point, curve or datum.
    bool SetShape(const Zelt::Shape& shape);
    static RM_entity* Create(tag_t part, const Zelt::Shape& shape);

    // For smart objects (spacework/so.h).
    PART_member* GetParms() const { return m_parms; }  // the method that computes it, or null
    void SetParms(PART_member* parms) { m_parms = parms; }
    void SetInternal(bool internal);
    virtual void TakeValueOf(const RM_entity& other) { SetShape(other.GetShape()); }

protected:
    void put(RM_kind_s kind, const Zelt::Shape& shape);
    void loaded() override;
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;

private:
    friend ::RM_update;

    OM::Value<int> m_type{1, "type"}, m_subtype{2, "subtype"};
    OM::String m_id{3, "id"};
    OM::Value<Zelt::Shape> m_shape{4, "shape"};
    OM::Ref<PART_member> m_feature{5, "feature"};
    OM::Ref<RM_entity> m_body{6, "body"};
    OM::Ref<PART_member> m_parms{7, "parms"};
    OM::Value<bool> m_internal{8, "internal"};
    OM::Value<RM_piece_before_s> m_before{9, "before"};
};

}  // namespace QDS

// A point, line, arc, conic, spline, datum axis or datum plane that stands by itself, on the work layer. Null for any
// other shape: a body has a feature even when it has no history (MODL_create_body).
QDS::RM_entity* RM_create_entity(tag_t part, const QDS::Zelt::Shape& shape);

// ---- Asking. Lists hold what is awake and not internal, the oldest first. ----
bool RM_is_entity(tag_t object);
std::vector<QDS::RM_entity*> RM_ask_entities_of_part(tag_t part);
std::vector<QDS::RM_entity*> RM_ask_entities_of_feature(tag_t feature);
std::vector<QDS::RM_entity*> RM_ask_entities_of_body(tag_t body);  // its faces and edges
// What its body has of it now: itself, the pieces of a divided one, or the whole that a piece is part of again.
std::vector<QDS::RM_entity*> RM_ask_present(QDS::RM_entity* piece);

tag_t ES_solid_ask_body(tag_t object);  // of a face, an edge or a body; else none
std::vector<tag_t> ES_solid_ask_faces(tag_t body);
bool ES_solid_is_a_solid_body(tag_t object);
bool ES_solid_is_a_sheet_body(tag_t object);

// ---- For whoever builds the part ----
// An id is a feature's number and a role there, "34:top", as the kernel follows it.
std::string RM_make_id(const PART_member& feature, const std::string& role);

struct RM_output_s {  // all that one feature now stands for
    PART_member* feature;
    const QDS::Zelt::Body* body = nullptr;   // the one that it began, as later features have left it
    std::vector<QDS::Zelt::Curve> others{};  // curves, points and datums, by their roles
};
// Makes the entities of these features, all of one part, what they should be. Those already there stay, also when a
// face has gone over to another of the bodies.
void RM_update_entities(const std::vector<RM_output_s>& outputs);
