// The modelling application's commands, for libraries that are not linked to it. It may be missing.
#pragma once
#include "corebase/interfaces.h"
#include "corebase/om.h"

namespace QDS::System {

class IModelling {
public:
    enum { copy_features = 18449 };  // those that are selected
    virtual void RunCommand(int command, void* data, void* client) = 0;
    virtual void PasteFeatures() = 0;
    // Puts a feature of a library (shapeops/udfs.h) into the work part. 0, or an error code.
    virtual int InsertFeature(const std::string& name, const std::string& part_file, const std::string& preview_file,
                              const std::string& web_address) = 0;
    // The same where it was dropped: on a flat face or a datum plane, at a point of the displayed part.
    virtual int DropFeature(const std::string& name, const std::string& part_file, tag_t target,
                            const double point[3]) = 0;

protected:
    ~IModelling() = default;
};

}  // namespace QDS::System

inline QDS::System::IModelling* ask_modelling_interface() {
    return QDS::System::GetInterface<QDS::System::IModelling>();
}
