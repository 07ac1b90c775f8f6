// The settings by which faces under analysis are coloured. One record holds for the session.
#pragma once
#include <array>

constexpr int SRFANL_types = 10;
struct SRFANL_rec_s {
    int type = 0;                             // of the analysis; SRFANL_types stands for the former kind of type 0
    std::array<bool, SRFANL_types> is_set{};  // by type: its own setting
    bool is_initialised = false;
};
SRFANL_rec_s SRFANL_read_rec();
void SRFANL_write_rec(const SRFANL_rec_s& record);
