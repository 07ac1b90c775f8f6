#pragma once
#include <string>

std::string needs_vault();  // an obstacle to commands
