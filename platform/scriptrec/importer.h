// The automation classes for bringing what a file holds into a part.
#pragma once
#include "corebase/listeners.h"
#include "numerix/mtx3.h"
#include "scriptrec/builder.h"

constexpr int JA_IMPORT_assembly_into_piece_part = 720016;

// A part that is open is taken as it is now, saved or not; but what goes into itself, as its file holds it, or the next
// copy would bring this one along. The components of an assembly stay open.
struct JA_importer_s final : JA_builder_s {
    int commit() override;
    int load(tag_t* source) const;

    tag_t part = NULL_TAG;
    std::string file;
    double scale = 1;  // features come only with 1; else their bodies do
    bool named_group = false, views = false, cam_objects = false, source_layers = false, specified = false;
    QDS::Math::Matrix3 axes;  // where the file's absolute coordinate system goes, in the part
    QDS::Math::Point3 point;

    // Tells the user what stays in the file, since it means nothing away from what it shows. Mostly empty.
    std::string left_behind{};
};

// Who wants to hear of each import. It stays, whatever becomes of the dialog that asks where the next copy goes.
QDS::Listeners<std::function<void()>>& JA_when_imported();

namespace OrvaneOpen {

extern const struct ImportManagerClass {
    JAM_operation<int(tag_t part, JA_owned<JA_importer_s>*)> CreatePartImporter, CreateFerroxImporter;
} ImportManager;

extern const struct ImporterClass { JAM_operation<int(JA_importer_s*, std::string)> SetFileName; } Importer;

extern const struct PartImporterClass {
    JAM_operation<int(JA_importer_s*, double)> SetScale;
    JAM_operation<int(JA_importer_s*, bool)> SetCreateNamedGroup, SetImportViews, SetImportCamObjects, SetSourceLayers,
        SetDestinationSpecified;
    JAM_operation<int(JA_importer_s*, QDS::Math::Vector3 x, QDS::Math::Vector3 y)> SetDestinationCoordinateSystem;
    JAM_operation<int(JA_importer_s*, QDS::Math::Point3)> SetDestinationPoint;
} PartImporter;

}  // namespace OrvaneOpen
