/*
 * Commits and destroys builders as journalled operations, and supplies the deleter behind
 * JA_owned.
 */
#include "scriptrec/builder.h"

static int commit(JA_builder_s* builder) { return builder->commit(); }
static int destroy(JA_builder_s* builder) {
    delete builder;
    return 0;
}

const OrvaneOpen::BuilderClass OrvaneOpen::Builder{{"OrvaneOpen.Builder.Commit", commit},
                                                   {"OrvaneOpen.Builder.Destroy", destroy}};

void JA_BUILDER_destroy(JA_builder_s* builder) {
    const int error = OrvaneOpen::Builder.Destroy.journalled(builder);
    JAM_log_failure(error);
    // destroy() itself returns only 0, so the error comes from the journalled call around it.
    if (error) destroy(builder);  // its owner has let go of it
}
