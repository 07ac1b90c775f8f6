// The faces and edges of bodies: how they hang together, and what is known of those that are gone.
#pragma once
#include "modelstore/solid.h"

// ---- Those awake. Questions about one body after the other cost by their answers. ----
std::vector<tag_t> ES_ask_edges_of_face(tag_t face);  // none for anything else
std::vector<tag_t> ES_ask_faces_of_edge(tag_t edge);

// Others use it, or the user has worked on it. Then it sleeps while it is out of the model, and comes back as it was.
bool RM_is_needed(const QDS::RM_entity* entity);

// ---- With those that are divided, while lists have only their pieces ----
// For whoever looks for their users, who still refer to them, or for what their pieces have of them.
std::vector<QDS::RM_entity*> RM_ask_referred_of_feature(tag_t feature);
std::vector<QDS::RM_entity*> RM_ask_referred_of_body(tag_t body);

// ---- By their ids: also those asleep ----
// The features whose faces meet in an edge, the older one first; they may be one and the same. Of a face its own.
std::vector<PART_member*> RM_ask_makers(const QDS::RM_entity* piece);
std::vector<PART_member*> RM_ask_makers(tag_t part, const std::string& id);  // also of one that has no object yet
std::string RM_ask_name_of_id(tag_t part, const std::string& id);            // "Extrude(3) side 2 / top"
// The faces that met in an edge which is asleep, as far as they are still known.
std::vector<tag_t> RM_ask_former_faces(const QDS::RM_entity* edge);
// The piece of a body by its id, for a feature that refers to it. One that isn't there is made, and sleeps.
QDS::RM_entity* RM_establish_piece(QDS::RM_entity* body, const std::string& id, RM_solid_subtype_e subtype);
// The same for what no body has: the body itself, a curve, a point or a datum.
QDS::RM_entity* RM_establish_entity(PART_member* feature, const std::string& id, RM_kind_s kind);
