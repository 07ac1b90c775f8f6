// Analysis objects: they show what curves and faces do, and follow them. One class serves every kind; the kinds differ
// in their settings (shapeops/ao_settings.h, shapeops/deviation.h) and in what they draw (shapeops/ao_draw.h).
//
//   AO* analysis = AO::Create({face}, CSAO_PARM_s{.number = 11});  // in the face's part, on the work layer
//   auto parms = analysis->GetParms<CSAO_PARM_s>();
//   parms.shows_peaks = true;
//   analysis->SetParms(parms);  // the next picture shows it
//
// Nothing else has to be told of a change, to the model neither: who asks for the figure gets the one that holds now.
// An analysis goes with its last target, and with its ground. While the user has that or all targets suppressed, it
// sleeps. Where they are gone from the model it shows nothing, and can be given others.
#pragma once
#include "modelstore/exp.h"
#include "modelstore/figure.h"
#include "shapeops/ao_move.h"
#include "spacework/csystem.h"

const char* AO_ask_kind_name(int subtype);  // "Section Analysis"; templates call it so, too

namespace QDS {

class AO final : public RM_drawn {
public:
    // Of curves, edges, faces and other entities of one part; occurrences stand for their prototypes. Null without any.
    template <class Parms> static AO* Create(const std::vector<tag_t>& targets, const Parms& parms) {
        AO* made = Create(targets, Parms::kind, AO_store(parms));
        if (made) made->SetParms(parms);
        return made;
    }
    static AO* Create(const std::vector<tag_t>& targets, AO_kind_e kind, AO_values_t settings);

    AO_kind_e GetKind() const { return static_cast<AO_kind_e>(GetSubtype()); }
    const char* GetKindName() const override { return AO_ask_kind_name(GetSubtype()); }

    std::vector<RM_entity*> GetTargets() const;  // the sleeping too
    // False, with nothing changed, as in Create. Without any it sleeps.
    bool SetTargets(const std::vector<tag_t>& targets);
    // What places the analysis: the curves that sections stand across; what targets are compared with.
    std::vector<RM_entity*> GetGuides() const;
    bool SetGuides(const std::vector<tag_t>& guides);  // none are fine; else as SetTargets

    // The record has to be that of the object's kind. Its places are those to which the ground has taken them.
    template <class Parms> Parms GetParms() const { return ask_moved<Parms>(); }
    template <class Parms> void SetParms(const Parms& parms) { keep(parms); }
    const AO_values_t& GetSettings() const { return m_settings; }
    void SetSettings(AO_values_t settings);

    // The flat face or plane on which the user has put the settings' plane, or at a distance from it. From then on that
    // moves and turns with it. None, or one of another part: the plane stands by itself.
    const RM_entity* GetGround() const { return m_ground; }
    template <class Parms> void SetParms(const Parms& parms, tag_t ground) {
        const bool is_other = ground != OM_ask_object_tag(m_ground);
        if (is_other) m_ground = nullptr;
        SetParms(parms);
        if (is_other) stand_on(ground);
    }

    const RM_figure_s& GetFigure() const override;
    bool IsAsleep() const override;
    std::ptrdiff_t CountGone() const;  // of what it is of, and of what places it
    void ForgetGone();                 // the rest is all of it then; without a rest it waits for what the user picks
    bool IsIncomplete() const { return CountGone() != 0; }

private:
    bool shows_nothing() const;
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;
    void cascade_destroy() override;
    void loaded() override;

    template <class Parms> Parms ask_moved() const {
        auto parms = AO_restore<Parms>(m_settings);
        if (const auto way = ask_way_of_ground()) AO_move(&parms, *way);
        return parms;
    }
    template <class Parms> void keep(const Parms& parms) {
        AO_values_t settings = AO_store(parms);
        if (settings != AO_store(GetParms<Parms>())) SetSettings(std::move(settings));
    }
    void stand_on(tag_t ground);
    std::optional<Math::Transform> ask_way_of_ground() const;  // since the settings were made

    OM::RefArray<RM_entity> m_targets{20, "targets"}, m_guides{21, "guides"};
    OM::Value<AO_values_t> m_settings{22, "settings"};
    OM::RefArray<EXP_generic> m_iso_angles{23, "iso_angles"};  // the first and the last, or none
    OM::Ref<RM_entity> m_ground{24, "ground"};
    OM::Value<PLANE_value_s> m_ground_plane{25, "ground_plane"};  // when the settings were made

    struct Drawn;  // the figure, and all that it was made from
    mutable std::shared_ptr<const Drawn> m_drawn;
};

// It sleeps, though the user hasn't suppressed it: a supplier's next file may have other faces.
bool AO_is_gone(const RM_entity* entity);

// The first and the last of the angles that highlight lines have are expressions of the part. The others follow them.
template <> HPAO_PARM_s AO::GetParms() const;
template <> void AO::SetParms(const HPAO_PARM_s& parms);
bool AO_is_angle(const std::string& formula);  // in the work part

// ---- Conversions between the kinds of sections. The former object stays; null where there is none. ----
class MSAOFactory {
public:
    static AO* from_struct(const std::vector<tag_t>& targets, const MSAO_PARM_s& parms);
    static AO* from_ssao(const AO* old_section);  // the sections and the density, as near as a grid has them
};

}  // namespace QDS

namespace QDS::ModlAO {

// Null for a grid that this kind can't have: of lines or circles, across a curve, with more than one count, or with a
// count and an interval. Planes that go by number are spread over the targets again, wherever the grid had its anchor.
AO* CreateSectionAOFromMSAO(const AO* grid);
std::vector<tag_t> AskChildrenAOsOfObject(tag_t object);  // the analyses of it, the oldest first

// What is shown or hidden for it: the bodies and curves that it is of, and what places it.
std::vector<tag_t> GetParentsToShowHide(tag_t analysis);

}  // namespace QDS::ModlAO

std::vector<QDS::AO*> AO_ask_analyses_of_part(tag_t part);

// ---- Curves ----
bool IsInputValidForCAAO(tag_t object);                     // a curve or an edge that bends, or an analysis of some
tag_t IsCurveHasOldCaao(tag_t curve, bool is_only_target);  // the first analysis of its curvature, or none
std::vector<tag_t> AskCrvsFromFeature(tag_t feature);       // that it has made

// ---- Sections ----
// How those of the older kind are spread, from its position on in both directions: along the plane's normal, about the
// axis in degrees, or along the profile.
struct SSAO_spread_s {
    double low = 0, high = 0;  // where the targets are; the same where nothing is cut
    double step = 0;           // 0: there is room for one section only
};
SSAO_spread_s SSAO_ask_spread(const QDS::AO& old_section);
bool AO_is_profile(const std::vector<tag_t>& curves);  // they form one chain, so that sections can stand across it
std::vector<tag_t> AO_create_section_curves(const QDS::AO& analysis);  // that stand by themselves, on the work layer
struct MSAO_size_s {
    double width = 0, height = 0;
    double lower[3] = {}, upper[3] = {};  // of the targets along X, Y and Z of the plane, in the part's space
};
// The plane through the middle of the targets, across their shortest extent; for parallel planes with the axes of the
// part. The plane stays where there is no size.
MSAO_size_s MSAO_calc_plane_n_size(bool is_parallel, const std::vector<tag_t>& targets, MSAO_PARM_s::Plane* plane);

// ---- Highlight lines ----
std::vector<double> AO_spread(int count, double middle, double step);
// At some distance from the targets, along the plane's normal, and spread as far as these reach.
void AO_put_lights_above(const std::vector<tag_t>& targets, HPAO_PARM_s* parms);
