/*
 * Logs the call and returns an empty pointer, so test it before use.
 */
#include "qdutilsint/csys/run.h"
#include "src/pending/pending.h"

std::unique_ptr<UI_XFORM_positioning> UI_XFORM__create_positioning(UI_XFORM_frame_s*, std::function<void()>) {
    return pending(nullptr);
}
