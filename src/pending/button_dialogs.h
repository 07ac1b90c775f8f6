#pragma once

void PAL_customize_dialog();
