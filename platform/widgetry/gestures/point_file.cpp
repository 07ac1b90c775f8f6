#include "widgetry/gestures/point_file.h"

#include <algorithm>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "numerix/eq.h"
#include "widgetry/dialogs/mt_filebox.h"

using QDS::Math::Point3;

// Answers what is wrong with the file, or nothing.
static std::string read_points(const std::string& file, std::vector<Point3>* points) {
    std::string text;
    if (const int error = CFI_read_file(file, &text)) return ERROR_decode(error);
    std::ranges::replace(text, ',', ' ');
    std::istringstream lines(text);
    int number = 1;
    for (std::string line; std::getline(lines, line); ++number) {
        std::istringstream words(line.substr(0, line.find('#')));
        if ((words >> std::ws).eof()) continue;
        Point3& point = points->emplace_back();
        if (!(words >> point.x >> point.y >> point.z) || !(words >> std::ws).eof())
            return "Line " + std::to_string(number) + " does not hold three numbers";
    }
    return "";
}

int SEL_ask_points_from_file(bool keep_coincident, std::vector<Point3>* points) {
    const char* const title = "Points from File";
    for (std::string file;;) {
        const int response = MT_create_filebox("Choose a file of points", title, "*.dat", "", &file);
        if (response != MT_OK) return response;
        std::vector<Point3> read;
        if (const std::string fault = read_points(file, &read); !fault.empty()) {
            mtMessage(title, {fault});
            continue;
        }
        if (!keep_coincident) read.erase(std::unique(read.begin(), read.end(), h302), read.end());
        *points = std::move(read);
        return MT_OK;
    }
}
