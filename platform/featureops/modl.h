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

constexpr int MODL_update_failed = UPDATE_failed;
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
// A "Hole" that is given a face lies in that face's MODL_ask_face_frame, and without a depth goes through the body.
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
    std::optional<double> between{};  // from one bore to the other; older files lack it
    void fields(auto& archive) {
        archive(direction, first, second);
        archive.added(between);
    }
    bool operator==(const MODL_side_s&) const = default;
};

struct MODL_place_s {     // in the plane of a sketch or of the face that a feature stands on
    double x = 0, y = 0;  // in the part's own unit
    double angle = 0;     // in radians
    // What its dimensions leave to choose; none while nothing is chosen.
    std::optional<MODL_side_s> side{};  // at which of two points they meet
    int way = 0;                        // how it lies along a line: 1 or -1
    void fields(auto& archive) {
        archive(x, y, angle);
        archive.added(side, way);
    }
    bool operator==(const MODL_place_s&) const = default;
};

// How a body was folded: the axes of each feature whose angle turns it, by their numbers.
using MODL_folded = std::map<int, QDS::Math::Matrix3>;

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
    const QDS::Math::Transform& GetOrigin() const { return m_origin; }
    const MODL_change_s& GetLastChange() const { return m_last_change; }
    // Where dimensions position it (position.h), which take the place of its "x" and "y", this is where it stood last.
    const MODL_place_s& GetPlace() const { return m_place; }
    // Where it began when it was last built, whatever values wait since; the scale is 0 while an older file's is
    // unknown.
    const QDS::Math::Transform& GetStart() const { return m_start; }
    // Whether its "x" or "y" has a formula that counts on what moves its body that way, too (movers.h).
    bool StandsByFormula(const std::string& role) const;
    std::size_t undo_bytes() const override { return ::undo_bytes(m_stage); }

protected:
    void loaded() override;
    void cascade_destroy() override;
    // The copy of one that is handed its geometry has the same, moved. 0, or an error code.
    virtual int TakeGivenOf(const MODL_feature& /*original*/, const QDS::Zelt::Frame& /*to*/) { return 0; }

private:
    friend class MODL_update;
    friend class MODL_placement;
    friend class MODL_meaning;
    friend class MODL_history_copy;
    friend class MODL_way_back;
    friend class QDS::RPO_dimension;
    friend MODL_feature* MODL_create_feature(tag_t, const char*, const char*, const std::vector<MODL_feature*>&);
    friend MODL_feature* MODL_create_body(tag_t, const char*, const QDS::Zelt::Shape&);

    // A body is known by the feature that began it.
    MODL_feature* own_body();
    MODL_feature* present_body();    // after the booleans
    MODL_feature* consumer() const;  // the boolean that uses up the body which this one began
    void add_piece(const QDS::RM_entity* piece);
    void find_pieces();  // of a copy, or in an older file: m_pieces for m_edges
    void leave_place_to_dimensions();
    void take_place_back();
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
    // Where what carries it stood when it was put there (MODL_carrier_s), as seen from m_origin; the scale is 0 before.
    // Where that has moved without it, or its numbers have followed, this has moved along.
    QDS::OM::Value<QDS::Math::Transform> m_carrier{35, "carrier", {.scale = 0}};
    // Its "x" and "y" are written anew as it goes along. Not so in older files, where others may count on them.
    QDS::OM::Value<bool> m_says_place{41, "says_place"};
    // Of a former version, where only a feature on a boss did that, and counted as the boss: read once, and forgotten.
    QDS::OM::Value<std::optional<MODL_place_s>> m_beside{38, "beside"};
    QDS::OM::Value<MODL_place_s> m_left{39, "left"};  // how far such a one goes on standing from its numbers
    // Those of "x" and "y" that counted on what moves the body when they were written, and "angle" where one did on
    // what turns it. "x in body" where that had no effect then. None in older files, whose features keep their places.
    QDS::OM::Array<std::string> m_by_formula{40, "by_formula"};
    // How its body was folded when "x" and "y" began to count as they do, as seen from m_origin. None in older files.
    QDS::OM::Value<std::map<std::string, MODL_folded>> m_folded{65, "folded"};
    // The boss on which it stands and all that had grown together with it there when it was put there, by their
    // numbers. None while that isn't known.
    QDS::OM::Array<int> m_bosses{64, "bosses"};

    // Where its wall continues an older one, it runs as that does. Not so in older files, where others may count on its
    // axis.
    QDS::OM::Value<bool> m_gives_way{66, "gives_way"};

    // What saves building again. Each knows the digest for which it holds.
    QDS::OM::Owned<struct MODL_step> m_step{18, "step", {}, QDS::OM::derived};
    QDS::OM::Owned<MODL_stage> m_stage{19, "stage", {}, QDS::OM::derived};
};
