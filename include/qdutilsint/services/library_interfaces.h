// What other libraries can ask of this one without being linked to it:
//   if (auto* help = QDS::System::GetInterface<QDS::System::ILibQdutilsint>()) help->HELP_push_context("hole");
// Each operation is the function of its name.
#pragma once
#include <set>
#include <vector>

#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

// Pointers and references to these types are all that the signatures need, so the names are
// enough, and a client needs their full definitions only if it looks inside.
struct MOM_TCL;
// The underlying type is fixed here so that the enum can be passed by value without its
// enumerators. The full definition has to name int too, or a source that sees both won't compile.
enum AUTOMTIV_product_t : int;
namespace QDS {
class UICOMP;
namespace GatewayUI::Autocomplete {
enum DictionaryID : int;
}
}  // namespace QDS

namespace QDS::System {

// Callers reach these operations through the virtual table, whose slots follow the order of
// declaration. Inserting, removing or reordering a function therefore means rebuilding every
// library that uses the interface, as well as its implementation.
class QDUTILSINT_EXPORT ILibQdutilsint {
public:
    virtual void HELP_pop_context() = 0;
    virtual void HELP_push_context(const char* name) = 0;
    virtual void HELP_push_primary_context(const char* name) = 0;
    virtual void HELP_display_current_context() = 0;

    virtual tag_t GetInterpartParentOfLinkedEntity(UICOMP* block, tag_t target) = 0;
    virtual bool IsOutputOfPlexaOnFlyLCC(UICOMP* block, tag_t target) = 0;
    virtual tag_t GetInterpartParentFromLccOutput(UICOMP* block, tag_t output) = 0;
    virtual tag_t GetInterpartParentFromLinkFaceOutput(UICOMP* block, tag_t output) = 0;
    virtual tag_t GetInterpartParentFromLinkBodyOutput(UICOMP* block, tag_t output) = 0;
    // A set holds an output once, however often it is reached, and orders by tag rather than by
    // discovery.
    virtual void GetLinkFaceOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) = 0;
    virtual void GetLinkBodyOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) = 0;
    virtual void GetLCCOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) = 0;

    virtual void gt311s(int* list) = 0;  // highlights the objects of a kernel list
    virtual void gt310s(int* list) = 0;  // unhighlights them
    virtual bool AUTOMTIV_init_ui(AUTOMTIV_product_t product) = 0;

    virtual UString AskAttributeAlias(GatewayUI::Autocomplete::DictionaryID dictionary, UString title) = 0;
    virtual void KQTATSearchDictionary(const UString& text, const char* folder, std::vector<UString>& dictionaries) = 0;
    virtual void KQTATSearchUserDictionary(const UString& text, const char* folder, const UString& dictionary,
                                           std::vector<UString>& words) = 0;
    // Unlike the two searches above, this one has no vector to fill and returns nothing, so the
    // caller gets no matches back.
    virtual void KQTATSearchWXDictionary(const UString& text, const char* folder, const UString& object_type) = 0;

protected:
    // Protected and not virtual: deleting through an interface pointer doesn't compile, so callers
    // only borrow the object.
    ~ILibQdutilsint() = default;
};

}  // namespace QDS::System

namespace QDS::CamUI {

class QDUTILSINT_EXPORT IMOMTCL {
public:
    // The script behind this MOM_TCL can use MOM_display_message and MOM_output_to_listing_device
    // only after this call.
    virtual void MOM_TCL_add_ui_funcs_to_tcl(MOM_TCL* scripting) = 0;

protected:
    ~IMOMTCL() = default;
};

}  // namespace QDS::CamUI

// These two are there once they have been registered.
namespace QDS::Gateway {

// Shares its name with the interface in QDS::System but is unrelated to it by inheritance. Inside
// QDS::Gateway the bare name means this one, so qualify it when asking for the other.
class QDUTILSINT_EXPORT ILibQdutilsint {
public:
    // The array comes without its length, so the caller must make it large enough for every layer
    // flag.
    virtual int bui_Layer_ClassSelection(const char* cue, const char* title, bool offer_visible, bool* layers) = 0;
    virtual void UI_PREV_create_hires_model_view_previews(tag_t part, int width, int height, std::vector<tag_t>& views,
                                                          std::vector<UString>& names,
                                                          std::vector<UString>& images) = 0;

protected:
    ~ILibQdutilsint() = default;
};

class QDUTILSINT_EXPORT IMGW {  // graphics windows, by their numbers
public:
    virtual void MGW_process_focus_change(int window, bool gained) = 0;
    virtual int MGW_ask_top_zorder() = 0;
    virtual bool MGW_set_work_to_top_zorder(bool on) = 0;
    virtual void MGW_close(int window, int mode, bool flag) = 0;
    virtual void MGW_close_via_macro(int window, int mode) = 0;
    virtual void MGW_activate_window(int window) = 0;
    virtual bool LAYUI_ask_float(int window) = 0;
    virtual void MGW_undisplay_all_layouts_for_part(tag_t part) = 0;
    // A plain function pointer can't carry captures, so whatever the operation needs travels in
    // data, which it receives after the window's number.
    virtual int MGW_do_operation_in_window(int window, int (*operation)(int window, void* data), void* data) = 0;

protected:
    ~IMGW() = default;
};

// Returns nothing, so success shows only when the interface is asked for afterwards.
QDUTILSINT_EXPORT void RegisterLibQdutilsintImpl();
QDUTILSINT_EXPORT void RegisterMGWImpl();

}  // namespace QDS::Gateway
