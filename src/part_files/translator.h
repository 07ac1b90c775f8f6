// Calls into the CATIA V4 translator's libraries.
#pragma once
#include <string>

#include "corebase/error.h"
#include "modelstore/part_foreign.h"
#include "qdutilsint/part_files/bui_part_foreign.h"

using TRANCAT_prep_t = int(const char* file, const char* progress_text, const char* progress_title, int operation);

// Hands the library's entry to `use`, and leaves the library loaded. An error unloads it and is raised again; a
// `failure` text then takes the place of the error's own, which goes to the log.
template <class Signature>
auto bui_Part__CallTranslator(PART_format library, const std::string& name, const char* failure, const auto& use) {
    constexpr const char* source = "bui_part_foreign";
    constexpr int not_loadable = 1020001;
    try {
        if (!PART_load_library(library)) ERROR_raise(TRANCAT_not_installed, source, __LINE__);
        const auto entry = PART_find_entry<Signature>(library, name);
        if (!entry)
            ERROR_raise(TRANCAT_no_entry, source, __LINE__,
                        "\n\nCannot find the symbol " + name + " in the translator library.\n\n");
        return use(entry);
    } catch (const QDS::Error::Exception& error) {
        PART_unload_library(library);
        if (failure) ERROR_lprintf("%s\n", error.what());
        const int code = error.GetCode() == not_loadable ? TRANCAT_not_installed : error.GetCode();
        ERROR_raise(code, source, __LINE__, failure ? failure : error.what());
    }
}
