// The geometric kernel: bodies, faces, edges, curves and points as values that never change.
//
//   const auto plate = Zelt::block(1, {}, {100, 60, 20});
//   const auto drilled = Zelt::hole(2, *plate, {{20, 30, 20}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 5, 8);
//   const auto ruler = Zelt::distance(Zelt::find(*drilled, "2:wall")->shape, other);
//   if (!ruler) show(ruler.error.text);
//
// Lengths are in the part's unit and at most a million, angles in radians.
#pragma once
#include <memory>
#include <string>
#include <vector>

namespace QDS::Zelt {

// ---- Numbers ----
struct Vec3 {  // a point or a direction
    double x = 0, y = 0, z = 0;
    void fields(auto& archive) { archive(x, y, z); }
};
constexpr Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vec3 operator*(double s, Vec3 a) { return {s * a.x, s * a.y, s * a.z}; }
constexpr double dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vec3 cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
double length(Vec3 a);
double angle(Vec3 a, Vec3 b);  // 0 to pi

struct Frame {  // a placement or a transform; the axes are longer than 1 when it scales
    Vec3 origin, x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    void fields(auto& archive) { archive(origin, x, y, z); }
    constexpr Vec3 operator()(Vec3 local) const { return origin + local.x * x + local.y * y + local.z * z; }
};

// ---- Answers: a value, or an error beside an empty value, which every function refuses in its turn ----
enum Code { good = 0, unsuitable = 100, nothing_there = 820001, kernel_failed };  // ERROR_decode() knows them
struct Failure {
    int code = good;
    std::string text;
};
template <class T> struct Result {
    T value{};
    Failure error{};
    explicit operator bool() const { return !error.code; }
    const T* operator->() const { return &value; }
    const T& operator*() const& { return value; }
    T operator*() && { return std::move(value); }  // so that a loop may run over *section(...)
};

// ---- Objects ----
using Shape = std::shared_ptr<const struct Kernel>;  // any point, curve, edge, face, body or group

bool same(const Shape& a, const Shape& b);  // the very same, as are faces that a feature has left alone

Result<Shape> point(Vec3 at);
Result<Shape> line(Vec3 from, Vec3 to);
Result<Shape> arc(const Frame& at, double radius, double from = 0, double to = 2 * 3.14159265358979323846);
// Conics lie in the frame's xy plane, with their axis along x. Parabola and hyperbola run from one y to another.
Result<Shape> ellipse(const Frame& at, double major, double minor, double from = 0,
                      double to = 2 * 3.14159265358979323846);
Result<Shape> parabola(const Frame& apex, double focal_length, double from_y, double to_y);
Result<Shape> hyperbola(const Frame& centre, double major, double minor, double from_y, double to_y);
Result<Shape> spline(const std::vector<Vec3>& through, bool closed = false);
Result<Shape> spline_face(const std::vector<std::vector<Vec3>>& through);  // rows of equal length
Result<Shape> datum_axis(Vec3 point, Vec3 direction);                      // endless
Result<Shape> datum_plane(Vec3 point, Vec3 normal);                        // endless
Result<Shape> trimmed(const Shape& curve, double from, double to);
Result<Shape> trimmed(const Shape& face, double u0, double u1, double v0, double v1);  // of the surface below it
Result<Shape> moved(const Shape& shape, const Frame& transform);
Result<Shape> group(const std::vector<Shape>& shapes);  // measured as one; the pieces of one surface or curve are one
bool is_group(const Shape& shape);

// ---- Bodies ----
// A face belongs to a feature and has a role there, "3:top"; the side of an extrusion is called after its curve. Names
// follow each face through all later features, and depend on the body alone, not on how the user came to it. An edge is
// where faces meet, "3:side 1/3:top". Pieces of a split face are told apart by what only they touch, "3:top@3:side 4".
struct Element {            // a face or an edge of a body
    std::string id;         // feature:role
    Shape shape;            // lives on without the body
    std::vector<int> next;  // a face's edges, an edge's faces
};
struct Body {
    Shape shape;
    std::vector<Element> faces, edges;  // the oldest features' first
};
const Element* find(const Body& body, const std::string& id);  // also when the face was split or healed meanwhile
bool is_kin(const std::string& id, const std::string& other);  // whether one is a piece of the other, or the same
Shape shape_of(const Body& body, const std::string& id);       // all pieces together; null when nothing is left of it

// Features: functions from parameters, and the body before, to the next body.
struct Curve {
    std::string name;
    Shape shape;
};
using Profile = std::vector<Curve>;  // flat closed loops, the outer one first; the curves of each in order
enum Operation { common, unite, cut };

Result<Body> sheet(int feature, const Profile& profile);
Result<Body> extrude(int feature, const Profile& profile, const Frame& at, double height);  // drawn in its xy plane
Result<Body> revolve(int feature, const Profile& profile, Vec3 point, Vec3 axis);           // a full turn
Result<Body> block(int feature, const Frame& at, Vec3 size);  // sides 1 to 4, from y = 0 on
Result<Body> cylinder(int feature, const Frame& at, double radius, double height, const char* side = "side");
Result<Body> cone(int feature, const Frame& at, double bottom, double top, double height);  // by its radii
Result<Body> sphere(int feature, Vec3 centre, double radius);
Result<Body> torus(int feature, const Frame& at, double radius, double tube);
Result<Body> adopt(int feature, const Shape& shape);  // a solid or sheet from elsewhere: "face 1", free "edge 1"
Result<Body> combine(Operation operation, const Body& body, const std::vector<Body>& tools);     // many at once: faster
Result<Body> hole(int feature, const Body& body, const Frame& at, double radius, double depth);  // along at.z
// With spheres or tori about, the kernel needs for ever for one blend in some 150.
Result<Body> blend(int feature, const Body& body, const std::vector<std::string>& edges, double radius);

// ---- One object ----
enum Kind {  // the codes that the application knows
    no_kind,
    a_point = 2,
    a_line = 3001,
    a_circle,
    an_ellipse,
    a_spline = 3005,
    other_curve = 3007,
    a_parabola = 3010,  // the two before are constant-parameter and trimmed curves
    a_hyperbola,
    a_plane = 4001,
    a_cylinder,
    a_cone,
    a_sphere,
    a_torus,
    a_spline_face,
    an_offset = 4008,
    an_extrusion,
    a_revolution,
    other_face,
    a_solid = 5601,
    a_sheet
};
struct Form {  // the numbers of a curve or surface, as far as its kind has them
    Kind kind = no_kind;
    Frame at;                               // centre or point; z is the axis or direction
    double radius = 0, second = 0;          // second: minor radius, or half angle of a cone
    double u0 = 0, u1 = 0, v0 = 0, v1 = 0;  // limits of the parameters
    bool endless = false;                   // a datum
};
struct Spot {  // a place on a curve or face
    double u = 0, v = 0;
    Vec3 point, along_u, along_v, normal;  // normal: out of the body; of a curve: towards its centre of curvature
};
struct Mass {
    double amount = 0;  // length, area or volume
    Frame axes;         // principal axes in the centre
    Vec3 moments;       // of inertia about them, for density 1
};
enum Matter { itself, its_faces, its_edges };

Result<Form> form(const Shape& shape);
Result<Spot> evaluate(const Shape& shape, double u, double v = 0);
Result<Spot> project(const Shape& shape, Vec3 point);  // the closest spot
Result<Mass> mass(const Shape& shape, Matter matter = itself);

struct Ruler {
    Vec3 a, b;
};
Result<Ruler> box(const Shape& shape);
// The points that lie farthest along the first direction; among these, farthest along the next.
Result<std::vector<Vec3>> extremes(const Shape& shape, const std::vector<Vec3>& directions);
// Where a half-plane that turns about the frame's z touches the object first and last. The axis has to pass it by.
Result<Ruler> polar_extremes(const Shape& shape, const Frame& axis);

// ---- Two objects ----
// nearest_here: where a walk from between the help points leads. Otherwise they choose between equal distances.
// The farthest from a datum is what lies farthest off it.
enum Reach { nearest, nearest_here, farthest };
Result<Ruler> distance(const Shape& a, const Shape& b, Reach reach = nearest, const Ruler* help = nullptr);
Result<std::vector<Vec3>> crossings(const Shape& curve, const Shape& other);  // in the order of the curve
Result<std::vector<Shape>> section(const Shape& a, const Shape& b);           // curves common to faces or bodies

}  // namespace QDS::Zelt
