// Takes the user's picks for one step of the Coordinate System dialog: points and vectors through their constructors.
#pragma once
#include "application/csys/steps.h"
#include "qdutilsint/point/ui_point.h"

class CsysPicker {
public:
    struct Client {
        std::function<void(tag_t)> point, vector;
        std::function<void(SEL_selected_object_s)> picked;
        std::function<void(tag_t)> unpicked;
    };
    CsysPicker(UI_XFORM_frame_s& frame, int scope, Client client);
    CsysPicker(const CsysPicker&) = delete;
    ~CsysPicker();

    void add_point_menu(MT_items& items);  // before the dialog opens

    // In place of the former step. The prompt is for a point or a vector. What is picked already can be unpicked.
    void begin(DLG_cb_data_s* dialog, const CsysStep& step, const std::string& prompt,
               const std::vector<tag_t>& picked);
    void end();

    // The constructors' own dialogs. None when they are cancelled.
    tag_t ask_point(const std::string& prompt) const;
    tag_t ask_vector(const std::string& prompt) const;

private:
    void take_point(tag_t point);
    void begin_objects(DLG_cb_data_s* dialog, const CsysStep& step, const std::vector<tag_t>& picked);
    void enable_kinds(const CsysStep& step, SEL_filter_s* filter) const;
    int filter(const CsysStep& step, SEL_selected_object_s* object) const;
    void take_gesture();

    UI_XFORM_frame_s& m_frame;
    const SEL_pushed_scope m_scope;
    const Client m_client;
    UI_POINT_frame_s* m_points = nullptr;
    UI_DIRR_frame_s* m_vectors = nullptr;
    QDUI_selection_s* m_objects = nullptr;
    std::optional<CsysStep::Kind> m_active;
};
