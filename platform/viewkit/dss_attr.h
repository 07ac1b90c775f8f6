// What is seen through faces, of the entities that draw themselves. It holds for the session.
#pragma once

// Any subtype: all of them, whatever was set for one before.
void DSS_ATTR_set_show_through_by_entity_type(int type, int subtype, bool on);
bool DSS_ATTR_shows_through(int type, int subtype);
