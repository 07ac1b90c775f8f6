/*
 * Registers the interface for nodes with manual tags and gives its methods bodies that raise an
 * abstract method error. A node class that offers the interface therefore has to override each
 * method that may be called on it.
 */
#include "qdutilsint/nav/GatewayUI_INodeManualTagCapable.h"

namespace QDS::GatewayUI {

static const OM::Interface<INodeManualTagCapable> interface { "QDS::GatewayUI::INodeManualTagCapable" };

// As a default argument the line is taken where the function is called, so the error names the
// method's own line. Since it never returns, methods with a result need no return statement.
[[noreturn]] static void raise_abstract(const INodeManualTagCapable* node, const std::string& method,
                                        int line = std::source_location::current().line()) {
    OM_raise_abstract_method(node->GetBaseOMObject(), ("INodeManualTagCapable::" + method).c_str(),
                             "GatewayUI_INodeManualTagCapable_SchemaRegistrant", line);
}

INodeManualTagCapable::ManualTagStatus INodeManualTagCapable::GetManualVisualTagStatus() const {
    raise_abstract(this, __func__);
}
void INodeManualTagCapable::SetManualVisualTagStatus(ManualTagStatus) { raise_abstract(this, __func__); }
void INodeManualTagCapable::SetObjectsForVisualTag(const std::vector<tag_t>&) { raise_abstract(this, __func__); }
void INodeManualTagCapable::GetObjectsForVisualTag(std::vector<tag_t>&) { raise_abstract(this, __func__); }
bool INodeManualTagCapable::AllowBitmapSelection() const { raise_abstract(this, __func__); }
bool INodeManualTagCapable::AllowSelectAllInAssembly() const { raise_abstract(this, __func__); }
int INodeManualTagCapable::InvokeBitmapDialog(UString&) { raise_abstract(this, __func__); }

}  // namespace QDS::GatewayUI
