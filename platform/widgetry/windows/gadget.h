// Gadgets: small tools that other libraries bring, and that the user or a caller switches on.
#pragma once
#include <string>

#include "corebase/om.h"
#include "corebase/text.h"

class MT_gadget {
public:
    virtual ~MT_gadget() = default;
    virtual bool Activate(bool silently) = 0;  // false: it stays inactive
    virtual void Deactivate() = 0;
};

// That of product templates.
constexpr char MWK_GADGET[] = "MWK_GADGET";
class MT_template_gadget : public MT_gadget {
public:
    virtual bool Show(tag_t object, const QDS::UString& first, const QDS::UString& second, const QDS::UString& third,
                      void* data, int number) = 0;
    virtual void Update(tag_t object, const QDS::UString& text) = 0;
    virtual void Hide() = 0;
};

void MT_register_gadget(const std::string& id, MT_gadget* gadget);  // it stays the caller's, and begins inactive
void MT_unregister_gadget(const std::string& id);
bool MT_is_gadget_registered(const std::string& id);
bool MT_is_gadget_active(const std::string& id);
bool MT_activate_gadget_silently(const std::string& id, bool silently);
MT_gadget* MT_find_gadget_by_id(const std::string& id);  // null unless it is active

void MT_create_gadget_customize_dialog(bool changeable);  // a toggle for each
