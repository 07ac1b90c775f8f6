/*
 * Compares two drawings line by line, writes the result as a text file, and loads and draws such
 * files. To compare, each member view is flattened into visible lines on the sheet, rounded to a
 * fixed step so that equal lines get equal keys. Each line in the file carries a class: in both
 * drawings, in one of them, or in both with another pen. Loading checks the text strictly and
 * centres the picture; displaying then fits it to the window and leaves the strokes to the
 * caller's function.
 */
#include "sheetwork/qdhpgl.h"

#include <algorithm>
#include <cmath>
#include <iomanip>
#include <map>
#include <sstream>

#include "corebase/cfi.h"
#include "numerix/to_zelt.h"
#include "sheetwork/dwg.h"
#include "sheetwork/line_of_sight.h"
#include "viewkit/map.h"
#include "viewkit/shown.h"

using namespace QDS;
using File = QDHPGL_file_data_s;

static constexpr std::string_view header = "QDHPGL 1";
// A word's position here is the number of its class, for reading and writing alike, so the order
// must follow the enumeration.
static constexpr std::array<std::string_view, QDHPGL_class_count> class_names{"common", "first", "second", "modified"};
static constexpr double farthest = 1e12;  // no number in a file is larger

// ---- Reading ----
static bool read_line(std::istream& text, const std::string& word, File* file) {
    const auto name = std::ranges::find(class_names, word);
    File::Line line{static_cast<QDHPGL_class_e>(name - class_names.begin()), {}, {}};
    for (double* number : {&line.from.x, &line.from.y, &line.to.x, &line.to.y})
        if (!(text >> *number) || !(std::abs(*number) <= farthest)) return false;
    // For an unknown word the class above is past the last one, and the line is dropped here
    // before anything uses it. Classes other than "common" need a "compare" entry before them.
    if (name == class_names.end() || (line.kind != QDHPGL_common && !file->is_diff_file)) return false;
    file->lines.push_back(line);
    return true;
}

std::unique_ptr<File> QDHPGL_load(const std::string& name) {
    std::string bytes, word;
    if (CFI_read_file(name, &bytes)) return nullptr;
    std::istringstream text(bytes);
    if (!CFI_read_line(text, &word) || word != header) return nullptr;
    auto file = std::make_unique<File>();
    file->display_name = name;
    while (text >> word && word != "end") {
        if (word == "compare")
            file->is_diff_file = static_cast<bool>(text >> std::quoted(file->name1) >> std::quoted(file->name2));
        else if (!read_line(text, word, file.get()))
            return nullptr;
    }
    // Only reaching "end" leaves the stream good. An "end" without a line break after it passes as
    // well, since it reaches the end of the text without a failed read.
    if (!text) return nullptr;  // it was cut short
    QDHPGL_center_trvect(file.get());
    return file;
}

bool QDHPGL_differences_found(const File* file) {
    return std::ranges::any_of(file->lines, [](const File::Line& line) { return line.kind != QDHPGL_common; });
}
bool QDHPGL_has_modifications(const File* file) {
    return std::ranges::count(file->lines, QDHPGL_modified, &File::Line::kind);
}

// ---- Showing ----
static std::pair<AW2D_point_s, AW2D_point_s> ask_box(const File& file) {
    // Starts at a point of the file rather than at zero, which would stretch the box to the
    // origin. A file without lines gets an empty box there.
    AW2D_point_s low = file.lines.empty() ? AW2D_point_s() : file.lines.front().from, high = low;
    for (const File::Line& line : file.lines)
        for (const auto& [x, y] : {line.from, line.to}) {
            low = {std::min(low.x, x), std::min(low.y, y)};
            high = {std::max(high.x, x), std::max(high.y, y)};
        }
    return {low, high};
}

void QDHPGL_center_trvect(File* file) {
    const auto [low, high] = ask_box(*file);
    file->trvect = {(low.x + high.x) / 2, (low.y + high.y) / 2};
}
void QDHPGL_set_scale(File* file, double scale) { file->scale = std::clamp(scale, DSS_least_scale, DSS_most_scale); }

void QDHPGL_display(File* file, const QDHPGL_options_s& options, int width, int height,
                    const std::function<void(AW2D_point_s, AW2D_point_s, const QDHPGL_options_s::Look&)>& draw) {
    const auto [low, high] = ask_box(*file);
    // The tighter direction decides: 400 by 200 in a window of 800 by 600 gives 0.5 and 0.33, so
    // the scale is 2. The last term prevents a division by zero when the lines have no extent.
    file->model_scale = 1 / std::max({(high.x - low.x) / width, (high.y - low.y) / height, 1 / farthest});
    const double scale = file->scale * file->model_scale;
    const auto to_device = [&](AW2D_point_s point) {
        // The centre goes to the middle of the window, and y is turned over because it grows
        // downwards there.
        return AW2D_point_s{width / 2.0 + (point.x - file->trvect.x) * scale,
                            height / 2.0 - (point.y - file->trvect.y) * scale};
    };
    for (const File::Line& line : file->lines)
        if (const auto& look = options.classes[line.kind]; look.show || !file->is_diff_file)  // that is all it has
            draw(to_device(line.from), to_device(line.to), look);
}

// ---- Comparing ----
namespace {
constexpr double steps_per_unit = 1000;  // what is closer counts as the same
using Spot = std::pair<long long, long long>;
using Pen = std::pair<int, int>;                    // colour and width
using Plot = std::map<std::pair<Spot, Spot>, Pen>;  // the lower end first
}  // namespace

// As its sheet has it, with what is nearer to the reader higher.
static Math::Point3 place_on_sheet(const DSS_view_s& as, const Math::Point3& in_view) {
    return as.place + as.scale * (in_view - Math::Point3());
}

static void plot_view(tag_t view, Plot* plot) {
    const DSS_view_s& as = DSS_VIEW_ask(view);
    const Math::Transform to_view = MAP_ask_view_space(view).inverse();
    std::vector<std::pair<LineOfSight::Line, Pen>> lines;
    std::vector<LineOfSight::Triangle> faces;
    for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(view)) {
        const auto mesh = Zelt::mesh(shown.object->GetShape());
        if (!mesh) continue;  // a datum
        const Math::Transform transform = to_view(shown.transform);
        const Pen pen{shown.object->GetColor(), shown.object->GetWidth()};
        for (const Zelt::Facets& piece : mesh.value->pieces) {
            std::vector<Math::Point3> points;
            for (const Zelt::Vec3& point : piece.points)
                points.push_back(place_on_sheet(as, transform(Math::to_point(point))));
            // Pieces with triangles only hide; those without are curves, drawn as a chain from
            // point to point.
            for (const auto& [a, b, c] : piece.triangles) faces.push_back({points[a], points[b], points[c]});
            for (std::size_t i = 1; piece.triangles.empty() && i < points.size(); ++i)
                lines.push_back({{points[i - 1], points[i]}, pen});
        }
    }
    // Made only after all objects have been gone through, since a later one may hide lines of an
    // earlier one. Views are handled one at a time and don't hide each other.
    const LineOfSight sight(std::move(faces));
    const auto spot = [](const Math::Point3& at) {
        return Spot{std::llround(at.x * steps_per_unit), std::llround(at.y * steps_per_unit)};
    };
    for (const auto& [line, pen] : lines)
        for (const auto& [from, to] : sight.ask_visible(line))
            if (const Spot a = spot(from), b = spot(to); a != b) (*plot)[std::minmax(a, b)] = pen;
}
static Plot plot_drawing(tag_t drawing) {
    Plot plot;
    for (const tag_t view : DWG_ask_views_of_drawing(drawing)) plot_view(view, &plot);
    return plot;
}

int QDHPGL_compare_drawings(tag_t first, tag_t second, const std::string& file) {
    std::ostringstream text;
    // The "compare" entry has to come before the lines, as reading accepts the other classes only
    // after it. Quoting lets names with spaces be read back whole.
    text << header << "\ncompare " << std::quoted(OM_ask_user_name(first)) << " "
         << std::quoted(OM_ask_user_name(second)) << "\n"
         << std::setprecision(15);
    const auto write = [&](QDHPGL_class_e kind, const std::pair<Spot, Spot>& line) {
        text << class_names[kind];
        for (const auto& [x, y] : {line.first, line.second})
            text << " " << x / steps_per_unit << " " << y / steps_per_unit;
        text << "\n";
    };
    Plot others = plot_drawing(second);
    for (const auto& [line, pen] : plot_drawing(first)) {
        // Taking the twin out leaves in the second plot only what the first lacks, which is
        // written after the loop. A line that has moved therefore appears twice, as "first" and as
        // "second"; "modified" means the same place with another colour or width.
        const auto twin = others.extract(line);
        write(!twin ? QDHPGL_first : twin.mapped() == pen ? QDHPGL_common : QDHPGL_modified, line);
    }
    for (const auto& other : others) write(QDHPGL_second, other.first);
    text << "end\n";
    return CFI_replace_file(file, text.str());
}
