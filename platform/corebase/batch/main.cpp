// orvane-batch SCRIPT; see corebase/batch.h.
#include <cstdlib>

#include "corebase/batch.h"

int main(int count, char** arguments) {
    std::_Exit(count == 2 && CFI_run_script(arguments[1]) ? EXIT_SUCCESS : EXIT_FAILURE);
}
