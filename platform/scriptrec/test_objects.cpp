/*
 * Prints an object's opening line, indented two spaces per level, and the closing brace that ends
 * it.
 */
#include "scriptrec/test_objects.h"

void JAM_test_print_object_start(const char* type, const char* name, int level) {
    JAM_test_printer(std::string(2 * level, ' ') + type + " " + JAM_text(name) + " {");
}
void JAM_test_print_object_end() { JAM_test_printer("}"); }
