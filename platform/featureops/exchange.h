// The geometry of a part to and from STEP and IGES files. These answer 0, or an error code with nothing changed.
// Opening such a file and saving as one (modelstore/part_file.h) come here too.
#pragma once
#include <optional>
#include <set>

#include "corebase/listeners.h"
#include "modelstore/solid.h"
#include "zelt/exchange.h"

std::optional<QDS::Zelt::Format> MODL_ask_exchange_format(const std::string& file);  // by its extension

// Adds what the file holds, in the part's unit: bodies without history, and curves and points by themselves. An
// assembly comes as placed bodies. Updates the part. The gaps are those of Zelt::read().
int MODL_import_geometry(tag_t part, const std::string& file, QDS::Zelt::Format format,
                         std::vector<tag_t>* created = nullptr, std::vector<std::string>* gaps = nullptr);

constexpr int MODL_all_is_hidden = 580244;

// Writes the bodies, curves and points of a part, and placed those of its loaded components; not what is hidden, nor
// datums and analyses, which the formats lack.
int MODL_export_geometry(tag_t part, const std::string& file, QDS::Zelt::Format format);
QDS::Listeners<std::function<void(tag_t part, const std::string& file)>>& MODL_when_exported();
// A translator, a process of its own, has read a part as it was saved last, or these objects of the work part. No part:
// it isn't open.
QDS::Listeners<std::function<void(tag_t part, const std::vector<tag_t>& objects)>>& MODL_when_submitted();
struct MODL_exported_s {
    struct Object {
        const QDS::RM_entity* object;
        tag_t component;  // the root, or none, for the part's own
    };
    std::vector<Object> objects;
    std::vector<std::string> hidden;  // what is left out, since the user has hidden it, its component or its layer
};
MODL_exported_s MODL_ask_exported(tag_t part);
bool MODL_hides_component(tag_t part, tag_t component);                  // so, itself or one above it
bool MODL_hand_over_doubled(bool (*is_doubled)(const QDS::RM_entity&));  // what is left out, since another one has it
// The datums, coordinate systems, vectors and analyses of the part and its loaded components, by their names: no such
// file has them.
std::set<std::string> MODL_ask_left_out(tag_t part);
std::set<std::string> MODL_ask_left_attributes(tag_t part);  // the parts' and their objects', which it lacks as well
