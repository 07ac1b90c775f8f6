// Blocks for the dialogs of manufacturing, where a value is an operation's own or inherited from its parent.
#pragma once
#include "qdutilsint/blocks/block.h"

struct BLK_CamPulldown : BLK_type<BLK_CamPulldown> {  // the lock; reports MT_CHANGED
    static constexpr const char* name = "CamPulldown";
    using Value = bool;  // local, not inherited
    static constexpr Id<BLK_text> tooltip{1};
};

// ---- A number behind a lock: it can be changed while it is local ----
template <class Type, class Number> struct BLK_CamNumber : BLK_type<Type> {
    using Value = Number;
    enum { lock_item };  // a callback's inner_item
    static constexpr BLK_id<Type, BLK_text> label{0}, bitmap{2};
};

struct BLK_CamDouble : BLK_CamNumber<BLK_CamDouble, double> {
    static constexpr const char* name = "CamDouble";
    static constexpr Id<double> initial_value{3};
};

struct BLK_CamInteger : BLK_CamNumber<BLK_CamInteger, int> {
    static constexpr const char* name = "CamInteger";
    static constexpr Id<int> initial_value{4};
};

struct BLK_CamFeed : BLK_CamNumber<BLK_CamFeed, double> {
    static constexpr const char* name = "CamFeed";
    enum Unit : int { none, per_minute, per_revolution };
    static constexpr Id<double> initial_value{4};
    static constexpr Id<int> unit{5};  // follows the user's choice
};

struct BLK_CamToolDepDouble : BLK_CamNumber<BLK_CamToolDepDouble, double> {
    static constexpr const char* name = "CamToolDepDouble";
    enum Unit : int { distance, percent_of_tool };
    static constexpr Id<double> initial_value{4};
    static constexpr Id<int> unit{5};  // follows the user's choice
};

struct BLK_CamPreview : BLK_type<BLK_CamPreview> {
    static constexpr const char* name = "CamPreview";
    static constexpr Id<bool> dynamic_preview{4};
};

// ---- The choice of a parent, with buttons that the owner sees to ----
template <class Type> struct BLK_CamEdit : BLK_type<Type> {
    enum { edit_item, new_item, parent_item };  // a callback's inner_item
};
struct BLK_CamEditGeometry : BLK_CamEdit<BLK_CamEditGeometry> {
    static constexpr const char* name = "CamEditGeometry";
};
struct BLK_CamEditMethod : BLK_CamEdit<BLK_CamEditMethod> {
    static constexpr const char* name = "CamEditMethod";
};
struct BLK_CamEditProgram : BLK_CamEdit<BLK_CamEditProgram> {
    static constexpr const char* name = "CamEditProgram";
};
struct BLK_CamEditTool : BLK_CamEdit<BLK_CamEditTool> {
    static constexpr const char* name = "CamEditTool";
};
