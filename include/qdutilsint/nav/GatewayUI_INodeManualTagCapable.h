// For nodes that the user can give a visual tag by hand. Every operation raises an error unless it is overridden.
#pragma once
#include "corebase/om_interface.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

namespace QDS::GatewayUI {

class QDUTILSINT_EXPORT INodeManualTagCapable : public OM::IBaseOMInterface {
public:
    enum ManualTagStatus : int;  // its values are the implementers'

    virtual ManualTagStatus GetManualVisualTagStatus() const;
    virtual void SetManualVisualTagStatus(ManualTagStatus status);
    virtual void SetObjectsForVisualTag(const std::vector<tag_t>& objects);
    virtual void GetObjectsForVisualTag(std::vector<tag_t>& objects);
    virtual bool AllowBitmapSelection() const;  // the user may choose the tag's bitmap
    virtual bool AllowSelectAllInAssembly() const;
    virtual int InvokeBitmapDialog(UString& bitmap);  // gives the name of the chosen one

protected:
    INodeManualTagCapable() = default;
    ~INodeManualTagCapable() override = default;
};

}  // namespace QDS::GatewayUI
