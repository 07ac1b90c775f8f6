// Curves and surfaces as they are shown while the user edits them. Their geometry is in the displayed part.
#pragma once
#include <array>
#include <map>
#include <optional>

#include "corebase/om.h"
#include "zelt/mesh.h"

struct SURF {
    QDS::Zelt::Shape face{};
    int closed[2] = {};  // 1: it is, in u or in v
};

class ANIM_OBJ_animation {  // the application data of its display object
public:
    enum { facets = 1 };                                    // a representation; with 0, the facet flag decides
    using Parameters = std::vector<std::array<double, 2>>;  // places on the surface, from 0 to 1 in u and v

    virtual ~ANIM_OBJ_animation() = default;
    virtual SURF GetGeometry() const { return {}; }
    virtual QDS::Zelt::Shape GetCurve() const { return {}; }
    virtual int GetColour() const { return 0; }
    virtual tag_t GetFace() const { return NULL_TAG; }  // that it stands in for
    virtual const QDS::Zelt::Facets* GetFacets() const { return nullptr; }
    virtual bool IsShaded(tag_t /*view*/) const { return false; }  // in a partly shaded view
    virtual bool IsInAnalysis() const { return false; }
    virtual int GetNormalSense() const { return 1; }  // negative: reversed
    virtual int GetGridType() const { return 2; }
    virtual bool ShowsGridLines() const { return true; }  // else only its boundary
    virtual bool ShowsPoles() const { return false; }
    virtual int GetRepresentation() const { return 0; }
    virtual int GetFacetFlag() const { return 0; }
    virtual bool ShowsKnotLines() const { return false; }
    virtual std::optional<int> GetTranslucency() const { return {}; }         // in percent
    virtual std::vector<Parameters> GetParameterLines() const { return {}; }  // the boundary of a trimmed face
};

struct ANIM_OBJ_material_s {
    enum Transparency { opaque, glassy, clear } transparency = opaque;
    bool has_texture = false;
};

struct ANIM_OBJ_settings_s {  // of the session
    bool trimmed = false;     // knot lines end where their face does
    int analysis_grid_type = 2;
    std::optional<int> polyline_colour{}, pole_colour{};  // none: the animation's
    int polyline_font = 1;
    int pole_marker = 0;                               // 0: none
    std::map<tag_t, ANIM_OBJ_material_s> materials{};  // of faces, for studio views
};
ANIM_OBJ_settings_s& ANIM_OBJ_settings();
