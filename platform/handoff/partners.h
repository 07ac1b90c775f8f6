// What option handlers expect of other libraries. Those with a name here are found through corebase/libraries.h.
#pragma once
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "corebase/text.h"

constexpr char INTEROP_link_library[] = "libpllink", INTEROP_startup_library[] = "libappstartup",
               INTEROP_mould_library[] = "libmoulddesign";

namespace QDS::PLLink {

using Parameters = std::vector<std::pair<UString, UString>>;  // names and values
using Segments = std::map<UString, Parameters>;               // by their names, in capitals

constexpr int error_with_own_message = 4540011;

class ILink {
public:
    virtual ~ILink() = default;
    virtual void Resolve() = 0;  // raises its errors
    virtual Segments GetSegments() const = 0;
    virtual UString GetUri() const = 0;
    virtual bool HasChangedModel() const = 0;
    virtual UString GetErrorMessage() const = 0;
};

class ILinkFactory {
public:
    virtual std::unique_ptr<ILink> CreateLink(const UString& address) = 0;

protected:
    ~ILinkFactory() = default;
};

}  // namespace QDS::PLLink

namespace QDS::System {

// The manufacturing library's, through corebase/interfaces.h.
class Cutworkint {
public:
    virtual void* OnForeignPartReason(int reason, void* data, void* client) = 0;

protected:
    ~Cutworkint() = default;
};

}  // namespace QDS::System
