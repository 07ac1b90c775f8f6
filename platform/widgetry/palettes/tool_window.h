// Who may use the tabs of the tool windows. Without a client, everybody may use them all.
#pragma once
#include <string>

#include "corebase/listeners.h"

namespace QDS::UITools::Services::ToolWindow {

class IAccessClient {
public:
    virtual ~IAccessClient() = default;
    virtual bool IsAccessible(const std::string& address) = 0;
};

class IAccessObserver {
public:
    virtual void OnAccessChanged(IAccessClient* client) = 0;

protected:
    ~IAccessObserver() = default;
};

class AccessController {
public:
    static AccessController* GetInstance();
    IAccessClient* GetClient() const { return m_client; }
    void SetClient(IAccessClient* client) {  // null: none any more
        m_client = client;
        m_observers.for_each([&](IAccessObserver* observer) { observer->OnAccessChanged(client); });
    }
    void RegisterObserver(IAccessObserver* observer) { m_observers.add(observer); }
    void UnregisterObserver(const IAccessObserver* observer) {
        m_observers.remove_if([&](const IAccessObserver* registered) { return registered == observer; });
    }

private:
    IAccessClient* m_client = nullptr;
    Listeners<IAccessObserver*> m_observers;
};

}  // namespace QDS::UITools::Services::ToolWindow
