// How far a surface may lie off what it stands for.
#pragma once

constexpr double SRFC_ask_tolerance() { return 0.0254; }  // in mm
