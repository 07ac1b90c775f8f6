// What carries a feature, and where it stands: on a face, on a sketch or by itself, moved by its own numbers or by
// dimensions. For the update, and in the feature's turn of it.
//
// The "x" and "y" of a hole, boss or groove say where it stands on what it stands on: they count from where the feature
// begins that made its face, along the axes of that. Whatever moves or turns that takes it along.
#pragma once
#include <map>

#include "featureops/feature_types.h"

// Those among the features. They are earlier, whatever a damaged file says: so every walk along them ends.
std::vector<MODL_feature*> MODL_ask_parents(const MODL_feature* feature);
// The one on which it begins; null for what begins by itself.
MODL_feature* MODL_ask_base(const MODL_feature* feature);

class MODL_placement {
public:
    class Model {  // as the update has made it so far
    public:
        virtual const MODL_step& step_of(MODL_feature* feature) = 0;
        // As the feature finds it. None while the body is out of the model.
        virtual std::optional<QDS::Zelt::Body> body_before(MODL_feature* body, const MODL_feature* feature,
                                                           const std::string& piece) = 0;

    protected:
        ~Model() = default;
    };
    explicit MODL_placement(Model& model) : m_model(model) {}

    // ---- What carries it ----
    static MODL_feature* ask_carrying_feature(const MODL_feature* feature);
    // What is put on that face; on what its bosses stand, where several have grown together.
    static MODL_feature* ask_carrying_feature(const PART_part* part, const std::string& face, bool on_several);
    // Where a carrier that starts there begins for a feature of that type, and where that of a feature does.
    static QDS::Math::Transform ask_begin(const std::string& type, const MODL_feature* carrying,
                                          QDS::Math::Transform start);
    static QDS::Math::Transform ask_begin(const MODL_feature* feature);
    std::optional<QDS::Math::Transform> ask_carrier(const MODL_feature* feature);
    // How far that has gone since the feature was put there; for one on a face: from where it counts.
    QDS::Math::Transform ask_carried(const MODL_feature* feature);
    static QDS::Math::Transform seen_from_origin(const MODL_feature* feature, const QDS::Math::Transform& place);

    // ---- From where one on a face counts ----
    struct Footing {                  // of a new one
        QDS::Math::Transform zero{};  // of its "x" and "y"
        bool on_several = false;      // bosses that have grown together there, or bores
    };
    static Footing ask_footing(const QDS::RM_entity* face, const std::string& type);  // while all features are complete
    static void stand_on(MODL_feature* feature, const QDS::RM_entity* face, const Footing& footing);
    // Where its "x" and "y" are 0, with its own axes, along which they grow.
    static QDS::Math::Transform ask_zero(const MODL_feature* feature);
    // From now on it counts from where it has these numbers there.
    static void stay_there(MODL_feature* feature, QDS::Math::Transform there, const MODL_place_s& numbers_there);

    // ---- Where it stands (situation.cpp). All throw a Zelt::Failure. ----
    void find_ground(const MODL_feature* feature, MODL_source* source);
    double ask_reach(const QDS::Zelt::Shape& body);  // from one end to the other
    // What a dimension is measured from, as the feature finds it. The bores and bosses just before it don't divide
    // that. Null while it is out of the model.
    QDS::Zelt::Shape shape_before(const QDS::RM_entity* entity, const MODL_feature* feature);
    // What a datum follows: flat faces and edges whole, as they were made, so that no cut moves it along them.
    QDS::Zelt::Shape shape_to_follow(const QDS::RM_entity* entity, const MODL_feature* datum);

    static std::vector<QDS::RPO_dimension*> ask_driving(const MODL_feature* feature);
    // The plane in which it was built, where that place was its own. Nothing is built for it.
    static QDS::Zelt::Frame ask_built_plane(const MODL_feature* feature, const MODL_place_s& place);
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
    void find_face(const MODL_feature* feature, MODL_source* source);
    void follow(const MODL_feature* feature, MODL_source* source);
    void find_plane(const MODL_feature* feature, MODL_source* source);
    void find_turn(const QDS::RPO_dimension& dimension, const MODL_feature* feature, MODL_situation_s* situation);
    static bool is_measured_from_end(const QDS::RPO_dimension* dimension);
    static RPO_piece_s tool_of(const QDS::RPO_dimension& dimension, const MODL_feature* feature, MODL_source source,
                               const QDS::Zelt::Frame& plane);

    Model& m_model;
    QDS::Zelt::Shape m_measured;  // the body that was asked for last, which neighbours have in common
    double m_reach = 0;
};
