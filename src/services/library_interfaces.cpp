#include "qdutilsint/services/library_interfaces.h"

#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "qdutilsint/autocomplete/dictionary.h"
#include "qdutilsint/autocomplete/test_hooks.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/layers/bui_layer.h"
#include "qdutilsint/links/link_manager.h"
#include "qdutilsint/modeling/wrap_geometry.h"
#include "qdutilsint/previews/ui_prev.h"
#include "qdutilsint/services/mom_tcl_ui_tclex.h"
#include "qdutilsint/windows/mgw.h"
#include "qdutilsint/windows/mgw_display.h"
#include "undoledger/ki.h"
#include "widgetry/gestures/gt.h"

static const QDS::System::L10N::LibraryRegistrant texts{"libqdutilsint"};

namespace {
template <class Interface, class Implementation> struct Registrant {
    Implementation object;
    QDS::System::LibraryCallbackRegistrant entry{typeid(Interface).name(), static_cast<Interface*>(&object)};
};
}  // namespace

namespace QDS::CamUI {

namespace {
struct MOMTCLImpl final : IMOMTCL {
    void MOM_TCL_add_ui_funcs_to_tcl(MOM_TCL* scripting) override { ::MOM_TCL_add_ui_funcs_to_tcl(scripting); }
};
}  // namespace
static Registrant<IMOMTCL, MOMTCLImpl> mom_tcl;

}  // namespace QDS::CamUI

namespace QDS::System {

namespace {
struct LibQdutilsintImpl final : ILibQdutilsint {
    void HELP_pop_context() override { ::HELP_pop_context(); }
    void HELP_push_context(const char* name) override { ::HELP_push_context(name); }
    void HELP_push_primary_context(const char* name) override { ::HELP_push_primary_context(name); }
    void HELP_display_current_context() override { ::HELP_display_current_context(); }

    tag_t GetInterpartParentOfLinkedEntity(UICOMP* block, tag_t target) override {
        return UI::Comp::GetInterpartParentOfLinkedEntity(block, target);
    }
    bool IsOutputOfPlexaOnFlyLCC(UICOMP* block, tag_t target) override {
        return UI::Comp::IsOutputOfPlexaOnFlyLCC(block, target);
    }
    tag_t GetInterpartParentFromLccOutput(UICOMP* block, tag_t output) override {
        return UI::Comp::GetInterpartParentFromLccOutput(block, output);
    }
    tag_t GetInterpartParentFromLinkFaceOutput(UICOMP* block, tag_t output) override {
        return UI::Comp::GetInterpartParentFromLinkFaceOutput(block, output);
    }
    tag_t GetInterpartParentFromLinkBodyOutput(UICOMP* block, tag_t output) override {
        return UI::Comp::GetInterpartParentFromLinkBodyOutput(block, output);
    }
    void GetLinkFaceOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) override {
        UI::Comp::GetLinkFaceOutputsFromParent(block, source, outputs);
    }
    void GetLinkBodyOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) override {
        UI::Comp::GetLinkBodyOutputsFromParent(block, source, outputs);
    }
    void GetLCCOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) override {
        UI::Comp::GetLCCOutputsFromParent(block, source, outputs);
    }

    void gt311s(int* list) override { ::gt311s(KI_gtinli(*list)); }
    void gt310s(int* list) override { ::gt310s(KI_gtinli(*list)); }
    bool AUTOMTIV_init_ui(AUTOMTIV_product_t product) override { return ::AUTOMTIV_init_ui(product); }

    UString AskAttributeAlias(GatewayUI::Autocomplete::DictionaryID dictionary, UString title) override {
        return GatewayUI::Autocomplete::AskAttributeAlias(dictionary, title);
    }
    void KQTATSearchDictionary(const UString& text, const char* folder, std::vector<UString>& dictionaries) override {
        GatewayUI::Autocomplete::KQTATSearchDictionary(text, folder, dictionaries);
    }
    void KQTATSearchUserDictionary(const UString& text, const char* folder, const UString& dictionary,
                                   std::vector<UString>& words) override {
        GatewayUI::Autocomplete::KQTATSearchUserDictionary(text, folder, dictionary, words);
    }
    void KQTATSearchWXDictionary(const UString& text, const char* folder, const UString& object_type) override {
        GatewayUI::Autocomplete::KQTATSearchWXDictionary(text, folder, object_type);
    }
};
}  // namespace
static Registrant<ILibQdutilsint, LibQdutilsintImpl> library;

}  // namespace QDS::System

namespace QDS::Gateway {

namespace {
struct LibQdutilsintImpl final : ILibQdutilsint {
    int bui_Layer_ClassSelection(const char* cue, const char* title, bool offer_visible, bool* layers) override {
        return ::bui_Layer_ClassSelection(cue, title, offer_visible, layers);
    }
    void UI_PREV_create_hires_model_view_previews(tag_t part, int width, int height, std::vector<tag_t>& views,
                                                  std::vector<UString>& names, std::vector<UString>& images) override {
        ::UI_PREV_create_hires_model_view_previews(part, width, height, views, names, images);
    }
};
}  // namespace
void RegisterLibQdutilsintImpl() { static Registrant<ILibQdutilsint, LibQdutilsintImpl> library; }

namespace {
struct MGWImpl final : IMGW {
    void MGW_process_focus_change(int window, bool gained) override { ::MGW_process_focus_change(window, gained); }
    int MGW_ask_top_zorder() override { return ::MGW_ask_top_zorder(); }
    bool MGW_set_work_to_top_zorder(bool on) override { return ::MGW_set_work_to_top_zorder(on); }
    void MGW_close(int window, int mode, bool flag) override { ::MGW_close(window, mode, flag); }
    void MGW_close_via_macro(int window, int mode) override { ::MGW_close_via_macro(window, mode); }
    void MGW_activate_window(int window) override { ::MGW_activate_window(window); }
    bool LAYUI_ask_float(int window) override { return ::LAYUI_ask_float(window); }
    void MGW_undisplay_all_layouts_for_part(tag_t part) override { ::MGW_undisplay_all_layouts_for_part(part); }
    int MGW_do_operation_in_window(int window, int (*operation)(int, void*), void* data) override {
        return ::MGW_do_operation_in_window(window, operation, data);
    }
};
}  // namespace
void RegisterMGWImpl() { static Registrant<IMGW, MGWImpl> windows; }

}  // namespace QDS::Gateway
