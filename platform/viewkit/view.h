// Views as a part keeps them: how each looks at the model, and what it shows of it. Turning and zooming are saved with
// the part, but don't modify it and are not undone; all else is an ordinary change.
#pragma once
#include <array>

#include "modelstore/displayable.h"
#include "viewkit/dss_view.h"

enum VIEW_type_e {
    VIEW_section = 0,
    VIEW_imported = 2,
    VIEW_member = 3,      // a drawing's base view
    VIEW_orthogonal = 4,  // projected from its parent
    VIEW_auxiliary = 5,
    VIEW_detail = 6,
    VIEW_modeling = 7,
    VIEW_sheet = 10,
    VIEW_drafting = 14  // has only what is drawn in it
};
constexpr bool VIEW_is_member_type(int type) {
    return (type >= VIEW_section && type <= VIEW_detail) || type == VIEW_drafting;
}
enum VIEW_display_mode_e {  // higher ones are shaded too
    VIEW_wireframe = 0,
    VIEW_partly_shaded = 1,
    VIEW_shaded = 2,
    VIEW_face_analysis = 3  // only faces under analysis are shaded, each place in the colour of its slope
};

struct DSS_perspective_t {  // kept for those who ask; pictures are parallel
    int flags = 0;
    std::array<double, 4> values{};
    void fields(auto& archive) { archive(flags, values); }
};

// What views and layouts have in common. The standard ones are made when they are first asked for, which is no change.
class VIEW_member_of_display : public QDS::RM_object {
public:
    std::string GetUserObjectName() const override { return name; }
    bool IsStandard() const { return m_standard; }
    void Init(tag_t part, const std::string& its_name);
    void MakeStandard();  // once it is filled in

    QDS::OM::String name{1, "name"};
    QDS::OM::Value<bool> persistent{2, "persistent", true};  // else it is not saved, and modifies nothing

private:
    void on_modified() override;
    bool outlives_undo() override { return m_standard && GetPart(); }
    bool is_kept_for_itself() const override { return persistent; }

    QDS::OM::Value<bool> m_standard{3, "standard"};
};

std::string VIEW_make_unique_name(const std::string& name, char separator,
                                  const std::vector<const VIEW_member_of_display*>& others);

class VIEW_view final : public VIEW_member_of_display {
public:
    RM_kind_s GetEntityKind() const override { return {RM_view, type == VIEW_sheet ? VIEW_sheet : 0}; }
    const DSS_view_s& GetSight() const { return m_sight->as; }
    void SetSight(const DSS_view_s& as);
    VIEW_framing_e GetFraming() const { return m_sight->framing; }
    void Adjust(const DSS_view_s& as, VIEW_framing_e framing);  // by the program: the part's file lacks nothing new

    QDS::OM::Value<int> type{10, "type", VIEW_modeling};
    QDS::OM::Value<int> display_mode{11, "display_mode", VIEW_shaded};
    QDS::OM::Value<DSS_perspective_t> perspective{12, "perspective"};
    QDS::OM::Value<std::array<double, 4>> clip{13, "clip"};     // least and most x, then y: of a sheet its paper
    QDS::OM::Array<int> hidden_layers{14, "hidden_layers"};     // beside those that the part hides
    QDS::OM::Value<bool> has_own_layers{18, "has_own_layers"};  // then what its part hides doesn't count
    QDS::OM::Ref<VIEW_member_of_display> parent{19, "parent"};  // the member that this one was made from
    // Bodies, curves, points and datums of the part or of its components, and whole components.
    QDS::OM::LinkSet<Object> shown{15, "shown"};  // when there are any, it shows only these
    QDS::OM::LinkSet<Object> erased{16, "erased"};

private:
    void loaded() override;

    struct Sight {
        mutable DSS_view_s as;  // so that it can change behind the log's back
        mutable VIEW_framing_e framing = VIEW_untouched;
        void fields(auto& archive) { archive(as.axes, as.centre, as.scale, as.on_drawing, as.place, framing); }
    };
    void NoteLacking(bool is_lacking);
    QDS::OM::Value<Sight> m_sight{17, "sight"};
    DSS_view_s m_in_file;  // where the part's file lacks the present one
};

// A name that the part has already gets "#1", "#2".
tag_t VIEW_create(tag_t part, const std::string& name, const DSS_view_s& sight, VIEW_type_e type = VIEW_modeling,
                  bool persistent = true);
tag_t VIEW_copy_view(tag_t view, bool persistent = false);  // in no layout; it shows the same
std::string VIEW_increment_view_name(tag_t part, const std::string& name, char separator = '#');
tag_t ES_find_existing_view(tag_t part, const std::string& name);

// The oldest first: the standard ones ("Top", "Isometric"…), the one that the user works in ("Work"), then others.
std::vector<tag_t> VIEW_ask_modeling_views_in_part(tag_t part);
bool VIEW_is_canned(tag_t view);  // a standard one, which nobody deletes
int VIEW_ask_type(tag_t view);    // -1 for what is no view
inline bool VIEW_is_modeling_type(tag_t view) { return VIEW_ask_type(view) == VIEW_modeling; }
inline bool VIEW_is_drafting_member(tag_t view) { return VIEW_is_member_type(VIEW_ask_type(view)); }
