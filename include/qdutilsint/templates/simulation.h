// Templates of the simulation library, which may not be installed: it adds its own to those that are found.
#pragma once
#include "qdutilsint/templates/nodes.h"

namespace QDS::KHC {

constexpr char simulation_library[] = "libcaeconsumerutils";

struct ICaeConsumerUtils {
    virtual ~ICaeConsumerUtils() = default;
    // Of a part, below the node and from that order on; the listed classes are those that its template names.
    virtual void AddTemplates(tag_t work_part, tag_t part, unsigned parent, int order, bool flag,
                              const KHC_TE_parse_data_t& listed) = 0;
    virtual int TidyUp() = 0;  // when the nodes are gone, and none was its own; a KHC_TE_status_t
};

}  // namespace QDS::KHC

QDS::KHC::ICaeConsumerUtils* KHC_TE__ask_cae_utils();  // null where it isn't installed
