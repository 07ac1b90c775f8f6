// For components that open what a link names: they add a function to the open-link reason's callback list.
#pragma once
#include "handoff/partners.h"
#include "qdutilsint/export.h"

namespace QDS::PLLink {

// What those functions get a pointer to.
class QDUTILSINT_EXPORT LinkCallbackData {
public:
    LinkCallbackData(UString address, Segments segments);
    UString GetUri() const { return m_address; }
    Segments GetSegments() const { return m_segments; }
    Parameters GetSegment(const UString& name);  // in any case; one that is missing is added, empty

private:
    UString m_address;
    Segments m_segments;
};

class QDUTILSINT_EXPORT LinkCallbackReasons {
public:
    static LinkCallbackReasons& GetInstance();
    int GetOpenLinkCallbackReason() const { return m_open_link; }

private:
    LinkCallbackReasons();
    int m_open_link;
};

}  // namespace QDS::PLLink
