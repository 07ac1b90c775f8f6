// What each type of feature builds.
#pragma once
#include <functional>
#include <map>
#include <optional>

#include "modelstore/solid.h"

struct MODL_step {
    struct Source {  // the same again builds the same again
        std::map<std::string, double> lengths;
        std::vector<std::string> edges;
        std::vector<std::shared_ptr<const MODL_step>> parents;
        bool operator==(const Source&) const = default;
    } source;

    QDS::Zelt::Frame place;  // where the features that stand on it begin
    QDS::Zelt::Profile profile;
    std::vector<RM_entity_s> entities;

    // How it changes the body: by a tool, which neighbours use together, or in a way of its own.
    std::optional<QDS::Zelt::Body> tool;
    QDS::Zelt::Operation operation = QDS::Zelt::unite;
    std::function<QDS::Zelt::Result<QDS::Zelt::Body>(const QDS::Zelt::Body&)> change;
};

// The value of an answer, or its error thrown, as MODL_build_step does.
template <class T> T MODL_need(QDS::Zelt::Result<T> answer) {
    if (!answer) throw answer.error;
    return *std::move(answer);
}
std::shared_ptr<const MODL_step> MODL_build_step(tag_t feature, const std::string& type, MODL_step::Source source);
