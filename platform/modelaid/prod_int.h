// Product interfaces: the geometry and the expressions that a part offers to others. They are saved and undone.
#pragma once
#include "modelstore/part.h"

// What a part makes of references to objects that are not in its interface; also the answer of the checks.
enum PROD_INT_response_t { PROD_INT_allowed = 0, PROD_INT_warn = 1, PROD_INT_not_allowed = 2 };
constexpr PROD_INT_response_t last_of(PROD_INT_response_t) { return PROD_INT_not_allowed; }

namespace QDS::ProdInt {

class InterfaceObject final : public PART_member {  // one entry; it goes with its object
public:
    static InterfaceObject* Create(PART_member* object, const std::string& name);
    std::string GetUserObjectName() const override;  // the object's, unless it has a name of its own
    tag_t GetObject() const { return OM_ask_object_tag(m_object); }
    bool IsGeometry() const;  // else an expression

private:
    void cascade_destroy() override;
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;
    OM::Ref<PART_member> m_object{1, "offered"};
    OM::String m_name{2, "name"};
};

}  // namespace QDS::ProdInt

// ---- The session ----
struct PROD_INT_session_s {
    bool enabled = true;
    bool bypass = false;     // the rules are not asked
    bool emphasis = false;   // a command wants interface geometry to stand out
    bool condensed = false;  // "Where Referenced" lists in short
};
PROD_INT_session_s& PROD_INT_session();
inline bool PROD_INT_is_prod_int_enabled() { return PROD_INT_session().enabled; }
inline bool PROD_INT_get_prod_int_rule_bypass_flag() { return PROD_INT_session().bypass; }
inline void PROD_INT_do_display_emphasis_on() { PROD_INT_session().emphasis = true; }
inline void PROD_INT_do_display_emphasis_off() { PROD_INT_session().emphasis = false; }

// ---- A part's interface. An occurrence goes by its prototype. ----
bool PROD_INT_can_be_product_interface(tag_t object);  // geometry, a feature, a group or an expression
// Answers its entry, which it may have already; none for what can't have one. Deleting the entry takes it out again.
tag_t PROD_INT_add(tag_t object, const std::string& name = "");
void PROD_INT_set_rule(tag_t part, PROD_INT_response_t rule);
PROD_INT_response_t PROD_INT_ask_rule(tag_t part);

tag_t PROD_INT_get_product_interface_set_of_part(tag_t part);  // none for a part that never had an entry or a rule
std::vector<tag_t> PROD_INT_ask_interface_orvane_tags_of_part(tag_t part);  // the objects, the oldest entry first
tag_t PROD_INT_get_product_interface_of_tag(tag_t object);                  // its entry, or none
tag_t PROD_INT_ask_orvane_tag(tag_t entry);                                 // the way back
inline std::string PROD_INT_ask_tag_name(tag_t entry) { return OM_ask_user_name(entry); }

// ---- Rules. What is offered offers its pieces too: a body its faces and edges, a feature what it has made. ----
PROD_INT_response_t PROD_INT_check_tag_rule_violation(tag_t object);
PROD_INT_response_t PROD_INT_check_for_geometry_rule_violation(int count, const tag_t* objects);  // the worst
bool PROD_INT_is_prod_int_selectable(tag_t part, tag_t object);  // false only where that part refuses it outright

// ---- Who uses it ----
std::vector<tag_t> PROD_INT_ask_users(tag_t object);  // in other loaded parts; the object may be an entry
inline bool PROD_INT_is_referenced(tag_t object) { return !PROD_INT_ask_users(object).empty(); }
bool PROD_INT_IsProdIntReferencedInGivenPart(tag_t entry, tag_t part);
