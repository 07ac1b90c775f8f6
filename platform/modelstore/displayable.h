// What has an entity type, and what can be shown: on a layer, in a colour, font and width, under a name.
#pragma once
#include "modelstore/attr.h"
#include "modelstore/entity_types.h"
#include "modelstore/part.h"

struct RM_kind_s {
    int type = RM_no_type, subtype = 0;
};
enum RM_font_e { RM_solid_font = 1, RM_dashed_font, RM_phantom_font, RM_centerline_font, RM_dotted_font };
enum RM_width_e { RM_thinnest = 5, RM_normal_width = 7, RM_thickest = 13 };  // 0 to 2 are those of old parts
constexpr int RM_inherited = -1;  // to set: a face then looks like its body, another object like all of its type

namespace QDS {

class RM_object : public PART_member, public Attr::Owner {
public:
    virtual RM_kind_s GetEntityKind() const = 0;
};

class DisplayableObject : public RM_object {
public:
    int GetType() const { return GetEntityKind().type; }
    int GetSubtype() const { return GetEntityKind().subtype; }
    // What it is a piece of, as a face is of its body. It looks like that, wherever it wasn't given a look of its own.
    virtual DisplayableObject* GetWhole() const { return nullptr; }
    virtual bool IsAsleep() const { return false; }    // out of the model for now, and to come back with its tag
    virtual bool IsInternal() const { return false; }  // only there for others to stand on: in no list, never shown
    bool IsListed() const;  // neither of these, nor a face or an edge that is only there as its pieces
    // The divided face or edge of which it is a piece, if there is one. A piece has its look, name and attributes until
    // it is given its own.
    DisplayableObject* GetDivided() const;
    DisplayableObject* GetLookedLike() const;  // that, else its whole

    int GetLayer() const;
    int GetColor() const;      // an index of the palette
    bool HasOwnColor() const;  // itself, or what it is a piece of
    int GetFont() const;
    int GetWidth() const;
    int GetTranslucency() const;         // from 0, opaque, to 100
    const std::string& GetName() const;  // the one that the user gave it; mostly empty
    bool IsBlanked() const;              // itself, or its whole
    bool IsVisible() const;              // awake, not blanked, and on a layer that can be seen
    bool IsSelectable() const;           // visible, on a layer that allows picks
    bool IsCustomized() const;           // the user gave it a look, a name or attributes

    void SetLayer(int layer) { change(m_layer, layer); }
    void SetColor(int color) { change(m_color, color); }
    void SetFont(int font) { change(m_font, font); }
    void SetWidth(int width) { change(m_width, width); }
    void SetTranslucency(int percent) { change(m_translucency, percent); }
    void SetName(const std::string& name);
    void SetBlanked(bool blanked);

protected:
    void InitDisplayable(PART_part* part);  // in place of SetPart: puts a new object on the part's work layer

private:
    using Setting = OM::Value<int>;
    int look(Setting DisplayableObject::* setting, int otherwise) const;
    void change(Setting& setting, int value);

    Setting m_layer{80, "layer", RM_inherited}, m_color{81, "color", RM_inherited}, m_font{82, "font", RM_inherited};
    Setting m_width{83, "width", RM_inherited}, m_translucency{84, "translucency", RM_inherited};
    OM::Value<bool> m_blanked{85, "blanked"};
    OM::String m_name{86, "user_name"};
};

}  // namespace QDS

std::vector<QDS::DisplayableObject*> RM_ask_displayable_objects(tag_t part);  // those awake, the oldest first

// ---- By tag. What isn't displayable answers 0 or false, and takes nothing. An occurrence goes by what it shows. ----
void RM_ask_entity_type_and_subtype(tag_t object, int* type, int* subtype);  // of features and expressions too
int RM_ask_entity_type(tag_t object);
int RM_ask_entity_subtype(tag_t object);
bool RM_is_valid_displayable_entity(tag_t object);
bool RM_ask_sleep_state(tag_t object);

int ES_ask_entity_layer(tag_t object);
int ES_ask_entity_color(tag_t object);
int ES_ask_line_font(tag_t object);
int ES_ask_line_width(tag_t object);
bool ES_is_blanked(tag_t object);
void ES_layer_move_entity(tag_t object, int layer);
void ES_write_color(tag_t object, int color);
const QDS::Attr::Owner* RM_ask_attributed(tag_t object);  // whose user attributes it has; null if it takes none
