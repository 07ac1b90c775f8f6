// The kernel that is linked, for reports.
#pragma once

namespace Zelt {

struct Version {
    int major, minor, build;
};
Version version();

int threads();  // that share one operation

}  // namespace Zelt
