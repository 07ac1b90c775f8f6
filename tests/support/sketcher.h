// A sketcher that does nothing, for tests of those who ask one. It is offered for as long as it lives, and overrides
// what the test is about.
#pragma once
#include "corebase/interfaces.h"
#include "planecurve/sketch_utils.h"

struct IdleSketcher : QDS::SketchUI::ISketchUtils {
    tag_t AskActiveSketch() override { return NULL_TAG; }
    int AskSketchType(tag_t) override { return 0; }
    bool IsDraftingSketch(tag_t) override { return false; }
    void ActivateSketch(tag_t, bool) override {}
    int DeactivateSketch(tag_t) override { return 0; }
    bool IsEditingDefiningSection() override { return false; }
    void EndCommand(const char*, int) override {}

private:
    const QDS::System::LibraryCallbackRegistrant m_offered{typeid(ISketchUtils).name(),
                                                           static_cast<ISketchUtils*>(this)};
};
