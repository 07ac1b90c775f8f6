#pragma once

double CLOCK_ask_cpu_seconds();  // that the program has computed since its start
