// The panels of the dependency browser, and what it knows of features, expressions, geometry and components.
#pragma once

void register_browser_clients();

// Buttons of the menu bar: open the panel, or close it again.
void toggle_dependencies();
void toggle_details();

void close_browser();  // at the end of the session
