#include "modelstore/figure.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "modelstore/entry_unit.h"

static const QDS::OM::Class<QDS::RM_drawn, QDS::RM_entity> drawn_class{"QDS::RM_drawn", "QDS::RM", 4,
                                                                       QDS::OM::abstract_class};

void RM_figure_s::for_all_points(const std::function<void(const QDS::Math::Point3&)>& visit) const {
    for (const Line& line : lines) std::ranges::for_each(line.points, visit);
    for (const Dot& dot : dots) visit(dot.at);
    for (const Number& number : numbers) visit(number.at);
    for (const Area& area : areas)
        for (const Area::Corner& corner : area.corners) visit(corner.at);
}

double RM_figure_s::Number::ask_seen_value(const QDS::Math::Transform& to_displayed) const {
    if (coordinate < 0) return value * std::pow(to_displayed.scale, power);
    const QDS::Math::Point3 seen = to_displayed(at);
    return std::array{seen.x, seen.y, seen.z}[coordinate];
}

double RM_tidy(double value, int power) {
    const double nothing = power == -2 ? 1e-13 : power == 0 ? 1e-5 : 1e-9;
    return std::abs(value) < nothing ? 0 : value;
}

std::string RM_figure_s::Number::in_words(const QDS::Math::Transform& to_displayed) const {
    std::string words = name.empty() ? "" : name + " ";
    if (std::isinf(value)) return words + (power < 0 ? "sharp" : "flat");
    using namespace QDS::Part::Unit;
    const TypeRef displayed = GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH),
                  preferred = GetInfoType(CONTEXT_ask_work_part(), MEASURE_LENGTH);
    const double number =
        RM_tidy(ask_seen_value(to_displayed), power) * std::pow(Convert(displayed, preferred, 1), power);
    std::array<char, 40> text;
    const auto [end, error] = std::to_chars(text.begin(), text.end(), number, std::chars_format::general, 5);
    words.append(text.data(), end);
    return power == 0 ? words : words + " " + GetSymbolOfPower(preferred, power);
}

const RM_figure_s* RM_ask_figure(const QDS::RM_entity& entity) {
    if (entity.GetShape()) return nullptr;
    const auto* drawn = dynamic_cast<const QDS::RM_drawn*>(&entity);
    return drawn ? &drawn->GetFigure() : nullptr;
}
