// The automation classes that make and edit links (shapeops/extract.h).
//
//   error = OrvaneOpen::FeatureCollection.CreatePlexaPointBuilder.journalled(part, NULL_TAG, &builder);
//   error = OrvaneOpen::PlexaPointBuilder.GetPoints.journalled(builder, &list);
//   error = OrvaneOpen::SelectObjectList.Add.journalled(list, picked, &added);
//   error = OrvaneOpen::Builder.Commit.journalled(builder);  // the links are in builder->committed
#pragma once
#include <map>

#include "scriptrec/builder.h"
#include "shapeops/extract.h"

using JA_object_list_s = std::vector<tag_t>;

enum JA_extract_type_e { JA_extract_face = 0, JA_extract_body = 2 };
enum JA_parent_part_e { JA_work_part = 0, JA_other_part = 1, JA_position_independent = 2 };

// Curves and faces become one link; any other objects a link each. One that edits a link begins with its settings, and
// keeps its sources unless it is given others.
struct JA_link_builder_s final : JA_builder_s {
    ~JA_link_builder_s() override;
    int commit() override;  // with an update

    std::vector<EXTRACT_kind> kinds;  // that it takes
    tag_t part = NULL_TAG, edited = NULL_TAG;
    JA_object_list_s objects;
    tag_t collector = NULL_TAG;  // further sources; made when asked for, and gone with the builder
    bool associative = true, at_timestamp = false, position_independent = false;
    int face_option = 0, join_option = 0, toolbar_setting = 0;  // how the sources were chosen; only kept
    std::map<tag_t, tag_t> link_of;                             // by object, after the commit
};

namespace OrvaneOpen {

using LinkSwitch = JAM_operation<int(JA_link_builder_s*, bool)>;
using LinkOption = JAM_operation<int(JA_link_builder_s*, int)>;
using LinkList = JAM_operation<int(JA_link_builder_s*, JA_object_list_s**)>;
using LinkHolder = JAM_operation<int(JA_link_builder_s*, tag_t*)>;

enum { JA_reorder_before = 1, JA_reorder_after = 2 };
extern const struct FeatureCollectionClass {
    // The link is the one to edit, or none.
    JAM_operation<int(tag_t part, tag_t link, JA_link_builder_s**builder)> CreatePlexaPointBuilder,
        CreatePlexaSketchBuilder, CreatePlexaDatumBuilder, CreatePlexaRoutingBuilder, CreateExtractFaceBuilder,
        CreateCompositeCurveBuilder;
    JAM_operation<int(const std::vector<tag_t>& features, tag_t reference, int mode)> ReorderFeature;
} FeatureCollection;

extern const struct SelectObjectListClass {
    JAM_operation<int(JA_object_list_s* list, tag_t object, bool* added)> Add;  // not what it has already
} SelectObjectList;

extern const struct PlexaPointBuilderClass {
    LinkSwitch SetAssociative, SetFixAtCurrentTimestamp, SetMakePositionIndependent;
    LinkList GetPoints;
} PlexaPointBuilder;

extern const struct PlexaObjectBuilderClass {
    LinkSwitch SetAssociative;
    LinkList GetObjects;
} PlexaSketchBuilder, PlexaDatumBuilder, PlexaRoutingBuilder;

extern const struct ExtractFaceBuilderClass {
    LinkOption SetType, SetParentPart, SetFaceOption;  // a JA_extract_type_e; a JA_parent_part_e
    LinkSwitch SetAssociative, SetFixAtCurrentTimestamp;
    LinkList GetFacesToExtract;
    LinkHolder GetBodyCollector, GetFaceCollector;  // modelstore/collector.h
} ExtractFaceBuilder;

extern const struct CompositeCurveBuilderClass {
    LinkSwitch SetAssociative, SetFixAtCurrentTimestamp, SetMakePositionIndependent;
    LinkOption SetJoinOption, SetToolbarSetting;
    LinkList GetCurves;
} CompositeCurveBuilder;

}  // namespace OrvaneOpen
