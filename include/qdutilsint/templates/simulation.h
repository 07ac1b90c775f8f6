// Templates of the simulation library, which may not be installed: it adds its own to those that are found, and its
// parts to those that are copied with a template.
#pragma once
#include "qdutilsint/templates/nodes.h"

class KRU_clone;

namespace QDS::KHC {

constexpr char simulation_library[] = "libcaeconsumerutils";

struct ICaeConsumerUtils {
    virtual ~ICaeConsumerUtils() = default;
    // Of a part, below the node and from that order on; the listed classes are those that its template names.
    virtual void AddTemplates(tag_t work_part, tag_t part, unsigned parent, int order, bool flag,
                              const KHC_TE_parse_data_t& listed) = 0;
    virtual int TidyUp() = 0;  // when the nodes are gone, and none was its own; a KHC_TE_status_t

    // ---- Of its own nodes ----
    virtual void FillValue(KHC_TE_tree_data_t* /*attribute*/) {}
    virtual void LoadPart(KHC_TE_tree_data_t* /*node*/) {}  // the node's part, while its check is asked
    virtual void ReleasePart(KHC_TE_tree_data_t* /*node*/, bool) {}

    // ---- Preparing a copy, in this order ----
    virtual void StartDrawings(tag_t /*part*/, bool) {}  // for each part whose drawings are looked for
    virtual void TakeParts(const std::string& /*formula*/, tag_t /*part*/) {}  // the class's rule about its own parts
    virtual void AddParts(KRU_clone*) {}
    virtual void AddFurtherParts(KRU_clone*) {}
    virtual bool WantsCopyAtOnce() { return true; }  // asked where it opens the copies itself (KRU_clone::in_session)

    // ---- Once it is made ----
    virtual void TakeCopies(const std::string& /*template_file*/, KRU_clone*) {}  // unless it opened them itself
    virtual void StartAfterCopy() {}
    virtual void TakeWorkPart(tag_t) {}
    virtual void FinishOwnCopies() {}  // only if it did
    virtual void EndAfterCopy() {}
};

}  // namespace QDS::KHC
