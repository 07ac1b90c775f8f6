#include "corebase/installation.h"

#include <map>

#include "corebase/text.h"

SYS_version_s& SYS_ask_version() {
    static SYS_version_s version{.product = "Orvane",
                                 .channel = "Development",
                                 .release = ORVANE_RELEASE,
                                 .build = ORVANE_BUILD,
                                 .part_file_release = 1,
                                 .copyright = {"Copyright Quadrel Solutions.", "All rights reserved."}};
    return version;
}

std::string SYS_ask_build_display_name() {
    const SYS_version_s& version = SYS_ask_version();
    return QDS::UString::format("%s %d, build %d", version.product, version.release, version.build).to_locale();
}

std::string SYS_ask_log_file() { return "none (the log is kept in memory)"; }

static std::map<std::string, std::vector<std::string>> manifest;
void SYS_add_manifest_string(const std::string& entry, const std::string& value) { manifest[entry].push_back(value); }
std::vector<std::string> SYS_ask_manifest_strings(const std::string& entry) { return manifest[entry]; }
