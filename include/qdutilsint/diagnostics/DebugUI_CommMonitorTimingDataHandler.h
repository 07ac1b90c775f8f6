// Reports each event that took more than a second: how many calls it made to the data management, and where its time
// went. vaultlink/timing.h measures.
#pragma once
#include "qdutilsint/export.h"

namespace QDS::DebugUI {

class QDUTILSINT_EXPORT CommMonitorTimingDataHandler {
public:
    virtual ~CommMonitorTimingDataHandler() = default;
    CommMonitorTimingDataHandler(const CommMonitorTimingDataHandler&) = default;
    CommMonitorTimingDataHandler& operator=(const CommMonitorTimingDataHandler&) = default;
    static CommMonitorTimingDataHandler* GetInstance();

    void SetTimingVariables(int displayTiming, int displayCalls);  // which of the two reports are printed
    int IsDisplayCallsDataSet() const { return m_displayCallsData; }
    int IsDisplayTimingDataSet() const { return m_displayTimingData; }

    void InitTimingAndAddEventCallbacks() const;
    void TerminateTimingAndRemoveEventCallbacks(bool terminate) const;  // false leaves timing and logging as they are
    void EnableLoggingInListingWindowOnly(bool on) const;

private:
    CommMonitorTimingDataHandler() = default;

    int m_displayCallsData = 0, m_displayTimingData = 0;
    static CommMonitorTimingDataHandler* m_commMonitor;
};

}  // namespace QDS::DebugUI
