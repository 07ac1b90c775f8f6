// What tests set to play in another kind of session, and the commands that they stand in for.
#include <tuple>

#include "featurecore/delete_cm.h"
#include "featurecore/frec_facts.h"
#include "groupwork/design_parts.h"
#include "groupwork/load_options.h"
#include "modelaid/kernel_files.h"
#include "modelaid/look_facts.h"
#include "modelaid/picking_facts.h"
#include "modelaid/prod_int.h"
#include "modelaid/prod_int_driven.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/part_file.h"
#include "modelstore/part_foreign.h"
#include "rulebase/kbl.h"
#include "shapeops/anim_obj.h"
#include "shapeops/foreign_state.h"
#include "tests/support/checks.h"
#include "vaultservice/vault.h"
#include "viewkit/disp_obj.h"
#include "widgetry/menus/amx.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/editf.h"
#include "widgetry/windows/uipos_grid.h"

template <class... States> static std::function<void()> remember(States&... states) {
    return [&states..., before = std::tuple(states...)] { std::tie(states...) = before; };
}

std::function<void()> remember_session_state() {
    return remember(UIFW_ask_commands(), VAULT_service(), PICKING_facts(), LOOK_session_facts(), KBL_facts(),
                    PROD_INT_session(), PROD_INT_drives(), AMX_session(), AO_foreign_state(), ANIM_OBJ_settings(),
                    DISPLAY_handle_settings(), PART_foreign_settings(), ASSY_ask_load_options(), ASSY_loading(),
                    ASSY_design_parts(), EXP_interpart_options(), MODL_kernel_files(), DELETE_CM_options(),
                    CM_edit_state(), EDITF_delay(), UIPOS_grid());
}
