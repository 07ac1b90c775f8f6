/*
 * Registers JAX_BUILDER with the object model as a tagged object class.
 */
#include "scriptrec/feature_builder.h"

static const QDS::OM::Class<QDS::JAX_BUILDER, QDS::OM::TaggedObject> builder_class{"QDS::JAX_BUILDER", "QDS::JAX", 1};
