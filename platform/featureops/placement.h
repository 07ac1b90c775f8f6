// What carries a feature, and where it stands: on a face, on a sketch or by itself, moved by its own numbers or by
// dimensions. For the update, and in the feature's turn of it.
//
// A hole, boss or groove whose "x" or "y" is a mere number goes along with its body, and the number is written anew to
// say where it stands. Where a parameter table or an assembly sets that, the feature stays there, and the user is told.
// What a formula for one means is in meaning.h.
#pragma once
#include <functional>
#include <map>
#include <set>

#include "featureops/feature_types.h"

// Those among the features. They are earlier, whatever a damaged file says: so every walk along them ends.
std::vector<MODL_feature*> MODL_ask_parents(const MODL_feature* feature);
// The one on which it begins; null for what begins by itself.
MODL_feature* MODL_ask_base(const MODL_feature* feature);

class MODL_placement {
public:
    struct PlaceNumber {
        const char* role;
        QDS::Math::Vector3 QDS::Math::Matrix3::*along;
        double MODL_place_s::*number;
    };
    static constexpr PlaceNumber place_numbers[] = {{"x", &QDS::Math::Matrix3::x, &MODL_place_s::x},
                                                    {"y", &QDS::Math::Matrix3::y, &MODL_place_s::y}};
    class Model {  // as the update has made it so far
    public:
        virtual const MODL_step& step_of(MODL_feature* feature) = 0;
        // As the feature finds it. None while the body is out of the model.
        virtual std::optional<QDS::Zelt::Body> body_before(MODL_feature* body, const MODL_feature* feature,
                                                           const std::string& piece) = 0;
        virtual QDS::Math::Transform noted_of(const MODL_feature* feature) const = 0;  // its m_carrier

    protected:
        ~Model() = default;
    };
    explicit MODL_placement(Model& model) : m_model(model) {}

    // ---- What carries it ----
    static MODL_feature* ask_carrying_feature(const MODL_feature* feature);
    static MODL_feature* ask_place_carrier(const MODL_feature* feature);  // on a boss, what carries that
    static MODL_feature* ask_boss(const MODL_feature* feature);  // or the hole, or the groove, in which it stands
    std::optional<MODL_carrier_s> ask_carrier(const MODL_feature* feature);
    // Where that stood in the part when the feature was put there.
    static QDS::Math::Transform ask_carrier_then(const MODL_feature* feature) {
        return feature->GetOrigin()(feature->m_carrier);
    }
    // How far that has gone since the feature was put there.
    QDS::Math::Transform ask_carried(const MODL_feature* feature);
    // That place of its carrier, moved along where the feature stays: a formula says where it stands.
    QDS::Math::Transform ask_noted(const MODL_feature* feature);
    QDS::Math::Transform start_now(const MODL_feature* feature);
    // Where one that is suppressed would begin now.
    std::optional<QDS::Math::Transform> ask_start_while_left_out(const MODL_feature* feature);
    static QDS::Math::Transform seen_from_origin(const MODL_feature* feature, const QDS::Math::Transform& place);

    // ---- What its "x" and "y" count from (place_numbers.cpp) ----
    // A new feature counts as the body does, also where it stands on a boss. In a body that has turned since its first
    // one was put there, it counts as that does. Answers its plane on the face, which it was given, as that was last
    // built. The place is where it will stand.
    static QDS::Zelt::Result<QDS::Zelt::Frame> begin(MODL_feature* feature, const QDS::Zelt::Shape& face,
                                                     const QDS::Math::Point3& place);
    // For copies onto another body: from now on they count as new ones there, suppressed ones, too.
    static void settle(const std::vector<MODL_feature*>& copies);
    // Faces that the feature made are about to get other shapes; by their ids. Where one tilts, the point from which
    // its plane counts slides along it. What stands there, datum planes too, stays: as if the body had carried it.
    using Faces = std::map<std::string, QDS::Zelt::Shape>;
    static void stay(const MODL_feature* carrying, const Faces& before, const Faces& now);
    // A mere number goes along with the body, and is written anew to say where the feature stands. Nothing moves by
    // that, unless a parameter table or an assembly sets it: then the feature stays. A formula stays, as does a number
    // that the user has locked, or on which what is below counts.
    static bool goes_along(const MODL_feature* feature, const std::string& role);
    static bool has_places(const MODL_feature* feature) { return feature->m_says_place; }  // else as in older files
    // How far it stands from what its number says. 0 where that is only waiting to be taken.
    static double ask_way_beside(const MODL_feature* feature, const QDS::EXP_generic* expression);
    // Where that is, for who reads it: by the part's numbers, also in a copy, which counts from its own corner.
    static double ask_place_beside(const MODL_feature* feature, const QDS::EXP_generic* expression, double beside);
    // The way for who has typed that: he thinks of the part if the body lies straight there, or as it did when the
    // feature was put there. But what that has done since then still counts. 0 beside neighbours, whose numbers may be
    // anything.
    static double ask_way_from_typed(const MODL_feature* feature, const std::string& role);
    std::set<const QDS::EXP_generic*> write_numbers(MODL_feature* feature);  // answers all that has changed by that
    static std::string write_number(double number);   // without the noise below that of its places
    static void note_numbers(MODL_feature* feature);  // as it was built by them
    void note_own_pivot(MODL_feature* feature);       // before new places are kept
    void note_way_by_pivot(MODL_feature* feature);    // once all is kept
    static bool adopt_older(MODL_feature* feature);   // true for one that counted as its boss did

    // ---- Others in the same face, from which its formula counts (neighbours.cpp) ----
    // Those whose numbers it uses, but not those on which these count in turn.
    static std::vector<struct MODL_leader_s> ask_neighbours(const MODL_feature* feature, const std::string& role);
    static bool is_beside_neighbours(const MODL_feature* feature, const std::string& role);
    // Also where the body leans, and a formula with its angle holds them all in the part.
    static bool is_beside_others(const MODL_feature* feature, const std::string& role);
    static std::vector<MODL_feature*> ask_whom_beside(const MODL_feature* feature);  // by whose numbers it stands
    static std::vector<MODL_feature*> ask_beside(const MODL_feature* feature);       // who stands by its own
    void note_way_by_neighbours(MODL_feature* feature);                              // before new places are kept

    // ---- How its body was folded when its formula began to count (folded.cpp) ----
    // How far that has gone since then, as if it were still folded so. None where that isn't clear, as in older files.
    static std::optional<double> ask_gone_by_formula(const MODL_feature* feature, const std::string& role,
                                                     const MODL_feature* carrying, const QDS::Math::Vector3& axis,
                                                     Model* model = nullptr);

    // Whether it goes by that as a formula says, whatever has turned.
    static bool knows_way_when_folded(const MODL_feature* feature, const std::string& role,
                                      const MODL_feature* carrying, const QDS::Math::Vector3& axis);

    // ---- The bosses on which it was put, which had grown together there (joined_bosses.cpp) ----
    void forget_bosses(MODL_feature* feature);  // of one that is put elsewhere; before new places are kept
    void note_bosses(MODL_feature* feature);    // where they aren't known; after that

    // ---- Where it stands (situation.cpp). All throw a Zelt::Failure. ----
    void find_ground(const MODL_feature* feature, MODL_source* source);
    double ask_reach(const QDS::Zelt::Shape& body);  // from one end to the other
    // As the feature finds it. Null while it is out of the model.
    QDS::Zelt::Shape shape_before(const QDS::RM_entity* entity, const MODL_feature* feature);

    static std::vector<QDS::RPO_dimension*> ask_driving(const MODL_feature* feature);
    MODL_situation_s ask_situation(const MODL_feature* feature, const MODL_source& source,
                                   QDS::RPO_dimension* alone = nullptr);
    struct Found {
        std::optional<MODL_place_s> place;  // by dimensions; the source has it, too
        std::optional<double> turn;
        bool lacks_target = false, is_held_by_end = false;
    };
    // Dimensions that leave some choice hold it where it was.
    Found find_place(const MODL_feature* feature, MODL_source* source, MODL_place_s former);
    // Whether a dimension has lost its target since it was noted last. The feature then stays where it was.
    bool note_targets(const MODL_feature* feature);

private:
    friend class MODL_meaning;

    static std::optional<QDS::Math::Transform> ask_start_by_body(const MODL_feature* boss);
    static const MODL_feature* ask_first(const MODL_feature* feature, const MODL_feature* carrying);
    static void settle(MODL_feature* copy, QDS::Zelt::Vec3 place);
    static std::string ask_face_below(const MODL_feature* feature);  // or datum plane, by its id; empty without one
    static QDS::Math::Transform ask_carried(const MODL_feature* feature, const std::optional<MODL_carrier_s>& carrier,
                                            const QDS::Math::Transform& noted);
    static QDS::Math::Vector3 ask_left_in_part(const MODL_feature* feature, const MODL_feature* carrying);
    QDS::Math::Transform ask_motion(const MODL_feature* carrying);                    // since the last update
    static double ask_change(const MODL_feature* feature, const PlaceNumber& place);  // of its formula's value
    double ask_beside_in_part(const MODL_feature* feature, const PlaceNumber& place, const MODL_feature* carrying);
    QDS::Math::Vector3 ask_way_with_body(const MODL_feature* feature, const MODL_feature* carrying);
    std::optional<double> ask_length_beside_others(const MODL_feature* feature, const std::string& role);
    QDS::Math::Transform ask_noted_in_part(const MODL_feature* feature, const MODL_feature* carrying);
    double ask_way_by_formula(const MODL_feature* feature, const PlaceNumber& place, const MODL_feature* carrying,
                              const QDS::Math::Vector3& axis, const MODL_feature* turning, bool has_pivot);
    // What its formula would come to if its neighbours had other numbers. None where none has.
    using AskNumber = std::function<std::optional<double>(const MODL_leader_s&)>;
    static std::optional<double> ask_length_with(const MODL_feature* feature, const std::string& role,
                                                 const AskNumber& ask_number);
    static bool counts_from_neighbours(const MODL_feature* feature, const std::string& role,
                                       const QDS::Math::Vector3& axis);
    static bool note_beside_neighbours(MODL_feature* feature, const std::string& role, const MODL_feature* carrying,
                                       const QDS::Math::Vector3& axis);  // whether it does so
    static void forget_neighbours(MODL_feature* feature, const std::string& role);
    double ask_way_by_neighbours(const MODL_feature* feature, const std::string& role);  // since the last update
    struct Follower {
        MODL_feature* feature;
        const PlaceNumber* place;
        double length;  // before
    };
    static std::vector<Follower> ask_followers(const MODL_feature* feature, const QDS::EXP_generic* expression,
                                               std::map<const QDS::EXP_generic*, QDS::Formula::Value> values = {});
    void follow(const Follower& follower, const MODL_feature* leader, const QDS::Math::Vector3& way);
    static void catch_up(MODL_feature* feature, const QDS::Math::Vector3& unturned, double way);
    static void begin_to_write_numbers(MODL_feature* feature, const MODL_feature* carrying);
    // Since the last update, as the feature finds it. Beside turning, where that is given (pivot.h).
    QDS::Math::Vector3 ask_way(const struct MODL_anchor_s& anchor, const MODL_feature* feature,
                               const MODL_feature* turning);
    QDS::Math::Vector3 ask_way_of_target(const MODL_anchor_s& anchor, const MODL_feature* feature,
                                         const MODL_feature* turning);
    QDS::Math::Vector3 ask_left(MODL_feature* feature);  // joined_bosses.cpp
    static std::optional<MODL_folded> ask_folded(const MODL_feature* feature, const std::string& role, Model* model);
    static void note_folded(MODL_feature* feature, const MODL_feature* other, const MODL_feature* carrying);
    static void note_folded_for_formula(MODL_feature* feature, const std::string& role, const MODL_feature* carrying);
    std::optional<QDS::Math::Vector3> ask_way_unfolded(const MODL_feature* feature, const std::string& role,
                                                       const MODL_feature* carrying, const MODL_anchor_s& anchor);
    void find_face(const MODL_feature* feature, MODL_source* source);
    void find_plane(const MODL_feature* feature, MODL_source* source);
    void find_turn(const QDS::RPO_dimension& dimension, const MODL_feature* feature, MODL_situation_s* situation);
    static bool is_measured_from_end(const QDS::RPO_dimension* dimension);
    static RPO_piece_s tool_of(const QDS::RPO_dimension& dimension, const MODL_feature* feature, MODL_source source,
                               const QDS::Zelt::Frame& plane);

    Model& m_model;
    QDS::Zelt::Shape m_measured;  // the body that was asked for last, which neighbours have in common
    double m_reach = 0;
};
