// Features that build the part, each from its parameters and the features it stands on. Some begin a body, others
// change one. The update cycle builds what a change reaches and nothing else. When a feature can't be built, the part
// stays as it is and the update asks what to do (modelstore/update_failure.h).
#pragma once
#include <map>
#include <optional>

#include "featurecore/frec.h"
#include "featureops/simplify_parms.h"
#include "modelstore/exp.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "numerix/mtx3.h"

using MODL_digest_t = std::uint64_t;  // stands for what something is built from: the same again builds the same again

class MODL_feature;
struct MODL_stage;
namespace QDS {
class RPO_dimension;
}
std::size_t undo_bytes(const std::shared_ptr<const MODL_stage>& stage);

// A feature on its parents, where the first left off. Some types (feature_types.cpp has all), with their lengths:
//   shows    "Sketch" width depth; "Datum Plane", "Datum Axis", "Point"
//   begins   "Extrude" height; "Block" width depth height; "Cylinder" diameter height; "Sphere" diameter;
//            "Cone" diameter top_diameter height
//   changes  the body of its first parent: "Hole" diameter depth x y; "Edge Blend" radius;
//            "Unite", "Subtract", "Intersect", which use up the bodies of the other parents;
//            "Boss" diameter height x y, on a face
//            "Imprint Loop", "Imprint Faces" and "Simplify Body" hole_diameter (featureops/simplify.h)
// A "Hole" that is given a face counts there by MODL_ask_plane_on (hole.h), and without a depth goes through the body.
// What shows something or begins a body is moved by "x", "y" and "z", where it has them. Null for any other type.
MODL_feature* MODL_create_feature(tag_t part, const char* type, const char* name,
                                  const std::vector<MODL_feature*>& parents = {});
// A solid or a sheet without history: a feature of type "Body", whose faces are "face 1", "face 2" and so on.
MODL_feature* MODL_create_body(tag_t part, const char* name, const QDS::Zelt::Shape& shape);
// Of a flat face: z points out of the body, and the origin and x are as near to the part's own as the plane lets them.
QDS::Zelt::Result<QDS::Zelt::Frame> MODL_ask_face_frame(const QDS::Zelt::Shape& face);

struct MODL_reference_s {  // what a feature stands on, beside its parents
    std::string role;      // what that is to it: "face", "edge 2", "body"; a link's "source 1", "mirror"
    PART_member* object;   // a blended edge is asleep
};

struct MODL_change_s {       // who last changed a feature, and when
    std::string user, time;  // "26-Dec-2026 14:05"
    void fields(auto& archive) { archive(user, time); }
};

struct MODL_side_s {                  // of two pieces from which a feature is measured; all in radians
    double direction = 0;             // in the plane
    double first = 0, second = 0;     // how these lay themselves then
    std::optional<double> between{};  // from one bore to the other; none where a line counts alone
    void fields(auto& archive) { archive(direction, first, second, between); }
    bool operator==(const MODL_side_s&) const = default;
};

struct MODL_place_s {     // in the plane of a sketch or of the face that a feature stands on
    double x = 0, y = 0;  // in the part's own unit
    double angle = 0;     // in radians
    // What its dimensions leave to choose; none while nothing is chosen.
    std::optional<MODL_side_s> side{};  // at which of two points they meet
    int way = 0;                        // how it lies along a line: 1 or -1
    void fields(auto& archive) { archive(x, y, angle, side, way); }
    bool operator==(const MODL_place_s&) const = default;
};

class MODL_feature : public FEATURE_RECORD {
public:
    // By what it is to the feature ("width", "diameter"), since users give expressions names of their own.
    void AddParameter(const char* role, QDS::EXP_generic* expression);
    std::optional<double> GetParameter(const std::string& role) const;  // a length, in the part's unit
    QDS::EXP_generic* GetExpression(const std::string& role) const;     // null where it has none
    void AddEdge(const QDS::RM_entity* edge) { add_piece(edge); }
    void AddFace(const QDS::RM_entity* face) { add_piece(face); }
    void SetKept(const SIMPL_del_faces_parms& parms, const std::vector<QDS::RM_entity*>& pieces);
    const SIMPL_del_faces_parms& GetKept() const { return m_kept; }  // of "Simplify Body"
    virtual std::vector<MODL_reference_s> GetReferences() const;     // featurecore/references.h has the way back
    // The body that it begins or changes, or the one which that has gone into; null when there is none now.
    QDS::RM_entity* GetBody();
    // Of one that is handed its geometry, as a link is (given.h); else null.
    virtual const struct MODL_given_s* GetGiven() const { return nullptr; }
    virtual QDS::RM_entity* GetCoordinateSystem() const { return nullptr; }  // that stands on what this one has made
    void SetOrigin(const QDS::Math::Transform& at) { m_origin = at; }        // of a new one without a parent; rigid
    const MODL_change_s& GetLastChange() const { return m_last_change; }
    // Where dimensions position it (position.h), which take the place of its "x" and "y", this is where it stood last.
    const MODL_place_s& GetPlace() const { return m_place; }
    // Where it began when it was last built, whatever values wait since; the scale is 0 before.
    const QDS::Math::Transform& GetStart() const { return m_start; }
    std::size_t undo_bytes() const override { return ::undo_bytes(m_stage); }

protected:
    void loaded() override;
    void cascade_destroy() override;
    // The copy of one that is handed its geometry has the same, moved. 0, or an error code.
    virtual int TakeGivenOf(const MODL_feature& /*original*/, const QDS::Zelt::Frame& /*to*/) { return 0; }

private:
    friend class MODL_builder;
    friend class MODL_update;
    friend class MODL_placement;
    friend class MODL_history_copy;
    friend class QDS::RPO_dimension;
    friend MODL_feature* MODL_create_feature(tag_t, const char*, const char*, const std::vector<MODL_feature*>&);
    friend MODL_feature* MODL_create_body(tag_t, const char*, const QDS::Zelt::Shape&);

    // A body is known by the feature that began it.
    MODL_feature* own_body();
    MODL_feature* present_body();    // after the booleans
    MODL_feature* consumer() const;  // the boolean that uses up the body which this one began
    void add_piece(const QDS::RM_entity* piece);
    void find_pieces();  // of a copy: m_pieces for m_edges
    void leave_place_to_dimensions();
    void take_place_back(const std::vector<QDS::RPO_dimension*>& still_held_by);
    void choose_anew();

    using Parameter = std::pair<std::string, tag_t>;
    QDS::OM::Array<Parameter> m_parameters{10, "parameters"};
    QDS::OM::Array<std::string> m_edges{11, "edges"};            // or faces, by their ids when it was made
    QDS::OM::LinkSet<QDS::RM_entity> m_pieces{32, "stands_on"};  // the same, for others to see
    QDS::OM::Value<SIMPL_del_faces_parms> m_kept{33, "kept"};
    QDS::OM::Value<QDS::Zelt::Shape> m_shape{12, "shape"};
    QDS::OM::Ref<MODL_feature> m_target{13, "target"};            // the body that it changes
    QDS::OM::LinkSet<MODL_feature> m_tools{14, "tools"};          // the bodies that it uses up
    QDS::OM::Value<QDS::Math::Transform> m_origin{30, "origin"};  // where it begins when it has no parent; rigid

    // What the part's entities now stand for. These are saved, so that a part that is opened needs no building.
    QDS::OM::Value<MODL_digest_t> m_digest{15, "digest"};
    QDS::OM::Value<MODL_digest_t> m_body_digest{16, "body_digest"};  // of the body that it began; 0 while none is seen
    QDS::OM::Value<bool> m_built{17, "built"};                       // not left out
    QDS::OM::Value<MODL_change_s> m_last_change{31, "last_change"};
    QDS::OM::Value<MODL_place_s> m_place{34, "place"};
    QDS::OM::Value<int> m_moves{36, "moves"};  // with what it is measured from, untold by other digests
    QDS::OM::Value<QDS::Math::Transform> m_start{37, "start", {.scale = 0}};
    // Where what carries it stood when it was put there, as seen from m_origin; the scale is 0 before.
    // Of one on a face: where what carries it begins, as seen from where its "x" and "y" count. That is the same place
    // but for copies that were dropped elsewhere.
    QDS::OM::Value<QDS::Math::Transform> m_carrier{35, "carrier", {.scale = 0}};
    // Bosses had grown together where it was put, or bores. It goes with what these stand on, also once they part.
    QDS::OM::Value<bool> m_on_several{67, "on_several"};
    // What saves building again. Each knows the digest for which it holds.
    QDS::OM::Owned<struct MODL_step> m_step{18, "step", {}, QDS::OM::derived};
    QDS::OM::Owned<MODL_stage> m_stage{19, "stage", {}, QDS::OM::derived};
};
