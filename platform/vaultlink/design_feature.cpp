#include "vaultlink/design_feature.h"

static const QDS::OM::Class<QDS::Part::PdmDesignFeature, QDS::OM::TaggedObject> design_feature{
    "QDS::Part::PdmDesignFeature", "QDS::Part::PdmDesignFeature", 1};
