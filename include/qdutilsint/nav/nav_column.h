// A column of a navigator's tree.
#pragma once
#include <optional>
#include <string>

#include "corebase/om.h"
#include "qdutilsint/export.h"

namespace QDS {

class QDUTILSINT_EXPORT NAV_column : public OM::MethodicObject {
public:
    virtual int ask_type();  // as the navigator numbers what its columns show
    virtual void set_type(int type);
    virtual const char* ask_title();  // the column keeps its texts; null when there is none
    virtual void set_title(const char* title);
    virtual int ask_width();
    virtual void set_width(int width);
    virtual const char* ask_string();  // for the navigator's own use
    virtual void set_string(const char* string);
    virtual bool ask_sortable();
    virtual void set_sortable(bool sortable);
    virtual bool ask_shown();
    virtual void set_shown(bool shown);
    virtual bool ask_can_be_first();
    virtual void set_can_be_first(bool can_be_first);
    virtual bool ask_is_attribute();
    virtual void set_is_attribute(bool is_attribute);
    virtual bool is_special_user_specified();  // the user made the column
    virtual int ask_special_user_specified();
    virtual void set_special_user_specified(int index);
    virtual int ask_tl_column();  // the tree list's column that shows it; -1: none
    virtual void set_tl_column(int column);
    virtual const char* ask_utf_title();
    virtual void set_utf_title(const char* title);
    virtual bool ask_display_icon();
    virtual void set_display_icon(bool display_icon);

private:
    friend class NAV_columnFactory;
    auto attributes();

    using Text = OM::Value<std::optional<std::string>>;
    OM::Value<int> type{4, "type", -1};
    Text title{5, "title"};
    OM::Value<int> width{6, "width", 100};
    Text string{7, "string"};
    OM::Value<bool> sortable{8, "sortable"}, shown{9, "shown"}, can_be_first{10, "can_be_first"};
    OM::Value<bool> is_attribute{11, "is_attribute"};
    OM::Value<int> special_user_specified{12, "special_user_specified"};
    OM::Value<int> tl_column{13, "tl_column", -1};
    Text utf_title{14, "utf_title"};
    OM::Value<bool> display_icon{15, "display_icon"};
};

class QDUTILSINT_EXPORT NAV_columnFactory {
public:
    static NAV_column* object();
    static NAV_column* clone(NAV_column* source);  // a plain column, whatever the class of the source
};

}  // namespace QDS
