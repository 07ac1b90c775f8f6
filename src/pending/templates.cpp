/*
 * Answers the template calls through pending with fixed defaults: empty attributes, 1 for the
 * rename and MT_CANCEL for the dialog. The drop point is the one argument that is used, to build
 * the origin; the others are ignored.
 */
#include "src/pending/templates.h"

#include "src/pending/pending.h"
#include "widgetry/mt_codes.h"

KHC_TE_part_attributes_s KHC_TE_get_part_attributes(const std::string&) { return pending(KHC_TE_part_attributes_s()); }
QDS::Math::Transform KHC_TE_buildOrigin(const QDS::Math::Point3& point) { return pending(QDS::Math::Transform{point}); }
void KHC_TE_move_component(tag_t, const std::string&, const QDS::Math::Transform&) { pending(); }
void KHC_TE__redefine_constraints(tag_t) { pending(); }
bool KHC_TE_is_clone_pending() { return false; }  // nobody asks for copies yet
int KHC_TE_execute_rename_assembly(bool) { return pending(1); }
int KHC_TE_LaunchTemplateDialog(KHC_TE_tree_data_t*, int, tag_t, tag_t, tag_t) { return pending<int>(MT_CANCEL); }
void KHC_TE_set_work_part_back() { pending(); }
