// How a new object of an entity type looks.
#pragma once

struct ES_display_data_s {
    int colour, font, width;
};
ES_display_data_s ES_ask_creation_display_data(int type);
