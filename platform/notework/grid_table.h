// What a library of tables on drawings tells of the one that is being edited. This application has no such library.
#pragma once
#include "corebase/archive.h"

namespace QDS {

class ILibGridtableint {  // see corebase/interfaces.h
public:
    static constexpr const char* library = "Gridtableint";
    static constexpr int part_table_subtype = 12;  // of an object in a table that describes a component

    virtual ~ILibGridtableint() = default;
    virtual tag_t AskCurrentObject() = 0;             // none while no table is edited
    virtual tag_t AskOccurrenceOfCurrentTable() = 0;  // the component that it describes, if any
};

}  // namespace QDS
