// What the files of this area share about views.
#pragma once
#include <array>

#include "corebase/callback_registration.h"
#include "corebase/raise_if.h"
#include "modelstore/part.h"
#include "scriptrec/view.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_view.h"
#include "viewkit/qd_reason.h"
#include "widgetry/session/interlocks.h"

inline bool is_display_ready(tag_t view_or_layout) {
    return !view_or_layout || QDS::Display::StateApi::IsDisplayReady(PART_ask_part_of_object(view_or_layout));
}
inline void fit_all_views() {
    for (const tag_t view : DSS_LYT_ask_views()) ERROR_raise_if(OrvaneOpen::View.Fit(view));
}

// Tells a manager, for as long as undo leaves it alive, of each view that is turned, fitted or zoomed.
template <class Manager> std::vector<CALLBACK_registration> listen_to_views(const Manager& manager) {
    const CALLBACK_fn_t tell = [](int reason, void* view, void* client) -> void* {
        if (auto* listener = TAG_ask<Manager>(static_cast<tag_t>(reinterpret_cast<std::uintptr_t>(client)));
            listener && view)
            listener->OnViewChanged(*static_cast<tag_t*>(view), reason == QD_REASON_ask_reason_number(QD_REASON_fit));
        return nullptr;
    };
    std::vector<CALLBACK_registration> callbacks;
    for (const int reason : {QD_REASON_transform, QD_REASON_fit, QD_REASON_zoom})
        callbacks.emplace_back(CALLBACK_add_function(QD_REASON_ask_reason_number(reason), tell,
                                                     reinterpret_cast<void*>(std::uintptr_t{manager.tag()})));
    return callbacks;
}
