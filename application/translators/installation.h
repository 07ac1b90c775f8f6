// Where the translators are.
#pragma once

void set_translator_variables();  // those that nobody has set
