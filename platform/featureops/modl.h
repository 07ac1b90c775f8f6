// Features that build the part, each from its parameters, the features it stands on and the body before it. The update
// cycle builds from the first changed one on. When one can't be built it leaves the part as it is and answers
// MODL_update_failed, whose text names the feature and the reason.
#pragma once
#include "featurecore/frec.h"
#include "modelstore/exp.h"
#include "modelstore/solid.h"

constexpr int MODL_update_failed = 670024;

class MODL_feature final : public FEATURE_RECORD {
public:
    // By what it is to the feature ("width", "diameter"), since users give expressions names of their own.
    void AddParameter(const char* role, QDS::EXP_generic* expression);
    void AddEdge(const QDS::RM_entity* edge) { m_edges.edit().push_back(edge->GetId()); }

private:
    friend class MODL_update;
    using Parameter = std::pair<std::string, tag_t>;
    QDS::OM::Array<Parameter> m_parameters{10, "parameters"};
    QDS::OM::Array<std::string> m_edges{11, "edges"};
    // What came of it.
    QDS::OM::Owned<struct MODL_step> m_step{12, "step"};
    QDS::OM::Owned<QDS::Zelt::Body> m_body{13, "body"};  // none where the next feature's tool goes with its own
    QDS::OM::Ref<MODL_feature> m_before{14, "before"};   // whose body it has changed
};

// "Sketch", "Extrude", "Hole", "Edge Blend", "Datum Plane", "Datum Axis" or "Point", on the features it stands on.
MODL_feature* MODL_create_feature(tag_t part, const char* type, const char* name,
                                  const std::vector<MODL_feature*>& parents = {});
